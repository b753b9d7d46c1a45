// How to get to the chosen city, and the journey itself.
#include <algorithm>
#include <span>

#include "Apps/Maps/MapsApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Lasts.h"
#include "Game/Player/Life.h"
#include "Game/SearchFor.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Travel.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

constexpr int CarsShown = 6;  // at first: the button to leave stands below them
constexpr Color Refused = Signal::Red, TaxiYellow = U::Hex("#FCE000");

const std::string& Tariff(int32_t tariff) { return Data::At(Game::TaxiTariffs(), tariff); }

// How long it would take on real roads; the game's journeys are shorter.
std::string RealDrive(int32_t km) {
    // The constants are 64-bit, so the product cannot overflow for a 32-bit distance. 780 km give
    // 780 · 3600 / 78 = 36 000 seconds, or 10 hours.
    constexpr int64_t speed = 78, hour = 3600;
    return Fmt::Lasts(km * hour / speed, Fmt::Span::Played);
}

// A tile of several, one of which is chosen.
ObjectRef Tile(const Ui& ui, Color ground, float border, float radius, Action tap) {
    // An empty tap leaves the tile without a click handler. OwnCars() relies on this for cars that
    // may not go. The caller gives the tile its layout and its contents.
    auto tile = U::Img(ui.Root, ground, radius, "Tile");
    Ui::Border(tile, radius, border);
    if (tap) U::Clickable(tile, std::move(tap));
    return &tile->object();
}

// StartTravel() answers with the reason for a refusal, and an empty text means that the journey
// has begun. The sound is for that case alone, while Res() is given both texts.
void Leave(int32_t to, int32_t mode, const std::shared_ptr<Car>& car, int32_t tariff,
           const std::string& success) {
    const auto refusal = Game::StartTravel(to, mode, car, tariff);
    if (refusal.empty()) Sfx::Win();
    Phone::I->Res(refusal, success);
}

}  // namespace

// On the road

void MapsApp::TravelCard(Ui& ui) {
    const auto& state = *Game::S;
    auto card = ui.In(ui.Card());
    auto head = card.In(card.Row(-1, 12));
    // Whatever is not ByCar counts as a taxi here.
    const bool taxi = state.travelMode != Game::ByCar;
    head.IconBadge(taxi ? Ic::Taxi : Ic::Car, Route, 44, {.solid = true});
    std::string how = "На своей машине";
    if (taxi) how = "Такси «" + Tariff(choice->tariff) + "»";
    // For a taxi the search for a car is skipped. If the car of the journey cannot be found by its
    // id, the general words set above remain, so the card does not depend on the car still being
    // there.
    if (auto car = taxi ? nullptr : Game::CarById(state.travelCar)) how = "За рулём: " + Game::CarName(*car);
    head.TwoLine(Game::RegionOf(state.travelFrom).city + " → " + Game::RegionOf(state.travelTo).city, how);
    Widgets::BusyProgress(card, state.travelStart, state.travelUntil, "В пути");
    card.Sub("Пока вы в дороге, подработка и «Темки» недоступны. Бизнес работает как обычно.", 12);
}

// Before it

void MapsApp::RouteCard(Ui& ui, int32_t here) {
    // The destination is used as an index without a check, so this card may be built only when
    // choice->dest is not negative. Build() sees to that.
    const int32_t km = Game::TravelKm(choice->dest);
    auto card = ui.In(ui.Card());
    auto head = card.In(card.Row());
    auto words = head.In(head.Group(2));
    // The words take all the free width of the row, which pushes the badge with the game's time to
    // the right edge.
    U::LE(words.Root, -1, -1, 1);
    words.W(RealDrive(km), 26, U::Wt::Bold);
    words.W(Fmt::Km(km) + " · " + Game::RegionOf(here).city + " → " + Game::RegionOf(choice->dest).city, 13,
            U::Wt::Medium, th.sub);
    auto eta = U::Img(head.Root, Route.WithAlpha(0.18f), 12, "Eta");
    U::LE(eta, {.h = 30, .w = 92, .flexW = 0, .minW = 92});
    auto time = U::TxtW(eta, "в игре " + Fmt::Timer(Game::TravelSeconds(km, choice->mode)), 11, Route,
                        Align::MiddleCenter, U::Wt::SemiBold);
    time->SetWrap(false);
    U::Stretch(time);

    auto modes = card.In(card.Row(76, 8, Align::MiddleLeft, true));
    // A tap changes the shared choice and then redraws the page, because the mode also decides the
    // time in the badge and which list stands below. The page handle is copied into the tap, which
    // runs long after this call.
    auto way = [&](int32_t which, Ic icon, std::string_view name, const std::string& note) {
        const bool on = choice->mode == which;
        auto tile = Tile(modes, on ? th.accent.WithAlpha(0.16f) : U::Hex("#24272D"), on ? 0.55f : 0.06f, 16,
                         [ui, which] {
                             choice->mode = which;
                             ui.Refresh();
                         });
        U::LE(tile, 76, -1, 1);
        U::VL(tile, 2, 8, 8, 10, 8, Align::MiddleCenter);
        auto inside = modes.In(tile);
        inside.Icon(Icons::Get(icon), 24, on ? th.accent : th.sub);
        inside.W(name, 13, U::Wt::SemiBold, th.text, Align::MiddleCenter);
        inside.W(note, 11, U::Wt::Regular, th.sub, Align::MiddleCenter);
    };
    way(Game::ByCar, Ic::Car, "Своя машина", "бензин и износ");
    // The lowest price is taken from tariff 0, so the word "от" holds as long as that tariff is
    // the cheapest.
    way(Game::ByTaxi, Ic::Taxi, "Такси", "от " + Fmt::Short(Game::TaxiFare(km, 0)));
    if (Game::S->job >= 0) card.Sub("Вы на подработке: если уедете сейчас, эту смену не оплатят.", 12);
    choice->mode == Game::ByTaxi ? TaxiTariffs(card, km) : OwnCars(card, km);
}

