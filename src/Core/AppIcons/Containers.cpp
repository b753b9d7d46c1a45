// A shipping container seen corner-on, its door ajar.
#include "Core/AppIcons/Designs.h"

using namespace AppIcons;

namespace {

// Paints the container as three faces built on seven shared corners, then its edges and the gold
// around it. The corners form a parallel projection: every upright is 70 high, the long edges run
// by (-88, 22) and the short ones by (48, 18). The face painters repeat these numbers in their
// loops, so a corner can't be moved alone.
constexpr Point A{112, 36}, B{24, 58}, C{24, 128}, D{112, 106}, E{72, 146}, F{160, 124}, G{160, 54};

void PaintLongSide(Painter& p) {
    p.PolyGrad({A, B, C, D}, H("#FF9A4D"), H("#C2410C"));
    for (int j = 1; j <= 13; j++) {
        // The divisor 14 with j from 1 to 13 keeps the ribs off both corners. At j = 7 the rib
        // stands at x = 68 on a base of 47, halfway along the bottom edge.
        float x = 112 - 88 * float(j) / 14, base = 36 + 22 * float(j) / 14;
        p.Line(x, base + 4, x, base + 66, 2.2f, H("#7C2D12", 0.45f));
        p.Line(x + 2.2f, base + 4, x + 2.2f, base + 66, 1.2f, White.WithAlpha(0.18f));
    }
}

void PaintRoof(Painter& p) {
    p.Poly({D, C, E, F}, H("#FFB37A"));
    for (int j = 1; j <= 9; j++) {
        float x = 112 - 88 * float(j) / 10, y = 106 + 22 * float(j) / 10;
        p.Line(x, y, x + 48, y + 18, 1.4f, H("#C2410C", 0.35f));
    }
}

void PaintDoorEnd(Painter& p) {
    p.PolyGrad({A, G, F, D}, H("#E8641C"), H("#9A3412"));
    p.Poly({{133, 49}, {141, 51}, {141, 111}, {133, 109}}, H("#FFF3C4"));
    p.SoftBlob(138, 81, 30, H("#FFE08A", 0.75f));
    for (int j = 0; j < 5; j++)
        Spoke(p, 140, 81, 0, 70, 14 * float(j) - 20, 5 - 0.4f * float(j), H("#FFE9A8", 0.22f));
    // Each t is a fraction of the way from A to G. The wide step from 0.36 to 0.66 leaves x 129 to
    // 144 free for the lit opening.
    for (float t : {0.18f, 0.36f, 0.66f, 0.84f}) {
        float x = 112 + 48 * t, base = 36 + 18 * t;
        p.Line(x, base + 6, x, base + 66, 2.4f, H("#E5E7EB"));
        p.Box(x, base + 34, 2.6f, 4, 1.2f, H("#9CA3AF"));
    }
}

}  // namespace

void AppIcons::Containers(Painter& p, Color) {
    p.SoftBlob(150, 92, 74, H("#FFC94D", 0.38f));
    p.SoftBlob(60, 150, 50, H("#F97316", 0.18f));
    p.Ellipse(96, 40, 86, 14, Black.WithAlpha(0.45f));
    PaintLongSide(p);
    PaintRoof(p);
    PaintDoorEnd(p);
    // The edges follow the faces, since each face would cover half of a line it shares.
    p.Line(A.x, A.y, D.x, D.y, 2.4f, H("#7C2D12"));
    p.PolyLine({B, A, G}, 2.4f, H("#7C2D12"));
    p.PolyLine({C, D, F}, 2, H("#FFD3A8"));

    p.Circle(158, 132, 7, H("#FFD34D"));
    p.Ring(158, 132, 5, 1.4f, H("#B7791F"));
    p.Circle(172, 112, 5, H("#FFD34D"));
    Art::Sparkle(p, 150, 160, 10, H("#FFF1B8"));
    Art::Sparkle(p, 178, 140, 6, H("#FFF1B8"));
    Art::Sparkle(p, 28, 150, 5, White.WithAlpha(0.7f));
}
