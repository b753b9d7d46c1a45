// The first three on their steps, in a light that moves a little.
#include <array>
#include <cmath>
#include <numbers>

#include "Apps/Clubs/TopParts.h"
#include "Apps/Clubs/TopUi.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/Ticker.h"
#include "UI/Online/PlayerSheet.h"

using namespace Engine;

namespace TopUi {
namespace {

constexpr float Height = 344;
constexpr int SparkCount = 16;

// Pictures ------------------------------------------------------------------------------------------------

SpritePtr Rays() {
    // The canvas counts y upwards, so the rays start at the middle of its upper edge and fall down
    // from there. Each point is lit by its angle and its distance from that source.
    return Art::Painted("toprays", 420, 300, [](Painter& canvas) {
        struct Ray {
            float angle, width;
        };
        // Angles and widths are in degrees, zero pointing straight down. The uneven steps keep the
        // fan from looking regular.
        constexpr Ray rays[] = {{-52, 5}, {-36, 4}, {-21, 6}, {-8, 3.5f},
                                {6, 5},   {19, 4},  {33, 6},  {48, 4.5f}};
        auto light = [&](float px, float py) {
            const float x = px - 210, y = 300 - py;
            if (y <= 0) return White.WithAlpha(0);
            // With x as the first argument the angle is measured from the vertical, not from the x
            // axis: x = 100 and y = 100 give 45.
            const float angle = std::atan2(x, y) * 180 / std::numbers::pi_v<float>;
            float sum = 0;
            // Each ray is a bell curve over the angle: full in its middle, about 0.61 of that one
            // `width` away. Neighbours add up where they overlap.
            for (auto& ray : rays) sum += std::exp(-0.5f * Painter::Sq((angle - ray.angle) / ray.width));
            // The light fades with the square of the remaining way: a quarter is left at 150 from
            // the source, nothing from 300 on.
            const float fall = Painter::Sq(Clamp01(1 - std::hypot(x, y) / 300));
            return White.WithAlpha(Clamp01((0.32f * sum + 0.05f) * fall));
        };
        // A negative distance means inside the shape, so the constant -1 covers the whole canvas
        // and `light` alone decides what is seen.
        canvas.Fill([](float, float) { return -1.0f; }, light, 0, 0, 420, 300);
    });
}

SpritePtr Sweep() {
    return Art::Painted("topsweep", 256, 256, [](Painter& canvas) {
        auto ring = [](float x, float y) {
            // The distance to a circle, folded by abs, makes a band 3.5 to each side of the radius
            // 118.5: from 115 to 122, which stays within the half width of 128.
            return std::abs(Painter::SdCircle(x, y, 128, 128, 118.5f)) - 3.5f;
        };
        auto fade = [](float x, float y) {
            // The angle as a part of a full turn. atan2 gives negative values for half of the
            // circle, which the next line lifts into 0 to 1: -0.25 becomes 0.75.
            float turn = std::atan2(y - 128, x - 128) / (2 * std::numbers::pi_v<float>);
            if (turn < 0) turn += 1;
            // Opacity climbs from 0.18 to 1 around the ring, with about 0.39 at half a turn. The
            // jump where the turn closes is what makes the rotation visible. White lets Winner
            // tint the ring with the medal's colour.
            return White.WithAlpha(0.18f + 0.82f * turn * turn);
        };
        canvas.Fill(ring, fade, 0, 0, 256, 256);
    });
}

SpritePtr Crown() {
    return Art::Painted("topcrown", 160, 120, [](Painter& canvas) {
        canvas.PolyGrad({{18, 22}, {10, 92}, {50, 58}, {80, 108}, {110, 58}, {150, 92}, {142, 22}}, GoldHi,
                        GoldLo, 4);
        canvas.Box(80, 18, 64, 9, 4, U::Hex("#C98A1E"));
        // Each ball sits 4 above a tip of the polygon, so moving a tip means moving its ball.
        for (const Vec2 ball : {Vec2{10, 96}, {80, 112}, {150, 96}}) canvas.Circle(ball.x, ball.y, 9, GoldHi);
        canvas.Circle(80, 50, 8, U::Hex("#EF4444"));
        canvas.Circle(46, 42, 6, U::Hex("#60A5FA"));
        canvas.Circle(114, 42, 6, U::Hex("#34D399"));
    });
}

// The steps and who stands on them --------------------------------------------------------------------------

void Step(ObjectArg stage, float x, float height, int32_t place) {
    const Color medal = Medal(place);
    auto step = Shaded(stage, 16, medal.WithAlpha(0.34f), medal.WithAlpha(0.04f), "Step");
    // Anchored to the bottom of the stage, so steps of different height stand on one line. At 112
    // wide and 124 apart they leave a gap of 12.
    U::Place(step, 0.5f, 0, x, 14, 112, height);
    Ui::Border(step, 16, 0.16f);
    Top(U::Img(step, Lighter(medal, 0.3f).WithAlpha(0.95f), 1.5f, "Edge"), 0, -6, 64, 3);
    U::Stretch(U::TxtW(step, std::to_string(place), place == 1 ? 30 : 24,
                       Lighter(medal, 0.2f).WithAlpha(0.85f), Align::MiddleCenter, U::Wt::Bold),
               0, 6);
}

// Gives the ring around the face, which turns.
Ref<Graphic> Winner(ObjectArg stage, const NPlayer& p, int32_t place, float x, int32_t by) {
    const bool first = place == 1;
    const Color medal = Medal(place);
    // `y` is the middle of the face, counted down from the stage's upper edge. The first face
    // reaches from -66 to -162, the others from -100 to -172, which lifts the winner above them.
    const float size = first ? 96 : 72, y = first ? -114 : -136;
    if (first) Top(U::Sprite(stage, Crown(), {}, "Crown"), x, size / 2 + y + 18, 40, 30);
    Top(U::Img(stage, medal.WithAlpha(0.18f), (size + 14) / 2, "Halo"), x, y, size + 14, size + 14);
    auto ring = U::Sprite(stage, Sweep(), medal, "Ring");
    Top(ring, x, y, size + 14, size + 14);
    Face(Top(U::New("Face", stage), x, y, size, size), p, size);
    if (p.online) {
        auto disc = U::Img(stage, U::Hex("#0D0A07"), 8, "Online");
        // 0.35 of the size on both axes is about 0.495 from the middle, so the mark sits right at
        // the rim of the round portrait.
        Top(disc, x + 0.35f * size, y - 0.35f * size, 16, 16);
        Dot(disc);
    }
    const float below = y - size / 2;
    auto coin = Shaded(stage, 13, Lighter(medal, 0.45f), Darker(medal, 0.25f), "Coin");
    Top(coin, x, below - 2, 26, 26);
    Coin(coin, place, 13);

    Top(Ellipsis::Line(stage, Strings::Literal(p.nick), first ? 15 : 13, Text, U::Wt::Bold,
                       Align::MiddleCenter),
        x, below - 28, first ? 132 : 112, 20);
    // From here `next` runs downwards. The tag takes 21 of it; without a tag the figure and its
    // unit move up into that place.
    float next = below - 28 - (first ? 21 : 19);
    if (!p.clubTag.empty()) {
        auto tag = Tag(stage, p.clubTag, medal.WithAlpha(0.16f), Lighter(medal, 0.25f), 8, 100);
        Top(tag, x, next, tag->rect.Width(), 17);
        next -= 21;
    }
    const auto figure = Parts(p, by);
    auto value = U::TxtW(stage, figure.value, first ? 22 : 17, first ? GoldHi : Lighter(medal, 0.3f),
                         Align::MiddleCenter, U::Wt::Bold);
    // A long figure shrinks down to size 12 rather than running out of its box.
    value->SetBestFit(12, first ? 22 : 17);
    Top(value, x, next - 3, 124, 26);
    Top(U::TxtW(stage, figure.unit, 11, Sub, Align::MiddleCenter, U::Wt::Medium), x, next - 21, 124, 14);
    // The clear image is added last to lie over the whole column and catch the taps. Its width of
    // 122 is below the spacing of 124, so neighbours do not overlap.
    auto touch = U::Img(stage, Clear, 0, "Touch");
    Top(touch, x, y - 10, 122, size + 120);
    U::Clickable(touch, [id = p.id] { NetUi::PlayerSheet(id); });
    return ring;
}

// The light -------------------------------------------------------------------------------------------------

// Moves by the time since the program's start: a stage that is built anew goes on where the last one was.
struct Light {
    Ref<Graphic> rays, glow, live;
    std::array<Ref<Graphic>, SparkCount> sparks;
    std::array<float, SparkCount> phases{};
    std::vector<Ref<Graphic>> rings;  // of the places 2, 1 and 3

