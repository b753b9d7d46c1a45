// Markets, auctions and goods.
#include "Core/AppIcons/Designs.h"

// A gavel striking its block.
void AppIcons::Auction(Painter& p, Color glyph) {
    // Later shapes cover earlier ones, so the block is painted from the floor up. Its box spans y
    // 34 to 46 and is as wide as both ellipses, 52 to each side, so the straight sides join the
    // round bottom and the round top into one drum.
    p.SoftBlob(110, 120, 78, H("#C084FC", 0.28f));
    p.Ellipse(72, 30, 60, 12, Black.WithAlpha(0.35f));
    p.Ellipse(70, 34, 52, 12, H("#3E1C08"));
    p.Box(70, 40, 52, 6, 0, H("#6B3416"));
    p.Ellipse(70, 50, 52, 13, H("#C27A3A"));
    p.Ellipse(68, 52, 40, 8, H("#E3A464"));
    p.Box(70, 37, 52, 1.6f, 0.8f, glyph.WithAlpha(0.85f));

    p.Arc(96, 74, 76, 4, 70, 118, White.WithAlpha(0.35f));
    p.Arc(96, 74, 64, 3, 76, 112, White.WithAlpha(0.2f));
    Art::Gavel(p, 96, 112, 1, 40, glyph);
    p.Line(120, 60, 132, 66, 3, glyph.WithAlpha(0.9f));
    p.Line(118, 50, 134, 48, 3, glyph.WithAlpha(0.75f));
    p.Line(22, 62, 12, 68, 3, glyph.WithAlpha(0.6f));
    Art::Sparkle(p, 156, 156, 10, glyph);
    Art::Sparkle(p, 36, 150, 6, glyph.WithAlpha(0.8f));
}

namespace {

// Spells LIVE in separate strokes, 14 high from y 160 to 174, around the same middle line, 167, as
// the white pill below it. The pill has to be painted first.
void PaintLive(Painter& p) {
    using namespace AppIcons;
    Color ink = H("#C8102E");
    auto stroke = [&](std::vector<Point> points) { p.PolyLine(points, 3.2f, ink); };
    stroke({{84, 174}, {84, 160}, {91, 160}});
    stroke({{96, 174}, {96, 160}});
    stroke({{101, 174}, {105.5f, 160}, {110, 174}});
    stroke({{115, 174}, {115, 160}});
    stroke({{115, 174}, {123, 174}});
    stroke({{115, 167}, {121, 167}});
    stroke({{115, 160}, {123, 160}});
}

}  // namespace

// A countdown dial with a gavel, on the air.
void AppIcons::LiveAuction(Painter& p, Color) {
    p.SoftBlob(96, 92, 80, H("#FF6B7D", 0.35f));
    p.Circle(96, 88, 58, H("#2A0710", 0.55f));
    p.Ring(96, 88, 58, 9, White.WithAlpha(0.16f));
    // Angles run counterclockwise from the right and y points up, so -150 to 90 lights two thirds
    // of the ring and ends at the top.
    p.Arc(96, 88, 58, 9, -150, 90, White);
    // The start of the arc, written out: 96 + 58 cos(-150°) is 45.77 and 88 + 58 sin(-150°) is 59.
    // Moving or resizing the ring means working out both again.
    p.Circle(45.770527f, 58.999996f, 8, White);
    p.Circle(45.770527f, 58.999996f, 4, H("#FF2D45"));
    // Ticks stand 30 degrees apart; i % 3 is 0 at 0, 90, 180 and 270 degrees, which get the
    // stronger white.
    for (int i = 0; i < 12; i++)
        Spoke(p, 96, 88, 44, 48, float(30 * i), 2.2f, White.WithAlpha(i % 3 ? 0.3f : 0.7f));
    Art::Gavel(p, 92, 98, 0.62f, 40, H("#FFE7A8"));

    p.Arc(96, 88, 76, 4, 150, 210, White.WithAlpha(0.55f));
    p.Arc(96, 88, 76, 4, -30, 30, White.WithAlpha(0.55f));
    p.Arc(96, 88, 87, 3, 158, 202, White.WithAlpha(0.28f));
    p.Arc(96, 88, 87, 3, -22, 22, White.WithAlpha(0.28f));

    p.Box(96, 165, 38, 14, 14, Black.WithAlpha(0.25f));
    p.Box(96, 167, 37, 13, 13, White);
    p.Circle(72, 167, 5.5f, H("#FF2D45"));
    p.SoftBlob(72, 167, 10, H("#FF2D45", 0.4f));
    PaintLive(p);
}

