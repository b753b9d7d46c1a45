// The papers of one car, and what can be done where one is missing.
#include <algorithm>

#include "Apps/Docs/DocsApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Fmt.h"
#include "Game/Money/Dues.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Buyout.h"
#include "Game/Transport/TaxiLicense.h"
#include "Game/Transport/TaxiPark.h"
#include "UI/Links.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using CarPtr = std::shared_ptr<Car>;
const Color Green = Signal::Green, Amber = U::Hex("#F59E0B"), Red = U::Hex("#EF4444");

// The returned action copies ui.Close instead of keeping the Ui reference, because it runs on a
// later press, when the builder passed in here may no longer exist. It closes the sheet first and
// opens the other app after that.
Action Leave(const Ui& ui, AppId app) {
    return [close = ui.Close, app] {
        close();
        Phone::I->OpenApp(app);
    };
}

// A paper that the car does not have.
Ui Missing(Ui& ui, const char* back, Color sign, const std::string& title, const std::string& why) {
    Ui card = ui.In(ui.Card(16, 10, U::Hex(back)));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Warn, sign, 40);
    row.TwoLine(title, why);
    // The unfinished card goes back to the caller, which adds the buttons that suit the missing
    // paper.
    return card;
}

void Registration(Ui& ui, const Car& car) {
    if (car.registered) {
        Widgets::Sts(ui, car);
        return;
    }
    // Without both nobody registers the car, and a stolen one gets no title: he is to insure none in vain.
    const bool titled = car.pts != Car::NoTitle, insured = Game::OsagoOk(car);
    // The text names one obstacle at a time, title before insurance. A car with neither reads
    // "Сначала нужен ПТС"; once it has a title, the text asks for OSAGO; with both, the button is
    // enabled. A forged or duplicate title counts as a title here, since only NoTitle fails the
    // test.
    Missing(ui, "#24170A", Amber, "Машина не на учёте",
            !titled   ? "Сначала нужен ПТС"
            : insured ? "СТС появится после регистрации в Госслуге"
                      : "Сначала оформите ОСАГО — полис ниже")
        .Button("Поставить на учёт", Leave(ui, AppId::Gos), Btn::Glass,
                {.enabled = titled && insured, .h = 44, .textSize = 15});
}

// A forged title would not end the search for it.
void TitleOfStolen(Ui& ui, Ui& card, const Car& car) {
    // Builds one button that leads to a given tab of another app. The tab number is set on the
    // target app before Leave's action closes this sheet and opens that app.
    auto way = [&](const std::string& label, AppId app, int tab) {
        auto go = [leave = Leave(ui, app), app, tab] {
            Phone::I->AppOf(app)->Tab = tab;
            leave();
        };
        card.Button(label, go, Btn::Glass, {.h = 44});
    };
    // The last argument is the tab to select in the target app, so it has to follow that app's own
    // tab order.
    way("Легализовать в «Темках» · " + Fmt::Short(Game::LegalFee(car)), AppId::Crime, 2);
    way("Сдать на разборку · +" + Fmt::Short(Game::ChopPrice(car)), AppId::Black, 4);
}

void Title(Ui& ui, const CarPtr& car) {
    ui.Section("ПТС");
    if (car->pts != Car::NoTitle) {
        Widgets::Pts(ui, *car);
        return;
    }
    Ui card = Missing(ui, "#2A1010", Red, "ПТС отсутствует",
                      car->stolen ? "Автомобиль в розыске — дубликат не выдадут"
                                  : "Без ПТС нельзя поставить на учёт, цена ниже на 38%");
    // A stolen car leaves here with the two ways out of TitleOfStolen and never gets the button
    // for a duplicate.
    if (car->stolen) return TitleOfStolen(ui, card, *car);
    // The lambda holds the shared pointer, so the car object outlives its removal from the garage
    // for as long as the button exists.
    card.Button("Получить дубликат · " + Fmt::Rub(Game::PtsDupFee),
                [car] { Phone::I->Res(Game::PtsDuplicate(*car), "Дубликат ПТС оформлен"); },
                {.icon = Ic::Doc, .h = 46});
}

