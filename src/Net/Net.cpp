/*
 * Connects the network code with the rest of the game: Start fills the hooks through which other
 * code asks for server time, the profile or the connection, and sends snapshots and ratings. Ready
 * and NeedOnline answer whether online actions are possible, from the link, the card and the token
 * that the session code keeps.
 */
#include "Net/Net.h"

#include "Game/Hooks.h"
#include "Net/Channels.h"
#include "Net/Link.h"
#include "Net/ProblemReport.h"
#include "Net/Schedule.h"
#include "Net/ServerClock.h"
#include "Net/Session.h"
#include "Net/Social.h"
#include "Net/Sync.h"
#include "UI/Phone/Hooks.h"

namespace Net {

Engine::Event<> Changed;
Engine::Event<> Begun;

namespace {

bool started = false;

struct NRateRes : NRes {
    int64_t amount = 0;
    bool already = false;  // the account or the device has had it before
    FIELDS_OF(NRes, amount, already)
};

void ReportRating(bool claim, std::function<void(Hooks::RateReply)> answer) {
    Post<NRateRes>(claim ? "/api/rate/claim" : "/api/rate/mark", NEmpty(), [answer](auto r) {
        answer({r->ok, r->already, r->amount});
    });
}

}  // namespace

void Start() {
    // Only the first Start installs the synchronisation. The rest runs at every call, and
    // ServerClock::Init then falls back to the saved offset until the next reply.
    if (!std::exchange(started, true)) InstallSync();
    ProblemReport::Hook();
    ServerClock::Init();
    Hooks::ServerNow = ServerClock::Now;
    Hooks::ClockSynced = ServerClock::Synced;
    Hooks::HasProfile = [] { return Me != nullptr; };
    Hooks::Online = Ready;
    Hooks::IsVip = IsVip;
    Hooks::DevMode = DevMode;
    Hooks::NeedOnline = NeedOnline;
    Hooks::LevelConfirmed = [] { return LvOk; };
    Hooks::Snapshot = [] { Schedule::Snapshot(); };
    Hooks::PollInbox = [] { Schedule::PollInbox(); };
    Hooks::ReportRating = ReportRating;
    PhoneHooks::PlayerId = [] { return Me ? Me->id : 0; };
}

bool Started() { return started; }

bool Ready() { return Up && Me && !Token().empty(); }

std::string NeedOnline() {
    // The missing link is named before the missing login, since without it no login can succeed.
    // "" means that nothing stands in the way.
    if (!Up) return NoLink;
    return Me && !SwitchingAccount() ? "" : NotLoggedIn;
}

}  // namespace Net
