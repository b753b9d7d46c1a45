// Matches and bets: fair odds, honest results, and no way to know them beforehand.
#include "Game/Chance/Matches.h"

#include <set>

#include "Game/Chance/Sports.h"
#include "Game/Time/Tick.h"
#include "world.h"

using namespace Game;

namespace {

class MatchesTest : public World {
  protected:
    MatchesTest() { S->matchesNext = 1e18; }  // none but the test's own

    std::shared_ptr<Match> Add(int32_t sport, double startsIn = 60) {
        auto match = std::make_shared<Match>();
        match->id = NextId();
        match->sport = sport;
        match->away = 1;
        match->starts = now + startsIn;
        match->line = SportOf(sport).line;
        S->matches.push_back(match);
        return match;
    }
    void Pass(double seconds) {
        now += seconds;
        Tick();
    }
};

TEST_F(MatchesTest, OddsFollowScoreAndTime) {
    struct Case {
        int32_t sport;
        int32_t scored;
        double left;  // seconds; 0 = the whole match
        Chances expected;
    };
    const Case cases[] = {
        {Football, 0, 0, {0.371f, 0.258f, 0.371f, 0.506f, 0.549f}},
        {Hockey, 0, 0, {0.412f, 0.176f, 0.412f, 0.454f, -1}},
        {Basketball, 0, 0, {0.5f, 0, 0.5f, 0.487f, 1}},
        {Football, 1, 90, {0.696f, 0.218f, 0.086f, 0.391f, -1}},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.sport);
        const auto match = Add(c.sport, c.left > 0 ? c.left - MatchLength(c.sport) : 60);
        match->sh = c.scored;
        const auto p = Probs(*match);
        EXPECT_NEAR(p.home, c.expected.home, 0.001);
        EXPECT_NEAR(p.draw, c.expected.draw, 0.001);
        EXPECT_NEAR(p.away, c.expected.away, 0.001);
        EXPECT_NEAR(p.over, c.expected.over, 0.001);
        if (c.expected.both >= 0) {
            EXPECT_NEAR(p.both, c.expected.both, 0.001);
        }
    }
    EXPECT_FLOAT_EQ(Odds(0.5f), 1.87f);
    EXPECT_FLOAT_EQ(Odds(0.03f), 31.15f);
    EXPECT_FLOAT_EQ(Odds(0.95f), 1.02f);
    for (const float closed : {0.029f, 0.97f}) EXPECT_EQ(Odds(closed), 0);
    EXPECT_EQ(OddsFor(*Add(Basketball), Outcome, 1), 0) << "basketball has no draw";
}

TEST_F(MatchesTest, ABetIsCheckedAndPaidOnce) {
    S->account = 1'000'000;
    S->level = 1;
    const auto match = Add(Football);
    EXPECT_EQ(PlaceBet(*match, Outcome, 0, 99), "Минимальная ставка 100 ₽");
    EXPECT_NE(PlaceBet(*match, Outcome, 0, 50'001), "");
    for (int i = 0; i < 3; i++) EXPECT_EQ(PlaceBet(*match, Outcome, i, 50'000), "");
    EXPECT_NE(PlaceBet(*match, Outcome, 0, 100), "") << "three times the most on one match";
    EXPECT_EQ(S->account, 850'000);

    int64_t best = 0;
    for (auto& bet : S->bets) best = std::max(best, Payout(*bet));
    Pass(60 + MatchLength(Football));
    EXPECT_TRUE(match->done);
    EXPECT_EQ(std::ranges::count(S->bets, true, [](auto& bet) { return bet->won; }), 1);
    const int64_t after = S->account;
    EXPECT_GT(after, 850'000);
    EXPECT_LE(after, 850'000 + best);
    EXPECT_EQ(S->betWon - S->betLost, after - 1'000'000);
    Pass(1);
    EXPECT_EQ(S->account, after);
    EXPECT_EQ(PlaceBet(*match, Outcome, 0, 100), "Приём ставок закрыт");
    Pass(1000);
    EXPECT_TRUE(S->matches.empty());
}

// Whoever closes the game before the start must not know the score.
TEST_F(MatchesTest, AMatchGoesOnWhileThePhoneIsOff) {
    std::set<std::string> scores;
    int32_t goals = 0;
    constexpr int32_t Played = 200;
    for (int32_t i = 0; i < Played; i++) {
        const auto match = Add(Football);
        Pass(100'000);
        EXPECT_TRUE(match->done);
        EXPECT_EQ(Events(*match).size(), static_cast<size_t>(match->sh + match->sa));
        for (auto& goal : Events(*match)) EXPECT_TRUE(goal.minute >= 1 && goal.minute <= 90);
        goals += match->sh + match->sa;
        scores.insert(std::to_string(match->sh) + ":" + std::to_string(match->sa));
    }
    EXPECT_GT(scores.size(), 5u);
    EXPECT_NEAR(goals / double(Played), 2.7, 0.6);
    const auto basketball = Add(Basketball);
    Pass(100'000);
    EXPECT_NE(basketball->sh, basketball->sa);
    Pass(600);
    EXPECT_TRUE(Has(S->matches, *basketball)) << "who comes back finds the score";
}

}  // namespace
