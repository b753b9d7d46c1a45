// Mentor: how the tutorial looks. A card at the lower edge with his face and his line, a small portrait in
// the corner while he is folded away, and the spotlight around what the player should tap. It takes no
// touches.
//
//     Mentor::Show("Откройте банк.", {.who = "ШАГ 2", .button = "Дальше"});
//     Mentor::Place(target);        // each frame
#pragma once
#include <string>

#include "UI/U.h"

namespace Mentor {

struct Look {
    std::string who;     // over his line
    std::string button;  // of the way on; "" = he waits for the player
};

// What the player taps on him
struct Taps {
    Action next, plan, face, fold, unfold;
};

bool Built();
void Build(ObjectArg layer, const Taps& taps);  // the phone's overlay
void Teardown();

void Show(const std::string& line, const Look& look);
bool Typing();  // the line is still being written
void FinishTyping();
const std::string& Line();
void ShowParts(bool on, bool folded);
void Place(ObjectRef target);  // each frame while he is there; the target may be none
float TabsHeight();            // how much of the screen the tabs of the open app take
bool Owns(const Engine::Object& object);
ObjectRef Asks();  // what he wants to be tapped now: what he lights up, else the way on

void Face(ObjectArg parent, float size);  // his picture alone

}  // namespace Mentor
