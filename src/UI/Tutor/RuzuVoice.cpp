/*
 * Turns a line into words a voice can read and keeps an estimate of how long that takes. Speak
 * cleans the line, moves `until` forward and only then decides whether to make a sound, so Talking
 * holds in silence too. Stop clears the estimate along with the speech.
 */
#include "UI/Tutor/RuzuVoice.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Prefs.h"
#include "Engine/Speech.h"
#include "Engine/Strings.h"

using namespace Engine;

namespace RuzuVoice {
namespace {

constexpr auto Key = "ruzu.voice";
constexpr double SecondsPerLetter = 0.062, Shortest = 1.2, Longest = 16;
double until = 0;

const char* Spoken(char32_t c) {
    switch (c) {
        case U'"':
        case U'«':
        case U'»':
            return "";
        case U'·':
            return ", ";
        case U'×':
            return " в ";
        case U'→':
            return " — ";
        case U'₽':
            return " рублей";
        default:
            // An empty string drops the character; null tells Clean to keep it as it is.
            return c > 0xFFFF ? "" : nullptr;  // emoji
    }
}

}  // namespace

bool On() { return Prefs::Number(Key, 1) == 1; }

void SetOn(bool on) {
    Prefs::Set(Key, on ? 1 : 0);
    Prefs::SaveSoon();
    if (!on) Stop();
}

std::string Clean(const std::string& line) {
    std::string clean;
    for (const char32_t c : Strings::CodePoints(line)) {
        const char* spoken = Spoken(c);
        clean += spoken ? spoken : Strings::FromCodePoint(c);
    }
    return clean;
}

void Speak(const std::string& line) {
    if (line.empty()) return;
    const auto clean = Clean(line);
    // Counts letters after cleaning: 100 give 6.2 s, 10 are raised to 1.2 s, and 300 are cut to 16
    // s.
    until = Clock::Now() + std::clamp(Strings::Length(clean) * SecondsPerLetter, Shortest, Longest);
    if (On() && !Clock::Stepped()) Speech::Say(clean);  // a script hears nothing
}

bool Talking() { return Clock::Now() < until; }

void Stop() {
    until = 0;
    Speech::Stop();
}

}  // namespace RuzuVoice
