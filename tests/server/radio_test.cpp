// The radio on a phone whose line comes and goes, and what the server sends it.
#include "UI/Music/RadioPlayer.h"
#include "engine/tiny_server.h"
#include "phone_here.h"
#include "stranger.h"

using RadioStation = PhoneHere;

TEST_F(RadioStation, IsDialledAgainWhenTheServerIsBackThoughTheLiveLineNeverBroke) {
    std::atomic<int> asked = 0;
    TinyServer station([&](Connection&) { asked++; });  // it is not heard
    RadioPlayer::Play({.id = "hit", .name = "Хит", .urls = {station.At("/hit")}});
    ASSERT_TRUE(Soon([] { return RadioPlayer::State == RadioPlayer::St::Failed; }));
    driver.Wait(30);
    const int before = asked;
    Net::Up = false;  // for half a minute nobody answered
    ASSERT_TRUE(Soon([] { return Net::Ready(); }));
    EXPECT_TRUE(Soon([&] { return asked > before; }));
}

// Else a phone would run out of it, sooner or later.
TEST(Radio, SendsALoopAtLeastAsFastAsItIsHeard) {
    const auto song = SourceFile("tests/engine/fixtures/tone.ogg"), assets = TestFolder() + "/assets";
    ASSERT_TRUE(Engine::Files::MakeFolder(assets + "/VendaroRadio"));
    ASSERT_TRUE(Engine::Files::Copy(song, assets + "/VendaroRadio/hit.bytes"));
    Engine::Resources::SetFolder(assets);
    RunningServer server;
    const Stranger phone(server.Port());
    phone.Say("GET /radio/hit HTTP/1.1\r\n\r\n");
    // It lasts a second and a half: a few of them come at once, in a quarter of a second's pieces.
    const size_t twice = 2 * std::filesystem::file_size(song);
    size_t heard = 0;
    for (int piece = 0; piece < 40 && heard < twice; piece++) heard += phone.Hear(20).size();
    EXPECT_GE(heard, twice);
    Engine::Resources::SetFolder("");
}
