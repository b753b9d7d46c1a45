// The pages that are built of the most pieces: the levels of the seasonal pass, and the figures of a rich
// player.
#include "Apps/Mandarin/MandarinApp.h"
#include "Apps/Stats/StatsApp.h"
#include "Game/Player/Life.h"
#include "Game/Player/Registration.h"
#include "bench_page.h"

using namespace Engine;

// Times two heavy pages through MeasurePage. Pass shows a made-up season result, shared as a
// constant, while Statistics reads a player whose cars and wealth history are filled in
// beforehand. Both register a player first, and the benchmark's argument selects what is shown.
static NBpRes FullPass() {
    NBpRes bp;
    bp.level = 60;
    bp.cur = 50;
    bp.need = 231;
    bp.total = 20'300;
    bp.vipUntil = INT32_MAX;
    // Relies on the maxLevel that NBpRes starts with. Level 5 gives a car with m = 5, level 4
    // gives money with m = -1. Both reward lists get the same entry, and only odd levels go into
    // free.
    for (int32_t level = 1; level <= bp.maxLevel; level++) {
        const bool car = level % 5 == 0;
        const NBpRew reward{.t = car ? "rcar" : "money",
                            .title = car ? "Mercedes-Benz E-класс" : "Тринадцатая зарплата",
                            .sub = car ? "Бизнес · 2020 год" : "+410 000 ₽",
                            .a = 410'000,
                            .m = car ? level : -1};
        bp.rf.push_back(reward);
        bp.rv.push_back(reward);
        if (level % 2) bp.free.push_back(level);
    }
    return bp;
}

// With so many levels listed, from the first
static void Pass(benchmark::State& state) {
    static const ObjectRef content = ScrollingList("season_bench");
    Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
    const auto bp = std::make_shared<const NBpRes>(FullPass());
    *MandarinApp::choice = {1, int32_t(state.range(0))};
    MeasurePage(state, content, MandarinApp::th, [&](Ui& ui) { MandarinApp::Pass(ui, bp); });
}
BENCHMARK(Pass)->Arg(20)->Arg(100)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);

static void Statistics(benchmark::State& state) {
    static const ObjectRef content = ScrollingList("season_bench");
    Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
    for (int i = 0; i < 120; i++) Game::S->cars.push_back(Game::NewCar(i, 2012, i % 10, 50'000, 60));
    for (int i = 0; i < 240; i++) Game::S->wealthHist.push_back(1'000'000 + i * i);
    // The argument is an index into these four pages, so DenseRange(0, 3), which includes both
    // ends, must grow along with the array.
    const auto page = std::array{StatsApp::Overview, StatsApp::Money, StatsApp::Business,
                                 StatsApp::Records}[size_t(state.range(0))];
    MeasurePage(state, content, StatsApp::th, page);
}
BENCHMARK(Statistics)->DenseRange(0, 3)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);
