// The sheet where the company bids, and the opening of the envelopes.
#include <algorithm>

#include "Apps/Biz/BizApp.h"
#include "Apps/Biz/Tenders.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using TenderUi::ChanceColor;

namespace {

constexpr Color Gold = U::Hex("#F7C948"), OwnCard = U::Hex("#0F2A22");
// The texts below spell out the 20 minutes on their own, and Tenders.cpp keeps the same span as
// 1200 seconds, so all of them must change together.
constexpr int64_t ContractMinutes = 20;

struct Choice {
    int cut = 1;  // row of Game::TenderCuts; the next sheet begins with it
};
Game::OfPlayer<Choice> choice;

std::string CutText(float cut) { return cut <= 0 ? "без снижения" : "снижение " + BizApp::Percent(cut); }

// The bid ---------------------------------------------------------------------------------------------------

void Bidders(Ui& ui, int32_t region) {
    // Rivals are shown by their strength, the player's company, put last, by its share of the
    // city's market.
    ui.Caption("Участники");
    auto list = ui.List();
    for (auto& rival : Game::TenderRivals(region))
        list.Item(Ic::Building, BizApp::Red, rival->name,
                  BizApp::KindOf(*rival) + " · сила " + Strings::Fixed(rival->strength, 0), "", {});
    list.Item(Ic::Briefcase, ui.T.accent, BizApp::CompanyName(),
              "доля рынка в городе " + BizApp::Percent(Game::Share(Game::RB(region))), "вы", {}, ui.T.accent);
}

float PickCut(Ui& ui) {
    const auto& cuts = Game::TenderCuts();
    // The remembered row is checked against the table before it is used as an index. The table
    // needs at least one row: with none the upper bound would be −1, below the lower one.
    choice->cut = std::clamp(choice->cut, 0, static_cast<int>(cuts.size()) - 1);
    std::vector<std::string> labels;
    for (float cut : cuts) labels.push_back((cut > 0 ? "−" : "") + BizApp::Percent(cut));
    ui.Caption("Снижение цены контракта");
    // The pick is stored first and the sheet rebuilt after, because chance, bonus and gain are all
    // worked out anew from the stored row. The refresh action is copied, as the callback outlives
    // this ui reference.
    ui.Segments(labels, choice->cut, [refresh = ui.Refresh](int picked) {
        choice->cut = picked;
        if (refresh) refresh();
    });
    return cuts[static_cast<size_t>(choice->cut)];
}

void Worth(Ui& ui, int32_t region, float bonus) {
    const auto& city = Game::RegionOf(region).city;
    const int64_t perMinute = Game::TenderLogisticsPerMin(region);
    // The bonus is a share of what logistics earns in the city, so with no income there is nothing
    // to multiply, and advice takes the place of a figure.
    if (perMinute < 1) {
        ui.Sub(
            "В г. " + city +
                " ваша техника сейчас не работает — бонус контракта ничего не даст. Выведите автобусы и грузовики "
                "на линии здесь или возьмите рейсы отсюда.",
            12);
        return;
    }
    // Income of the whole contract times the bonus, cut down to whole roubles: 500 a minute over
    // 20 minutes is 10 000, and a bonus of 0.25 makes that 2 500.
    const auto gain = static_cast<int64_t>(bonus * static_cast<float>(perMinute * ContractMinutes));
    ui.KV("Контракт даст", "≈ +" + Fmt::Rub(gain) + " за 20 минут", BizApp::Green);
    ui.Sub("Ваша логистика в г. " + city + " сейчас приносит ≈ " + Fmt::Rub(perMinute) +
               " в минуту — бонус контракта прибавляется к ней.",
           12);
}

// A refusal comes back as text: it is shown and the sheet stays open for another try. Otherwise
// the result is already settled, so this sheet closes before the one with the envelopes opens.
void Submit(int32_t region, float cut, const Action& close) {
    TenderResult result;
    if (auto why = Game::TenderBidRun(region, cut, result); !why.empty()) return Phone::I->Toast(why, true);
    if (close) close();
    TenderUi::Reveal(result);
}

void BidSheet(Ui& ui, int32_t region) {
    ui.Sub("Лот №" + std::to_string(TenderUi::LotNo(region)) +
               ": городские маршруты и госзаказ на логистику в г. " + Game::RegionOf(region).city +
               " на 20 минут. Конверты вскрывают сразу после подачи.",
           12);
    Bidders(ui, region);
    // These are initialised from left to right, so chance and bonus belong to the cut that PickCut
    // has just returned.
    const float cut = PickCut(ui), chance = Game::TenderChanceAt(region, cut),
                bonus = Game::TenderBonusAt(cut);
    Ui grid = ui.In(ui.Grid(2, 70));
    grid.Stat(Ic::Percent, "Шанс победы", BizApp::Percent(chance), ChanceColor(chance));
    grid.Stat(Ic::Truck, "Контракт даст", "+" + BizApp::Percent(bonus) + " к логистике", BizApp::Green);
    ui.Bar(chance, ChanceColor(chance));
    ui.KV("Обеспечение заявки", Fmt::Rub(Game::TenderPrice(region)));
    ui.KV("Срок контракта", "20 минут · влияние в городе +6");
    Worth(ui, region, bonus);
    ui.Sub(
        "Обеспечение возвращается всем участникам сразу после торгов. Следующие торги в городе — через 10 минут.",
        11);
    // One string both names the obstacle on the button and disables it; empty means that a bid is
    // possible. The press submits the cut this build has shown, since it is captured by value.
    const auto why = Game::TenderWhyNot(region);
    ui.Button(why.empty() ? "Подать заявку · залог " + Fmt::Short(Game::TenderPrice(region)) : why,
              [=, close = ui.Close] { Submit(region, cut, close); },
              {.icon = Ic::Gavel, .enabled = why.empty()});
}

// The envelopes -----------------------------------------------------------------------------------------------

constexpr double FirstOpens = 0.8, NextOpens = 0.9, VerdictLater = 0.4;  // seconds

// Lives as long as the sheet, whatever rebuilds that.
struct Opening {
    TenderResult result;
    // All moments below count from here. A rebuild of the sheet keeps the same Opening, so the
    // show goes on instead of starting over.
    double start = Clock::Now();
    size_t open = 0;  // envelopes that have made their sound
    bool told = false;

