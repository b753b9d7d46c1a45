// CountryMap: what every map of the country is made of: land, waters and roads that stay sharp at every zoom,
// moved by drags, pinches, the wheel and its camera. Who derives from it puts his own things into World.
#pragma once
#include <memory>

#include "UI/Map/Land.h"
#include "UI/Map/MapCamera.h"

class CountryMap : public Engine::Component {
  public:
    void OnUpdate() override;
    void OnLaidOut() override;
    void OnPotentialDrag(Engine::PointerEvent&) override {}
    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent&) override {}
    void OnWheel(Engine::PointerEvent& event) override;

  protected:
    void BuildWorld(std::shared_ptr<MapCamera> camera, const LandLook& look);
    ObjectRef World() const { return world_; }    // the whole map, as large as the camera says
    ObjectRef Ground() const { return ground_; }  // scaled, not laid out: for what never changes its shape
    Vec2 Size() const { return size_; }           // of the card
    float UnitsPerPixel() const;
    Vec2 FromMiddle(Vec2 screen) const;  // of the card
    Vec2 OnWorld(Vec2 screen) const;     // from the map's lower left corner, in units
    void ShowAnew() { shownZoom_ = 0; }  // as if it had been zoomed

    virtual void Resized() {}                          // the card: where the camera looks at first
    virtual void Follow(bool moved, bool zoomed) = 0;  // each frame, when the world has its place

    std::shared_ptr<MapCamera> camera_;

  private:
    void Pinch();
    void Apply();
    void FollowLines();
    void DrawLines(MapGfx& g) const;

    LandLook look_;
    ObjectRef world_, ground_;
    Ref<MapGfx> lines_;
    Vec2 size_;            // when it was last laid out
    float shownZoom_ = 0;  // what is on the screen now
    Vec2 shownCenter_;
    float linesZoom_ = 0;  // for which the lines were drawn, and where
    Engine::Box linesSeen_;
    double zoomedAt_ = 0;
    float pinch_ = -1;  // the distance between two fingers
    Vec2 pinchMiddle_;
};
