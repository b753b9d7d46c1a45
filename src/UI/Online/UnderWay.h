// UnderWay: an action whose answer is still to come. Until it is there, it is not begun again, nor by the second half of
// a double tap when the answer was quicker. What a screen pays for or asks by a route of the server is a ServerAction,
// which is one, too. This is for what a function of Net/Trade does:
//
//     UnderWay sending;
//
//     void Send() {
//         if (sending.MustWait()) return;
//         NetGame::Transfer(number, player, sum, comment, sending.Until([](auto& refusal, auto) { … }));
//     }
//     ui.Button(sending ? "Переводим…" : "Перевести", Send, {.enabled = !sending});
//
// Nothing has to be cleared: it ends as the answer is told, and also with a request that is dropped without
// one. The page and the open sheets are built anew when it begins and when it ends. What another player has asked
// for neither holds this one up nor is told to him. It is a global: whoever closes a sheet and opens it again finds
// it under way.
#pragma once
#include <memory>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/DoubleTaps.h"
#include "Game/Model.h"

class UnderWay {
  public:
    explicit operator bool() const {
        const auto mark = mark_.lock();
        return mark && mark->waiting && mark->player;
    }
    // For whoever wants to begin it: the player is told that he has to wait. The second tap of a double one needs
    // no word, unless it means something else.
    bool MustWait(bool somethingElse = false) const;
    // For the request: what it calls when it has its answer.
    template <class Done>
    auto Until(Done done) {
        auto mark = std::make_shared<Mark>();
        mark_ = mark;
        return [mark = std::move(mark), done = std::move(done)](auto&&... answer) mutable {
            mark->End();
            if (mark->player) done(std::forward<decltype(answer)>(answer)...);
        };
    }

  private:
    static void Show();
    struct Mark {
        Mark() {
            Engine::Input::TapHasActed();
            Show();
        }
        ~Mark() { End(); }
        void End() {
            if (std::exchange(waiting, false)) Show();
        }
        bool waiting = true;
        double begun = Engine::Clock::Now();
        Game::SameRecord player;
    };
    std::weak_ptr<Mark> mark_;  // lives in the callback, as long as the request
};
