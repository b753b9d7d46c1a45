// Canvases keep what did not change. Whatever happens to a scene, that must show the same as drawing it anew.
#include "Engine/Image.h"
#include "Engine/Random.h"
#include "stage.h"

using namespace Engine;

namespace {

// Builds a random tree and changes it step by step. The list holds the screen first and then every
// living object; the screen is never destroyed, so there is always something to pick.
class DrawingFuzz : public Stage {
  protected:
    void SetUp() override {
        Stage::SetUp();
        App::Resize(215, 466);
        all = {screen};
    }

    Ref<Object> Any() { return all[size_t(random.Next(int(all.size())))]; }
    float Units() { return float(random.Next(300)); }
    // Each coordinate is 0, 0.5 or 1: an edge or the middle.
    Vec2 Corner() { return {float(random.Next(3)) / 2, float(random.Next(3)) / 2}; }

    void Grow() {
        auto object = Object::Create("Thing", Any());
        object->rect.SetSizeDelta({Units(), Units()});
        object->Add<Image>()->SetColor({Units() / 300, Units() / 300, Units() / 300, 1});
        // Canvases, clips and groups land on random levels, so they end up nested in each other in
        // many ways.
        if (random.Next(2)) object->Add<Canvas>();
        if (random.Next(6) == 0) object->Add<RectClip>();
        if (random.Next(6) == 0) object->Add<Group>()->SetAlpha(float(random.Next(3)) / 2);
        all.push_back(object);
    }

    void Change() {
        Ref<Object> object = Any();
        // Below 16 objects the scene only grows, which refills it after a large branch was
        // destroyed. Picking the screen grows it too, so no case below can touch the screen.
        if (all.size() < 16 || object == screen) return Grow();
        switch (random.Next(12)) {
            case 0:
                object->Destroy();
                // Destroying takes the children along, so several references may have become empty
                // at once.
                std::erase_if(all, [](auto& o) { return !o; });
                return;
            case 1:
            case 2:
                return object->SetActive(!object->ActiveSelf());
            case 3:
                // The new parent may be the object itself or something inside it, so SetParent has
                // to cope with loops.
                return object->SetParent(Any());
            case 4:
                return object->MoveToFirst();
            case 5:
                return object->rect.SetPivot(Corner());
            case 6:
                return object->rect.SetAnchors({0, 0}, Corner());
            case 7:
                return object->rect.SetSizeDelta({Units(), Units()});
            case 8:
                return object->rect.SetPosition({Units() - 150, Units() - 150});
            case 9:
                // Needs no check, unlike the canvas and the group below: Grow gives an Image to
                // every object.
                return object->Get<Image>()->SetColor({0, Units() / 300, 1, 1});
            case 10:
                if (auto canvas = object->Get<Canvas>()) canvas->SetEnabled(!canvas->Enabled());
                return;
            case 11:
                if (auto group = object->Get<Group>()) group->SetAlpha(float(random.Next(3)) / 2);
                return;
        }
    }

    // A fixed start makes the round named in a failure come again on the next run.
    Random random{1};
    std::vector<Ref<Object>> all;
};

TEST_F(DrawingFuzz, WhatIsKeptLooksLikeWhatIsDrawnAnew) {
    for (int round = 1; round <= 3000; round++) {
        Change();
        if (random.Next(4) == 0) Frame();  // that nobody sees
        const Pixels kept = App::Screenshot();
        // The other rounds take their shot all the same, so what is kept passes through four
        // changes before it is compared.
        if (round % 4) continue;
        Texture::Create(Pixels{1, 1, {0, 0, 0, 0}})->Destroy();  // it may be anywhere: all is drawn anew
        ASSERT_TRUE(kept.rgba == App::Screenshot().rgba) << "round " << round;
    }
}

}  // namespace
