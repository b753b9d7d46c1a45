// What the screen shows, by a few exact pixels.
#include <array>
#include <atomic>
#include <cmath>
#include <functional>
#include <stdexcept>
#include <thread>

#include "Engine/Image.h"
#include "Engine/Log.h"
#include "Engine/Renderer.h"
#include "Engine/Text.h"
#include "Engine/Worker.h"
#include "allocations.h"
#include "soon.h"
#include "stage.h"

using namespace Engine;

namespace {

using Rgb = std::array<int, 3>;
// Small letters are pixels to expect, from 0 to 255; capitals are colours to draw with, from 0 to
// 1.
constexpr Rgb black{0, 0, 0}, white{255, 255, 255}, red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255};
constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1};

// A white disc of radius 64 on 132 × 132 pixels, cut for panels with round corners.
SpritePtr Round() {
    // Shared by the tests, and made again if its texture has died since the last call.
    static SpritePtr sprite;
    if (sprite && sprite->Alive()) return sprite;
    Pixels pixels{132, 132, {}};
    for (int y = 0; y < 132; y++)
        for (int x = 0; x < 132; x++) {
            // Pixels run from 0 to 131, so the middle is 65.5. Alpha is full up to a distance of
            // 63.5 and gone at 64.5: an edge one pixel wide, with clear pixels outside it.
            const float distance = std::hypot(float(x) - 65.5f, float(y) - 65.5f);
            const auto alpha = uint8_t(255 * Clamp01(64.5f - distance));
            pixels.rgba.insert(pixels.rgba.end(), {255, 255, 255, alpha});
        }
    // Edges of 65 leave 132 - 2 * 65 = 2 pixels in the middle to be stretched.
    return sprite =
               Sprite::Create(Texture::Create(std::move(pixels), {.mipmaps = true}), Edges{65, 65, 65, 65});
}

// Lets a test pass its own change of the vertices as a function; with none set the list stays as
// it is.
struct Effect : VertexEffect {
    std::function<void(VertexList&)> change;
    void Change(VertexList& list) override {
        if (change) change(list);
    }
};

// Tests build with Panel, take a picture with Shoot and read it with At. At sees the last shot
// only, so a change to the scene shows there after the next Shoot.
class Drawing : public Stage {
  protected:
    // Measured from the parent's lower left corner.
    static Ref<Image> Panel(ObjectArg parent, Box place, Color color, float radius = 0) {
        auto object = Object::Create("Panel", parent);
        // Anchors and pivot both lie in the lower left corner, so position and size can be taken
        // from the box unchanged.
        object->rect.SetAnchors({0, 0}, {0, 0});
        object->rect.SetPivot({0, 0});
        object->rect.SetPosition({place.x, place.y});
        object->rect.SetSizeDelta({place.w, place.h});
        auto image = object->Add<Image>();
        image->SetColor(color);
        if (radius > 0) {
            image->SetSprite(Round());
            image->SetMode(Image::Mode::Sliced);
            // The disc has a radius of 64, so corners of 20 units need a multiplier of 64 / 20 =
            // 3.2.
            image->SetMultiplier(64 / radius);
        }
        return image;
    }
    void Shoot() { picture = App::Screenshot(); }
    Rgb At(float x, float y) const {  // in units of the screen, from its lower left corner
        // 430 units fill 1080 pixels, about 2.51 each: unit 10 is read from pixel 25. This holds
        // only while the screen is 1080 pixels wide.
        const float k = 1080 / 430.0f;
        const uint8_t* p = &picture.rgba[(size_t(y * k) * size_t(picture.width) + size_t(x * k)) * 4];
        return {p[0], p[1], p[2]};
    }
    Pixels picture;
};

