/*
 * Builds the first page of the service station: a summary of the player's cars, a card for each
 * car on the shown part of the list, and customers' reviews. A car under repair gets its stages, a
 * progress bar and an ad that shortens the wait; an idle one gets a button that opens CarPage; any
 * other just names its state. Cards hold the shared car, so their live parts read its current
 * figures, while the page of repairs is given only the id and finds the car again. Nothing is kept
 * between builds here except the length of the list, which Widgets remembers under "sto.cars".
 */
#include "Apps/Sto/StoApp.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/Workshop.h"
#include "Game/Fmt.h"
#include "Game/Player/Reviews.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "UI/Dashboard.h"
#include "UI/Kit/Gradually.h"
#include "UI/Online/Ads.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

const Theme StoApp::th = ::Theme::Make("#EF4444", "#DC2626", "#450A0A", "#0B0707", "#181011")
                             .Luxe(&LuxMetal::Gunmetal, "#171113", "#060505");

void StoApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#120B0C", "#030202", {1, 0.25f, 0.25f, 0.08f}, {1, 1, 1, 0.03f}, Lux::Pattern::Ribs,
              White.WithAlpha(0.022f));
}

namespace {

constexpr int Page = 25;
// The limit itself is not worn: a car at 85 is left out of the count, one at 84.9 is in it.
constexpr float Worn = 85;  // below it a car asks for repair
const Color Green = Signal::Green, Yellow = Signal::Amber;

// Knows the station's payments only by the beginning of their title, so a payment titled otherwise
// drops out of the total. Spendings are negative and are subtracted to give a positive sum: −5 000
// and −3 000 make 8 000.
int64_t Spent() {
    int64_t spent = 0;
    for (auto& line : Game::S->txns)
        if (line->amount < 0 && line->title.starts_with("СТО")) spent -= line->amount;
    return spent;
}

// Without cars there is no mean, and the early return also keeps the division from having zero
// below.
std::string MeanCondition() {
    const auto& cars = Game::S->cars;
    if (cars.empty()) return "—";
    float sum = 0;
    for (auto& car : cars) sum += car->cond;
    return Fmt::Pct(sum / static_cast<float>(cars.size()));
}

void Welcome(Ui& ui) {
    const auto count = [](auto test) {
        return std::ranges::count_if(Game::S->cars, [&](auto& car) { return test(*car); });
    };
    const auto inRepair = count([](const Car& car) { return car.state == CarState::Sto; });
    // Only idle cars count as asking for repair, so one already in the box is not told of twice.
    const auto worn = count([](const Car& car) { return car.state == CarState::Idle && car.cond < Worn; });

    Ui hero = Kit::Hero(ui, "Автосервис · гарантия на работы", "Reduva",
                        "Ремонт под ключ без своих инструментов: диагностика, запчасти, контроль качества.",
                        Ic::Wrench, ui.T.accent, {"#EF4444", "#F97316", "#7F1D1D", "#0B0707"});
    auto pills = hero.Row(24, 6);
    Kit::Pill(pills, "★ 4,7", Yellow);
    Kit::Pill(pills, std::to_string(inRepair) + " в работе", ui.T.accent);
    if (worn > 0)
        Kit::Pill(pills,
                  std::to_string(worn) + Fmt::Plural(worn, " просит", " просят", " просят") + " ремонта",
                  White);
    Kit::Kpis(ui, {{"в боксах", std::to_string(inRepair), ui.T.accent},
                   {"средн. состояние", MeanCondition(), Green},
                   {"потрачено", Fmt::Short(Spent()), Yellow}});
}

// One car of the player's

int Urgency(const Car& car) {
    // Rank for the list: cars in repair, then idle ones with something to mend, then the rest.
    // Build sorts by condition within a rank, so idle cars at 40 and 70 stand in that order, and a
    // taxi at 30 comes after both.
    if (car.state == CarState::Sto) return 0;
    return car.state == CarState::Idle && car.cond < 100 ? 1 : 2;
}

// The stages of the work, drawn anew when the next one begins.
void Stages(Ui& card, const std::shared_ptr<Car>& car, double start) {
    static const std::vector<std::string> stages{"Приёмка и диагностика", "Заказ запчастей", "Ремонт",
                                                 "Контроль качества"};
    // The stage last drawn sits behind a shared pointer, so copies of this lambda agree on it. It
    // starts at −1, which is no stage, so the first call draws.
    auto show = [car, start, drawn = std::make_shared<int>(-1), list = card.In(card.Group())]() mutable {
        // The end is read from the car at each call, so a changed busyUntil moves the stages too.
        // At least one second is taken as the length, which avoids dividing by zero.
        const double part = (Game::Now() - start) / std::max(1.0, car->busyUntil - start);
        // Four equal quarters: work from 100 to 300, seen at 210, gives 0.55, times four is 2.2,
        // so stage 2. The clamp keeps the last stage once the time has run out.
        const int stage = std::clamp(static_cast<int>(static_cast<float>(part) * 4), 0, 3);
        if (*drawn == stage) return;
        *drawn = stage;
        U::Clear(list.Root);
        list.Timeline(stages, stage, StoApp::th.accent);
    };
    // Drawn at once, so that the card is not empty until the first live call.
    show();
    card.Live(show, 0.3f);
}

// SameRecord is taken before the ad starts and tested after it ends: if it no longer holds, the
// reward is dropped, since this car belongs to the game that was open before. The 600 are seconds,
// the ten minutes of the message.
void WatchToHurry(const std::shared_ptr<Car>& car) {
    Ads::Show("sto_skip", [car, same = Game::SameRecord()] {
        if (!same) return;
        Phone::I->Toast(Game::SkipSto(*car, 600) ? "Ремонт ускорен на 10 минут" : "Ремонт уже закончен");
        Phone::I->RefreshNow();
    });
}

void Repair(Ui& card, const std::shared_ptr<Car>& car) {
    // A start that is missing or not before the end cannot measure progress. The work is then
    // shown as if it had begun 300 seconds before its end, and the stages and the bar both use
    // that same start.
    const bool known = car->jobStart > 0 && car->jobStart < car->busyUntil;
    const double start = known ? car->jobStart : car->busyUntil - 300;
    Stages(card, car, start);
    Widgets::BusyProgress(card, start, car->busyUntil, car->busyWhat);
    card.In(card.Row(44, 8))
        .FlexButton("Реклама · −10 мин", [car] { WatchToHurry(car); }, Btn::Glass,
                    {.icon = Ic::Timer, .h = 44});
}

void CarCard(Ui& ui, const std::shared_ptr<Car>& car) {
    const bool inRepair = car->state == CarState::Sto;
    const Color color = Data::CondColor(car->cond);
    Ui card = Kit::Card(ui, inRepair ? ui.T.accent : color, 14, 10);
    Ui row = card.In(card.Row(-1, 12));
    auto picture = U::New("Picture", row.Root);
    U::LE(picture, {.h = 58, .w = 84, .flexW = 0});
    row.In(picture).Photo(car->model, car->color, 58, 12);
    Widgets::ConditionRing(row, car->cond, 54, 13);
    row.TwoLine(Game::CarName(*car), Data::CondPhrase(car->cond), 15);

    if (inRepair) return Repair(card, car);
    if (car->state != CarState::Idle) {
        card.W(Game::StateName(*car), 13, U::Wt::Medium, ui.T.sub);
        return;
    }
    // Takes the id rather than the car, so that CarPage looks it up whenever it is built and can
    // say that the car is gone.
    auto choose = [ui, id = car->id] { ui.Push("Ремонт", [id](Ui& page) { StoApp::CarPage(page, id); }); };
    card.Button("Выбрать ремонт", choose, Btn::Secondary, {.icon = Ic::Wrench, .h = 42, .textSize = 15});
}

}  // namespace

