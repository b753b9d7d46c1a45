// What charts look like, read off the screen, and how long their pictures are kept.
#include "UI/Kit/Charts.h"

#include "kit_stage.h"

using namespace Engine;

namespace {

constexpr Color Red{1, 0, 0, 1}, Blue{0, 0, 1, 1}, Green{0, 1, 0, 1};

struct Chart : KitStage {
    // The colours at some places (0..1) of a picture on a black page.
    std::vector<Color> See(const SpritePtr& sprite, std::vector<Vec2> places) {
        auto image = Charts::Image(Build(), sprite, 200);
        Frame();
        Pixels picture = App::Screenshot();
        float scale = U::RootCanvas(page)->ScaleFactor();
        Box box = image->rect.Local();
        std::vector<Color> colors;
        for (Vec2 place : places) {
            Vec2 at = image->rect.ToWorld({box.x + box.w * place.x, box.y + box.h * place.y}) * scale;
            const uint8_t* p = &picture.rgba[(size_t(at.y) * size_t(picture.width) + size_t(at.x)) * 4];
            colors.push_back({p[0] / 255.0f, p[1] / 255.0f, p[2] / 255.0f, 1});
        }
        image->Destroy();
        return colors;
    }
    static bool Same(Color a, Color b) {
        return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 0.1f;
    }
};

}  // namespace

TEST_F(Chart, ALineGoesThroughItsValues) {
    auto steady = See(Charts::Line({5, 5, 5}, Green), {{0.25f, 0.5f}, {0.25f, 0.6f}, {0.25f, 0.3f}});
    EXPECT_TRUE(Same(steady[0], Green));
    EXPECT_TRUE(Same(steady[1], Black));  // above it nothing,
    EXPECT_GT(steady[2].g, 0.05f);        // below it a shade
    auto rising = See(Charts::Line({0, 10}, Red), {{0.02f, 0.13f}, {0.5f, 0.5f}, {0.97f, 0.86f}});
    for (Color c : rising) EXPECT_TRUE(Same(c, Red));
    for (auto& values : {Charts::Values{}, Charts::Values{3}})
        EXPECT_TRUE(Same(See(Charts::Line(values, Red), {{0.5f, 0.4f}})[0], Black));
}

TEST_F(Chart, ADonutRunsClockwiseFromTheTop) {
    const std::vector<Vec2> ring = {{0.9f, 0.5f}, {0.2f, 0.2f}, {0.2f, 0.8f}};
    auto full = See(Charts::Donut({50, 25, 25}, {Red, Green, Blue}), ring);
    EXPECT_TRUE(Same(full[0], Red));
    EXPECT_TRUE(Same(full[1], Green));
    EXPECT_TRUE(Same(full[2], Blue));
    const Color track{0.06f, 0.06f, 0.06f};  // all that shows when there is nothing to share
    for (auto& parts : {Charts::Values{0, -4}, Charts::Values{}})
        for (Color c : See(Charts::Donut(parts, {Red}), ring)) EXPECT_TRUE(Same(c, track));
    for (Color c : See(Charts::Donut({7}, {}), ring)) EXPECT_TRUE(Same(c, track));
}

TEST_F(Chart, TheLastTwelvePicturesAreKept) {
    static float life = 0;  // none of these was made before
    life += 100;
    auto picture = [](float value) { return Charts::Line({life + value, 1}, Red); };
    std::vector<SpritePtr> made;
    for (int i = 0; i < 12; i++) made.push_back(picture(static_cast<float>(i)));
    EXPECT_EQ(picture(0), made[0]);
    EXPECT_NE(Charts::Line({life, 1}, Blue), made[0]);  // the thirteenth
    EXPECT_EQ(picture(1), made[1]);
    EXPECT_NE(picture(0), made[0]);
    EXPECT_TRUE(made[0]->Alive());  // a screen may still show it
}