TEST_F(Drawing, LaterSiblingsLieAbove) {
    auto under = Panel(screen, {10, 10, 100, 100}, Red);
    Panel(under, {50, 50, 100, 100}, Green);
    Panel(screen, {100, 10, 20, 200}, {0, 0, 1, 0.5f});
    Shoot();
    EXPECT_EQ(At(5, 5), black);
    EXPECT_EQ(At(20, 20), red);
    EXPECT_EQ(At(90, 90), green);
    EXPECT_EQ(At(105, 90), (Rgb{0, 127, 128}));
    EXPECT_EQ(At(105, 190), (Rgb{0, 0, 128}));
    // The green child spans 60 to 160 and comes forward together with its parent, over the blue
    // strip.
    under->object().MoveToLast();
    Shoot();
    EXPECT_EQ(At(105, 90), green);
}

TEST_F(Drawing, CornersAreRoundAndClean) {
    Panel(screen, {0, 0, 430, 932}, {0.5f, 0.5f, 0.5f, 1});
    Panel(screen, {100, 100, 200, 100}, Red, 30);
    Panel(screen, {100, 300, 40, 40}, White, 100);  // corners that do not fit shrink: a disc
    Shoot();
    EXPECT_EQ(At(200, 150), red);
    EXPECT_EQ(At(102, 150), red);
    // The corner's centre is (130, 130). This point is 36.8 away from it, outside the radius of
    // 30, while (112, 112) is 25.5 away and inside.
    EXPECT_EQ(At(104, 104), (Rgb{128, 128, 128}));
    EXPECT_EQ(At(112, 112), red);
    EXPECT_EQ(At(120, 320), white);
    // The radius shrinks from 100 to 20, half the side, around (120, 320): 24 away is outside, and
    // the next point, 15.6 away, is inside.
    EXPECT_EQ(At(103, 303), (Rgb{128, 128, 128}));
    EXPECT_EQ(At(109, 309), white);
    for (float x = 100; x < 130; x += 0.4f) {  // between grey and red, never darker than both
        const auto [r, g, b] = At(x, 104);
        EXPECT_GE(r, 127);
        // Grey gives 128 + 128 and red 255 + 0, so any even mix of them keeps the sum; a dark
        // fringe would lower it.
        EXPECT_NEAR(r + g, 256, 3);
        EXPECT_EQ(g, b);
    }
}

TEST_F(Drawing, ALongListIsMadeAsItScrollsIntoView) {
    screen->Add<RectClip>();
    auto list = Object::Create("List", screen);
    for (int i = 0; i < 200; i++)
        Panel(list, {0, float(i) * 100, 100, 100}, i % 3 == 0 ? Red : i % 3 == 1 ? Green : Blue);
    Shoot();
    // The screen has room for about ten rows of 100 units, so far fewer than 200 may be built.
    EXPECT_LT(Renderer::LastWork().meshes, 30);
    const Vec2 start = list->rect.Position();
    const Rgb colors[] = {red, green, blue};
    // Steps of 70 against rows of 100 put the row borders at changing heights, so rows enter and
    // leave at different moments.
    for (int y = 500; y <= 19000; y += 70) {
        list->rect.SetPosition(start - Vec2{0, float(y)});
        Shoot();
        const float corner = list->rect.WorldBounds().y;
        for (float at : {5.0f, 900.0f}) {
            // With the list's corner at -1230, height 5 lies 1235 up the list: row 12, and 12 % 3
            // = 0 is red.
            const int row = int((at - corner) / 100);
            ASSERT_EQ(At(list->rect.WorldBounds().x + 50, at), colors[row % 3]) << "scrolled by " << y;
        }
    }
}

