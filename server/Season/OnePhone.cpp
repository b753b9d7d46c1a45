/*
 * Tells whether a phone has already done a deed, taking its ids from the hw and drm of the asking
 * account. The constructor decides whether the call is strict; if not, no ids are read, so Did and
 * Is say no, Keep writes nothing and OnceMoreHere agrees without counting. Deeds are stored by
 * phone id, tallies by address.
 */
#include "server/Season/OnePhone.h"

#include <algorithm>

#include "server/Features.h"

namespace Server {

// A stored setting holds for all callers; the caller's machine decides only the fallback.
OnePhone::OnePhone(Call& call)
    : call_(call),
      strict_(call.server.Setting("phones", call.FromThisMachine() ? "shared" : "strict") != "shared") {
    if (!strict_) return;
    const auto known = call.db.Find("SELECT hw, drm FROM accounts WHERE id = ?", call.me);
    for (auto& id : {known.Text(0), known.Text(1)})
        if (!id.empty()) ids_.push_back(id);
}

bool OnePhone::Did(const std::string& what) const {
    return std::ranges::any_of(ids_, [&](auto& id) {
        return bool(call_.db.Find("SELECT 1 FROM phone_deeds WHERE phone = ? AND deed = ?", id, what));
    });
}

void OnePhone::Keep(const std::string& what) const {
    for (auto& id : ids_) call_.db.Run("INSERT OR IGNORE INTO phone_deeds VALUES(?, ?)", id, what);
}

bool OnePhone::Is(int64_t player) const {
    // Each id is compared with both columns, so one match of either kind is enough.
    return std::ranges::any_of(ids_, [&](auto& id) {
        return bool(
            call_.db.Find("SELECT 1 FROM accounts WHERE id = ?1 AND (hw = ?2 OR drm = ?2)", player, id));
    });
}

// Asking also counts: the row is inserted or raised, and the number of changed rows is the answer.
// With most = 5 the sixth call finds times = 5, changes nothing and gets false.
bool OnePhone::OnceMoreHere(const std::string& what, int most) const {
    return !strict_ ||
           call_.db.Run(
               "INSERT INTO address_deeds VALUES(?, ?, 1) ON CONFLICT DO UPDATE SET times = times + 1 "
               "WHERE times < ?",
               call_.http.from, what, most);
}

namespace {

void Tables(Database& db) {
    db.Script(R"(
        -- what has been done once on a phone, by its hardware's ids; whoever deletes his account changes nothing
        CREATE TABLE IF NOT EXISTS phone_deeds(
            phone TEXT NOT NULL, deed TEXT NOT NULL, PRIMARY KEY(phone, deed)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS address_deeds(
            address TEXT NOT NULL, deed TEXT NOT NULL, times INTEGER NOT NULL,
            PRIMARY KEY(address, deed)) WITHOUT ROWID;
    )");
}

std::string Phones(Call& call, const Words& words) {
    const auto rule = Text(words, 1);
    if (rule != "shared" && rule != "strict") throw Refuse("shared or strict");
    call.server.SetSetting("phones", rule);
    return rule == "strict" ? "Each machine counts as one phone"
                            : "Each data folder counts as a phone of its own";
}

}  // namespace

Feature OnePhoneFeature() { return {.tables = Tables, .orders = {{"phones", "shared | strict", 1, Phones}}}; }

}  // namespace Server
