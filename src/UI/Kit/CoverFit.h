// CoverFit: a photo fills its frame undistorted; what does not fit is cut off evenly. A drawing with nothing
// behind it keeps its sides: in a narrow frame it gets smaller.
#pragma once
#include "Engine/Image.h"

class CoverFit : public Engine::Component {
  public:
    void OnCreate() override;
    void OnLaidOut() override;
    bool drawing = false;  // stretched over its parent
    float lift = 0;        // a drawing stands that much higher
    float scale = 1;       // and is so large

    // For a card with texts at its lower edge: the wheels stand above them. Tall cars are drawn smaller.
    static void StandAboveTexts(Engine::Ref<Engine::Object> photo, int32_t model);

  private:
    Engine::Ref<Engine::TextureImage> image_;
    Engine::Vec2 size_;
    std::weak_ptr<Engine::Texture> texture_;  // what it was fitted to
};
