// JailScreen: what the phone is in custody. It tells how long it lasts and who else sits there, has small
// jobs and the jail's chat, and covers everything else. The phone's frame loop shows and removes it.
#pragma once
#include "UI/U.h"

namespace JailScreen {

ObjectRef Build(ObjectRef layer);  // returns its root
void Install();

}  // namespace JailScreen
