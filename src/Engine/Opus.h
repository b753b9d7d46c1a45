// Opus: speech in small packets, one channel.
#pragma once
#include <memory>
#include <string_view>

namespace Engine::Opus {

struct Profile {
    int rate = 24000;
    int bitrate = 32000;
    int complexity = 6;
    int expectedLoss = 0;  // percent; above 0 each packet also holds a rough copy of the one before
};

class Encoder {
  public:
    explicit Encoder(const Profile& profile);
    ~Encoder();
    int Encode(const float* samples, int count, unsigned char* packet,
               int room);  // bytes; below 1: it failed

  private:
    struct Impl;
    const std::unique_ptr<Impl> impl_;
};

// Of one stream: it remembers what it has heard. Each answers the number of samples, below 1 when it failed.
class Decoder {
  public:
    explicit Decoder(int rate);
    ~Decoder();
    int Decode(std::string_view packet, float* samples, int room);
    int Recover(std::string_view next, float* samples, int count);  // a lost packet, from the one after it
    int Conceal(float* samples, int count);                         // a lost packet, from nothing

  private:
    struct Impl;
    const std::unique_ptr<Impl> impl_;
};

}  // namespace Engine::Opus