TEST_F(Drawing, PicturesOfALongListArePaintedWhenTheyComeNear) {
    screen->Add<RectClip>();
    auto list = Object::Create("List", screen);
    // Painting runs on workers, so the count is atomic, and the copies of paint share it through
    // the pointer.
    auto painted = std::make_shared<std::atomic<int>>(0);
    constexpr int side = 512, rows = 150;
    for (int i = 0; i < rows; i++) {
        auto card = Panel(list, {0, float(i) * 100, 100, 100}, White, 20);
        card->object().Add<Mask>();
        auto paint = [=] {
            ++*painted;
            Pixels pixels{side, side, {}};
            for (int k = 0; k < side * side; k++)
                pixels.rgba.insert(pixels.rgba.end(), {255, uint8_t(i), 0, 255});
            // The row number is the green value, so a pixel tells whose picture is shown; 150 rows
            // fit into a byte.
            return pixels;
        };
        Panel(card, {0, 0, 100, 100}, White)
            ->SetSprite(Sprite::Create(Texture::Create(side, side, paint, {})));
    }
    const Vec2 start = list->rect.Position();
    // Jumps to the start, near the end and back to the middle, so the pictures needed were not
    // neighbours of those just seen.
    for (int row : {0, rows - 5, 60}) {
        list->rect.SetPosition(start - Vec2{0, float(row) * 100});
        Shoot();
        const Vec2 corner{list->rect.WorldBounds().x, list->rect.WorldBounds().y};
        for (int seen : {row + 1, row + 3})
            EXPECT_EQ(At(corner.x + 50, corner.y + float(seen) * 100 + 50), (Rgb{255, seen, 0}));
        // Paintings still under way would be missing from the count.
        ASSERT_TRUE(Soon(Worker::Idle));
        // Counts all three stops together: most rows passed over in the jumps must not be painted.
        EXPECT_LT(*painted, 100);
    }
}

TEST_F(Drawing, ClipsReachThroughNestedCanvasesAndReportWhatIsOutside) {
    auto view = Panel(screen, {100, 100, 100, 100}, White);
    view->object().Add<RectClip>();
    auto content = Object::Create("Content", view);
    content->Add<Canvas>();
    // Covers 50 to 150 on the screen, of which the clip leaves 100 to 150.
    auto inside = Panel(content, {-50, -50, 100, 100}, Red);
    auto outside = Panel(content, {500, 0, 50, 50}, Blue);
    Shoot();
    EXPECT_EQ(At(110, 110), red);
    EXPECT_EQ(At(90, 90), black);
    EXPECT_FALSE(inside->Culled());
    EXPECT_TRUE(outside->Culled());

    content->rect.SetPosition({-450, 0});  // scrolled: the flags follow even if nobody draws
    Frame();
    EXPECT_TRUE(inside->Culled());
    EXPECT_FALSE(outside->Culled());
    EXPECT_EQ(Renderer::LastWork().meshes, 0);
    Shoot();
    // The blue panel began at 600; moved by 450 it fills 150 to 200, just inside the clip.
    EXPECT_EQ(At(155, 140), blue);
    EXPECT_EQ(Renderer::LastWork().batches, 0);  // moved, not built anew

    // A clip without height shows nothing, so what is within its width is culled as well.
    view->object().rect.SetSizeDelta({100, 0});
    Frame();
    EXPECT_TRUE(outside->Culled());
    view->object().rect.SetSizeDelta({100, 100});

    view->object().Get<RectClip>()->SetEnabled(false);
    Shoot();
    EXPECT_EQ(At(195, 140), blue);
    view->object().Get<RectClip>()->SetEnabled(true);
    view->object().rect.SetRotation(45);  // a turned clip cuts along its own edges
    content->rect.SetPosition({0, 0});
    inside->object().rect.SetSizeDelta({400, 400});
    Shoot();
    EXPECT_EQ(At(100, 160), red);
    // Turned about its lower left corner, the clip is a diamond with x from 90 to 110 at this
    // height. The point lies in the box around the diamond but not in the diamond itself.
    EXPECT_EQ(At(60, 110), black);
    EXPECT_EQ(At(100, 110), red);
}

TEST_F(Drawing, WhatIsScrolledOutStaysHiddenBetweenThingsThatShow) {
    auto view = Panel(screen, {100, 100, 100, 100}, White);
    view->object().Add<RectClip>();
    Panel(view, {10, 70, 80, 20}, Green);  // all three in one batch
    // Covers 220 to 240, above the clip's end at 200. It stands between two visible panels, so
    // skipping it must not disturb the quad after it.
    Panel(view, {10, 120, 80, 20}, Red);
    Panel(view, {10, 10, 80, 20}, Blue);
    Shoot();
    EXPECT_EQ(At(150, 180), green);
    EXPECT_EQ(At(150, 230), black);
    EXPECT_EQ(At(150, 120), blue);
}

