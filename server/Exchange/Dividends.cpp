// Money that a company pays to those who hold its shares.
#include "server/Exchange/Exchange.h"

namespace Server::Exchange {
namespace {

constexpr int64_t DuesEvery = 120;  // seconds: a phone is not told of every rouble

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

void CountDividends(Call& call, const NCompany& company, int64_t amount) {
    call.db.Run(
        "UPDATE companies SET dividends = dividends + ?1, divToday = ?2 + ?1, divDay = ?3 WHERE id = ?4",
        amount, company.divToday, MoscowDay(call.now), company.id);
}

// What cannot be divided waits for the next one.
void Credit(Call& call, const NCompany& company, int64_t amount) {
    const auto others = OthersOf(call, company.id);
    const int64_t before = call.db.Find("SELECT rest FROM companies WHERE id = ?", company.id).Number(0);
    const int64_t all = before + amount, shares = SharesOf(others);
    int64_t rest = all;
    for (auto& holder : others) {
        const auto part = static_cast<int64_t>(static_cast<__int128>(all) * holder.qty / shares);
        rest -= part;
        if (part > 0)
            call.db.Run(
                "INSERT INTO dividends_due(company, player, amount) VALUES(?1, ?2, ?3) "
                "ON CONFLICT DO UPDATE SET amount = amount + ?3",
                company.id, holder.player, part);
    }
    call.db.Run("UPDATE companies SET rest = ? WHERE id = ?", rest, company.id);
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
    if (amount < 1) return;
    if (call.db.Find("SELECT 1 FROM accounts WHERE id = ?", player))
        return DeliverMore(call, player, title, amount, 0);
    call.db.Run("UPDATE exchange_till SET amount = amount + ?", amount);
}

void PayDues(Call& call, const NCompany& company) {
    std::vector<std::pair<int64_t, int64_t>> dues;
    for (auto row = call.db.Find("SELECT player, amount FROM dividends_due WHERE company = ?", company.id);
         row; row.Next())
        dues.emplace_back(row.Number(0), row.Number(1));
    for (auto [player, amount] : dues) PayOut(call, player, TitleOf(company), amount);
    call.db.Run("DELETE FROM dividends_due WHERE company = ?", company.id);
}

void PayAllDues(Call& call) {
    const auto due = call.db.Numbers(
        "SELECT id FROM companies WHERE paidDues <= ? AND "
        "id IN (SELECT company FROM dividends_due)",
        call.now - DuesEvery);
    for (const int64_t id : due) {
        PayDues(call, FindCompany(call, id));
        call.db.Run("UPDATE companies SET paidDues = ? WHERE id = ?", call.now, id);
    }
}

void EndDividends(Call& call, const NCompany& company) {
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
