// How the player's own company comes to the exchange.
#include <algorithm>

#include "Apps/Biz/StockUi.h"
#include "Engine/Strings.h"
#include "Game/Company/Income.h"
#include "Game/Company/Shares.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace StockUi {
namespace {

namespace Shares = Game::Shares;

// As it was left, until another player plays
struct Form {
    std::string name, ticker;
    // The default sale is 300 of 1000 shares, below the half at which ListingPage() begins to
    // warn.
    int64_t shares = 1000, price = 0, sell = 300;  // no price: the fair one
};
Game::OfPlayer<Form> form;

// "ООО «Ромашка»" trades as Ромашка, РОМА.
void Propose() {
    // Only gaps are filled, so what the player typed survives a rebuild, while an emptied name is
    // proposed again at the next one. Once the price is set, a later change in the number of
    // shares leaves it alone.
    if (form->price < 1) form->price = Shares::FairPrice(Game::S->bizRate, form->shares);
    // The two pieces are cut out separately; a name that has neither passes through unchanged.
    if (form->name.empty())
        form->name = Strings::Replace(Strings::Replace(Game::S->bizName, "ООО «", ""), "»", "");
    if (!form->ticker.empty()) return;
    std::string letters;
    // The name is walked by code points because a Cyrillic letter takes more than one byte. Spaces
    // and signs are dropped before the cut: "Мир-24 Авто" becomes "Мир24Авто" and then МИР2.
    for (char32_t c : Strings::CodePoints(form->name))
        if (Strings::IsLetter(c) || Strings::IsDigit(c)) letters += Strings::FromCodePoint(c);
    form->ticker = Strings::Upper(Strings::Cut(letters, 4));
}

struct Line {
    // This is a bare pointer, so a key must be a string literal or otherwise outlive the line.
    const char* key;
    std::string value;
    MaybeColor color;
};

std::vector<Line> Terms() {
    const auto& state = *Game::S;
    const int64_t fair = Shares::FairPrice(state.bizRate, form->shares);
    // No more can be sold than is issued, and Send() caps the number in the same way. With 1000
    // shares, 1500 to sell and a price of 50, the sum is 50,000, of which 49,500 remain after the
    // 1% fee.
    const int64_t raised = Shares::Worth(std::min(form->sell, form->shares), form->price);
    const bool grown = state.level >= Shares::ListingLevel;
    // A condition that is met gives an empty colour, leaving the row in its usual one; an unmet
    // one turns it red or whatever Down is.
    auto warn = [](bool fine) { return fine ? MaybeColor() : MaybeColor(Down); };
    return {
        {"Взнос за выход на биржу", Fmt::Rub(Shares::ListingFee), warn(state.account >= Shares::ListingFee)},
        {"Нужен уровень",
         std::to_string(Shares::ListingLevel) +
             (grown ? " ✓" : " (у вас " + std::to_string(state.level) + ")"),
         warn(grown)},
        {"Справедливая цена акции", Fmt::Rub(fair) + " (30 дней дохода ÷ акции)", Gold},
        {"Допустимая цена IPO",
         Fmt::Rub(Shares::LeastListingPrice(fair)) + " – " + Fmt::Rub(Shares::MostListingPrice(fair)),
         {}},
        {"Капитализация", Fmt::Rub(Shares::Worth(form->shares, form->price)), {}},
        {"Оценка компании (ваша)", Fmt::Rub(Game::BizValue()), {}},
        {"Можно привлечь", Fmt::Rub(raised - Shares::FeeOf(raised)) + " за вычетом 1%", Up},
    };
}

// The checks run one after another and the first that fails ends the attempt with its own message,
// before anything is sent or paid.
void Send(const Action& close) {
    if (Game::S->level < Shares::ListingLevel)
        return Phone::I->Toast("Выйти на биржу можно с " + std::to_string(Shares::ListingLevel) + " уровня",
                               true);
    if (Game::Spendable() < Shares::ListingFee)
        return Phone::I->Toast("Нужно " + Fmt::Rub(Shares::ListingFee) + " на счёте", true);
    // A sum equal to the limit is refused as well.
    if (Shares::Worth(form->shares, form->price) >= Shares::MostSum)
        return Phone::I->Toast("Слишком большая сумма", true);
    // Trimming and capping are done on the request alone, so the form keeps exactly what was typed
    // if the player has to try again.
    const NIpoReq request{.name = Strings::Trim(form->name),
                          .ticker = Strings::Trim(form->ticker),
                          .color = "#22C55E",
                          .shares = form->shares,
                          .price = form->price,
                          .sell = std::min(form->sell, form->shares),
                          .bizForm = Game::S->bizForm};
    // The sound, the experience and the closing wait for the reply. Close is copied for that
    // reason, and called last, as it ends the page all this was started from.
    asking.Pay({Shares::ListingFee, "Взнос за выход на биржу"}, "/api/stocks/ipo", request, [close](auto&) {
        Sfx::Win();
        Game::AddXp(150);
        Phone::I->Toast("Компания на бирже!");
        close();
    });
}

}  // namespace

