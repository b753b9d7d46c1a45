// Saving and loading: a player with 300 cars, a full ledger and a full inbox.
#include <benchmark/benchmark.h>

#include "Game/GameState.h"

namespace {

// Times turning an oversized saved game into JSON text and reading it back. The state is made in
// memory, once before each measured loop, so its making doesn't count, and Load parses a text that
// was likewise written beforehand. A tiny record is read for comparison, which shows what a single
// read costs when there is hardly any data.
GameState Heavy() {
    GameState s;
    s.lastName = "Константинопольский";
    for (int i = 0; i < 300; i++) {
        auto car = std::make_shared<Car>();
        car->id = i;
        car->plateNum = "А777АА";
        // Runs from 0 to 110.63, which gives the writer and the reader numbers with a fraction.
        car->cond = 0.37f * static_cast<float>(i);
        car->taxiSince = 1736457005.123 + i;
        car->paid = 12345678 + i;
        // The quotation marks inside must be escaped in JSON, so this path is measured too.
        car->defects = "от дилера, \"без пробега\" по РФ";
        car->rides.assign(10, "Невский проспект → Пулково · 1 240 ₽");
        car->opIds.assign(20, i);
        car->opKm.assign(20, 123456);
        car->opAt.assign(20, 1736457005.5);
        s.cars.push_back(std::move(car));
    }
    for (int i = 0; i < 4000; i++)
        s.txns.push_back(
            std::make_shared<Txn>(Txn{"Зарплата водителям таксопарка", -125000 - i, 1736457005.25 + i}));
    for (int i = 0; i < 4000; i++)
        s.walletOps.push_back(std::make_shared<WOp>(WOp{i, "Продажа автомобиля", i, i}));
    return s;
}

void Save(benchmark::State& state) {
    auto s = Heavy();
    for (auto _ : state) benchmark::DoNotOptimize(Engine::Json::Write(s));
    // Written once more after the loop, just to report the size: 2,500,000 bytes would show as
    // 2.5.
    state.counters["MB"] = static_cast<double>(Engine::Json::Write(s).size()) / 1e6;
}
BENCHMARK(Save)->Unit(benchmark::kMillisecond);

void Load(benchmark::State& state) {
    auto text = Engine::Json::Write(Heavy());
    for (auto _ : state) benchmark::DoNotOptimize(Engine::Json::Read<GameState>(text));
}
BENCHMARK(Load)->Unit(benchmark::kMillisecond);

void SmallReply(benchmark::State& state) {
    auto text = Engine::Json::Write(Plate{5, "А777АА", "77"});
    for (auto _ : state) benchmark::DoNotOptimize(Engine::Json::Read<Plate>(text));
}
BENCHMARK(SmallReply);

}  // namespace
