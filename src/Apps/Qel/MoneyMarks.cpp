// Marks on money that came to players in strange ways, and where one player's money comes from and goes to.
#include <algorithm>

#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/OpenSheet.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Wire/WireOversight.h"
#include "UI/Online/Answer.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

// Each of the two holds one reply, whatever list or player it was asked for, so the sheets forget
// it when they open. Both draw a refusal with Refused from the kit.
Answer<NEcoRes> marks{"", {.every = 3600, .refusal = Refused}};
Answer<NMoneyRes> flows{"", {.every = 3600, .refusal = Refused}};

// Marks ---------------------------------------------------------------------------------------------------

void Settle(const NEcoFlag& mark, bool pay) {
    Do("/api/qel/admin/eco/" + std::to_string(mark.id) + "?pay=" + (pay ? "1" : "0"), NRes(), [pay](auto&) {
        Phone::I->Toast(pay ? "Выплачено игроку" : "Готово");
        marks.Expire();
    });
}

// Offers what can still be done with a mark: nothing once it is resolved, one button for an
// ordinary mark, two for held money. Only the last two ask for confirmation, as they decide about
// a player's income.
void Decide(Ui& card, const NEcoFlag& mark) {
    if (mark.resolved) return;
    // The cast to void drops what Button returns, so that the call can stand in a return
    // statement.
    if (mark.kind != "hold")
        return void(card.Button("Проверено", [mark] { Settle(mark, false); }, Btn::Glass,
                                {.icon = Ic::Check, .h = 38, .textSize = 14}));
    Ui row = card.In(card.Row(40, 8));
    row.FlexButton(
        "Выплатить",
        [mark] {
            Confirm("Выплатить " + Fmt::Rub(mark.amount) + "?",
                    Literal(mark.nick) + " получит удержанный доход на счёт. Действие попадёт в журнал.",
                    [mark] { Settle(mark, true); });
        },
        Btn::Success, {.icon = Ic::Check, .h = 40, .textSize = 14});
    row.FlexButton("Отказать",
                   [mark] {
                       Confirm("Не выплачивать?",
                               "Удержанные деньги останутся у сервера. Игрок получит уведомление.",
                               [mark] { Settle(mark, false); });
                   },
                   Btn::Danger, {.icon = Ic::Cross, .h = 40, .textSize = 14});
}

void Mark(Ui& ui, const NEcoFlag& mark) {
    const bool held = mark.kind == "hold";
    // Only open marks get the tinted paper; resolved ones fall back to the plain card and a grey
    // badge, whatever their kind.
    Ui card = ui.In(ui.Card(14, 6, mark.resolved ? MaybeColor() : MaybeColor(Paper::Mark)));
    Ui head = card.In(card.Row());
    head.IconBadge(held                  ? Ic::Clock
                   : mark.kind == "noop" ? Ic::Warn
                                         : Ic::Bolt,
                   mark.resolved ? Grey
                   : held        ? Blue
                                 : Orange);
    head.TwoLine(Literal(mark.nick) + " · ID " + std::to_string(mark.player),
                 Msk(mark.time, true) + (mark.resolved ? " · " + Literal(mark.resolvedBy) : ""), 14);
    if (held) card.W("Удержано: " + Fmt::Rub(mark.amount), 15, U::Wt::SemiBold, Ice);
    card.W(Literal(mark.what), 12, U::Wt::Regular, card.T.sub);
    Ui row = card.In(card.Row(36, 8));
    row.FlexButton("Карточка", [id = mark.player] { PlayerCard(std::to_string(id)); }, Btn::Glass,
                   {.icon = Ic::User, .h = 36, .textSize = 13});
    // Takes the whole mark, since the money sheet needs both the number and the nick for its
    // title.
    row.FlexButton("Деньги", [mark] { MoneySheet(mark.player, mark.nick); }, Btn::Glass,
                   {.icon = Ic::Wallet, .h = 36, .textSize = 13});
    Decide(card, mark);
}

// One player's money --------------------------------------------------------------------------------------

void Sums(Ui& ui, const NMoneyRes& d) {
    Ui grid = ui.In(ui.Grid(2, 66));
    grid.Stat(Ic::Up, "Отправил за сутки", Fmt::Short(d.sent24), Orange);
    grid.Stat(Ic::Down, "Получил за сутки", Fmt::Short(d.got24), Ok);
    grid.Stat(Ic::Up, "Отправил всего", Fmt::Short(d.sentAll), Muted);
    grid.Stat(Ic::Down, "Получил всего", Fmt::Short(d.gotAll), Muted);
}

