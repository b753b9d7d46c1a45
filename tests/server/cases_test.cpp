// Loot cases: two phones and a server, from the storage over the reel to the garage, and the market between
// them.
#include <cmath>

#include "Apps/Cases/CaseOpening.h"
#include "Apps/Cases/CasesApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cases/LootCase.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Events.h"
#include "UI/Chat/TgChat.h"
#include "phone_here.h"

using namespace Game;

// Takes loot cases from a server order to a car or a sale, with one driven phone that shows the
// app and a second player, anna, who calls the routes under /api/cases directly. Give fills a
// storage, Do posts a single deed, and Won builds the chat message of a win, so that its effect
// does not hang on a draw. Replies reach the phone later than the tap that asked for them, which
// is why the tests poll with Soon or Sees before they compare its state with the server's. The two
// tests at the end need no phone and check the odds and texts alone.
class Cases : public PhoneHere {
  protected:
    void Give(int64_t who, int count) {
        Order({"cases", std::to_string(who), std::to_string(count)});
        // Waits for an exact number, so it suits a storage that was empty before. An ASSERT in
        // here leaves only this helper: the test itself runs on.
        if (who == player) ASSERT_TRUE(Soon([=] { return CasesApp::Have() == count; }));
    }
    static NCasesRes Do(FakePhone& phone, const char* what, const NCaseReq& request, int64_t paid = 0) {
        return phone.Pay<NCasesRes>(std::string("/api/cases/") + what, request, paid);
    }
    static bool Burning() { return bool(Phone::I->TopLayer()->Find("CaseSalute")); }
    // The server's own draw is by chance: this tells of a win as it would.
    static NMsg Won(int32_t tier, int64_t id = 41) {
        // The tier travels as the last part of cid: Won(4) gives "qel26:7:4". The model in cm
        // stays 257 whatever the tier.
        return {.cx = "case",
                .id = id,
                .time = int64_t(Now()),
                .channel = "global",
                .cp = "Анна",
                .cid = "qel26:7:" + std::to_string(tier),
                .cr = 1,
                .cm = 257};
    }
};

TEST_F(Cases, ACaseBecomesACarInTheGarage) {
    Give(player, 2);
    anna.Listen();
    Phone::I->OpenApp(AppId::Cases);
    ASSERT_TRUE(Sees("ОТКРЫТЬ КЕЙС"));
    Shot("case");
    driver.Tap("ОТКРЫТЬ КЕЙС");
    // Two cases were given, and the check for one left at the end shows that this call did not
    // spend the other.
    CasesApp::Open();  // a second tap
    EXPECT_TRUE(CaseOpening::Active());
    ASSERT_TRUE(Sees("Нажмите, чтобы пропустить"));
    // Raised while the reel turns, so that an unrelated notice is tested along with the one about
    // the car: both have to be held back.
    Game::Notify(AppId::Bank, "Пока крутится", "");
    driver.Wait(1);
    EXPECT_FALSE(driver.Sees("Кейс: машина в гараже")) << "it would give away what the reel is about to show";
    EXPECT_FALSE(driver.Sees("Пока крутится")) << "it waits";
    driver.Tap("Нажмите, чтобы пропустить");
    ASSERT_TRUE(Sees("Забрать"));
    Shot("won");
    ASSERT_TRUE(Soon([] { return S->cars.size() == 1; }));
    const auto car = S->cars[0];
    EXPECT_EQ(car->year, M(*car).y1) << "the model's own";
    EXPECT_GE(LootCase::TierOf(car->model), 0);
    EXPECT_TRUE(driver.Sees("Ещё · ×1"));
    driver.Tap("Забрать");
    ASSERT_TRUE(Soon([] { return !CaseOpening::Active() && CasesApp::Have() == 1; }));
    EXPECT_EQ(Phone::BadgeCount(AppId::Cases), 1);

    // Anna began to listen before the case was opened, so the message is waiting for her here. Its
    // tier is sent as text and its model as a number, and the two must agree.
    NEvt heard = anna.Hear();
    EXPECT_EQ(heard.msg->cx, "case");
    EXPECT_EQ(heard.msg->cm, car->model);
    EXPECT_EQ(LootCase::TierFrom(heard.msg->cid), LootCase::TierOf(car->model));
    TgChat::Open("global", "Общий чат");
    EXPECT_TRUE(Sees("Открыть кейсы"));
    Shot("chat");
    driver.Tap("👏 Поздравить");
    EXPECT_TRUE(Sees("👏 Вы поздравили · 1"));
    TgChat::Close();
}

