// How a car is painted: the light of a long lamp above it runs along its side.
#include <numbers>

#include "cars.h"

namespace {

constexpr float Pi = std::numbers::pi_v<float>;
const Color Rubber = H("#0C0D0F"), Trim = H("#0A0B0D"), Chrome = H("#C9CFD6"), Plastic = H("#131518");

// Works in the units of a design, where a car is about 1000 long and y grows upwards from the
// ground. The width of the picture alone sets the scale: at 1000 pixels a unit is 0.9 and the
// margin 50, so x 500 lands in the middle. It keeps references to painter and design, so both must
// outlive it.
class Side {
  public:
    Side(Painter& p, const Design& d, Color paint, float ground)
        : p(p),
          d(d),
          paint(paint),
          unit(float(p.W) * 0.9f / 1000),
          left(float(p.W) * 0.05f),
          ground(ground) {}

    // The order is that of depth. Wells come before the body, as they are seen through its arches,
    // and wheels after it. The body gets a layer of its own because arches are cut out of it: cut
    // from p, they would take the shadow and the wells along.
    void Paint() {
        PaintShadow();
        if (!d.loads.empty()) PaintFrame();
        for (const Design::Load& load : d.loads) PaintLoad(load);
        for (const Wheel& wheel : d.wheels) PaintWell(wheel, At(Curve(d.outline)));
        Painter body(p.W, p.H);
        PaintBody(body);
        for (size_t i = 0; i < p.Px.size(); i++) p.Blend(int32_t(i), body.Px[i], body.Px[i].a);
        for (const Wheel& wheel : d.wheels) PaintWheel(wheel);
        PaintGlass();
        PaintLamps();
        PaintMirror();
        if (d.rails) PaintRails();
        if (d.wing) PaintWing();
        if (d.bumpers > 0) PaintBumpers();
    }

  private:
    Painter& p;
    const Design& d;
    const Color paint;
    const float unit, left, ground;

    Point At(Point q) const { return {left + q.x * unit, ground + q.y * unit}; }
    Points At(Points points) const {
        for (Point& q : points) q = At(q);
        return points;
    }
    // The inverse of At for a single pixel; the shading below is written in design units, so that
    // it looks alike at each picture size.
    Point On(float x, float y) const { return {(x - left) / unit, (y - ground) / unit}; }  // the car

    void PaintShadow() {
        float from = d.outline.front().x, to = 0;
        for (Point q : d.outline) from = std::min(from, q.x), to = std::max(to, q.x);
        for (const Design::Load& load : d.loads) from = std::min(from, load.left);
        // `along` is squared here and once more in the exponent, which keeps the shadow even under
        // the car and lets it drop quickly at the ends: alpha 0.62 in the middle, about 0.09 where
        // along is 1. It is darkest 2 units below the ground line.
        auto shade = [=, this](float x, float y) {
            Point q = On(x, y);
            float along = Painter::Sq((q.x - (from + to) / 2) / ((to - from) / 2 + 8)), up = (q.y + 2) / 26;
            return Color{0, 0, 0, 0.62f * std::exp(-1.9f * along * along - 1.2f * up * up)};
        };
        // The constant -1 counts each pixel as inside, so the alpha from shade alone gives the
        // shadow its form. At 60 units up that alpha is nearly zero, and the cut at the top does
        // not show.
        p.Fill([](float, float) { return -1.0f; }, shade, 0, 0, float(p.W), ground + 60 * unit);
    }

