// The drivers of the park and those who have rented a car: their cards, and the sheet of one of them.
#include <algorithm>

#include "Apps/Taxi/TaxiApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/Reviews.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/TaxiPark.h"
#include "UI/Kit/Follow.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = TaxiApp;
using CarPtr = std::shared_ptr<Car>;

// Below these ratings a card carries a warning; the limits themselves do not.
constexpr float PoorDriver = 3.5f, PoorRenter = 3;

// The rest of the file handles taxis and rented cars with the same cards, and this test tells
// which person, rating and figures to read.
bool Let(const Car& car) { return car.state == CarState::Rent; }

// The rent is asked first, so the taxi fields matter only for a car that is not let; a stop by the
// police then hides the tariff.
void StateChip(Ui& row, const Car& car) {
    if (Let(car))
        row.Chip("Аренда", App::Blue, {.ink = Black, .solid = true});
    else if (car.taxiStopped)
        row.Chip("ДПС", App::Red, {.ink = White, .solid = true});
    else
        row.Chip(Game::TaxiTariff(car).name, App::Y, {.ink = Black, .solid = true});
}

void Who(Ui& card, const Car& car) {
    const bool let = Let(car);
    const auto& name = let ? car.renter : car.driver;
    Ui row = card.In(card.Row(-1, 12));
    row.Avatar(let ? car.renterAva : car.driverAva, name, 46);
    Ui about = row.In(row.Group(2));
    // No width of its own and all that is left over: the names take the room between the portrait
    // and the chip and cannot push the chip out.
    U::LE(about.Root, {.w = 0, .flexW = 1, .minW = 0});
    about.W(name, 15, U::Wt::SemiBold);
    about.Stars(let ? car.renterRating : car.driverRating, 12);
    // Spaces that do not break, so a plate is not torn between two lines.
    const auto plate = Strings::Replace(Plates::Pretty(car.plateNum, car.plateReg), " ", Fmt::NB);
    about.W(Game::CarName(car) + (car.registered ? " · " + plate : ""), 12, U::Wt::Regular, card.T.sub);
    StateChip(row, car);
}

// Called for a car that is in a zone now. The chip is made once; afterwards only the label found
// inside it is rewritten, so the countdown runs without a rebuild.
void ZoneChip(Ui& card, const CarPtr& car) {
    const auto text = [car] {
        return Format("Зона {0} {1} · ещё {2}", {App::Quoted(car->taxiZone), App::Times(car->taxiZoneMult),
                                                 Game::TimeLeft(car->taxiZoneUntil)});
    };
    auto chip = card.In(card.Row(22, 6)).Chip(text(), App::Orange, {.textSize = 11});
    card.Live([text, label = chip->GetInside<Text>().front()] { label->SetText(text()); }, 1);
}

std::string Where(const Car& car) {
    if (Let(car)) return "Арендатор катается по городу";
    // The first of the rides stands for where the taxi is; a driver without any is said to wait
    // for an order.
    const auto rides = Game::TaxiRides(car);
    return rides.empty() ? "Ждёт первый заказ" : rides[0].route;
}

std::string Figures(const Car& car) {
    if (Let(car))
        return Format("{0}/мин · вернёт через {1} · состояние {2}",
                      {Fmt::Rub(car.rentPerMin), Game::TimeLeft(car.busyUntil), Fmt::Pct(car.cond)});
    return Format("{0}/мин · заработано {1} · {2} на линии",
                  {Fmt::Rub(Game::TaxiTariff(car).perMin), Fmt::Rub(car.taxiEarned),
                   Fmt::Timer(Game::Now() - car.taxiSince)});
}

void Warn(Ui& card, const Car& car) {
    // A driver's rating of zero or less gives no warning, but a renter's does. So a driver at 3.4
    // is warned of, at 3.5 or 0 he is not, and a renter at 2.9 or 0 is.
    if (Let(car) ? car.renterRating >= PoorRenter : car.driverRating <= 0 || car.driverRating >= PoorDriver)
        return;
    card.W(Let(car) ? "Ненадёжный арендатор — может разбить машину, скрыться или угнать."
                    : "Водитель с низким рейтингом: меньше доход, чаще ДТП и остановки ДПС.",
           12, U::Wt::Medium, App::Red);
}

// The drivers' tab

