// What the phone tells of new versions: the notes after an update, and the page "Обновление ПО".
#include "Net/Link/Versions.h"
#include "UI/Online/Updater.h"
#include "UI/Phone/Hooks.h"
#include "phone_in_hand.h"

namespace {

using News = PhoneInHand;

// Checks two ways the phone tells of a version: the notes that come up once after an update, and
// the update page. That page depends on two globals, Net::VersionInfo and Net::UpdateRequired,
// which the tests set by hand in place of an answer from the server. TearDown puts both back, or a
// demanded update would reach into the next test. Show and BackKey wait 0.4 seconds after acting,
// so that the checks see the page after it has moved.
class UpdatePage : public PhoneInHand {
  protected:
    void TearDown() override {
        Net::VersionInfo = nullptr;
        Net::UpdateRequired = false;
        PhoneInHand::TearDown();
    }
    void Show(bool required) {
        Updater::Show(required);
        driver.Wait(0.4);
    }
    void BackKey() {
        driver.Key(Engine::Key::Escape);
        driver.Wait(0.4);
    }
};

}  // namespace

TEST_F(News, ComeOnceAfterEveryUpdate) {
    // A version other than Net::Version stands for the one played before the update. The new one
    // is stored while the notes are still open, so leaving the game at that point doesn't bring
    // them back.
    Engine::Prefs::Set("wn_seen", "1.7.5");
    Unlock();
    EXPECT_TRUE(driver.Sees("Версия " + Net::Version + " · новое"));
    EXPECT_EQ(Engine::Prefs::Text("wn_seen"), Net::Version) << "though it is still open";
    driver.Tap("Понятно");
    driver.Wait(0.5);
    Phone::I->ShowLock();
    Unlock();
    EXPECT_TRUE(Phone::I->OpenSheets().empty());
    // Now there is neither a remembered version nor a registered player: a newcomer gets no notes.
    Engine::Prefs::Delete("wn_seen");
    Game::S->registered = false;
    WhatsNew::AfterUnlock();
    EXPECT_TRUE(Phone::I->OpenSheets().empty());
}

TEST_F(UpdatePage, TellsWhatIsKnown) {
    Unlock();
    Show(false);
    EXPECT_TRUE(driver.Sees("Проверяем обновления…"));
    Net::VersionInfo = std::make_shared<NVersionRes>();
    Show(false);
    EXPECT_TRUE(driver.Sees("Установлена последняя версия игры."));
    Net::VersionInfo->available = true;
    // As latest isn't set here, the page has to take the number it shows from min.
    Net::VersionInfo->min = "1.9";  // the only one told
    Net::VersionInfo->notes = "<b>Новое</b>";
    Show(false);
    EXPECT_TRUE(driver.Sees("Вендаро Diza 1.9"));
    // The notes appear as plain text: the tags must be seen as letters and not turn into bold
    // type.
    EXPECT_TRUE(driver.Sees("<b>Новое</b>"));
    BackKey();
    EXPECT_FALSE(driver.Sees("Обновление ПО"));
}

TEST_F(UpdatePage, NamesTheNewVersionAsSoonAsItIsKnown) {
    // Nothing calls Show here. The flag alone must bring the page up, which says that it is
    // loading until VersionInfo arrives and then names the version unasked.
    Net::UpdateRequired = true;  // when the game starts, this is heard first
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("загружаем…"));
    Net::VersionInfo = std::make_shared<NVersionRes>();
    Net::VersionInfo->latest = "9.1";
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("9.1"));
}

TEST_F(UpdatePage, LetsNobodyPastADemandedUpdate) {
    Unlock();
    Replace(PhoneHooks::ServerScreens, {});  // the server's own word would soon lie over the page
    Net::VersionInfo = std::make_shared<NVersionRes>();
    Net::UpdateRequired = true;
    Show(true);
    EXPECT_FALSE(driver.Sees("Назад"));
    BackKey();
    EXPECT_TRUE(driver.Sees("Обновление ПО"));
    // Once the demand is lifted, a rebuild gives the open page its way back.
    Net::UpdateRequired = false;
    Updater::Rebuild();
    driver.Tap("Назад");
    driver.Wait(0.4);
    EXPECT_FALSE(driver.Sees("Обновление ПО"));
}
