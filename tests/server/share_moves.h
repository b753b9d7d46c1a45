// What a player may do on the exchange, by chance: for tests in which phones and the server die at any
// moment.
#pragma once
#include "Game/Company/Forms.h"
#include "Game/Company/Shares.h"
#include "Game/Money/Payments.h"
#include "Net/Link/Session.h"
#include "Net/Trade/Stocks.h"

namespace ShareMoves {

// The money goes first: if Game::Pay says no, nothing is sent. The same amount and the title of a
// refund go along with the request, so `amount` has to match what the request itself asks for.
inline void Pay(const std::string& route, const auto& request, int64_t amount, const std::string& title,
                const std::string& refund) {
    if (Game::Pay(amount, title)) Net::PostPaid<NRes>(route, request, amount, refund);
}

// Without a company of his own he lists one; his business earns for its shareholders.
inline void OwnCompany() {
    if (NetGame::OwnCompany()) {
        Game::S->divPending += Game::R.Range(1, 5000);
        return;
    }
    // The name is the same for all, so the ticker is drawn by chance to tell the companies apart.
    const NIpoReq request{.name = "Компания",
                          .ticker = std::to_string(Game::R.Range(10, 99'999)),
                          .shares = 1000,
                          .price = 200,
                          .sell = 600};
    Pay("/api/stocks/ipo", request, Game::Shares::ListingFee, "Взнос за выход на биржу",
        "Возврат: Взнос за выход на биржу");
}

// One move of an owner by chance. Cases 0 to 4 have one chance in seven each, and the default
// takes the remaining two.
inline void Manage(const NCompany& company, const std::string& route) {
    const int64_t others = company.shares - company.mine;
    // The price of ending a company is its cap, which is asked for first; the sum paid and the
    // amount in the request come from that one quote. The captures are copies because the answer
    // comes when Manage has long returned.
    auto end = [=](const char* what, const char* title, const char* refund) {
        Net::Get<NStocksRes>(route + what, [=](auto quote) {
            if (quote->company)
                Pay(route + what, NStockReq{.amount = quote->company->cap}, quote->company->cap, title,
                    refund);
        });
    };
    switch (Game::R.Next(7)) {
        case 0:
            return Net::Post<NRes>(route + "/emit", NStockReq{.qty = Game::R.Range(1, 200)});
        case 1:
            // From 0 to 0.5 in steps of a tenth.
            return Net::Post<NRes>(route + "/policy",
                                   NStockReq{.pct = static_cast<float>(Game::R.Next(6)) / 10});
        case 2:
            // Only shares in other hands are paid for: of 1000 with 400 his own, 600 get 7 each,
            // which makes 4200.
            return Pay(route + "/dividend", NStockReq{.perShare = 7}, 7 * others, "Дивиденды: 7 ₽ на акцию",
                       "Возврат: дивиденды не выплачены");
        case 3:
            return end("/squeeze", "Биржа: выкуп всех акционеров", "Возврат: выкуп не прошёл");
        case 4:
            // Two times in three nothing happens, so a liquidation is tried in about one of 21
            // calls and companies live long enough to be traded.
            if (Game::R.Next(3)) return;
            return end("/liquidate", "Биржа: ликвидация", "Возврат: ликвидация не прошла");
        default:
            return Pay(route + "/buyback", NStockReq{.qty = 100, .price = 300}, 100 * 300,
                       "Биржа: обратный выкуп", "Возврат: выкуп не прошёл");
    }
}

inline void Trade(const NCompany& company, const std::string& route) {
    // What is counted in minePending is not offered a second time.
    const auto free = static_cast<int32_t>(company.mine - company.minePending);
    if (free > 0 && Game::R.Next(2))
        return Net::Post<NRes>(
            route + "/sell", NStockReq{.qty = Game::R.Range(1, free + 1), .price = Game::R.Range(100, 300)});
    if (company.asks.empty()) return;
    const auto& offer = Game::R.Pick(company.asks);
    // His own offer is withdrawn, not bought.
    if (offer.seller == Net::Me->id) return Net::Post<NRes>(route + "/cancel", NStockReq{.order = offer.id});
    // A part of the offer or the whole. Five shares at 200 cost 1000, and that is both paid and
    // kept for the refund.
    const int64_t qty = Game::R.Range(1, static_cast<int32_t>(offer.qty) + 1);
    Pay(route + "/buy", NStockReq{.order = offer.id, .qty = qty, .price = offer.price}, qty * offer.price,
        "Биржа: покупка акций", "Возврат: покупка акций не прошла");
}

inline void AnyCompany() {
    Net::Get<NStocksRes>("/api/stocks", [](auto all) {
        // Somebody has to begin: with an empty exchange the player lists a company himself.
        if (all->list.empty()) return OwnCompany();
        const auto route = "/api/stocks/" + std::to_string(Game::R.Pick(all->list).id);
        Net::Get<NStocksRes>(route, [route](auto reply) {
            // Between the two answers the company may have gone, or the player may no longer be
            // signed in.
            if (!reply->company || !Net::Me) return;
            const bool manages = reply->company->owner == Net::Me->id;
            // An owner manages in one case of three and otherwise trades like anybody else.
            manages&& Game::R.Next(3) == 0 ? Manage(*reply->company, route) : Trade(*reply->company, route);
        });
    });
}

// Lines of a player's ledger that belong to the exchange
inline constexpr auto Lines =
    "(title LIKE 'Биржа: %' OR title LIKE '%ивиденды%' OR title LIKE '%биржу' OR title LIKE 'Возврат: "
    "покупка акций%' OR title LIKE 'Возврат: %выкуп%' OR title LIKE 'Возврат: ликвидация%')";

}  // namespace ShareMoves
