// Cars, lorries, buses and motorbikes from the side, headlights to the right.
#include <numbers>

#include "Core/Art.h"

using Art::H;
using Engine::Black;
using Engine::Color;
using Engine::Lerp;
using Engine::White;
using Points = std::vector<Painter::Point>;

namespace {

const Color Glass = H("#9EC3E6"), Steel = H("#6B7280"), Chassis = H("#3A3F46"), Seat = H("#1F2328");
const Color Arch{0.05f, 0.05f, 0.05f, 1}, Tyre = H("#151515"), Rim = H("#B8BDC4"), Cap = H("#555A60");

// The alpha stays as it is; only the three colour parts are scaled.
Color Darker(Color c, float k) { return {c.r * k, c.g * k, c.b * k, c.a}; }
Color Lighter(Color c) { return Lerp(c, White, 0.25f); }

struct Disc {
    float r;
    Color color;
};

// The discs are painted in the order given, so the largest must come first or it would cover the
// others.
void Wheel(Painter& p, float x, float y, std::initializer_list<Disc> discs) {
    for (const Disc& disc : discs) p.Circle(x, y, disc.r, disc.color);
}

// A passenger car: the cabin with its two windows stands on the body, which hangs between the wheels.
struct Car {
    // The corners run from the lower left over the upper left and upper right to the lower right.
    // PaintWindows and PaintCar pick single corners by index, so a new car must keep this order.
    Points cabin, rear, front;
    struct {
        // Left and right are the ends, middle is the height of the centre line, and half reaches
        // from there to the top and to the bottom.
        float left, right, middle, half, round;
    } body;
    struct {
        // The height of the axles, the radius, and where the two wheels stand along the car.
        float y, r, rear, front;
    } wheels;
};

// Takes 0 to 4; a negative body gives the first car. The upper bound is the caller's duty, and
// PaintVehicle sends only bodies below 5 here.
const Car& PassengerCar(int32_t body) {
    static const Car cars[] = {
        {{{130, 132}, {186, 192}, {330, 192}, {398, 134}},
         {{160, 138}, {194, 180}, {252, 182}, {252, 138}},
         {{264, 138}, {264, 182}, {322, 182}, {370, 138}},
         {40, 472, 104, 34, 26},
         {74, 40, 136, 382}},
        {{{90, 132}, {124, 196}, {316, 200}, {392, 134}},
         {{118, 138}, {140, 184}, {232, 186}, {232, 138}},
         {{244, 138}, {244, 186}, {306, 186}, {362, 138}},
         {60, 460, 104, 34, 26},
         {74, 40, 146, 372}},
        {{{64, 150}, {92, 222}, {340, 224}, {408, 152}},
         {{88, 158}, {108, 210}, {222, 212}, {222, 158}},
         {{236, 158}, {236, 212}, {330, 212}, {380, 158}},
         {40, 472, 116, 44, 26},
         {78, 46, 136, 382}},
        {{{140, 130}, {170, 188}, {330, 188}, {370, 130}},
         {{162, 136}, {182, 178}, {246, 178}, {246, 136}},
         {{258, 136}, {258, 178}, {322, 178}, {350, 136}},
         {40, 472, 104, 30, 10},
         {74, 40, 136, 382}},
        {{{44, 180}, {60, 236}, {420, 236}, {470, 180}},
         {{70, 186}, {80, 224}, {170, 224}, {170, 186}},
         {{184, 186}, {184, 224}, {400, 224}, {440, 186}},
         {40, 472, 130, 60, 22},
         {74, 42, 136, 382}},
    };
    return cars[std::max(body, 0)];
}

void PaintWindows(Painter& p, const Car& car) {
    p.Poly(car.rear, Glass, 4);
    p.Poly(car.front, Glass, 4);
    // The sky in the upper part of the rear one.
    Painter::Point low = car.rear[0], right = car.rear[2];
    // The greater of two distances is the overlap of two shapes: the window, rounded by 4, and all
    // that lies more than 22 above its lower edge. For the first car that is from 138 + 22 = 160
    // upwards.
    auto glare = [&](float x, float y) {
        return std::max(Painter::SdPoly(x, y, car.rear) - 4, low.y + 22 - y);
    };
    p.Fill(glare, White.WithAlpha(0.18f), low.x - 4, low.y, right.x + 4, car.rear[1].y + 4);
}

// Five spokes, 72 degrees apart. With a radius of 40 they are 22 long and so end inside the rim
// disc of 23.2.
void PaintCarWheel(Painter& p, float x, float y, float r) {
    Color rim = H("#C9CDD2");
    Wheel(p, x, y, {{r, Tyre}, {0.58f * r, rim}, {0.42f * r, H("#8C9096")}});
    for (int i = 0; i < 5; i++) {
        float angle = float(i) * 2 * std::numbers::pi_v<float> / 5, length = 0.55f * r;
        p.Line(x, y, x + length * std::cos(angle), y + length * std::sin(angle), 6, rim);
    }
    p.Circle(x, y, 6, Cap);
}

// Paints from back to front, each part over the one before: shadow, cabin, body, windows, trim and
// lamps, wheels.
void PaintCar(Painter& p, int32_t body, Color paint) {
    const Car& car = PassengerCar(body);
    auto [left, right, middle, half, round] = car.body;
    // These names take the fields in their declared order. Here rear and front are the places of
    // the wheels, while car.rear and car.front are the windows.
    auto [axle, radius, rear, front] = car.wheels;
    Color light = Lighter(paint), dark = Darker(paint, 0.7f);
    // The length is half of the car's, as the boxes take half sizes: the first car runs from 40 to
    // 472, so its centre is 256 and its length 216.
    float center = (left + right) / 2, length = (right - left) / 2, lamps = middle + 0.35f * half;
    // Midway between the two windows, for the first car (252 + 264) / 2 = 258.
    float door = (car.rear[2].x + car.front[0].x) / 2;

    p.Ellipse(256, 46, 220, 16, Black.WithAlpha(0.35f), 8);
    p.PolyGrad(car.cabin, light, paint, 10);
    // Comes after the cabin to hide its lower edge: in the first car the cabin begins at 132 and
    // the body reaches up to 104 + 34 = 138.
    p.BoxGrad(center, middle, length, half, round, light, dark);
    PaintWindows(p, car);
    p.Box(center, middle + 2, length - 10, 2, 1, Black.WithAlpha(0.18f));
    p.Box(door, middle + 6, 1.5f, half - 8, 0, Black.WithAlpha(0.25f));
    p.Box(right - 10, lamps, 10, 8, 4, H("#FFF3C4"));
    p.Box(left + 8, lamps, 8, 8, 3, H("#E53935"));
    p.Box(center, middle - half + 8, length + 2, 6, 4, Darker(dark, 0.6f));
    // Eight wider than the wheel and painted over the body, so that a dark gap stays visible
    // around the tyre.
    for (float x : {rear, front}) p.Circle(x, axle, radius + 8, Arch);
    for (float x : {rear, front}) PaintCarWheel(p, x, axle, radius);
}

void PaintQuad(Painter& p, Color light, Color deep) {
    for (float x : {132.0f, 380.0f}) Wheel(p, x, 76, {{56, Arch}, {52, Tyre}, {26, Rim}, {6, Cap}});
    p.BoxGrad(256, 150, 150, 30, 16, light, deep);
    // The fenders begin at 128 and hide the tops of the wheel arches, which reach 76 + 56 = 132.
    for (float fender : {132.0f, 380.0f}) p.BoxGrad(fender, 150, 72, 22, 16, light, deep);
    p.Box(250, 188, 72, 14, 8, Seat);
    p.Line(334, 186, 360, 228, 8, Steel);  // steering
    p.Line(348, 230, 396, 230, 7, Steel);
    p.Box(112, 186, 62, 5, 3, Steel);  // racks
    p.Box(402, 178, 50, 5, 3, Steel);
}

void PaintMotorbike(Painter& p, Color light, Color deep) {
    for (float x : {116.0f, 396.0f}) Wheel(p, x, 72, {{62, Arch}, {58, Tyre}, {42, H("#2A2E33")}, {11, Rim}});
    // The fork and, below it, the swing arm start at the wheel centres, so they have to move along
    // with the wheels above.
    p.Line(396, 72, 352, 198, 10, Steel);
    p.Line(116, 72, 232, 112, 10, Steel);
    p.Box(244, 114, 50, 30, 10, Chassis);
    // The tank, in the paint's colour
    p.PolyGrad({{186, 150}, {330, 152}, {352, 198}, {206, 202}}, light, deep, 10);
    p.Box(174, 180, 56, 10, 6, Seat);
    p.Line(334, 208, 374, 224, 7, Steel);
    p.Circle(382, 186, 12, H("#FDE68A"));
    p.Line(156, 96, 66, 112, 7, H("#9CA3AF"));
}

// All heavy vehicles share the axle height of 62; only the radius and the places differ.
void PaintHeavyWheels(Painter& p, float r, std::initializer_list<float> places) {
    for (float x : places) Wheel(p, x, 62, {{r + 6, Arch}, {r, Tyre}, {0.55f * r, Rim}, {5, Cap}});
}

void PaintTractorUnit(Painter& p, Color light, Color deep) {
    p.BoxGrad(176, 150, 160, 74, 6, H("#D9DDE2"), H("#9AA1AA"));  // trailer
    p.Box(176, 150, 150, 2, 0, Black.WithAlpha(0.12f));
    p.BoxGrad(420, 140, 62, 84, 14, light, deep);
    p.Box(436, 182, 40, 28, 6, Glass);
    p.Box(420, 92, 66, 6, 3, Darker(deep, 0.6f));  // bumper
    p.Box(176, 74, 160, 5, 2, Chassis);
    // The first three stand under the trailer, which spans 16 to 336, and the last under the cab,
    // from 358 to 482.
    PaintHeavyWheels(p, 27, {70, 128, 300, 448});
}

void PaintBus(Painter& p, Color light, Color deep) {
    p.BoxGrad(256, 140, 236, 78, 22, light, deep);
    // Seven windows, each 44 wide and 58 from the next, leave posts of 14 between them.
    for (int i = 0; i < 7; i++) p.Box(70 + 58 * float(i), 168, 22, 26, 5, Glass);
    p.Box(472, 160, 14, 40, 6, Glass);
    p.Box(256, 92, 228, 4, 1, Black.WithAlpha(0.25f));
    p.Box(440, 112, 14, 30, 3, Darker(deep, 0.7f));  // door
    PaintHeavyWheels(p, 30, {110, 400});
}

void PaintLorry(Painter& p, Color light, Color deep) {
    p.BoxGrad(200, 152, 140, 70, 6, H("#E5E7EB"), H("#A3A9B3"));
    // The cab begins at 336 and the load box ends at 340, so the cab, painted later, covers the
    // seam.
    p.BoxGrad(410, 128, 74, 62, 16, light, deep);
    p.Box(430, 162, 44, 26, 6, Glass);
    p.Box(200, 78, 146, 6, 2, Chassis);
    PaintHeavyWheels(p, 30, {120, 410});
}

void PaintVehicle(Painter& p, int32_t body, Color paint) {
    if (body < 5) return PaintCar(p, body, paint);
    // The order is the numbering of bodies from 5 on: 5 is the bus, 8 the motorbike, 9 the quad.
    constexpr decltype(&PaintBus) others[] = {PaintBus, PaintTractorUnit, PaintLorry, PaintMotorbike,
                                              PaintQuad};
    bool heavy = body <= 7;
    p.Ellipse(256, 40, heavy ? 240 : 210, heavy ? 14 : 12, Black.WithAlpha(0.35f), 8);
    // A body above 9 takes entry 3, the motorbike, the same choice that Art::Car makes for its
    // shipped picture.
    others[body <= 9 ? body - 5 : 3](p, Lighter(paint), Darker(paint, 0.65f));
}

}  // namespace

