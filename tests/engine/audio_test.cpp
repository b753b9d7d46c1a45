/*
 * Tests playback, files, recording and microphone, mostly without any output: Hear turns the one
 * shared mixer by hand, and the result is judged by loudness, frequency and largest step between
 * samples. Each test plays through a source of its own, and TearDown lets it fade out, since sound
 * left in the mixer would reach the next test. File decoders run in their own time, so those tests
 * wait for them. A few tests start a real output and must stop it again.
 */
#include "Engine/Audio.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <thread>

#include "Engine/Files.h"
#include "Engine/Microphone.h"
#include "Engine/Mixer.h"
#include "Engine/Object.h"
#include "Engine/OutputRecorder.h"
#include "Engine/Random.h"
#include "allocations.h"
#include "source_file.h"

using namespace Engine;
using namespace std::chrono_literals;

namespace {

const std::string fixtures = SourceFile("tests/engine/fixtures/");

// All samples are equal, so its loudness is the level itself, and each step that is heard comes
// from the mixer.
ClipPtr Steady(float level, double seconds, int rate = 48000) {
    return AudioClip::Create("steady", std::vector<float>(size_t(seconds * rate), level), rate);
}
// An amplitude of 0.5 gives a loudness of 0.5 / sqrt(2) = 0.3535.
ClipPtr Tone(double frequency, double seconds, int rate) {
    std::vector<float> samples(size_t(seconds * rate));
    for (size_t i = 0; i < samples.size(); i++)
        samples[i] = float(0.5 * std::sin(2 * M_PI * frequency * double(i) / rate));
    return AudioClip::Create("tone", std::move(samples), rate);
}

std::string TempFile(const std::string& name) {
    return ::testing::TempDir() + std::to_string(getpid()) + "-" + name;
}

// What the next moment sounds like. The mixer is turned by hand here; no output runs.
std::vector<StereoFrame> Hear(double seconds) {
    // Blocks of 1024 frames, the last one shorter: 0.4 s are 19200 frames, 18 full blocks and one
    // of 768.
    std::vector<StereoFrame> frames(size_t(seconds * 48000));
    for (size_t at = 0; at < frames.size(); at += 1024)
        Mixer::The().Mix(&frames[at], std::min<size_t>(1024, frames.size() - at));
    return frames;
}
// Judges the left channel alone and needs at least one frame.
float Loudness(const std::vector<StereoFrame>& frames) {
    double sum = 0;
    for (auto& f : frames) sum += f.left * f.left;
    return float(std::sqrt(sum / double(frames.size())));
}
double Frequency(const std::vector<StereoFrame>& frames) {  // by its way through zero
    int crossings = 0;
    // Counts upward crossings only, so one per period. In 0.4 s a tone of 500 Hz has 200; one more
    // or less shifts the result by 2.5 Hz, which the tolerances allow for.
    for (size_t i = 1; i < frames.size(); i++) crossings += frames[i - 1].left < 0 && frames[i].left >= 0;
    return crossings / (double(frames.size()) / 48000);
}
float LargestStep(const std::vector<StereoFrame>& frames) {
    float step = 0;
    for (size_t i = 1; i < frames.size(); i++)
        step = std::max(step, std::abs(frames[i].left - frames[i - 1].left));
    return step;
}

class AudioTest : public ::testing::Test {
  protected:
    void SetUp() override { source = object->Add<AudioSource>(); }
    void TearDown() override {
        source->Stop();
        // Stopping fades the sound, so the mixer has to turn on for a moment before the object
        // goes.
        Hear(0.2);
        object->Destroy();
    }
    // Needs a source that plays. Each try takes 96 frames, so the position is barely past its
    // start when the sound sets in. The tries are limited, so a decoder that delivers nothing
    // cannot hang the test.
    void AwaitSound() {  // a file's decoder works in its own time
        const double from = source->Position();
        for (int i = 0; i < 2000 && source->Position() == from; i++)
            Hear(0.002), std::this_thread::sleep_for(1ms);
        std::this_thread::sleep_for(100ms);  // we listen faster than time passes
    }
    Ref<Object> object = Object::Create("sound");
    Ref<AudioSource> source;
};

}  // namespace

