/*
 * Sends an action on premises, paid or free, and polls the inbox after a success before the
 * caller's own callback runs.
 */
#include "Net/Trade/Estate.h"

#include "Game/Money/Payments.h"
#include "Net/Sync/Inbox.h"

namespace NetGame {

bool ActOnEstate(const NEstateReq& act, int64_t price, const std::string& title,
                 Net::Callback<NEstateRes> done) {
    constexpr auto route = "/api/estate/act";
    if (price > 0 && !Game::Pay(price, title)) return false;
    Net::Callback<NEstateRes> answered = [done = std::move(done)](auto reply) {
        if (reply->ok) PollInbox();
        done(reply);
    };
    // Only a request that took money goes as a paid operation, with a refund title; a free one has
    // nothing to return.
    if (price > 0)
        Net::PostPaid<NEstateRes>(route, act, price, "Возврат: " + title, std::move(answered));
    else
        Net::Post<NEstateRes>(route, act, std::move(answered));
    return true;
}

}  // namespace NetGame
