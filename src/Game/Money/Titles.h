// Titles: what a line of the ledger is, decided by how its title begins. Each kind of payment has a row in
// the table of Titles.cpp; a debug build stops at a payment without one.
//
//     {"Автошкола: ", Rest, Cashback},     what is surely spent earns cashback
//     {"Заезд: ставка", Rest, ToPlayer},   a stake or a gift never does: it may come back, or go to a friend
//
// Which icon and which explanation the bank app gives a line is its own affair (Apps/Bank/TxnFacts.cpp).
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Game {

// Where the bank's chart shows a payment
enum class SpentOn : uint8_t { Deals, Papers, Repairs, Loans, Rest };

struct Title {
    enum Flag : uint8_t {
        Cashback = 1,  // a payment that earns cashback
        ToPlayer = 2,  // the money goes to another player
        ForPass = 4,   // counts for the seasonal pass, small sums too
        OwnMoney = 8,  // an income that is none: the player's own or borrowed money
        Routine = 16,  // an income that comes by itself, all the time: nobody wants to be told
    };
    std::string_view begins;  // "…: выдача" stands anywhere
    SpentOn on = SpentOn::Rest;
    int flags = 0;

    bool Is(Flag flag) const { return flags & flag; }
};

const Title* FindTitle(std::string_view title);  // none: nobody knows it
bool TitleIs(Title::Flag flag, std::string_view title);

inline bool P2POut(const std::string& title) { return TitleIs(Title::ToPlayer, title); }
inline bool CashbackFor(const std::string& title) { return TitleIs(Title::Cashback, title); }

}  // namespace Game
