// Vehicles for sale: new ones, and those that other companies have driven.
#include <cmath>

#include "Apps/VodivOvod/VodivOvodApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/DataRules.h"
#include "Game/Transport/HeavyMarket.h"
#include "Game/Transport/Lines.h"
#include "Game/Transport/Trips.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = VodivOvodApp;

struct Choice {
    // Holds the kind itself, not the position of the tab. Catalog converts between the two.
    int32_t kind = CarModel::Bus;
};
Game::OfPlayer<Choice> choice;

// Whatever is neither a bus nor a tractor gets the last text, which among the three tabs means the
// city lorries.
const char* AboutKind() {
    if (choice->kind == CarModel::Bus)
        return "Автобусы работают на маршрутах в «Диспетчерской»: постоянный доход каждую минуту.";
    if (choice->kind == CarModel::TruckTractor)
        return "Тягачи с полуприцепом возят грузы между городами: оплата за каждый рейс. Пока игра "
               "закрыта, новых рейсов нет.";
    return "Грузовики и самосвалы работают по городу на сменах: постоянный доход.";
}

// With an ordinary load from the company's own city
int64_t PerThousandKm(const CarModel& model) {
    // A made-up contract in which only the city of departure and the pay are set; the other fields
    // keep their defaults. The same load is used for each model, so the hints differ only through
    // the model's p1.
    return Game::ContractPayFor({.from = Game::S->region, .pay = 115'000}, model.p1);
}

// The income is worked out on a sample vehicle that nobody owns: the model's last year and a
// condition of 90. Lorries and buses are told per minute, everything else per trip, so the figures
// of the tabs can't be compared directly.
std::string IncomeHint(int32_t index) {
    const auto& model = Data::At(Data::Cars(), index);
    const Car sample{.model = index, .year = model.y1, .cond = 90};
    if (model.kind == CarModel::CityTruck)
        return "≈ " + Fmt::Rub(Game::CargoIncome(sample, 3)) + "/мин на городской смене";
    if (model.kind == CarModel::Bus)
        return "≈ " + Fmt::Rub(Game::BusIncome(sample, 0)) + "/мин на городском маршруте";
    // The 1 000 km in the text and the 1000 given to TripMinutes belong together; change both or
    // neither.
    return "≈ " + Fmt::Rub(PerThousandKm(model)) + " за рейс на 1 000 км (≈ " +
           Fmt::Plain(std::lrint(Game::TripMinutes(1000))) + " мин)";
}

// A bus or a lorry for which no line is left would only stand at the depot.
void Income(Ui& about, int32_t index) {
    const int32_t kind = Data::At(Data::Cars(), index).kind;
    // Tractors earn by trips and need no line, so they are let through before LineLeftFor is
    // asked.
    if (kind == CarModel::TruckTractor || Game::LineLeftFor({.model = index}))
        about.W(IncomeHint(index), 13, U::Wt::Medium, App::Green);
    else
        about.W(kind == CarModel::Bus ? "Будет стоять: автобусов на все маршруты уже хватает"
                                      : "Будет стоять: грузовиков на все смены уже хватает",
                13, U::Wt::Medium, Signal::Amber);
}

// An empty answer from BuyHeavy means success, anything else is the reason for the refusal. Both
// are shown here, so callers need only the result: UsedCard closes its sheet by it, BuyNew has no
// use for it.
bool Buy(const Game::UsedOffer& offer) {
    const auto why = Game::BuyHeavy(offer);
    if (why.empty()) Sfx::Win();
    Phone::I->Res(why, "Техника на базе!", why.empty());
    return why.empty();
}

void BuyNew(int32_t index) {
    const auto& model = Data::At(Data::Cars(), index);
    // Made before the question is asked and carried into the button, so the price in the dialog is
    // that of the offer which is bought.
    const auto offer = Game::NewHeavy(index);
    // SameRecord is taken when the dialog opens and tested when the button is pressed. If it no
    // longer holds by then, nothing is bought and nothing is said.
    auto buy = [offer, same = Game::SameRecord()] {
        if (same) Buy(offer);
    };
    Phone::I->Alert("Купить новую технику?",
                    Format("{0} {1} г., {2}.\nЦена {3}. Учёт и ОСАГО — в подарок от дилера.\n"
                           "С пробегом дешевле, а доход такой же: ремзона базы починит бесплатно.",
                           {model.name, std::to_string(model.y1), App::Cap(model), Fmt::Rub(offer.price)}) +
                        Game::BesidesAccount(offer.price),
                    {{"Отмена", {}, Btn::Secondary}, {"Купить", buy, Btn::Primary}});
}

void UsedCard(Ui& ui, const Game::UsedOffer& offer) {
    const bool bus = Data::At(Data::Cars(), offer.model).kind == CarModel::Bus;
    const Color condition = Data::CondColor(offer.cond);
    Ui card = ui.In(ui.Card(14, 8));
    Ui row = card.In(card.Row(-1, 12));
    // Tractors and city lorries share the truck icon.
    row.IconBadge(bus ? Ic::Bus : Ic::Truck, ui.T.accent, 40);
    row.TwoLine(std::to_string(offer.year) + " г. · " + Fmt::Km(offer.mileage), "Продавец: " + offer.seller,
                15);
    row.Fixed(Fmt::Short(offer.price), 17, ui.T.accent2, 96, Align::MiddleRight, FontStyle::Bold);
    card.In(card.Row(18)).Stars(offer.rating, 11);
    card.KV("Состояние", Fmt::Pct(offer.cond) + " · " + Data::CondState(offer.cond), condition);
    // The condition is a percentage and the bar wants a share: 45 becomes 0.45.
    card.Bar(offer.cond / 100, condition, 5);
    // A sold offer stays in the list with its button disabled. The state is read when the card is
    // built.
    const bool sold = Game::OfferSold(offer);
    // Closes the sheet only after a purchase. After a refusal it stays open, so another offer can
    // be tried. The offer is copied, so the button doesn't depend on the list it came from.
    auto buy = [offer, close = ui.Close] {
        if (Buy(offer)) close();
    };
    card.Button(sold ? "Продано" : "Купить", buy, {.enabled = !sold, .h = 42});
}

void UsedSheet(int32_t index) {
    // The offers are fetched once, before the sheet opens, and kept by the builder, so building
    // the sheet again shows the same ones.
    Phone::I->Sheet(
        Data::At(Data::Cars(), index).name + " с пробегом",
        [offers = Game::UsedOffers(index)](Ui& ui) {
            ui.Sub(
                "Предложения от транспортных компаний. Обновляются раз в три игровых дня. Ремзона базы "
                "починит машину бесплатно: доход — как у новой.");
            for (auto& offer : offers) UsedCard(ui, offer);
        },
        &App::th);
}

void ModelCard(Ui& ui, int32_t index) {
    const auto& model = Data::At(Data::Cars(), index);
    Ui card = ui.In(ui.Card(10, 8));
    // Gives neighbouring models different colours, and the remainder keeps the position inside the
    // table. Were there 10 colours, model 4 would take 12 % 10 = 2.
    card.Photo(index, 3 * index % static_cast<int32_t>(Art::CarColorHex.size()), 160, 14);
    Ui about = card.In(card.Group(6));
    about.In(about.Row())
        .TwoLine(model.name,
                 Format("{0}–{1} · {2} л.с. · {3}", {std::to_string(model.y0), std::to_string(model.y1),
                                                     std::to_string(model.hp), App::Cap(model)}),
                 17);
    about.W(Fmt::Rub(Game::HeavyNewPrice(index)), 22, U::Wt::Bold, ui.T.accent2);
    Income(about, index);
    Ui buttons = card.In(card.Row(44, 8));
    buttons.FlexButton("Новый", [index] { BuyNew(index); }, {.icon = Ic::Check, .h = 44});
    buttons.FlexButton("С пробегом", [index] { UsedSheet(index); }, Btn::Glass,
                       {.icon = Ic::Search, .h = 44});
}

}  // namespace

void VodivOvodApp::Catalog(Ui& ui) {
    Ui hero = ui.In(ui.Hero(ui.T.heroTop, ui.T.heroBottom, 18));
    hero.W("Официальный дилер · лизинг-фри", 12, U::Wt::SemiBold, White.WithAlpha(0.8f));
    hero.Big("Техника для бизнеса", 24, White);
    hero.W(
        "Новая техника с учётом и ОСАГО от дилера. С пробегом — от транспортных компаний, дешевле, но "
        "изношенная.",
        13, U::Wt::Regular, White.WithAlpha(0.85f));
    Capacity(ui);
    // Relies on the kinds of the three tabs being 1, 2 and 3 in this order: picking the second tab
    // gives 1, which is stored as 2 and must be TruckTractor. A new tab or a renumbered kind
    // breaks both this and the stored choice.
    ui.Segments({"Автобусы", "Тягачи", "Грузовики"}, choice->kind - 1, [refresh = ui.Refresh](int picked) {
        choice->kind = picked + 1;
        refresh();
    });
    ui.Sub(AboutKind());
    // The position in Data::Cars is the model's number everywhere: the cards, the offers and the
    // sample vehicle all take it. Models of no tab's kind are never shown here.
    for (int32_t i = 0; i < std::ssize(Data::Cars()); i++)
        if (Data::At(Data::Cars(), i).kind == choice->kind) ModelCard(ui, i);
}
