// The inbox: how money, cars and messages reach a player, however long his phone was off.
#include "Net/WireInbox.h"
#include "server/GameServer.h"

namespace Server {
namespace {

// Oldest first by id, at most 200 at a time. Whatever lies beyond that shows up only once earlier
// ones are claimed: with 250 unclaimed, claiming the first 200 brings the other 50.
void Open(Call& call, NInboxRes& reply) {
    for (auto row = call.db.Find("SELECT id, time, amount, refId, kind, title, payload FROM inbox "
                                 "WHERE owner = ? AND claimed = 0 ORDER BY id LIMIT 200",
                                 call.me);
         row; row.Next()) {
        NInbox item;
        item.id = row.Number(0);
        item.owner = call.me;
        item.time = row.Number(1);
        item.amount = row.Number(2);
        item.refId = row.Number(3);
        item.kind = row.Text(4);
        item.title = row.Text(5);
        item.payload = row.Text(6);
        reply.items.push_back(std::move(item));
    }
}

void Claim(Call& call, const NClaimReq& request, NInboxRes& reply) {
    // Both lists are treated alike, and marking a row twice changes nothing, so a phone may send
    // the same ids again. The owner condition leaves other players' rows alone.
    for (auto* ids : {&request.ids, &request.retry})
        for (int64_t id : *ids)
            call.db.Run("UPDATE inbox SET claimed = 1 WHERE id = ? AND owner = ?", id, call.me);
    Open(call, reply);
}

}  // namespace

// The row is written before the event is pushed, so a player who is offline finds it later through
// Open.
int64_t Deliver(Call& call, int64_t account, const std::string& kind, const std::string& title,
                int64_t amount, const std::string& payload, int64_t refId) {
    call.db.Run(
        "INSERT INTO inbox(owner, time, amount, refId, kind, title, payload) VALUES(?, ?, ?, ?, ?, ?, ?)",
        account, call.now, amount, refId, kind, title, payload);
    // Taken right after the insert, before another one can change it. The event carries this row's
    // id, not the refId passed in, which stays in the row.
    int64_t id = call.db.LastId();
    NEvt event;
    event.type = "inbox";
    event.refId = id;
    call.Push(account, event);
    return id;
}

void AddInboxRoutes(Routes& routes) {
    routes.Get<NInboxRes>("/api/inbox", Open);
    routes.Post<NClaimReq, NInboxRes>("/api/inbox/claim", Claim);
}

}  // namespace Server
