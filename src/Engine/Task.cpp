#include "Engine/Task.h"

#include <memory>
#include <vector>

#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Engine/Scene.h"

namespace Engine {
namespace {

struct Running {
    Ref<Object> host;
    std::function<Task()> function;  // holds what the task's lambda captured
    Task task{Task::Handle()};
    int32_t lastStep = 0;  // the frame
    bool over = false;
    bool stepping = false;
};
std::vector<std::unique_ptr<Running>> running;  // in the order of their start

// Runs a task to its next wait; false when it has ended. A task that it waits for goes first, and when that
// one ends, this one goes on in the same step.
bool Advance(Task::Handle task) {
    auto& promise = task.promise();
    for (;;) {
        if (promise.inner) {
            if (Advance(promise.inner)) return true;
            promise.inner = {};
        } else if (promise.ready) {
            if (!promise.ready()) return true;
            promise.ready = nullptr;
        }
        task.resume();
        if (task.done()) return false;
        if (!promise.inner) return true;
    }
}

void Step(Running& r) {
    r.lastStep = Clock::Frame();
    r.stepping = true;
    if (!Log::Guard("task", [&] { r.over = !r.task.Step() || r.over; })) r.over = true;
    r.stepping = false;
}

}  // namespace

bool Task::Step() {
    if (!handle_ || handle_.done()) return false;
    if (Advance(handle_)) return true;
    if (handle_.promise().failure) std::rethrow_exception(handle_.promise().failure);
    return false;
}

Until Seconds(double seconds) {
    return Until([end = Clock::Now() + seconds] { return Clock::Now() >= end; });
}

void Scene::StartTask(Object& host, std::function<Task()> function) {
    if (host.destroyed_) return;
    auto made = std::make_unique<Running>();
    Running& r = *made;
    r.host = &host;
    r.function = std::move(function);
    running.push_back(std::move(made));
    if (Log::Guard("task", [&] { r.task = r.function(); }))
        Engine::Step(r);
    else
        r.over = true;
}

void Scene::RunTasks() {
    const size_t count = running.size();  // those started meanwhile have had their step
    for (size_t i = 0; i < count; i++) {
        Running& r = *running[i];
        if (!r.over && r.host && r.lastStep != Clock::Frame()) Engine::Step(r);
    }
}

void Scene::FreeTasks() {
    std::vector<std::unique_ptr<Running>> ended;  // freed last: what they hold may start others
    for (auto& r : running)
        if (!r->stepping && (r->over || !r->host)) ended.push_back(std::move(r));
    if (!ended.empty()) std::erase(running, nullptr);
}

}  // namespace Engine
