/*
 * Drives the voice mixer by hand: Push queues decoded frames, Hear pulls the mix out, and the
 * clock moves when a test adds to now. Where network messages matter, Frame builds one and a
 * VoiceReceiver decodes it into the same mixer. Speech goes in at 24 kHz and is heard at 48 kHz,
 * so one queued sample gives two heard ones.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "Core/Voice/VoiceMixer.h"
#include "Core/Voice/VoiceReceiver.h"
#include "Engine/Random.h"

namespace {

class Mixing : public testing::Test {
  protected:
    // The header takes seven bytes, lowest byte first: 2, four for the speaker, two for the
    // number. With two bytes the number wraps from 65535 to 0.
    std::string Frame(int id, int number, const std::string& packet) {
        return std::string{2,
                           char(id),
                           char(id >> 8),
                           char(id >> 16),
                           char(id >> 24),
                           char(number),
                           char(number >> 8)} +
               packet;
    }
    static std::vector<float> Tone() {  // a frame of 500 Hz, which goes on in the next one
        std::vector<float> frame(VoiceCodec::Frame);
        for (size_t i = 0; i < frame.size(); i++) frame[i] = float(0.4 * std::sin(2 * M_PI * double(i) / 48));
        return frame;
    }
    void Push(int64_t speaker, int frames, float level = 0.5f) {
        const std::vector<float> frame(VoiceCodec::Frame, level);
        for (; frames > 0; frames--) mixer.Push(speaker, frame.data(), VoiceCodec::Frame);
    }
    std::vector<float> Hear(int frames) {  // of the left channel, at 48 kHz
        std::vector<float> both(size_t(frames) * 2), left;
        mixer.Mix(both.data(), frames, 2, 48000);
        for (size_t i = 0; i < both.size(); i += 2) left.push_back(both[i]);
        return left;
    }
    // Plays the queue away one output sample at a time until the first zero, so nothing is left
    // afterwards. The limit ends a voice that would never stop.
    int Waiting(int64_t speaker) {  // samples, told by how long he is heard
        int heard = 0;
        while (mixer.Speaking(speaker) && heard < 100'000 && Hear(1)[0] != 0) heard++;
        return heard / 2;
    }

    int64_t now = 1000;
    VoiceMixer mixer{[this] { return now; }};
};

}  // namespace

TEST_F(Mixing, AVoiceWaitsForATenthOfASecondAndIsThenHeardWhole) {
    Push(7, 4);
    EXPECT_EQ(Hear(100), std::vector<float>(100, 0));
    // Four frames are 1920 samples, 80 ms; the fifth makes 2400, the tenth of a second that starts
    // playback.
    Push(7, 1);
    EXPECT_NEAR(Hear(100)[50], 0.85f / (1 + 0.3f * 0.85f), 0.001f);
    EXPECT_TRUE(mixer.Speaking(7));
    EXPECT_TRUE(mixer.AnySpeaking());
    EXPECT_FALSE(mixer.Speaking(8));
    EXPECT_GT(mixer.OutLevel(), 0.6f);
    // The 100 samples heard at 48 kHz used up 50 of the 2400.
    EXPECT_NEAR(Waiting(7), 2350, 60);
    Push(7, 1);
    EXPECT_EQ(Hear(10)[5], 0) << "it ran dry, and collects anew";
    now += 400;
    EXPECT_FALSE(mixer.Speaking(7));
    Hear(10);
    EXPECT_EQ(mixer.OutLevel(), 0);
}

TEST_F(Mixing, WhatIsTooLateIsCutAndMostIsNeverTooLoud) {
    Push(7, 27);  // more than half a second: the last push kept 150 ms
    EXPECT_NEAR(Waiting(7), 3600 + 480, 200);
    for (int speaker = 1; speaker < 9; speaker++) Push(speaker, 6, 1);
    // The curve x / (1 + 0.3x) from the test above stays below 1 / 0.3 = 3.33, however many speak.
    for (float sample : Hear(1000)) EXPECT_LT(sample, 3.4f);
    mixer.Clear();
    EXPECT_EQ(Hear(10)[5], 0);
}

TEST_F(Mixing, LostFramesAreFilledInAndOldOnesDropped) {
    VoiceReceiver receiver(mixer);
    VoiceCodec::Enc encoder(true);
    const auto said = Tone();
    auto hear = [&](int number) {
        receiver.Hear(Frame(7, number, std::string(encoder.Encode(said.data()))));
    };
    auto pushed = [&](std::initializer_list<int> numbers) {  // frames that reached the mixer
        // Clearing also lets the receiver accept any first number; otherwise 11 would count as old
        // after the 15 of the case before.
        mixer.Clear();
        hear(*numbers.begin());
        for (int i = 0; i < 9; i++) Push(7, 1);  // enough to be heard
        for (auto number = numbers.begin() + 1; number != numbers.end(); ++number) hear(*number);
        Push(7, 1);
        // Eleven frames are there in any case: the first one, nine pushed behind it and one at the
        // end.
        return int(std::lround(Waiting(7) / 480.0)) - 11;
    };
    EXPECT_EQ(pushed({10, 11, 11, 9}), 1);
    // 12, 13 and 14 are made up and 15 follows, so 4. In the next case five are lost, which is too
    // many to fill, and 17 alone counts.
    EXPECT_EQ(pushed({11, 15}), 4);
    EXPECT_EQ(pushed({11, 17}), 1);
    EXPECT_EQ(pushed({65535, 0, 1}), 2);
    EXPECT_EQ(pushed({5, 2}), 0);
}

TEST_F(Mixing, WhoStartsHisGameAnewIsHeard) {
    VoiceReceiver receiver(mixer);
    VoiceCodec::Enc encoder(true);
    const auto said = Tone();
    auto hears = [&](int number) {
        receiver.Hear(Frame(7, number, std::string(encoder.Encode(said.data()))));
        return mixer.Speaking(7);
    };
    EXPECT_TRUE(hears(30000));
    now += 1000;
    EXPECT_FALSE(hears(1)) << "it may be an old frame";
    now += 4500;
    // 5500 have passed since 30000 was accepted, so a low number now counts as a new start.
    EXPECT_TRUE(hears(2));
    mixer.Clear();
    EXPECT_TRUE(hears(1)) << "a new call";
}

TEST_F(Mixing, AnythingElseThatArrivesChangesNothing) {
    VoiceReceiver receiver(mixer);
    Engine::Random random(5);
    for (auto& message : {std::string(), std::string("hello"), std::string("\x02\x01\x00\x00\x00\x01\x00", 7),
                          std::string("\x01\x01\x00\x00\x00\x01\x00zz", 9)}) {
        receiver.Hear(message);
        EXPECT_EQ(Hear(10)[5], 0);
    }
    for (int i = 0; i < 2000; i++) {
        // The header stays well formed, so that the noise behind it is treated as a packet.
        std::string message = Frame(random.Next(3), random.Next(65536), "");
        for (int length = random.Next(60); length > 0; length--) message += char(random.Next(256));
        receiver.Hear(message);
        for (float sample : Hear(20)) ASSERT_TRUE(std::isfinite(sample));
    }
}
