/*
 * Checks the colours that a theme derives from a few given ones, and what a metal finish changes
 * in them.
 */
#include "UI/Theme.h"

#include <gtest/gtest.h>

#include "UI/Lux.h"

using Engine::Color;

// Goes through the four channels by member pointer. The tolerance suits expected values written
// with four decimals.
static void ExpectColor(Color got, Color wanted, const char* what) {
    for (auto channel : {&Color::r, &Color::g, &Color::b, &Color::a})
        EXPECT_NEAR(got.*channel, wanted.*channel, 0.0002f) << what;
}

TEST(Theme, DerivesItsColoursFromAFew) {
    Theme t = Theme::Make("#3B82F6", "#3B82F6", "#1D4ED8");
    ExpectColor(t.bg, {0.0255f, 0.0280f, 0.0382f, 1}, "bg");
    ExpectColor(t.card, {0.0906f, 0.0961f, 0.1122f, 1}, "card");
    ExpectColor(t.card2, {0.1452f, 0.1503f, 0.1654f, 1}, "card2");
    ExpectColor(t.field, {0.1542f, 0.1594f, 0.1743f, 1}, "field");
    ExpectColor(t.accent2, {0.4235f, 0.6324f, 0.9735f, 1}, "accent2");
    ExpectColor(Theme::Make("#FFF", "#FFF", "#FFF", "#000000", "#1C1C1E").card, Theme::H("#1C1C1E"),
                "grey stays");
    // The last two digits are the opacity: hexadecimal 80 is 128 of 255, about 0.502.
    EXPECT_LT(Theme::Make("#FFF", "#FFF", "#FFF", "#000", "#15171C80").card.a, 0.51f);
}

TEST(Theme, MetalReplacesTheSurfacesAndNothingElse) {
    Theme plain = Theme::Light("#FF9F0A");
    Theme metal = plain.Luxe(&LuxMetal::Gold, "#16140F", "#070606");
    // The card lies 35 percent of the way from the first colour to the second.
    ExpectColor(metal.card, Engine::Lerp(Theme::H("#16140F"), Theme::H("#070606"), 0.35f), "card");
    EXPECT_EQ(metal.sep, LuxMetal::Gold.hi.WithAlpha(0.12f));
    EXPECT_EQ(metal.bg, plain.bg);
    // Without a metal the separator stays as it was.
    EXPECT_EQ(plain.Luxe(nullptr, "#16140F", "#070606").sep, plain.sep);
}
