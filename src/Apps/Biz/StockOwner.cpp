// What the manager of a company decides: its dividends, the number of its shares, and its end.
#include <algorithm>
#include <cmath>

#include "Apps/Biz/BizApp.h"
#include "Apps/Biz/StockUi.h"
#include "Engine/Strings.h"
#include "Game/Company/Shares.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "UI/Online/Ads.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace StockUi {
namespace {

namespace Shares = Game::Shares;
using Shares::Worth;

// What the server adds to its yes: that the board decides, that there were fewer shares than wished.
void Tell(const Net::Reply<NRes>& reply, const char* done) {
    // An empty error is a plain yes, so the caller's own words are shown. On a success the error
    // field can still carry a note, and that note then replaces them.
    Phone::I->Toast(reply->error.empty() ? done : Literal(reply->error));
}

// Dividend policy -------------------------------------------------------------------------------------------

void PolicyTile(Ui& grid, int percent, const std::shared_ptr<int>& choice) {
    // The tile's colour is settled here, while the grid is drawn, so a new choice shows only after
    // the tiles are built again.
    const bool chosen = percent == *choice;
    auto tile = U::Img(grid.Root, chosen ? U::Hex("#22C55E") : grid.T.card, 14, "Policy");
    Ui::Border(tile, 14, 0.08f);
    U::Stretch(U::TxtW(tile, std::to_string(percent) + "%", 17, chosen ? Black : grid.T.text,
                       Align::MiddleCenter, U::Wt::Bold));
    // The handler copies the shared pointer, not the number. All the tiles and the sheet's Save
    // button therefore look at one choice.
    U::Pressable(
        tile,
        [=, refresh = grid.Refresh] {
            *choice = percent;
            refresh();
        },
        0.95f);
}

void SavePolicy(int64_t company, int percent, const Action& close) {
    // The request carries a fraction while the tiles count in percent: 25 goes out as 0.25.
    // PolicySheet multiplies divPct by 100 to come back, so both must keep the same scale.
    asking.Ask(RouteOf(company) + "/policy", NStockReq{.pct = static_cast<float>(percent) / 100},
               [close](auto& reply) {
                   close();
                   Tell(reply, "Политика дивидендов обновлена");
               });
}

// Asking first ----------------------------------------------------------------------------------------------

// The server names its price, and the player says whether he pays it.
struct Question {
    // Question is copied into callbacks that outlive the call, and for these two only the pointers
    // are copied. They must point at text that stays alive, such as string literals. The first one
    // is also the last part of the route.
    const char *what, *refund;
    std::string title;  // of the ledger's line
    // Gets the server's quote and an action that pays it. Nothing is paid unless this function, or
    // a button it creates, runs that action.
    std::function<void(const NCompany& quote, const Action& pay)> ask;
    Done done;
};

// Works in two steps over one route: a Get brings the quote, question.ask shows it, and only the
// pay action it receives sends the request that spends money. done is called by the paying step,
// not by the quote.
void AskForQuote(int64_t company, const Question& question) {
    if (asking.MustWait()) return;
    const auto route = RouteOf(company) + "/" + question.what;
    // Everything is captured by value, because the reply comes after AskForQuote has returned and
    // the caller's Question is gone.
    auto quoted = [=](const Net::Reply<NStocksRes>& reply) {
        // A yes without a company counts as a failure too, since the lines below read the price
        // from it.
        if (!reply->ok || !reply->company) return Phone::I->Toast(Literal(reply->error), true);
        if (Phone::CurrentApp() != AppId::Biz) return;  // he has gone on, and nothing was paid
        // In a quote, cap is the whole sum to pay, price the sum for one share and shares the
        // number paid for. On the company page the same cap field is shown as the market
        // capitalisation.
        const int64_t total = reply->company->cap;
        question.ask(*reply->company, [=] {
            // The quoted total is both the payment and the amount in the request, so the sum
            // charged is the very one the player agreed to, even if the price has moved while the
            // alert was open.
            asking.Pay({total, question.title, question.refund}, route, NStockReq{.amount = total},
                       question.done);
        });
    };
    Net::Get<NStocksRes>(route, asking.Until(quoted));
}

}  // namespace

