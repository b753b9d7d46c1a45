// The crimes of the phone's underworld and their tools: small scenes at night, each in the light of one lamp.
#include "cars.h"
#include "pictures.h"

namespace {

using Engine::Black;

// The scenes are written in plain pixels for this size, with 96 as the middle; another value would
// not scale them.
constexpr int32_t Size = 192;
using Scene = void(Painter& p);
using ::H;

// Stands beside the global H, which the using above brings in: without it this one would hide the
// version with a single argument.
Color H(std::string_view hex, float alpha) { return Painter::Hex(hex).WithAlpha(alpha); }

// A rounded tile: night above, wet ground below, and the lamp's colour between them.
Painter Tile(std::string_view lamp, Scene* scene) {
    // Boxes are given by their centre and half their size, so 96, 96, 96, 96 is the whole tile.
    // The scene may paint beyond the rounded corners, which is why KeepBox comes last, after the
    // outline.
    Painter p(Size, Size);
    p.BoxGrad(96, 96, 96, 96, 40, H("#1B2614"), H("#060804"));
    p.SoftBlob(96, 120, 120, H(lamp).WithAlpha(0.85f));
    p.Fill([](float, float y) { return y - 46; }, H("#040603").WithAlpha(0.55f), 0, 0, Size, 46, 8);
    p.SoftBlob(96, 34, 70, H(lamp).WithAlpha(0.2f));
    scene(p);
    p.BoxOutline(96, 96, 94, 94, 38, 2.5f, White.WithAlpha(0.13f));
    p.KeepBox(96, 96, 96, 96, 40);
    return p;
}

// Pieces

void ShadowOn(Painter& p, float x, float y, float w) {
    p.Ellipse(x, y, w, w * 0.13f, Black.WithAlpha(0.5f), 8);
}

// The picture is 16 to 9, rounded down: a width of 250 gives a height of 140. The car itself takes
// nine tenths of the width and sits in the middle of that height.
void ParkedCar(Painter& p, int32_t body, std::string_view paint, int32_t w, int32_t x, int32_t y) {
    Over(p, PaintVehicle(body, H(paint), w, w * 9 / 16), x, y);
}

// x and y are the middle of the can, which is 64 wide and 88 high. Handle and spout stand above
// that, up to y + 58, and the shadow lies at y - 46.
void Canister(Painter& p, float x, float y) {
    ShadowOn(p, x, y - 46, 42);
    p.BoxGrad(x, y, 32, 44, 7, H("#E5484D"), H("#7A1216"));
    p.BoxGrad(x, y - 4, 24, 32, 5, H("#C9343A"), H("#8E1A1F"));
    for (float way : {-1.0f, 1.0f})
        p.Line(x - 19 * way, y - 30, x + 19 * way, y + 22, 5, H("#F4797D", 0.75f));
    p.Line(x - 18, y + 54, x + 12, y + 54, 7, H("#A3262B"));
    p.Line(x - 18, y + 44, x - 18, y + 54, 7, H("#A3262B"));
    p.Line(x + 12, y + 44, x + 12, y + 54, 7, H("#A3262B"));
    p.BoxGrad(x + 25, y + 50, 7, 8, 2, H("#E8E3D0"), H("#8F8A76"));
}

// The wide dark stroke stays visible on both sides of the thin one and makes the hose look round.
void Hose(Painter& p, const Points& way, Color c) {
    Stroke(p, Curve(way), 8, Times(c, 0.45f));
    Stroke(p, Curve(way), 4, c);
}

// A long tool from one end to the other, lit from above.
void Rod(Painter& p, Point a, Point b, float thick, std::string_view light, std::string_view dark) {
    p.Line(a.x + 2, a.y - 3, b.x + 2, b.y - 3, thick + 2, Black.WithAlpha(0.35f));
    p.Line(a.x, a.y, b.x, b.y, thick, H(dark));
    // The shift goes up whichever way the tool points, so all of them are lit from the same side.
    // For a thickness of 12 the bright strip is 5.4 wide and 2.16 above the middle, still within
    // the dark one.
    const Point shift{0, thick * 0.18f};
    p.Line(a.x + shift.x, a.y + shift.y, b.x + shift.x, b.y + shift.y, thick * 0.45f, H(light));
}

// t runs from 0 at the grip to 1 at the end. The handle is a rod up to 0.45; from there a row of
// overlapping circles grows from a radius of about 5 to 13, since a line has the same thickness
// throughout.
void Bat(Painter& p, Point grip, Point end) {
    const Point way = end - grip;
    auto at = [&](float t) { return grip + way * t; };
    Rod(p, grip, at(0.45f), 9, "#E2B77A", "#8A5A28");
    for (float t = 0.45f; t <= 1; t += 0.03f) {
        const float r = 5 + 8 * Smooth(0.4f, 0.9f, t);
        p.Circle(at(t).x, at(t).y, r, H("#8A5A28"));
    }
    // A loop of its own: within the first one each dark circle would cover the highlight of the
    // circle before it.
    for (float t = 0.45f; t <= 1; t += 0.03f) {
        const float r = 2 + 5 * Smooth(0.4f, 0.9f, t);
        p.Circle(at(t).x - 1, at(t).y + 3, r, H("#E2B77A"));
    }
    for (float t : {0.02f, 0.08f, 0.14f, 0.2f}) p.Circle(at(t).x, at(t).y, 5.5f, H("#2B2B2E"));
    p.Circle(grip.x, grip.y, 7.5f, H("#C08A48"));
}

void Paper(Painter& p, float x, float y, float w, float h, std::string_view top, std::string_view bottom) {
    p.Box(x + 3, y - 4, w, h, 5, Black.WithAlpha(0.4f), 6);
    p.BoxGrad(x, y, w, h, 5, H(top), H(bottom));
}

// `from` is the middle of the arcs in degrees, 90 being up, and each spans 84. Radii go 14, 27, 40
// and alpha 0.95, 0.7, 0.45, so a count above 4 would bring the alpha below zero.
void Waves(Painter& p, float x, float y, float from, std::string_view c, int count = 3) {
    for (int i = 0; i < count; i++)
        p.Arc(x, y, 14 + 13 * float(i), 5, from - 42, from + 42, H(c).WithAlpha(0.95f - 0.25f * float(i)));
}

void Banknotes(Painter& p, float x, float y) {
    for (int i = 0; i < 4; i++) {
        // Each bundle is 24 high but only 9 above the last, so they are painted from the bottom up
        // and each leaves a strip of the one below it. Every other one sits 3 to the right.
        const float lift = 9 * float(i);
        p.BoxGrad(x + float(i % 2) * 3, y + lift, 46, 12, 3, H("#8FCB7A"), H("#3C7A36"));
        p.BoxOutline(x + float(i % 2) * 3, y + lift, 46, 12, 3, 1.5f, H("#204A1E", 0.8f));
    }
    // The band spans the stack from its lower edge at y - 12 to y + 42, which is 3 above the top
    // bundle.
    p.Box(x + 2, y + 15, 11, 27, 2, H("#E9E4CF"));
}

// Crimes

void Petrol(Painter& p) {
    ParkedCar(p, 3, "#3E5C76", 250, 30, 20);
    // The hose ends inside the outline of the can, and the can, painted after it, hides the loose
    // end.
    Hose(p, {{146, 84}, {128, 112}, {104, 100}, {88, 92}}, H("#6FBF73"));
    Canister(p, 64, 66);
}

void Ram(Painter& p) {
    ParkedCar(p, 0, "#A7ADB5", 230, -34, 14);
    // Cracks run from the point of impact at 92, 106; the hole covers the place where they meet.
    // The bat comes last and ends just beside it.
    for (Point to : {Point{70, 118}, {112, 126}, {116, 92}, {78, 88}, {96, 130}, {62, 102}})
        p.Line(92, 106, to.x, to.y, 2, White.WithAlpha(0.85f));
    p.Circle(92, 106, 6, H("#0B0D10"));
    p.SoftBlob(92, 106, 26, White.WithAlpha(0.35f));
    Bat(p, {174, 166}, {104, 116});
}

void Kiosk(Painter& p) {
    ShadowOn(p, 96, 38, 72);
    p.BoxGrad(96, 82, 62, 44, 4, H("#4A5648"), H("#1C221B"));
    p.BoxGrad(86, 88, 42, 22, 3, H("#FFE9A8"), H("#E0A13A"));
    p.SoftBlob(86, 88, 52, H("#FFD58A", 0.55f));
    for (float x : {58.0f, 72.0f, 86.0f, 100.0f, 114.0f}) p.Box(x, 80, 4.5f, 9, 2, H("#7A3B1A"));
    p.Box(86, 88, 1.5f, 22, 0, H("#3A2A12"));
    p.BoxGrad(146, 76, 9, 34, 2, H("#2C352B"), H("#12170F"));
    // A stripe is 17.5 wide at the top and 21.5 at the bottom, so each laps 4 over the one before
    // and the awning flares without gaps. Eight of them reach from 26 to 166.
    for (int i = 0; i < 8; i++)
        p.PolyGrad({{26 + 17.5f * float(i), 146},
                    {43.5f + 17.5f * float(i), 146},
                    {45.5f + 17.5f * float(i), 122},
                    {24 + 17.5f * float(i), 122}},
                   i % 2 ? H("#F2F0E6") : H("#E5484D"), i % 2 ? H("#B9B5A3") : H("#8E1A1F"));
}

void Papers(Painter& p) {
    Paper(p, 82, 92, 46, 60, "#F6F3E6", "#CFC9B0");
    Paper(p, 106, 88, 46, 60, "#E9F0FA", "#B9C6DA");
    p.BoxGrad(106, 130, 36, 6, 2, H("#3B6FD6"), H("#274C9A"));
    // These lines and the stamp belong to the second sheet, which covers most of the first; they
    // have to move along with it.
    for (float y : {112.0f, 100.0f, 88.0f}) p.Line(74, y, 136, y, 3, H("#7C8AA3", 0.75f));
    p.Ring(122, 58, 17, 4, H("#D6336C", 0.9f));
    p.Poly(Painter::StarPoints(122, 58, 9, 4), H("#D6336C", 0.9f));
    Rod(p, {70, 50}, {100, 80}, 7, "#FFE08A", "#9A6A10");
}

void YardCar(Painter& p) {
    p.Box(154, 124, 3, 50, 1, H("#30382C"));
    p.SoftBlob(150, 168, 40, H("#FFE9A8", 0.9f));
    // The cone of the street lamp is painted before the car, so the car stands in front of the
    // light.
    p.Poly({{142, 166}, {160, 166}, {192, 40}, {96, 40}}, H("#FFE9A8", 0.1f));
    ParkedCar(p, 3, "#7A8B6F", 190, 2, 12);
    p.Ring(54, 140, 13, 6, H("#FFD35A"));
    p.Line(66, 134, 98, 118, 7, H("#FFD35A"));
    p.Line(86, 124, 82, 114, 6, H("#FFD35A"));
    p.Line(95, 119, 91, 109, 6, H("#FFD35A"));
}

void PremiumCar(Painter& p) {
    ParkedCar(p, 2, "#1C1C1E", 196, -2, 10);
    Waves(p, 92, 122, 90, "#7FE3F5");
    p.BoxGrad(92, 116, 10, 7, 3, H("#DDF8FF"), H("#3BA7C2"));
}

void Collectors(Painter& p) {
    ParkedCar(p, 4, "#2F6B3B", 210, -30, 24);
    ShadowOn(p, 138, 30, 34);
    p.BoxGrad(138, 58, 30, 28, 18, H("#E6CF9A"), H("#8E6F35"));
    p.Poly({{126, 84}, {150, 84}, {158, 100}, {118, 100}}, H("#CDB27A"), 3);
    p.Line(122, 85, 154, 85, 6, H("#6B4F1F"));
    // Stem, half circle and crossbar form the sign on the sack. The arc has its centre 8 below the
    // top of the stem and a radius of 8, so it closes exactly there.
    p.Line(132, 44, 132, 72, 5, H("#4A3512"));
    p.Arc(139, 64, 8, 5, -90, 90, H("#4A3512"));
    p.Line(126, 52, 144, 52, 4, H("#4A3512"));
}

// Tools

void CanisterTool(Painter& p) {
    Hose(p, {{120, 138}, {150, 150}, {164, 112}, {140, 76}, {160, 48}}, H("#6FBF73"));
    Canister(p, 84, 86);
}

void BatTool(Painter& p) { Bat(p, {42, 44}, {150, 152}); }

void Balaclava(Painter& p) {
    ShadowOn(p, 96, 30, 52);
    p.BoxGrad(96, 94, 46, 64, 44, H("#4B4F58"), H("#14161A"));
    p.BoxGrad(96, 106, 34, 13, 13, H("#F0C7A0"), H("#B98558"));
    for (float x : {80.0f, 112.0f}) {
        p.Ellipse(x, 106, 8, 5.5f, White);
        p.Circle(x, 106, 4, H("#22301E"));
    }
    p.Ellipse(96, 70, 15, 5, H("#08090B"));
}

void Crowbar(Painter& p) {
    Rod(p, {52, 46}, {134, 128}, 12, "#FF8A80", "#9A1B1B");
    // Starts where the rod ends and repeats its thickness and dark colour, so that shaft and hook
    // look like one piece. The light stroke below is raised by 2, about as much as the rod's own.
    Stroke(p, Curve({{134, 128}, {148, 146}, {140, 162}, {122, 158}}), 12, H("#9A1B1B"));
    Stroke(p, Curve({{134, 130}, {146, 147}, {139, 160}, {123, 158}}), 5, H("#FF8A80"));
    p.Poly({{44, 46}, {58, 36}, {64, 50}, {54, 56}}, H("#C7CCD3"), 2);
    p.Poly({{118, 164}, {112, 152}, {126, 152}}, H("#C7CCD3"), 3);
}

void Picks(Painter& p) {
    p.Ring(60, 142, 22, 7, H("#C7CCD3"));
    struct Pick {
        Point end;
        float hook;
    };
    // The sign of `hook` bends the tip up or down, and neighbours take turns.
    for (Pick pick : {Pick{{150, 138}, 8}, {{148, 100}, -9}, {{126, 62}, 9}, {{88, 44}, -8}}) {
        Rod(p, {66, 130}, pick.end, 7, "#F2F5F8", "#6C7480");
        p.Line(pick.end.x, pick.end.y, pick.end.x + 6, pick.end.y + pick.hook, 5, H("#F2F5F8"));
    }
    // Hides the point from which all four rods start, so it has to follow them.
    p.Circle(66, 130, 9, H("#3A3F47"));
}

void Relay(Painter& p) {
    ShadowOn(p, 86, 30, 44);
    p.BoxGrad(86, 72, 32, 42, 8, H("#4A515C"), H("#15181D"));
    p.BoxGrad(86, 86, 23, 16, 3, H("#9CF3C0"), H("#1E7A4A"));
    for (float x : {72.0f, 86.0f, 100.0f}) p.Circle(x, 54, 5, H("#8A93A1"));
    Rod(p, {104, 112}, {124, 160}, 6, "#E9EDF2", "#59606B");
    p.Circle(124, 160, 6, H("#E9EDF2"));
    Waves(p, 126, 156, -10, "#7FE3F5");
}

void Jammer(Painter& p) {
    ShadowOn(p, 96, 30, 56);
    p.BoxGrad(96, 62, 50, 30, 8, H("#535B49"), H("#171B12"));
    for (float x : {60.0f, 84.0f, 108.0f, 132.0f}) {
        Rod(p, {x, 92}, {x, 132}, 8, "#9AA38C", "#2B3024");
        p.Circle(x, 134, 5, H("#C9D2B8"));
    }
    p.Circle(66, 62, 7, H("#FF4D5E"));
    p.SoftBlob(66, 62, 22, H("#FF4D5E", 0.7f));
    for (float y : {54.0f, 62.0f, 70.0f}) p.Line(92, y, 130, y, 3, H("#0C0F09"));
    Waves(p, 96, 136, 90, "#E9EDF2", 2);
    // Drawn across the waves, hence after them: the signal is struck out.
    p.Line(74, 146, 122, 176, 6, H("#FF4D5E"));
}

void Printer(Painter& p) {
    ShadowOn(p, 96, 32, 62);
    // The printer covers the lower end of this sheet, which therefore seems to stick in it from
    // behind. The sheet at 58 is painted after the printer and comes out in front.
    Paper(p, 96, 138, 34, 26, "#F6F3E6", "#D5CFB8");
    p.BoxGrad(96, 88, 60, 34, 9, H("#5A616C"), H("#1B1E23"));
    p.Box(96, 104, 42, 4, 2, H("#0A0B0D"));
    p.Circle(142, 100, 4, H("#4ADE80"));
    Paper(p, 96, 58, 38, 24, "#F6F3E6", "#CFC9B0");
    for (float y : {66.0f, 58.0f}) p.Line(70, y, 104, y, 3, H("#8D8A7A"));
    p.CircleGrad(122, 54, 10, H("#B8F0FF"), H("#C58AF0"));
    p.Ring(122, 54, 6, 1.5f, White.WithAlpha(0.8f));
}

void Getaway(Painter& p) {
    // The streaks get shorter towards the top, with right ends at 40, 28 and 14, and lie behind
    // the car.
    for (float y : {64.0f, 76.0f, 90.0f}) p.Line(4, y, 40 - (y - 64), y, 3, White.WithAlpha(0.35f));
    ParkedCar(p, 0, "#1C1C1E", 182, 8, 24);
    p.SoftBlob(176, 66, 34, H("#FFF1C8", 0.9f));
}

void Scanner(Painter& p) {
    ShadowOn(p, 92, 28, 38);
    Rod(p, {70, 128}, {64, 172}, 8, "#8C94A0", "#23272D");
    p.BoxGrad(92, 80, 34, 52, 9, H("#4A515C"), H("#111317"));
    p.BoxGrad(92, 108, 25, 13, 3, H("#FFC27A"), H("#B35A12"));
    for (int i = 0; i < 5; i++) p.Line(72, 84 - 8 * float(i), 112, 84 - 8 * float(i), 3.5f, H("#07080A"));
    p.Circle(114, 138, 6, H("#C7CCD3"));
    Waves(p, 128, 128, 20, "#8EA8FF");
}

// Money made clean

void Laundry(Painter& p) {
    ShadowOn(p, 96, 30, 60);
    Banknotes(p, 92, 56);
    struct Bubble {
        float x, y, r;
    };
    // The bubbles are half transparent and go over the banknotes, which shine through. The small
    // glint lies about half a radius from the centre, up and to the left, and so stays within a
    // bubble of any size.
    for (Bubble b : {Bubble{58, 118, 17},
                     {92, 134, 24},
                     {130, 118, 18},
                     {70, 154, 11},
                     {120, 158, 13},
                     {148, 92, 10},
                     {40, 92, 9}}) {
        p.CircleGrad(b.x, b.y, b.r, H("#DDF6FF").WithAlpha(0.55f), H("#9FD8F0").WithAlpha(0.25f));
        p.Ring(b.x, b.y, b.r, 1.8f, White.WithAlpha(0.8f));
        p.Circle(b.x - b.r * 0.35f, b.y + b.r * 0.4f, b.r * 0.2f, White.WithAlpha(0.95f));
    }
}

// `name` becomes the file name of the tile and `lamp` the colour of its light.
struct Entry {
    const char *name, *lamp;
    Scene* scene;
};
// The order here is the order of the list that PaintStreet returns.
constexpr Entry Scenes[] = {
    {"crime_0", "#6FBF3A", Petrol},     {"crime_1", "#7FA8D9", Ram},
    {"crime_2", "#D99A3A", Kiosk},      {"crime_3", "#6E8FD9", Papers},
    {"crime_4", "#C9B04A", YardCar},    {"crime_5", "#3AA7C9", PremiumCar},
    {"crime_6", "#4FA35A", Collectors}, {"tool_0", "#6FBF3A", CanisterTool},
    {"tool_1", "#B98A4A", BatTool},     {"tool_2", "#6E7F9A", Balaclava},
    {"tool_3", "#B9504A", Crowbar},     {"tool_4", "#8A9AB0", Picks},
    {"tool_5", "#3AA7C9", Relay},       {"tool_6", "#A3B04A", Jammer},
    {"tool_7", "#8A7FD9", Printer},     {"tool_8", "#6E7F9A", Getaway},
    {"tool_9", "#D98A3A", Scanner},     {"wash_cash", "#4FC3A1", Laundry},
};

}  // namespace

// Paints all tiles anew at each call and keeps none; every scene gets a fresh Painter from Tile,
// so one cannot spoil another.
std::vector<std::pair<std::string, Painter>> PaintStreet() {
    std::vector<std::pair<std::string, Painter>> tiles;
    for (auto& entry : Scenes) tiles.emplace_back(entry.name, Tile(entry.lamp, entry.scene));
    return tiles;
}
