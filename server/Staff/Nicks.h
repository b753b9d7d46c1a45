// Nicks: the names of the many players of a long list, each looked up once. Who has left keeps his last one.
//
//     Nicks nicks(call);
//     row.nick = nicks.Of(player);
#pragma once
#include <unordered_map>

#include "server/Routes.h"

namespace Server::Staff {

class Nicks {
  public:
    explicit Nicks(Call& call) : call_(call) {}
    const std::string& Of(int64_t player) {
        const auto [known, isNew] = known_.try_emplace(player);
        if (isNew)
            known->second = call_.db
                                .Find(
                                    "SELECT trim(first || ' ' || last) FROM accounts WHERE id = ?1 UNION ALL "
                                    "SELECT nick FROM gone_players WHERE id = ?1 LIMIT 1",
                                    player)
                                .Text(0);
        return known->second;
    }

  private:
    Call& call_;
    std::unordered_map<int64_t, std::string> known_;
};

}  // namespace Server::Staff
