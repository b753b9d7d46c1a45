// Companies as the phones see them: the list, and the page of one.
#include <algorithm>
#include <map>

#include "Engine/Strings.h"
#include "Game/Company/Shares.h"
#include "server/Chat/Adverts.h"
#include "server/Exchange/Exchange.h"

namespace Server::Exchange {
namespace {

namespace Shares = Game::Shares;

constexpr int MostAsks = 40, MostTrades = 60, LargestHolders = 10;

// The business behind a company is its founder's. When he is gone, it is that of whoever manages it.
#define COMPANIES                                                                                    \
    "SELECT c.id, c.owner, c.founder, c.shares, c.price, c.open, c.created, c.dividends, c.divDay, " \
    "c.divToday, c.retired, c.issued, c.divPct, c.logo, c.name, c.ticker, c.color, "                 \
    "iif(a.bizForm >= 3, a.bizIncome, 0) "                                                           \
    "FROM companies c LEFT JOIN accounts a ON a.id = iif(c.founder > 0, c.founder, c.owner) "

NCompany Read(const Call& call, const Row& row) {
    // The numbers below are places in the SELECT of COMPANIES, so a column added there belongs at
    // its end.
    NCompany company;
    company.id = row.Number(0);
    company.owner = row.Number(1);
    company.founder = row.Number(2);
    company.shares = row.Number(3);
    company.price = row.Number(4);
    company.open = row.Number(5);
    company.created = row.Number(6);
    company.dividends = row.Number(7);
    // The sum belongs to the day it was written on; on any other day nothing has been paid yet.
    company.divToday = row.Number(8) == MoscowDay(call.now) ? row.Number(9) : 0;
    company.retired = row.Number(10);
    company.issued = row.Number(11);
    company.divPct = static_cast<float>(row.Real(12));
    company.logoVer = static_cast<int32_t>(row.Number(13));
    company.name = row.Text(14);
    company.ticker = row.Text(15);
    company.color = row.Text(16);
    // The query gives 0 for a business below form 3, and also when the join finds no account.
    company.incomeHour = row.Number(17);
    // These two are derived rather than stored, and need the shares, price and income read above.
    company.cap = Shares::Worth(company.shares, company.price);
    company.fair = Shares::FairPrice(company.incomeHour, company.shares);
    return company;
}

float Percent(int64_t part, const NCompany& company) {
    // Divides by the number of shares, which therefore must not be 0.
    return static_cast<float>(100 * static_cast<double>(part) / static_cast<double>(company.shares));
}

// What the one that asks has of it
void FillMine(NCompany& company, const Holding& holding) {
    company.mine = holding.qty;
    company.minePending = holding.offered;
    company.minePct = Percent(holding.qty, company);
}

// Every phone asks for it all the time: what only a company's own page shows is not in it.
void List(Call& call, NStocksRes& reply) {
    // All his holdings come from one query and are matched by company, instead of one query for
    // each company in the list. Where he holds nothing, his fields keep their defaults.
    std::map<int64_t, Holding> mine;
    for (auto row = call.db.Find("SELECT company, qty, offered FROM holdings WHERE player = ?", call.me); row;
         row.Next())
        mine[row.Number(0)] = {call.me, row.Number(1), row.Number(2)};
    reply.list = AllCompanies(call);
    for (auto& company : reply.list)
        if (const auto holding = mine.find(company.id); holding != mine.end())
            FillMine(company, holding->second);
}

NStockOrder ReadOrder(Call& call, const Row& row) {
    return {.id = row.Number(0),
            .seller = row.Number(1),
            .qty = row.Number(2),
            .price = row.Number(3),
            .time = row.Number(4),
            .nick = NameOf(call, row.Number(1))};
}

// His own orders are always among them: he may want them back.
void FillOrders(Call& call, NCompany& company) {
    // Sum and lowest price cover every order, also those too expensive to be listed below. Without
    // orders both are 0.
    const auto all = call.db.Find(
        "SELECT coalesce(sum(qty), 0), coalesce(min(price), 0) FROM share_orders WHERE company = ?",
        company.id);
    company.floatQty = all.Number(0);
    company.bestAsk = all.Number(1);
    // The cheapest MostAsks orders plus all of his own, so the list may be longer than the limit:
    // his order in 55th place would follow as the 41st.
    for (auto row = call.db.Find(
             "SELECT id, seller, qty, price, time FROM share_orders WHERE company = ?1 AND (seller = ?2 OR "
             "id IN (SELECT id FROM share_orders WHERE company = ?1 ORDER BY price, id LIMIT ?3)) "
             "ORDER BY price, id",
             company.id, call.me, MostAsks);
         row; row.Next()) {
        company.asks.push_back(ReadOrder(call, row));
        if (company.asks.back().seller == call.me) company.myOrders.push_back(company.asks.back());
    }
}

void FillTrades(Call& call, NCompany& company) {
    // The inner query picks the latest trades, the outer one puts them back in order of time,
    // oldest first.
    for (auto row = call.db.Find("SELECT time, price, qty FROM (SELECT * FROM share_trades WHERE company = ? "
                                 "ORDER BY id DESC LIMIT ?) ORDER BY id",
                                 company.id, MostTrades);
         row; row.Next())
        company.trades.push_back({row.Number(0), row.Number(1), row.Number(2)});
}

void FillHolders(Call& call, NCompany& company) {
    // Counts all holders, while the list below stops at the largest ten.
    company.holdersCount = static_cast<int32_t>(
        call.db.Find("SELECT count(*) FROM holdings WHERE company = ?", company.id).Number(0));
    company.ownerPct = Percent(HoldingOf(call, company.id, company.owner).qty, company);
    // Fetched once for all the holders in the loop.
    const auto board = Board(call, company);
    for (auto& holder : Holders(call, company.id, LargestHolders))
        company.top.push_back({.player = holder.player,
                               .qty = holder.qty,
                               .nick = NameOf(call, holder.player),
                               .pct = Percent(holder.qty, company),
                               .board = std::ranges::count(board, holder.player) > 0});
}

void Look(Call& call, NStocksRes& reply) {
    auto company = AskedFor(call);
    FillMine(company, HoldingOf(call, company.id, call.me));
    company.founderNick = NameOf(call, company.founder);
    company.ownerNick = NameOf(call, company.owner);
    const auto earner = CardOrGone(call, EarnerOf(company));
    // 0 stands for being online right now.
    company.seen = earner.online ? 0 : earner.lastSeen;
    // The income is hourly, so this is how many days of it the company's worth equals: 2,400,000
    // at 1,000 an hour makes 100. Without income there is nothing to divide by and the field is
    // left alone.
    if (company.incomeHour > 0)
        company.pe = static_cast<float>(static_cast<double>(company.cap) /
                                        static_cast<double>(company.incomeHour) / 24);
    company.myDivPending =
        call.db.Find("SELECT amount FROM dividends_due WHERE company = ? AND player = ?", company.id, call.me)
            .Number(0);
    FillOrders(call, company);
    FillTrades(call, company);
    FillHolders(call, company);
    FillBoard(call, company);
    company.advertAt = Chat::NextAdvert(call, "stock " + std::to_string(company.id));
    // Has to stay last: the company is moved from and must not be used afterwards.
    reply.company = std::make_shared<NCompany>(std::move(company));
}

}  // namespace

std::vector<NCompany> AllCompanies(Call& call) {
    std::vector<NCompany> all;
    // The literal is glued to the macro's text, which is why that ends with a space.
    for (auto row = call.db.Find(COMPANIES "ORDER BY c.id"); row; row.Next()) all.push_back(Read(call, row));
    return all;
}

NCompany FindCompany(Call& call, int64_t id) {
    const auto row = call.db.Find(COMPANIES "WHERE c.id = ?", id);
    if (!row) throw Refuse("Этой компании больше нет на бирже");
    return Read(call, row);
}
#undef COMPANIES

// An argument that is no number becomes the id 0 and takes the same path as an unknown company.
NCompany AskedFor(Call& call) { return FindCompany(call, Engine::Strings::ToInt(call.arg).value_or(0)); }

int64_t RightfulManager(Call& call, const NCompany& company) {
    // There has to be at least one holder, since the first is taken without a check.
    const auto largest = Holders(call, company.id, 1).front();
    // More than half is needed: of 1,000 shares, 501 suffice and 500 do not. Otherwise the right
    // falls to the founder, or to the state where there is none.
    return largest.player != State && largest.qty * 2 > company.shares ? largest.player : company.founder;
}

// Whoever has sold the majority decides nothing any more, also before the management has changed hands.
NCompany Managed(Call& call) {
    auto company = AskedFor(call);
    // Both must hold: he is written down as the manager, and the shares still entitle him to it. A
    // founder passes without a majority as long as no other player has one.
    if (company.owner != call.me || RightfulManager(call, company) != call.me)
        throw Refuse("Компанией управляет другой игрок");
    return company;
}

int64_t FairToHolders(Call& call, const NCompany& company) {
    const int64_t best =
        call.db.Find("SELECT max(income) FROM company_incomes WHERE company = ?", company.id).Number(0);
    // The best income on record counts if it beats the present one, so a drop in income just
    // before shares are issued does not lower this value.
    const int64_t fair = Shares::FairPrice(std::max(best, company.incomeHour), company.shares);
    // The market price is used as long as it lies between the fair price and the highest listing
    // price for it; outside, the nearer limit is.
    return std::clamp(company.price, fair, Shares::MostListingPrice(fair));
}

void KeepIncomes(Call& call) {
    for (auto& company : AllCompanies(call))
        call.db.Run(
            "INSERT INTO company_incomes(company, day, income) VALUES(?, ?, ?) ON CONFLICT DO UPDATE SET "
            "income = excluded.income WHERE income < excluded.income",
            company.id, MoscowDay(call.now), company.incomeHour);
    // The day exactly IncomeKept days ago is still kept.
    call.db.Run("DELETE FROM company_incomes WHERE day < ?", MoscowDay(call.now) - IncomeKept);
}

std::string NameOf(Call& call, int64_t player) {
    if (player == State) return "Государство";
    const auto row = call.db.Find("SELECT first, last FROM accounts WHERE id = ?", player);
    // Trimming removes the space in the middle when only one of the names is set, and leaves
    // nothing when both are missing; then the nick is used.
    const auto name = Engine::Strings::Trim(row.Text(0) + " " + row.Text(1));
    return name.empty() ? NickIfAny(call, player) : name;
}

void EndCompany(Call& call, const NCompany& company) {
    PayDues(call, company);
    PayOut(call, State, "", Undivided(call, company));
    // Deleted last, so that both payments are made while the company's row still exists.
    call.db.Run("DELETE FROM companies WHERE id = ?", company.id);
}

void AddCompanyRoutes(Routes& routes) {
    routes.Get<NStocksRes>("/api/stocks", List);
    routes.Get<NStocksRes>("/api/stocks/{}", Look);
    AddListingRoutes(routes);
    AddTradeRoutes(routes);
    AddDividendRoutes(routes);
    AddBoardRoutes(routes);
    AddTakeoverRoutes(routes);
}

}  // namespace Server::Exchange

// Who holds no majority can neither liquidate it nor sell control of it: nothing more is asked of him.
bool Server::ManagesCompany(Call& call, int64_t player) {
    // Narrower than RightfulManager: a founder who manages without a majority does not count here.
    return static_cast<bool>(
        call.db.Find("SELECT 1 FROM companies JOIN holdings ON company = id AND player = owner "
                     "WHERE owner = ? AND qty * 2 > shares",
                     player));
}
