// The radio on a phone whose line comes and goes.
#include "UI/Music/RadioPlayer.h"
#include "engine/tiny_server.h"
#include "phone_here.h"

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
