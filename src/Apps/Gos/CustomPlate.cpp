#include "Apps/GosApp.h"
#include "UI/MetalPlate.h"

using namespace Engine;

void GosApp::CustomBanner(const Ui& ui) {
    auto banner = Lux::Box(ui, M, 18, U::Hex("#1A2A4E"), CardBottom, 14, 0);
    Ui row = banner.In(banner.Row(56, 12));
    auto sample = U::New("Sample", row.Root);
    U::LE(sample, {.h = 56, .w = 118, .flexW = 0});
    MetalPlate::Build(sample, "А777АА", "77", 118);
    Ui column = row.In(row.Group(2));
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    column.W("Свой номер", 17, U::Wt::Bold, White)->SetWrap(false);
    row.Icon(Icons::Get(Ic::ChevronR), 14, GoldHi);
    U::Pressable(
        banner.rim, [ui] { ui.Push("Свой номер", CustomPage); }, 0.97f);
}
