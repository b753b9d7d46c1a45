/*
 * Shows the tasks open to a club's members in its cities: a full sheet, a card that leads to it, a
 * one-line summary and a count per city for the map. They draw from one cached answer,
 * `territory`; the sheet waits for it, while the summary and the count make do with the last one
 * known. Starting and cancelling go through `acting`, whose accepted reply becomes the new cached
 * answer. Every answer handed to Arrived is reduced to a signature, and the map and the clubs' app
 * are told when that differs. What must outlast a redraw is kept per player in `state`.
 */
#include "Apps/ClubWar/ClubTerritory.h"

#include <algorithm>

#include "Apps/ClubWar/ClubWarApp.h"
#include "Engine/Strings.h"
#include "Engine/Worker.h"
#include "Game/Fmt.h"
#include "Game/Lasts.h"
#include "Game/Money/Payments.h"
#include "Game/War/Cities.h"
#include "Net/Sync/Inbox.h"
#include "UI/Online/Answer.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/SheetView.h"

using namespace Engine;
using Strings::Format;

namespace ClubTerritory {
namespace {

using App = ClubWarApp;

const Theme th = Theme::Make("#22C55E", "#0F2A18", "#050506", "#060607", "#121215");
constexpr Color Green = U::Hex("#22C55E"), Mint = U::Hex("#86EFAC"), Gold = App::Gold, Dim = App::Dim;

Answer<NTerrRes> territory{"/api/territory",
                           {.every = 60, .refused = "Не удалось загрузить территории", .retry = true}};

// Survives rebuilds of the sheet, which is drawn anew after each change. A run is recognised by
// its start time, so the next run, with another start, is settled afresh.
struct State {
    int32_t focus = -1;   // the city that the sheet was opened for
    int64_t settled = 0;  // `start` of the run whose end is known here
    std::string onMap;    // what the map shows of it
};
Game::OfPlayer<State> state;

std::string Tasks(int64_t n) { return Fmt::Plain(n) + " " + Fmt::Plural(n, "задание", "задания", "заданий"); }
std::string CitiesText(int64_t n) {
    return Fmt::Plain(n) + " " + Fmt::Plural(n, "город", "города", "городов");
}
// Doesn't look at the clock: a run whose time is over still counts as running until a newer answer
// drops it. Until then no other task can be started from here.
bool Running(const NTerrRes& now) { return now.run.end > 0 && now.run.city >= 0; }

// Holds just what the map and the card depend on: start of the run, free tasks in all, free tasks
// by city. With no run and 3 free tasks, 2 in city 4 and 1 in city 7, it is "0|3|4:2,7:1". A
// change of a reward or bonus alone leaves it the same and so causes no redraw.
std::string Signature(const NTerrRes& now) {
    std::vector<std::string> cities;
    for (auto& city : now.cities) cities.push_back(Fmt::Plain(city.city) + ":" + Fmt::Plain(city.ready));
    return Fmt::Plain(now.run.start) + "|" + Fmt::Plain(now.ready) + "|" + Strings::Join(cities, ",");
}

// The map's free tasks follow, and the card of the clubs' app, as soon as the answer is in its place.
void Follow() {
    App::FollowMap();
    if (Phone::CurrentApp() == AppId::Clubs) Phone::I->MarkDirty();
}
void Arrived(const NTerrRes& now) {
    // The new signature is stored before the comparison, so handing in the same answer twice posts
    // one redraw at most. The first answer is compared with an empty string and therefore counts
    // as a change.
    const auto before = std::exchange(state->onMap, Signature(now));
    if (before != state->onMap) Worker::Post(Follow);
}
// Hooks Arrived in while statics are initialised; the variable exists for that side effect. It has
// to stay below `territory`, as statics of one source file are initialised in the order they
// stand.
const bool listens = (territory.arrived = Arrived, true);

// One at a time: a second tap would turn the success into a refusal.
ServerAction<NTerrRes> acting{[](auto& reply) {
    // A refusal suggests that what is shown here no longer matches the server, so the cached
    // answer is marked old. On success the reply is itself the full new state and goes straight
    // into the cache.
    if (!reply->ok) return territory.Expire();
    territory.Take(reply);
    Arrived(*reply);
}};

Ic IconOf(const std::string& word) {
    constexpr std::pair<std::string_view, Ic> icons[] = {
        {"car", Ic::Car},     {"bolt", Ic::Bolt},     {"cash", Ic::Cash},
        {"hand", Ic::Hand},   {"taxi", Ic::Taxi},     {"cargo", Ic::Cargo},
        {"truck", Ic::Truck}, {"shield", Ic::Shield}, {"wrench", Ic::Wrench}};
    for (auto& [name, icon] : icons)
        if (name == word) return icon;
    // A word that isn't in the table still gets an icon, so the server may name new ones without
    // breaking the row.
    return Ic::Flag;
}

// The sheet -------------------------------------------------------------------------------------------------

void Leave(const Ui& ui, AppId to) {
    // Closed first, so that the sheet doesn't stay over the app being opened. Close may be unset,
    // hence the check.
    if (ui.Close) ui.Close();
    Phone::I->OpenApp(to);
}

void Start(int32_t city, const NTerrTask& task) {
    // Rows stay tappable while a task runs; this check is what stops the tap and names the task in
    // the way. With no answer known, the decision is left to the server.
    const auto now = territory.Last();
    if (now && Running(*now))
        return Phone::I->Toast("Сначала закончите «" + App::Esc(now->run.name) + "»", true);
    // Name and minutes are copied into the callback, because the reply comes after this call has
    // returned and `task` may be gone by then.
    acting.Ask("/api/territory/start", NTerrStartReq{city, task.task},
               [name = task.name, minutes = task.minutes](auto&) {
                   Phone::I->Toast(Format("«{0}» — началось. Награда через {1} мин",
                                          {App::Esc(name), Fmt::Plain(minutes)}));
               });
}

void Cancel(const std::string& name) {
    // Nothing is sent until the player confirms. The request names no task, since an answer has
    // room for just one run.
    auto cancel = [] {
        acting.Ask("/api/territory/cancel", NEmpty(), [](auto&) { Phone::I->Toast("Задание отменено"); });
    };
    Phone::I->Alert("Отменить задание?",
                    "«" + App::Esc(name) + "» не оплатят, зато его можно будет сразу начать снова.",
                    {{"Отменить задание", cancel, Btn::Danger}, {"Продолжить", {}, Btn::Ghost}});
}

void HeadCard(Ui& ui, const NTerrRes& now) {
    Ui card = ui.In(ui.Card(16, 6));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Flag, App::Col(now.color), 42);
    auto holds = now.cities.empty() ? "у клуба пока нет городов"
                                    : CitiesText(static_cast<int64_t>(now.cities.size())) + " · " +
                                          Tasks(now.total) + " в сутки";
    // A bonus below 1 is left out instead of being shown as "+0%".
    if (!now.cities.empty() && now.bonus >= 1) holds += " · +" + Fmt::Plain(now.bonus) + "% к доходу";
    row.TwoLine(App::Called(now.tag, now.name), holds, 15);
    if (now.doneDay >= 1)
        card.W("За сутки вы взяли " + Tasks(now.doneDay) +
                   (now.earnedDay > 0 ? " · +" + Fmt::Short(now.earnedDay) : ""),
               12, U::Wt::Medium, Gold);
}

// Its end is settled once, however many cards see it: the server is asked, and the reward fetched.
void Settle(const NTerrRun& run) {
    // The tick calls this twice a second once the time is up. The exchange stores this run's start
    // and returns the earlier one: with 0 stored and a start of 1000 the first call goes on, the
    // next finds 1000 and returns.
    if (std::exchange(state->settled, run.start) == run.start) return;
    // Expire comes before Look, which by itself would be content with an answer that is still
    // fresh.
    territory.Expire();
    territory.Look();
    NetGame::PollInbox();
}

void RunCard(Ui& ui, const NTerrRun& run) {
    Ui card = ui.In(ui.Card(16, 8, U::Hex("#10241A")));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Timer, Green, 40);
    row.TwoLine("«" + App::Esc(run.name) + "»",
                App::CityName(run.city) + " · +" + Fmt::Rub(Game::AfterBailiffs(run.reward)) + " и +" +
                    Fmt::Plain(run.xp) + " XP",
                15, White, Mint);
    auto left = card.W("", 13, U::Wt::SemiBold, Mint);
    auto bar = card.Bar(0, Green);
    card.Button(acting ? "Подождите…" : "Отменить задание", [name = run.name] { Cancel(name); }, Btn::Ghost,
                {.icon = Ic::Cross, .enabled = !acting, .h = 40});
    // Captures by value, the run included, because the ticker goes on after RunCard has returned.
    auto tick = [=] {
        // From 1000 to 1600, at 1450: rest is 150, length 600, and the bar stands at 1 − 0.25 =
        // 0.75. Rest is held at 0 after the end, so the bar stops at full; a length of at least 1
        // avoids dividing by zero.
        const int64_t rest = std::max<int64_t>(0, run.end - NetUi::Now()),
                      length = std::max<int64_t>(1, run.end - run.start);
        left->SetText(rest < 1 ? "Готово — награда приходит на счёт"
                               : "Осталось " + Fmt::Timer(static_cast<double>(rest)));
        Ui::SetBar(bar, 1 - static_cast<float>(rest) / static_cast<float>(length));
        if (rest < 1) Settle(run);
    };
    // Fills the empty text and bar at once instead of half a second later, and settles a run that
    // had ended before the card was built.
    tick();
    card.Live(tick, 0.5f);
}