TEST_F(AudioTest, PlaysClipsOfAnyRateAtTheirPitch) {
    for (int rate : {8000, 22050, 24000, 44100, 48000, 96000}) {
        source->clip = Tone(500, 0.5, rate);
        // The round before left the pitch at 1.5. At that pitch the half second is over after 0.33
        // s, which is why only 0.3 s are heard below.
        source->SetPitch(1);
        source->Play();
        auto heard = Hear(0.4);
        EXPECT_NEAR(Frequency(heard), 500, 6) << rate;
        EXPECT_NEAR(Loudness(heard), 0.3535f, 0.01f) << rate;
        source->SetPitch(1.5f);
        source->Play();
        EXPECT_NEAR(Frequency(Hear(0.3)), 750, 8) << rate;
    }
}

TEST_F(AudioTest, KnowsWhereItIs) {
    source->clip = Steady(0.5f, 1);
    EXPECT_FALSE(source->Playing());
    source->Play();
    EXPECT_TRUE(source->Playing());
    Hear(0.25);
    EXPECT_NEAR(source->Position(), 0.25, 0.001);
    source->Pause();
    Hear(0.5);
    const double paused = source->Position();
    // The sound still fades after Pause, so the position moves on a little from 0.25 and then
    // stands.
    EXPECT_NEAR(paused, 0.27, 0.03);
    EXPECT_FALSE(source->Playing());
    source->SetPosition(0.6);  // stays paused
    EXPECT_EQ(Loudness(Hear(0.1)), 0);
    EXPECT_NEAR(source->Position(), 0.6, 0.001);
    source->Resume();
    Hear(0.2);
    EXPECT_NEAR(source->Position(), 0.8, 0.001);
    // 0.8 + 0.3 s leads past the end of a clip of one second.
    Hear(0.3);
    EXPECT_FALSE(source->Playing()) << "the clip is over";
    EXPECT_EQ(source->Position(), 0);

    source->SetPosition(0.5);
    source->Play();
    EXPECT_NEAR(source->Position(), 0.5, 0.001);
    source->Stop();
    EXPECT_EQ(source->Position(), 0);
    source->loop = true;
    source->Play();
    Hear(2.25);
    EXPECT_TRUE(source->Playing());
    // Two full rounds and a quarter: 2.25 - 2 = 0.25.
    EXPECT_NEAR(source->Position(), 0.25, 0.001);
}

TEST_F(AudioTest, ChangesWithoutClicks) {
    source->clip = Steady(0.5f, 5);
    source->loop = true;
    source->Play();
    Hear(0.1);
    std::vector<StereoFrame> heard;
    for (int i = 0; i < 40; i++) {
        if (i == 20) source->Pause();
        if (i == 25) source->Resume();
        if (i == 30) source->SetPosition(3);
        if (i == 35) source->Stop();
        if (i < 20) source->SetVolume(i % 2 ? 1.0f : 0.2f);
        auto part = Hear(0.02);
        // The parts are joined before measuring, because a click would sit exactly where one part
        // meets the next. Unsmoothed, the change of volume from 0.2 to 1 would be a step of 0.4.
        heard.insert(heard.end(), part.begin(), part.end());
    }
    EXPECT_LT(LargestStep(heard), 0.01f);
    // Silence would have no steps either.
    EXPECT_GT(Loudness(heard), 0.1f);
}

TEST_F(AudioTest, OneShotsOverlapAndAreTurnedDownTogether) {
    auto bang = Steady(0.5f, 0.2);
    source->SetVolume(0.5f);
    source->PlayOnce(bang);
    source->PlayOnce(bang, 0.5f);
    // 0.5 * 0.5 = 0.25 from the first and half of that, 0.125, from the second.
    EXPECT_NEAR(Loudness(Hear(0.1)), 0.375f, 0.001f);
    EXPECT_EQ(Audio::History().back().clip, "steady");
    EXPECT_EQ(Audio::History().back().volume, 0.25f);
    source->SetVolume(1);
    // Simply added, these would reach 150. They last 0.2 s, so the quarter second that follows
    // outlives them.
    for (int i = 0; i < 300; i++) source->PlayOnce(bang);
    for (auto& frame : Hear(0.25)) ASSERT_LE(std::abs(frame.left), 1.0001f);
    EXPECT_EQ(Loudness(Hear(0.2)), 0);
    source->PlayOnce(bang, 0.5f);
    Hear(0.01);
    source->object().SetActive(false);
    Hear(0.1);
    EXPECT_EQ(Loudness(Hear(0.05)), 0) << "a hidden object is silent";
}

