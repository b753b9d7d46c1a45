// Insurance for all cars at once, and how long a policy is to last.
#include <algorithm>

#include "Apps/Gos/GosApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Format;

namespace {

// Shared by the purchase from the page and by KaskoForAll, which both issue several policies at
// once.
const std::vector<std::string> KaskoSteps{"Осмотр по фото", "Оценка стоимости", "Выпуск полисов"};

// Cars that lack one kind of policy, and what it costs for all of them.
struct Uninsured {
    // True for ОСАГО, false for КАСКО. It decides which price is asked for and which policy is
    // bought.
    bool osago;
    int32_t days;
    List<Car> cars;
    // The total at the moment of creation, unless one is passed in. It must stay the last field:
    // members are initialised in order, and Total() reads the three above.
    int64_t told = Total();  // on its button

    // Gives a new group with its own `told`, computed for that part alone, so its button and its
    // later check use the part's price. Every car that is not Ordinary counts as heavy.
    Uninsured Only(bool heavy) const {
        List<Car> some;
        std::ranges::copy_if(cars, std::back_inserter(some), [heavy](auto& car) {
            return (Game::M(*car).kind != CarModel::Ordinary) == heavy;
        });
        return {osago, days, some};
    }
    // Computed afresh at each call from the present worth of the cars, which is what makes the
    // comparison with `told` meaningful.
    int64_t Total() const {
        int64_t total = 0;
        for (auto& car : cars)
            total += Game::PolicyCost(osago ? Game::OsagoCost(*car) : Game::KaskoCost(*car), days);
        return total;
    }
    std::string Count() const { return std::to_string(cars.size()); }
    bool Dearer() const { return Total() > told; }  // a repair has ended since: now a car is worth more
    // Only a rise stops the purchase. If the price has fallen since, it goes on at the lower one.
    // An empty string means success.
    std::string Buy() const { return Dearer() ? Game::SumChanged : GosApp::InsureAll(cars, osago, days); }
};

Uninsured Without(bool osago) {
    List<Car> cars;
    for (auto& car : Game::S->cars)
        if (osago ? !Game::OsagoOk(*car) : !Game::KaskoOk(*car)) cars.push_back(car);
    // The term is fixed here together with the cars. A group made before the player picks another
    // term keeps the old one, so the page has to be rebuilt after each pick.
    return {osago, GosApp::nextPolicy->days, cars};
}

void BuyOsago(const Uninsured& cars) {
    // The group is captured by copy, because the purchase runs only after the sheet has passed its
    // steps, when the page may have been rebuilt.
    GosApp::Process(
        "Оформление ОСАГО", {"Расчёт КБМ", "Проверка в базе РСА", "Выпуск полисов"},
        [cars] { return cars.Buy(); }, "Полисы ОСАГО оформлены");
}

void BuyKasko(const Uninsured& cars) {
    GosApp::Process("Оформление КАСКО", KaskoSteps, [cars] { return cars.Buy(); }, "Полисы КАСКО оформлены");
}

void BuyBoth(const Uninsured& osago, const Uninsured& kasko) {
    auto buy = [osago, kasko] {
        // The price of КАСКО is checked before ОСАГО is bought, so a changed sum stops both before
        // anything is spent. КАСКО follows only if ОСАГО had no refusal, and a refusal at that
        // point does not undo the ОСАГО already bought. A group without cars costs 0 and passes,
        // so this also works when just one kind is missing.
        auto refusal = kasko.Dearer() ? Game::SumChanged : osago.Buy();
        return refusal.empty() ? kasko.Buy() : refusal;
    };
    GosApp::Process("Страхование автопарка", {"Расчёт", "Проверка в базе РСА", "Выпуск полисов"}, buy,
                    "Все машины застрахованы");
}

// Only a part of the cars, when there are passenger cars and vehicles of the depots among them.
void SplitButtons(Ui& ui, const Uninsured& kasko) {
    const auto cars = kasko.Only(false), heavy = kasko.Only(true);
    // With one part empty the other would be the whole group, and its button would repeat the one
    // for all cars.
    if (cars.cars.empty() || heavy.cars.empty()) return;
    auto button = [&](const std::string& which, const Uninsured& some, Ic icon) {
        ui.Button("КАСКО только " + which + " · " + some.Count() + " · " + Fmt::Short(some.Total()),
                  [some] { BuyKasko(some); }, Btn::Glass, {.icon = icon, .h = 42, .textSize = 13});
    };
    button("легковым", cars, Ic::Car);
    button("технике с баз", heavy, Ic::Truck);
}

void AskTerm(const Ui& ui) {
    Widgets::AmountSheet(
        "Срок полиса",
        "Сколько игровых дней будет действовать полис: от 1 до 360. От 90 дней — скидка 5%, от 180 — 10%, от "
        "360 — 15%.",
        Game::PolicyMaxDays, 1,
        [refresh = ui.Refresh](int64_t days) {
            // Clamped while still 64 bits wide and narrowed afterwards, so a huge input ends at
            // the maximum and does not wrap around.
            GosApp::nextPolicy->days =
                static_cast<int32_t>(std::clamp<int64_t>(days, 1, Game::PolicyMaxDays));
            refresh();
        },
        &ui.T, "дн.");
}

// Serves only the text under the picker; prices come from the game's own functions, so the two
// must be kept in step. 89 days give 0, 90 give 5, 180 give 10 and 360 give 15.
int32_t Discount(int32_t days) { return days < 90 ? 0 : days < 180 ? 5 : days < 360 ? 10 : 15; }

}  // namespace

