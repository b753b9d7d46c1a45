// What the markets abroad offer this hour, and the sheet that buys a car with its delivery.
#include <algorithm>

#include "Apps/Import/ImportApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Import.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = ImportApp;

struct Choice {
    int32_t market = 0;
};
// Kept outside the page function, so the picked market outlasts the rebuild that follows each tap
// on the segments.
Game::OfPlayer<Choice> choice;
// Read by the market's position in Import::Markets(), so there must be a flag for each market, in
// the same order.
constexpr std::array Flags{"🇪🇺", "🇯🇵", "🇰🇷", "🇺🇸"};

const std::string& Name(const Import::Offer& offer) { return Data::At(Data::Cars(), offer.model).name; }

// What will be due at customs, worked out from the offer alone before there is any order. BuySheet
// adds it to the total but not to the sum on its button.
int64_t Customs(const Import::Offer& offer) {
    return Import::Duty(offer.lot, offer.year) + Import::Util(offer.year) + Import::PtsFee;
}

void Welcome(Ui& ui) {
    const auto& orders = Game::S->imports;
    // The list holds pointers to orders; the projection through &ImportOrder::stage follows them
    // by itself.
    const auto atCustoms = std::ranges::count(orders, Import::AtCustoms, &ImportOrder::stage);
    // Cars at customs count as under way too. With two on the road and one at customs the line
    // reads 3 under way and 1 at customs.
    const auto underWay = std::ranges::count(orders, Import::OnTheWay, &ImportOrder::stage) + atCustoms;
    Ui hero = ui.In(ui.Hero(U::Hex("#0B3B66"), U::Hex("#04101E")));
    hero.W("ПРИГОН АВТО", 12, U::Wt::Bold, App::Sky);
    hero.W("Дешевле, чем в России — если повезёт с состоянием", 22, U::Wt::Bold, White);
    auto state = Format("Новые лоты через {0} · в пути {1}",
                        {Fmt::Timer(Import::NextLotsIn()), std::to_string(underWay)});
    if (atCustoms > 0) state += " · на таможне " + std::to_string(atCustoms);
    hero.Label(state, 13, App::Dim);
    // Tab 1 is Orders, by its place in the list in ImportApp::Build.
    if (atCustoms > 0)
        ui.Button("На таможне ждут: " + std::to_string(atCustoms) + " — растаможить",
                  [] { Phone::I->OpenTab(1); }, {.icon = Ic::Doc, .textSize = 15});
}

// Buying ---------------------------------------------------------------------------------------------------

void ChooseWay(Ui& ui, const Import::Offer& offer, const std::shared_ptr<int32_t>& method) {
    ui.Caption("Доставка");
    auto list = ui.List();
    const auto& ways = Data::At(Import::Markets(), offer.market).ways;
    for (int32_t i = 0; i < static_cast<int32_t>(ways.size()); i++) {
        const auto& way = ways[static_cast<size_t>(i)];
        // The chosen row is marked only while the list is built, so a new choice shows after a
        // refresh and not before.
        const bool chosen = i == *method;
        auto about = Format("{0} мин · {1} · {2}", {std::to_string(way.minutes),
                                                    Fmt::Short(Import::ShipCost(offer.lot, way)), way.hint});
        if (way.risk > 0) about += " · риск: " + way.riskText;
        auto row = list.Item(chosen ? Ic::Check : Ic::Truck, chosen ? App::Mint : App::Dim, way.name, about,
                             chosen ? "выбрано" : "", {}, App::Mint);
        // The closure holds its own copy of the shared pointer, so the tap writes to the very
        // number BuySheet reads. The write comes before refresh, because the rebuild takes the
        // mark, the delivery price and the total from it.
        U::Pressable(
            row,
            [=, refresh = ui.Refresh] {
                *method = i;
                refresh();
            },
            0.985f);
    }
}

void Buy(const Import::Offer& offer, int32_t method, const Action& close) {
    // An empty answer means the purchase went through. Only then does the sheet close; after a
    // refusal it stays open with the chosen delivery, and the reason is shown.
    const auto why = Import::Buy(offer, method);
    if (why.empty()) close();
    Phone::I->Res(why, "Куплено — машина в пути", true);
}

void BuySheet(const Import::Offer& offer) {
    // The sheet is built again on every refresh, so what must last lives in the captures: a copy
    // of the offer and the shared index of the delivery, which starts at the first way each time
    // the sheet is opened. If the player's record has changed since then, nothing is built, and so
    // nothing can be bought for the wrong record.
    auto build = [offer, method = std::make_shared<int32_t>(0), same = Game::SameRecord()](Ui& ui) {
        if (!same) return;
        ChooseWay(ui, offer, method);
        const int64_t ship =
            Import::ShipCost(offer.lot, Data::At(Data::At(Import::Markets(), offer.market).ways, *method));
        Ui totals = ui.In(ui.Card());
        totals.KV("Лот", Fmt::Rub(offer.lot));
        totals.KV("Доставка", Fmt::Rub(ship));
        totals.KV("Таможня (на месте)", Fmt::Rub(Customs(offer)));
        // The total counts customs, while the button below asks only for what is paid now. For a
        // lot of 1,000,000 with delivery at 100,000 and customs at 300,000, this line says
        // 1,400,000 and the button 1,100,000.
        totals.KV("Итого", Fmt::Rub(offer.lot + ship + Customs(offer)), App::Sky, 18);
        ui.Sub(Import::HasReport(offer)
                   ? "Отчёт по VIN куплен — состояние и пробег известны."
                   : "Без отчёта по VIN вы покупаете «вслепую»: состояние может оказаться хуже, "
                     "а пробег — скрученным.");
        ui.Sub(
            "Свежепригнанную машину 3 реальных дня берут на ReruDuvoе дороже (+12%). Сейчас спишется лот и доставка, "
            "таможня — когда машина приедет." +
            Game::BesidesAccount(offer.lot + ship));
        // The delivery is read from the pointer at the moment of the tap, not when the button is
        // made.
        ui.Button("Купить · " + Fmt::Short(offer.lot + ship),
                  [=, close = ui.Close] { Buy(offer, *method, close); }, {.icon = Ic::Cash, .h = 52});
    };
    Phone::I->Sheet("Пригон: " + Name(offer), build, &App::th);
}

