// RussiaMap: the map of the country, with roads, cities and vehicles on their way. It is dragged, pinched,
// turned with the wheel and moved by its buttons. While its page stays open it keeps its view, however often
// the page is built anew.
//
//     auto map = RussiaMap::Create(ui, {.height = 230, .routes = carriers, .title = "Автовозы", .cities =
//     open}); map->Focus(region);
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "UI/Map/CityMarks.h"
#include "UI/Map/MapCamera.h"
#include "UI/Map/RouteLayer.h"
#include "UI/Ui.h"

class Land;

class RussiaMap : public Engine::Component {
  public:
    struct Setup {
        float height = 230;
        std::vector<MapRoute> routes;
        std::string title;
        std::vector<int32_t> cities;          // regions to mark
        std::optional<int32_t> here;          // where the player is; his home when it is not said
        int32_t pick = -1;                    // where he wants to go
        std::function<void(int32_t)> onCity;  // a city was tapped
        bool controls = false;                // buttons to zoom; a high map always has them
    };
    static Ref<RussiaMap> Create(const Ui& ui, Setup setup);

    void Focus(int32_t region);  // glides there
    void ShowAll() { camera_->ShowAll(); }
    const MapCamera& Camera() const { return *camera_; }
    const RouteLayer& Routes() const { return *routes_; }

    void OnUpdate() override;
    void OnLaidOut() override;
    void OnPotentialDrag(Engine::PointerEvent&) override {}
    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent&) override {}
    void OnWheel(Engine::PointerEvent& event) override;
    void OnClick(Engine::PointerEvent& event) override;

  private:
    void Build(Setup setup);
    void BuildWorld();
    void BuildButtons();
    void TakeView();
    void Pinch();
    void Apply();
    void ShowNames();
    ObjectRef NameOf(size_t index);
    void FollowLines();
    void DrawLines(MapGfx& g) const;
    Vec2 FromMiddle(Vec2 screen) const;
    float UnitsPerPixel() const;

    Setup setup_;
    std::shared_ptr<MapCamera> camera_;
    std::unique_ptr<RouteLayer> routes_;
    std::shared_ptr<CityMarks> marks_;
    std::vector<ObjectRef> names_;  // of the cities, by their marks; made when they are first seen
    bool namesToCome_ = false;

    ObjectRef world_, ground_, routeHost_, routeLines_, nameLayer_;
    Ref<MapGfx> lines_, dots_;
    Vec2 size_;            // of the card, when it was last laid out
    float shownZoom_ = 0;  // what is on the screen now
    Vec2 shownCenter_;
    float linesZoom_ = 0;  // for which the roads were drawn, and where
    Engine::Box linesSeen_;
    double zoomedAt_ = 0, routesAt_ = 0;
    float pinch_ = -1;  // the distance between two fingers
    Vec2 pinchMiddle_;
    enum class Opening { Jump, Glide, Stay } opening_ = Opening::Jump;
};
