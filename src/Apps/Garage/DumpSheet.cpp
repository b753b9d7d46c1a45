// The state buys the car at once, for a share of its value.
#include "Apps/Garage/GarageApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Buyout.h"
#include "UI/Phone.h"

namespace {

// The first two notes exclude each other; the other two are decided on their own, so a car can get
// more than one.
void Notes(Ui& ui, const Car& car) {
    const bool capped = Game::CostCapped(car), heavy = Game::M(car).kind != CarModel::Ordinary;
    if (capped && !heavy)
        ui.Sub("Купленную в автосалоне государство выкупает не дороже 90% её цены там и всех вложений.", 12);
    if (capped && heavy)
        ui.Sub(
            "Коммерческий транспорт государство выкупает не дороже 90% того, что за него заплачено (с "
            "ремонтом и перегоном).",
            12);
    // Only when fairCost is set and lies below the sum paid: 700 000 against 900 000 shows the
    // note, 0 or an equal sum does not.
    if (capped && car.fairCost > 0 && car.fairCost < car.paid)
        ui.Sub("Эта куплена у игрока: считается то, во что она обошлась ему, и не больше её рыночной цены.",
               12);
    if (Game::FromDealer(car))
        ui.Sub(
            "Машина куплена новой у дилера игрока: государство выкупает её за 50% рынка и не дороже половины "
            "цены покупки.",
            12);
}

void Prices(Ui& ui, const Car& car) {
    Ui card = ui.In(ui.Card());
    card.KV("Рыночная цена", Fmt::Rub(Game::Value(car)));
    // For these cars the label leaves out the percentage, because a cap may put the price below
    // that share of the value.
    const bool less = Game::CostCapped(car) || Game::FromDealer(car);
    const int64_t price = Game::DumpPrice(car), left = Game::AfterBailiffs(price);
    card.KV(less ? "Госвыкуп" : "Госвыкуп (" + Game::BuyoutPct() + ")", Fmt::Rub(price), Signal::Green);
    card.KV("Деньги", "сразу" + Game::HowPaid(" на счёт"));
    // Only when something is withheld: with a price of 400 000 and 300 000 left the row appears,
    // with 400 000 left it would repeat the price.
    if (left < price) card.KV("Останется после приставов", Fmt::Rub(left), Signal::Amber);
    ui.Sub(
        "Государство выкупит машину прямо сейчас — без объявлений и торга. Дороже можно продать игрокам на "
        "ReruDuvoе.");
}

void PlateSwitch(Ui& ui, const std::shared_ptr<Car>& car) {
    // Such a car gets a note instead of the switch, and keepPlate stays as it is.
    if (Game::PlateFresh(*car)) return void(ui.Sub(Game::PlateGoesAlong(*car), 11));
    const int32_t tier = Plates::Tier(Plates::Score(car->plateNum, car->plateReg));
    auto about =
        Plates::Pretty(car->plateNum, car->plateReg) + " · " + Plates::TierNames()[static_cast<size_t>(tier)];
    if (Game::ReserveFull()) about += " · резерв полон — номер сдадут в ГИБДД";
    // The choice is written to the car at once, not at the sale. Sell reads it from there, and it
    // stays set when the sheet is closed without selling.
    ui.List().Toggle(Ic::Plate, Plates::TierColor(tier), "Оставить номера себе", about, car->keepPlate,
                     [car](bool on) { car->keepPlate = on; });
}

// `sold` keeps a quick second tap from selling twice.
void Sell(const Car& car, const std::shared_ptr<bool>& sold, const Action& close) {
    if (*sold) return;
    *sold = true;
    // Dump gives the reason for a refusal, or an empty string on success. After a refusal the flag
    // is taken back, or the button would stay dead.
    if (auto why = Game::Dump(car, car.keepPlate); !why.empty()) {
        *sold = false;
        return Phone::I->Toast(why, true);
    }
    close();
    Phone::I->Res("", "Продано", true);
}

}  // namespace

// `leavePage` runs only after a successful sale, once the sheet has closed; it may be empty.
void GarageApp::DumpSheet(const std::shared_ptr<Car>& car, const Action& leavePage) {
    Phone::I->Sheet("Госвыкуп ТС", [car, leavePage, sold = std::make_shared<bool>(false)](Ui& ui) {
        // The flag is made once per opening, so rebuilds of the sheet share it. The second test
        // catches a car that left the player's list in some other way.
        if (*sold || !Game::Has(Game::S->cars, *car))
            return ui.Empty(Ic::Check, "Продано", "Деньги уже у вас.");
        ui.Photo(car->model, car->color, 140, 16);
        ui.W(Game::CarName(*car), 17, U::Wt::SemiBold);
        Notes(ui, *car);
        Prices(ui, *car);
        if (car->registered) PlateSwitch(ui, car);
        const int64_t price = Game::DumpPrice(*car);
        ui.Button("Продать за " + Fmt::Rub(price),
                  [car, price, sold, leavePage, close = ui.Close, refresh = ui.Refresh] {
                      // The button keeps the price it was built with. If that was 450 000 and the
                      // car now brings 430 000, the tap sells nothing: it warns and rebuilds the
                      // sheet with the new sum. After a sale the test is skipped and Sell ends the
                      // tap.
                      if (!*sold && Game::DumpPrice(*car) != price) {  // VIP may have ended since
                          Phone::I->Toast(Game::SumChanged, true);
                          return refresh();
                      }
                      Sell(*car, sold, [=] {
                          close();
                          if (leavePage) leavePage();
                      });
                  },
                  {.icon = Ic::Bolt});
    });
}