// The offers -----------------------------------------------------------------------------------------------

// As the seller tells it, or as it is in the report
void Claims(Ui& card, const Import::Offer& offer) {
    // Without a report only the seller's figures may appear. The real ones must stay out of this
    // branch, or the report would have nothing left to sell.
    if (!Import::HasReport(offer)) {
        card.KV("Пробег (со слов)", Fmt::Km(offer.mileage), White);
        card.KV("Состояние (со слов)", Fmt::Pct(offer.cond), White);
        return;
    }
    // Honest here speaks of the mileage alone. If the seller says 60,000 km and the report
    // 140,000, the second number is shown in red with the remark that it was wound back.
    const bool honest = offer.mileage == offer.realMileage;
    card.KV("Пробег (отчёт)", Fmt::Km(offer.realMileage) + (honest ? "" : " · скручен!"),
            honest ? App::Mint : App::Rose);
    // The colour follows the accident and not the percentage: 90% after an accident is red, 40%
    // without one is green.
    card.KV("Состояние (отчёт)", Fmt::Pct(offer.realCond) + (offer.accident ? " · было ДТП" : " · без ДТП"),
            offer.accident ? App::Rose : App::Mint);
}

void Prices(Ui& card, const Import::Offer& offer) {
    // The estimate rests on the seller's condition until the report is bought, then on the real
    // one, and the label changes with it. The same offer can therefore show another market price
    // after the report.
    const bool known = Import::HasReport(offer);
    // At home nobody pays for the rare trim.
    const int64_t value =
        Import::ValueOf(offer.model, offer.year, known ? offer.realCond : offer.cond, false);
    const int32_t age = Import::Age(offer.year);
    card.KV("Цена лота", Fmt::Rub(offer.lot), App::Sky);
    card.KV(known ? "Рынок в России (по отчёту)" : "Рынок в России (если всё так)", "≈ " + Fmt::Short(value),
            App::Dim, 14);
    card.KV("Таможня ≈",
            Format("{0} (возраст {1} {2})",
                   {Fmt::Short(Customs(offer)), std::to_string(age), Fmt::Plural(age, "год", "года", "лет")}),
            App::Dim, 14);
}

void OfferCard(Ui& ui, const Import::Offer& offer) {
    Ui card = ui.In(ui.Card());
    card.Root->SetName("Offer" + std::to_string(offer.id));
    card.Photo(offer.model, offer.color, 150);
    Ui title = card.In(card.Row(-1, 8));
    title.TwoLine(Name(offer) + ", " + std::to_string(offer.year),
                  offer.city + " · " + Data::At(Import::Markets(), offer.market).name);
    if (offer.trim)
        title.Chip("РЕДКАЯ КОМПЛЕКТАЦИЯ", App::Amber.WithAlpha(0.18f), {.ink = App::Amber, .textSize = 10});
    Claims(card, offer);
    Prices(card, offer);

    Ui buttons = card.In(card.Row(44, 8));
    // Once the report is bought this button is left out, and the one for buying has the row to
    // itself.
    if (!Import::HasReport(offer))
        buttons.FlexButton("Отчёт VIN · " + Fmt::Short(Import::ReportPrice(offer)),
                           [offer] {
                               // An empty answer is success here as well. The click is played only
                               // then, while the answer goes to Res either way.
                               const auto why = Import::BuyReport(offer);
                               if (why.empty()) Sfx::Click();
                               Phone::I->Res(why);
                           },
                           Btn::Glass, {.icon = Ic::Search, .h = 44, .textSize = 13});
    // The offer is copied into the closure, because the list it comes from is local to
    // ImportApp::Offers and is gone by the time of the tap.
    buttons.FlexButton("Купить", [offer] { BuySheet(offer); }, {.icon = Ic::Cash, .h = 44, .textSize = 15});
}

}  // namespace

void ImportApp::Offers(Ui& ui) {
    Welcome(ui);
    std::vector<std::string> names;
    // The size of names before the push is the index of the current market, which is how each one
    // gets its flag.
    for (auto& place : Import::Markets())
        names.push_back(std::string(Flags[names.size()]) + " " + place.name);
    ui.Segments(names, choice->market, [refresh = ui.Refresh](int picked) {
        choice->market = picked;
        refresh();
    });
    ui.Sub(Data::At(Import::Markets(), choice->market).sites +
           ". Состояние и пробег — со слов продавца: правду покажет отчёт по VIN.");
    const auto offers = Import::Offers(choice->market);
    if (offers.empty())
        ui.Empty(Ic::Car, "Лоты разобрали", "Новые появятся через " + Fmt::Timer(Import::NextLotsIn()));
    for (auto& offer : offers) OfferCard(ui, offer);
}