// Three masks deep, through a nested canvas: the children end where the last mask's warped outline does.
TEST_F(Drawing, MasksCutAlongTheirWarpedOutline) {
    auto outer = Panel(screen, {50, 300, 300, 300}, Clear, 40);
    // The picture is not drawn, but its round shape still cuts what is inside.
    outer->object().Add<Mask>()->SetShowPicture(false);
    auto nested = Object::Create("Nested", outer);
    nested->rect.SetAnchors({0, 0}, {1, 1});
    nested->rect.SetSizeDelta({0, 0});
    nested->Add<Canvas>();
    auto middle = Panel(nested, {0, 0, 300, 300}, White, 150);
    middle->object().Add<Mask>();
    auto inner = Panel(middle, {50, 50, 200, 200}, Blue, 20);
    auto warp = inner->object().Add<Effect>();
    warp->change = [](VertexList& list) {  // the top leans 60 units to the right
        // At 180 units up the shift is 54, so the left edge moves from 100 to 154 and the point
        // (110, 530) falls out of the mask.
        for (Vertex& v : list.vertices) v.position.x += v.position.y / 200 * 60;
    };
    inner->object().Add<Mask>()->SetShowPicture(false);
    Panel(inner, {-200, -200, 800, 800}, Red);
    Shoot();
    EXPECT_EQ(At(200, 450), red);
    EXPECT_EQ(At(295, 515), red);    // leans out of the rectangle,
    EXPECT_EQ(At(110, 530), white);  // leaves its old corner free
    EXPECT_EQ(At(318, 545), black);  // and ends with the disc around it
    EXPECT_EQ(At(200, 590), white);  // the disc shows its own picture
    EXPECT_EQ(At(60, 310), black);
    EXPECT_EQ(At(20, 450), black);

    warp->SetEnabled(false);
    Shoot();
    EXPECT_EQ(At(110, 530), red);
    // With all three masks off the red panel shows whole, from -100 to 700, and so also left of
    // where the outer one began.
    outer->object().Get<Mask>()->SetEnabled(false);
    middle->object().Get<Mask>()->SetEnabled(false);
    inner->object().Get<Mask>()->SetEnabled(false);
    Shoot();
    EXPECT_EQ(At(20, 450), red);
}

TEST_F(Drawing, ACanvasFollowsTheSizeOfWhatIsAroundIt) {
    auto box = Panel(screen, {0, 0, 100, 100}, Red);
    auto page = Object::Create("Page", box);
    // Stretched anchors with zero offsets keep the page as large as the box, whatever size that
    // takes.
    page->rect.SetAnchors({0, 0}, {1, 1});
    page->rect.SetOffsets({0, 0}, {0, 0});
    page->Add<Canvas>();
    page->Add<Image>()->SetColor({0, 0, 1, 1});
    auto corner = Panel(page, {-20, -20, 20, 20}, Green);
    // Hangs on the page's upper right corner: it fills 80 to 100 at first and 180 to 200 once the
    // box has grown.
    corner->object().rect.SetAnchors({1, 1}, {1, 1});
    Shoot();
    EXPECT_EQ(At(90, 90), green);
    box->object().rect.SetSizeDelta({200, 200});
    Shoot();
    EXPECT_EQ(At(90, 90), blue);
    EXPECT_EQ(At(190, 190), green);
}

TEST_F(Drawing, WhatChangedWhileItWasHiddenIsSeenAfterwards) {
    auto page = Panel(screen, {0, 0, 300, 300}, Red);
    page->object().Add<Canvas>();
    auto card = Panel(page, {0, 0, 100, 100}, Red);
    auto gone = Panel(page, {200, 200, 100, 100}, Red);
    gone->object().Add<Canvas>();
    Shoot();
    page->object().SetActive(false);
    Shoot();
    page->SetColor(Green);
    card->SetColor({0, 0, 1, 1});
    gone->object().Destroy();
    // A shot between the changes and the return: drawing nothing here must not count the changes
    // as done.
    Shoot();
    EXPECT_EQ(At(50, 50), black);
    page->object().SetActive(true);
    Shoot();
    EXPECT_EQ(At(50, 50), blue);
    // The destroyed panel had a canvas of its own; nothing kept from it may show over the page,
    // which is green by now.
    EXPECT_EQ(At(250, 250), green);
}