TEST_F(AudioTest, CrowdsAndEndsDoNotClick) {
    for (int i = 0; i < 8; i++) source->PlayOnce(Tone(100, 0.5, 48000));  // four times what is possible
    Hear(0.1);
    // The eight tones add up to 4 and are turned down to about 1, where 100 Hz rises by at most 2
    // * pi * 100 / 48000 = 0.0131 per sample. A gain that moved within each wave would exceed
    // that.
    EXPECT_LT(LargestStep(Hear(0.3)), 0.014f) << "a tone of 100 Hz that is turned down stays one";
    Hear(1);
    source->PlayOnce(Steady(0.5f, 0.1));
    // Stops halfway through the clip, so that its end falls into the next stretch.
    Hear(0.05);
    EXPECT_LT(LargestStep(Hear(0.2)), 0.01f) << "a clip that ends loudly";
}

TEST_F(AudioTest, MusicOutlivesACrowd) {
    source->clip = Steady(0.25f, 9);
    source->Play();
    for (int i = 0; i < 300; i++) source->PlayOnce(Steady(0.1f, 0.1));
    Hear(3);
    // The short sounds ended long ago, so 0.25 can come from the music alone.
    EXPECT_NEAR(Loudness(Hear(0.1)), 0.25f, 0.001f);
}

TEST_F(AudioTest, CallbacksAddToTheSound) {
    auto alive = std::make_shared<int>(1);
    std::weak_ptr<int> watched = alive;
    source->clip = AudioClip::Create("silence", std::vector<float>(4096), 48000);
    source->loop = true;
    // The lambda holds its own copy of the pointer. After the reset below it is the last owner,
    // and watched shows when the mixer lets go of it.
    source->SetCallback([alive](float* samples, int frames, int channels) {
        for (int i = 0; i < frames * channels; i++) samples[i] += 0.25f;
    });
    alive.reset();
    source->Play();
    EXPECT_NEAR(Loudness(Hear(0.1)), 0.25f, 0.001f);
    source->SetCallback(nullptr);
    // Gives the callback's sound time to fade before silence is expected.
    Hear(0.05);
    EXPECT_EQ(Loudness(Hear(0.05)), 0);
    source->SetCallback(nullptr);
    source->PlayOnce(Steady(0, 0.01));  // gives the mixer a chance to tidy up
    EXPECT_TRUE(watched.expired()) << "what a callback holds is freed";
}

