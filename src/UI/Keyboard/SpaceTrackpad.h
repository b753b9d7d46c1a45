// SpaceTrackpad: the space bar. A tap types a space when the finger lifts; held and moved, it slides the
// caret.
#pragma once
#include "UI/U.h"

class SpaceTrackpad : public Engine::Component {
  public:
    static void Finish();  // the pressed space bar types its space now and not when it is let go

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPotentialDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    void OnDisable() override;

  private:
    void SetPad(bool on);
    bool down_ = false, pad_ = false;  // pad: it slides the caret by now
    double downAt_ = 0;
    float total_ = 0, acc_ = 0;  // units moved in this press; and not yet turned into steps
};
