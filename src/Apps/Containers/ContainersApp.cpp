/*
 * Gives the container app its look and picks the page to draw. Build passes the Ui on to one of
 * the three tabs. Auction and Rules open with Panel, and the cards of single containers take their
 * metal from OriginMetal, so a country has the same colour wherever it appears.
 */
#include "Apps/Containers/ContainersApp.h"

#include "Core/Art.h"
#include "UI/Phone/PortSmoke.h"

using namespace Engine;

// Built during static initialisation. Amber is constexpr and therefore ready by then, whatever the
// order of the source files.
const Theme ContainersApp::th = [] {
    auto theme = ::Theme::Make("#E3A35E", "#16120E", "#000000", "#020202", "#120F0C");
    theme.accent2 = Amber;
    theme.onAccent = U::Hex("#1C120B");
    return theme;
}();

void ContainersApp::Backdrop(ObjectRef bg) {
    U::Stretch(U::Img(bg, Black, 0, "Black"));
    auto lamp = [&](Color c, std::string_view name) { return U::Sprite(bg, Art::Glow(), c, name, false); };
    U::Place(lamp({1, 0.62f, 0.25f, 0.08f}, "Lamp"), 0.5f, 1, 120, 120, 620, 520);
    U::Place(lamp({1, 0.55f, 0.2f, 0.04f}, "Lamp2"), 0, 0.35f, -60, 0, 520, 520);
    PortSmoke::Create(bg, 0.45f, 0.8f);
    U::Stretch(
        U::Sprite(bg, Art::Gradient(Black.WithAlpha(0), Black.WithAlpha(0.75f)), {}, "Vignette", false));
}

void ContainersApp::Build(Ui& ui) {
    // The numbers are positions in Tabs() and TabIcons(); any value other than 1 and 2 shows the
    // auction.
    if (Tab == 2) return Rules(ui);
    if (Tab == 1) return Mine(ui);
    Auction(ui);
}

const LuxMetal& ContainersApp::OriginMetal(int32_t origin) {
    switch (origin) {
        case 0:
            return LuxMetal::Gold;
        case 1:
            return LuxMetal::Platinum;
        case 2:
            return LuxMetal::Copper;
        // An origin without a case of its own still gets a valid reference.
        default:
            return LuxMetal::Chrome;
    }
}

Ui ContainersApp::Panel(const Ui& ui, float spacing, float glow) {
    auto panel = Lux::Panel(ui, M, U::Hex("#1A140F"), U::Hex("#060505"), Amber.WithAlpha(glow), 18, spacing);
    Lux::Ribs(panel.deco, 9, {1, 0.85f, 0.7f, 0.025f});
    return panel;
}
