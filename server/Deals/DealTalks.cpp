// What the system itself says in the talks about a listing: their phones look at its price and state again.
#include "server/Chat/Chat.h"
#include "server/Deals/Deals.h"

namespace Server {

bool TellTalks(Call& call, const Deal& deal, const std::string& text, int64_t buyer) {
    const std::string ofListing = "deal:" + std::to_string(deal.id);
    std::vector<std::string> talks;
    for (auto row = call.db.Find("SELECT DISTINCT channel FROM messages WHERE channel > ? AND channel < ?",
                                 ofListing + ":", ofListing + ";");  // the character after ":"
         row; row.Next())
        if (!buyer || row.Text(0) == ofListing + ":" + std::to_string(buyer)) talks.push_back(row.Text(0));
    const size_t before = call.pushes.size();
    for (auto& talk : talks) Chat::Say(call, {.channel = talk, .text = text});
    // Whoever has done it needs no note about it, and who has blocked the seller wants none.
    for (size_t i = before; i < call.pushes.size(); i++)
        std::erase_if(call.pushes[i].first, [&](int64_t player) {
            return player == call.me || Chat::Blocked(call, player, deal.seller);
        });
    return !talks.empty();
}

}  // namespace Server
