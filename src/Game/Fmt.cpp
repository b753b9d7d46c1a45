/*
 * Turns numbers into Russian-style display text and keeps no state between calls. Whole amounts
 * are split into an unsigned magnitude and a separate sign, so grouping and rounding work on
 * digits alone. Fractions are first printed with a point, and the comma and true minus are put in
 * afterwards; ratings keep the point. Money and distances build on the grouped number, to which
 * the abbreviated form also falls back for small sums.
 */
#include "Game/Fmt.h"

#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"

namespace Fmt {

// Subtracting after the cast wraps in unsigned arithmetic, so even INT64_MIN gives its true size,
// where negating the signed value would overflow.
static uint64_t Magnitude(int64_t v) {
    return v < 0 ? 0 - static_cast<uint64_t>(v) : static_cast<uint64_t>(v);
}
static const char* Minus(int64_t v) { return v < 0 ? "−" : ""; }

std::string Num(int64_t v) {
    std::string digits = std::to_string(Magnitude(v));
    // Separators land to the right of `left`, so it stays a valid index into the untouched leading
    // digits: for 1234567 it goes 7, 4, 1.
    for (size_t left = digits.size(); left > 3;) digits.insert(left -= 3, NB);
    return Minus(v) + digits;
}

std::string Plain(int64_t v) { return std::to_string(v); }

std::string Dec(double v) {
    auto text = Engine::Strings::Replace(Engine::Strings::Fixed(v, 1), ".", ",");
    return Engine::Strings::Replace(text, "-", "−");
}

std::string UpTo(double v, int decimals) {
    auto text = Engine::Strings::Fixed(v, decimals);
    // Without this check a whole number would lose its own zeros, 100 becoming 1.
    if (decimals > 0) {
        text.erase(text.find_last_not_of('0') + 1);
        if (text.back() == '.') text.pop_back();
    }
    return Engine::Strings::Replace(Engine::Strings::Replace(text, ".", ","), "-", "−");
}

std::string Digits(int64_t v, size_t count) {
    const auto digits = std::to_string(v);
    return digits.size() < count ? std::string(count - digits.size(), '0') + digits : digits;
}

std::string Rub(int64_t v) { return Num(v) + NB + "₽"; }
std::string RubSigned(int64_t v) { return (v > 0 ? "+" : "") + Rub(v); }
std::string Km(int32_t km) { return Num(km) + NB + "км"; }

// v / unit with at most that many decimals, a comma, and no zeros at the end.
static std::string Mantissa(uint64_t v, uint64_t unit, int decimals) {
    uint64_t scale = decimals == 2 ? 100 : 10;
    uint64_t step = unit / scale;
    // Half a step rounds to the nearest: with a unit of 1000000 and two decimals, 1234567 gives
    // 123, hence "1,23".
    uint64_t rounded = (v + step / 2) / step;
    std::string text = std::to_string(rounded / scale);
    if (uint64_t rest = rounded % scale) {
        // Adding the scale keeps leading zeros: a rest of 5 in 100 becomes 105, then "05".
        std::string fraction = std::to_string(scale + rest).substr(1);
        while (fraction.back() == '0') fraction.pop_back();
        text += "," + fraction;
    }
    return text;
}

std::string Short(int64_t v) {
    struct Unit {
        uint64_t from, size;
        int decimals;
        const char* name;
    };
    // Largest first, since the loop takes the first unit that fits.
    static constexpr Unit units[] = {{1'000'000'000, 1'000'000'000, 2, "млрд"},
                                     {1'000'000, 1'000'000, 2, "млн"},
                                     {10'000, 1'000, 1, "тыс"}};
    for (auto& unit : units)
        if (uint64_t size = Magnitude(v); size >= unit.from)
            return Minus(v) + Mantissa(size, unit.size, unit.decimals) + NB + unit.name + NB + "₽";
    return Rub(v);
}

std::string Timer(double sec) {
    if (!(sec > 0)) sec = 0;  // also what is not a number
    // Rounding up shows 0:01 until the time has run out; the cap must precede the cast, which is
    // undefined beyond the int32_t range.
    auto s = static_cast<int32_t>(std::min(std::ceil(sec), static_cast<double>(INT32_MAX)));
    if (s < 3600) return std::to_string(s / 60) + ":" + Digits(s % 60, 2);
    return std::to_string(s / 3600) + ":" + Digits(s % 3600 / 60, 2) + ":" + Digits(s % 60, 2);
}

std::string Plural(int64_t n, const std::string& one, const std::string& few, const std::string& many) {
    // Taking the remainder first keeps abs within range, even for INT64_MIN.
    int64_t a = std::abs(n % 100);
    if (a >= 11 && a <= 19) return many;
    a %= 10;
    return a == 1 ? one : a >= 2 && a <= 4 ? few : many;
}

// Seven digits are what a float holds: 4.575 rounds up, though it is stored as 4.57499981.
std::string Rating(float r) {
    double hundredths = std::round(std::round(static_cast<double>(r) * 1e6) / 1e4);
    return Engine::Strings::Fixed(hundredths / 100, 2);
}

std::string Pct(float v) {
    return Engine::Strings::Fixed(std::nearbyint(v) + 0.0, 0) + "%";  // + 0.0: no "-0%"
}

std::string Share(double part, int decimals) { return UpTo(part * 100, decimals) + "%"; }

std::string GameDays(int64_t days) {
    return Plain(days) + " " + Plural(days, "игровой день", "игровых дня", "игровых дней");
}

std::string Ago(double sec) {
    if (!(sec >= 60)) return "сейчас";
    if (sec < 3600) return std::to_string(static_cast<int64_t>(sec / 60)) + NB + "мин назад";
    if (sec < 86400) return std::to_string(static_cast<int64_t>(sec / 3600)) + NB + "ч назад";
    auto days = static_cast<int64_t>(std::min(sec / 86400, 1e15));
    return std::to_string(days) + NB + Plural(days, "день", "дня", "дней") + " назад";
}

std::string PhoneNumber(const std::string& digits) {
    if (Engine::Strings::Length(digits) != 11) return digits;
    auto part = [&](int32_t start, int32_t length) { return Engine::Strings::Part(digits, start, length); };
    return "+7 " + part(1, 3) + " " + part(4, 3) + "-" + part(7, 2) + "-" + part(9, 2);
}

}  // namespace Fmt