    // Painted sheet metal. `depth` is the way to the nearest edge of the body.
    Color Metal(Point q, float depth, const Points& belt, const Points& crease) const {
        // The window line is held at least 8 units above the crease, for their difference is a
        // divisor two lines on; the 1.0f further down does the same for the part below the crease.
        float edge = HeightAt(crease, q.x), window = std::max(HeightAt(belt, q.x), edge + 8);
        float light, gloss;
        if (q.y > edge) {  // turns to the lamp
            float up = Clamp01((q.y - edge) / (window - edge));
            light = 0.8f + 0.14f * up, gloss = 0.05f + 0.09f * Smooth(0, 1, up);
        } else {  // falls away, bulges and turns under
            float down = (edge - q.y) / std::max(edge - d.sill, 1.0f);
            light = 0.56f + 0.24f * Bump(down, 0.4f, 0.24f) - 0.3f * Smooth(0.62f, 1, down);
            gloss = 0.05f * Bump(down, 0.4f, 0.16f);
        }
        // A narrow gloss just above the crease and a wider dark band below it make the fold look
        // sharp.
        gloss += 0.22f * Bump(q.y, edge + 2.5f, 2.6f);
        light -= 0.14f * Bump(q.y, edge - 7, 7);
        gloss +=
            0.26f * Smooth(60, 170, q.y - d.sill) * Bump(depth, 4, 3.2f);  // the roof's edge, the bonnet's
        light *= 1 - 0.3f * std::exp(-depth / 3);
        // Both ends of the car darken as they turn away: 0.64 of the light at the very end, about
        // 0.87 at 46 units from it. The third point of the outline is taken as the rear end, here
        // and in PaintBumpers, so the order of the outline's points matters.
        float end = std::min(q.x - d.outline[2].x, 992 - q.x);
        light *= 1 - 0.36f * std::exp(-std::max(end, 0.0f) / 46);
        return {paint.r * light + gloss, paint.g * light + gloss, paint.b * light + gloss, 1};
    }

    // In design units, and negative within the arch. The margin of 8 has to match the circle that
    // PaintBody cuts out, or the shaded rim and the plastic would come away from the real edge.
    float ToArch(Point q) const {  // of the nearest wheel
        float nearest = 1000;
        for (const Wheel& wheel : d.wheels)
            nearest = std::min(nearest, Painter::SdCircle(q.x, q.y, wheel.x, wheel.r, wheel.r + 8));
        return nearest;
    }

    void PaintBody(Painter& body) {
        Points outline = At(Curve(d.outline)), belt = Curve(d.belt), crease = Curve(d.crease);
        float x0, y0, x1, y1, distance = 0;
        Painter::Bounds(outline, x0, y0, x1, y1);
        // Fill asks for the distance of a pixel and then for its colour.
        auto inside = [&](float x, float y) { return distance = Painter::SdPoly(x, y, outline); };
        // Takes the depth from `distance`, which the call of inside for the same pixel has just
        // set. It is negative inside the body, hence the minus, and in pixels, hence the division.
        auto metal = [&](float x, float y) {
            Point q = On(x, y);
            float arch = ToArch(q), trim = d.sill + d.cladding - q.y;  // how deep inside the plastic
            // With arches the plastic also covers whatever is less than 15 units from a wheel
            // cut-out, joining the strip along the sill.
            if (d.arches) trim = std::max(trim, 15 - arch);
            Color sheet =
                Times(Metal(q, -distance / unit, belt, crease), 1 - 0.3f * Bump(arch, d.arches ? 15 : 0, 4));
            // trim * unit is in pixels, so sheet changes to plastic within a single pixel: at trim
            // 0 the two are mixed half and half.
            return Lerp(sheet, Plus(Plastic, White, 0.1f * Bump(trim, 2.5f, 2.5f)), trim * unit + 0.5f);
        };
        body.Fill(inside, metal, x0, y0, x1, y1);

        for (const Points& gap : d.gaps) {
            Points line = At(Curve(gap));
            Stroke(body, line, 2.2f * unit, Color{0, 0, 0, 0.5f});
            // The same line again, a little to the right and faint, is the lit edge of the next
            // panel.
            for (Point& q : line) q.x += 1.9f * unit;
            Stroke(body, line, 1.2f * unit, White.WithAlpha(0.10f));
        }
        // Comes after the gaps, so that door lines running into an arch are cut off with the
        // sheet. The hole is 8 units wider than the wheel and the well behind it 10, which leaves
        // no bright slit between them.
        for (const Wheel& wheel : d.wheels) {
            Point c = At({wheel.x, wheel.r});
            body.CutCircle(c.x, c.y, (wheel.r + 8) * unit);
        }
        for (const Points& opening : d.openings) {
            Points hole = At(Curve(opening));
            Painter::Bounds(hole, x0, y0, x1, y1);
            // The larger of two distances is the overlap of the shapes. The added unit keeps an
            // opening that reaches the edge one unit inside the body, so a rim of sheet remains.
            auto both = [&](float x, float y) {
                return std::max(inside(x, y) + unit, Painter::SdPoly(x, y, hole));
            };
            body.Fill(both, Trim, x0, y0, x1, y1);
        }
        for (Point handle : d.handles) PaintHandle(body, At(handle));
    }

