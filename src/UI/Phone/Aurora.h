// Aurora: a drifting backdrop of coloured light behind a screen's content.
//
//     Aurora::Create(background, 0.5f, {"#0A84FF", "#5E5CE6", "#30D158", "#64D2FF", "#020409"});
//
// The last colour is the darkest: it makes the ground, the others the lights.
#pragma once
#include <string_view>
#include <vector>

#include "UI/U.h"

class Aurora : public Engine::Component {
  public:
    static Ref<Aurora> Create(ObjectArg parent, float speed, const std::vector<std::string_view>& palette);
    void OnUpdate() override;

  private:
    void Build(const std::vector<std::string_view>& palette);
    std::vector<Color> lights_;
    std::vector<Ref<Engine::Image>> blobs_;
    Ref<Engine::Image> sheen_;
    float seed_ = 0, speed_ = 1;
};
