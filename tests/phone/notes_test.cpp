// How the game tells the player: banners, the notification centre, and the screens that cover everything.
#include "Engine/Input.h"
#include "Game/Time/GameClock.h"
#include "UI/Phone/Hooks.h"
#include "UI/Reveal/BoxReveal.h"
#include "phone_in_hand.h"

using Banners = PhoneInHand;
using Center = PhoneInHand;

// Two notes sent together must queue. At 1 s the first stands alone; at 5 s it has gone and the
// second has its place, so a banner lives for less than five seconds.
TEST_F(Banners, ComeOneAfterAnother) {
    Unlock();
    Game::Notify(AppId::Market, "Первая", "Текст");
    Game::Notify(AppId::Garage, "Вторая", "Текст");
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees("Первая"));
    EXPECT_FALSE(driver.Sees("Вторая"));
    driver.Wait(4);
    EXPECT_FALSE(driver.Sees("Первая"));
    EXPECT_TRUE(driver.Sees("Вторая"));
}

TEST_F(Banners, OneThrownAwayDoesNotDriveOutTheNext) {
    Unlock();
    for (const char* title : {"Первая", "Вторая", "Третья"}) Game::Notify(AppId::Market, title, "Текст");
    driver.Wait(1);
    driver.Swipe({200, 60}, {200, 10}, 0.1);  // up and away
    driver.Wait(0.8);
    EXPECT_TRUE(driver.Sees("Вторая"));
    driver.Wait(2.4);  // by now the first one's time is over, not the second one's
    EXPECT_TRUE(driver.Sees("Вторая"));
    EXPECT_FALSE(driver.Sees("Третья"));
}

// They come a moment after the game's start, and lie below what is newer.
TEST_F(Center, NotesThatHaveWaitedStandOnTheLockScreenToo) {
    // The phone stays locked in this test, and each wait of 6 s outlasts a banner, so the text
    // seen at the end is the lock screen's list and not a banner.
    Game::Notify(AppId::Market, "Сейчас", "Текст");
    driver.Wait(6);
    Game::NotifyLate(AppId::Market, "Час назад", "Текст", Game::Now() - 3600);
    driver.Wait(6);  // its banner has gone
    EXPECT_TRUE(driver.Sees("Час назад"));
}

// A finger that catches the banner while it is still moving must take it over from the animation,
// drag it sideways, and let it spring back on release.
TEST_F(Banners, StayUnderTheFingerThatCatchesThem) {
    Unlock();
    Game::Notify(AppId::Market, "Первая", "Текст");
    driver.Wait(0.4);  // it still drops in
    auto banner = Named("Banner");
    auto finger = ScreenReader::PixelOf(*banner);
    float unit = U::RootCanvas(Phone::I)->ScaleFactor();
    // The finger is moved after each press, so the first of the eleven presses lands on the
    // starting place and the last lies 10 × 5 = 50 units to the left, which gives the -50 below.
    // The step is multiplied by the scale because the pointer is fed in pixels while the banner's
    // position counts canvas units.
    for (int i = 0; i < 11; ++i, finger.x -= 5 * unit) {
        Engine::Input::FeedPointer(0, finger, true);
        driver.Wait(0);
    }
    driver.Wait(0.3);
    EXPECT_NEAR(banner->rect.Position().x, -50, 1);
    Engine::Input::FeedPointer(0, finger, false);
    driver.Wait(0.4);
    // The return must end on exactly zero, not merely close to it, or the banner would stay a
    // little askew.
    EXPECT_EQ(banner->rect.Position().x, 0);
}

