// Finders: the mentor finds things on the screen as a player does: by what a control says, by the name that a
// screen gives it, or by an app's icon. "=Внести" wants exactly this text, "Ремонт · " one that begins so.
#pragma once
#include "UI/Tutor/State.h"

namespace Tutor {

// For Beat::point
Finder Icon(AppId app);  // and the way home, while another app is open
Finder Spot(AppId app, const std::string& text);
Finder InSheet(AppId app, const std::string& text);
Finder Obj(AppId app, const std::string& name);
Finder GarageCar();
Finder LessonLot();  // the first one that is held for him

// For Beat::until and Beat::back
Condition Opened(AppId app);
bool SheetUp(const std::string& title);
bool OnScreen(const std::string& words);
ObjectRef Named(const std::string& name);  // also when it is scrolled away

}  // namespace Tutor
