// Chat: messages and groups.
#include "server/Chat/Chat.h"
#include "server/Features.h"

namespace Server {

// Puts the chat together for the server: its tables, routes and regular work, handed over as one
// Feature. Tables creates what is missing, so it can run on a database that has the tables
// already. ForgetLetters runs each second on a small stretch of messages and remembers in
// LookedThrough where to go on. Unless it is a kept one, a message with a row in chat_photos is
// passed over until that row has gone.
void AddChatRoutes(Routes& routes);
void AddGroupRoutes(Routes& routes);
void AddGiftRoutes(Routes& routes);  // of money
void AddChatPhotoRoutes(Routes& routes);
void MakePhotoTable(Database& db);
void ExpirePhotos(Call& call);

namespace {

void Tables(Database& db) {
    // Ids with AUTOINCREMENT are not given twice, so a cleared mark or a group's channel name
    // cannot come to mean something newer. keep_blocked runs BEFORE the delete, as the same delete
    // cascades to the rows in social that it copies. The index messages_lid leaves out empty lids,
    // else a sender could have just one message without any.
    db.Script(R"(
        -- contacts and blocked players
        CREATE TABLE IF NOT EXISTS social(
            owner INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            other INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            blocked INTEGER NOT NULL, PRIMARY KEY(owner, other)) WITHOUT ROWID;
        -- blocked ones whose accounts are gone: what they have written stays away
        CREATE TABLE IF NOT EXISTS blocked_gone(
            owner INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, other INTEGER NOT NULL,
            PRIMARY KEY(owner, other)) WITHOUT ROWID;
        CREATE TRIGGER IF NOT EXISTS keep_blocked BEFORE DELETE ON accounts BEGIN
            INSERT OR IGNORE INTO blocked_gone SELECT owner, other FROM social WHERE other = old.id AND blocked;
        END;

        -- body is the message as JSON, without what is looked up anew: the sender's name and look
        CREATE TABLE IF NOT EXISTS messages(
            id INTEGER PRIMARY KEY AUTOINCREMENT, channel TEXT NOT NULL, sender INTEGER NOT NULL,
            time INTEGER NOT NULL, lid TEXT NOT NULL, body TEXT NOT NULL);
        -- who has spoken last in each of his talks a phone asks often: for that no message itself has to be read
        CREATE INDEX IF NOT EXISTS messages_said ON messages(channel, id, sender);
        DROP INDEX IF EXISTS messages_channel;
        CREATE INDEX IF NOT EXISTS messages_sender ON messages(sender, channel, time);
        CREATE UNIQUE INDEX IF NOT EXISTS messages_lid ON messages(sender, lid) WHERE lid != '';

        -- deleted ones: a phone that missed the answer may send them once more
        CREATE TABLE IF NOT EXISTS deleted_messages(
            sender INTEGER NOT NULL, lid TEXT NOT NULL, PRIMARY KEY(sender, lid)) WITHOUT ROWID;

        -- who takes part in a private channel, and up to which message a player has cleared one for himself
        CREATE TABLE IF NOT EXISTS members(
            channel TEXT NOT NULL, player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            cleared INTEGER NOT NULL DEFAULT 0, PRIMARY KEY(channel, player)) WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS members_player ON members(player);

        CREATE TABLE IF NOT EXISTS chat_groups(
            id INTEGER PRIMARY KEY AUTOINCREMENT, owner INTEGER NOT NULL, creator INTEGER NOT NULL,
            created INTEGER NOT NULL, title TEXT NOT NULL, av INTEGER NOT NULL);
        CREATE TABLE IF NOT EXISTS group_admins(
            grp INTEGER NOT NULL REFERENCES chat_groups ON DELETE CASCADE,
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, PRIMARY KEY(grp, player)) WITHOUT ROWID;
        -- by himself, until he is back
        CREATE TABLE IF NOT EXISTS group_left(
            grp INTEGER NOT NULL REFERENCES chat_groups ON DELETE CASCADE,
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, PRIMARY KEY(grp, player)) WITHOUT ROWID;
    )");
    MakePhotoTable(db);
    GoOnAbove(db, "messages", 1);
}

struct LookedThrough {
    // The next run starts above this one; 0 starts from the oldest.
    int64_t until = 0;  // id of a message
};

// Letters are kept for three days. The last one that each of two has written stays: it shows that the other may
// answer him. One with a photo waits until that has gone, of which phones are told. All that was ever said is looked
// through, a little in each second: everybody waits meanwhile.
void ForgetLetters(Call& call) {
    // Counts messages looked at, not deleted: 90,000 of them take 300 runs, thus five minutes.
    constexpr int64_t atATime = 300;
    const int64_t since = call.now - Chat::KeptFor;
    auto& looked = call.server.Kept<LookedThrough>();
    // Copied before until moves on, as looked refers to the same object: the delete needs both
    // ends of the stretch.
    const int64_t from = looked.until;
    looked.until =  // 0 at the end: then it begins anew
        call.db
            .Find("SELECT max(id) FROM (SELECT id FROM messages WHERE id > ? ORDER BY id LIMIT ?)", from,
                  atATime)
            .Number(0);
    // The character after ':' is ';', so each range holds just the names with that prefix. Deals,
    // clubs and open channels are not touched. Of a sender's old letters 5 and 9 in a dm, 5 goes
    // and 9 stays, having no newer one. For a kept message the time is that of its deletion, so
    // its days count from then. Of the two since, the first is the age limit and the second fills
    // the place in Reported.
    call.db.Run(
        "DELETE FROM messages WHERE id > ? AND id <= ? AND time < ? AND "
        "((channel >= 'grp:' AND channel < 'grp;') OR (channel >= 'kept:' AND channel < 'kept;') OR "
        "(channel >= 'dm:' AND channel < 'dm;' AND EXISTS("
        "SELECT 1 FROM messages AS newer WHERE newer.channel = messages.channel AND newer.sender = messages.sender "
        "AND newer.id > messages.id))) AND (channel LIKE 'kept:%' OR "
        "NOT EXISTS(SELECT 1 FROM chat_photos WHERE message = messages.id)) AND NOT " +
            Chat::Reported,
        from, looked.until, since, since);
}

}  // namespace

Feature ChatFeature() {
    return {
        .tables = Tables,
        .routes = {AddChatRoutes, AddGroupRoutes, AddGiftRoutes, AddChatPhotoRoutes},
        .eachSecond = {ForgetLetters},
        .eachMinute = {ExpirePhotos},
    };
}

}  // namespace Server
