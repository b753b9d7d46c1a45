// SteerPad: the steering of games that are driven: four ways under one thumb, the arrow keys and swipes. The
// thumb may slide from one way to the next; while it or a key stays down, its way is held.
//
//     pad_ = SteerPad::Create(page, [this](Streets::Node way) { car_.Steer(way); });
//     void OnUpdate() override { pad_->FeelKeys(); car_.Hold(pad_->Held()); … }
//     void OnEndDrag(PointerEvent& event) override { pad_->Swipe(event); }
#pragma once
#include <cmath>
#include <functional>
#include <optional>

#include "Game/Map/Streets.h"
#include "UI/U.h"

class SteerPad : public Engine::Component {
  public:
    static constexpr Vec2 Size{220, 150};

    static Ref<SteerPad> Create(ObjectArg parent, std::function<void(Streets::Node)> steer);
    void FeelKeys();  // in each frame that the game runs
    void Swipe(const Engine::PointerEvent& event);
    std::optional<Streets::Node> Held() const;

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPotentialDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent&) override { Press({}); }
    void OnDisable() override { Press({}); }

  private:
    enum Way { Up, Down, Left, Right };
    static Way Towards(Vec2 way) {
        if (std::abs(way.x) > std::abs(way.y)) return way.x > 0 ? Right : Left;
        return way.y > 0 ? Up : Down;
    }
    void Feel(Vec2 pixels);
    void Press(std::optional<Way> way);
    void Steer(Way way);

    std::function<void(Streets::Node)> steer_;
    std::optional<Way> thumb_, key_;
    Ref<Engine::Image> buttons_[4];
};
