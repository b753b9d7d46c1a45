// Pages that show what the server tells, and actions that wait for its answer.
#include "UI/Online/Answer.h"

#include "Apps/Qel/Deeds.h"
#include "Engine/Strings.h"
#include "Net/Wire/WirePlayers.h"
#include "Start/Apps.h"
#include "UI/Online/AccountGate.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/AppView.h"
#include "phone_online.h"

namespace {

// Bumping this counter makes the held reply stale at once, because `answer` keeps a pointer to it.
int32_t news = 0;
// One object serves all the tests of this file, so a reply from one test could still be held when
// the next begins. A held reply is good for 8 seconds unless `news` changes or Expire is called.
Answer<NPhoneRes> answer{"/api/test", {.every = 8, .news = &news}};

class Answers : public PhoneOnline {
  protected:
    // The route is scripted before the phone starts, so that a first request already finds its
    // reply. Expire comes last and makes `answer` forget how fresh an earlier test left it.
    void SetUp() override {
        PhoneOnline::SetUp();
        Engine::Prefs::Set("vendaro_terms", 2);
        AccountGate::Excuse();
        Say("первый");
        StartPhone();
        LogIn();
        Phone::I->Unlock();
        driver.Wait(0.6);
        answer.Expire();
    }
    // The phone's object goes first, while the link that its pages use still stands.
    void TearDown() override {
        Phone::I->object().Destroy();
        PhoneOnline::TearDown();
    }
    void Answer(const std::string& body) {
        server.routes["/api/test"] = [body](auto&) { return LinkServer::Reply{body}; };
    }
    // The name goes into the JSON as it is, so it must hold no quotes or backslashes.
    void Say(const std::string& name) { Answer(R"({"ok":true,"name":")" + name + "\"}"); }
    // The lambda runs whenever the page is drawn, so Await is called again and again and has to
    // decide by itself whether a request is due. The first label does not depend on the reply.
    void OpenPage() {
        Phone::I->OpenApp(AppId::Safe);
        driver.Wait(0.6);
        Phone::I->View()->Push("Проба", [](Ui& ui) {
            ui.Label("Над списком");
            if (const auto reply = answer.Await(ui)) ui.Label(reply->name);
        });
    }
    // Waits until the text appears, whereas driver.Sees looks only at the present screen. What
    // must be absent is therefore checked with driver.Sees, after something else has been waited
    // for.
    bool Sees(const std::string& text) {
        return Soon([&] { return driver.Sees(text); });
    }
    size_t Asked() { return server.Seen("/api/test").size(); }
};

}  // namespace

TEST_F(Answers, APageFollowsTheServer) {
    server.routes["/api/test"] = [](auto&) {
        usleep(700'000);
        return LinkServer::Reply{R"({"ok":true,"name":"первый"})"};
    };
    OpenPage();
    EXPECT_TRUE(Sees("Загрузка…"));
    ASSERT_TRUE(Sees("первый"));
    EXPECT_FALSE(driver.Sees("Загрузка…"));
    // Three seconds are less than the 8 of `every`, so the redraws in between must not send a
    // request.
    const auto asked = Asked();
    driver.Wait(3);
    EXPECT_EQ(Asked(), asked) << "not again and again";

    // Together with the 3 seconds above this makes 9, which is past the 8, so the page asks
    // without being told to.
    Say("второй");
    driver.Wait(6);
    EXPECT_TRUE(Sees("второй")) << "a second look";
    Say("третий");
    news++;
    EXPECT_TRUE(Sees("третий")) << "at once when the server has told of news";
    Say("четвёртый");
    answer.Expire();
    EXPECT_TRUE(Sees("четвёртый"));
}

TEST_F(Answers, ARefusalEndsTheWaitingAndAFailureTakesNothingAway) {
    Answer(R"({"ok":false,"error":"Клуб закрыт"})");
    OpenPage();
    ASSERT_TRUE(Sees("Клуб закрыт"));
    EXPECT_FALSE(driver.Sees("Загрузка…"));
    // A refusal is shown but not held as a reply. The next text must then appear without Expire:
    // the page goes on asking by itself.
    EXPECT_EQ(answer.Last(), nullptr);
    Say("открыт");
    ASSERT_TRUE(Sees("открыт"));

    server.routes["/api/test"] = [](auto&) { return LinkServer::Reply{.body = "", .status = 500}; };
    const auto asked = Asked();
    answer.Expire();
    // The failing request must have reached the server before the text is checked, or the old text
    // would prove nothing. The second after it gives the failure time to arrive.
    ASSERT_TRUE(Soon([&] { return Asked() > asked; }));
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees("открыт"));
}

TEST_F(Answers, WhatComesLateChangesNothing) {
    // Look sends a request, and Take hands over another reply while that request is out. The
    // server's "первый" then arrives last but must not replace "новее".
    answer.Look();  // asks
    auto newer = std::make_shared<NPhoneRes>();
    newer->ok = true;
    newer->name = "новее";
    answer.Take(newer);
    ASSERT_TRUE(Soon([&] { return Asked() > 0; }));
    driver.Wait(0.5);
    EXPECT_EQ(answer.Last()->name, "новее");

    answer.Expire();
    answer.Look();
    // The request was sent for the first player. Registering another one while it is out must keep
    // its reply from being held for her.
    Game::Register("Белова", "Анна", "", 0, 0, "");
    Game::S->tutor = 99;
    driver.Wait(0.5);
    EXPECT_EQ(answer.Last(), nullptr) << "another player's";
}

