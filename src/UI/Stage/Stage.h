// Stage: a page over the whole phone, for what wants the player's whole attention: a chase, a race, an
// advert.
//
//     class Race : public Stage {
//       public:
//         void Begin(int32_t track);                               // builds the page into object()
//         void OnUpdate() override { if (!Waits()) Drive(Engine::Clock::Delta()); }
//         void OnBack() override { Close(); }                      // without it Back does nothing
//     };
//     Stage::Open<Race>("Race", U::Hex("#07080B"))->Begin(2);
//
// One that only shows something needs no class:
//
//     auto page = Stage::Open("Ad", U::A(Black, 0.96f));
//     U::Clickable(button, [page] { page->Close(); });
//
// The keyboard closes when it opens, and no touch goes through it. Of several the latest lies on top; toasts,
// questions and sheets of a page lie above it. One on the phone's overlay leaves the clock, notes and the
// lock above it. While one is open the phone draws at its full rate. All of them end when another player's
// record comes (Phone::Restart): what a page still has to tell then goes untold.
#pragma once
#include "Engine/Clock.h"
#include "UI/U.h"

class Stage : public Engine::Component {
  public:
    template <class T = Stage>
    static Ref<T> Open(std::string_view name, Color ground, ObjectArg layer = nullptr) {
        auto root = Make(name, ground, layer);
        return root ? root->Add<T>() : Ref<T>();
    }
    static Ref<Stage> Top();  // the one that lies on top, if any is open
    void Close() { object().Destroy(); }

    // Something above it takes the touches: a question, another page, the news that the connection is lost.
    // Toasts, banners and fireworks don't count.
    bool Covered() const;

    // For a game, in each frame: whether it stands still. It does while it is covered; and when that ends by itself, or
    // the machine has slept, until the player touches the phone, which he may have put down.
    bool Waits();
    void AwaitTouch();  // for one that he leaves, or that opens by itself while he is away
    void BackAgain();   // a key of the desktop's, louder or softer, takes him away for a moment only
    // And so that the app below it is not built anew, which would cost the game a frame or two.
    static void HoldPageBelow();

    virtual void OnBack() {}
    virtual bool StaysAtArrest() const { return false; }  // above the cell, until the player has seen it
    static void CloseAtArrest();                          // all others

  private:
    static ObjectRef Make(std::string_view name, Color ground, ObjectArg layer);
    double touchAfter_ = -1;  // a game runs once the player has touched the phone later than this,
    double wokeAt_ = -1;      // and later than the machine has last woken
    int32_t sleeps_ = Engine::Clock::Sleeps();
    ObjectRef invitation_;  // to go on
};
