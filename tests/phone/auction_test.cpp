// The state's auction as the player sees it. Bids go to a server that only listens.
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Lots.h"
#include "phone_in_hand.h"

// Bids and buyouts end in two lists instead of going to a server. The phone still moves the lot
// forward by itself after a bid, so a test that needs a rival changes the lot by hand.
class AuctionHall : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Game::S->account = 1'000'000;
        Hooks::NeedOnline = [] { return ""; };
        Hooks::Bid = [this](int32_t, int32_t, int64_t amount) { sent.push_back(amount); };
        Hooks::BuyNow = [this](int32_t lot, int32_t) { bought.push_back(lot); };
        Unlock();
    }
    void TearDown() override {
        // The hooks outlive the fixture and their lambdas hold `this`, so they are replaced before
        // it is gone.
        Hooks::Bid = [](auto, auto, auto) {};
        Hooks::BuyNow = [](auto, auto) {};
        PhoneInHand::TearDown();
    }
    std::shared_ptr<Lot> AddLot(double seconds = 300) {
        auto lot = std::make_shared<Lot>();
        lot->id = Game::NextId();
        // The model follows from the number of lots already there, so lots of one test differ: the
        // first gets 3, the second 4.
        lot->model = 3 + static_cast<int32_t>(Game::S->lots.size());
        lot->year = 2010;
        lot->startPrice = lot->current = 100'000;
        lot->step = 2'000;
        lot->buyNow = 300'000;
        lot->good = 290'000;
        lot->endTime = Game::Now() + seconds;
        // The unclosed tag is there to show whether the words of people are taken for markup.
        lot->note = "Пишу <b>жирно";
        Game::S->lots.push_back(lot);
        return lot;
    }
    void Open() {
        Phone::I->OpenApp(AppId::Auction);
        driver.Wait(0.6);
    }
    void Refresh() {
        Phone::I->RefreshNow();
        driver.Wait(0.7);
    }
    std::vector<int64_t> sent;
    std::vector<int32_t> bought;
};

// The list may change above the place where the player reads, and the card before his eyes must
// stay where it is. The fourth card is measured on the screen and not within the list, so the
// scrolling counts.
TEST_F(AuctionHall, StaysWhereThePlayerReads) {
    List<Lot> lots;
    for (int i = 0; i < 6; ++i) lots.push_back(AddLot(100 + 10 * i));
    Open();
    driver.Swipe({200, 800}, {200, 200}, 0.3);
    driver.Swipe({200, 800}, {200, 400}, 0.3);
    // The list must have come to rest, or its own motion would be taken for a shift.
    driver.Wait(2);
    auto place = [&] {
        auto card = Named("Lot" + std::to_string(lots[3]->id));
        return card->rect.PointIn(*Phone::I->screen, {0, 0}).y;
    };
    const float before = place();
    lots[0]->finished = true;  // and leaves the list
    Refresh();
    EXPECT_NEAR(place(), before, 1);
}

TEST_F(AuctionHall, TellsWhatIsOn) {
    Open();
    EXPECT_TRUE(driver.Sees("Лотов пока нет"));
    EXPECT_TRUE(driver.Sees("Игроков в сети: 1"));
    EXPECT_TRUE(driver.Sees("Свободно мест: 1 из 1"));  // the garage counts those that are taken
    AddLot(100);
    auto reserved = AddLot(300);
    reserved->tutor = true;
    auto lost = AddLot(), won = AddLot();
    // Both lots are finished, but only one of them is won.
    lost->finished = won->finished = won->playerWon = true;
    lost->result = "Лот ушёл";
    won->result = "Вы выиграли!";
    Refresh();
    EXPECT_TRUE(driver.Sees("«Пишу <b>жирно»"));  // what people wrote, as they wrote it
    EXPECT_TRUE(driver.Sees("Только для вас"));
    EXPECT_TRUE(Named("TutorJoin"));
    // The two finished lots are behind a tab of their own, which carries their number.
    driver.Tap("Завершённые · 2");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Лот ушёл"));
    driver.Tap("Открыть гараж");
    driver.Wait(0.6);
    EXPECT_EQ(Phone::CurrentApp(), AppId::Garage);
}

// The lot starts in the player's own city, where no transport is named. Only another region adds
// the price of the way home.
TEST_F(AuctionHall, TellsWhereACarStandsAndWhatTheWayHomeCosts) {
    auto lot = AddLot();
    Open();
    driver.Tap("Участвовать в торгах");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Машина стоит в городе Москва."));
    EXPECT_FALSE(driver.Sees("Автовоз"));
    lot->region = 6;
    Refresh();
    EXPECT_TRUE(driver.Sees("Машина стоит в городе Казань. Автовоз домой — "));
}

