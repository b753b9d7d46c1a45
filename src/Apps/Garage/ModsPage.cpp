// Extras that are fitted to a car: each adds a little more to its value than it costs.
#include "Apps/Garage/GarageApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/Garage.h"
#include "Game/Fmt.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Trade/Buyers.h"
#include "Game/Trade/Buyout.h"
#include "Game/Trade/Selling.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

namespace {

// The order matters: a stolen car gets only the advice to legalize it first, even if the price
// limit for resold cars applies to it too.
std::string Worthwhile(const Car& car) {
    if (car.stolen) return "Сначала легализуйте её в «Темках»: угнанную не купят.";
    if (Game::Buyers::Resold(car))
        return "Машину от дилера или марки игрока рынок и с апгрейдами берёт не дороже " +
               Fmt::Rub(Game::Buyers::Limit(car)) + " — дороже её купит только игрок.";
    return "Каждый апгрейд ставится один раз и прибавляет к цене чуть больше, чем стоит. Покупатели на рынке "
           "платят за них, госвыкуп — " +
           Game::BuyoutPct() + ". При продаже игроку апгрейды уходят вместе с машиной.";
}

void Summary(Ui& ui, const Car& car) {
    Ui card = ui.In(ui.Card());
    card.W(Game::CarName(car), 16, U::Wt::SemiBold);
    card.KV("Стоимость машины", Fmt::Rub(Game::Value(car)));
    card.KV("Апгрейды добавили", Fmt::RubSigned(car.modsValue), GarageApp::Green);
    card.Sub(Worthwhile(car), 11);
}

void Install(Car& car, int32_t index) {
    // InstallMod has the last word: an empty answer means fitted, otherwise Res gets the reason
    // and no sound is played.
    auto why = Game::InstallMod(car, index);
    if (why.empty()) Sfx::Win();
    Phone::I->Res(why, Game::Mods()[static_cast<size_t>(index)].name + ": установлено");
}

// Nothing for a car that is worth more already than anybody pays for it
int64_t Gain(const Car& car, int32_t index) {
    // The extra is tried on a copy, so the real car stays untouched. The gain is the difference in
    // what the car brings, not the bare ModGain: if that is 50 000 but a limit lets the price rise
    // by 20 000, the result is 20 000.
    Car after = car;
    after.modsValue += Game::ModGain(car, index);
    return Game::Brings(after) - Game::Brings(car);
}

// `index` is the place in Game::Mods() and the key for all calls about this extra, so it must lie
// within that table.
void Extra(Ui& ui, const std::shared_ptr<Car>& car, int32_t index) {
    const CarMod& mod = Game::Mods()[static_cast<size_t>(index)];
    const bool has = Game::HasMod(*car, index);
    Ui card = ui.In(ui.Card(14, 8));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(mod.icon, has ? GarageApp::Green : GarageApp::Amber, 40);
    row.TwoLine(mod.name, mod.desc, 14);
    // An extra is fitted once, so a fitted one shows neither price nor button.
    if (has) {
        card.W("Установлено", 13, U::Wt::SemiBold, GarageApp::Green);
        return;
    }
    const int64_t cost = Game::ModCost(*car, index), gain = Gain(*car, index);
    // Red when the extra costs more than it brings: 30 000 for a gain of 20 000. An equal sum is
    // still green.
    card.KV("Цена · рост стоимости", Fmt::Rub(cost) + " · +" + Fmt::Rub(gain),
            gain < cost ? GarageApp::Red : GarageApp::Green, 13);
    // The button is off while ModCheck names an obstacle; the reason itself isn't shown on the
    // card.
    card.Button(
        "Установить · " + Fmt::Short(cost), [car, index] { Install(*car, index); },
        {.icon = Ic::Wrench, .enabled = Game::ModCheck(*car, index).empty(), .h = 40, .textSize = 14});
}

}  // namespace

void GarageApp::ModsPage(Ui& ui, int32_t id) {
    auto car = Game::CarById(id);
    // The car is looked up by its id on each build, as it may be gone since the page was opened.
    if (!car) return ui.Empty(Ic::Car, "Машины больше нет", "Она продана, угнана или списана.");
    Summary(ui, *car);
    // A busy car keeps its full list; this line only tells what it is doing.
    if (car->state != CarState::Idle) ui.Sub("Машина занята: " + Game::StateName(*car), 12);
    for (int32_t i = 0; i < static_cast<int32_t>(Game::Mods().size()); ++i) Extra(ui, car, i);
}
