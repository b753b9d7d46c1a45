/*
 * Plays small films through a VideoPlayer on a test stage and checks what reaches the screen and
 * which callbacks fire. The fixture turns callbacks into words in one string, so a test can
 * compare both their order and their number. Time moves only as the tests ask for frames, and
 * colours are read from screenshots. Besides ordinary playback, the tests cover late frames,
 * stopping at awkward moments, and files that are missing, unsuitable or damaged.
 */
#include "Engine/Audio.h"
#include "Engine/Files.h"
#include "Engine/Image.h"
#include "Engine/Random.h"
#include "Engine/VideoPlayer.h"
#include "source_file.h"
#include "stage.h"

using namespace Engine;

namespace {

const std::string film = SourceFile("tests/engine/fixtures/film.webm");  // 0.4 s red, 0.6 s blue, with sound

class VideoTest : public Stage {
  protected:
    void SetUp() override {
        Stage::SetUp();
        auto object = Object::Create("film", screen);
        // The film fills the whole screen, so the middle and the left edge of a screenshot both
        // belong to it.
        object->rect.SetAnchors({0, 0}, {1, 1});
        object->rect.SetOffsets({0, 0}, {0, 0});
        player = object->Add<VideoPlayer>();
        // Prepare alone doesn't start the film: the picture is put on the object and Play is
        // called only once the player reports that it is ready.
        player->onPrepared = [this] {
            events += "ready ";
            player->object().Add<TextureImage>()->SetTexture(player->Picture());
            player->Play();
        };
        player->onEnd = [this] { events += "end "; };
        // An error without a reason is written as ? and so fails every comparison with "error ".
        player->onError = [this](const std::string& why) { events += why.empty() ? "?" : "error "; };
    }
    void Wait(double seconds) {
        for (; seconds > 0; seconds -= 0.02) Frame(0.02f);
    }
    std::string Colour() {  // in the middle of the screen
        auto shot = App::Screenshot();
        // Rows follow one another with four bytes per pixel, so the index is (row * width +
        // column) * 4. The wide thresholds leave room for colours changed by compression.
        auto at = &shot.rgba[(size_t(shot.height / 2) * size_t(shot.width) + size_t(shot.width / 2)) * 4];
        return at[0] > 200 && at[2] < 50 ? "red" : at[2] > 200 && at[0] < 50 ? "blue" : "other";
    }
    Ref<VideoPlayer> player;
    std::string events;
};

}  // namespace

TEST_F(VideoTest, PlaysAFilmOnce) {
    EXPECT_EQ(player->ShownFrame(), -1);
    player->Prepare(film);
    Wait(0.2);
    EXPECT_EQ(events, "ready ");
    EXPECT_TRUE(player->Playing());
    EXPECT_EQ(player->Picture()->Width(), 64);
    EXPECT_EQ(player->Picture()->Height(), 48);
    EXPECT_NEAR(player->ShownFrame(), 4, 1);
    EXPECT_EQ(Colour(), "red");
    Wait(0.4);
    EXPECT_EQ(Colour(), "blue");
    EXPECT_TRUE(player->Playing());
    // 1.2 seconds have been asked for in all, past the film's length of one second.
    Wait(0.6);
    EXPECT_EQ(events, "ready end ");
    EXPECT_FALSE(player->Playing());
    EXPECT_EQ(Colour(), "blue") << "the last picture stays";
}

// 72 pixels wide, left red and right blue: no row may spill into its neighbour.
TEST_F(VideoTest, ShowsFilmsOfAnyWidth) {
    player->Prepare(SourceFile("tests/engine/fixtures/narrow.webm"));
    Frame();
    auto shot = App::Screenshot();
    for (int y = 1; y < shot.height - 1; y++) {
        // The first pixel of a row. If rows were copied with a wrong width, the blue end of one
        // would show up here at the start of another.
        auto* left = &shot.rgba[size_t(y) * size_t(shot.width) * 4];
        EXPECT_TRUE(left[0] > 200 && left[2] < 50) << y;
    }
}

TEST_F(VideoTest, DropsLatePictures) {
    player->Prepare(film);
    Frame();
    // A single long step over the whole red part: the player has to jump to the picture due at 0.7
    // s, not show the next one in line.
    Frame(0.7f);
    EXPECT_EQ(Colour(), "blue");
    EXPECT_NEAR(player->ShownFrame(), 17, 1);
}

TEST_F(VideoTest, StopsAtAnyMoment) {
    player->Prepare(film);
    // Stopped before it was ready, the player must not report anything later; stopped while
    // playing, it must not report an end.
    player->Stop();
    Wait(0.2);
    EXPECT_EQ(events, "");
    player->Prepare(film);
    Wait(0.2);
    player->Stop();
    Wait(1);
    EXPECT_EQ(events, "ready ");
    player->Prepare(film);
    // The object goes while its film is being prepared, and the frames after that must get by
    // without it.
    player->object().Destroy();
    Wait(0.1);
}

TEST_F(VideoTest, TellsWhatItCannotPlay) {
    for (const std::string& file : {std::string("/no/such/film.mp4"), SourceFile("README.md"),
                                    SourceFile("tests/engine/fixtures/tone.ogg")}) {
        events = "";
        player->Prepare(file);
        Wait(0.1);
        EXPECT_EQ(events, "error ") << file;
    }
    Random random(6);
    const auto whole = Files::Read(film).value(), path = Files::Cache() + "/damaged.webm";
    for (int i = 0; i < 60; i++) {  // damaged ones end, one way or the other
        auto bytes = whole;
        for (int n = random.Range(1, 40); n > 0; n--)
            bytes[size_t(random.Next(int32_t(bytes.size())))] = char(random.Next(256));
        Files::Write(path, bytes);
        events = "";
        player->Prepare(path);
        // Leaves off as soon as the film ends or fails, and after 100 frames at the latest, so a
        // damaged file can't hold up the test for good.
        for (int n = 0; n < 100 && !events.ends_with("end ") && !events.ends_with("error "); n++) Frame(0.1f);
        EXPECT_NE(events, "");
    }
}
