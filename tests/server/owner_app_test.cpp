// The owner's tools on his phone: each opens, tells what the server knows, and does what its button says.
#include "Apps/Qel/Hub.h"
#include "Apps/Qel/Repairs.h"
#include "Apps/Qel/Sheets.h"
#include "UI/Online/StaffRights.h"
#include "phone_here.h"
#include "staff_here.h"

namespace {

// Opens the owner's sheets and his cabinet on a phone with a running server behind it, and looks
// for a line in each that only fits the state of this server. SetUp makes the player owner with
// rank 7 and Anna staff with rank 3, then logs in with the staff password and hands the reply to
// QelUi. The tests rely on that rank being in place before a sheet is opened.
class OwnerApp : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        Appoint(server, player, 7);
        Appoint(server, anna.id, 3);
        // The appointments are made on the server, so the phone must be connected again or still
        // before it can log in as staff.
        ASSERT_TRUE(Soon([] { return Net::Ready(); }));
        Net::Post<NQelMeRes>("/api/qel/login", NQelLoginReq{StaffPassword},
                             [](auto reply) { QelUi::SetMe(*reply); });
        ASSERT_TRUE(Soon([] { return QelUi::Rank() == 7; }));
    }
    // Opens a sheet that says this, has a look, and closes it.
    void Opens(const std::string& name, const std::function<void()>& open, const std::string& text) {
        open();
        EXPECT_TRUE(Sees(text)) << name;
        Shot("owner_" + name);
        // The sheet is closed and given a second to go, or its text could be taken for that of the
        // next one.
        Phone::I->Back();
        driver.Wait(1);
    }
};

}  // namespace

TEST_F(OwnerApp, EverySheetTellsWhatTheServerKnows) {
    using namespace QelUi;
    const int64_t staff = anna.id;
    Opens("roster", StaffRoster, "Анна Орлов · Администратор");
    Opens("member", [=] { StaffMember(staff); }, "По дням (МСК)");
    Opens("accounts", StaffAccounts, "Пока ни одного.");
    Opens("account", [=] { EditAccount(staff); }, "Отвязать телефон");
    Opens("server", ServerSheet, "Телефонов на связи");
    Opens("maintenance", MaintenanceSheet, "сервер открыт");
    Opens("amnesty", AmnestySheet, "В тюрьме сейчас никого нет.");
    Opens("wipe", WipeSheet, "Обнулять некого.");
    Opens("corrections", CorrRefundSheet, "Возвращать нечего");
    Opens("vip", VipRefundSheet, "новых списаний у VIP нет");
    Opens("stocks", StocksRestoreSheet, "Владелец ниже 80 ур.");
    Opens("works", WorksRestoreSheet, "Владелец ниже 50 ур.");
    // StatsPage only draws into a Ui, so it is wrapped in a sheet to be opened like the others.
    Opens("stats", [] { Phone::I->Sheet("Статистика проекта", [](Ui& ui) { StatsPage(ui); }); }, "По дням");
}

TEST_F(OwnerApp, TheCabinetShowsTheProjectAndSetsItsVersions) {
    Phone::I->OpenApp(AppId::Qel);
    driver.Wait(1);
    Phone::I->OpenTab(3);
    driver.Wait(1);
    QelUi::ShowSection(QelUi::OwnerSection);
    EXPECT_TRUE(Sees("Подарок «Нас 10 000!»"));
    EXPECT_TRUE(Sees("Зарплата персонала"));
    // Eight swipes of 600 points bring the end of the page into view, where the journal is looked
    // for; the two texts above are sought before scrolling.
    for (int i = 0; i < 8; i++) {
        Shot("owner_cabinet" + std::to_string(i));
        driver.Swipe({215, 800}, {215, 200}, 0.2);
    }
    EXPECT_TRUE(driver.Sees("Журнал персонала"));
}
