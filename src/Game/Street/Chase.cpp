/*
 * Plays a pursuit over a grid of crossings, one frame at a time. RulesFor turns heat and tools
 * into terms, and the constructor places the player, the hideouts and the patrols. Step then
 * spends the starting delay, moves the player and the patrols, and lets Judge set the state from
 * where they ended up. Once the state is Escaped or Caught, Step and Steer do nothing.
 */
#include "Game/Street/Chase.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace {

using Node = Chase::Node;

constexpr float LongestStep = 0.05f;  // else a held-up phone would let the time run out at a standstill
// RulesFor gives patrols 0.28 or more, so the player outruns them and is caught by being cut off.
constexpr float PlayerStep = 0.24f;   // seconds from crossing to crossing
constexpr float CatchAt = 22;         // units between two cars
constexpr float HideFor = 4.5f;
constexpr int32_t SafeDistance = 2;  // crossings between a hideout and the next patrol
constexpr double Whim = 0.08;        // a patrol sometimes turns anywhere
constexpr std::array Directions{Chase::Up, Chase::Down, Chase::Left, Chase::Right};

constexpr int32_t GpsJammer = 6, GetawayCar = 8;  // rows of Game::CrimeTools

bool Owns(const std::vector<int32_t>& tools, int32_t tool) { return std::ranges::count(tools, tool) > 0; }

}  // namespace

// Heat 60 without tools gives 47 seconds, 0.38 a crossing and four patrols; at 100 the limits hold
// it to 0.28 and five.
Chase::Rules Chase::RulesFor(float heat, const std::vector<int32_t>& tools, std::optional<float> ease) {
    const bool jammer = Owns(tools, GpsJammer), getaway = Owns(tools, GetawayCar);
    Rules rules;
    rules.seconds = 26 + 0.35f * heat;
    rules.patrolStep = std::clamp(0.56f - 0.003f * heat + (getaway ? 0.12f : 0), 0.28f, 0.8f);
    rules.patrols = std::clamp(static_cast<int32_t>(std::nearbyint(heat / 20)) + (jammer ? 0 : 1), 1, 5);
    if (ease) {
        // Heat 0 with an ease of 1 gives 24 seconds instead of 26, and patrols at 0.61 instead of
        // 0.56.
        rules.seconds = std::max(16.0f, rules.seconds - 8 + 6 * *ease);
        rules.patrolStep = std::clamp(rules.patrolStep + 0.05f * *ease, 0.28f, 0.85f);
    }
    return rules;
}

Chase::Chase(std::span<const float> xs, std::span<const float> ys, Rules rules, Engine::Random chance)
    : streets_(xs, ys, MapSize), rules_(rules), chance_(std::move(chance)) {
    const int32_t columns = streets_.Columns(), rows = streets_.Rows();
    const int32_t right = columns - 1, top = rows - 1, middle = columns / 2;
    player_.from = player_.to = {middle, rows / 2};
    const auto edge = [&](int32_t last) { return chance_.Next(2) ? last : 0; };
    // One hideout lies on the left or right edge, the other on the bottom or top one; both may
    // fall on the same corner.
    hideouts_ = {{edge(right), chance_.Next(rows)}, {chance_.Next(columns), edge(top)}};

    const std::array<Node, 6> starts{
        {{0, 0}, {right, 0}, {0, top}, {right, top}, {middle, 0}, {middle, top}}};
    for (int32_t i = 0; i < rules_.patrols; i++) {
        const Node start = starts[static_cast<size_t>(i) % starts.size()];
        auto& patrol = patrols_.emplace_back();
        patrol.from = patrol.to = start;
        // Staggered, so that they don't all set off together: at a step of 0.4 they wait 0.2,
        // 0.32, 0.44 seconds and so on.
        patrol.wait = (0.5f + 0.3f * static_cast<float>(i)) * rules_.patrolStep;
    }
}

std::vector<Engine::Vec2> Chase::Patrols() const {
    std::vector<Vec2> places;
    for (auto& patrol : patrols_) places.push_back(streets_.PlaceOf(patrol));
    return places;
}

void Chase::Steer(Node direction) {
    if (!Over()) player_.Steer(streets_, direction);
}
void Chase::Hold(std::optional<Node> direction) { player_.Hold(direction); }

// Time

float Chase::TimeLeft() const { return std::max(0.0f, rules_.seconds - elapsed_); }
float Chase::HidingLeft() const { return std::max(0.0f, HideFor - hidden_); }

void Chase::Step(float seconds) {
    if (Over()) return;
    seconds = std::min(seconds, LongestStep);
    // The delay uses up whole frames: until it is spent neither the clock nor any car moves,
    // though Steer is already accepted.
    if (delay_ > 0) {
        delay_ -= seconds;
        return;
    }
    elapsed_ += seconds;
    player_.Drive(streets_, seconds / PlayerStep);
    for (auto& patrol : patrols_) DrivePatrol(patrol, seconds);
    Judge(seconds);
}

void Chase::DrivePatrol(Patrol& patrol, float seconds) {
    if (!patrol.AtRest()) return patrol.Drive(seconds / rules_.patrolStep);
    patrol.wait -= seconds;
    if (patrol.wait > 0) return;
    // Set now for the next crossing, where the patrol will pause again before it chooses.
    patrol.wait = 0.15f * rules_.patrolStep;
    patrol.Go(NextFor(patrol));
}

// Towards the player, but not where another patrol is going.
Chase::Node Chase::NextFor(const Patrol& patrol) {
    std::vector<Node> ways;
    for (Node direction : Directions)
        if (const Node way = patrol.to + direction; streets_.Has(way)) ways.push_back(way);
    if (ways.empty()) return patrol.to;
    const auto cost = [&](Node way) {
        const bool taken =
            std::ranges::any_of(patrols_, [&](auto& other) { return &other != &patrol && other.to == way; });
        // A way that another patrol holds or heads for counts as two crossings longer: taken at
        // distance 3 it costs 5 and loses to a free one at 4. Equal costs go to the first in
        // Directions.
        return Streets::Distance(way, player_.to) + (taken ? 2 : 0);
    };
    const Node best = *std::ranges::min_element(ways, {}, cost);
    return chance_.Sample() < Whim ? chance_.Pick(ways) : best;
}

bool Chase::Hidden() const {
    // Measured from where the patrol is heading, so hiding breaks before it arrives.
    const auto near = [&](auto& patrol) { return Streets::Distance(patrol.to, player_.to) <= SafeDistance; };
    return player_.AtRest() && std::ranges::count(hideouts_, player_.to) > 0 &&
           std::ranges::none_of(patrols_, near);
}

void Chase::Judge(float seconds) {
    const Vec2 player = Player();
    // Capture is tested first: a patrol this close wins even in the frame in which the time runs
    // out.
    for (Vec2 patrol : Patrols())
        if (std::hypot(patrol.x - player.x, patrol.y - player.y) < CatchAt) {
            state_ = State::Caught;
            return;
        }
    const bool hidden = Hidden();
    // Only unbroken hiding counts; one frame in the open starts it again from zero.
    hidden_ = hidden ? hidden_ + seconds : 0;
    state_ = hidden ? State::Hiding : State::Running;
    if (hidden_ >= HideFor || TimeLeft() <= 0) state_ = State::Escaped;
}
