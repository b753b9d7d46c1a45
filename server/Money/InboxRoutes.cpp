// The inbox: how money, cars and messages reach a player, however long his phone was off.
#include <algorithm>
#include <set>

#include "Net/Wire/WireInbox.h"
#include "server/GameServer.h"
#include "server/Notes/Notes.h"
#include "server/Season/Count.h"

namespace Server {
namespace {

NInbox Read(const Row& row) {
    NInbox item;
    item.id = row.Number(0);
    item.owner = row.Number(1);
    item.time = row.Number(2);
    item.amount = row.Number(3);
    item.refId = row.Number(4);
    item.kind = row.Text(5);
    item.title = row.Text(6);
    item.payload = row.Text(7);
    return item;
}

void Open(Call& call, NInboxRes& reply) {
    NotesByInbox(call, call.Query("notes") == "1");
    for (auto row = call.db.Find("SELECT id, owner, time, amount, refId, kind, title, payload FROM inbox "
                                 "WHERE owner = ? AND claimed = 0 ORDER BY id LIMIT 200",
                                 call.me);
         row; row.Next())
        reply.items.push_back(Read(row));
}

// Tasks ask for it. What the player earns without the server, his phone reports.
bool Earned(const NInbox& item) {
    constexpr std::string_view titles[] = {
        "Выручка: ", "Аренда: ", "Зарплата: ", "Служба: ", "Продажа: машины «"};
    return item.kind == "money" &&
           std::ranges::any_of(titles, [&](auto begins) { return item.title.starts_with(begins); });
}

// Hands over what the phone asks for, also when it did so before: a claim whose answer was lost comes again,
// and the phone applies each item once.
void Claim(Call& call, const NClaimReq& request, NInboxRes& reply) {
    std::set<int64_t> ids(request.ids.begin(), request.ids.end());
    ids.insert(request.retry.begin(), request.retry.end());
    if (ids.size() > 2000) throw Refuse("Слишком много записей");
    for (int64_t id : ids) {
        const bool isNew = call.db.Run(
            "UPDATE inbox SET claimed = ?1, (seq, visit) = (SELECT seq, visit FROM accounts WHERE id = ?3) "
            "WHERE id = ?2 AND owner = ?3 AND claimed = 0",
            call.now, id, call.me);
        if (auto row = call.db.Find("SELECT id, owner, time, amount, refId, kind, title, payload FROM inbox "
                                    "WHERE id = ? AND owner = ? AND claimed > 0",
                                    id, call.me))
            reply.items.push_back(Read(row));
        if (isNew && Earned(reply.items.back())) Count(call, call.me, "earn", reply.items.back().amount);
    }
}

}  // namespace

int64_t Deliver(Call& call, int64_t account, const std::string& kind, const std::string& title,
                int64_t amount, const std::string& payload, int64_t refId) {
    if (!call.db.Find("SELECT 1 FROM accounts WHERE id = ?", account)) return 0;  // the player has left
    call.db.Run(
        "INSERT INTO inbox(owner, time, amount, refId, kind, title, payload) VALUES(?, ?, ?, ?, ?, ?, ?)",
        account, call.now, amount, refId, kind, title, payload);
    int64_t id = call.db.LastId();
    NEvt event;
    event.type = "inbox";
    event.refId = id;
    call.Push(account, event);
    return id;
}

// What may have been taken once (seq) stays as it is: it waits again for an older copy of the record, or since
// the server was set back to a backup, and a phone that knows it passes over it.
void DeliverMore(Call& call, int64_t account, const std::string& title, int64_t amount, int64_t refId) {
    if (!call.db.Run("UPDATE inbox SET amount = amount + ?, time = ? WHERE id = (SELECT id FROM inbox WHERE "
                     "owner = ? AND claimed = 0 AND seq < 0 AND kind = 'money' AND title = ? AND refId = ? "
                     "LIMIT 1)",
                     amount, call.now, account, title, refId))
        Deliver(call, account, "money", title, amount, "", refId);
}

int64_t Handed(Call& call, const std::string& kind, const std::string& title, int64_t amount,
               const std::string& payload) {
    call.db.Run(
        "INSERT INTO inbox(owner, time, amount, refId, kind, title, payload, claimed, seq, visit) "
        "SELECT id, ?2, ?3, 0, ?4, ?5, ?6, ?2, seq, visit FROM accounts WHERE id = ?1",
        call.me, call.now, amount, kind, title, payload);
    return call.db.LastId();
}

void AddInboxRoutes(Routes& routes) {
    routes.Get<NInboxRes>("/api/inbox", Open);
    // An item handed over must not be there again after a power cut.
    routes.Post<NClaimReq, NInboxRes>("/api/inbox/claim", Claim, Routes::Access::Session, Transaction::Safe);
}

}  // namespace Server
