// The staff itself: who, how long in the game, what done.
#include <algorithm>

#include "Apps/Qel/Kit.h"
#include "Apps/Qel/OpenSheet.h"
#include "Apps/Qel/Sheets.h"
#include "Apps/Qel/StaffLooks.h"
#include "Engine/Strings.h"
#include "UI/Online/Answer.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

using namespace StaffLooks;

// One answer from the server feeds the whole staff sheet: the totals, the posts, the members, the
// moves and the latest deeds are all drawn from it in a single pass. StaffRoster drops the old
// answer on opening, and the refresh button drops it again. The only state of the sheet's own is
// the chosen view of the members; changing it rebuilds the sheet, and Members then sorts and words
// the same rows differently without a request of its own. A tap on a member, a move or a deed
// leads on to StaffMember by id.
Answer<NStStatsRes> roster{"/api/qel/staff/stats", {.every = 3600, .refused = "Нет доступа"}};

// The values serve as indices: they must follow the order of the segment labels and of the `lines`
// table in Members. OrderOf goes by name, with pay as its default.
enum View : int32_t { OnlineView, WorkView, ComplaintView, PayView };

// Kept outside the drawing code and shared with its callbacks, so the chosen view survives a
// rebuild.
struct Sheet {
    int32_t view = OnlineView;
    OpenSheet open = {};
};
using SheetPtr = std::shared_ptr<Sheet>;

// Colours carry the meaning: work that waits turns amber, open complaints turn red, and both go
// back to a calm colour at zero.
void Figures(Ui& ui, const NStStatsRes& s) {
    const Color accent = ui.T.accent;
    Ui grid = ui.In(ui.Grid(2, 66, 8));
    grid.Stat(Ic::Users, "Состав · в сети", Pair(s.total, s.online), accent);
    grid.Stat(Ic::Comment, "Ждут ответа · в работе", Pair(s.waiting, s.inWork), s.waiting > 0 ? Amber : Ok);
    grid.Stat(Ic::Flag, "Жалоб открыто · за 7 дн.", Pair(s.compOpen, s.comp7), s.compOpen > 0 ? Bad : Muted);
    grid.Stat(Ic::Check, "Решено сегодня · 7 дн.", Pair(s.solvedToday, s.solved7), Ok);
    // An average below one second means there is nothing to show, so a dash stands in for a zero
    // that would read as an instant reply.
    grid.Stat(Ic::Timer, "Первый ответ, среднее", s.avgReplySec < 1 ? "—" : StaffLooks::Dur(s.avgReplySec),
              accent);
    grid.Stat(Ic::Gavel, "Действий 24 ч · 7 дн.", Pair(s.acts24, s.acts7), Muted);
    grid.Stat(Ic::Wallet, "Начислено за месяц", RubK(s.monthK), Pay);
    grid.Stat(Ic::Cash, "К выплате 25-го", RubK(s.payableK), s.payableK > 0 ? Amber : Muted);
}

void Buttons(Ui& ui) {
    Ui row = ui.In(ui.Row(40, 8));
    row.FlexButton("Обновить", [] { roster.Forget(); }, Btn::Glass, {.icon = Ic::History, .h = 40});
    // The ranks of the staff run from 1 to 6, so this button is only for the one above them all.
    if (Rank() == 7) row.FlexButton("Аккаунты", StaffAccounts, Btn::Glass, {.icon = Ic::Key, .h = 40});
}

// Posts ---------------------------------------------------------------------------------------------------

std::string HoldersOf(const NStRole& post) {
    if (post.count < 1) return "никого";
    std::string names;
    for (auto& nick : post.nicks) names += (names.empty() ? "" : ", ") + Literal(nick);
    // The server may send fewer nicks than there are holders, and the rest is given as a number: a
    // count of 5 with 3 nicks ends in "и ещё 2". The cast keeps the subtraction signed, so a list
    // as long as the count, or longer, gives zero or less and adds nothing.
    const auto left = post.count - static_cast<int32_t>(post.nicks.size());
    return names + (left > 0 ? " и ещё " + std::to_string(left) : "");
}

