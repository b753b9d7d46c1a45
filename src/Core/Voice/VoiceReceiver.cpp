/*
 * Turns the relay's messages into pushes to the mixer. Hear takes a message apart, Meet finds the
 * speaker and turns away frames that are out of order, and the speaker's own decoder bridges small
 * gaps before it decodes the packet.
 */
#include "Core/Voice/VoiceReceiver.h"

namespace {

constexpr char FrameMark = 2;
constexpr size_t HeadBytes = 7;
constexpr int64_t ForgetAfter = 5000;  // ms, as the mixer does
constexpr int MostRepaired = 4;        // frames lost in a row

uint32_t Number(std::string_view bytes) {  // the low byte first
    uint32_t number = 0;
    for (size_t i = bytes.size(); i-- > 0;) number = (number << 8) + static_cast<unsigned char>(bytes[i]);
    return number;
}

}  // namespace

// Whoever was silent for long may have started his game anew, and counts from one again.
VoiceReceiver::Speaker* VoiceReceiver::Meet(int32_t id, uint16_t number) {
    const int64_t now = mixer_.Now();
    // After a Clear the old decoders go too, and every speaker is met as new.
    if (const int32_t cleared = mixer_.Cleared(); cleared != cleared_) {
        cleared_ = cleared;
        speakers_.clear();
    }
    std::erase_if(speakers_, [=](auto& entry) { return now - entry.second.at > ForgetAfter; });
    auto [place, isNew] = speakers_.try_emplace(id);
    auto& speaker = place->second;
    // One before the first frame: ahead becomes 1 and nothing counts as lost.
    if (isNew) speaker.last = static_cast<uint16_t>(number - 1);
    // Wraps at 16 bits: after 65534, number 1 is 3 ahead; after 5, number 3 is 65534 ahead and is
    // dropped.
    const auto ahead = static_cast<uint16_t>(number - speaker.last);
    constexpr uint16_t half = 32768;
    if (ahead == 0 || ahead > half) return nullptr;  // it came twice, or too late
    speaker.at = now;
    return &speaker;
}

void VoiceReceiver::Hear(std::string_view message) {
    if (message.size() <= HeadBytes || message[0] != FrameMark) return;
    const auto id = static_cast<int32_t>(Number(message.substr(1, 4)));
    const auto number = static_cast<uint16_t>(Number(message.substr(5, 2)));
    const auto packet = message.substr(HeadBytes);
    auto speaker = Meet(id, number);
    if (!speaker) return;
    float frame[VoiceCodec::Frame];
    const int lost = static_cast<uint16_t>(number - speaker->last) - 1;
    // With 3 lost, two are concealed and the last is recovered from this packet. A gap of more
    // than four is left unfilled.
    if (lost >= 1 && lost <= MostRepaired) {
        for (int i = 1; i < lost; i++) mixer_.Push(id, frame, speaker->decoder.Conceal(frame));
        mixer_.Push(id, frame, speaker->decoder.Recover(packet, frame));
    }
    mixer_.Push(id, frame, speaker->decoder.Decode(packet, frame));
    speaker->last = number;
}
