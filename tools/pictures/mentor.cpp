// The mentor of the tutorial: an old mechanic with a cap, a grey moustache and a spanner. His three faces are
// alike to the pixel but for mouth and eyes, so that nothing trembles while he talks.
#include "drawing.h"
#include "pictures.h"

using Engine::Black;

namespace {

constexpr int32_t Side = 768;
// The axis of the face: the paired parts are placed at equal distances to the left and right of
// it.
constexpr float Middle = Side / 2.0f;

enum class Face { Idle, Talk, Blink };

// A part is painted by itself, then lit from within its own outline and laid over what is there.
struct Part : Painter {
    // Each part has the full size of the portrait, so the same index means the same place in both
    // when Over lays it down.
    Part() : Painter(Side, Side) {}
    // Tints only what the part already holds and leaves alpha alone, so light can't spill past the
    // outline. Call it after the shapes it is to light; what is painted later stays unlit.
    void Light(float x, float y, float r, Color c) {
        for (int32_t i = 0; i < W * H; i++) {
            auto& under = Px[size_t(i)];
            // k is 1 in the middle and 0 at the distance r. Squared, it fades out softly: halfway,
            // k is 0.75 and the share is 0.5625 of the alpha of c.
            const float dx = (float(i % W) - x) / r, dy = (float(i / W) - y) / r, k = 1 - dx * dx - dy * dy;
            if (under.a <= 0 || k <= 0) continue;
            const float share = c.a * k * k;
            under = {Lerp(under.r, c.r, share), Lerp(under.g, c.g, share), Lerp(under.b, c.b, share),
                     under.a};
        }
    }
};

void Over(Painter& p, const Painter& part) {
    for (size_t i = 0; i < p.Px.size(); i++) p.Blend(int32_t(i), part.Px[i], part.Px[i].a);
}

// The same on both sides of the face
template <class Paint>
void Twice(const Paint& paint) {
    paint(-1.0f);
    paint(1.0f);
}
Points Mirrored(const Points& right) {  // from the top down; closed on the left
    Points all = right;
    // Going back from the last point to the first keeps the outline in one run without crossing
    // itself. {470, 590} on the right becomes {298, 590} on the left. The test comes before the
    // step down, so the unsigned index stops at 0, and an empty list stays empty.
    for (size_t i = right.size(); i-- > 0;) all.push_back({2 * Middle - right[i].x, right[i].y});
    return all;
}

const Color Skin = H("#E3AC83"), SkinDark = H("#A86843"), Grey = H("#C9CDD3"), GreyDark = H("#7E858F"),
            Cloth = H("#1F4E8C"), ClothDark = H("#0F2B52"), Shirt = H("#5B6470"), Gold = H("#FFC93C");

// Warm light from behind, along the outline of whatever is painted after it.
void Rim(Painter& p, const Painter& part) {
    Painter rim(Side, Side);
    for (int32_t y = 0; y < Side; y++)
        for (int32_t x = 0; x < Side; x++) {
            const int32_t fromX = x - 5, fromY = y - 4;
            // Without this, the first columns would read the end of the row before, and the first
            // rows would read outside the picture.
            if (fromX < 0 || fromY < 0) continue;
            const float a = part.Px[size_t(fromY * Side + fromX)].a;
            rim.Px[size_t(y * Side + x)] = Gold.WithAlpha(a);
        }
    Over(p, rim);
}

void PaintBody(Painter& p) {
    Part shirt;
    // The outline ends at -30, below the picture, so that the lower edge of the shirt isn't seen.
    shirt.PolyGrad(
        Curve(Mirrored({{Middle, 278}, {470, 268}, {560, 236}, {640, 168}, {676, 60}, {684, -30}})), Shirt,
        H("#2B313A"));
    shirt.Light(300, 250, 240, White.WithAlpha(0.16f));
    Rim(p, shirt);
    Over(p, shirt);

    Part neck;
    neck.Box(Middle, 296, 56, 44, 18, H("#C78D64"));
    neck.Light(Middle, 330, 90, SkinDark.WithAlpha(0.85f));
    Over(p, neck);

    Part collar;
    Twice([&](float side) {
        collar.Poly({{Middle + side * 8, 218}, {Middle + side * 96, 268}, {Middle + side * 74, 306}},
                    H("#79838F"), 6);
    });
    Over(p, collar);

    Part overalls;
    // The straps go first, so that the bib covers their lower ends; the buttons come last, over
    // both.
    Twice([&](float side) { overalls.Line(Middle + side * 150, 262, Middle + side * 112, 90, 44, Cloth); });
    overalls.PolyGrad({{262, 168}, {506, 168}, {548, -20}, {220, -20}}, Cloth, ClothDark, 14);
    overalls.Box(Middle, 96, 62, 34, 8, ClothDark.WithAlpha(0.75f));
    overalls.BoxOutline(Middle, 96, 62, 34, 8, 3, H("#5E8FCB"));
    overalls.Light(310, 170, 170, White.WithAlpha(0.18f));
    Twice([&](float side) {
        // The dark disc is larger and sits 2 lower than the gold one. It shows 5 pixels at the
        // bottom but only 1 at the top, which makes the button look raised.
        overalls.Circle(Middle + side * 116, 146, 13, H("#B8862B"));
        overalls.Circle(Middle + side * 116, 148, 10, Gold);
    });
    Over(p, overalls);
}

// He holds it over his shoulder.
void PaintSpanner(Painter& p) {
    Part steel;
    steel.Line(560, 60, 640, 300, 30, H("#AEB6C1"));
    steel.Circle(652, 338, 50, H("#AEB6C1"));
    // The jaw is cut while the steel is still a part by itself, so the shirt behind shows through
    // it, and Rim follows the cut as well.
    steel.CutPoly({{642, 344}, {676, 334}, {700, 410}, {664, 420}}, 4);
    steel.Light(610, 300, 120, White.WithAlpha(0.65f));
    steel.Light(600, 90, 120, H("#4C5560").WithAlpha(0.6f));
    Rim(p, steel);
    Over(p, steel);

    // Laid down after the steel, so that the fingers close around the handle.
    Part hand;
    hand.Box(583, 108, 52, 44, 26, Skin);
    // The fingers are 21 apart but 25 high, so they overlap; the two tones in turn keep them
    // distinct.
    for (int i = 0; i < 4; i++)
        hand.Box(574, 139 - 21 * float(i), 48, 12.5f, 12, i % 2 ? Skin : H("#DBA279"));
    hand.Light(560, 140, 70, White.WithAlpha(0.25f));
    hand.Light(600, 60, 70, SkinDark.WithAlpha(0.7f));
    Over(p, hand);
}

void PaintHead(Painter& p) {
    // Ears go under the head, which hides their inner edges.
    Part ears;
    Twice([&](float side) {
        ears.Ellipse(Middle + side * 138, 444, 24, 38, Skin);
        ears.Ellipse(Middle + side * 138, 442, 12, 22, SkinDark.WithAlpha(0.55f));
    });
    Rim(p, ears);
    Over(p, ears);

    Part head;
    head.Poly(
        Curve(Mirrored(
            {{Middle, 610}, {470, 590}, {516, 520}, {520, 440}, {500, 372}, {448, 318}, {Middle, 300}})),
        Skin);
    // Light comes from the left and shadow from the right, as on the other parts; the third one
    // darkens the chin.
    head.Light(330, 500, 170, White.WithAlpha(0.22f));
    head.Light(540, 400, 150, SkinDark.WithAlpha(0.55f));
    head.Light(Middle, 290, 120, SkinDark.WithAlpha(0.45f));
    Twice([&](float side) { head.Light(Middle + side * 82, 404, 48, H("#E0735A").WithAlpha(0.45f)); });
    Rim(p, head);
    Over(p, head);

    // This lies over the sides of the head. Its upper ends, at 540, are covered by the cap later.
    Part hair;  // what the cap leaves
    Twice([&](float side) {
        hair.Poly(Curve({{Middle + side * 132, 540},
                         {Middle + side * 140, 480},
                         {Middle + side * 126, 430},
                         {Middle + side * 116, 470},
                         {Middle + side * 108, 540}}),
                  GreyDark, 3);
    });
    Over(p, hair);
}

void PaintEyes(Painter& p, bool shut) {
    Part eyes;
    Twice([&](float side) {
        const float x = Middle + side * 56, y = 470;
        if (shut) {
            eyes.Ellipse(x, y, 27, 19, H("#D39A70"));
            eyes.Arc(x, y + 12, 27, 5, 205, 335, H("#5A3522"));
            // Leaves only this call for one eye: the other eye, the laying down and the brows
            // still follow.
            return;
        }
        eyes.Ellipse(x, y, 26, 16, H("#FBF7F0"));
        // The 3 isn't multiplied by side, so both pupils move to the right and the eyes look the
        // same way. The white glint is placed likewise.
        eyes.Circle(x + 3, y - 1, 13, H("#5B3A1E"));
        eyes.Circle(x + 3, y - 1, 7, H("#1B0F08"));
        eyes.Circle(x + 8, y + 5, 4, White);
        eyes.Arc(x, y - 8, 27, 6, 25, 155, H("#5A3522"));
    });
    Over(p, eyes);

    Part brows;
    Twice([&](float side) {
        brows.Poly(Curve({{Middle + side * 24, 512},
                          {Middle + side * 62, 522},
                          {Middle + side * 98, 498},
                          {Middle + side * 92, 489},
                          {Middle + side * 60, 506},
                          {Middle + side * 26, 498}}),
                   GreyDark, 3);
    });
    brows.Light(340, 520, 90, White.WithAlpha(0.35f));
    Over(p, brows);
}

// The moustache is painted after the mouth and lies over its upper edge, so both mouths seem to
// sit beneath it. Only the first part depends on `open`; moustache and nose are the same in both.
void PaintMouth(Painter& p, bool open) {
    Part mouth;
    if (open) {
        mouth.Ellipse(Middle, 346, 36, 23, H("#4A1712"));
        mouth.Ellipse(Middle, 334, 22, 10, H("#C4574C"));
        mouth.Box(Middle, 362, 24, 5, 4, H("#F5EFE6"));
    } else {
        mouth.Arc(Middle, 372, 42, 7, 232, 308, H("#8A4634"));
    }
    Over(p, mouth);

    Part moustache;
    Twice([&](float side) {
        moustache.Poly(Curve({{Middle, 398},
                              {Middle + side * 40, 402},
                              {Middle + side * 84, 378},
                              {Middle + side * 112, 346},
                              {Middle + side * 74, 348},
                              {Middle + side * 36, 356},
                              {Middle, 368}}),
                       Grey, 4);
    });
    moustache.Light(330, 400, 90, White.WithAlpha(0.6f));
    moustache.Light(Middle, 344, 80, GreyDark.WithAlpha(0.6f));
    Twice([&](float side) {
        for (int i = 0; i < 5; i++) {
            // Five hairs on each side, each leaning outwards by 14: the first goes from 20 to 34
            // off the middle, the last from 88 to 102. They also sink with each step, as the
            // moustache does.
            const float at = 20 + 17 * float(i);
            moustache.Line(Middle + side * at, 388 - 3 * float(i), Middle + side * (at + 14),
                           362 - 4 * float(i), 2, GreyDark.WithAlpha(0.55f));
        }
    });
    Over(p, moustache);

    // The nose comes last, over the place where the halves of the moustache meet.
    Part nose;
    nose.Poly(
        Curve(
            {{Middle - 14, 470}, {Middle + 14, 470}, {Middle + 34, 414}, {Middle, 394}, {Middle - 34, 414}}),
        H("#DB9D74"), 4);
    nose.Light(Middle - 10, 430, 36, White.WithAlpha(0.4f));
    nose.Light(Middle + 24, 404, 34, SkinDark.WithAlpha(0.6f));
    Over(p, nose);
}

// Has to follow the head and hair, as the dome hides the crown, which ends at 610.
void PaintCap(Painter& p) {
    Part dome;
    dome.PolyGrad(Curve(Mirrored({{Middle, 690}, {460, 680}, {526, 628}, {540, 560}, {536, 536}})),
                  H("#2A67B5"), ClothDark, 4);
    dome.Light(320, 650, 150, White.WithAlpha(0.25f));
    dome.Light(520, 570, 130, Black.WithAlpha(0.45f));
    dome.Line(Middle, 560, Middle, 688, 3, ClothDark.WithAlpha(0.6f));
    Rim(p, dome);
    Over(p, dome);

    // The peak covers the lower edge of the dome and the top of the forehead.
    Part peak;
    peak.PolyGrad(
        Curve(Mirrored({{Middle, 566}, {470, 562}, {546, 540}, {566, 520}, {500, 518}, {Middle, 530}})),
        H("#1B4379"), H("#0A1D38"), 6);
    peak.Light(320, 560, 130, White.WithAlpha(0.22f));
    Over(p, peak);

    Part badge;
    badge.Circle(Middle, 616, 33, H("#B8862B"));
    badge.CircleGrad(Middle, 618, 29, H("#FFE49A"), H("#E0A21E"));
    badge.Line(Middle - 11, 607, Middle + 8, 626, 8, ClothDark);
    badge.Circle(Middle + 11, 629, 10, ClothDark);
    badge.Circle(Middle + 16, 634, 5, H("#F3C24C"));
    Over(p, badge);
}

// Paints from back to front, each step over the one before, so the order matters. The face reaches
// only the eyes and the mouth; all other calls get the same input in each portrait, which is what
// keeps the rest alike.
Painter Portrait(Face face) {
    Painter p(Side, Side);
    PaintBody(p);
    PaintSpanner(p);
    PaintHead(p);
    PaintEyes(p, face == Face::Blink);
    PaintMouth(p, face == Face::Talk);
    PaintCap(p);
    return p;
}

}  // namespace

// The names become file names, and each portrait starts from an empty picture, so its background
// stays clear.
std::vector<std::pair<std::string, Painter>> PaintMentor() {
    return {{"ruzu_idle", Portrait(Face::Idle)},
            {"ruzu_talk", Portrait(Face::Talk)},
            {"ruzu_blink", Portrait(Face::Blink)}};
}
