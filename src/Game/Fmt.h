// Fmt: numbers as the player reads them. No screen formats a number itself.
// Groups of digits and units are kept together by no-break spaces; amounts use the true minus sign.
#pragma once
#include <cstdint>
#include <string>

namespace Fmt {

inline constexpr const char* NB = "\u00A0";  // the no-break space

std::string Num(int64_t v);                   // 1 234 567
std::string Plain(int64_t v);                 // 1234567; counts, years, ids
std::string Dec(double v);                    // 3,2; one decimal, always
std::string UpTo(double v, int decimals);     // 0,45; no more decimals than it needs
std::string Digits(int64_t v, size_t count);  // 007
std::string Rub(int64_t v);                   // 1 234 567 ₽
std::string RubSigned(int64_t v);             // +1 000 ₽
std::string Short(int64_t v);                 // 1,23 млн ₽; whole roubles below ten thousand
std::string Timer(double sec);                // 59:59, 25:01:01
std::string Plural(int64_t n, const std::string& one, const std::string& few, const std::string& many);
std::string Km(int32_t km);                        // 1 234 км
std::string Rating(float r);                       // 4.50
std::string Pct(float v);                          // 12%; v is in percent already
std::string Share(double part, int decimals = 0);  // 0,45%; of a part of 1, decimals as UpTo
std::string GameDays(int64_t days);                // 22 игровых дня
std::string Ago(double sec);  // "сейчас", "5 мин назад", "2 дня назад"; all others: Game/Lasts.h
std::string PhoneNumber(const std::string& digits);  // +7 921 123-45-67

}  // namespace Fmt
