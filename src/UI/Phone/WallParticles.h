// WallParticles: warm sparks that rise over the home screen's picture.
#pragma once
#include <vector>

#include "UI/U.h"

class WallParticles : public Engine::Component {
  public:
    void OnStart() override;
    void OnUpdate() override;

  private:
    struct Spark {
        Ref<Engine::Image> image;
        Vec2 place;      // from the middle of the layer, without the sway
        float rise = 0;  // units a second
        float phase = 0, frequency = 0, sway = 0;
        float alpha = 0;
        Color color;
    };
    Vec2 Area() const;
    void Spawn(Spark& spark, bool anywhere);
    std::vector<Spark> sparks_;
};
