// NetRunner: the object that carries the whole server link: its tasks run on it, and every frame it hands out
// live events and gives the periodic work its turn.
#pragma once
#include <functional>

#include "Engine/Component.h"
#include "Engine/Object.h"
#include "Engine/Task.h"

class NetRunner : public Engine::Component {
  public:
    static Engine::Ref<NetRunner> I;
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

  private:
    int paused_ = 0, resumed_ = 0, quitting_ = 0;  // listeners on the program's events
};

namespace Net {

void RunTask(std::function<Engine::Task()> task);  // to its end, or to that of the program
void After(double seconds, std::function<void()> action);

}  // namespace Net