    // Envelopes open 0.8, 1.7 and 2.6 seconds after the start, and so on.
    double At(size_t i) const { return start + FirstOpens + NextOpens * static_cast<double>(i); }
    // Takes the moment of an envelope one past the last and adds the delay: with three bids 3.5 +
    // 0.4, so 3.9 seconds after the start.
    double VerdictAt() const { return At(result.bids.size()) + VerdictLater; }
};

// Builds the card sealed and lets show fill it in when its time comes. The index i is both the
// place in the list and the turn to open, so the bids must be sorted before.
void Envelope(Ui& ui, const std::shared_ptr<Opening>& opening, size_t i) {
    const auto& bid = opening->result.bids[i];
    Ui card = ui.In(ui.Card(14, 6, bid.me ? MaybeColor(OwnCard) : MaybeColor()));
    Ui row = card.In(card.Row(-1, 12));
    if (bid.me)
        row.IconBadge(Ic::Briefcase, ui.T.accent, 38);
    else
        row.Avatar(bid.ava, Strings::Replace(Strings::Replace(bid.name, "ООО «", ""), "»", ""), 38);
    auto lines = row.TwoLine(Strings::Literal(bid.name) + (bid.me ? " · вы" : ""), "конверт запечатан…", 14);
    auto sub = lines->Child(1)->Get<Text>();
    auto score = row.Fixed("· · ·", 16, ui.T.sub, 76, Align::MiddleRight, FontStyle::Bold);
    const Color color = bid.win ? Gold : bid.me ? ui.T.accent : ui.T.text;
    // There are two memories here: shown belongs to this card and stops it from writing its labels
    // again, while opening->open outlives the card and remembers the sounds.
    auto show = [=, shown = false]() mutable {
        if (shown || Clock::Now() < opening->At(i)) return;
        shown = true;
        // Read through the shared opening, so the closure need not carry a copy of the bid.
        const auto& bid = opening->result.bids[i];
        sub->SetText(CutText(bid.cut) + (bid.win ? " · победитель" : ""));
        score->SetText(Fmt::Dec(static_cast<double>(bid.score)));
        score->SetColor(color);
        // A card rebuilt after its envelope was opened fills in its labels but stays silent: with
        // open at 2, cards 0 and 1 return here.
        if (opening->open > i) return;
        opening->open = i + 1;
        Sfx::Click();
    };
    // Called at once so that a rebuilt card does not appear sealed for a moment. Live then gets a
    // copy of the closure, with shown already set if the envelope is open.
    show();
    card.Live(show, 0.1f);
}

std::string WhatFollows(const TenderResult& result) {
    const auto deposit = "Обеспечение " + Fmt::Short(result.deposit) + " вернулось на счёт.";
    if (!result.win)
        return deposit +
               " Поднимите долю рынка в городе (офис, реклама, связи) или предложите снижение глубже.";
    return "Контракт на 20 минут: доход логистики в г. " + Game::RegionOf(result.region).city + " +" +
           BizApp::Percent(result.bonus) + ". " + deposit;
}

// Stands there unseen from the beginning, so that the sheet does not jump when it is told.
void Verdict(Ui& ui, const std::shared_ptr<Opening>& opening) {
    const auto& result = opening->result;
    // Dereferenced only when the player has lost, so a lost result must hold a bid marked as the
    // winner's.
    const auto winner = std::ranges::find_if(result.bids, &TenderBid::win);
    Ui part = ui.In(ui.Group(0));  // comes in with the sheet, which would show what stands in it at once
    Ui words = part.In(part.Group(12));
    words.W(result.win ? "Тендер ваш!" : "Победил " + Strings::Literal(winner->name), 18, U::Wt::Bold,
            result.win ? BizApp::Green : BizApp::Red, Align::MiddleCenter);
    words.Sub(WhatFollows(result), 12);
    auto curtain = words.Root->GetOrAdd<Group>();
    auto show = [=] {
        constexpr double fade = 0.25;
        const double since = Clock::Now() - opening->VerdictAt();
        // Before the verdict the negative time is clamped to 0 and the words stay invisible; 0.1
        // seconds after it the alpha is 0.4, and from 0.25 on it is 1.
        curtain->SetAlpha(static_cast<float>(std::clamp(since / fade, 0.0, 1.0)));
        // The order of the two tests matters: told is set only once the time has come. It lives in
        // the opening, so a rebuild does not play the sound twice.
        if (since < 0 || std::exchange(opening->told, true)) return;
        opening->result.win ? Sfx::Win() : Sfx::Error();
    };
    show();
    ui.Live(show, 0);
}

}  // namespace