void GosApp::TermPicker(Ui& ui) {
    // The position in Terms is also the position of the segment: 180 is found at index 2 and
    // lights up the third. A term like 45 is not found, so -1 is passed and the button below names
    // it. The labels must keep the order of Terms.
    const auto preset = std::ranges::find(Terms, nextPolicy->days);
    const bool custom = preset == Terms.end();
    ui.Segments({"30 дней", "90", "180", "360"}, custom ? -1 : static_cast<int>(preset - Terms.begin()),
                [refresh = ui.Refresh](int picked) {
                    nextPolicy->days = Terms[static_cast<size_t>(picked)];
                    refresh();
                });
    const auto days = std::to_string(nextPolicy->days);
    ui.Button(custom ? "Свой срок: " + days + " дн. · изменить" : "Свой срок — от 1 до 360 дней",
              [ui] { AskTerm(ui); }, Btn::Glass, {.icon = Ic::Edit, .h = 40});
    auto about = "Полис на " + Fmt::GameDays(nextPolicy->days);
    if (Discount(nextPolicy->days) > 0)
        about += " · скидка " + std::to_string(Discount(nextPolicy->days)) + "% к цене за 30 дней";
    ui.Sub(about + ". Действующий полис продлевается от даты окончания. Когда машина продана, полис сгорает.",
           12);
}

void GosApp::PolicyButton(Ui& ui, const std::shared_ptr<Car>& car, bool kasko) {
    const std::string name = kasko ? "КАСКО" : "ОСАГО", most = std::to_string(Game::PolicyMaxDays);
    const double until = kasko ? car->kaskoUntil : car->osagoUntil;
    // Leaves before any price is asked for; the button is there only to inform and cannot be
    // pressed.
    if (Game::Vip()) {
        ui.Button("VIP: " + name + " оформляется само", {}, Btn::Secondary,
                  {.icon = Ic::Shield, .enabled = false, .h = 46, .textSize = 14});
        return;
    }
    // The days that can really be added, which may be fewer than chosen when the policy already
    // reaches far ahead. Below 1 there is nothing to sell.
    const int32_t days = Game::PolicyAdd(until, nextPolicy->days);
    if (days < 1) {
        ui.Button(name + " оплачено на " + most + " дней вперёд", {}, Btn::Secondary,
                  {.icon = Ic::Shield, .enabled = false, .h = 46, .textSize = 14});
        return;
    }
    // A function and not a number, because it is called twice: now for the label, and again at the
    // purchase with the car's worth and policy of that time.
    auto cost = [car, kasko] {
        return kasko ? Game::PolicyAddCost(Game::KaskoCost(*car), car->kaskoUntil, nextPolicy->days)
                     : Game::PolicyAddCost(Game::OsagoCost(*car), car->osagoUntil, nextPolicy->days);
    };
    const int64_t price = cost();
    const auto steps =
        kasko ? std::vector<std::string>{"Осмотр по фото", "Оценка стоимости", "Выпуск полиса"}
              : std::vector<std::string>{"Расчёт КБМ", "Проверка в базе РСА", "Выпуск электронного полиса"};
    // Captures the price that was shown, but not nextPolicy, which is static: the term is read
    // when the purchase runs. A higher cost refreshes the page and refuses; an equal or lower one
    // goes through.
    auto buy = [=, refresh = ui.Refresh]() -> Game::Refusal {
        if (cost() > price) {  // its repair has ended since: now it is worth more
            refresh();
            return Game::SumChanged;
        }
        return kasko ? Game::BuyKasko(*car, nextPolicy->days) : Game::BuyOsago(*car, nextPolicy->days);
    };
    ui.Button((until > Game::Now() ? "Продлить · " : "Оформить · ") + std::to_string(days) + " дн. · " +
                  Fmt::Rub(price),
              [=] { Process("Оформление " + name, steps, buy, "Полис " + name + " оформлен"); },
              kasko ? Btn::Glass : Btn::Primary, {.icon = Ic::Shield, .h = 46});
    // Explains why the button offers less than was picked: with 90 chosen and room for only 20, it
    // says that 20 can be added now.
    if (days < std::clamp(nextPolicy->days, 1, Game::PolicyMaxDays))
        ui.Sub(Strings::Format("Полис действует не больше {0} дней вперёд — сейчас можно добавить {1} {2}.",
                               {most, std::to_string(days), Fmt::Plural(days, "день", "дня", "дней")}),
               12);
}

