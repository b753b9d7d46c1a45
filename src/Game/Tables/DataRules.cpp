/*
 * Computes prices, fees, experience and distances from the arguments, keeping no state between
 * calls. Thresholds are read from the lowest bound up and the first match decides, so the order of
 * entries matters. The condition's names and colour share one band lookup, while its price factor
 * has a curve of its own. The experience curve for high levels is built on the base curve.
 */
#include "Game/Tables/DataRules.h"

#include <cmath>

#include "Core/Painter.h"

namespace Data {

int64_t RoundTo(int64_t v, int64_t step) {
    double value = static_cast<double>(v);
    if (step < 1 || std::abs(value) > 9e18) return v;  // beyond, the rounded value could overflow
    // A tie goes to the even multiple: 25 with step 10 becomes 2.5, then 2, so 20, while 35 gives
    // 40.
    return step * static_cast<int64_t>(std::nearbyint(value / static_cast<double>(step)));
}

int64_t NiceStep(int64_t price) {
    static constexpr int64_t steps[] = {500,    1'000,  2'000,   5'000,   10'000,  20'000,
                                        25'000, 50'000, 100'000, 200'000, 250'000, 500'000};
    // The step must reach 2.5% of the price: 1,100,000 asks for 27,500 and gets 50,000.
    auto least = static_cast<int64_t>(static_cast<double>(price) * 0.025);
    for (int64_t step : steps)
        if (step >= least) return step;
    return 500'000;
}

float CondFactor(float c) {
    static constexpr float condX[] = {0, 20, 40, 60, 80, 90, 100};
    static constexpr float condY[] = {0.22f, 0.42f, 0.62f, 0.82f, 0.96f, 1.03f, 1.12f};
    // Seven points make six segments, so i + 1 stays inside the arrays. A condition of 50 lies
    // halfway from 0.62 to 0.82 and gives 0.72.
    for (int i = 0; i < 6; i++)
        if (c <= condX[i + 1])
            return Engine::Lerp(condY[i], condY[i + 1], (c - condX[i]) / (condX[i + 1] - condX[i]));
    return condY[6];
}

namespace {
struct Band {
    float below;
    const char *car, *state;  // "хорошая машина", "хорошее состояние"
    const char* color;
};
const Band& CondBand(float c) {
    static constexpr Band bands[] = {
        {20, "Хлам", "Хлам", "#FF3B30"},         {40, "Проблемная", "Проблемное", "#FF9500"},
        {60, "Средняя", "Среднее", "#FFCC00"},   {80, "Хорошая", "Хорошее", "#34C759"},
        {95, "Отличная", "Отличное", "#0A84FF"}, {0, "Заводская", "Заводское", "#BF5AF2"},
    };
    for (auto& band : bands)
        if (c < band.below) return band;
    // The last band's bound of 0 is not a limit: 95 and above fall through to it.
    return bands[5];
}
}  // namespace

std::string CondName(float c) { return CondBand(c).car; }
std::string CondState(float c) { return CondBand(c).state; }
std::string CondPhrase(float c) {
    auto state = CondState(c);
    return state == CondName(c) ? state : state + " состояние";  // "Хлам" says it all
}
Engine::Color CondColor(float c) { return Painter::Hex(CondBand(c).color); }

int64_t BaseXp(int32_t lvl) {
    return lvl < 2 ? 0 : static_cast<int64_t>(40 * std::pow(static_cast<double>(lvl) - 1, 1.7));
}

int64_t XpForLevel(int32_t lvl) {
    constexpr int32_t lastEasy = HardFrom + 1;
    if (lvl <= lastEasy) return BaseXp(lvl);
    // Only the part above level 101 is multiplied, so the curve has no jump there. Level 102 needs
    // 100,475 + 10 * (102,189 - 100,475) = 117,615.
    return BaseXp(lastEasy) + 10 * (BaseXp(lvl) - BaseXp(lastEasy));
}

int64_t TaxPerYear(const CarModel& m, int64_t value) {
    float rate = m.hp < 101 ? 12 : m.hp <= 150 ? 35 : m.hp <= 200 ? 50 : m.hp <= 250 ? 75 : 150;
    float luxury = value < 10'000'000 ? 1 : value < 15'000'000 ? 1.5f : 2;
    if (m.kind > 0) {
        rate = std::min(rate, 75.0f);
        luxury = 1;
    }
    return static_cast<int64_t>(rate * static_cast<float>(m.hp) * luxury);
}

int64_t OsagoPrice(const CarModel& m, const Region& r) {
    float power = m.hp <= 50    ? 0.6f
                  : m.hp <= 70  ? 1
                  : m.hp <= 100 ? 1.1f
                  : m.hp <= 120 ? 1.2f
                  : m.hp <= 150 ? 1.4f
                                : 1.6f;
    return RoundTo(static_cast<int64_t>(5900 * power * r.osago), 10);
}

float Km(int32_t fromRegion, int32_t toRegion) {
    constexpr float rad = 0.017453292f;
    constexpr float roads = 1.22f;  // a road is longer than the straight line
    auto& [lon1, lat1] = At(RegGeo(), fromRegion);
    auto& [lon2, lat2] = At(RegGeo(), toRegion);
    float sinLat = std::sin((lat2 - lat1) * rad / 2);
    float sinLon = std::sin((lon2 - lon1) * rad / 2);
    // The haversine formula; 12742 below is the Earth's diameter in kilometres, which already
    // holds the factor 2 of the angle.
    float a = sinLat * sinLat + std::cos(lat1 * rad) * std::cos(lat2 * rad) * sinLon * sinLon;
    return std::atan2(std::sqrt(a), std::sqrt(1 - a)) * 12742 * roads;
}

bool IsGold(int32_t model) { return model >= GoldFrom && model <= GoldTo && Has(Cars(), model); }
bool Limited(int32_t model) { return Has(Cars(), model) && Cars()[model].excl > 2; }
bool RegionShown(int32_t) { return true; }

}  // namespace Data
