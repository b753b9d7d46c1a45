/*
 * Turns speech into packets and back, and draws its loudness as letters. Samples are cut into
 * frames; the encoder makes a packet of each, and the writer appends it behind its length and
 * notes where it starts, so that the end can be cut off later. Reading walks the same lengths and
 * sends the packets through one decoder in order, since it carries state from frame to frame.
 * Resampler and Writer also keep state between calls and need one instance for each stream.
 */
#include "Core/Voice/VoiceCodec.h"

#include <algorithm>
#include <cmath>

#include "Core/Voice/VoiceDsp.h"

namespace VoiceCodec {
namespace {

constexpr Engine::Opus::Profile Live{.rate = Rate, .bitrate = 32000, .complexity = 6, .expectedLoss = 15};
constexpr Engine::Opus::Profile Message{.rate = Rate, .bitrate = 40000, .complexity = 8};

constexpr size_t LengthBytes = 2;

// The casts keep a byte above 127 from turning negative where char is signed. The bytes 0x2C 0x01
// give 44 + 256 = 300. Two bytes must be there at this place; Packets checks that.
size_t LengthAt(std::string_view bytes, size_t at) {
    return static_cast<unsigned char>(bytes[at]) + (size_t{static_cast<unsigned char>(bytes[at + 1])} << 8);
}

}  // namespace

Enc::Enc(bool live) : e_(live ? Live : Message) {}

// A negative result of the encoder becomes an empty view. The view points into packet_, so it must
// not outlive this object either.
std::string_view Enc::Encode(const float* samples) {
    const int length = e_.Encode(samples, Frame, packet_, MaxPacket);
    return {reinterpret_cast<const char*>(packet_), static_cast<size_t>(std::max(length, 0))};
}

int Dec::Decode(std::string_view packet, float* frame) {
    const int count = d_.Decode(packet, frame, Frame);
    return count > 0 ? count : Conceal(frame);
}
int Dec::Recover(std::string_view next, float* frame) {
    const int count = d_.Recover(next, frame, Frame);
    return count > 0 ? count : Conceal(frame);
}
// The last resort of the other two methods: if the decoder has nothing to offer, the frame is
// silence, so the count is always above 0.
int Dec::Conceal(float* frame) {
    const int count = d_.Conceal(frame, Frame);
    if (count > 0) return count;
    std::fill_n(frame, Frame, 0.0f);
    return Frame;
}

// Only whole frames are encoded; the rest waits for the next call. With 100 samples waiting, 1000
// new ones make two frames and leave 140.
void Writer::Add(const std::vector<float>& samples, float gain) {
    pend_.insert(pend_.end(), samples.begin(), samples.end());
    size_t at = 0;
    for (; at + Frame <= pend_.size(); at += Frame) {
        for (size_t i = at; i < at + Frame; i++) {
            const float loud = gain * pend_[i];
            // Bends 0.2 at gain 1 to about 0.19, and 1 to 0.8. Waiting samples are left untouched
            // until their frame is full, so none is bent twice.
            pend_[i] = loud / (1 + 0.25f * std::abs(loud));
        }
        AddFrame(&pend_[at]);
    }
    pend_.erase(pend_.begin(), pend_.begin() + static_cast<ptrdiff_t>(at));
}

void Writer::AddFrame(const float* frame) {
    double sum = 0;
    for (int i = 0; i < Frame; i++) sum += double{frame[i]} * double{frame[i]};
    // Levels and starts_ gain one entry for each frame; Finish relies on their having the same
    // indexes.
    Levels.push_back(static_cast<float>(std::sqrt(sum / Frame)));
    const auto packet = enc_.Encode(frame);
    starts_.push_back(bytes_.size());
    bytes_ += static_cast<char>(packet.size());
    bytes_ += static_cast<char>(packet.size() >> 8);
    bytes_ += packet;
}

// Call it last: it shortens Levels, but bytes_ and starts_ stay whole. Of 100 frames with 10 to
// drop, 90 are kept and the text is cut at starts_[90]. Samples still waiting in pend_ are not
// included.
std::string Writer::Finish(size_t dropFrames) {
    const size_t kept = Frames() - std::min(dropFrames, Frames());
    Levels.resize(kept);
    return bytes_.substr(0, kept < starts_.size() ? starts_[kept] : bytes_.size());
}

std::string EncodeMessage(const std::vector<float>& samples, std::vector<float>* levels) {
    Writer writer;
    for (size_t at = 0; at < samples.size(); at += Frame) {
        // Zeros fill up the last frame: 1000 samples make three frames, the third with 40 of them
        // and then silence.
        float frame[Frame] = {};
        std::copy_n(samples.data() + at, std::min<size_t>(Frame, samples.size() - at), frame);
        writer.AddFrame(frame);
    }
    if (levels) levels->insert(levels->end(), writer.Levels.begin(), writer.Levels.end());
    return writer.Finish();
}

// The views point into the given bytes, which must outlive them.
std::vector<std::string_view> Packets(std::string_view bytes) {
    std::vector<std::string_view> packets;
    size_t at = Magic.size();
    while (at + LengthBytes <= bytes.size() && packets.size() < MaxFrames) {
        const size_t length = LengthAt(bytes, at);
        at += LengthBytes;
        // Must come before substr, which would quietly shorten a packet that reaches beyond the
        // end.
        if (length == 0 || at + length > bytes.size()) break;
        packets.push_back(bytes.substr(at, length));
        at += length;
    }
    return packets;
}

std::optional<std::vector<float>> DecodeMessage(std::string_view bytes) {
    // Only the first two bytes of Magic are compared, though all four are skipped. A message whose
    // first packet is damaged gives an empty list of samples, not nothing.
    if (bytes.size() < Magic.size() + LengthBytes || !bytes.starts_with(Magic.substr(0, 2))) return {};
    Dec decoder;
    std::vector<float> samples;
    for (auto packet : Packets(bytes)) {
        float frame[Frame];
        const int count = decoder.Decode(packet, frame);
        samples.insert(samples.end(), frame, frame + count);
    }
    // A tampered one can be thousands of times as loud: to play it, all other sounds would be turned down.
    const bool tooLoud = std::ranges::any_of(samples, [](float sample) { return std::abs(sample) > 1; });
    if (tooLoud) VoiceDsp::Limit(samples, 1);
    return samples;
}

// Sample k of a block lies at position k + 1, and at 0 the last one of the block before.
void Resampler::Add(const std::vector<float>& block, int rate, std::vector<float>& to) {
    if (block.empty()) return;
    const double step = static_cast<double>(rate) / Rate, count = static_cast<double>(block.size());
    // Reads between two samples: at 0 it gives last_, at 1 the first of this block, at 0.5 their
    // mean. The smoothing below may ask for a place before 0, which is taken as 0.
    auto value = [&](double at) {
        at = std::max(at, 0.0);
        const auto i = static_cast<size_t>(at);
        const float before = i == 0 ? last_ : block[std::min(block.size(), i) - 1];
        const float after = block[std::min(block.size() - 1, i)];
        return before + static_cast<float>(at - static_cast<double>(i)) * (after - before);
    };
    constexpr double smoothFrom = 1.5;  // else what is too high for our rate would come back as noise
    if (rate == Rate) {
        to.insert(to.end(), block.begin(), block.end());
    } else {
        double at = phase_;
        for (; at < count; at += step)
            to.push_back(step < smoothFrom ? value(at)
                                           : 0.25f * value(at - 1) + 0.5f * value(at) +
                                                 0.25f * value(std::min(count - 0.001, at + 1)));
        // What the last step went beyond this block is where the next begins: with step 2 and 481
        // samples the next place would be 482, so it goes on at 1.
        phase_ = at - count;
    }
    last_ = block.back();
}

std::string Wave(const std::vector<float>& levels, size_t letters) {
    if (levels.empty()) return std::string(letters, 'a');
    std::vector<float> bars;
    for (size_t i = 0; i < letters; i++) {
        const size_t from = levels.size() * i / letters;
        // Each bar takes at least one level, even with fewer levels than letters: of 10 levels for
        // 40 letters, the first four bars all show level 0.
        const size_t to = std::min(levels.size(), std::max(from + 1, levels.size() * (i + 1) / letters));
        bars.push_back(*std::max_element(levels.begin() + static_cast<ptrdiff_t>(from),
                                         levels.begin() + static_cast<ptrdiff_t>(to)));
    }
    constexpr float silence = 0.0001f;
    // The lower limit keeps a wholly silent message from dividing by zero.
    const float peak = std::max(silence, *std::ranges::max_element(bars));
    std::string wave;
    for (float bar : bars) {
        // The power lifts quiet bars: half of the peak gives 15 * 0.616, rounded to 9, the letter
        // "j".
        const double letter = std::nearbyint(15 * std::pow(double{bar / peak}, 0.7));
        wave += static_cast<char>('a' + std::clamp(static_cast<int>(letter), 0, 15));
    }
    return wave;
}

}  // namespace VoiceCodec
