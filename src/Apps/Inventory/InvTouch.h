// What a finger does in the inventory: it turns the pages and tilts the licence.
#pragma once
#include <functional>

#include "UI/Kit/NestedScroll.h"
#include "UI/U.h"

// A page that slides with the finger and, when it went far enough, makes room for the next one. A drag that
// begins up or down scrolls the screen.
class InvPager : public NestedScroll {
  public:
    ObjectRef page;
    bool canPrev = false, canNext = false;
    std::function<void(int32_t)> onPage;  // +1 = the next one, -1 = the one before

    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;

  private:
    void SlideAway(int32_t direction);
    float way_ = 0;  // of the finger, in units
};

// A card that leans away under the finger and springs back.
class TiltCard : public Engine::Component {
  public:
    void OnStart() override;
    void OnPotentialDrag(Engine::PointerEvent& event) override;
    void OnBeginDrag(Engine::PointerEvent&) override { held_ = true; }
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent&) override { held_ = false; }
    void OnUpdate() override;

  private:
    void Apply();
    Vec2 tilt_;  // degrees about the upright axis and about the level one
    bool held_ = false;
};
