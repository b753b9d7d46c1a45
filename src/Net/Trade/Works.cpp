#include "Net/Trade/Works.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Game/Hooks.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Net/Link/ServerClock.h"
#include "Net/Sync/Inbox.h"

using Engine::Clock::Real;

namespace Works {

Engine::Event<bool> ShiftEnded;

namespace {

constexpr float LookEvery = 30;
constexpr float FirstPatience = 2, LongestPatience = 30;  // seconds between tries to end a shift

struct State {
    Own own;
    int32_t actions = 0;  // that the server has accepted
    int32_t loads = 0;
    bool starting = false;
    bool finishing = false;
    float tryAt = 0, patience = FirstPatience;
    float lookAt = 0;  // at the server, which has not said anything yet
};
Game::OfPlayer<State> state;

void Hear(const NWorksRes& reply) {
    state->own = {true, reply.mine, reply.shift && reply.shift->id > 0 ? reply.shift : nullptr,
                  reply.shiftsToday, reply.shiftsCap};
}

void Take(const NWorksRes& reply) {
    state->actions++;
    Hear(reply);
}

Net::Callback<NWorksRes> Acted(Done done) {
    return [done = std::move(done), same = Game::SameRecord()](auto reply) {
        if (!same) return;
        state->starting = false;
        Heard(reply);
        if (done) done(reply);
    };
}

// Under a name of its own: else it would join a question that was sent before the player's last action. The server
// then tells only what is the player's own.
void Load() { Ask("/api/works?after=" + std::to_string(state->loads++), {}); }

// Whatever the server says, it is not asked again at once: too many questions and it would refuse them all.
void FinishShift() {
    state->finishing = true;
    auto answered = [same = Game::SameRecord()](auto reply) {
        if (!same) return;
        state->finishing = false;
        if (reply->ok) {
            state->patience = FirstPatience;
            Take(*reply);
            NetGame::PollInbox();  // the wage comes from there, and is told then
            return ShiftEnded(true);
        }
        if (reply->error == NWorksRes::NoShift) {  // it was paid before
            state->own.shift = nullptr;
            NetGame::PollInbox();
            return ShiftEnded(false);
        }
        state->tryAt = Real() + state->patience;
        state->patience = std::min(2 * state->patience, LongestPatience);
    };
    Net::Post<NWorksRes>("/api/works/shift/finish", NEmpty(), Net::Callback<NWorksRes>(answered));
}

}  // namespace

void Tick(float) {
    if (!Net::Ready()) return;
    const auto& own = state->own;
    if (!own.known && Real() >= state->lookAt) {
        state->lookAt = Real() + LookEvery;
        Load();
    }
    if (!own.shift || state->finishing || Real() < state->tryAt) return;
    if (ServerClock::Now() >= static_cast<double>(own.shift->ends)) FinishShift();
}

const Own& Mine() { return state->own; }
std::shared_ptr<NWorkShift> Shift() { return state->own.shift; }
bool OnShift() { return state->starting || state->own.shift; }

// Without an answer nobody knows what became of it: the server is asked.
void Heard(const Net::Reply<NWorksRes>& reply) {
    if (reply->ok)
        Take(*reply);
    else if (reply->word == NRes::Word::Nobody)
        state->own.known = false;
}

void Ask(const std::string& path, Done done) {
    auto answered = [done = std::move(done), same = Game::SameRecord(), before = state->actions](auto reply) {
        if (same && reply->ok && before == state->actions) Hear(*reply);
        if (done) done(reply);
    };
    Net::Get<NWorksRes>(path, Net::Callback<NWorksRes>(std::move(answered)));
}

std::string Path(int64_t business, const std::string& rest) {
    return "/api/works/" + std::to_string(business) + rest;
}
std::string Managing(int64_t business, const std::string& action) {
    return Path(business, "/manage?a=" + action);
}

void StartShift(int64_t business, int32_t position, int64_t salary, Done done) {
    state->starting = true;
    Net::Post<NWorksRes>(Path(business, "/shift"), NWorkReq{.pos = position, .salary = salary},
                         Acted(std::move(done)));
}

void LeaveShift(Done done) {
    Net::Post<NWorksRes>("/api/works/shift/cancel", NEmpty(), Acted(std::move(done)));
}

void Install() {
    Hooks::OnShift = OnShift;
    Hooks::OwnBusinesses = [] { return static_cast<int32_t>(Mine().mine.size()); };
}

}  // namespace Works
