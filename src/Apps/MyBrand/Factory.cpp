// Factories, what is on their conveyor, and the next batch.
#include <algorithm>

#include "Apps/MyBrand/MyBrandApp.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Net/Sync/Inbox.h"
#include "UI/Online/Ads.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using CustomCars::FactoryOf, CustomCars::MostFactories, CustomCars::TimeToBuild;
using Strings::Format;

namespace {

using App = MyBrandApp;

// ChooseSize draws one segment per entry and reads the picked index straight back from this array,
// so labels and sizes can't drift apart. The first entry is also what it marks when the remembered
// size isn't found here.
constexpr std::array<int32_t, 4> Batches{1, 5, 10, CustomCars::LargestBatch};
constexpr std::array<Color, 3> KindColors{App::Green, App::Blue, App::Gold};

// The player's choice for the next batch, kept outside the page so that a redraw doesn't lose it.
// The starting model 0 needn't exist: NewBatch replaces an id that the brand doesn't have with its
// first model.
struct Next {
    int64_t model = 0;
    int32_t qty = 1;
};
Game::OfPlayer<Next> next;
Game::OfPlayer<double> asked;   // when a batch that is due was last looked for
constexpr double AskAgain = 3;  // seconds

// Clamping keeps the index inside the three colours: kind 5 is shown as kind 2, and -1 as kind 0.
Color ColorOfKind(int32_t kind) { return KindColors[size_t(std::clamp(kind, 0, 2))]; }

// Adds up the hourly rates, so two factories of one kind count twice. Without factories the sum is
// 0, which the code below must treat apart wherever it would divide by capacity.
int32_t Capacity(const NBrand& brand) {
    int32_t sum = 0;
    for (auto& factory : brand.factories) sum += FactoryOf(factory.kind).rate;
    return sum;
}

void Welcome(Ui& ui, const NBrand& brand, int32_t capacity) {
    Ui hero = ui.In(ui.Hero(U::Hex("#1E293B"), U::Hex("#0B0C10")));
    hero.W("Производство " + Strings::Literal(brand.name), 22, U::Wt::Bold, White);
    if (capacity < 1)
        hero.W("Заводов пока нет — постройте первый", 14, U::Wt::SemiBold, App::Gold);
    else
        hero.W(Format("Мощность заводов: {0} {1} в час",
                      {Fmt::Plain(capacity), capacity == 1 ? "машина" : "машин"}),
               14, U::Wt::SemiBold, App::Green);
}

// Returns the card and not the row, so that the caller's button lands under the badge and the two
// lines.
Ui Badged(Ui& ui, Color color, float size, const std::string& title, const std::string& sub) {
    Ui card = ui.In(ui.Card(14, 6));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Factory, color, size);
    row.TwoLine(title, sub, 15);
    return card;
}

// Building and selling -------------------------------------------------------------------------------------

void Build(int32_t kind) {
    // This runs from the question's button, some time after the page was drawn, so the brand is
    // fetched anew and the limit on factories is checked once more.
    const auto brand = App::Mine();
    if (!brand) return;
    if (std::ssize(brand->factories) >= MostFactories)
        return Phone::I->Toast("Не больше " + Fmt::Plain(MostFactories) + " заводов на марку", true);
    const auto& what = FactoryOf(kind);
    // The first text names the expense and the second a refund of it. The factory goes to the
    // region the player is in at this moment.
    App::asking.Pay({what.price, "Строительство: " + std::string(what.name) + " " + brand->name,
                     "Возврат: строительство"},
                    "/api/brand/factory", NBFactoryReq{.kind = kind, .region = Game::S->region}, [](auto&) {
                        Sfx::Win();
                        Phone::I->Toast("Завод построен!");
                    });
}

