// A random life: thousands of moves that a player could make, in any order, also with things that are gone.
// random_life_test.cpp plays it and checks the record after every move; the server's ledger_test.cpp compares
// the money with what the server was told. Whoever writes rules adds their moves:
//
//     const Moves cars({{"sell to the state", [] { return Dump(*Any(S->cars), R.Sample() < 0.5); }}, ...});
//
// A move answers with the rule's refusal; a refused move must not have changed anything.
#pragma once
#include <algorithm>
#include <functional>
#include <iterator>
#include <string>
#include <vector>

#include "Game/Model.h"

struct Move {
    std::string name;
    std::function<Game::Refusal()> play;
    bool outcomes = false;  // its text may also tell what happened, not only why nothing did
};

struct Moves {
    explicit Moves(std::vector<Move> moves) {
        std::ranges::move(moves, std::back_inserter(All()));
        std::ranges::sort(All(), {}, &Move::name);  // the same life whatever the order of linking
    }
    static std::vector<Move>& All() {
        static std::vector<Move> all;
        return all;
    }
};

// Some record of the list, or one that was in it before: screens keep those, too. Never none.
template <class T>
std::shared_ptr<T> Any(const List<T>& list) {
    static List<T> before;
    if (before.size() > 20) before.erase(before.begin());
    if (!list.empty()) before.push_back(Game::Pick(list));
    if (before.empty()) before.push_back(std::make_shared<T>());
    return Game::R.Next(4) ? before.back() : Game::Pick(before);
}

// Amounts of every size, now and then none or less.
inline int64_t AnySum() {
    static const std::vector<int64_t> sizes = {0, -5, 1, 900, 900, 30'000, 30'000, 400'000, 4'000'000};
    const int64_t size = Game::Pick(sizes);
    return size < 2 ? size : 1 + static_cast<int64_t>(Game::R.Sample() * static_cast<double>(size));
}

inline std::function<void(double seconds)> PassTime;  // with a tick at its end; given by the test

// What a move takes from the player beyond the ledger: interest that is forfeited.
inline int64_t forfeited = 0;
