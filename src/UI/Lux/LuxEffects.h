// LuxEffects: what gives the metal skin its life. Small components like those in Motion.h: attach one, set
// its fields, forget it. Each redraws on a canvas of its own.
#pragma once
#include "Engine/Graphic.h"
#include "UI/Motion/Motion.h"

// A soft band of light that crosses its object again and again. An ancestor clips it.
class LuxShine : public Engine::Component {
  public:
    float period = 4.5f, delay = 0;
    Engine::Color tint{1, 0.94f, 0.82f, 0.09f};
    void OnStart() override;
    void OnUpdate() override;

  private:
    Engine::Ref<Engine::Object> band_;
    float x_ = 0;
};

// The same over any object, which it clips.
class LuxShineHost : public Engine::Component {
  public:
    float delay = 0, period = 6;
    void OnStart() override;
};

// Slow breathing of the size, in and out.
class LuxBreath : public Engine::Component {
  public:
    float speed = 1.3f, amount = 0.06f;
    void OnStart() override;
    void OnUpdate() override;

  private:
    Pace pace_;
};

// A heartbeat: swells for half of the time and rests for the other half.
class LuxPulse : public Engine::Component {
  public:
    float amount = 0.012f;
    void OnStart() override;
    void OnUpdate() override;
    void OnDisable() override;

  private:
    float phase_ = 0;
    Pace pace_;
};

// A graphic that fades to a third and back.
class LuxBlink : public Engine::Component {
  public:
    void OnStart() override;
    void OnUpdate() override;

  private:
    float alpha_ = 1;
};

// Two lights that take turns, as on a police car.
class LuxSiren : public Engine::Component {
  public:
    Engine::Ref<Engine::Graphic> red, blue;
    float speed = 3.2f, max = 0.5f;
    void OnStart() override;
    void OnUpdate() override;
};
