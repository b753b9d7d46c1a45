#include "Game/Map/Streets.h"

#include <algorithm>
#include <utility>

using Engine::Vec2;

Vec2 Streets::PlaceOf(Node node) const {
    return {xs_[static_cast<size_t>(node.x)] * size_.x, ys_[static_cast<size_t>(node.y)] * size_.y};
}

Vec2 Streets::PlaceOf(const Car& car) const {
    const Vec2 start = PlaceOf(car.from), end = PlaceOf(car.to);
    return start + (end - start) * (car.way * car.way * (3 - 2 * car.way));
}

void Streets::Car::Go(Node next) {
    from = std::exchange(to, next);
    way = 0;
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

std::optional<Streets::Node> Streets::Player::Drive(const Streets& streets, float share) {
    const bool drove = !AtRest();
    Car::Drive(share);
    if (!AtRest()) return {};
    const Node here = to;
    const bool turned = next_ && Turn(streets, *std::exchange(next_, {}));
    if (!turned && held_) Turn(streets, *held_);
    return drove ? std::optional(here) : std::nullopt;
}