TEST_F(AudioTest, PlaysFiles) {
    std::vector<float> samples(33075);
    std::string wav =
        "RIFF\xFF\xFF\xFF\x7FWAVE"
        "fmt " +
        std::string("\x10\0\0\0\x01\0\x01\0\x22\x56\0\0\x44\xAC\0\0\x02\0\x10\0", 20) + "data";
    const uint32_t bytes = uint32_t(samples.size() * 2);
    wav.append(reinterpret_cast<const char*>(&bytes), 4);
    for (size_t i = 0; i < samples.size(); i++) {
        // 4096 of 32768 is an amplitude of 0.125, a loudness of 0.088. 33075 samples at 22050 a
        // second last 1.5 s.
        const auto sample = int16_t(4096 * std::sin(2 * M_PI * 500 * double(i) / 22050));
        wav.append(reinterpret_cast<const char*>(&sample), 2);
    }
    // The colon and the blank belong to the test: such a name must be opened as the file it is.
    const auto file = Files::Cache() + "/tone: 1.wav";
    Files::Write(file, wav);
    for (auto& path : {fixtures + "tone.ogg", fixtures + "tone.mp3", file}) {
        std::string error;
        source->clip = AudioClip::Open(path, &error);
        ASSERT_TRUE(source->clip) << path << " " << error;
        EXPECT_NEAR(source->clip->Length(), 1.5, 0.06) << path;
        source->loop = false;
        source->Play();
        AwaitSound();
        auto heard = Hear(0.5);
        EXPECT_NEAR(Frequency(heard), 500, 6) << path;
        EXPECT_NEAR(Loudness(heard), 0.088f, 0.01f) << path;
        EXPECT_NEAR(source->Position(), 0.5, 0.01) << path;
        source->SetPosition(1.2);
        AwaitSound();
        // 0.2 s hold only 100 periods, so one crossing more or less is worth 5 Hz, and the
        // tolerance is wider.
        EXPECT_NEAR(Frequency(Hear(0.2)), 500, 20) << path;
        EXPECT_NEAR(source->Position(), 1.4, 0.01) << path;
        for (int i = 0; i < 50 && source->Playing(); i++) Hear(0.1), std::this_thread::sleep_for(2ms);
        EXPECT_FALSE(source->Playing()) << path;
        source->loop = true;
        source->Play();
        // At least two seconds are heard of a file of 1.5 s, so it must have begun again.
        for (int i = 0; i < 5; i++) Hear(0.4), AwaitSound();
        EXPECT_TRUE(source->Playing()) << path;
        source->Stop();
    }
    for (auto bad : {std::string("/no/such.mp3"), fixtures + "../audio_test.cpp",
                     std::string("http://127.0.0.1/x.mp3")}) {
        std::string error;
        EXPECT_EQ(AudioClip::Open(bad, &error), nullptr) << bad;
        EXPECT_FALSE(error.empty());
    }
    Files::Remove(file);
}

// A few wrong bits make a sample as loud as nothing on earth: whoever turns all down for it turns down what follows.
TEST_F(AudioTest, ADamagedFileSilencesNothingAfterIt) {
    const auto file = Files::Cache() + "/damaged.wav";
    const auto wav = [](const std::string& rate, const std::vector<float>& samples) {
        return "RIFF\xFF\xFF\xFF\x7FWAVEfmt " + std::string("\x10\0\0\0\x03\0\x01\0", 8) + rate +
               std::string("\0\xEE\x02\0\x04\0\x20\0data\xFF\xFF\xFF\x7F", 16) +
               std::string(reinterpret_cast<const char*>(samples.data()), samples.size() * sizeof(float));
    };
    std::vector<float> samples(4800, 0.1f);
    // One infinite, one undefined and one enormous sample among quiet ones.
    samples[1000] = INFINITY, samples[2000] = NAN, samples[3000] = -1e38f;
    Files::Write(file, wav(std::string("\x80\xBB\0\0", 4), samples));
    source->clip = AudioClip::Open(file);
    ASSERT_TRUE(source->clip);
    source->Play();
    // Plays to the end, so the bad samples have all been through the mixer before the tone below
    // is measured. The sleep gives the decoder time.
    for (int i = 0; i < 5000 && source->Playing(); i++) Hear(0.01), std::this_thread::sleep_for(1ms);
    EXPECT_FALSE(source->Playing());
    source->clip = Tone(500, 0.5, 48000);
    source->Play();
    EXPECT_NEAR(Loudness(Hear(0.4)), 0.3535f, 0.01f);

    Files::Write(file, wav("\xFF\xFF\xFF\x7F", samples));
    EXPECT_FALSE(AudioClip::Open(file)) << "a second of it would take 16 GB";
    Files::Remove(file);
}

// Damaged files: silence, noise or a refusal, never a crash.
TEST_F(AudioTest, SurvivesDamagedFiles) {
    Random random(4);
    const auto file = Files::Cache() + "/damaged";
    const std::string corpus[] = {*Files::Read(fixtures + "tone.ogg"), *Files::Read(fixtures + "tone.mp3")};
    for (int i = 0; i < 100; i++) {
        auto bytes = corpus[i % 2];
        // Up to 29 bytes are overwritten, with a fixed seed, so a failure can be repeated. Every
        // fifth file is cut short as well, possibly to nothing.
        for (int n = random.Range(1, 30); n > 0; n--)
            bytes[size_t(random.Next(int32_t(bytes.size())))] = char(random.Next(256));
        if (i % 5 == 0) bytes.resize(size_t(random.Next(int32_t(bytes.size()))));
        Files::Write(file, bytes);
        auto media = Media::Open(file, false, nullptr);
        if (!media) continue;
        Media::Piece piece;
        // Up to 3 s, twice the length of the undamaged files, so some seeks lead past the end.
        if (i % 3 == 0) media->Seek(random.Sample() * 3);
        // The limit keeps a damaged file that never ends from running forever.
        for (int pieces = 0; pieces < 2000 && media->Next(piece);) pieces++;
    }
    Files::Remove(file);
}

