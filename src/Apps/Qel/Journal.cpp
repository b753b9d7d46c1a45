// The journal: what went from player to player, what the staff has done, and what happened in clubs. All that
// players did by themselves is in Activity.cpp.
#include "Apps/Qel/Activity.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Wire/WireOversight.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/Answer.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"
#include "UI/Phone/IosSheet.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

constexpr AnswerOptions Once{.every = 3600, .refusal = Refused};
// The page and the sheet of one player keep separate answers, so opening a player's journal
// doesn't push out the page's list.
Answer<NAuditRes> journal{"", Once}, ofPlayer{"", Once};

constexpr int Step = 100;
// The position of "Админы" in kinds; the hint in Transfers and the switch in ShowJournal depend on
// it, so it must move along with that row.
constexpr int32_t StaffKind = 3;
struct Kind {
    const char *label, *key;
};
constexpr Kind kinds[] = {
    {"Все", ""}, {"Деньги", "money"}, {"Машины", "car"}, {"Админы", "staff"}, {"Клубы", "club"}};

struct Picked {
    bool activity = false;  // all that players did, in place of the journal
    int32_t kind = 0;
    std::string player = {};
};
Game::OfPlayer<Picked> picked;

// The order matters: the page is drawn anew after the answer is dropped, so that Transfers asks
// with the current picks.
void Again() {
    journal.Forget();
    Phone::I->RefreshNow();
}

// The query is typed by hand, so it is trimmed and escaped; kind is a key from kinds, or "" for
// the whole journal.
std::string Route(const std::string& query, const char* kind) {
    return "/api/qel/admin/audit?q=" + Http::Escape(Strings::Trim(query)) + "&kind=" + kind;
}

// Rows ----------------------------------------------------------------------------------------------------

struct Look {
    Ic icon;
    Color color;
};
Look LookOf(const NAuditRow& row) {
    if (row.kind == "money") return {Ic::Swap, Signal::Green};
    if (row.kind == "car") return {Ic::Car, Signal::Blue};
    if (row.kind == "staff") return {Ic::Shield, th.accent};
    return {Ic::Users, Signal::Amber};
}

// A club entry is titled by its first name alone; the others show who acted and towards whom.
std::string TitleOf(const NAuditRow& row) {
    return row.kind == "club" ? Literal(row.fromNick) : Literal(row.fromNick) + " → " + Literal(row.toNick);
}

// What a tap on a row opens: its time, the reason for suspicion if there is one, and a card for
// each side that is a player. An id below 1 is no player; if neither side is one, the action is
// empty. The row is copied because the tap comes after the drawing.
Action Open(const NAuditRow& row) {
    if (row.from < 1 && row.to < 1) return {};
    return [row] {
        std::vector<IosSheet::Item> cards;
        // This helper runs at once and may refer to cards, but the action inside it runs later and
        // therefore copies the player's id.
        auto card = [&](int64_t player, const std::string& nick) {
            if (player > 0)
                cards.push_back({"Карточка: " + Literal(nick), [=] { PlayerCard(std::to_string(player)); }});
        };
        card(row.from, row.fromNick);
        card(row.to, row.toNick);
        IosSheet::Actions(TitleOf(row),
                          Msk(row.time, true) + (row.suspicious ? "\n⚠ " + Literal(row.why) : ""), cards);
    };
}

void Suspicious(Ui& ui, const NAuditRow& row) {
    Ui card = ui.In(ui.Card(12, 4, Paper::Danger, 20, false));
    Ui::Border(card.Root, 20, 0.3f);
    Ui line = card.In(card.Row());
    line.IconBadge(Ic::Warn, Signal::Red);
    line.TwoLine(TitleOf(row), Literal(row.text), 14, White, U::A(White, 0.6f));
    line.Fixed(Fmt::Short(row.amount), 15, Signal::Red, 84, Align::MiddleRight, FontStyle::Bold);
    card.W("⚠ " + Literal(row.why), 12, U::Wt::SemiBold, DangerInk);
    card.W(Msk(row.time, true), 11, U::Wt::Regular, U::A(White, 0.45f));
    // The card becomes pressable only if there is something to open.
    if (auto open = Open(row)) U::Pressable(card.Root, open, 0.985f);
}

void Ordinary(ListUi& list, const NAuditRow& row) {
    const auto look = LookOf(row);
    list.Item(look.icon, look.color, TitleOf(row), Literal(row.text) + "\n" + Msk(row.time, true),
              row.amount >= 1 ? Fmt::Short(row.amount) : "", Open(row));
}

