// WarMap: the map of the clubs' war. Lands glow in the colours of their clubs; a city is a dot, the larger
// the more people live there, with its name beside it where there is room. It is dragged, flung and pinched;
// while the whole country shows, a swipe up or down scrolls the page around it.
//
//     auto map = WarMap::Create(host, data, CitySheet);  // fills the host
//     WarMap::SetData(data);                             // on every map that is open
//     WarMap::OpenFull(data, CitySheet);                 // over the whole phone; its own button does the
//     same
#pragma once
#include <functional>
#include <map>
#include <string>

#include "Apps/ClubWar/WarMap/WarMapData.h"
#include "Apps/ClubWar/WarMap/WarNames.h"
#include "Engine/ScrollView.h"
#include "UI/Map/CountryMap.h"
#include "UI/Ui.h"

class WarMap : public CountryMap {
  public:
    using OnCity = std::function<void(int32_t city)>;
    static Ref<WarMap> Create(ObjectArg host, const WarMapData& data, OnCity onCity, bool full = false);
    static void SetData(const WarMapData& data);
    static bool AnyOpen();
    static std::string Esc(std::string typed);  // what people wrote, without brackets that would be tags

    static void OpenFull(const WarMapData& data, OnCity onCity);
    static void CloseFullMap();

    int32_t CityAt(Vec2 point) const;  // by its name or its dot, in units of the world; −1 = none

    void OnStart() override;
    void OnDestroy() override;
    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPotentialDrag(Engine::PointerEvent& event) override;
    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;
    void OnClick(Engine::PointerEvent& event) override;

  private:
    // A city, and its name's plate once there was room for it
    struct City {
        WarMapCity is;
        WarName name;
        std::string text;
        ObjectRef plate;
        Ref<Engine::Text> words;
    };

    void Build();
    void Take(const WarMapData& data);
    void Resized() override;
    void Follow(bool moved, bool zoomed) override;

    // Cities (WarMapCities.cpp)
    void TakeCities(const std::vector<WarMapCity>& cities);
    void DrawDots(MapGfx& g) const;
    void ShowBattle();
    float ZoomK() const;
    float DotR(const WarMapCity& city) const;
    void FollowNames(bool moved, bool zoomed);
    bool PlaceNames();  // false: some are still to be measured
    bool Measure(City& city);
    void ShowName(City& city);
    void MakePlate(City& city);

    // What lies over the map (WarMapHud.cpp)
    void BuildHud();
    void BuildPills();
    void BuildZoom();
    void BuildLegend();
    std::vector<Engine::Box> Panels() const;  // in units of the world

    WarMapData data_;
    OnCity onCity_;
    bool full_ = false;
    float fitZoom_ = 1;  // at which the whole country shows

    std::map<int32_t, City> cities_;
    std::vector<const City*> byPeople_;  // as their dots are drawn
    Ref<Engine::TextureImage> lands_;
    Ref<MapGfx> dots_;
    ObjectRef fx_, battle_, nameLayer_, hud_;

    float namedZoom_ = -1;  // for which the names were placed, −1 = not yet
    Vec2 namedCenter_;
    double namedAt_ = 0, nameAt_ = -1;  // when they are due again, −1 = they are not
    int32_t mayMeasure_ = 0;            // names in this frame
    bool allNames_ = false;

    Ref<Engine::ScrollView> page_;                              // around it
    bool toPage_ = false, dragging_ = false, several_ = false;  // the present drag; fingers
    Vec2 speed_;
    double draggedAt_ = 0;
};
