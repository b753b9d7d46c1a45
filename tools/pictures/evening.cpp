/*
 * Paints a car in front of a sunset, facing right on wet asphalt. PaintPlace assigns each pixel
 * from Sky or Floor and so has to go first; PaintCity then sets silhouettes and lights on the
 * horizon. Coupe paints the car into a layer as large as the picture, and StandOn blends its
 * reflection, its shadow, the layer and the glow of the lamps onto the picture in that order. Car
 * measures are in thousandths of its length, which At turns into pixels.
 */
#include <numbers>

#include "Engine/Random.h"
#include "drawing.h"
#include "pictures.h"

namespace {

// Ground lies below Horizon, so the car stands on the asphalt nearer the eye and not on the
// skyline.
constexpr float Horizon = 0.325f, Ground = 0.285f;  // parts of the picture's height
constexpr float Pi = std::numbers::pi_v<float>;

// --- The place ---

// u from -0.5 to 0.5 across, v from 0 to 1 up: the sun has just gone behind the middle.
Color Sky(float u, float v) {
    float up = (v - Horizon) / (1 - Horizon);
    Color sky = Lerp(H("#4A1E18"), H("#1A0F1C"), std::pow(Clamp01(up / 0.45f), 0.7f));
    sky = Lerp(sky, H("#05060D"), (up - 0.22f) / 0.75f);
    // Squared distance from the sun at v = 0.375, just above the horizon; height weighs more than
    // width, so the glow lies flat.
    float away = 1.35f * u * u + Painter::Sq(1.95f * (v - 0.375f));
    sky = Lerp(sky, H("#FF7A2E"), 0.86f * std::exp(-14 * away));
    return Lerp(sky, H("#FFE0B0"), 0.95f * std::exp(-80 * away));
}

// Wet asphalt: the sky upside down, fading towards the eye.
Color Floor(float u, float v) {
    float near = (Horizon - v) / Horizon;
    // Narrowing u to 75% at the bottom edge widens the reflection towards the eye: there u = 0.4
    // reads the sky at 0.3.
    Color mirrored = Sky(u * (1 - 0.25f * near), Horizon + 1.05f * (Horizon - v));
    mirrored = {mirrored.r, 0.75f * mirrored.g, 0.6f * mirrored.b, 1};
    Color floor = Plus(Lerp(H("#0E0708"), H("#030304"), near), mirrored, 0.34f * std::exp(-1.5f * near));
    return Plus(floor, H("#FF7A2E"), 0.2f * std::exp(-u * u * (30 + 40 * near) - 2.4f * near));
}

void PaintPlace(Painter& p) {
    for (int32_t y = 0; y < p.H; y++)
        for (int32_t x = 0; x < p.W; x++) {
            float u = (float(x) + 0.5f) / float(p.W) - 0.5f, v = (float(y) + 0.5f) / float(p.H);
            p.Px[size_t(x + y * p.W)] = v > Horizon ? Sky(u, v) : Floor(u, v);
        }
}

struct Tower {
    float u, half, height;
};

void PaintTower(Painter& p, Tower tower, float strength) {
    float w = float(p.W), h = float(p.H), x = (tower.u + 0.5f) * w, half = tower.half * w;
    float low = Horizon * h, high = (Horizon + tower.height) * h;
    p.PolyGrad({{x - half, low}, {x - half, high}, {x + half, high}, {x + half, low}},
               H("#2A1216").WithAlpha(0.8f * strength), H("#1E0B0C").WithAlpha(strength));
}

void PaintCity(Painter& p) {
    constexpr Tower towers[] = {{0.285f, 0.010f, 0.082f}, {0.315f, 0.013f, 0.104f}, {0.350f, 0.011f, 0.074f},
                                {0.258f, 0.012f, 0.052f}, {0.382f, 0.012f, 0.050f}, {-0.33f, 0.008f, 0.058f},
                                {-0.36f, 0.012f, 0.044f}};
    // A fixed seed keeps the city the same from run to run. Houses and lights share the generator,
    // so an added or removed draw changes everything after it.
    Engine::Random random(5);
    for (int i = 0; i < 46; i++) {
        float u = random.Range(-0.52f, 0.52f), centre = std::exp(-Painter::Sq((std::abs(u) - 0.33f) / 0.09f));
        float height = random.Range(0.008f, 0.026f) + 0.018f * centre;
        PaintTower(p, {u, random.Range(0.006f, 0.016f), height}, 0.55f);
    }
    for (const Tower& tower : towers) PaintTower(p, tower, 0.62f);
    for (int i = 0; i < 170; i++) {  // lights, most of them near the ground
        float u = random.Range(0.16f, 0.48f) * (random.Next(2) ? 1.0f : -1.0f);
        float v = Horizon + 0.003f + 0.022f * Painter::Sq(random.Range(0.0f, 1.0f));
        p.Circle((u + 0.5f) * float(p.W), v * float(p.H), 0.0006f * float(p.H),
                 H("#FFC27A").WithAlpha(random.Range(0.1f, 0.5f)));
    }
}

// --- The car: 1000 units long, standing on y = 0, its front to the right ---

class Coupe {
  public:
    // Members initialise in the order of their declaration, so p must stay before unit, left and
    // ground, which read its size. The picture gives only its width and height; at a height of
    // 1000 the car is 385 pixels long and stands at 285.
    explicit Coupe(const Painter& picture)
        : p(picture.W, picture.H),
          unit(0.385f * float(p.H) / 1000),
          left(float(p.W) / 2 - 500 * unit),
          ground(Ground * float(p.H)) {
        PaintBody();
        PaintGlass();
        PaintGaps();
        // After the body, because the outline has no wheel arches and the black discs must cover
        // its lower edge.
        for (float x : {205.0f, 806.0f}) PaintWheel(At({x, 76}));
        Strip({{950, 124}, {920, 134}, {884, 141}}, 7, H("#FFF6E6"));
        Strip({{22, 170}, {50, 176}, {96, 178}}, 7, H("#FF2A1E"));
    }

