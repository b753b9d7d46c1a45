// The map of the country, and that of the clubs' war: opened, at rest, dragged by a finger, and growing and
// shrinking under the wheel.
#include <benchmark/benchmark.h>

#include <chrono>

#include "Apps/ClubWar/WarMap/WarMap.h"
#include "Apps/Maps/MapsApp.h"
#include "Engine/Input.h"
#include "Game/Player/Registration.h"
#include "Game/Tables/Data.h"
#include "Game/War/Cities.h"
#include "bench_page.h"

using namespace Engine;

namespace {

// Measures two maps, one of roads and one of the clubs' lands, each through a function that
// empties the shared list and builds the map in it. OpenMap calls that function again and again to
// time the opening. Frames calls it once, lets the map settle, and then runs a `move` before each
// frame to drag, zoom, recolour or do nothing. The engine is started and the player registered at
// the first call only, so the benchmarks can run in any order.
ObjectRef EmptyPage() {
    static const ObjectRef content = [] {
        auto list = ScrollingList("map_bench");
        Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
        return list;
    }();
    U::Clear(content);
    return content;
}

void Roads() {
    Ui ui(EmptyPage(), ::Theme::Default());
    MapsApp().Build(ui);
}

// Every second city belongs to one of five clubs, the next one from time to time to another.
WarMapData Lands(int32_t change) {
    constexpr Color colors[] = {U::Hex("#F59E0B"), U::Hex("#3B82F6"), U::Hex("#22C55E"), U::Hex("#A855F7"),
                                U::Hex("#EF4444")};
    WarMapData data{.title = "Владения клубов", .counter = "64 из 128 захвачено"};
    for (int32_t city = 0; city < War::Cities; city++) {
        // Of each ten numbers 0 to 4 are clubs and 5 to 9 mean no owner. Only the first nine
        // cities follow `change`: city 3 belongs to club 3 at 0 and to nobody at 2, while city 8
        // is free at 0 and falls to club 2 at 4.
        const int32_t club = (city + (city < 9 ? change : 0)) % 10;
        WarMapCity shown{.city = city,
                         .name = Data::Regions()[static_cast<size_t>(city)].city,
                         .pop = War::PopOf(city),
                         .bonus = 3};
        if (club < 5) {
            shown.owned = true;
            shown.club = shown.tag = std::to_string(club);
            // The check above also keeps the index inside the five colours.
            shown.col = colors[club];
        }
        data.cities.push_back(shown);
    }
    return data;
}

void WarOfClubs() {
    auto host = U::New("Host", EmptyPage());
    U::LE(host, 600);
    WarMap::Create(host, Lands(0), {});
}

void OpenMap(benchmark::State& state, void (*page)()) {
    page();  // the first time pictures are painted and letters drawn
    App::Step(1 / 60.0f, true);
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        // The page function clears the list first, so taking down the former map is part of the
        // time.
        page();
        const std::chrono::duration<double> built = std::chrono::steady_clock::now() - start;
        App::Step(1 / 60.0f, true);
        state.SetIterationTime(built.count() + App::LastFrame().frameMs / 1000);
    }
}
BENCHMARK_CAPTURE(OpenMap, Roads, Roads)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);
BENCHMARK_CAPTURE(OpenMap, War, WarOfClubs)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);

// `move` does something before each frame, told its number.
void Frames(benchmark::State& state, void (*page)(), void (*move)(int)) {
    page();
    for (int i = 0; i < 60; i++) App::Step(1 / 60.0f, true);
    double worst = 0;
    int frame = 0;
    for (auto _ : state) {
        move(frame++);
        App::Step(1 / 60.0f, true);
        // This is busyMs, whereas OpenMap adds frameMs, so the figures of the two aren't directly
        // comparable.
        const double ms = App::LastFrame().busyMs;
        worst = std::max(worst, ms);
        state.SetIterationTime(ms / 1000);
    }
    // Drag never lifts its finger, so it is lifted here, or it would still be down in the next
    // benchmark.
    Input::FeedPointer(0, {}, false);
    state.counters["slowest_ms"] = worst;
}

constexpr Vec2 Middle{500, 1800};

void Drag(int frame) {
    // Goes up from 0 to 60 and back again without a jump: frame 59 gives 59, frame 60 gives 60,
    // frame 61 gives 59 and frame 119 gives 1. The finger thus strays at most 300 and 180 from the
    // middle.
    const auto way = static_cast<float>(frame % 120 < 60 ? frame % 60 : 60 - frame % 60);
    Input::FeedPointer(0, Middle + Vec2{way * 5, way * 3}, true);
}
// Fifty turns one way and fifty back add up to nothing, so the wheel's total returns to its start
// every 100 frames.
void Zoom(int frame) { Input::FeedWheel(Middle, frame % 100 < 50 ? 0.5f : -0.5f); }

void Recolour(int frame) {
    // In 300 frames this happens at 30, 90, 150, 210 and 270, with changes 0 to 4. The first
    // brings the same lands as at the start, and the later ones alter owners among the first nine
    // cities.
    if (frame % 60 == 30) WarMap::SetData(Lands(frame / 60));
}
void Nothing(int) {}

#define FRAMES(name, page, move)                \
    BENCHMARK_CAPTURE(Frames, name, page, move) \
        ->Unit(benchmark::kMillisecond)         \
        ->UseManualTime()                       \
        ->Iterations(300)
FRAMES(RoadsAtRest, Roads, Nothing);
FRAMES(RoadsDragged, Roads, Drag);
FRAMES(RoadsZoomed, Roads, Zoom);
FRAMES(WarAtRest, WarOfClubs, Nothing);
FRAMES(WarDragged, WarOfClubs, Drag);
FRAMES(WarZoomed, WarOfClubs, Zoom);
FRAMES(WarRecoloured, WarOfClubs, Recolour);

}  // namespace
