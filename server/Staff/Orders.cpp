// Orders: what the one who runs the server tells it while it runs, from a shell on the same machine. They
// come through the data folder, so only who may read the players' data may give them.
#include <unistd.h>

#include <algorithm>

#include "Engine/Strings.h"
#include "server/Features.h"
#include "server/Players/Players.h"
#include "server/Shows/GrantVip.h"
#include "server/Staff/Sanctions.h"
#include "server/Staff/StaffFeature.h"

namespace Server {

// Reaches only accounts that are online at this moment. Callers store their settings first, so
// that a phone which asks at once gets the new answer.
void AskForVersions(Call& call) { call.Push(call.server.OnlineAccounts(), NEvt{.type = "version"}); }

void CloseGame(Call& call, const std::string& why) {
    call.server.SetSetting("maintenance", why);
    AskForVersions(call);
}
// Opening removes the row; an empty reason is not stored in its place.
void OpenGame(Call& call) {
    call.db.Run("DELETE FROM settings WHERE key = 'maintenance'");
    AskForVersions(call);
}

namespace {

// Only the exact word "off" opens the game. Any other text closes it and is stored as the reason.
std::string Maintenance(Call& call, const Words& words) {
    if (Text(words, 1) == "off") {
        OpenGame(call);
        return "The game is open";
    }
    CloseGame(call, Text(words, 1));
    return "The game is closed";
}

std::string Version(Call& call, const Words& words) {
    // Both versions are checked before the first is stored, so a bad second one doesn't leave half
    // of the order in force. If the notes are left out, an empty text replaces the earlier ones.
    for (const size_t i : {1, 2}) Staff::NeedVersion(Text(words, i));
    call.server.SetSetting("min_version", Text(words, 1));
    call.server.SetSetting("latest_version", Text(words, 2));
    call.server.SetSetting("version_notes", Text(words, 3));
    AskForVersions(call);
    return "The versions are set";
}

std::string OrderBan(Call& call, const Words& words) {
    Ban(call, Number(words, 1), Number(words, 2), Text(words, 3));
    return "The player is banned";
}

std::string Delete(Call& call, const Words& words) {
    DeleteProfile(call, Number(words, 1), "");
    return "The account is deleted";
}

// Nobody logs in from the player's phone any more, under whatever name.
std::string BanPhone(Call& call, const Words& words) {
    NeedPlayer(call, Number(words, 1));
    // The player matches himself if he has either id, so an empty result means that his phone has
    // none. Empty ids are left out, or all accounts without one would count as the same phone. If
    // players 5 and 9 share an hw, an order for 5 finds both.
    const auto players = call.db.Numbers(
        "SELECT other.id FROM accounts AS one, accounts AS other WHERE one.id = ? AND "
        "(one.hw != '' AND other.hw = one.hw OR one.drm != '' AND other.drm = one.drm)",
        Number(words, 1));
    if (players.empty()) throw Refuse("That phone has no id of its own: ban the player");
    // Each id becomes a row of its own. UNION drops an equal pair and OR IGNORE lets the order be
    // repeated. This comes before SendAway, so that the ban is already stored when the players are
    // sent off.
    call.db.Run(
        "INSERT OR IGNORE INTO banned_devices SELECT hw FROM accounts WHERE id = ?1 AND hw != '' "
        "UNION SELECT drm FROM accounts WHERE id = ?1 AND drm != ''",
        Number(words, 1));
    for (int64_t player : players) SendAway(call, player);
    return "The phone is banned";
}

std::string OrderUnban(Call& call, const Words& words) {
    Unban(call, Number(words, 1));
    return "The player may come back";
}

// For one who has forgotten his password: it opens the account once.
std::string Code(Call& call, const Words& words) { return GiveCode(call, Number(words, 1)); }

// For one whose game was lost or spoilt. Without a copy's number: which there are.
std::string Restore(Call& call, const Words& words) {
    // The order's own name counts as a word: two words are the name and the player, with no copy
    // chosen.
    if (words.size() < 3) return OldSaves(call, Number(words, 1));
    RestoreSave(call, Number(words, 1), Number(words, 2));
    return "The player's phone loads it now";
}

std::string Vip(Call& call, const Words& words) {
    const int64_t player = Number(words, 1), days = Number(words, 2);
    NeedPlayer(call, player);
    // Number refuses negatives, so the only value that ends VIP here is 0.
    days > 0 ? GiveVip(call, player, days, "") : EndVip(call, player, "");
    if (days < 1) return "The player is VIP no more";
    return call.server.Online(player) ? "The player is VIP" : "The player is VIP as soon as he is back";
}

// For players whose phones have not asked yet: each asks once, soon after its first login.
std::string Gift(Call& call, const Words& words) {
    const auto which = Text(words, 2);
    if (which != "silver" && which != "gold" && which != "both") throw Refuse("silver, gold or both");
    NeedPlayer(call, Number(words, 1));
    // The flags are set by exclusion: "silver" gives 1 and 0, "gold" 0 and 1, "both" 1 and 1. A
    // later order replaces the waiting row instead of adding to it: silver and then gold leaves
    // gold alone.
    call.db.Run("INSERT OR REPLACE INTO gifts(account, silver, gold) VALUES(?, ?, ?)", Number(words, 1),
                which != "gold", which != "silver");
    return "The cars wait for the player";
}

std::string Correct(Call& call, const Words& words) {
    // Read without a tighter limit because the amount is cut to MostMoney below, not refused. The
    // sum with what is still waiting is cut likewise: 300 waiting and 200 more make 500. The note
    // and the held mark are those of the latest order.
    const int64_t amount = Number(words, 2, INT64_MAX);
    if (amount < 1) throw Refuse("What is taken has to be above zero");
    NeedPlayer(call, Number(words, 1));
    // Adds to what the phone has not been told yet.
    call.db.Run(
        "INSERT INTO corrections(account, amount, note, held) VALUES(?, ?, ?, ?) ON CONFLICT DO UPDATE SET "
        "amount = min(amount + excluded.amount, ?), note = excluded.note, held = excluded.held",
        Number(words, 1), std::min(amount, MostMoney), Text(words, 3), Text(words, 4) == "review", MostMoney);
    return "The player's phone will hear of it";
}

// Who draws plates for so long without a pause has to type a code.
std::string AntiBot(Call& call, const Words& words) {
    // "off" and 0 are stored alike, as 0.
    const int64_t minutes = Text(words, 1) == "off" ? 0 : Number(words, 1);
    call.server.SetSetting("antibot", std::to_string(minutes));
    return minutes > 0 ? "Players will have to show that they are no machines"
                       : "Nobody is taken for a machine";
}

// Whatever a player can be given. Orders of the staff to a phone are of the kind "admin", their payload is
// JSON: {"act":"jail","minutes":30,"text":"Спам"}.
std::string DeliverItem(Call& call, const Words& words) {
    NeedPlayer(call, Number(words, 1));
    const auto order = Engine::Json::Read<NAdminCmd>(Text(words, 5));
    // An order to delete the photo also has to take it from the server, not just from the phone.
    // The payload is parsed only for this test; what is delivered is the text as given.
    if (Text(words, 2) == "admin" && order && order->act == "delphoto") ForgetPhoto(call, Number(words, 1));
    Deliver(call, Number(words, 1), Text(words, 2), Text(words, 3), Number(words, 4, INT64_MAX),
            Text(words, 5), Number(words, 6, INT64_MAX));
    return "It is in the player's inbox";
}

std::string Wipe(Call& call, const Words& words) {
    NeedPlayer(call, Number(words, 1));
    WipePlayer(call, Number(words, 1), Text(words, 2));
    return "The player begins anew";
}

std::string PushEvent(Call& call, const Words& words) {
    NEvt event{
        .type = Text(words, 2), .title = Text(words, 3), .text = Text(words, 4), .app = Text(words, 5)};
    event.channel = Text(words, 6);
    event.refId = Number(words, 7, INT64_MAX);
    // "all" means those online now. Any other word has to be a number, or Number refuses it.
    auto players = Text(words, 1) == "all" ? call.server.OnlineAccounts() : std::vector{Number(words, 1)};
    call.Push(players, event);
    return "The event is on its way";
}

}  // namespace

// The path of an order: GiveOrder writes its words to the database, and CarryOut finds the row
// here by the first word and runs its function, which reads the rest through Text and Number. The
// number in each row is the least count of words after the name; optional ones may be missing and
// then read as empty or 0.
std::vector<Order> StaffOrders() {
    return {
        {"maintenance", "TEXT | off", 1, Maintenance},
        {"version", "LOWEST NEWEST [NOTES]", 2, Version},
        {"ban", "PLAYER MINUTES REASON (0 minutes: for ever)", 3, OrderBan},
        {"banphone", "PLAYER", 1, BanPhone},
        {"unban", "PLAYER (and the phone)", 1, OrderUnban},
        {"delete", "PLAYER", 1, Delete},
        {"code", "PLAYER (opens his account once, as his password would)", 1, Code},
        {"restore", "PLAYER [COPY]", 1, Restore},
        {"vip", "PLAYER DAYS (more of them; 0: not any more)", 2, Vip},
        {"gift", "PLAYER silver|gold|both", 2, Gift},
        {"correct", "PLAYER ROUBLES [NOTE [review]] (takes them)", 2, Correct},
        {"antibot", "MINUTES | off", 1, AntiBot},
        {"deliver", "PLAYER KIND [TITLE AMOUNT PAYLOAD NUMBER]", 2, DeliverItem},
        {"wipe", "PLAYER [REASON]", 1, Wipe},
        {"push", "PLAYER|all TYPE [TITLE TEXT APP CHANNEL NUMBER]", 2, PushEvent},
    };
}

// A missing word gives 0, while one that is there but garbled, negative or above the limit is
// refused. The limit itself is allowed. A function for which 0 and "left out" differ has to look
// at the count of words.
int64_t Number(const Words& words, size_t i, int64_t most) {
    if (i >= words.size()) return 0;
    const auto number = Engine::Strings::ToInt(words[i]);
    if (!number || *number < 0 || *number > most)
        throw Refuse("\"" + words[i] + "\" is no number from 0 to " + std::to_string(most));
    return *number;
}
std::string Text(const Words& words, size_t i) { return i < words.size() ? words[i] : ""; }

// Made from the same rows that CarryOut searches, so an order added to a feature shows up here by
// itself.
std::string OrderHelp() {
    std::string help;
    for (auto& feature : Features())
        for (auto& order : feature.orders)
            help += "  " + std::string(order.name) + " " + std::string(order.help) + "\n";
    return help;
}

// The comparison is "more than least" because the name is counted too: ban asks for 3 and so needs
// 4 words. An order with too few words is passed over and ends in the same refusal as an unknown
// name.
std::string CarryOut(Call& call, const Words& words) {
    for (auto& feature : Features())
        for (auto& order : feature.orders)
            if (!words.empty() && order.name == words[0] && words.size() > order.least)
                return order.run(call, words);
    throw Refuse("No such order");
}

// Doesn't carry out anything itself: it leaves a row in the orders table and waits for an outcome
// to be written there.
std::string GiveOrder(const std::string& folder, const Words& words) {
    Database db(folder + "/server.db");
    db.Run("INSERT INTO orders(words) VALUES(?)", Engine::Json::Write(words));
    const int64_t id = db.LastId();
    // A hundred pauses of 0.1 seconds make about ten seconds of waiting, besides the time of the
    // queries.
    for (int tries = 0; tries < 100; tries++) {
        usleep(100'000);
        // Fetches the outcome and removes the row in one statement. As long as the outcome is NULL
        // nothing matches, and the row stays for the next try.
        auto order = db.Find("DELETE FROM orders WHERE id = ? AND outcome NOT NULL RETURNING outcome", id);
        if (!order) continue;
        // Copied out before Next moves the statement on, because the row can't be read after that.
        std::string outcome = order.Text(0);
        order.Next();  // it is gone only when the statement has ended
        return outcome;
    }
    // The row is not taken back, so the order goes on waiting in the table.
    return "The server does not run; it will do so when it starts";
}

}  // namespace Server
