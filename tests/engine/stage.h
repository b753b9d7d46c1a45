// Stage: an empty scene off-screen, 430 × 932 units on 1080 × 2400 pixels, with time that moves by steps.
#pragma once
#include <gtest/gtest.h>

#include <filesystem>

#include "Engine/App.h"
#include "Engine/Canvas.h"
#include "Engine/Layout.h"
#include "Engine/Object.h"

class Stage : public testing::Test {
  protected:
    void SetUp() override {
        auto folder = std::filesystem::temp_directory_path() / "engine_test";
        std::filesystem::create_directories(folder);
        Engine::App::Options options;
        options.screen = options.audio = false;
        options.stepped = true;
        options.dataFolder = options.cacheFolder = folder.string();
        ASSERT_TRUE(Engine::App::Start(options));
        screen = Engine::Object::Create("Screen");
        screen->Add<Engine::Canvas>()->MakeRoot(10, {430, 932});
    }
    void TearDown() override { Engine::App::Stop(); }

    static void Frame(float seconds = 1 / 60.0f) { Engine::App::Step(seconds); }

    // A child that wants this size of its group.
    static Engine::Ref<Engine::Object> Wants(Engine::ObjectArg parent, Engine::Vec2 preferred,
                                             Engine::Vec2 min = {-1, -1}, Engine::Vec2 flexible = {-1, -1}) {
        auto child = Engine::Object::Create("Child", parent);
        auto element = child->Add<Engine::LayoutElement>();
        element->SetPreferred(preferred);
        element->SetMin(min);
        element->SetFlexible(flexible);
        return child;
    }

    Engine::Ref<Engine::Object> screen;
};

// The rectangle in the parent's space, measured from the parent's upper left corner, y down.
inline Engine::Box PlaceOf(const Engine::Ref<Engine::Object>& object) {
    const Engine::Box own = object->rect.Local(), parent = object->Parent()->rect.Local();
    const Engine::Vec2 corner = object->rect.ToParent()({own.x, own.Top()});
    return {corner.x - parent.x, parent.Top() - corner.y, own.w, own.h};
}

namespace Engine {
inline void PrintTo(const Box& b, std::ostream* out) {
    *out << "x " << b.x << " y " << b.y << " w " << b.w << " h " << b.h;
}
inline void PrintTo(const Vec2& v, std::ostream* out) { *out << v.x << " " << v.y; }
}  // namespace Engine
