// UnderWay: an action whose answer is still to come. Until it is there, a second tap does nothing.
// What a screen pays for or asks by a route of the server is a ServerAction, which has one inside. This is
// for what a function of Net/Trade does:
//
//     UnderWay sending;
//
//     void Send() {
//         if (sending) return;
//         NetGame::Transfer(number, player, sum, comment, sending.Until([](auto& refusal, auto) { … }));
//     }
//     ui.Button(sending ? "Переводим…" : "Перевести", Send, Btn::Primary, 50, !sending);
//
// Nothing has to be cleared: it ends as the answer is told, and also with a request that is dropped without
// one. What another player has asked for neither holds this one up nor is told to him.
#pragma once
#include <memory>
#include <utility>

#include "Game/Model.h"

class UnderWay {
  public:
    explicit operator bool() const {
        const auto mark = mark_.lock();
        return mark && mark->waiting && mark->player;
    }
    // For the request: what it calls when it has its answer.
    template <class Done>
    auto Until(Done done) {
        auto mark = std::make_shared<Mark>();
        mark_ = mark;
        return [mark = std::move(mark), done = std::move(done)](auto&&... answer) mutable {
            mark->waiting = false;
            if (mark->player) done(std::forward<decltype(answer)>(answer)...);
        };
    }

  private:
    struct Mark {
        bool waiting = true;
        Game::SameRecord player;
    };
    std::weak_ptr<Mark> mark_;  // lives in the callback, as long as the request
};
