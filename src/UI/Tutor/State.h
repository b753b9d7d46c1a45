// What the files of the tutorial share.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "UI/Tutor/Tutor.h"
#include "UI/U.h"

namespace Tutor {

using Condition = std::function<bool()>;
using Finder = std::function<ObjectRef()>;  // gives what the spotlight is to show, if it is there

// One line of the mentor
struct Beat {
    std::string say;
    Finder point;
    Condition until;             // he goes on by himself as soon as it holds,
    Condition back;              // or returns to the line before
    std::optional<AppId> inApp;  // makes sense only while this app is open
    Action enter;
    bool wait = false;  // no "next": the player has something to do
};

struct Step {
    std::string title, text;
    std::string button;  // of its last line, when nothing has to be done
    std::optional<AppId> app;
    Condition done;
    int32_t xp = 15;
    Condition needless;  // passes without a word of praise: there was nothing to do
    Condition stuck;     // he cannot go on, and hears `help` until he can
    Beat help;
    std::vector<Beat> beats;
};
extern const std::vector<Step> Steps;

size_t Index();  // of the present step
void Next(bool byItself);
void Expand();  // the mentor comes back from his corner
bool Collapsed();

}  // namespace Tutor
