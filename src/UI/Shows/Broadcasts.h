// Broadcasts: what the administration tells all players, or this one. Each is shown once, one after the other:
// an announcement as a card, a personal notice as a page. Festive greetings are Fest's.
//
//     Broadcasts::Install();                  // fetches after each login, hears what comes meanwhile
//     Broadcasts::Live(id, title, text, personal, from);
#pragma once
#include "Net/Wire/WireShows.h"

namespace Broadcasts {

void Install();
void Fetch();
void Live(int64_t id, const std::string& title, const std::string& text, bool personal,
          const std::string& from);
std::string When(int64_t time);  // "сегодня в 14:05", "3 мар., 14:05"

// Whether something may come over the phone by itself now: not into a chase, nor into a show that is about to
// reveal its end.
bool MayBreakIn();

}  // namespace Broadcasts
