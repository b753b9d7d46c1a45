// RouteLayer: vehicles on their ways over a map. Each is a MapRoute: functions that are asked again and
// again, so that it moves without its page being rebuilt. A tap on a vehicle shows the road behind it and a
// chip that tells what it does and opens its details.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "UI/Map/MapGfx.h"

struct MapRoute {
    Color color = Engine::White;
    std::string label;  // above the vehicle
    Ic icon = Ic::Car;
    int64_t id = -1;               // a chosen one is chosen again after its page was rebuilt
    std::function<int64_t()> key;  // of the path: with another one comes another path
    std::function<std::vector<Vec2>(int64_t key)> path;  // on the map, 0 to 1
    std::function<float()> progress;                     // of the vehicle along it, 0 to 1
    std::function<std::string()> info;                   // of the chip; the label without it
    Action open;
};

class RouteLayer {
  public:
    static constexpr double Step = 0.05;  // seconds between two pictures of a moving vehicle

    // The chip goes to the lower edge of `card`, `right` units from its side.
    // `lines`: where the ways are drawn, `host`: the vehicles and their names
    RouteLayer(std::vector<MapRoute> routes, ObjectArg lines, ObjectArg host, ObjectArg card, float right);

    void Tick(bool resized);
    bool Tap(Vec2 screen);  // whether there was a vehicle
    void Select(int32_t index);

  private:
    struct Way {
        std::optional<int64_t> key;
        std::vector<Vec2> path, points;  // on the map, and in units
        std::vector<float> until;        // length of the way up to each point
        Vec2 now;
        float progress = 0;
        bool live = false;
    };
    struct Tag {
        ObjectRef pill;
        Ref<Engine::Text> text;
        Vec2 place;      // where it is to be,
        float away = 0;  // and how far from its vehicle it has come
    };

    void Follow(size_t index, bool resized);
    void Measure(Way& way) const;
    Vec2 PointAt(const Way& way, float progress) const;
    float DotSize() const;
    Vec2 InView(Vec2 vehicle, float half) const;
    void ShowTags();
    Tag& TagAt(size_t index);
    float FreePlace(size_t index, Vec2 vehicle, float gap) const;
    void PlaceTag(size_t index, Vec2 vehicle, float gap);
    void ShowChip();
    void MakeChip();

    void DrawLines(MapGfx& g) const;
    void DrawVehicles(MapGfx& g) const;
    void DrawVehicle(MapGfx& g, const MapRoute& route, Vec2 at, float size) const;
    void DrawChosen(MapGfx& g) const;

    std::vector<MapRoute> routes_;
    std::vector<Way> ways_;
    int32_t selected_ = -1;
    bool linesChanged_ = true;
    Ref<MapGfx> lines_, vehicles_;
    std::vector<Tag> tags_;
    ObjectRef tagRoot_, card_, chip_;
    float chipRight_;
    double chipTextAt_ = 0;  // when the chip's text is due again
    Ref<Engine::Text> chipText_;
    Ref<Engine::Image> chipDot_, chipArrow_;
};
