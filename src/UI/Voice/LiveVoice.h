// LiveVoice: what the microphone hears, as packets for the others: made clear, freed of what the loudspeaker
// says, and silent where nobody speaks.
#pragma once
#include <deque>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Voice/VoiceCodec.h"
#include "Core/Voice/VoiceDsp.h"

class LiveVoice {
  public:
    using Send = std::function<void(std::string_view packet)>;
    explicit LiveVoice(Send send) : send_(std::move(send)) {}

    struct Moment {
        bool open = false;  // the others may hear the player
        // In silence too: between two, who would else wonder whether the line still holds
        bool always = false;
        float others = 0;  // how loud they are
    };
    void Hear(const std::vector<float>& samples, const Moment& moment);
    void Forget() { waiting_.clear(); }
    float Level() const { return level_; }  // of the player's voice, 0 to 1, for meters
    void SetLevel(float level) { level_ = level; }

  private:
    void Frame(float* frame, const Moment& moment);
    void Pass(std::string_view packet);

    const Send send_;
    VoiceDsp::Live dsp_;
    VoiceCodec::Enc encoder_{true};
    std::vector<float> waiting_;       // less than a frame
    int hangover_ = 0;                 // frames that still go out after the last word
    std::deque<std::string> preroll_;  // the last silent ones: they go before the next word
    float level_ = 0;
};
