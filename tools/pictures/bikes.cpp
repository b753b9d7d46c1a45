// A motorbike and a quad, from the back layers to the front ones.
#include <numbers>

#include "Core/Art.h"
#include "cars.h"

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

// clang-format off
// The motorbike
const Points Tail{{236, 372}, {250, 350}, {330, 322}, {420, 286}, {462, 290}, {448, 324}, {380, 350},
    {300, 372}, {236, 372}};
// Outlines are in design units, a thousand across the vehicle with the road at y = 0 and y growing
// upwards. Each ends on the point it began with; keep that when moving the first point.
const Points Seat{{262, 374}, {330, 362}, {410, 338}, {446, 314}, {470, 330}, {430, 366}, {340, 386},
    {270, 392}, {262, 374}};
const Points Tank{{440, 296}, {452, 340}, {500, 376}, {570, 392}, {636, 378}, {676, 340}, {668, 306},
    {610, 290}, {520, 284}, {440, 296}};
const Points Cowl{{612, 300}, {690, 310}, {722, 262}, {690, 206}, {650, 220}, {640, 262}, {612, 300}};
const Points TailLamp{{226, 362}, {238, 374}, {252, 372}, {246, 358}, {226, 362}};
const Points Engine{{446, 104}, {452, 196}, {486, 262}, {560, 286}, {640, 268}, {668, 200}, {650, 120},
    {590, 86}, {490, 84}, {446, 104}};
const Points Cooler{{676, 150}, {690, 250}, {710, 246}, {696, 146}, {676, 150}};
const Points Case{{684, 352}, {692, 392}, {730, 396}, {764, 366}, {756, 336}, {716, 328}, {684, 352}};
const Points Lamp{{734, 384}, {762, 364}, {754, 340}, {730, 350}, {734, 384}};
const Points Screen{{690, 394}, {726, 398}, {716, 438}, {696, 440}, {690, 394}};
const Points Mirror{{640, 458}, {648, 480}, {684, 478}, {680, 460}, {640, 458}};
// The quad
const Points QuadEngine{{404, 96}, {394, 160}, {420, 216}, {600, 216}, {630, 160}, {612, 96}, {560, 84},
    {440, 84}, {404, 96}};
// The fenders run along the outer edge and come back over the wheel. The rear wheel reaches up to
// 224 at x = 238 and the inner edge passes at 234 there, so moving or enlarging a wheel means
// moving these points too.
const Points RearFender{{96, 216}, {110, 256}, {170, 280}, {300, 284}, {380, 256}, {420, 216}, {400, 192},
    {340, 218}, {240, 234}, {150, 222}, {110, 192}, {96, 216}};
const Points FrontFender{{580, 220}, {610, 262}, {680, 282}, {800, 274}, {880, 244}, {908, 202},
    {896, 180}, {850, 216}, {766, 234}, {680, 224}, {610, 188}, {580, 220}};
const Points Middle{{380, 228}, {392, 272}, {470, 284}, {560, 296}, {622, 316}, {668, 306}, {676, 266},
    {620, 228}, {500, 210}, {380, 228}};
const Points Saddle{{286, 284}, {300, 316}, {380, 328}, {480, 318}, {560, 310}, {584, 292}, {500, 278},
    {380, 272}, {286, 284}};
const Points QuadLamp{{846, 252}, {884, 234}, {892, 210}, {858, 222}, {846, 252}};
const Points QuadTailLamp{{98, 222}, {100, 242}, {122, 250}, {118, 228}, {98, 222}};
// clang-format on

class Bike {
  public:
    // A thousand units take up 90% of the picture's width, with 5% free on either side. The ground
    // is a row of the picture in pixels, not in units. Only the width sets the scale.
    Bike(Painter& p, Color paint, float ground)
        : p(p), paint(paint), unit(float(p.W) * 0.9f / 1000), left(float(p.W) * 0.05f), ground(ground) {}

