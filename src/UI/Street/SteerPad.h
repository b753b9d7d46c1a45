// SteerPad: four ways under one thumb, for games that are driven. The thumb may slide from one to the next;
// while it stays down, its way is held.
//
//     auto pad = SteerPad::Create(page, [this](SteerPad::Way way) { Turn(way); });
//     if (pad->Held()) GoOn(*pad->Held());
#pragma once
#include <functional>
#include <optional>

#include "UI/U.h"

class SteerPad : public Engine::Component {
  public:
    enum Way { Up, Down, Left, Right };
    static constexpr Vec2 Size{220, 150};

    static Ref<SteerPad> Create(ObjectArg parent, std::function<void(Way)> steer);
    std::optional<Way> Held() const { return held_; }

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPotentialDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent&) override { Hold({}); }
    void OnDisable() override { Hold({}); }

  private:
    void Feel(Vec2 pixels);
    void Hold(std::optional<Way> way);

    std::function<void(Way)> steer_;
    std::optional<Way> held_;
    Ref<Engine::Image> buttons_[4];
};
