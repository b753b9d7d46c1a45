// The card in which the player bids.
#include "Apps/Auction/LotPage.h"
#include "Apps/Auction/LotParts.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Auction.h"
#include "Net/Trade/NetTrade.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Format;

namespace {

constexpr double BarSeconds = 420;  // the bar fills over the last seven minutes

// Both the quick bids and the player's own amount end here. Game::Bid answers with an empty string
// when it accepts, else with the reason, which is shown as an error without the sound or the
// confirmation.
void Bid(const AuctionApp::LotPtr& lot, int64_t amount) {
    if (auto why = Game::Bid(*lot, amount); !why.empty()) return Phone::I->Toast(why, true);
    Sfx::Cash();
    Phone::I->Toast("Ставка " + Fmt::Rub(amount));
}

// The price and the clock

struct Board {
    // Both are Ref<Text>, so swapping them in the braces of AddBoard would still compile and put
    // each text in the other's place.
    Ref<Text> timer, lead;
    LotParts::Price price;
    ObjectRef bar;
    // What the texts return to when they are neither red nor green; kept here because ShowBoard
    // gets no theme.
    Color calm;
};

void ShowBoard(Board& board, const Lot& lot) {
    const double left = lot.endTime - Game::Now();
    // A finished lot has little or no time left as well, so without the first condition its
    // closing text would stay red.
    const bool hurry = !lot.finished && left < LotParts::HurryUp;
    board.timer->SetText(lot.finished ? "Торги завершены" : "До конца торгов " + Fmt::Timer(left));
    board.timer->SetColor(hurry ? Signal::Red : board.calm);
    board.price.Show(lot);
    const bool mine = lot.bids > 0 && lot.playerLeads;
    auto others = "Лидер: " + LotParts::SpacedNick(lot.leader) + " · ставок " + std::to_string(lot.bids);
    board.lead->SetText(lot.bids == 0 ? "Ставок ещё нет — начните со стартовой цены"
                        : mine        ? "Вы лидируете"
                                      : others);
    board.lead->SetColor(mine ? Signal::Green : board.calm);
    // With 210 seconds left this is 1 - 210 / 420 = 0.5. Before the last seven minutes the value
    // is below 0, and once the end has passed it is above 1.
    Ui::SetBar(board.bar, static_cast<float>(1 - left / BarSeconds));
}

// The lines are made empty, in the order in which they stand on the card; ShowBoard fills them.
// The Board is shared with the callback because it must outlive this call, and so that the same
// Price is used at each tick.
void AddBoard(Ui& card, const AuctionApp::LotPtr& lot) {
    auto line = [&](int size, U::Wt weight, Color color) {
        return card.W("", size, weight, color, Align::MiddleCenter);
    };
    auto timer = line(14, U::Wt::Medium, card.T.sub);
    auto price = line(40, U::Wt::Bold, card.T.text);
    auto lead = line(14, U::Wt::Medium, card.T.sub);
    auto bar = card.Bar(0, card.T.accent, 4);
    auto board = std::make_shared<Board>(Board{timer, lead, {price, *lot}, bar, card.T.sub});
    LotParts::Live(card, 0.1f, [board, lot] { ShowBoard(*board, *lot); });
}

// Quick bids: one, two or five steps more; the first bid of all is the starting price.

int64_t QuickAmount(const Lot& lot, int64_t steps) {
    // With a starting price of 100,000 and a step of 5,000, the buttons for 1, 2 and 5 steps offer
    // 100,000, 105,000 and 120,000 while there are no bids. Once the price stands at 120,000 they
    // offer 125,000, 130,000 and 145,000.
    return lot.bids == 0 ? lot.startPrice + lot.step * (steps - 1) : lot.current + lot.step * steps;
}

void QuickBids(Ui& card, const AuctionApp::LotPtr& lot) {
    Ui grid = card.In(card.Grid(3, 56, 8));
    for (int64_t steps : {1, 2, 5}) {
        // The amount is worked out at the tap, not when the button is made, so it follows bids
        // that have come in since. The label below uses the same function, but may lag behind by
        // one tick.
        auto bid = [lot, steps] { Bid(lot, QuickAmount(*lot, steps)); };
        auto button = grid.Button("", bid, Btn::Secondary, {.h = 56, .textSize = 16});
        if (lot->tutor && steps == 1) button->object().SetName("TutorBid");
        auto label = button->object().GetInside<Text>().front();
        LotParts::Live(grid, 0.25f, [label, lot, steps] {
            label->SetText(Format("+{0}\n<size=11>{1}</size>",
                                  {Fmt::Short(steps * lot->step), Fmt::Short(QuickAmount(*lot, steps))}));
        });
    }
}

// Any amount, or the whole price at once

void AskAmount(const AuctionApp::LotPtr& lot) {
    // If even the least bid is refused, the reason is shown and no sheet opens. The limits are
    // those of this moment; the price may rise while the player types, and then Game::Bid decides
    // on the amount.
    const int64_t least = Game::MinBid(*lot);
    if (auto why = Game::CanBid(*lot, least); !why.empty()) return Phone::I->Toast(why, true);
    auto hint = "Минимум " + Fmt::Rub(least) + ", шаг " + Fmt::Rub(lot->step);
    if (Game::BuyNowAvailable(*lot)) hint += ". Ставка — меньше выкупа: он стоит " + Fmt::Rub(lot->buyNow);
    Widgets::AmountSheet(
        "Ваша ставка", hint, Game::MaxBid(*lot), least, [lot](int64_t amount) { Bid(lot, amount); },
        &AuctionApp::th, "", [id = lot->id](int64_t amount) { return Game::WinTakes(id, amount); });
}

// The price in the question is fixed when it opens, while the purchase itself reads the lot only
// after he agrees. Res gets the answer in either case, the winning sound needs an empty one.
void AskToBuy(const AuctionApp::LotPtr& lot) {
    auto buy = [lot] {
        auto why = Game::BuyNow(*lot);
        if (why.empty()) Sfx::Win();
        Phone::I->Res(why);
    };
    auto text =
        Format("{0}, {1} за {2}. Состояние узнаете только после покупки.",
               {Data::At(Data::Cars(), lot->model).name, std::to_string(lot->year), Fmt::Rub(lot->buyNow)}) +
        Game::BesidesAccount(lot->buyNow);
    Phone::I->Alert("Выкупить без торгов?", text,
                    {{"Отмена", {}, Btn::Secondary}, {"Выкупить", buy, Btn::Primary}});
}

// A win is paid by itself, and nobody asks then.
void Terms(Ui& card, const AuctionApp::LotPtr& lot) {
    // This part is put together once and keeps its sums until the card is built again; only the
    // sentence from WinTakes is renewed.
    const auto terms = Format("Доступно {0} · свободных мест {1}. ",
                              {Fmt::Rub(Game::Spendable()), std::to_string(std::max(0, Game::FreeSlots()))}) +
                       (lot->tutor ? "Лот обучения: торги закроются через 10 секунд после вашей ставки."
                                   : "Ставка в последние 20 секунд продлевает торги.");
    auto text = card.Sub("", 12);
    LotParts::Live(card, 0.25f, [=] {
        // A leader would pay the price as it stands, anyone else at least the next bid, so the sum
        // changes when the lead does.
        text->SetText(terms + Game::WinTakes(lot->id, lot->playerLeads ? lot->current : Game::MinBid(*lot)));
    });
}

}  // namespace

// The order of the calls is the order of the parts on the card, from the board down to the terms.
void LotPage::Bidding(Ui& ui, const LotPtr& lot) {
    Ui card = ui.In(ui.Card(16, 8));
    AddBoard(card, lot);
    QuickBids(card, lot);
    Ui row = card.In(card.Row(44, 8));
    row.FlexButton("Своя ставка", [lot] { AskAmount(lot); }, Btn::Glass,
                   {.icon = Ic::Text, .h = 44, .textSize = 15});
    // Read once, at building: the button appears, vanishes or changes its label only when the page
    // is built again. While a purchase is under way it is disabled, so that a second one cannot be
    // started from it.
    if (const bool buying = NetTrade::Buying(lot->id); Game::BuyNowAvailable(*lot))
        row.FlexButton(buying ? "Выкупаем…" : "Выкуп " + Fmt::Short(lot->buyNow), [lot] { AskToBuy(lot); },
                       Btn::Outline, {.icon = Ic::Bolt, .enabled = !buying, .h = 44, .textSize = 15});
    Terms(card, lot);
}
