// Desk: what players write to the administration, and to each other in its forum.
#pragma once
#include <functional>

#include "Net/Wire/WireTickets.h"
#include "UI/Online/Answer.h"

namespace QelUi {

extern Answer<NTicketsRes> forum, mine;  // by category and order
extern Answer<NTicketsRes> queue;        // the staff's, by status, category and order
extern Answer<NTicketsRes> topic;        // one ticket with its messages, by its route

void Forum(Ui& ui);
void Mine(Ui& ui);
void New(Ui& ui);

// The tickets of a reply, in pieces of 50 that `key` remembers, inside a card without padding
// at its sides. Each opens on a page of its own. `staffView`: with who holds it and whom it is about.
void TicketList(Ui& page, Ui card, const Net::Reply<NTicketsRes>& reply, const std::string& key,
                bool staffView);
// For its route: as many tickets as the list has come to, and some more
std::string TakeFor(const std::string& key);
void TopicPage(Ui& ui, int64_t id);

// The staff's bar over a ticket's messages
void StaffBar(Ui& ui, const NTicket& ticket);

void TicketsChanged();  // all lists and open tickets ask again

}  // namespace QelUi
