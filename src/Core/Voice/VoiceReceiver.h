// VoiceReceiver: what the relay sends, as voices in the mixer. Of one connection, on its thread.
//
// A frame: 2, the speaker's id (4 bytes), its number (2 bytes, the low one first), the packet.
#pragma once
#include <map>
#include <string_view>

#include "Core/Voice/VoiceCodec.h"
#include "Core/Voice/VoiceMixer.h"

class VoiceReceiver {
  public:
    explicit VoiceReceiver(VoiceMixer& mixer) : mixer_(mixer), cleared_(mixer.Cleared()) {}
    void Hear(std::string_view message);  // anything but a frame changes nothing

  private:
    struct Speaker {
        VoiceCodec::Dec decoder;
        uint16_t last = 0;  // number of the last frame taken
        int64_t at = 0;     // when that was
    };
    Speaker* Meet(int32_t id, uint16_t number);

    VoiceMixer& mixer_;
    int32_t cleared_;
    std::map<int32_t, Speaker> speakers_;
};
