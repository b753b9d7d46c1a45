/*
 * Settles whose a plate is when a phone and a restored server disagree. ClaimPlates writes the id
 * of the one who reports another's plate into that plate's row, and the owner stays as he is. When
 * the owner himself reports, AnswerClaims either hands the plate over or clears the claim. The
 * column plates.claim ties the two together, with 0 for no claim, and accounts.ahead tells whose
 * phone may confirm a loss.
 */
#include "server/Plates/PlateClaims.h"

#include <algorithm>

#include "server/Money/Missing.h"
#include "server/Players/Players.h"

namespace Server {

// NoticeBackup goes first, since it may set ahead to 1. The update turns that 1 into the time, so
// a second call changes no row and returns false.
bool FirstAfterBackup(Call& call, int64_t confirmed) {
    NoticeBackup(call, confirmed);
    return call.db.Run("UPDATE accounts SET ahead = ? WHERE id = ? AND ahead = 1", call.now, call.me) > 0;
}

void ClaimPlates(Call& call, const std::vector<NPlateItem>& reported) {
    // The first claim stays: if players 5 and 9 both report a plate of player 3, and 5 was
    // earlier, it remains 5.
    for (auto& item : reported)
        call.db.Run("UPDATE plates SET claim = ?1 WHERE key = ?2 AND owner != ?1 AND claim = 0", call.me,
                    item.k);
}

// Anybody can say that the server forgot something. He gets what is another's only if that one's phone says the
// same.
static bool HasForgotten(Call& call) {
    // An ahead of 0 or 1 fails this as well, being far below any recent time.
    return bool(
        call.db.Find("SELECT 1 FROM accounts WHERE id = ? AND ahead > ?", call.me, call.now - BackupSettled));
}

void AnswerClaims(Call& call, const std::set<std::string>& reported, const std::vector<std::string>& lots) {
    struct Claim {
        std::string key;
        int64_t buyer = 0;
    };
    // Read to the end before the loop below, which changes the same rows.
    std::vector<Claim> claims;
    for (auto row = call.db.Find("SELECT key, claim FROM plates WHERE owner = ? AND claim IN "
                                 "(SELECT id FROM accounts)",
                                 call.me);
         row; row.Next())
        claims.push_back({row.Text(0), row.Number(1)});
    const bool forgotten = HasForgotten(call);
    for (auto& [key, buyer] : claims) {
        if (!forgotten) {
            call.db.Run("UPDATE plates SET claim = 0 WHERE key = ?", key);
            continue;
        }
        // Asked even if he no longer reports the plate, because it also closes an open lot.
        // Without a lot, a plate he still reports stays his.
        const bool sold = SoldBefore(call, key, buyer, std::ranges::count(lots, key) > 0);
        if (sold || !reported.contains(key))
            PlateFromMarket(call, key, buyer);
        else
            call.db.Run("UPDATE plates SET claim = 0 WHERE key = ?", key);
    }
}

// For a deal of kind 0 the comparison gives 1, so status 0 and 1 both hold the plate; for kinds 1
// and 2 only status 0 does. Deals write the plate with a space where the key has a bar.
bool OthersPlate(Call& call, const std::string& key, int64_t player) {
    return bool(call.db.Find(
        "SELECT 1 FROM plates WHERE key = ?1 AND owner != ?2 "
        "UNION ALL SELECT 1 FROM plate_lots WHERE key = ?1 AND status = 0 "
        "UNION ALL SELECT 1 FROM deals WHERE seller = ?2 AND kind IN (0, 1, 2) AND status <= (kind = 0) AND "
        "plate = replace(?1, '|', ' ')",
        key, player));
}

}  // namespace Server
