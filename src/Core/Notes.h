// Notes: "A4" = 440 Hz, "C#5" = 554.4 Hz.
#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <string_view>

namespace Notes {

inline double Hz(std::string_view note) {
    constexpr std::array<std::string_view, 12> names{"C",  "C#", "D",  "D#", "E",  "F",
                                                     "F#", "G",  "G#", "A",  "A#", "B"};
    const auto name = std::find(names.begin(), names.end(), note.substr(0, note.size() - 1));
    // The last character is the octave, one digit; what precedes it must be one of the names.
    // "C#5" gives 1 + 60 - 57 = 4 semitones above A4.
    const auto step = static_cast<int>(name - names.begin()) + 12 * (note.back() - '0') - 57;
    return 440 * std::pow(2, step / 12.0);
}

}  // namespace Notes