Painting Art::CarPicture(int32_t body, int32_t color) {
    Color paint = H(CarColorHex[Wrapped(color, CarColorHex.size())]);
    // Body and paint are captured by value, so the painting does not depend on this call's locals.
    return {512, 288, [=](Painter& p) { PaintVehicle(p, body, paint); }};
}

// Looks for a shipped picture first, of the wanted look and then of the usual body, and paints one
// only if neither is there. The usual body is the given one brought into range: -3 becomes 0 and
// 12 becomes 8. A look other than Usual is itself used as a body number.
Engine::SpritePtr Art::Car(int32_t body, int32_t color, CarLook look) {
    constexpr int32_t motorbike = 8, quad = 9;
    int32_t usual = body > quad ? motorbike : std::max(body, 0);
    for (int32_t shown : {look == CarLook::Usual ? usual : int32_t(look), usual}) {
        auto shipped = Shipped("VendaroCars/car" + std::to_string(shown) + "_" +
                               std::to_string(Wrapped(color, CarColorHex.size())));
        if (shipped) return shipped;
    }
    // The look is not part of this key, because CarPicture paints the same whatever look was asked
    // for.
    return Cached("car" + std::to_string(body) + "_" + std::to_string(color),
                  [&] { return CarPicture(body, color).ToSprite(); });
}