void TenderUi::Open(int32_t region) {
    Phone::I->Sheet(
        "Торги · " + Game::RegionOf(region).city, [region](Ui& ui) { BidSheet(ui, region); }, &BizApp::th);
}

// Until the last envelope is open, neither a banner nor the page below tells who has won.
void TenderUi::Reveal(const TenderResult& result) {
    auto opening = std::make_shared<Opening>(Opening{result});
    // Set before the sheet is shown, so nothing slips out first. Sorting afterwards does no harm,
    // for the moment depends only on how many bids there are.
    PhoneHooks::QuietUntil = Phone::HoldUntil = opening->VerdictAt();
    std::ranges::stable_sort(opening->result.bids, {},  // the winner's is opened last
                             [](auto& bid) { return std::pair(bid.score, bid.win); });
    Phone::I->Sheet(
        "Вскрытие конвертов · " + Game::RegionOf(result.region).city,
        [opening](Ui& ui) {
            ui.Sub("Комиссия вскрывает конверты по очереди. Баллы — снижение цены и вес компании в городе.",
                   12);
            for (size_t i = 0; i < opening->result.bids.size(); i++) Envelope(ui, opening, i);
            Verdict(ui, opening);
            ui.Button("Понятно",
                      [close = ui.Close] {
                          // Leaving early by this button drops both holds at once; otherwise they
                          // lapse by themselves at the verdict.
                          PhoneHooks::QuietUntil = Phone::HoldUntil = 0;
                          close();
                      },
                      Btn::Glass, {.h = 44});
        },
        &BizApp::th);
}
