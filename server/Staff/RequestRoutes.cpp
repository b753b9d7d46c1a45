// Reports of problems, and complaints about messages and players: tickets that come from elsewhere than the
// support desk.
#include <limits>

#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Net/Link/Sec.h"
#include "Net/Wire/WireSupport.h"
#include "server/Chat/Chat.h"
#include "server/Players/Players.h"
#include "server/Staff/StaffFeature.h"
#include "server/Staff/Tickets.h"

namespace Server {
namespace {

using Staff::NewTicket, Staff::OpenTicket;

constexpr size_t MostLogs = 200'000, MostDiag = 20'000;  // bytes

// The end of a text: the newest lines say most.
std::string Tail(const std::string& text, size_t bytes) {
    if (text.size() <= bytes) return text;
    size_t line = text.find('\n', text.size() - bytes);
    return line == std::string::npos ? "" : text.substr(line + 1);
}

std::string TitleFrom(const std::string& text, const std::string& fallback) {
    const auto line = OneLine(text.substr(0, text.find('\n')));
    return line.empty() ? fallback : Engine::Strings::Cut(line, Tickets::LongestTitle);
}

// A report also comes from those who cannot log in. It is known again by its content: when the answer was
// lost the phone sends the same once more.
void Problem(Call& call, const NProblemReq& report, NProblemRes& reply) {
    std::string device = Sec::DeviceHash(report.deviceId);
    std::string fingerprint = Engine::Crypto::Hex(
        Engine::Crypto::Sha256(device + report.kind + "\n" + report.text + "\n" + report.diag));
    if (auto known = call.db.Find("SELECT id FROM requests WHERE fingerprint = ?", fingerprint))
        throw Refuse(NProblemRes::Known + std::string(", обращение #") + std::to_string(known.Number(0)));
    call.Limit("report", 5, 3600, "Слишком много отчётов — попробуйте позже");
    int64_t player = call.me;
    if (!player) player = call.db.Find("SELECT id FROM accounts WHERE device = ?", device).Number(0);
    NewTicket ticket;
    ticket.text = Engine::Strings::Cut(report.text, Tickets::LongestText);
    ticket.title = TitleFrom(report.text, "Отчёт о проблеме");
    ticket.kind = Engine::Strings::Cut(report.kind, 100);
    ticket.diag = Tail(report.diag, MostDiag);
    ticket.logs = Tail(report.logs, MostLogs);
    ticket.fingerprint = fingerprint;
    reply.id = OpenTicket(call, player, ticket);
}

// The private talk in which that player has written last to the one that asks; "" = there is none
std::string TalkWith(Call& call, int64_t player) {
    if (player < 1) return "";
    for (auto row =
             call.db.Find("SELECT channel FROM messages WHERE sender = ? AND channel IN (SELECT channel "
                          "FROM members WHERE player = ? AND (channel LIKE 'dm:%' OR channel LIKE "
                          "'deal:%')) GROUP BY channel ORDER BY max(id) DESC",
                          player, call.me);
         row; row.Next())
        if (Chat::MayRead(call, row.Text(0))) return row.Text(0);
    return "";
}

// The conversation goes along as it was: messages may be deleted before somebody looks.
void Complain(Call& call, const NReportReq& report, NRes&) {
    call.Limit("complaint", 5, 600, "Слишком много жалоб — попробуйте позже");
    const auto channel = report.channel.empty() ? TalkWith(call, report.player) : report.channel;
    std::string conversation;
    if (!channel.empty()) {
        Chat::NeedRead(call, channel);
        NChatRes attached;
        const bool one = report.msg > 0 && report.msg < std::numeric_limits<int64_t>::max();
        attached.messages = Chat::Newest(call, channel, 0, one ? report.msg + 1 : 0).messages;
        conversation = Engine::Json::Write(attached);
    }
    if (report.player > 0) NeedPlayer(call, report.player);
    NewTicket ticket;
    ticket.category = Tickets::Complaint;
    ticket.text = Engine::Strings::Cut(report.reason, Tickets::LongestText);
    ticket.title = TitleFrom(report.reason, "Жалоба из чата");
    ticket.kind = "Жалоба";
    ticket.target = report.player;
    ticket.channel = channel;
    ticket.conversation = conversation;
    OpenTicket(call, call.me, ticket);
}

}  // namespace

void AddRequestRoutes(Routes& routes) {
    routes.Post<NProblemReq, NProblemRes>("/api/support/report", Problem, Routes::Access::Open,
                                          Transaction::Fast, 256 << 10);
    routes.Post<NReportReq, NRes>("/api/chat/report", Complain);
}

}  // namespace Server
