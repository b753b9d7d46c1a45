// Spinner: twelve fading spokes that say "wait".
#pragma once
#include "UI/U.h"

class Spinner : public Engine::Component {
  public:
    static ObjectRef Create(ObjectArg parent, float size, Color color);
    static SpritePtr Sprite();
    void OnStart() override;
    void OnUpdate() override;

  private:
    float t_ = 0;
    int step_ = 0;  // of twelve
};
