/*
 * Pins the pictures that the program draws for itself by looking at chosen pixels, mostly as
 * RRGGBBAA text. Pictures are fetched by kind and key or straight from Art, CustomArt and Icons,
 * painted on a canvas and then compared with known colours, with a formula or with a pattern.
 * Other tests feed numbers out of range, which must still give a picture or draw nothing, and
 * check that sprites are shared by key and made anew once their texture is destroyed.
 */
#include <gtest/gtest.h>

#include "Core/Art.h"
#include "Core/CustomArt.h"
#include "Core/Icons.h"
#include "Core/PictureByName.h"
#include "Core/Walls.h"
#include "Engine/Random.h"

using Engine::Color;
using Engine::White;

namespace {

// RRGGBBAA of a pixel, the lower left one first.
std::string Code(const Engine::Pixels& pixels, int x, int y) {
    // Rows follow each other without gaps, four bytes to a pixel. Nothing checks x and y, so they
    // must lie within the picture.
    const uint8_t* at = &pixels.rgba[size_t(x + y * pixels.width) * 4];
    // Eight digits and the closing zero.
    char text[9];
    std::snprintf(text, sizeof text, "%02X%02X%02X%02X", at[0], at[1], at[2], at[3]);
    return text;
}

}  // namespace

// Each row names a picture, a pixel and its colour. Points lie well inside a shape or just beside
// its edge, so a shape that moves or changes its order of painting shows up. Keys written as two
// strings are one, joined by the compiler.
TEST(Pictures, KnownPixels) {
    struct {
        const char *kind, *key;
        int x, y;
        const char* code;
    } cases[] = {
        {"app", "Market", 70, 120, "00AAFFFF"},
        {"app", "Market", 30, 150, "FCFCFDFF"},  // the background, fifth of the way down
        {"app", "Gos", 118, 74, "EE2F53FF"},
        {"app", "Bank", 96, 150, "FFFFFFFF"},  // the ring, open between 22 and 62 degrees only
        {"app", "Bank", 44, 96, "FFFFFFFF"},
        {"app", "Race", 87, 153, "FFFFFFFF"},  // the flag's first cell and its neighbours
        {"app", "Race", 101, 157, "0B0F14FF"},
        {"app", "Race", 87, 138, "0B0F14FF"},
        {"app", "Divazida", 96, 136, "FFE08AFF"},  // the sectors on top and at the bottom
        {"app", "Divazida", 96, 40, "F97316FF"},
        {"app", "Plates", 152, 95, "FFFFFFFF"},  // the flag
        {"app", "Plates", 152, 92, "1C57C9FF"},
        {"app", "Plates", 152, 89, "D52B1EFF"},
        {"app", "Cases", 96, 140, "FFFFFFFF"},  // a gear
        {"icon", "Plus", 96, 30, "00000000"},   // a line from 40 to 152 with round caps of 7.5
        {"icon", "Plus", 96, 33, "FFFFFFFF"},
        {"icon", "Plus", 96, 158, "FFFFFFFF"},
        {"icon", "Plus", 96, 161, "00000000"},
        {"icon", "Up", 60, 116, "FFFFFFFF"},  // the arrow's head is on top
        {"icon", "Up", 60, 76, "00000000"},
        {"icon", "Star", 96, 160, "FFFFFFFF"},
        {"art", "shadow", 96, 96, "00000080"},
        {"art", "halo", 96, 96, "FFFFFF80"},
        {"art", "rr", 0, 66, "FFFFFFFF"},
        {"art", "rr", 0, 0, "00000000"},
        {"art", "signal", 8, 17, "00000000"},  // the first bar ends at 17
        {"art", "signal", 62, 46, "FFFFFFFF"},
        {"art",
         "gFF000080"
         "0000FFFF",
         1, 127, "FF000080"},
        {"art",
         "gFF000080"
         "0000FFFF",
         1, 0, "0000FFFF"},
        {"art",
         "hgFF000080"
         "0000FFFF",
         0, 1, "FF000080"},
        {"car", "0_4", 462, 116, "FFF3C4FF"},  // lamps
        {"car", "0_17", 48, 116, "E53935FF"},
        {"car", "0_-4", 136, 74, "555A60FF"},  // the cap of the rear wheel
        {"car", "-1_0", 136, 74, "555A60FF"},
        {"car", "2_4", 136, 78, "555A60FF"},
        {"car", "9_0", 380, 76, "555A60FF"},  // a quad, a motorbike, a tractor unit
        {"car", "12_0", 396, 63, "B8BDC4FF"},
        {"car", "6_1", 300, 62, "555A60FF"},
        {"body", "0_4", 160, 96, "2A2E35FF"},  // the middle of a wheel
        {"body", "6_4", 172, 98, "2A2E35FF"},
        {"body", "6_12", 620, 300, "1B1F27FF"},  // the studio's wall
        {"document", "flag172", 30, 32, "FFFFFFFF"},
        {"document", "flag172", 30, 20, "1C57C9FF"},
        {"document", "flag172", 30, 7, "D52B1EFF"},
        {"document", "person", 128, 156, "FFFFFFFF"},
        {"document", "rainbow", 0, 3, "FF8C8CFF"},
        {"document", "rainbow", 128, 0, "8CFFFFFF"},
        {"document", "gauge", 160, 10, "00000000"},
    };
    for (auto& c : cases) {
        auto pixels = PictureByName(c.kind, c.key);
        // ASSERT ends the test here, since the next line dereferences the picture.
        ASSERT_TRUE(pixels) << c.kind << ' ' << c.key;
        EXPECT_EQ(Code(*pixels, c.x, c.y), c.code) << c.kind << ' ' << c.key << ' ' << c.x << ',' << c.y;
    }
    // No picture comes of an app given by a number, an empty icon name, a gradient with its colour
    // cut short or an unknown kind.
    for (auto [kind, key] : {std::pair{"app", "45"}, {"icon", ""}, {"art", "gFF"}, {"what", "Bank"}})
        EXPECT_FALSE(PictureByName(kind, key)) << kind << ' ' << key;
}

