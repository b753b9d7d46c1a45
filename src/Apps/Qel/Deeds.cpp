/*
 * Sends a request for the staff at most once at a time. DoAny makes a key from the path and the
 * body, or from terms.same, and finds the player's entry for it. While that entry is under way a
 * repeat is dropped, and its done is not called. An answer removes the entry; the outcome Nobody
 * leaves it, so that a repeat within Remembered goes out with the same operation number.
 */
#include "Apps/Qel/Deeds.h"

#include <algorithm>
#include <map>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "Net/Link/PaidOps.h"
#include "UI/Online/UnderWay.h"
#include "UI/Phone.h"

using namespace Engine;

namespace QelUi {
namespace {

constexpr double Remembered = 600;  // seconds after an unknown outcome

struct Deed {
    std::string number;
    double at = 0;  // Clock::Now when it was sent last
    UnderWay underWay;
};
Game::OfPlayer<std::map<std::string, Deed>> deeds;  // by what makes two of them equal

// Entries under way stay however old they are, since their answer is still to come.
void ForgetOld() {
    std::erase_if(*deeds, [](auto& known) {
        return !known.second.underWay && Clock::Now() - known.second.at > Remembered;
    });
}

}  // namespace

bool Doing() {
    return std::ranges::any_of(*deeds, [](auto& known) { return bool(known.second.underWay); });
}

void DoAny(Net::RawRequest request, const DeedTerms& terms) {
    ForgetOld();
    const auto key = request.path + "\n" + (terms.same.empty() ? request.body : terms.same);
    auto& deed = (*deeds)[key];
    if (deed.underWay) return;
    if (deed.number.empty()) deed.number = Net::NewOperation();
    deed.at = Clock::Now();
    if (!terms.secret) request.op = deed.number;
    request.done = deed.underWay.Until([key, tell = std::move(request.done)](const auto& reply) {
        if (reply->word != NRes::Word::Nobody) deeds->erase(key);  // else it may have been done already
        if (!reply->ok && Phone::I) Phone::I->Toast(Strings::Literal(reply->error), true);
        tell(reply);
    });
    Net::Send(std::move(request));
}

}  // namespace QelUi