TEST_F(Banners, LeadOutOfWhatHidesApps) {
    Unlock();
    bool read = false;
    // One round: a bank note comes, is tapped, must bring the bank to the front, and the phone
    // goes home again. What lay over the apps before the call is looked at after it.
    const auto tapOne = [&] {
        Game::Notify(AppId::Bank, "Перевод", "Текст");
        driver.Wait(1);
        driver.Tap("Перевод");
        driver.Wait(1);
        EXPECT_EQ(Phone::CurrentApp(), AppId::Bank);
        Phone::I->GoHome();
        driver.Wait(1);
    };
    Terms::Show(Phone::I->onboard, {}, true, 1);
    tapOne();
    EXPECT_FALSE(Terms::Open());
    BoxReveal::Show({.car = std::make_shared<Car>()});
    tapOne();
    EXPECT_FALSE(BoxReveal::IsOpen());
    // Unlike the first call, this one is given a callback for the answer. A tap on a banner opens
    // the bank but must neither close the terms nor count as having read them.
    Terms::Show(Phone::I->onboard, [&] { read = true; });
    tapOne();
    EXPECT_TRUE(Terms::Open()) << "these want an answer";
    EXPECT_FALSE(read);
    // Nothing above has closed these terms, so the test does it before it ends.
    Terms::Close();
}

TEST_F(Banners, LeaveATapToWhatTheyComeToCover) {
    Unlock();
    Phone::I->OpenApp(AppId::Bank);
    driver.Wait(1);
    // Taken before the note is sent, so the place is surely that of the button which the banner is
    // about to cover.
    const auto home = ScreenReader::PixelOf(*ScreenReader::FindText("Домой"));
    Game::Notify(AppId::Market, "Первая", "Текст");
    // After 0.2 s the banner is still dropping in. A tap meant for the button beneath must reach
    // that button, so the app closes and the banner stays.
    driver.Wait(0.2);
    // Press and release are fed as raw input at the remembered pixel, so nothing looks for the
    // button again once the banner has begun to cover it.
    for (bool down : {true, false}) {
        Engine::Input::FeedPointer(0, home, down);
        driver.Wait(0.05);
    }
    driver.Wait(1);
    EXPECT_FALSE(Phone::CurrentApp());
    EXPECT_TRUE(driver.Sees("Первая"));
}

TEST_F(Banners, LeadToTheirAppWhenThePhoneIsOpen) {
    Game::Notify(AppId::Market, "Первая", "Текст");
    driver.Wait(1);
    driver.Tap("Первая");
    driver.Wait(0.6);
    EXPECT_FALSE(Phone::CurrentApp());  // locked: it only goes away
    Unlock();
    // With previews off the banner keeps its title but hides its text behind a general line, and a
    // tap must lead to the app all the same.
    Game::S->previews = false;
    Game::Notify(AppId::Market, "Вторая", "Текст");
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees("Нажмите, чтобы открыть"));
    driver.Tap("Вторая");
    driver.Wait(0.6);
    EXPECT_EQ(Phone::CurrentApp(), AppId::Market);
}

