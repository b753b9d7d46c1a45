// Motion: small components that move what they sit on. Attach one, set its fields, forget it; it ends with
// its object. All run on real time.
#pragma once
#include <functional>
#include <string>

#include "Engine/Image.h"
#include "Engine/Text.h"

// Slow endless movements need no more than about 30 pictures a second: whether it is time for the next one.
class Pace {
  public:
    bool Due();

  private:
    float waited_ = 0;
};

// Entrance: fades and grows into place, then removes itself.
class Appear : public Engine::Component {
  public:
    float delay = 0, duration = 0.42f, fromScale = 0.965f;
    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override;

  private:
    void Show(float alpha, float scale);
    float t_ = 0;
};

// A number on a text that rolls to its new value.
class CountUp : public Engine::Component {
  public:
    float dur = 0.7f;
    std::function<std::string(int64_t)> format;  // Fmt::Rub at first

    void Set(int64_t value, bool instant = false);
    void StartFrom(int64_t from, int64_t to);
    void OnCreate() override;
    void OnUpdate() override;

  private:
    void Show();
    double from_ = 0, to_ = 0, now_ = 0;
    float t_ = 1;  // 1 = at rest
    bool started_ = false;
};

// A bar or a ring that glides to its target. When the target keeps changing at a steady pace, the fill runs
// on between the changes.
class SmoothFill : public Engine::Component {
  public:
    float target = 0, value = 0;
    bool radial = false;  // a ring's amount instead of a bar's right end
    void StartFrom(float value);
    void OnUpdate() override;

  private:
    void Watch(double now);
    void Show();
    float seen_ = -1, rate_ = 0, interval_ = 0.25f, shown_ = -1;
    double seenAt_ = 0;
};

// Endless breathing of a graphic's size and opacity.
class Pulse : public Engine::Component {
  public:
    float speed = 2.2f, amount = 0.35f;
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

  private:
    float alpha_ = 1;
    Pace pace_;
};

// A texture that slides through its frame for ever.
class Shimmer : public Engine::Component {
  public:
    float speed = 0.6f;
    void OnStart() override;
    void OnUpdate() override;
};

// The same, narrowed, with a slow wave of opacity: the shine of a holographic seal.
class Holo : public Engine::Component {
  public:
    float alpha = 0.35f;
    void OnStart() override;
    void OnUpdate() override;
};

// Endless turning, in degrees a second.
class Spin : public Engine::Component {
  public:
    float speed = -360;
    void OnStart() override;
    void OnUpdate() override;
};

// Bobs gently up and down, each one in its own time.
class Float : public Engine::Component {
  public:
    float amp = 3, speed = 1.3f;
    void OnStart() override;
    void OnUpdate() override;

  private:
    Engine::Vec2 rest_;
    float phase_ = 0;
};

// One flash of colour with a little kick; may be fired again.
class Flash : public Engine::Component {
  public:
    void Go(Engine::Color color);
    void OnCreate() override;
    void OnUpdate() override;

  private:
    Engine::Color rest_, flash_;
    float t_ = 1;
};
