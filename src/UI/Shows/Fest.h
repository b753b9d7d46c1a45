// Fest: festive greetings of the administration. Each is shown once while the program runs, as soon as the phone
// is up and nothing is disturbed by it; FestShow.h is the show itself.
//
//     Fest::Install();
//     Fest::Preview(Fest::NewYearSample());  // at once, and never reported as seen
#pragma once
#include "Net/Wire/WireShows.h"

namespace Fest {

void Install();
void Fetch();
void Show(const NBroadcast& greeting);
void Preview(const NBroadcast& greeting);
void Seen(int64_t id);
NBroadcast NewYearSample();
std::string Group(int64_t number);  // "−1 000 000", with plain spaces

}  // namespace Fest
