// RussiaMap: the map of the country, with roads, cities and vehicles on their way. It is dragged and
// pinched; the wheel and its buttons zoom. While its page stays open it keeps its view, however often the page
// is built anew.
//
//     auto map = RussiaMap::Create(ui, {.height = 230, .routes = carriers, .title = "Автовозы", .cities = open});
//     map->Focus(region);
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "UI/Map/CityMarks.h"
#include "UI/Map/CountryMap.h"
#include "UI/Map/RouteLayer.h"
#include "UI/Ui.h"

class RussiaMap : public CountryMap {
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

    void OnClick(Engine::PointerEvent& event) override;

  private:
    void Resized() override;
    void Follow(bool moved, bool zoomed) override;

    void Build(Setup setup);
    void BuildMarks();
    void BuildButtons();
    std::shared_ptr<MapCamera> TakeView();
    void ShowNames();
    ObjectRef NameOf(size_t index);

    Setup setup_;
    std::unique_ptr<RouteLayer> routes_;
    std::shared_ptr<CityMarks> marks_;
    std::vector<ObjectRef> names_;  // of the cities, by their marks; made when they are first seen
    bool namesToCome_ = false, allNames_ = false;

    ObjectRef routeHost_, routeLines_, nameLayer_;
    Ref<MapGfx> dots_;
    double routesAt_ = 0;
    enum class Opening { Jump, Glide, Stay } opening_ = Opening::Jump;
};
