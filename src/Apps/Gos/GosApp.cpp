/*
 * Gives the app its theme, badge and backdrop, and the building parts that its pages share. Box
 * and Tile hand the app's card colours to Lux, so pages need not repeat them.
 */
#include "Apps/Gos/GosApp.h"

#include "Core/Art.h"

using namespace Engine;

// Built once at program start by a lambda called on the spot. It reads GoldHi, which is constexpr
// and therefore ready before any static is initialised.
const Theme GosApp::th = [] {
    auto theme = ::Theme::Make("#E2C27A", "#13213D", "#060A14", "#04060C", "#0C1322");
    theme.accent2 = GoldHi;
    theme.onAccent = U::Hex("#1A140A");
    return theme;
}();

Game::OfPlayer<GosApp::NextPolicy> GosApp::nextPolicy;

// Unseen news plus open fines: 2 and 3 give 5. Seen clears only the first part, so the badge stays
// as long as a fine is in the list.
int GosApp::Badge() const { return Game::S->unseenGos + static_cast<int>(Game::S->fines.size()); }
void GosApp::Seen() { Game::S->unseenGos = 0; }

// The layers are added from back to front: the gradient, the pattern, two glows, and the vignette
// last, so that it darkens the lower part of all the others.
void GosApp::Backdrop(ObjectRef bg) {
    auto cover = [&](SpritePtr sprite, std::string_view name, MaybeColor tint = {}) {
        U::Stretch(U::Sprite(bg, std::move(sprite), tint, name, false));
    };
    auto light = [&](Color c, std::string_view name) { return U::Sprite(bg, Art::Glow(), c, name, false); };
    cover(Art::Gradient(U::Hex("#0C1628"), U::Hex("#03050A")), "Back");
    cover(Art::Guilloche(3), "Guilloche", Color{1, 0.9f, 0.7f, 0.025f});
    U::Place(light({1, 0.85f, 0.55f, 0.07f}, "Glow"), 0.5f, 1, 0, -40, 760, 520);
    U::Place(light({0.35f, 0.5f, 1, 0.06f}, "Glow2"), 0, 0.15f, 40, 0, 620, 520);
    cover(Art::Gradient(Black.WithAlpha(0), Black.WithAlpha(0.6f)), "Vignette");
}

Ui GosApp::Box(const Ui& ui, int pad, float spacing, const LuxMetal& metal) {
    return Lux::Box(ui, metal, 18, CardTop, CardBottom, pad, spacing, 0.9f);
}

void GosApp::Tile(const Ui& ui, Ic icon, const std::string& title, const std::string& sub, Color subColor,
                  Action action) {
    Lux::Tile(ui.Root, M, icon, title, sub, subColor, std::move(action), CardTop, CardBottom);
}

Ref<PlateView> GosApp::BigPlate(const Ui& ui, float rowHeight, const std::string& num, const std::string& reg,
                                float width) {
    Ui row = ui.In(Ui(ui).Row(rowHeight, 0, Align::MiddleCenter));
    // Returns the view inside the new plate so that the caller can go on changing it. Index 0
    // relies on the plate holding at least one PlateView.
    return row.Plate(num, reg, width)->GetInside<PlateView>()[0];
}
