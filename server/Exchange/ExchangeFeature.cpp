// The stock exchange: its tables, what its prices do by themselves, and what becomes of the shares of those
// who leave.
#include <cmath>

#include "server/Exchange/Exchange.h"
#include "server/Features.h"

namespace Server {
namespace Exchange {

void AddCompanyRoutes(Routes& routes);
void ChangeManagers(Call& call);
void EndVotes(Call& call);
void PayAllDues(Call& call);

namespace {

void Tables(Database& db) {
    db.Script(R"(
        -- founder: whose business it is; owner: who manages it; 0 = the state, which does neither
        -- moved: when the price last moved by itself, or will begin to; rest: of an older server's dividends
        CREATE TABLE IF NOT EXISTS companies(
            id INTEGER PRIMARY KEY AUTOINCREMENT, founder INTEGER NOT NULL, owner INTEGER NOT NULL,
            name TEXT NOT NULL, ticker TEXT NOT NULL UNIQUE, color TEXT NOT NULL, shares INTEGER NOT NULL,
            price INTEGER NOT NULL, open INTEGER NOT NULL, created INTEGER NOT NULL, moved INTEGER NOT NULL,
            logo INTEGER NOT NULL DEFAULT 0, logoCount INTEGER NOT NULL DEFAULT 0,
            divPct REAL NOT NULL DEFAULT 0, dividends INTEGER NOT NULL DEFAULT 0, rest INTEGER NOT NULL DEFAULT 0,
            divDay INTEGER NOT NULL DEFAULT 0, divToday INTEGER NOT NULL DEFAULT 0, paidDues INTEGER NOT NULL DEFAULT 0,
            retired INTEGER NOT NULL DEFAULT 0, issued INTEGER NOT NULL DEFAULT 0,
            issueDay INTEGER NOT NULL DEFAULT 0, issuedToday INTEGER NOT NULL DEFAULT 0);
        CREATE TABLE IF NOT EXISTS company_logos(
            company INTEGER PRIMARY KEY REFERENCES companies ON DELETE CASCADE, data BLOB NOT NULL);

        -- the offered ones among them too
        CREATE TABLE IF NOT EXISTS holdings(
            company INTEGER NOT NULL REFERENCES companies ON DELETE CASCADE, player INTEGER NOT NULL,
            qty INTEGER NOT NULL, offered INTEGER NOT NULL DEFAULT 0, PRIMARY KEY(company, player),
            CHECK(offered BETWEEN 0 AND qty)) WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS holdings_player ON holdings(player);
        CREATE TABLE IF NOT EXISTS share_orders(
            id INTEGER PRIMARY KEY AUTOINCREMENT, company INTEGER NOT NULL REFERENCES companies ON DELETE CASCADE,
            seller INTEGER NOT NULL, qty INTEGER NOT NULL CHECK(qty > 0), price INTEGER NOT NULL, time INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS share_orders_company ON share_orders(company, price);
        CREATE TABLE IF NOT EXISTS share_trades(
            id INTEGER PRIMARY KEY AUTOINCREMENT, company INTEGER NOT NULL, buyer INTEGER NOT NULL,
            seller INTEGER NOT NULL, time INTEGER NOT NULL, price INTEGER NOT NULL, qty INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS share_trades_company ON share_trades(company);
        CREATE TABLE IF NOT EXISTS share_prices(
            company INTEGER NOT NULL REFERENCES companies ON DELETE CASCADE, hour INTEGER NOT NULL,
            price INTEGER NOT NULL, PRIMARY KEY(company, hour)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS company_incomes(  -- the best hour of each day
            company INTEGER NOT NULL REFERENCES companies ON DELETE CASCADE, day INTEGER NOT NULL,
            income INTEGER NOT NULL, PRIMARY KEY(company, day)) WITHOUT ROWID;

        CREATE TABLE IF NOT EXISTS dividends_due(
            company INTEGER NOT NULL REFERENCES companies ON DELETE CASCADE, player INTEGER NOT NULL,
            amount INTEGER NOT NULL, PRIMARY KEY(company, player)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS exchange_till(
            only INTEGER PRIMARY KEY CHECK(only = 1), amount INTEGER NOT NULL);  -- fees, and what the state was due
        INSERT OR IGNORE INTO exchange_till VALUES(1, 0);

        -- status: as in NProposal
        CREATE TABLE IF NOT EXISTS proposals(
            id INTEGER PRIMARY KEY AUTOINCREMENT, company INTEGER NOT NULL REFERENCES companies ON DELETE CASCADE,
            manager INTEGER NOT NULL, kind TEXT NOT NULL, text TEXT NOT NULL, qty INTEGER NOT NULL, pct REAL NOT NULL,
            created INTEGER NOT NULL, ends INTEGER NOT NULL, status INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX IF NOT EXISTS proposals_company ON proposals(company);
        CREATE TABLE IF NOT EXISTS proposal_votes(
            proposal INTEGER NOT NULL REFERENCES proposals ON DELETE CASCADE, player INTEGER NOT NULL,
            yes INTEGER NOT NULL, PRIMARY KEY(proposal, player)) WITHOUT ROWID;
    )");
    AddColumn(db, "companies", "movedTo", "INTEGER NOT NULL DEFAULT 0");  // what was fair then
    // Of the holder's next rouble, in millionths. They stay when he leaves: all of a company's are whole roubles, which
    // the state gets at its end.
    AddColumn(db, "dividends_due", "parts", "INTEGER NOT NULL DEFAULT 0");
    // An older server kept the promise of a founder who had left, though nobody's business pays it.
    db.Run(
        "UPDATE companies SET divPct = 0 WHERE founder = 0 AND divPct > 0 AND "
        "(owner = 0 OR owner IN (SELECT founder FROM companies))");
}

// After a clock that was ahead: neither dividends nor prices nor votes wait until it has caught up.
void MendTimes(Call& call) {
    call.db.Run(
        "UPDATE companies SET paidDues = min(paidDues, ?1), moved = min(moved, ?2) WHERE paidDues > ?1 OR moved > ?2",
        call.now, call.now + QuietAfterTrade);
    call.db.Run(
        "UPDATE proposals SET ends = ends - created + ?1, created = ?1 WHERE status = 0 AND created > ?1",
        call.now);
}

// Prices ----------------------------------------------------------------------------------------------------

// While nobody trades, the gap between the price and what is fair closes a little each minute. Steps of less
// than a rouble wait until they make one, and begin anew when something else has become fair.
void MovePrices(Call& call) {
    constexpr double stays = 0.998;  // of the gap
    for (auto& company : AllCompanies(call)) {
        const auto row = call.db.Find("SELECT moved, movedTo FROM companies WHERE id = ?", company.id);
        const auto seconds = static_cast<double>(call.now - row.Number(0));
        if (seconds < 0) continue;
        const bool sameAim = row.Number(1) == company.fair || row.Number(1) == 0;
        const auto gap = static_cast<double>(company.price - company.fair);
        const int64_t price =
            sameAim ? company.fair + std::llround(gap * std::pow(stays, seconds / 60)) : company.price;
        if (price != company.price || gap == 0 || row.Number(1) != company.fair)
            call.db.Run("UPDATE companies SET price = ?, moved = ?, movedTo = ? WHERE id = ?", price,
                        call.now, company.fair, company.id);
    }
}

// The price of a day ago is the last one that was written down before that.
void KeepPrices(Call& call) {
    const int64_t hour = call.now / 3600, yesterday = hour - 24;
    if (!call.db.Run("INSERT OR IGNORE INTO share_prices SELECT id, ?, price FROM companies", hour)) return;
    call.db.Run(
        "UPDATE companies SET open = coalesce((SELECT price FROM share_prices "
        "WHERE company = companies.id AND hour <= ? ORDER BY hour DESC LIMIT 1), open)",
        yesterday);
    call.db.Run(
        "DELETE FROM share_prices WHERE hour < (SELECT max(hour) FROM share_prices AS kept "
        "WHERE kept.company = share_prices.company AND kept.hour <= ?)",
        yesterday);
}

void CleanUp(Database& db, int64_t now) {
    db.Run("DELETE FROM share_trades WHERE time < ?", now - 30 * SecondsOfDay);
    db.Run("DELETE FROM proposals WHERE ends < ?", now - 30 * SecondsOfDay);
}

// Those who leave -------------------------------------------------------------------------------------------

// The state sells what it has inherited, so that a company never loses its shares for good. One that has
// neither its founder nor another holder left ends.
void InheritShares(Call& call, int64_t id, const Holding& left) {
    call.db.Run("DELETE FROM holdings WHERE company = ? AND player = ?", id, left.player);
    const auto company = FindCompany(call, id);
    const bool allIsTheStates = HoldingOf(call, id, State).qty + left.qty == company.shares;
    if (company.founder == State && allIsTheStates) return EndCompany(call, company);
    call.db.Run("DELETE FROM share_orders WHERE company = ? AND seller = ?", id, left.player);
    GiveShares(call, id, State, left.qty);
    OfferShares(call, id, State, left.qty, FairToHolders(call, company));
}

// What their shares are worth came from his business.
void TellHolders(Call& call, const NCompany& company) {
    for (auto& holder : Holders(call, company.id))
        if (holder.player != State)
            Note(
                call, holder.player, "Основатель покинул компанию",
                "«" + company.name + "» [" + company.ticker + "] · управляет " + NameOf(call, company.owner));
}

void TakeBackOrders(Call& call, int64_t player) {
    call.db.Run("DELETE FROM share_orders WHERE seller = ?", player);
    call.db.Run("UPDATE holdings SET offered = 0 WHERE player = ?", player);
}

}  // namespace

void Inherit(Call& call, int64_t player) {
    for (auto& company : AllCompanies(call))
        if (EarnerOf(company) == player) EndDividends(call, company);
    const auto founded = call.db.Numbers("SELECT id FROM companies WHERE founder = ?", player);
    call.db.Run("UPDATE companies SET founder = 0 WHERE founder = ?", player);
    const bool managed = call.db.Run("UPDATE companies SET owner = 0 WHERE owner = ?", player) > 0;
    PayOut(call, State, "",
           call.db.Find("SELECT coalesce(sum(amount), 0) FROM dividends_due WHERE player = ?", player)
               .Number(0));
    call.db.Run("UPDATE dividends_due SET amount = 0 WHERE player = ?", player);
    std::vector<std::pair<int64_t, Holding>> left;
    for (auto row = call.db.Find("SELECT company, qty, offered FROM holdings WHERE player = ?", player); row;
         row.Next())
        left.emplace_back(row.Number(0), Holding{player, row.Number(1), row.Number(2)});
    for (auto& [company, holding] : left) InheritShares(call, company, holding);
    if (managed) ChangeManagers(call);  // whoever does so now hears of it
    for (const int64_t id : founded)
        if (call.db.Find("SELECT 1 FROM companies WHERE id = ?", id))
            TellHolders(call, FindCompany(call, id));
}

}  // namespace Exchange

Feature ExchangeFeature() {
    using namespace Exchange;
    return {
        .tables = Tables,
        .routes = {AddCompanyRoutes},
        .eachMinute = {ChangeManagers, EndVotes, PayAllDues, KeepIncomes, MovePrices, KeepPrices},
        .clockSetBack = {MendTimes},
        .cleanUp = {CleanUp},
        .leaves = {Inherit},
        .losesAll = {Inherit},
        .frozen = {TakeBackOrders},
    };
}

}  // namespace Server
