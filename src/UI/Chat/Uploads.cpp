#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Net/Link/PaidOps.h"
#include "Net/Link/Runner.h"
#include "Net/Sync/ChatCache.h"
#include "UI/Chat/Attachments.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/Toasts.h"

using namespace Engine;

namespace TgChat {
namespace {

constexpr int TriesInARow = 3, TriesAtTheDoor = 10;
constexpr double WaitForEachTry = 2;

struct Sending {
    Upload upload;
    std::string op = Net::NewOperation();  // the server carries it out once
    int tries = 0;
    Game::SameRecord same = {};  // else another player has the phone now
};
using SendingPtr = std::shared_ptr<Sending>;

void Try(const SendingPtr& sending);

void TryIn(const SendingPtr& sending, double seconds) {
    Net::After(seconds, [sending] { Try(sending); });
}

// The same operation again brings it there once.
void Ask(const SendingPtr& sending, const std::string& title, const std::string& why,
         const std::string& drop) {
    auto again = [sending] {
        sending->tries = 0;
        Try(sending);
    };
    Phone::I->Alert(
        title, Strings::Literal(why + "\n\n«" + sending->upload.name + "»"),
        {{drop, [sending] { sending->upload.ended(false); }, Btn::Secondary}, {"Повторить", again}});
}

// The live line may have brought it though no answer came.
bool InTheChat(const Sending& sending) {
    const auto known = Net::CachedChat(sending.upload.channel);
    return known && std::ranges::count(*known, sending.op, [](auto& m) { return m->lid; }) > 0;
}

void Arrived(const Upload& upload) {
    Sfx::Click();
    Toasts::EndProgress();
    upload.ended(true);
    if (Shows(upload.channel)) Fill(true);
}

void Answered(const SendingPtr& sending, const NChatRes& reply) {
    if (!sending->same || !Phone::I) return;
    for (auto& m : reply.messages) Net::AddMsg(std::make_shared<NMsg>(m));
    if (reply.ok || InTheChat(*sending)) return Arrived(sending->upload);
    // Turned away at the door it is looked at when the phone has logged in anew.
    const bool door = reply.word == NRes::Word::Door;
    const bool unknown = reply.word == NRes::Word::Nobody;  // it may be there already
    if (sending->tries < (door ? TriesAtTheDoor : unknown ? TriesInARow : 0))
        return TryIn(sending, WaitForEachTry * sending->tries);
    if (door) return Ask(sending, "Сообщение не отправлено", reply.error, "Удалить");
    if (unknown)
        return Ask(sending, "Сервер не ответил",
                   "Неизвестно, дошло ли сообщение. Если повторить, дважды оно не придёт.", "Не повторять");
    if (reply.error == NRes::TooFast) {  // the server would only repeat its answer to this operation
        sending->op = Net::NewOperation();
        return TryIn(sending, 1);
    }
    Phone::I->Toast(Strings::Literal(reply.error.empty() ? sending->upload.refused : reply.error), true);
    sending->upload.ended(false);
}

void Try(const SendingPtr& sending) {
    if (!sending->same) return;
    sending->tries++;
    auto request = Net::MakeRequest<NChatRes>("POST", sending->upload.path,
                                              [sending](auto reply) { Answered(sending, *reply); });
    request.body = sending->upload.bytes;
    request.hasBody = true;
    request.op = sending->op;
    Net::Send(std::move(request));
}

}  // namespace

void SendBytes(Upload upload) { Try(std::make_shared<Sending>(Sending{std::move(upload)})); }

}  // namespace TgChat
