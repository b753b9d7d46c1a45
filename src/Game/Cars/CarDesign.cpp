/*
 * Turns row numbers for style, class, engine and quality into money and driving figures by way of
 * small tables. UnitCost comes first, as MarketValue and RnD start from its result; DesignPerf
 * reads the same rows and takes its base weight from ArtWeight. No state is kept between calls.
 */
#include "Game/Cars/CarDesign.h"

#include <algorithm>
#include <cmath>

#include "Core/CustomArt.h"
#include "Game/Tables/DataRules.h"

namespace CustomCars {
namespace {

constexpr PerStep<int64_t> ClassBase{550'000, 1'100'000, 2'600'000, 6'000'000};
constexpr PerStep<double> QualityMult{0.85, 1.0, 1.35, 1.9};
constexpr PerStep<float> QualityHandling{0, 4, 9, 14};

// What the body style brings
struct Style {
    int64_t cost;
    float weight, top, handling;
};
constexpr std::array<Style, CustomArt::Styles.size()> Styles{{
    {600'000, 1750, 1, 2},
    {300'000, 1500, 1.03f, 10},
    {250'000, 1800, 0.94f, -4},
    {350'000, 2100, 0.90f, -12},
    {0, 1250, 1, 6},
    {150'000, 1450, 1, 0},
    {3'000'000, 1350, 1.08f, 22},
    {200'000, 2200, 0.88f, -10},
}};

template <class Table>
const auto& Nearest(const Table& table, int32_t row) {
    // In a table of four, -1 gives row 0 and 99 gives row 3. The table needs at least one row.
    return table[static_cast<size_t>(std::clamp<int32_t>(row, 0, static_cast<int32_t>(table.size()) - 1))];
}

// Whole steps, half to even
int64_t Steps(double sum, double step) { return static_cast<int64_t>(std::nearbyint(sum / step) * step); }

}  // namespace

const FactoryKind& FactoryOf(int32_t kind) { return Nearest(Factories, kind); }

int64_t UnitCost(int32_t style, int32_t cls, int32_t engine, int32_t quality) {
    const int64_t parts =
        Nearest(ClassBase, cls) + Nearest(Styles, style).cost + Nearest(Engines, engine).cost;
    return Steps(Nearest(QualityMult, quality) * static_cast<double>(parts), 10'000);
}

int64_t MarketValue(int64_t unitCost, int32_t quality, int32_t limit) {
    // The first test that holds decides, so a run of 5 gives 2.0, while 6 to 20 give 1.6.
    const double rarity = limit < 6      ? 2.0
                          : limit <= 20  ? 1.6
                          : limit <= 100 ? 1.3
                          : limit <= 500 ? 1.12
                                         : 1.0;
    return Steps((1.25 + 0.08 * quality) * static_cast<double>(unitCost) * rarity, 10'000);
}

int64_t RnD(int64_t unitCost) { return Steps(static_cast<double>(unitCost * 12 + 15'000'000), 100'000); }

float ArtWeight(int32_t style, int32_t cls) {
    return Nearest(Styles, style).weight + 70.0f * static_cast<float>(cls);
}

Perf DesignPerf(int32_t style, int32_t cls, int32_t engine, int32_t quality) {
    const auto& motor = Nearest(Engines, engine);
    const auto& body = Nearest(Styles, style);
    Perf perf{.hp = static_cast<float>(motor.hp)};
    perf.weight = ArtWeight(style, cls) + (motor.ev ? 250.0f : 0.0f);
    const float perTonne = perf.hp / (perf.weight / 1000);
    // The floor of 20 hp per tonne keeps the divisor well above zero. 245 hp in 1520 kg is about
    // 161 per tonne, so roughly 5.6 seconds; an electric motor takes off 0.4.
    const float accel = 1100 / std::pow(std::max(perTonne, 20.0f), 1.1f) + 1.5f - (motor.ev ? 0.4f : 0.0f);
    perf.accel = std::nearbyint(std::clamp(accel, 1.9f, 25.0f) * 100) / 100;
    perf.top = std::clamp(std::nearbyint(std::pow(perf.hp, 0.3f) * 48 * body.top), 90.0f, 460.0f);
    // Quality 1, class 1 and style 5 give 4 + 40 + 8 + 0 = 52.
    perf.handling = std::clamp(
        Nearest(QualityHandling, quality) + 40 + 8 * static_cast<float>(cls) + body.handling, 5.0f, 100.0f);
    return perf;
}

}  // namespace CustomCars
