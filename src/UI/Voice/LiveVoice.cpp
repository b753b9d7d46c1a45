/*
 * Cuts the microphone's samples into codec frames, cleans each one, encodes it and decides whether
 * its packet goes out. Samples that don't fill a frame wait in waiting_ for the next Hear. Frame
 * does the cleaning and metering; Pass holds silence back unless the moment asks for every packet.
 */
#include "UI/Voice/LiveVoice.h"

#include <algorithm>

namespace {

constexpr float Target = 0.11f;
constexpr int Hangover = 30;  // frames
constexpr size_t Preroll = 3;

}  // namespace

void LiveVoice::Hear(const std::vector<float>& samples, const Moment& moment) {
    waiting_.insert(waiting_.end(), samples.begin(), samples.end());
    size_t at = 0;
    for (; at + VoiceCodec::Frame <= waiting_.size(); at += VoiceCodec::Frame) Frame(&waiting_[at], moment);
    waiting_.erase(waiting_.begin(), waiting_.begin() + static_cast<ptrdiff_t>(at));
}

void LiveVoice::Frame(float* frame, const Moment& moment) {
    dsp_.Process(frame, VoiceCodec::Frame, Target);
    // Who is quieter than the loudspeaker is most likely its echo.
    constexpr float loud = 0.03f, quieter = 0.6f, echo = 0.15f;
    if (moment.others > loud && dsp_.Level < quieter * moment.others)
        std::for_each_n(frame, VoiceCodec::Frame, [](float& sample) { sample *= echo; });
    // Speech refills the count and each frame without it takes one off, so short pauses between
    // words are not cut.
    hangover_ = dsp_.Speech ? Hangover : std::max(0, hangover_ - 1);
    // The held packets go too: what was said with the microphone closed must not be sent once it
    // opens.
    if (!moment.open) {
        level_ /= 2;
        preroll_.clear();
        return;
    }
    level_ += (std::min(1.0f, 5 * dsp_.Level) - level_) / 2;
    // Silent frames are encoded as well, since Pass may still send them ahead of the next word.
    const auto packet = encoder_.Encode(frame);
    moment.always ? send_(packet) : Pass(packet);
}

// Silence is not sent; each burst of speech begins with the moment before it.
void LiveVoice::Pass(std::string_view packet) {
    if (hangover_ == 0) {
        preroll_.emplace_back(packet);
        if (preroll_.size() > Preroll) preroll_.pop_front();
        return;
    }
    for (auto& before : preroll_) send_(before);
    preroll_.clear();
    send_(packet);
}