// Also from a page deep inside the app, or from another tab of it.
TEST_F(Banners, LeadToWhatTheyTellOf) {
    Unlock();
    // One row is a note and where it must lead: the sender, title and text, then the app that
    // opens and the tab that stands open in it. Sender and target may differ, and the text can
    // decide. "Продано игроку Анна" leads to the market, but to the live auction when its text
    // begins with "Аукцион:". An empty page belongs to an app without tabs.
    const struct {
        AppId app;
        const char *title, *text;
        AppId where;
        const char* page;
    } notes[] = {
        {AppId::Bank, "Кредит закрыт", "", AppId::Bank, ""},
        {AppId::Jobs, "Новый уровень 7!", "", AppId::Jobs, "Поиск"},
        {AppId::Market, "ReruDuvo", "Цена принята: 500 000 ₽ · Lada — оплатите машину", AppId::Market,
         "Сообщения"},
        {AppId::Market, "Продано игроку Анна", "Lada · +9 ₽ на счёт", AppId::Market, "Мои"},
        {AppId::Market, "Продано игроку Анна", "Аукцион: Lada · +9 ₽ на счёт", AppId::LiveAuction, "Мои"},
        {AppId::Biz, "Бизнес продадут 30.12 в 00:00 МСК", "«Кофейня»", AppId::Biz, "Бизнесы"},
        {AppId::Biz, "Госзаказ выполнен", "Автобусы: 2 шт., 9 ₽", AppId::Biz, "Тендеры"},
        {AppId::Biz, "Госзаказ выполнен", "«Завод»: Новый мост · +9 ₽ в кассу", AppId::Biz, "Бизнесы"},
        {AppId::Biz, "Помещение сдано фирме", "«Склад»", AppId::Estate, "Мои объекты"},
        {AppId::Chat, "Заявка в клуб отклонена", "«Волки»", AppId::Clubs, "Клубы"},
        {AppId::Logistic, "На базе стоят: 2", "", AppId::VodivOvod, "Диспетчер"},
        {AppId::Qel, "QEL: вам выдана машина", "", AppId::Garage, "Боксы"},
    };
    for (auto& note : notes) {
        SCOPED_TRACE(std::string(note.title) + " " + note.text);
        auto& app = *Phone::I->AppOf(note.where);
        // Start on the last tab, so that the tap has to choose the tab by itself. An app without
        // tabs would give 0 - 1 = -1, which max lifts to 0.
        app.Tab = std::max(0, static_cast<int>(app.Tabs().size()) - 1);
        OpenPage([](Ui& ui) { ui.Label("Глубоко внутри"); }, note.where);
        ASSERT_TRUE(driver.Sees("Глубоко внутри"));
        // The banner gets just the sender, title and text, so the way to the right page has to be
        // found from these three.
        Phone::I->ShowBanner(note.app, note.title, note.text);
        driver.Wait(0.6);
        driver.Tap(note.title);
        driver.Wait(0.6);
        EXPECT_EQ(Phone::CurrentApp(), note.where);
        EXPECT_FALSE(driver.Sees("Глубоко внутри"));
        // An app without tabs has nothing to index, so for it the right app without the test's own
        // page on top is enough.
        if (!app.Tabs().empty()) EXPECT_EQ(app.Tabs()[static_cast<size_t>(app.Tab)], note.page);
    }
}

// Notes are grouped by app, the group with the newest note on top, and a long group is cut short.
// Of the six garage notes the four newest show, 5 down to 2, while 1 is held back; both bank notes
// fit.
TEST_F(Center, GroupsNotesByAppAndClearsThem) {
    Unlock();
    for (int i = 0; i < 2; ++i) Game::Notify(AppId::Bank, "Банк " + std::to_string(i), "Текст");
    for (int i = 0; i < 6; ++i) Game::Notify(AppId::Garage, "Гараж " + std::to_string(i), "<b>Текст</b>");
    driver.Tap("Поиск");
    driver.Wait(0.6);
    // The tags must appear as they were typed: the text of a note is not read as markup.
    for (const char* shown : {"Гараж 5", "Гараж 2", "Банк 0", "<b>Текст</b>"})
        EXPECT_TRUE(driver.Sees(shown)) << shown;
    EXPECT_FALSE(driver.Sees("Гараж 1"));
    // World y grows upwards, so the lowest garage note shown still lies above the upper bank note.
    // The groups do not mix, though the bank's notes came first.
    EXPECT_GT(ScreenReader::FindText("Гараж 2")->rect.WorldBounds().y,
              ScreenReader::FindText("Банк 1")->rect.WorldBounds().y);
    driver.TapName("Clear");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Уведомления очищены"));
    // Clearing has to empty the player's own list too, or the notes would be back the next time
    // the centre is opened.
    EXPECT_TRUE(Game::S->notes.empty());
    EXPECT_FALSE(driver.Sees("Гараж 5"));
}

// The seams to the server link, with a test in its place.
class ServerScreens : public PhoneInHand {
  protected:
    // The hooks below ask for these flags anew each time, so a test can change the state of the
    // server while the phone runs.
    bool update = false, maintenance = false, usable = true;

