// Evidence: what speaks for two accounts being one person's: phones and addresses that both were on at a time.
//
// This very machine tells nothing: whoever plays on it has its hardware id and the loopback address, friends and
// testers alike. Neither does an address behind which a whole provider sits.
#pragma once
#include <string_view>
#include <vector>

#include "server/Routes.h"

namespace Server::Staff {

struct Trace {
    std::string kind;  // "phone", "drm" or "address"
    std::string id;
    int64_t first = 0, last = 0;  // when the player was there
    int64_t accounts = 0;         // on that address

    bool IsAddress() const { return kind == "address"; }
    bool Crowded() const;  // an address of more than two accounts: a couple at home is none
};
std::vector<Trace> TracesOf(Call& call, int64_t player);  // of the last month, those that are evidence

struct Common {
    bool phone = false, address = false;
    bool crowded = false;  // that address
};
// Both were on this phone, or at the same time at this address: the same trace of two players
bool Together(const Trace& one, const Trace& other);
Common Compare(const std::vector<Trace>& one, const std::vector<Trace>& other);
inline Common CommonOf(Call& call, int64_t one, int64_t other) {
    return Compare(TracesOf(call, one), TracesOf(call, other));
}

bool IsThisMachine(const std::string& device);
std::string Masked(const std::string& address);  // "95.24.*.*"

// Transfers and contracts of the player ?1 since ?2, as a table in front of a query: time, other, what he sent to the
// other one and got from him, kind, text. The transfers list contracts once more, without the gifts among them.
constexpr std::string_view PaymentsOf =
    "WITH payments(time, other, sent, got, kind, text) AS ("
    "SELECT time, receiver, amount, 0, iif(kind = '', 'Перевод', 'Подарок'), comment FROM transfers "
    "WHERE sender = ?1 AND time > ?2 AND kind != 'notary' UNION ALL "
    "SELECT time, sender, 0, amount, iif(kind = '', 'Перевод', 'Подарок'), comment FROM transfers "
    "WHERE receiver = ?1 AND time > ?2 AND kind != 'notary' UNION ALL "
    "SELECT closed, seller, dealPrice, 0, 'Нотариус', title FROM deals "
    "WHERE buyer = ?1 AND kind = 1 AND status = 1 AND closed > ?2 UNION ALL "
    "SELECT closed, buyer, 0, dealPrice, 'Нотариус', title FROM deals "
    "WHERE seller = ?1 AND kind = 1 AND status = 1 AND closed > ?2) ";

//     const auto sum = Payments(call, player, 0, "SELECT sum(sent) FROM payments WHERE other = ?3", other);
template <class... Values>
Row Payments(Call& call, int64_t player, int64_t since, std::string_view query, const Values&... values) {
    return call.db.Find(std::string(PaymentsOf).append(query), player, since, values...);
}

}  // namespace Server::Staff
