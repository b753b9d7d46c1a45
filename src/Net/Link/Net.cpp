/*
 * Connects the game model to the network by filling its Hooks, and answers whether the server can
 * be used now. Start does the lasting setup once, guarded by started, but assigns the hooks on
 * each call. Ready, Playable and the Online hook build on one another, each adding conditions to
 * the one before.
 */
#include "Net/Link/Net.h"

#include "Game/Hooks.h"
#include "Game/Model.h"
#include "Net/Features.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Link.h"
#include "Net/Link/PaidOps.h"
#include "Net/Link/ProblemReport.h"
#include "Net/Link/Schedule.h"
#include "Net/Link/Sec.h"
#include "Net/Link/ServerClock.h"
#include "Net/Link/Session.h"
#include "Net/Link/Versions.h"
#include "Net/Sync/CloudSwitch.h"
#include "Net/Sync/Social.h"
#include "Net/Wire/WireRating.h"

namespace Net {

Engine::Event<> Changed;
Engine::Event<> Begun;

namespace {

bool started = false;

void ReportRating(bool claim, std::function<void(Hooks::RateReply)> answer) {
    Post<NRateRes>(claim ? "/api/rate/claim" : "/api/rate/mark", NEmpty(),
                   [answer](auto r) { answer({r->ok, r->already, r->amount}); });
}

}  // namespace

void Start() {
    if (!std::exchange(started, true)) {
        InstallFeatures();
        // Inside the guard, or a second Start would add the handler again.
        Begun.Add(NothingUnderWay);
        Sec::Prepare();
    }
    ProblemReport::Hook();
    ServerClock::Init();
    Hooks::ServerNow = ServerClock::Now;
    Hooks::ClockSynced = ServerClock::Synced;
    Hooks::HasProfile = [] { return Me != nullptr; };
    Hooks::Online = [] { return Playable() && !Maintenance && !UpdateRequired && SummonedBy == 0; };
    Hooks::IsVip = IsVip;
    Hooks::DevMode = DevMode;
    Hooks::NeedOnline = NeedOnline;
    // Until LvOk is above 0 the record's level counts: with LvOk 0 and levelOk 7 the answer is 7.
    Hooks::LevelConfirmed = [] { return LvOk > 0 || !Game::S ? LvOk : Game::S->levelOk; };
    Hooks::Snapshot = [] { Schedule::Snapshot(); };
    Hooks::PollInbox = [] { Schedule::PollInbox(); };
    Hooks::ReportRating = ReportRating;
}

bool Started() { return started; }
bool Playable() { return Ready() && VersionInfo && !CloudSwitch::Awaited(); }

bool Ready() { return Up && Me && !Token().empty(); }

std::string NeedOnline() {
    // The missing link is named first, since without it logging in can't succeed either.
    if (!Up) return NoLink;
    return Me && !CloudSave::Switching() ? "" : NotLoggedIn;
}

}  // namespace Net
