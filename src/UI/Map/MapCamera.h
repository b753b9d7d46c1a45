// MapCamera: which part of a square map a card shows. Drags, pinches, the wheel and buttons all move this one
// view; it never leaves the map. At zoom 1 the map fills the card, or with Whole lies wholly inside it.
#pragma once
#include <optional>

#include "Engine/Types.h"

class MapCamera {
  public:
    using Vec2 = Engine::Vec2;
    static constexpr float MinZoom = 1;
    enum Fit { Fills, Whole };
    explicit MapCamera(Fit fit = Fills, float maxZoom = 12) : fit_(fit), maxZoom_(maxZoom) {}

    void Resize(Vec2 card);
    float Zoom() const { return zoom_; }
    Vec2 Center() const { return center_; }  // of the card, on the map
    float Side() const;                      // of the whole map, in units
    Vec2 MapOffset() const;                  // of the map's middle from the card's
    Engine::Box Seen() const;                // on the map

    // At once, stopping what glides. Points are measured from the card's middle.
    void Drag(Vec2 way);
    void ZoomAround(Vec2 point, float factor);

    void Fling(Vec2 speed);  // in units a second: the map runs on and comes to rest

    // Gliding, unless told otherwise.
    void Show(float zoom, Vec2 center, bool glide = true);
    void ShowAll();
    void ZoomBy(float factor);  // taps in a row add up
    void Focus(Vec2 a, std::optional<Vec2> b, bool glide = true);
    bool Gliding() const { return target_.has_value() || speed_ != Vec2(); }
    void Step(float seconds);

  private:
    struct View {
        float zoom;
        Vec2 center;
    };
    float SideAt(float zoom) const;
    View Legal(View view) const;
    void GoTo(View view, bool glide);

    void RunOn(float seconds);

    Fit fit_;
    float maxZoom_;
    Vec2 card_{400, 400}, speed_;
    float zoom_ = 1;
    Vec2 center_{0.5f, 0.5f};
    std::optional<View> target_;
};
