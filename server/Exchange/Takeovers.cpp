// Who manages a company, and how it changes hands or ends: whoever pays out all the others has it to himself.
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Wire/WirePlayerCard.h"
#include "server/Exchange/Exchange.h"
#include "server/Staff/Staff.h"

namespace Server::Exchange {
namespace {

// Prices and carries out the buying out of other holders: a squeeze leaves the manager as sole
// holder, a liquidation or a deletion by staff ends the company. The GET routes show a quote, and
// the POST routes compute it afresh, so the price may have moved in between. Each path makes its
// checks first, pays through PayOthers while the holders are still listed, and only then deletes
// holdings or ends the company. Separately, ChangeManagers brings the stored owner into line with
// the rightful one.
struct Quote {
    int64_t price = 0, shares = 0, total = 0;
};

Quote QuoteFor(Call& call, const NCompany& company, int64_t price) {
    // The quantity is whatever the caller does not hold: if 950 of 1000 shares are his, 50 are to
    // be paid for.
    Quote quote{price, company.shares - HoldingOf(call, company.id, call.me).qty};
    quote.total = Worth(quote.shares, price);
    return quote;
}

// A tenth more than fair
Quote SqueezeQuote(Call& call, const NCompany& company) {
    // The tenth is rounded down, which favours the minority: of 1005 shares 905 must be held, and
    // of 9 shares all 9.
    if (HoldingOf(call, company.id, call.me).qty < company.shares - company.shares / 10)
        throw Refuse("Выкупить всех можно с 90% акций");
    // Adding 9 before the division rounds up, so the holders never get less than the extra tenth:
    // a fair price of 15 gives 165, then 174 / 10 = 17 and not 16.
    const auto quote = QuoteFor(call, company, (Worth(11, FairToHolders(call, company)) + 9) / 10);
    if (quote.shares < 1) throw Refuse("Кроме вас акционеров нет");
    return quote;
}

Quote LiquidationQuote(Call& call, const NCompany& company) {
    // Exactly half is not enough: 50 of 100 gives 100 <= 100 and is refused, while 51 passes.
    if (HoldingOf(call, company.id, call.me).qty * 2 <= company.shares)
        throw Refuse("Ликвидировать компанию можно, если у вас больше половины акций");
    return QuoteFor(call, company, FairToHolders(call, company));
}

// NCompany merely carries the quote here: its shares are those to be paid for, not the company's
// total, and its cap is their price.
void Show(NStocksRes& reply, const Quote& quote) {
    reply.company = std::make_shared<NCompany>();
    reply.company->price = quote.price;
    reply.company->shares = quote.shares;
    reply.company->cap = quote.total;
}

// Nobody finds his shares gone without a word.
void PayOthers(Call& call, const NCompany& company, const std::string& title, int64_t price, int64_t except,
               const std::string& why = "") {
    for (auto& holder : Holders(call, company.id)) {
        if (holder.player == except) continue;
        const int64_t sum = holder.qty * price;
        PayOut(call, holder.player, title + company.ticker, sum);
        Note(call, holder.player, title + company.ticker,
             "«" + company.name + "»: " + Fmt::Rub(sum) + " за ваши акции придут на счёт" + why);
    }
}

void Squeeze(Call& call, const NStockReq&, NStocksRes&) {
    const auto company = Managed(call);
    const auto quote = SqueezeQuote(call, company);
    call.Costs(quote.total);
    PayOthers(call, company, "Биржа: выкуп акций ", quote.price, call.me);
    call.db.Run("DELETE FROM share_orders WHERE company = ? AND seller != ?", company.id, call.me);
    // This must follow PayOthers, which needs the holders still listed. The number given to the
    // caller below was counted before these rows went.
    call.db.Run("DELETE FROM holdings WHERE company = ? AND player != ?", company.id, call.me);
    GiveShares(call, company.id, call.me, quote.shares);
}

void Liquidate(Call& call, const NStockReq&, NStocksRes&) {
    const auto company = Managed(call);
    const auto quote = LiquidationQuote(call, company);
    call.Costs(quote.total);
    PayOthers(call, company, "Биржа: ликвидация ", quote.price, call.me);
    EndCompany(call, company);
}

// By the staff, at the game's expense: for what the company earns, not for what two friends have paid each
// other.
void Delete(Call& call, const Staff::Member& staff, const NStaffPlayerReq& request, NRes&) {
    const auto company = AskedFor(call);
    // Whoever manages the company himself needs no rank above its manager.
    if (company.owner != staff.id) staff.NeedAbove(call, company.owner);
    // The result is dropped. The call stands before any payment, so if Worth refuses these
    // numbers, nobody has been paid.
    Worth(company.shares, company.fair);
    const auto reason = Engine::Strings::Cut(OneLine(request.reason), 200),
               why = reason.empty() ? "" : " · " + reason;
    const auto named = "«" + company.name + "» [" + company.ticker + "]";
    // The manager is passed as the exception: he gets no money for his shares, only the note
    // below.
    PayOthers(call, company, "Биржа: ликвидация ", company.fair, company.owner, why);
    if (company.owner != State)
        Note(call, company.owner, "Компания удалена с биржи администрацией", named + why);
    EndCompany(call, company);
    staff.Log(call, {"delstock", company.owner, "Компания удалена с биржи: " + named + why});
}

void HandOver(Call& call, const NCompany& company, int64_t manager) {
    if (company.founder == State) EndDividends(call, company);
    // The company passed in keeps its old owner after this update, and the notes below rely on
    // that to reach the former manager.
    call.db.Run("UPDATE companies SET owner = ? WHERE id = ?", manager, company.id);
    call.db.Run("DELETE FROM proposals WHERE company = ? AND status = 0", company.id);
    if (manager != State)
        Note(call, manager, "Вы управляете компанией", "«" + company.name + "» [" + company.ticker + "]");
    if (company.owner != State)
        Note(call, company.owner, "Компанией управляет другой игрок",
             "«" + company.name + "» [" + company.ticker + "]: " + NameOf(call, manager));
}

}  // namespace

void ChangeManagers(Call& call) {
    for (auto& company : AllCompanies(call)) {
        // Only a difference leads to a handover, so a company already in the right hands loses no
        // proposals and sends no notes.
        const int64_t manager = RightfulManager(call, company);
        if (manager != company.owner) HandOver(call, company, manager);
    }
}

void AddTakeoverRoutes(Routes& routes) {
    routes.Get<NStocksRes>("/api/stocks/{}/squeeze", [](Call& call, NStocksRes& reply) {
        Show(reply, SqueezeQuote(call, Managed(call)));
    });
    routes.Get<NStocksRes>("/api/stocks/{}/liquidate", [](Call& call, NStocksRes& reply) {
        Show(reply, LiquidationQuote(call, Managed(call)));
    });
    routes.Post<NStockReq, NStocksRes>("/api/stocks/{}/squeeze", Squeeze);
    routes.Post<NStockReq, NStocksRes>("/api/stocks/{}/liquidate", Liquidate);
    Staff::Desk(routes).Post<NStaffPlayerReq, NRes>("/api/qel/admin/stock/{}/delete", "delstock", Delete);
}

}  // namespace Server::Exchange
