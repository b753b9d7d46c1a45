// PortSmoke: two veils of smoke that drift over a picture.
#pragma once
#include "UI/U.h"

class PortSmoke : public Engine::Component {
  public:
    static Ref<PortSmoke> Create(ObjectArg parent, float strength, float speed);
    void OnUpdate() override;

  private:
    Ref<Engine::TextureImage> near_, far_;
    float t_ = 0, speed_ = 1;
};