void ListingPage(Ui& ui) {
    // This has to come first: the fields below take their starting text and numbers from the form.
    Propose();
    ui.Sub(
        "Компания выпускает акции. Все они сначала ваши — часть можно сразу выставить на продажу. Деньги "
        "покупателей приходят вам на счёт.",
        12);
    ui.Caption("Название на бирже");
    ui.Input("Компания", form->name, [](auto& text) { form->name = text; },
             {.limit = Shares::LongestName, .icon = Ic::Briefcase});
    ui.Caption(Strings::Format("Тикер ({0}–{1} букв)", {std::to_string(Shares::ShortestTicker),
                                                        std::to_string(Shares::LongestTicker)}));
    ui.Input("Например: VENDA", form->ticker, [](auto& text) { form->ticker = text; },
             {.limit = Shares::LongestTicker, .icon = Ic::Tag});

    // What the numbers mean follows them while they are typed.
    auto terms = std::make_shared<Ui>(ui);
    // The number fields need this before the card beneath them exists, so it reaches the group
    // through a shared Ui that is filled in later. Until then that Ui is the whole page, which a
    // call would clear, so it must not be called earlier.
    auto show = [terms] {
        // Nothing is left to draw on once the page has gone.
        if (!terms->Root) return;
        U::Clear(terms->Root);
        for (auto& line : Terms()) terms->KV(line.key, line.value, line.color);
        // Whole division still marks the exact majority: of 1000 shares 501 bring the warning and
        // 500 do not, and of 1001 it takes 501 too.
        if (form->sell > form->shares / 2) terms->W(MajorityRules, 12, U::Wt::Medium, Down);
    };
    // The pointer to a member lets one lambda serve the three numbers. The inner callback copies
    // it along with show, since typing happens after the page is built, and it stores the number
    // before showing the terms that depend on it.
    auto number = [&](const Field& field, int64_t Form::* value) {
        NumberField(ui, field, (*form).*value, [=](int64_t typed) {
            (*form).*value = typed;
            show();
        });
    };
    number({"Сколько акций выпустить", "Количество"}, &Form::shares);
    number({"Цена одной акции, ₽", "Цена", 10, Ic::Cash}, &Form::price);
    number({"Сразу выставить на продажу, шт.", "Сколько продать", 9, Ic::Up}, &Form::sell);
    Ui card = ui.In(ui.Card(14, 4));
    *terms = card.In(card.Group(4));
    // The first filling is done by hand, as otherwise the terms would stay blank until a number is
    // typed.
    show();
    card.Sub("Доход измеряется за " + std::to_string(Game::MinutesOfRate) +
                 " минут игры без перерыва — короткие заходы его не обновляют.",
             11);
    // Only the way to close the page is captured; the rest is read from the form at the press, so
    // it includes the last change.
    ui.Button(asking ? "Размещаем…" : "Провести IPO", [close = ui.Close] { Send(close); },
              {.icon = Ic::Chart, .enabled = !asking, .h = 52});
}

}  // namespace StockUi