void TaskRow(ListUi& list, int32_t city, const NTerrTask& task, bool busy) {
    const auto sub = App::Esc(task.desc) + "\n" + Fmt::Plain(task.minutes) + " мин · +" +
                     Fmt::Short(Game::AfterBailiffs(task.reward)) + " · +" + Fmt::Plain(task.xp) + " XP";
    const int64_t wait = task.readyAt - NetUi::Now();
    // Takes its surroundings by reference, which is fine as it is called only inside TaskRow. The
    // tap actions given to it live longer and so capture by value.
    auto item = [&](Color color, const std::string& right, Action action, Color rightColor) {
        list.Item(IconOf(task.icon), color, App::Esc(task.name), sub, right, std::move(action), rightColor);
    };
    // Tested before the wait, so a task in progress is shown as such even if its next opening time
    // is already set.
    if (task.running) return item(Gold, "в работе", {}, Gold);
    if (wait > 0)
        return item(
            Dim, Left(wait),
            [name = task.name, wait] {
                Phone::I->Toast("«" + App::Esc(name) + "» снова откроется через " + Left(wait) +
                                " — каждое задание раз в 24 часа");
            },
            Dim);
    // `busy` is also true while a request is under way, so `acting` has to be asked first to tell
    // waiting from being occupied by another task.
    item(
        Green,
        acting ? "ждём…"
        : busy ? "занят"
               : "Начать",
        [city, task] { Start(city, task); }, busy ? Dim : Green);
}

