// Talk, clubs, music and connections.
#include "Core/AppIcons/Designs.h"
#include "Core/Icons.h"

// The word Go.
void AppIcons::ZiziZo(Painter& p, Color glyph) {
    // The arc leaves 80° open on the right, from -40° to 40°. The bar enters there and turns down
    // at x = 102 to close the G.
    p.Arc(72, 96, 30, 15, 40, 320, glyph);
    p.Line(78, 96, 102, 96, 13, glyph);
    p.Line(102, 96, 102, 74, 13, glyph);
    p.Ring(138, 88, 20, 14, glyph);
}

// A paper plane.
void AppIcons::Chat(Painter& p, Color) {
    p.Poly({{42, 100}, {150, 144}, {124, 50}}, White, 4);
    // The two tinted folds lie on the white plane and must follow it; the first shares its nose at
    // (150, 144).
    p.Poly({{82, 92}, {150, 144}, {96, 70}}, H("#C8E8FA"), 2);
    p.Poly({{90, 84}, {98, 60}, {108, 76}}, H("#DDEFFB"), 2);
}

// A shield with a star.
void AppIcons::Clubs(Painter& p, Color) {
    p.Poly({{52, 148}, {140, 148}, {140, 96}, {96, 40}, {52, 96}}, White, 10);
    p.Poly(Painter::StarPoints(96, 104, 28, 12), H("#E08A0B"), 1);
}

// Crossed swords.
void AppIcons::ClubWar(Painter& p, Color) {
    Color gold = H("#FFD54A"), leather = H("#5B2A12");
    p.Ellipse(96, 34, 50, 7, Black.WithAlpha(0.25f));
    p.SoftBlob(96, 88, 46, {1, 0.55f, 0.1f, 0.45f});
    // One whole sword is painted before the other, so the second lies on top where they cross. The
    // second mirrors the first about x = 96: 62 becomes 130 and 148 becomes 44.
    p.Line(62, 62, 148, 148, 11, White);
    // A thinner stroke runs on past the end of the blade and makes it taper to a point.
    p.Line(140, 140, 152, 152, 6, White);
    p.Line(56, 80, 80, 56, 9, gold);
    p.Line(44, 44, 64, 64, 9, leather);
    p.Circle(42, 42, 8, gold);
    p.Line(130, 62, 44, 148, 11, White);
    p.Line(52, 140, 40, 152, 6, White);
    p.Line(112, 56, 136, 80, 9, gold);
    p.Line(148, 44, 128, 64, 9, leather);
    p.Circle(150, 42, 8, gold);
}

// A card with a gold chip.
void AppIcons::Sim(Painter& p, Color) {
    Color contact = H("#B08A2E");
    p.Poly({{60, 40}, {132, 40}, {132, 130}, {110, 152}, {60, 152}}, White, 8);
    p.Box(96, 88, 24, 30, 7, H("#E8C766"));
    // The contacts cross at the middle of the chip, (96, 88), and stay within its 48 by 60 box.
    p.Line(72, 88, 120, 88, 3, contact);
    p.Line(96, 60, 96, 116, 3, contact);
}

// A headset.
void AppIcons::Qel(Painter& p, Color) {
    // The band is the upper half circle. Its ends at x = 50 and 142 fall inside the ear cups,
    // which hide them.
    p.Arc(96, 92, 46, 12, 0, 180, White);
    p.Box(52, 84, 14, 24, 9, White);
    p.Box(140, 84, 14, 24, 9, White);
    p.Arc(110, 70, 34, 7, 250, 320, White);
    p.Circle(122, 44, 9, White);
}

// A crown with a ruby over a star.
void AppIcons::Vip(Painter& p, Color glyph) {
    p.Poly({{48, 98}, {56, 134}, {76, 110}, {96, 140}, {116, 110}, {136, 134}, {144, 98}}, glyph);
    // The band spans y 84 to 100 and so covers the flat lower edge of the crown at 98.
    p.Box(96, 92, 48, 8, 3, H("#B8860B"));
    // The balls sit 2 or 3 above the three peaks, so they overlap the tips.
    p.Circle(56, 136, 7, glyph);
    p.Circle(96, 143, 8, glyph);
    p.Circle(136, 136, 7, glyph);
    p.Circle(96, 112, 6, H("#FF4D6A"));
    Icons::Draw(p, Ic::Star, 74, 30, 44.0f / 96, glyph, 10);
}

// A radio with an antenna.
void AppIcons::Radio(Painter& p, Color) {
    Color dark = H("#7A0F2A"), pink = H("#FF5277");
    // The antenna is painted before the case and starts at y = 112, below the case's top at 120,
    // so its foot is hidden.
    p.Line(118, 112, 146, 162, 4, White);
    p.Circle(146, 162, 6, White);
    p.Box(98, 78, 62, 40, 14, Black.WithAlpha(0.28f));
    p.Box(96, 82, 60, 38, 14, White);
    p.Circle(72, 80, 24, dark);
    p.Circle(72, 80, 17, pink);
    p.Circle(72, 80, 7, dark);
    p.Box(124, 94, 22, 7, 3.5f, dark);
    // The ticks are 8 high in a slot of 14, so they stay inside it and read as a tuning scale.
    for (int i = 0; i < 5; i++) p.Box(110 + 7 * float(i), 94, 1.2f, 4, 0, pink);
    p.Circle(116, 66, 7, dark);
    p.Circle(136, 66, 7, dark);
}

// Two beamed notes.
void AppIcons::MyMusic(Painter& p, Color) {
    p.Ellipse(96, 34, 46, 7, Black.WithAlpha(0.22f));
    p.Ellipse(66, 62, 17, 13, White);
    // The second note is the first moved by (62, 12), head and stem alike; the beam slants to join
    // the two stems.
    p.Ellipse(128, 74, 17, 13, White);
    p.Line(80, 64, 80, 146, 9, White);
    p.Line(142, 76, 142, 158, 9, White);
    p.Poly({{76, 142}, {146, 156}, {146, 136}, {76, 122}}, White, 2);
}