void PolicySheet(const CompanyPtr& company) {
    // Many fractions have no exact float, so the product may end up a hair below the whole
    // percent, and a bare cast would then cut it down by one. Rounding first keeps the comparisons
    // with the tiles exact.
    const int now = static_cast<int>(std::nearbyint(company->divPct * 100));
    // Made outside the drawing function, which runs again on each redraw. A choice created inside
    // would jump back to the current policy after every tap.
    auto choice = std::make_shared<int>(now);
    Phone::I->Sheet(
        "Онлайн-дивиденды",
        [=](Ui& ui) {
            ui.Sub(
                "Какую часть прибыли бизнеса (после налога) автоматически отдавать акционерам. Деньги уходят "
                "им пропорционально доле, пока бизнес приносит доход. Чем выше дивиденды — тем "
                "привлекательнее акции.",
                12);
            Ui grid = ui.In(ui.Grid(3, 48, 8));
            // If the current policy is not among Policies, no tile is lit, yet the choice still
            // holds it and Save would send it unchanged.
            for (const int percent : Shares::Policies) PolicyTile(grid, percent, choice);
            // The warnings depend on the direction. With a board and a policy of 30, choosing 20
            // shows this one, choosing 50 the next, and staying at 30 neither. Without a board
            // there is nothing to warn of.
            if (*choice < now && company->board)
                ui.Sub("Снижение дивидендов уйдёт на голосование совета директоров (1 час).", 12);
            if (*choice > now && company->board)
                ui.Sub("Снизить их потом можно будет только голосованием совета директоров (1 час).", 12);
            // The choice is read when the button is pressed, not when it is drawn.
            ui.Button(asking ? "Сохраняем…" : "Сохранить",
                      [=, close = ui.Close] { SavePolicy(company->id, *choice, close); },
                      {.icon = Ic::Check, .enabled = !asking});
        },
        &BizApp::th);
}

void EmissionSheet(const CompanyPtr& company) {
    // The upper limit is MostIssued percent of the present shares, multiplied before dividing so
    // that whole numbers lose as little as possible. In a tiny company the division can give 0,
    // and the floor of 1 keeps the range from being empty.
    Widgets::AmountSheet(
        "Допэмиссия " + Literal(company->ticker),
        "Новые акции придут вам. Справедливая цена одной акции упадёт: сейчас " + Fmt::Rub(company->fair) +
            " при " + Fmt::Num(company->shares) + " шт. Больше " + std::to_string(Shares::FreelyIssued) +
            "% — через совет директоров. До " + std::to_string(Shares::MostIssued) + "% в сутки.",
        std::max<int64_t>(1, company->shares * Shares::MostIssued / 100), 1,
        [id = company->id](int64_t shares) {
            asking.Ask(RouteOf(id) + "/emit", NStockReq{.qty = shares},
                       [](auto& reply) { Tell(reply, "Готово"); });
        },
        &BizApp::th, "шт.");
}

static std::string MostPaid(const NStockReq& wish) {
    // This is a ceiling, not a price: every share wished for, counted at the highest price
    // allowed. 100 shares at up to 50 give 5 000, though cheaper offers may cost less.
    return "Спишется не больше " + Fmt::Rub(Worth(wish.qty, wish.price));
}

