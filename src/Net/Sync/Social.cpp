/*
 * Keeps the lists of contacts and blocked players as the server last sent them, and answers small
 * questions about players from memory. Each good reply to a load or an action passes through
 * ApplySocial, which replaces the lists, cleans up the chats and raises the version counters.
 * Replies that arrive after the account has changed are not applied. Car counts are fetched on
 * demand and kept for a while.
 */
#include "Net/Sync/Social.h"

#include <algorithm>
#include <set>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Events.h"
#include "Net/Link/Screen.h"
#include "Net/Link/ServerClock.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"

namespace Net {
namespace {

constexpr float CountsLast = 600;

// The ids from Social->blocked, kept apart for a quick lookup. The two are replaced together and
// forgotten together.
std::set<int64_t> Blocked;
struct CarCounts {
    std::vector<int32_t> of;  // each model
    // Far enough back for the first request to pass at once: at time 0 the difference is 1000,
    // above the 600 of CountsLast.
    float askedAt = -1000;
};
Game::OfPlayer<CarCounts> carCounts;  // the next server has others

void ApplySocial(const std::shared_ptr<NSocialRes>& reply) {
    Social = reply;
    // The old set is needed to see what changed. With 1 and 2 before and 2 and 3 now, the messages
    // of 3 are removed, and 1 puts the chats in doubt.
    const auto before = std::exchange(Blocked, {});
    for (auto& player : reply->blocked) {
        Blocked.insert(player.id);
        if (!before.contains(player.id)) RemoveFrom(player.id);  // what came before the list did
    }
    // What somebody wrote who is no longer blocked was not kept: the next look at each chat brings it.
    if (std::ranges::any_of(before, [](int64_t player) { return !Blocked.contains(player); })) {
        DoubtChats();
        RedrawAll++;
    }
    ChatVersion++;
    if (before != Blocked) DialogVersion++;  // who is blocked leaves the list
    Changed();
}

void LoadCarCounts() {
    const float now = Engine::Clock::Real();
    if (!Ready() || now - carCounts->askedAt <= CountsLast) return;
    // Set before the reply, so a failed request, too, is not repeated until CountsLast has passed.
    // The old counts stay meanwhile.
    carCounts->askedAt = now;
    Get<NCarCounts>("/api/cars/counts", [](auto reply) {
        if (!reply->ok || reply->counts.empty()) return;
        carCounts->of = reply->counts;
        Game::MarkChanged();
    });
}

}  // namespace

void LoadSocial(Callback<NSocialRes> done) {
    Get<NSocialRes>("/api/social", [done, session = Token()](auto reply) {
        // The lists are taken only within the session that asked for them, but `done` runs in any
        // case.
        if (reply->ok && session == Token()) ApplySocial(reply);
        if (done) done(reply);
    });
}

void ForgetSocial() {
    Social = nullptr;
    Blocked.clear();
}

bool IsContact(int64_t player) {
    return Social &&
           std::ranges::any_of(Social->contacts, [=](auto& contact) { return contact.id == player; });
}
bool IsBlocked(int64_t player) { return Blocked.contains(player); }

void SetContactsOnly(bool on, std::function<void()> done) {
    const NSocialReq request{.action = "privacy", .on = on};
    // `done` runs here whatever the outcome, whereas SocialAction calls it only after success.
    Post<NSocialRes>("/api/social", request, [=, same = Game::SameRecord()](auto reply) {
        if (!same) {
            // The present player has lists of his own.
        } else if (reply->ok) {
            ApplySocial(reply);
            Screen::Toast(on ? "Писать вам теперь могут только контакты"
                             : "Писать вам снова могут все игроки");
        } else {
            Screen::Refuse(Engine::Strings::Literal(reply->error));
        }
        if (done) done();
    });
}

void SocialAction(const std::string& action, int64_t player, const std::string& okText,
                  std::function<void()> done) {
    const NSocialReq request{.action = action, .player = player};
    Post<NSocialRes>("/api/social", request, [=, same = Game::SameRecord()](auto reply) {
        if (!same) return;
        if (!reply->ok) return Screen::Refuse(Engine::Strings::Literal(reply->error));
        ApplySocial(reply);
        if (!okText.empty()) Screen::Toast(Engine::Strings::Literal(okText));
        // Runs before the rebuild, so the screen is built with whatever it changes.
        if (done) done();
        Screen::Rebuild();
    });
}

bool IsVip() {
    const int64_t now = static_cast<int64_t>(ServerClock::Now());
    // Before login the end date remembered in the record decides, by the phone's clock. Afterwards
    // the server's date and clock do, and the remembered date is refreshed.
    if (!Me) return Game::S && static_cast<int64_t>(Engine::Clock::Utc()) < Game::S->vipCache;
    if (Game::S) Game::S->vipCache = Me->vipUntil;
    return now < Me->vipUntil;
}

bool HasSim() { return !Sims.empty(); }

// The first card marked as primary, otherwise simply the first. The pointer leads into Sims, so it
// must not be kept across a change of that list.
const NSim* PrimarySim() {
    auto primary = std::ranges::find_if(Sims, &NSim::primary);
    return primary != Sims.end() ? &*primary : Sims.empty() ? nullptr : &Sims[0];
}

// Answers at once from what is there. The call may start a request whose result only a later call
// sees.
int32_t CarCount(int32_t model) {
    LoadCarCounts();
    const auto& counts = carCounts->of;
    return model >= 0 && model < std::ssize(counts) ? counts[static_cast<size_t>(model)] : -1;
}

}  // namespace Net
