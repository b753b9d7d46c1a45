/*
 * Buys plates on the players' market and takes lots off it again. Both ways hand a reply to
 * `done`, and on success they poll the inbox, because the plate arrives there and not with the
 * reply.
 */
#include "Net/Trade/PlateMarket.h"

#include "Game/Money/Payments.h"
#include "Game/Plates/Plates.h"
#include "Game/Save/Save.h"
#include "Net/Sync/Inbox.h"

namespace NetGame {
namespace {

std::string RouteOf(const NPlateLot& lot, const std::string& action) {
    return "/api/rynok/" + std::to_string(lot.id) + "/" + action;
}

}  // namespace

void BuyPlate(const NPlateLot& lot, Net::Callback<NRynokRes> done) {
    // The price leaves the account before the server is asked, and PostPaid gets the same sum with
    // the text for a refund. With too little money nothing is sent.
    if (!Game::Pay(lot.price, "Рынок: номер " + Plates::Pretty(lot.num, lot.reg))) {
        auto refusal = std::make_shared<NRynokRes>();
        refusal->error = "Не хватает на счёте";
        return done(refusal);
    }
    auto answered = [done](auto reply) {
        if (reply->ok) {
            Game::Save();
            PollInbox();  // the plate comes from there
        }
        done(reply);
    };
    Net::PostPaid<NRynokRes>(RouteOf(lot, "buy"), NPlateBuyReq{lot.price}, lot.price,
                             "Возврат: номер не куплен", Net::Callback<NRynokRes>(answered));
}

void WithdrawPlate(const NPlateLot& lot, Net::Callback<NRynokRes> done) {
    Net::Post<NRynokRes>(RouteOf(lot, "cancel"), NEmpty(), [done](auto reply) {
        if (reply->ok) PollInbox();
        done(reply);
    });
}

}  // namespace NetGame