TEST_F(Cases, OneSellsAndTheOtherBuysFromTheMarketplace) {
    Give(anna.id, 1);
    // One price is below the range and one above it. Neither refusal may cost her the case, since
    // the sale that follows needs it.
    EXPECT_FALSE(Do(anna, "sell", {.id = "qel26", .price = 999'999}).ok);
    EXPECT_FALSE(Do(anna, "sell", {.id = "qel26", .price = 2'000'000'000'000'000}).ok);
    EXPECT_EQ(Do(anna, "sell", {.id = "qel26", .price = 5'000'000}).left, 0);
    EXPECT_FALSE(Do(anna, "sell", {.id = "qel26", .price = 5'000'000}).ok) << "it was the only one";

    const auto lot = anna.Get<NCasesRes>("/api/cases/market").lots.at(0);
    EXPECT_FALSE(Do(anna, "buy", {.lot = lot.id, .price = lot.price}, lot.price).ok) << "the own one";
    // Drops the list that the app may hold from before anna's offer, so that it has to fetch one
    // with her lot in it.
    CasesApp::market.Expire();
    Phone::I->OpenApp(AppId::Market);
    ASSERT_TRUE(Sees("Кейсы от QEL 2026"));
    Shot("banner");
    driver.Tap("Кейсы от QEL 2026");
    ASSERT_TRUE(Sees("Купить"));
    Shot("market");
    // Read before the purchase, so that the check below proves that exactly one price, 5 000 000,
    // was taken over both taps.
    const int64_t before = S->account;
    driver.Tap("Купить");
    driver.Wait(0.5);
    driver.Tap("Купить");  // and once more when he is asked
    ASSERT_TRUE(Soon([] { return CasesApp::Have() == 1; }));
    EXPECT_EQ(S->account, before - lot.price);
    const auto item = anna.Get<NInboxRes>("/api/inbox").items.at(0);
    EXPECT_EQ(item.kind, "money");
    // The seller gets the whole price: nothing is kept back from it.
    EXPECT_EQ(item.amount, lot.price);
    EXPECT_FALSE(Do(anna, "unsell", {.lot = lot.id}).ok);
}

TEST_F(Cases, APriceThatIsTooLowIsToldWithoutARequest) {
    Give(player, 1);
    CasesApp::SellSheet();
    driver.Wait(0.6);
    Shot("sell");
    EXPECT_TRUE(driver.Sees("150 000 000"));
    driver.Tap("150 000 000");
    driver.Wait(0.5);
    // 150 000 000 has nine digits, so nine presses empty the field; the spaces between them need
    // none of their own.
    for (int i = 0; i < 9; i++) driver.Key(Engine::Key::Backspace);
    driver.Tap("Готово");
    driver.Wait(0.5);
    driver.Tap("Выставить на ReruDuvo");
    EXPECT_TRUE(Sees("Цена — от 1"));
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM case_lots").Number(0), 0);
}

TEST_F(Cases, WithdrawnCasesComeBackAndTwoTapsSellOne) {
    Give(player, 2);
    Phone::I->OpenApp(AppId::Cases);
    CasesApp::SellSheet();
    driver.Wait(0.6);
    driver.Tap("Выставить на ReruDuvo");
    // Asks once more, at another price, while the first request may still be on its way. Only one
    // may count: of two cases one is left, and case_lots has a single row.
    CasesApp::deed.Ask("/api/cases/sell", NCaseReq{.id = "qel26", .price = 7'000'000});
    ASSERT_TRUE(Soon([] { return !CasesApp::deed && CasesApp::Have() == 1; }));
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM case_lots").Number(0), 1);
    Phone::I->SelectTab(1);
    ASSERT_TRUE(Sees("Снять"));
    Shot("storage");
    driver.Tap("Снять");
    ASSERT_TRUE(Soon([] { return CasesApp::Have() == 2; }));
}

TEST_F(Cases, OnlyTheBestWinsLightUpThePhone) {
    // The lower tier goes first, because the fireworks of the higher one would still burn when it
    // is checked.
    Net::NewMessage(Won(2));
    EXPECT_FALSE(Burning());
    Net::NewMessage(Won(4));
    EXPECT_TRUE(Burning());
    driver.Wait(2.4);
    Shot("fireworks");
}

TEST_F(Cases, TheShowOfEveryTierAndOfAFailure) {
    for (int32_t model : {244, 247, 251, 256, 257}) {
        const int32_t tier = LootCase::TierOf(model);
        auto show = CaseOpening::Show(CasesApp::ItemsNow());
        // The result is handed in directly, so this show does not wait for a server. What is
        // expected below follows from the tier: a salute from 3 up, the word for mythical at 4
        // only.
        show->Result(model, tier, 4'460'000'000, 0);
        ASSERT_TRUE(Sees("Нажмите, чтобы пропустить"));
        driver.Tap("Нажмите, чтобы пропустить");
        driver.Wait(0.7);
        Shot("reveal" + std::to_string(tier));
        EXPECT_EQ(driver.Sees("МИФИЧЕСКАЯ!"), tier == 4);
        EXPECT_EQ(bool(show->object().Find("Salute")), tier >= 3);
        ASSERT_TRUE(Sees("Забрать"));
        driver.Wait(0.5);
        Shot("result" + std::to_string(tier));
        driver.Tap("Забрать");
        driver.Wait(0.5);
        EXPECT_FALSE(CaseOpening::Active());
    }
    // Nothing is handed in here, so the show has to give up by itself, which it has done by 18.5
    // seconds.
    auto show = CaseOpening::Show({});
    EXPECT_TRUE(CaseOpening::KeepsSecret());
    driver.Wait(18.5);
    EXPECT_TRUE(driver.Sees("Нет ответа от сервера"));
    EXPECT_FALSE(CaseOpening::KeepsSecret()) << "a car that comes now is told";
    // An answer that comes after the show gave up still replaces the text on it.
    show->Fail("Кейс уже открыт");
    Shot("failed");
    EXPECT_TRUE(driver.Sees("Кейс уже открыт"));
    driver.Tap("Закрыть");
    driver.Wait(0.5);
    EXPECT_FALSE(CaseOpening::Active());

    // The car came, the answer did not.
    CaseOpening::Show({});
    // While the show is on, the car goes into the list of notices but no banner tells of it. Once
    // the wait is over, the text says that the car is there instead of speaking of no answer.
    Deliver("casecar", "", 0, R"({"model":244,"year":0,"color":1})");
    EXPECT_EQ(Newest().title, NetGame::CaseCarTitle) << "also if the game is closed now";
    EXPECT_FALSE(driver.Sees(NetGame::CaseCarTitle));
    driver.Wait(18.5);
    EXPECT_TRUE(driver.Sees("Машина уже в гараже"));
    Shot("failed_with_car");
}

// Whoever has gone takes nothing along and leaves nothing behind.
TEST_F(Cases, AWipedPlayerHasNone) {
    Give(anna.id, 3);
    // Of three cases one goes on offer, so the wipe has to clear both the storage and the market.
    Do(anna, "sell", {.id = "qel26", .price = 5'000'000});
    Order({"wipe", std::to_string(anna.id)});
    const auto seen = anna.Get<NCasesRes>("/api/cases");
    EXPECT_EQ(seen.cases.at(0).have, 0);
    EXPECT_EQ(seen.onMarket, 0);
}

TEST(LootCase, TheOddsAreThoseThatTheAppShows) {
    std::map<int32_t, int> drawn;
    // Walks evenly from 0 to 0.9999 instead of drawing by chance, so the counts are exact. A
    // chance of 0.5 percent covers 50 of the 10 000 steps and one of 17 percent covers 1700, hence
    // the factor 100.
    for (int i = 0; i < 10'000; i++) drawn[LootCase::Drawn(i / 10'000.0).model]++;
    for (auto& item : CasesApp::ItemsNow())
        EXPECT_EQ(drawn[item.m], std::lround(100 * item.chance)) << item.m;
}

TEST(LootCase, Texts) {
    EXPECT_EQ(LootCase::TierFrom("qel26:5:3"), 3);
    // A tier above the highest is cut to 4, and one that is missing or no number counts as 0.
    EXPECT_EQ(LootCase::TierFrom("qel26:5:9"), 4);
    EXPECT_EQ(LootCase::TierFrom("qel26"), 0);
    EXPECT_EQ(LootCase::TierFrom("qel26:x"), 0);
    // 111 ends in 1 but takes the form for many, because its last two digits are 11; 34 goes by
    // its 4.
    EXPECT_EQ(LootCase::Word(111), "кейсов");
    EXPECT_EQ(LootCase::Word(34), "кейса");
    EXPECT_EQ(LootCase::TierAt(7).name, "Мифическая");
    EXPECT_EQ(CasesApp::Percent(0.5), "0,5%");
    EXPECT_EQ(CasesApp::Percent(17), "17%");
    EXPECT_EQ(CasesApp::Percent(9.5), "9,5%");
    EXPECT_EQ(CasesApp::Percent(0), "0,0%");
    EXPECT_FALSE(LootCase::StoryFor(100, "2026"));
    EXPECT_EQ(LootCase::StoryFor(257, "")->when, "Декабрь 2026");
    EXPECT_EQ(LootCase::StoryFor(257, "2026")->when, "Выбита в 2026 году");
}
