// What the screens of the server link say, without a server.
#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Channels.h"
#include "Net/Link/ConnDiag.h"
#include "Net/Link/Link.h"
#include "Net/Link/Session.h"
#include "Net/Link/Versions.h"
#include "UI/Online/NetHelp.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/NickLook.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Online/StatusScreens.h"
#include "phone_in_hand.h"

namespace {

// Puts the state that a server would bring straight into Net and ConnDiag, builds the screens from
// it and reads what they say. The screens are mostly built on the phone's netGate and kept in the
// fixture's reference, so that the end of a test can remove them. That state is global and
// outlives a test, so it is reset before the phone itself is taken down. Tests of plain texts,
// ranks and garage order need no phone and stand outside the fixture.
class LinkScreens : public PhoneInHand {
  protected:
    void TearDown() override {
        if (screen) screen->Destroy();
        Net::Maintenance = Net::Busy = Net::Up = false;
        Net::MaintenanceText = Net::LastError = Net::LastHttp = Net::BanReason = "";
        Net::BanUntil = 0;
        Net::Me = nullptr;
        Net::VersionInfo = nullptr;
        ConnDiag::Steps.clear();
        PhoneInHand::TearDown();
    }
    ObjectRef screen;
};

// Only the sender and the text matter to the tests; the sender's id decides how a message is
// drawn.
NMsg Message(int64_t from, const std::string& text) { return {.from = from, .nick = "Анна", .text = text}; }

}  // namespace

TEST(NetUiTexts, AreWhatPlayersRead) {
    EXPECT_EQ(Fmt::PhoneNumber("89211234567"), "+7 921 123-45-67");
    // Ten digits without the leading 8 are left as they are.
    EXPECT_EQ(Fmt::PhoneNumber("9211234567"), "9211234567");
    const auto regions = static_cast<int32_t>(Data::Regions().size());
    // One step beyond either end of the table. The two texts are joined, so between them they must
    // say the country just once.
    for (int32_t outside : {-1, regions})
        EXPECT_EQ(NetUi::RegionName(outside) + NetUi::City(outside), "Россия");
    struct {
        int32_t form;
        const char *name, *title;
    } titles[] = {
        {3, " ООО Ромашка ", "ООО Ромашка"}, {3, "Ромашка", "ООО «Ромашка»"}, {2, "Орлов", "ИП Орлов"},
        {1, "Орлов", "Самозанятый"},         {0, "Орлов", "Физлицо"},         {5, "", "ООО"}};
    // The name is trimmed, and a form already written in it is not added again. Forms 1 and 0
    // ignore the name, and an empty name leaves the bare form.
    for (auto& t : titles) EXPECT_EQ(NetUi::BizTitle(t.form, t.name), t.title);
    EXPECT_EQ(NetUi::Seen({}), "давно");
    // 300 seconds are 5 minutes; a no-break space keeps the number and its unit on one line.
    EXPECT_EQ(NetUi::Seen({.lastSeen = NetUi::Now() - 300}), "был(а) 5\u00A0мин назад");
    // A time ahead of this clock counts as now, not as a negative age.
    EXPECT_EQ(NetUi::Ago(NetUi::Now() + 1000), 0);
}

TEST(NetUiTexts, StaffRanks) {
    struct {
        int32_t sr, sl, rank;
    } cases[] = {{0, 3, 3}, {2, 0, 5}, {5, 0, 0}, {4, 0, 7}, {1, 4, 4}, {0, 0, 0}};
    // With sr at 0 the rank is sl itself. Otherwise sr decides: 2 gives 5 and 4 gives 7, three
    // more each, while 5 is out of range and gives no rank.
    for (auto& c : cases) EXPECT_EQ(NickLook::Pos(c.sr, c.sl), c.rank);
    EXPECT_EQ(NickLook::RankName(6, true), "Зам. Гл. Администратора");
    EXPECT_EQ(NickLook::RankName(5, true), "Ст. Администратор");
    // Ranks just outside 1 to 7 have no name; the joined string is empty only if both are.
    EXPECT_EQ(NickLook::RankName(0) + NickLook::RankName(8), "");
    EXPECT_EQ(NickLook::NameColor(-3), NickLook::NameColor(3));
}

