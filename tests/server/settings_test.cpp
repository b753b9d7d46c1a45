// The settings with a real server behind them.
#include "Apps/Settings/SettingsApp.h"
#include "Core/Walls.h"
#include "Engine/Files.h"
#include "Engine/Picker.h"
#include "Engine/Texture.h"
#include "Game/Model.h"
#include "Net/Sync/CloudSave.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone/AppView.h"
#include "phone_here.h"

// Drives the settings screens of a phone whose server is real: a test opens a sheet or page, taps
// what a player would read there, and compares the answer on the screen with Game::S and with what
// the server holds. Retype and Saving work on the name sheet, which must be open and settled
// before they are called. The tests reach into the server's tables where the phone's own word
// would prove too little.
class SettingsOnline : public PhoneHere {
  protected:
    // As if the player had typed it into the field that shows `old`
    void Retype(const std::string& old, const std::string& name) {
        driver.Tap(old);
        driver.Wait(0.5);
        // Twelve presses are enough for the longest text replaced here, the eight letters of
        // "Игоревич"; a longer one would leave a rest beside the new name.
        for (size_t i = 0; i < 12; i++) driver.Key(Engine::Key::Backspace);
        driver.Type(name);
        driver.Tap("Готово");
        driver.Wait(0.5);
    }
    // A refusal comes as text on the screen just as success does, so the caller says which of them
    // it expects.
    bool Saving(const std::string& answer) {
        driver.Tap("Сохранить");
        return Sees(answer);
    }
    // An empty part keeps its separator: without a patronymic the result is "Максим|Орлов|".
    std::string Name() { return Game::S->firstName + "|" + Game::S->lastName + "|" + Game::S->middleName; }
};

TEST_F(SettingsOnline, ANameIsCheckedHereAndThere) {
    SettingsApp::NickSheet();
    driver.Wait(0.8);
    EXPECT_TRUE(Saving("Ничего не изменилось"));
    Retype("Игоревич", "Л");
    EXPECT_TRUE(Saving("Отчество — от 2 букв или пустое"));
    // The refusal has left the sheet open, so the field with "Л" is found without opening it
    // again. One letter is too short, none at all is allowed.
    Retype("Л", "");
    EXPECT_TRUE(Saving("Отчество изменено"));
    EXPECT_EQ(Name(), "Максим|Орлов|");

    auto rename = [&](const char* from, const char* to, const char* answer) {
        SettingsApp::NickSheet();
        driver.Wait(0.8);
        Retype(from, to);
        EXPECT_TRUE(Saving(answer));
    };
    rename("Максим", "Я", "Имя и фамилия — от 2 букв");
    Retype("Я", "Пётр");
    EXPECT_TRUE(Saving("Ник изменён"));
    // Asked by Anna's phone, so the server's copy is what counts here, not the name this phone
    // keeps.
    EXPECT_EQ(anna.Get<NPlayerRes>("/api/players/" + std::to_string(player)).player->nick, "Пётр Орлов");
    rename("Пётр", "Иван", "Ник можно менять раз в сутки");
    // The refused "Иван" must not stay behind in the local game either.
    EXPECT_EQ(Name(), "Пётр|Орлов|");
}

TEST_F(SettingsOnline, SavedMeansThatTheServerHasIt) {
    server.Data().Run("UPDATE accounts SET login = 'maksim' WHERE id = ?", player);
    CloudSave::Account = nullptr;  // asks for it anew
    Phone::I->OpenApp(AppId::Settings);
    driver.Wait(0.6);
    Phone::I->View()->Push("Онлайн", SettingsApp::Online);
    EXPECT_TRUE(Sees("Логин: maksim"));
    CloudSave::Upload(true);  // the one that runs by itself now and then
    // Raised after the upload above, so the server is one level behind unless the tap really sends
    // a new copy.
    Game::S->level++;
    driver.Tap("Облачное сохранение");
    EXPECT_TRUE(Sees("Прогресс сохранён на сервере"));
    EXPECT_EQ(server.Data().Find("SELECT level FROM saves").Number(0), Game::S->level);
}

TEST_F(SettingsOnline, APhotoBecomesTheWallpaper) {
    Art::ReadCustomWall();  // none in this folder
    const auto file = TestFolder() + "/photo.png";
    auto choose = [&](const std::string& bytes) {
        Engine::Files::Write(file, bytes);
        Engine::Picker::Offer(file);
        Phone::I->OpenApp(AppId::Settings);
        driver.Wait(0.6);
        Phone::I->View()->Push("Обои", SettingsApp::Wallpapers);
        driver.Wait(0.6);
        driver.Tap("Своё фото из галереи");
    };
    // The signature of a GIF with no picture after it.
    choose("GIF89a");
    EXPECT_TRUE(Sees("Это не изображение"));
    // Four bytes a pixel: 300 × 200 × 4 = 240,000, all of the value 200.
    choose(Engine::Pictures::EncodePng({300, 200, std::vector<uint8_t>(300 * 200 * 4, 200)}));
    EXPECT_TRUE(Sees("Обои установлены"));
    EXPECT_EQ(Game::S->wallpaper, Art::CustomWall);
    driver.Wait(0.6);
    Phone::I->View()->Push("Обои", SettingsApp::Wallpapers);
    EXPECT_TRUE(Sees("Сейчас на экране"));
    Shot("own_wallpaper");
}

TEST_F(SettingsOnline, ADeletedAccountLeavesANewPhone) {
    SettingsApp::DeleteEverything();
    // The second question follows the first, so the order of the buttons matters, and each gets
    // half a second to appear.
    for (auto* button : {"Продолжить", "Удалить навсегда"}) {
        driver.Wait(0.5);
        driver.Tap(button);
    }
    EXPECT_TRUE(Sees("Аккаунт удалён"));
    EXPECT_FALSE(Game::S->registered);
    EXPECT_FALSE(server.Data().Find("SELECT 1 FROM accounts WHERE id = ?", player));
}
