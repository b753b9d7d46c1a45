// GroupCallUi: the call of a whole group.
//
//     GroupCallUi::StartOrJoin(group, title);   // whoever is a moment later joins the same call
//
// GroupCall.h: its controller; GroupScreen.cpp: what is seen of it.
#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "UI/U.h"
#include "UI/Voice/Rings.h"

namespace GroupCallUi {

void Install();
void StartOrJoin(int64_t group, const std::string& title);

bool Live();
bool Talking();
bool MicOpen();
bool Covers();
void Shrink();
RingTone Tone();
void Tick(float dt);

// What the messenger knows of groups. It sets these.
struct Group {
    std::string title;  // "" = it knows none of that number
    int64_t call = 0;   // the one that is going on
    std::function<void(ObjectArg holder, float size)> avatar;
};
inline std::function<Group(int64_t group)> GroupOf = [](auto) { return Group(); };
inline std::function<void(int64_t group, int64_t call)> SetCall = [](auto, auto) {};

}  // namespace GroupCallUi
