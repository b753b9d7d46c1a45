// ScrollView: moves its content inside its viewport, with inertia and a springy end.
// Other components may call its pointer callbacks to hand a drag over.
#pragma once
#include "Engine/Component.h"
#include "Engine/Event.h"
#include "Engine/Object.h"

namespace Engine {

class ScrollView : public Component {
  public:
    Ref<Object> content;
    Ref<Object> viewport;  // none = this object's own rectangle
    bool horizontal = false, vertical = true;
    bool elastic = true;  // else held at the ends
    float elasticity = 0.1f;
    bool inertia = true;
    float deceleration = 0.135f;  // part of the speed left after a second
    float wheelStep = 1;          // units a notch
    Vec2 velocity;
    Event<Vec2> moved;  // with the normalised position

    Vec2 Normalized() const;  // 0..1; vertical 1 = top
    void SetNormalized(Vec2 position);
    Vec2 Range() const;  // how far the content can move

    void OnLateUpdate() override;
    void OnPotentialDrag(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnWheel(PointerEvent& event) override;
    void OnDisable() override;

  private:
    Object& View() const;
    Box ContentBox() const;               // in the view's space
    Vec2 WayBack(Vec2 moved = {}) const;  // from there, or moved so far, to the nearest place in range
    void MoveBy(Vec2 way);
    void Glide(float& position, float& speed, float wayBack, float seconds) const;

    bool dragging_ = false;
    int finger_ = 0;
    Vec2 dragStart_, contentStart_;
    Vec2 last_;  // where the content was in the last frame
};

}  // namespace Engine