// An attaché case with a neon seam, on carbon fibre.
void AppIcons::BlackMarket(Painter& p, Color glyph) {
    Art::Carbon(p);
    p.SoftBlob(96, 96, 90, H("#16C978", 0.16f));
    p.Ellipse(96, 44, 76, 8, Black.WithAlpha(0.8f), 12);
    // The next box is 1.5 smaller on each side, so what stays visible of this one is a thin rim in
    // the glyph's colour.
    p.Box(96, 88, 72, 40, 7, glyph.WithAlpha(0.55f));
    p.BoxGrad(96, 88, 70.5f, 38.5f, 6, H("#26262A"), H("#060607"));
    p.Box(96, 108, 70.5f, 1.2f, 0, Black.WithAlpha(0.9f));
    p.Line(30, 109.8f, 162, 109.8f, 0.9f, White.WithAlpha(0.22f));
    for (float y : {66.0f, 78.0f, 90.0f}) p.Line(34, y, 158, y, 1, White.WithAlpha(0.05f));
    p.Line(30, 125.5f, 162, 125.5f, 1.2f, White.WithAlpha(0.3f));

    p.Box(96, 136, 19, 7, 4, H("#0A0A0B"));
    p.BoxGrad(96, 136, 17, 5, 3, H("#E6E9EE"), H("#6B717C"));
    p.Box(96, 136, 11, 2.2f, 1, H("#0A0A0B"));
    p.Box(77, 129, 4, 3, 1, H("#8A909A"));
    p.Box(115, 129, 4, 3, 1, H("#8A909A"));
    for (float x : {58.0f, 134.0f}) {
        p.Box(x, 108, 9, 6.5f, 1.5f, H("#2B1E06"));
        p.BoxGrad(x, 108, 7.5f, 5, 1.2f, H("#FFF1BD"), H("#A8761D"));
    }
    p.SoftBlob(96, 108, 46, glyph.WithAlpha(0.22f));
    // Spans x 66 to 126 and so just reaches the dark plates of the latches, which end at 67 and
    // begin again at 125.
    p.Box(96, 108, 30, 0.9f, 0, glyph.WithAlpha(0.95f));
}

// Four plain discs that don't touch, so their order doesn't matter. The closest two, blue and
// violet, have their centres 54 apart and radii of 30 and 15.
void AppIcons::Market(Painter& p, Color) {
    p.Circle(70, 120, 30, H("#00AAFF"));
    p.Circle(128, 128, 19, H("#97CF26"));
    p.Circle(122, 72, 25, H("#FF4053"));
    p.Circle(70, 66, 15, H("#965EEB"));
}

// A stall with a striped awning over a licence plate, and a coin.
void AppIcons::Rynok(Painter& p, Color) {
    Color ink = H("#1A1A1A");
    p.Box(98, 64, 62, 18, 8, Black.WithAlpha(0.25f));
    p.Box(48, 98, 4, 30, 2, White.WithAlpha(0.85f));
    p.Box(144, 98, 4, 30, 2, White.WithAlpha(0.85f));
    for (int j = 0; j < 5; j++) {
        // The step of 22.4 is twice the half width of 11.2, so the five stripes meet without gaps
        // from x 40 to 152. The circles sit on their lower edge, at y 124, and give each a round
        // end.
        float x = 51.2f + 22.4f * float(j);
        Color c = j % 2 ? White : H("#EF4444");
        p.Box(x, 138, 11.2f, 14, 0, c);
        p.Circle(x, 124, 11.2f, c);
    }
    p.Box(96, 156, 60, 5, 2.5f, H("#B91C1C"));
    p.Box(96, 68, 56, 20, 7, ink);
    p.BoxGrad(96, 68, 52, 16, 5, White, H("#DCE0E6"));
    p.Box(62, 68, 5, 7, 2, ink);
    for (float x : {79.0f, 96.0f, 113.0f}) p.Box(x, 68, 5, 9.5f, 2, ink);
    p.Box(136, 68, 1.4f, 13, 0, ink);
    p.Circle(150, 92, 12, H("#FCD34D"));
    p.Circle(150, 92, 3, H("#0B5A52"));
}

