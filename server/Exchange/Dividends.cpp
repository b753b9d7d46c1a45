// Money that a company pays to those who hold its shares.
#include "server/Exchange/Exchange.h"

namespace Server::Exchange {
namespace {

// Divides a company's dividends among its holders other than the one who pays, in one of two ways.
// Online credits a sum to dividends_due, from where PayAllDues, run each minute, has PayDues hand
// over the whole roubles through PayOut; Once skips that table and pays per share on the spot.
// Both charge the caller before they share out and raise the company's counters last. Fractions of
// a rouble stay in the parts column until later credits complete them.
constexpr int64_t DuesEvery = 120;    // seconds: a phone is not told of every rouble
constexpr int64_t Parts = 1'000'000;  // of a rouble, in which each holder's part is reckoned

std::string TitleOf(const NCompany& company) { return "Дивиденды " + company.ticker; }

std::vector<Holding> OthersOf(Call& call, int64_t company) {
    auto others = Holders(call, company);
    std::erase_if(others, [&](auto& holder) { return holder.player == call.me; });
    if (others.empty()) throw Refuse("Кроме вас акционеров нет");
    return others;
}

int64_t SharesOf(const std::vector<Holding>& holders) {
    int64_t shares = 0;
    for (auto& holder : holders) shares += holder.qty;
    return shares;
}

// The total grows in the row, but divToday is rewritten from the copy the caller holds. So call it
// once per loaded company: two calls of 100 with the same copy would raise dividends by 200 and
// divToday by 100.
void CountDividends(Call& call, const NCompany& company, int64_t amount) {
    call.db.Run(
        "UPDATE companies SET dividends = dividends + ?1, divToday = ?2 + ?1, divDay = ?3 WHERE id = ?4",
        amount, company.divToday, MoscowDay(call.now), company.id);
}

// Exact: who is due less than a rouble has it when his next parts make one.
void Credit(Call& call, const NCompany& company, int64_t amount) {
    const auto others = OthersOf(call, company.id);
    // 128 bits, because this is multiplied by a share count below: with 999'999'999 shares an
    // int64_t would overflow from about 9'224 roubles on.
    const auto sum = static_cast<__int128>(amount) * Parts;
    const int64_t all = SharesOf(others);
    int64_t shares = 0;
    __int128 given = 0;
    for (auto& holder : others) {
        shares += holder.qty;
        // Rounding the running total, not each part, makes the parts add up exactly. 100 roubles
        // for three holders of one share give 33'333'333 parts twice, then 33'333'334.
        const auto due = sum * shares / all - given;  // of the last one all that is left
        given += due;
        // Both assignments see the row's old parts, so the carry is counted once: 600'000 stored
        // and 700'000 new add one rouble and leave 300'000.
        call.db.Run(
            "INSERT INTO dividends_due(company, player, amount, parts) VALUES(?1, ?2, ?3, ?4) "
            "ON CONFLICT DO UPDATE SET amount = amount + ?3 + (parts + ?4) / ?5, parts = (parts + ?4) % ?5",
            company.id, holder.player, static_cast<int64_t>(due / Parts), static_cast<int64_t>(due % Parts),
            Parts);
    }
}

// The profit's share that the phone of the company's founder sends each minute
void Online(Call& call, const NStockReq& request, NStocksRes&) {
    const auto company = AskedFor(call);
    if (call.me != EarnerOf(company)) throw Refuse("Дивиденды платит бизнес основателя компании");
    if (request.amount < 1 || request.amount >= MostMoney) throw Refuse("Неверная сумма");
    call.Costs(request.amount);
    Credit(call, company, request.amount);
    CountDividends(call, company, request.amount);
}

void Once(Call& call, const NStockReq& request, NStocksRes&) {
    const auto company = Managed(call);
    if (request.perShare < 1) throw Refuse("Укажите сумму на акцию");
    const auto others = OthersOf(call, company.id);
    const int64_t total = Worth(SharesOf(others), request.perShare);
    call.Costs(total);
    for (auto& holder : others)
        PayOut(call, holder.player, "Биржа: дивиденды " + company.ticker, holder.qty * request.perShare);
    CountDividends(call, company, total);
}

}  // namespace

void PayOut(Call& call, int64_t player, const std::string& title, int64_t amount) {
    // Callers may pass zero, as BuyBack does when nothing is left to return.
    if (amount < 1) return;
    if (call.db.Find("SELECT 1 FROM accounts WHERE id = ?", player))
        return DeliverMore(call, player, title, amount, 0);
    call.db.Run("UPDATE exchange_till SET amount = amount + ?", amount);
}

void PayDues(Call& call, const NCompany& company) {
    std::vector<std::pair<int64_t, int64_t>> dues;
    // The rows are gathered first, so that no payment runs while the query is still being stepped.
    // Clearing amount afterwards leaves parts alone.
    for (auto row = call.db.Find("SELECT player, amount FROM dividends_due WHERE company = ? AND amount > 0",
                                 company.id);
         row; row.Next())
        dues.emplace_back(row.Number(0), row.Number(1));
    for (auto [player, amount] : dues) PayOut(call, player, TitleOf(company), amount);
    call.db.Run("UPDATE dividends_due SET amount = 0 WHERE company = ? AND amount > 0", company.id);
}

// Credit hands out whole roubles in total, so a company's parts sum to a multiple of Parts:
// 333'333 + 333'333 + 333'334 make 1. In the inner query id means the company's, as dividends_due
// has no such column.
int64_t Undivided(Call& call, const NCompany& company) {
    return call.db
        .Find(
            "SELECT rest + (SELECT coalesce(sum(parts), 0) FROM dividends_due WHERE company = id) / ? "
            "FROM companies WHERE id = ?",
            Parts, company.id)
        .Number(0);
}

void PayAllDues(Call& call) {
    const auto due = call.db.Numbers(
        "SELECT id FROM companies WHERE paidDues <= ? AND "
        "id IN (SELECT company FROM dividends_due WHERE amount > 0)",
        call.now - DuesEvery);
    for (const int64_t id : due) {
        PayDues(call, FindCompany(call, id));
        call.db.Run("UPDATE companies SET paidDues = ? WHERE id = ?", call.now, id);
    }
}

void EndDividends(Call& call, const NCompany& company) {
    // Stops the notes from being sent again once the promise is gone. Dues already credited are
    // still paid, since PayDues doesn't look at divPct.
    if (!(company.divPct > 0)) return;
    call.db.Run("UPDATE companies SET divPct = 0 WHERE id = ?", company.id);
    for (auto& holder : Holders(call, company.id))
        if (holder.player != State && holder.player != EarnerOf(company))
            Note(call, holder.player, "Дивиденды больше не платятся",
                 "«" + company.name + "» [" + company.ticker + "]");
}

void AddDividendRoutes(Routes& routes) {
    routes.Post<NStockReq, NStocksRes>("/api/stocks/{}/payout", Online);
    routes.Post<NStockReq, NStocksRes>("/api/stocks/{}/dividend", Once);
}

}  // namespace Server::Exchange
