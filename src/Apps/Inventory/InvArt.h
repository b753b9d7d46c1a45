// InvArt: what shows the rarity of an item. A cut stone in its colour, and the light around the best ones:
// a beam that turns behind them, sparks that flash, a sheen that crosses the glass.
#pragma once
#include "UI/Motion/Motion.h"
#include "UI/U.h"

namespace InvArt {

SpritePtr Gem(int32_t rarity);
SpritePtr Beam();  // white, as is the next one
SpritePtr Spark();

}  // namespace InvArt

// Turns the picture it sits on, clockwise.
class InvBeam : public Engine::Component {
  public:
    float speed = 40, phase = 0;  // degrees a second, degrees
    void OnStart() override;
    void OnUpdate() override;

  private:
    void Apply();
    Pace pace_;
};

// Lets its image flash for a moment, once in each turn of a wave.
class InvTwinkle : public Engine::Component {
  public:
    float speed = 1.3f, phase = 0;  // radians a second, radians
    void OnStart() override;
    void OnUpdate() override;

  private:
    void Apply();
    Ref<Engine::Image> image_;
    Color color_;
    float waited_ = 0;
};

// A slanted band of light that crosses its object at the start of each period. An ancestor clips it.
class InvSheen : public Engine::Component {
  public:
    float period = 7.5f, delay = 0;  // seconds
    float width = 26;                // of each half of the band
    Color tint{1, 0.96f, 0.88f, 0.08f};
    void OnStart() override;
    void OnUpdate() override;

  private:
    void Place();
    ObjectRef band_;
    float x_ = 0;
    bool placed_ = false;
    Pace pace_;
};