// The same lines as a formula for every pixel.
TEST(Pictures, GuillocheLinesAreWovenByTheirFormula) {
    Painter woven = Art::GuillochePicture(3).Canvas();
    // The same seed as the picture's, and f1 must be drawn before f2: swapped samples would give
    // other waves.
    Engine::Random random(3);
    float f1 = 0.018f + 0.01f * float(random.Sample()), f2 = 0.041f + 0.01f * float(random.Sample());
    // Every 37th column is enough, as each pixel is measured against all 26 lines.
    for (int x = 0; x < woven.W; x += 37)
        for (int y = 0; y < woven.H; y++) {
            float strength = 0;
            for (int k = 0; k < 26; k++) {
                float a = f1 * float(x) + 0.55f * float(k), b = f2 * float(x) - 0.935f * float(k);
                // Lines lie about 12.7 apart, from 6 to 323 before the two waves bend them.
                float line = 12.692307f * float(k) + 6 + 16 * std::sin(a) + 7 * std::sin(b);
                // The derivative of `line` by x, needed for the distance below.
                float slope = 16 * f1 * std::cos(a) + 7 * f2 * std::cos(b);
                // Turns the vertical distance into about the shortest one: with a slope of 0.75
                // the root is 1.25, so 1 pixel upwards is 0.8 away and gives a strength of 0.3.
                float away = std::abs(float(y) - line) / std::sqrt(slope * slope + 1);
                // The strongest line wins instead of a sum, so crossings are no brighter than the
                // lines.
                strength = std::max(strength, Engine::Clamp01(1.1f - away));
            }
            ASSERT_NEAR(woven.Px[size_t(x + y * woven.W)].a, strength, 0.002f) << x << ',' << y;
        }
}

TEST(Pictures, CodesHaveThreeSquaresToFindThemBy) {
    Engine::Pixels code = Art::QrPicture(7).Canvas().ToPixels();
    // Seven cells of the square and one light cell that parts it from the rest.
    constexpr const char* finder[] = {"#######.", "#.....#.", "#.###.#.", "#.###.#.",
                                      "#.###.#.", "#.....#.", "#######.", "........"};
    for (int j = 0; j < 8; j++)
        for (int i = 0; i < 8; i++) {
            std::string expected = finder[j][i] == '#' ? "111318FF" : "FFFFFFFF";
            // Cells are 8 pixels wide behind a margin of 8. Seen from the far side, cell 0 is at
            // 239 and cell 7 at 183, so the light cell again faces inwards. The corner opposite
            // the first is not looked at.
            int x = 8 + 8 * i, y = 8 + 8 * j, last = 247 - 8;
            EXPECT_EQ(Code(code, x, y), expected) << i << ',' << j;
            EXPECT_EQ(Code(code, last - 8 * i, y), expected) << i << ',' << j;
            EXPECT_EQ(Code(code, x, last - 8 * j), expected) << i << ',' << j;
        }
    EXPECT_EQ(Code(code, 7, 100), "FFFFFFFF");  // the margin
    // Made twice from one seed to show that the cells depend on it alone.
    EXPECT_EQ(Art::QrPicture(7).Canvas().Px, Art::QrPicture(7).Canvas().Px);
    EXPECT_NE(Art::QrPicture(7).Canvas().Px, Art::QrPicture(8).Canvas().Px);
}

