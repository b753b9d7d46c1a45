// Messages: kept as their JSON; the sender's name and look are added anew each time somebody reads them.
#include <algorithm>
#include <map>

#include "Engine/Strings.h"
#include "server/Chat/Chat.h"
#include "server/Players/Players.h"

namespace Server::Chat {
namespace {

// Writes, changes, deletes and pages through messages. Say, Replace and Remove change the table
// first and then push the news to Readers; Erase and EraseAll push nothing. None of these asks
// whether the caller may do so: that is for NeedRead and NeedWrite, before. Dress puts the
// sender's card on after a body has been written or read, which keeps it out of the table.
constexpr int64_t PageLength = 50;
constexpr int32_t Excerpt = 100;

void Dress(NMsg& message, const NPlayer& sender) {
    message.nick = sender.nick;
    message.avatar = sender.avatar;
    message.level = sender.level;
    message.photo = sender.photo;
    message.role = sender.role;
    message.fr = sender.fr;
    message.gs = sender.gsN;
    message.gk = sender.gsK;
    message.mc = sender.mc;
    message.nc = sender.nc;
    message.px = sender.px;
    message.pc = sender.pc;
    message.sr = sender.sr;
    message.sl = sender.sl;
    message.zg = sender.zg;
}

// The id comes from the row, since Say writes the body before it has one. A body that cannot be
// parsed gives an empty message instead of spoiling the page.
NMsg Read(const Row& row) {  // id, body
    auto message = Engine::Json::Read<NMsg>(row.Text(1)).value_or(NMsg());
    message.id = row.Number(0);
    return message;
}

NEvt Event(const std::string& type, const NMsg& message) {
    NEvt event;
    event.type = type;
    event.msg = std::make_shared<NMsg>(message);
    return event;
}

// Both sides of a private channel have it in their lists from the first message on, and so has whoever of the staff
// writes there.
void OpenDialog(Call& call, const NMsg& message) {
    for (int64_t player : Insiders(call, message.channel)) Join(call, message.channel, player);
    if (message.channel.starts_with("qel:")) Join(call, message.channel, message.from);
}

// What waits for the staff is out of everybody else's sight.
void Delete(Call& call, const std::string& which, const auto& value) {
    // The text in which has one placeholder, filled by value; the last argument goes into
    // Reported. The new time starts the days a kept message has, and the empty lid takes it out of
    // messages_lid and out of Send's search.
    call.db.Run("UPDATE messages SET channel = 'kept:' || channel, time = ?, lid = '' WHERE " + which +
                    " AND " + Reported,
                call.now, value, call.now - KeptFor);
    // By id, a message just moved still matches, and the test for 'kept:' spares it.
    call.db.Run("DELETE FROM messages WHERE " + which + " AND channel NOT LIKE 'kept:%'", value);
}

}  // namespace

NMsg Say(Call& call, NMsg message) {
    message.time = call.now;
    // Before Readers, which finds the receiver of a first letter by his row in members.
    OpenDialog(call, message);
    call.db.Run("INSERT INTO messages(channel, sender, time, lid, body) VALUES(?, ?, ?, ?, ?)",
                message.channel, message.from, message.time, message.lid, Engine::Json::Write(message));
    message.id = call.db.LastId();
    if (message.from) Dress(message, CardOrGone(call, message.from));
    call.Push(Readers(call, message.channel), Event("chat", message));
    return message;
}

NMsg Find(Call& call, int64_t id) {
    auto row = call.db.Find("SELECT id, body FROM messages WHERE id = ? AND channel NOT LIKE 'kept:%'", id);
    if (!row) throw Refuse("Сообщение не найдено");
    return Read(row);
}

void LimitUploads(Call& call, const std::string& bytes) {
    constexpr int most = 30'000'000;  // bytes an hour
    call.Limit("uploads", most, 3600, "Слишком много фото и голосовых — попробуйте позже",
               static_cast<double>(bytes.size()));
}

void Quote(Call& call, NMsg& message, int64_t id) {
    // Looking in the same channel keeps an answer from showing text out of another one.
    auto quoted = call.db.Find("SELECT 1 FROM messages WHERE id = ? AND channel = ?", id, message.channel);
    if (!quoted) return;  // deleted meanwhile: the answer stands alone
    NMsg original = Find(call, id);
    message.replyTo = id;
    message.replyFrom = original.from;
    if (original.from) message.replyNick = CardOrGone(call, original.from).nick;
    message.replyText = Engine::Strings::Cut(original.text, Excerpt);
}

// The message must be as Find gave it: a card put on by Dress would be stored with the body.
void Replace(Call& call, const NMsg& message) {
    call.db.Run("UPDATE messages SET body = ? WHERE id = ?", Engine::Json::Write(message), message.id);
    call.Push(Readers(call, message.channel), Event("chatedit", message));
}

void Remove(Call& call, const NMsg& message) {
    // Before Erase, which deletes the lid or empties it. Send looks here when a phone repeats the
    // message, and does not write it again.
    call.db.Run(
        "INSERT OR IGNORE INTO deleted_messages(sender, lid) "
        "SELECT sender, lid FROM messages WHERE id = ? AND lid != ''",
        message.id);
    Erase(call, message.id);
    NMsg gone;
    gone.id = message.id;
    gone.channel = message.channel;
    call.Push(Readers(call, message.channel), Event("chatdel", gone));
}

void Erase(Call& call, int64_t id) { Delete(call, "id = ?", id); }
void EraseAll(Call& call, const std::string& channel) { Delete(call, "channel = ?", channel); }

Page Newest(Call& call, const std::string& channel, int64_t after, int64_t before) {
    auto cleared =
        call.db.Find("SELECT cleared FROM members WHERE channel = ? AND player = ?", channel, call.me);
    Page page;
    // One row more than a page: of 120 messages 51 are read, and the 51st, the oldest, just shows
    // that there are more. It has to go before the list is turned round, else the newest would be
    // lost.
    for (auto row = call.db.Find("SELECT id, body FROM messages WHERE channel = ? AND id > ? AND id < ? "
                                 "ORDER BY id DESC LIMIT ?",
                                 channel, std::max(after, cleared.Number(0)), before > 0 ? before : INT64_MAX,
                                 PageLength + 1);
         row; row.Next())
        page.messages.push_back(Read(row));
    page.more = page.messages.size() > PageLength;
    if (page.more) page.messages.pop_back();
    std::ranges::reverse(page.messages);

    // One card for each sender: fifty messages of two players take two lookups.
    std::map<int64_t, NPlayer> senders;
    for (auto& message : page.messages) {
        if (!message.from) continue;
        auto [sender, isNew] = senders.try_emplace(message.from);
        if (isNew) sender->second = CardOrGone(call, message.from);
        Dress(message, sender->second);
    }
    return page;
}

}  // namespace Server::Chat
