// CarDesign: what a player who owns a brand can build, what it costs and how it drives. The server and the
// phones work with the same figures.
//
//     const int64_t cost = CustomCars::UnitCost(style, cls, engine, quality);
//     const int64_t value = CustomCars::MarketValue(cost, quality, run);
//
// Brands keep the rows of these tables as numbers: new rows come last.
#pragma once
#include <array>
#include <cstdint>
#include <string>

namespace CustomCars {

template <class T>
using PerStep = std::array<T, 4>;  // of the four classes, or the four qualities

inline constexpr PerStep<const char*> Classes{"Эконом", "Комфорт", "Бизнес", "Премиум"};

struct EngineKind {
    const char* name;
    int32_t hp;
    int64_t cost;
    bool ev = false;  // electric
};
inline constexpr std::array<EngineKind, 8> Engines{{
    {"1.6 атмосферный", 120, 250'000},
    {"2.0 турбо", 245, 600'000},
    {"3.0 V6 битурбо", 400, 1'400'000},
    {"4.0 V8 битурбо", 620, 3'200'000},
    {"6.5 V12", 800, 7'000'000},
    {"Электро · 2 мотора", 520, 2'600'000, true},
    {"Электро · 3 мотора", 1100, 8'500'000, true},
    {"Гибрид V8 + 3 электромотора", 1500, 18'000'000, true},
}};

inline constexpr PerStep<const char*> Qualities{"Китайские OEM", "Стандарт", "Немецкие поставщики",
                                                "Ручная сборка"};
inline constexpr PerStep<const char*> QualityDesc{
    "Дёшево, но и ведёт себя так же", "Нормальные запчасти без сюрпризов",
    "Bosch, ZF, Brembo — уровень премиума", "Каждый узел собирает мастер — штучный товар"};

inline constexpr std::array<int32_t, 5> Limits{5, 20, 100, 500, 5000};  // sizes of a run
inline constexpr int32_t ModelYear = 2026;                              // of all that brands sell

// A brand and its factories
inline constexpr int64_t BrandFee = 50'000'000;
inline constexpr int32_t DealerLevel = 100;                                      // of its owner
inline constexpr int32_t ShortestName = 2, LongestName = 20, LongestMotto = 50;  // the name: a model's too
inline constexpr int64_t LeastPrice = 10'000;
inline constexpr int64_t ProfitTax = 13;                     // percent; VIP players pay none
inline constexpr int64_t HurryPause = 600, HurriedBy = 900;  // seconds, of what adverts hurry
inline constexpr int32_t MostFactories = 6, LargestBatch = 50;
struct FactoryKind {
    const char* name;
    int64_t price;
    int32_t rate;  // cars an hour
};
inline constexpr std::array<FactoryKind, 3> Factories{{
    {"Сборочный цех", 120'000'000, 1},
    {"Автозавод", 600'000'000, 4},
    {"Гигафабрика", 2'500'000'000, 12},
}};
const FactoryKind& FactoryOf(int32_t kind);  // the nearest there is
constexpr int64_t TimeToBuild(int64_t cars, int64_t anHour) { return cars * 3600 / anHour; }  // seconds

// Money. Any number is taken for the nearest row.
int64_t UnitCost(int32_t style, int32_t cls, int32_t engine, int32_t quality);  // of one car
int64_t MarketValue(int64_t unitCost, int32_t quality, int32_t limit);          // rare cars are worth more
int64_t RnD(int64_t unitCost);                                                  // once for each model

struct Perf {
    float hp = 0;
    float accel = 0;     // seconds to 100 km/h
    float top = 0;       // km/h
    float handling = 0;  // 0 to 100
    float weight = 0;    // kg
};
Perf DesignPerf(int32_t style, int32_t cls, int32_t engine, int32_t quality);
float ArtWeight(int32_t style, int32_t cls);  // kilograms

}  // namespace CustomCars