TEST_F(Drawing, GroupsFadeAllInside) {
    auto page = Panel(screen, {0, 0, 200, 200}, White);
    auto group = page->object().Add<Group>();
    auto nested = Object::Create("Nested", page);
    nested->Add<Canvas>();
    Panel(nested, {0, 0, 50, 50}, Red)->object().Add<Group>()->SetAlpha(0.5f);
    group->SetAlpha(0.5f);
    Shoot();
    EXPECT_EQ(At(10, 10), (Rgb{128, 128, 128}));
    // Red takes both groups, 0.5 * 0.5 = 0.25: its channel is 64 + 0.75 * 128 = 160, and the green
    // one 0.75 * 128 = 96.
    EXPECT_NEAR(At(60, 60)[0], 160, 1);  // a quarter of red over half a white
    EXPECT_NEAR(At(60, 60)[1], 96, 1);
    group->SetAlpha(0.8f);
    Shoot();
    // Fading a group leaves the batches as they were built.
    EXPECT_EQ(Renderer::LastWork().batches, 0);
    auto own = nested->Add<Group>();  // on the canvas itself
    // White at 0.8 gives 204. With its own alpha at 1 the red covers 0.8 * 0.5 = 0.4 of that and
    // takes 82 away; at 0.5 it takes 41, and at 0 nothing.
    for (auto [alpha, shown] : {std::pair{0.0f, 204}, {1.0f, 204 - 82}, {0.5f, 204 - 41}, {0.0f, 204}}) {
        own->SetAlpha(alpha);
        Shoot();
        EXPECT_NEAR(At(60, 60)[1], shown, 1) << alpha;
    }
    group->SetAlpha(0);
    Shoot();
    EXPECT_EQ(At(60, 60), black);
}

// Colours are mixed between vertices only: a panel of 16 shows the inner stops at its corner rows.
TEST_F(Drawing, EffectsSampleAtTheVertices) {
    const auto stops = [](VertexList& list) {
        for (Vertex& v : list.vertices) {
            const float t = v.position.y / 100;
            v.color = ToColor8(t < 0.1f || t > 0.9f ? Blue : Red);
        }
    };
    auto round = Panel(screen, {0, 0, 100, 100}, White, 20),
         square = Panel(screen, {200, 0, 100, 100}, White);
    for (auto& panel : {round, square}) panel->object().Add<Effect>()->change = stops;
    Shoot();
    EXPECT_EQ(At(50, 50), red);
    // The lowest row of vertices is blue and the next, about 20 units up, is red, so at height 2
    // about nine tenths of the blue are left.
    EXPECT_GT(At(50, 2)[2], 200);
    // The plain panel has vertices at its two ends only. Both are blue, so the red between them
    // never shows.
    EXPECT_EQ(At(250, 50), blue);
}

TEST_F(Drawing, ShadowsFadeWithTheirVerticesAndRunInOrder) {
    auto panel = Panel(screen, {100, 100, 50, 50}, {1, 0, 0, 0.5f});
    panel->object().Add<Shadow>()->Set(Green, {30, -30});
    VertexList list;
    // Fill and Change are called by hand to count what they make: four vertices for the panel and
    // four for the shadow.
    panel->Fill(list);
    panel->object().Get<Shadow>()->Change(list);
    ASSERT_EQ(list.vertices.size(), 8u);
    // The shadow's green is opaque, yet it may not be stronger than the panel that casts it, which
    // has half alpha.
    EXPECT_EQ(list.vertices[0].color.a, 128);
    Shoot();
    EXPECT_EQ(At(105, 145), (Rgb{128, 0, 0}));
    EXPECT_EQ(At(170, 80), (Rgb{0, 128, 0}));
    // Half red over half green: 128 of red, and the shadow's 128 halved to 64.
    EXPECT_EQ(At(140, 110), (Rgb{128, 64, 0}));  // the shadow lies under it
    panel->object().Add<Outline>()->Set(Blue, {5, 5});
    panel->Fill(list = {});
    for (auto& effect : panel->object().GetInside<VertexEffect>()) effect->Change(list);
    // The outline adds four copies of all it finds, the shadow included: 8 + 4 * 8 = 40.
    EXPECT_EQ(list.vertices.size(), 40u);
    Shoot();
    // The shadow starts at x = 130, so blue at 127 can only come from its outline.
    EXPECT_GT(At(127, 73)[2], 0);  // the outline runs around the shadow too
}

