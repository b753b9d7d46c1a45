/*
 * Wraps the Opus library for one channel of float samples: an encoder tuned for speech, and a
 * decoder that can also fill in for lost packets. Both codecs carry state from call to call, so
 * packets belong in order, one stream to each object.
 */
#include "Engine/Opus.h"

#include <opus/opus.h>

#include <stdexcept>
#include <string>

namespace Engine::Opus {

// The deleter is a plain function pointer and must be given even while the state is null.
struct Encoder::Impl {
    std::unique_ptr<OpusEncoder, decltype(&opus_encoder_destroy)> state{nullptr, opus_encoder_destroy};
};
struct Decoder::Impl {
    std::unique_ptr<OpusDecoder, decltype(&opus_decoder_destroy)> state{nullptr, opus_decoder_destroy};
};

// Opus gives null for a rate it does not support: 44100 ends here as "no codec for 44100 Hz".
static void Need(bool made, int rate) {
    if (!made) throw std::runtime_error("no codec for " + std::to_string(rate) + " Hz");
}

Encoder::Encoder(const Profile& profile) : impl_(new Impl) {
    impl_->state.reset(opus_encoder_create(profile.rate, 1, OPUS_APPLICATION_VOIP, nullptr));
    Need(impl_->state != nullptr, profile.rate);
    auto state = impl_->state.get();
    opus_encoder_ctl(state, OPUS_SET_BITRATE(profile.bitrate));
    opus_encoder_ctl(state, OPUS_SET_COMPLEXITY(profile.complexity));
    opus_encoder_ctl(state, OPUS_SET_SIGNAL(OPUS_SIGNAL_VOICE));
    // Loss is in percent; at 0 no spare data for Recover is asked for.
    opus_encoder_ctl(state, OPUS_SET_INBAND_FEC(profile.expectedLoss > 0));
    opus_encoder_ctl(state, OPUS_SET_PACKET_LOSS_PERC(profile.expectedLoss));
    opus_encoder_ctl(state, OPUS_SET_VBR(1));
}
Encoder::~Encoder() = default;

int Encoder::Encode(const float* samples, int count, unsigned char* packet, int room) {
    return opus_encode_float(impl_->state.get(), samples, count, packet, room);
}

Decoder::Decoder(int rate) : impl_(new Impl) {
    impl_->state.reset(opus_decoder_create(rate, 1, nullptr));
    Need(impl_->state != nullptr, rate);
}
Decoder::~Decoder() = default;

static int Run(OpusDecoder* state, std::string_view packet, float* samples, int count, bool before) {
    auto bytes = packet.empty() ? nullptr : reinterpret_cast<const unsigned char*>(packet.data());
    return opus_decode_float(state, bytes, static_cast<opus_int32>(packet.size()), samples, count, before);
}

// An empty packet gives 0 samples, because Run would pass it on as null, which Opus takes for a
// lost packet.
int Decoder::Decode(std::string_view packet, float* samples, int room) {
    return packet.empty() ? 0 : Run(impl_->state.get(), packet, samples, room, false);
}
// Rebuilds the packet lost before next, so it comes before Decode of that same next; count is the
// length of the gap.
int Decoder::Recover(std::string_view next, float* samples, int count) {
    return next.empty() ? 0 : Run(impl_->state.get(), next, samples, count, true);
}
int Decoder::Conceal(float* samples, int count) { return Run(impl_->state.get(), {}, samples, count, false); }

}  // namespace Engine::Opus