TEST(PublicGarage, ShowsRareAndDearCarsFirst) {
    auto& models = Data::Cars();
    auto find = [&](auto fits) {
        // Gives the row of the first model that fits, so the test does not depend on the order of
        // the table.
        return static_cast<int32_t>(std::ranges::find_if(models, fits) - models.begin());
    };
    const int32_t plain = find([](auto& m) { return m.kind == 0 && m.excl == 0; }),
                  rare = find([](auto& m) { return m.kind == 0 && m.excl > 0; }),
                  truck = find([](auto& m) { return m.kind != 0; });
    NGarage garage;
    auto add = [&](int64_t id, int32_t model, int64_t value, bool gold = false) {
        garage.cars.push_back({.id = id, .gold = gold, .model = model, .value = value});
    };
    add(1, plain, 100);
    add(2, plain, 500);
    add(3, truck, 900);
    add(4, rare, 1);
    add(5, plain, 100);
    add(6, plain, 1, true);
    add(7, -1, 900);
    add(8, static_cast<int32_t>(models.size()), 900);
    std::string order;
    for (auto& car : NetUi::PubCars(garage)) order += std::to_string(car.id);
    // Gold comes first though it is worth 1, then the rare car, then the plain ones by value: 500,
    // and the two of 100 in the order they were added. The truck and the two cars whose rows lie
    // outside the table are left out.
    EXPECT_EQ(order, "64215");

    // A brand's design is known by its key; the row of an older phone may be any of them.
    const std::string key = "B3M1|0|1|245|3980000|2026|6.50|250|54|Волга|Атлант";
    const int32_t row = CustomCars::Index("B3M2|0|1|245|3980000|2026|6.50|250|54|Волга|Титан");
    // The first car has no row but brings its key, so it is found. The second has a valid row of a
    // brand's design but no key to prove which design was meant, so it is dropped.
    garage.cars = {{.id = 1, .model = -1, .cm = key}, {.id = 2, .model = row}};
    const auto shown = NetUi::PubCars(garage);
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_EQ(Data::At(Data::Cars(), shown[0].model).name, "Волга Атлант");
}

TEST_F(LinkScreens, ABanCountsDown) {
    struct {
        int64_t left;
        const char* timer;
    } cases[] = {{86400, "1 д 00:00:00"}, {86399, "23:59:59"}, {59, "0:00:59"}, {0, "0:00:00"}};
    // A full day brings in the count of days; one second less is shown in hours, which are not
    // padded below ten. An end equal to the present still shows zeros.
    for (auto& c : cases) {
        Net::BanUntil = NetUi::Now() + c.left;
        screen = NetUi::BanScreen(Phone::I->netGate);
        EXPECT_TRUE(driver.Sees(c.timer)) << c.timer;
        EXPECT_TRUE(driver.Sees("Решение администрации QEL"));
        screen->Destroy();
    }
    // Dividing and multiplying by 86400 rounds down to midnight UTC. Moscow is three hours ahead,
    // so 21:30 becomes 00:30 of the next day.
    Net::BanUntil = 1'800'000'000 / 86400 * 86400 + 21 * 3600 + 1800;  // 21:30 UTC
    screen = NetUi::BanScreen(Phone::I->netGate);
    EXPECT_TRUE(driver.Sees("в 00:30 МСК"));
    screen->Destroy();
    // Zero does not mean a ban that is over but one without an end, unlike the case above where
    // the end is the present moment.
    Net::BanUntil = 0;
    screen = NetUi::BanScreen(Phone::I->netGate);
    EXPECT_TRUE(driver.Sees("∞"));
    EXPECT_EQ(Named("Fill")->rect.Width(), 260);
}

TEST_F(LinkScreens, TheHelpBotNamesTheLikelyCause) {
    // The advice is chosen by the wording of the last error, so a change in these phrases has to
    // be made on both sides.
    Net::LastError = "Доступ с этого телефона заблокирован администрацией";
    EXPECT_TRUE(NetHelp::Advice().starts_with("Связь с сервером в порядке, но вход закрыт"));
    Net::LastError = "Регистрация временно закрыта";
    EXPECT_TRUE(NetHelp::Advice().starts_with("Связь в порядке, но регистрация"));
    Net::LastError = "Сервер вас не понял: у него старая версия или другой ключ";
    EXPECT_TRUE(NetHelp::Advice().starts_with("Связь в порядке, но у сервера старая версия"));
    // Maintenance goes before the last error, which is still set from the step above.
    Net::Maintenance = true;
    Net::MaintenanceText = "До <b>18:00";
    EXPECT_TRUE(NetHelp::Advice().ends_with("закончатся.\nДо <b>18:00"));
    screen = NetUi::MaintenanceScreen(Phone::I->netGate);
    EXPECT_TRUE(driver.Sees("До <b>18:00"));  // not a tag
}

