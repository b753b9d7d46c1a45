// The staff's side of the support desk: the queue, who takes which ticket, and what is decided.
#include "Engine/Strings.h"
#include "server/Staff/StaffFeature.h"
#include "server/Staff/Tickets.h"

namespace Server::Staff {
namespace {

// As the phones number them: longest waiting, new, old, last changed, unanswered first
constexpr const char* orders[] = {"waits = 0, waits, id", "id DESC", "id", "updated DESC, id DESC",
                                  "repliedAt > 0, id"};

void Queue(Call& call, const Member& staff, NTicketsRes& reply) {
    const auto sort = static_cast<size_t>(call.QueryNumber("sort"));
    reply.topics = ListTickets(call, "status = ?1 AND (?2 < 0 OR category = ?2)",
                               orders[sort < std::size(orders) ? sort : 0], call.QueryNumber("status"),
                               Engine::Strings::ToInt(call.Query("cat")).value_or(-1));
    for (auto row = call.db.Find("SELECT status, count(*) FROM tickets GROUP BY status"); row; row.Next())
        reply.counts[static_cast<size_t>(row.Number(0))] = static_cast<int32_t>(row.Number(1));
    reply.staff = staff.Level();
}

// Whoever holds a ticket keeps it against all but those above him.
NTicket Mine(Call& call, const Member& staff) {
    auto ticket = TicketFor(call, staff);
    NeedOthersTicket(staff, ticket);
    if (ticket.assignee && ticket.assignee != staff.id && ticket.assigneeRank >= staff.rank)
        throw Refuse("Обращение уже ведёт " + ticket.assigneeNick);
    return ticket;
}

void Take(Call& call, const Member& staff, const NTicket& ticket) {
    if (ticket.assignee == staff.id) return;
    call.db.Run("UPDATE tickets SET assignee = ?, updated = ? WHERE id = ?", staff.id, call.now, ticket.id);
    staff.Log(call, {"ticket", ticket.author, "Взято обращение #" + std::to_string(ticket.id)});
}

bool Answered(Call& call, const Member& staff, const NTicket& ticket) {
    return bool(
        call.db.Find("SELECT 1 FROM ticket_messages WHERE ticket = ? AND author = ? AND staff = 1 AND "
                     "note = 0 AND text NOT LIKE ?",
                     ticket.id, staff.id, std::string(Tickets::StatusWord) + "%"));
}

// A ticket counts once in the staff's figures: for whoever closed it with an answer or a decision.
void CountDone(Call& call, const Member& staff, const NTicket& ticket, const std::string& decision) {
    if (ticket.author == staff.id || (decision.empty() && !Answered(call, staff, ticket))) return;
    call.db.Run("UPDATE tickets SET doneBy = ?, doneAt = ? WHERE id = ? AND doneBy = 0", staff.id, call.now,
                ticket.id);
}

void Decide(Call& call, const Member& staff, const NTicket& ticket, int32_t status,
            const std::string& words) {
    const bool closes = status >= Tickets::Solved;
    if (closes) CountDone(call, staff, ticket, words);
    // A decision stands as long as the ticket is closed; what is said while it is open belongs to the thread.
    call.db.Run(
        "UPDATE tickets SET status = ?2, assignee = iif(assignee, assignee, ?3), "
        "resolution = iif(implemented, resolution, ?4), waits = iif(?5, 0, iif(waits, waits, ?6)) WHERE id = "
        "?1",
        ticket.id, status, staff.id, closes ? words : "", closes, call.now);
    const std::string name = Tickets::StatusNames[static_cast<size_t>(status)];
    const auto text = std::string(Tickets::StatusWord) + " " + name + (words.empty() ? "" : ".\n" + words);
    Write(call, ticket, {.text = text, .staff = true});
    staff.Log(call, {"ticket", ticket.author, "Обращение #" + std::to_string(ticket.id) + ": " + name});
}

void Act(Call& call, const Member& staff, const NStaffTopicReq& request, NTicketsRes& reply) {
    const auto ticket = Mine(call, staff);
    if (request.status >= Tickets::Statuses) throw Refuse("Такого статуса нет");
    const auto words = Engine::Strings::Trim(request.resolution);
    if (Engine::Strings::Length(words) > Tickets::LongestDecision) throw Refuse("Решение слишком длинное");
    if (request.assignMe) Take(call, staff, ticket);
    if (request.status >= 0 && request.status != ticket.status)
        Decide(call, staff, ticket, request.status, words);
    Show(call, staff, reply);
}

// The idea is in the game. Everybody may go on discussing it.
void Implemented(Call& call, const Member& staff, const NEmpty&, NRes&) {
    const auto ticket = Mine(call, staff);
    if (ticket.category != Tickets::Idea) throw Refuse("Это не предложение");
    if (ticket.implemented) throw Refuse("Идея уже в Зале почёта");
    Decide(call, staff, ticket, Tickets::Solved, Tickets::InTheGame);
    PutIntoGame(call, ticket);
}

}  // namespace

void AddTicketDesk(Desk& desk) {
    desk.Get<NTicketsRes>("/api/qel/admin/queue", 1, Queue);
    desk.Post<NStaffTopicReq, NTicketsRes>("/api/qel/admin/topics/{}", 1, Act);
    desk.Post<NEmpty, NRes>("/api/qel/admin/ticket/{}/implemented", 3, Implemented);
}

}  // namespace Server::Staff
