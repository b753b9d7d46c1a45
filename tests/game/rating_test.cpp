/*
 * Plays the server's side of the reward for a rating: the hook counts claims and reports apart and
 * answers at once with the reply the test has set. RateCheck is then called at chosen times, and
 * the record shows whether the reward was taken and confirmed.
 */
#include "Game/Player/Rating.h"

#include "world.h"

using namespace Game;

namespace {

class RatingTest : public World {
  protected:
    RatingTest() {
        Hooks::ReportRating = [this](bool claim, auto answer) {
            (claim ? claims : reports)++;
            answer(reply);
        };
    }
    ~RatingTest() override {
        Hooks::ReportRating = [](bool, auto answer) { answer({}); };
    }
    Hooks::RateReply reply;
    int claims = 0, reports = 0;
};

TEST_F(RatingTest, TheRewardIsClaimedOnceAfterAVisitToTheStore) {
    RateCheck();
    // The visit to the store begins here; after 11 seconds nothing is claimed, after 12 it is.
    S->rateAt = now;
    now += 11;
    RateCheck();
    EXPECT_EQ(claims, 0);  // too short for a rating

    now += 1;
    RateCheck();  // the server does not answer
    EXPECT_FALSE(S->rateRewarded);
    reply = {.ok = true, .amount = 150000};
    RateCheck();
    RateCheck();
    // The unanswered claim and the one that succeeded; the third check makes none, as the reward
    // is taken.
    EXPECT_EQ(claims, 2);
    EXPECT_TRUE(S->rateRewarded && S->rateSynced);
    EXPECT_EQ(S->account, 40000);  // the money comes through the inbox
    EXPECT_TRUE(LastNote().ends_with("Спасибо, что оценили «Вендаро Diza» в RuStore!"));
}

TEST_F(RatingTest, ASecondAccountGetsThanksOnly) {
    S->rateAt = now - 60;
    reply = {.ok = true, .already = true};
    RateCheck();
    EXPECT_TRUE(S->rateRewarded);
    EXPECT_TRUE(LastNote().starts_with("Спасибо за оценку!: Награда за отзыв даётся один раз"));
}

TEST_F(RatingTest, ALateAnswerIsNotTheNextPlayers) {
    std::function<void(Hooks::RateReply)> late;
    // The answer is kept instead of given, so that another player can register before it arrives.
    Hooks::ReportRating = [&](bool, auto answer) { late = answer; };
    S->rateAt = now - 60;
    RateCheck();
    ASSERT_TRUE(late);
    Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
    late({.ok = true, .amount = 150000});
    EXPECT_FALSE(S->rateRewarded);
}

TEST_F(RatingTest, ARewardTheServerDoesNotKnowIsReportedAtMostOnceAMinute) {
    S->rateRewarded = true;
    RateCheck();
    RateCheck();
    EXPECT_EQ(reports, 1);
    EXPECT_FALSE(S->rateSynced);
}

}  // namespace
