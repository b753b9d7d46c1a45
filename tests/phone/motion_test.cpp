// How things move: where they are at a given time, and that they end where they should.
#include "UI/Motion/Motion.h"

#include "Engine/Clock.h"
#include "Game/Fmt.h"
#include "UI/Lux/LuxEffects.h"
#include "kit_stage.h"

using namespace Engine;

namespace {

struct Moving : KitStage {
    ObjectRef box = nullptr;
    void SetUp() override {
        KitStage::SetUp();
        box = &U::Img(page, White, 0, "Box")->object();
        U::LE(box, 100);
        Frame();
    }
    float Alpha() { return box->Get<Graphic>()->GetColor().a; }
};

}  // namespace

TEST_F(Moving, AnEntranceWaitsForItsTurnAndLeavesNothingHalfFaded) {
    box->Add<Appear>()->delay = 0.3f;
    Wait(0.25f);
    EXPECT_EQ(box->Get<Group>()->Alpha(), 0);
    EXPECT_FLOAT_EQ(box->rect.Scale().x, 0.965f);
    Wait(0.2f);
    EXPECT_GT(box->Get<Group>()->Alpha(), 0.3f);
    EXPECT_LT(box->Get<Group>()->Alpha(), 1);
    box->SetActive(false);  // hidden on the way
    EXPECT_EQ(box->Get<Group>()->Alpha(), 1);
    EXPECT_EQ(box->rect.Scale().x, 1);
    box->SetActive(true);
    Wait(0.5f);
    EXPECT_EQ(box->Get<Group>()->Alpha(), 1);
    EXPECT_FALSE(box->Get<Appear>());
}

TEST_F(Moving, ANumberRollsFromWhatIsOnTheScreen) {
    auto text = Build().Label("");
    auto count = text->object().Add<CountUp>();
    count->format = Fmt::Num;
    auto shown = [&] { return std::stoi(text->GetText()); };
    count->Set(100);  // the first one is there at once
    EXPECT_EQ(shown(), 100);
    count->Set(900);
    Wait(0.2f);
    int midway = shown();
    EXPECT_GT(midway, 500);
    EXPECT_LT(midway, 900);
    count->Set(100);  // back from there, not from 900
    Frame();
    EXPECT_LE(shown(), midway);
    Wait(0.8f);
    EXPECT_EQ(shown(), 100);
    count->Set(500, true);
    EXPECT_EQ(shown(), 500);
}

TEST_F(Moving, ABarRunsOnBetweenSteadyUpdates) {
    auto fill = U::Stretch(U::New("Fill", box))->Add<SmoothFill>();
    auto width = [&] { return fill->object().rect.AnchorMax().x; };
    for (int i = 0; i < 20; i++) {  // 2% a second, told twice a second
        fill->target = 0.3f + 0.01f * static_cast<float>(i);
        Wait(0.5f);
    }
    float before = width();
    fill->target += 0.01f;
    Wait(0.25f);
    float halfway = width();
    Wait(0.2f);
    EXPECT_GT(halfway, before);
    EXPECT_GT(width(), halfway + 0.002f);  // though nobody told it anything
    EXPECT_GT(width(), fill->target);
    Wait(4);  // no more news: back to the last that was told
    EXPECT_NEAR(width(), fill->target, 0.001f);
    fill->target = 7;
    Wait(2);
    EXPECT_EQ(width(), 1);
}

TEST_F(Moving, AFlashEndsInTheOldColour) {
    Color rest{0.2f, 0.4f, 0.6f, 0.8f};
    box->Get<Graphic>()->SetColor(rest);
    auto flash = box->Add<Flash>();
    flash->Go(White);
    Wait(0.1f);
    flash->Go({1, 0, 0, 1});  // another one on top of it
    EXPECT_FLOAT_EQ(box->rect.Scale().x, 1.08f);
    Wait(0.7f);
    EXPECT_EQ(U::HexOf(box->Get<Graphic>()->GetColor()), U::HexOf(rest));
    EXPECT_FLOAT_EQ(Alpha(), rest.a);
    EXPECT_FLOAT_EQ(box->rect.Scale().x, 1);
}

TEST_F(Moving, LightCrossesInTheFirstPartOfItsPeriod) {
    auto shine = box->Add<LuxShine>();
    shine->period = 10;
    auto at = [&](float since) {  // the light's place so long after a beginning
        shine->delay = static_cast<float>(Clock::Now()) + 1 / 60.0f - since;
        Frame();
        return box->Find("Band")->rect.Position().x;
    };
    float w = box->rect.Width();
    EXPECT_NEAR(at(0.002f), -220, 1);  // clocks are no exact floats
    EXPECT_NEAR(at(2), w / 2, 1);
    EXPECT_NEAR(at(4.1f), w + 220, 1);
    EXPECT_NEAR(at(9), w + 220, 1);
    EXPECT_NEAR(at(-8), w / 2, 1);  // before its first beginning it keeps the same time
}

TEST_F(Moving, LightsOfASirenTakeTurns) {
    auto siren = page->Add<LuxSiren>();
    siren->red = box->Get<Graphic>();
    siren->blue = U::Img(page, White, 0, "Blue");
    float red = 0, blue = 0;
    for (int i = 0; i < 240; i++) {
        Frame();
        float r = siren->red->GetColor().a, b = siren->blue->GetColor().a;
        EXPECT_LT(std::min(r, b), 1e-4f);
        red = std::max(red, r);
        blue = std::max(blue, b);
    }
    EXPECT_NEAR(red, 0.5f, 0.01f);
    EXPECT_NEAR(blue, 0.5f, 0.01f);
    siren->blue->object().Destroy();
    Wait(1);  // one light is enough
    EXPECT_GT(red, 0);
}

// A long page must not be put together anew for each picture of a small movement.
TEST_F(Moving, WhatMovesRedrawsOnlyItself) {
    page->Parent()->Add<RectClip>();
    box->Add<Pulse>();
    U::Stretch(U::New("Sweep", box))->Add<LuxShine>();
    auto still = U::Img(page, White, 0, "Still");
    App::Step(1 / 60.0f, true);
    EXPECT_TRUE(box->Get<Canvas>());
    EXPECT_TRUE(box->Find("Sweep")->Get<Canvas>());
    EXPECT_EQ(still->object().GetInParents<Canvas>(true), screen->Get<Canvas>());
    int steps = 0;
    for (int i = 0; i < 60; i++) {
        float before = Alpha();
        App::Step(1 / 120.0f, true);
        steps += Alpha() != before;
        EXPECT_LE(App::LastFrame().meshes, 1);
    }
    EXPECT_LE(steps, 16);  // about 30 a second are enough
    EXPECT_GE(steps, 10);
}
