// make_music FOLDER    writes the game's own tracks: phone_drive, ban_music, cases_1 and war_main (.ogg); and those
//                      of the radio into VendaroRadio, beside that folder
#include <cstdio>
#include <exception>
#include <string>

#include "Engine/Files.h"
#include "Engine/Strings.h"
#include "band.h"
#include "coding.h"
#include "radio.h"

namespace {

// The four tracks are laid out in beats, and bar * BeatsPerBar is the beat on which a bar starts.
// Their loops over eight eighths step by half a beat and so fill four beats as well; changing this
// number alone would leave those loops behind.
constexpr int BeatsPerBar = 4;

// The chord is note names parted by one space. The bass is a single name without a length, because
// three of the tracks append their own, such as ":0.45"; LockedOut hands it to Together as it
// stands.
struct Bar {
    const char *chord, *bass;
};

// A night on an empty road: calm, with a pulse. Four parts of eight bars; the first has no drums, the third
// has the tune.
Sound NightDrive() {
    constexpr Voice pad{
        .loud = 0.05f, .attack = 0.9f, .release = 1.4f, .players = 5, .filter = 900, .hall = 0.5f};
    constexpr Voice bass{
        .loud = 0.1f, .release = 0.06f, .fade = 1.5f, .filter = 420, .opening = 1.5f, .hall = 0};
    constexpr Voice pluck{.loud = 0.1f,
                          .attack = 0.004f,
                          .release = 0.3f,
                          .fade = 5,
                          .players = 2,
                          .filter = 1500,
                          .opening = 2,
                          .hall = 0.6f};
    constexpr Voice lead{.loud = 0.07f,
                         .attack = 0.05f,
                         .release = 0.35f,
                         .fade = 0.5f,
                         .players = 3,
                         .filter = 2100,
                         .hall = 0.6f};
    // Each chord needs five notes, since the indices in order below go up to 4.
    constexpr Bar bars[] = {{"A3 C4 E4 G4 B4", "A1"}, {"A3 C4 E4 G4 B4", "A1"}, {"F3 A3 C4 E4 G4", "F1"},
                            {"F3 A3 C4 E4 G4", "F1"}, {"C4 D4 E4 G4 C5", "C2"}, {"C4 D4 E4 G4 B4", "C2"},
                            {"G3 B3 D4 E4 B4", "G1"}, {"E3 G3 B3 D4 G4", "E1"}};
    // On "A3 C4 E4 G4 B4" this gives A3 E4 B4 C4 G4 E4 B4 G4. When only the even eighths are
    // played, A3 B4 G4 B4 is left of it.
    constexpr size_t order[] = {0, 2, 4, 1, 3, 2, 4, 3};  // in which the notes of a chord are plucked
    constexpr int count = 8, parts = 4;

    // 4 parts * 8 bars * 4 beats make 128 beats, which at 84 a minute last about 91 seconds.
    Band band(84, parts * count * BeatsPerBar);
    for (int bar = 0; bar < parts * count; bar++) {
        const auto& [chord, low] = bars[bar % count];
        // Bar 17, for example, is in part 2, takes the chord of bars[1] and starts on beat 68.
        const int part = bar / count;
        const double at = bar * BeatsPerBar;
        band.Together(pad, at, BeatsPerBar, chord);
        const auto notes = Engine::Strings::Split(chord, " ");
        for (int eighth = 0; eighth < 8; eighth++) {
            const double beat = at + eighth * 0.5;
            // The second part thins the plucking to every other eighth, just as the drums come in
            // and the bass starts to run. A note lasts 0.4 of a beat in steps of 0.5, so it ends
            // before the next begins.
            if (part != 1 || eighth % 2 == 0) band.Play(pluck, beat, notes[order[eighth]] + ":0.4");
            if (part > 0) band.Hat(beat, eighth % 2 ? 1 : 0.5f);
            // Without drums the bass has two notes in a bar, on beats 0 and 2, each 1.9 long;
            // later it sounds on each eighth for 0.45. Both lengths stop just short of the next
            // note.
            if (part > 0 || eighth % 4 == 0)
                band.Play(bass, beat, std::string(low) + (part > 0 ? ":0.45" : ":1.9"));
        }
        if (part == 0) continue;
        for (double beat : {0.0, 2.5}) band.Kick(at + beat);
        for (double beat : {1.0, 3.0}) band.Snare(at + beat, part == 3 ? 0.6f : 1);
    }
    // The tune starts on beat 64, where the third part begins. Counting a note without a length as
    // one beat, it fills 32 beats, the whole part, with "-" as the closing rest.
    band.Play(lead, 2 * count * BeatsPerBar,
              "E5:1.5 D5:0.5 C5:2 B4 C5 E5:2 A4:3 C5 E5:1.5 D5:0.5 C5 A4 "
              "G4 C5 D5 E5 G5:2 E5:2 D5:1.5 E5:0.5 D5 B4 B4:3 -");
    return band.Finish(0.95f);  // players hear it at a third of this
}

// Behind the notice that one is locked out: slow, low, with a music box far away.
Sound LockedOut() {
    constexpr Voice strings{
        .loud = 0.05f, .attack = 1.2f, .release = 1.8f, .players = 5, .filter = 620, .hall = 0.6f};
    constexpr Voice drone{.loud = 0.05f, .attack = 0.6f, .release = 1.2f, .hall = 0.1f};
    constexpr Voice box{
        .loud = 0.08f, .attack = 0.003f, .release = 1.5f, .fade = 1.6f, .bell = 0.12f, .hall = 0.9f};
    constexpr Bar bars[] = {{"D3 A3 D4 F4", "D2"},    {"D3 A3 D4 F4", "D2"},  {"A#2 F3 D4 F4", "A#1"},
                            {"A#2 F3 A#3 D4", "A#1"}, {"G2 D3 A#3 D4", "G1"}, {"G2 D3 A#3 D4", "G1"},
                            {"A2 E3 A3 C#4", "A1"},   {"A2 E3 G3 C#4", "A1"}};
    constexpr int count = 8;

    // The eight bars are heard twice: 64 beats, about 66 seconds at this pace.
    Band band(58, 2 * count * BeatsPerBar);
    for (int bar = 0; bar < 2 * count; bar++) {
        const auto& [chord, low] = bars[bar % count];
        const double at = bar * BeatsPerBar;
        band.Together(strings, at, BeatsPerBar, chord);
        band.Together(drone, at, BeatsPerBar, low);
        band.Kick(at, 0.7f);  // a heart
        // The softer second stroke follows after 0.35 of a beat, about a third of a second at 58
        // beats a minute.
        band.Kick(at + 0.35, 0.4f);
    }
    // What Play returns is the start of the second line, so the two follow each other without a
    // beat number written here. Each line adds up to 32 beats, together the 64 of the band; a
    // longer one would run past the end.
    const double second =
        band.Play(box, 0, "F5:2 E5 D5 A4:4 D5:2 C5 A#4 F4:4 G4:2 A#4 D5 G5:4 F5:2 E5:2 C#5:3 -");
    band.Play(box, second, "A5:2 F5 E5 D5:4 -:2 D5 F5 A#5:4 A5:2 G5 D5 A#4:4 A4:2 C#5:2 E5:3 -");
    return band.Finish(0.6f);
}

// Over the loot cases: glass bells that climb and fall, deep below them a slow beat. The third part leaves
// the beat out, as one holds one's breath.
Sound Treasure() {
    constexpr Voice pad{
        .loud = 0.05f, .attack = 1.1f, .release = 1.6f, .players = 5, .filter = 760, .hall = 0.6f};
    constexpr Voice bass{.loud = 0.09f, .attack = 0.02f, .release = 0.4f, .fade = 0.7f, .hall = 0.05f};
    constexpr Voice glass{
        .loud = 0.045f, .attack = 0.002f, .release = 0.9f, .fade = 3.4f, .bell = 0.2f, .hall = 0.9f};
    constexpr Voice lead{
        .loud = 0.07f, .attack = 0.004f, .release = 1.6f, .fade = 1.3f, .bell = 0.1f, .hall = 0.9f};
    constexpr Bar bars[] = {{"B3 D4 F#4 C#5", "B1"}, {"B3 D4 F#4 A4", "B1"},   {"G3 B3 D4 F#4", "G1"},
                            {"G3 B3 D4 E4", "G1"},   {"D3 A3 D4 F#4", "D2"},   {"D3 A3 C#4 F#4", "D2"},
                            {"E3 B3 D4 G4", "E1"},   {"F#3 A#3 C#4 E4", "F#1"}};
    // Both rows need eight notes, one for each eighth of a bar.
    constexpr const char* climbs[] = {"B5", "D6", "F#6", "C#6", "A5", "D6", "F#5", "A5"};
    constexpr const char* falls[] = {"G6", "F#6", "D6", "B5", "E6", "D6", "B5", "G5"};
    constexpr int count = 8, parts = 4;

    Band band(70, parts * count * BeatsPerBar);
    for (int bar = 0; bar < parts * count; bar++) {
        const auto& [chord, low] = bars[bar % count];
        const int part = bar / count;
        const double at = bar * BeatsPerBar;
        band.Together(pad, at, BeatsPerBar, chord);
        band.Play(bass, at, std::string(low) + ":3.8");
        for (int i = 0; i < 8; i++) {
            // The operators run from left to right: the bar within its eight, halved, then odd or
            // even. Bars 0, 1, 4 and 5 climb; bars 2, 3, 6 and 7 fall.
            const auto* note = (bar % count / 2 % 2 ? falls : climbs)[i];
            // The first part takes only the even steps, so a climb there is B5 F#6 A5 F#5.
            if (part > 0 || i % 2 == 0) band.Play(glass, at + i * 0.5, std::string(note) + ":0.4");
        }
        if (part == 0 || part == 2) continue;
        for (double beat : {0.0, 1.75}) band.Kick(at + beat, 0.8f);
        band.Snare(at + 2, 0.5f);
        // The hats are a quarter of a beat late, at 0.25, 0.75 and so on, which puts them between
        // the glass notes.
        for (int i = 0; i < 8; i++) band.Hat(at + i * 0.5 + 0.25, 0.4f);
    }
    // The tune is 32 beats long and fills the second and the fourth part, from beats 32 and 96;
    // the two parts without a beat have no tune either.
    for (int part : {1, 3})
        band.Play(lead, part * count * BeatsPerBar,
                  "F#5:3 E5 D5:2 C#5:2 B4:4 D5:2 E5:2 F#5:3 A5 G5:2 F#5:2 E5:4 C#5:2 A#4:2");
    return band.Finish(0.8f);
}

// Over the arena: drums that march, and low brass that answers them. The third part holds its breath; the
// last one has both tunes at once.
Sound Battle() {
    constexpr Voice brass{.loud = 0.075f,
                          .attack = 0.04f,
                          .release = 0.25f,
                          .fade = 0.6f,
                          .players = 5,
                          .filter = 700,
                          .opening = 2.2f,
                          .hall = 0.35f};
    constexpr Voice bass{
        .loud = 0.08f, .release = 0.05f, .fade = 2.5f, .players = 2, .filter = 380, .opening = 2, .hall = 0};
    constexpr Voice strings{.loud = 0.035f,
                            .attack = 0.01f,
                            .release = 0.08f,
                            .fade = 4,
                            .players = 3,
                            .filter = 1900,
                            .hall = 0.4f};
    constexpr Voice horn{.loud = 0.12f,
                         .attack = 0.06f,
                         .release = 0.4f,
                         .fade = 0.3f,
                         .players = 4,
                         .filter = 1300,
                         .opening = 1.4f,
                         .hall = 0.6f};
    constexpr Bar bars[] = {{"D3 A3 D4", "D1"},  {"D3 A3 F4", "D1"}, {"A#2 F3 D4", "A#1"},
                            {"C3 G3 E4", "C2"},  {"D3 A3 D4", "D1"}, {"F3 C4 A4", "F1"},
                            {"G2 D3 A#3", "G1"}, {"A2 E3 C#4", "A1"}};
    // Tune and answer are both 32 beats long, so that they stay together where the last part plays
    // them at once.
    constexpr auto tune = "D4:3 E4 F4:4 D4:3 F4 G4:4 A4:3 G4 F4:4 G4:2 F4:2 E4:3 C#4";
    constexpr auto answer = "A4:4 A4:2 D5:2 D5:4 E5:3 D5 F5:3 E5 C5:4 D5:2 A#4:2 C#5:3 E5";
    // calm is the index of the quiet part, counted from 0. The loop, the snare roll and its place
    // all depend on it, but the lists of parts for the horns are written out and have to be
    // changed by hand.
    constexpr int count = 8, parts = 6, calm = 2;

    Band band(140, parts * count * BeatsPerBar);
    for (int bar = 0; bar < parts * count; bar++) {
        const auto& [chord, low] = bars[bar % count];
        const int part = bar / count;
        const double at = bar * BeatsPerBar;
        const auto notes = Engine::Strings::Split(chord, " ");
        for (int eighth = 0; eighth < 8; eighth++) {
            const double beat = at + eighth * 0.5;
            if (part != calm || eighth % 4 == 0) band.Play(bass, beat, std::string(low) + ":0.4");
            // Three notes over eight eighths: 0 1 2 0 1 2 0 1, starting anew in each bar. The
            // chords above must therefore have at least three notes.
            if (part > 0) band.Play(strings, beat, notes[static_cast<size_t>(eighth) % 3] + ":0.3");
            if (part > calm) band.Hat(beat + 0.25, 0.5f);
        }
        for (double beat : {0.0, 1.5, 2.0}) band.Kick(at + beat, part == calm ? 0.6f : 1);
        // The calm part keeps its bass, strings and soft kicks, which come before this line;
        // snares and brass are left out.
        if (part == calm) continue;
        for (double beat : {1.0, 3.0}) band.Snare(at + beat);
        // Every second bar ends in two quick strokes that lead into the next. The comma keeps both
        // of them under the if.
        if (bar % 2) band.Snare(at + 3.5, 0.6f), band.Snare(at + 3.75, 0.8f);
        band.Together(brass, at, 1.4, chord);
        band.Together(brass, at + 2.5, 0.9, chord);
    }
    const double storm = (calm + 1) * count * BeatsPerBar;
    // Counted backwards from beat 96, where the calm ends: hit 16 falls on beat 92 at 0.1 and hit
    // 1 on 95.75 at 0.85, so the roll swells through the last calm bar.
    for (int hit = 1; hit <= 16; hit++) band.Snare(storm - hit * 0.25, 0.9f - 0.05f * float(hit));  // a roll
    for (int part : {1, 3, 5}) band.Play(horn, part * count * BeatsPerBar, tune);
    for (int part : {4, 5}) band.Play(horn, part * count * BeatsPerBar, answer);
    return band.Finish(0.9f);
}

// The order matters: the track is opened on the file before Begin, the sound goes in between Begin
// and End, and Encode with a null pointer comes after the whole sound. The format is "ogg"
// whatever the ending of the path.
void Write(const std::string& path, const Sound& sound) {
    Coding::File file("ogg", path);
    Coding::Track track;
    track.OpenSound(file, SoundRate);
    file.Begin();
    track.EncodeSound(file, sound);
    track.Encode(file, nullptr);
    file.End();
}

}  // namespace

// The try spans the whole body, so a standard exception from painting a sound or writing a file
// ends in the message below and exit code 1. A wrong number of arguments gives 2, and reaching the
// end gives 0.
int main(int count, char** values) try {
    if (count != 2) return 2;
    const std::string folder = values[1];
    Engine::Files::MakeFolder(folder);
    Write(folder + "/phone_drive.ogg", NightDrive());
    Write(folder + "/ban_music.ogg", LockedOut());
    Write(folder + "/cases_1.ogg", Treasure());
    Write(folder + "/war_main.ogg", Battle());
    // The path climbs out of the folder again, so the folder has to be there first. The slash at
    // the end lets the names be appended directly.
    const auto radio = folder + "/../VendaroRadio/";
    Engine::Files::MakeFolder(radio);
    // The files end in .bytes but hold the same Ogg as the tracks above. The loops are all made
    // before the first one is written.
    for (auto& [name, loop] : RadioLoops()) Write(radio + name + ".bytes", loop);
} catch (const std::exception& e) {
    std::fprintf(stderr, "make_music: %s\n", e.what());
    return 1;
}