void ToBuild(Ui& ui, const NBrand& brand) {
    ui.Section("Заводы");
    for (int32_t kind = 0; kind < int32_t(CustomCars::Factories.size()); kind++) {
        const auto& what = FactoryOf(kind);
        // How many of this kind the brand owns; the title gets "× 2" for two and nothing for none.
        const auto own =
            std::ranges::count_if(brand.factories, [=](auto& factory) { return factory.kind == kind; });
        Ui card =
            Badged(ui, ColorOfKind(kind), 42, what.name + (own > 0 ? " × " + Fmt::Plain(own) : std::string()),
                   Format("{0} маш./час · {1}", {Fmt::Plain(what.rate), Fmt::Short(what.price)}));
        // What the player still lacks: a price of 500 with 300 to spend gives 200. Zero or less
        // means that he can pay.
        const int64_t missing = what.price - Game::Spendable();
        const bool full = std::ssize(brand.factories) >= MostFactories;
        // The cases run from the most pressing to the least, and the button is enabled just when
        // the last label, "Построить", is shown. A new obstacle has to go both into this chain and
        // into .enabled.
        card.Button(
            App::asking   ? "Подождите…"
            : full        ? "Все " + Fmt::Plain(MostFactories) + " мест заняты"
            : missing > 0 ? "Не хватает " + Fmt::Short(missing)
                          : "Построить",
            [kind, &what] {
                // The tap comes after this loop has ended, so kind is copied, while what is held
                // by reference: FactoryOf has to return an entry that outlives the page, not a
                // temporary.
                Phone::I->Alert(
                    "Построить «" + std::string(what.name) + "»?",
                    "Стоимость: " + Fmt::Rub(what.price) + "\nЗавод будет собирать " + Fmt::Plain(what.rate) +
                        " маш./час." + Game::BesidesAccount(what.price),
                    {{"Отмена", {}, Btn::Ghost}, {"Построить", [kind] { Build(kind); }, Btn::Primary}});
            },
            Btn::Glass,
            {.icon = Ic::Plus, .enabled = !full && missing <= 0 && !App::asking, .h = 40, .textSize = 14});
    }
}

void Sell(const NBFactory& factory) {
    // Half the price in whole roubles, rounded down. It serves the message alone: the request
    // carries just the factory's id.
    const int64_t price = FactoryOf(factory.kind).price / 2;
    App::asking.Ask("/api/brand/factory/sell", NBFactoryReq{.id = factory.id}, [price](auto&) {
        Sfx::Cash();
        // The message sends the player to his inbox for the money, so the inbox is polled first
        // instead of waiting for its next turn.
        NetGame::PollInbox();
        Phone::I->Toast("Завод продан: +" + Fmt::Short(Game::AfterBailiffs(price)) + " во входящих");
    });
}

void Own(Ui& ui, const NBrand& brand) {
    if (brand.factories.empty()) return;
    ui.Section("Ваши заводы");
    // Sorted in a copy, as the brand is shared and const. Higher kinds come first, and the stable
    // sort leaves factories of one kind in the order in which the brand lists them.
    auto factories = brand.factories;
    std::ranges::stable_sort(factories, std::greater(), &NBFactory::kind);
    // The last factory can't be sold while batches are on the conveyor, since nothing would be
    // left to build them. With two factories either may go, even with a full queue.
    const bool needed = factories.size() == 1 && !brand.queue.empty();
    for (auto& factory : factories) {
        const auto& kind = FactoryOf(factory.kind);
        Ui card = Badged(ui, ColorOfKind(factory.kind), 38, kind.name,
                         Format("{0} маш./час · построен {1}",
                                {Fmt::Plain(kind.rate), Clock::Format(double(factory.built), "dd.MM.yyyy")}));
        // The action takes the factory by value, because the sorted copy it comes from is gone by
        // the time of the tap.
        card.Button(
            App::asking ? "Подождите…"
            : needed    ? "Нельзя: на конвейере машины"
                        : "Продать за " + Fmt::Short(kind.price / 2),
            [factory, &kind] {
                Phone::I->Alert(
                    "Продать «" + std::string(kind.name) + "»?",
                    Format("Вы получите {0} — половину цены завода. Мощность производства уменьшится на {1} "
                           "маш./час.",
                           {Fmt::Rub(kind.price / 2), Fmt::Plain(kind.rate)}) +
                        Game::BailiffsLeave(kind.price / 2),
                    {{"Отмена", {}, Btn::Ghost}, {"Продать", [factory] { Sell(factory); }, Btn::Danger}});
            },
            Btn::Glass, {.icon = Ic::Cash, .enabled = !needed && !App::asking, .h = 40, .textSize = 14});
    }
}

// The conveyor ---------------------------------------------------------------------------------------------

void Boost() {
    const auto brand = App::Mine();
    if (!brand) return;
    // The pause is checked before the advert, so that nobody watches one for a boost that isn't
    // due yet.
    if (const double left = App::PauseLeft(brand->boostAt); left > 0)
        return Phone::I->Toast("Следующее ускорение конвейера — через " + Fmt::Timer(left));
    // The request is sent from the callback that the advert gets, not next to the call, so the
    // boost depends on the advert reporting back.
    Ads::Show("brand_boost", [] {
        App::asking.Ask("/api/brand/boost", NEmpty(), [](auto&) {
            Sfx::Win();
            Phone::I->Toast("Конвейер ускорен на " + Fmt::Plain(CustomCars::HurriedBy / 60) + " минут");
        });
    });
}

