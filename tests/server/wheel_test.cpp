// The wheel of chance: it spins with the chance that the player saw, once, and with his own cars only.
#include "Game/Chance/Wheel.h"

#include "Game/Tables/Data.h"
#include "Net/Wire/WireSupport.h"
#include "Net/Wire/WireWallet.h"
#include "Net/Wire/WireWheel.h"
#include "fake_phone.h"

namespace {

// Sends spins of the wheel to a running server and checks its answers. Each request carries the
// chance that the player saw, and the server spins only if that is the true one; otherwise it
// answers with a quote and takes nothing. Cars must first be reported by the phone of the player
// who stakes them. The helpers work out the honest chance with the game's own formulas, so a test
// spoils just the one value it is about. Results are forced through the wheel_luck table where a
// test depends on them.
struct WheelServer : testing::Test {
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"};

    // Sets how Anna's spins end, "win" or "lose", until it is called again: REPLACE overwrites her
    // earlier row.
    void Luck(const std::string& how) {
        server.Data().Run("INSERT OR REPLACE INTO wheel_luck VALUES(?, ?)", anna.id, how);
    }
    // A negative seen means the honest chance without an advert. Any other value is sent as it is,
    // to play a phone that shows a wrong one.
    NUpgRes Money(int64_t stake, float mult, const std::string& op = FakePhone::NewOp(), float seen = -1) {
        const NUpgReq request{
            .stake = stake, .mult = mult, .seen = seen < 0 ? Game::MoneyChance(mult, false) : seen};
        return anna.Pay<NUpgRes>("/api/upg/spin", request, stake, op);
    }
    // Anna's phone has told of a car of that id.
    static void Tell(FakePhone& who, int64_t car, int32_t model = 5) {
        NWalletReq report;
        report.cars.push_back({.id = car, .m = model, .y = 2020, .c = 100});
        EXPECT_TRUE(who.Post<NWalletRes>("/api/wallet/sync", report).ok);
    }
    // Finds the first model that can be won for such a stake. The loop has no upper end, so the
    // value must be one for which a target exists.
    static int32_t TargetFor(int64_t value) {
        for (int32_t model = 0;; model++)
            if (Game::CanBeWon(model) && Game::InReach(value, Game::TargetValue(model))) return model;
    }
    // The value assumes cars just as Tell reports them by default: model 5 of 2020 in full
    // condition. For another model the chance would be wrong and the server would only quote.
    NUpgRes Cars(std::vector<int64_t> cars, int32_t target, const std::string& op = FakePhone::NewOp()) {
        const int64_t value = Game::UpgMarket(5, 2020, 100, 0) * static_cast<int64_t>(cars.size());
        const NUpgReq request{.target = target,
                              .cars = cars,
                              .seen = Game::CarChance(value, 0, Game::TargetValue(target), false)};
        return anna.Pay<NUpgRes>("/api/upg/car", request, 0, op);
    }
};

TEST_F(WheelServer, OneAnswerForEachSpin) {
    const auto op = FakePhone::NewOp();
    Luck("win");
    const auto won = Money(100'000, 2, op);
    EXPECT_TRUE(won.ok && won.win) << won.error;
    EXPECT_EQ(won.prize, 200'000);
    // The luck is turned before the same op is sent again. That it still wins shows that the first
    // answer was kept, while a new op loses.
    Luck("lose");
    EXPECT_TRUE(Money(100'000, 2, op).win) << "the same spin, asked for again";
    EXPECT_FALSE(Money(100'000, 2).win);
}

TEST_F(WheelServer, AnotherChanceThanThePlayerSawSpinsNothing) {
    const auto op = FakePhone::NewOp();
    // 0.9 is not the chance of doubling a stake, so the answer holds the true chance and no
    // result.
    const auto quote = Money(100'000, 2, op, 0.9f);
    EXPECT_TRUE(!quote.ok && quote.changed);
    EXPECT_FLOAT_EQ(quote.chance, Game::MoneyChance(2, false));
    EXPECT_TRUE(anna.Post<NOpsRes>("/api/ops/check", NOpsReq{{op}}).applied.empty())
        << "the stake comes back";
}

TEST_F(WheelServer, AnAdvertRaisesTheChanceOnceInAWhile) {
    // The two flags are independent: whether the advert was watched, and whether the phone showed
    // the raised chance. A spin goes through only when what was shown fits what the server would
    // apply.
    auto spin = [&](bool ad, bool seenRaised) {
        const NUpgReq request{
            .stake = 100'000, .mult = 1.5f, .ad = ad, .seen = Game::MoneyChance(1.5f, seenRaised)};
        return anna.Pay<NUpgRes>("/api/upg/spin", request, 100'000);
    };
    const float plain = Game::MoneyChance(1.5f, false), raised = Game::MoneyChance(1.5f, true);
    const auto quote = spin(true, false);
    EXPECT_TRUE(!quote.ok && quote.changed);
    EXPECT_LE(quote.adAt, Engine::Clock::Utc()) << "the advert is still to be used";
    const auto first = spin(true, true);
    EXPECT_TRUE(first.ok) << first.error;
    EXPECT_FLOAT_EQ(first.chance, raised);
    const auto again = spin(true, true);
    EXPECT_TRUE(!again.ok && again.changed) << "he sees the true chance before he stakes";
    EXPECT_FLOAT_EQ(again.chance, plain);
    // The time of the advert has not moved, so a refused spin does not begin the pause anew.
    EXPECT_EQ(again.adAt, first.adAt);
    // During the pause the true chance is the plain one. A phone that shows it is let through even
    // with the advert flag set.
    EXPECT_TRUE(spin(true, false).ok) << "a spin as any other";
    EXPECT_TRUE(spin(false, false).ok);

    // Moves the last raised spin back by a whole pause instead of waiting for it to pass.
    server.Data().Run("UPDATE accounts SET boostedSpin = boostedSpin - ?", Game::AdPause);
    Tell(anna, 7);
    const int64_t value = Game::UpgMarket(5, 2020, 100, 0);
    const int32_t target = TargetFor(value * 2);
    const NUpgReq car{.ad = true,
                      .target = target,
                      .cars = {7},
                      .seen = Game::CarChance(value, 0, Game::TargetValue(target), true)};
    // This spin with a car uses up the advert, so the raised spin for money right after it is
    // refused.
    EXPECT_TRUE(anna.Pay<NUpgRes>("/api/upg/car", car, 0).ok);
    EXPECT_FALSE(spin(true, true).ok) << "money and cars share it";

    server.Data().Run("UPDATE accounts SET boostedSpin = boostedSpin - ?", Game::AdPause);
    Tell(anna, 8);
    const int64_t top = Game::MostSpin;  // with a car more than may be staked in money
    const int32_t dear = TargetFor(value + top);
    // The advert is asked for, but the chance shown is the plain one, and it is accepted. For a
    // stake this large the advert does not apply, so it is not spent either.
    const NUpgReq large{.ad = true,
                        .target = dear,
                        .top = top,
                        .cars = {8},
                        .seen = Game::CarChance(value, top, Game::TargetValue(dear), false)};
    const auto plainly = anna.Pay<NUpgRes>("/api/upg/car", large, top);
    EXPECT_TRUE(plainly.ok) << plainly.error;
    EXPECT_TRUE(spin(true, true).ok) << "the advert is still to be had";
}

TEST_F(WheelServer, RefusesWhatNoHonestPhoneAsks) {
    EXPECT_FALSE(Money(999, 2).ok);
    EXPECT_FALSE(Money(100'000'001, 2).ok);
    EXPECT_FALSE(Money(100'000, 1.01f).ok);
    // The stake in the request is 100,000 but only 1 was paid, so the two have to agree.
    EXPECT_FALSE(
        anna.Pay<NUpgRes>("/api/upg/spin", NUpgReq{.stake = 100'000, .mult = 2, .seen = 0.475f}, 1).ok);
    EXPECT_FALSE(anna.Pay<NUpgRes>("/api/upg/spin", NEmpty{}, 0).ok) << "of an id that was never sent";

    Tell(anna, 7);
    Tell(boris, 9);
    const int32_t target = TargetFor(Game::UpgMarket(5, 2020, 100, 0));
    EXPECT_EQ(Cars({9}, target).error, "Машина не найдена") << "another's";
    // One car named twice would count for double its value, so the whole stake is refused.
    EXPECT_EQ(Cars({7, 7}, target).error, "Неверная ставка");
    EXPECT_FALSE(Cars({7}, 5).ok) << "no dearer than the stake";
}

TEST_F(WheelServer, AStakedCarIsGone) {
    Tell(anna, 7);
    const int32_t target = TargetFor(Game::UpgMarket(5, 2020, 100, 0));
    Luck("win");
    const auto won = Cars({7}, target);
    EXPECT_TRUE(won.ok && won.win) << won.error;
    // The car is taken even though the spin was won. This is a new op, so the answer is not a kept
    // one.
    EXPECT_EQ(Cars({7}, target).error, "Машина не найдена");
}

}  // namespace
