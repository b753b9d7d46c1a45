/*
 * Stores and serves pictures by owner number: the picture sits in one table, its version in the
 * owner's row.
 */
#include "server/Logos.h"

#include "Engine/Strings.h"
#include "server/Players/Players.h"

namespace Server {

void Logos::Set(Call& call, int64_t owner, const std::string& base64) const {
    if (base64.empty()) return Drop(call, owner);
    call.db.Run("INSERT OR REPLACE INTO " + pictures + " VALUES(?, ?)", owner, SmallPicture(base64));
    // The same second twice still gives two versions: at time 900 first 900, then 901.
    call.db.Run("UPDATE " + owners + " SET logoCount = max(logoCount + 1, ?) WHERE id = ?", call.now, owner);
    call.db.Run("UPDATE " + owners + " SET logo = logoCount WHERE id = ?", owner);
}

void Logos::Drop(Call& call, int64_t owner) const {
    call.db.Run("DELETE FROM " + pictures + " WHERE rowid = ?", owner);
    // logoCount stays, so that the next Set goes past the versions already used.
    call.db.Run("UPDATE " + owners + " SET logo = 0 WHERE id = ?", owner);
}

std::string LogoAskedFor(Call& call, const std::string& pictures) {
    const auto row = call.db.Find("SELECT data FROM " + pictures + " WHERE rowid = ?",
                                  Engine::Strings::ToInt(call.arg).value_or(0));
    if (!row) throw NotFound("Логотипа нет");
    return row.Text(0);
}

}  // namespace Server
