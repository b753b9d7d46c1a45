// FirstSteps: what a newcomer has tried. The server has the list of tasks and pays for them; the phone knows
// what is done: from his record, or by a mark that an app sets when he has been there.
//
//     Ideas::Mark("biz");    // each time the app shows its page
#pragma once
#include <cstdint>
#include <string>

namespace Ideas {

bool Done(const std::string& task);
void Mark(const std::string& task);
void ForgetMarks();  // another player begins on this phone

inline constexpr int32_t LessonsOver = 99;  // GameState::tutor of a player who needs no mentor
bool InLessons();                           // the mentor leads him still, and he plays alone
bool Newcomer();                            // he has none any more, and the phone names his next goal

}  // namespace Ideas
