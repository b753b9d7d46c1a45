// The first tab: his rank, his pay, the shift, and the way up.
#include <algorithm>

#include "Apps/Career/Career.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/DataRules.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace Career {
namespace {

constexpr int64_t Day = Data::GameDay, Month = NGsRes::PayDays * Day;

// An empty or negative whole counts as full, which also avoids dividing by zero. The clamp lets
// callers pass a part below zero or past the end.
float Share(int64_t part, int64_t whole) {
    return whole > 0 ? std::clamp(static_cast<float>(part) / static_cast<float>(whole), 0.0f, 1.0f) : 1;
}
std::string Left(int64_t seconds) { return Fmt::Timer(static_cast<double>(seconds)); }

// Whole days only, rounded down: a day and a half gives 1, and a moment already past gives 0.
std::string GameDays(int64_t seconds) { return Fmt::GameDays(std::max<int64_t>(0, seconds) / Day); }
// Even minutes are written short, anything else as a timer: 120 gives "2 мин", while 90 goes
// through Left.
std::string Minutes(int32_t seconds) {
    return seconds % 60 ? Left(seconds) : Fmt::Plain(seconds / 60) + " мин";
}

// Holds references to the reply and the metal, so it is good only while the page is being drawn.
// Callbacks that run later copy the single values they need instead of capturing the page.
struct Page {
    const NGsRes& state;
    const LuxMetal& metal;
    Color color;
};

void Rank(Ui& ui, const Page& p) {
    const auto& s = p.state;
    Ui panel = Lux::Panel(ui, p.metal, U::Hex("#121D3A"), U::Hex("#04060D"), U::A(p.color, 0.22f));
    Lux::T(panel.Root, Lux::Track(Literal(s.facFull)), 9, U::A(p.color, 0.95f), Align::MiddleCenter,
           U::Wt::SemiBold);
    Ui row = panel.In(panel.Row(120, 16, Align::MiddleCenter));
    Insignia(row.Root, s.ins, s.key, 110);
    Ui column = row.In(row.Group(4));
    // The column asks for no width of its own and takes what the badge leaves over, so a long rank
    // name does not push the row wider.
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    column.W(Literal(s.rankName), 22, U::Wt::Bold, White);
    column.W(Literal(s.rankSub), 12, U::Wt::Regular, Lux::Dim);
    Lux::Pill(column.Row(24), Literal(s.pill), p.metal, true, 10);
    // Days of service are counted from the start of service and rounded down. The lower bound of
    // zero covers a start that lies ahead of the clock.
    Lux::Stats(panel, p.metal,
               {{"Оклад", Fmt::Short(s.pay), GoldHi},
                {"Выслуга", Fmt::Plain(std::max<int64_t>(0, NetUi::Now() - s.since) / Day) + " дн.", White},
                {"Смен", Fmt::Plain(s.shifts), Blue}});
}

void Salary(Ui& ui, const Page& p) {
    const auto& s = p.state;
    Lux::Header(ui, s.crime ? "Доля из общака" : "Зарплата", "Раз в 30 игровых дней", p.color,
                [pay = s.pay] { return Fmt::Short(pay); });
    Ui box = Box(ui, p.metal, 8, 16, 0.9f);
    auto line = box.W("", 15, U::Wt::SemiBold, White, Align::MiddleLeft);
    auto bar = box.Bar(0, p.color);
    if (s.month < 1)
        box.W("В этом месяце смен ещё не было: без хотя бы одной смены зарплаты не будет.", 12,
              U::Wt::Regular, Red);
    else
        box.W("Смен в этом месяце: " + U::Col(Fmt::Plain(s.month), Green) + " — зарплата будет начислена.",
              12, U::Wt::Regular, Lux::Dim);
    // The widgets and the pay time are captured by value, because this runs again long after
    // Salary has returned. It is called once by hand first, or the line would stay empty until the
    // first tick.
    auto show = [line, bar, at = s.payAt] {
        const int64_t left = at - NetUi::Now();
        line->SetText(left < 1 ? "Зарплата начисляется…" : "Следующая зарплата через " + Left(left));
        // The bar shows the part of the month already behind: with a tenth of it left it stands at
        // 0.9. When pay is overdue, left turns negative and Share holds the bar at full.
        Ui::SetBar(bar, Share(Month - left, Month));
    };
    show();
    box.Live(show, 0.5f);
}

// The shift ------------------------------------------------------------------------------------------------

void Kinds(Ui& ui, const Page& p) {
    auto list = List(ui, p.metal);
    // The button keeps its own copy of the duty's key, not a reference into the list, which
    // belongs to the reply.
    for (auto& duty : p.state.duties)
        list.Item(
            duty.special ? Ic::Star : Ic::Clock, duty.special ? GoldHi : p.color, Literal(duty.name),
            Literal(duty.text), Minutes(duty.sec), [k = duty.k] { Start(k); },
            duty.special ? MaybeColor(GoldHi) : MaybeColor());
}

void Running(Ui& ui, const Page& p, const NGsDuty& duty) {
    const auto& s = p.state;
    // Decided once, at drawing time. The finish button therefore becomes active through the
    // refresh that Watch asks for when the countdown ends, not by itself.
    const bool over = NetUi::Now() >= s.dutyAt;
    Ui box = Box(ui, p.metal, 10);
    box.W(Literal(duty.name), 18, U::Wt::Bold, White, Align::MiddleLeft);
    box.W(Literal(duty.text) + (duty.special ? " · особое задание" : ""), 12, U::Wt::Regular, Lux::Dim);
    Watch(box, {s.dutyFrom, s.dutyAt, "Смена окончена"}, p.color);
    Lux::WideButton(box,
                    !over    ? "Смена идёт…"
                    : acting ? "Подождите…"
                             : "Завершить смену",
                    p.metal, Finish, {.icon = Ic::Check, .enabled = over && !acting, .h = 52});
    Lux::WideButton(box, "Прервать смену", p.metal, Cancel,
                    {.icon = Ic::Cross, .enabled = !acting, .solid = false, .h = 40});
}

void Shift(Ui& ui, const Page& p) {
    const auto& s = p.state;
    // A negative index means that no duty is running.
    const bool rests = s.duty < 0;
    Lux::Header(
        ui, s.crime ? "Дела" : "Смена",
        rests ? (s.crime ? "Выйти на дело" : "Заступить на смену") : (s.crime ? "Вы на деле" : "Вы на смене"),
        p.color);
    // An index past the end of the list also leads to the choice of duties, which keeps the lookup
    // below within bounds.
    if (rests || s.duty >= static_cast<int32_t>(s.duties.size())) return Kinds(ui, p);
    Running(ui, p, s.duties[static_cast<size_t>(s.duty)]);
}

// The way up -----------------------------------------------------------------------------------------------

void Task(Ui& box, const NGsTask& task, Color color) {
    Ui row = box.In(box.Row());
    U::LE(row.Root, {.minH = 40});
    row.Icon(Icons::Get(task.done ? Ic::Check : Ic::Timer), 20, task.done ? Green : White.WithAlpha(0.5f));
    Ui column = row.In(row.Group(1));
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    column.W(Literal(task.title), 14, U::Wt::SemiBold, White);
    column.W(Literal(task.text) + " · премия\u00A0" + Fmt::Short(task.prize), 11, U::Wt::Regular, Lux::Dim);
    row.Fixed(Fmt::Plain(task.have) + " / " + Fmt::Plain(task.need), 14, task.done ? Green : GoldHi, 64,
              Align::MiddleRight, FontStyle::Bold);
    // A task that needs nothing would count as full in Share, so it is given an empty bar here.
    // With 3 of 4 done the bar stands at 0.75.
    box.Bar(task.need < 1 ? 0 : Share(task.have, task.need), task.done ? Green : color, 6);
}

// The time on a rung runs out while he looks. Whether he may rise says the server: it is asked at once, and
// then now and then like always.
void Gate(Ui& box, const NGsRes& s) {
    // Static, so that it outlives the redrawing of the page, and kept per player, so that one
    // player's question does not count for another.
    static Game::OfPlayer<int64_t> askedFor;
    auto line = box.W("", 13, U::Wt::Medium, Lux::Dim, Align::MiddleLeft);
    // Asking makes sense only when time was the last thing missing: all tasks are done, yet the
    // reply does not allow the promotion. An empty task list counts as done.
    const bool ready = !s.canPromote && std::ranges::all_of(s.tasks, &NGsTask::done);
    auto show = [line, ready, at = s.gateAt] {
        const int64_t left = at - NetUi::Now();
        line->SetText(left < 1 ? "3 игровых месяца выдержаны ✓"
                               : "3 игровых месяца с прошлого повышения: осталось " + Left(left) + " (" +
                                     GameDays(left) + ")");
        // The exchange compares and remembers in one step, and it comes last so that nothing is
        // remembered before the other conditions hold. The first tick past gateAt finds another
        // value and expires the data; later ticks, and redraws with the same gateAt, find it
        // already stored and stay quiet.
        if (left < 1 && ready && std::exchange(*askedFor, at) != at) career.Expire();
    };
    show();
    box.Live(show, 0.5f);
}

void WayUp(Ui& ui, const Page& p) {
    const auto& s = p.state;
    // At the top there is no next rank to name, price or apply for, so the function ends here.
    if (s.top) {
        Ui box = Box(ui, p.metal, 6);
        box.W(s.levels ? "Вершина карьеры" : "Высшее звание", 18, U::Wt::Bold, GoldHi, Align::MiddleCenter);
        box.W("«" + Literal(s.rankName) + "» — выше только почёт. Оклад " + Fmt::Short(s.pay) +
                  " за 30 игровых дней.",
              13, U::Wt::Regular, Lux::Dim, Align::MiddleCenter);
        return;
    }
    Lux::Header(ui, s.levels ? "Повышение" : "Следующее звание", "«" + Literal(s.nextName) + "»", p.color,
                [pay = s.nextPay] { return "оклад " + Fmt::Short(pay); });
    Ui box = Box(ui, p.metal, 10);
    for (auto& task : s.tasks) Task(box, task, p.color);
    Gate(box, s);
    const auto file = s.levels ? "Подать рапорт на повышение" : "Подать рапорт на присвоение звания";
    Lux::WideButton(box,
                    !s.canPromote ? "Рапорт пока нельзя подать"
                    : acting      ? "Подождите…"
                                  : file,
                    p.metal, Promote,
                    {.icon = Ic::Signature, .enabled = s.canPromote && !acting, .h = 52, .textSize = 15});
    // The reason is shown only while the report is refused and only if the reply gives one.
    if (!s.canPromote && !s.why.empty())
        box.W(Literal(s.why), 12, U::Wt::Regular, Lux::Dim, Align::MiddleCenter);
}

void Ladder(Ui& ui, const Page& p) {
    const auto& s = p.state;
    // Ranks count from zero, people from one: rank 4 of 12 reads "5 из 12".
    Lux::Header(ui, "Карьера", s.levels ? "Лестница должностей" : "Лестница званий", p.color,
                [place = Fmt::Plain(s.rank + 1) + " из " + Fmt::Plain(s.ranks)] { return place; });
    auto list = List(ui, p.metal);
    for (int32_t i = 0; i < static_cast<int32_t>(s.ladder.size()); i++) {
        const auto& rung = s.ladder[static_cast<size_t>(i)];
        // A rung's place in the list is compared directly with the rank, so the ladder has to come
        // lowest rung first. Lower rungs get a check, higher ones a lock.
        const bool here = i == s.rank, below = i < s.rank;
        const auto sub =
            Literal(rung.sub) + (here && !rung.sub.empty() ? " · " : "") + (here ? "вы\u00A0здесь" : "");
        list.Item(here    ? Ic::Star
                  : below ? Ic::Check
                          : Ic::Lock,
                  here    ? GoldHi
                  : below ? Green
                          : White.WithAlpha(0.3f),
                  Literal(rung.name), sub, Fmt::Short(rung.pay), {},
                  here ? MaybeColor(GoldHi) : MaybeColor());
    }
}

}  // namespace

