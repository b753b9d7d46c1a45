// What the crime group does: officers see all that goes on and drive out, its members see their own.
#include <algorithm>

#include "Apps/Career/Career.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"

using namespace Engine;
using Strings::Literal;

namespace Career {
namespace {

// Stops at zero: once the time is past, the row shows an empty timer until new data comes, not a
// negative one.
std::string Left(int64_t until) {
    return Fmt::Timer(static_cast<double>(std::max<int64_t>(0, until - NetUi::Now())));
}
Ic IconOfCase(const NGsCase& one) { return one.kind == 1 ? Ic::Building : Ic::Hand; }
std::string Called(const NGsCase& one) { return CaseKind(one.kind) + ": " + Literal(one.target); }

// The line under a row's title goes on with the time while he looks.
void CountOn(Ui& ui, const ObjectRef& row, std::function<std::string()> line) {
    // Relies on how a list item is built: a child named "Col" whose second child is the line under
    // the title. If that layout changes, this must change with it.
    auto text = row->Find("Col")->Child(1)->Get<Text>();
    ui.Live([text, line] { text->SetText(line()); }, 0.5f);
}

void Note(Ui& ui, const LuxMetal& metal, const char* text) {
    Ui box = Box(ui, metal, 6);
    box.W(text, 13, U::Wt::Regular, Lux::Dim);
}

// The police -----------------------------------------------------------------------------------------------

// The robbers may be gone before others could have the case.
std::string TimeToFinish(const NGsRes& state, int64_t until) {
    // The seconds between the earliest arrest and the robbers' leaving. With caseAt 1000 and until
    // 1040 that is 40, and if this is less than FinishTime, the 40 seconds are what he is told.
    // Otherwise the usual minute is the limit.
    const int64_t left = until - state.caseAt;
    return left < NGsCase::FinishTime
               ? "На завершение — " + Fmt::Plain(left) + " сек: потом бригада уйдёт с деньгами."
               : "На завершение — минута: потом дело уйдёт другим.";
}

void InHand(Ui& ui, const NGsRes& state, const LuxMetal& metal, Color color) {
    Ui box = Box(ui, metal, 10);
    // The case in hand may be missing from the list. Then the heading stays general, and INT64_MAX
    // below stands for robbers who never leave, which leads to the text about the minute.
    const auto found = std::ranges::find(state.cases, state.caseId, &NGsCase::id);
    if (found == state.cases.end()) {
        box.W("Выезд: дело ОПГ", 17, U::Wt::Bold, White);
    } else {
        box.W("Выезд: " + Strings::Lower(CaseKind(found->kind)) + " — " + Literal(found->target), 17,
              U::Wt::Bold, White);
        box.W(Literal(found->city) + " · подозреваемый " + Literal(found->nick) + " · куш " +
                  Fmt::Short(found->loot),
              12, U::Wt::Regular, Lux::Dim);
    }
    // The start is reckoned back from the end, as the state holds only the time at which he may
    // arrest.
    Watch(box, {state.caseAt - NGsCase::ArrestTime, state.caseAt, "Можно задерживать"}, color);
    box.W(TimeToFinish(state, found == state.cases.end() ? INT64_MAX : found->until), 12, U::Wt::Regular,
          Lux::Dim, Align::MiddleCenter);
    // Tested once, while the page is built. The button opens because the page is built anew when
    // the countdown ends.
    const bool there = NetUi::Now() >= state.caseAt;
    // While a request is on its way both buttons are off, so a second press cannot send another.
    // Giving up the case, unlike finishing it, is possible before the time has come.
    Lux::WideButton(box,
                    !there   ? "Задержание идёт…"
                    : acting ? "Подождите…"
                             : "Завершить задержание",
                    metal, FinishCase, {.icon = Ic::Check, .enabled = there && !acting, .h = 52});
    Lux::WideButton(box, "Отказаться от дела", metal, DropCase,
                    {.icon = Ic::Cross, .enabled = !acting, .solid = false, .h = 40});
}

// Why he can't drive out to it now; empty: he can
std::string WhyNot(const NGsRes& state, const NGsCase& one) {
    // The first reason that fits is shown: a case someone else holds is called taken even if he is
    // on a shift himself. Open treats the empty text as leave to go.
    return one.taken ? "занято" : state.caseId ? "вы на выезде" : state.duty >= 0 ? "вы на смене" : "";
}

void Open(Ui& ui, const NGsRes& state, const std::vector<NGsCase>& cases, const LuxMetal& metal,
          Color color) {
    auto list = List(ui, metal);
    for (auto& one : cases) {
        const auto why = WhyNot(state, one);
        const bool free = why.empty();
        Action take;
        // A row he can't take keeps an empty action. The id is copied, because the list passed in
        // is a local of Officer and is gone when he presses.
        if (free) take = [id = one.id] { TakeCase(id); };
        const auto who = Literal(one.city) + " · " + Literal(one.nick) +
                         (one.taken ? " · ведёт " + Literal(one.copNick) : "") + " · ещё\u00A0";
        // Copies the fixed part and the end time for the same reason: CountOn calls this long
        // after the loop. Only the time left is worked out anew.
        const auto line = [who, until = one.until] { return who + Left(until); };
        const auto row = list.Item(IconOfCase(one), one.kind == 1 ? Red : color, Called(one), line(),
                                   free ? "Выехать" : why, take, free ? MaybeColor(GoldHi) : MaybeColor());
        row->SetName("Case" + std::to_string(one.id));
        CountOn(ui, row, line);
    }
    ui.Sub(
        "Задержание — 1,5 минуты, и ещё минута, чтобы его завершить: потом дело уйдёт другим. Успели — куш "
        "уходит в вещдоки, вам премия, а выезд засчитывается как смена (захват — и как особое задание).",
        11);
}

// The frame is in the metal of the officer's own service, the colour is that of the crime group.
void Officer(Ui& ui, const NGsRes& state, const LuxMetal& metal) {
    const Color color = NetUi::ServiceColor("opg");
    std::vector<NGsCase> open;
    for (auto& one : state.cases)
        if (one.status == NGsCase::Live && one.id != state.caseId) open.push_back(one);
    // Counts his own case too, which the list leaves out as it has a box of its own. With three
    // live cases and one of them in hand, the heading says 3 and two rows follow.
    const auto live = std::ranges::count(state.cases, NGsCase::Live, &NGsCase::status);
    Lux::Header(ui, "Сводка ОПГ", "Рэкет и захваты прямо сейчас", color,
                [count = std::to_string(live)] { return count; });
    if (state.caseId) InHand(ui, state, metal, color);
    // The note about quiet is for an officer with neither a case in hand nor one to go to; with
    // only his own case, its box is enough.
    if (!open.empty()) return Open(ui, state, open, metal, color);
    if (!state.caseId)
        Note(ui, metal,
             "Сейчас тихо — ОПГ не в деле. Как только бригада выйдет на рэкет или захват, придёт "
             "уведомление.");
}

// The crime group ------------------------------------------------------------------------------------------

std::string HowItStands(const NGsCase& one) {
    // The text is made afresh on each call, so the time in a live case moves on when CountOn asks
    // again. A status not named here reads as called off.
    switch (one.status) {
        case NGsCase::Live:
            return one.taken ? Literal(one.copFac) + " на хвосте: " + Literal(one.copNick)
                             : "дело горячее · куш через\u00A0" + Left(one.until);
        case NGsCase::Got:
            return "куш получен";
        case NGsCase::Busted:
            return "облава: накрыл " + Literal(one.copNick);
        default:
            return "свёрнуто";
    }
}

void Member(Ui& ui, const NGsRes& state, const LuxMetal& metal) {
    Lux::Header(ui, "Дела бригады", "Рэкет и захваты видит МВД", NetUi::ServiceColor(state.key),
                [count = std::to_string(state.cases.size())] { return count; });
    if (state.cases.empty())
        return Note(ui, metal,
                    "Дел ещё не было. «Рэкет» и «Рейдерский захват» открывают дело в сводке МВД и ФСБ: не "
                    "накроют за смену и ещё 5 минут — куш ваш.");
    auto list = List(ui, metal);
    for (auto& one : state.cases) {
        const bool got = one.status == NGsCase::Got;
        // Read by the status number, so the order must follow the values of NGsCase: live, got,
        // busted. The range test below keeps any other number out of the array and shows it dim.
        const Color colors[] = {GoldHi, Green, Red};
        const Color color = one.status >= 0 && one.status < 3 ? colors[one.status] : Lux::Dim;
        // The whole case is copied in, since the line may be called after this state has been
        // replaced.
        const auto line = [one] { return Literal(one.city) + " · " + HowItStands(one); };
        const auto row =
            list.Item(IconOfCase(one), color, Called(one), line(), (got ? "+" : "") + Fmt::Short(one.loot),
                      {}, got ? MaybeColor(Green) : MaybeColor());
        // Only a live case has a running time; the lines of ended ones stay as first written.
        if (one.status == NGsCase::Live) CountOn(ui, row, line);
    }
}

}  // namespace

// An officer's view goes first if both flags were set. A service that is neither police nor crime
// gets nothing here, not even a heading.
void Cases(Ui& ui, const NGsRes& state) {
    const auto& metal = MetalOf(state.key);
    if (state.cop) return Officer(ui, state, metal);
    if (state.crime) Member(ui, state, metal);
}

}  // namespace Career