void BuyBackSheet(const CompanyPtr& company) {
    // One wish is shared by the two fields, the line with the ceiling and the button, and it keeps
    // the typed numbers across redraws.
    auto wish = std::make_shared<NStockReq>();
    // The suggestion leaves out the manager's own shares on sale: a floatQty of 500 with 120 of
    // his pending gives 380. It never starts below 1.
    wish->qty = std::max<int64_t>(1, company->floatQty - company->minePending);
    const auto offer = std::ranges::find_if(company->asks, [](auto& ask) { return !Me(ask.seller); });
    // Starts at the market price, or higher if the first offer from somebody else asks more, so
    // that the limit reaches that offer. At a price of 100, an offer of 108 suggests 108, while
    // one of 95 or none at all suggests 100.
    wish->price = std::max(company->price, offer == company->asks.end() ? 0 : offer->price);
    Phone::I->Sheet(
        "Обратный выкуп " + Literal(company->ticker),
        [=](Ui& ui) {
            ui.Sub(
                "Компания покупает акции из стакана (сначала самые дешёвые) и гасит их: акций становится "
                "меньше, справедливая цена растёт. Неистраченный остаток вернётся на счёт.",
                12);
            // The line with the ceiling is drawn below the fields, so it does not exist yet when
            // their handlers are made. They hold this box instead, and it is filled before anyone
            // can type.
            auto most = std::make_shared<Ui::Str>();
            // The outer function borrows its surroundings because it is used only during this
            // drawing. The handler inside copies what it needs, since it lives as long as the
            // field. The member pointer tells it which number of the wish to change.
            const auto number = [&](const Field& field, int64_t NStockReq::* value) {
                NumberField(ui, field, (*wish).*value, [=](int64_t typed) {
                    (*wish).*value = typed;
                    (*most)->SetText(MostPaid(*wish));
                });
            };
            number({"Сколько акций, шт.", "Количество"}, &NStockReq::qty);
            number({"Максимальная цена, ₽", "Цена", 10, Ic::Cash}, &NStockReq::price);
            *most = ui.Sub(MostPaid(*wish));
            auto buy = [=, close = ui.Close] {
                // An emptied field arrives as 0 from NumberField, so a press with a number missing
                // does nothing.
                if (wish->qty < 1 || wish->price < 1) return;
                // Worked out again at the press, because typing changes only the quantity or the
                // price and would leave an older amount behind.
                wish->amount = Worth(wish->qty, wish->price);
                // The refusal is a text and empty means the account can pay. Checking here keeps a
                // hopeless request from being sent and the sheet open for another number.
                if (auto refused = Game::AccountRefuses(wish->amount); !refused.empty())
                    return Phone::I->Toast(refused, true);
                asking.Pay({wish->amount, "Биржа: обратный выкуп " + Literal(company->ticker),
                            "Возврат: выкуп не прошёл"},
                           RouteOf(company->id) + "/buyback", *wish, [close](auto& reply) {
                               close();
                               Tell(reply, "Акции выкуплены и погашены");
                           });
            };
            ui.Button(asking ? "Выкупаем…" : "Выкупить", buy, {.icon = Ic::Down, .enabled = !asking});
        },
        &BizApp::th);
}

void DividendSheet(const CompanyPtr& company) {
    const int64_t others = company->shares - company->mine;
    // Also guards the division by others below, which would otherwise divide by zero when the
    // manager holds everything.
    if (others < 1) return Phone::I->Toast("Кроме вас акционеров нет", true);
    // The limit is what can be spent divided among the others' shares: with 1 000 000 at hand and
    // 300 shares it is 3 333 for each, 999 900 in all. It stays at 1 even when the money does not
    // reach that far.
    Widgets::AmountSheet(
        "Дивиденды " + Literal(company->ticker),
        "Сумма на одну акцию. Получат держатели " + Fmt::Num(others) + " " +
            Fmt::Plural(others, "акции", "акций", "акций") + " (кроме вас).",
        std::max<int64_t>(1, Game::Spendable() / others), 1,
        [=](int64_t perShare) {
            const int64_t total = Worth(others, perShare);
            // In this request price holds the whole sum and perShare the part for one share. The
            // two must come from the same count of others, or the payment and the payout would
            // disagree.
            asking.Pay(
                {total,
                 "Дивиденды " + Literal(company->ticker) + ": " + std::to_string(perShare) + " ₽ на акцию",
                 "Возврат: дивиденды не выплачены"},
                RouteOf(company->id) + "/dividend", NStockReq{.price = total, .perShare = perShare},
                [total](auto&) {
                    Sfx::Win();
                    Phone::I->Toast("Дивиденды выплачены: " + Fmt::Rub(total));
                });
        },
        &BizApp::th, "", [=](int64_t perShare) { return Takes(Worth(others, perShare)); });
}

