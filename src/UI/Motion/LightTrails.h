// LightTrails: streaks of light that drift across their object, as seen from a bridge over a road at night.
#pragma once
#include <vector>

#include "Engine/Object.h"

class LightTrails : public Engine::Component {
  public:
    void OnStart() override;
    void OnUpdate() override;

  private:
    struct Trail {
        Engine::Ref<Engine::Object> object;
        float y = 0;  // from the middle of the area
        float speed = 0, length = 0;
        float x = 0;  // of the bright end, from the left edge
    };
    void AddTrails();
    void PlaceTrail(Trail& trail, bool anywhere) const;
    std::vector<Trail> trails_;
};