void Rows(Ui& ui, const NAuditRes& d) {
    if (d.suspicious24 > 0) identity->alerts = d.suspicious24;
    if (d.rows.empty()) return ui.Empty(Ic::History, "Пусто", "Записей нет.");
    // Counted over the whole answer and not just the rows drawn, so the number may include red
    // ones still hidden behind the button below.
    const auto suspicious = std::ranges::count_if(d.rows, &NAuditRow::suspicious);
    ui.Sub(
        "Время — реальное, московское. Записей: " + std::to_string(d.rows.size()) +
            (suspicious ? " · подозрительных: " + std::to_string(suspicious) + " (выделены красным)" : "") +
            ". Подозрительно: сумма от " + Fmt::Rub(LargeSum) + " или переводы одному игроку на " +
            Fmt::Rub(LargeSum) + " за сутки.",
        11);
    // The page size may exceed what came: 130 rows with a size of 200 show 130, with a size of 100
    // they show 100.
    const int all = static_cast<int>(d.rows.size()),
              shown = std::min(all, Widgets::PageSize("qel.audit", Step));
    std::optional<ListUi> list;  // ends at a suspicious row, which has a card of its own
    for (int i = 0; i < shown; i++) {
        const auto& row = d.rows[static_cast<size_t>(i)];
        if (row.suspicious) {
            // The list is ended before the card is drawn, and the next ordinary row begins a new
            // one. Two ordinary rows, a suspicious one and another ordinary one thus give a list
            // of two, a card and a list of one, in the journal's order.
            list.reset();
            Suspicious(ui, row);
        } else {
            if (!list) list.emplace(ui.List());
            Ordinary(*list, row);
        }
    }
    // The name must match the one given to PageSize above, or the button would not lengthen this
    // list.
    Widgets::MoreButton(ui, "qel.audit", shown, all, Step);
}

// The page ------------------------------------------------------------------------------------------------

void Transfers(Ui& ui) {
    auto field = ui.Input("Игрок: ID, ник или номер (пусто — все)", picked->player,
                          [](auto& text) { picked->player = text; }, {.limit = 40, .icon = Ic::Search});
    // Typing only stores the text; the request waits for the end of the edit, so it isn't sent for
    // every letter.
    field->onEndEdit = [](auto& text) {
        picked->player = text;
        Again();
    };
    std::vector<std::string> labels;
    for (auto& kind : kinds) labels.emplace_back(kind.label);
    ui.Segments(labels, picked->kind, [](int i) {
        picked->kind = i;
        Again();
    });
    if (picked->kind == StaffKind)
        ui.Sub(
            "Действия администрации: баны, муты, выдачи, списания, решения по обращениям. Введите ID или ник "
            "админа — останутся только его действия.",
            12);
    if (const auto reply = journal.Await(ui, Route(picked->player, kinds[picked->kind].key)))
        Rows(ui, *reply);
}

}  // namespace

void Journal(Ui& ui) {
    // Checked before anything is drawn or awaited, so without the right the journal isn't
    // requested.
    if (!Can("logs"))
        return ui.Empty(Ic::Lock, "Журнал недоступен",
                        "Логи, передачи и действия игроков — с уровня «Администратор».");
    ui.Segments({"Передачи", "Все действия"}, picked->activity, [](int i) {
        // The flag doubles as the position of the segment: false is 0, "Передачи", and true is 1.
        // Both halves drop their answers on a switch.
        picked->activity = i == 1;
        ForgetActivity();
        Again();
    });
    picked->activity ? Activity(ui) : Transfers(ui);
}

// Sets what the page will show when it is next drawn; unlike Again it doesn't refresh, which is
// left to the caller. kind is a position in kinds.
void ShowJournal(int32_t kind) {
    picked->kind = kind;
    // The staff's entries are in the transfers half, so that half must be open; for other kinds
    // the choice stays as it was.
    if (kind == StaffKind) picked->activity = false;
    journal.Forget();
}

// The journal of one player over all kinds. The route is made once and kept in the builder, so
// what is picked on the page doesn't affect this sheet. It draws with the same Rows and so shares
// the page size.
void AuditSheet(const std::string& query, const std::string& nick) {
    ofPlayer.Forget();
    Phone::I->Sheet(
        "Журнал · " + Literal(nick),
        [route = Route(query, "")](Ui& ui) {
            if (const auto reply = ofPlayer.Await(ui, route)) Rows(ui, *reply);
        },
        &th);
}

}  // namespace QelUi