    void SetUp() override {
        PhoneInHand::SetUp();
        // Makes a builder for a full-screen cover with one line of text. The builder keeps the
        // bare pointer it was given, which is sound for the literals passed here, and returns the
        // root of what it has built.
        auto screen = [](const char* text) {
            return [=](ObjectRef layer) {
                auto root = U::Stretch(U::New("Cover", layer));
                U::Stretch(U::TxtW(root, text, 20, Engine::White, Align::MiddleCenter, U::Wt::Bold));
                return root;
            };
        };
        // The order is the urgency: when both conditions hold, the update covers the phone and the
        // maintenance screen waits behind it.
        Replace(PhoneHooks::ServerScreens,
                {{[this] { return update; }, screen("Обновите игру")},
                 {[this] { return maintenance; }, screen("Технические работы"), true}});
        Replace(PhoneHooks::LinkUsable, [this] { return usable; });
        Replace(PhoneHooks::ShowOffline, screen("Нет связи"));
        Replace(PhoneHooks::HelpTitle, [] { return "Помощь"; });
        Replace(PhoneHooks::HelpText, [] { return "Проверьте интернет"; });
    }
};

TEST_F(ServerScreens, TheMostUrgentOneCoversThePhone) {
    Unlock();
    // An open sheet must be closed when a cover comes, not left waiting underneath it.
    Phone::I->Sheet("Лист", [](Ui&) {});
    update = maintenance = true;
    driver.Wait(0.1);
    EXPECT_TRUE(driver.Sees("Обновите игру"));
    EXPECT_FALSE(driver.Sees("Технические работы"));
    EXPECT_TRUE(Phone::I->OpenSheets().empty());
    // With the more urgent reason gone, the next one that still holds takes over without the phone
    // being free in between.
    update = false;
    driver.Wait(0.1);
    EXPECT_FALSE(driver.Sees("Обновите игру"));
    EXPECT_TRUE(driver.Sees("Технические работы"));
    EXPECT_TRUE(driver.Sees("Помощь"));
    maintenance = false;
    driver.Wait(0.1);
    EXPECT_FALSE(driver.Sees("Технические работы"));
}

TEST_F(ServerScreens, OfflineShowsAfterAWhileAndTellsOfTheReturn) {
    Unlock();
    driver.WaitFor([] { return Engine::Clock::Real() > 16; }, 60);  // past the first moments of the program
    usable = false;
    // A short break in the link is not worth a screen: nothing shows after 2.5 s, the cover is
    // there after 3.5 s, and the advice joins it by 11.5 s.
    driver.Wait(2.5);
    EXPECT_FALSE(driver.Sees("Нет связи"));
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees("Нет связи"));
    EXPECT_FALSE(driver.Sees("Проверьте интернет"));
    driver.Wait(8);
    EXPECT_TRUE(driver.Sees("Проверьте интернет"));
    Phone::I->Toast("Подключаемся…");  // lies beside the help, and goes in the same moment
    usable = true;
    driver.Wait(0.5);
    EXPECT_FALSE(driver.Sees("Проверьте интернет") || driver.Sees("Подключаемся…"));
    EXPECT_FALSE(driver.Sees("Нет связи"));
    EXPECT_TRUE(driver.Sees("Соединение восстановлено"));
}

// Two hooks throw whenever they are asked. The phone must go on running through that, and the save
// must still be written whole.
TEST_F(Center, AFailingFeatureKeepsNothingElseFromWorking) {
    Unlock();
    Replace(PhoneHooks::TickTutorial, [](ObjectRef) { throw std::runtime_error("обучение"); });
    // The return type has to be spelled out, since a lambda that does nothing but throw would be
    // taken to return void and would not fit the hook.
    Replace(PhoneHooks::TermsAccepted, []() -> bool { throw std::runtime_error("условия"); });
    Game::S->account = 777;
    Game::Notify(AppId::Market, "Заметка", "Текст");
    driver.Wait(16);
    Game::SaveNow();
    // Loading replaces what is in memory with what was saved, so the 777 below shows that the save
    // itself worked.
    Game::Load();
    EXPECT_EQ(Game::S->account, 777);
}
