// Features: what Net does beside the link itself. Features.cpp is the list, a line each: what connects itself
// to the rest of the program when that begins, and what recurs.
#pragma once
#include <functional>
#include <vector>

namespace Net {

void InstallFeatures();  // once, at the program's start

struct Recurring {
    enum Whose { Anybody, Player, LoggedIn } whose;  // Player: registered, the server may be out of reach
    std::function<void(float dt)> step;
    float first = 0, every = 0;  // seconds until it comes, and between two times; 0 = with each frame
};
const std::vector<Recurring>& RecurringWork();  // in its order

}  // namespace Net
