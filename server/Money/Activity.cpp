/*
 * Writes one journal row per call, its text cut to LongestText.
 */
#include "server/Money/Activity.h"

#include "Engine/Strings.h"
#include "Net/Wire/WireInbox.h"

namespace Server {

void NoteActivity(Call& call, int64_t player, std::string_view kind, int64_t amount,
                  const std::string& text) {
    // Skips ids below 1, such as the 0 bots bid under.
    if (player < 1) return;
    call.db.Run("INSERT INTO journal(account, time, amount, text, kind) VALUES(?, ?, ?, ?, ?)", player,
                call.now, amount, Engine::Strings::Cut(text, NGameEvent::LongestText), kind);
}

}  // namespace Server
