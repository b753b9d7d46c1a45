// The loot case, and the cars that are in it. Each is an ordinary body with proportions of its own.
#include "Core/Art.h"
#include "Game/Cases/LootCase.h"
#include "cars.h"
#include "pictures.h"

namespace {

enum Body : int32_t { Sedan, Hatchback, Wedge = 10, Saloon, Jeep, Fastback, Supercar, Business };

struct Shape {
    Body body;
    float low, roof;  // heights of the body and of the cabin over it, against the usual
    float back;       // how far the cabin stands back
    float wheels;     // their size against the usual
    int spokes;       // 0 = plain steel
    bool sport = false, wing = false;
};

// In the order of LootCase::Table
const Shape Shapes[] = {
    {Saloon, 0.95f, 1.02f, 0, 0.93f, 0},                  // Audi 80
    {Saloon, 1, 0.92f, 12, 1, 10},                        // BMW 525 E34
    {Fastback, 1.06f, 1.08f, 6, 0.9f, 5, true},           // Nissan Silvia S15
    {Saloon, 1.04f, 1.08f, -8, 1.02f, 5},                 // Mercedes E500 W124
    {Business, 0.97f, 0.95f, 14, 0.98f, 5},               // BMW 750i E38
    {Business, 1.1f, 1.12f, 0, 0.98f, 10},                // Mercedes S600 W140
    {Jeep, 1.08f, 0.78f, 4, 1.08f, 5},                    // Hummer H2
    {Supercar, 1.02f, 1.02f, -26, 0.88f, 5, true},        // Honda NSX
    {Hatchback, 1, 0.86f, 0, 1.14f, 10, true},            // Audi RS6 Avant
    {Business, 0.98f, 0.82f, 8, 1.06f, 10, true},         // Mercedes CLS 63
    {Sedan, 1, 0.94f, 8, 1.08f, 10, true},                // BMW M5 F90
    {Fastback, 1, 0.86f, 74, 1, 5, true},                 // Dodge Viper
    {Supercar, 0.9f, 0.94f, -10, 0.94f, 5, false, true},  // Lamborghini Countach
    {Supercar, 1, 0.92f, 0, 1.03f, 5, true},              // Lamborghini Aventador
    {Supercar, 0.96f, 1.1f, -20, 1.03f, 10, true},        // Ferrari LaFerrari
};

Design Shaped(const Shape& shape) {
    Design design = BodyDesign(shape.body);
    const Points belt = design.belt;
    const auto move = [&](Point& q) {
        const float window = HeightAt(belt, q.x), over = std::max(0.0f, q.y - window);
        q.x -= shape.back * Smooth(0, 40, over);
        q.y = (q.y - over) * shape.low + over * shape.roof;
    };
    const auto moveAll = [&](Points& points) {
        for (Point& q : points) move(q);
    };
    for (Points* points :
         {&design.outline, &design.glass, &design.belt, &design.crease, &design.head, &design.tail})
        moveAll(*points);
    for (auto* lists : {&design.pillars, &design.gaps, &design.openings})
        for (Points& points : *lists) moveAll(points);
    for (Point& handle : design.handles) move(handle);
    move(design.mirror);
    for (Wheel& wheel : design.wheels) wheel = {wheel.x, wheel.r * shape.wheels, shape.spokes};
    design.sport = shape.sport;
    design.wing = shape.wing;
    return design;
}

// The case, 1212 units wide
// ----------------------------------------------------------------------------------

constexpr float Middle = 606;

void Gold(Painter& p, float x, float y, float w, float h, float round) {
    p.Box(x + 3, y - 4, w, h, round, Engine::Black.WithAlpha(0.35f));
    p.BoxGrad(x, y, w, h, round, H("#FFE9A8"), H("#B0771A"));
    p.Box(x, y + h - 4, w - 6, 2, 1, White.WithAlpha(0.6f));
}

void Steel(Painter& p, float y, float half, float h, float round, Color top, Color bottom) {
    p.BoxGrad(Middle, y, half, h, round, top, bottom);
    for (float x = Middle - half + 92; x < Middle + half - 60; x += 86) {  // pressed into the sheet
        p.Box(x, y, 2.5f, h - 22, 2, Engine::Black.WithAlpha(0.28f));
        p.Box(x + 4, y, 1.5f, h - 22, 1, White.WithAlpha(0.22f));
    }
    p.Box(Middle, y + h - 6, half - 24, 3, 2, White.WithAlpha(0.4f));
}

void Lock(Painter& p) {
    p.SoftBlob(Middle, 292, 150, H("#8FD0FF").WithAlpha(0.5f));
    p.Box(Middle + 4, 276, 92, 100, 26, Engine::Black.WithAlpha(0.35f));
    p.BoxGrad(Middle, 284, 92, 100, 26, H("#FFE9A8"), H("#A86E14"));
    p.BoxGrad(Middle, 284, 78, 86, 20, H("#16307E"), H("#0A1440"));
    p.PolyGrad(Painter::StarPoints(Middle, 286, 60, 26), H("#FFF3C4"), H("#F2B53A"), 3);
}

}  // namespace

Painter PaintPrize(size_t number, int32_t w, int32_t h) {
    const auto& prize = LootCase::Table().at(number);
    const Color paint = H(Art::CarColorHex.at(size_t(prize.color)));
    return PaintInStudio(Shaped(Shapes[number]), paint, w, h, H(LootCase::TierAt(prize.tier).color), 0.28f);
}

// A chest of blue steel, its lid a finger's breadth open: what is inside shines.
Painter PaintCase() {
    Painter p(1212, 600);
    p.Ellipse(Middle, 44, 560, 34, Engine::Black.WithAlpha(0.55f));
    p.SoftBlob(Middle, 352, 520, H("#3F8CFF").WithAlpha(0.35f));
    Steel(p, 196, 540, 150, 34, H("#3E6BE0"), H("#101D5E"));
    Steel(p, 462, 520, 96, 60, H("#86AEFF"), H("#2A50C4"));
    p.Box(Middle, 356, 532, 15, 8, H("#0A1440"));
    p.Box(Middle, 356, 520, 8, 6, H("#DDF1FF"));
    p.SoftBlob(Middle, 356, 330, H("#BFE3FF").WithAlpha(0.55f));
    for (float side : {-1.0f, 1.0f}) {
        Gold(p, Middle + side * 506, 196, 38, 152, 16);
        Gold(p, Middle + side * 488, 462, 36, 98, 24);
        Gold(p, Middle + side * 250, 196, 16, 148, 5);
        Gold(p, Middle + side * 250, 462, 16, 94, 5);
        p.SoftBlob(Middle + side * 380, 356, 120, H("#9CD0FF").WithAlpha(0.5f));
    }
    Gold(p, Middle, 62, 520, 14, 7);
    Lock(p);
    Art::Sparkle(p, 1010, 520, 44, H("#FFF6D6"));
    Art::Sparkle(p, 214, 492, 30, White);
    return p;
}