void StoApp::Build(Ui& ui) {
    Welcome(ui);
    Kit::Head(ui, "Машины", ui.T.accent);
    // A copy of the list: sorting it leaves the player's own order of cars alone.
    auto cars = Game::S->cars;
    if (cars.empty()) ui.Empty(Ic::Car, "Нет машин", "Привозите — починим.");
    std::ranges::stable_sort(cars, {}, [](auto& car) { return std::pair(Urgency(*car), car->cond); });
    const int total = static_cast<int>(cars.size());
    const int shown = std::min(Widgets::PageSize("sto.cars", Page), total);
    Ui list = ui.In(ui.Group(12));
    // The sorted list goes in by value, so an index means the same car whenever its card is built.
    Gradually(list, shown, [cars](Ui& part, int i) { CarCard(part, cars[static_cast<size_t>(i)]); });
    Widgets::MoreButton(ui, "sto.cars", shown, total, Page);

    Kit::Head(ui, "Отзывы клиентов", ui.T.accent);
    auto reviews = Reviews::For(ReviewKind::Sto, 77, 4.7f, 4);
    std::set<std::string> read;  // who repeats another's words comes last, where nobody sees him
    // insert reports false for a text already met, so A, B, A, C becomes A, B, C, A. The test
    // changes the set, which works because stable_partition applies it just once to each review.
    std::ranges::stable_partition(reviews, [&](auto& review) { return read.insert(review.text).second; });
    ui.Reviews(reviews, 4.7f, 77);
}