// Whoever wins the car finds about this price in his garage. One like new is worth more.
TEST_F(AuctionHall, NamesThePriceOfAnExcellentCar) {
    const auto lot = AddLot();
    const auto price = Game::PerfectPrice(*lot);
    // The same car as he would have it in the garage after winning, so the advice of the auction
    // can be held against the garage's own valuation.
    Car car;
    car.model = lot->model;
    car.year = lot->year;
    car.cond = 88;
    // If the bounds of the conditions are ever moved, 88 may no longer be an excellent car, and
    // the comparison below would mean nothing.
    ASSERT_EQ(Data::CondState(car.cond), "Отличное");
    EXPECT_NEAR(static_cast<double>(Game::Value(car)), static_cast<double>(price),
                0.05 * static_cast<double>(price));
    Open();
    driver.Tap("Участвовать в торгах");
    driver.Wait(0.6);
    // Sums are written with non-breaking spaces, while the text from the screen is compared with
    // plain ones.
    const auto told = Engine::Strings::Replace(Fmt::Rub(price), Fmt::NB, " ");
    EXPECT_TRUE(driver.Sees("Рыночная цена в отличном состоянии ≈ " + told)) << told;
}

TEST_F(AuctionHall, TakesBidsByTheStep) {
    auto lot = AddLot();
    Open();
    driver.Tap("Участвовать в торгах");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Ставок ещё нет — начните со стартовой цены"));
    // Nobody has bid yet, so the first bid is the starting price itself, 100 000, whatever the
    // button adds.
    driver.Tap("+2 000 ₽");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Вы лидируете"));
    EXPECT_TRUE(driver.Sees("Ставка 100 000 ₽"));
    // He leads already, so this tap only brings a notice and sends nothing; the list at the end
    // has no bid for it.
    driver.Tap("+4 000 ₽");
    driver.Wait(0.2);
    EXPECT_TRUE(driver.Sees("Ваша ставка уже лидирует"));

    // The rival is written straight into the lot. His bid goes to the front of the history, where
    // the newest one belongs.
    lot->playerLeads = false;  // somebody was quicker
    lot->leader = "Гараж_54";
    lot->current = 110'000;
    lot->bids = 2;
    lot->history.insert(lot->history.begin(),
                        std::make_shared<BidRec>(BidRec{"Гараж_54", 110'000, 0, false}));
    driver.Wait(0.7);
    EXPECT_TRUE(driver.Sees("Лидер: Гараж 54 · ставок 2"));
    // 110 000 and the 10 000 of the button make 120 000, and that becomes the new price. The least
    // bid of his own is then one step more, 122 000.
    driver.Tap("+10 тыс ₽");
    driver.Tap("Своя ставка");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Минимум 122 000 ₽, шаг 2 000 ₽"));
    driver.Key(Engine::Key::Escape);
    driver.Wait(0.5);
    // 1 000 on the account and 16 000 available: the rest is money that he has outside it.
    Game::S->account = 1'000;  // nobody is asked for an amount that he does not have
    driver.Tap("Своя ставка");
    driver.Wait(0.5);
    EXPECT_FALSE(driver.Sees("Подтвердить"));
    EXPECT_TRUE(driver.Sees("Недостаточно средств: доступно 16 000 ₽"));
    EXPECT_EQ(sent, (std::vector<int64_t>{100'000, 120'000}));
}

TEST_F(AuctionHall, TellsWhatAWinTakesFromTheCreditCard) {
    auto lot = AddLot();
    Open();
    driver.Tap("Участвовать в торгах");
    driver.Wait(0.6);
    EXPECT_FALSE(driver.Sees("с кредитной карты"));
    // The first bid would be 100 000 and the account holds 90 000, so the card gives 10 000.
    Game::S->account = 90'000;
    Game::S->cards.push_back(
        std::make_shared<BankCard>(BankCard{.type = BankCard::Credit, .limit = 500'000}));
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("уйдут 10 000 ₽ с кредитной карты"));
    // With a bid already made the next must be a step higher, 102 000, and the card gives 12 000.
    lot->bids = 1;  // somebody's
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("уйдут 12 000 ₽ с кредитной карты"));
}

TEST_F(AuctionHall, WhoLeadsElsewhereTooReadsWhatAllWinsTogetherTake) {
    // There must be room for more than one car, as this is about winning several lots at once.
    Game::S->garage = 3;
    Game::S->account = 150'000;
    const auto led = AddLot();
    AddLot();
    led->playerLeads = true;
    led->bids = 1;
    Open();
    driver.TapName("Lot" + std::to_string(Game::S->lots[1]->id));
    driver.Wait(0.6);
    // Each lot costs 100 000 and he could pay for either alone, but not for both with 150 000.
    EXPECT_TRUE(driver.Sees("Вместе с другими вашими ставками — 200 000 ₽: столько у вас нет"));
    Game::S->cards.push_back(
        std::make_shared<BankCard>(BankCard{.type = BankCard::Credit, .limit = 500'000}));
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("200 000 ₽. На счёте не хватит — уйдут 50 000 ₽ с кредитной карты"));
    led->playerLeads = false;  // somebody has outbid him
    // A container where he leads counts as well. With the first lot lost it makes 100 000 + 60 000
    // against 150 000, so 10 000 come from the card.
    const CargoBox box{.id = 99, .current = 60'000, .leader = "Вы", .ends = Game::Now() + 300};
    Game::S->boxes.push_back(std::make_shared<CargoBox>(box));
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("уйдут 10 000 ₽ с кредитной карты"));
    // Now the account covers both to the last rouble, and the warning goes.
    Game::S->account = 160'000;
    driver.Wait(0.6);
    EXPECT_FALSE(driver.Sees("Вместе с другими"));
}

TEST_F(AuctionHall, SellsAtOnceWhileTheBidsAreLow) {
    auto lot = AddLot();
    Open();
    driver.Tap("Участвовать в торгах");
    driver.Wait(0.6);
    driver.Tap("Выкуп 300 тыс ₽");
    driver.Wait(0.5);
    driver.Tap("Выкупить");
    driver.Wait(0.5);
    EXPECT_EQ(bought, std::vector{lot->id});
    // The buyout of 300 000 is withdrawn as soon as the price reaches three quarters of it, so it
    // is gone at exactly 225 000.
    lot->current = 225'000;  // three quarters
    Refresh();
    EXPECT_FALSE(driver.Sees("Выкуп 300 тыс ₽"));
    lot->finished = true;
    lot->result = "Торги окончены";
    Refresh();
    EXPECT_FALSE(driver.Sees("Своя ставка"));
    // The lot vanishes while its page is open. The page must say so and not reach for a lot that
    // is no longer in the list.
    Game::S->lots.clear();
    Refresh();
    EXPECT_TRUE(driver.Sees("Лот закрыт"));
}

TEST_F(AuctionHall, ProposesNoMoreThanMayBeBid) {
    auto lot = AddLot();
    Open();
    driver.Tap("Участвовать в торгах");
    driver.Wait(0.6);
    auto bidMost = [&] {
        driver.Tap("Своя ставка");
        driver.Wait(0.6);
        driver.Tap("Макс");
        driver.Tap("Подтвердить");
        driver.Wait(0.6);
    };
    // While the buyout is on offer a bid must stay below it, so the most is 299 999.
    bidMost();
    // A leader's bid would not be sent, so he has to be outbid first.
    lot->playerLeads = false;
    bidMost();  // the buyout is on offer no more
    // At 299 999 the price is far above three quarters of the buyout, so only his own money limits
    // the second bid. Bidding takes nothing from him yet, and Spendable can be read afterwards.
    EXPECT_EQ(sent, (std::vector<int64_t>{299'999, Game::Spendable()}));
}

TEST_F(AuctionHall, ShowsTheNewestBidsAndWords) {
    auto lot = AddLot();
    lot->bids = 9;
    // Bids are kept with the newest first and comments with the newest last. Six bids are shown, 0
    // to 5, and eight comments, 1 to 8, so the tenth comment pushes out number 1.
    for (int i = 0; i < 9; ++i) {
        lot->history.push_back(std::make_shared<BidRec>(BidRec{"Ставка_" + std::to_string(i), 1, 0, false}));
        lot->comments.push_back(
            std::make_shared<LotComment>(LotComment{"Автор", "Слово " + std::to_string(i), 100, 0}));
    }
    Open();
    driver.Tap("Участвовать в торгах");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Ставка 5"));
    EXPECT_FALSE(driver.Sees("Ставка 6"));
    EXPECT_FALSE(driver.Sees("Слово 0"));
    EXPECT_TRUE(driver.Sees("Слово 1"));
    lot->comments.push_back(std::make_shared<LotComment>(LotComment{"Автор", "Слово 9", 100, 0}));
    // Nobody refreshes by hand here: the open page must notice the new comment by itself.
    driver.Wait(0.7);
    EXPECT_FALSE(driver.Sees("Слово 1"));
    EXPECT_TRUE(driver.Sees("Слово 9"));

    driver.Tap("Написать комментарий…");
    driver.Type("беру");
    driver.Key(Engine::Key::Escape);
    // What he has typed must outlast a refresh and a send that reaches nobody, so that he need not
    // write it again.
    Refresh();
    driver.TapName("Send");  // without a server
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("беру"));
}