void AskToBuyOut(const CompanyPtr& company) {
    AskForQuote(company->id, {.what = "squeeze",
                              .refund = "Возврат: выкуп не прошёл",
                              .title = "Биржа: выкуп всех акционеров " + Literal(company->ticker),
                              .ask =
                                  [](const NCompany& quote, const Action& pay) {
                                      // All the figures come from the quote and none from the
                                      // page, which may be older. Cancel has an empty action, so
                                      // only the second button can spend money.
                                      Phone::I->Alert(
                                          "Выкупить всех акционеров?",
                                          Fmt::Num(quote.shares) + " " +
                                              Fmt::Plural(quote.shares, "акция", "акции", "акций") + " по " +
                                              Fmt::Rub(quote.price) + " — " + Fmt::Rub(quote.cap) +
                                              ". Акционеры получат деньги, компания станет полностью вашей." +
                                              Game::BesidesAccount(quote.cap),
                                          {{"Отмена", {}, Btn::Ghost}, {"Выкупить", pay, Btn::Primary}});
                                  },
                              .done =
                                  [](auto&) {
                                      Sfx::Win();
                                      Phone::I->Toast("Компания полностью ваша");
                                  }});
}

void AskToLiquidate(const CompanyPtr& company) {
    const auto ticker = Literal(company->ticker);
    // The handlers run after this function has returned, so they keep copies of the ticker and of
    // the manager's own share count. The count is the one the page had when the button was
    // pressed.
    AskForQuote(company->id,
                {.what = "liquidate",
                 .refund = "Возврат: ликвидация не прошла",
                 .title = "Биржа: ликвидация " + ticker,
                 .ask =
                     [ticker, own = company->mine](const NCompany& quote, const Action& pay) {
                         // The quote counts only the shares of the others. With none, the price
                         // per share is left out of the sentence, but it is still used below to
                         // value the manager's own.
                         const auto others = quote.shares < 1
                                                 ? "Других акционеров нет."
                                                 : "Остальные акционеры получат " + Fmt::Rub(quote.price) +
                                                       " за акцию — всего " + Fmt::Rub(quote.cap) + " за " +
                                                       Fmt::Num(quote.shares) + " шт.";
                         // The manager is paid nothing for his shares, and the alert says how much
                         // he gives up: 40 shares at a quoted 250 are 10 000.
                         Phone::I->Alert("Ликвидировать " + ticker + "?",
                                         others + " Ваши акции на " + Fmt::Rub(Worth(own, quote.price)) +
                                             " сгорят. Компания уйдёт с биржи навсегда." +
                                             Game::BesidesAccount(quote.cap),
                                         {{"Отмена", {}, Btn::Ghost}, {"Ликвидировать", pay, Btn::Danger}});
                     },
                 .done =
                     [](auto&) {
                         Sfx::Win();
                         Phone::I->Toast("Компания ликвидирована");
                         Phone::I->MarkDirty();
                     }});
}

void AdvertSheet(const CompanyPtr& company) {
    // advertAt is the moment from which the next advert is allowed, on the same clock as
    // NetUi::Now. When it is 90 seconds ahead, the timer is given 90.
    if (NetUi::Now() < company->advertAt)  // nobody watches an advert for nothing
        return Phone::I->Toast("О компании недавно писали — следующая реклама через " +
                                   Fmt::Timer(static_cast<double>(company->advertAt - NetUi::Now())),
                               true);
    // Kept outside the drawing function so that a redraw does not wipe the message being typed.
    auto words = std::make_shared<std::string>();
    Phone::I->Sheet(
        "Реклама " + Literal(company->name),
        [=](Ui& ui) {
            ui.Sub(
                "В общем чате и чате региона появится карточка компании. Добавьте сообщение — оно будет на "
                "карточке и сделает её заметнее.");
            ui.Input("Сообщение на карточке (необязательно)", *words, [=](auto& text) { *words = text; },
                     {.limit = Shares::LongestAdvert, .icon = Ic::Comment});
            // Handed to Ads::Show as its callback, so pressing the button sends nothing by itself.
            // The message is read only when this runs, and one made of spaces is trimmed to an
            // empty one.
            auto place = [=, close = ui.Close] {
                asking.Ask(RouteOf(company->id) + "/bump", NBumpReq{Strings::Trim(*words)}, [close](auto&) {
                    Sfx::Win();
                    close();
                    Phone::I->Toast("О компании написали в общем и региональном чате");
                });
            };
            ui.Button(asking ? "Размещаем…" : "Смотреть рекламу и разместить",
                      [place] { Ads::Show("stock_bump", place); },
                      {.icon = Ic::Megaphone, .enabled = !asking, .h = 48});
        },
        &BizApp::th);
}

}  // namespace StockUi
