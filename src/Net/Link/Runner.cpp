/*
 * Ties the server link to the life of the program: each frame pumps and ticks it, and pausing,
 * resuming or quitting runs the matching Schedule steps.
 */
#include "Net/Link/Runner.h"

#include <utility>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/Schedule.h"

using namespace Engine;

Ref<NetRunner> NetRunner::I;

void NetRunner::OnCreate() {
    I = this;
    paused_ = App::paused.Add([] {
        Schedule::Snapshot();
        Schedule::UploadSave();
        Schedule::KeepEvents();
    });
    resumed_ = App::resumed.Add([] { Schedule::ForgetKeptEvents(); });
    quitting_ = App::quitting.Add([] {
        Schedule::KeepEvents();
        Net::EndWs();
    });
}

// The line would take half a minute to notice that nobody is there any more.
static void RenewLineAfterSleep() {
    static int32_t sleeps = 0;  // whoever plays
    // The exchange stands first, so the new count is stored even when no line is wanted. Going
    // from 2 to 3 restarts the line once, not in every frame.
    if (std::exchange(sleeps, Clock::Sleeps()) != sleeps && Net::WsWanted()) Net::StartWs();
}

void NetRunner::OnUpdate() {
    RenewLineAfterSleep();
    Net::Pump();
    Net::Tick(Clock::Delta());
}

void NetRunner::OnDestroy() {
    Net::EndWs();
    App::paused.Remove(paused_);
    App::resumed.Remove(resumed_);
    App::quitting.Remove(quitting_);
}

namespace Net {

void RunTask(std::function<Task()> task) {
    Init();
    // Without a runner the task is dropped.
    if (NetRunner::I) NetRunner::I->object().Run(std::move(task));
}

void After(double seconds, std::function<void()> action) {
    // The captures live in the function object, not in the coroutine, so that object must outlast
    // the wait.
    RunTask([=]() -> Task {
        co_await Seconds(seconds);
        action();
    });
}

}  // namespace Net
