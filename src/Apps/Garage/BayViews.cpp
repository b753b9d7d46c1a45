/*
 * Draws a bay in two shapes, a row of figures or a tile with a photo, and also a place that stands
 * empty. Row() and Tile() share the badge, the state dot and the press handler, and both take the
 * car's colours and names from the same helpers, so a change there shows in both. The views are
 * built once from the car as it is at that moment and do not follow it afterwards. A press pushes
 * the car's page onto the page passed in, not onto the list or the grid.
 */
#include "Apps/Garage/BayViews.h"

#include <cmath>

#include "Apps/Garage/GarageApp.h"
#include "Engine/Canvas.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Selling.h"
#include "UI/Cars/Rarity.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

bool Away(const Car& car) { return Game::CarRegion(car) != Game::S->region; }
std::string CityOf(const Car& car) { return Game::RegionOf(Game::CarRegion(car)).city; }

void Opens(ObjectArg view, const Car& car, const Ui& page, float pressed) {
    // The handler keeps the id and the title but not the car, which may be sold before the press;
    // CarPage looks the id up again and copes with a missing car.
    auto open = [page, id = car.id, title = Game::M(car).name] {
        page.Push(title, [id](Ui& ui) { GarageApp::CarPage(ui, id); });
    };
    U::Pressable(view, open, pressed);
}

// The bay's number with the colour of what the car is doing.
ObjectRef Badge(ObjectArg parent, const Bay& bay, Color back, float radius, int size) {
    auto badge = U::Img(parent, back, radius, "Num");
    U::Stretch(
        U::TxtW(badge, GarageApp::BayName(bay.n), size, GarageApp::Amber, Align::MiddleCenter, U::Wt::Bold));
    return &badge->object();
}

// The dot has no size of its own here; each caller places it and gives it 8 by 8.
ObjectRef StateDot(ObjectArg parent, const Car& car) {
    return &U::Img(parent, Widgets::StateColor(car, GarageApp::th), 4, "State")->object();
}

std::string StatusLine(const Car& car) {
    auto line = Game::StateName(car);
    if (Away(car)) line += " · " + CityOf(car);
    // A registered car can still have an empty plate number, and then the separator is left out
    // too.
    if (car.registered && !car.plateNum.empty()) line += " · " + Plates::Pretty(car.plateNum, car.plateReg);
    return line;
}

// A positive width makes a fixed column, such as the 88 of the figures. Zero or less makes one
// that takes the remaining width, with a minimum of 0 so that long texts don't push the figures
// out.
ObjectRef Column(ObjectArg row, float spacing, float width, Align align) {
    auto column = U::New("Col", row);
    U::VL(column, spacing, 0, 0, 0, 0, align);
    if (width > 0)
        U::LE(column, {.w = width, .flexW = 0});
    else
        U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    return column;
}

}  // namespace

void BayViews::Row(ListUi& list, const Bay& bay, const Ui& page) {
    const Car& car = *bay.car;
    const Theme& th = GarageApp::th;
    Ui ui = list.Custom();
    auto row = U::New("Bay" + std::to_string(car.id), ui.Root);
    U::HL(row, 12, 0, 0, 8, 8);

    auto badge = Badge(row, bay, U::Hex("#221E16"), 10, 12);
    U::LE(badge, {.h = 40, .w = 46, .flexW = 0});
    Ui::Border(badge, 10, 0.08f);
    U::Place(StateDot(badge, car), 1, 1, -3, -3, 8, 8);

    int rarity = Rarity::Of(car.model);
    auto texts = Column(row, 2, -1, Align::UpperLeft);
    Ellipsis::Line(texts, (car.coll ? "★ " : "") + Game::CarName(car), 14,
                   rarity ? Rarity::ColorOf(rarity) : th.text, U::Wt::SemiBold);
    Ellipsis::Line(texts, StatusLine(car), 12, Widgets::StateColor(car, th), U::Wt::Regular);

    auto figures = Column(row, 2, 88, Align::UpperRight);
    U::TxtW(figures, Fmt::Short(Game::Brings(car)), 14, th.text, Align::MiddleRight, U::Wt::Bold)
        ->SetWrap(false);
    U::TxtW(figures, Fmt::Pct(car.cond), 11, Data::CondColor(car.cond), Align::MiddleRight, U::Wt::Medium);
    Opens(row, car, page, 0.985f);
}

void BayViews::Tile(Ui grid, const Bay& bay, const Ui& page) {
    const Car& car = *bay.car;
    const Theme& th = GarageApp::th;
    auto tile = U::Img(grid.Root, U::Hex("#14120E"), 16, "Bay" + std::to_string(car.id));
    U::VL(tile, 4, 0, 0, 0, 10);
    tile->object().Add<Mask>();
    Ui ui = grid.In(tile);

    auto photo = ui.Photo(car.model, car.color, 112, 0, &car)->object().Parent();
    // The badge and the dot are put into the photo's parent, so they are placed against the
    // photo's frame and not against the whole tile.
    U::Place(Badge(photo, bay, Black.WithAlpha(0.7f), 7, 11), 0, 1, 8, -8, 40, 22);
    U::Place(StateDot(photo, car), 1, 1, -10, -14, 8, 8);
    int rarity = Rarity::Of(car.model);
    // The line is drawn for each car: 3 high in the rarity's colour, or 2 high in amber when there
    // is none.
    U::LE(U::Img(tile, rarity ? Rarity::ColorOf(rarity) : GarageApp::Amber, 0, "Line"), rarity ? 3 : 2);

    auto info = U::New("Info", tile);
    U::VL(info, 2, 10, 10, 4, 0);
    auto line = [&](const std::string& text, int size, Color color, U::Wt weight, float h) {
        auto label = Ellipsis::Line(info, text, size, color, weight);
        // A height of zero or less, such as the -1 below, leaves the label to its own height.
        if (h > 0) U::LE(label, h);
    };
    line(Game::CarName(car), 14, th.text, U::Wt::SemiBold, 20);
    line(Fmt::Pct(car.cond) + " · " + Fmt::Short(Game::Brings(car)), 12, Data::CondColor(car.cond),
         U::Wt::Medium, -1);
    line(Game::StateName(car), 11, Widgets::StateColor(car, th), U::Wt::Medium, 16);
    // The city gets a line only when the car is in another region than the player; Row() appends
    // it to the status line instead.
    if (Away(car)) line(CityOf(car), 11, th.sub, U::Wt::Regular, -1);
    Ui::Border(tile, 16, 0.07f);
    Opens(tile, car, page, 0.97f);
}

// The number is the one the next car would get, so the caller must count on from the last ordinary
// car.
void BayViews::Free(Ui grid, int32_t n) {
    const Theme& th = GarageApp::th;
    auto tile = U::Img(grid.Root, U::Hex("#0D0C0A"), 16, "Free");
    U::VL(tile, 6, 10, 10, 10, 10, Align::MiddleCenter);
    Ui::Border(tile, 16, 0.05f);
    U::TxtW(tile, GarageApp::BayName(n), 22, GarageApp::Amber.WithAlpha(0.35f), Align::MiddleCenter,
            U::Wt::Bold);
    auto holder = grid.In(tile).Row(22, 0, Align::MiddleCenter);
    U::LE(U::Sprite(holder, Icons::Get(Ic::Plus), th.sub2), 22, 22, 0);
    U::TxtW(tile, "Свободное место", 12, th.sub2, Align::MiddleCenter, U::Wt::Medium);
    U::Clickable(tile, [] { Phone::I->OpenApp(AppId::Auction); });
}
