// What the server does without being asked: it forgets what nobody can need any more.
#include "server/GameServer.h"

namespace Server {
namespace {

constexpr int64_t Day = 24 * 3600;

}  // namespace

void CleanUp(Database& db, int64_t now) {
    Transaction all(db);
    db.Run("DELETE FROM sessions WHERE account IN (SELECT id FROM accounts WHERE seen < ?)", now - 60 * Day);
    // That an operation was applied is never forgotten: a phone may ask after a year in a drawer. Refused and
    // void ones count as not applied in any case.
    db.Run("DELETE FROM operations WHERE applied != 1 AND time < ?", now - 30 * Day);
    db.Run("UPDATE operations SET answer = '' WHERE applied = 1 AND answer != '' AND time < ?",
           now - 30 * Day);
    db.Run("DELETE FROM plates WHERE until > 0 AND until <= ?", now);  // drawn, and never put to use
    db.Run("DELETE FROM journal WHERE time < ?", now - 90 * Day);
    db.Run("DELETE FROM ledger WHERE time < ?", now - 90 * Day);
    db.Run("DELETE FROM club_log WHERE time < ?", now - 90 * Day);
    all.Commit();
}

}  // namespace Server