const char* About(const Car& car, bool kasko) {
    if (!kasko)
        return "Обязательно для учёта, аренды и такси. Срок — выбранный выше. Цена зависит от мощности и региона.";
    return Game::Passenger(car)
               ? "Защита от арендаторов: при угоне выплата 80% стоимости, при ДТП — 80% ущерба. "
                 "3% от цены машины."
               : Game::KaskoPaysFor;
}

// Serves both policies: the flag picks the heading, the policy drawn, the explanation and what the
// button sells, so the same value must go to all four.
void Insurance(Ui& ui, const CarPtr& car, bool kasko) {
    ui.Section(kasko ? "КАСКО" : "ОСАГО");
    Widgets::Policy(ui, *car, kasko);
    ui.Sub(About(*car, kasko), 12);
    Links::PolicyButton(ui, car, kasko);
}

void Tax(Ui& ui, const CarPtr& car) {
    ui.Section("Налог");
    Ui card = ui.In(ui.Card());
    card.KV("Транспортный налог (раз в 30 игровых дней)",
            Game::Vip() ? "VIP — не платит" : Fmt::Rub(Data::TaxPerYear(Game::M(*car), Game::Value(*car))));
    // The debt is coloured, and the button to pay it added, only above zero; at zero the row stays
    // plain.
    card.KV("Задолженность", Fmt::Rub(car->taxDebt), car->taxDebt > 0 ? MaybeColor(Amber) : MaybeColor());
    if (car->taxDebt > 0)
        card.Button("Оплатить налог", [car] { Phone::I->Res(Game::PayTax(*car), "Налог оплачен"); });
}

void TaxiLicense(Ui& ui, const Car& car) {
    ui.Section("Лицензия такси");
    // A licensed car shows the class stored with its licence, clamped to 0..4 because it indexes
    // the table of names: a stored 7 would show class 4. Without a licence the class is worked out
    // from the car itself.
    const int32_t cls = car.taxiLic ? std::clamp(car.taxiLicClass, 0, 4) : Game::TaxiClassOf(car);
    Ui card = ui.In(ui.Card());
    card.KV("Статус", car.taxiLic ? "в реестре такси" : "нет",
            car.taxiLic ? MaybeColor(Green) : MaybeColor());
    card.KV("Класс",
            Game::TaxiClasses()[static_cast<size_t>(cls)] + (cls <= 2 ? " · жёлтая" : " · чёрная или белая"));
    if (!car.taxiLic)
        card.Button("Оформить в «Таксопарке»", Leave(ui, AppId::Taxi), Btn::Glass,
                    {.icon = Ic::Taxi, .h = 44, .textSize = 15});
}

void Papers(Ui& ui, const CarPtr& car) {
    // The sheet keeps its own pointer to the car, which may have left the garage by the time the
    // page is built again. Stopping here keeps papers and payments from being offered for a car
    // that is gone.
    if (!Game::Has(Game::S->cars, *car)) return ui.Empty(Ic::Car, "Машины больше нет", "");
    Registration(ui, *car);
    Title(ui, car);
    ui.Section("Срок полисов");
    // The term chosen here applies to both policies below, which is why it stands before them.
    Links::PolicyTerm(ui);
    Insurance(ui, car, false);
    Insurance(ui, car, true);
    Tax(ui, car);
    const CarModel& model = Game::M(*car);
    // Only ordinary models that are not motorcycles get the taxi section.
    if (model.kind == CarModel::Ordinary && !model.Moto()) TaxiLicense(ui, *car);
}

}  // namespace

// The sheet takes the theme of this app explicitly, since it can be opened from others.
void DocsApp::CarDocsSheet(const CarPtr& car) {
    Phone::I->Sheet("Документы на авто", [car](Ui& ui) { Papers(ui, car); }, &th);
}