    // Later calls paint over earlier ones, so their order is the depth: wheels at the back, then
    // tubes and engine, then the painted panels, and the cockpit in front.
    void PaintMotorbike() {
        PaintShadow(90, 920);
        // The middle is as high as the radius, 130, so the wheels stand on the road. The swing arm
        // and the fork start from these same points and must move with them.
        for (float x : {216.0f, 786.0f}) PaintRoadWheel({x, 130}, 130);
        Tube({216, 130}, {452, 178}, 15, "#C9CFD6", "#4A5058");  // swing arm
        Tube({440, 96}, {330, 96}, 11, "#8A9099", "#2A2D31");
        Tube({338, 104}, {176, 196}, 23, "#9AA1AA", "#24272B");  // exhaust
        // The dark end piece lies along the last stretch of the exhaust and is one unit thicker to
        // each side, so it covers the pipe.
        Tube({196, 185}, {178, 195}, 24, "#3A3E44", "#0C0D0F");
        PaintEngine();
        Tube({668, 366}, {444, 262}, 13, "#5C626A", "#17191C");  // frame
        Tube({444, 262}, {450, 176}, 13, "#5C626A", "#17191C");
        Tube({786, 130}, {716, 292}, 13, "#D9DEE4", "#4A5058");  // fork
        Tube({726, 268}, {668, 402}, 17, "#E0B45A", "#6B4A14");
        Point front = At({786, 130});
        // The front mudguard: an arc about the front axle at 141 units, just outside the wheel's
        // 130, reaching 42 degrees to either side of the top. The thin lighter arc on it is its
        // shine.
        p.Arc(front.x, front.y, 141 * unit, 13 * unit, 48, 132, Times(paint, 0.8f));
        p.Arc(front.x, front.y, 145 * unit, 3 * unit, 60, 120, Plus(paint, White, 0.3f));
        Panel(Tail);
        Fill(Seat, "#2A2D31", "#0C0D0F");
        Panel(Tank);
        Panel(Cowl);
        Fill(TailLamp, "#FF4A3A", "#8E0D10");
        PaintCockpit();
    }

    void PaintQuad() {
        PaintShadow(110, 900);
        // Axle arms and springs come before the wheels and the fenders, which then hide their
        // ends.
        Tube({238, 112}, {440, 170}, 14, "#5C626A", "#17191C");
        Tube({766, 112}, {590, 180}, 14, "#5C626A", "#17191C");
        Tube({320, 112}, {352, 258}, 13, "#D2452F", "#5A120C");  // springs
        Tube({690, 118}, {656, 268}, 13, "#D2452F", "#5A120C");
        Fill(QuadEngine, "#5C626A", "#131518");
        for (float y : {146.0f, 160.0f, 174.0f, 188.0f})
            Tube({540, y}, {606, y + 4}, 4, "#9AA1AA", "#3A3E44");
        Point engine = At({478, 142});
        p.CircleGrad(engine.x, engine.y, 38 * unit, H("#8A9099"), H("#2A2D31"));
        // The smaller disc has its gradient the other way round, dark to light, so it looks sunk
        // into the ring of 10 units that is left around it.
        p.CircleGrad(engine.x, engine.y, 28 * unit, H("#3A3E44"), H("#6E747C"));
        Tube({372, 84}, {640, 84}, 9, "#6E747C", "#17191C");  // footrest
        for (float x : {238.0f, 766.0f}) PaintKnobbyWheel({x, 112}, 112);
        for (float y : {304.0f, 316.0f}) Tube({120, y}, {330, y}, 5, "#6E747C", "#17191C");  // racks
        // The posts reach down to 266, below the top of the fender, and the panels painted
        // afterwards hide their feet. The front rack does the same with 256.
        for (float x : {150.0f, 226.0f, 300.0f}) Tube({x, 316}, {x, 266}, 5, "#6E747C", "#17191C");
        for (float y : {288.0f, 300.0f}) Tube({690, y}, {858, y}, 5, "#6E747C", "#17191C");
        for (float x : {716.0f, 836.0f}) Tube({x, 300}, {x, 256}, 5, "#6E747C", "#17191C");
        Panel(RearFender);
        Panel(FrontFender);
        Panel(Middle);
        Fill(Saddle, "#33373D", "#0C0D0F");
        // Steering column and handlebar come after the panels, to stand in front of them.
        Tube({640, 296}, {676, 374}, 10, "#6E747C", "#17191C");
        Tube({640, 390}, {690, 370}, 7, "#6E747C", "#17191C");
        Tube({608, 398}, {646, 388}, 9, "#2A2D31", "#0C0D0F");
        Fill(QuadLamp, "#F4F8FC", "#6E7B89");
        Fill(QuadTailLamp, "#FF4A3A", "#8E0D10");
    }

  private:
    Painter& p;
    const Color paint;
    const float unit, left, ground;

    // From design units to pixels. In a picture 1111 wide a unit is almost one pixel, and {216,
    // 130} lands near x = 271.5, 130 rows above the ground.
    Point At(Point q) const { return {left + q.x * unit, ground + q.y * unit}; }
    // The points are taken by value, so the outlines shared by all bikes stay in design units.
    Points At(Points points) const {
        for (Point& q : points) q = At(q);
        return points;
    }

