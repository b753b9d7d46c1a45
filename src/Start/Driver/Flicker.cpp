/*
 * Judges whether the screen changes smoothly. Each picture is reduced to a coarse grid of
 * brightness values, and the last four grids are compared pair by pair. A large change between the
 * middle two counts as a blink or a jump, depending on what the steps around it did. The verdict
 * therefore comes one frame late, and the first three pictures only fill the queue.
 */
#include "Start/Driver/Flicker.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Start/Driver/Driver.h"

using namespace Engine;

namespace {

using Frame = std::vector<uint8_t>;

constexpr int Square = 8;        // pixels
constexpr int Strong = 30;       // of 255: a change that strikes the eye
constexpr float Much = 0.06f;    // of the screen
constexpr float Sudden = 0.25f;  // of the change, at most, in the frames before and after

// Takes one pixel from the middle of each square rather than an average. A picture of 450x976
// gives 56 x 122 = 6832 values.
Frame Reduce(const Pixels& screen) {
    Frame frame;
    for (int y = Square / 2; y < screen.height; y += Square)
        for (int x = Square / 2; x < screen.width; x += Square) {
            const auto* pixel = &screen.rgba[4 * (static_cast<size_t>(y) * static_cast<size_t>(screen.width) +
                                                  static_cast<size_t>(x))];
            frame.push_back(static_cast<uint8_t>((pixel[0] + 2 * pixel[1] + pixel[2]) / 4));
        }
    return frame;
}

// The share of squares that changed strongly. Grids of different sizes can't be matched, so they
// count as wholly changed.
float Changed(const Frame& a, const Frame& b) {
    if (a.size() != b.size()) return 1;
    size_t count = 0;
    for (size_t i = 0; i < a.size(); ++i) count += std::abs(a[i] - b[i]) > Strong;
    return static_cast<float>(count) / static_cast<float>(a.size());
}

std::string Percent(float share) { return std::to_string(std::lround(share * 100)) + " %"; }

}  // namespace

std::string Flicker::Add(const Pixels& screen) {
    frames_.push_back(Reduce(screen));
    if (frames_.size() < 4) return "";
    if (frames_.size() > 4) frames_.pop_front();
    const float before = Changed(frames_[0], frames_[1]), now = Changed(frames_[1], frames_[2]),
                after = Changed(frames_[2], frames_[3]);
    if (now < Much) return "";
    // With now = 0.40, a blink needs frames 1 and 3 to differ by less than 0.10.
    if (after > Much && Changed(frames_[1], frames_[3]) < Sudden * now)
        return Percent(now) + " of the screen blink";
    return std::max(before, after) < Sudden * now ? Percent(now) + " of the screen jump" : "";
}

void Flicker::Watch(Driver& driver, double seconds) {
    Flicker flicker;
    const double end = Clock::Now() + seconds;
    for (int frame = 0; Clock::Now() < end; ++frame) {
        driver.Wait(0);
        const auto found = flicker.Add(App::Screenshot());
        // The newest picture only serves as the "after", so the finding belongs to the one before
        // it.
        if (!found.empty()) std::printf("frame %d: %s\n", frame - 1, found.c_str());
    }
    std::fflush(stdout);
}
