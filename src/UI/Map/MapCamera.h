// MapCamera: which part of a square map a card shows. Drags, pinches, the wheel and buttons all move this one
// view; it never leaves the map.
#pragma once
#include <optional>

#include "Engine/Types.h"

class MapCamera {
  public:
    using Vec2 = Engine::Vec2;
    static constexpr float MinZoom = 1, MaxZoom = 12;

    void Resize(Vec2 card);
    float Zoom() const { return zoom_; }
    Vec2 Center() const { return center_; }  // of the card, on the map
    float Side() const;                      // of the whole map, in units
    Vec2 MapOffset() const;                  // of the map's middle from the card's
    Engine::Box Seen() const;                // on the map

    // At once, stopping what glides. Points are measured from the card's middle.
    void Drag(Vec2 way);
    void ZoomAround(Vec2 point, float factor);

    // Gliding, unless told otherwise.
    void ShowAll();
    void ZoomBy(float factor);  // taps in a row add up
    void Focus(Vec2 a, std::optional<Vec2> b, bool glide = true);
    bool Gliding() const { return target_.has_value(); }
    void Step(float seconds);

  private:
    struct View {
        float zoom;
        Vec2 center;
    };
    View Legal(View view) const;
    void GoTo(View view, bool glide);

    Vec2 card_{400, 400};
    float zoom_ = 1;
    Vec2 center_{0.5f, 0.5f};
    std::optional<View> target_;
};
