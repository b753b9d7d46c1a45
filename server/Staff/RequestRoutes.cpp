// Requests: what players tell the staff about problems, messages and each other.
#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Net/Wire/WireSupport.h"
#include "server/Chat/Chat.h"
#include "server/Players/Players.h"

namespace Server {
namespace {

constexpr int32_t LongestText = 2000;
constexpr size_t MostLogs = 200'000, MostDiag = 20'000;  // bytes

// The end of a text: the newest lines say most.
std::string Tail(const std::string& text, size_t bytes) {
    if (text.size() <= bytes) return text;
    size_t line = text.find('\n', text.size() - bytes);
    return line == std::string::npos ? "" : text.substr(line + 1);
}

// A report also comes from those who cannot log in. It is known again by its content: when the answer was
// lost the phone sends the same once more.
void Problem(Call& call, const NProblemReq& report, NProblemRes& reply) {
    std::string device = DeviceHash(report.deviceId);
    std::string fingerprint = Engine::Crypto::Hex(
        Engine::Crypto::Sha256(device + report.kind + "\n" + report.text + "\n" + report.diag));
    if (auto known = call.db.Find("SELECT id FROM requests WHERE fingerprint = ?", fingerprint))
        throw Refuse("Отчёт уже отправлен, обращение #" + std::to_string(known.Number(0)));
    call.Limit("report", 5, 3600, "Слишком много отчётов — попробуйте позже");
    int64_t player = call.me;
    if (!player) player = call.db.Find("SELECT id FROM accounts WHERE device = ?", device).Number(0);
    call.db.Run(
        "INSERT INTO requests(player, time, kind, text, diag, logs, fingerprint) VALUES(?, ?, ?, ?, ?, ?, ?)",
        player, call.now, Engine::Strings::Cut(report.kind, 100),
        Engine::Strings::Cut(report.text, LongestText), Tail(report.diag, MostDiag),
        Tail(report.logs, MostLogs), fingerprint);
    reply.id = call.db.LastId();
}

// The conversation goes along as it was: messages may be deleted before somebody looks.
void Complain(Call& call, const NReportReq& report, NRes&) {
    call.Limit("complaint", 5, 600, "Слишком много жалоб — попробуйте позже");
    std::string conversation;
    if (!report.channel.empty()) {
        Chat::NeedRead(call, report.channel);
        NChatRes attached;
        attached.messages =
            Chat::Newest(call, report.channel, 0, report.msg > 0 ? report.msg + 1 : 0).messages;
        conversation = Engine::Json::Write(attached);
    }
    if (report.player > 0) NeedPlayer(call, report.player);
    call.db.Run(
        "INSERT INTO requests(player, time, kind, text, about, channel, conversation) "
        "VALUES(?, ?, 'Жалоба', ?, ?, ?, ?)",
        call.me, call.now, Engine::Strings::Cut(report.reason, LongestText), report.player, report.channel,
        conversation);
}

}  // namespace

void AddRequestRoutes(Routes& routes) {
    routes.Post<NProblemReq, NProblemRes>("/api/support/report", Problem, Routes::Access::Open,
                                          Transaction::Fast, 256 << 10);
    routes.Post<NReportReq, NRes>("/api/chat/report", Complain);
}

}  // namespace Server
