// What voices cost: the player's own in each 20 ms of a call, and a message of a minute before it is sent and
// heard.
#include <benchmark/benchmark.h>

#include <cmath>

#include "Core/Voice/VoiceCodec.h"
#include "Core/Voice/VoiceDsp.h"
#include "UI/Voice/LiveVoice.h"

static std::vector<float> Speech(size_t samples) {
    std::vector<float> speech(samples);
    for (size_t i = 0; i < samples; i++) {
        // The index is made a double before the division, as whole numbers would keep the time at
        // 0 for the entire first second.
        const double t = double(i) / VoiceCodec::Rate, tone = 2 * M_PI * 180 * t;
        speech[i] = float(0.2 * std::abs(std::sin(9 * t)) * (std::sin(tone) + std::sin(2 * tone) / 2));
    }
    return speech;
}

static void VoiceFrame(benchmark::State& state) {
    // The voice object lives through all the iterations, as it would through a call. DoNotOptimize
    // keeps the compiler from dropping the packet's size as unused.
    LiveVoice voice([](std::string_view packet) { benchmark::DoNotOptimize(packet.size()); });
    const auto frame = Speech(VoiceCodec::Frame);
    for (auto _ : state) voice.Hear(frame, {.open = true, .always = true});
}
BENCHMARK(VoiceFrame)->Unit(benchmark::kMillisecond);

static void VoiceMessageBeforeItIsSent(benchmark::State& state) {
    const auto said = Speech(size_t{60} * VoiceCodec::Rate);
    // Mastering and encoding are timed together, starting from the same untouched samples each
    // time.
    for (auto _ : state) benchmark::DoNotOptimize(VoiceCodec::EncodeMessage(VoiceDsp::Master(said)));
}
BENCHMARK(VoiceMessageBeforeItIsSent)->Unit(benchmark::kMillisecond);

static void VoiceMessageBeforeItIsHeard(benchmark::State& state) {
    // The minute is encoded once, outside the loop, so only decoding and the loudness step are
    // measured.
    const auto bytes = VoiceCodec::EncodeMessage(Speech(size_t{60} * VoiceCodec::Rate));
    for (auto _ : state) {
        auto samples = VoiceCodec::DecodeMessage(bytes);
        VoiceDsp::Loud(*samples);
    }
}
BENCHMARK(VoiceMessageBeforeItIsHeard)->Unit(benchmark::kMillisecond);
