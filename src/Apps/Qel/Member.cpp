// One member of the staff, closely.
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

// One reply serves whichever member is open. The route is left empty here because it depends on
// the id and the log offset, and is given at each Await.
Answer<NStMemberRes> members{"", {.every = 3600, .refused = "Ошибка"}};

// What an open sheet remembers between rebuilds. It is shared by pointer, because the sheet's
// builder and the log's page buttons both hold it after StaffMember has returned. `skip` is the
// number of log entries passed over, 0 being the first page.
struct Member {
    int64_t id;
    int32_t skip = 0;
    OpenSheet sheet = {};
};
using MemberPtr = std::shared_ptr<Member>;

void Head(Ui& ui, const NStMemberRes& m) {
    const auto& r = m.row;
    const Color color = OfRole(r.rank, r.zga);
    Ui card = ui.In(ui.Card(14));
    Ui row = card.In(card.Row(44, 12));
    row.IconBadge(Ic::User, color, 42);
    row.TwoLine(Literal(r.nick), "ID " + std::to_string(r.id) + " · " + Literal(r.title), 17);
    Ui chips = card.In(card.Flow());
    r.online ? chips.Chip("в сети", Ok) : chips.Chip("был " + Ago(r.lastSeen), Muted);
    // A date of zero is unknown and gets no chip.
    if (r.roleAt > 0) chips.Chip("в должности с " + StaffLooks::Date(r.roleAt), color);
    // Someone still in the first post has both dates equal, and one chip is enough then.
    if (r.since > 0 && r.since != r.roleAt)
        chips.Chip("в составе с " + StaffLooks::Date(r.since), ui.T.accent);
    if (!m.staffNow) chips.Chip("сейчас не в составе", Bad);
    Ui buttons = card.In(card.Row(38, 8));
    // The buttons copy the id, since they may be pressed when the reply that `r` refers to is
    // gone.
    buttons.FlexButton("Карточка игрока", [id = r.id] { PlayerCard(std::to_string(id)); }, Btn::Glass,
                       {.icon = Ic::User, .h = 38, .textSize = 12});
    // Asks for the rank of the one who is looking, not r.rank of the member shown.
    if (Rank() == 7)
        buttons.FlexButton("Аккаунт", [id = r.id] { EditAccount(id); }, Btn::Glass,
                           {.icon = Ic::Key, .h = 38, .textSize = 12});
}

void Online(Ui& ui, const NStRow& r) {
    ui.Section("Онлайн");
    Ui grid = ui.In(ui.Grid(2, 66, 8));
    grid.Stat(Ic::Clock, "Сегодня в игре", StaffLooks::Dur(r.playToday), r.playToday > 0 ? Ok : Muted);
    grid.Stat(Ic::History, "Вчера", StaffLooks::Dur(r.playYday), Muted);
    grid.Stat(Ic::Timer, "За 7 дней", Hrs(r.play7), ui.T.accent);
    grid.Stat(Ic::Chart, "За 30 дней", Hrs(r.play30), ui.T.accent);
    // Five days or more are green, 3 and 4 amber, 0 to 2 red.
    grid.Stat(Ic::Check, "Дней в игре из 7", std::to_string(r.days7) + " из 7",
              r.days7 >= 5   ? Ok
              : r.days7 >= 3 ? Amber
                             : Bad);
    grid.Stat(Ic::Eye, "Последний раз", r.online ? "сейчас в сети" : Ago(r.lastSeen), r.online ? Ok : Muted);
}

void Work(Ui& ui, const NStRow& r) {
    const Color accent = ui.T.accent;
    ui.Section("Работа и жалобы");
    Ui grid = ui.In(ui.Grid(2, 66, 8));
    grid.Stat(Ic::Comment, "Обращений сегодня · 7 дн.", Pair(r.tickToday, r.tick7), Ok);
    grid.Stat(Ic::Doc, "За месяц · всего", Pair(r.tickMonth, r.tickAll), accent);
    grid.Stat(Ic::Briefcase, "В работе сейчас", std::to_string(r.inWork), r.inWork > 0 ? Amber : Muted);
    // With no replies there is no time to show, and a zero would read as an instant answer, so a
    // dash stands there.
    grid.Stat(Ic::Timer, "Первый ответ (30 дн.)", r.replies < 1 ? "—" : StaffLooks::Dur(r.replySec), accent);
    grid.Stat(Ic::Flag, "Жалоб разобрал 30 дн. · всего", Pair(r.compDone30, r.compDone), accent);
    // The colour follows the open complaints, not the total: 12 in all with none open stay muted.
    grid.Stat(Ic::Warn, "Жалоб на него · открыто", Pair(r.compOn, r.compOnOpen),
              r.compOnOpen > 0 ? Bad : Muted);
    grid.Stat(Ic::Gavel, "Действий 24 ч · 7 · 30 дн.",
              Pair(r.acts24, r.acts7) + " · " + std::to_string(r.acts30), Muted);
    grid.Stat(Ic::Lock, "Наказаний за 7 дней", std::to_string(r.punish7), r.punish7 > 0 ? Amber : Muted);
}