void Partners(Ui& ui, const NMoneyRes& d) {
    if (d.parts.empty()) return;
    ui.Section("С кем крутит деньги");
    auto list = ui.List();
    for (auto& p : d.parts)
        list.Item(p.sameDevice ? Ic::Warn : Ic::User, p.sameDevice ? Bad : th.accent,
                  Literal(p.nick) + (p.sameDevice ? " · ТОТ ЖЕ ТЕЛЕФОН" : ""),
                  "→ " + Fmt::Short(p.sent) + " · ← " + Fmt::Short(p.got) + " · операций " +
                      std::to_string(p.count),
                  "открыть", [id = p.id] { PlayerCard(std::to_string(id)); });
    ui.Sub(
        "«Тот же телефон» — аккаунты, которые входили с одного устройства: признак твинков для перекачки денег.",
        11);
}

void Movements(Ui& ui, const NMoneyRes& d) {
    // Bounds the number of rows built at once: of 500 operations the first 120 in the server's
    // order are drawn.
    constexpr size_t most = 120;
    ui.Section("Операции");
    if (d.rows.empty()) return void(ui.Sub("Переводов, сделок у нотариуса и флагов нет.", 12));
    auto list = ui.List();
    for (size_t i = 0; i < std::min(d.rows.size(), most); i++) {
        const auto& row = d.rows[i];
        // The sign of the amount gives the direction, and zero counts as received. A warning sign
        // at the start of the kind marks a flag, which overrides the icon and colour of the
        // direction but not the sign before the sum.
        const bool mark = row.kind.starts_with("⚠"), paid = row.amount < 0;
        list.Item(mark   ? Ic::Warn
                  : paid ? Ic::Up
                         : Ic::Down,
                  mark   ? Orange
                  : paid ? Bad
                         : Ok,
                  Literal(row.kind) +
                      (row.otherNick.empty() ? "" : (paid ? " → " : " от ") + Literal(row.otherNick)),
                  Msk(row.time, true) + (row.text.empty() ? "" : " · " + Literal(row.text)),
                  (paid ? "−" : "+") + Fmt::Short(std::abs(row.amount)), {});
    }
}

}  // namespace

void EcoSheet() {
    // Lives as long as the sheet's builder and the segment's action hold it, so the chosen filter
    // survives a rebuild. `all` is both the segment's index and the value in the request: 0 for
    // open marks, 1 for all.
    struct Sheet {
        int all = 0;
        OpenSheet open = {};
    };
    marks.Forget();
    auto sheet = std::make_shared<Sheet>();
    sheet->open.view = Phone::I->Sheet(
        "Экономика",
        [sheet](Ui& ui) {
            ui.Sub(
                "С 1.2.8 деньги игроков хранятся на сервере. Автоматических заморозок и удержаний нет: деньги без "
                "операций сервер просто не засчитывает. Здесь — старые отметки; заморозить игрока можно вручную в "
                "карточке → Меры.",
                12);
            ui.Segments({"Открытые", "Все"}, sheet->all, [sheet](int i) {
                // The filter is set and the old list forgotten before the rebuild, since the
                // builder reads `all` both for the segment and for the route. Otherwise the sheet
                // would be drawn with the former choice.
                sheet->all = i;
                marks.Forget();
                sheet->open.Rebuild();
            });
            const auto d = marks.Await(ui, "/api/qel/admin/eco?all=" + std::to_string(sheet->all));
            if (!d) return;
            // An empty list is an answer too, and gets its own words; a missing reply has already
            // returned above.
            if (d->flags.empty()) return ui.Empty(Ic::Check, "Чисто", "Подозрительных изменений денег нет");
            for (auto& mark : d->flags) Mark(ui, mark);
        },
        &th);
}

void MoneySheet(int64_t player, const std::string& nick) {
    // Players share this one reply, so it is forgotten first, lest the last player's money appear
    // under this nick.
    flows.Forget();
    Phone::I->Sheet(
        "Деньги · " + Literal(nick),
        [route = "/api/qel/admin/money?player=" + std::to_string(player)](Ui& ui) {
            const auto d = flows.Await(ui, route);
            if (!d) return;
            Sums(ui, *d);
            Partners(ui, *d);
            Movements(ui, *d);
        },
        &th);
}

}  // namespace QelUi