TEST(Pictures, AnyNumbersGiveAPicture) {
    // The extremes are there because negating INT32_MIN or adding to INT32_MAX overflows an int.
    constexpr int32_t numbers[] = {INT32_MIN, -1, 4, INT32_MAX};
    for (int32_t a : numbers)
        for (int32_t b : numbers)
            for (const Painting& painting : {Art::CarPicture(a, b), Art::BuildingPicture(a, b),
                                             CustomArt::Picture(a, b), Art::WallPicture(a, 36)}) {
                Painter picture = painting.Canvas();
                // One nearly opaque pixel is enough: the picture must not be empty.
                EXPECT_TRUE(std::ranges::any_of(picture.Px, [](Color c) { return c.a > 0.9f; }));
            }
    // Numbers out of range share a texture with one in range: -3 counts as 0 and 9 as 7 in the
    // first place, -5 as 5 and 13 as 0 in the second.
    EXPECT_EQ(CustomArt::Texture(-3, -5), CustomArt::Texture(0, 5));
    EXPECT_EQ(CustomArt::Texture(9, 13), CustomArt::Texture(7, 0));
}

TEST(Pictures, AppIconsKeepInsideTheirFrame) {
    // Both -1 and AppCount are included, to go one step past each end.
    for (int32_t id = -1; id <= AppCount; id++) {
        Painter icon = Art::AppIconPainter(AppId(id));
        // The four corners of a 192 by 192 picture, and the pixel at 8, 8, which must still be
        // outside the rounded frame.
        for (int i : {0, 191, 192 * 191, 192 * 192 - 1, 192 * 8 + 8})
            EXPECT_EQ(icon.Px[size_t(i)].a, 0) << id;
        // The pixel at 96, 40, within the frame.
        EXPECT_EQ(icon.Px[192 * 40 + 96].a, 1) << id;
    }
    // One without a picture of its own: a white gear on grey.
    Engine::Pixels unknown = Art::AppIconPainter(AppId(AppCount)).ToPixels();
    EXPECT_EQ(Code(unknown, 96, 136), "FFFFFFFF");
    EXPECT_EQ(Code(unknown, 96, 20), "5C6573FF");
    EXPECT_EQ(Art::AppColor(AppId(AppCount)), Art::H("#8E8E93"));
    EXPECT_EQ(Art::AppColor(AppId::Bank), Art::H("#21A038"));
}

TEST(Pictures, EveryIconLeavesItsMark) {
    for (const std::string& name : Icons::Names()) {
        Painter icon = PictureOf("icon", name)->Canvas();
        // More than 1000 of 36864 pixels, so a stray dot does not pass for an icon.
        auto marked = std::count_if(icon.Px.begin(), icon.Px.end(), [](Color c) { return c.a > 0.5f; });
        EXPECT_GT(marked, 1000) << name;
    }
    Painter p(96, 96);
    // Numbers that belong to no icon must leave the canvas as a new one.
    for (int32_t ic : {-1, IcCount, INT32_MAX}) Icons::Draw(p, Ic(ic), 0, 0, 1, White, 7.5f);
    EXPECT_EQ(p.Px, Painter(96, 96).Px);
}

TEST(Pictures, EachIsMadeOnceForItsKey) {
    // Compares pointers: both calls must give the very same sprite, not one that looks alike.
    EXPECT_EQ(Art::RoundRect(), Art::RoundRect());
    EXPECT_EQ(Art::RoundRect()->border, (Engine::Edges{65, 65, 65, 65}));
    EXPECT_EQ(Icons::Get(Ic::Gear), Icons::Get(Ic::Gear));
    EXPECT_EQ(Icons::Get(Ic::Gear)->box, (Engine::Box{0, 0, 192, 192}));
    EXPECT_EQ(Art::AppIcon(AppId::Bank), Art::AppIcon(AppId::Bank));

    // 0.999 * 255 = 254.7 rounds to the same byte as 1, and the two reds must share one gradient.
    Color red{1, 0, 0, 1}, blue{0, 0, 1, 1}, nearlyRed{0.999f, 0, 0, 1};
    EXPECT_EQ(Art::Gradient(red, blue), Art::Gradient(nearlyRed, blue));
    EXPECT_NE(Art::Gradient(red, blue), Art::Gradient(blue, red));
    // The same colours in the other direction need a key of their own.
    EXPECT_NE(Art::Gradient(red, blue), Art::HGradient(red, blue));

    EXPECT_EQ(Art::AvatarBg(13), Art::AvatarBg(-1));
    // The background is the very sprite that its two colours give, so the two functions share what
    // is kept.
    EXPECT_EQ(Art::AvatarBg(1), Art::CircleGradient(Art::H("#0EA5E9"), Art::H("#1D4ED8")));
    EXPECT_EQ(Art::Building(0, 5), Art::Building(0, 17));

    // `star` holds on to the old sprite, so a new one cannot take its address and seem equal.
    Engine::SpritePtr star = Art::Star();
    star->texture->Destroy();
    EXPECT_NE(Art::Star(), star);
    EXPECT_TRUE(Art::Star()->Alive());

    // What fails is not kept.
    EXPECT_THROW(Art::Cached("test", []() -> Engine::SpritePtr { throw std::runtime_error("no"); }),
                 std::runtime_error);
    // The key is the one that has just failed. Had the failure left anything behind, this maker
    // would not be asked and `star` would not come back.
    EXPECT_EQ(Art::Cached("test", [&] { return star; }), star);
}
