// Gifts of money in a talk, by chance: for tests in which phones and the server die at any moment.
#pragma once
#include <algorithm>

#include "Game/Money/Payments.h"
#include "Net/Link/Session.h"
#include "Net/Wire/WireGroups.h"

namespace GiftMoves {

inline void Give(int64_t to) {
    if (!Net::Me) return;
    const int64_t me = Net::Me->id, amount = Game::R.Range(1'000, 100'000);
    const auto channel = "dm:" + std::to_string(std::min(me, to)) + ":" + std::to_string(std::max(me, to));
    if (Game::Pay(amount, "Подарок в Телеге · " + std::to_string(to)))
        Net::PostPaid<NRes>("/api/chat/gift", NGroupReq{.who = to, .amount = amount, .channel = channel},
                            amount, "Возврат: подарок не дошёл");
}

// Lines of a player's ledger, and what the server's books say of them
inline constexpr auto Given = "title LIKE 'Подарок в Телеге · %' OR title = 'Возврат: подарок не дошёл'";
inline constexpr auto GivenBooks = "SELECT -sum(amount) FROM transfers WHERE sender = ? AND kind = 'gift'";
inline constexpr auto Got = "title LIKE 'Подарок от %' AND title NOT LIKE 'Подарок от игрока %'";
inline constexpr auto GotBooks = "SELECT sum(amount) FROM transfers WHERE receiver = ? AND kind = 'gift'";

}  // namespace GiftMoves
