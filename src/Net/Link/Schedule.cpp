#include "Net/Link/Schedule.h"

#include "Engine/Clock.h"
#include "Game/Model.h"
#include "Net/Features.h"
#include "Net/Link/Channels.h"
#include "Net/Link/ConnDiag.h"
#include "Net/Link/Events.h"
#include "Net/Link/Link.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/PaidOps.h"
#include "Net/Link/ProblemReport.h"
#include "Net/Link/Screen.h"
#include "Net/Link/Session.h"
#include "Net/Link/Versions.h"

using Engine::Clock::Real;

namespace {

constexpr float LoginPatience = 40, AskEvery = 30;

// Counts down while its step is reached; true each time it runs out.
class Timer {
  public:
    explicit Timer(float first) : left_(first) {}
    bool Over(float dt, float next) {
        if ((left_ -= dt) > 0) return false;
        left_ = next;
        return true;
    }
    void Set(float seconds) { left_ = seconds; }
    void AtMost(float seconds) { left_ = std::min(left_, seconds); }
    // For one that must wait for something else when it has run out.
    void Count(float dt) { left_ -= dt; }
    bool Out() const { return left_ <= 0; }

  private:
    float left_;
};

struct Timers {
    Timer version{0}, primary{120}, probe{0}, login{2};
    // counted while logged in
    Timer inbox{10}, stats{20}, status{0}, unheard{AskEvery};
} timers;
std::vector<Timer> waits;  // of the features, a timer for each row

void AskStatus() {
    Net::Get<NStatusRes>("/api/status", [](auto reply) {
        if (reply->ok) Net::OnlineCount = reply->online;
    });
}

}  // namespace

void Schedule::Begin() {
    timers = {};
    waits.clear();
    for (auto& row : Net::RecurringWork()) waits.emplace_back(row.first);
}
void Schedule::CheckVersionIn(float seconds) { timers.version.Set(seconds); }
void Schedule::ProbeIn(float seconds) { timers.probe.Set(seconds); }
void Schedule::PollInboxWithin(float seconds) { timers.inbox.AtMost(seconds); }

namespace Net {
namespace {

// The link itself, whoever plays.
void TickLink(float dt) {
    const float newsEvery = UpdateRequired ? 30 : 300;
    timers.version.AtMost(newsEvery);  // who has just been refused waits no longer than that
    if (timers.version.Over(dt, newsEvery)) CheckVersion();
    ProblemReport::Tick();
    ConnDiag::Tick(dt);
    if (OnProd() && Channel() != 0 && timers.primary.Over(dt, 120)) ProbePrimary();
}

// One that fails does not keep the others from their work.
void RunFeatures(Recurring::Whose whose, float dt) {
    auto& work = RecurringWork();
    for (size_t i = 0; i < work.size(); ++i)
        if (work[i].whose == whose && waits.at(i).Over(dt, work[i].every))
            Engine::Log::Guard("periodic work", [&] { work[i].step(dt); });
}

void TickPlayer(float dt) {
    RunFeatures(Recurring::Player, dt);
    if (!Up && Me && timers.probe.Over(dt, 2)) AskStatus();
    if (!Screen::ChatOpen()) ViewingChannel.clear();
    if (Busy && Real() - busySince > LoginPatience) GiveUpLogin();
}

void TickLogin(float dt) {
    timers.login.Count(dt);
    DeviceId();  // a new phone's is made and written down ahead of the login
    if (!timers.login.Out() || Busy) return;
    timers.login.Set(10);
    if (!LastError.empty()) CheckVersion();  // another server may have taken its place
    Login();
}

void AskForUnheard(float dt) {
    if (Realtime())
        timers.unheard.Set(AskEvery);
    else if (timers.unheard.Over(dt, AskEvery))
        Handle({.type = "_unheard"});
}

void LookIntoInbox(float dt) {
    const float every = Realtime() ? 60 : 15;
    timers.inbox.AtMost(every);  // a line that has just broken leaves nobody waiting for a minute
    if (timers.inbox.Over(dt, every)) Schedule::PollInbox();
}

void TickSession(float dt) {
    RunFeatures(Recurring::LoggedIn, dt);
    AskForUnheard(dt);
    LookIntoInbox(dt);
    if (Schedule::StatsUrgent()) timers.stats.AtMost(2);
    if (timers.stats.Over(dt, 20)) Schedule::FlushStats();
    if (!timers.status.Over(dt, 30)) return;
    AskStatus();
    if (!WsWanted()) StartWs();
    CheckPaid();  // what a lost connection left open
    Schedule::TutorReward();
}

}  // namespace

void Tick(float dt) {
    TickLink(dt);
    if (UpdateRequired || Moved) return;
    RunFeatures(Recurring::Anybody, dt);
    if (!Game::S || !Game::S->registered) return;
    TickPlayer(dt);
    Me ? TickSession(dt) : TickLogin(dt);
}

}  // namespace Net
