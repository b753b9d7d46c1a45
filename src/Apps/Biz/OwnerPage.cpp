// One business of the player: its till and books, what can be bought for it, its staff, and its sale.
#include <algorithm>
#include <cmath>
#include <span>

#include "Apps/Biz/BizApp.h"
#include "Apps/Biz/Owner.h"
#include "Engine/Strings.h"
#include "Game/Company/Firms.h"
#include "Game/Fmt.h"
#include "Game/Lasts.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Net/Link/ServerClock.h"
#include "Net/Sync/Inbox.h"
#include "Net/Wire/WireChat.h"
#include "UI/Dashboard.h"
#include "UI/Online/Ads.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Format;
using Strings::Literal;

namespace WorksUi {
namespace {

// In seconds, like the server times they are compared with.
constexpr int64_t Hour = 3600, Day = 24 * Hour;
// Staff asks for its page size under this key and passes the same one to MoreButton, so that the
// button belongs to this list.
constexpr auto StaffPaging = "works.staff";

// The order is that of the segments in Staff, which store the picked index as it is. Move a label
// and its value must move with it.
enum StaffSorting : int { Lately, MostShifts, PlayersOnly };
Game::OfPlayer<int> staffSort;

std::string Quoted(const NWork& work) { return "«" + work.name + "»"; }

// The head ------------------------------------------------------------------------------------------------

// Under arrest he may rather wait.
std::string ToCollect(const NWork& work) {
    // The sum after the bailiffs' share is put on the button only when there is an arrest and
    // something to collect. Otherwise the plain label does.
    return Game::S->arrested && work.till > 0
               ? "Забрать " + Fmt::Rub(Game::AfterBailiffs(work.till)) + Game::HowPaid()
               : "Забрать выручку на счёт";
}

void Till(Ui& ui, const NWork& work) {
    Ui card = ui.In(ui.Card(16, 8, Lerp(U::Hex("#141416"), ColorOf(work.color), 0.14f)));
    Ui row = card.In(card.Row(-1, 12));
    Badge(row, work, 52);
    row.TwoLine(Literal(work.name), Literal(work.typeName), 17);
    card.W("В кассе", 12, U::Wt::Medium, White.WithAlpha(0.6f));
    card.W(Fmt::Rub(work.till), 28, U::Wt::Bold, work.till < 0 ? NetUi::Red : White);
    // The till can be below zero, as the red colour above shows, so collecting needs more than 0.
    // The request names no sum.
    card.Button(
        acting ? "Подождите…" : ToCollect(work),
        [id = work.id] { Manage(id, "collect", {}, "Выручка отправлена" + Game::HowPaid(" на счёт")); },
        {.icon = Ic::Cash, .enabled = work.till > 0 && !acting, .h = 46});
}

void Figures(Ui& ui, const NWork& work) {
    Ui grid = ui.In(ui.Grid(2, 64, 8));
    grid.Stat(Ic::Chart, "Выручка сегодня", Fmt::Short(work.revenueToday), NetUi::Green);
    grid.Stat(Ic::Clock, "Смен сегодня", Fmt::Plain(work.shiftsToday), NetUi::Amber);
    grid.Stat(Ic::Users, "Работников за неделю", Fmt::Plain(work.workersWeek), NetUi::Blue);
    grid.Stat(Ic::Star, "Рейтинг", Rating(work), NetUi::Amber);
    grid.Stat(Ic::Cash, "Выручка всего", Fmt::Short(work.revenue), NetUi::Green);
    grid.Stat(Ic::Wallet, "Зарплат выплачено", Fmt::Short(work.paid), NetUi::Red);
    grid.Stat(Ic::Percent, "Прибыль со смены", "≈ " + Fmt::Short(work.revPerShift),
              work.revPerShift < 0 ? NetUi::Red : NetUi::Green);
    grid.Stat(Ic::Bank, "Бухгалтер перевёл", Fmt::Short(work.ownerPaidOut), NetUi::Blue);
}

// How it goes -----------------------------------------------------------------------------------------------

void LivePlayers(Ui& card, const NWork& work) {
    // Held at 0 or more, in case the clock here is slightly behind the time the server wrote.
    const int64_t ago = std::max<int64_t>(0, static_cast<int64_t>(ServerClock::Now()) - work.realAt);
    // Without a shift of a living player realAt is no real moment and ago means nothing, so this
    // comes before ago is used.
    if (work.realAt < 1) return card.KV("Живые работники", "ещё не было", NetUi::Amber);
    if (ago < Hour) return card.KV("Живые работники", "работают сейчас", NetUi::Green);
    // From an hour on it is amber, from five days red: two days before the seven after which the
    // system sells the business. 7 200 seconds are amber, 432 000 are red.
    card.KV("Живые работники", "последняя смена " + Fmt::Lasts(ago, Fmt::Span::PastShift),
            ago >= 5 * Day ? NetUi::Red : NetUi::Amber);
}

void LastDay(Ui& card, const NWork& work) {
    // A day with neither revenue nor wages is left out, even if some stock was used.
    if (work.yRev < 1 && work.yPaid < 1) return;
    // Revenue 1 000, wages 600 and stock 500 give −100. The sign is written separately and the
    // amount taken without it, so a gain gets a visible plus; zero has one, too.
    const int64_t net = work.yRev - work.yPaid - work.yUse;
    card.KV("Последний рабочий день", (net < 0 ? "−" : "+") + Fmt::Short(std::abs(net)),
            net < 0 ? NetUi::Red : NetUi::Green);
    card.W(Format("выручка {0}, зарплаты {1}, запасы {2}",
                  {Fmt::Short(work.yRev), Fmt::Short(work.yPaid), Fmt::Short(work.yUse)}),
           12, U::Wt::Regular, card.T.sub, Align::UpperRight);
}

void Condition(Ui& ui, const NWork& work) {
    Ui card = ui.In(ui.Card(14, 6));
    card.W("Состояние бизнеса", 14, U::Wt::SemiBold);
    LivePlayers(card, work);
    card.KV("Смен сегодня: игроки / боты", Fmt::Plain(work.realToday) + " / " + Fmt::Plain(work.botToday));
    LastDay(card, work);
    // No day of loss is green, one to four are amber, and from five on it is red, while there are
    // still two days left to act.
    card.KV("Дней в убытке подряд", Fmt::Plain(work.lossDays) + " из 7",
            work.lossDays < 1    ? NetUi::Green
            : work.lossDays >= 5 ? NetUi::Red
                                 : NetUi::Amber);
    card.Sub(
        "Боты выходят на смены, только пока у вас работают живые игроки, и не больше, чем сделали игроки за "
        "день. " +
            SoldBySystem + " (предупреждение — за 2 дня).",
        11);
}

// What can be bought ----------------------------------------------------------------------------------------

void Ordering(Ui& ui, const NWork& work) {
    Ui card = ui.In(ui.Card(14, 6));
    card.TwoLine("Автозаказ продуктов", "Когда запасы кончаются, сам докупает их до 100% с баланса бизнеса",
                 14);
    // Once bought, the card holds only the switch. The return keeps the purchase from being
    // offered again.
    if (work.autoSupply) {
        // The wanted state travels in the field open, which hiring uses as well; the action's name
        // tells the server what it refers to.
        card.ToggleRow(Ic::Truck, NetUi::Green, "Автозаказ включён", "Запасы пополняются с баланса бизнеса",
                       work.autoOn, [id = work.id](bool on) {
                           Manage(id, "auto_on", {.open = on},
                                  on ? "Автозаказ включён" : "Автозаказ выключен");
                       });
        return;
    }
    // One price serves the label, the question and the payment, so what is confirmed is what is
    // charged. It is copied into the handlers, which run after this function has returned.
    const Price price{work.autoSupplyPrice, "Автозаказ продуктов " + Quoted(work)};
    auto ask = [id = work.id, price] {
        AskFirst("Автозаказ продуктов?",
                 "Со счёта спишется " + Fmt::Rub(price.sum) +
                     ". Запасы будут пополняться сами за счёт баланса бизнеса." +
                     Game::BesidesAccount(price.sum),
                 "Купить", [=] { Manage(id, "buy_auto", {}, "Автозаказ подключён", price); });
    };
    card.Button(acting ? "Подождите…" : "Купить · " + Fmt::Short(price.sum), ask,
                {.icon = Ic::Truck, .enabled = MayPay(price.sum) && !acting, .h = 40});
}

void KeepSheet(int64_t id) {
    Widgets::AmountSheet(
        "Неснижаемый остаток",
        "Эту сумму бухгалтер не выводит — на неё работает автозаказ запасов и зарплаты. 0 — как раньше (одна "
        "закупка запасов).",
        Game::Firms::MostKept, 0,
        [id](int64_t sum) {
            // The sum to keep is sent in the field salary. Zero is a valid entry and takes the
            // limit away.
            Manage(id, "keep", {.salary = sum},
                   sum > 0 ? "Бухгалтер оставит на балансе " + Fmt::Short(sum) : "Остаток сброшен");
        },
        &BizApp::th);
}

// A sum set by the player comes first. Without one, a working auto-order means that the cost of
// one purchase stays in the till; if it isn't bought or is switched off, nothing is set.
std::string Kept(const NWork& work) {
    if (work.keep > 0) return Fmt::Rub(work.keep);
    return work.autoSupply && work.autoOn ? "одна закупка запасов · " + Fmt::Short(work.supplyCost)
                                          : "не задан";
}

void Accountant(Ui& ui, const NWork& work) {
    Ui card = ui.In(ui.Card(14, 6));
    card.TwoLine(
        "Бухгалтер",
        "Платит зарплаты с баланса бизнеса и каждые 30 минут переводит вам прибыль на счёт (налог 15%, у VIP "
        "— без налога)",
        14);
    // Hired and at work are two things: the switch changes accOn only, and a hired accountant on
    // leave is still shown here instead of the offer to hire.
    if (work.accountant) {
        card.ToggleRow(Ic::Wallet, NetUi::Blue, "Бухгалтер работает", "Прибыль приходит сама каждые 30 минут",
                       work.accOn, [id = work.id](bool on) {
                           Manage(id, "acc_on", {.open = on},
                                  on ? "Бухгалтер работает" : "Бухгалтер в отпуске");
                       });
        card.KV("Неснижаемый остаток", Kept(work));
        card.Button(work.keep > 0 ? "Изменить остаток" : "Оставлять на балансе…",
                    [id = work.id] { KeepSheet(id); }, Btn::Glass, {.icon = Ic::Lock, .h = 38});
        return;
    }
    const Price price{work.accountantPrice, "Бухгалтер " + Quoted(work)};
    // A plant earns only when its goods are sold, so its owner is told before paying not to expect
    // money from the accountant at once.
    const auto fromGoods =
        work.prod
            ? " Прибыль завода лежит на складе: деньги придут, когда товар купят или вы продадите его сами."
            : "";
    auto ask = [id = work.id, price, fromGoods] {
        AskFirst("Нанять бухгалтера?",
                 "Со счёта спишется " + Fmt::Rub(price.sum) +
                     ". Он будет сам переводить прибыль бизнеса на ваш счёт." + fromGoods +
                     Game::BesidesAccount(price.sum),
                 "Нанять", [=] { Manage(id, "buy_acc", {}, "Бухгалтер нанят", price); });
    };
    card.Button(acting ? "Подождите…" : "Нанять · " + Fmt::Short(price.sum), ask,
                {.icon = Ic::User, .enabled = MayPay(price.sum) && !acting, .h = 40});
}

void Level(Ui& ui, const NWork& work) {
    Kit::Head(ui, "Уровень бизнеса", ui.T.accent);
    Ui card = ui.In(ui.Card(14, 6));
    // A level below 1 counts as the first, so RevenueAt is never asked for less.
    const int32_t level = std::max(1, work.level);
    // In percent of the base revenue, with 100 for no bonus: 120 is shown as +20%.
    const int64_t revenue = Game::Firms::RevenueAt(level);
    card.KV("Уровень", Format("{0} из {1}", {Fmt::Plain(level), Fmt::Plain(work.maxLevel)}));
    card.KV("Бонус к выручке", "+" + Fmt::Plain(revenue - 100) + "%");
    // No cost means that there is nothing left to buy. Returning here also keeps the next level
    // from being looked up beyond the last.
    if (work.upgradeCost < 1) return void(card.Sub("Максимальный уровень.", 12));
    const Price price{work.upgradeCost, "Прокачка бизнеса " + Quoted(work)};
    const auto next = static_cast<double>(Game::Firms::RevenueAt(level + 1));
    // The gain is relative to what a shift brings now, not the difference of the two bonuses. From
    // 120 to 150 it is 100 * 150 / 120 − 100 = 25%, not 30. The result is rounded to a whole
    // percent.
    const auto more = Fmt::Plain(std::lrint(100 * next / static_cast<double>(revenue)) - 100) + "%";
    auto ask = [=, id = work.id, name = Literal(Quoted(work))] {
        AskFirst("Прокачать " + name + "?",
                 "Со счёта спишется " + Fmt::Rub(price.sum) + ". Каждая смена будет приносить на " + more +
                     " больше." + Game::BesidesAccount(price.sum),
                 "Прокачать", [=] { Manage(id, "upgrade", {}, "Бизнес прокачан", price); });
    };
    card.Button(acting ? "Подождите…" : "Прокачать · " + Fmt::Short(price.sum) + " · +" + more + " к выручке",
                ask, {.icon = Ic::Up, .enabled = MayPay(price.sum) && !acting, .h = 42});
}

// People ----------------------------------------------------------------------------------------------------

// The refusals come before the advert: nobody watches one for nothing.
void Advertise(const NWork& work) {
    if (!work.open) return Phone::I->Toast("Сначала откройте набор сотрудников", true);
    // Both times and AdvertEvery are in seconds; the message divides by 60 to speak of minutes.
    if (NetUi::Now() - work.bumpedAt < NMsg::AdvertEvery)
        return Phone::I->Toast("О вакансиях недавно писали — реклама выходит раз в " +
                                   Fmt::Plain(NMsg::AdvertEvery / 60) + " минут",
                               true);
    // The mark is taken before the advert and tested after it, so nothing is sent for this
    // business if another record has been loaded meanwhile.
    Ads::Show("works_bump", [id = work.id, same = Game::SameRecord()] {
        if (same) Manage(id, "bump", {}, "Вакансии в топе — игроки увидят их первыми");
    });
}

// Takes the shared pointer and not a reference, because the advert's handler reads the business
// when pressed and has to keep it alive until then.
void Hiring(Ui& ui, const WorkPtr& work) {
    Kit::Head(ui, "Набор сотрудников", ui.T.accent);
    ui.Button(acting       ? "Подождите…"
              : work->open ? "Закрыть набор"
                           : "Открыть набор",
              [id = work->id, open = !work->open] {
                  // The state to be reached was fixed when the button was drawn. It is sent as
                  // such, not as a request to flip, so sending it twice has the same effect as
                  // once.
                  Manage(id, "open", {.open = open}, open ? "Набор открыт" : "Набор закрыт");
              },
              Btn::Glass, {.icon = work->open ? Ic::Lock : Ic::Check, .enabled = !acting, .h = 42});
    ui.Button(acting ? "Подождите…" : "Реклама · вакансии в топ и объявление в чате",
              [work] { Advertise(*work); }, Btn::Glass, {.icon = Ic::Megaphone, .enabled = !acting, .h = 42});
}

std::vector<NWorkWorker> Sorted(std::vector<NWorkWorker> staff) {
    // Works on its own copy of the staff, so the bots are missing from this view only.
    if (*staffSort == PlayersOnly) std::erase_if(staff, &NWorkWorker::bot);
    // Largest first: the number of shifts for MostShifts, the latest shift for both other choices.
    // Equal workers keep the server's order.
    std::ranges::stable_sort(staff, std::greater(),
                             *staffSort == MostShifts ? &NWorkWorker::shifts : &NWorkWorker::last);
    return staff;
}

void Staff(Ui& ui, const NWork& work) {
    if (work.topWorkers.empty()) return;
    // Counted over the whole staff, before the filter: with 12 workers of whom 4 are players, the
    // heading says 12 and 4 under each of the segments.
    const auto players = std::ranges::count(work.topWorkers, false, &NWorkWorker::bot);
    Kit::Head(ui,
              Format("Сотрудники · {0} (игроков {1})",
                     {Fmt::Plain(static_cast<int64_t>(work.topWorkers.size())), Fmt::Plain(players)}),
              ui.T.accent);
    ui.Segments({"Недавние", "Больше смен", "Только игроки"}, *staffSort, [refresh = ui.Refresh](int picked) {
        *staffSort = picked;
        refresh();
    });
    const auto staff = Sorted(work.topWorkers);
    // The limit applies to the filtered list, and the smaller number is taken because a span can't
    // give more than it holds.
    const int all = static_cast<int>(staff.size()), shown = std::min(all, Widgets::PageSize(StaffPaging));
    // With bots alone, the choice of players leaves nobody. The segments are already drawn by
    // then, so the player can switch back.
    if (all < 1) return;
    auto list = ui.List();
    for (auto& worker : std::span(staff).first(static_cast<size_t>(shown))) {
        Action open;
        // Without a player's id the action stays empty, and the row has no profile to open.
        if (worker.player > 0) open = [id = worker.player] { NetUi::PlayerSheet(id); };
        list.Item(worker.bot ? Ic::Gear : Ic::User, worker.bot ? U::Hex("#64748B") : NetUi::Blue,
                  Literal(worker.nick) + (worker.bot ? " · бот" : ""),
                  Format("{0} {1} · заработал {2}",
                         {Fmt::Plain(worker.shifts), Fmt::Plural(worker.shifts, "смена", "смены", "смен"),
                          Fmt::Short(worker.earned)}),
                  Fmt::Ago(NetUi::Ago(worker.last)), open);
    }
    Widgets::MoreButton(ui, StaffPaging, shown, all);
}

void Reviews(Ui& ui, const NWork& work) {
    Kit::Head(ui, "Отзывы", ui.T.accent);
    if (work.reviews.empty()) ui.Sub("Отзывов пока нет — их оставляют сотрудники после смен.", 12);
    for (auto& review : work.reviews) ReviewRow(ui, review);
}

// The sale --------------------------------------------------------------------------------------------------

void Sell(int64_t id, const Action& close) {
    // Doesn't go through Manage, since after the sale there is no business left to show: on
    // success the inbox is polled at once, and then the page closes if it has a way to.
    acting.Ask(Works::Managing(id, "close"), NWorkReq(), [close](auto&) {
        NetGame::PollInbox();
        if (close) close();
    });
}

// What is in the till at the end: the state buys a plant's stock, and what a broken order has had.
int64_t LastTill(const NWork& work) {
    // There may be no order at all, so the pointer is tested before its deliveries are read.
    const int64_t delivered = work.tender ? work.tender->delivered : 0;
    // A till of 100, goods for 500 and deliveries of 1 000 at, say, 80 percent make 100 + 500 +
    // 800 = 1 400. A sum below zero becomes 0, so a debt in the till doesn't lower the sale price.
    return std::max<int64_t>(0, work.till + work.wholesale + delivered * Game::Firms::StatePays / 100);
}

void Sale(Ui& ui, const NWork& work) {
    const int64_t last = LastTill(work), price = work.sellPrice + last;
    // If more is paid than the till holds, the rest came from goods, and the wording says so. With
    // nothing to add, the balance isn't mentioned.
    const auto till =
        last > 0 ? (last > work.till ? " и баланс вместе с товаром " : " и баланс ") + Fmt::Rub(last) : "";
    const auto text = "Вы получите " + Fmt::Rub(work.sellPrice) +
                      " (половина вложений: открытие, прокачка, улучшения)" + till + "." +
                      Game::BailiffsLeave(price) + " Идущие смены будут оплачены. Бизнес исчезнет." +
                      (work.tender && work.tender->id > 0
                           ? " Госзаказ сорвётся, залог " + Fmt::Rub(work.tender->deposit) + " не вернётся."
                           : "");
    // The text is composed when the page is drawn, and the way to close the page is copied,
    // because the answer to the question comes after this function has returned.
    auto ask = [=, id = work.id, name = Literal(Quoted(work)), close = ui.Close] {
        Phone::I->Alert("Продать " + name + "?", text,
                        {{"Отмена", {}, Btn::Ghost}, {"Продать", [=] { Sell(id, close); }, Btn::Danger}});
    };
    ui.Button(acting ? "Подождите…" : "Продать бизнес · " + Fmt::Short(price), ask, Btn::Danger,
              {.icon = Ic::Trash, .enabled = !acting, .h = 44});
}

}  // namespace

void OwnerPage(Ui& ui, int64_t id) {
    types.Look();
    const auto reply = business.Await(ui, Works::Path(id), "Загружаем…");
    // Until there is a reply with a business in it, nothing below can be drawn.
    if (!reply || !reply->work) return;
    // A shared pointer of its own keeps the business alive for handlers that hold on to it, even
    // if a newer reply takes its place.
    const WorkPtr work = reply->work;
    Till(ui, *work);
    Figures(ui, *work);
    Condition(ui, *work);
    LogoBlock(ui, *work);
    // A plant has its own block, and another business gets suppliers only if it has a category of
    // goods. With neither, both are left out.
    if (work->prod)
        PlantBlock(ui, *work);
    else if (!work->cat.empty())
        SupplierBlock(ui, work);
    Kit::Head(ui, "Улучшения", ui.T.accent);
    Ordering(ui, *work);
    Accountant(ui, *work);
    Level(ui, *work);
    Supplies(ui, *work);
    Salaries(ui, *work);
    Hiring(ui, work);
    Staff(ui, *work);
    Reviews(ui, *work);
    Sale(ui, *work);
}

}  // namespace WorksUi
