// Offices, houses, garages and shops before an evening skyline.
#include "Core/Art.h"
#include "Engine/Random.h"

using Art::H;
using Engine::Color;
using Engine::Lerp;
using Engine::Random;
using Engine::White;

namespace {

float Unit(Random& random) { return float(random.Sample()); }
float Whole(Random& random, int32_t below) { return float(random.Next(below)); }

void PaintSky(Painter& p, Random& random) {
    Color zenith = H(Unit(random) < 0.5f ? "#1E3A8A" : "#3B0764"), horizon = H("#F59E0B");
    for (int32_t y = 0; y < p.H; y++) {
        // Row 0 is the bottom. The power brings the zenith in early: halfway up its share is 0.62
        // instead of 0.5.
        Color sky = Lerp(horizon, zenith, std::pow(float(y) / float(p.H), 0.7f));
        // Overwrites whole rows without blending, so the sky has to come before everything else.
        std::fill_n(&p.Px[size_t(y) * size_t(p.W)], p.W, Lerp(sky, H("#0B1220"), 0.35f));
    }
    p.SoftBlob(400, 230, 70, {1, 0.85f, 0.6f, 0.35f});
}

void PaintSkyline(Painter& p, Random& random) {
    for (int k = 0; k < 14; k++) {
        // The draws come from one stream, left to right as declared. Reordering them, or adding
        // one, changes everything drawn from it afterwards.
        float w = Whole(random, 30) + 18, h = Whole(random, 90) + 40, shift = Whole(random, 10);
        // Boxes take a centre and half sizes, so each tower's foot is at y 40, hidden by the
        // ground, which reaches 42.
        p.Box(40 * float(k) + shift, 40 + h / 2, w / 2, h / 2, 2, H("#111827"));
    }
    p.Box(256, 20, 256, 22, 0, H("#0B0F17"));  // ground
}

void PaintOfficeWindows(Painter& p, Random& random, int rows, float y, const std::vector<float>& columns,
                        float half, float lit) {
    for (int row = 0; row < rows; row++, y += 18)
        for (float x : columns) p.Box(x, y, half, 5, 1, H(Unit(random) < lit ? "#FDE68A" : "#1F2937"));
}

void PaintOffices(Painter& p, Random& random) {
    float x = 150 + Whole(random, 60), half = (120 + Whole(random, 40)) / 2;
    p.BoxGrad(x, 150, half, 110, 4, H("#CBD5E1"), H("#64748B"));
    std::vector<float> columns;
    // Five columns, spread evenly between insets of 16: a wall 120 wide has them at 16, 38, 60, 82
    // and 104 from its left edge.
    for (int i = 0; i < 5; i++) columns.push_back(x - half + 16 + (2 * half - 32) * float(i) / 4);
    PaintOfficeWindows(p, random, 11, 58, columns, 7, 0.45f);

    float next = x + half + 70;
    p.BoxGrad(next, 120, 50, 80, 4, H("#94A3B8"), H("#475569"));
    PaintOfficeWindows(p, random, 8, 56, {next - 30, next, next + 30}, 6, 0.4f);
}

void PaintTree(Painter& p, float x, float y, float r, Color leaves, float trunkY, float trunk, float height) {
    p.Circle(x, y, r, leaves);
    p.Box(x, trunkY, trunk, height, 2, H("#3F2A14"));
}

// Takes nothing from the stream: the house itself is the same for every seed, and what varies is
// the sky, the skyline and the grain.
void PaintHouse(Painter& p, Random&) {
    p.Box(250, 95, 110, 60, 4, H("#E7D8C9"));
    p.Poly({{120, 150}, {250, 230}, {380, 150}}, H("#7C2D12"), 3);
    p.Box(250, 70, 18, 34, 3, H("#78350F"));
    for (float window : {190.0f, 310.0f}) p.Box(window, 100, 22, 18, 3, H("#FDE68A"));
    PaintTree(p, 80, 120, 50, H("#14532D"), 60, 6, 30);
    PaintTree(p, 430, 110, 40, H("#166534"), 55, 5, 24);
    p.Box(256, 32, 256, 10, 0, H("#14532D"));  // lawn
}

void PaintGarages(Painter& p, Random&) {
    for (int k = 0; k < 5; k++) {
        float x = 70 + 92 * float(k);
        p.Box(x, 85, 42, 48, 3, H("#9CA3AF"));
        p.Box(x, 75, 34, 36, 2, H("#4B5563"));
        for (float slat = 50; slat <= 100; slat += 10) p.Box(x, slat, 34, 1.2f, 0, H("#374151"));
    }
    p.Box(256, 140, 236, 6, 2, H("#6B7280"));  // roof
}

void PaintShop(Painter& p, Random& random) {
    p.BoxGrad(256, 110, 200, 72, 6, H("#1F2937"), H("#0F172A"));
    for (float x = 96; x <= 416; x += 64)
        p.Box(x, 98, 26, 40, 2, Lerp(H("#60A5FA"), H("#FDE68A"), 0.4f * Unit(random)));
    p.Box(256, 166, 200, 12, 3, H("#DC2626"));
    p.Box(256, 166, 80, 5, 2, White);
}

// The category is the index, so the order counts. The shop, last, also serves every category
// outside 0 to 2.
constexpr decltype(&PaintShop) Places[] = {PaintOffices, PaintHouse, PaintGarages, PaintShop};

}  // namespace

Painting Art::BuildingPicture(int32_t cat, int32_t seed) {
    auto paint = [=](Painter& p) {
        // Unsigned, so that a huge category wraps around instead of overflowing. Category 1 with
        // seed 14 starts the stream at 1 + 31 * 2 = 63, just as seed 2 does.
        Random random(int32_t(uint32_t(cat) + 31u * uint32_t(seed % 12)));
        PaintSky(p, random);
        PaintSkyline(p, random);
        Places[cat >= 0 && cat < 3 ? cat : 3](p, random);
        p.Noise(0.006f, seed);
    };
    return {512, 300, paint};
}

Engine::SpritePtr Art::Building(int32_t cat, int32_t seed) {
    // The category goes in as given, the seed as its remainder: 1 and 14 make bld1_2.
    return Cached("bld" + std::to_string(cat) + "_" + std::to_string(seed % 12),
                  [&] { return BuildingPicture(cat, seed).ToSprite(); });
}
