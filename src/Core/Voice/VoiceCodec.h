// VoiceCodec: speech as it travels. One channel, 24 000 samples a second, in frames of 20 ms, each a packet.
//
// A voice message is the four bytes of Magic, then for each frame the length of its packet (two bytes, the
// low one first) and the packet. It has no end mark.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Opus.h"

namespace VoiceCodec {

constexpr int Rate = 24000, Frame = 480, FramesPerSecond = 50;
constexpr int MaxPacket = 400;  // bytes
constexpr std::string_view Magic{"PV\x01\x00", 4};
constexpr int MaxFrames = 61 * FramesPerSecond;  // of a message; no phone records more than a minute
constexpr size_t WaveLetters = 40;

class Enc {
  public:
    explicit Enc(bool live);                        // for calls, or for messages
    std::string_view Encode(const float* samples);  // one frame; good until the next one

  private:
    Engine::Opus::Encoder e_;
    unsigned char packet_[MaxPacket];
};

// Of one speaker. Whatever arrives, each call gives a frame: a damaged packet stops nobody's voice.
class Dec {
  public:
    Dec() : d_(Rate) {}
    int Decode(std::string_view packet, float* frame);
    int Recover(std::string_view next, float* frame);  // a lost frame, from the packet after it
    int Conceal(float* frame);

  private:
    Engine::Opus::Decoder d_;
};

// Makes a message while somebody speaks.
class Writer {
  public:
    void Add(const std::vector<float>& samples, float gain = 1);  // what is too loud is bent, not cut off
    void AddFrame(const float* frame);                            // as it is
    size_t Frames() const { return Levels.size(); }
    double Seconds() const { return static_cast<double>(Frames()) / FramesPerSecond; }
    std::string Finish(size_t dropFrames = 0);  // without the last ones
    std::vector<float> Levels;                  // loudness of each frame

  private:
    Enc enc_{false};
    std::string bytes_{Magic};
    std::vector<size_t> starts_;  // of the frames in it
    std::vector<float> pend_;     // less than one
};

// Appends the loudness of each frame to the levels.
std::string EncodeMessage(const std::vector<float>& samples, std::vector<float>* levels = nullptr);
std::optional<std::vector<float>> DecodeMessage(std::string_view bytes);  // nothing: it is no message

// The packets of a message, up to the first that is damaged or one too many.
std::vector<std::string_view> Packets(std::string_view bytes);

// Brings what a microphone hears to our rate, block after block without a seam.
class Resampler {
  public:
    void Add(const std::vector<float>& block, int rate, std::vector<float>& to);

  private:
    double phase_ = 0;  // where in the next block it goes on
    float last_ = 0;    // sample of the block before
};

// A letter a bar: "a" is silence, "p" the loudest.
std::string Wave(const std::vector<float>& levels, size_t letters = WaveLetters);

}  // namespace VoiceCodec
