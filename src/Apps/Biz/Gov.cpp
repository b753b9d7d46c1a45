// Work for the state: the builders' permit and brigades, running contracts and open orders. Between them the
// tenders of the company's cities.
#include <algorithm>

#include "Apps/Biz/BizApp.h"
#include "Apps/Biz/Tenders.h"
#include "Game/Company/Forms.h"
#include "Game/Company/GovContracts.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

using Job = std::shared_ptr<GovJob>;

const std::string& City(const GovJob& job) { return Game::RegionOf(job.region).city; }
std::string Left(double until) { return Game::TimeLeft(until); }

// Returns the hero so that Gov can put the registration button inside it when the company's form
// is still too low.
Ui Head(Ui& ui) {
    Ui hero = ui.In(ui.Hero(U::Hex("#123B37"), U::Hex("#041210"), 18));
    hero.W("ТЕНДЕРЫ И ГОСЗАКАЗ · ООО", 11, U::Wt::SemiBold, White.WithAlpha(0.7f));
    hero.Big("Торги, стройка и поставки", 22, White);
    hero.W(
        "Строительство: компания вкладывает материалы и зарплаты, бригады сдают объект — государство платит "
        "на 25–45% больше. Поставки: государство выкупает технику автобазы дороже рынка. Новые заказы — "
        "каждые 20 минут.",
        12, U::Wt::Regular, White.WithAlpha(0.8f));
    return hero;
}

void Builders(Ui& ui) {
    const auto& state = *Game::S;
    // The projection turns each shared pointer into its job, and the member pointer then serves as
    // the test. Open offers lie in the same list, so only the taken ones are counted.
    const auto building =
        std::ranges::count_if(state.govJobs, &GovJob::taken, [](auto& job) { return *job; });
    Ui grid = ui.In(ui.Grid(3, 66, 8));
    grid.Stat(Ic::Doc, "Допуск СРО", state.govSro ? "есть" : "нет",
              state.govSro ? BizApp::Green : BizApp::Red);
    grid.Stat(Ic::Users, "Бригады", Fmt::Plain(Game::BrigadesFree()) + "/" + Fmt::Plain(state.govBrigades),
              BizApp::Amber);
    grid.Stat(Ic::Building, "Объектов", Fmt::Plain(building), BizApp::Blue);
    // One purchase is offered at a time: the permit first, then brigades until BrigadeMax, after
    // which there is no button. The first brigade gets the primary style, since without one no
    // building contract that needs brigades can be taken.
    if (!state.govSro)
        ui.Button("Получить допуск СРО · " + Fmt::Short(Game::SroPrice),
                  [] { Phone::I->Res(Game::BuySro(), "Допуск СРО получен"); },
                  {.icon = Ic::Signature, .h = 46});
    else if (state.govBrigades < Game::BrigadeMax)
        ui.Button("Нанять бригаду · " + Fmt::Short(Game::BrigadePrice),
                  [] { Phone::I->Res(Game::HireBrigade(), "Бригада нанята"); },
                  state.govBrigades > 0 ? Btn::Glass : Btn::Primary, {.icon = Ic::Plus, .h = 44});
}

