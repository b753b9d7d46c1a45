// The player's own tracks: what is kept, in which order they play, and what a broken list costs.
#include "Apps/Radio/RadioApp.h"
#include "Engine/Files.h"
#include "Engine/Picker.h"
#include "Start/Driver/ScreenReader.h"
#include "UI/Music/MyMusic.h"
#include "phone_in_hand.h"
#include "source_file.h"

using namespace Engine;

class OwnMusic : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Files::RemoveFolder(Files::Data() + "/mymusic");
        MyMusic::Forget();
    }
    void TearDown() override {
        MyMusic::Forget();
        PhoneInHand::TearDown();
    }
    static bool Add(const std::string& name) {
        return MyMusic::Import(SourceFile("tests/engine/fixtures/tone.ogg"), name);
    }
};

TEST_F(OwnMusic, KeepsTracksAndTheirNamesOverARestart) {
    EXPECT_TRUE(Add("my_song_01.mp3"));
    EXPECT_TRUE(Add("___.ogg"));
    EXPECT_FALSE(MyMusic::Import(SourceFile("tests/engine/fixtures/film.webm"), "film.webm"));
    MyMusic::Forget();
    ASSERT_EQ(MyMusic::Tracks().size(), 2u);
    EXPECT_EQ(MyMusic::Tracks()[0].title, "my song 01");
    EXPECT_EQ(MyMusic::Tracks()[1].title, "Трек");

    const auto index = Files::Data() + "/mymusic/index.json";
    Files::Write(index, "{\"tracks\":[{");
    MyMusic::Forget();
    EXPECT_EQ(MyMusic::Tracks().size(), 2u) << "a broken list loses names, never music";
    EXPECT_TRUE(Files::Exists(index + ".broken"));
}

TEST_F(OwnMusic, CopiesWhatIsChosenAndOffersItsButtonAgainAfterNothing) {
    Unlock();
    Phone::I->OpenApp(AppId::MyMusic);
    driver.Wait(1);
    Picker::Offer(SourceFile("tests/engine/fixtures/tone.ogg"));
    driver.Tap("Добавить музыку с телефона");
    for (int i = 0; i < 100 && MyMusic::Tracks().empty(); i++, usleep(20'000)) driver.Wait(0.1);
    EXPECT_EQ(MyMusic::Tracks().size(), 1u);
    driver.Wait(1);

    Picker::Offer("");
    driver.Tap("Добавить музыку с телефона");
    for (int i = 0; i < 100 && MyMusic::Busy; i++, usleep(20'000)) driver.Wait(0.1);
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees("Добавить музыку с телефона"));
}

TEST_F(OwnMusic, GoesThroughTheListAsAsked) {
    for (auto name : {"a.ogg", "b.ogg", "c.ogg"}) ASSERT_TRUE(Add(name));
    MyMusic::Play(2);
    MyMusic::Next(true);
    EXPECT_EQ(MyMusic::Current, 2);
    EXPECT_TRUE(MyMusic::Paused) << "at the end of the list";
    MyMusic::Repeat = 1;
    MyMusic::Next(true);
    EXPECT_EQ(MyMusic::Current, 0);
    MyMusic::Repeat = 2;
    MyMusic::Next(true);
    EXPECT_EQ(MyMusic::Current, 0);
    MyMusic::Repeat = 0;
    MyMusic::Prev();
    EXPECT_EQ(MyMusic::Current, 2);
    MyMusic::Remove(MyMusic::Tracks()[0].id);
    EXPECT_EQ(MyMusic::Current, 1) << "the same track";
    MyMusic::Remove(MyMusic::Tracks()[1].id);
    EXPECT_EQ(MyMusic::Current, -1);
}

TEST_F(OwnMusic, TheListTellsWhichTrackIsHeard) {
    for (auto name : {"a.ogg", "b.ogg"}) ASSERT_TRUE(Add(name));
    Unlock();
    Phone::I->OpenApp(AppId::MyMusic);
    driver.Wait(1);
    MyMusic::Play(0);
    MyMusic::Toggle();
    for (int i = 0; i < 500 && MyMusic::Loading; i++, usleep(20'000)) driver.Wait(0.1);
    driver.Wait(1);
    const auto items = ScreenReader::Look();
    EXPECT_EQ(std::ranges::count(items, "пауза", &ScreenReader::Item::text), 2) << "in the card and in the list";
}

TEST(Radio, NamesItsStationsInTwoLetters) {
    const std::pair<const char*, const char*> names[] = {
        {"Европа Плюс", "ЕП"}, {"Русское Радио", "РУ"}, {"Дорожное радио", "ДР"}, {"Радио", "Р"}};
    for (auto& [name, letters] : names) EXPECT_EQ(RadioApp::Initials(name), letters) << name;
}
