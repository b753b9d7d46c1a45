// Depots on a summer night: a guarded yard, a garage with warm boxes, a terminal beside the motorway.
#include "drawing.h"
#include "pictures.h"

namespace {

using ::H;
using Engine::Black;

constexpr int32_t Wide = 1120, High = 394;
constexpr float Ground = 96;                        // where walls meet the asphalt
constexpr int32_t Bus = 5, Tractor = 6, Truck = 7;  // CarModel::body

// A second H, with an alpha. Declared in this namespace it would hide the one-argument H of
// drawing.h, so the using below is needed to keep both callable.
Color H(std::string_view hex, float alpha) { return Painter::Hex(hex).WithAlpha(alpha); }

// The place

void PaintSky(Painter& p) {
    for (int32_t y = 0; y < p.H; y++)
        for (int32_t x = 0; x < p.W; x++) {
            // Zero at the wall line and 1 at the top; rows below Ground give negative values,
            // which Smooth clamps.
            const float up = (float(y) - Ground) / (float(p.H) - Ground), across = float(x) / float(p.W);
            Color sky = Lerp(H("#E08A4A"), H("#3B3A5E"), Smooth(0, 0.42f, up));
            sky = Lerp(sky, H("#0B1226"), Smooth(0.3f, 1, up));
            // Assigning the pixel wipes whatever was there, so the sky must come first. The
            // darkening starts at 15% of the width and reaches 0.55 * 0.85, about 0.47, at the
            // right edge.
            p.Px[size_t(x + y * p.W)] = Lerp(sky, H("#0B1226"), 0.55f * Clamp01(across - 0.15f));
        }
}

// Wet asphalt holds some of what stands on it.
void PaintAsphalt(Painter& p) {
    p.Fill([](float, float y) { return y - Ground; },
           [](float, float y) { return Lerp(H("#0C0E13"), H("#20242E"), y / Ground); }, 0, 0, float(p.W),
           Ground, 2);
    // Mirrors rows 97 to 192 of what has been painted so far, so trees, buildings and lamps must
    // come before this call. Vehicles are parked after it and get no reflection.
    PaintReflection(p, Painter(p), Ground, 0.9f);
}

void Trees(Painter& p) {
    for (int i = 0; i < 60; i++) {
        const float x = float(i) * 19.5f,
                    h = 26 + 16 * std::sin(float(i) * 1.7f) + 9 * std::sin(float(i) * 0.6f);
        // The foot lies 0.6 h below Ground; the asphalt painted later covers it and leaves a
        // straight base line.
        p.Ellipse(x, Ground + h * 0.4f, 21, h, H("#151626"));
    }
}

void Park(Painter& p, int32_t body, std::string_view paint, int32_t w, int32_t x, float y = Ground - 22) {
    const Painter vehicle = PaintVehicle(body, H(paint), w, w * 9 / 16);
    int32_t low = 0;  // its lowest row that holds more than its shadow
    for (int32_t row = 0; row < vehicle.H && low == 0; row++)
        for (int32_t column = 0; column < vehicle.W; column++)
            if (vehicle.Px[size_t(column + row * vehicle.W)].a > 0.97f) low = row;
    // Puts the row found above, not the picture's edge, at y: with low at 12 and y at 74 the
    // picture starts at row 62. If no pixel is solid enough, low stays 0.
    Over(p, vehicle, x, int32_t(y) - low);
}

void Floodlight(Painter& p, float x, float top) {
    p.Box(x, (Ground + top) / 2, 2.5f, (top - Ground) / 2, 1, H("#2B303B"));
    p.Poly({{x - 16, top}, {x + 16, top}, {x + 150, Ground - 60}, {x - 150, Ground - 60}},
           H("#FFE3AE", 0.07f));
    p.BoxGrad(x, top + 3, 19, 5, 2, H("#FFF6DC"), H("#E9B65C"));
    p.SoftBlob(x, top, 70, H("#FFE3AE", 0.85f));
}

// A guarded yard

void Fence(Painter& p) {
    for (float x = 6; x < float(Wide); x += 9) p.Line(x, Ground, x, Ground + 52, 1.2f, H("#8A93A6", 0.5f));
    for (float y : {Ground + 6, Ground + 48}) p.Line(0, y, float(Wide), y, 2.4f, H("#9AA3B5", 0.7f));
    // Posts come after the rails to cover them, and rise to Ground + 61, nine above the pickets.
    for (float x = 0; x < float(Wide); x += 108)
        p.BoxGrad(x, Ground + 29, 3.5f, 32, 1, H("#AAB3C4"), H("#4B5262"));
}

void Gatehouse(Painter& p, float x) {
    p.BoxGrad(x, Ground + 42, 52, 46, 3, H("#E7E3DA"), H("#8F8B86"));
    p.BoxGrad(x, Ground + 92, 62, 6, 2, H("#FF7A1A"), H("#B4480A"));
    p.BoxGrad(x - 12, Ground + 52, 30, 20, 2, H("#FFF1C4"), H("#F0B04A"));
    p.SoftBlob(x - 12, Ground + 52, 74, H("#FFCF7A", 0.6f));
    p.BoxGrad(x + 34, Ground + 34, 12, 36, 1, H("#5B6272"), H("#363B47"));
    // Twelve pieces, 22 wide and 22 apart, join into one boom from x - 59 to x - 323; the post
    // drawn next hides its right end.
    for (int i = 0; i < 12; i++)
        p.Box(x - 70 - 22 * float(i), Ground + 34, 11, 3.5f, 0, i % 2 ? H("#F4F4F4") : H("#E5383B"));
    p.BoxGrad(x - 62, Ground + 18, 7, 22, 2, H("#FFB02E"), H("#9A5C08"));
}

void Yard(Painter& p) {
    Trees(p);
    Fence(p);
    Gatehouse(p, 960);
    Floodlight(p, 350, 318);
    Floodlight(p, 740, 300);
    PaintAsphalt(p);
    Park(p, Truck, "#D9622B", 330, 20);
    Park(p, Bus, "#E9ECF2", 370, 345);
}

// A garage with boxes

void Gate(Painter& p, float x, bool open) {
    constexpr float half = 76, height = 146;
    const float middle = Ground + height / 2;
    // Drawn first, 7 wider and 5 higher on each side, so that it stays visible as a frame.
    p.Box(x, middle, half + 7, height / 2 + 5, 3, H("#2A2F3A"));
    if (open) {
        p.BoxGrad(x, middle, half, height / 2, 1, H("#FFE6AE"), H("#C97C2C"));
        for (float shelf : {38.0f, 70.0f, 102.0f})
            p.Line(x - 70, Ground + shelf, x - 34, Ground + shelf, 3, H("#7A4A1C"));
        p.SoftBlob(x, middle, 190, H("#FFC871", 0.38f));
        return;
    }
    p.BoxGrad(x, middle, half, height / 2, 1, H("#FF8A33"), H("#B84E10"));
    for (float y = Ground + 14; y < Ground + height; y += 14)
        p.Line(x - half, y, x + half, y, 1.5f, H("#7A3006", 0.7f));
    for (float window : {-44.0f, 0.0f, 44.0f})
        p.BoxGrad(x + window, Ground + 112, 16, 8, 2, H("#BFD6EE"), H("#58708C"));
}

void Garage(Painter& p) {
    p.BoxGrad(float(Wide) / 2, Ground + 108, float(Wide) / 2 - 34, 108, 3, H("#59657C"), H("#2F3747"));
    p.BoxGrad(float(Wide) / 2, Ground + 218, float(Wide) / 2 - 24, 9, 2, H("#8D9AB2"), H("#46516A"));
    p.BoxGrad(float(Wide) / 2, Ground + 190, float(Wide) / 2 - 34, 7, 0, H("#FF8A33"), H("#C4550F"));
    for (int i = 0; i < 5; i++) {
        const float x = 150 + 205 * float(i);
        // Gates stand at 150, 355, 560, 765 and 970. The second and fourth are open, and the
        // vehicles below are parked in front of those two.
        Gate(p, x, i == 1 || i == 3);
        p.Box(x, Ground + 170, 12, 3, 1, H("#FFF1CC"));
        p.SoftBlob(x, Ground + 166, 46, H("#FFE3AE", 0.7f));
    }
    PaintAsphalt(p);
    Park(p, Tractor, "#2F6BD8", 350, 182);
    Park(p, Bus, "#F3C531", 360, 620);
}

// A terminal

void Dock(Painter& p, float x) {
    p.Box(x, Ground + 50, 33, 40, 2, H("#14171E"));
    p.BoxGrad(x, Ground + 52, 26, 34, 1, H("#FFE9BC"), H("#D08A3A"));
    p.SoftBlob(x, Ground + 52, 66, H("#FFC871", 0.32f));
    for (float side : {-33.0f, 33.0f}) p.Box(x + side, Ground + 20, 4, 12, 1, H("#F2C230"));
}

void ControlRoom(Painter& p, float x) {
    p.BoxGrad(x, Ground + 110, 62, 110, 3, H("#C9D2E0"), H("#5C677C"));
    for (float floor : {60.0f, 108.0f})
        for (float window : {-36.0f, 0.0f, 36.0f})
            p.BoxGrad(x + window, Ground + floor, 13, 14, 1, H("#FFE6AE"), H("#C98A3E"));
    // The cab is wider than the shaft, 84 against 62, and painted after it, so it seems to jut
    // out.
    p.BoxGrad(x, Ground + 186, 84, 30, 5, H("#2B3547"), H("#141A26"));
    p.BoxGrad(x, Ground + 186, 76, 20, 3, H("#9FE3FF"), H("#2F7FA6"));
    p.SoftBlob(x, Ground + 186, 130, H("#7FD4FF", 0.5f));
    p.Line(x + 40, Ground + 214, x + 40, Ground + 262, 3, H("#8D9AB2"));
    p.SoftBlob(x + 40, Ground + 262, 20, H("#FF4D4D"));
    p.Circle(x + 40, Ground + 262, 3.5f, H("#FF8A8A"));
}

void Terminal(Painter& p) {
    Trees(p);
    p.BoxGrad(420, Ground + 76, 440, 76, 3, H("#E9EDF4"), H("#8C96A8"));
    p.BoxGrad(420, Ground + 138, 440, 9, 0, H("#FF8A33"), H("#D25E14"));
    p.BoxGrad(420, Ground + 154, 448, 5, 1, H("#5C677C"), H("#3B4456"));
    for (int i = 0; i < 8; i++) Dock(p, 46 + 102 * float(i));
    ControlRoom(p, 960);
    Floodlight(p, 848, 330);
    PaintAsphalt(p);
    // Over drops the columns that fall outside the picture, so a negative x leaves the truck
    // partly out of view.
    Park(p, Truck, "#F2F4F8", 290, -60);
    // Each tractor is 330 wide and starts 300 after the one before, so it covers 30 columns of its
    // neighbour: the order decides which stands in front.
    Park(p, Tractor, "#C8312B", 330, 200);
    Park(p, Tractor, "#E9ECF2", 330, 500);
    Park(p, Tractor, "#1F7A4C", 330, 800);
}

}  // namespace

Painter PaintDepot(int32_t type) {
    Painter p(Wide, High);
    PaintSky(p);
    // Any type other than 0 and 1 gives the terminal.
    type == 0 ? Yard(p) : type == 1 ? Garage(p) : Terminal(p);
    return p;
}