void Running(Ui& ui) {
    // A copy of the list, so filtering and sorting leave the order and the open offers in the
    // game's state alone. The jobs themselves are shared, not copied.
    auto jobs = Game::S->govJobs;
    std::erase_if(jobs, [](auto& job) { return !job->taken; });
    // The site that will be finished first comes first; equal times keep the order of the state's
    // list.
    std::ranges::stable_sort(jobs, {}, [](auto& job) { return job->ends; });
    if (!jobs.empty()) ui.Section("Строятся");
    for (auto& job : jobs) {
        Ui card = ui.In(ui.Card(14, 6));
        card.Root->SetName("Site" + Fmt::Plain(job->id));
        card.W(job->name + " · " + City(*job), 14, U::Wt::SemiBold);
        card.KV("Бригад", Fmt::Plain(job->brigades));
        card.KV("Оплата при сдаче", Fmt::Rub(Game::AfterBailiffs(job->price)), BizApp::Green);
        // The share of the building time that has passed. Taken at 100 and ending at 700, a job at
        // 250 gives 150 / 600 = 0.25. The divisor is at least 1, so a job with equal times doesn't
        // divide by zero.
        const auto done = [job] {
            return static_cast<float>((Game::Now() - job->takenAt) / std::max(1.0, job->ends - job->takenAt));
        };
        auto bar = card.Bar(done(), ui.T.accent, 6);
        auto line = card.W("Сдача через " + Left(job->ends), 12, U::Wt::Medium, ui.T.sub);
        // Captures by value: the handler outlives this loop and the local list, and its own shared
        // pointer keeps the job alive.
        card.Live([=] {
            line->SetText("Сдача через " + Left(job->ends));
            Ui::SetBar(bar, done());
        });
    }
}

// What the state pays for the vehicles that would go now; 0 when there are too few.
int64_t SupplySum(const Job& job) {
    // Counts the first units vehicles in the order SupplyCars gives them, each with its own pay
    // plus the bonus. Three that pay 100, 110 and 120 with a bonus of 10 make 360.
    const auto cars = Game::SupplyCars(*job);
    if (std::ssize(cars) < job->units) return 0;
    int64_t sum = 0;
    for (int32_t i = 0; i < job->units; i++)
        sum += Game::SupplyPay(*cars[static_cast<size_t>(i)]) + job->price;
    return sum;
}

std::string PlatesGo(const GovJob& job) {
    // Assumes a plate from each unit, whether or not the vehicle has one. With room for 50, a
    // reserve of 48 and an order of 3 give 51, so the player is warned.
    if (std::ssize(Game::S->plates) + job.units > Game::PlateReserveMax)
        return " В резерве мало места — лишние номера сдадут в ГИБДД.";
    auto cars = Game::SupplyCars(job);
    // Only cut, never lengthened: with two suitable vehicles for an order of three, a plain resize
    // would add an empty entry that the test below would dereference.
    cars.resize(std::min(cars.size(), static_cast<size_t>(job.units)));
    // A single registered vehicle with a fresh plate among those that go is enough for the longer
    // wording.
    const bool stay =
        std::ranges::none_of(cars, [](auto& car) { return car->registered && Game::PlateFresh(*car); });
    return stay ? " Номера вернутся в резерв."
                : " Номера вернутся в резерв, кроме выданных меньше " + Fmt::Plain(Game::PlateBindHours) +
                      " ч назад.";
}

void AskToSupply(const Job& job, int64_t sum) {
    auto supply = [=] {
        // The sum is worked out again on confirmation, because the fleet or its prices may have
        // changed while the question was open. If it differs from the one shown, TakeGov isn't
        // called and the player is told that the sum changed.
        const bool same = SupplySum(job) == sum;
        Phone::I->Res(same ? Game::TakeGov(*job) : Game::SumChanged, "Госзаказ выполнен");
    };
    Phone::I->Alert("Поставить технику?",
                    Fmt::Plain(job->units) + " шт. уйдут государству за " + Fmt::Rub(sum) + "." +
                        Game::BailiffsLeave(sum) + PlatesGo(*job),
                    {{"Отмена", {}, Btn::Ghost}, {"Поставить", supply}});
}

void Supply(Ui& card, const Job& job) {
    const auto cars = Game::SupplyCars(*job);
    const bool enough = std::ssize(cars) >= job->units;
    // This is 0 when there are too few vehicles, so the row with the payment is shown only if
    // enough holds.
    const int64_t sum = SupplySum(job);
    card.KV("Нужно", Fmt::Plain(job->units) + " шт. · без дела, состояние от 70%");
    card.KV("Бонус за единицу", Fmt::Rub(job->price), BizApp::Green);
    card.KV("Подходит из вашего парка", Fmt::Plain(std::ssize(cars)), enough ? BizApp::Green : BizApp::Red);
    if (enough) card.KV("Вы получите", Fmt::Rub(Game::AfterBailiffs(sum)), BizApp::Green);
    card.Button(enough ? "Поставить технику" : "Не хватает техники", [=] { AskToSupply(job, sum); },
                {.icon = Ic::Truck, .enabled = enough, .h = 42});
    card.Sub(
        "Цена — рынок +8%, но не больше чем на 15% дороже того, во что машина обошлась с ремонтом. Бонус — "
        "сверх этой цены.",
        11);
}

