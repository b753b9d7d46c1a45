// KitStage: an empty page off-screen to build widgets on, with time that moves by steps.
#pragma once
#include <gtest/gtest.h>

#include "Engine/Canvas.h"
#include "Engine/Input.h"
#include "Game/Model.h"
#include "UI/Ui.h"
#include "engine_once.h"

class KitStage : public testing::Test {
  protected:
    void SetUp() override {
        Game::recordNumber++;  // what the program remembers is forgotten, as after its end
        U::InitFont();
        screen = U::New("Screen", nullptr);
        screen->Add<Engine::Canvas>()->MakeRoot(10, {430, 932});
        page = U::New("Page", screen);
        U::TopStrip(page, 0, 100, 16, 16);  // 398 wide
        U::VL(page, 10);
        U::FitV(page);
    }
    void TearDown() override {
        screen->Destroy();
        Frame();
    }

    Ui Build(const Theme& theme = Theme::Default()) { return Ui(page, theme); }
    static void Frame(float seconds = 1 / 60.0f) { Engine::App::Step(seconds); }
    static void Wait(float seconds) {
        for (float t = 0; t < seconds; t += 1 / 60.0f) Frame();
    }
    // A finger that goes down at a place of an object (0..1 of its size), moves by units and lifts.
    static void Drag(ObjectArg object, Engine::Vec2 place, std::vector<Engine::Vec2> moves) {
        Engine::Box box = object->rect.Local();
        Engine::Vec2 at = object->rect.ToWorld({box.x + box.w * place.x, box.y + box.h * place.y});
        float scale = U::RootCanvas(object)->ScaleFactor();
        Engine::Input::FeedPointer(0, at * scale, true);
        Frame();
        for (auto move : moves) {
            at = at + move;
            Engine::Input::FeedPointer(0, at * scale, true);
            Frame();
        }
        Engine::Input::FeedPointer(0, at * scale, false);
        Frame();
    }
    static void Tap(ObjectArg object) { Drag(object, {0.5f, 0.5f}, {}); }

    ObjectRef screen, page;
};
