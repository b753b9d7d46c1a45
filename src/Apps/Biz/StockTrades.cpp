// Buying and selling shares. An offer in the order book moves no money; the server pays the seller when it is
// taken.
#include <algorithm>

#include "Apps/Biz/BizApp.h"
#include "Apps/Biz/StockUi.h"
#include "Engine/Strings.h"
#include "Game/Company/Shares.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace StockUi {
namespace {

// The sum is worked out from the price in the offer the player saw, and that same price goes to
// the server with the order's id. The third text of the payment names the refund, should the
// purchase fail.
void Buy(const CompanyPtr& company, const NStockOrder& offer, int64_t shares) {
    // The word's case depends on the sentence, so the caller gives the forms: "покупка 1 акции"
    // but "Куплено 1 акция", "покупка 2 акций" but "Куплено 2 акции".
    const auto count = [=](const char* one, const char* few) {
        return Fmt::Num(shares) + " " + Fmt::Plural(shares, one, few, "акций") + " " +
               Literal(company->ticker);
    };
    asking.Pay({Game::Shares::Worth(shares, offer.price), "Биржа: покупка " + count("акции", "акций"),
                "Возврат: покупка акций не прошла"},
               RouteOf(company->id) + "/buy",
               NStockReq{.order = offer.id, .qty = shares, .price = offer.price},
               [bought = count("акция", "акции")](auto&) {
                   Sfx::Cash();
                   Phone::I->Toast("Куплено " + bought);
               });
}

struct Offer {
    // What is typed lives outside the sheet's builder, so a rebuild does not reset it.
    int64_t shares = 0, price = 0;
};

}  // namespace

void BuySheet(const CompanyPtr& company, const NStockOrder& offer) {
    // Both floors are 1: a price of 0 cannot divide, and a player short of money still gets a
    // sheet for one share. With 1000 to spend at 300 each it gives 3, and an offer of 2 shares
    // then lowers that to 2.
    const int64_t affordable = std::max<int64_t>(1, Game::Spendable() / std::max<int64_t>(1, offer.price));
    Widgets::AmountSheet(
        "Купить " + Literal(company->ticker),
        "По " + Fmt::Rub(offer.price) + " за акцию · в заявке " + Fmt::Num(offer.qty) +
            " шт. Укажите количество.",
        std::min(offer.qty, affordable), 1, [=](int64_t shares) { Buy(company, offer, shares); }, &BizApp::th,
        "шт.", [price = offer.price](int64_t shares) { return Takes(Game::Shares::Worth(shares, price)); });
}

void SellSheet(const CompanyPtr& company) {
    // Shares already pending are left out: of 100 with 30 pending, 70 are proposed. This runs
    // once, before the sheet is built.
    auto offer = std::make_shared<Offer>(Offer{company->mine - company->minePending, company->price});
    Phone::I->Sheet(
        "Продать " + Literal(company->ticker),
        [=](Ui& ui) {
            ui.Sub(
                "Заявка появится в стакане. Когда кто-то купит — деньги придут на счёт (минус 1% биржи). "
                "Рыночная цена " +
                    Fmt::Rub(company->price) + ".",
                12);
            if (Me(company->founder)) ui.Sub(MajorityRules, 12);
            NumberField(ui, {"Количество, шт.", "Сколько"}, offer->shares,
                        [=](int64_t n) { offer->shares = n; });
            NumberField(ui, {"Цена за акцию, ₽", "Цена", 10, Ic::Cash}, offer->price,
                        [=](int64_t n) { offer->price = n; });
            // Reads the offer when pressed, not when built, so the latest numbers are sent. It
            // copies close because ui is only a reference lent to the builder.
            auto place = [=, close = ui.Close] {
                asking.Ask(RouteOf(company->id) + "/sell",
                           NStockReq{.qty = offer->shares, .price = offer->price}, [close](auto&) {
                               close();
                               Phone::I->Toast("Заявка выставлена");
                           });
            };
            // The action is shared with buying and cancelling, so any of these under way disables
            // this button too.
            ui.Button(asking ? "Выставляем…" : "Выставить", place, {.icon = Ic::Up, .enabled = !asking});
        },
        &BizApp::th);
}

// Names the order alone and goes through Ask, not Pay, as no money leaves the account.
void TakeBack(const CompanyPtr& company, const NStockOrder& offer) {
    asking.Ask(RouteOf(company->id) + "/cancel", NStockReq{.order = offer.id},
               [](auto&) { Phone::I->Toast("Заявка снята"); });
}

}  // namespace StockUi
