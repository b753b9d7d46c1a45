#include "server/Notes/Notes.h"

#include <set>

#include "server/Features.h"

namespace Server {
namespace {

constexpr int MostWaiting = 40;  // as many as a phone keeps
constexpr int64_t DaysKept = 30;

// Players whose phones ask for their notes, for want of a line. We may see one all the same: some networks let a phone
// ask for it and keep our answer.
struct Asking {
    std::set<int64_t> players;
};

bool Hears(Call& call, int64_t player) {
    return call.server.Online(player) && !call.server.Kept<Asking>().players.contains(player);
}

void Tables(Database& db) {
    if (db.Find("SELECT 1 FROM sqlite_master WHERE name = 'club_notes'"))  // only clubs had them once
        db.Script("ALTER TABLE club_notes RENAME TO notes");
    db.Script(R"(
        -- for players who are away
        CREATE TABLE IF NOT EXISTS notes(
            id INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            title TEXT NOT NULL, text TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS notes_player ON notes(player);
    )");
    AddColumn(db, "notes", "app", "TEXT NOT NULL DEFAULT 'Chat'");
    AddColumn(db, "notes", "time", "INTEGER NOT NULL DEFAULT 0");
}

void Keep(Call& call, int64_t player, const NEvt& note) {
    call.db.Run(
        "INSERT INTO notes(player, time, app, title, text) SELECT id, ?, ?, ?, ? FROM accounts WHERE id = ?",
        call.now, note.app, note.title, note.text, player);
    call.db.Run(
        "DELETE FROM notes WHERE player = ?1 AND id <= (SELECT id FROM notes WHERE player = ?1 "
        "ORDER BY id DESC LIMIT 1 OFFSET ?2)",
        player, MostWaiting);
}

std::vector<NEvt> TakeWaiting(Call& call, int64_t player) {
    std::vector<NEvt> notes;
    for (auto row =
             call.db.Find("SELECT app, title, text, time FROM notes WHERE player = ? ORDER BY id", player);
         row; row.Next())
        notes.push_back({.type = "notify",
                         .title = row.Text(1),
                         .text = row.Text(2),
                         .app = row.Text(0),
                         .time = row.Number(3)});
    call.db.Run("DELETE FROM notes WHERE player = ?", player);
    return notes;
}

// To those who have come back
void TellWaiting(Call& call) {
    std::vector<int64_t> here;
    for (auto row = call.db.Find("SELECT DISTINCT player FROM notes"); row; row.Next())
        if (Hears(call, row.Number(0))) here.push_back(row.Number(0));
    for (int64_t player : here)
        for (auto& note : TakeWaiting(call, player)) call.Push(player, note);
}

}  // namespace

void NoteFor(Call& call, int64_t player, AppId app, const std::string& title, const std::string& text) {
    NoteFor(call, player, NEvt{.type = "notify", .title = title, .text = text, .app = AppName(app)});
}

void NoteFor(Call& call, int64_t player, const NEvt& event) {
    if (Hears(call, player)) return call.Push(player, event);
    Keep(call, player, event);
    call.Push(player, NEvt{.type = "inbox"});  // he looks at once, if his line works after all
}

void NotesByInbox(Call& call, bool wanted) {
    auto& asking = call.server.Kept<Asking>().players;
    if (!wanted) return void(asking.erase(call.me));
    asking.insert(call.me);
    const auto waiting = TakeWaiting(call, call.me);
    if (waiting.empty()) return;
    // What he was told long ago is never asked for again.
    call.db.Run("DELETE FROM inbox WHERE owner = ? AND claimed BETWEEN 1 AND ? AND kind = 'note'", call.me,
                call.now - DaysKept * SecondsOfDay);
    for (auto& note : waiting) Deliver(call, call.me, "note", note.title, 0, Engine::Json::Write(note));
}

std::string When(int64_t time) { return Game::InMoscow(time, "dd.MM в HH:mm") + " МСК"; }

Feature NotesFeature() { return {.tables = Tables, .eachSecond = {TellWaiting}}; }

}  // namespace Server
