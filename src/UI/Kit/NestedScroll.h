// NestedScroll: a strip that scrolls sideways inside a page that scrolls up and down. Each drag belongs to
// the one whose direction it takes; the wheel always moves the page.
#pragma once
#include "Engine/ScrollView.h"

class NestedScroll : public Engine::ScrollView {
  public:
    void OnStart() override;
    void OnPotentialDrag(Engine::PointerEvent& event) override;
    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;
    void OnWheel(Engine::PointerEvent& event) override;

  protected:
    bool toPage_ = false;  // the present drag moves the page

  private:
    Engine::Ref<Engine::ScrollView> page_;
};
