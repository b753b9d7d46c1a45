// Rules: the rules of the game as data, and the page that shows them. Who punishes a player picks one of
// Presets and writes Reason as the cause.
#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "UI/U.h"

namespace Rules {

struct Item {
    std::string_view code, text;  // "2.1"
    std::string_view penalty;     // a few words; "" = none
    int32_t sev = 0;              // 1 = mute, 2 = seizure, 3 = block
    std::string_view tag;         // the violation's short name
};
struct Section {
    Ic icon;
    std::string_view color, title;
    std::span<const Item> items;
};
struct Measure {
    std::string_view name, text;
    int32_t sev;
};

extern const std::array<Section, 6> All;
extern const std::array<Measure, 6> Scale;
inline constexpr std::string_view Updated = "14\u00A0ноября\u00A02026\u00A0г.";

struct Preset {
    std::string_view code, tag;
};
const std::vector<Preset>& Presets();  // every violation that has a name
std::string Reason(std::string_view code, std::string_view name);
Engine::Color SevColor(int32_t sev);

void Render(ObjectArg column, bool isNew);  // isNew: says that the rules are new in this version

}  // namespace Rules
