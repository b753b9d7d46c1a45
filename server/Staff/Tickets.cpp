/*
 * Stores the tickets of the support desk and puts together what a phone is shown of them. A ticket
 * is two rows under one id: requests holds the long texts, tickets the short facts that lists are
 * sorted by, and OpenTicket writes both. Write adds a message and keeps waits, the first answer
 * and the queue status in step with it. TicketsWhere and ReadTickets belong together, since one
 * reads by number the columns the other selects. Show goes through TicketFor, which decides who
 * may see the ticket, and then adds the first message and the thread.
 */
#include "server/Staff/Tickets.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Time/Moscow.h"
#include "server/Chat/Chat.h"
#include "server/Notes/Notes.h"
#include "server/Players/Players.h"

namespace Server::Staff {
namespace {

using Engine::Strings::Cut;

constexpr int64_t ShortestList = 300, LongestList = 6000, MostMessages = 500;
constexpr int32_t LongestNews = 120, LongestEnclosure = 4000;

// The table is an alias pasted into the SQL. A LEFT JOIN that finds no account gives the name of a
// deleted player, and so does an id of 0, which means nobody; readers must tell the two apart by
// the id.
std::string NickIn(const std::string& table) {
    return "CASE WHEN " + table + ".id IS NULL THEN 'Удалённый игрок' ELSE trim(" + table +
           ".first || ' ' || " + table + ".last) END";
}

// The end of a text: the newest lines say most.
std::string End(const std::string& text, int32_t length) {
    // With a limit of 4000, a text of 5000 characters loses its first 1000 and gets an ellipsis in
    // front, so the result is one character longer than the limit.
    const auto all = Engine::Strings::Length(text);
    return all <= length ? text : "…" + Engine::Strings::Part(text, all - length);
}

// A conversation that cannot be read counts as an empty chat; the text is then empty too, and
// AddEnclosure adds nothing.
std::string Conversation(const std::string& json) {
    const auto chat = Engine::Json::Read<NChatRes>(json).value_or(NChatRes());
    std::string text;
    for (auto& message : chat.messages)
        text += Game::InMoscow(message.time, "dd.MM HH:mm") + " " + message.nick + ": " + message.text + "\n";
    if (std::ranges::any_of(chat.messages, [](auto& message) { return message.pi || message.vo; }))
        text += "Фото и голосовые (с уровня «Администратор»): «Нарушитель» → «Проверка» → «Переписки»";
    return text;
}

// What came along with a report or a complaint, as a note of nobody's
void AddEnclosure(NTicket& ticket, const std::string& title, const std::string& text) {
    if (text.empty()) return;
    ticket.messages.push_back({.time = ticket.created,
                               .nick = title,
                               .text = Engine::Strings::Trim(End(text, LongestEnclosure)),
                               .note = true});
}

// The opening words lie in requests, not in ticket_messages, so this has to run before AddMessages
// for them to stand first. The LEFT JOIN keeps them when the account is gone.
void AddFirstMessage(Call& call, NTicket& ticket, bool forStaff) {
    const auto request = call.db.Find(
        "SELECT text, channel, conversation, diag, logs, avatar, photo FROM requests "
        "LEFT JOIN accounts ON accounts.id = player WHERE requests.id = ?",
        ticket.id);
    ticket.messages.push_back({.author = ticket.author,
                               .time = ticket.created,
                               .nick = ticket.authorNick,
                               .text = request.Text(0),
                               .avatar = static_cast<int32_t>(request.Number(5)),
                               .photo = static_cast<int32_t>(request.Number(6))});
    // What came along is for the staff alone, and this line is what keeps it from players.
    if (!forStaff) return;
    AddEnclosure(ticket, "Переписка · " + TalkOf(call, request.Text(1)), Conversation(request.Text(2)));
    AddEnclosure(ticket, "Данные телефона", request.Text(3));
    AddEnclosure(ticket, "Журнал телефона", request.Text(4));
}

void AddMessages(Call& call, NTicket& ticket, bool forStaff) {
    // The inner query takes the newest messages, the outer one turns them back into the order of
    // writing: of 600, numbers 101 to 600 remain. As forStaff is 0 or 1, note <= ? gives players
    // only what is no note and the staff both.
    for (auto row = call.db.Find("SELECT * FROM (SELECT m.id, author, time, " + NickIn("a") +
                                     ", text, avatar, photo, staff, note FROM ticket_messages m LEFT JOIN "
                                     "accounts a ON a.id = author "
                                     "WHERE ticket = ? AND note <= ? ORDER BY m.id DESC LIMIT ?) ORDER BY id",
                                 ticket.id, forStaff, MostMessages);
         row; row.Next())
        ticket.messages.push_back({.id = row.Number(0),
                                   .author = row.Number(1),
                                   .time = row.Number(2),
                                   .nick = row.Text(3),
                                   .text = row.Text(4),
                                   .avatar = static_cast<int32_t>(row.Number(5)),
                                   .photo = static_cast<int32_t>(row.Number(6)),
                                   .staff = row.Number(7) != 0,
                                   .note = row.Number(8) != 0});
}

}  // namespace

int64_t OpenTicket(Call& call, int64_t player, const NewTicket& ticket) {
    // An empty fingerprint is stored as NULL, because the unique index allows many NULLs but each
    // text only once.
    call.db.Run(
        "INSERT INTO requests(player, time, kind, text, about, channel, conversation, diag, logs, "
        "fingerprint) VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, nullif(?, ''))",
        player, call.now, ticket.kind, ticket.text, ticket.target, ticket.channel, ticket.conversation,
        ticket.diag, ticket.logs, ticket.fingerprint);
    // Has to be read before the next INSERT, which would change it. The player waits from the
    // moment of opening, so waits starts with the same time as created.
    const int64_t id = call.db.LastId();
    call.db.Run(
        "INSERT INTO tickets(id, player, created, updated, waits, category, isPublic, target, title, meta) "
        "VALUES(?1, ?2, ?3, ?3, ?3, ?4, ?5, ?6, ?7, ?8)",
        id, player, call.now, ticket.category, ticket.isPublic, ticket.target, ticket.title, ticket.meta);
    return id;
}

void Write(Call& call, const NTicket& ticket, const TicketWords& words) {
    call.db.Run(
        "INSERT INTO ticket_messages(ticket, author, time, staff, note, text) VALUES(?, ?, ?, ?, ?, ?)",
        ticket.id, call.me, call.now, words.staff, words.note, words.text);
    // A note ends here: it neither counts as a reply, nor moves the ticket in a list, nor reaches
    // the author.
    if (words.note) return;
    call.db.Run("UPDATE tickets SET replies = replies + 1, updated = ? WHERE id = ?", call.now, ticket.id);
    // Only the first answer sets repliedBy and repliedAt. Both can test repliedAt in one statement
    // because SQL computes the new values from the old row. In the other branch waits keeps an
    // earlier time: who waits since 1000 and writes again at 1500 still waits since 1000 and keeps
    // his place.
    if (words.staff)
        call.db.Run(
            "UPDATE tickets SET waits = 0, repliedBy = iif(repliedAt, repliedBy, ?2), "
            "repliedAt = iif(repliedAt, repliedAt, ?3) WHERE id = ?1",
            ticket.id, call.me, call.now);
    else if (call.me == ticket.author)  // back into the queue: he has said something new
        call.db.Run(
            "UPDATE tickets SET waits = iif(waits, waits, ?2), status = iif(status = ?3, ?4, status) WHERE "
            "id = ?1",
            ticket.id, call.now, int32_t(Tickets::InWork), int32_t(Tickets::Waiting));
    // Of what players go on writing in his topic he hears now and then.
    const bool heard = words.staff || (!Chat::Blocked(call, ticket.author) &&
                                       call.Within("notes of ticket " + std::to_string(ticket.id), 1, 300));
    // Nobody gets a note of his own words. Blocked and Within are asked only about the words of
    // players; an answer of the staff gets through regardless.
    if (call.me != ticket.author && heard)
        NoteFor(call, ticket.author, AppId::Qel,
                (words.staff ? "Ответ поддержки · #" : "Новое сообщение · #") + std::to_string(ticket.id),
                Cut(OneLine(words.text), LongestNews));
}

// Once implemented is set, Decide no longer changes the resolution, and the staff's route refuses
// to do this a second time, so the news is told once.
void PutIntoGame(Call& call, const NTicket& idea) {
    call.db.Run("UPDATE tickets SET implemented = ?, status = ?, resolution = ?, waits = 0 WHERE id = ?",
                call.now, int32_t(Tickets::Solved), std::string(Tickets::InTheGame), idea.id);
    NMsg news;
    news.channel = "news";
    news.text =
        "💡 Идея игрока теперь в игре: «" + idea.title + "». Автор — " + idea.authorNick + ", спасибо!";
    Chat::Say(call, news);
}

// A take of 0 or 50 gives 300, one of 10000 gives 6000.
int64_t TicketsAskedFor(const Call& call) {
    return std::clamp(call.QueryNumber("take"), ShortestList, LongestList);
}

// Condition and order become part of the SQL, so they must be fixed texts of the code, with values
// as parameters. The inner query picks the rows from tickets alone, and only those are joined with
// accounts; place carries their order outside. The ? of LIMIT takes the number after the highest
// one in the condition, so the limit is bound last.
std::string TicketsWhere(const std::string& condition, const std::string& order) {
    return "SELECT t.id, t.player, t.created, updated, assignee, target, category, status, replies, "
           "h.rank, iif(t.player, " +
           NickIn("a") + ", 'Без входа'), title, " + NickIn("h") + ", " + NickIn("o") +
           ", resolution, isPublic, repliedAt, implemented, meta "
           "FROM (SELECT id AS found, row_number() OVER (ORDER BY " +
           order + ") AS place FROM tickets WHERE " + condition +
           " ORDER BY place LIMIT ?) JOIN tickets t ON t.id = found LEFT JOIN accounts a ON a.id = t.player "
           "LEFT JOIN accounts h ON h.id = assignee LEFT JOIN accounts o ON o.id = target ORDER BY place";
}

// The numbers are the positions in the SELECT of TicketsWhere; a column put in the middle there
// shifts those after it here.
std::vector<NTicket> ReadTickets(Row row) {
    std::vector<NTicket> tickets;
    for (; row; row.Next()) {
        auto number = [&](int column) { return static_cast<int32_t>(row.Number(column)); };
        NTicket t{.id = row.Number(0),
                  .author = row.Number(1),
                  .created = row.Number(2),
                  .updated = row.Number(3),
                  .assignee = row.Number(4),
                  .target = row.Number(5),
                  .category = number(6),
                  .status = number(7),
                  .replies = number(8),
                  .assigneeRank = number(9),
                  .authorNick = row.Text(10),
                  .title = row.Text(11),
                  .meta = row.Text(18),
                  .resolution = row.Text(14),
                  .isPublic = row.Number(15) != 0,
                  .staffReplied = row.Number(16) != 0,
                  .implemented = row.Number(17) != 0};
        // Nicks are read only where there is an id, as NickIn would call nobody a deleted player.
        if (t.assignee) t.assigneeNick = row.Text(12);
        if (t.target) t.targetNick = row.Text(13);
        tickets.push_back(std::move(t));
    }
    return tickets;
}

// A member does not handle a ticket aimed at himself. The owner is exempt, as nobody stands above
// him.
void NeedOthersTicket(const Member& staff, const NTicket& ticket) {
    if (staff.rank && staff.rank < Owner && ticket.target == staff.id)
        throw Refuse("Жалобу на вас разберёт другой администратор");
}

NTicket FindTicket(Call& call, int64_t id) {
    auto found = ListTickets(call, "id = ?", "id", id);
    if (found.empty()) throw Refuse("Обращение не найдено");
    return found[0];
}

// A private ticket of somebody else is refused in the same words as a missing one, so a player
// does not learn that it exists. An arg that is no number becomes 0, an id no ticket has.
NTicket TicketFor(Call& call, const Member& staff) {
    auto ticket = FindTicket(call, Engine::Strings::ToInt(call.arg).value_or(0));
    if (!staff.rank && !ticket.isPublic && ticket.author != call.me) throw Refuse("Обращение не найдено");
    if (!staff.rank) ticket.meta.clear();
    return ticket;
}

// Reads the ticket anew, so a reply sent after Write or Decide shows the changed state.
void Show(Call& call, const Member& staff, NTicketsRes& reply) {
    reply.topic = std::make_shared<NTicket>(TicketFor(call, staff));
    reply.staff = staff.Level();
    AddFirstMessage(call, *reply.topic, staff.rank > 0);
    AddMessages(call, *reply.topic, staff.rank > 0);
}

}  // namespace Server::Staff
