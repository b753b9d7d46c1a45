// Works: the player's dealings with businesses, his own and those in which he works a shift. The server
// decides all of it; what its answers say of the player himself is kept here, wherever they were asked for.
//
//     Works::StartShift(business, position, salary, [](auto& reply) { … });
//     if (auto shift = Works::Shift()) Countdown(shift->ends);
//
// A shift ends by itself, also when the phone was off meanwhile: the salary comes through the inbox.
#pragma once
#include <functional>
#include <vector>

#include "Engine/Event.h"
#include "Net/Wire/WireWorks.h"

namespace Works {

using Done = std::function<void(const Net::Reply<NWorksRes>&)>;

// What the server last said of the player
struct Own {
    bool known = false;
    std::vector<NWork> mine;
    std::shared_ptr<NWorkShift> shift;
    int32_t shiftsToday = 0, shiftsCap = 0;
};
const Own& Mine();
std::shared_ptr<NWorkShift> Shift();    // none: he works nowhere
bool OnShift();                         // from the tap on that begins one
extern Engine::Event<bool> ShiftEnded;  // paid just now; false: it had been before

// Lists and pages ask with this. An answer to what was asked before the player's last action tells nothing
// new of him.
void Ask(const std::string& path, Done done);

// Every answer to an action that was sent in another way tells of the player himself too.
void Heard(const Net::Reply<NWorksRes>& reply);
std::string Path(int64_t business, const std::string& rest = "");
std::string Managing(int64_t business, const std::string& action);  // the path of an owner's action

// Refused when it pays less by now than the salary that he has read.
void StartShift(int64_t business, int32_t position, int64_t salary, Done done);
void LeaveShift(Done done);  // without pay

void Tick(float dt);
void Install();

}  // namespace Works
