// Cars with the traffic police: registration, and plates changed or taken off.
#include <algorithm>

#include "Apps/Gos/GosApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Fmt.h"
#include "Game/Money/Dues.h"
#include "Game/OfPlayer.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/FirstSteps.h"
#include "Game/SearchFor.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Trade/PlateReg.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Links.h"
#include "UI/Online/UnderWay.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using CarPtr = std::shared_ptr<Car>;

namespace {

constexpr const char* ListKey = "gos.reg";
// WithoutPlate compares with >, so a debt of exactly 50000 still shows as in order. There the
// limit only changes the chip; the buttons don't depend on it.
constexpr int64_t TaxDebtLimit = 50000;  // more of it stops a registration
constexpr Color Fine = U::Hex("#22C55E");

// What the list shows. Kept as long as the program runs.
struct Choice {
    // Indexes into RegKinds and RegSorts, used without a range check. Zero, the default, has to
    // stay a valid entry in both.
    size_t kind = 0, sort = 0;
    std::string search;
};
Game::OfPlayer<Choice> choice;

struct RegKind {
    const char* name;
    bool (*test)(const Car& car);
};
bool Ordinary(const Car& car) { return Game::M(car).kind == CarModel::Ordinary; }
// Entry 0 must accept every car: it is the default, and Filters shows its chip even when the count
// is 0. The last entry relies on the order of the CarModel kinds, as it takes everything that
// comes after Bus.
constexpr RegKind RegKinds[] = {
    {"Все", [](auto&) { return true; }},
    {"Без учёта", [](auto& car) { return !car.registered; }},
    {"На учёте", [](auto& car) { return car.registered; }},
    {"Легковые", [](auto& car) { return Ordinary(car) && !Game::M(car).Moto(); }},
    {"Мото", [](auto& car) { return Ordinary(car) && Game::M(car).Moto(); }},
    {"Автобусы", [](auto& car) { return Game::M(car).kind == CarModel::Bus; }},
    {"Грузовые", [](auto& car) { return Game::M(car).kind > CarModel::Bus; }},
};

struct RegSort {
    const char* name;
    void (*sort)(List<Car>& cars);
};
// Each function sorts the list in place. The sorts are stable, so cars that compare equal keep the
// order they have in the garage.
constexpr RegSort RegSorts[] = {
    {"сначала без учёта",
     [](List<Car>& cars) {
         // false sorts before true, so cars without registration lead; within each half the kind
         // decides, then the name.
         std::ranges::stable_sort(cars, {}, [](auto& car) {
             return std::tuple(car->registered, Game::M(*car).kind, Game::CarName(*car));
         });
     }},
    {"сначала дорогие",
     [](List<Car>& cars) {
         // std::greater turns the order round: the highest value comes first.
         std::ranges::stable_sort(cars, std::greater(), [](auto& car) { return Game::Value(*car); });
     }},
    {"по названию",
     [](List<Car>& cars) {
         std::ranges::stable_sort(cars, {}, [](auto& car) { return Game::CarName(*car); });
     }},
    {"сначала новые",
     [](List<Car>& cars) { std::ranges::stable_sort(cars, std::greater(), &Car::boughtAt); }},
};

void Restart(const Ui& ui) {  // the list has become another one
    // The number of rows unfolded belongs to the old list; the new one starts again from its first
    // page.
    Widgets::ResetPage(ListKey);
    ui.Refresh();
}

// By name, by plate or by VIN; the last two also when typed with spaces
bool Matches(const Car& car, const SearchFor& wanted) {
    // The plate counts only while the car is registered, and number and region are searched as one
    // text, so a search may run from one into the other. The VIN is tried for every car.
    return wanted.In(Game::CarName(car)) ||
           (car.registered && wanted.InNumber(car.plateNum + car.plateReg)) ||
           wanted.InNumber(Widgets::Vin(car));
}

// Filters first and sorts afterwards, on a list of its own, so the order of the garage itself is
// left alone.
List<Car> Shown() {
    const SearchFor wanted(choice->search);
    List<Car> cars;
    for (auto& car : Game::S->cars)
        if (RegKinds[choice->kind].test(*car) && Matches(*car, wanted)) cars.push_back(car);
    RegSorts[choice->sort].sort(cars);
    return cars;
}

void Filters(Ui& ui) {
    // Typing only stores the text. The list is rebuilt when editing ends, so the field is not
    // replaced under the player's fingers.
    auto field = ui.Input("Марка, модель, госномер или VIN", choice->search,
                          [](auto& text) { choice->search = text; }, {.limit = 30, .icon = Ic::Search});
    field->onEndEdit = [ui](auto& text) {
        choice->search = text;
        Restart(ui);
    };

    Ui flow = ui.In(ui.Flow());
    for (size_t i = 0; i < std::size(RegKinds); i++) {
        // Counted over the whole garage without regard to the search, so a chip may promise more
        // cars than the list shows.
        const auto count =
            std::ranges::count_if(Game::S->cars, [=](auto& car) { return RegKinds[i].test(*car); });
        const bool picked = i == choice->kind;
        // Empty kinds are left out, except the first and the one picked: the player must still see
        // which filter is on after its last car has gone.
        if (count < 1 && i > 0 && !picked) continue;
        auto chip = flow.Chip(
            RegKinds[i].name + (" · " + std::to_string(count)), U::Hex(picked ? "#2563EB" : "#64748B"),
            {.ink = picked ? MaybeColor(White) : MaybeColor(), .solid = picked, .textSize = 13});
        U::Clickable(chip, [ui, i] {
            choice->kind = i;
            Restart(ui);
        });
    }
    auto order = flow.Chip(std::string("Порядок: ") + RegSorts[choice->sort].name, U::Hex("#334155"),
                           {.ink = White, .textSize = 13});
    U::Clickable(order, [ui] {
        // Steps through the orders in a ring: with four of them, index 3 goes to (3 + 1) % 4 = 0.
        choice->sort = (choice->sort + 1) % std::size(RegSorts);
        Restart(ui);
    });
}

// What can be done with a car ------------------------------------------------------------------------------

constexpr const char *RegisterTitle = "Регистрация ТС", *Registered = "Машина поставлена на учёт";

// A newcomer's task is done with it, also when he sells the car before he takes the reward.
Game::Refusal Register(const Car& car, const Plate* fromReserve = nullptr) {
    auto why = Game::RegisterCar(car, fromReserve);
    // An empty refusal means success; a refused registration must not complete the task.
    if (why.empty()) Ideas::Mark("register");
    return why;
}

UnderWay issuing;  // the registry grants the new number first

// Who has gone elsewhere since is only told how it ended.
void Issued(const CarPtr& car) {
    // Outside this app the registration runs at once and only its result is shown. Inside it,
    // Process calls the same Register after the last step, so the car stays unregistered until the
    // timeline has run through.
    if (Phone::CurrentApp() != AppId::Gos) return Phone::I->Res(Register(*car), Registered);
    GosApp::Process(
        RegisterTitle,
        {"Заявление принято", "Проверка полиса ОСАГО", "Осмотр в МРЭО", "Выдача номеров и СТС"},
        [car] { return Register(*car); }, Registered);
}

void RegisterNew(const CarPtr& car) {
    // Two different waits: issuing covers a request made from this page, while PlateReg::Issuing
    // also covers a number asked for elsewhere, such as by the plate draw.
    if (issuing.MustWait()) return;
    if (PlateReg::Issuing()) return Phone::I->Toast("Подождите: номер ещё выдаётся", true);
    // Until ties the callback to issuing, which the buttons in WithoutPlate read to show that a
    // number is on its way.
    PlateReg::Issue("reg", Game::GenRegPlate, issuing.Until([car] { Issued(car); }));
}

// The number is already the player's, so the registry isn't asked and the procedure starts as soon
// as a plate is picked.
void RegisterReserved(const CarPtr& car) {
    GosApp::PickReserve([car](auto& plate) {
        GosApp::Process(
            RegisterTitle, {"Заявление принято", "Проверка полиса ОСАГО", "Закрепление номера"},
            [=] { return Register(*car, plate.get()); }, Registered);
    });
}

// Changes the number of a car that is already registered, and only for one from the reserve. As in
// RegisterReserved, nothing happens to the plate until the last step.
void Swap(const CarPtr& car) {
    GosApp::PickReserve([car](auto& plate) {
        GosApp::Process(
            "Замена номеров", {"Заявление принято", "Сверка документов", "Выдача знаков"},
            [=] { return Game::SwapPlate(*car, *plate); }, "Номер заменён");
    });
}

// Only the wording is chosen here, at the moment the question opens: a fresh plate is handed in,
// an older one goes to the reserve. The change itself is left to Deregister once the player
// confirms.
void TakeOff(const CarPtr& car) {
    const auto text = Game::PlateFresh(*car)
                          ? Strings::Format(
                                "Номер выдан меньше {0} ч назад — он будет сдан в ГИБДД и в резерв не уйдёт. "
                                "Машина станет без номеров.",
                                {std::to_string(Game::PlateBindHours)})
                          : Strings::Format("Номер уйдёт в ваш резерв ({0}/{1}), машина станет без номеров.",
                                            {std::to_string(Game::S->plates.size()),
                                             std::to_string(Game::PlateReserveMax)});
    Phone::I->Alert(
        "Снять с учёта?", text,
        {{"Отмена", {}, Btn::Secondary},
         {"Снять", [car] { Phone::I->Res(Game::Deregister(*car), "Снято с учёта"); }, Btn::Danger}});
}

// One car --------------------------------------------------------------------------------------------------

void WithPlate(Ui& card, const CarPtr& car) {
    Ui row = card.In(card.Row());
    row.Plate(car->plateNum, car->plateReg, 210, Game::PlateKindOf(*car), false);
    row.Flex();
    const int32_t tier = Plates::Tier(Plates::Score(car->plateNum, car->plateReg));
    row.Chip(Data::At(Plates::TierNames(), tier), Plates::TierColor(tier));

    Ui buttons = card.In(card.Row(40, 8));
    // Swap can only offer plates from the reserve, so an empty one disables the button.
    buttons.FlexButton("Заменить номер · " + Fmt::Rub(Game::FeeSwap), [car] { Swap(car); }, Btn::Glass,
                       {.enabled = !Game::S->plates.empty(), .h = 40, .textSize = 14});
    buttons.FlexButton("Снять с учёта", [car] { TakeOff(car); }, Btn::Danger, {.h = 40, .textSize = 14});
}

void WithoutPlate(Ui& card, const CarPtr& car) {
    // Without a title the card stops at the link to the papers; neither the chips nor the
    // registration buttons are built.
    if (car->pts == Car::NoTitle) {  // before he pays for a policy
        card.Button("Нет ПТС · открыть документы", [car] { Links::CarDocs(car); }, Btn::Glass,
                    {.icon = Ic::Doc, .h = 44});
        return;
    }
    // The insurance is looked up for this car, the tax debt for the player as a whole, so the debt
    // chip is the same on all cards.
    const bool insured = Game::OsagoOk(*car), owes = Game::TotalTaxDebt() > TaxDebtLimit;
    Ui chips = card.In(card.Row(-1, 8));
    chips.Chip(insured ? "ОСАГО действует" : "Нет ОСАГО", insured ? Fine : GosApp::Red);
    chips.Chip(owes ? "Налоговый долг" : "Налоги в порядке", owes ? GosApp::Red : Fine);

    Ui buttons = card.In(card.Row(44, 8));
    // issuing is shared by all cards: while one car waits for its number, this button is disabled
    // and shows the waiting text on every card.
    buttons.FlexButton(issuing ? "Выдаём номер…" : "Новые номера", [car] { RegisterNew(car); },
                       {.enabled = insured && !issuing, .h = 44, .textSize = 15});
    // Doesn't depend on issuing, since a plate from the reserve needs no answer from the registry.
    // It does need insurance and at least one plate.
    buttons.FlexButton("Из резерва", [car] { RegisterReserved(car); }, Btn::Glass,
                       {.enabled = insured && !Game::S->plates.empty(), .h = 44, .textSize = 15});
    if (!insured)
        card.Button("Оформить ОСАГО", [car] { Links::CarDocs(car); }, Btn::Ghost,
                    {.icon = Ic::Shield, .h = 36, .textSize = 14});
}

void CarBox(Ui& ui, const CarPtr& car) {
    Ui card = GosApp::Box(ui, 14, 10);
    Ui row = card.In(card.Row(-1, 12));
    Lux::EmblemLE(row.Root, GosApp::M, Ic::Car, 40);
    row.TwoLine(Game::CarName(*car), "VIN " + Widgets::Vin(*car), 15);
    car->registered ? WithPlate(card, car) : WithoutPlate(card, car);
}

}  // namespace

void GosApp::RegPage(Ui& ui) {
    ui.Sub("Постановка на учёт — госпошлина " + Fmt::Rub(Game::FeeRegister) +
           " (номера, СТС, ПТС). Обязательно действующее ОСАГО. С номерами из резерва — " +
           Fmt::Rub(Game::FeeSwap) + ".");
    // An empty garage ends the page before the filters. An empty search result is dealt with after
    // them, so the player can still change what he has set.
    if (Game::S->cars.empty()) return ui.Empty(Ic::Car, "Нет автомобилей", "Купите машину на аукционе");
    Filters(ui);
    const auto cars = Shown();
    if (cars.empty()) return ui.Empty(Ic::Search, "Ничего не нашлось", "Смените раздел или очистите поиск.");
    // Only the unfolded part gets cards: with 50 cars and a page size of 20, 20 are built and
    // MoreButton is told 20 of 50.
    const int total = static_cast<int>(cars.size()), shown = std::min(total, Widgets::PageSize(ListKey));
    for (int i = 0; i < shown; i++) CarBox(ui, cars[static_cast<size_t>(i)]);
    Widgets::MoreButton(ui, ListKey, shown, total);
}