    // Sets each value from the time alone and adds nothing up, so a late or skipped tick does no
    // harm. A graphic that is not set is passed over.
    void Move() const {
        const auto t = static_cast<float>(Clock::Real());
        if (rays) rays->object().rect.SetRotation(3.5f * std::sin(0.35f * t));
        if (glow) glow->SetColor(Gold.WithAlpha(0.36f + 0.08f * std::sin(1.4f * t)));
        // The sum runs from -0.45 to 0.75 and is clamped, so a spark stays dark for a part of its
        // cycle instead of only dimming.
        for (size_t i = 0; i < sparks.size(); i++)
            if (sparks[i])
                sparks[i]->SetColor(GoldHi.WithAlpha(Clamp01(0.15f + 0.6f * std::sin(1.8f * t + phases[i]))));
        // Index 1 is the first place, whose ring turns faster. With fewer than three players
        // `rings` is empty and nothing turns.
        for (size_t i = 0; i < rings.size(); i++)
            if (rings[i])
                rings[i]->object().rect.SetRotation(std::fmod(t * (i == 1 ? -50.0f : -32.0f), 360.0f));
        // abs folds the wave into pulses between 0.45 and 1, so the dot never goes out.
        if (live) live->SetColor(Online.WithAlpha(0.45f + 0.55f * std::abs(std::sin(2.2f * t))));
    }
};

void Sparks(ObjectArg stage, Light& light) {
    Random chance(7);  // always the same ones
    auto draw = [&] { return static_cast<float>(chance.Sample()); };
    for (auto& spark : light.sparks) {
        // For draws from 0 to 1 the sparks lie within 180 to each side, 18 to 168 below the upper
        // edge, and measure 2 to 4.5. Another order of the draws would change the whole pattern.
        const float x = 360 * draw() - 180, y = -(150 * draw() + 18), size = 2 + 2.5f * draw();
        spark = U::Img(stage, GoldHi.WithAlpha(0.6f), size / 2, "Spark");
        Top(spark, x, y, size, size);
    }
    // 6.28 is about a full circle, so the sparks do not flicker in step.
    for (auto& phase : light.phases) phase = 6.28f * draw();
}

void LivePill(ObjectArg stage, Light& light) {
    auto pill = U::Img(stage, Black.WithAlpha(0.35f), 11, "Live");
    U::Place(pill, 1, 1, -14, -15, 66, 22);
    light.live = U::Img(pill, Online, 3.5f, "Dot");
    Left(light.live, 10, 0, 7, 7);
    Left(U::TxtW(pill, "LIVE", 10, White.WithAlpha(0.85f), Align::MiddleLeft, U::Wt::Bold), 22, 0, 40, 16);
}

}  // namespace

void Stage(Ui& ui, const NTopRes& top, int32_t by) {
    // Filled while the stage is built and handed to the ticker at the end, so each moving piece
    // must be put in before that.
    Light light;
    auto stage = Shaded(ui.Root, 28, U::Hex("#2B1B07"), U::Hex("#0D0A07"), "Stage");
    U::LE(stage, Height);
    Ui::Border(stage, 28, 0.08f);
    light.rays = U::Sprite(stage, Rays(), Gold.WithAlpha(0.55f), "Rays", false);
    U::Place(light.rays, 0.5f, 1, 0, -2, 380, 300);
    light.glow = U::Sprite(stage, Art::Glow(), Gold.WithAlpha(0.42f), "Glow", false);
    Top(light.glow, 0, -116, 270, 270);
    Sparks(stage, light);
    U::Place(U::TxtW(stage, "ТОП-3 · " + Strings::Upper(NameOf(by)), 11, GoldHi.WithAlpha(0.75f),
                     Align::MiddleLeft, U::Wt::Bold),
             0, 1, 18, -18, 220, 16);
    LivePill(stage, light);
    // The podium is drawn only with all three places taken; otherwise a line of text stands in its
    // stead.
    if (top.players.size() >= 3) {
        Step(stage, 0, 62, 1);
        Step(stage, -124, 44, 2);
        Step(stage, 124, 32, 3);
        // The order is left, middle, right, and Move counts on the winner being the second. The
        // winners come after the steps so that they are drawn over them.
        light.rings = {Winner(stage, top.players[1], 2, -124, by), Winner(stage, top.players[0], 1, 0, by),
                       Winner(stage, top.players[2], 3, 124, by)};
    } else {
        Top(U::TxtW(stage, "Пьедестал ждёт тройку лидеров", 14, Sub, Align::MiddleCenter, U::Wt::Medium), 0,
            -172, 320, 20);
    }
    U::Isolate(stage);  // what moves here draws nothing else anew
    stage->object().Add<Ticker>()->Set(0.03f, [light = std::move(light)] { light.Move(); });
}

}  // namespace TopUi
