/*
 * Gives the black market its dark look, opens the chosen tab and holds the pieces its screens are
 * made of. Box is the common frame that Note and Empty fill, while Banner is built on a Lux hero
 * instead.
 */
#include "Apps/Black/BlackApp.h"

#include "Core/Art.h"
#include "Game/Model.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

// Written ::Theme because inside the class the plain name means the method.
const Theme BlackApp::th = [] {
    auto theme = ::Theme::Make("#E5354F", "#2A0A10", "#0A0304", "#050505", "#121012");
    theme.accent2 = U::Hex("#FF8A9A");
    theme.field = U::Hex("#16161A");
    return theme;
}();

// The layers go from back to front: the night gradient, two red glows, thin lines, and last the
// vignette that darkens them all.
void BlackApp::Backdrop(ObjectRef bg) {
    U::Stretch(U::Sprite(bg, Art::Gradient(U::Hex("#0D0809"), U::Hex("#020202")), {}, "Night", false));
    auto lamp = U::Sprite(bg, Art::Glow(), Color{1, 0.15f, 0.25f, 0.1f}, "Lamp", false);
    U::Place(lamp, 0, 1, 80, -40, 640, 520);
    auto pulse = lamp->object().Add<Pulse>();
    pulse->speed = 0.3f;
    pulse->amount = 0.08f;
    U::Place(U::Sprite(bg, Art::Glow(), Color{1, 0.1f, 0.2f, 0.05f}, "Lamp2", false), 1, 0.25f, -60, 0, 560,
             520);
    Lux::Lines(bg, 3, White.WithAlpha(0.012f));
    U::Stretch(
        U::Sprite(bg, Art::Gradient(Black.WithAlpha(0.1f), Black.WithAlpha(0.8f)), {}, "Vignette", false));
}

void BlackApp::Build(Ui& ui) {
    // The order must match Tabs() and TabIcons() in the header. The remainder keeps the index
    // within the array: tab 6 would open page 1.
    static constexpr std::array pages{Catalog, Cars, Sell, Mine, Docs};
    pages[static_cast<size_t>(Tab) % pages.size()](ui);
}

void BlackApp::Cheated(const std::string& what) {
    // With notes muted a toast has to carry the words; otherwise only the sound is added.
    if (Game::NotifyMuted(AppId::Black, what, ""))
        Phone::I->Toast(what, true);
    else
        Sfx::Error();  // the note tells it
}

// Pieces

Lux::RimUi BlackApp::Box(const Ui& ui, int pad, float spacing, const LuxMetal& metal) {
    return Lux::Box(ui, metal, 18, U::Hex("#141215"), U::Hex("#060506"), pad, spacing);
}

void BlackApp::Note(const Ui& ui, std::string_view text) {
    Box(ui, 14, 4).W(text, 13, U::Wt::Regular, Lux::Dim, Align::MiddleCenter);
}

void BlackApp::Empty(const Ui& ui, Ic icon, std::string_view title, std::string_view text) {
    Ui box = Box(ui, 22, 8);
    Lux::EmblemLE(box.Row(52, 0, Align::MiddleCenter), M, icon, 48, 1, Pink);
    box.W(title, 16, U::Wt::Bold, White, Align::MiddleCenter);
    box.W(text, 13, U::Wt::Regular, Lux::Dim, Align::MiddleCenter);
}

Ui BlackApp::Banner(const Ui& ui, std::string_view title, std::string_view sub, Ic icon,
                    std::string_view kicker) {
    auto hero = Lux::Hero(ui, M, U::Hex("#1C0D10"), U::Hex("#050304"), {1, 0.2f, 0.3f, 0.16f}, kicker, title,
                          sub, Pink, 26);
    // The decoration is added here because the caller gets back a plain Ui, without deco.
    Lux::Lines(hero.deco, 3, White.WithAlpha(0.012f));
    U::Place(Lux::Emblem(hero.deco, R, icon, 34), 1, 1, -14, -14, 34, 34);
    return hero;
}