    void PaintHandle(Painter& body, Point c) {
        body.Box(c.x, c.y - 3 * unit, 17 * unit, 4 * unit, 3 * unit, Color{0, 0, 0, 0.3f});
        body.BoxGrad(c.x, c.y, 17 * unit, 3.2f * unit, 3 * unit,
                     d.chrome ? H("#F0F3F6") : Lerp(paint, White, 0.5f),
                     d.chrome ? H("#8A9099") : Lerp(paint, Engine::Black, 0.3f));
    }

    // In the body a dark hole, under a load a mudguard.
    void PaintWell(const Wheel& wheel, const Points& body) {
        Point c = At({wheel.x, wheel.r});
        float r = (wheel.r + 10) * unit;
        // A wheel behind the first point of the outline is not under the body, and there is no
        // sheet to cut a hole in: it gets an arc from 25 to 155 degrees over the tyre.
        if (wheel.x < d.outline[0].x) {
            p.Arc(c.x, c.y, (wheel.r + 6) * unit, 4 * unit, 25, 155, H("#1B1D21"));
            return;
        }
        auto hole = [&](float x, float y) {
            float circle = Painter::SdCircle(x, y, c.x, c.y + 2 * unit, r);
            // The distance to the polygon is only worked out near or within the circle; further
            // out the circle has already ruled the pixel out.
            return circle > 1 ? circle : std::max(circle, Painter::SdPoly(x, y, body));
        };
        p.Fill(hole, H("#050506"), c.x - r, c.y - r, c.x + r, c.y + r + 2 * unit);
    }

    // The centre lies one radius above the ground, so a wheel of any size stands on it. No spokes
    // means a steel wheel, with a smaller rim and more rubber: for a radius of 100 the rim is 62
    // instead of 73.5.
    void PaintWheel(const Wheel& wheel) {
        Point c = At({wheel.x, wheel.r});
        float r = wheel.r * unit, rim = r * (wheel.spokes ? 0.735f : 0.62f);
        p.Circle(c.x, c.y, r, Rubber);
        p.Ring(c.x, c.y, r * 0.93f, r * 0.03f, White.WithAlpha(0.1f));
        p.Ring(c.x, c.y, (r + rim) / 2, r * 0.02f, White.WithAlpha(0.06f));
        if (wheel.spokes)
            PaintAlloy(c, rim, wheel.spokes);
        else
            PaintSteel(c, rim);
    }

    void PaintAlloy(Point c, float r, int spokes) {
        p.Circle(c.x, c.y, r, H("#15171A"));
        p.Ring(c.x, c.y, r * 0.6f, r * 0.3f, H("#3A3E44"));  // brake
        if (d.sport) p.Arc(c.x, c.y, r * 0.6f, r * 0.3f, 140, 215, H("#C4161C"));
        // Up to five spokes are split into pairs that share an angle at the hub and part by 0.16
        // radians to each side at the rim. With more, twin is 0 and both passes fall on one line.
        float twin = spokes > 5 ? 0 : 0.16f, thick = spokes > 5 ? 0.085f : 0.115f;
        for (int i = 0; i < spokes; i++)
            for (float side : {-twin, twin}) {
                // The quarter turn points the first spoke straight up; with five, the others
                // follow every 72 degrees.
                float a = 2 * Pi * float(i) / float(spokes) + Pi / 2, b = a + side;
                Point hub{c.x + r * 0.16f * std::cos(a), c.y + r * 0.16f * std::sin(a)};
                Point rim{c.x + r * 0.95f * std::cos(b), c.y + r * 0.95f * std::sin(b)};
                p.Line(hub.x, hub.y, rim.x, rim.y, r * thick, H("#8D939B"));
                p.Line(hub.x, hub.y + r * 0.015f, rim.x, rim.y + r * 0.015f, r * thick * 0.6f, H("#D9DEE4"));
            }
        p.Ring(c.x, c.y, r * 0.965f, r * 0.07f, H("#AEB4BC"));
        p.Ring(c.x, c.y, r * 0.99f, r * 0.03f, H("#F0F3F6"));
        p.CircleGrad(c.x, c.y, r * 0.2f, H("#E8ECF0"), H("#8A9099"));
        p.Circle(c.x, c.y, r * 0.1f, H("#2A2D31"));
    }

