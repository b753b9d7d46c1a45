// TopParts: what the views of the ranking share: colours, places, and how each figure is written.
#pragma once
#include <cstdint>
#include <string>

#include "Net/Wire/WirePlayers.h"
#include "UI/U.h"

namespace TopUi {

enum By : int32_t { Money, Level, Deals, Stars, Pass };

inline constexpr Color Gold = U::Hex("#F5C542"), GoldHi = U::Hex("#FDE68A"), GoldLo = U::Hex("#B7791F"),
                       Silver = U::Hex("#D7DEE8"), Bronze = U::Hex("#E39A5B"), Ink = U::Hex("#1A1206"),
                       Panel = U::Hex("#16120E"), Sub = U::Hex("#8F8676"), Text = U::Hex("#F5F1EA"),
                       Online = U::Hex("#34D399");

std::string NameOf(int32_t by);  // "Капитал"
inline Color Medal(int32_t place) { return place == 1 ? Gold : place == 2 ? Silver : Bronze; }
inline Color Lighter(Color c, float k) { return Engine::Lerp(c, Engine::White, k); }
inline Color Darker(Color c, float k) { return {c.r - c.r * k, c.g - c.g * k, c.b - c.b * k, c.a}; }

// A player's figure in large letters, and what it counts below: "2,5" "млн ₽", "★ 4,80" "12
// отзывов"
struct Figure {
    std::string value, unit;
};
Figure Parts(const NPlayer& player, int32_t by);
double Metric(const NPlayer& player, int32_t by);
std::string Gap(double difference, int32_t by);  // "+3 ур."

// Placing: Top from the middle of the parent's upper edge to the centre, Left and Right from the middle of
// that edge, Strip over the whole width at a height below the upper edge.
ObjectRef Top(ObjectArg rt, float x, float y, float w, float h);
ObjectRef Left(ObjectArg rt, float x, float y, float w, float h);
ObjectRef Right(ObjectArg rt, float x, float y, float w, float h);
ObjectRef Strip(ObjectArg rt, float y, float h);

Ref<Engine::Image> Shaded(ObjectArg parent, float radius, Color top, Color bottom, std::string_view name);
void Coin(ObjectArg coin, int32_t place, int size);  // the number on it
void Face(ObjectArg holder, const NPlayer& player, float size);
void Dot(ObjectArg disc);  // of who is online, in a ring that is there already
// A club's tag on a pill that is as wide as it needs, up to `most`.
ObjectRef Tag(ObjectArg parent, const std::string& tag, Color back, Color ink, float radius, float most);

}  // namespace TopUi
