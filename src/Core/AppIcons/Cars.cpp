// Cars, lorries, plates and the races.
#include "Core/AppIcons/Designs.h"
#include "Core/Icons.h"

// A garage with a roller door.
void AppIcons::Garage(Painter& p, Color) {
    // Boxes are given by centre and half size, and y grows upward. The walls reach up to 76 + 36 =
    // 112 and the roof starts at 104, so the two white shapes overlap without a seam.
    p.Poly({{40, 104}, {96, 150}, {152, 104}}, White, 6);
    p.Box(96, 76, 46, 36, 6, White);
    // Slats 8 high at steps of 14 leave white gaps of 6 between them.
    for (float y : {52.0f, 66.0f, 80.0f, 94.0f}) p.Box(96, y, 34, 4, 2, H("#E07A12"));
}

void AppIcons::Taxi(Painter& p, Color glyph) {
    // The squares are 24 wide and 48 apart, and the second row is shifted by 24. The rows meet at
    // y = 141 (150 - 9 and 132 + 9), so the squares touch at their corners like a chequerboard.
    for (float x : {36.0f, 84.0f, 132.0f}) p.Box(x, 150, 12, 9, 2, glyph);
    for (float x : {60.0f, 108.0f, 156.0f}) p.Box(x, 132, 12, 9, 2, glyph);
    Icons::Draw(p, Ic::Taxi, 46, 20, 100.0f / 96, glyph, 9);
}

// A wrench.
void AppIcons::Sto(Painter& p, Color) {
    p.Line(52, 52, 116, 116, 22, White);
    // The head is a full disc at first; the red stroke painted next runs from its middle outward
    // and opens the jaw. Red close to the background makes the stroke and the small discs look
    // like holes, so they must follow the white.
    p.Circle(128, 128, 34, White);
    p.Line(130, 130, 160, 160, 22, H("#E2342A"));
    p.Circle(128, 128, 12, H("#D92B21"));
    p.Circle(52, 52, 8, H("#D92B21"));
}

// A lorry on the road, a price tag hanging from its cab.
void AppIcons::VodivOvod(Painter& p, Color glyph) {
    // Painted from back to front: glow, road, shadow, box, cab, wheels, and the tag last.
    p.SoftBlob(150, 150, 70, White.WithAlpha(0.22f));
    p.Box(96, 30, 96, 14, 0, glyph.WithAlpha(0.55f));
    for (int i = 0; i < 6; i++) p.Box(14 + 34 * float(i), 30, 9, 2, 1, White.WithAlpha(0.7f));
    p.Ellipse(96, 46, 82, 6, Black.WithAlpha(0.28f));

    p.BoxGrad(66, 92, 50, 34, 5, White, H("#D5E3C4"));
    for (int i = 0; i < 8; i++) p.Box(24 + 12 * float(i), 92, 1.2f, 30, 0.6f, H("#7A9A5A", 0.35f));
    p.Box(66, 124, 50, 2, 1, H("#A3BF85"));
    p.Box(66, 56, 48, 3, 1, H("#2B3A1C"));
    p.Box(66, 84, 50, 5, 0, H("#4D8A0C"));

    // The slanted edge from (150, 122) to (170, 96) is the windscreen side; the window below
    // repeats that slant a little further in.
    p.PolyGrad({{120, 52}, {120, 122}, {150, 122}, {170, 96}, {172, 52}}, H("#334155"), H("#0F172A"), 4);
    p.PolyGrad({{128, 96}, {128, 116}, {148, 116}, {164, 96}}, H("#BAE6FD"), H("#3B82F6"), 2);
    p.Line(132, 112, 140, 104, 2, White.WithAlpha(0.6f));
    p.Box(146, 74, 22, 2, 1, White.WithAlpha(0.15f));
    p.Box(171, 62, 3, 6, 1.5f, H("#FFF7D6"));
    p.SoftBlob(176, 62, 14, H("#FFF7D6", 0.55f));
    p.Box(118, 70, 2, 18, 1, H("#94A3B8"));
    // Two wheels under the box and one under the cab, painted after both so that the tyres, whose
    // tops are at 65, cover the lower edges of the bodywork.
    for (float x : {34.0f, 60.0f, 148.0f}) {
        p.Circle(x, 52, 13, H("#0B0F14"));
        p.Circle(x, 52, 7, H("#CBD5E1"));
        p.Circle(x, 52, 3, H("#475569"));
    }

    // The string runs from the upper front corner of the cab to (160, 140), where the hole of the
    // tag is painted later. The tag covers the string's end, so moving one point means moving the
    // other.
    p.Line(150, 122, 160, 140, 1.6f, glyph.WithAlpha(0.8f));
    std::vector<Point> tag = {{156, 138}, {166, 148}, {186, 128}, {176, 118}, {164, 118}, {156, 126}};
    Point along = Polar(0, 0, 1, 20);  // turned by 20° about its middle, then lifted
    for (Point& v : tag) {
        // The offsets are taken before the corner is overwritten. With cos 20° = 0.94 and sin 20°
        // = 0.34 the corner (156, 138) has offsets -14 and 6 and lands near (154.8, 146.8), the
        // lift of 14 included.
        float dx = v.x - 170, dy = v.y - 132;
        v = {170 + dx * along.x - dy * along.y, 132 + dx * along.y + dy * along.x + 14};
    }
    p.PolyGrad(tag, H("#FDE68A"), H("#D97706"), 3);
    p.Circle(160, 140, 2.6f, H("#7C4A03"));
    Color rouble = H("#5A3200");
    // Stem, bowl and bar are placed by hand to lean with the turned tag; they don't follow if its
    // angle changes.
    p.Line(172, 138, 176, 152, 2.4f, rouble);
    p.Arc(178, 149, 4, 2.4f, -80, 110, rouble);
    p.Line(170, 142, 178, 141, 2, rouble);
}

