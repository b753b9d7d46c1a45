/*
 * Synthesises a short looping piece into one buffer of samples. Render walks the table of bars and
 * gives each to a Player with its start time; the Player turns it into plucked bass notes,
 * strummed chords and a reed melody, all summed into the same buffer. Writes past the end wrap to
 * the beginning, so the tail of the last bar rings over the first and the loop closes. Master
 * comes last, since it evens out the finished mix and moves the buffer away. The noise has a fixed
 * seed, which makes the result repeatable.
 */
#include "UI/Phone/JailTune.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "Core/Notes.h"
#include "Engine/Random.h"

namespace JailTune {
namespace {

using Notes::Hz;
using Strings = std::array<const char*, 4>;
// Notes run from the lowest string to the highest; Strum relies on that order for its direction.
constexpr Strings Am{"E3", "A3", "C4", "E4"}, Dm{"D3", "A3", "D4", "F4"}, E7{"E3", "G#3", "D4", "E4"},
    A7{"E3", "A3", "C#4", "G4"};

// The bass falls on the first beat and alt on the third. A melody may have at most four notes, as
// Lengths has rows for 0 to 4 only.
struct Bar {
    const char *bass, *alt;
    Strings strum;
    std::vector<const char*> melody;
};
const std::vector<Bar>& Bars() {
    // The Player's buffer is sized for exactly these sixteen bars; a seventeenth would wrap round
    // and sound over the first.
    static const std::vector<Bar> bars{
        {"A2", "E2", Am, {"A4", "C5", "E5"}},
        {"A2", "E2", Am, {"E5", "D5", "C5"}},
        {"D3", "A2", Dm, {"D5", "F5", "D5"}},
        {"A2", "E2", Am, {"C5", "B4", "A4"}},
        {"E2", "B2", E7, {"B4", "G#4", "B4"}},
        {"E2", "B2", E7, {"D5", "C5", "B4"}},
        {"A2", "E2", Am, {"C5", "B4", "A4"}},
        {"A2", "E2", Am, {"A4", "E4"}},
        {"A2", "E2", A7, {"A4", "C#5", "E5", "G5"}},
        {"A2", "E2", A7, {"G5", "F5", "E5"}},
        {"D3", "A2", Dm, {"F5", "E5", "D5"}},
        {"D3", "A2", Dm, {"D5", "A4", "D5"}},
        {"A2", "E2", Am, {"C5", "E5", "C5"}},
        {"E2", "B2", E7, {"B4", "D5", "G#4"}},
        {"A2", "E2", Am, {"A4"}},
        {"A2", "E2", Am, {}},
    };
    return bars;
}
// About 1.154 s to the bar and 0.288 s to the beat, so the whole loop lasts some 18.5 s.
constexpr double BarLength = 60.0 / 52, Beat = BarLength / 4;

// How many beats each note of a melody lasts, by their number in the bar.
constexpr std::array<std::array<int, 4>, 5> Lengths{{{}, {4}, {2, 2}, {2, 1, 1}, {1, 1, 1, 1}}};

class Player {
  public:
    explicit Player(int rate) : rate_(rate), out_(static_cast<size_t>(16 * BarLength * rate)) {}

    void Play(const Bar& bar, double start, bool down) {
        // Bass and chord alternate over the four beats, with a faint extra upstroke half a beat
        // before the bar ends. The down flag affects only the first strum.
        Pluck(bar.bass, start, 1.3, 0.95, 0.9);
        Strum(bar.strum, start + Beat, 0.42, 0.32, down);
        Pluck(bar.alt, start + 2 * Beat, 1.15, 0.95, 0.9);
        Strum(bar.strum, start + 3 * Beat, 0.38, 0.28, false);
        Strum(bar.strum, start + 3.5 * Beat, 0.16, 0.07, false);
        double at = start;
        for (size_t i = 0; i < bar.melody.size(); ++i) {
            // The row is picked by the number of notes: three notes last 2, 1 and 1 beats and so
            // start on beats 0, 2 and 3. Each sounds for 96% of its length, which leaves a small
            // breath before the next.
            double length = Lengths[bar.melody.size()][i] * Beat;
            Reed(at, length * 0.96, Hz(bar.melody[i]), 0.2);
            at += length;
        }
    }