TEST_F(Answers, ASecondTapWaitsForTheAnswerToTheFirst) {
    UnderWay buying;
    int answers = 0;
    auto buy = [&] {
        // Until wraps the callback and marks `buying` as under way. The mark goes when the wrapper
        // is called, and also when it is destroyed uncalled.
        if (!buying) Net::Get<NRes>("/api/test", buying.Until([&](auto) { answers++; }));
    };
    buy();
    EXPECT_TRUE(buying);
    buy();
    ASSERT_TRUE(Soon([&] { return answers > 0; }));
    EXPECT_FALSE(buying);
    // Leaves time for the answer to a second request, had the second tap sent one.
    driver.Wait(0.5);
    EXPECT_EQ(answers, 1);

    // The wrapper dies at the end of this statement without having been called. If the mark
    // stayed, the button would be blocked for good.
    buying.Until([] {});  // a request that is dropped
    EXPECT_FALSE(buying);
    buy();
    Game::Register("Белова", "Анна", "", 0, 0, "");
    Game::S->tutor = 99;
    EXPECT_FALSE(buying) << "she is not held up";
    driver.Wait(0.5);
    EXPECT_EQ(answers, 1) << "nor told";
}

TEST_F(Answers, ADeedIsPaidForOnceAndARefusalBringsTheMoneyBack) {
    // With 1000 on the account and no cash, a price of 1001 is short by exactly the 1 that the
    // message names.
    Game::S->account = 1000;
    Game::S->cash = 0;
    int yes = 0;
    ServerAction<NPhoneRes> buying;
    auto buy = [&](int64_t sum) {
        buying.Pay({sum, "Консалтинговые услуги"}, "/api/test", NEmpty(), [&](auto&) { yes++; });
    };
    buy(1001);
    EXPECT_FALSE(buying);
    EXPECT_TRUE(driver.Sees("Не хватает денег — нужно 1"));
    // The first call takes 600 and leaves about 400 before the server has answered. The second
    // falls into the wait and is ignored, so `yes` ends at 1.
    buy(600);
    buy(300);
    EXPECT_TRUE(buying);
    EXPECT_LT(Game::S->account, 500);
    ASSERT_TRUE(Soon([&] { return yes == 1 && !buying; }));

    Answer(R"({"ok":false,"error":"Кто-то успел раньше"})");
    const auto before = Game::S->account;
    buy(300);
    ASSERT_TRUE(Sees("Кто-то успел раньше"));
    EXPECT_EQ(Game::S->account, before);
    // The money comes back as an entry of its own, titled with the payment's title after "Возврат:
    // ".
    EXPECT_TRUE(std::ranges::any_of(Game::S->txns,
                                    [](auto& t) { return t->title == "Возврат: Консалтинговые услуги"; }));

    // Pay looks at the connection before it touches the account, so here there is neither a
    // request nor a refund.
    Net::Up = false;
    buy(300);
    EXPECT_FALSE(buying);
    EXPECT_EQ(Game::S->account, before) << "nothing is taken without a connection";
    Net::Up = true;
    EXPECT_EQ(yes, 1);
}

TEST_F(Answers, WhatWasNeverAnsweredIsAskedAgainUnderTheSameNumber) {
    auto asked = [&] { return server.Seen("/api/test"); };
    int yes = 0;
    ServerAction<NPhoneRes> taking;
    // `same` names the wish. As long as a wish has no answer, each attempt at it carries the same
    // x-op number, even when the body differs.
    auto take = [&](const std::string& reason = "", const AskTerms& terms = {.same = "ban 7"}) {
        taking.Ask("/api/test", NRes{.error = reason}, [&](auto&) { yes++; }, terms);
    };
    server.routes["/api/test"] = [](auto&) { return LinkServer::Reply{.body = "", .status = 500}; };
    take();
    // Long enough for the repeated attempts to run out, after which `taking` is free again though
    // nobody has answered.
    driver.Wait(120);
    ASSERT_TRUE(Soon([&] { return !taking; }));
    const auto first = asked().at(0).Header("x-op");
    EXPECT_FALSE(first.empty());
    EXPECT_GT(asked().size(), 1u);

    Say("да");
    take("другими словами");
    ASSERT_TRUE(Soon([&] { return yes == 1; }));
    // The reason has changed but "ban 7" has not, so the server can recognise the deed it may
    // already have done. Once that is answered, the next "ban 7" gets a new number.
    EXPECT_EQ(asked().back().Header("x-op"), first);
    take();
    ASSERT_TRUE(Soon([&] { return yes == 2; }));
    EXPECT_NE(asked().back().Header("x-op"), first) << "a new wish";
    take("", {.secret = true});
    ASSERT_TRUE(Soon([&] { return yes == 3; }));
    EXPECT_EQ(asked().back().Header("x-op"), "") << "its answer must not be kept";
}

TEST_F(Answers, DeedsOfTheStaffRunSideBySideAndEachOnce) {
    int done = 0;
    auto ban = [&](const std::string& reason, const std::string& same) {
        // No action object is kept here, so only `same` tells deeds apart. Of the three calls
        // below, the two for "ban 7" become one request and "ban 8" runs beside it, which makes
        // two POSTs.
        QelUi::Do("/api/test", NRes{.error = reason}, [&](auto&) { done++; }, {.same = same});
    };
    ban("спам", "ban 7");
    ban("мат", "ban 7");  // still under way, whatever the reason
    ban("спам", "ban 8");
    ASSERT_TRUE(Soon([&] { return done == 2; }));
    const auto sent = server.Seen("/api/test");
    EXPECT_EQ(std::ranges::count_if(sent, [](auto& r) { return r.method == "POST"; }), 2);
}
