// VoiceAudio: everything about voices that a screen asks for. One object hosts it, from its first use to the
// program's end: it opens the microphone while somebody needs it, sends what the player says, and plays tones
// and voice messages.
//
//     VoiceHost.cpp       the microphone, and what goes on in each frame
//     VoiceMessages.cpp   recording a message, and hearing one
//     CallUi.h, GroupCallUi.h   calls between two, and of a group
#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace VoiceAudio {

void Install();
void Ensure();  // for who waits for voices without a call

inline bool JailMic = false;  // the player holds the button in the cell
float MicLevel();             // of his voice, 0 to 1
float MusicDuck();            // how loud music may be beside a voice
bool Busy();                  // a voice or a ring is heard: the radio keeps silent
void HangupBeep();

// A new call: what troubles the microphone is told once in each.
void NewTalk();

// Recording a voice message of at most a minute
bool Recording();
double RecSeconds();
void StartRecording(std::function<void()> started, std::function<void()> full);
using Samples = std::vector<float>;
std::optional<Samples> StopRecording(bool keep);  // none, too, when it was too short; the player knows
struct Recorded {
    std::string data, wave;
    double seconds = 0;
};
void Prepare(Samples samples, std::function<void(const Recorded&)> done);

// Hearing one
void Play(int64_t id, std::function<void()> failed);  // the one that plays stops
void StopPlayback();
bool IsPlaying(int64_t id);
int64_t PlayingId();  // 0 = none; also while it is fetched
float PlayProgress();

}  // namespace VoiceAudio
