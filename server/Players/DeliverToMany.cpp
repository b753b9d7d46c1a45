/*
 * Writes one inbox row for each account that the condition picks, in a single statement, then
 * pushes an event to their owners.
 */
#include "server/Players/DeliverToMany.h"

namespace Server {

int64_t DeliverToMany(Call& call, const std::string& whom, const ItemForMany& item) {
    // Marks where the new rows begin: the receivers are read back as the owners of higher ids.
    const int64_t last = call.db.Find("SELECT max(id) FROM inbox").Number(0);
    call.db.Run(
        "INSERT INTO inbox(owner, time, amount, refId, kind, title, payload) "
        "SELECT id, ?1, ?2, 0, ?3, ?4, ?5 FROM accounts WHERE " +
            whom,
        call.now, item.amount, item.kind, item.title, item.payload);
    const auto players = call.db.Numbers("SELECT owner FROM inbox WHERE id > ?", last);
    call.Push(players, NEvt{.type = "inbox"});
    return static_cast<int64_t>(players.size());
}

}  // namespace Server
