/*
 * Checks the car auction from the making of lots to their delivery. Generated lots are drawn by
 * the thousand and held to price bands, year limits and expected frequencies. The bidding tests
 * use lots with fixed prices and compare the exact refusals, where an empty string means success.
 * A leading bid takes up a garage place but no money; payment comes with WinLot, which either
 * delivers a car or loses the lot. The calls that would go to a server are replaced by hooks.
 */
#include "Game/Trade/Auction.h"

#include "Core/Art.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Trade/Lots.h"
#include "world.h"

using namespace Game;

namespace {

class AuctionTest : public World {
  protected:
    AuctionTest() { S->account = 10'000'000; }
    // The hooks outlive a single test, so harmless ones are put back: always online, and bids that
    // go nowhere.
    ~AuctionTest() override {
        Hooks::NeedOnline = [] { return ""; };
        Hooks::Bid = [](auto, auto, auto) {};
    }
    // The lot is random except for its prices. With the usual start of 50'000 the buy-now price is
    // 500'000, far enough away not to disturb ordinary bids.
    std::shared_ptr<Lot> AddLot(int64_t start = 50'000) {
        auto lot = GenLot(now, 300, true, false);
        lot->startPrice = lot->current = start;
        lot->buyNow = 10 * start;
        lot->step = 1000;
        S->lots.push_back(lot);
        return lot;
    }
};

TEST_F(AuctionTest, LotsAreWhatTheyPromise) {
    int titles[4] = {};
    for (int i = 0; i < 3000; i++) {
        // Every third lot is an ordinary one, the next is cheap, and the one after that is cheap
        // and for the lesson: 1000 of each.
        const bool cheap = i % 3 > 0, tutor = i % 3 == 2;
        const auto lot = GenLot(now, 300, cheap, tutor);
        const auto& model = Data::Cars()[lot->model];
        const auto share = [&](int64_t amount) { return double(amount) / double(lot->good); };
        // Prices are multiples of the step, so a share may be off by as much as one step; the
        // bands below are widened by that.
        const double rounding = double(lot->step) / double(lot->good);

        EXPECT_LE(model.p0, tutor ? 130'000 : cheap ? 200'000 : INT64_MAX);
        EXPECT_GE(lot->year, model.y0);
        EXPECT_LE(lot->year, cheap ? std::min(model.y1, model.y0 + 8) : model.y1);
        EXPECT_LT(lot->color, int(Art::CarColorName.size()));
        EXPECT_GE(lot->mileage, 1200);
        EXPECT_EQ(lot->current, lot->startPrice);
        EXPECT_EQ(lot->startPrice % lot->step, 0);
        // Apart from rounding, a lesson lot starts at 13.4 to 24.6 percent of the good price and
        // the others at 21.9 to 33.1 percent.
        EXPECT_NEAR(share(lot->startPrice), tutor ? 0.19 : 0.275, 0.056 + rounding);
        EXPECT_NEAR(share(lot->buyNow), 1.035, 0.066 + rounding);
        EXPECT_EQ(lot->tutor, tutor);
        const auto fair = double(GoodPrice(lot->model, lot->year, lot->region));
        EXPECT_EQ(lot->good, int64_t(fair * PtsK(lot->pts)));
        if (tutor) {
            EXPECT_EQ(lot->pts, Car::Genuine);
            EXPECT_EQ(lot->note, "Лот для вашего обучения — его видите только вы");
        } else {
            titles[lot->pts]++;
            EXPECT_EQ(lot->note.ends_with(" · ПТС дубликат"), lot->pts == Car::Duplicate);
        }
    }
    // Only the 2000 lots outside the lesson are counted, so about 9 percent lack a title and
    // nearly 12 percent have a duplicate.
    EXPECT_NEAR(titles[Car::NoTitle], 180, 60);
    EXPECT_NEAR(titles[Car::Duplicate], 237, 70);
}

TEST_F(AuctionTest, RegionsHaveTheirTaste) {
    int japanese[2] = {};
    for (int i = 0; i < 4000; i++)
        for (int fond : {0, 1})  // Moscow has no taste, Vladivostok likes Japanese cars
            japanese[fond] += Data::Cars()[PickModel(false, fond ? 9 : 0, 0)].origin == CarModel::Japan;
    EXPECT_GT(japanese[1], japanese[0] * 1.3);
}

TEST_F(AuctionTest, TheWorseTheCarTheMoreIsWrongWithIt) {
    struct {
        float cond;
        int serious, minor;
    } const cases[] = {{3, 3, 2}, {20, 2, 2}, {40, 1, 2}, {50, 1, 1}, {60, 0, 1}};
    for (auto& c : cases) {
        SCOPED_TRACE(c.cond);
        int serious = 0, minor = 0;
        // The added line break ends the last defect too; without it the loop would stop before
        // counting that one.
        auto text = GenDefects(c.cond) + "\n";
        for (size_t end; (end = text.find('\n')) != text.npos; text.erase(0, end + 1)) {
            serious += int(std::ranges::count(Data::DefectsBad(), text.substr(0, end)));
            minor += int(std::ranges::count(Data::DefectsMid(), text.substr(0, end)));
        }
        EXPECT_EQ(serious, c.serious);
        EXPECT_EQ(minor, c.minor);
    }
    EXPECT_EQ(GenDefects(80), "Без существенных замечаний");
    EXPECT_EQ(GenDefects(95), "Идеал, муха не сидела");
}

TEST_F(AuctionTest, ABidIsShownAtOnceAndSent) {
    auto lot = AddLot();
    int64_t sent = 0;
    Hooks::Bid = [&](int32_t id, int32_t kind, int64_t amount) {
        EXPECT_EQ(id, lot->id);
        EXPECT_EQ(kind, 0);
        sent = amount;
    };
    // The current price is raised on purpose, to show that it doesn't matter as long as there are
    // no bids.
    lot->current = 60'000;
    EXPECT_EQ(MinBid(*lot), 50'000);  // nobody has bid: the start price
    EXPECT_EQ(Bid(*lot, 49'999), "Ставка должна быть не меньше " + Fmt::Rub(50'000));
    Hooks::NeedOnline = [] { return "Нет связи с сервером"; };
    EXPECT_EQ(Bid(*lot, 50'000), "Нет связи с сервером");
    EXPECT_EQ(lot->bids, 0);
    Hooks::NeedOnline = [] { return ""; };
    // A bid as high as the buy-now price is refused with a hint to buy at once, and the lot stays
    // without a leader.
    EXPECT_TRUE(Bid(*lot, lot->buyNow).ends_with("можно забрать сразу за " + Fmt::Rub(500'000)));
    EXPECT_EQ(Bid(*lot, 50'000), "");
    EXPECT_EQ(sent, 50'000);
    EXPECT_EQ(lot->leader, "Вы");
    EXPECT_EQ(lot->history.front()->who, "Пётр Иванов");
    // Now that there is a bid, the least is the current price plus one step: 50'000 + 1000.
    EXPECT_EQ(MinBid(*lot), 51'000);
    EXPECT_EQ(Bid(*lot, 51'000), "Ваша ставка уже лидирует");
    // Leading costs nothing yet; the money goes when the lot is won.
    EXPECT_EQ(S->account, 10'000'000);

    auto second = AddLot();  // the only place waits for the first one
    EXPECT_EQ(Bid(*second, 50'000), "Нет свободного места в гараже");
    EXPECT_EQ(BuyNow(*second), "Нет свободного места в гараже");
    // A finished lot no longer holds the garage place, so the second one can be bid on.
    lot->finished = true;
    EXPECT_EQ(Bid(*lot, 60'000), "Торги завершены");
    EXPECT_EQ(CanBid(*second, 50'000), "");
    S->account = 0;
    EXPECT_EQ(CanBid(*second, 50'000), "Недостаточно средств: доступно " + Fmt::Rub(15'000));
}

TEST_F(AuctionTest, TheLessonsFirstCarFindsAPlaceBesideAGift) {
    AddCar();  // in the only place
    auto usual = AddLot(), first = AddLot(), second = AddLot();
    first->tutor = second->tutor = true;
    EXPECT_EQ(Bid(*usual, 50'000), "Нет свободного места в гараже");
    // A lesson lot may go beyond the full garage, but only one: while the first is led, and also
    // once it is won, the second is refused.
    EXPECT_EQ(Bid(*first, 50'000), "");
    EXPECT_EQ(Bid(*second, 50'000), "Нет свободного места в гараже");
    WinLot(*first, true);
    EXPECT_EQ(S->cars.size(), 2u);
    EXPECT_EQ(Bid(*second, 50'000), "Нет свободного места в гараже") << "one lesson, one car";
}

TEST_F(AuctionTest, BuyNowEndsWithThreeQuartersOfItsPrice) {
    auto lot = AddLot();
    lot->buyNow = 100'000;
    // Three quarters of 100'000 is 75'000: one rouble less still allows buying, the exact sum no
    // longer does.
    for (auto [current, available] : {std::pair(74'999, true), {75'000, false}}) {
        lot->current = current;
        EXPECT_EQ(BuyNowAvailable(*lot), available);
        EXPECT_EQ(BuyNow(*lot), available ? "" : "Выкуп уже недоступен");
    }
}

TEST_F(AuctionTest, AWonLotIsPaidAndDeliveredOrLost) {
    auto lot = AddLot();
    // Without a region of its own, the lot hands over its car in the player's region, here 3.
    lot->region = -1;
    lot->cond = 62.5f;
    lot->pts = Car::Duplicate;
    S->region = 3;
    const int64_t before = Money();
    WinLot(*lot, true);
    ASSERT_EQ(S->cars.size(), 1u);
    const auto& car = *S->cars[0];
    // The cashback of 500 is one percent of the 50'000 paid.
    EXPECT_EQ(Money(), before - 50'000 + 500);  // cashback
    EXPECT_EQ(car.region, 3);
    EXPECT_EQ(car.paid, 50'000);
    EXPECT_EQ(car.pts, Car::Duplicate);
    EXPECT_EQ(lot->result, "Вы выиграли! Реальное состояние: Хорошее (62%)");
    EXPECT_EQ(LastNote(),
              "Победа на аукционе!: " + CarName(car) + " за " + Fmt::Rub(50'000) + ". Состояние: Хорошее");

    // Twice what the account held at the start. The car isn't delivered, the lot no longer counts
    // as won, and the credit rating drops.
    auto dear = AddLot(20'000'000);
    S->score = 5;
    WinLot(*dear, true);
    EXPECT_EQ(S->cars.size(), 1u);
    EXPECT_FALSE(dear->playerWon);
    EXPECT_EQ(S->score, 1);
    EXPECT_TRUE(LastNote().starts_with("Лот потерян: "));
}

}  // namespace