// Draws one batch with a countdown that updates itself in place, without a redraw of the page.
void Batch(Ui& ui, const NBrand& brand, const NBModel& model, const NBQueue& batch, int32_t capacity) {
    Ui card = ui.In(ui.Card(14, 6));
    card.W(Format("{0} {1} × {2}",
                  {Strings::Literal(brand.name), Strings::Literal(model.name), Fmt::Plain(batch.qty)}),
           15, U::Wt::SemiBold);
    auto status = card.Label("", 13, ui.T.sub);
    auto bar = card.Bar(0, App::Gold, 6);
    // Seconds this batch needs at today's capacity: 10 cars at 20 an hour take 10 * 3600 / 20 =
    // 1800. The inner max avoids dividing by zero capacity, and the outer one keeps the bar's
    // divisor at 1 or more.
    const double takes = std::max(1.0, batch.qty * 3600.0 / std::max(capacity, 1));
    // Everything the countdown needs is copied, readyAt included, since batch refers to Conveyor's
    // local queue and the countdown outlives that.
    auto show = [=, readyAt = batch.readyAt] {
        const double left = double(readyAt - NetUi::Now());
        status->SetText(left > 0 ? "Готово через " + Fmt::Timer(left) : "Готово — партия на складе");
        // The share that is done: with 450 of 1800 seconds left the bar stands at 0.75. Past the
        // deadline left is negative, and the max holds the bar at full.
        Ui::SetBar(bar, float(1 - std::max(0.0, left) / takes));
        // A batch that is due makes the data expire, so that the server's view of it is fetched.
        // This repeats while the card still shows it as due, but not within AskAgain seconds of
        // the last time. All cards share asked, so two batches due together cause one request for
        // fresh data and not two.
        if (left > 0 || Clock::Now() - *asked < AskAgain) return;
        *asked = Clock::Now();
        App::data.Expire();
    };
    // Called once by hand so that the label and the bar are filled from the start and not at the
    // first tick.
    show();
    card.Live(show, 1);
}

void Conveyor(Ui& ui, const NBrand& brand, int32_t capacity) {
    if (brand.queue.empty()) return;
    ui.Section("На конвейере");
    App::HurryButton(
        ui,
        {brand.boostAt, "Реклама · ускорить выпуск на " + Fmt::Plain(CustomCars::HurriedBy / 60) + " мин",
         "Ускорить выпуск можно через ", Btn::Glass, 44},
        Boost);
    auto queue = brand.queue;
    // Soonest first, again in a copy of the shared brand's queue.
    std::ranges::stable_sort(queue, {}, &NBQueue::readyAt);
    // A batch whose model the brand no longer lists gets no card, though BusyUntil still counts
    // the time it takes.
    for (auto& batch : queue)
        if (const auto model = App::ModelOf(brand, batch.model)) Batch(ui, brand, *model, batch, capacity);
}

// The next batch -------------------------------------------------------------------------------------------

// The brand's buyer pays for each car what it has cost: from the account alone, since it returns there.
std::string TooPoor(int64_t cost) { return Game::AccountRefuses(cost, "Не хватает на счёте"); }

void Start(const NBrand& brand, const NBModel& model, int32_t qty) {
    // An empty text from TooPoor means that the account can pay. It is asked again at the tap,
    // because the balance may have changed since the button was drawn.
    if (auto refused = TooPoor(model.cost * qty); !refused.empty()) return Phone::I->Toast(refused, true);
    App::asking.Pay(
        {model.cost * qty, Format("Производство: {0} × {1} {2}", {Fmt::Plain(qty), brand.name, model.name}),
         "Возврат: производство"},
        "/api/brand/produce", NBProduceReq{.model = model.id, .qty = qty}, [](auto&) {
            Sfx::Cash();
            Phone::I->Toast("Партия запущена");
        });
}

void ChooseModel(Ui& ui, const NBrand& brand) {
    auto list = ui.List();
    // What remains of the run counts queued cars as already used: a limit of 1000 with 50 queued
    // and 200 made leaves 750. NewBatch works with the same sum.
    for (auto& model : brand.models) {
        const bool chosen = model.id == next->model;
        list.Item(
            Ic::Car, chosen ? App::Gold : App::Idle, Strings::Literal(model.name),
            Format("себестоимость {0} · осталось\u00A0выпустить\u00A0{1}",
                   {Fmt::Short(model.cost), Fmt::Num(model.limit - model.queued - model.made)}),
            chosen ? "✓" : "",
            [id = model.id, refresh = ui.Refresh] {
                // The redraw matters here: cost, deadline and the button's label below all follow
                // from the chosen model.
                next->model = id;
                refresh();
            },
            App::Gold);
    }
}

