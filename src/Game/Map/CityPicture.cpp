/*
 * Paints a plan from back to front: ground, blocks, river, streets, crossings, noise. The order
 * matters: the river covers what reaches into it, and the streets drawn over it become its
 * bridges. Places stay in map coordinates until At turns them into pixels. Parks and houses share
 * one generator seeded by the variant, so a draw added early changes the later blocks.
 */
#include "Game/Map/CityPicture.h"

#include "Engine/Random.h"
#include "Game/Map/City.h"

namespace MapView {
namespace {

using Engine::Color;
using Engine::Random;

Color H(std::string_view hex) { return Painter::Hex(hex); }

// Draws in map coordinates; widths are thousandths of the picture's height.
class City {
  public:
    City(Painter& p, int32_t variant)
        : p_(p),
          variant_(variant),
          plan_(Grid(variant)),
          chance_(variant * 17 + 5),
          unit_(float(p.H) / 1000) {}

    void Paint() {
        p_.Clear(H("#0D0F12"));
        Blocks();
        River();
        for (size_t i = 0; i < plan_.streetX.size(); i++)
            Street({plan_.streetX[i], 0}, {plan_.streetX[i], 1}, MajorX(i));
        for (size_t j = 0; j < plan_.streetY.size(); j++)
            Street({0, plan_.streetY[j]}, {1, plan_.streetY[j]}, MajorY(j));
        Crossings();
        p_.Noise(0.005f, variant_);
    }

  private:
    Vec2 At(Vec2 place) const { return {place.x * float(p_.W), place.y * float(p_.H)}; }
    // The river's widest stroke reaches 0.031 to either side of its line; the rest up to 0.042 is
    // bank, where no house has its middle.
    bool Wet(Vec2 place) const { return std::abs(place.y - RiverY(variant_, place.x)) < 0.042f; }
    bool Industrial(Vec2 place) const {
        const auto& zone = plan_.industry;
        return place.x > zone.x && place.x < zone.x + zone.w && place.y > zone.y && place.y < zone.y + zone.h;
    }

    // Between the streets: houses along lanes of their own, here and there a park.
    void Blocks() {
        // The picture's edges count as streets here, so the strips outside the outermost ones are
        // filled too: 8 by 7 blocks.
        std::vector<float> xs{0}, ys{0};
        xs.insert(xs.end(), plan_.streetX.begin(), plan_.streetX.end());
        ys.insert(ys.end(), plan_.streetY.begin(), plan_.streetY.end());
        xs.push_back(1), ys.push_back(1);
        for (size_t i = 0; i + 1 < xs.size(); i++)
            for (size_t j = 0; j + 1 < ys.size(); j++) {
                const Vec2 from{xs[i], ys[j]}, to{xs[i + 1], ys[j + 1]};
                const Vec2 middle = (from + to) * 0.5f;
                // The die is cast only for dry blocks outside the zone, where about one in eight
                // becomes a park.
                if (!Industrial(middle) && !Wet(middle) && chance_.Next(8) == 0)
                    Park(from, to);
                else
                    Houses(from, to, Industrial(middle));
            }
    }

    void Park(Vec2 from, Vec2 to) {
        const Vec2 a = At(from), b = At(to), middle = (a + b) * 0.5f, half = (b - a) * 0.5f;
        const float edge = 12 * unit_;
        p_.Box(middle.x, middle.y, half.x - edge, half.y - edge, 14 * unit_, H("#0E2318"));
        p_.Ellipse(middle.x, middle.y, half.x * 0.3f, half.y * 0.22f, H("#0B2236"));
        for (int i = 0; i < 26; i++) {
            const Vec2 tree{Lerp(a.x + 2 * edge, b.x - 2 * edge), Lerp(a.y + 2 * edge, b.y - 2 * edge)};
            p_.Circle(tree.x, tree.y, (3 + 3 * float(chance_.Sample())) * unit_, H("#163523"));
        }
    }
    float Lerp(float from, float to) { return from + (to - from) * float(chance_.Sample()); }

