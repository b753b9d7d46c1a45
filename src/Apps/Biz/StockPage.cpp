// The page of one company: its price and worth, its dividends, the order book, and who has a say in it.
#include <algorithm>
#include <cmath>

#include "Apps/Biz/StockUi.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Company/Shares.h"
#include "Game/Fmt.h"
#include "UI/Kit/Charts.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Fixed;
using Strings::Literal;

namespace StockUi {
namespace {

constexpr Color Violet = U::Hex("#A78BFA"), Grey = U::Hex("#94A3B8");
// The holders' parts are compared as they come, on a scale of 0 to 100, unlike divPct, which is a
// fraction. Majority must be exceeded, while Nearly is enough when just reached.
constexpr float Majority = 50, Nearly = 90;  // percent of the shares

// A company without a founder's id counts as run by its founder, so it never shows the card about
// a change of management.
bool FounderManages(const NCompany& company) {
    return company.founder < 1 || company.founder == company.owner;
}
int64_t WorthOf(int64_t shares, int64_t price) { return Game::Shares::Worth(shares, price); }
std::string Pieces(int64_t shares) { return Fmt::Num(shares) + " шт."; }
std::string Part(float percent) { return Fmt::UpTo(static_cast<double>(percent), 2) + "%"; }

// Price and worth -------------------------------------------------------------------------------------------

std::string People(const NCompany& company) {
    if (FounderManages(company)) return Literal(company.ticker) + " · владелец " + Literal(company.ownerNick);
    return Literal(company.ticker) + " · основатель " + Literal(company.founderNick) + " · управляет " +
           Literal(company.ownerNick);
}

void Chart(Ui& ui, const NCompany& company) {
    Charts::Values prices;
    for (auto& trade : company.trades) prices.push_back(static_cast<float>(trade.price));
    // Missing points are filled at the end with the current price. One trade at 120 and a price of
    // 125 give a line from 120 to 125, and no trades at all give a flat line at 125.
    if (prices.size() < 2) prices.resize(2, static_cast<float>(company.price));  // a line has two ends
    Charts::Image(ui, Charts::Line(prices, ChangeColor(company)), 120);
}

void Header(Ui& ui, const NCompany& company) {
    // The company may have any colour, even a very light one, so it is taken more than halfway to
    // black to keep the white text on it readable.
    Ui hero = ui.In(ui.Hero(Lerp(ColorOf(company), Black, 0.55f), U::Hex("#03140F"), 18));
    Ui row = hero.In(hero.Row(-1, 12));
    Badge(row, company, 44);
    Ui names = row.In(row.Group(2));
    // The names take the width left beside the badge and may shrink to nothing. Without the zero
    // minimum, a long name would claim its full width instead of being cut by Ellipsis.
    U::LE(names.Root, {.w = 0, .flexW = 1, .minW = 0});
    Ellipsis::Line(names.Root, Literal(company.name), 17, White, U::Wt::Bold);
    names.W(People(company), 12, U::Wt::Regular, White.WithAlpha(0.65f));
    hero.Big(Fmt::Rub(company.price), 30, White);
    hero.W(ChangeText(company) + " за сутки · капитализация " + Fmt::Short(company.cap), 13, U::Wt::Medium,
           ChangeColor(company));
    Chart(hero, company);
}

void Valuation(Ui& ui, const NCompany& company) {
    constexpr float near = 15;  // percent
    // How far the price is from the fair one, in percent of the fair one: 120 against 100 gives
    // 20, and 80 gives -20. A fair price below 1 gives 0, which avoids dividing by zero.
    const float market = company.fair < 1 ? 0
                                          : static_cast<float>(company.price - company.fair) * 100 /
                                                static_cast<float>(company.fair);
    Ui card = ui.In(ui.Card(14, 6));
    card.KV("Справедливая цена", Fmt::Rub(company.fair), Gold);
    card.KV("Доход бизнеса", Fmt::Rub(company.incomeHour) + " в час");
    // Times are in seconds, and whole days are counted by cutting the rest off: 47 hours make 1
    // day and show nothing, 48 make 2 and bring up the row. An unset seen counts as no absence,
    // otherwise it would read as decades.
    if (const int64_t days = company.seen > 0 ? (NetUi::Now() - company.seen) / 86'400 : 0; days >= 2)
        card.KV("Владелец бизнеса не заходил", std::to_string(days) + " дн.", Down);
    // The colours are turned round on purpose, because a dear share is bad for a buyer: +20 is
    // shown in Down, -20 in Up, and anything nearer than 15 either way stays neutral. Only the
    // plus has to be added, as negative numbers bring their own sign.
    card.KV("Рынок к справедливой",
            (market >= 0 ? "+" : "") + Fmt::UpTo(static_cast<double>(market), 0) + "%",
            std::abs(market) < near ? ui.T.sub
            : market > 0            ? Down
                                    : Up);
    if (company.pe > 0)
        card.KV("Окупаемость (P/E)", Fixed(static_cast<double>(company.pe), 0) + " дн. дохода");
    card.Sub(
        "Справедливая цена = 30 дней дохода бизнеса владельца ÷ число акций. Допэмиссия её снижает, обратный "
        "выкуп — повышает. Без сделок цена плавно тянется к ней.",
        11);
}

void Statistics(Ui& ui, const NCompany& company) {
    // Borrows the short form used for money and takes the rouble sign off. The non-breaking space
    // becomes a plain one before trimming, so that no gap is left where the sign stood.
    auto count = [](int64_t n) {
        auto text = Fmt::Short(n);
        return Strings::Trim(Strings::Replace(Strings::Replace(text, "₽", ""), Fmt::NB, " "));
    };
    Ui grid = ui.In(ui.Grid(3, 66, 8));
    grid.Stat(Ic::Chart, "Акций", count(company.shares), Gold);
    grid.Stat(Ic::Users, "Акционеров", std::to_string(company.holdersCount), U::Hex("#60A5FA"));
    grid.Stat(Ic::Gift, "Дивиденды", Fmt::Short(company.dividends), Up);
}

void Dividends(Ui& ui, const NCompany& company) {
    Ui card = ui.In(ui.Card(14, 6, U::Hex("#0B2A1C")));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Bolt, Up, 34, {.solid = true});
    if (company.divPct > 0)
        row.TwoLine("Онлайн-дивиденды: " + Policy(company) + " прибыли",
                    "Сегодня акционерам: " + Fmt::Rub(company.divToday) +
                        " · выплаты каждые пару минут, пока бизнес приносит доход",
                    13);
    else
        row.TwoLine("Дивиденды не платятся",
                    "Владелец может направлять часть прибыли акционерам автоматически", 13);
    // Stands outside the choice above, so money already credited stays visible even after the
    // policy has been set to zero.
    if (company.myDivPending > 0) card.KV("Вам начислено, придёт скоро", Fmt::Rub(company.myDivPending), Up);
}

void OwnShares(Ui& ui, const NCompany& company) {
    Ui card = ui.In(ui.Card(14, 4));
    // Shares on sale are still part of mine, not an addition to it: 100 with 30 on sale leaves 70
    // free. CompanyPage subtracts them in the same way before it offers a sale.
    card.KV("У вас",
            Pieces(company.mine) +
                (company.minePending > 0 ? " (на продаже " + Fmt::Num(company.minePending) + ")" : ""));
    card.KV("Стоимость пакета", Fmt::Rub(WorthOf(company.mine, company.price)), Gold);
    card.KV("Доля в компании", Part(company.minePct) + (company.onBoard ? " · совет директоров" : ""),
            company.onBoard ? MaybeColor(Gold) : MaybeColor());
}

// The board -------------------------------------------------------------------------------------------------

void Vote(int64_t company, int64_t proposal, bool yes) {
    asking.Ask(RouteOf(company) + "/vote", NStockReq{.proposal = proposal, .yes = yes},
               [](auto&) { Phone::I->Toast("Голос учтён"); });
}

void Proposal(Ui& ui, const NCompany& company, const NProposal& proposal) {
    // Only these two states are told apart by name. Whatever is neither voting nor accepted is
    // shown as rejected.
    const bool voting = proposal.status == NProposal::Voting,
               accepted = proposal.status == NProposal::Accepted;
    const auto state = voting
                           ? "голосование до " + Clock::Format(static_cast<double>(proposal.ends), "HH:mm") +
                                 " · за " + std::to_string(proposal.yes.size()) + " · против " +
                                 std::to_string(proposal.no.size()) + " · молчание = согласие"
                           : std::string(accepted ? "принято" : "отклонено");
    Ui card = ui.In(ui.Card(14, 6));
    card.Root->SetName("Proposal" + std::to_string(proposal.id));
    card.TwoLine(Literal(proposal.text), state, 14, {}, voting ? ui.T.sub : accepted ? Up : Down);
    // Everyone sees the proposal and its result, but the buttons appear only for a board member
    // and only while the vote is open.
    if (!voting || !company.onBoard) return;
    Ui row = card.In(card.Row(38, 8));
    // The maker of handlers is used up within this call and may borrow. The handler it returns is
    // pressed later, when the proposal may have been replaced, so it takes the ids by value.
    auto vote = [&](bool yes) {
        return [id = company.id, proposal = proposal.id, yes] { Vote(id, proposal, yes); };
    };
    row.FlexButton(asking ? "Ждём…" : "За", vote(true), Btn::Success,
                   {.icon = Ic::Check, .enabled = !asking, .h = 38});
    row.FlexButton("Против", vote(false), Btn::Danger, {.icon = Ic::Cross, .enabled = !asking, .h = 38});
}

void Board(Ui& ui, const NCompany& company) {
    if (company.proposals.empty()) return;
    ui.Section("Совет директоров");
    for (auto& proposal : company.proposals) Proposal(ui, company, proposal);
    ui.Sub(
        "В совет входят акционеры с долей от 5%. Снижение дивидендов и крупная допэмиссия (больше 10%) "
        "проходят только через голосование совета.",
        11);
}

// The order book --------------------------------------------------------------------------------------------

void OrderBook(Ui& ui, const CompanyPtr& company) {
    ui.Section("Продают · " + std::to_string(company->asks.size()));
    if (company->asks.empty()) {
        ui.Sub("Сейчас никто не продаёт. Цена обновится после следующей сделки.", 12);
        return;
    }
    auto list = ui.List();
    for (auto& offer : company->asks) {
        // Decides the whole row: the player's own offer can be withdrawn, and anybody else's can
        // be bought.
        const bool own = Me(offer.seller);
        const Color color = own ? Gold : Up;
        // The handler copies the offer and the shared pointer to the company. A press therefore
        // acts on the offer that was on the screen, even if newer data has arrived since.
        auto row = list.Item(
            own ? Ic::User : Ic::Tag, color, Fmt::Rub(offer.price) + " × " + Fmt::Num(offer.qty),
            (own ? "ваша заявка" : Literal(offer.nick)) + " · на " +
                Fmt::Short(WorthOf(offer.qty, offer.price)),
            asking ? "ждём…"
            : own  ? "снять"
                   : "купить",
            [=] { own ? TakeBack(company, offer) : BuySheet(company, offer); }, color);
        // Named by the offer's id and not by its place in the list, so the name stays with the
        // same offer when others come and go.
        row->SetName("Ask" + std::to_string(offer.id));
    }
}

// Management ------------------------------------------------------------------------------------------------

void BrandButton(Ui& ui, const CompanyPtr& company) {
    ui.Button("Логотип и название компании", [company] { BrandSheet(company); }, Btn::Glass,
              {.icon = Ic::Camera, .h = 42});
}

void Management(Ui& ui, const CompanyPtr& company) {
    const bool manages = Me(company->owner);
    if (FounderManages(*company)) {
        // Covers the short time between winning the majority and taking over: with 50.1 percent
        // and not yet the owner the note appears, with exactly 50 it does not.
        if (!manages && company->minePct > Majority)
            ui.Sub("У вас больше 50% акций — управление перейдёт к вам в течение минуты.", 12);
    } else {
        // Drawn for every visitor when somebody other than the founder is in charge. The business
        // stays with the founder, so the card names both people.
        Ui card = ui.In(ui.Card(14, 6, U::Hex("#1A1430")));
        Ui row = card.In(card.Row(-1, 12));
        row.IconBadge(Ic::Gavel, Violet, 36, {.solid = true});
        row.TwoLine(
            manages ? "Вы управляете компанией" : "Компанией управляет " + Literal(company->ownerNick),
            Fmt::UpTo(static_cast<double>(company->ownerPct), 1) +
                "% акций — больше половины. Бизнес основателя " + Literal(company->founderNick) +
                " продолжает платить дивиденды по политике управляющего.",
            14);
    }
    if (manages) BrandButton(ui, company);
    StaffButton(ui, company);
    // A founder who has lost control may still advertise, while the logo and name above belong to
    // the manager alone.
    if (manages || Me(company->founder))
        ui.Button("Реклама · компания в общий чат и чат региона", [company] { AdvertSheet(company); },
                  Btn::Glass, {.icon = Ic::Megaphone, .h = 42});
}

void Decisions(Ui& ui, const CompanyPtr& company) {
    // From here on everything is for the manager, so the sheets opened below do not check again
    // who is asking.
    if (!Me(company->owner)) return;
    using Sheet = void (*)(const CompanyPtr&);
    // The handlers copy the company pointer and a plain function pointer. This works because all
    // these sheets take the same single argument, and a new one must do so too.
    auto open = [&](Sheet sheet) { return [company, sheet] { sheet(company); }; };
    ui.Section("Управление компанией");
    ui.Button("Онлайн-дивиденды: " + Policy(*company) + " прибыли", open(PolicySheet),
              {.icon = Ic::Bolt, .h = 46});
    Ui shares = ui.In(ui.Row(42, 8));
    // Any running request disables all these buttons, but Does picks out the one whose label
    // should say that it is at work.
    shares.FlexButton(asking.Does("/emit") ? "Выпускаем…" : "Допэмиссия", open(EmissionSheet), Btn::Glass,
                      {.icon = Ic::Plus, .enabled = !asking, .h = 42, .textSize = 13});
    shares.FlexButton("Обратный выкуп", open(BuyBackSheet), Btn::Glass,
                      {.icon = Ic::Down, .enabled = !asking, .h = 42, .textSize = 13});
    Ui holders = ui.In(ui.Row(42, 8));
    holders.FlexButton(asking.Does("/dividend") ? "Выплачиваем…" : "Разовые дивиденды", open(DividendSheet),
                       Btn::Glass, {.icon = Ic::Gift, .enabled = !asking, .h = 42, .textSize = 13});
    // The button stays visible but disabled below the threshold, and the text under the buttons
    // explains what is required. 90 percent exactly is enough here, while 50 exactly is not enough
    // to liquidate below.
    holders.FlexButton(
        asking ? "Подождите…" : "Выкупить всех", open(AskToBuyOut), Btn::Glass,
        {.icon = Ic::Lock, .enabled = company->minePct >= Nearly && !asking, .h = 42, .textSize = 13});
    ui.Button(asking ? "Подождите…" : "Ликвидировать компанию", open(AskToLiquidate), Btn::Danger,
              {.icon = Ic::Trash, .enabled = company->minePct > Majority && !asking, .h = 44});
    ui.Sub(
        "Выпущено дополнительно: " + Fmt::Num(company->issued) +
            " · погашено выкупом: " + Fmt::Num(company->retired) +
            ". «Выкупить всех» — с 90% акций, по цене выше рынка и справедливой на 10%. Ликвидация — с 50%+: "
            "остальным акционерам выплачивается рыночная или справедливая цена (что выше), компания уходит с "
            "биржи.",
        11);
}

std::string RoleOf(const NCompany& company, const NHolder& holder) {
    // The first match wins, so a manager who also sits on the board or founded the company gets
    // one title, the highest. The check for a positive id keeps a holder without one from matching
    // an owner or founder whose id is also 0.
    if (holder.player == company.owner && holder.player > 0)
        return FounderManages(company) ? " · владелец" : " · управляет";
    if (holder.player == company.founder && holder.player > 0) return " · основатель";
    return holder.board ? " · совет директоров" : "";
}

void LargestHolders(Ui& ui, const NCompany& company) {
    if (company.top.empty()) return;
    ui.Section("Крупнейшие акционеры");
    auto list = ui.List();
    // The star tells of a seat on the board and the colour of management first, so a manager on
    // the board has a star in gold and not in violet.
    for (auto& holder : company.top)
        list.Item(holder.board ? Ic::Star : Ic::User,
                  holder.player == company.owner ? Gold
                  : holder.board                 ? Violet
                                                 : Grey,
                  Literal(holder.nick) + RoleOf(company, holder), Part(holder.pct) + " компании",
                  Pieces(holder.qty), {});
}

}  // namespace

void CompanyPage(Ui& ui, int64_t id) {
    const auto reply = companies.Await(ui, RouteOf(id));
    // Until there is a reply with a company in it, no section is drawn, and the ones below may
    // take the data for granted.
    if (!reply || !reply->company) return;
    // Sections that merely show things, or whose buttons need only ids, take the company by
    // reference. Those that open sheets take the shared pointer, which keeps the data alive until
    // the press.
    const auto& company = reply->company;
    Header(ui, *company);
    Valuation(ui, *company);
    Statistics(ui, *company);
    Dividends(ui, *company);
    OwnShares(ui, *company);
    Board(ui, *company);
    OrderBook(ui, company);
    // Only shares not yet on sale can be offered, so the button disappears once all of them are.
    if (const int64_t free = company->mine - company->minePending; free > 0)
        ui.Button("Продать мои акции (свободно " + Fmt::Num(free) + ")", [company] { SellSheet(company); },
                  Btn::Glass, {.icon = Ic::Up, .h = 46});
    Management(ui, company);
    Decisions(ui, company);
    LargestHolders(ui, *company);
}

}  // namespace StockUi