TEST_F(LinkScreens, TheCheckShowsItsSteps) {
    using ConnDiag::Step;
    screen = U::Stretch(U::New("Host", Phone::I->netGate));
    U::VL(screen, 0);
    NetUi::DiagCard(screen, Theme::Default());
    EXPECT_TRUE(driver.Sees("Проверка запустится сама после второй неудачной попытки входа"));
    // Nine steps are more than the card shows: it has room for the first seven, Шаг0 to Шаг6.
    for (int i = 0; i < 9; i++) ConnDiag::Steps.push_back({.name = "Шаг" + std::to_string(i)});
    // One letter over the limit: 44 are kept and an ellipsis follows. The next step has exactly 44
    // and stays whole.
    ConnDiag::Steps[0].detail = std::string(45, 'x');
    ConnDiag::Steps[1] = {.name = "DNS", .detail = std::string(44, 'y'), .state = Step::Failed, .ms = 12};
    // The card was built while there were no steps, so it has to notice them by itself in this
    // time.
    driver.Wait(0.5);
    auto text = [&](int step) {
        return Named("Step" + std::to_string(step))->Child(1)->Get<Engine::Text>()->GetText();
    };
    EXPECT_EQ(text(0), "<b>Шаг0</b>  · " + std::string(44, 'x') + "…");
    // The time is shown for the step that has one; the step above, with none set, goes without it.
    EXPECT_EQ(text(1), "<b>DNS</b>  12 мс  · " + std::string(44, 'y'));
    EXPECT_TRUE(driver.Sees("Шаг6"));
    EXPECT_FALSE(driver.Sees("Шаг7"));
}

TEST_F(LinkScreens, TheBadgeFitsTheServersName) {
    screen = U::New("Host", Phone::I->netGate);
    U::Place(screen, 0.5f, 0.5f, 0, 0, 400, 100);
    U::VL(screen, 0);
    auto badge = NetUi::ServerBadge(screen, true);
    driver.Wait(0.1);
    EXPECT_TRUE(driver.Sees(Net::ServerName() + " · нет связи"));
    // The name comes from the program and its length is not known here, so only the limits of the
    // width are checked.
    EXPECT_GE(badge->rect.Width(), 150);
    EXPECT_LE(badge->rect.Width(), 340);
    // Nothing is rebuilt after this; the badge must pick up the change itself.
    Net::Busy = true;
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees(Net::ServerName() + " · подключение…"));
}

TEST_F(LinkScreens, MessagesKeepTheirWritersWords) {
    // The id 7 decides whose messages are whose: 8 is somebody else, 7 the player, and 0 becomes a
    // system line.
    Net::Me = std::make_shared<NPlayer>(NPlayer{.id = 7});
    Unlock();
    OpenPage([](Ui& ui) {
        NetUi::Msg(ui, Message(8, "<color=#FF0000>Чужое"), U::Hex("#3390EC"), true);
        NetUi::Msg(ui, Message(7, "Моё"), U::Hex("#3390EC"), true);
        NetUi::Msg(ui, Message(0, std::string(200, 'w')), U::Hex("#3390EC"), true);
        NetUi::RankBadge(ui, 4);
    });
    EXPECT_TRUE(driver.Sees("<color=#FF0000>Чужое"));
    EXPECT_EQ(Named("Bubble")->rect.Width(), 90);
    // Two hundred letters without a space do not push the line beyond 320.
    EXPECT_EQ(Named("Sys")->rect.Width(), 320);
}

TEST_F(LinkScreens, SevenTapsOnTheServerAreNeededToBecomeADeveloper) {
    Unlock();
    // Switched off so that the right to developer mode depends on the player alone.
    Engine::Device::SetDevelopmentBuild(false);
    for (int i = 0; i < 7; i++) Net::DevTap();
    EXPECT_FALSE(Net::DevMode());  // not for players
    Net::Me = std::make_shared<NPlayer>(NPlayer{.id = 7, .role = 2});
    for (int i = 0; i < 6; i++) Net::DevTap();
    driver.Wait(2);  // too slow
    // The pause has started the count anew. If it had not, the first of these taps would have been
    // the seventh.
    for (int i = 0; i < 6; i++) Net::DevTap();
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Ещё 1…"));
    EXPECT_FALSE(Net::DevMode());
    Net::DevTap();
    EXPECT_TRUE(Net::DevMode());
    // Seven more taps switch the mode off again, which also leaves it off for later tests, as
    // TearDown does not touch it.
    for (int i = 0; i < 7; i++) Net::DevTap();
    EXPECT_FALSE(Net::DevMode());
}
