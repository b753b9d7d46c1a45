// The filling station: petrol, coffee and the wash.
#include <algorithm>
#include <cmath>

#include "Apps/ZiziZo/ZiziZoApp.h"
#include "Engine/Clock.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Fuel.h"
#include "UI/Dashboard.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

std::string Litres(double litres) { return Fmt::Dec(litres) + " л"; }
// Both figures are rounded to whole litres, so 31.6 in a tank of 50 shows a large 32 over a small
// "из 50 л".
std::string Filling(double fuel, double tank) {
    return Fmt::Num(std::llround(fuel)) + "\n<size=11>из " + Fmt::Num(std::llround(tank)) + " л</size>";
}

// What moves while petrol flows. The page may be built anew meanwhile, so each part may be gone.
struct Pump {
    Ref<Image> ring;
    Ref<Text> level, litres, money;
    // True while the tween runs, so a second press on the same page cannot buy again.
    bool flowing = false;

    // Here share is how much of the purchase has flowed, from 0 to 1. With fuel 10, want 20, tank
    // 50 and cost 1000, a share of 0.5 shows 20 litres in the tank, the ring at 0.4, 10 litres
    // poured and 500 roubles.
    void Show(float share, float fuel, float want, float tank, int64_t cost) const {
        const float now = fuel + share * want;
        if (ring) Ui::SetRing(ring, now / tank);
        if (level) level->SetText(Filling(static_cast<double>(now), static_cast<double>(tank)));
        if (litres) litres->SetText(Litres(static_cast<double>(share * want)));
        if (money) money->SetText(Fmt::Rub(static_cast<int64_t>(share * static_cast<float>(cost))));
    }
};

// The purchase is made at once by Game::Refuel; the tween afterwards only plays it out on the
// card. An empty answer from Refuel means success, any other text is the refusal shown to the
// player.
void Fill(const std::shared_ptr<Pump>& pump, const std::shared_ptr<Car>& car, int32_t grade, float want,
          int64_t cost) {
    if (pump->flowing || !car) return;
    // Read before Refuel, because the animation has to start from the old level.
    const float fuel = Game::Fuel(*car), tank = Game::Tank(*car);
    if (auto why = Game::Refuel(*car, grade, want); !why.empty()) return Phone::I->Toast(why, true);
    pump->flowing = true;
    Sfx::Cash();
    // About 18 litres a second within limits: 36 litres take 2 seconds, 9 are stretched from 0.5
    // to 0.8, and 60 are cut from 3.3 to 2.6.
    const float length = std::clamp(want / 18, 0.8f, 2.6f);
    Phone::HoldUntil = Clock::Now() + static_cast<double>(length);  // the page stays as long as petrol flows
    // Both callbacks hold the pump by shared pointer, so it outlives a rebuilt page and Show
    // merely skips the parts that are gone.
    Phone::I->Tween(
        length, [=](float t) { pump->Show(Ease::OutCubic(t), fuel, want, tank, cost); },
        [=] {
            // Lowered before the refresh, which draws the card again from the car's new level.
            pump->flowing = false;
            Phone::I->Toast("Заправлено: " + Fmt::UpTo(static_cast<double>(want), 1) + " л " +
                            Data::At(Game::Grades(), grade).name);
            Phone::I->RefreshNow();
        });
}