TEST_F(Drawing, FilledTiledAndMovingPictures) {
    Pixels halves{2, 1, {255, 0, 0, 255, 0, 0, 255, 255}};  // red, blue
    auto texture = Texture::Create(halves, {.repeat = true, .point = true});
    auto ring = Panel(screen, {0, 0, 100, 100}, Green);
    ring->SetMode(Image::Mode::FilledRing);
    // 0.3 of a turn is 108 degrees. The point (95, 40) lies at about 103 and is filled; (70, 10)
    // lies at about 153 and is not.
    ring->SetAmount(0.3f);
    auto bar = Panel(screen, {0, 200, 100, 10}, Green);
    bar->SetMode(Image::Mode::FilledLeft);
    bar->SetAmount(0.4f);
    // One pixel of the texture takes one unit, so five units hold two tiles and the red half of a
    // third.
    auto tiled = Panel(screen, {200, 200, 5, 5}, White);
    tiled->SetSprite(Sprite::Create(texture));
    tiled->SetMode(Image::Mode::Tiled);
    auto moving = Object::Create("Window", screen)->Add<TextureImage>();
    moving->SetTexture(texture);
    // The texture repeats, so the 1000 drops out and the window starts at its middle, on blue. Two
    // widths over 100 units make stripes of 25.
    moving->SetWindow({1000.5f, 0, 2, 1});
    Shoot();
    EXPECT_EQ(At(70, 90), green);  // clockwise from the top
    EXPECT_EQ(At(95, 40), green);
    EXPECT_EQ(At(70, 10), black);
    EXPECT_EQ(At(30, 90), black);
    EXPECT_EQ(At(35, 205), green);
    EXPECT_EQ(At(45, 205), black);
    EXPECT_EQ(At(200.5f, 202), red);
    EXPECT_EQ(At(203.5f, 202), blue);
    EXPECT_EQ(At(204.5f, 202), red);
    const float left = 215 - 50, y = 466;  // centred, 100 wide: blue, red, blue, red
    EXPECT_EQ(At(left + 10, y), blue);
    EXPECT_EQ(At(left + 40, y), red);
    EXPECT_EQ(At(left + 90, y), red);
}

TEST_F(Drawing, DestroyedAndUpdatedTextures) {
    const auto plain = [](int side, uint8_t r, uint8_t g) {
        Pixels pixels{side, side, {}};
        for (int i = 0; i < side * side; i++) pixels.rgba.insert(pixels.rgba.end(), {r, g, 0, 255});
        return pixels;
    };
    for (int side : {16, 400}) {  // shared with others, and on its own
        auto texture = Texture::Create(plain(side, 255, 0), {.keepPixels = true});
        auto image = Panel(screen, {0, 0, 100, 100}, White);
        image->SetSprite(Sprite::Create(texture));
        Shoot();
        EXPECT_EQ(At(50, 50), red);
        texture->Update(plain(side, 0, 255));
        Shoot();
        EXPECT_EQ(At(50, 50), green);
        // Read has to give the updated pixels and not those the texture was created with.
        EXPECT_EQ(texture->Read().rgba[1], 255);
        texture->Destroy();
        EXPECT_FALSE(image->GetSprite()->Alive());
        Shoot();
        // A dead texture shows nothing at all, not a white panel: the black is the empty screen.
        EXPECT_EQ(At(50, 50), black);
        // Clears the place for the next size, which is drawn in the same spot.
        image->object().Destroy();
    }
}

