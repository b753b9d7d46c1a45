// ChaseGame: the flight from the police, which the player drives himself: with the pad, with swipes or with
// the arrow keys. The rules are in Game/Street/Chase.h.
//
//     ChaseGame::Open();  // for the crime that was noticed: the model hears how it ended
//     ChaseGame::OpenFor({.title = "ПОГОНЯ · ИВАН П.", …}, [=](ChaseGame::End end) { … });
//
// There is one at a time; a second is refused (false). Who asked hears exactly once, as long as the same
// player plays.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "Game/Model.h"
#include "Game/Street/Chase.h"
#include "UI/Stage/Stage.h"
#include "UI/Street/SteerPad.h"

class ChaseGame : public Stage {
  public:
    enum class End { Escaped, Caught, Abandoned };  // Abandoned: it was taken off the screen before its end
    struct Flight {
        std::string title, win, lose;  // lose: where the player is told what it costs
        float ease = 0;
        std::string caught = "Догнали";
    };

    static bool Open();
    static bool OpenFor(const Flight& flight, std::function<void(End)> done);
    static bool IsOpen();
    static void Install();  // the phone opens it when a crime was noticed
    const Chase& Model() const { return *chase_; }

    void OnUpdate() override;
    void OnDestroy() override;
    bool StaysAtArrest() const override { return true; }  // it says how he was caught
    void OnBeginDrag(Engine::PointerEvent&) override {}
    void OnDrag(Engine::PointerEvent&) override {}
    void OnEndDrag(Engine::PointerEvent& event) override;  // a swipe

  private:
    void Begin(Flight flight, std::function<void(End)> done, bool crime);
    void BuildHead(ObjectArg page);
    void BuildMap(ObjectArg page);
    void BuildCars();
    void Show();
    void ShowTime();
    std::string Hint() const;
    void Finish();
    void Report(End end);

    std::unique_ptr<Chase> chase_;
    Flight flight_;
    std::function<void(End)> done_;
    bool crime_ = false;
    Game::SameRecord player_;
    double shownUntil_ = 0;  // the result

    Ref<Engine::Text> time_, hint_;
    Ref<Engine::Image> ring_;
    ObjectRef streets_, car_;
    Ref<SteerPad> pad_;
    struct Patrol {
        ObjectRef marker;
        Ref<Engine::Image> light;
    };
    std::vector<Patrol> patrols_;
};