void Rides(Ui& card, const Car& car) {
    auto rides = Game::TaxiRides(car);
    // Tested first because resize would also lengthen a shorter list, adding blank rides to it.
    if (rides.size() > 3) rides.resize(3);
    for (auto& ride : rides) {
        Ui row = card.In(card.Row(22, 8));
        row.Icon(Icons::Get(Ic::Pin), 14, card.T.sub);
        auto route = row.FlexText(ride.route, 13);
        // A long route stays on one line and shrinks, down to size 9, to fit its row 22 high.
        route->SetWrap(false);
        route->SetBestFit(9, 13);
        row.Fixed(Fmt::Ago(Game::Now() - ride.time), 11, card.T.sub2, 72, Align::MiddleRight)->SetWrap(false);
        row.Fixed(Fmt::Rub(ride.fare), 13, App::Green, 84, Align::MiddleRight, FontStyle::Bold);
    }
}

void DriverCard(Ui& ui, const CarPtr& car) {
    Ui card = ui.In(ui.Card(16, 8));
    Ui row = card.In(card.Row(-1, 12));
    row.Avatar(car->driverAva, car->driver, 56, true);
    Ui about = row.In(row.Group(2));
    U::LE(about.Root, {.w = 0, .flexW = 1, .minW = 0});
    about.W(car->driver, 16, U::Wt::SemiBold);
    about.Stars(car->driverRating, 13);
    about.W(Game::CarName(*car), 12, U::Wt::Regular, ui.T.sub);

    Ui stats = card.In(card.Grid(3, 66, 8));
    // Each function serves twice, for the text at the start and for Stat to renew it. The number
    // of rides has none and stays as it was when the card was built.
    const auto earned = [car] { return Fmt::Short(car->taxiEarned); };
    const auto state = [car] { return Fmt::Pct(car->cond); };
    stats.Stat(Ic::Cash, "Заработал", earned(), App::Green, earned);
    // The car keeps a limited number of rides, so a full list only proves "at least so many": if
    // the limit were 20, the card would show "20+".
    const bool forgets = car->rides.size() >= Game::RidesKept;
    stats.Stat(Ic::Route, "Поездок", std::to_string(car->rides.size()) + (forgets ? "+" : ""), App::Y);
    stats.Stat(Ic::Gauge, "Машина", state(), Data::CondColor(car->cond), state);
    Rides(card, *car);

    // Car and start of the shift make the seed, so it stays the same through rebuilds and changes
    // when taxiSince does. Id 7 with a start of 1000.6 gives 1007.
    const auto seed = static_cast<int32_t>(car->id + static_cast<int64_t>(car->taxiSince));
    for (auto& review : Reviews::For(ReviewKind::Driver, seed, car->driverRating, 1))
        card.W("Отзыв пассажира: «" + review.text + "» — " + review.author, 12, U::Wt::Regular, ui.T.sub);
    card.Button("Снять с линии", [car] { App::AskToStop(*car); }, Btn::Glass, {.h = 42});
}

}  // namespace

void TaxiApp::Drivers(Ui& ui) {
    const auto cars = OnLine(), rented = Rented();
    const int total = static_cast<int>(cars.size());
    ui.Section("Водители парка · " + std::to_string(total));
    if (cars.empty())
        ui.Empty(Ic::Users, "Водителей нет",
                 "Выпустите машину на линию — выберете водителя из откликов и пообщаетесь в чате.");
    // driverList outlives the build, so its length may exceed the number of taxis now; the smaller
    // of the two is drawn.
    for (int i = 0; i < std::min(driverList->shown, total); i++) DriverCard(ui, cars[static_cast<size_t>(i)]);
    // With 23 taxis, 10 shown and a page of 10, 13 are left and the button offers 10. After a tap
    // 20 are shown and it offers the last 3; after another nothing is left and the button is gone.
    if (const int left = total - driverList->shown; left > 0)
        ui.Button(Format("Показать ещё {0} · осталось {1}",
                         {std::to_string(std::min(DriverPage, left)), std::to_string(left)}),
                  [refresh = ui.Refresh] {
                      driverList->shown += DriverPage;
                      refresh();
                  },
                  Btn::Glass, {.icon = Ic::Down, .h = 44});

    ui.Section("Арендаторы · " + std::to_string(rented.size()));
    if (rented.empty())
        ui.Sub(
            "Машины в аренду сдаются из «Гаража». Арендаторы с рейтингом ниже 3 могут разбить машину, "
            "скрыться или угнать её.");
    for (auto& car : rented) TripCard(ui, car);
}

