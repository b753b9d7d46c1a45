// What lies over the map of the war: what goes on, the legend, and the buttons.
#include <algorithm>

#include "Apps/ClubWar/WarMap/WarMap.h"
#include "Core/Icons.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Motion/Motion.h"
#include "UI/Theme.h"

using namespace Engine;

namespace {

// Gap between the card's edge and the panels that stand in its corners.
constexpr float Margin = 12;
constexpr Color Red = U::Hex("#FF2D3D"), Green = Signal::Green, Glass{0, 0, 0, 0.62f};

// Draws the glass plate the title, counter, full-map button and legend stand on. The border gets
// the same radius as the fill, so the two curves stay together.
Ref<Image> Panel(ObjectArg hud, std::string_view name, float radius, float border) {
    auto panel = U::Img(hud, Glass, radius, name);
    Ui::Border(panel, radius, border);
    return panel;
}

// Text that never breaks into a second line: best fit shrinks it from `most` down to `least` until
// it fits the box its caller gives it.
Ref<Text> Line(ObjectArg parent, std::string_view text, int least, int most, Color color = White,
               Align align = Align::MiddleLeft, U::Wt weight = U::Wt::SemiBold) {
    auto line = U::TxtW(parent, text, most, color, align, weight);
    line->SetWrap(false);
    line->SetBestFit(least, most);
    return line;
}

}  // namespace

// Throws away what was there and builds it anew from `data_`, so it may be called again after each
// change of the data. `Panels` reads the children of `hud_`, so whatever is added here also pushes
// names aside.
void WarMap::BuildHud() {
    U::Clear(hud_);
    BuildPills();
    BuildZoom();
    if (!data_.top.empty()) BuildLegend();
    nameAt_ = 0;  // names give way to the panels
}

void WarMap::BuildPills() {
    if (!full_ && !data_.title.empty()) {
        auto pill = Panel(hud_, "Title", 13, 0.12f);
        auto text = U::TxtW(pill, Esc(data_.title), 12, White, Align::MiddleLeft, U::Wt::SemiBold);
        text->SetWrap(false);
        // The pill is as wide as its text plus 36: 24 on the left, where the dot stands, and 12 on
        // the right.
        U::Place(pill, 0, 1, Margin, -Margin, text->PreferredWidth() + 36, 26);
        U::Stretch(text, 24, 0, 0, 0);
        auto dot = U::Place(U::Img(pill, data_.live ? Red : Green, 4, "Dot"), 0, 0.5f, 10, 0, 8, 8);
        dot->Add<Pulse>();
        U::Isolate(dot);
    }
    if (!data_.counter.empty()) {
        auto pill = U::Place(Panel(hud_, "Counter", 13, 0.12f), 1, 1, -Margin, -Margin, 150, 26);
        U::Place(U::Sprite(pill, Icons::Get(Ic::Flag), Red), 0, 0.5f, 10, 0, 14, 14);
        U::Stretch(Line(pill, data_.counter, 8, 11), 30, 0, 8, 0);
    }
    if (full_) return;
    // Under the counter when there is one: that pill starts 12 below the top and is 26 high, so it
    // ends at 38, and 8 more make 46.
    auto button = U::Place(Panel(hud_, "Full", 16, 0.14f), 1, 1, -Margin,
                           data_.counter.empty() ? -Margin : -46, 32, 32);
    // Two bars, 6 by 2 and 2 by 6, meet in each corner and make the four angles of the sign.
    for (const Vec2 corner : {Vec2{0, 0}, Vec2{0, 1}, Vec2{1, 0}, Vec2{1, 1}}) {
        auto mark = U::Stretch(U::New("Mark", button), 9, 9, 9, 9);
        U::Place(U::Img(mark, White), corner.x, corner.y, 0, 0, 6, 2);
        U::Place(U::Img(mark, White), corner.x, corner.y, 0, 0, 2, 6);
    }
    // Reads `data_` and `onCity_` when tapped, not when built.
    U::Clickable(button, [this] { OpenFull(data_, onCity_); });
}

// Three buttons of 42 fill the height of 126; `top` is the distance from the panel's upper edge.
void WarMap::BuildZoom() {
    auto panel =
        U::Place(U::Img(hud_, {0.07f, 0.07f, 0.09f, 0.9f}, 20, "Zoom"), 1, 0, -Margin, Margin, 40, 126);
    Ui::Border(panel, 20, 0.12f);
    auto button = [&](std::string_view name, Ic icon, float top, Action action) {
        auto place = U::Place(U::Img(panel, Clear, 0, name), 0.5f, 1, 0, -top, 40, 42);
        U::Stretch(U::Sprite(place, Icons::Get(icon), White), 12, 12, 12, 12);
        U::Clickable(place, std::move(action), false);
    };
    button("Plus", Ic::Plus, 0, [this] { camera_->ZoomBy(1.8f); });
    // The reciprocal of the step of Plus, so that one tap on each cancels out while no limit of
    // zoom is met.
    button("Minus", Ic::Minus, 42, [this] { camera_->ZoomBy(1 / 1.8f); });
    button("Globe", Ic::Globe, 84, [this] { camera_->Show(fitZoom_, {0.496f, 0.506f}); });
    for (const float height : {42.0f, 84.0f})
        U::Place(U::Img(panel, White.WithAlpha(0.1f), 0, "Sep"), 0.5f, 0, 0, height, 24, 1);
}

void WarMap::BuildLegend() {
    // A shorter list gives a lower panel: three rows make 22 * 3 + 12 = 78, one makes 34.
    const size_t rows = std::min<size_t>(3, data_.top.size());
    auto panel = U::Place(Panel(hud_, "Legend", 12, 0.12f), 0, 0, Margin, Margin, 170,
                          22 * static_cast<float>(rows) + 12);
    for (size_t i = 0; i < rows; i++) {
        const auto& club = data_.top[i];
        const float top = 22 * static_cast<float>(i);
        U::Place(U::Img(panel, club.col, 5, "Dot"), 0, 1, 10, -top - 11, 10, 10);
        const auto name = "[" + Esc(club.tag) + "] " + Esc(club.name);
        U::Place(Ellipsis::Line(panel, name, 10, White, U::Wt::SemiBold), 0, 1, 26, -top - 6, 110, 18);
        // Two fifths of the way to white, so that the number of a dark club can still be read on
        // the glass.
        const Color light = Lerp(club.col, White, 0.4f);
        U::Place(Line(panel, std::to_string(club.n), 7, 11, light, Align::MiddleRight, U::Wt::Bold), 1, 1,
                 -10, -top - 6, 22, 18);
    }
}

// Gives the boxes of the panels in the map's own units from its lower left corner, the same in
// which names are placed. The result holds only for the present camera and must be asked for again
// after it moves.
std::vector<Box> WarMap::Panels() const {
    std::vector<Box> panels;
    // The point of the map under the card's lower left corner. With a side of 1000, the centre at
    // 0.5 and a card 300 wide, x is 500 - 150 = 350, and a panel 12 from the card's left edge lies
    // at 362.
    const Vec2 corner = camera_->Center() * camera_->Side() - Size() * 0.5f;
    const Box card = object().rect.Local();
    for (auto& panel : hud_->Children()) {
        const Box local = panel->rect.Local();
        // Subtracting the card's own origin makes this a distance from its lower left corner,
        // wherever its pivot is.
        const Vec2 low = panel->rect.PointIn(object(), {local.x, local.y}) - Vec2{card.x, card.y};
        panels.push_back({corner.x + low.x, corner.y + low.y, local.w, local.h});
    }
    return panels;
}