TEST_F(Drawing, TexturesPaintedOnWorkers) {
    const auto plain = [](int side, uint8_t r, uint8_t g) {
        Pixels pixels{side, side, {}};
        for (int i = 0; i < side * side; i++) pixels.rgba.insert(pixels.rgba.end(), {r, g, 0, 255});
        return pixels;
    };
    auto shown = [&](int side, std::function<Pixels()> paint) {
        auto image = Panel(screen, {0, 0, 100, 100}, White);
        image->SetSprite(Sprite::Create(Texture::Create(side, side, std::move(paint), {.mipmaps = true})));
        Shoot();
        // At reads the picture already taken, so the object can go before the colour is looked up.
        image->object().Destroy();
        return At(50, 50);
    };
    for (int side : {16, 400}) {  // shared with others, and on its own
        EXPECT_EQ(shown(side, [=] { return plain(side, 255, 0); }), red);
        EXPECT_EQ(shown(side, [=] { return plain(side + 1, 255, 0); }), black);  // not what was promised
        // An exception on a worker must not reach the test; the panel just stays empty.
        EXPECT_EQ(shown(side, []() -> Pixels { throw std::runtime_error("no colours"); }), black);
    }

    auto texture = Texture::Create(16, 16, [=] { return plain(16, 255, 0); }, {.keepPixels = true});
    // Read straight after Create must give the painted pixels, even if no worker had begun.
    EXPECT_EQ(texture->Read().rgba[0], 255);
    texture = Texture::Create(16, 16, [=] { return plain(16, 255, 0); }, {.keepPixels = true});
    // An update beats the painting that was ordered before it, even if that one ends later.
    texture->Update(plain(16, 0, 255));
    EXPECT_EQ(texture->Read().rgba[0], 0);
}

// Somebody who looks at photos for hours: those not seen for long leave the card and are painted again.
TEST_F(Drawing, PicturesUnseenForLongArePaintedAgain) {
    // Each photo takes 1024 * 1024 * 4 bytes, 4 MB, so all of them together come to 200 MB.
    constexpr int side = 1024, count = 50;
    auto painted = std::make_shared<std::atomic<int>>(0);
    std::vector<SpritePtr> photos;
    for (int i = 0; i < count; i++) {
        auto paint = [=] {
            ++*painted;
            Pixels pixels{side, side, std::vector<uint8_t>(side * side * 4, 255)};
            // The red value is the photo's number, so a pixel proves which one is on the screen.
            for (size_t k = 0; k < pixels.rgba.size(); k += 4) pixels.rgba[k] = uint8_t(i);
            return pixels;
        };
        photos.push_back(Sprite::Create(Texture::Create(side, side, paint, {})));
    }
    auto kept = Panel(screen, {200, 0, 100, 100}, White), image = Panel(screen, {0, 0, 100, 100}, White);
    // Photo 0 is part of every shot, so it must stay however many others come and go.
    kept->SetSprite(photos[0]);
    const auto show = [&](int i) {
        image->SetSprite(photos[size_t(i)]);
        Shoot();
        EXPECT_EQ(At(50, 50), (Rgb{i, 255, 255}));
        EXPECT_EQ(At(250, 50), (Rgb{0, 255, 255}));
    };
    for (int i = 1; i < count; i++) show(i);
    // Each was painted once, when it was first shown, and none ahead of need or twice.
    EXPECT_EQ(*painted, count);
    show(count - 2);  // seen a moment ago
    EXPECT_EQ(*painted, count);
    show(1);
    // Photo 1 was last seen in the first shot and has to be painted again. The count grows by one
    // only, so photo 0 was kept all along.
    EXPECT_EQ(*painted, count + 1);
}

// Fails halfway through, with one quad already in the list.
class Broken : public Graphic {
  public:
    void Fill(VertexList& list) override {
        list.AddQuad(object().rect.Local(), Red);
        throw std::runtime_error("no more");
    }
};
class Many : public Graphic {  // more vertices than 16-bit indices can count
  public:
    void Fill(VertexList& list) override {
        // Four vertices each make 80000, beyond the 65535 that 16 bits reach. Only the last quad
        // is green, so green on top shows that the mesh was drawn to its end.
        for (int i = 0; i < 20000; i++) list.AddQuad({0, 0, 10, 10}, i < 19999 ? Red : Green);
    }
};

