// Money, papers, jobs and what else one does at a desk.
#include "Core/AppIcons/Designs.h"
#include "Core/Icons.h"

// A check mark inside an open ring.
void AppIcons::Bank(Painter& p, Color) {
    // The arc runs 320°, and its end of 382° means 22° after a full turn. That leaves an opening
    // from 22° to 62° at the upper right, where the long stroke of the check mark passes out at
    // about 37°.
    p.Arc(96, 96, 52, 15, 62, 382, White);
    p.Line(64, 100, 88, 76, 15, White);
    p.Line(88, 76, 146, 134, 15, White);
}

// Two letters and a dot.
void AppIcons::Jobs(Painter& p, Color) {
    for (float x : {50.0f, 102.0f}) {
        // Each letter is a stem, a half circle and a leg. The arc has radius 17 about x + 17, so
        // it starts on the stem and ends exactly at the leg at x + 34.
        p.Line(x, 54, x, 140, 14, White);
        p.Arc(x + 17, 88, 17, 14, 0, 180, White);
        p.Line(x + 34, 88, x + 34, 54, 14, White);
    }
    p.Circle(150, 60, 7, H("#FFD1D1"));
}

// Four tiles of 44 meet edge to edge, and their rounded corners alone set them apart. The fourth
// has a corner radius equal to its half size, which turns it into a circle.
void AppIcons::Gos(Painter& p, Color) {
    Color blue = H("#0D4CD3");
    p.Box(74, 118, 22, 22, 9, blue);
    p.Box(118, 118, 22, 22, 9, blue);
    p.Box(74, 74, 22, 22, 9, blue);
    p.Box(118, 74, 22, 22, 22, H("#EE2F53"));
}

// An identity card in front of another.
void AppIcons::Docs(Painter& p, Color) {
    // The blue card comes first, so only the strip above and to the right of the white one stays
    // visible.
    p.Box(104, 108, 50, 32, 12, H("#3B82F6"));
    p.Box(92, 84, 52, 34, 12, White);
    p.Box(64, 86, 12, 15, 4, H("#93A3B8"));
    p.Box(110, 94, 26, 4, 2, H("#CBD5E1"));
    p.Box(104, 80, 20, 4, 2, H("#CBD5E1"));
    p.Box(110, 66, 26, 4, 2, H("#E2E8F0"));
}

// The teeth start at 40, inside the disc of 50, so they join it without a gap. The discs then go
// from large to small, each covering the middle of the one before.
void AppIcons::Settings(Painter& p, Color) {
    Color light = H("#E5E7EB"), dark = H("#4B5058");
    for (int i = 0; i < 12; i++) Spoke(p, 96, 96, 40, 62, float(30 * i), 16, light);
    p.Circle(96, 96, 50, light);
    p.Circle(96, 96, 34, dark);
    p.Circle(96, 96, 22, light);
    p.Circle(96, 96, 10, dark);
}

// Serves both Unknown and a row of the table. Unlike Settings it uses the glyph colour it is
// given. At 116 wide from 38 it ends at 154, which centres it.
void AppIcons::Gear(Painter& p, Color glyph) { Icons::Draw(p, Ic::Gear, 38, 38, 116.0f / 96, glyph, 8.5f); }

// Rising bars and a trend line.
void AppIcons::Stats(Painter& p, Color) {
    // The bars share a foot at y = 52: each centre is 52 plus the half height, as in 52 + 22 = 74.
    // Change both together.
    p.Box(60, 74, 11, 22, 5, H("#60A5FA"));
    p.Box(92, 88, 11, 36, 5, H("#A78BFA"));
    p.Box(124, 102, 11, 50, 5, H("#34D399"));
    p.PolyLine({{48, 122}, {80, 138}, {108, 126}, {144, 154}}, 6, White);
    p.Circle(144, 154, 8, White);
}

// A briefcase.
void AppIcons::Biz(Painter& p, Color) {
    p.Box(96, 82, 52, 38, 10, White);
    // The lower half of the ring runs into the body in the same white, which leaves just the
    // handle visible above it.
    p.Ring(96, 124, 18, 9, White);
    // The band and the clasp take the two colours of this app's background in the table of looks,
    // so they seem cut through the case.
    p.Box(96, 94, 52, 4, 2, H("#0B6B60"));
    p.Box(96, 92, 9, 9, 3, H("#2FE0C6"));
}

// A sheet of paper with a seal and its ribbons.
void AppIcons::Notary(Painter& p, Color glyph) {
    Color text = H("#9CA3AF"), bronze = H("#A97E1C");
    p.Box(88, 104, 40, 50, 8, H("#F5F1E6"));
    for (float y : {134.0f, 120.0f, 106.0f}) p.Box(84, y, 26, 3, 1.5f, text);
    p.Box(84, 92, 16, 3, 1.5f, text);
    p.Circle(126, 62, 30, glyph);
    p.Ring(126, 62, 22, 3, bronze);
    // The ribbons overlap the lower part of the seal, so they look fastened to it; the bronze
    // middle comes after them.
    p.Poly({{110, 40}, {118, 14}, {126, 34}}, H("#B91C1C"), 1);
    p.Poly({{126, 34}, {134, 14}, {142, 40}}, H("#991B1B"), 1);
    p.Circle(126, 62, 9, bronze);
}

// A service badge.
void AppIcons::Career(Painter& p, Color) {
    p.Ellipse(96, 34, 46, 7, Black.WithAlpha(0.22f));
    p.Poly({{50, 152},
            {96, 166},
            {142, 152},
            {142, 108},
            {133, 80},
            {116, 60},
            {96, 46},
            {76, 60},
            {59, 80},
            {50, 108}},
           White, 2);
    // The same outline drawn further in, about 11 at the sides and top, leaves the white shield as
    // a border.
    p.Poly({{61, 144},
            {96, 155},
            {131, 144},
            {131, 110},
            {124, 86},
            {110, 70},
            {96, 60},
            {82, 70},
            {68, 86},
            {61, 110}},
           H("#173A8F"), 2);
    p.Poly(Painter::StarPoints(96, 108, 27, 11), H("#FFD54A"), 1.5f);
}

// A heart and a coin.
void AppIcons::Charity(Painter& p, Color) {
    p.Ellipse(98, 36, 46, 7, Black.WithAlpha(0.22f));
    p.Circle(78, 106, 25, White);
    p.Circle(114, 106, 25, White);
    // The base of the triangle ends at 55 and 137, just inside the circles at that height (about
    // 54.3 and 137.7), so the outline of the heart has no notch.
    p.Poly({{55, 98}, {137, 98}, {96, 50}}, White, 2);
    p.SoftBlob(80, 112, 12, {1, 0.75f, 0.82f, 0.55f});
    p.CircleGrad(132, 150, 17, H("#FFE7A3"), H("#C9932E"));
    p.Circle(132, 150, 11, H("#E8B85A"));
    p.Line(132, 143, 132, 157, 2.4f, H("#FFF3D0"));
}
