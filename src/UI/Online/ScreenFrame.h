// ScreenFrame: what the full-screen messages of the server link have in common.
#pragma once
#include "UI/Ui.h"

namespace ScreenFrame {

ObjectRef Root(ObjectArg parent, std::string_view name, std::string_view ground = "#05070B");
Ui Column(ObjectArg root, const Theme& theme, Vec2 offset, float width, float spacing);  // in the middle
ObjectRef IconRow(Ui& ui, float height, std::string_view name = "IcRow");

// An icon on a faint disc in the theme's accent
struct IconArgs {
    Ic icon;
    float size = 88, inset = 24, alpha = 0.16f;
    Color tint;
};
Ref<Engine::Image> RoundIcon(Ui& ui, const IconArgs& args);
Ref<Engine::Image> RoundIcon(ObjectArg row, const Theme& theme, const IconArgs& args);

// A bar that fills from the left: its row "BarRow" holds "Track", and that the bar, which is returned.
ObjectRef Track(Ui& ui, float width, std::string_view bar);

}  // namespace ScreenFrame
