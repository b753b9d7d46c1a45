// Snow: flakes that fall over their object, as one picture, however many they are.
//
//     U::Stretch(U::New("SnowFx", screen))->Add<Snow>()->falls = [] { return Game::S && Game::S->snow; };
//
// It costs nothing while it does not fall. Other shows give it a look of their own before its first frame.
#pragma once
#include <functional>
#include <vector>

#include "Engine/Graphic.h"
#include "UI/Motion/Motion.h"

class Snow : public Engine::Graphic {
  public:
    struct Span {
        float from = 0, to = 0;
    };
    struct Look {
        int flakes = 46;
        Span size{2, 5.5f};
        Span alpha{0.07f, 0.2f}, speed{10, 26};  // larger flakes are brighter and faster
        Span sway{6, 18}, swing{0.3f, 0.8f};     // how far to the sides, and how fast
        float beyond = 10;                       // units outside the area where flakes come and go
        float glimmer = 0.2f, pulse = 1.3f;      // by how much a flake's light changes, and how fast
        bool rises = false;                      // like dust over a fire: it glows most half way up
        float across = 1;                        // so much of the area's width is filled
        bool soft = false;                       // near flakes, out of focus
        Engine::Color often = Engine::White,
                      seldom = Engine::White;  // the colours of two flakes, and of the third
    };
    Look look;
    std::function<bool()> falls = [] { return true; };

    void OnCreate() override;
    void OnUpdate() override;
    void Fill(Engine::VertexList& list) override;
    Engine::TexturePtr GetTexture() const override;
    Engine::Box TextureBox() const override;

  private:
    struct Flake {
        float size, alpha, speed;
        float x, y;  // from the middle of the area
        float sway, swing, phase;
    };
    void Place(Flake& flake, bool anywhere) const;
    float Glow(float y) const;
    void Begin();
    std::shared_ptr<Engine::Sprite> Picture() const;

    std::vector<Flake> flakes_;
    float shown_ = 0;  // fades in and out
    double last_ = 0;  // when the flakes were last moved
    Pace pace_;
};
