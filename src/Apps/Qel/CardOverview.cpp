// The card's first page: what a player is and has.
#include "Apps/Qel/PlayerCard.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Link/Versions.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/StaffRights.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

// Builds the first page of a player's card as four blocks drawn from top to bottom: figures,
// account access, key facts and current state. The blocks only read the player record and turn it
// into tiles and label-value rows; nothing here changes it. The first three need just that record,
// while the last reads the garage data the card holds and puts a single note in its place when
// there is none. Rich is the shared limit from which capital and total money turn red, and Week is
// counted in seconds.
constexpr int64_t Rich = 5'000'000, Week = 604'800;

// An empty version counts as not outdated, so a player whose version is unknown gets a dash and no
// warning. The emptiness test comes first, so the comparison gets only a filled string.
bool Outdated(const NStaffPlayer& p) {
    return !p.appVer.empty() && Net::CompareVersions(p.appVer, "1.2.0") < 0;
}

// Up to three parts are joined: the version or a dash, the outdated mark, and the number of
// waiting commands. With no version and 2 pending commands the result is "— · ждут решений: 2".
std::string VersionOf(const NStaffPlayer& p) {
    return (p.appVer.empty() ? "—" : Literal(p.appVer)) + (Outdated(p) ? " · устарела" : "") +
           (p.pendingCmds > 0 ? " · ждут решений: " + std::to_string(p.pendingCmds) : "");
}

void Figures(Ui& ui, const NStaffPlayer& p) {
    Ui grid = ui.In(ui.Grid(2, 74));
    // The limit is inclusive: 5,000,000 is already red, 4,999,999 still has the accent colour.
    grid.Stat(Ic::Wallet, "Капитал", Fmt::Short(p.netWorth), p.netWorth >= Rich ? Signal::Red : ui.T.accent);
    grid.Stat(Ic::Swap, "Сделок", std::to_string(p.deals), Ok);
    grid.Stat(Ic::Comment, "Обращений", std::to_string(p.tickets), NetUi::Blue);
    grid.Stat(Ic::Warn, "Жалоб на него", std::to_string(p.complaints), p.complaints ? Signal::Red : Grey);
    // Amber has two separate causes, an old version or waiting commands, so the colour alone does
    // not tell which; the text does.
    grid.Stat(Ic::Phone, "Версия игры", VersionOf(p),
              Outdated(p) || p.pendingCmds > 0 ? Signal::Amber : Grey);
    // Online, this tile shows the running session and the next one adds today's total; offline,
    // today's total moves here. So today's time is on the page in both cases.
    grid.Stat(Ic::Clock, p.online ? "Сейчас в сети" : "Сегодня в игре",
              Dur(p.online ? p.session : p.playToday), NetUi::Green);
    grid.Stat(Ic::History, "Всего в игре",
              Dur(p.playSec) + (p.online ? " · сегодня " + Dur(p.playToday) : ""), Sky);
}

void Access(Ui& ui, const NStaffPlayer& p) {
    Ui card = ui.In(ui.Card());
    // Read once, so that the time checks below compare with the same moment.
    const int64_t now = NetUi::Now();
    card.KV("Логин", p.login.empty() ? "не задан" : Literal(p.login),
            p.login.empty() ? MaybeColor(Signal::Amber) : MaybeColor());
    card.KV("Пароль",
            p.passState == 1   ? "задан"
            : p.passState == 2 ? "вошёл по коду, задаёт новый"
                               : "не задан",
            p.passState == 1 ? NetUi::Green : Signal::Amber);
    // An expired code gets no row at all. The comparison is strict, so the row is gone in the very
    // second the term ends.
    if (now < p.recUntil) card.KV("Код восстановления", "действует до " + Msk(p.recUntil), Ice);
    if (now < p.tempUntil) card.KV("Временный пароль", "действует до " + Msk(p.tempUntil), Ice);
    // The row stays for seven days after the conflict. A zero time needs no check of its own: now
    // minus zero is far more than a week, so the row is left out.
    if (now - p.saveConflictAt < Week)
        card.KV("Потеря прогресса",
                "телефон прислал меньший уровень " + Msk(p.saveConflictAt) + " — облако не перезаписано",
                Signal::Amber);
    card.KV("Номер", p.phone.empty() ? "—" : Fmt::PhoneNumber(p.phone));
    card.KV("Регион", NetUi::RegionName(p.region));
    card.KV("В игре с", MskDate(p.created));
    // A negative wallet is a marker for "not synchronised yet", not a debt; zero is a real balance
    // and is shown as money.
    card.KV("Деньги на сервере", p.wallet < 0 ? "ещё не синхронизированы" : Fmt::Rub(p.wallet),
            p.wallet < 0 ? ui.T.sub : NetUi::Green);
    if (p.walletHold > 0) card.KV("Удержано на проверке", Fmt::Rub(p.walletHold), Ice);
    card.KV("Сейф (видит только администрация)", Fmt::Rub(p.safe), Gold);
}