    void StandOn(Painter& picture) const {
        PaintReflection(picture, p, ground, 0.9f);
        PaintShadow(picture);
        for (size_t i = 0; i < p.Px.size(); i++) picture.Blend(int32_t(i), p.Px[i], p.Px[i].a);
        PaintLight(picture);
    }

  private:
    Painter p;
    float unit, left, ground;
    // Closed by ending on its first point; the doubled points at the tail and under the nose stay
    // corners in Curve.
    const Points outline =
        Curve({{44, 40},   {20, 62},   {12, 100},  {16, 150},  {24, 186},  {34, 201},  {34, 201},
               {100, 209}, {180, 230}, {265, 256}, {350, 273}, {430, 278}, {510, 270}, {585, 247},
               {652, 214}, {700, 199}, {780, 189}, {860, 172}, {925, 150}, {966, 122}, {984, 96},
               {988, 70},  {978, 46},  {940, 33},  {940, 33},  {300, 28},  {120, 30},  {44, 40}});

    Point At(Point q) const { return {left + q.x * unit, ground + q.y * unit}; }
    Points At(Points points) const {
        for (Point& q : points) q = At(q);
        return points;
    }
    void Strip(const Points& through, float thick, Color c) {
        p.PolyLine(At(Curve(through)), thick * unit, c);
    }

    void PaintBody() {
        Points body = At(outline);
        p.PolyGrad(body, H("#34190F"), H("#050303"));
        PaintLightOn(body, {172, 12, 9}, 0.02f, 0.98f, H("#FF9A5A").WithAlpha(0.42f));
        PaintLightOn(body, {178, 12, 2.2f}, 0.05f, 0.97f, H("#FFE0BC").WithAlpha(0.6f));
        PaintLightOn(body, {74, -6, 5}, 0.26f, 0.74f, H("#FF8A4A").WithAlpha(0.28f));
        // The low sun draws the roof.
        PaintEdge(body, 3.2f, [](float x, float y) {
            float sun = 0.25f + 0.75f * std::exp(-Painter::Sq((x - 460) / 300));
            return H("#FFD2A0").WithAlpha(sun * Clamp01((y - 60) / 80));
        });
    }

    // Light that lies along the body, strongest in its middle.
    struct Band {
        float y, bow, half;
    };
    // Fills a stripe clipped to the body. Its middle follows half a sine wave: for y 172 and bow
    // 12 it lies at 172 at both ends of the car and at 184 halfway. The values from and to are
    // parts of the car's length.
    void PaintLightOn(const Points& body, Band band, float from, float to, Color c) {
        auto along = [this](float x) { return Clamp01((x - left) / (1000 * unit)); };
        auto stripe = [&](float x, float y) {
            float middle = ground + (band.y + band.bow * std::sin(Pi * along(x))) * unit;
            float off = std::abs(y - middle) - band.half * unit;
            // Far from the stripe the polygon test is skipped, as off alone already puts the point
            // outside. Nearer, the larger of the two distances cuts the stripe to the body less a
            // margin of 4 units.
            return off > 2 * band.half * unit ? off : std::max(Painter::SdPoly(x, y, body) + 4 * unit, off);
        };
        auto fade = [&](float x, float) {
            // Each end fades over a fifth of the length: with from at 0.02, a point at 0.12 gives
            // t = 0.5 and half the alpha.
            float t = Clamp01((along(x) - from) / 0.2f) * Clamp01((to - along(x)) / 0.2f);
            return c.WithAlpha(c.a * t * t * (3 - 2 * t));
        };
        Point low = At({0, band.y - 40}), high = At({1000, band.y + 60});
        p.Fill(stripe, fade, low.x, low.y, high.x, high.y, 1.6f * band.half * unit);
    }

