// PageSnap: lets a row of pages, moved by a scroll view, come to rest on whole pages only.
#pragma once
#include <cmath>
#include <limits>

#include "Engine/Component.h"
#include "Engine/Object.h"

class PageSnap : public Engine::Component {
  public:
    Engine::Ref<Engine::Object> content;
    int pages = 1;
    float width = 430;

    int Current() const;
    void Snap(bool flick);  // picks the page to glide to

    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;
    void OnLateUpdate() override;

  private:
    static constexpr float AtRest = std::numeric_limits<float>::quiet_NaN();
    float X() const;
    void SetX(float x);
    int PageAfterFlick(int start, float position) const;
    void Glide();

    float startX_ = 0, target_ = AtRest, velocity_ = 0, glideSpeed_ = 0;
    double lastDrag_ = 0;
    bool dragging_ = false;
};