// 44 bangs over each other and a callback, in real time and without a device.
TEST_F(AudioTest, SilentOutputKeepsThePace) {
    std::atomic<int> frames = 0, before = -1, after = 0;  // allocations of the audio thread
    source->clip = AudioClip::Create("silence", std::vector<float>(4096), 48000);
    source->loop = true;
    source->SetCallback([&](float*, int count, int) {
        // Allocations counts for the calling thread, so the audio thread's count has to be read
        // here, inside its callback. The first call sets before, each one sets after.
        if (before < 0) before = Allocations();
        after = Allocations();
        frames += count;
    });
    const int counted = Allocations();
    auto bang = Tone(100, 1.4, 22050);
    // Shows that the counter works at all; otherwise the final comparison would prove nothing.
    ASSERT_GT(Allocations(), counted);
    Audio::Start(false);
    source->Play();
    double ahead = 1;
    // 44 starts 25 ms apart take 1.1 s and each bang lasts 1.4 s, so at the end all of them sound
    // together. ahead is the sound delivered minus the time passed; it begins at 1 so that the
    // loop is entered.
    for (int tries = 0; tries < 20 && std::abs(ahead) > 0.08; tries++) {  // a busy machine may hold it up
        const auto begin = std::chrono::steady_clock::now();
        const int heard = frames;
        for (int i = 0; i < 44; i++) {
            source->PlayOnce(bang, 0.8f);
            std::this_thread::sleep_for(25ms);
        }
        const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - begin;
        ahead = (frames - heard) / 48000.0 - passed.count();
    }
    EXPECT_NEAR(ahead, 0, 0.08);
    // The output stops before the counts are compared, so the audio thread no longer changes them.
    Audio::Stop();
    EXPECT_EQ(after, before) << "the audio thread allocates nothing";
}

TEST_F(AudioTest, ACallSoundsOnAmongTooMany) {
    auto call = object->Add<AudioSource>();
    // Has no clip; its sound comes from the callback alone, which writes both channels.
    call->SetCallback([](float* samples, int frames, int) { std::fill_n(samples, 2 * frames, 0.5f); });
    call->Play();
    source->clip = Steady(0, 10);
    source->Play();
    std::vector<Ref<AudioSource>> crowd;
    // With the call and source this makes five more than Mixer::Most. The crowd plays silence, so
    // the 0.5 below can come only from the call.
    for (size_t i = 0; i < Mixer::Most + 3; i++) {
        crowd.push_back(object->Add<AudioSource>());
        crowd.back()->clip = source->clip;
        crowd.back()->Play();
    }
    EXPECT_NEAR(Loudness(Hear(0.1)), 0.5f, 0.01f);
    EXPECT_TRUE(call->Playing());
    EXPECT_FALSE(source->Playing()) << "what gave way knows it";
}