void CityPart(Ui& ui, const NTerrCity& city, bool busy) {
    Ui row = ui.In(ui.Row(28, 8));
    row.FlexText(App::CityName(city.city), 16, White, FontStyle::Bold)->SetWrap(false);
    row.Chip(War::PopText(city.pop), U::Hex("#94A3B8"), {.textSize = 11});
    if (city.bonus > 0) row.Chip("+" + Fmt::Plain(city.bonus) + "%", Gold, {.textSize = 11});
    auto list = ui.List();
    list.Root()->SetName("City" + std::to_string(city.city));
    for (auto& task : city.tasks) TaskRow(list, city.city, task, busy);
}

void NoClub(Ui& ui, const NTerrRes& now) {
    ui.Empty(Ic::Flag, "Нужен клуб",
             now.note.empty() ? "Территории — у клубов, которые держат города в войне клубов."
                              : App::Esc(now.note));
    // The lambda keeps its own copy of `ui`, since the tap comes after the build is over and Leave
    // still needs its Close.
    ui.Button("Открыть «Deruvuziы»", [ui] { Leave(ui, AppId::Clubs); }, {.icon = Ic::Users});
}

void NoCities(Ui& ui) {
    ui.Empty(Ic::Pin, "Пока ни одного города",
             "Возьмите город в «Войне клубов» — в нём откроются задания для всех участников клуба: чем "
             "больше город по населению, тем больше заданий и жирнее награды.");
    ui.Button("Открыть войну клубов", [ui] { Leave(ui, AppId::ClubWar); }, {.icon = Ic::Fire});
}

