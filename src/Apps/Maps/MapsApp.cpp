/*
 * Builds the map page: the map with its floating controls, and below it either the journey under
 * way or the chosen route with a card about the present city. Taps on the map, the search field
 * and the buttons do not change the drawing themselves. They write the destination into the shared
 * choice and refresh the page, and Build() then draws everything from that choice and the game's
 * state. A destination of −1 means that none is chosen. Since a journey may begin after the page
 * was drawn, handlers that change the destination from the map or the home button ask again
 * whether he is travelling.
 */
#include "Apps/Maps/MapsApp.h"

#include <limits>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Map/Country.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Travel.h"
#include "UI/Lux.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

constexpr float MapHeight = 440;
constexpr Color Panel = U::Hex("#1F2226");

Theme MakeTheme() {
    auto theme = Theme::Make("#FFCC00", "#2A2D34", "#16181C", "#0E1013", "#1C1F24");
    // Black keeps words readable on the bright yellow accent.
    theme.onAccent = Black;
    theme.accent2 = U::Hex("#FFD84D");
    return theme.Luxe(&LuxMetal::Chrome, "#151920", "#06080A");
}

// The bare line between two cities serves a planned route as it is; for a journey under way Map()
// adds the vehicle, the label and the progress. The path is worked out on request, so both region
// numbers are copied.
MapRoute Journey(int32_t from, int32_t to) {
    return {.color = MapsApp::Route, .icon = Ic::Pin, .path = [=](int64_t) {
                return MapView::Arc(MapView::RegionPos(from), MapView::RegionPos(to), 18);
            }};
}

// The list holds region numbers, and hidden ones are left out, so a place in this list is not
// itself a region number.
std::vector<int32_t> AllRegions() {
    std::vector<int32_t> regions;
    for (int32_t i = 0; Data::Has(Data::Regions(), i); i++)
        if (Data::RegionShown(i)) regions.push_back(i);
    return regions;
}

// The distance from the upper edge of the map is given as top. The callers go in steps of 50,
// which leaves a gap of 6 between buttons that are 44 high.
void FloatButton(ObjectArg map, Ic icon, float top, Action action) {
    auto button = U::Img(map, Panel, 22, "Float");
    U::Place(button, 1, 1, -12, -top, 44, 44);
    Ui::Border(button, 22, 0.12f);
    U::Stretch(U::Sprite(button, Icons::Get(icon), White), 12, 12, 12, 12);
    U::Clickable(button, std::move(action));
}

}  // namespace

Game::OfPlayer<MapsApp::Choice> MapsApp::choice;
const Theme MapsApp::th = MakeTheme();
const Color MapsApp::Red = U::Hex("#FC3F1D"), MapsApp::Route = U::Hex("#4C8DFF"),
            MapsApp::Green = Signal::Green, MapsApp::Amber = Signal::Amber;

void MapsApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#0E1116", "#030405", {1, 0.85f, 0.2f, 0.07f}, {0.5f, 0.7f, 1, 0.05f}, Lux::Pattern::Grid,
              {0.8f, 0.9f, 1, 0.02f});
}

void MapsApp::Build(Ui& ui) {
    const int32_t here = Game::Location();
    // A destination he has reached is no longer one. This has to come before Map(), which reads
    // the choice for its mark and its route.
    if (choice->dest == here) choice->dest = -1;
    Map(ui, here);
    // On the road the page ends with the journey's card: there is no route to plan, and the card
    // of the present city is left out.
    if (Game::Traveling()) return TravelCard(ui);
    if (choice->dest >= 0)
        RouteCard(ui, here);
    else
        ui.Sub(
            "Нажмите на город на карте или найдите его в поиске. Пока вы в городе, туда можно "
            "перегонять машины и продавать их по местным ценам.");
    Here(ui, here);
}

// The map and what floats over it