// The count decides, not the value: with a count of 0 the result is a dash even if a value is set.
std::string Known(int32_t count, int64_t value) {
    return count < 1 ? "—" : std::to_string(count) + " на " + Fmt::Short(value);
}

void KeyFacts(Ui& ui, const NStaffPlayer& p) {
    ui.Section("Ключевые данные");
    Ui card = ui.In(ui.Card());
    // VIP is judged by its end time against the present, so an expired term reads as "нет" without
    // anyone resetting the field.
    const bool vip = NetUi::Now() < p.vipUntil;
    card.KV("ID", std::to_string(p.id));
    card.KV("VIP", vip ? "до " + Msk(p.vipUntil) : "нет", vip ? MaybeColor(VipGold) : MaybeColor());
    card.KV("Капитал (по профилю)", Fmt::Rub(p.netWorth));
    card.KV("Машины (известные серверу)", Known(p.carsKnown, p.carsValue));
    card.KV("Недвижимость (известная серверу)", Known(p.propsKnown, p.propsValue));
    card.KV("Номера на аккаунте",
            std::to_string(p.plates) +
                (p.platesProtected > 0 ? " · защищённых " + std::to_string(p.platesProtected) : ""));
    card.KV("Клуб", p.club.empty()
                        ? "нет"
                        : Literal(p.club) + (p.clubRole.empty() ? "" : " · " + Literal(p.clubRole)));
    card.KV("Устройств (входов с разных телефонов)", std::to_string(p.devices),
            p.devices >= 3 ? MaybeColor(Signal::Red) : MaybeColor());
    if (p.salK > 0) card.KV("Зарплата QEL на балансе", RubK(p.salK), Mint);
    if (!p.lastTitle.empty()) card.KV("Последнее действие", Literal(p.lastTitle));
    // Leaves the whole block, so a row added below this line would be hidden from staff without
    // the "logs" right.
    if (!Can("logs")) return;
    // The id and nick are copied into the handler because it runs on a later tap, when the
    // reference p may no longer be valid.
    card.Button("Все действия игрока", [id = p.id, nick = p.nick] { ActivitySheet(id, nick); }, Btn::Glass,
                {.icon = Ic::History, .h = 38});
}

void State(Ui& ui, const CardPtr& owner) {
    ui.Section("Состояние игрока");
    Ui card = ui.In(ui.Card());
    // Must stay ahead of the dereference below: a player without garage data has nothing to read
    // there.
    if (!owner->garage) {
        card.Sub("Игрок ещё не прислал данные о гараже.");
        return;
    }
    const auto& g = *owner->garage;
    // The sum of the four kinds of money a player holds. Debts, overdue sums and fines are not
    // subtracted; they have rows of their own.
    const int64_t all = g.account + g.cash + g.savings + g.deposits;
    auto marked = [](bool bad, Color color) { return bad ? MaybeColor(color) : MaybeColor(); };
    card.KV("Деньги всего", Fmt::Rub(all), marked(all >= Rich, Signal::Red));
    card.KV("Счёт · наличные", Fmt::Short(g.account) + " · " + Fmt::Short(g.cash));
    if (g.savings + g.deposits > 0)
        card.KV("Копилка · вклады", Fmt::Short(g.savings) + " · " + Fmt::Short(g.deposits));
    card.KV("Арест ФССП", g.arrested ? "наложен" : "нет", marked(g.arrested, Signal::Red));
    card.KV("Долги · просрочка", Fmt::Rub(g.debt) + " · " + Fmt::Rub(g.overdue),
            marked(g.debt >= 1, Signal::Amber));
    card.KV("Штрафы", Fmt::Rub(g.fines));
    // Whole minutes, rounded down but never under one: 45 seconds left gives 1, 150 seconds gives
    // 2. Without the lower bound the last minute would read as zero while the player is still in
    // jail.
    card.KV("Тюрьма",
            g.jailLeft < 1 ? "на свободе"
                           : "ещё " + std::to_string(std::max<int64_t>(1, g.jailLeft / 60)) + " мин.",
            marked(g.jailLeft >= 1, Signal::Red));
    card.KV("Машин", std::to_string(g.cars.size()));
}

}  // namespace

// The order of the calls is the order on the page. State takes the card itself rather than the
// player, since the garage data hangs on the card.
void OverviewPage(Ui& ui, const CardPtr& card) {
    const auto& p = card->Player();
    Figures(ui, p);
    Access(ui, p);
    KeyFacts(ui, p);
    State(ui, card);
    ui.Sub("Данные — на момент последнего входа игрока.", 11);
}

}  // namespace QelUi