void Watch(Ui& box, const Countdown& countdown, Color color) {
    auto text = box.W("", 30, U::Wt::Bold, GoldHi, Align::MiddleCenter);
    auto bar = box.Bar(0, color, 10);
    // told starts as true if the countdown is already over when it is drawn. Otherwise the refresh
    // would build a new countdown, which would ask for a refresh again, and so on without end.
    // When time runs out while on view, the exchange lets one refresh through.
    auto show = [=, told = NetUi::Now() >= countdown.to]() mutable {
        const int64_t now = NetUi::Now(), left = countdown.to - now;
        text->SetText(left < 1 ? countdown.over : Left(left));
        // From 1000 to 1600, the moment 1300 gives a half. If both ends are equal, Share returns a
        // full bar.
        Ui::SetBar(bar, Share(now - countdown.from, countdown.to - countdown.from));
        if (left < 1 && !std::exchange(told, true)) Phone::I->RefreshNow();
    };
    show();
    box.Live(show, 0.25f);
}

void Mine(Ui& ui, const NGsRes& state) {
    // Gathers what the sections share. It lives on the stack of this call, so no section may keep
    // a reference to it in a callback.
    const Page page{state, MetalOf(state.key), NetUi::ServiceColor(state.key)};
    Rank(ui, page);
    Salary(ui, page);
    Shift(ui, page);
    Cases(ui, state);
    WayUp(ui, page);
    Ladder(ui, page);
    ui.Space(6);
    Lux::WideButton(ui,
                    acting         ? "Подождите…"
                    : state.levels ? "Уволиться"
                                   : "Уволиться со службы",
                    page.metal, Leave,
                    {.icon = Ic::Cross, .enabled = !acting, .solid = false, .h = 42, .textSize = 13});
}

}  // namespace Career