void GosApp::KaskoForAll(const List<Car>& cars, int64_t price) {
    Process(
        "Оформление КАСКО", KaskoSteps,
        [kasko = Uninsured{false, Terms.front(), cars, price}]() mutable {
            // Done before Buy, so that dropped cars neither count in the price check nor get a
            // policy. The lambda is mutable because it shortens its own copy of the list.
            std::erase_if(kasko.cars, [](auto& car) {  // some may be sold or insured by now
                return !Game::Has(Game::S->cars, *car) || Game::KaskoOk(*car);
            });
            return kasko.Buy();
        },
        "Полисы КАСКО оформлены");
}

std::string GosApp::InsureAll(const List<Car>& cars, bool osago, int32_t days) {
    size_t insured = 0;
    for (auto& car : cars) {
        // Checked again for each car, as one may have been insured since the list was made. It is
        // then not paid for twice but still counts as done.
        if (osago ? !Game::OsagoOk(*car) : !Game::KaskoOk(*car)) {
            const auto refusal = osago ? Game::BuyOsago(*car, days) : Game::BuyKasko(*car, days);
            // Stops at the first refusal and keeps the policies bought so far. If the third of 5
            // cars is refused, the text says 2 of 5 and gives the reason.
            if (!refusal.empty())
                return Format("Оформлено {0} из {1}: {2}",
                              {std::to_string(insured), std::to_string(cars.size()), refusal});
        }
        insured++;
    }
    return "";
}

void GosApp::InsureAllPage(Ui& ui) {
    // Both groups are made once, so the rows, the buttons and the purchases behind them share the
    // same cars and sums.
    const auto osago = Without(true), kasko = Without(false);
    const int64_t osagoTotal = osago.Total(), kaskoTotal = kasko.Total(), money = Game::S->account;
    if (Game::Vip()) ui.Sub("У VIP ОСАГО и КАСКО оформляются сами на 360 дней — платить не нужно.");
    ui.Section("Срок полисов");
    TermPicker(ui);

    Ui box = Box(ui, 14, 6);
    box.KV("Без ОСАГО", osago.Count() + " · " + Fmt::Rub(osagoTotal));
    box.KV("Без КАСКО", kasko.Count() + " · " + Fmt::Rub(kaskoTotal));
    ui.Sub(Game::KaskoPaysFor, 12);

    // Disabled when no car lacks the policy or the account does not cover the total. Only the
    // account is compared here, not cash.
    ui.Button("ОСАГО на все · " + Fmt::Short(osagoTotal), [osago] { BuyOsago(osago); },
              {.icon = Ic::Shield, .enabled = !osago.cars.empty() && money >= osagoTotal, .h = 46});
    ui.Button("КАСКО на все · " + Fmt::Short(kaskoTotal), [kasko] { BuyKasko(kasko); }, Btn::Glass,
              {.icon = Ic::Shield, .enabled = !kasko.cars.empty() && money >= kaskoTotal, .h = 46});
    // One missing kind is enough for the joint button, but the account must cover both sums
    // together. With 10 and 90 due and 95 on the account, each single button works and this one
    // does not.
    const bool any = !osago.cars.empty() || !kasko.cars.empty();
    ui.Button("ОСАГО и КАСКО на все · " + Fmt::Short(osagoTotal + kaskoTotal), [=] { BuyBoth(osago, kasko); },
              Btn::Glass, {.icon = Ic::Check, .enabled = any && money >= osagoTotal + kaskoTotal, .h = 46});
    SplitButtons(ui, kasko);
    ui.Sub(
        "Полис на одну машину или единицу техники — в её документах («Документы» или «Моя Автобаза» → "
        "«Базы»).",
        11);
}
