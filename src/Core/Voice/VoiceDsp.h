// VoiceDsp: makes every player clear and equally loud, whatever his microphone. At the rate of VoiceCodec.
#pragma once
#include <vector>

namespace VoiceDsp {

float Coef(double milliseconds);  // of a follower: value = c * value + (1 - c) * target

std::vector<float> Master(const std::vector<float>& recording);  // before it is sent
void Loud(std::vector<float>& message);                          // before it is heard: raises quiet ones
void Limit(std::vector<float>& samples, float ceiling);          // turns down before a peak, not at it

// Of one microphone, while it speaks; keeps what it has learned of it.
class Live {
  public:
    void Process(float* frame, int count, float target);
    bool Speech = false;  // the last frame ended in speech
    float Level = 0;      // its loudness, processed

  private:
    float Threshold() const;
    float a_ = Coef(1.7683882);  // high-pass near 90 Hz
    float x1_ = 0, y1_ = 0, env_ = 0, gain_ = 2, floor_ = 0.002f;
    float eA_ = Coef(10), eR_ = Coef(250);
    float gUp_ = Coef(350), gDown_ = Coef(40);
    float fUp_ = Coef(12000), fDown_ = Coef(300);
};

}  // namespace VoiceDsp