    void PaintShadow(float from, float to) {
        // Along runs from -1 to 1 between the two ends, and up is the height in steps of 22 units
        // around y = -2. The fourth power keeps the shadow even in the middle and lets it drop
        // near the ends: 0.6 at the centre, about 0.09 where along is 1.
        auto shade = [=, this](float x, float y) {
            float along = ((x - left) / unit - (from + to) / 2) / ((to - from) / 2),
                  up = ((y - ground) / unit + 2) / 22;
            return Color{0, 0, 0, 0.6f * std::exp(-1.9f * along * along * along * along - 1.2f * up * up)};
        };
        // The distance is -1 everywhere, which counts as inside, so the whole rectangle is filled
        // and the alpha alone gives the shape. At 60 units up that alpha is practically nothing,
        // and the upper border leaves no edge.
        p.Fill([](float, float) { return -1.0f; }, shade, 0, 0, float(p.W), ground + 60 * unit);
    }

    // Half is half the thickness, in design units. The box is turned to the angle between the ends
    // and reaches past each by half of that: from {440, 96} to {330, 96} with 11, half the length
    // is 55 + 5.5 units.
    void Tube(Point from, Point to, float half, const char* light, const char* dark) {
        Point a = At(from), b = At(to), way = b - a;
        Art::RotBox(p, (a.x + b.x) / 2, (a.y + b.y) / 2, std::hypot(way.x, way.y) / 2 + half * unit / 2,
                    half * unit, std::atan2(way.y, way.x) * 180 / Pi, half * unit / 2, H(light), H(dark));
    }
    // For parts in fixed colours; what takes the paint goes through Panel. The Fill of the
    // painter, called as p.Fill, is another one.
    void Fill(const Points& shape, const char* top, const char* bottom) {
        p.PolyGrad(At(Curve(shape)), H(top), H(bottom), unit);
    }

    // Painted metal, bulging: light above, and a gloss along its upper edge.
    void Panel(const Points& through) {
        Points shape = At(Curve(through));
        // Both lambdas share this distance: inside leaves it here and metal reads it, so the
        // outline is not measured twice for a pixel. This holds only while the two calls for one
        // pixel follow each other directly.
        float x0, y0, x1, y1, distance = 0;
        Painter::Bounds(shape, x0, y0, x1, y1);
        // Fill asks for the distance of a pixel and then for its colour.
        auto inside = [&](float x, float y) { return distance = Painter::SdPoly(x, y, shape); };
        auto metal = [&](float, float y) {
            // Up goes from 0 at the lowest point of the shape to 1 at the highest. The distance is
            // negative inside, so depth is positive there and counts units from the edge.
            float up = (y - y0) / (y1 - y0), depth = -distance / unit;
            // Darker at the bottom and towards the rim: right at the lowest edge 0.5 * 0.65 =
            // 0.325 of the paint, while 9 units deep the rim takes off less than 2%.
            float light = (0.5f + 0.45f * up) * (1 - 0.35f * std::exp(-depth / 3));
            float gloss = Smooth(0.35f, 0.8f, up) * (0.06f + 0.34f * Bump(depth, 9, 5));
            // The paint is scaled but the gloss is added, the same to all three channels, so it
            // stays visible even on black.
            return Color{paint.r * light + gloss, paint.g * light + gloss, paint.b * light + gloss, 1};
        };
        p.Fill(inside, metal, x0, y0, x1, y1);
    }

    void PaintRoadWheel(Point middle, float radius) {
        Point c = At(middle);
        // All sizes below are shares of r, so the wheel keeps its looks at any radius.
        float r = radius * unit, rim = 0.76f * r;
        p.Ring(c.x, c.y, 0.88f * r, 0.24f * r, H("#0E0F11"));
        p.Ring(c.x, c.y, 0.96f * r, 0.03f * r, White.WithAlpha(0.12f));
        p.Ring(c.x, c.y, rim, 0.08f * r, H("#2A2D31"));
        p.Ring(c.x, c.y, rim * 1.03f, 0.02f * r, paint);  // a line in the colour of the tank
        for (int i = 0; i < 5; i++)
            for (float side : {-0.15f, 0.15f}) {
                // Five pairs of spokes, 72 degrees apart. The two of a pair leave the centre 0.3
                // radians from each other, the first at 0.15 and 0.45, and the hub painted later
                // covers where they meet.
                float a = 2 * Pi * float(i) / 5 + 0.3f;
                p.Line(c.x, c.y, c.x + rim * std::cos(a + side), c.y + rim * std::sin(a + side), 0.06f * r,
                       H("#3A3E44"));
            }
        p.Ring(c.x, c.y, 0.42f * r, 0.11f * r, H("#AEB4BC"));  // brake
        for (int i = 0; i < 16; i++) {
            float a = 2 * Pi * float(i) / 16;
            // The 16 holes sit on the middle line of the brake ring, at the same 0.42 of r, and so
            // must follow it.
            p.Circle(c.x + 0.42f * r * std::cos(a), c.y + 0.42f * r * std::sin(a), 0.018f * r, H("#2A2D31"));
        }
        p.CircleGrad(c.x, c.y, 0.13f * r, H("#D9DEE4"), H("#5C626A"));
        p.Circle(c.x, c.y, 0.06f * r, H("#17191C"));
    }

