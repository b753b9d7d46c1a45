// NeonGlow: the restless light of adverts.
#pragma once
#include "UI/Motion/Motion.h"
#include "UI/U.h"

// A glow that breathes and now and then flickers.
class NeonBreath : public Engine::Component {
  public:
    void OnCreate() override;
    void OnStart() override { U::Isolate(object()); }
    void OnUpdate() override;

  private:
    float alpha_ = 1, phase_ = 0, waited_ = 0;
    double flickerUntil_ = 0, nextFlicker_ = 0;
};

// Pushes to the right again and again, as an arrow does that wants to be followed.
class NeonNudge : public Engine::Component {
  public:
    void OnStart() override;
    void OnUpdate() override;

  private:
    Engine::Vec2 rest_;
    float phase_ = 0;
    Pace pace_;
};
