/*
 * Holds the look of the crime app, the frame of its pages and the parts their cards are made of.
 * Build draws Heat and RecordCard first and then the page that Tab selects. Box makes an empty
 * card; Head fills its top row and calls Tile for the picture. Install hands two functions to
 * PhoneHooks, so they can be reached through the hooks.
 */
#include "Apps/Crime/CrimeApp.h"

#include "Core/Art.h"
#include "Game/Player/Arrest.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone/Hooks.h"

using namespace Engine;

const Theme CrimeApp::th = [] {
    auto theme = ::Theme::Make("#B8F04A", "#1A2A0C", "#060904", "#040503", "#0E110B");
    theme.accent2 = U::Hex("#D9FF8A");
    theme.onAccent = U::Hex("#0E1607");
    return theme;
}();

void CrimeApp::Backdrop(ObjectRef bg) {
    U::Stretch(U::Sprite(bg, Art::Gradient(U::Hex("#0A1006"), U::Hex("#020302")), {}, "Night", false));
    auto lamp = U::Sprite(bg, Art::Glow(), Color{0.7f, 1, 0.3f, 0.07f}, "Lamp", false);
    U::Place(lamp, 0.5f, 1, 0, -60, 760, 560);
    auto pulse = lamp->object().Add<Pulse>();
    pulse->speed = 0.22f;
    pulse->amount = 0.1f;
    U::Place(U::Sprite(bg, Art::Glow(), Color{0.4f, 1, 0.6f, 0.04f}, "Lamp2", false), 0, 0.2f, 60, 0, 600,
             520);
    Lux::Lines(bg, 3, {0.7f, 1, 0.5f, 0.014f});
    U::Stretch(
        U::Sprite(bg, Art::Gradient(Black.WithAlpha(0.1f), Black.WithAlpha(0.78f)), {}, "Vignette", false));
}

void CrimeApp::Build(Ui& ui) {
    Heat(ui);
    RecordCard(ui);
    // In the order of Tabs() and TabIcons(); a page added there needs its place here too. The
    // remainder keeps the index inside the array: with four pages, 5 would show page 1.
    static constexpr std::array pages{Jobs, Gear, Wash, Log};
    pages[static_cast<size_t>(Tab) % pages.size()](ui);
}

void CrimeApp::Install() {
    PhoneHooks::RecordLeft = Game::RecordLeft;
    PhoneHooks::ShowRecord = RecordSheet;
}

// Pieces

Ui CrimeApp::Box(const Ui& ui, float rim, const LuxMetal& metal, int pad, float spacing) {
    return Lux::Box(ui, metal, 18, U::Hex("#10150C"), U::Hex("#050704"), pad, spacing, rim);
}

// Returns an object in both cases, the picture or, when no sprite is found under the key, the
// badge with the icon. The dimming applies to the picture only.
ObjectRef CrimeApp::Tile(const Ui& ui, const Picture& picture) {
    auto sprite = Art::Shipped("VendaroBrand/" + picture.key);
    if (!sprite) return Ui(ui).IconBadge(picture.icon, picture.color, picture.size);
    auto tile = U::Sprite(ui.Root, sprite, picture.dim ? MaybeColor({0.5f, 0.5f, 0.55f, 0.8f}) : MaybeColor(),
                          "Tile");
    U::LE(tile, {.h = picture.size, .w = picture.size, .flexW = 0});
    return &tile->object();
}

Ui CrimeApp::Head(const Ui& card, const Picture& picture, std::string_view title, std::string_view sub,
                  Color titleColor) {
    Ui row = card.In(Ui(card).Row(-1, 12));
    // The tile has to be the first child of the row: AtWork takes Child(0) to make it breathe.
    Tile(row, picture);
    row.TwoLine(title, sub, 15, titleColor, Lux::Dim);
    return row;
}