void MapsApp::TaxiTariffs(Ui& card, int32_t km) {
    auto tariffs = card.In(card.Grid(3, 92, 8));
    // The index is more than a place in the grid: the same number goes to Tariff(), TaxiFare()
    // and, through the choice, to StartTravel(). Changing the order of the tiles therefore means
    // changing it in the tables too.
    for (int32_t t = 0; t < 3; t++) {
        const bool on = choice->tariff == t;
        auto tile = Tile(tariffs, U::Hex(on ? "#3A3205" : "#22252C"), on ? 0.4f : 0.06f, 16, [card, t] {
            choice->tariff = t;
            card.Refresh();
        });
        U::VL(tile, 2, 10, 10, 10, 10, Align::MiddleLeft);
        auto inside = tariffs.In(tile);
        inside.Icon(Icons::Get(t == 2 ? Ic::Star : Ic::Taxi), 22, on ? TaxiYellow : th.sub);
        inside.W(Tariff(t), 13, U::Wt::SemiBold, th.text);
        inside.W(Fmt::Short(Game::TaxiFare(km, t)), 14, U::Wt::Bold, on ? TaxiYellow : th.sub);
    }
    card.Sub(
        "Водитель заберёт от дома, время в пути на всех тарифах одно. Ваши машины останутся в этом городе.",
        12);
    // The price is worked out when the card is drawn, but the tap reads the choice anew. They
    // agree because a tariff tile refreshes the card as soon as it has changed the choice.
    card.Button("Заказать такси · " + Fmt::Rub(Game::TaxiFare(km, choice->tariff)),
                [] { Leave(choice->dest, Game::ByTaxi, nullptr, choice->tariff, "Такси уже едет"); },
                {.icon = Ic::Taxi});
}

void MapsApp::OwnCars(Ui& card, int32_t km) {
    // This is a list of its own, so the sorting and moving below leave the order of the player's
    // cars as it is.
    List<Car> cars;
    for (auto& car : Game::S->cars)
        if (Game::M(*car).kind == CarModel::Ordinary) cars.push_back(car);
    // Leaving here also guarantees that cars.begin() can be read further down.
    if (cars.empty()) {
        card.W("У вас нет легковой машины. Купите на аукционе или поезжайте на такси.", 13, U::Wt::Medium,
               th.sub);
        return;
    }
    const auto ready = [](auto& car) { return Game::TravelCarCheck(*car).empty(); };
    // Cars that can go move to the front, and both groups keep their order. After this the first
    // car is ready if any car is, which the fallback below depends on.
    std::ranges::stable_partition(cars, ready);
    auto place = std::ranges::find(cars, choice->carId, &Car::id);
    // A remembered car that was sold, or that may no longer go, gives way to the first one. The
    // remembered id itself is not changed.
    if (place == cars.end() || !ready(*place)) place = cars.begin();
    // This is null just when no car at all is ready. It is a pointer to the car and not a place in
    // the list, so it stays right after the rotation below.
    const auto chosen = ready(*place) ? *place : nullptr;

    const int total = static_cast<int>(cars.size());
    const int shown = std::min(total, Widgets::PageSize("maps.cars", CarsShown));
    // The chosen car must be among those drawn. With 6 shown and the choice at index 8, that car
    // moves to index 0 and those at 0 to 7 each go down by one.
    if (place - cars.begin() >= shown) std::rotate(cars.begin(), place, place + 1);
    for (auto& car : std::span(cars).first(static_cast<size_t>(shown))) {
        const auto refusal = Game::TravelCarCheck(*car);
        const bool on = car == chosen;
        // For a refused car this stays empty, so its tile shows the reason but cannot be tapped.
        Action pick;
        if (refusal.empty())
            pick = [card, id = car->id] {
                choice->carId = id;
                card.Refresh();
            };
        auto tile = Tile(card, on ? Route.WithAlpha(0.18f) : U::Hex("#22252C"), on ? 0.5f : 0.06f, 14, pick);
        U::HL(tile, 10, 12, 12, 10, 10);
        auto row = card.In(tile);
        row.IconBadge(Ic::Car, refusal.empty() ? Route : U::Hex("#4B5563"), 36, {.solid = on});
        // Wear is 0.0022 percent for a kilometre, so 1 000 km come to 2.2 percent.
        const auto cost =
            "Бензин " + Fmt::Rub(Game::FuelCost(*car, km)) + " · износ −" + Fmt::UpTo(km * 0.0022, 1) + "%";
        row.TwoLine(Game::CarName(*car), refusal.empty() ? cost : refusal, 14, {},
                    refusal.empty() ? th.sub : Refused);
    }
    // The key must be the one given to PageSize() above, or the button would enlarge some other
    // list.
    Widgets::MoreButton(card, "maps.cars", shown, total, CarsShown);
    // Past this point chosen is set, which the button below needs for its price and id.
    if (!chosen) {
        card.W(
            "Нет машины, которая может поехать: нужна исправная, на учёте, с ОСАГО и без штрафов, в этом "
            "городе.",
            12, U::Wt::Medium, Refused);
        return;
    }
    // The tap keeps the id and looks the car up again, so it works with the player's cars as they
    // are at that moment.
    card.Button("Поехали · " + Fmt::Rub(Game::FuelCost(*chosen, km)),
                [id = chosen->id] {
                    Leave(choice->dest, Game::ByCar, Game::CarById(id), 0, "Маршрут построен. В путь!");
                },
                {.icon = Ic::Route});
}

