/*
 * Checks the voice codec and the sound processing around it with synthetic tones whose loudness is
 * known in advance. Messages go from samples through EncodeMessage or Writer to bytes and back
 * through DecodeMessage, while Enc and Dec handle single packets and keep state between them, so
 * their order matters. The VoiceDsp tests then measure loudness before and after processing.
 * Samples run at 24000 a second in frames of 480, or 20 ms.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "Core/Voice/VoiceCodec.h"
#include "Core/Voice/VoiceDsp.h"
#include "Engine/Random.h"

using namespace VoiceCodec;

namespace {

std::vector<float> Tone(double frequency, double level, size_t samples) {
    std::vector<float> x(samples);
    for (size_t i = 0; i < samples; i++)
        x[i] = float(level * std::sin(2 * M_PI * frequency * double(i) / Rate));
    return x;
}
// Takes the samples from from up to, not including, to; the range must not be empty, or the sum is
// divided by zero. A sine of amplitude 0.4 gives 0.4 / sqrt(2) = 0.283.
float Rms(const std::vector<float>& x, size_t from, size_t to) {
    double sum = 0;
    for (size_t i = from; i < to; i++) sum += x[i] * x[i];
    return float(std::sqrt(sum / double(to - from)));
}
float Peak(const std::vector<float>& x) {
    float peak = 0;
    for (float sample : x) peak = std::max(peak, std::abs(sample));
    return peak;
}

}  // namespace

TEST(VoiceCodec, AMessageComesBackAsItWasSaid) {
    const auto said = Tone(400, 0.4, Rate);
    std::vector<float> levels;
    const auto bytes = EncodeMessage(said, &levels);
    EXPECT_LT(bytes.size(), 8000u) << "a second";
    EXPECT_EQ(levels.size(), 50u);
    EXPECT_NEAR(levels[10], 0.283f, 0.005f);
    const auto heard = DecodeMessage(bytes);
    ASSERT_TRUE(heard);
    EXPECT_EQ(heard->size(), said.size());
    // The first 0.2 s are left out, so that the codec's start does not count.
    EXPECT_NEAR(Rms(*heard, 4800, 20000), 0.283f, 0.03f);

    EXPECT_EQ(EncodeMessage({}), Magic);
    levels.clear();
    EXPECT_EQ(Packets(EncodeMessage(std::vector<float>(481, 0.5f), &levels)).size(), 2u);
    // The 481st sample opens a second frame, filled up with 479 zeros: sqrt(0.5 * 0.5 / 480) =
    // 0.0228.
    EXPECT_NEAR(levels[1], 0.5 / std::sqrt(480), 1e-6);
}

TEST(VoiceCodec, DamagedMessagesGiveWhatIsWhole) {
    const auto bytes = EncodeMessage(Tone(400, 0.4, 5 * Frame));
    const auto packets = Packets(bytes);
    // Packets points into bytes, so the difference is the place where the third packet's data
    // begins. Cutting five bytes later leaves two whole packets.
    const size_t third = size_t(packets[2].data() - bytes.data());
    EXPECT_EQ(DecodeMessage(bytes.substr(0, third + 5))->size(), 2u * Frame);
    EXPECT_FALSE(DecodeMessage(Magic));
    EXPECT_FALSE(DecodeMessage("PX\x01\x00\x01\x00z"));
    // Magic alone is refused above, but with one packet of length 0 behind it the message is valid
    // and empty.
    EXPECT_TRUE(DecodeMessage(std::string("PV\x01\x00\x00\x00", 6))->empty());
    EXPECT_EQ(DecodeMessage("PV??" + bytes.substr(4))->size(), 5u * Frame) << "of any version";
    std::string endless(Magic);
    for (int i = 0; i < 100000; i++) endless += std::string("\x01\x00\xf8", 3);
    EXPECT_EQ(DecodeMessage(endless)->size(), size_t{MaxFrames} * Frame);

    Engine::Random random(43);
    for (int i = 0; i < 300; i++) {
        // Damage begins at byte 4, behind the Magic, so the message is still recognized and must
        // give a result, even when a broken length leaves little to decode.
        auto damaged = bytes;
        for (int flips = random.Range(1, 6); flips; flips--)
            damaged[size_t(random.Range(4, int(bytes.size())))] = char(random.Range(0, 256));
        auto heard = DecodeMessage(damaged);
        ASSERT_TRUE(heard);
        for (float sample : *heard) ASSERT_TRUE(std::isfinite(sample));
    }
}

TEST(VoiceCodec, ATamperedMessageIsNoLouderThanOthers) {
    const std::string noise("\x04\x00\x9C\x52\x00\x00\x04\x00\xB0\x26\x04\x44", 12);  // no voice makes that
    // Without its own Magic the speech can follow the noise within one message, and one decoder
    // passes from one to the other.
    const auto said = EncodeMessage(Tone(400, 0.4, Rate)).substr(Magic.size());
    const auto heard = DecodeMessage(std::string(Magic) + noise + said);
    ASSERT_TRUE(heard);
    EXPECT_LE(Peak(*heard), 1);
    EXPECT_NEAR(Rms(*heard, heard->size() - 4800, heard->size()), 0.283f, 0.03f) << "what follows is heard";
}

TEST(VoiceCodec, LostPacketsAreFilledIn) {
    Enc encoder(true);
    Dec decoder;
    const auto said = Tone(300, 0.4, 20 * Frame);
    std::vector<std::string> packets;
    for (size_t i = 0; i < 20; i++) packets.emplace_back(encoder.Encode(&said[i * Frame]));
    float frame[Frame];
    for (size_t i = 0; i < 15; i++) EXPECT_EQ(decoder.Decode(packets[i], frame), Frame);
    // Packet 15 is skipped. Its frame is made from packet 16 first, and only then is 16 itself
    // decoded, because the decoder needs the frames in the order of time.
    EXPECT_EQ(decoder.Recover(packets[16], frame), Frame);
    EXPECT_GT(Rms({frame, frame + Frame}, 0, Frame), 0.1f);
    EXPECT_EQ(decoder.Decode(packets[16], frame), Frame);
    // An empty packet and one of garbage still fill a whole frame, so playback keeps its pace.
    EXPECT_EQ(decoder.Decode("", frame), Frame);
    EXPECT_EQ(decoder.Decode(std::string(300, '\xff'), frame), Frame);
}

TEST(VoiceCodec, WritesWhileSomebodySpeaks) {
    Writer writer;
    const auto said = Tone(400, 3, 20 * Frame + 100);
    // Blocks of 700 do not line up with frames of 480, so the writer must carry the rest over from
    // call to call. Of the 9700 samples the last 100 make no whole frame and are not counted.
    for (size_t at = 0; at < said.size(); at += 700)
        writer.Add({said.begin() + ptrdiff_t(at), said.begin() + ptrdiff_t(std::min(said.size(), at + 700))},
                   2);
    EXPECT_EQ(writer.Frames(), 20u);
    EXPECT_EQ(writer.Seconds(), 0.4);
    for (float level : writer.Levels) EXPECT_LT(level, 4);
    // Finish(5) leaves out five of the 20 frames, and the levels shrink with them so that both
    // still match.
    EXPECT_EQ(Packets(writer.Finish(5)).size(), 15u);
    EXPECT_EQ(writer.Levels.size(), 15u);
}

TEST(VoiceCodec, ResamplesWithoutSeams) {
    for (auto [rate, in, out] :
         {std::tuple{48000, 960, 480}, {16000, 320, 480}, {24000, 480, 480}, {44100, 441, 240}}) {
        // One resampler serves all blocks of a rate, and the tone's phase runs on through them, so
        // a jump at a border could come from the resampler alone.
        Resampler resampler;
        std::vector<float> heard;
        for (int block = 0; block < 20; block++) {
            std::vector<float> said;
            for (int i = 0; i < in; i++)
                said.push_back(float(std::sin(2 * M_PI * 300 * (block * in + i) / rate)));
            resampler.Add(said, rate, heard);
        }
        EXPECT_NEAR(double(heard.size()), 20.0 * out, 1) << rate;
        // At 24000 a second, 300 Hz rises by at most 2 * pi * 300 / 24000 = 0.079 per sample.
        for (size_t i = 100; i < heard.size(); i++)  // the largest step of such a tone
            EXPECT_LT(std::abs(heard[i] - heard[i - 1]), 0.1f) << rate << " " << i;
    }
}

TEST(VoiceCodec, DrawsTheLoudnessInLetters) {
    EXPECT_EQ(Wave({}, 5), "aaaaa");
    EXPECT_EQ(Wave({0, 1}, 4), "aapp");
    // Each letter covers three levels and is measured against the loudest. Half as loud gives j,
    // the tenth of 16 letters, which is above the middle, so the scale is not linear.
    EXPECT_EQ(Wave({0.5f, 0, 0, 0.25f, 0, 0}, 2), "pj");
    EXPECT_EQ(Wave(std::vector<float>(10, 0.3f)), std::string(40, 'p'));
}

TEST(VoiceDsp, EveryRecordingBecomesEquallyLoud) {
    for (double level : {0.01, 0.1, 0.8}) {  // a word, a pause, a word, and a microphone that hisses
        std::vector<float> said = Tone(300, level, 3 * Rate);
        Engine::Random random(7);
        for (size_t i = 0; i < said.size(); i++) {
            // The pause is cut before the hiss is added, so it holds noise of up to 1% of the
            // tone's level.
            if (i > Rate && i < 2 * Rate) said[i] = 0;
            said[i] += float((random.Sample() - 0.5) * level * 0.02);
        }
        const auto sent = VoiceDsp::Master(said);
        ASSERT_EQ(sent.size(), said.size());
        EXPECT_NEAR(Rms(sent, Rate / 2, Rate), 0.14f, 0.05f) << level;
        // Measured from 1.5 to 1.9 s, away from both ends of the pause, where the gain may still
        // be moving.
        EXPECT_LT(Rms(sent, Rate * 3 / 2, Rate * 19 / 10), 0.01f) << "the pause is silent";
        EXPECT_LE(Peak(sent), 0.93f);
        EXPECT_EQ(sent.front(), 0);
        EXPECT_EQ(sent.back(), 0);
    }
    EXPECT_TRUE(VoiceDsp::Master({}).empty());
    EXPECT_EQ(VoiceDsp::Master({0.5f}).size(), 1u);
    EXPECT_EQ(Peak(VoiceDsp::Master(std::vector<float>(Rate, 0))), 0);
}

TEST(VoiceDsp, TurnsDownBeforeThePeak) {
    std::vector<float> x(3000, 0.5f);
    x[1000] = 2;
    VoiceDsp::Limit(x, 0.93f);
    // The gain for the peak is 0.93 / 2 = 0.465. It applies from 96 samples, or 4 ms, ahead of it,
    // so 903 is untouched and 904 is turned down in full. Afterwards it recovers slowly: below 0.6
    // after 100 samples, above 0.6 after 2000.
    EXPECT_FLOAT_EQ(x[903], 0.5f);
    EXPECT_FLOAT_EQ(x[904], 0.5f * 0.465f);
    EXPECT_FLOAT_EQ(x[1000], 0.93f);
    EXPECT_LT(x[1100], 0.3f);
    EXPECT_GT(x[2999], 0.3f);
}

TEST(VoiceDsp, RaisesQuietMessagesOnly) {
    // As RMS these tones are 0.035, 0.0071 and 0.212. The first is raised to the goal of 0.14, the
    // second stops at eight times its level, and the third is already louder and stays.
    for (auto [level, after] : {std::pair{0.05, 0.14}, {0.01, 0.0566}, {0.3, 0.212}}) {
        auto x = Tone(300, level, Rate);
        VoiceDsp::Loud(x);
        EXPECT_NEAR(double(Rms(x, 0, x.size())), after, 0.003) << level;
    }
}

TEST(VoiceDsp, KnowsSpeechFromSilence) {
    VoiceDsp::Live live;
    // The state in live runs on from one call to the next, so each call below starts from what the
    // last one left.
    auto say = [&](double level, int frames) {
        const auto x = Tone(300, level, size_t(frames) * Frame);
        for (int i = 0; i < frames; i++) {
            std::vector<float> frame(x.begin() + i * Frame, x.begin() + (i + 1) * Frame);
            live.Process(frame.data(), Frame, 0.11f);
            EXPECT_LE(Peak(frame), 1.01f);
        }
    };
    say(0.0005, 50);
    EXPECT_FALSE(live.Speech);
    say(0.1, 100);
    EXPECT_TRUE(live.Speech);
    EXPECT_NEAR(live.Level, 0.08f, 0.03f);
    say(0, 100);
    EXPECT_FALSE(live.Speech);
    EXPECT_NEAR(live.Level, 0, 1e-4);
}
