/*
 * Gives each city's name a side of its dot, or hides it, in one greedy pass over the list.
 * `PlaceWarNames` drops names without a size or far from the card and hands the rest to `Placing`,
 * which tests the plate on one side after another. A plate that finds its place joins `taken`,
 * together with the panels given at the start, so later names must avoid it and the order of the
 * list decides who wins. The answer is written into `where`, which the next call reads as the side
 * to try first.
 */
#include "Apps/ClubWar/WarMap/WarNames.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace Engine;

namespace {

constexpr float Gap = 4;      // between a dot and its name
constexpr float Between = 2;  // names
constexpr float Edge = 4;     // of the card

// A negative `by` shrinks the box.
Box Grown(const Box& b, float by) { return {b.x - by, b.y - by, b.w + 2 * by, b.h + 2 * by}; }
// Boxes that only touch do not meet, as the comparisons are strict.
bool Meet(const Box& a, const Box& b) {
    return a.x < b.Right() && b.x < a.Right() && a.y < b.Top() && b.y < a.Top();
}
bool Inside(const Box& b, const Box& in) {
    return b.x >= in.x && b.y >= in.y && b.Right() <= in.Right() && b.Top() <= in.Top();
}

struct Placing {
    const std::vector<WarName*>& names;
    float side;
    Box seen;  // without the card's edge
    std::vector<Box> taken;

    Box At(const WarName& name, WarName::Where where) const {
        const Vec2 corner = name.place * side + name.Corner(where);
        return {corner.x, corner.y, name.size.x, name.size.y};
    }
    // Only the new box is grown, so 2 units stay free between it and each name or panel.
    bool CoversNoName(const Box& box) const {
        return std::ranges::none_of(
            taken, [grown = Grown(box, Between)](auto& other) { return Meet(grown, other); });
    }
    // A smaller city whose dot lies under this one's cannot be seen anyway.
    bool CoversNoDot(const Box& box, const WarName& name, bool ofLargerOnes) const {
        return std::ranges::none_of(names, [&](const WarName* other) {
            // With `ofLargerOnes` set, the dots of smaller cities no longer count, and for an
            // `own` name no dot does.
            if (other == &name || (ofLargerOnes && (name.own || other->people < name.people))) return false;
            const Vec2 dot = other->place * side, way = dot - name.place * side;
            const float r = other->dot + 1.5f;
            // Two dots of radius 5 make r 6.5, so a smaller city nearer than 13.5 is passed over.
            if (other->people < name.people && std::hypot(way.x, way.y) < name.dot + r + 2) return false;
            return Meet({dot.x - r, dot.y - r, 2 * r, 2 * r}, box);
        });
    }
    // Wholly in the card, or wholly beside it: no name is cut by its edge.
    bool Uncut(const Box& box, bool onCard) const {
        return onCard ? Inside(box, seen) : !Meet(box, seen) || Inside(box, seen);
    }

    void Place(WarName& name) {
        // Cleared first, so a name that finds no side stays hidden.
        const auto before = std::exchange(name.where, WarName::Nowhere);
        const bool onCard = seen.Contains(name.place * side);
        // The old side goes first, so that names do not jump while the map moves. It comes up a
        // second time later, which changes nothing.
        const WarName::Where sides[] = {before, WarName::Right, WarName::Left, WarName::Above,
                                        WarName::Below};
        auto tryAll = [&](bool overSmaller) {
            for (const auto where : sides) {
                if (where == WarName::Nowhere) continue;
                const Box box = At(name, where);
                if (!Uncut(box, onCard) || !CoversNoName(box) || !CoversNoDot(box, name, overSmaller))
                    continue;
                name.where = where;
                return true;
            }
            return false;
        };
        // The order of the conditions is the order of the attempts: first with all dots respected,
        // then, on the card and only for a battle or an insistent name, over dots. A battle that
        // fails even then stands on the right, whatever it covers.
        if (!tryAll(false) && onCard && (name.battle || name.insistent) && !tryAll(true) && name.battle)
            name.where = WarName::Right;
        // A forced plate is entered too, so that later names give way to it.
        if (name.where != WarName::Nowhere) taken.push_back(At(name, name.where));
    }
};

}  // namespace

// y grows upwards. With a dot of 5, a plate on the right begins at x = 9; `Nowhere` falls into the
// same branch.
Vec2 WarName::Corner(Where side) const {
    switch (side) {
        case Left:
            return {-dot - Gap - size.x, -size.y / 2};
        case Above:
            return {-size.x / 2, dot + Gap};
        case Below:
            return {-size.x / 2, -dot - Gap - size.y};
        default:
            return {dot + Gap, -size.y / 2};
    }
}

void PlaceWarNames(std::vector<WarName*>& names, float side, Box seen, std::vector<Box> taken) {
    Placing placing{names, side, Grown(seen, -Edge), std::move(taken)};
    // Twice the card in each direction around the same middle, so cities a little outside already
    // have their names placed.
    const Box around = {seen.x - seen.w / 2, seen.y - seen.h / 2, 2 * seen.w, 2 * seen.h};
    for (auto* name : names) {
        if (name->size.x > 0 && around.Contains(name->place * side))
            placing.Place(*name);
        else
            name->where = WarName::Nowhere;
    }
}
