// Matches and bets: fair odds, honest results, and no way to know them beforehand.
#include "Game/Chance/Matches.h"

#include <set>

#include "Engine/Json.h"
#include "Game/Chance/Sports.h"
#include "Game/Save/FeatureRecords.h"
#include "Game/Time/Tick.h"
#include "world.h"

using namespace Game;

namespace {

// Gives each test an empty list of matches and a clock it moves itself. The destructor restores
// the hooks for stored copies and the connection, which are global and would otherwise reach into
// later tests.
class MatchesTest : public World {
  protected:
    MatchesTest() { S->matchesNext = 1e18; }  // none but the test's own
    ~MatchesTest() override {
        Hooks::InCopy = [](auto) { return true; };
        Hooks::NeedOnline = [] { return ""; };
    }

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
    // However long the time, this is a single tick, so a long jump also tests catching up.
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
        // A negative start puts the kick-off into the past so that exactly c.left seconds remain.
        // No tick has run, so the score and the seconds played must be set by hand to agree with
        // it.
        const auto match = Add(c.sport, c.left > 0 ? c.left - MatchLength(c.sport) : 60);
        match->sh = c.scored;
        if (c.left > 0) match->played = static_cast<int32_t>(MatchLength(c.sport) - c.left);
        const auto p = Probs(*match);
        EXPECT_NEAR(p.home, c.expected.home, 0.001);
        EXPECT_NEAR(p.draw, c.expected.draw, 0.001);
        EXPECT_NEAR(p.away, c.expected.away, 0.001);
        EXPECT_NEAR(p.over, c.expected.over, 0.001);
        // -1 marks a chance that the case does not check.
        if (c.expected.both >= 0) {
            EXPECT_NEAR(p.both, c.expected.both, 0.001);
        }
    }
    // 1.87 for an even chance pays back 93.5 % on average. At 0.95 the same share would give only
    // 0.98, less than the stake, so 1.02 is the least that is paid. Chances of 0.029 and 0.97 get
    // odds of 0, which means no bet.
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
    // One bet on each outcome: home, draw and away. Exactly one must win, whatever the score, and
    // together they use up the 150 000 allowed on the match.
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
    // The totals count the stakes, too: a payout of 126 000 would leave 976 000 on the account and
    // a difference of -24 000.
    EXPECT_EQ(S->betWon - S->betLost, after - 1'000'000);
    // A second tick after the end must not pay the winner again.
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
        // The log must agree with the score, goal for goal, even though the whole match was played
        // in one step.
        EXPECT_EQ(Events(*match).size(), static_cast<size_t>(match->sh + match->sa));
        for (auto& goal : Events(*match)) EXPECT_TRUE(goal.minute >= 1 && goal.minute <= 90);
        goals += match->sh + match->sa;
        scores.insert(std::to_string(match->sh) + ":" + std::to_string(match->sa));
    }
    EXPECT_GT(scores.size(), 5u);
    // If goals scatter as in a Poisson distribution, the mean of 200 matches has an error of about
    // 0.12, so 0.6 leaves wide room for chance.
    EXPECT_NEAR(goals / double(Played), 2.7, 0.6);
    const auto basketball = Add(Basketball);
    Pass(100'000);
    EXPECT_NE(basketball->sh, basketball->sa);
    // By the clock the match ended long ago. Its time on the list runs from the tick that finished
    // it, not from its planned end.
    Pass(600);
    EXPECT_TRUE(Has(S->matches, *basketball)) << "who comes back finds the score";
}

