// The players' side of the support desk: the forum, their own tickets, new ones and what is written in them.
#include "Engine/Strings.h"
#include "server/Players/Players.h"
#include "server/Staff/StaffFeature.h"
#include "server/Staff/Tickets.h"

namespace Server::Staff {
namespace {

using Engine::Strings::Length;
using Engine::Strings::Trim;

constexpr int64_t SameAgain = 10 * 60;  // seconds in which the same ticket is taken for the first one

// As the phones number them: active, new, discussed, old
constexpr const char* orders[] = {"updated DESC, id DESC", "id DESC", "replies DESC, updated DESC, id DESC",
                                  "id"};

void List(Call& call, NTicketsRes& reply) {
    // A negative number becomes a huge one as size_t, so -1 and 9 both fall back to entry 0. The
    // order is pasted into the SQL as text, which is why it may only come from the table above.
    const auto sort = static_cast<size_t>(call.QueryNumber("sort"));
    const std::string order = orders[sort < std::size(orders) ? sort : 0];
    // His own list also holds his private tickets, the other one public tickets alone. A cat that
    // is not a number becomes -1, and the condition then lets every category pass.
    reply.topics = call.Query("scope") == "mine"
                       ? ListTickets(call, "player = ?", order, call.me)
                       : ListTickets(call, "isPublic = 1 AND (?1 < 0 OR category = ?1)", order,
                                     Engine::Strings::ToInt(call.Query("cat")).value_or(-1));
    for (auto& ticket : reply.topics) ticket.meta.clear();
}

// Trims before it measures, so a text of spaces counts as missing and spaces at the ends do not
// count towards the length.
std::string ProperText(const std::string& typed, int32_t longest, const std::string& missing) {
    auto text = Trim(typed);
    if (text.empty()) throw Refuse(missing);
    if (Length(text) > longest)
        throw Refuse("Слишком длинно: не больше " + std::to_string(longest) + " знаков");
    return text;
}

// Returns 0 only if nothing was typed; a name that fits nobody is refused, so that a complaint
// does not lose its target unnoticed.
int64_t Accused(Call& call, const std::string& typed) {
    const auto name = Trim(typed);
    if (name.empty()) return 0;
    const int64_t player = PlayerNamed(call, name);
    if (!player)
        throw Refuse("Игрок «" + Engine::Strings::Cut(name, 40) +
                     "» не найден — проверьте ник, ID или номер");
    return player;
}

// Whose answer was lost sends the same once more.
int64_t OpenedAlready(Call& call, const NewTicket& ticket) {
    // Compares with the trimmed and shortened values, as they were stored. A ticket 599 seconds
    // old is found, one of 600 is not. Without a match the result is 0, which Open takes for none.
    return call.db
        .Find(
            "SELECT t.id FROM tickets t JOIN requests r ON r.id = t.id WHERE t.player = ? AND created > ? "
            "AND category = ? AND target = ? AND title = ? AND text = ?",
            call.me, call.now - SameAgain, ticket.category, ticket.target, ticket.title, ticket.text)
        .Number(0);
}

void Open(Call& call, const NTopicReq& request, NTicketsRes& reply) {
    if (request.category < 0 || request.category >= Tickets::Categories) throw Refuse("Выберите раздел");
    NewTicket ticket;
    ticket.category = request.category;
    ticket.title = OneLine(ProperText(request.title, Tickets::LongestTitle, "Напишите тему"));
    ticket.text = ProperText(request.text, Tickets::LongestText, "Опишите подробности");
    if (request.category == Tickets::Complaint) ticket.target = Accused(call, request.target);
    ticket.isPublic = Tickets::ForAll(request.category);
    ticket.meta = Engine::Strings::Cut(OneLine(request.meta), 300);
    // Looked up before the limit, so sending the same again does not count against it.
    int64_t id = OpenedAlready(call, ticket);
    if (!id) {
        call.Limit("ticket", 5, 600, "Слишком много обращений — попробуйте позже");
        id = OpenTicket(call, call.me, ticket);
    }
    // This path has no {} in it, but Show finds its ticket through call.arg, so the id is put
    // there first.
    call.arg = std::to_string(id);
    Show(call, SignedIn(call), reply);
}

void Reply(Call& call, const NReplyReq& request, NTicketsRes& reply) {
    const auto staff = SignedIn(call);
    const auto ticket = TicketFor(call, staff);
    const auto text = ProperText(request.text, Tickets::LongestText, "Пустое сообщение");
    if (request.note && !staff.rank) throw Refuse("Заметки пишет только персонал");
    if (!request.note && !ticket.Open()) throw Refuse("Обращение закрыто — ответить нельзя");
    // A muted player may still write in his own ticket, only not in those of others. Notes pass
    // the check above even when the ticket is closed.
    if (!staff.rank && ticket.author != call.me) NeedVoice(call);
    call.Limit("ticket reply", 20, 60);
    // In his own ticket a member of the staff is a player like others.
    const bool support = staff.rank && ticket.author != call.me;
    Write(call, ticket, {text, support, request.note});
    // The ticket was read before Write, so staffReplied tells of earlier answers only. The first
    // answer of the staff thus moves a waiting ticket into work, later ones leave the status
    // alone.
    if (support && !request.note && !ticket.staffReplied && ticket.status == Tickets::Waiting)
        call.db.Run("UPDATE tickets SET status = ? WHERE id = ?", int32_t(Tickets::InWork), ticket.id);
    if (support && !request.note)
        staff.Log(call, {"ticket", ticket.author, "Ответ в обращении #" + std::to_string(ticket.id)});
    Show(call, staff, reply);
}

}  // namespace

void AddTicketRoutes(Routes& routes) {
    routes.Get<NTicketsRes>("/api/qel/topics", List);
    routes.Post<NTopicReq, NTicketsRes>("/api/qel/topics", Open, Routes::Access::Session, Transaction::Safe);
    // One route for both sides: SignedIn gives rank 0 to whoever has no session of the staff, and
    // Show then leaves out notes and enclosures.
    routes.Get<NTicketsRes>("/api/qel/topics/{}",
                            [](Call& call, NTicketsRes& reply) { Show(call, SignedIn(call), reply); });
    routes.Post<NReplyReq, NTicketsRes>("/api/qel/topics/{}/reply", Reply, Routes::Access::Session,
                                        Transaction::Safe);
}

}  // namespace Server::Staff
