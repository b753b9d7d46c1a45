/*
 * Moves cars between neighbouring crossings and turns their progress into a place. Go starts a
 * leg, Drive adds to its way, and PlaceOf reads the way and the speeds at both ends. Player::Drive
 * settles at a crossing which leg follows: a given turn first, then the held direction, else the
 * car stands.
 */
#include "Game/Map/Streets.h"

#include <algorithm>
#include <utility>

using Engine::Vec2;

Vec2 Streets::PlaceOf(Node node) const {
    return {xs_[static_cast<size_t>(node.x)] * size_.x, ys_[static_cast<size_t>(node.y)] * size_.y};
}

Vec2 Streets::PlaceOf(const Car& car) const {
    const Vec2 start = PlaceOf(car.from), end = PlaceOf(car.to);
    const float t = car.way, rest = 1 - t;
    // With both speeds 0 it eases in and out; with both 1 the terms cancel to t, an even drive.
    const float share = t * t * (3 - 2 * t) + car.comesIn * t * rest * rest - car.goesOn * t * t * rest;
    return start + (end - start) * share;
}

void Streets::Car::Go(Node next) {
    from = std::exchange(to, next);
    way = 0;
    comesIn = std::exchange(goesOn, 0.0f);
}
void Streets::Car::Drive(float share) { way = std::min(1.0f, way + share); }

bool Streets::Player::Turn(const Streets& streets, Node direction) {
    if (!AtRest() || !streets.Has(to + direction)) return false;
    Go(to + direction);
    return true;
}

void Streets::Player::Steer(const Streets& streets, Node direction) {
    if (!Turn(streets, direction)) next_ = direction;
}

// Who turns back stops first.
bool Streets::Player::WillGoOn(const Streets& streets) const {
    for (auto& turn : {next_, held_})
        if (turn && streets.Has(to + *turn)) return to + *turn != from;
    return false;
}

std::optional<Streets::Node> Streets::Player::Drive(const Streets& streets, float share) {
    const bool drove = !AtRest();
    // Taken before Car::Drive caps the way at 1: way 0.9 and share 0.25 leave 0.15 for the next
    // leg.
    const float beyond = way + share - 1;
    Car::Drive(share);
    if (!AtRest()) {
        const float speed = WillGoOn(streets) ? 1 : 0;
        goesOn += std::clamp(speed - goesOn, -2 * share, 2 * share);  // nobody brakes within a frame
        return {};
    }
    const Node here = to;
    // The turn is used up even if no street lies that way.
    const bool turned = next_ && Turn(streets, *std::exchange(next_, {}));
    const bool moves = turned || (held_ && Turn(streets, *held_));
    if (!moves) goesOn = 0;
    if (!drove) return {};
    if (moves) Car::Drive(beyond);  // or it would hesitate at each crossing
    return here;
}
