// What the settings' pages change on the phone.
#include "Apps/Settings/SettingsApp.h"
#include "Core/Walls.h"
#include "Engine/Audio.h"
#include "UI/Phone/Music.h"
#include "UI/Phone/Sfx.h"
#include "phone_in_hand.h"

// Flips switches on the settings' pages by touch and then looks at what the rest of the phone
// does: notes, music, brightness, wallpaper. Open unlocks the phone and shows one page directly;
// Flip then finds a switch by the title of its row, so the page must be open before it is called.
class SettingsSwitches : public PhoneInHand {
  protected:
    void Open(Ui::Build page) {
        Unlock();
        OpenPage(std::move(page), AppId::Settings);
    }
    // Climbs from the text to the nearest ancestor that holds a Toggle; null if the title is not
    // on the screen or no ancestor has one.
    ObjectRef Switch(const std::string& title) {  // in the row with this title
        auto row = ScreenReader::FindText(title);
        while (row && !row->FindDeep("Toggle")) row = row->Parent();
        return row ? row->FindDeep("Toggle") : nullptr;
    }
    void Flip(const std::string& title) {
        driver.Wait(5);  // no banner is in the way
        ScreenReader::BringIntoView(*Switch(title));
        driver.Wait(1);  // the page may spring back
        auto canvas = U::RootCanvas(Phone::I);
        // The switch is looked up again because scrolling has moved it. Its pixels are divided by
        // the canvas scale, then y is flipped, as the driver counts from the top.
        const auto middle = ScreenReader::PixelOf(*Switch(title)) * (1 / canvas->ScaleFactor());
        driver.Tap(Engine::Vec2{middle.x, canvas->Size().y - middle.y});
        driver.Wait(0.5);
    }
};

TEST_F(SettingsSwitches, ANewPlayerMayHearOfFinishedRepairs) {
    Game::MigrateNotify138();  // as every new player's record begins
    // The old notes are cleared first, so any note left afterwards comes from this call.
    auto heard = [&](AppId app, const std::string& title) {
        Game::S->notes.clear();
        Game::Notify(app, title, "Текст");
        return !Game::S->notes.empty();
    };
    EXPECT_FALSE(heard(AppId::Sto, "Работы завершены"));
    Open(SettingsApp::Notifications);
    Flip("СТО");
    EXPECT_TRUE(heard(AppId::Sto, "Работы завершены"));
    EXPECT_FALSE(heard(AppId::Bank, "Новый штраф"));
    Flip("Штрафы");
    EXPECT_TRUE(heard(AppId::Bank, "Новый штраф"));
    Flip("СТО");
    EXPECT_FALSE(heard(AppId::Sto, "Работы завершены"));
}

TEST_F(SettingsSwitches, WithoutSoundsThePhonesMusicIsSilent) {
    const auto music = Engine::App::FindAnywhere<PhoneMusic>();
    const auto tone = Sfx::Tone("music", {440}, 1, 0.3f, 1, false);
    const auto becomes = [&](bool audible) {
        return driver.WaitFor([&] {
            // The clip is filled in on every poll, so a source that appears late gets one too.
            for (auto& source : music->object().GetInside<Engine::AudioSource>())
                if (source->loop && !source->clip) source->clip = tone;  // its own is made for players only
            return music->Audible() == audible;
        });
    };
    ASSERT_TRUE(becomes(true));
    Open(SettingsApp::Sounds);
    Flip("Звуки");
    EXPECT_TRUE(becomes(false));
    Flip("Звуки");
    EXPECT_TRUE(becomes(true));
}

TEST_F(SettingsSwitches, TheScreenNeverGoesDark) {
    Open(SettingsApp::Display);
    const auto track = Named("Track")->rect.WorldBounds();
    const float height = U::RootCanvas(Phone::I)->Size().y;
    // Drags from the middle of the track to x = 2, by the screen's left edge; the brightness stops
    // at 0.25 instead of reaching zero.
    driver.Swipe({track.x + track.w / 2, height - track.y - 6}, {2, height - track.y - 6}, 0.3);
    EXPECT_EQ(Game::S->brightness, 0.25f);
    Flip("Экономия заряда");
    EXPECT_EQ(Engine::Prefs::Number("vendaro_fps60"), 1);
}

TEST_F(SettingsSwitches, AWallpaperHangsAtOnce) {
    Open(SettingsApp::Wallpapers);
    driver.Tap("Графит");
    driver.Wait(0.6);
    EXPECT_EQ(Phone::I->wallpaper->Get<Engine::Image>()->GetSprite(), Art::Wallpaper(4));
    EXPECT_EQ(Phone::CurrentApp(), AppId::Settings);
    EXPECT_TRUE(driver.Sees("Обои установлены"));
}

TEST_F(SettingsSwitches, TheBackKeyClosesTheRulesAndNothingBeneath) {
    Unlock();
    Phone::I->OpenApp(AppId::Settings);
    driver.Wait(0.8);
    driver.Tap("Правила игры");
    driver.Wait(0.6);
    ASSERT_TRUE(Terms::Open());
    driver.Key(Engine::Key::Escape);
    driver.Wait(0.6);
    EXPECT_FALSE(Terms::Open());
    // Had Escape gone through to the app as well, Settings would be closed here.
    EXPECT_EQ(Phone::CurrentApp(), AppId::Settings);
}