    void PaintKnobbyWheel(Point middle, float radius) {
        Point c = At(middle);
        float r = radius * unit;
        // The knobs are short strokes from 0.8 to 0.96 of r. The disc that follows reaches 0.92
        // and covers their inner ends, so only the tips stand out.
        for (int i = 0; i < 26; i++) {
            float a = 2 * Pi * float(i) / 26, dx = std::cos(a), dy = std::sin(a);
            p.Line(c.x + 0.8f * r * dx, c.y + 0.8f * r * dy, c.x + 0.96f * r * dx, c.y + 0.96f * r * dy,
                   0.11f * r, H("#0E0F11"));
        }
        p.Circle(c.x, c.y, 0.92f * r, H("#141518"));
        p.Ring(c.x, c.y, 0.76f * r, 0.03f * r, White.WithAlpha(0.08f));
        p.CircleGrad(c.x, c.y, 0.54f * r, H("#D9DEE4"), H("#7C828A"));
        // Laid over the bright disc of 0.54, this leaves a bright edge 0.08 of r wide. The spokes
        // run to 0.48 and so touch it.
        p.Circle(c.x, c.y, 0.46f * r, H("#24272B"));
        for (int i = 0; i < 6; i++) {
            float a = 2 * Pi * float(i) / 6 + 0.2f;
            p.Line(c.x, c.y, c.x + 0.48f * r * std::cos(a), c.y + 0.48f * r * std::sin(a), 0.1f * r,
                   H("#AEB4BC"));
        }
        p.CircleGrad(c.x, c.y, 0.15f * r, H("#E8ECF0"), H("#6E747C"));
    }

    void PaintEngine() {
        Fill(Engine, "#4A5058", "#131518");
        // The ribs fan out: the first rises by 12 units from left to right, the last, from {552,
        // 256} to {648, 260}, only by 4.
        for (int i = 0; i < 5; i++)
            Tube({540 + 3.0f * float(i), 196 + 15.0f * float(i)},
                 {640 + 2.0f * float(i), 208 + 13.0f * float(i)}, 4, "#9AA1AA", "#3A3E44");
        // Two round covers as x, y and radius, each with a smaller disc of opposite shading that
        // looks sunk.
        for (auto [x, y, r] : {std::array{520.0f, 148.0f, 44.0f}, {604.0f, 140.0f, 30.0f}}) {
            Point c = At({x, y});
            p.CircleGrad(c.x, c.y, r * unit, H("#8A9099"), H("#2A2D31"));
            p.CircleGrad(c.x, c.y, 0.76f * r * unit, H("#3A3E44"), H("#6E747C"));
        }
        Fill(Cooler, "#33373D", "#0C0D0F");  // cooler
    }

    // The lamp goes onto its case, and the mirror comes last to cover the top of its stalk.
    void PaintCockpit() {
        Fill(Case, "#3A3E44", "#0C0D0F");
        Fill(Lamp, "#F4F8FC", "#8A97A5");
        Fill(Screen, "#5A6B7C", "#1A2028");  // screen
        Tube({668, 404}, {640, 420}, 7, "#9AA1AA", "#2A2D31");
        Tube({640, 420}, {600, 416}, 9, "#2A2D31", "#0C0D0F");
        Tube({652, 420}, {662, 462}, 4, "#5C626A", "#17191C");
        Fill(Mirror, "#3A3E44", "#0C0D0F");
    }
};

}  // namespace

// The bike lives only for this call and paints straight into p. The mirror is the highest point at
// 480 units, so a picture 1111 wide needs about that many rows above the ground.
void PaintMotorbike(Painter& p, Color paint, float ground) { Bike(p, paint, ground).PaintMotorbike(); }
void PaintQuad(Painter& p, Color paint, float ground) { Bike(p, paint, ground).PaintQuad(); }
