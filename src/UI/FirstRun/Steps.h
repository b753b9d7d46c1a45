// What the steps of the onboarding share. Each builds its screen from the answers: the page that scrolls, and
// the strip below it with the main button.
#pragma once
#include "Engine/Json.h"
#include "UI/FirstRun/Onboarding.h"
#include "UI/Ui.h"

namespace Onboarding {

struct Answers {
    int32_t region = 0, avatar = 0;
    std::string last, first, middle;
    std::string signature;  // a PNG in Base64
    std::string search;     // among the regions
    FIELDS(region, avatar, last, first, middle, signature)
};
inline Answers answers;

const Theme& Colors();
void Head(Ui& page, std::string_view title, std::string_view line);
void Finish();  // the player is registered

// root: the whole screen; safe: what the phone's bars leave of it.
void Hello(ObjectArg root, ObjectArg safe);
void Region(Ui& page, Ui& strip);
void Name(Ui& page, Ui& strip);
void Avatar(Ui& page, Ui& strip);
void Sign(Ui& page, Ui& strip);
void Certificate(Ui& page, Ui& strip);
void License(Ui& page, Ui& strip);

}  // namespace Onboarding