TEST_F(AudioTest, WhatIsPlayedCanBeWrittenDownAndSpokenAgain) {
    const std::string file = TempFile("heard.wav");
    ASSERT_TRUE(OutputRecorder::Start(file));
    source->clip = Tone(500, 0.5, 24000);
    source->Play();
    for (int i = 0; i < 5; i++) {
        Hear(0.1);
        std::this_thread::sleep_for(60ms);  // the writing thread keeps up with an output, not with this
    }
    OutputRecorder::Stop();

    ASSERT_TRUE(Microphone::Speak(file));
    EXPECT_EQ(Microphone::Now(), Microphone::State::Closed);
    Microphone::Open(48000);
    ASSERT_EQ(Microphone::Now(), Microphone::State::Open);
    std::vector<float> said;
    const auto begin = std::chrono::steady_clock::now();
    while (said.size() < 40000 && std::chrono::steady_clock::now() < begin + 10s) Microphone::Take(said);
    const double passed = std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    // 40000 samples at 48000 a second are 0.83 s; handing them out faster would show here.
    EXPECT_GT(passed, 0.75) << "nobody speaks faster than time passes";
    Microphone::Close();
    EXPECT_TRUE(Microphone::Speak(""));
    std::vector<StereoFrame> heard;
    // Takes the part from 0.05 to 0.45 s, inside the tone of 0.5 s, so that neither its start nor
    // its end is measured.
    for (size_t i = 2400; i < 21600; i++) heard.push_back({said[i], said[i]});
    EXPECT_NEAR(Frequency(heard), 500, 8);
    EXPECT_NEAR(Loudness(heard), 0.3535f, 0.02f);
    EXPECT_FALSE(Microphone::Speak(fixtures + "none.wav"));
    Files::Remove(file);
}

// SDL's disk driver stands for the machine's own devices.
// As a sound server that has died in the middle of its work: it takes calls and never answers.
TEST_F(AudioTest, ASoundSystemThatHangsHoldsNoClosedGameUp) {
    // In this style the child process runs the test program anew, and the changed environment and
    // the exit stay in that child.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto program = [] {
        const int silent = socket(AF_UNIX, SOCK_STREAM, 0);
        sockaddr_un address{.sun_family = AF_UNIX};
        std::snprintf(address.sun_path, sizeof address.sun_path, "%s", TempFile("silent").c_str());
        bind(silent, reinterpret_cast<sockaddr*>(&address), sizeof address);
        // The socket has to listen before the output starts, or the connection would be refused at
        // once instead of hanging.
        listen(silent, 5);
        setenv("SDL_AUDIODRIVER", "pulseaudio", 1);
        setenv("PULSE_SERVER", ("unix:" + std::string(address.sun_path)).c_str(), 1);
        Audio::Start(true);
        // Waits until the audio system has connected, so Stop is called while it waits for an
        // answer.
        accept(silent, nullptr, nullptr);
        Audio::Stop();
        // Reached only if Stop returns; the unusual code cannot be mistaken for an ordinary exit.
        std::exit(7);
    };
    EXPECT_EXIT(program(), testing::ExitedWithCode(7), "");
}

TEST_F(AudioTest, TheMachinesOwnMicrophoneIsHeard) {
    const std::string said = TempFile("said.raw");
    std::vector<float> samples(48000 * 4, 0.25f);
    Files::Write(said, std::string(reinterpret_cast<char*>(samples.data()), samples.size() * sizeof(float)));
    for (auto& [name, value] : {std::pair<std::string, std::string>{"SDL_AUDIODRIVER", "disk"},
                                {"SDL_DISKAUDIOFILE", "/dev/null"},
                                {"SDL_DISKAUDIOFILEIN", said}})
        setenv(name.c_str(), value.c_str(), 1);
    // The microphone opens in its own time, so its state is polled for up to five seconds.
    auto await = [](Microphone::State state) {
        for (int i = 0; i < 500 && Microphone::Now() != state; i++) std::this_thread::sleep_for(10ms);
        return Microphone::Now() == state;
    };
    Microphone::Open(48000);
    EXPECT_TRUE(await(Microphone::State::Missing)) << "without an output for people there is none either";
    Audio::Start(true);
    Microphone::Open(48000);
    EXPECT_TRUE(await(Microphone::State::Open));
    EXPECT_EQ(Microphone::Rate(), 48000);
    std::vector<float> heard;
    for (int i = 0; i < 500 && heard.size() < 4800; i++) {
        std::this_thread::sleep_for(10ms);
        Microphone::Take(heard);
    }
    ASSERT_GE(heard.size(), 4800u);
    // Exact, because the sound is taken at the rate it was written in and needs no conversion.
    EXPECT_EQ(heard[2000], 0.25f);
    Microphone::Finish();
    EXPECT_EQ(Microphone::Now(), Microphone::State::Closed);
    Audio::Stop();
    // The environment belongs to the whole process, so later tests would otherwise get the disk
    // driver too.
    unsetenv("SDL_AUDIODRIVER");
    Files::Remove(said);
}
