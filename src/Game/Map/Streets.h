// Streets: a city plan as a board that cars drive over, from crossing to crossing. Places are units of a map
// of `size`, its lower left corner the origin.
#pragma once
#include <cstdint>
#include <cstdlib>
#include <optional>
#include <span>
#include <vector>

#include "Engine/Types.h"

class Streets {
  public:
    using Vec2 = Engine::Vec2;
    struct Node {
        int32_t x = 0, y = 0;  // the streets that cross there
        auto operator<=>(const Node&) const = default;
        Node operator+(Node o) const { return {x + o.x, y + o.y}; }
    };
    static constexpr Node Up{0, 1}, Down{0, -1}, Left{-1, 0}, Right{1, 0};
    static int32_t Distance(Node a, Node b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y); }

    Streets(std::span<const float> xs, std::span<const float> ys, Vec2 size)
        : xs_(xs.begin(), xs.end()), ys_(ys.begin(), ys.end()), size_(size) {}
    int32_t Columns() const { return static_cast<int32_t>(xs_.size()); }
    int32_t Rows() const { return static_cast<int32_t>(ys_.size()); }
    bool Has(Node node) const { return node.x >= 0 && node.y >= 0 && node.x < Columns() && node.y < Rows(); }
    Vec2 PlaceOf(Node node) const;

    // On its way between two neighbours, or standing where it came to.
    struct Car {
        Node from, to;
        float way = 1;  // from 0 to 1
        float comesIn = 0,
              goesOn = 0;  // its speed at both ends: 0 where it stands, 1 where it drives through
        bool AtRest() const { return way >= 1; }
        void Go(Node next);
        void Drive(float share);
    };
    Vec2 PlaceOf(const Car& car) const;  // it starts and stops softly

    // The car that the player steers: the last turn given on the way is taken at the next crossing, without
    // a stop.
    class Player : public Car {
      public:
        void Steer(const Streets& streets, Node direction);
        // Goes on that way while no turn is given.
        void Hold(std::optional<Node> direction) { held_ = direction; }
        // Tells the crossing that it has just come to.
        std::optional<Node> Drive(const Streets& streets, float share);

      private:
        bool Turn(const Streets& streets, Node direction);
        bool WillGoOn(const Streets& streets) const;
        std::optional<Node> next_, held_;
    };

  private:
    std::vector<float> xs_, ys_;
    Vec2 size_;
};