// Draws the gauge and hands back the parts that Fill will move, so the card must be built before
// the button that captures the pump.
std::shared_ptr<Pump> TankCard(Ui& ui, Car& car) {
    auto pump = std::make_shared<Pump>();
    const float fuel = Game::Fuel(car), tank = Game::Tank(car), share = fuel / tank;
    auto card = Kit::Card(ui, ZiziZoApp::Y, 16, 10);
    auto row = card.In(card.Row(120, 16));
    auto gauge = U::New("Tank", row.Root);
    U::LE(gauge, {.h = 112, .w = 112, .flexW = 0, .minW = 112});
    // A tank of 50 is green with 20 litres, yellow with 10 and red with 5.
    const Color color = share > 0.3f ? ZiziZoApp::Green : share > 0.12f ? ZiziZoApp::Y : ZiziZoApp::Red;
    pump->ring = row.Ring(share, color, 110, gauge);
    pump->level = U::TxtW(gauge, Filling(static_cast<double>(fuel), static_cast<double>(tank)), 20, White,
                          Align::MiddleCenter, U::Wt::Bold);
    U::Stretch(pump->level);
    auto words = row.In(row.Group(4));
    U::LE(words.Root, {.w = 0, .flexW = 1, .minW = 0});
    words.W(Game::CarName(car), 15, U::Wt::SemiBold);
    words.W("В баке: " + Data::At(Game::Grades(), car.fuelGrade).name, 12, U::Wt::Regular, ui.T.sub);
    // This line and the sum below start from zero and count up while Show runs.
    pump->litres = words.W(Litres(0), 24, U::Wt::Bold, ZiziZoApp::Y);
    pump->money = words.W(Fmt::Rub(0), 15, U::Wt::SemiBold);
    return pump;
}

}  // namespace

// Works on the cars in the current city only. The choice is settled first, since the card, the
// price and the services below all depend on the chosen car.
void ZiziZoApp::Station(Ui& ui) {
    Kit::Hero(ui, "АЗС «Вендаро Ойл» · " + Game::RegionOf(Game::Location()).city, "Заправка",
              "Топливо, кофе и мойка для смены в ZuzovIZ", Ic::Bolt, Y,
              {"#FCE000", "#EF4444", "#2A1A00", "#0A0A0A"});
    const auto cars = Cars(true);
    if (cars.empty())
        return ui.Empty(Ic::Car, "Машины в этом городе нет",
                        "На АЗС заправляются машины, которые стоят в вашем текущем городе.");
    // The car picked earlier may be sold or stand in another city. Falling back to the first one
    // keeps the lookup by id below from coming up empty.
    if (std::ranges::none_of(cars, [](auto& car) { return car->id == choice->carId; }))
        choice->carId = cars.front()->id;

    auto strip = ui.In(ui.Carousel(46, 8));
    for (auto& car : cars) {
        const bool on = car->id == choice->carId;
        auto chip = U::Img(strip.Root, on ? Y : th.card, 16, "Chip");
        auto name =
            U::TxtW(chip, Game::M(*car).name, 13, on ? Black : th.text, Align::MiddleCenter, U::Wt::SemiBold);
        name->SetWrap(false);
        U::Stretch(name);
        const float width = name->PreferredWidth() + 28;
        U::LE(chip, {.h = 46, .w = width, .flexW = 0, .minW = width});
        Ui::Border(chip, 16, 0.08f);
        // Keeps the id and not the car, as the handler needs nothing else to change the choice.
        U::Clickable(chip, [ui, id = car->id] {
            choice->carId = id;
            ui.Refresh();
        });
    }

    auto car = Game::CarById(choice->carId);
    auto pump = TankCard(ui, *car);
    Fuels(ui);
    ui.Segments({"Полный бак", "20 литров", "10 литров"}, choice->fill, [ui](int mode) {
        choice->fill = mode;
        ui.Refresh();
    });
    const float room = Game::Tank(*car) - Game::Fuel(*car);
    // Never more than fits and never below zero. With 42 litres in a tank of 50, both the full
    // tank and the 20 litre mode give 8, while the 10 litre mode is cut to 8 as well.
    const float want =
        std::max(0.0f, choice->fill == 0 ? room : std::min(choice->fill == 1 ? 20.0f : 10.0f, room));
    // The cast drops the fraction: 8 litres at 57.9 make 463.2, which goes on as 463.
    const int64_t cost = Data::RoundTo(static_cast<int64_t>(want * Game::FuelPrice(choice->grade)), 1);
    // Less than half a litre of room counts as full and disables the button.
    const bool full = want < 0.5f;
    const auto& inTank = Data::At(Game::Grades(), car->fuelGrade);
    const auto& chosen = Data::At(Game::Grades(), choice->grade);
    // Shown when the new grade has another fare factor but would be the smaller part of the mix,
    // as with 15 litres added to 30.
    if (!full && chosen.fareK != inTank.fareK && want < Game::Fuel(*car))
        ui.Sub("Оплата поездок не изменится: в баке больше «" + inTank.name + "»", 12);
    ui.Button(full ? "Бак полный"
                   : "Заправить " + Fmt::UpTo(static_cast<double>(want), 1) + " л · " + Fmt::Rub(cost),
              [=] { Fill(pump, Game::CarById(choice->carId), choice->grade, want, cost); },
              {.icon = Ic::Bolt, .enabled = !full, .h = 52});
    Services(ui, car);
}