void Build(Ui& ui) {
    const auto now = territory.Await(ui);
    if (!now) return;
    if (!now->inClub) return NoClub(ui, *now);
    const bool busy = Running(*now) || acting;
    HeadCard(ui, *now);
    // Stands before the check for cities: a run that outlasts the club's hold on its last city
    // still shows its countdown and can be cancelled.
    if (Running(*now)) RunCard(ui, now->run);
    if (now->cities.empty()) return NoCities(ui);
    // A copy, so that sorting leaves the cached answer in the server's order.
    auto cities = now->cities;
    // Sorts by the pair (is the focus, population), greatest first. With focus 7, cities 3 (900),
    // 7 (100) and 5 (400) come out as 7, 3, 5. A focus of −1 matches none, which leaves population
    // alone; equals keep the server's order.
    std::ranges::stable_sort(cities, std::greater(),
                             [](auto& c) { return std::pair(c.city == state->focus, c.pop); });
    for (auto& city : cities) CityPart(ui, city, busy);
    ui.Sub(
        "Задания — в городах, которые держит ваш клуб: чем больше город, тем больше заданий и выше награда. "
        "Каждое задание можно взять раз в 24 часа, одновременно — одно. Деньги придут на счёт, опыт — вам, "
        "клубу — 10% в общак и опыт. Если клуб потеряет город, начатое задание всё равно оплатят; если вы "
        "уйдёте из клуба — нет.",
        12);
}

}  // namespace

void Sheet(int32_t city) {
    if (!Phone::I) return;
    // Set before the sheet opens, because Build reads it for sorting. Expiring the answer makes
    // the sheet ask for current numbers.
    state->focus = city;
    territory.Expire();
    Phone::I->Sheet("Территории клуба", Build, &th);
}

void Card(Ui& ui) {
    LoadIfOld();
    Ui card = ui.In(ui.Card(14, 6, U::Hex("#0F2418")));
    Ui row = card.In(card.Row());
    row.IconBadge(Ic::Flag, Green, 38);
    row.TwoLine("Территории клуба", Summary(), 15, White, Mint);
    row.Icon(Icons::Get(Ic::ChevronR), 14, Mint);
    U::Clickable(card.Root, [] { Sheet(-1); });
}

// Asks the server for nothing, so a caller that wants current text calls LoadIfOld first, as Card
// does.
std::string Summary() {
    const auto now = territory.Last();
    if (!now) return "Города клуба в войне клубов и задания в них";
    if (!now->inClub) return "Только для участников клуба";
    if (now->cities.empty()) return "Возьмите город в войне клубов — в нём откроются задания";
    if (Running(*now)) return "В работе: «" + App::Esc(now->run.name) + "» · " + App::CityName(now->run.city);
    // 21 gives 21 % 10 = 1 and 21 % 100 = 21, so the singular form; 11 and 111 both leave 11 and
    // take the plural.
    const bool one = now->total % 10 == 1 && now->total % 100 != 11;  // "из 21 задания"
    return CitiesText(static_cast<int64_t>(now->cities.size())) + " · свободно " + Fmt::Plain(now->ready) +
           " из " + Fmt::Plain(now->total) + (one ? " задания" : " заданий");
}

// 0 and −1 differ: 0 is a city of the club with nothing free at the moment. Reads the last known
// answer without loading one.
int32_t ReadyIn(int32_t city) {
    const auto now = territory.Last();
    if (!now) return -1;
    const auto found = std::ranges::find(now->cities, city, &NTerrCity::city);
    return found == now->cities.end() ? -1 : found->ready;
}

void LoadIfOld() { territory.Look(); }

// Reached through NetGame::TerritoryPaid, which ClubWarApp::Install sets.
void Paid() {
    territory.Expire();
    territory.Look();
}

// Rounds up to minutes: 60 seconds give 1, 61 give 2, and 7441 give 125, that is 2 hours 5
// minutes. Zero or less still reads as one minute.
std::string Left(int64_t seconds) {
    const int64_t minutes = std::max<int64_t>(1, (seconds + 59) / 60);  // a begun one counts whole
    return Fmt::Lasts(minutes * 60, Fmt::Span::Wait);
}

}  // namespace ClubTerritory
