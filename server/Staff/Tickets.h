// Tickets: what players write to the staff. Those of some categories are topics of the forum, open to all.
// Reports of problems and complaints from the chat are tickets too.
//
//     auto about = ListTickets(call, "target = ?", "id DESC", player);  // columns of the table "tickets"
#pragma once
#include "Net/Wire/WireTickets.h"
#include "server/Staff/Staff.h"

namespace Server::Staff {

struct NewTicket {
    int32_t category = 0;
    std::string title, text;
    int64_t target = 0;  // whom a complaint is about
    bool isPublic = false;
    // What came along, for the staff alone
    std::string meta;  // what the phone says of itself
    std::string kind, channel, conversation, diag, logs;
    std::string fingerprint = {};  // by which a report that comes again is known
};
int64_t OpenTicket(Call& call, int64_t player, const NewTicket& ticket);

struct TicketWords {
    std::string text;
    bool staff = false;
    bool note = false;  // for the staff alone
};
// Its author hears of it when somebody else has written.
void Write(Call& call, const NTicket& ticket, const TicketWords& words);

// The idea has been carried out: its author comes into the hall of fame, and all hear of it.
void PutIntoGame(Call& call, const NTicket& idea);

// Nobody of the staff but the owner has a say in a complaint about himself. Throws Refuse.
void NeedOthersTicket(const Member& staff, const NTicket& ticket);

NTicket FindTicket(Call& call, int64_t id);          // throws Refuse
NTicket TicketFor(Call& call, const Member& staff);  // that the route names; throws when it is not for him
void Show(Call& call, const Member& staff, NTicketsRes&);  // the same with all its messages

std::vector<NTicket> ReadTickets(Row rows);
int64_t TicketsAskedFor(const Call& call);  // by a phone that goes on in the list
std::string TicketsWhere(const std::string& condition, const std::string& order);
template <class... Values>
std::vector<NTicket> ListTickets(Call& call, const std::string& condition, const std::string& order,
                                 const Values&... values) {
    return ReadTickets(call.db.Find(TicketsWhere(condition, order), values..., TicketsAskedFor(call)));
}

}  // namespace Server::Staff