TEST_F(Drawing, BrokenAndLargeMeshes) {
    auto broken = Object::Create("Broken", screen);
    broken->Add<Broken>();
    auto many = Object::Create("Many", screen);
    many->rect.SetPosition({100, 100});
    many->rect.SetScale({-1, 1});  // turned inside out, still seen
    many->Add<Many>();
    Log::SetQuiet(true);
    Shoot();
    EXPECT_EQ(At(215, 466), red);  // what was added before the exception stays
    EXPECT_EQ(At(310, 582), green);
}

TEST_F(Drawing, AnIdleScreenDoesNothingAndATickingTextLittle) {
    for (int i = 0; i < 50; i++) Panel(screen, {0, float(i) * 10, 100, 9}, White, 4);
    auto badge = Object::Create("Badge", screen);
    badge->Add<Canvas>();
    auto text = badge->Add<Text>();
    text->SetText("0");
    // The first step builds everything; the steps after it have nothing left to do.
    App::Step(0.016f, true);
    for (int i = 0; i < 100; i++) {
        App::Step(0.016f, true);
        const auto& stats = App::LastFrame();
        ASSERT_EQ(stats.layouts + stats.meshes + stats.batches + stats.drawCalls, 0);
    }
    // Not even memory is asked for when nothing has changed.
    const int before = Allocations();
    Renderer::Refresh();
    Renderer::Draw();
    EXPECT_EQ(Allocations(), before);
    text->SetText("1");
    App::Step(0.016f, true);
    // The badge is a canvas of its own, so a new text rebuilds one mesh and one batch, and the 50
    // panels are left alone.
    EXPECT_EQ(App::LastFrame().meshes, 1);
    EXPECT_EQ(App::LastFrame().batches, 1);
}

TEST_F(Drawing, ManyQuadsTakeFewCalls) {
    TextStyle style;
    for (int i = 0; i < 500; i++) {
        // Ten to a row: i = 23 is column 3 of row 2, at x = 129 and y = 36.
        const float x = float(i % 10) * 43, y = float(i / 10) * 18;
        Panel(screen, {x, y, 40, 16}, Red, 5);
        Panel(screen, {x + 2, y + 2, 10, 10}, White);
        Panel(screen, {x + 14, y + 2, 10, 10}, Blue, 5);
        auto text = Object::Create("Text", screen);
        // Placed from the middle of the screen, unlike the panels, hence the shift to the left and
        // down.
        text->rect.SetPosition({x - 180, y - 450});
        text->Add<Text>()->SetText("Цена");
    }
    Shoot();
    EXPECT_GT(Renderer::LastWork().drawCalls, 0);
    // 2000 objects alternate between round, plain and text, so they must share calls across kinds
    // and not just with their neighbours.
    EXPECT_LE(Renderer::LastWork().drawCalls, 60);
}

TEST_F(Drawing, TheSameSceneGivesTheSamePicture) {
    for (int i = 0; i < 40; i++) {
        auto panel =
            Panel(screen, {float(i * 9), float(i * 20), 100, 50}, {float(i) / 40, 0.5f, 0.2f, 0.7f}, 12);
        // Turned and half clear, the panels overlap, so any change in order or rounding would show
        // in the bytes.
        panel->object().rect.SetRotation(float(i) * 7);
        Object::Create("Text", panel)->Add<Text>()->SetText("Гараж " + std::to_string(i) + " 🏁");
    }
    Shoot();
    const Pixels first = picture;
    Renderer::DrawAnew();
    Shoot();
    EXPECT_TRUE(first.rgba == picture.rgba);
    // What was made for another size must leave no trace after the way back.
    App::Resize(500, 700);
    Frame();
    App::Resize(1080, 2400);
    Shoot();
    EXPECT_TRUE(first.rgba == picture.rgba);
}

}  // namespace
