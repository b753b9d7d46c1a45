// The mortgage: the player turns down payment and term, and signs.
#include <algorithm>

#include "Apps/RealEstate/RealEstateApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "UI/Links.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/SheetView.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = RealEstateApp;
using Offer = Game::Listing;
using Numbers = std::vector<int32_t>;

// From this score on Blocked no longer offers an advert for more.
constexpr int32_t BestScore = 999;

// What the bank asks for the chosen terms
struct Terms {
    // Members are initialised in the order of these declarations, not of the initialiser list.
    // Percent and days must stay first and down before credit, because the later values are
    // computed from them.
    int32_t percent, days, minScore;
    int64_t down, credit, daily, atOnce;
    float rate;

    // Takes the stored choice and derives all figures from it and the price. A down payment of 2
    // 000 000 on 10 000 000 leaves a credit of 8 000 000.
    explicit Terms(int64_t price)
        : percent(Among(Game::MortDowns(), App::choice->mortDown, 20)),
          days(Among(Game::MortTerms(), App::choice->mortDays, 60)),
          minScore(Game::MortMinScore(percent)),
          down(Game::MortDown(price, percent)),
          credit(price - down),
          daily(Game::MortDaily(price, percent, days)),
          atOnce(Game::WholeDebt(Game::MortLoan(price, percent, days))),
          rate(Game::MortRate(percent, days)) {}
    bool Eligible() const { return Game::S->score >= minScore; }

  private:
    // The stored number may not be among those on offer; the usual one then stands in, so the
    // bank's formulas get an offered term as long as the usual one is on the list.
    static int32_t Among(const Numbers& offered, int32_t chosen, int32_t usual) {
        return std::ranges::count(offered, chosen) ? chosen : usual;
    }
};

// The callback keeps references to the list and to the chosen number and uses them at a later tap.
// Pass only what outlives the sheet, not a local or a temporary.
void Choice(Ui& ui, const char* title, const char* unit, const Numbers& offered, int32_t& chosen) {
    std::vector<std::string> labels;
    for (auto number : offered) labels.push_back(Fmt::Plain(number) + unit);
    const auto at = std::ranges::find(offered, chosen);
    ui.Section(title);
    // The position in the list is the segment's number: 20 in 10, 20, 30 marks segment 1. The
    // callback goes the other way, from segment to number.
    ui.Segments(labels, at == offered.end() ? 0 : static_cast<int>(at - offered.begin()),
                [ui, &offered, &chosen](int picked) {
                    chosen = offered[static_cast<size_t>(picked)];
                    ui.Refresh();
                });
}

void Figures(Ui& ui, const Terms& terms) {
    Ui card = ui.In(ui.Card(14, 6));
    card.KV("Первый взнос", Fmt::Rub(terms.down));
    card.KV("В ипотеку", Fmt::Rub(terms.credit));
    // The rate is a fraction per day, so 0.0045 is shown as 0.45%.
    card.KV("Ставка", Fmt::UpTo(static_cast<double>(terms.rate) * 100, 3) + "% в день");
    card.KV("Платёж в день", Fmt::Rub(terms.daily), ui.T.accent);
    // All instalments together less the credit: 150 000 a day for 60 days is 9 000 000, and
    // against 8 000 000 borrowed that makes 1 000 000. The lower bound keeps a minus sign off the
    // card.
    card.KV("Переплата за весь срок",
            Fmt::Rub(std::max<int64_t>(0, terms.daily * terms.days - terms.credit)));
    card.KV("Погасить сразу", Fmt::Rub(terms.atOnce));
    card.KV("Нужен рейтинг",
            Format("от {0} · у вас {1}", {Fmt::Plain(terms.minScore), Fmt::Plain(Game::S->score)}),
            terms.Eligible() ? App::Green : Signal::Red);
}

void Sign(const Offer& offer, const Terms& terms, const Action& close) {
    // Offer and terms are copied, so the purchase uses the percentage and days that the question
    // named, whatever is chosen afterwards.
    auto sign = [offer, terms, close, same = Game::SameRecord()] {
        if (!same) return;
        const auto why = Game::BuyProp(offer, true, terms.percent, terms.days);
        // On success the sheet closes before the result appears. On failure it stays open, so the
        // player can try other terms.
        if (why.empty()) {
            Sfx::Win();
            close();
        }
        Phone::I->Res(why, "Право собственности зарегистрировано", why.empty());
    };
    Phone::I->Alert("Оформить ипотеку?",
                    Format("{0}\nПервый взнос {1}, остаток {2} на {3}: {4} в день.\nДо погашения "
                           "объект в залоге у банка: продать его нельзя.",
                           {App::Named(offer), Fmt::Rub(terms.down), Fmt::Rub(terms.credit),
                            Fmt::GameDays(terms.days), Fmt::Rub(terms.daily)}) +
                        Game::BesidesAccount(terms.down),
                    {{"Отмена", {}, Btn::Secondary}, {"Подписать ЭЦП", sign, Btn::Primary}});
}

// Takes the place of the signing button. An arrested account is named before a low score, and then
// no advert is offered, since a better score would not lift the arrest.
void Blocked(Ui& ui, const Terms& terms) {
    const bool arrested = Game::S->arrested;
    ui.Button(arrested ? "Счёт арестован" : "Нужен рейтинг от " + Fmt::Plain(terms.minScore), {}, Btn::Glass,
              {.icon = Ic::Lock, .enabled = false, .h = 46, .textSize = 14});
    if (arrested || Game::S->score >= BestScore) return;
    // The page's refresh is handed along so that the terms can be judged again with the new score.
    ui.Button("Реклама · +" + Fmt::Plain(Game::ScoreAdPts) + " к рейтингу",
              [ui] { Links::ScoreAd(ui.Refresh); }, {.icon = Ic::Play, .h = 46, .textSize = 14});
}

void Page(Ui& ui, const Offer& offer) {
    ui.Sub(Data::At(Data::Props(), offer.type).name + ", " + offer.address);
    ui.W(Fmt::Rub(offer.price), 30, U::Wt::Bold, ui.T.text, Align::MiddleCenter);
    Choice(ui, "Первый взнос", "%", Game::MortDowns(), App::choice->mortDown);
    Choice(ui, "Срок в игровых днях", " дн.", Game::MortTerms(), App::choice->mortDays);
    // Built anew with each refresh, after the two selectors, whose taps write the choice and
    // refresh. That is how the figures follow the selection.
    const Terms terms(offer.price);
    Figures(ui, terms);
    ui.Sub(
        "Меньше взнос — выше ставка; длиннее срок — меньше платёж в день, но больше переплата. Объект в "
        "залоге у банка до погашения, просрочка 4 игровых дня — банк забирает его.",
        11);
    if (!terms.Eligible() || Game::S->arrested) return Blocked(ui, terms);
    // Captures copies, including the sheet's close action, which Sign passes on to run once the
    // purchase has succeeded.
    ui.Button("Оформить · взнос " + Fmt::Short(terms.down),
              [=, close = ui.Close] { Sign(offer, terms, close); }, {.icon = Ic::Bank, .h = 48});
}

}  // namespace

void RealEstateApp::MortgageSheet(const Offer& offer) {
    // The sheet builds its page again on every refresh, long after the caller's reference may have
    // gone, so it keeps its own offer. The theme is passed by address and can be, being static.
    Phone::I->Sheet("Ипотека", [offer](Ui& ui) { Page(ui, offer); }, &th);
}
