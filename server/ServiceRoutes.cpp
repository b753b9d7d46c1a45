// What the phones ask about the server itself: its version, its state, the fate of paid operations.
#include "Net/Link/Sec.h"
#include "Net/Link/Versions.h"
#include "Net/Wire/WireSupport.h"
#include "server/GameServer.h"
#include "server/Staff/StaffFeature.h"

namespace Server {
namespace {

constexpr auto ServerVersion = "1.0.0";

}  // namespace

void FillVersion(Call& call, NVersionRes& reply) {
    reply.yours = call.http.Header("x-version");
    reply.min = call.server.Setting("min_version");
    reply.latest = call.server.Setting("latest_version", reply.yours);
    reply.url = call.server.Setting("store_url");
    reply.notes = call.server.Setting("version_notes");
    reply.required = !reply.min.empty() && Net::CompareVersions(reply.yours, reply.min) < 0;
    reply.available = Net::CompareVersions(reply.yours, reply.latest) < 0;
    reply.publicKey = call.server.PublicKey();
    reply.key = Sec::Kid(reply.publicKey);
    reply.world = call.server.Setting("world");
}

namespace {

void Status(Call& call, NStatusRes& reply) {
    reply.online = call.server.OnlineCount();
    reply.players = static_cast<int32_t>(call.db.Find("SELECT count(*) FROM accounts").Number(0));
    reply.listings = static_cast<int32_t>(
        call.db.Find("SELECT count(*) FROM deals WHERE kind = 0 AND status = 0").Number(0));
    reply.time = call.now;
    reply.version = ServerVersion;
}

// An operation that the server has never seen is void from now on: its request may still be on the way, and
// the phone is about to give the money back. No phone has as many open as would be refused; it asks again
// later.
void CheckOperations(Call& call, const NOpsReq& request, NOpsRes& reply) {
    constexpr int most = 1000;  // in a request, and of unknown ones in an hour
    if (request.ops.size() > most || request.items.size() > most) throw Refuse("Слишком много операций");
    std::vector<std::string> unknown;
    for (size_t i = 0; i < request.ops.size(); i++) {
        auto& op = request.ops[i];
        if (op.size() > LongestOperation) throw Refuse("Неверный номер операции");
        // An account that was deleted has paid all the same, though its player's phone goes on under another number.
        const int64_t payer = i < request.payers.size() ? request.payers[i] : 0;
        auto known = call.db.Find(
            "SELECT applied FROM operations WHERE account IN (?, ?) AND op = ? ORDER BY applied DESC LIMIT 1",
            call.me, payer, op);
        if (known && known.Number(0) == 1) reply.applied.push_back(op);
        if (!known) unknown.push_back(op);
    }
    call.Limit("unknown operations", most, 3600, "Слишком много операций",
               static_cast<double>(unknown.size()));
    for (auto& op : unknown)  // OR IGNORE: somebody may name one twice
        call.db.Run(
            "INSERT OR IGNORE INTO operations(account, op, answer, applied, time) VALUES(?, ?, ?, -1, ?)",
            call.me, op, std::string(R"({"ok":false,"error":"Операция отменена"})"), call.now);
    for (const int64_t item : request.items) {
        const auto known = call.db.Find("SELECT amount FROM inbox WHERE id = ? AND owner = ?", item, call.me);
        reply.amounts.push_back(known ? known.Number(0) : -1);
    }
}

}  // namespace

void AddServiceRoutes(Routes& routes) {
    routes.Get<NVersionRes>("/api/version", FillVersion, Routes::Access::Open);
    routes.Get<NStatusRes>("/api/status", Status, Routes::Access::Open);
    routes.Post<NOpsReq, NOpsRes>("/api/ops/check", CheckOperations);
}

}  // namespace Server
