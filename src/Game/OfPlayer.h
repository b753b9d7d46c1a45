// OfPlayer: what the program remembers about the player outside his record (a list that the server sent, a
// form half filled in). It is new again as soon as another one plays on this phone.
//
//     struct Typed {
//         std::string phone, comment;
//         int64_t price = 100;
//     };
//     Game::OfPlayer<Typed> typed;
//
//     typed->phone = "+7…";  // another player finds it empty, with a price of 100
//
// Whoever waits for an answer asks Game::SameRecord (Model.h) first: a late one belongs to the last player.
#pragma once
#include <cstdint>
#include <utility>

namespace Game {

extern int32_t recordNumber;  // Model.h

template <class T>
class OfPlayer {
  public:
    T& operator*() {
        if (std::exchange(record_, recordNumber) != recordNumber) value_ = T{};
        return value_;
    }
    T* operator->() { return &**this; }

  private:
    T value_{};
    int32_t record_ = recordNumber;
};

}  // namespace Game