    void PaintGlass() {
        Points glass = Curve({{236, 222},
                              {300, 247},
                              {365, 260},
                              {432, 264},
                              {505, 257},
                              {570, 237},
                              {634, 206},
                              {634, 206},
                              {520, 205},
                              {380, 209},
                              {236, 222}});
        p.PolyGrad(At(glass), H("#8A4420"), H("#0C0605"));
        PaintEdge(At(glass), 1.6f, [](float, float) { return H("#FFB27A").WithAlpha(0.35f); });
        Strip({{432, 264}, {420, 207}}, 7, H("#0A0504"));
        Point mirror = At({612, 222});
        p.Ellipse(mirror.x, mirror.y, 17 * unit, 8 * unit, H("#1A0C08"));
    }

    void PaintGaps() {
        Strip({{420, 206}, {408, 150}, {410, 80}, {424, 44}}, 1.6f, {0, 0, 0, 0.6f});
        Strip({{640, 204}, {672, 170}, {676, 110}, {660, 50}}, 1.6f, {0, 0, 0, 0.6f});
    }

    void PaintWheel(Point c) {
        p.Circle(c.x, c.y, 91 * unit, H("#020202"));
        p.Circle(c.x, c.y, 78 * unit, H("#0B0807"));
        p.Ring(c.x, c.y, 60 * unit, 3.5f * unit, H("#B9805A"));
        for (int spoke = 0; spoke < 5; spoke++)
            for (float twin : {-0.13f, 0.13f}) {
                // Each spoke is a pair of lines from one hub point, parting by 0.13 radians to
                // each side at the rim; the hub disc painted afterwards covers the joints.
                float a = float(spoke) * 2 * Pi / 5 + 0.3f;
                Point hub{12 * unit * std::cos(a), 12 * unit * std::sin(a)};
                Point rim{58 * unit * std::cos(a + twin), 58 * unit * std::sin(a + twin)};
                p.Line(c.x + hub.x, c.y + hub.y, c.x + rim.x, c.y + rim.y, 4.5f * unit, H("#7A5038"));
            }
        p.Circle(c.x, c.y, 12 * unit, H("#8A5C40"));
        p.Arc(c.x, c.y, 88 * unit, 2 * unit, 35, 145, H("#FFB27A").WithAlpha(0.35f));
    }

    // A line around a shape; `shade` gets the place on the car.
    template <class Shade>
    void PaintEdge(const Points& shape, float thick, const Shade& shade) {
        float x0, y0, x1, y1, half = thick / 2 * unit;
        Painter::Bounds(shape, x0, y0, x1, y1);
        // The absolute distance turns the filled shape into its outline, half the thickness to
        // each side.
        auto line = [&](float x, float y) { return std::abs(Painter::SdPoly(x, y, shape)) - half; };
        auto color = [&](float x, float y) { return shade((x - left) / unit, (y - ground) / unit); };
        p.Fill(line, color, x0, y0, x1, y1);
    }

    void PaintShadow(Painter& picture) const {
        auto shade = [this](float x, float y) {
            // The fourth power across keeps the shadow even under the car and drops it near the
            // ends, where alpha is 0.9 * exp(-1.1), about 0.3.
            float across = Painter::Sq((x - float(p.W) / 2) / (500 * unit)), up = (y - ground) / (15 * unit);
            return Color{0, 0, 0, 0.9f * std::exp(-1.1f * (across * across + up * up))};
        };
        // A constant -1 counts as inside everywhere, so only shade gives the shadow its form.
        picture.Fill([](float, float) { return -1.0f; }, shade, 0, ground - 45 * unit, float(p.W),
                     ground + 45 * unit);
    }

    // Painted on the picture and not on the layer, so the glow can spread beyond the car. The two
    // blobs with negative y put light on the asphalt.
    void PaintLight(Painter& picture) const {
        auto glow = [&](Point q, float r, Color c, float a) {
            picture.SoftBlob(At(q).x, At(q).y, r * unit, c.WithAlpha(a));
        };
        Color lamp = H("#FFE0B0"), tail = H("#FF2A1E");
        glow({925, 132}, 150, lamp, 0.5f);
        glow({930, 132}, 44, White, 0.9f);
        glow({1040, 100}, 300, lamp, 0.2f);
        glow({960, -60}, 190, lamp, 0.2f);
        glow({55, 175}, 150, tail, 0.7f);
        glow({50, -90}, 170, tail, 0.3f);
    }
};

}  // namespace

Painter PaintEvening(int32_t w, int32_t h) {
    Painter p(w, h);
    PaintPlace(p);
    PaintCity(p);
    Coupe(p).StandOn(p);
    return p;
}