// A globe and an arrow.
void AppIcons::Import(Painter& p, Color) {
    Color grid{0.05f, 0.25f, 0.45f, 0.85f};
    p.Ellipse(96, 34, 46, 7, Black.WithAlpha(0.22f));
    p.Ellipse(92, 100, 50, 50, White);
    p.Line(42, 100, 142, 100, 5, grid);
    // Shorter than the equator: 26 above the centre the globe reaches only about 42.7 to each
    // side, and 40 leaves room for the line's thickness.
    p.Line(52, 126, 132, 126, 4, grid);
    p.Line(52, 74, 132, 74, 4, grid);
    p.Line(92, 50, 92, 150, 5, grid);
    p.Line(120, 160, 170, 160, 9, White);
    p.Line(170, 160, 152, 176, 9, White);
    p.Line(170, 160, 152, 144, 9, White);
}

// A golden case with two latches and a lock.
void AppIcons::Inventory(Painter& p, Color) {
    p.SoftBlob(96, 100, 84, H("#FFD58A", 0.26f));
    p.Ellipse(96, 40, 66, 8, Black.WithAlpha(0.42f));
    // The lower edge lies at y 124, one below the top of the body at 125, which is painted later
    // and hides the joint.
    p.PolyGrad({{38, 124}, {154, 124}, {146, 137}, {46, 137}}, H("#FFF3CC"), H("#E7C171"), 3);
    p.Arc(96, 136, 19, 7, 12, 168, H("#17130F"));
    p.Line(81, 150, 111, 150, 1.6f, White.WithAlpha(0.22f));
    p.Box(79, 137.5f, 5, 3.2f, 1.5f, H("#E2B867"));
    p.Box(113, 137.5f, 5, 3.2f, 1.5f, H("#E2B867"));

    p.BoxGrad(96, 83, 62, 42, 11, H("#F6D88E"), H("#97691F"));
    p.SoftBlob(66, 112, 34, White.WithAlpha(0.2f));
    p.Box(96, 106, 61, 1.1f, 0.5f, H("#FFF4D0", 0.7f));
    p.Box(96, 103.6f, 61, 1.5f, 0.7f, H("#5E3F0E", 0.85f));
    for (float y : {78.0f, 61.0f}) {
        p.Box(96, y + 1.4f, 56, 1.3f, 0.6f, H("#FFF0C2", 0.6f));
        p.Box(96, y - 1.2f, 56, 1.4f, 0.6f, H("#6E4C14", 0.55f));
    }
    for (float x : {64.0f, 128.0f}) {
        p.Box(x, 103.5f, 10, 7.5f, 2.5f, H("#231A10"));
        p.BoxGrad(x, 104, 6.5f, 4.2f, 1.5f, H("#FFE9AE"), H("#B8892F"));
    }
    p.Circle(96, 103.5f, 6, H("#231A10"));
    p.Circle(96, 104, 3.6f, H("#F7DB98"));
    Art::Sparkle(p, 150, 156, 9, H("#FFE7A8"));
    Art::Sparkle(p, 42, 150, 5.5f, H("#FFE7A8", 0.85f));
}

// A safe with a dial.
void AppIcons::Safe(Painter& p, Color glyph) {
    Color dark = H("#2A2F38");
    p.Box(98, 92, 54, 54, 12, Black.WithAlpha(0.35f));
    p.BoxGrad(96, 96, 54, 54, 12, H("#9AA3B2"), H("#4A515E"));
    p.Box(96, 96, 46, 46, 8, dark);
    p.Circle(90, 96, 24, glyph);
    p.Circle(90, 96, 17, dark);
    p.Circle(90, 96, 7, glyph);
    // The spokes run from 19 to 23, inside the ring that the two discs leave between 17 and 24.
    // Being dark, they look like eight notches cut into it.
    for (int i = 0; i < 8; i++) Spoke(p, 90, 96, 19, 23, float(45 * i), 2.5f, dark);
    p.Box(128, 96, 5, 16, 2.5f, glyph);
    p.Box(44, 120, 4, 9, 2, H("#C9CED6"));
    p.Box(44, 72, 4, 9, 2, H("#C9CED6"));
}
