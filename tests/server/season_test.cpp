// What brings a player back: the newcomer's tasks.
#include "Net/Wire/WireStart.h"
#include "UI/Ideas.h"
#include "phone_here.h"

class FirstTasks : public PhoneHere {
  protected:
    int64_t Waiting(int64_t whose) {
        return server.Data()
            .Find(
                "SELECT coalesce(sum(amount), 0) FROM inbox WHERE owner = ? AND title LIKE 'Задание "
                "новичка%'",
                whose)
            .Number(0);
    }
};

TEST_F(FirstTasks, ArePaidOnceAHundredThousandInAll) {
    auto claim = [&](const std::string& task) {
        return anna.Post<NStartRes>("/api/start/claim", NStartReq{task});
    };
    for (auto* task : {"job", "buy", "register", "list", "chat"}) EXPECT_FALSE(claim(task).ok) << task;
    EXPECT_FALSE(claim("").ok);
    EXPECT_EQ(Waiting(anna.id), 0);

    for (auto* kind : {"job", "buy", "sale"}) anna.Post("/api/event", NEventReq{kind, 1});
    anna.Post<NChatRes>("/api/chat", NChatReq{.channel = "global", .text = "Привет"});
    anna.Post("/api/me/snapshot",
              NSnapReq{.docs = "=", .garage = R"({"cars":[{"model":7,"registered":true}]})"});
    const auto list = anna.Get<NStartRes>("/api/start").tasks;
    for (auto& task : list) {
        EXPECT_TRUE(claim(task.id).ok) << task.id;
        EXPECT_FALSE(claim(task.id).ok) << "once more: " << task.id;
    }
    EXPECT_EQ(Waiting(anna.id), 100'000);
    EXPECT_EQ(anna.Get<NStartRes>("/api/start").tasks.back().done, true);
}

TEST_F(FirstTasks, TellWhatToDoNextAndPayForIt) {
    Phone::I->OpenApp(AppId::Settings);
    driver.Wait(1);
    driver.Tap("Задания новичка");
    ASSERT_TRUE(Sees("Выполнено 0 из 7"));
    Shot("tasks");
    EXPECT_FALSE(driver.Sees("Забрать"));
    Phone::I->OpenApp(AppId::Biz);
    driver.Wait(1);
    Phone::I->OpenApp(AppId::Settings);
    driver.Wait(1);
    driver.Tap("Задания новичка");
    ASSERT_TRUE(Sees("Забрать"));
    Shot("task_done");
    const auto money = Game::S->account;
    driver.Tap("Забрать");
    driver.Tap("Забрать");  // a second tap does nothing
    ASSERT_TRUE(Sees("Выполнено 1 из 7"));
    ASSERT_TRUE(Soon([&] { return Game::S->account > money; }));
    EXPECT_EQ(Game::S->account, money + 25'000);
    EXPECT_FALSE(driver.Sees("Забрать"));
}
