// DeliverToMany: the same item for thousands of players, without making all others wait for it.
//
//     DeliverToMany(call, "vipUntil > ?1", {.kind = "money", .title = "Подарок: С праздником", .amount = 5000});
#pragma once
#include "server/Routes.h"

namespace Server {

struct ItemForMany {
    std::string kind, title;
    int64_t amount = 0;
    std::string payload = {};
};
// `whom`: a condition on their accounts; ?1 is the present time. Returns how many got it.
int64_t DeliverToMany(Call& call, const std::string& whom, const ItemForMany& item);

}  // namespace Server
