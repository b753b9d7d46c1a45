// Onboarding: what a new player passes before the phone has a home screen: a greeting, five numbered steps
// and the driving licence. Nothing is written to the record before the last button, which registers the
// player. Only who has come to his licence finds it again in the next run of the program.
#pragma once
#include <string>
#include <string_view>

#include "UI/U.h"

namespace Onboarding {

void Show(ObjectArg layer);  // begins with the greeting; what was entered in this run of the program stays
void Go(int s);              // 0 greeting, 1 region, 2 name, 3 avatar, 4 signature, 5 certificate, 6 licence
void Build(bool animate);    // the present step anew
int Step();

std::string CapName(std::string_view text);  // "салтыков-щедрин" as "Салтыков-Щедрин"

void Install();  // connects it to the phone

}  // namespace Onboarding
