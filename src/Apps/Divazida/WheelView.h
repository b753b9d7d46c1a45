// WheelView: the drawn wheel with its needle, and the two cards beside it: what is staked, and what may be
// won.
#pragma once
#include <string>

#include "UI/Ui.h"

namespace WheelView {

inline constexpr Color Green = U::Hex("#FFB547"), Red = U::Hex("#FF4D6A"), Gold = U::Hex("#FFD66B"),
                       Violet = U::Hex("#FF6A3D"),
                       Ink = U::Hex("#2A1404");  // Green: of wins, as this app has it

struct Side {
    std::string label, name, value, tag;
    int32_t model = -1;  // below 0: money
    int32_t color = 0;
    Color accent;
};
Side MoneySide(const std::string& label, int64_t amount, bool prize);
Side CarSide(const std::string& label, int32_t model, int32_t color, int64_t value, const std::string& name);
Side TargetSide(int32_t model, int32_t color);  // the new car that is aimed at
Color TierColor(int32_t model);
Color ChanceColor(float chance);
std::string TagOf(int32_t model);  // "РЕДКАЯ"; none for ordinary ones

struct Wheel {
    ObjectRef root, pointer, hub;
    Ref<Engine::Image> sector;
};
Wheel MakeWheel(ObjectArg parent, float size, float chance);
void HubChance(ObjectArg hub, float chance, int size);
ObjectRef SideCard(ObjectArg parent, const Side& side, float w, float h);
ObjectRef ArrowBadge(ObjectArg parent, float size);

void Card(Ui& ui, float chance, const Side& stake, const Side& prize);  // on a page

}  // namespace WheelView