    void Houses(Vec2 from, Vec2 to, bool industrial) {
        const Vec2 a = At(from), b = At(to);
        const float edge = 13 * unit_, lot = (industrial ? 58 : 27) * unit_;
        // At least one lot, or the size below would be divided by zero. Lots then stretch to fill
        // the block: 124 units of room at 27 a lot give 4 columns of 31.
        const int columns = std::max(1, int((b.x - a.x - 2 * edge) / lot)),
                  rows = std::max(1, int((b.y - a.y - 2 * edge) / lot));
        const Vec2 size{(b.x - a.x - 2 * edge) / float(columns), (b.y - a.y - 2 * edge) / float(rows)};
        for (int i = 0; i < columns; i++)
            for (int j = 0; j < rows; j++) {
                const Vec2 at{a.x + edge + size.x * (float(i) + 0.5f),
                              a.y + edge + size.y * (float(j) + 0.5f)};
                const float w = size.x * Lerp(0.28f, 0.44f), h = size.y * Lerp(0.28f, 0.44f);
                // Both are drawn before the yard is decided, so a lot uses up the same draws
                // whether or not it is built on.
                const bool bright = chance_.Next(5) == 0;
                const float light = float(chance_.Sample());
                if (chance_.Next(9) == 0 || Wet({at.x / float(p_.W), at.y / float(p_.H)}))
                    continue;  // a yard
                p_.Box(at.x, at.y, w, h, 2.5f * unit_,
                       H(industrial ? (bright ? "#1D1A1C" : "#17151A") : (bright ? "#1C2026" : "#15181D")));
                if (light < 0.16f) p_.Box(at.x, at.y, 1.6f * unit_, 1.6f * unit_, 0.5f, H("#4A4226"));
            }
    }

    void River() {
        std::vector<Vec2> line;
        // One step beyond either side, so that the ends of the strokes lie outside the picture.
        for (int i = -1; i <= 51; i++) {
            const float x = float(i) / 50;
            line.push_back(At({x, Smooth(x)}));
        }
        p_.PolyLine(line, 62 * unit_, H("#0A1B2A"));
        p_.PolyLine(line, 54 * unit_, H("#0B2236"));
        p_.PolyLine(line, 18 * unit_, H("#0D2A42"));
    }
    // The table's points joined without corners
    float Smooth(float x) const {
        float sum = 0;
        // A mean over 0.08 of the width rounds the bends at the table's points: in variant 0 the
        // river at x = 0.3 runs at about 0.322 instead of 0.3176.
        for (int i = -2; i <= 2; i++) sum += RiverY(variant_, x + 0.02f * float(i));
        return sum / 5;
    }

    void Street(Vec2 from, Vec2 to, bool major) {
        const Vec2 a = At(from), b = At(to);
        // The dark line below is wider and leaves an edge of 2.5 units on either side of a major
        // street, 2 of a minor one.
        p_.Line(a.x, a.y, b.x, b.y, (major ? 25 : 15) * unit_, H("#0D0F12"));
        p_.Line(a.x, a.y, b.x, b.y, (major ? 20 : 11) * unit_, H(major ? "#2B3038" : "#1E2228"));
        if (!major) return;
        // A street runs along one axis, so one of the two terms is zero and the sum is the true
        // length.
        const float length = std::abs(b.x - a.x) + std::abs(b.y - a.y), dash = 16 * unit_;
        const Vec2 step = (b - a) * (1 / length);
        for (float at = dash; at < length; at += 2.6f * dash) {
            const Vec2 start = a + step * at, end = a + step * (at + dash);
            p_.Line(start.x, start.y, end.x, end.y, 2.2f * unit_, H("#5B5232"));
        }
    }

    void Crossings() {
        for (size_t i = 0; i < plan_.streetX.size(); i++)
            for (size_t j = 0; j < plan_.streetY.size(); j++) {
                // The circles cover the dashes where a major street is crossed; two minor ones
                // have none.
                if (!MajorX(i) && !MajorY(j)) continue;
                const Vec2 at = At({plan_.streetX[i], plan_.streetY[j]});
                p_.Circle(at.x, at.y, 13 * unit_, H("#262A31"));
            }
    }

    Painter& p_;
    int32_t variant_;
    const CityPlan& plan_;
    Random chance_;
    float unit_;
};

}  // namespace

void PaintCity(Painter& p, int32_t variant) { City(p, variant).Paint(); }

}  // namespace MapView
