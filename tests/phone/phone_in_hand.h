// A phone in hand: every test begins with a new registered player, an empty folder and the lock screen.
#pragma once
#include <gtest/gtest.h>

#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Prefs.h"
#include "Game/Model.h"
#include "Game/Player/Registration.h"
#include "Game/Save/Save.h"
#include "Start/Apps.h"
#include "Start/Driver/Driver.h"
#include "Start/Driver/ScreenReader.h"
#include "UI/FirstRun/Terms.h"
#include "UI/Online/WhatsNew.h"
#include "UI/Phone.h"
#include "UI/Phone/AppView.h"
#include "UI/Phone/SheetView.h"
#include "engine_once.h"

class PhoneInHand : public testing::Test {
  protected:
    void SetUp() override {
        Engine::Prefs::Save();  // nothing writes into the folder while it goes
        std::filesystem::remove_all(TestFolder());
        std::filesystem::create_directories(TestFolder());
        Engine::Prefs::Load();
        Terms::Accept();
        WhatsNew::MarkSeen();
        Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
        Game::S->tutor = 99;  // no mentor stands in the way
        Game::S->notes.clear();
        Game::S->notify138 = true;  // notes of all apps are shown
        Game::SaveNow();
        StartPhone();
        driver.Wait(0.1);
    }
    void TearDown() override {
        for (auto& putBack : replaced) putBack();
        if (Phone::I) Phone::I->object().Destroy();
        driver.Wait(0);
        Game::SaveNow();  // nothing of this player is written later
    }

    void Unlock() {
        Phone::I->Unlock();
        driver.Wait(0.6);
    }
    // A page of the test's own, on top of an open app.
    void OpenPage(Ui::Build build, AppId app = AppId::Garage) {
        Phone::I->OpenApp(app);
        driver.Wait(0.6);
        Phone::I->View()->Push("Проба", std::move(build));
        driver.Wait(0.6);
    }
    // Two quick taps on the uppermost text that begins so: the second finds what the first has brought there.
    void TapTwice(const std::string& text, double between = 0.35) {
        auto first = [&]() -> ObjectRef {
            for (auto& item : ScreenReader::Look())
                if (item.text.starts_with(text)) return item.object;
            return nullptr;
        };
        ASSERT_TRUE(first()) << text;
        ScreenReader::BringIntoView(*first());
        driver.Wait(0.5);
        const auto canvas = U::RootCanvas(Phone::I);
        const auto middle = ScreenReader::PixelOf(*first()) * (1 / canvas->ScaleFactor());
        const Engine::Vec2 place{middle.x, canvas->Size().y - middle.y};
        driver.Tap(place);
        driver.Wait(between);
        driver.Tap(place);
        driver.Wait(0.6);
    }
    // Another answer to a hook, until the test ends.
    template <class T>
    void Replace(T& hook, std::type_identity_t<T> answer) {
        replaced.push_back([&hook, was = std::exchange(hook, std::move(answer))] { hook = was; });
    }
    ObjectRef Named(const std::string& name) { return ScreenReader::FindName(name); }

    Driver driver;

  private:
    std::vector<std::function<void()>> replaced;
};
