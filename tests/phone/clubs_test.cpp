// What players see of clubs that are not theirs, and of the rankings of all players.
#include "Apps/Clubs/ClubsApp.h"
#include "Apps/Clubs/TopParts.h"
#include "Apps/Clubs/TopUi.h"
#include "Net/Link/Session.h"
#include "phone_in_hand.h"

namespace {

// Draws single pieces of the clubs and ratings pages for one signed-in player and reads the text
// off the screen. The tests fill plain records by hand, hand them to one drawing function inside
// an opened page, and go home between rounds so that the next page starts afresh. Net::Me is
// shared by the whole program, so the player put there in SetUp is taken away again in TearDown.
// The last test needs no phone and asks for the figures directly.
class ClubsPage : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
        Net::Me = std::make_shared<NPlayer>();
        Net::Me->id = 7;
        Net::Me->nick = "Я";
    }
    void TearDown() override {
        Net::Me = nullptr;
        PhoneInHand::TearDown();
    }
};

NPlayer Rich(int64_t id, int64_t money) {
    NPlayer player;
    player.id = id;
    player.nick = "Игрок" + std::to_string(id);
    player.netWorth = money;
    return player;
}

}  // namespace

TEST_F(ClubsPage, TheWayIntoAClubSaysWhatIsInTheWay) {
    // The rows fix which hindrance wins. A full club (10 of 10) speaks before a level that is too
    // low, and a request already sent speaks before a full club, so it can still be withdrawn.
    // Level 12 satisfies a minimum of 12. An unknown mode 5 reads as closed, while -1 reads like
    // 0.
    struct {
        int32_t mode, minLevel, members;
        bool asked;
        const char *seen, *hidden;
    } const cases[] = {
        {0, 0, 5, false, "Вступить в клуб", "Принимают с"},
        {0, 20, 5, false, "Нужен 20 уровень", "Вступить в клуб"},
        {0, 20, 10, false, "Мест нет", "Нужен 20 уровень"},
        {1, 12, 5, false, "Подать заявку", "у вас"},
        {1, 0, 10, true, "Отменить заявку", "Мест нет"},
        {2, 0, 5, false, "Клуб сейчас никого не принимает", "Вступить в клуб"},
        {5, 0, 5, false, "Закрыт", "Подать заявку"},
        {-1, 0, 5, false, "Вступить в клуб", "Подать заявку"},
    };
    Game::S->level = 12;
    for (auto& c : cases) {
        SCOPED_TRACE(c.seen);
        NClub club{.joinMode = c.mode, .minLevel = c.minLevel, .myRequest = c.asked, .id = "3"};
        club.members = c.members;
        club.maxMembers = 10;
        OpenPage([=](Ui& ui) { ClubsApp::JoinBlock(ui, club); }, AppId::Clubs);
        EXPECT_TRUE(driver.Sees(c.seen));
        EXPECT_FALSE(driver.Sees(c.hidden));
        Phone::I->GoHome();
        driver.Wait(0.6);
    }
}

TEST_F(ClubsPage, AMemberIsNotToldToFoundAClubWhileItLoads) {
    Game::S->level = 30;
    // With the loaded clubs dropped, the two rounds differ in Net::Me->clubId alone, and that must
    // be enough to hide the offer.
    ClubsApp::clubs.Forget();
    for (const bool member : {false, true}) {
        Net::Me->clubId = member ? "3" : "";
        OpenPage([](Ui& ui) { ClubsApp::Rating(ui); }, AppId::Clubs);
        EXPECT_EQ(driver.Sees("Создать клуб ·"), !member);
        Phone::I->GoHome();
        driver.Wait(0.6);
    }
}

TEST_F(ClubsPage, TheOwnPlaceTellsHowFarTheNextOneIs) {
    NTopRes top;
    // Worths fall from 5 to 1 million. From 400 000 the 4th place (2 million) is 1.6 million away
    // and the 5th (1 million) 600 000, which is also what place 150 is told.
    for (int64_t i = 1; i <= 5; i++) top.players.push_back(Rich(i, (6 - i) * 1'000'000));
    Net::Me->netWorth = 400'000;
    struct {
        int32_t place;
        const char* text;
    } const cases[] = {{2, "Вы в тройке лидеров"},
                       {5, "до 4-го: +1,6 млн ₽"},
                       {6, "до топ-5: +600 тыс ₽"},
                       {150, "до топ-5: +600 тыс ₽"}};
    for (auto& c : cases) {
        top.myRank = c.place;
        OpenPage([&](Ui& ui) { TopUi::Mine(ui, top, TopUi::Money); }, AppId::Clubs);
        EXPECT_TRUE(driver.Sees(c.text)) << c.text;
        Phone::I->GoHome();
        driver.Wait(0.6);
    }
}

TEST(TopFigures, AreSplitIntoNumberAndUnit) {
    NPlayer p = Rich(1, 2'500'000);
    auto figure = [&](int32_t by) {
        const auto f = TopUi::Parts(p, by);
        return f.value + "|" + f.unit;
    };
    EXPECT_EQ(figure(TopUi::Money), "2,5|млн ₽");
    p.netWorth = 9'500;
    // Below a million the sum is written out, its thousands parted by a no-break space.
    EXPECT_EQ(figure(TopUi::Money), "9\u00A0500|₽");
    EXPECT_EQ(figure(TopUi::Stars), "—|нет отзывов");
    EXPECT_EQ(figure(TopUi::Pass), "—|не начат");
    p.sellerRating = 4.8f;
    p.ratingCount = 3;
    p.deals = 21;
    EXPECT_EQ(figure(TopUi::Stars), "★ 4,80|3 отзыва");
    EXPECT_EQ(figure(TopUi::Deals), "21|сделка");
    // A gap is rounded up, since 2.1 levels are not covered by two.
    EXPECT_EQ(TopUi::Gap(2.1, TopUi::Level), "+3 ур.");
}