namespace {

// The gold car of the showroom.
void PaintShowCar(Painter& p, Engine::Color glyph) {
    using namespace AppIcons;
    // The body is a closed outline with a flat bottom at y = 70. The wheels, 16 in radius about y
    // = 72, are painted later and cover that edge.
    p.PolyGrad({{24, 70},
                {23, 86},
                {40, 93},
                {68, 97},
                {90, 111},
                {114, 111},
                {136, 98},
                {160, 93},
                {169, 84},
                {168, 70}},
               H("#FFF0B0"), H("#A8781E"), 5);
    p.Line(30, 87, 160, 89, 2.2f, White.WithAlpha(0.55f));
    p.PolyGrad({{75, 97}, {92, 107}, {112, 107}, {128, 97}}, H("#3A4466"), H("#0B0F1C"), 3);
    p.Line(101, 97, 102, 107, 3, H("#C9A23E"));
    p.Line(88, 103, 97, 106, 1.6f, White.WithAlpha(0.35f));
    p.Box(163, 86, 5, 2.5f, 2, White);
    p.SoftBlob(170, 86, 12, H("#FFF7D6", 0.6f));
    p.Box(27, 82, 3, 3, 1.5f, H("#FF3B3B"));
    for (float x : {56.0f, 136.0f}) {
        p.Circle(x, 72, 16, H("#0A0B10"));
        p.Circle(x, 72, 10, H("#C9CED8"));
        p.Circle(x, 72, 7.5f, H("#3A3F4C"));
        // Five spokes, 72° apart, reach 8 from the middle while the dark disc ends at 7.5, so they
        // touch the bright rim. The hub painted next hides the point where they meet.
        for (int i = 0; i < 5; i++) Spoke(p, x, 72, 0, 8, float(72 * i), 2.4f, H("#D9DEE8"));
        p.Circle(x, 72, 2.6f, glyph);
    }
}

}  // namespace

// A car on a turntable under a spotlight.
void AppIcons::Showroom(Painter& p, Color glyph) {
    // The beam is 160 wide at its foot, from 16 to 176, exactly the width of the turntable below.
    p.PolyGrad({{78, 192}, {114, 192}, {176, 58}, {16, 58}}, H("#FFF3C4", 0.02f), H("#FFF3C4", 0.16f));
    p.Circle(96, 186, 10, H("#FFF3C4", 0.55f));
    p.SoftBlob(96, 182, 26, H("#FFE9A0", 0.35f));

    // The gold ellipse and the dark one over it share their top at y = 71, but their bottoms are
    // at 37 and 41. So the gold shows as a rim 4 thick at the front and vanishes at the back.
    p.Ellipse(96, 54, 80, 17, glyph.WithAlpha(0.75f));
    p.Ellipse(96, 56, 78, 15, H("#14182A"));
    p.Ellipse(96, 58, 70, 11, White.WithAlpha(0.06f));
    // The contact shadow spans y 56 to 66, and the tyres of PaintShowCar end at 72 - 16 = 56, so
    // the car stands on it.
    p.Ellipse(96, 61, 64, 5, Black.WithAlpha(0.6f));
    PaintShowCar(p, glyph);

    Art::Sparkle(p, 150, 146, 11, glyph);
    Art::Sparkle(p, 42, 134, 7, glyph);
    Art::Sparkle(p, 160, 122, 5, glyph);
}