void MapsApp::Map(Ui& ui, int32_t here) {
    const auto& state = *Game::S;
    const bool travels = Game::Traveling();
    RussiaMap::Setup setup{.height = MapHeight, .cities = AllRegions(), .here = here, .pick = choice->dest};
    // During a journey the marks show where he left from and where he is going, whatever the
    // choice on this page says.
    if (travels) {
        setup.here = state.travelFrom;
        setup.pick = state.travelTo;
        auto journey = Journey(state.travelFrom, state.travelTo);
        journey.icon = state.travelMode == Game::ByCar ? Ic::Car : Ic::Taxi;
        journey.label = Game::RegionOf(state.travelTo).city;
        // The times are copied, so the marker moves without the page being rebuilt. 30 seconds
        // into a journey of 120 give 0.25, and the lower bound of 1 prevents division by zero.
        journey.progress = [from = state.travelStart, until = state.travelUntil] {
            return static_cast<float>((Game::Now() - from) / std::max(1.0, until - from));
        };
        setup.routes.push_back(std::move(journey));
    } else if (choice->dest >= 0) {
        setup.routes.push_back(Journey(here, choice->dest));
    }
    // A tap on the city he is in clears the choice, so it cannot become a destination.
    setup.onCity = [ui](int32_t region) {
        if (Game::Traveling()) return;
        choice->dest = region == Game::Location() ? -1 : region;
        ui.Refresh();
    };

    // The setup is moved from here and must not be read afterwards. The controls below are placed
    // on the map, so it has to exist first.
    auto map = RussiaMap::Create(ui, std::move(setup));
    SearchField(ui, map);
    // At home this just brings the city into view; elsewhere it makes home the destination. During
    // a journey it does nothing.
    FloatButton(map, Ic::Home, 70, [ui, map] {
        const int32_t home = Game::S->region;
        if (Game::Traveling()) return;
        if (Game::Location() == home) return map->Focus(home);
        choice->dest = home;
        ui.Refresh();
    });
    FloatButton(map, Ic::Pin, 120,
                [map] { map->Focus(Game::Traveling() ? Game::S->travelFrom : Game::Location()); });
    FloatButton(map, Ic::Globe, 170, [map] { map->ShowAll(); });
    Legend(map, here);
}

void MapsApp::SearchField(const Ui& ui, ObjectArg map) {
    // A choice does not count as chosen during a journey, so the field then names the journey's
    // goal and has no cross to clear it.
    const bool travels = Game::Traveling(), chosen = choice->dest >= 0 && !travels;
    auto field = U::Img(map, Panel, 23, "Search");
    U::TopStrip(field, 12, 46, 12, 12);
    Ui::Border(field, 23, 0.1f);
    auto badge = U::Img(field, Red, 15, "Badge");
    U::Place(badge, 0, 0.5f, 8, 0, 30, 30);
    U::Stretch(U::Sprite(badge, Icons::Get(Ic::Search), White), 7, 7, 7, 7);

    std::string text = "Поиск мест и городов";
    if (travels) text = "В пути: " + Game::RegionOf(Game::S->travelTo).city;
    if (chosen) text = Game::RegionOf(choice->dest).city;
    auto words = U::TxtW(field, text, 15, travels || chosen ? th.text : th.sub, Align::MiddleLeft,
                         chosen ? U::Wt::SemiBold : U::Wt::Regular);
    words->SetWrap(false);
    // The margins keep the words clear of the badge, which ends at 8 + 30 = 38 from the left, and
    // of the cross, which takes 10 + 26 = 36 on the right.
    U::Stretch(words, 48, 0, 44, 0);
    // The field takes no typing itself; it opens the sheet that does.
    U::Clickable(field, [ui] {
        if (!Game::Traveling()) SearchSheet(ui);
    });
    if (!chosen) return;
    auto clear = U::Img(field, White.WithAlpha(0.08f), 13, "Clear");
    U::Place(clear, 1, 0.5f, -10, 0, 26, 26);
    U::Stretch(U::Sprite(clear, Icons::Get(Ic::Cross), th.sub), 7, 7, 7, 7);
    U::Clickable(clear, [ui] {
        choice->dest = -1;
        ui.Refresh();
    });
}

