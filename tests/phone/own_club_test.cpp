// The player's own club, as its members see it. The club is made here; what a server does with the player's
// wishes is tested against one (server/own_club_test.cpp).
#include "Apps/Clubs/OwnClub.h"
#include "Net/Link/Session.h"
#include "UI/Online/NetUi.h"
#include "phone_in_hand.h"

namespace {

// Builds a club in memory and checks what its page shows to members of different rank. SetUp hands
// a shared reply to ClubsApp::clubs and goes on filling it through club(), so the page and the
// tests look at the same object. A test changes the rank or the roster first and calls Show
// afterwards, which pushes a new page made from the new values. TearDown takes the club and the
// player away again, since both are kept outside the fixture.
constexpr int64_t Day = 86'400;

class OwnClubPage : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
        Net::Me = std::make_shared<NPlayer>();
        Net::Me->id = 1;
        // The club must exist before the first use of club(), which follows this pointer without
        // looking. It may be filled after Take, because reply is shared.
        reply->club = std::make_shared<NClub>();
        reply->ok = true;
        ClubsApp::clubs.Take(reply);
        club().id = "7";
        club().name = "Ночные вендарои";
        club().tag = "NVD";
        club().color = "#14B8A6";
        club().desc = "Собираемся у эстакады, делим общак честно.";
        club().level = 6;
        club().xp = 12'345;
        club().curXp = 9'000;
        club().nextXp = 15'000;
        club().rating = 4312;
        club().members = 4;
        club().maxMembers = 26;
        club().treasury = 123'456'789;
        club().levelUpCost = 60'000'000;
        club().bonusReady = true;
        club().bonusAmount = 125'000;
        club().boostText = "Облава: доход −20%";
        // The factor says what the text says: 0.8 leaves 20% off the income. The ten minutes ahead
        // keep the boost running for as long as a test lasts.
        club().boost = 0.8f;
        club().boostUntil = NetUi::Now() + 600;
        club().perks = {.xp = 6, .sto = 6, .taxi = 6, .slots = 1};
        club().ranks = {"Стажёр", "Участник", "Казначей", "Вице-президент", "Президент"};
        // Three salaries stand against five ranks, so the two lists differ in length.
        club().salaries = {0, 1000, 10'000};
        // One task is under way, 2 of 5, and one has reached its goal and is marked done, so both
        // looks of a task are on the page.
        club().mine = {{.kind = "sale",
                        .title = "Продать 5 машин",
                        .goal = 5,
                        .progress = 2,
                        .reward = 7,
                        .pay = 250'000,
                        .clubPay = 125'000},
                       {.kind = "earn",
                        .title = "Заработать 2 млн ₽",
                        .goal = 2'000'000,
                        .progress = 2'000'000,
                        .reward = 1,
                        .done = true,
                        .pay = 50'000,
                        .clubPay = 20'000}};
        club().daily = {{.kind = "taxi",
                         .title = "Выполнить 40 заказов в такси",
                         .goal = 40,
                         .progress = 12,
                         .reward = 400}};
        club().tasks = {{.kind = "deposit",
                         .title = "Внести в общак 100 млн ₽ всем клубом",
                         .goal = 100'000'000,
                         .progress = 45'000'000,
                         .reward = 2500}};
        // The reference that AddMember returns is used up within the statement, because the next
        // member added may move the whole roster.
        AddMember(1, "Максим", OwnClub::Vice).online = true;
        // The tag in the nick is there to be shown as typed: a test taps the name exactly as it
        // stands here.
        AddMember(2, "Анна <b>", OwnClub::President);
        AddMember(3, "Борис", OwnClub::Member).seen = NetUi::Now() - 3 * Day;
        AddMember(4, "Длинный Никнейм Игрока", OwnClub::Newcomer);
        // Three states side by side for a club of level 6: one business is owned, one needs level
        // 5 and can be bought, and one needs level 20 and is out of reach. The second costs 80
        // million, which the treasury of 123 million covers.
        club().biz = {{.type = 1,
                       .level = 2,
                       .maxLevel = 10,
                       .needLevel = 1,
                       .name = "Стоянка",
                       .desc = "Охраняемая стоянка у вокзала",
                       .perk = "+2 места в гараже",
                       .income = 45'000,
                       .upgradeCost = 30'000'000,
                       .earned = 3'400'000,
                       .idleUntil = NetUi::Now() + 100,
                       .owned = true},
                      {.type = 6,
                       .maxLevel = 10,
                       .needLevel = 5,
                       .name = "Таксопарк",
                       .desc = "Двадцать машин на линии",
                       .perk = "Доход в общак",
                       .income = 90'000,
                       .cost = 80'000'000},
                      {.type = 13,
                       .maxLevel = 10,
                       .needLevel = 20,
                       .name = "Завод",
                       .desc = "Свой автозавод",
                       .perk = "+5% к опыту",
                       .income = 900'000,
                       .cost = 900'000'000}};
        club().log = {
            {.time = NetUi::Now() - 30, .kind = "deposit", .text = "Анна внесла 5 000 000 ₽"},
            {.time = NetUi::Now() - 90, .kind = "event", .text = "Облава на стоянке: доход −20% на 10 минут"},
            {.time = NetUi::Now() - 4000, .kind = "salary", .text = "Зарплаты за день: −12 000 ₽"}};
        // A vice-president is the usual viewer: high enough for most rights, yet with somebody
        // above him. Tests about other ranks set this anew before they call Show.
        club().myRank = OwnClub::Vice;
    }
    // The club and Net::Me outlive the fixture, so a test that came later would otherwise find
    // this club still there.
    void TearDown() override {
        ClubsApp::clubs.Forget();
        Net::Me = nullptr;
        PhoneInHand::TearDown();
    }
    NClub& club() { return *reply->club; }
    // The sums follow from the id, so members differ without being spelled out: id 3 has
    // contributed 300 and deposited 4,500,000. The title is looked up in the club's ranks, so
    // those must be filled first and the rank must be an index into them. Whoever is added was
    // last seen ten minutes ago unless the caller changes it.
    NClubMember& AddMember(int64_t id, const std::string& nick, int32_t rank) {
        return club().roster.emplace_back(NClubMember{.id = id,
                                                      .contribution = id * 100,
                                                      .netWorth = id * 123'456'789,
                                                      .earned = 54'000,
                                                      .deposited = id * 1'500'000,
                                                      .seen = NetUi::Now() - 600,
                                                      .nick = nick,
                                                      .title = club().ranks[size_t(rank)],
                                                      .rank = rank,
                                                      .level = 30});
    }
    // Opens the app if it is not in front, then pushes the club's page anew even when one is
    // already open, so that changes made since the last call are seen. The section is chosen by
    // its visible name.
    void Show(const std::string& section) {
        if (Phone::CurrentApp() != AppId::Clubs) {
            Phone::I->OpenApp(AppId::Clubs);
            driver.Wait(0.6);
        }
        Phone::I->View()->Push("Клуб", ClubsApp::MyClub);
        driver.Wait(0.6);
        driver.Tap(section);
        driver.Wait(0.6);
    }
    std::shared_ptr<NClubsRes> reply = std::make_shared<NClubsRes>();
};

}  // namespace

TEST_F(OwnClubPage, OffersWhatTheRankAllows) {
    struct Right {
        const char *section, *button;
        // The lowest and the highest rank that see the button, both included.
        int32_t from, to;
    };
    // Rows of one section stand together, so that each section is opened once per rank. The two
    // rows about buying are opposites: whoever may not buy the taxi company reads its price where
    // the others find the button.
    constexpr Right rights[] = {
        {"Обзор", "Прокачать до 7 уровня", OwnClub::Vice, OwnClub::President},
        {"Обзор", "Настройки клуба", OwnClub::Vice, OwnClub::President},
        {"Обзор", "Распустить клуб", OwnClub::President, OwnClub::President},
        {"Обзор", "Выйти из клуба", OwnClub::Newcomer, OwnClub::President},
        {"Общак", "Внести", OwnClub::Newcomer, OwnClub::President},
        {"Общак", "Выплатить", OwnClub::Treasurer, OwnClub::President},
        {"Общак", "Изменить", OwnClub::President, OwnClub::President},
        {"Бизнесы", "Купить за", OwnClub::Vice, OwnClub::President},
        {"Бизнесы", "Цена 80 000 000 ₽", OwnClub::Newcomer, OwnClub::Treasurer},
        {"Состав", "Неактивные участники", OwnClub::Vice, OwnClub::President},
    };
    for (int32_t rank = OwnClub::Newcomer; rank <= OwnClub::President; rank++) {
        club().myRank = rank;
        // Emptied for each rank, so that even the first section is opened again and drawn for the
        // new rank.
        std::string open;
        for (auto& right : rights) {
            if (open != right.section) Show(open = right.section);
            // Checks both ways at once: the button must be there within the range and missing
            // outside it. A treasurer, for instance, sees "Выплатить" but not "Купить за".
            EXPECT_EQ(driver.Sees(right.button), rank >= right.from && rank <= right.to)
                << right.button << " at rank " << rank;
        }
    }
}

TEST_F(OwnClubPage, SaysWhoIsAwayAndLetsThemBeRemoved) {
    // Boris is the third one added. This reference must not be used once AddMember is called
    // again, since the roster may then move.
    auto& boris = club().roster[2];
    // Five seconds short of two days still counts as present, and five seconds beyond counts as
    // away. The margin keeps the time the test itself takes from tipping the result.
    boris.seen = NetUi::Now() - 2 * Day + 5;
    Show("Состав");
    EXPECT_FALSE(driver.Sees("· не заходил"));
    EXPECT_TRUE(driver.Sees("> 2 дн. · 0"));
    boris.seen = NetUi::Now() - 2 * Day - 5;
    // Whoever is online is not away, however old his last visit is.
    boris.online = true;
    Show("Состав");
    EXPECT_FALSE(driver.Sees("· не заходил"));
    boris.online = false;
    // Ids 10 to 20 make eleven newcomers last seen one second after the epoch, long ago by any
    // measure. With Boris that makes twelve to remove.
    for (int64_t id = 10; id < 21; id++)
        AddMember(id, "Игрок" + std::to_string(id), OwnClub::Newcomer).seen = 1;
    AddMember(30, "Второй вице", OwnClub::Vice).seen = 1;  // not below the player
    Show("Состав");
    EXPECT_TRUE(driver.Sees("Участник · не заходил 2 дн."));
    driver.Tap("> 2 дн. · 12");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Исключить неактивных (12)?"));
    // Eight names are written out, Boris and players 10 to 16, and the remaining 12 - 8 = 4 are
    // given as a number.
    EXPECT_TRUE(driver.Sees("Борис, Игрок10, Игрок11, Игрок12, Игрок13, Игрок14, Игрок15, Игрок16 и ещё 4."));
}

// The viewer is a vice-president, so he may give Boris a rank below his own but not his own rank,
// and the president's post is not his to hand over.
TEST_F(OwnClubPage, OpensAMemberForThoseAboveHim) {
    Show("Состав");
    driver.Tap("Борис");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Казначей · выплаты из общака"));
    EXPECT_TRUE(driver.Sees("Стажёр · испытательный срок"));
    EXPECT_FALSE(driver.Sees("Вице-президент · бизнесы"));
    EXPECT_FALSE(driver.Sees("Передать пост президента"));
    Phone::I->Back();
    driver.Wait(0.6);
    driver.Tap("Анна <b>");  // the president: only his profile
    driver.Wait(0.6);
    EXPECT_FALSE(driver.Sees("Исключить из клуба"));
}

TEST_F(OwnClubPage, WhoeverLeavesReadsThatHisMoneyStays) {
    // The highest rank gets the same warning as a plain member: leaving does not give the deposits
    // back to either.
    for (const int32_t rank : {OwnClub::Member, OwnClub::President}) {
        club().myRank = rank;
        Show("Обзор");
        driver.Tap("Выйти из клуба");
        driver.Wait(0.6);
        EXPECT_TRUE(driver.Sees("Взносы останутся в общаке.")) << rank;
        // Backs out of the question, so that the next round starts from the club's page and the
        // player is still in the club.
        driver.Tap("Отмена");
        driver.Wait(0.6);
    }
}
