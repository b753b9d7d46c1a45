/*
 * Derives a car's document numbers from its ids, makes serials out of text seeds, and words time
 * limits and dates for display. Vin and SerialFor each seed a Random of their own, so equal input
 * gives equal text without anything being stored. Changing a constant, the letters or the order of
 * draws would change the numbers that existing cars show.
 */
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace Widgets {

// Arithmetic on ids wraps at 32 bits, as it does on every player's device.

int32_t ModelSeed(const Car& car) { return car.cm.empty() ? car.model : HashOf(car.cm); }

std::string Vin(const Car& car) {
    // None that look like digits
    static constexpr std::string_view letters = "ABCDEFGHJKLMNPRSTUVWXYZ0123456789";
    // Unsigned, because signed overflow is undefined while this wraps.
    auto seed = static_cast<uint32_t>(ModelSeed(car)) + static_cast<uint32_t>(car.id) * 7717u;
    Random random(static_cast<int32_t>(seed));
    std::string vin = Game::M(car).origin == CarModel::Russia ? "XTA" : "WDB";
    // Three fixed letters and 14 drawn ones.
    while (vin.size() < 17)
        vin += letters[static_cast<size_t>(random.Next(static_cast<int32_t>(letters.size())))];
    return vin;
}

std::string StsNumber(const Car& car) {
    std::string region = car.plateReg.empty() ? "99" : Strings::Cut(car.plateReg, 2);
    if (Strings::Length(region) < 2) region = "0" + region;
    auto product = static_cast<int32_t>(static_cast<uint32_t>(car.id) * 4513u);
    // Car 100 without a region reads "99 21 551300". The product is widened before abs, as the
    // lowest 32-bit value has no positive counterpart there.
    return region + " " + std::to_string(car.id % 89 + 10) + " " +
           std::to_string(std::abs(int64_t{product}) % 899999 + 100000);
}

int32_t HashOf(std::string_view text) {
    uint32_t lanes[2] = {5381, 5381};
    int lane = 0;
    for (char16_t unit : Strings::ToUnits(text)) {
        if (unit == 0) break;
        // Units go to the two lanes in turn; the multiplication binds before the XOR.
        lanes[lane] = lanes[lane] * 33 ^ unit;
        lane ^= 1;
    }
    return static_cast<int32_t>(lanes[0] + lanes[1] * 1566083941u);
}

std::string SerialFor(std::string_view seed) {
    Random random(HashOf(seed.empty() ? "x" : seed));
    std::string serial;
    for (int i = 0; i < 16; i++) {
        if (i > 0 && i % 4 == 0) serial += ' ';
        serial += "0123456789ABCDEF"[random.Next(16)];
    }
    return serial;
}

std::string DayLabel(double until) {
    double left = until - Game::Now();
    if (left <= 0) return "истёк";
    // Rounded up, so a begun day counts: 450 left is 1.5 and reads as 2 days.
    auto days = static_cast<int64_t>(std::ceil(left / 300));
    return "ещё " + Fmt::GameDays(days);
}

std::string DateAhead(int years) {
    auto date = Clock::Local(Clock::Utc());
    date.year += years;
    return Clock::Format(Clock::FromLocal(date), "dd.MM.yyyy");
}

}  // namespace Widgets
