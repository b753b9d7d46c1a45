// Intelligence: farms of accounts, and players with several.
#include <algorithm>

#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/IntelLooks.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/OpenSheet.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Online/Answer.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {

using namespace IntelLooks;

namespace {

Answer<NIntelRes> cases{"", {.every = 3600, .refusal = Refused}};

// ReviewKind is a position in kinds and must keep pointing at the "review" row, because List
// chooses its empty text by it. Step is how far one turn of the page moves skip.
constexpr int32_t Step = 40, ReviewKind = 1;
struct Kind {
    const char *key, *label;
};
// The position here is what state->kind holds; the key goes into the request and the label onto
// the segment. An empty key leaves "kind=" blank, for the whole list.
constexpr Kind kinds[] = {
    {"", "Все"}, {"review", "Ждут решения"}, {"farm", "Сети ботов"}, {"twink", "Твинки"}};

// One row of modes: label names the segment, word completes "Разведка …" on the card, about stands
// under it, and question is what AskMode puts to the staff before switching to that mode. The rows
// are filled by position, so the order of the fields matters.
struct Mode {
    const char *label, *word, *about;
    Color color;
    const char* question;
};
// The position is the mode's number as the server sends and receives it, so rows must not be
// reordered. A further mode would also need the clamp in Console widened.
constexpr Mode modes[] = {
    {"Выключена", "выключена", "Переводы не проверяются, сети не ищутся", Muted,
     "Сервер перестанет проверять переводы и подарки и искать сети ботов. Уже заблокированные останутся "
     "заблокированными."},
    {"Наблюдает", "только наблюдает", "Заводит дела для администрации, никого не блокирует", Amber,
     "Сервер будет только заводить дела — блокировать будет администрация по кнопке в деле."},
    {"Блокирует", "блокирует", "Сети ботов и твинки блокируются сразу, дела — в списке ниже", Ok,
     "Сети ботов и твинков сервер будет блокировать сам, вместе с телефонами. Основной аккаунт сети — только "
     "если он был на телефоне ботов; иначе решает администрация."},
};

struct State {
    int32_t kind = 0, skip = 0;
    int32_t waiting = 0;  // cases, as the last answer told
    OpenSheet sheet = {};
};
Game::OfPlayer<State> state;

// Nothing is requested here: Console puts the new skip into its address when the sheet is rebuilt.
// The floor of 0 keeps a step back from the first rows from going negative, as 20 - 40 = -20
// becomes 0.
void Turn(int32_t skip) {
    state->skip = std::max(0, skip);
    state->sheet.Rebuild();
}

// The mode ------------------------------------------------------------------------------------------------

void SetMode(int32_t mode) {
    // The new mode is not kept locally. CasesChanged drops the old answer, and the card shows
    // whatever mode the next one tells.
    Do<NNoteRes>("/api/qel/intel/act", NIntelActReq{.act = "mode", .mode = mode}, [](auto& reply) {
        Phone::I->Toast(Literal(reply->note));
        CasesChanged();
    });
}

// mode indexes modes directly, so it must be 0 to 2; ModeCard passes a segment's position, and the
// segments are made from the same table.
void AskMode(int32_t mode) {
    const auto& to = modes[mode];
    Phone::I->Alert("Разведка: " + Strings::Lower(to.label) + "?", to.question,
                    {{"Включить режим",
                      [mode] {
                          // Both buttons rebuild the sheet, so that the segments are drawn from
                          // the last answer's mode and not from the tap. After a change the reply
                          // rebuilds it once more.
                          SetMode(mode);
                          state->sheet.Rebuild();
                      },
                      mode == 0 ? Btn::Danger : Btn::Primary},
                     {"Отмена", [] { state->sheet.Rebuild(); }, Btn::Glass}});
}

void ModeCard(Ui& ui, int32_t mode) {
    const auto& now = modes[mode];
    Ui card = ui.In(ui.Card(14, 8));
    Ui row = card.In(card.Row());
    row.IconBadge(Ic::Eye, now.color, 38);
    row.TwoLine(std::string("Разведка ") + now.word, now.about, 14);
    // Without this right the card still tells the mode but has no switch.
    if (!Can("intelmode")) return;
    std::vector<std::string> labels;
    for (auto& one : modes) labels.emplace_back(one.label);
    card.Segments(labels, mode, [mode](int i) {
        // A tap on the mode already in force asks nothing.
        if (i != mode) AskMode(i);
    });
}

void Scan() {
    Phone::I->Toast("Проверяем…");
    Do<NNoteRes>("/api/qel/intel/act", NIntelActReq{.act = "scan"}, [](auto& reply) {
        Phone::I->Toast(Literal(reply->note));
        CasesChanged();
    });
}

void Figures(Ui& ui, const NIntelRes& d, int32_t mode) {
    Ui grid = ui.In(ui.Grid(2, 66, 8));
    grid.Stat(Ic::Warn, "Ждут решения", std::to_string(d.review), d.review > 0 ? Amber : Ok);
    grid.Stat(Ic::Lock, "Блокировок за 7 дней", std::to_string(d.banned7), Bad);
    grid.Stat(Ic::Flag, "Дел за 7 дней", std::to_string(d.cases7), ui.T.accent);
    grid.Stat(Ic::History, "Всего дел", std::to_string(d.all), Muted);
    Ui row = ui.In(ui.Row(40, 8));
    row.FlexButton("Связи игрока", [] { LinksSheet(""); }, Btn::Glass, {.icon = Ic::Search, .h = 40});
    // In mode 0 the server does not look for anything, so a scan can't be started from here.
    row.FlexButton("Проверить сейчас", Scan, {.icon = Ic::Bolt, .enabled = mode > 0, .h = 40});
}

// Cases ---------------------------------------------------------------------------------------------------

void List(Ui& ui, const NIntelRes& d) {
    // shown counts the rows of this page, while d.total counts the whole filtered list. skip is
    // copied so that the buttons below step from the page they were drawn with.
    const auto shown = static_cast<int32_t>(d.cases.size()), skip = state->skip;
    if (!shown)
        return state->kind == ReviewKind ? ui.Empty(Ic::Check, "Решать нечего", "Все дела разобраны.")
                                         : ui.Empty(Ic::Check, "Дел нет", "Разведка пока ничего не нашла.");
    // The range appears only when the page holds less than the total. skip counts from 0 and the
    // text from 1: with skip 80, 15 rows and a total of 95 it reads "81–95".
    ui.Sub(
        "Дел: " + std::to_string(d.total) +
            (shown < d.total ? " · показаны " + std::to_string(skip + 1) + "–" + std::to_string(skip + shown)
                             : ""),
        12);
    auto list = ui.List();
    for (auto& c : d.cases)
        list.Item(
            KindIcon(c.kind), KindColor(c.kind), Literal(c.title),
            "№" + std::to_string(c.id) + " · " + Msk(c.at) + " · " + Accounts(c.members) + " · " +
                Fmt::Rub(c.sum) + (c.bannedN > 0 ? " · блок: " + std::to_string(c.bannedN) : ""),
            StatusShort(c.status), [id = c.id] { CaseSheet(id); }, StatusColor(c.status));
    if (shown >= d.total) return;
    Ui row = ui.In(ui.Row(40, 8));
    row.FlexButton("‹ Назад", [=] { Turn(skip - Step); }, Btn::Glass, {.enabled = skip > 0, .h = 40});
    // There is more only while the end of this page lies before the total: 0 + 40 < 95 lets one go
    // on, 80 + 15 < 95 does not.
    row.FlexButton("Далее ›", [=] { Turn(skip + Step); }, Btn::Glass,
                   {.enabled = skip + shown < d.total, .h = 40});
}

void Console(Ui& ui) {
    ui.Sub(
        "Сервер сам ищет сети ботов — новые аккаунты до 10 уровня, которые сливают деньги на один аккаунт, — и "
        "твинков: переводы и подарки между аккаунтами с одного телефона или с одного IP, на котором больше двух "
        "аккаунтов (пара на одном IP, например муж и жена, — не твинки). Основной аккаунт сети сервер блокирует, "
        "только если он сам был на телефоне ботов, — иначе дело ждёт решения администрации; твинков по "
        "одному IP — только отправителя (так нельзя подставить чужой аккаунт). "
        "Проверка — при каждом переводе и подарке и раз в 10 минут.",
        12);
    // The filter and the offset are both part of the address, so changing either in state and
    // rebuilding is enough to ask for another page.
    const auto d = cases.Await(ui, std::string("/api/qel/intel?kind=") + kinds[state->kind].key +
                                       "&skip=" + std::to_string(state->skip));
    if (!d) return;
    // Kept outside the answer for IntelWaiting; when no answer comes, the former number stays.
    state->waiting = d->review;
    // The number is used as an index into modes, so one outside the table is pulled to its nearest
    // end: 5 is shown as 2, -1 as 0.
    const auto mode = std::clamp(d->mode, 0, 2);
    ModeCard(ui, mode);
    Figures(ui, *d, mode);
    std::vector<std::string> labels;
    for (auto& kind : kinds) labels.emplace_back(kind.label);
    ui.Segments(labels, state->kind, [](int i) {
        state->kind = i;
        // Another filter starts from its first page, since an offset such as 80 may lie beyond the
        // end of a shorter list.
        Turn(0);
    });
    List(ui, *d);
}

}  // namespace

// The answer is dropped before the rebuild, so that Console doesn't draw the old list again.
// Decide calls this too, from the sheet of a case.
void IntelLooks::CasesChanged() {
    cases.Forget();
    state->sheet.Rebuild();
}

// Filter and page start afresh at each opening. The view is kept in state because Turn, AskMode
// and CasesChanged rebuild the sheet from outside Console.
void Intelligence() {
    cases.Forget();
    state->kind = state->skip = 0;
    state->sheet.view = Phone::I->Sheet("Разведка", Console, &th);
}

// Sends no request: it is 0 until Console has had its first answer, and afterwards as old as the
// last one.
int32_t IntelWaiting() { return state->waiting; }

}  // namespace QelUi