void ChooseSize(Ui& ui) {
    std::vector<std::string> sizes;
    for (const int32_t size : Batches) sizes.push_back(Fmt::Plain(size) + " шт.");
    // Finds the segment to mark from the remembered size, so that the control shows the same
    // choice after a redraw.
    const auto at = std::ranges::find(Batches, next->qty);
    ui.Segments(sizes, at == Batches.end() ? 0 : int(at - Batches.begin()),
                [refresh = ui.Refresh](int picked) {
                    next->qty = Batches[size_t(picked)];
                    refresh();
                });
}

// A new batch waits for those that are on the conveyor.
int64_t BusyUntil(const NBrand& brand) {
    // Takes the latest readyAt, whatever the order of the queue. An empty queue gives 0, a moment
    // long past, so NewBatch then shows no countdown for the queue.
    int64_t until = 0;
    for (auto& batch : brand.queue) until = std::max(until, batch.readyAt);
    return until;
}

// Takes the shared pointer and not a plain reference, because the start button's action keeps it:
// the brand must stay alive until the tap, even if newer data has replaced it.
void NewBatch(Ui& ui, const App::BrandPtr& brand, int32_t capacity) {
    ui.Section("Запустить партию");
    if (brand->models.empty()) {
        ui.Sub("Сначала разработайте модель во вкладке «Мой салон».");
        return;
    }
    // Must come before the next line, which dereferences ModelOf without a check. It can rely on
    // models[0], as a brand without models has returned above.
    if (!App::ModelOf(*brand, next->model)) next->model = brand->models[0].id;
    const NBModel model = *App::ModelOf(*brand, next->model);
    ChooseModel(ui, *brand);
    ChooseSize(ui);

    // The size is cut to what remains: 10 chosen with 4 left gives 4, and nothing left gives 0,
    // which disables the button. next->qty itself stays at 10, so a model with more left gets the
    // full choice again.
    const int32_t left = model.limit - model.queued - model.made,
                  qty = std::min(next->qty, std::max(left, 0));
    const int64_t cost = model.cost * qty;
    Ui card = ui.In(ui.Card(14, 4));
    card.KV("Партия", Fmt::Plain(qty) + " шт.");
    card.KV("Стоимость сборки", Fmt::Rub(cost), App::Red);
    // TimeToBuild is skipped without factories, as there is no rate to build at; 0 then also hides
    // the line about the queue.
    const int64_t takes = capacity < 1 ? 0 : TimeToBuild(qty, capacity), busy = BusyUntil(*brand);
    card.KV("Срок", capacity < 1 ? "нужен завод" : Fmt::Timer(double(takes)));
    // Waiting time plus own time: a queue that ends in 600 seconds and a batch of 1800 show 2400.
    // The max stops the first part at 0, so the value stays at 1800 once the queue's time has
    // passed.
    if (takes > 0 && busy > NetUi::Now())
        card.KVLive("Готово с учётом очереди через",
                    [=] { return Fmt::Timer(double(std::max(busy - NetUi::Now(), int64_t{0}) + takes)); });
    const auto poor = TooPoor(cost);
    // An empty batch would cost 0 and pass the check of the account, so qty is tested separately.
    const bool can = capacity >= 1 && qty >= 1 && poor.empty();
    ui.Button(App::asking     ? "Подождите…"
              : left < 1      ? "Тираж выпущен полностью"
              : capacity == 0 ? "Постройте завод"
              : !poor.empty() ? poor
                              : "Запустить за " + Fmt::Short(cost),
              [=] { Start(*brand, model, qty); },
              {.icon = Ic::Factory, .enabled = can && !App::asking, .h = 52});
}

}  // namespace

// Draws the tab from one snapshot: brand is held to the end, and capacity is summed once and
// handed on, so the sections can't disagree with each other.
void MyBrandApp::Factory(Ui& ui) {
    const auto brand = Mine();
    if (!brand)
        return ui.Empty(Ic::Factory, "Нет марки", "Сначала зарегистрируйте бренд во вкладке «Мой салон».");
    const int32_t capacity = Capacity(*brand);
    Welcome(ui, *brand, capacity);
    ToBuild(ui, *brand);
    Own(ui, *brand);
    Conveyor(ui, *brand, capacity);
    NewBatch(ui, brand, capacity);
}
