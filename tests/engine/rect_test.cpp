/*
 * Checks how a rect's size, offsets and points follow from anchors, pivot, turn and scale on the
 * fixture's off-screen canvas. Sizes are read straight after the setters, so they must not wait
 * for a frame; one frame is run only after the screen itself changes.
 */
#include "stage.h"

using namespace Engine;

namespace {

using RectTest = Stage;

TEST_F(RectTest, AStretchedChildKnowsItsSizeAtOnce) {
    EXPECT_FLOAT_EQ(screen->Get<Canvas>()->ScaleFactor(), 1080.0f / 430);
    auto child = Object::Create("Child", screen);
    child->rect.SetAnchors({0, 0}, {1, 1});
    // Left 10 and right 30 are taken from the parent's width: 430 - 40 = 390.
    child->rect.SetOffsets({10, 20}, {-30, -40});
    EXPECT_FLOAT_EQ(child->rect.Width(), 430 - 40);
    auto inner = Object::Create("Inner", child);
    // Half of 390 gives 195 across; the y anchors meet, so the height is the size delta alone.
    inner->rect.SetAnchors({0, 0.5f}, {0.5f, 0.5f});
    inner->rect.SetSizeDelta({0, 7});
    EXPECT_EQ(inner->rect.Size(), (Vec2{195, 7}));

    App::Resize(860, 2400);  // the height follows, the width stays 430 units
    Frame();
    EXPECT_FLOAT_EQ(child->rect.Width(), 390);
    EXPECT_FLOAT_EQ(child->rect.Height(), 1200 - 60);
}

TEST_F(RectTest, AnchorsAndPivotKeepPositionAndSizeDelta) {
    auto child = Object::Create("Child", screen);
    child->rect.SetSizeDelta({100, 50});
    child->rect.SetPosition({7, 9});
    child->rect.SetPivot({0, 1});
    child->rect.SetAnchors({0, 1}, {1, 1});
    EXPECT_EQ(child->rect.Position(), (Vec2{7, 9}));
    EXPECT_EQ(child->rect.SizeDelta(), (Vec2{100, 50}));
    // Offsets are counted from the pivot, the upper left corner here: 9 - 50 = -41 below and 7 +
    // 100 = 107 to the right.
    EXPECT_EQ(child->rect.OffsetMin(), (Vec2{7, -41}));
    EXPECT_EQ(child->rect.OffsetMax(), (Vec2{107, 9}));
    child->rect.SetWidth(100);
    // With stretched x anchors the delta is what the width adds to the parent's: 100 - 430.
    EXPECT_FLOAT_EQ(child->rect.SizeDelta().x, -330);
}

TEST_F(RectTest, PointsTravelThroughTurnedAndScaledParents) {
    auto page = Object::Create("Page", screen);
    page->rect.SetAnchors({0, 0}, {0, 0});
    page->rect.SetPosition({100, 200});
    page->rect.SetRotation(90);
    page->rect.SetScale({2, 3});
    auto child = Object::Create("Child", page);
    child->rect.SetPosition({10, 0});
    const Vec2 world = child->rect.ToWorld({0, 0});  // 10 along the page's x, doubled, turned to point up
    EXPECT_NEAR(world.x, 100, 1e-3);
    EXPECT_NEAR(world.y, 220, 1e-3);
    // Undoing the quarter turn makes (-3, 0) into (0, 3), and the y scale of 3 leaves 1.
    const Vec2 back = child->rect.FromWorld(world + Vec2{-3, 0});
    EXPECT_NEAR(back.x, 0, 1e-3);
    EXPECT_NEAR(back.y, 1, 1e-3);

    const float scale = 1080.0f / 430;
    const Vec2 touched = child->rect.FromScreen(world * scale);
    EXPECT_NEAR(touched.x, 0, 1e-3);
    EXPECT_NEAR(touched.y, 0, 1e-3);
}

}  // namespace