    // Softens the highs, brings the peak to 0.85 and rounds it off.
    std::vector<float> Master() {
        // The peak starts just above zero so that a silent buffer does not divide by zero.
        double y = 0, peak = 0.0001;
        for (auto& sample : out_) {
            // Follows the signal by 55% of the distance at each sample, which blunts fast changes.
            // The peak is taken after this, from what will really be scaled.
            y += (static_cast<double>(sample) - y) * 0.55;
            sample = static_cast<float>(y);
            peak = std::max(peak, std::abs(y));
        }
        for (auto& sample : out_) {
            double loud = static_cast<double>(sample) * 0.85 / peak;
            // Bends loud samples more than quiet ones: the peak of 0.85 becomes 0.85 / 1.1275,
            // about 0.75.
            sample = static_cast<float>(loud / (1 + 0.15 * std::abs(loud)));
        }
        return std::move(out_);
    }

  private:
    // What rings past the end goes on at the beginning.
    void Add(size_t index, double value) { out_[index % out_.size()] += static_cast<float>(value); }

    // A string: noise that runs in a circle and loses its edge with every turn.
    void Pluck(const char* note, double start, double amplitude, double brightness, double seconds) {
        // The ring holds one period, and its length sets the pitch: 110 Hz at a rate of 22050
        // gives 200 samples. Two is the least that still has a neighbour to average with.
        std::vector<double> ring(static_cast<size_t>(std::max(2, static_cast<int>(rate_ / Hz(note)))));
        double smooth = 0;
        // Brightness says how closely the ring follows the raw noise: 0.95 for the bass keeps it
        // sharp, 0.7 for the strums makes it duller.
        for (auto& value : ring) value = smooth += (random_.Sample() * 2 - 1 - smooth) * brightness;

        auto length = static_cast<int>(rate_ * seconds);
        auto first = static_cast<size_t>(rate_ * start);
        for (int i = 0; i < length; ++i) {
            size_t at = static_cast<size_t>(i) % ring.size();
            double value = ring[at];
            // Averaging neighbours wears off the high overtones first, and 0.498 in place of a
            // half lets the whole note die away.
            ring[at] = (value + ring[(at + 1) % ring.size()]) * 0.498;
            // The last 400 samples fade out, so that cutting the note off makes no click.
            double end = std::min(1.0, (length - i) / 400.0);
            Add(first + static_cast<size_t>(i), value * amplitude * end * 0.5);
        }
    }

    void Strum(const Strings& notes, double start, double amplitude, double seconds, bool down) {
        for (size_t i = 0; i < notes.size(); ++i) {
            // Strings follow one another by 11 ms, each 8% of the full strength softer, so the
            // fourth comes 33 ms late at 0.76. An upstroke reads the same chord from the top.
            auto order = static_cast<double>(i);
            Pluck(notes[down ? i : 3 - i], start + 0.011 * order, amplitude * (1 - 0.08 * order), 0.7,
                  seconds);
        }
    }

    // Two voices, a hair out of tune, with seven harmonics and a slow vibrato.
    void Reed(double start, double seconds, double hz, double amplitude) {
        constexpr std::array<double, 7> weights{1.0, 0.55, 0.38, 0.22, 0.16, 0.10, 0.06};
        constexpr double turn = 2 * std::numbers::pi;
        double main = 0, second = 0;
        auto length = static_cast<int>(rate_ * seconds);
        auto first = static_cast<size_t>(rate_ * start);
        for (int i = 0; i < length; ++i) {
            double t = static_cast<double>(i) / rate_;
            // Phase is added up step by step, not computed from the time, so the vibrato bends the
            // pitch by 0.35% without jumps in the wave.
            double step = turn * hz / rate_ * (1 + 0.0035 * std::sin(turn * 5.5 * t));
            main += step;
            second += step * 1.006;
            double value = 0;
            for (size_t h = 0; h < weights.size(); ++h) {
                auto k = static_cast<double>(h + 1);
                value += weights[h] * (std::sin(k * main) + 0.7 * std::sin(k * second));
            }
            // Rises over 30 ms and falls over the last 50 ms to avoid clicks, while the body
            // settles from full strength towards 0.85.
            double envelope = std::min(1.0, t / 0.03) * std::min(1.0, (seconds - t) / 0.05) *
                              (0.85 + 0.15 * std::exp(-6 * t));
            Add(first + static_cast<size_t>(i), value * envelope * amplitude * 0.25);
        }
    }

    int rate_;
    std::vector<float> out_;
    Engine::Random random_{1312};
};

}  // namespace

std::vector<float> Render(int rate) {
    Player player(rate);
    auto& bars = Bars();
    // Even bars open with a downstroke and odd ones with an upstroke.
    for (size_t i = 0; i < bars.size(); ++i)
        player.Play(bars[i], static_cast<double>(i) * BarLength, i % 2 == 0);
    return player.Master();
}

}  // namespace JailTune