// Whoever has lost a bet and signs in on another phone, which begins with an older copy, loses it again.
TEST_F(MatchesTest, EveryCopyPlaysAMatchAlike) {
    S->account = 1'000'000'000;
    for (const int32_t sport : {Football, Hockey, Basketball})
        for (int i = 0; i < 20; i++) {
            const auto match = Add(sport);
            // Five seconds into the match, so the bet is placed on a game already running.
            Pass(65);
            ASSERT_EQ(PlaceBet(*match, Total, 0, 50'000), "");
            const double then = now;
            // The copy is made after the bet, since placing one changes the seed.
            const auto copy = Engine::Json::Write(*S);
            // Reads everything through S->matches.back(): once S has been replaced by the copy,
            // the pointer from Add would still show the old match. Steps of 0.3 and of 1000
            // seconds must give the same score, log, shots and winnings.
            auto end = [&](double step) {
                while (!S->matches.back()->done) Pass(step);
                auto& m = *S->matches.back();
                return std::tuple(m.sh, m.sa, m.log, m.shotsH, S->bets.back()->won, S->betWon);
            };
            const auto watched = end(0.3);
            // The clock has to go back with the state, or the copy would have less time left to
            // play than the original.
            now = then;
            *S = std::move(*Engine::Json::Read<GameState>(copy));
            EXPECT_EQ(end(1000), watched);
            Pass(2000);
        }
}

// What could be seen of a bet before the server's copy has it could be undone.
TEST_F(MatchesTest, ABetStandsStillUntilTheServerHasIt) {
    S->account = 1'000'000;
    int32_t uploads = 0, stored = 0;
    Hooks::UploadSoon = [&] { uploads++; };
    // Ids below stored count as present on the server; at zero the server has nothing yet.
    Hooks::InCopy = [&](int32_t id) { return id < stored; };
    const auto match = Add(Basketball), other = Add(Basketball);
    Pass(100);
    ASSERT_EQ(match->played, 40);
    const int32_t seed = match->seed;
    Hooks::NeedOnline = [] { return "Нет связи с сервером"; };
    EXPECT_EQ(PlaceBet(*match, Total, 0, 1000), "Нет связи с сервером");
    Hooks::NeedOnline = [] { return ""; };
    EXPECT_EQ(PlaceBet(*match, Total, 0, 1000), "");
    EXPECT_EQ(uploads, 1);
    EXPECT_TRUE(saveSoon);
    EXPECT_NE(match->seed, seed) << "somebody may know what the old one brings";

    const float odds = OddsFor(*match, Total, 0);
    // Only the match with the bet stands still, at 40 seconds; the other runs on to 60. Its odds
    // must not move either, as they would betray what has happened since.
    Pass(20);
    EXPECT_EQ(match->played, 40);
    EXPECT_EQ(other->played, 60);
    EXPECT_EQ(OddsFor(*match, Total, 0), odds);
    const int64_t money = S->account;
    EXPECT_NE(PlaceBet(*match, Total, 1, 1000), "") << "it would play the last 20 seconds anew";
    EXPECT_EQ(S->account, money);
    Pass(1000);
    EXPECT_FALSE(match->done);
    // Now all ids given out so far are in the copy, and a single tick plays everything that was
    // held back and settles the bet.
    stored = S->nextId;
    Pass(1);
    EXPECT_TRUE(match->done);
    EXPECT_TRUE(S->bets[0]->settled);
    // The hook refers to a local counter and the fixture does not reset it, so it must be replaced
    // before the test returns.
    Hooks::UploadSoon = [] {};
}

// The seeds of a match follow from each other, which must favour nobody.
TEST_F(MatchesTest, MatchesEndAsTheOddsHaveIt) {
    constexpr int32_t Played = 1500;
    for (const int32_t sport : {Football, Hockey, Basketball}) {
        SCOPED_TRACE(sport);
        Chances ended;
        const auto expected = Probs(*Add(sport));
        for (int32_t i = 0; i < Played; i++) {
            // Leaves one match in the list, so the simulation does not slow down with finished
            // ones.
            S->matches.clear();
            const auto match = Add(sport);
            now += 1000;
            TickMatches(now);
            ended.home += match->sh > match->sa;
            ended.draw += match->sh == match->sa;
            ended.over += static_cast<float>(match->sh + match->sa) > match->line;
        }
        // With 1500 matches the error of a share is at most about 0.013, so 0.04 is three times
        // that. Away needs no check of its own: home, draw and away always add up to all matches.
        EXPECT_NEAR(ended.home / Played, expected.home, 0.04);
        EXPECT_NEAR(ended.draw / Played, expected.draw, 0.04);
        EXPECT_NEAR(ended.over / Played, expected.over, 0.04);
    }
}

}  // namespace
