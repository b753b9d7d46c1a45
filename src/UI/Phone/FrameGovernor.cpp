/*
 * Lowers the frame rate when nothing has happened for a while and raises it again on activity.
 * Input and Poke renew one shared time stamp; OnUpdate compares it with the clock each frame and
 * sets the device rate only when it differs from the wanted one.
 */
#include "UI/Phone/FrameGovernor.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/Input.h"
#include "Engine/Object.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Stage/Stage.h"

using namespace Engine;

Ref<FrameGovernor> FrameGovernor::instance_;

namespace {

constexpr double AwakeFor = 3;
constexpr int IdleRate = 30;
constexpr int SmallMemoryMb = 3799;

bool LiveScreen() {
    auto* app = Phone::I ? Phone::I->OpenedApp() : nullptr;
    return (app && app->Moves()) || Stage::Top() || PhoneHooks::CallRunning();
}

}  // namespace

void FrameGovernor::Init() {
    if (!instance_) instance_ = Object::Create("FrameGovernor")->Add<FrameGovernor>();
}

void FrameGovernor::Poke() {
    if (instance_) instance_->lastActive_ = Clock::Now();
}

void FrameGovernor::OnStart() {
    lastActive_ = Clock::Now();
    ReadFullRate();
}

// Call it only while the device runs at the full rate, or the idle rate would be taken for it. An
// unset rate counts as 60.
void FrameGovernor::ReadFullRate() {
    full_ = Device::TargetRate() < 1 ? 60 : Device::TargetRate();
    int memory = Device::MemoryMb();
    if (memory > 0 && memory <= SmallMemoryMb) full_ = std::min(full_, 60);
}

void FrameGovernor::OnUpdate() {
    double now = Clock::Now();
    if (Input::PointerPressed()) lastActive_ = now;
    lastActive_ = std::max(lastActive_, Input::LastInput());
    bool idle = now - lastActive_ > AwakeFor && !LiveScreen();

    int target = Device::TargetRate();
    // With full_ at 120, a target of 90 can only come from outside, so it is read as the new full
    // rate.
    if (!low_ && target != IdleRate && target != full_) ReadFullRate();  // the settings changed it
    int wanted = idle ? std::min(full_, IdleRate) : full_;
    if (target != wanted) Device::SetTargetRate(wanted);
    low_ = idle;
}