// Serves the tab, for rented cars, and the sheet, for both kinds. The zone chip is only for a taxi
// whose zone still holds at the time of the build.
void TaxiApp::TripCard(Ui& ui, const CarPtr& car) {
    Ui card = ui.In(ui.Card(14, 8));
    Who(card, *car);
    if (!Let(*car) && Game::InZone(*car)) ZoneChip(card, car);
    Ui way = card.In(card.Row(30, 8));
    way.Icon(Icons::Get(Ic::Route), 16, Let(*car) ? Blue : Y);
    auto where = way.FlexText(Where(*car), 14);
    auto figures = card.W(Figures(*car), 13, U::Wt::Medium, ui.T.sub);
    auto bar = card.Bar(car->cond / 100, Data::CondColor(car->cond), 5);
    // The texts and the length of the bar are renewed in place from the shared car, so the card
    // keeps up without being rebuilt.
    card.Live(
        [=] {
            where->SetText(Where(*car));
            figures->SetText(Figures(*car));
            Ui::SetBar(bar, car->cond / 100);
        },
        1);
    Warn(card, *car);
}

void TaxiApp::AskToStop(const Car& car, Action then) {
    // Asked before the question, so the player is not made to confirm what would be refused
    // anyway.
    if (const auto why = Game::RecallCheck(car); !why.empty()) return Phone::I->Toast(why, true);
    // The answer comes later, when the car may be gone, so only its id is kept and the car is
    // looked up once more. RecallTaxi then has its own say, as things may have changed since the
    // check.
    const auto stop = [id = car.id, then = std::move(then)] {
        const auto car = Game::CarById(id);
        const auto why = car ? Game::RecallTaxi(*car) : "Машина не на линии";
        // Runs whatever the outcome, and before the message; the sheet of a driver passes its own
        // closing here.
        if (then) then();
        Phone::I->Res(why, "Машина вернулась в гараж");
    };
    Phone::I->Alert("Снять с линии?", car.driver + " вернёт " + Game::CarName(car) + " в гараж.",
                    {{"Отмена", {}, Btn::Secondary}, {"Снять", stop, Btn::Danger}});
}

void TaxiApp::DriverSheet(int32_t id) {
    const auto opened = Game::CarById(id);
    // The state at opening settles what the sheet is about. For a missing car it is Idle, which
    // the test in the builder turns down, so the sheet says that the car is gone.
    const auto state = opened ? opened->state : CarState::Idle;
    auto build = [id, state](Ui& ui) {
        const auto car = Game::CarById(id);
        // A sheet opened for a taxi does not turn into one for a rented car or the other way
        // round: any change of state ends it with a note.
        if (!car || car->state != state || (state != CarState::Taxi && state != CarState::Rent))
            return ui.Empty(Ic::Taxi, "Машина уже не на линии",
                            car ? "Она вернулась в гараж." : "Её у вас больше нет.");
        // The values on which the layout depends. Ownership is among them because the shared
        // pointer keeps a car alive after it has left the player's list.
        Follow(ui, [car] {
            // The number of the current period of zones, a whole number that changes only when a
            // period ends: with a period of 600, 1199 gives 1 and 1200 gives 2.
            const auto zones = static_cast<int64_t>(Game::Now() / Game::ZonePeriod);
            return std::tuple(Game::Has(Game::S->cars, *car), car->state, car->taxiStopped, zones);
        });
        TripCard(ui, car);
        if (Let(*car)) return;
        // A stopped car gets no zones to choose from, as on the sheet of a zone, where its row has
        // no button.
        if (!car->taxiStopped) {
            ui.Caption("Отправить в зону спроса");
            Ui chips = ui.In(ui.Flow());
            for (auto& zone : Game::Zones(Game::S->region)) {
                const auto name = zone.name + " " + Times(zone.mult);
                // The zone he is in is a solid chip that cannot be pressed; the others send him
                // there at a tap.
                if (Game::InZone(*car, zone))
                    chips.Chip("сейчас: " + name, ZoneColor(zone.mult),
                               {.ink = Black, .solid = true, .textSize = 13});
                else
                    U::Pressable(
                        chips.Chip(name, ZoneColor(zone.mult), {.textSize = 13}), [=] { Send(id, zone, ui); },
                        0.95f);
            }
        }
        ui.Button("Снять с линии", [car, close = ui.Close] { AskToStop(*car, close); }, Btn::Glass,
                  {.icon = Ic::Cross, .h = 44});
    };
    Phone::I->Sheet(state == CarState::Rent ? "Аренда" : "Водитель на линии", build, &th);
}