void ZiziZoApp::Fuels(Ui& ui) {
    Kit::Head(ui, "Топливо", Y);
    auto grid = ui.In(ui.Grid(2, 84, 8));
    // The table itself sets the number of tiles, and the index serves as the grade's number in the
    // choice, the price and the tank.
    for (int32_t i = 0; Data::Has(Game::Grades(), i); i++) {
        const auto& fuel = Data::At(Game::Grades(), i);
        const bool on = i == choice->grade;
        auto tile = U::Img(grid.Root, on ? Lerp(th.card, fuel.color, 0.18f) : th.card, 16, "Fuel");
        Ui::Border(tile, 16, on ? 0.5f : 0.06f);
        U::VL(tile, 1, 12, 12, 10, 10, Align::MiddleLeft);
        auto words = grid.In(tile);
        words.W(fuel.name, 16, U::Wt::Bold, fuel.color);
        words.W(Fmt::Dec(static_cast<double>(Game::FuelPrice(i))) + " ₽/л", 14, U::Wt::SemiBold);
        words.W(fuel.note, 11, U::Wt::Regular, th.sub);
        U::Clickable(tile, [ui, i] {
            choice->grade = i;
            ui.Refresh();
        });
    }
}

void ZiziZoApp::Services(Ui& ui, const std::shared_ptr<Car>& car) {
    Kit::Head(ui, "Кафе и сервис", Y);
    auto list = ui.List();
    // Makes the press handler for one snack. It copies the pointer to the success text, so pass
    // only strings that live as long as the program, such as the literals below.
    auto buy = [](int32_t snack, const char* success) {
        return [=] { Phone::I->Res(Game::Cafe(snack), success, true); };
    };
    list.Item(Ic::Heart, U::Hex("#A16207"), "Капучино", "+30% бодрости · 190 ₽", "купить",
              buy(Game::Cappuccino, "Бодрость +30%"));
    list.Item(Ic::Fire, U::Hex("#EA580C"), "Хот-дог", "+20% бодрости · 260 ₽", "купить",
              buy(Game::HotDog, "Бодрость +20%"));
    list.Item(Ic::Bolt, U::Hex("#22C55E"), "Энергетик", "+45% бодрости, но рейтинг −0,01 · 230 ₽", "купить",
              buy(Game::EnergyDrink, "Бодрость +45%"));
    const std::string wash = "Мойка " + Game::M(*car).name;
    // While the car is clean the row has no button text and an empty handler, so a second wash
    // cannot be bought from here.
    if (Game::Clean(*car))
        list.Item(Ic::Spark, U::Hex("#38BDF8"), wash,
                  "Чистая ещё " + Game::TimeLeft(car->washUntil) + " · чаевые чаще в 1,5 раза", "", {});
    else
        list.Item(Ic::Spark, U::Hex("#38BDF8"), wash,
                  "Чистая машина — чаевые в 1,5 раза чаще · " + Fmt::Rub(Game::WashPrice()), "помыть",
                  [id = car->id] {
                      // Looked up again at the press, since the car may be gone by then.
                      if (auto dirty = Game::CarById(id))
                          Phone::I->Res(Game::Wash(*dirty), "Машина сияет", true);
                  });
}
