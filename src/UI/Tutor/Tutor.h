// Tutor: the mentor who leads a newcomer through the first hour. He says what comes next, lights up what is
// to be tapped and waits until it is done. Until then the player plays alone: what concerns others stays
// closed.
//
// What he teaches stands in Steps.cpp, how he finds things on the screen in Finders.h, how he looks in
// Mentor.h.
#pragma once
#include <string>

#include "Core/AppId.h"
#include "Game/Player/FirstSteps.h"

namespace Tutor {

inline constexpr int32_t Done = Ideas::LessonsOver;

void Begin();
bool Active();
void Mark(const std::string& what);  // the player has done it
bool Marked(const std::string& what);
bool QuickRepair();  // the first one takes a minute at most

bool Blocks(AppId app);
void BlockedToast();
void Sheet();  // the plan, and the way out

void Install();

}  // namespace Tutor
