/*
 * Plays one shift as a cycle of stages: Waiting, ToPassenger, Carrying and back to Waiting. Step
 * is called once a frame; it renews the jams, moves the car, lets Arrive react to a crossing that
 * was reached, and otherwise runs the clock of the present stage. Each change of stage is returned
 * as News exactly once, so the caller must look at every result.
 */
#include "Game/Transport/TaxiShift.h"

#include <algorithm>
#include <cmath>

#include "Game/Tables/Data.h"

namespace {

constexpr float LongestStep = 0.1f;  // else a phone call would cost the driver an order
constexpr float FreePace = 0.22f, JamPace = 0.7f;
constexpr float JamsLast = 8;
constexpr float Patience = 6;  // seconds after the time has run out

// The smaller crossing comes first, so a street is the same jam in both directions.
TaxiShift::Jam Street(Streets::Node a, Streets::Node b) { return std::minmax(a, b); }

}  // namespace

TaxiShift::TaxiShift(Streets streets, Engine::Random chance)
    : streets_(std::move(streets)), chance_(std::move(chance)) {
    car_.from = car_.to = {streets_.Columns() / 2, streets_.Rows() / 2};
}

TaxiShift::News TaxiShift::Step(float seconds) {
    seconds = std::min(seconds, LongestStep);
    jamsFor_ -= seconds;
    if (jamsFor_ <= 0) LayJams();

    // The pace is chosen once, when the car enters another road: 0.7 seconds in a jam, 0.22
    // otherwise.
    if (std::exchange(road_, {car_.from, car_.to}) != std::pair(car_.from, car_.to))
        pace_ = std::ranges::count(jams_, Street(car_.from, car_.to)) ? JamPace : FreePace;
    auto news = News::None;
    if (auto node = car_.Drive(streets_, seconds / pace_)) news = Arrive(*node);
    // A frame with news leaves the clocks alone, so a countdown that Arrive has just set starts
    // whole.
    if (news != News::None) return news;

    if (stage_ == Stage::Waiting) {
        wait_ -= seconds;
        return wait_ <= 0 ? TakeOrder() : News::None;
    }
    left_ -= seconds;
    // Only a waiting passenger gives up, more than 6 seconds after the time has run out. One who
    // is aboard stays, however late it gets.
    if (stage_ != Stage::ToPassenger || left_ >= -Patience) return News::None;
    stage_ = Stage::Waiting;
    wait_ = 2;
    return News::Cancelled;
}

TaxiShift::News TaxiShift::Arrive(Node node) {
    if (stage_ == Stage::ToPassenger && node == order_.pickup) {
        stage_ = Stage::Carrying;
        Countdown(static_cast<float>(order_.cells) * 0.55f + 6);
        return News::Boarded;
    }
    if (stage_ != Stage::Carrying || node != order_.drop) return News::None;
    const bool content = chance_.Sample() < (Late() ? 0.5 : 0.8);
    order_.stars = Late() ? (content ? 3 : 4) : (content ? 5 : 4);
    stage_ = Stage::Waiting;
    wait_ = 1.2f + 1.5f * static_cast<float>(chance_.Sample());
    return News::Delivered;
}

TaxiShift::News TaxiShift::TakeOrder() {
    // Measured from the crossing that the car is heading for. Arrive sees a crossing only when it
    // is reached, so the pickup must not be the one where the car stands.
    order_.pickup = Somewhere(car_.to, 2);
    order_.drop = Somewhere(order_.pickup, 4);
    order_.cells = Streets::Distance(order_.pickup, order_.drop);
    order_.woman = chance_.Sample() < 0.45;
    order_.passenger = chance_.Pick(order_.woman ? Data::FemaleFirst() : Data::MaleFirst());
    order_.rating = std::nearbyint((4.2f + 0.8f * static_cast<float>(chance_.Sample())) * 100) / 100;
    stage_ = Stage::ToPassenger;
    // Three cells away give 3 * 0.5 + 8 = 9.5 seconds.
    Countdown(static_cast<float>(Streets::Distance(car_.to, order_.pickup)) * 0.5f + 8);
    return News::Ordered;
}

// Draws up to 50 crossings and then falls back on a corner: with 5 columns, column 1 leads to
// column 4 and column 3 to column 0.
Streets::Node TaxiShift::Somewhere(Node from, int32_t distance) {
    for (int32_t tries = 0; tries < 50; tries++) {
        const int32_t x = chance_.Next(streets_.Columns()), y = chance_.Next(streets_.Rows());
        if (Streets::Distance({x, y}, from) >= distance) return {x, y};
    }
    // The corner opposite is always far enough.
    return {from.x * 2 < streets_.Columns() ? streets_.Columns() - 1 : 0,
            from.y * 2 < streets_.Rows() ? streets_.Rows() - 1 : 0};
}

void TaxiShift::LayJams() {
    jamsFor_ = JamsLast;
    jamsLaid_++;
    jams_.clear();
    // These are tries, not jams: streets that leave the board or are jammed already are passed
    // over, so fewer may be laid.
    for (int32_t tries = 4 + chance_.Next(4); tries > 0; tries--) {
        const int32_t x = chance_.Next(streets_.Columns()), y = chance_.Next(streets_.Rows());
        const Node from{x, y}, to = from + (chance_.Next(2) ? Streets::Right : Streets::Up);
        if (streets_.Has(to) && !std::ranges::count(jams_, Street(from, to)))
            jams_.push_back(Street(from, to));
    }
}
