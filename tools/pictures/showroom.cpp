/*
 * Sets the side view of a vehicle into a whole picture. PaintVehicle chooses the painter that
 * suits the body and centres the result, while the studio version with a style number looks up the
 * design and hands it to the one that takes a design. That one computes hall and floor pixel by
 * pixel, then lays the reflection and at last the car over them.
 */
#include "cars.h"
#include "pictures.h"

static float HeightOf(const Design& design) {
    float height = 0;
    for (Point q : design.outline) height = std::max(height, q.y);
    return height;
}

// In the middle of the picture: narrow cards cut it above and below.
Painter PaintVehicle(int32_t body, Color paint, int32_t w, int32_t h) {
    constexpr int32_t motorbike = 8, quad = 9;
    Painter p(w, h);
    // 0.0009 * w is the scale that PaintSide uses too, so the height left over is split evenly:
    // with w 1000, h 600 and height 400 the car takes 360 and stands at 120.
    auto ground = [&](float height) { return (float(h) - height * 0.0009f * float(w)) / 2; };
    if (body == motorbike)
        PaintMotorbike(p, paint, ground(484));
    else if (body == quad)
        PaintQuad(p, paint, ground(400));
    else
        PaintSide(p, BodyDesign(body), paint, ground(HeightOf(BodyDesign(body))));
    return p;
}

Painter PaintInStudio(int32_t style, Color paint, int32_t w, int32_t h) {
    return PaintInStudio(StyleDesign(style), paint, w, h, H("#5A6B85"));
}

// A dark hall with a polished floor and a light behind the car.
Painter PaintInStudio(const Design& design, Color paint, int32_t w, int32_t h, Color light, float floor) {
    Painter p(w, h), car(w, h);
    const float horizon = floor + 0.07f;
    float ground = floor * float(h), edge = horizon * float(h);
    PaintSide(car, design, paint, ground);
    for (int32_t y = 0; y < h; y++)
        for (int32_t x = 0; x < w; x++) {
            float u = (float(x) + 0.5f) / float(w) - 0.5f, v = (float(y) + 0.5f) / float(h);
            Color wall = Lerp(H("#171A21"), H("#0B0D12"), (v - horizon) / (1 - horizon));
            wall = Plus(wall, light, 0.55f * std::exp(-9 * u * u - 14 * Painter::Sq(v - 0.5f)));
            Color floor = Plus(H("#08090C"), light, 0.24f * std::exp(-10 * u * u) * v / horizon);
            p.Px[size_t(x + y * w)] = Lerp(floor, wall, Smooth(edge - 4, edge + 10, float(y)));
        }
    PaintReflection(p, car, ground, 0.75f);
    for (size_t i = 0; i < p.Px.size(); i++) p.Blend(int32_t(i), car.Px[i], car.Px[i].a);
    return p;
}
