// The player's own tracks: what is kept, in which order they play, and what a broken list costs.
#include "Apps/Radio/RadioApp.h"
#include "Engine/Files.h"
#include "Engine/Picker.h"
#include "Game/Player/Arrest.h"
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
    // As the player does: he chooses a file of that name.
    bool Add(const std::string& name, const std::string& fixture = "tone.ogg") {
        const auto file = TestFolder() + "/" + name;
        Files::Copy(SourceFile("tests/engine/fixtures/" + fixture), file);
        return Choose(file);
    }
    bool Choose(const std::string& file) {
        const auto before = MyMusic::Tracks().size();
        Picker::Offer(file);
        MyMusic::Pick({});
        for (int i = 0; i < 3000 && MyMusic::Busy; i++, usleep(10'000)) driver.Wait(0.1);
        return MyMusic::Tracks().size() > before;
    }
    // Until the chosen track is open
    void Load() {
        for (int i = 0; i < 3000 && MyMusic::Loading; i++, usleep(10'000)) driver.Wait(0.02);
    }
};

TEST_F(OwnMusic, KeepsTracksAndTheirNamesOverARestart) {
    EXPECT_TRUE(Add("my_song_01.mp3"));
    EXPECT_TRUE(Add("___.ogg"));
    EXPECT_FALSE(Add("film.webm", "film.webm"));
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

TEST_F(OwnMusic, PlaysTheTrackThatWasTappedAndNoneOfABrokenFile) {
    for (auto name : {"a.ogg", "b.ogg", "c.ogg"}) ASSERT_TRUE(Add(name));
    MyMusic::Play(0);
    Load();
    driver.Wait(0.1);
    MyMusic::Seek(0.95f);
    driver.Wait(0.1);
    MyMusic::Toggle();
    driver.Wait(1);
    ASSERT_TRUE(MyMusic::Paused);
    MyMusic::Play(2);
    driver.Wait(0.02);
    EXPECT_EQ(MyMusic::Current, 2) << "the one before was near its end";
    Load();
    EXPECT_EQ(MyMusic::Current, 2);

    Files::Write(TestFolder() + "/broken.mp3", "no music at all");
    ASSERT_TRUE(Choose(TestFolder() + "/broken.mp3"));
    Unlock();
    MyMusic::Play(3);
    Load();
    EXPECT_TRUE(driver.Sees("Не удалось открыть трек: файл повреждён"));
    EXPECT_FALSE(MyMusic::Playing());
}

TEST_F(OwnMusic, GoesOnWhereHalfAFileEnds) {
    const auto whole = *Files::Read(SourceFile("tests/engine/fixtures/tone.mp3"));
    Files::Write(TestFolder() + "/half.mp3", whole.substr(0, whole.size() / 2));
    ASSERT_TRUE(Choose(TestFolder() + "/half.mp3") && Add("b.ogg"));
    MyMusic::Play(0);
    Load();
    ASSERT_TRUE(MyMusic::Playing());
    for (int i = 0; i < 3000 && MyMusic::Current == 0; i++, usleep(10'000)) driver.Wait(0.05);
    EXPECT_EQ(MyMusic::Current, 1);
}

TEST_F(OwnMusic, PlaysFromWhereItIsPutAfterTheListsEnd) {
    ASSERT_TRUE(Add("a.ogg"));
    MyMusic::Play(0);
    Load();
    driver.Wait(0.1);
    MyMusic::Next(true);
    ASSERT_TRUE(MyMusic::Paused);
    MyMusic::Seek(0.5f);
    MyMusic::Toggle();
    driver.Wait(0.1);
    EXPECT_TRUE(MyMusic::Sounds());
    EXPECT_GE(MyMusic::Position(), 0.5 * MyMusic::Length());
}

TEST_F(OwnMusic, FallsSilentInCustody) {
    ASSERT_TRUE(Add("a.ogg"));
    Unlock();
    MyMusic::Play(0);
    Load();
    ASSERT_TRUE(MyMusic::Playing());
    Game::Jail(600, "Слить бензин");
    driver.Wait(2);
    EXPECT_TRUE(MyMusic::Paused);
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
    EXPECT_EQ(std::ranges::count(items, "пауза", &ScreenReader::Item::text), 2)
        << "in the card and in the list";
}

TEST(Radio, NamesItsStationsInTwoLetters) {
    const std::pair<const char*, const char*> names[] = {
        {"Европа Плюс", "ЕП"}, {"Русское Радио", "РУ"}, {"Дорожное радио", "ДР"}, {"Радио", "Р"}};
    for (auto& [name, letters] : names) EXPECT_EQ(RadioApp::Initials(name), letters) << name;
}