void Posts(Ui& ui, const NStStatsRes& s) {
    ui.Section("Состав");
    auto list = ui.List();
    // Three holders with one in the game read "3 · 1 в сети" in green; with nobody in the game it
    // is just "3", and a post without holders gets a dash.
    for (auto& post : s.roles)
        list.Item(Ic::Shield, OfRole(post.rank, post.zga), Literal(post.title), HoldersOf(post),
                  post.count < 1
                      ? "—"
                      : std::to_string(post.count) +
                            (post.online > 0 ? " · " + std::to_string(post.online) + " в сети" : ""),
                  {}, post.online > 0 ? MaybeColor(Ok) : MaybeColor());
}

// Members, in one of four views ---------------------------------------------------------------------------

struct Line {
    // `facts` is the line under the name and `right` the figure at the edge. An unset colour
    // leaves that figure as the list draws it by default.
    std::string facts, right;
    MaybeColor color = {};
};

// When somebody was last seen is told only of those who are away; for those in the game the right
// side says so in place of today's time.
Line OnlineLine(const NStRow& r) {
    return {"сегодня " + StaffLooks::Dur(r.playToday) + " · вчера " + StaffLooks::Dur(r.playYday) +
                " · 7 дн. " + Hrs(r.play7) + " · дней в игре " + std::to_string(r.days7) + " из 7" +
                (r.online ? "" : " · был " + Ago(r.lastSeen)),
            r.online ? "в сети" : StaffLooks::Dur(r.playToday), r.online ? MaybeColor(Ok) : MaybeColor()};
}
// The figure on the right is the week's tickets, the first thing this view is sorted by. Work in
// hand and the time to a first reply are left out when there is none, so no average appears
// without replies behind it.
Line WorkLine(const NStRow& r) {
    return {"обращений: сегодня " + std::to_string(r.tickToday) + ", 7 дн. " + std::to_string(r.tick7) +
                ", месяц " + std::to_string(r.tickMonth) + ", всего " + std::to_string(r.tickAll) +
                (r.inWork > 0 ? " · в работе " + std::to_string(r.inWork) : "") + " · действий за 7 дн. " +
                std::to_string(r.acts7) +
                (r.replies > 0 ? " · первый ответ ~" + StaffLooks::Dur(r.replySec) : ""),
            std::to_string(r.tick7)};
}
// Open complaints against the member take over the right side, in red; otherwise it shows how many
// he dealt with in 30 days. With 4 complaints against him, 1 of them open, the facts end in "жалоб
// на него 4 (открыто 1)" and the right side reads "на него 1".
Line ComplaintLine(const NStRow& r) {
    const auto open = std::to_string(r.compOnOpen);
    return {"разобрал жалоб: 30 дн. " + std::to_string(r.compDone30) + ", всего " +
                std::to_string(r.compDone) + " · наказаний за 7 дн. " + std::to_string(r.punish7) +
                (r.compOn > 0 ? " · жалоб на него " + std::to_string(r.compOn) +
                                    (r.compOnOpen > 0 ? " (открыто " + open + ")" : "")
                              : ""),
            r.compOnOpen > 0 ? "на него " + open : std::to_string(r.compDone30),
            r.compOnOpen > 0 ? MaybeColor(Bad) : MaybeColor()};
}
Line PayLine(const NStRow& r) {
    return {"сегодня ~" + RubK(r.estimateK) + " · за месяц " + RubK(r.monthK) + " · к выплате " +
                RubK(r.payableK) + " · выплачено " + RubK(r.paidK) +
                (r.paidAt > 0 ? " (" + StaffLooks::Date(r.paidAt) + ")" : "") + " · дней с зарплатой " +
                std::to_string(r.payDays7) + " из 7",
            RubK(r.balanceK), Pay};
}

// Arrays compare element by element, so a later number counts only when those before it are equal.
// In the first view somebody in the game with no time today still comes before somebody away who
// played for hours. Pay has two keys only, and the zero fills the third place.
std::array<int64_t, 3> OrderOf(const NStRow& r, int32_t view) {
    switch (view) {
        case OnlineView:
            return {r.online, r.playToday, r.play7};
        case WorkView:
            return {r.tick7, r.acts7, r.tickAll};
        case ComplaintView:
            return {r.compOnOpen, r.compDone30, r.compDone};
        default:
            return {r.monthK, r.balanceK, 0};
    }
}

