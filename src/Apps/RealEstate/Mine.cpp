// What the player owns: its worth, its mortgages, its tenants.
#include <algorithm>
#include <cmath>

#include "Apps/RealEstate/RealEstateApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/SpecialPlates.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = RealEstateApp;
using PropPtr = std::shared_ptr<Prop>;

// The worth counts every object at today's market price, while the rent adds just those that earn
// at the moment. A home that is not let can therefore raise the second figure and leave the third
// as it was.
void Figures(Ui& ui) {
    int64_t worth = 0, rent = 0;
    for (auto& prop : Game::S->props) {
        worth += Game::PropPrice(prop->type, prop->region);
        if (Game::Earns(*prop)) rent += Game::PropRent(prop->type, prop->region);
    }
    Ui grid = ui.In(ui.Grid(3, 66, 8));
    grid.Stat(Ic::Home, "Объектов", Fmt::Plain(static_cast<int64_t>(Game::S->props.size())), ui.T.accent);
    grid.Stat(Ic::Chart, "Стоимость", Fmt::Short(worth), App::Green);
    grid.Stat(Ic::Cash, "Аренда/день", Fmt::Short(rent), App::Amber);
}

void Mortgages(Ui& ui) {
    List<Loan> mortgages;
    // Mortgages are recognised by the beginning of the loan's name. Whoever names them must keep
    // this word in front, or they drop out of this section.
    for (auto& loan : Game::S->loans)
        if (loan->name.starts_with("Ипотека")) mortgages.push_back(loan);
    if (mortgages.empty()) return;
    ui.Section("Ипотека");
    auto list = ui.List();
    // What is overdue is added to the remaining debt: 900 000 and 50 000 overdue show as 950 000.
    // Paying is left to the bank app, which a tap on the row opens.
    for (auto& loan : mortgages)
        list.Item(Ic::Bank, ui.T.accent, loan->name,
                  Format("Осталось {0} на {1}", {Fmt::Rub(loan->remaining + loan->overdue),
                                                 Fmt::GameDays(Game::Instalments(*loan))}),
                  Fmt::Short(loan->dailyPay) + "/день", [] { Phone::I->OpenApp(AppId::Bank); });
}

std::string Cadastre(const Prop& prop) {
    // Derived from the id, so an object keeps its number. Id 123456 times 37 is 4 567 872, below
    // the modulus, and plus 1 000 000 gives 5 567 872. Ids from 0 up yield 1 000 000 to 9 999 998,
    // seven digits each. The widening to 64 bits keeps the product from overflowing.
    const int64_t number = int64_t{prop.id} * 37 % 8'999'999 + 1'000'000;
    return Format("Кадастровый № {0}:{1}:{2}",
                  {Fmt::Plain(77 - prop.region % 70), Fmt::Digits(prop.id % 100, 2), Fmt::Plain(number)});
}

// The price in the question is the one the player agrees to. It is kept with the button and
// compared on the press, so he does not sell for a sum he has not seen.
void AskToSell(const PropPtr& prop) {
    const int64_t price = Game::PropSellPrice(*prop);
    auto sell = [prop, price, same = Game::SameRecord()] {
        if (!same) return;
        const bool asPriced = Game::PropSellPrice(*prop) == price;  // VIP may have ended since
        Phone::I->Res(asPriced ? Game::SellProp(*prop) : Game::SumChanged, "Объект продан", true);
        // After a refusal the page still shows the old sum on its button, so it is rebuilt.
        if (!asPriced) Phone::I->RefreshNow();
    };
    Phone::I->Alert(
        "Продать объект?",
        Format("{0} за {1} — {2}% от сегодняшней цены{3}.",
               {Game::TypeOf(*prop).name, Fmt::Rub(price),
                Fmt::Plain(std::lrint(Game::PropSellShare() * 100)), Game::Vip() ? " (VIP)" : ""}) +
            Game::BailiffsLeave(price) +
            (Game::YellowGoesWith(prop) ? " Других таксопарков у вас нет: жёлтые номера станут обычными."
                                        : ""),
        {{"Отмена", {}, Btn::Secondary}, {"Продать", sell, Btn::Danger}});
}

// One card per object. The callbacks hold the shared pointer rather than a reference, so the
// object stays alive for as long as its buttons do.
void Owned(Ui& ui, const PropPtr& prop) {
    const PropType& type = Game::TypeOf(*prop);
    Ui card = ui.In(ui.Card(14, 8));
    card.Root->SetName("Prop" + Fmt::Plain(prop->id));
    Ui row = card.In(card.Row(-1, 12));
    auto picture = U::New("Picture", row.Root);
    U::LE(picture, {.h = 64, .w = 64, .flexW = 0});
    U::Stretch(row.In(picture).PropPhoto(prop->type, prop->id, 64, 14)->object().Parent());
    Ui about = row.In(row.Group(3));
    U::LE(about.Root, {.w = 0, .flexW = 1, .minW = 0});
    about.W(type.name, 15, U::Wt::SemiBold);
    about.Label(prop->address, 12, ui.T.sub);
    about.Label(Cadastre(*prop), 11, ui.T.sub2);

    const auto effect = Game::PropEffect(prop->type, prop->region),
               second = Game::SecondOfItsKind(prop->type, prop->region, prop->id);
    // At most one of the two lines appears, and the amber note goes before the effect.
    if (!second.empty())
        card.W(second, 12, U::Wt::Medium, App::Amber);
    else if (!effect.empty())
        card.W(effect, 12, U::Wt::Medium, App::Teal);
    card.KV("Оценка", Fmt::Rub(Game::PropPrice(prop->type, prop->region)));
    // The switch is for homes with a yield. Other premises show no switch, and neither does a home
    // that could bring nothing.
    if (Game::Home(type) && type.yield > 0)
        card.ToggleRow(Ic::Key, App::Amber, "Сдавать жильцам",
                       "≈ " + Fmt::Rub(Game::PropRent(prop->type, prop->region)) + " в день", prop->rented,
                       [prop](bool on) {
                           // The field is set before the change is reported, so whatever reacts to
                           // the report finds the new state.
                           prop->rented = on;
                           Game::MarkChanged();
                       });
    // This price is worked out when the page is built. AskToSell asks for it again, so the
    // question may name a newer sum.
    card.Button("Продать · " + Fmt::Short(Game::PropSellPrice(*prop)), [prop] { AskToSell(prop); },
                Btn::Glass, {.h = 40, .textSize = 14});
}

}  // namespace

void RealEstateApp::Mine(Ui& ui) {
    Figures(ui);
    Mortgages(ui);
    ui.Section("Мои объекты");
    // A copy of the list, so the sorting below leaves the player's own order alone. The objects
    // themselves are shared with it, which is why the switch and the sale act on the real ones.
    auto props = Game::S->props;
    if (props.empty())
        return ui.Empty(
            Ic::Home, "Пока ничего нет",
            "В регион, где у вас есть квартира или дом, можно перегонять машины. Гаражи дают места, "
            "коммерция — салон, таксопарк и доход.");
    // Groups the objects by region; being stable, the sort keeps their order in the list within a
    // region.
    std::ranges::stable_sort(props, {}, [](auto& prop) { return prop->region; });
    for (auto& prop : props) Owned(ui, prop);
}