void Kinds(Ui& ui, const std::vector<NStKind>& kinds) {
    if (kinds.empty()) return;
    Ui card = ui.In(ui.Card());
    card.W("Действия по видам — за 7 / 30 дней", 13, U::Wt::SemiBold, ui.T.sub);
    // The colour is looked up by the raw kind, and only the text shown is made literal.
    for (auto& kind : kinds)
        card.KV(Literal(kind.kind), std::to_string(kind.d7) + " / " + std::to_string(kind.d30),
                OfKind(kind.kind));
}

void Salary(Ui& ui, const NStMemberRes& m) {
    const auto& r = m.row;
    ui.Section("Зарплата");
    Ui card = ui.In(ui.Card());
    if (!m.rule.empty()) card.Sub("Правило: " + Literal(m.rule));
    // Amounts ending in K are in kopecks: 12345 is shown as "123,45 ₽". The tilde marks a sum that
    // is only an estimate until midnight.
    card.KV("Сегодня (начислится после 00:00)", "~" + RubK(r.estimateK),
            r.estimateK > 0 ? MaybeColor(Pay) : MaybeColor());
    card.KV("Начислено в этом месяце", RubK(r.monthK));
    card.KV("К выплате 25-го", RubK(r.payableK), r.payableK > 0 ? MaybeColor(Amber) : MaybeColor());
    card.KV("На балансе всего", RubK(r.balanceK));
    card.KV("Выплачено", RubK(r.paidK) + (r.paidAt > 0 ? " · " + StaffLooks::Date(r.paidAt) : ""));
    card.KV("Дней с зарплатой из 7", std::to_string(r.payDays7) + " из 7");
}

void Days(Ui& ui, const std::vector<NStDay>& days) {
    ui.Section("По дням (МСК)");
    auto list = ui.List();
    // An hour or more of play is green, 1 to 3599 seconds amber, none muted. The sum is a dash
    // below one kopeck, "~" before today's estimate and "+" before what was credited: 12345
    // kopecks give "~123,45 ₽" today and "+123,45 ₽" on an earlier day.
    for (auto& d : days)
        list.Item(d.today ? Ic::Clock : Ic::History,
                  d.playSec >= 3600 ? Ok
                  : d.playSec < 1   ? Muted
                                    : Amber,
                  Day(d.day) + (d.today ? " · сегодня" : ""),
                  StaffLooks::Dur(d.playSec) + " в игре" +
                      (d.tickets > 0 ? " · обращений " + std::to_string(d.tickets) : "") +
                      (d.today ? " · начислится после 00:00" : ""),
                  d.amountK < 1 ? "—" : (d.today ? "~" : "+") + RubK(d.amountK), {}, Pay);
}

void Moves(Ui& ui, const std::vector<NStMove>& moves) {
    if (moves.empty()) return;
    ui.Section("Должности");
    auto list = ui.List();
    // A move without the nick of the one who made it shows its time alone.
    for (auto& m : moves)
        list.Item(IconOfMove(m.dir), OfMove(m.dir), Literal(m.kind) + ": " + PathOf(m),
                  (m.byNick.empty() ? "" : Literal(m.byNick) + " · ") + Msk(m.time), "", {});
}