void Build(Ui& card, const Job& job) {
    const int32_t free = Game::BrigadesFree();
    const bool permit = Game::S->govSro, enough = free >= job->brigades;
    // Profit is counted from what is left after the bailiffs, so it can be negative on a paying
    // contract. A cost of 1 000 with 1 300 left gives +300; with 900 left it gives −100 and turns
    // red.
    const int64_t pay = Game::AfterBailiffs(job->price), profit = pay - job->cost;
    card.KV("Вложить сейчас", Fmt::Rub(job->cost));
    card.KV("Оплата при сдаче", Fmt::Rub(pay), BizApp::Green);
    card.KV("Прибыль", Fmt::RubSigned(profit), profit < 0 ? BizApp::Red : BizApp::Green);
    card.KV("Бригад · срок", Fmt::Plain(job->brigades) + " · " + Fmt::Timer(job->ends));
    // The label names the first obstacle: the permit, then the brigades. The button is enabled
    // only when both conditions hold.
    card.Button(!permit  ? "Нужен допуск СРО"
                : enough ? "Взять контракт"
                         : "Свободных бригад " + Fmt::Plain(free) + " из " + Fmt::Plain(job->brigades),
                [job] { Phone::I->Res(Game::TakeGov(*job), "Контракт взят — бригады выехали"); },
                {.icon = Ic::Gavel, .enabled = permit && enough, .h = 42});
    card.Sub("Один объект из десяти проверка принимает с замечаниями: −15% оплаты.", 11);
}

void Offer(Ui& ui, const Job& job) {
    const bool building = job->kind == Game::GovBuilding;
    Ui card = ui.In(ui.Card(14, 6));
    card.Root->SetName("Order" + Fmt::Plain(job->id));
    Ui row = card.In(card.Row(-1, 12));
    const Ic vehicle = job->vehKind == CarModel::Bus ? Ic::Bus : Ic::Truck;
    row.IconBadge(building ? Ic::Building : vehicle, building ? BizApp::Amber : BizApp::Blue, 40);
    // Used for the first drawing and for each update, so the two can't drift apart in wording.
    const auto text = [job] { return City(*job) + " · заявка ещё " + Left(job->offerUntil); };
    // The subtitle is found by its position, as the second child of the two-line block. A change
    // in the layout of TwoLine has to be followed here.
    auto line = row.TwoLine(job->name, text(), 14)->Child(1)->Get<Text>();
    card.Live([=] { line->SetText(text()); }, 0.5f);
    if (building)
        Build(card, job);
    else
        Supply(card, job);
}

}  // namespace

void BizApp::Gov(Ui& ui) {
    Ui hero = Head(ui);
    // The sections below are for a limited company. Any lower form gets the way to registration
    // and the page ends there.
    if (Game::S->bizForm < Game::LimitedCompany) {
        hero.Button("Нужно ООО — оформить в «Госслуге»", [] { Phone::I->OpenApp(AppId::Gos); }, Btn::Glass,
                    {.icon = Ic::Doc, .h = 44});
        return;
    }
    Builders(ui);
    TenderUi::Section(ui);
    ui.Section("Госзаказ");
    Running(ui);
    // Read once, so the number in the heading and the cards below come from the same list.
    const auto offers = Game::GovOffers();
    ui.Section("Открытые заказы · " + Fmt::Plain(std::ssize(offers)));
    if (offers.empty()) ui.Sub("Заказы закончились — новые появятся в течение 20 минут.", 12);
    for (auto& offer : offers) Offer(ui, offer);
}