    void PaintSteel(Point c, float r) {
        p.CircleGrad(c.x, c.y, r, H("#D5DADF"), H("#7C828A"));
        p.CircleGrad(c.x, c.y, r * 0.84f, H("#8E949C"), H("#C3C9CF"));
        for (int i = 0; i < 10; i++) {
            float a = 2 * Pi * float(i) / 10;
            p.Circle(c.x + r * 0.66f * std::cos(a), c.y + r * 0.66f * std::sin(a), r * 0.075f, H("#24272B"));
        }
        p.CircleGrad(c.x, c.y, r * 0.38f, H("#E4E8EC"), H("#6E747C"));
        p.Circle(c.x, c.y, r * 0.17f, H("#3A3E44"));
    }

    void PaintGlass() {
        // Without glass there is nothing to measure, and pillars and chrome are left out as well.
        if (d.glass.empty()) return;
        Points glass = At(Curve(d.glass));
        float x0, y0, x1, y1;
        Painter::Bounds(glass, x0, y0, x1, y1);
        auto inside = [&](float x, float y) { return Painter::SdPoly(x, y, glass); };
        // Takes `by` as a copy, because the returned function is used after this call has ended;
        // the others it refers to live until PaintGlass returns.
        auto grown = [&](float by) { return [&, by](float x, float y) { return inside(x, y) - by * unit; }; };
        p.Fill(grown(4), Trim, x0 - 5 * unit, y0 - 5 * unit, x1 + 5 * unit, y1 + 5 * unit);

        // The sky stands in the upper part, and the lamp twice across it.
        auto pane = [&](float x, float y) {
            // Taking 0.9 of the height off x makes the streaks lean to the right as they rise.
            float up = (y - y0) / (y1 - y0), across = (x - x0 - 0.9f * (y - y0)) / (x1 - x0);
            float lamp = Smooth(0.18f, 0.22f, across) * (1 - Smooth(0.40f, 0.44f, across)) +
                         Smooth(0.47f, 0.50f, across) * (1 - Smooth(0.54f, 0.57f, across));
            return Lerp(Lerp(H("#11161C"), H("#4A5A6B"), up * up), H("#A9BDD0"), 0.16f * lamp * up);
        };
        p.Fill(inside, pane, x0, y0, x1, y1);
        for (const Points& pillar : d.pillars) {
            Point a = At(pillar[0]), b = At(pillar[1]);
            // Overlap of a thick line with the glass grown by 2 units, so a pillar runs into the
            // dark seal, which is 4 wide, without crossing it.
            auto post = [&](float x, float y) {
                return std::max(inside(x, y) - 2 * unit,
                                Painter::SdSeg(x, y, a.x, a.y, b.x, b.y, 5.5f * unit));
            };
            p.Fill(post, Trim, std::min(a.x, b.x) - 8 * unit, y0 - 3, std::max(a.x, b.x) + 8 * unit, y1 + 3);
        }
        if (!d.chrome) return;
        // A strip 2.6 units wide, 5 units outside the glass. The second distance keeps what lies
        // lower than 8 units above the belt, so the chrome follows the bottom of the windows and
        // not the roof.
        auto below = [&](float x, float y) {
            float belt = HeightAt(d.belt, On(x, y).x) + 8;
            return std::max(std::abs(inside(x, y) - 5 * unit) - 1.3f * unit, y - At({0, belt}).y);
        };
        p.Fill(below, Chrome, x0 - 8 * unit, y0 - 8 * unit, x1 + 8 * unit, y1);
    }

    void PaintLamps() {
        if (!d.tail.empty()) p.PolyGrad(At(Curve(d.tail)), H("#FF4A3A"), H("#8E0D10"), unit);
        if (d.head.empty()) return;
        Points head = At(Curve(d.head));
        p.PolyGrad(head, H("#F4F8FC"), H("#6E7B89"), unit);
        float x0, y0, x1, y1;
        Painter::Bounds(head, x0, y0, x1, y1);
        p.Circle((x0 + x1) / 2 + (x1 - x0) * 0.12f, (y0 + y1) / 2, (y1 - y0) * 0.15f, White, 3);
    }

