// FrameGovernor: saves the battery. Without a touch or a movement for a while the phone draws 30 frames a
// second; the first touch brings back the full rate, which Phone::ApplyFrameRate chose.
#pragma once
#include "Engine/Component.h"

class FrameGovernor : public Engine::Component {
  public:
    static void Init();
    static void Poke();  // something moves: every animation says so when it starts, long ones every frame

    void OnStart() override;
    void OnUpdate() override;

  private:
    void ReadFullRate();

    static Engine::Ref<FrameGovernor> instance_;
    double lastActive_ = 0;
    int full_ = 60;
    bool low_ = false;
};