// A waving chequered flag.
void AppIcons::Race(Painter& p, Color glyph) {
    // Each higher streak ends 6 further left and is more opaque, from 0.25 up to 0.61.
    for (int j = 0; j < 4; j++) {
        float y = 70 + 14 * float(j);
        p.Line(22, y, 70 - 6 * float(j), y, 4, glyph.WithAlpha(0.25f + 0.12f * float(j)));
    }
    p.Line(62, 34, 82, 160, 7, H("#CBD5E1"));
    // Takes the number of a column edge, not of a cell. Neighbouring cells ask for the same edge
    // and get the same height, so the wave opens no gaps between them.
    auto lift = [](int edge) { return 8 * std::sin(5 * float(edge) / 6); };
    for (int j = 0; j < 6; j++)
        for (int k = 0; k < 4; k++) {
            // Cell (0, 0) spans x 80 to 94 and y 158 to 143. Its left side is lifted by 0 and its
            // right side by 8 sin(5/6), about 5.9.
            float x0 = 80 + 14 * float(j), x1 = x0 + 14, top = 158 - 15 * float(k), bottom = top - 15;
            p.Poly({{x0, top + lift(j)},
                    {x1, top + lift(j + 1)},
                    {x1, bottom + lift(j + 1)},
                    {x0, bottom + lift(j)}},
                   (j + k) % 2 ? H("#0B0F14") : White, 0.6f);
        }
    p.Arc(96, 96, 72, 4, 200, 340, glyph.WithAlpha(0.85f));
}

// A car brand's badge: wings, a factory and a star on a shield.
void AppIcons::MyBrand(Painter& p, Color glyph) {
    p.PolyGrad({{56, 150}, {136, 150}, {136, 98}, {96, 40}, {56, 98}}, H("#F7E3A0"), H("#A8781E"), 6);
    // The smaller dark shield leaves the gold one showing as a border, 8 wide at the sides.
    p.PolyGrad({{64, 142}, {128, 142}, {128, 100}, {96, 52}, {64, 100}}, H("#24304F"), H("#0B1020"), 4);
    for (int j = 0; j < 3; j++) {
        float in = 3 * float(j), y = 118 - 9 * float(j);
        // The two feathers mirror each other about x = 96, as 70 + 122 = 192. Their inner ends at
        // 92 and 100 are hidden by the disc painted afterwards.
        p.Line(70 + in, y, 92, 104, 3, glyph);
        p.Line(122 - in, y, 100, 104, 3, glyph);
    }
    p.Circle(96, 104, 7, glyph);
    // The jagged upper edge, switching between 90 and 84, is the saw-tooth roof.
    p.Poly({{74, 78},
            {74, 90},
            {84, 84},
            {84, 90},
            {94, 84},
            {94, 90},
            {104, 84},
            {104, 90},
            {118, 90},
            {118, 78}},
           glyph.WithAlpha(0.85f), 0.5f);
    p.Poly(Painter::StarPoints(96, 130, 10, 4.5f), glyph, 0.5f);
}

// A licence plate.
void AppIcons::Plates(Painter& p, Color) {
    Color ink = H("#1A1A1A");
    p.Box(98, 90, 66, 26, 8, Black.WithAlpha(0.25f));
    p.Box(96, 96, 66, 26, 8, ink);
    // Half sizes smaller by 4 than the ink box leave a dark border of 4 all round.
    p.BoxGrad(96, 96, 62, 22, 6, White, H("#DCE0E6"));
    p.Box(142, 96, 1.6f, 18, 0, ink);
    // The three bars are 3.2 high at steps of 3, so they overlap slightly and no plate shows
    // between them.
    p.Box(152, 89, 6, 1.6f, 0, H("#D52B1E"));
    p.Box(152, 92, 6, 1.6f, 0, H("#1C57C9"));
    p.Box(152, 95, 6, 1.6f, 0, White);
    p.Box(52, 96, 6, 9, 2, ink);
    for (float x : {72.0f, 92.0f, 112.0f}) p.Box(x, 96, 6, 12, 2, ink);
}