void Members(Ui& ui, const NStStatsRes& s, const SheetPtr& sheet) {
    ui.Section("Сотрудники");
    ui.Segments({"Онлайн", "Работа", "Жалобы", "Зарплата"}, sheet->view, [sheet](int view) {
        sheet->view = view;
        sheet->open.Rebuild();
    });
    if (s.rows.empty())
        return ui.Empty(Ic::Users, "Персонала нет",
                        "Никто не назначен — назначить можно в карточке игрока («Должность в QEL»).");
    // Pointers are sorted, not the rows, as the answer is read-only here and is not to be copied.
    // They are good for this drawing only, which is why the callback below takes the id and not
    // the pointer.
    std::vector<const NStRow*> rows;
    for (auto& row : s.rows) rows.push_back(&row);
    // The greatest come first, and the stable sort leaves equals in the order the server sent
    // them, so rows do not swap places between rebuilds.
    std::ranges::stable_sort(rows, std::greater(), [&](auto* row) { return OrderOf(*row, sheet->view); });
    // Indexed by the view, so a new view needs its function here at the same place as its label
    // above.
    constexpr Line (*lines[])(const NStRow&) = {OnlineLine, WorkLine, ComplaintLine, PayLine};
    auto list = ui.List();
    for (auto* row : rows) {
        const auto line = lines[sheet->view](*row);
        list.Item(
            Ic::User, OfRole(row->rank, row->zga), Literal(row->nick) + " · " + Literal(row->title),
            line.facts, line.right, [id = row->id] { StaffMember(id); }, line.color);
    }
}

// What happened -------------------------------------------------------------------------------------------

void Moves(Ui& ui, const NStStatsRes& s) {
    ui.Section("Назначения и повышения");
    if (s.moves.empty()) {
        ui.Sub("Пока пусто: здесь появятся назначения, повышения, понижения и снятия с должности.");
        return;
    }
    auto list = ui.List();
    for (auto& m : s.moves) {
        // Not every move names who made it; without a nick its separator goes too, leaving just
        // the path and the time. The tap opens the member who was moved, not the one who moved
        // him.
        list.Item(IconOfMove(m.dir), OfMove(m.dir), Literal(m.nick) + " — " + Literal(m.kind),
                  PathOf(m) + " · " + (m.byNick.empty() ? "" : Literal(m.byNick) + " · ") + Msk(m.time), "",
                  [id = m.target] { StaffMember(id); });
    }
}

void Feed(Ui& ui, const NStStatsRes& s) {
    ui.Section("Последние действия");
    if (s.feed.empty()) {
        ui.Sub("Журнал пуст.");
        return;
    }
    auto list = ui.List();
    for (auto& deed : s.feed) {
        // The tap leads to the one who did the deed, whereas under the moves it leads to the one
        // it was done to.
        list.Item(Ic::History, OfKind(deed.kind), Literal(deed.nick),
                  Literal(deed.text) + "\n" + Literal(deed.kind) + " · " + Msk(deed.time), "",
                  [id = deed.staff] { StaffMember(id); });
    }
}

}  // namespace

void StaffRoster() {
    // Drops what an earlier opening left behind, so the sheet starts from a fresh answer. The
    // chosen view is new as well and starts at the first.
    roster.Forget();
    auto sheet = std::make_shared<Sheet>();
    sheet->open.view = Phone::I->Sheet(
        "Персонал",
        [sheet](Ui& ui) {
            // Runs at every rebuild. Until there is an answer nothing below is drawn, so the
            // sections need no checks of their own for a missing one.
            const auto s = roster.Await(ui);
            if (!s) return;
            ui.Sub(
                "Состав, онлайн, обращения и жалобы, зарплата и действия персонала. Время в игре считается "
                "по суткам МСК — как для зарплаты.",
                12);
            Figures(ui, *s);
            Buttons(ui);
            Posts(ui, *s);
            Members(ui, *s, sheet);
            Moves(ui, *s);
            Feed(ui, *s);
        },
        &StaffTheme);
}

}  // namespace QelUi