// Its own words for statuses and categories
Color OfStatus(int32_t status) {
    // Three colours for four names: status 3, "отклонено", falls through to Muted, as does a
    // number that is not known here.
    constexpr Color colors[] = {Amber, Sky, Ok};
    return status >= 0 && status < 3 ? colors[status] : Muted;
}
std::string NameOfStatus(int32_t status) {
    constexpr const char* names[] = {"ждёт", "в работе", "решено", "отклонено"};
    // An unknown status gives an empty string, so the row simply has no status word.
    return status >= 0 && status < 4 ? names[status] : "";
}
std::string NameOfCategory(int32_t category) {
    constexpr const char* names[] = {"Ошибка",           "Вопрос",           "Предложение",
                                     "Жалоба на игрока", "Оплата и покупки", "Аккаунт"};
    // A category beyond the table still gets a general word, so a number added on the server, such
    // as 6, reads sensibly.
    return category >= 0 && category < 6 ? names[category] : "Обращение";
}

// `categories` is off for the complaints, where the section's title already says what the rows
// are. The status colours both the icon and the word at the end.
void Tickets(Ui& ui, const char* title, const std::vector<NStTicket>& tickets, Ic icon, bool categories) {
    if (tickets.empty()) return;
    ui.Section(title);
    auto list = ui.List();
    for (auto& t : tickets)
        list.Item(
            icon, OfStatus(t.status), "#" + std::to_string(t.id) + " " + Literal(t.title),
            (categories ? NameOfCategory(t.category) + " · " : "") + Literal(t.who) + " · " + Msk(t.time),
            NameOfStatus(t.status), {}, OfStatus(t.status));
}

void Log(Ui& ui, const NStMemberRes& m, const MemberPtr& member) {
    ui.Section("Журнал действий" + (m.logTotal > 0 ? " · " + std::to_string(m.logTotal) : ""));
    if (m.log.empty()) {
        // An empty page has two meanings: past the end of the log, or no entries at all.
        ui.Sub(member->skip > 0 ? "Дальше записей нет." : "В журнале нет его действий.");
    } else {
        auto list = ui.List();
        for (auto& deed : m.log)
            list.Item({}, OfKind(deed.kind), Literal(deed.text), Literal(deed.kind) + " · " + Msk(deed.time),
                      "", {});
    }
    // The pager is left out only when everything fits on the first page. Past the first page it
    // stays even without more entries, as the way back.
    if (member->skip < 1 && !m.more) return;
    Ui row = ui.In(ui.Row(40, 8));
    // This lambda borrows the locals because it is called only within Log. The inner one copies,
    // since it runs on a later tap; its copy of `member` keeps the state alive.
    auto page = [&](const char* label, int32_t skip, bool there) {
        row.FlexButton(label,
                       [=] {
                           // The offset changes before the rebuild, because the builder makes the
                           // route from it. The lower bound keeps a step back from asking for a
                           // negative offset.
                           member->skip = std::max(0, skip);
                           member->sheet.Rebuild();
                       },
                       Btn::Glass, {.enabled = there, .h = 40});
    };
    // Both buttons are always drawn once the pager is shown, and the one that leads nowhere is
    // disabled, so the row keeps its shape.
    page("‹ Новее", member->skip - StaffLogPage, member->skip > 0);
    page("Старее ›", member->skip + StaffLogPage, m.more);
}

}  // namespace

// Opens the sheet and gives it a builder that runs again on each rebuild: it awaits the reply for
// the current id and offset, then draws the sections from top to bottom. Only the log's buttons
// cause a rebuild from here.
void StaffMember(int64_t player) {
    // `members` is shared by all these sheets, so what an earlier one fetched is expired before
    // this one asks.
    members.Expire();
    auto member = std::make_shared<Member>(Member{player});
    // The view is known only when Sheet returns. The builder itself therefore must not rely on it;
    // it is used later, from the page buttons.
    member->sheet.view = Phone::I->Sheet(
        "Сотрудник",
        [member](Ui& ui) {
            const auto m = members.Await(ui, "/api/qel/staff/member?id=" + std::to_string(member->id) +
                                                 "&skip=" + std::to_string(member->skip));
            // Until there is a reply nothing below can be drawn.
            if (!m) return;
            Head(ui, *m);
            Online(ui, m->row);
            Work(ui, m->row);
            Kinds(ui, m->kinds);
            Salary(ui, *m);
            Days(ui, m->days);
            Moves(ui, m->moves);
            Tickets(ui, "Жалобы на него", m->complaints, Ic::Flag, false);
            Tickets(ui, "Его обращения", m->tickets, Ic::Comment, true);
            Log(ui, *m, member);
        },
        &StaffTheme);
}

}  // namespace QelUi
