// Where adverts in the chat lead. The apps set these, and close the chat before they open; until then the
// phone says that they are still to come. Also how an advert's texts are read.
#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "UI/Online/PlayerSheet.h"

namespace AdLinks {

inline std::function<void(const std::string& club, const std::string& name, int32_t mode)> JoinClub =
    [](auto&, auto&, auto) { ProfileLinks::ToCome("Клубы"); };
inline std::function<void(int64_t)> OpenVacancy = [](auto) { ProfileLinks::ToCome("Работа"); };
inline std::function<void(int64_t)> OpenCompany = [](auto) { ProfileLinks::ToCome("Биржа"); };

}  // namespace AdLinks

namespace TgChat {

Color Lift(Color color);                        // the same hue, bright enough for a dark card
int64_t PriceIn(const std::string& text);       // "1 200 000 ₽ · торг"; 0 = none
std::string ClubTag(const std::string& title);  // "Ночной дозор [НД]"

}  // namespace TgChat