    void PaintMirror() {
        if (d.mirror.x <= 0) return;
        Point c = At(d.mirror);
        auto at = [&](float x, float y) { return Point{c.x + x * unit, c.y + y * unit}; };
        p.PolyGrad({at(-20, -8), at(-18, 9), at(8, 11), at(19, -6)}, Lerp(paint, White, 0.3f),
                   Lerp(paint, Engine::Black, 0.45f), 3 * unit);
    }

    void PaintRails() {
        Points rail;  // along the highest third of the outline
        // Needs a design with glass and at least two belt points, as both are read here. The rail
        // floats 7 units above the outline, just the length of the feet.
        for (Point q : Curve(d.outline))
            if (q.x > d.glass[0].x + 60 && q.x < d.mirror.x - 90 && q.y > d.belt[1].y + 40)
                rail.push_back({q.x, q.y + 7});
        if (rail.empty()) return;
        for (Point foot : {rail.front(), rail.back()}) {
            Point c = At(foot);
            p.Line(c.x, c.y, c.x, c.y - 7 * unit, 7 * unit, H("#5C626A"));
        }
        Stroke(p, At(rail), 4.5f * unit, H("#AEB4BC"));
    }

    // The places are fixed and do not follow the outline. The blade is painted last and hides the
    // tops of the posts.
    void PaintWing() {
        for (float x : {66.0f, 116.0f}) {
            Point a = At({x, 172}), b = At({x - 14, 222});
            p.Line(a.x, a.y, b.x, b.y, 6 * unit, Trim);
        }
        p.PolyGrad(At({{14, 216}, {12, 240}, {130, 230}, {132, 222}}), Lerp(paint, White, 0.3f),
                   Times(paint, 0.5f), 2 * unit);
    }

    void PaintBumpers() {
        for (float x : {d.outline[2].x + 18, 968.0f}) {
            Point c = At({x, d.bumpers});
            p.BoxGrad(c.x, c.y, 26 * unit, 9 * unit, 5 * unit, H("#F4F6F8"), H("#6E747C"));
            p.Box(c.x, c.y - 1 * unit, 24 * unit, 1.6f * unit, 0, H("#3A3E44"));
        }
    }

    // Reaches under the cab; the tank hangs from it behind the front wheel.
    void PaintFrame() {
        Point low = At({d.frame, d.chassis - 12}), high = At({940, d.chassis + 10});
        p.BoxGrad((low.x + high.x) / 2, (low.y + high.y) / 2, (high.x - low.x) / 2, (high.y - low.y) / 2,
                  2 * unit, H("#3A3E44"), H("#17191C"));
        Point tank = At({d.tank, d.chassis - 26});
        p.BoxGrad(tank.x, tank.y, 38 * unit, 25 * unit, 11 * unit, H("#DDE2E7"), H("#5C626A"));
        for (float x : {-18.0f, 18.0f})
            p.Box(tank.x + x * unit, tank.y, 3 * unit, 25 * unit, 0, H("#3A3E44"));
    }

    // A box of corrugated white metal.
    void PaintLoad(const Design::Load& load) {
        Point low = At({load.left, load.low}), high = At({load.right, load.high});
        float cx = (low.x + high.x) / 2, cy = (low.y + high.y) / 2, hw = (high.x - low.x) / 2,
              hh = (high.y - low.y) / 2;
        p.BoxGrad(cx, cy, hw, hh, 5 * unit, H("#F1F3F5"), H("#A4ABB3"));
        // A dark and a light line side by side make one rib, every 14 units. The last 8 units stay
        // free: a load 300 long gets 20 ribs.
        for (float x = low.x + 14 * unit; x < high.x - 8 * unit; x += 14 * unit) {
            p.Box(x, cy, 1.2f * unit, hh - 12 * unit, 0, Color{0, 0, 0, 0.10f});
            p.Box(x + 2.4f * unit, cy, 1.2f * unit, hh - 12 * unit, 0, White.WithAlpha(0.35f));
        }
        for (float y : {low.y + 5 * unit, high.y - 5 * unit})
            p.Box(cx, y, hw, 5 * unit, 2 * unit, H("#8A9199"));
    }
};

}  // namespace

// `ground` is in pixels from the lower edge of the picture, not in design units.
void PaintSide(Painter& p, const Design& design, Color paint, float ground) {
    Side(p, design, paint, ground).Paint();
}