// The search

void MapsApp::SearchSheet(const Ui& page) {
    // The text and the field are shared between callbacks that run after this function has
    // returned, so they cannot be plain locals.
    auto query = std::make_shared<std::string>();
    auto field = std::make_shared<Ref<PhoneInput>>();
    Phone::I->Sheet(
        "Куда едем?",
        [=](Ui& ui) {
            // Typing redraws just the results under the field. Rebuilding the whole sheet would
            // replace the field in the middle of a word.
            auto fill = [=](const Ui& results) {
                U::Clear(results.Root);
                std::vector<int32_t> regions;
                const SearchFor wanted(*query);
                for (int32_t r = 0; Data::Has(Data::Regions(), r); r++) {
                    auto& region = Game::RegionOf(r);
                    // Hidden regions and the city he is already in are no destinations.
                    if (!Data::RegionShown(r) || r == Game::Location()) continue;
                    if (wanted.In(region.city) || wanted.In(region.name)) regions.push_back(r);
                }
                // The nearest city comes first, and equal distances keep the order of the table.
                // The player's place is read once, so all comparisons use the same starting point.
                std::stable_sort(regions.begin(), regions.end(),
                                 [here = Game::Location()](int32_t a, int32_t b) {
                                     return Data::Km(here, a) < Data::Km(here, b);
                                 });
                if (regions.empty()) {
                    results.In(results.Root).Sub("Ничего не найдено");
                    return;
                }
                auto list = results.In(results.Root).List();
                for (int32_t r : regions) {
                    const bool home = r == Game::S->region;
                    const bool owns = std::any_of(Game::S->props.begin(), Game::S->props.end(),
                                                  [&](auto& prop) { return prop->region == r; });
                    // Home is tested first, so a home city where he also owns property shows the
                    // house and not the building.
                    list.Item(home   ? Ic::Home
                              : owns ? Ic::Building
                                     : Ic::Pin,
                              home   ? Amber
                              : owns ? Green
                                     : Red,
                              Game::RegionOf(r).city, Game::RegionOf(r).name, Fmt::Km(Game::TravelKm(r)),
                              [=] {
                                  // The choice is stored before the refresh, since the page reads
                                  // it while it is being rebuilt.
                                  choice->dest = r;
                                  results.Close();
                                  page.Refresh();
                              });
                }
            };
            // The holder is made before the field, whose callback needs it, but is filled after
            // it, so that the results stand below. Until then it is empty, and the callback checks
            // for that.
            auto results = std::make_shared<ObjectRef>();
            *field = ui.Input("Город или регион", *query,
                              [=](const std::string& text) {
                                  *query = text;
                                  if (*results) fill(ui.In(*results));
                              },
                              {.limit = 30, .icon = Ic::Search});
            *results = ui.Group();
            // The first list is drawn by hand, because nothing has been typed yet to call for it.
            fill(ui.In(*results));
        },
        &th);
    // He came to type. The sheet has to stand first: the keyboard measures where the field lies.
    constexpr float up = 0.45f;
    // The step does nothing: the tween serves as a delay of 0.45. The field is checked at the end
    // because the sheet may have been closed by then.
    Phone::I->Tween(
        up, [](float) {},
        [field] {
            if (*field) (*field)->Focus();
        });
}
