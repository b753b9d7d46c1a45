// Messages of the staff to everybody.
#include "server/Shows/Broadcasts.h"

#include "Engine/Strings.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

// Lists the latest messages to everybody and sends new ones; Send answers through List, so its
// reply is read after the announcement.
constexpr int64_t MostListed = 30;

void List(Call& call, const Member&, NBroadcastRes& reply) {
    reply.items = RecentBroadcasts(call, MostListed);
}

void Send(Call& call, const Member& staff, const NBroadcastReq& request, NBroadcastRes& reply) {
    const auto text = Engine::Strings::Trim(request.text);
    // Measured after trimming, so spaces alone are no text. It stands before the limit, so a text
    // refused here does not count towards it.
    if (Engine::Strings::Length(text) < NBroadcastReq::ShortestText) throw Refuse("Напишите текст");
    call.Limit("broadcast", 10, 600);
    Announce(call, {.by = staff.id, .title = request.title, .text = text});
    staff.Log(call, {"broadcast", 0, "Пуш всем: " + text});
    List(call, staff, reply);
}

}  // namespace

void AddBroadcasts(Desk& desk) {
    desk.Get<NBroadcastRes>("/api/qel/admin/broadcasts", 1, List);
    desk.Post<NBroadcastReq, NBroadcastRes>("/api/qel/admin/broadcast", 1, Send);
}

}  // namespace Server::Staff
