// What luck has decided cannot be undone by signing in on a second phone, which begins with the server's copy.
#include "Game/Chance/Matches.h"
#include "Game/Save/FeatureRecords.h"
#include "Game/Time/GameClock.h"
#include "Net/Sync/CloudCopy.h"
#include "phone_here.h"

namespace {

class SecondPhone : public PhoneHere {
  protected:
    GameState Copy() {
        const auto json =
            CloudSave::Unpack(server.Data().Find("SELECT data FROM saves WHERE account = ?", player).Text(0));
        return std::move(*Engine::Json::Read<GameState>(json.value_or("{}")));
    }
};

TEST_F(SecondPhone, ABetIsPlayedOnceTheServerHasIt) {
    auto find = [] { return Game::S->matches.at(0); };
    ASSERT_TRUE(Soon([&] { return !Game::S->matches.empty(); }));
    find()->starts = Game::Now() - 1;
    ASSERT_TRUE(Soon([&] { return find()->played > 1; }));
    server.Data().Script(
        "CREATE TRIGGER trouble BEFORE INSERT ON saves BEGIN SELECT RAISE(ABORT, 'trouble'); END");
    ASSERT_EQ(Game::PlaceBet(*find(), Game::Outcome, 0, 1000), "");
    const int32_t played = find()->played;
    driver.Wait(30);
    EXPECT_EQ(find()->played, played);
    EXPECT_NE(Game::PlaceBet(*find(), Game::Outcome, 0, 1000), "");
    server.Data().Script("DROP TRIGGER trouble");
    ASSERT_TRUE(Soon([&] { return find()->played > played; }));
    const auto copy = Copy();
    ASSERT_EQ(copy.bets.size(), 1u);
    EXPECT_EQ(Game::ById(copy.matches, copy.bets[0]->match)->played, played);

    // Here the copy comes back to the same phone. It goes on from the bet, and nothing can be changed of what was
    // seen.
    CloudSave::RestoreNow("");
    ASSERT_TRUE(Soon([&] { return CloudSave::MaySync() && find()->played > played; }));
    EXPECT_EQ(Game::S->bets.size(), 1u);
}

TEST_F(SecondPhone, TheCopyFollowsAsSoonAsItMatters) {
    auto db = server.Data();
    db.Script(
        "CREATE TABLE uploads(at); CREATE TRIGGER seen AFTER INSERT ON saves BEGIN INSERT INTO uploads VALUES(1); "
        "END");
    auto uploads = [&] { return db.Find("SELECT count(*) FROM uploads").Number(0); };
    auto note = [number = 0]() mutable { Game::Notify(AppId::Taxi, "Заявка", std::to_string(number++)); };
    driver.Wait(60);  // those of the start

    const struct {
        const char* what;
        std::function<void()> happens;  // each second, for 70 s
        int least, most;
    } cases[] = {{"ordinary deeds", [] { Phone::I->Res("", "Готово"); }, 0, 1},
                 {"notes", note, 1, 2},
                 {"luck", Game::KeepOutcome, 3, 9}};
    for (auto& [what, happens, least, most] : cases) {
        SCOPED_TRACE(what);
        const auto before = uploads();
        for (int i = 0; i < 70; i++) {
            happens();
            driver.Wait(1);
        }
        EXPECT_GE(uploads() - before, least);
        EXPECT_LE(uploads() - before, most);
    }
    Game::S->account = 4711;
    Game::KeepOutcome();
    ASSERT_TRUE(Soon([&] { return Copy().account == 4711; }));
}

}  // namespace
