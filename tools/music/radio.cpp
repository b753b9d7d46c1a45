/*
 * Turns a table of styles into one finished loop for each radio station. A style gives the pace,
 * four chords, three voices, a tune and the drum rhythms as text; Play lays them out on a Band
 * over four parts of eight bars, and RadioLoops gathers the results under the names of the styles.
 * The styles differ only in this data, so a new station is a new row of the table.
 */
#include "radio.h"

#include <array>
#include <string_view>

#include "Engine/Strings.h"

namespace {

struct Bar {
    const char *chord, *bass;
};
struct Style {
    const char* name;
    double beatsPerMinute;
    // Four bars, so the harmony goes round twice in each part of eight.
    std::array<Bar, 4> bars;
    Voice chords, bass, lead;
    // Its lengths must add up to 32 beats: Play starts it on beats 32 and 64, and a longer one
    // would run into its own repeat.
    const char* tune;                // eight bars
    // "..x...x." sounds on eighths 2 and 6, which are beats 1 and 3 of the bar counted from 0.
    const char *kick, *snare, *hat;  // eight eighths of a bar, "x" where it sounds
    bool pluck;                      // the chord's notes one after another
    float loud;
};

// 128 beats for each loop: 60 seconds at 128 beats a minute, about 87 at 88.
constexpr int Parts = 4, BarsInPart = 8, Beats = 4;

// The voices from here on are shared between styles: Low, for instance, serves "hit", "trassa" and
// "rock", and a change to it is heard in all three.
constexpr Voice Pad{
    .loud = 0.045f, .attack = 0.5f, .release = 0.9f, .players = 5, .filter = 1100, .hall = 0.5f};
constexpr Voice Stab{.loud = 0.05f,
                     .attack = 0.005f,
                     .release = 0.15f,
                     .fade = 3,
                     .players = 3,
                     .filter = 1900,
                     .opening = 1.6f,
                     .hall = 0.35f};
constexpr Voice Guitar{.loud = 0.075f,
                       .attack = 0.004f,
                       .release = 0.5f,
                       .fade = 3.2f,
                       .players = 2,
                       .filter = 2400,
                       .opening = 1.3f,
                       .hall = 0.3f};
constexpr Voice Fuzz{.loud = 0.06f,
                     .attack = 0.006f,
                     .release = 0.12f,
                     .fade = 0.6f,
                     .players = 4,
                     .filter = 3200,
                     .hall = 0.15f};
constexpr Voice Low{.loud = 0.11f, .release = 0.06f, .fade = 1.4f, .filter = 460, .opening = 1.5f, .hall = 0};
constexpr Voice Round{.loud = 0.12f, .attack = 0.01f, .release = 0.2f, .fade = 0.9f, .hall = 0.05f};
constexpr Voice Singer{.loud = 0.07f,
                       .attack = 0.03f,
                       .release = 0.25f,
                       .fade = 0.5f,
                       .players = 3,
                       .filter = 2300,
                       .hall = 0.5f};
constexpr Voice Bells{
    .loud = 0.08f, .attack = 0.003f, .release = 1.2f, .fade = 1.8f, .bell = 0.14f, .hall = 0.8f};

// clang-format off
const Style styles[] = {
    {"hit", 124, {{{"A3 C4 E4", "A1"}, {"F3 A3 C4", "F1"}, {"C4 E4 G4", "C2"}, {"G3 B3 D4", "G1"}}}, Stab, Low, Singer,
     "E5:1.5 D5:0.5 C5 D5 E5:1.5 C5:0.5 A4:2 C5:1.5 D5:0.5 E5 G5 F5:1.5 E5:0.5 D5:2 "
     "E5 E5:0.5 D5:0.5 C5 A4 C5 C5:0.5 A4:0.5 F4:2 G4 C5 E5 D5 D5:1.5 C5:0.5 B4:2", "x.x.x.x.", "..x...x.", ".x.x.x.x", false, 0.9f},
    {"retro", 108, {{{"C4 E4 G4", "C2"}, {"A3 C4 E4", "A1"}, {"D4 F4 A4", "D2"}, {"G3 B3 F4", "G1"}}}, Pad, Round, Bells,
     "G4 C5 E5:2 E5 D5 C5:2 A4 D5 F5:2 F5 E5 D5:2 G5:1.5 F5:0.5 E5 C5 A4:1.5 C5:0.5 E5:2 D5 F5 E5 D5 C5:3 -", "x...x...", "..x...x.", "x.x.x.x.", true, 0.9f},
    {"dvor", 92, {{{"A3 C4 E4", "A1"}, {"D3 F3 A3", "D2"}, {"E3 G#3 B3", "E1"}, {"A3 C4 E4", "A1"}}}, Guitar, Round, Singer,
     "A4 C5 E5 C5 D5 F5 A5:2 G#5 F5 E5 D5 C5:3 - A4 B4 C5 E5 F5:1.5 E5:0.5 D5:2 E5 D5 C5 B4 A4:3 -", "x.......", "....x...", "..x...x.", true, 0.95f},
    {"trassa", 114, {{{"E3 G3 B3", "E1"}, {"G3 B3 D4", "G1"}, {"D3 F#3 A3", "D2"}, {"A3 C#4 E4", "A1"}}}, Guitar, Low, Singer,
     "B4:1.5 D5:0.5 E5:2 D5 B4 G4:2 A4:1.5 B4:0.5 D5 A4 E4:3 - B4:1.5 D5:0.5 E5 G5 F#5 E5 D5:2 A4 B4 D5 E5 E5:3 -", "x..xx...", "..x...x.", "xxxxxxxx", true, 0.9f},
    {"noch", 88, {{{"D4 F4 A4 C5", "D2"}, {"G3 B3 D4 F4", "G1"}, {"C4 E4 G4 B4", "C2"}, {"A3 C4 E4 G4", "A1"}}}, Pad, Round, Bells,
     "A5:3 F5 D5:4 E5:3 G5 B4:4 C5:2 D5:2 F5:4 E5:3 C5 A4:4", "x.......", "", "..x...x.", true, 0.8f},
    {"rock", 128, {{{"E3 B3 E4", "E1"}, {"C3 G3 C4", "C2"}, {"G3 D4 G4", "G1"}, {"D3 A3 D4", "D2"}}}, Fuzz, Low, Singer,
     "E5 G5 E5 D5 C5:1.5 D5:0.5 E5:2 D5 B4 G4 B4 A4:3 - E5 E5 G5 A5 G5:1.5 E5:0.5 C5:2 B4 D5 G5 B5 A5:3 -", "x.xx..x.", "..x...x.", "x.x.x.x.", false, 0.95f},
};
// clang-format on

bool Hits(std::string_view rhythm, int eighth) {
    // The check of the size lets a rhythm be shorter than a bar or empty, as the snare of "noch"
    // is; the missing eighths are silent.
    return size_t(eighth) < rhythm.size() && rhythm[size_t(eighth)] == 'x';
}

// Without drums first, then twice with the tune, then without it and a little softer.
Sound Play(const Style& style) {
    Band band(style.beatsPerMinute, Parts * BarsInPart * Beats);
    for (int bar = 0; bar < Parts * BarsInPart; bar++) {
        const auto& [chord, low] = style.bars[size_t(bar) % style.bars.size()];
        const int part = bar / BarsInPart;
        const double at = bar * Beats;
        const auto notes = Engine::Strings::Split(chord, " ");
        // A plucked style gets its whole chord only in the last part, held for 3.8 beats under the
        // plucking, where the tune has gone. The others strike it twice in each bar, here and two
        // beats later.
        if (!style.pluck || part == 3) band.Together(style.chords, at, style.pluck ? 3.8 : 1.8, chord);
        if (!style.pluck) band.Together(style.chords, at + 2, 1.8, chord);
        for (int eighth = 0; eighth < 8; eighth++) {
            const double beat = at + eighth * 0.5;
            // The notes go round: three of them give 0 1 2 0 1 2 0 1, four go through twice. Each
            // lasts 0.9 of a beat in steps of 0.5, so neighbours ring into each other.
            if (style.pluck) band.Play(style.chords, beat, notes[size_t(eighth) % notes.size()] + ":0.9");
            if (eighth % 2 == 0) band.Play(style.bass, beat, std::string(low) + ":0.9");
            // Chords and bass are already placed by now, so the first part loses only its drums.
            if (part == 0) continue;
            if (Hits(style.kick, eighth)) band.Kick(beat);
            if (Hits(style.snare, eighth)) band.Snare(beat, part == 3 ? 0.7f : 1);
            if (Hits(style.hat, eighth)) band.Hat(beat, eighth % 2 ? 0.5f : 0.8f);
        }
    }
    // Parts count from 0, so these are the second and the third.
    for (int part : {1, 2}) band.Play(style.lead, part * BarsInPart * Beats, style.tune);
    return band.Finish(style.loud);
}

}  // namespace

// The loops come in the order of the table. The caller makes file names of the style names, so
// these must be unique and fit for a path.
std::vector<std::pair<std::string, Sound>> RadioLoops() {
    std::vector<std::pair<std::string, Sound>> loops;
    for (auto& style : styles) loops.emplace_back(style.name, Play(style));
    return loops;
}
