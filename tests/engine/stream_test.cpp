// Sound from an address: what a station sends, and what a hostile one would like to open.
#include <gtest/gtest.h>

#include <chrono>

#include "Engine/AudioStream.h"
#include "Engine/Files.h"
#include "Engine/Media.h"
#include "Engine/Mixer.h"
#include "Engine/Object.h"
#include "source_file.h"
#include "tiny_server.h"

using namespace Engine;
using State = AudioStream::State;

namespace {

class Streams : public ::testing::Test {
  protected:
    // Answers every request with these bytes, then hangs up, or keeps silent until the other side goes.
    std::unique_ptr<TinyServer> Serve(const std::string& type, const std::string& body, bool hangUp = true) {
        // Type and body are captured by value, because the handler runs after this call has
        // returned. No length is sent, so the body ends where the connection does.
        return std::make_unique<TinyServer>([=](Connection& phone) {
            phone.ReadHead();
            phone.Write("HTTP/1.1 200 OK\r\nContent-Type: " + type + "\r\nConnection: close\r\n\r\n" + body);
            if (!hangUp) phone.WaitForEnd();
        });
    }
    // Opens the address and polls for up to 1200 × 10 ms, 12 seconds and a little more. It gives
    // the state at that moment, so running out of time shows up as a state the caller did not
    // expect.
    State After(const std::string& url, std::initializer_list<State> wanted) {
        stream->Open(url);
        for (int i = 0; i < 1200; i++, usleep(10'000))
            if (std::ranges::count(wanted, stream->Now())) break;
        return stream->Now();
    }
    static std::string Url(const TinyServer& server) {
        return "http://127.0.0.1:" + server.Port() + "/stream";
    }
    Ref<Object> object = Object::Create("Radio");
    Ref<AudioStream> stream = object->Add<AudioStream>();
    const std::string tone = *Files::Read(SourceFile("tests/engine/fixtures/tone.ogg"));
};

}  // namespace

TEST_F(Streams, AreHeardAndEnd) {
    auto server = Serve("audio/ogg", tone);
    // Failed is waited for too, so that a failure is reported at once and not after the full wait.
    ASSERT_EQ(After(Url(*server), {State::Playing, State::Failed}), State::Playing);
    float loudest = 0;
    // The test pulls the sound itself, in the place of an audio device. The pauses give the stream
    // time to load, and the limit of 1000 pieces ends the loop if the stream does not.
    for (int piece = 0; piece < 1000 && stream->Now() != State::Ended; piece++, usleep(2000)) {
        std::vector<StereoFrame> frames(4800);
        Mixer::The().Mix(frames.data(), frames.size());
        for (auto& frame : frames) loudest = std::max(loudest, std::abs(frame.left));
    }
    EXPECT_EQ(stream->Now(), State::Ended);
    EXPECT_GT(loudest, 0.05f);
    stream->Close();
    EXPECT_EQ(stream->Now(), State::Closed);
}

TEST_F(Streams, OpenNothingButTheNetwork) {
    const auto file = SourceFile("tests/engine/fixtures/tone.ogg");
    // The same file plays in the test above when it comes over HTTP, so it is the address that
    // must be turned down here, not the content.
    for (auto& url : {file, "file://" + file, "concat:" + file, std::string("pipe:0"), std::string()})
        EXPECT_EQ(After(url, {State::Playing, State::Ended, State::Failed}), State::Failed) << url;
    // The list itself comes over the network, but its one entry names a local file: addresses
    // found inside a stream must be held to the same rule.
    auto list = Serve("application/vnd.apple.mpegurl",
                      "#EXTM3U\n#EXT-X-TARGETDURATION:2\n#EXTINF:2,\nfile://" + file + "\n#EXT-X-ENDLIST\n");
    EXPECT_EQ(After(Url(*list), {State::Playing, State::Ended, State::Failed}), State::Failed);
}

// A listener comes in the middle of a song; the next one begins at its own nought.
TEST_F(Streams, GoOnWithTheNextSong) {
    auto server = Serve("audio/ogg", *Files::Read(SourceFile("tests/engine/fixtures/next_song.ogg")));
    auto media = Media::OpenStream(Url(*server), std::make_shared<std::atomic<bool>>(false), nullptr);
    ASSERT_TRUE(media);
    size_t frames = 0;
    for (Media::Piece piece; media->Next(piece);) frames += piece.sound.size();
    // Frames divided by the rate are seconds: 1.5 left of the first song and 4 of the next. Were
    // the second song's times taken as a step back, its part would be missing.
    EXPECT_NEAR(double(frames) / media->Rate(), 1.5 + 4, 0.1);
}

// A cover, a playlist and a text that never end: none is collected.
TEST_F(Streams, HangUpOnAStationWithoutSound) {
    const std::string name(1000, 'a');
    const std::pair<std::string, std::string> stations[] = {
        {std::string("ID3\4\0\0\x7F\x7F\x7F\x7F", 10) +
             std::string("APIC\x7F\x7F\x7F\0\0\0\0image/png\0\3", 23),
         "x"},
        {"#EXTM3U\n#EXT-X-TARGETDURATION:2\n", "#EXTINF:2,\n" + name + "\n"},
        {"", "1\n00:00:01,000 --> 00:00:02,000\nla la la\n\n"}};
    for (auto& [begin, more] : stations) {
        // 100 MB, after which the station gives up by itself.
        constexpr size_t most = 100 << 20;
        std::atomic<size_t> sent = 0;
        std::string much;
        while (much.size() < 100'000) much += more;
        // Declared after the counter and the text, so it is destroyed before them; its handler
        // refers to both.
        TinyServer server([&](Connection& phone) {
            phone.ReadHead();
            phone.Write("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n" + begin);
            while (sent < most && phone.Write(much)) sent += much.size();
        });
        EXPECT_EQ(After(Url(server), {State::Playing, State::Ended, State::Failed}), State::Failed) << begin;
        // Falling short of the limit shows that the client hung up while the station still had
        // more to send.
        EXPECT_LT(sent, most) << begin;
    }
}

TEST_F(Streams, LetGoAtOnceOfAStationThatKeepsSilent) {
    auto server = Serve("audio/ogg", "", false);
    stream->Open(Url(*server));
    // Lets the stream get as far as waiting for sound, so that Close has a wait to break off.
    usleep(200'000);
    const auto begun = std::chrono::steady_clock::now();
    stream->Close();
    EXPECT_LT(std::chrono::steady_clock::now() - begun, std::chrono::seconds(2));
}