void MapsApp::Legend(ObjectArg map, int32_t here) {
    auto pill = U::Img(map, Black.WithAlpha(0.8f), 11, "Legend");
    auto you =
        U::TxtW(pill, "вы · " + Game::RegionOf(here).city, 11, White, Align::MiddleLeft, U::Wt::SemiBold);
    auto roads = U::TxtW(pill, "трассы", 11, White.WithAlpha(0.7f), Align::MiddleLeft, U::Wt::Medium);
    you->SetWrap(false);
    roads->SetWrap(false);
    // The widths are measured after wrapping is turned off, because all that follows is placed by
    // them and the pill itself gets its size last.
    const float first = you->PreferredWidth(), second = roads->PreferredWidth();
    U::Place(U::Img(pill, Red, 4, "You"), 0, 0.5f, 9, 0, 8, 8);
    U::Place(you, 0, 0.5f, 23, 0, first + 2, 22);
    // With first = 80 and second = 40 the road mark stands at 109, its word at 129, and the pill
    // is 179 wide. Both texts get 2 more than they measured, as slack.
    U::Place(U::Img(pill, U::Hex("#C9943A"), 1, "Road"), 0, 0.5f, 29 + first, 0, 14, 3);
    U::Place(roads, 0, 0.5f, 49 + first, 0, second + 2, 22);
    U::Place(pill, 0, 0, 12, 12, 59 + first + second, 22);
}

// The city he is in

void MapsApp::Here(Ui& ui, int32_t here) {
    auto& state = *Game::S;
    const auto& region = Game::RegionOf(here);
    const bool home = here == state.region;
    ui.Section("Вы здесь");
    auto card = ui.In(ui.Card(14, 8));
    auto head = card.In(card.Row(-1, 12));
    head.IconBadge(home ? Ic::Home : Ic::Pin, home ? Amber : Red, 42);
    // The factor has two digits and a decimal comma, so 1.25 is shown as ×1,25.
    head.TwoLine(region.city, region.name + " · цены на авто ×" +
                                  Strings::Replace(Strings::Fixed(Game::RegCoef(here), 2), ".", ","));

    auto chips = card.In(card.Flow());
    if (home) chips.Chip("Дом", Amber);
    // Cars in transit are left out even when their region is this city.
    const auto cars = std::count_if(state.cars.begin(), state.cars.end(), [&](auto& car) {
        return Game::CarRegion(*car) == here && car->state != CarState::Transit;
    });
    chips.Chip("Машин тут: " + std::to_string(cars), Route);
    if (std::any_of(state.props.begin(), state.props.end(), [&](auto& prop) { return prop->region == here; }))
        chips.Chip("Недвижимость", Green);

    // The offer depends on the game's own rule. Where it does not allow the move and this is not
    // home yet, a hint to the settings takes its place.
    if (Game::CanMoveHome(here))
        card.Button("Сделать этот город домом",
                    [here] {
                        // Nothing moves until the second button is tapped. The answer of
                        // MoveHome() then goes to Res() together with the words for success.
                        Phone::I->Alert("Переехать жить?",
                                        "Домашним регионом станет " + Game::RegionOf(here).city +
                                            ": подработка и ГИБДД — здесь. Машины останутся, где стоят. "
                                            "Переехать с ними: «Настройки» → «Мой город».",
                                        {{"Отмена", {}, Btn::Secondary},
                                         {"Переехать", [here] {
                                              Phone::I->Res(Game::MoveHome(here), "Добро пожаловать домой");
                                          }}});
                    },
                    Btn::Glass, {.icon = Ic::Home, .h = 42});
    else if (!home)
        card.Sub("Переехать сюда жить: «Настройки» → «Мой город».", 12);

    // The sum of kilometres is cut to the largest 32-bit number, 2 147 483 647, before it is
    // narrowed, so a huge total cannot turn negative.
    auto stats = ui.In(ui.Grid(2, 66, 8));
    stats.Stat(
        Ic::Route, "Проехано",
        Fmt::Km(static_cast<int32_t>(std::min<int64_t>(state.statKm, std::numeric_limits<int32_t>::max()))),
        Route);
    stats.Stat(Ic::Pin, "Поездок", std::to_string(state.statTrips), Red);
}
