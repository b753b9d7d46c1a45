#include "Net/Trade/WarNews.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Game/War/Battles.h"
#include "Net/Link/Events.h"
#include "Net/Link/PaidOps.h"
#include "Net/Link/Screen.h"
#include "Net/Link/ServerClock.h"

using Engine::Clock::Real;

namespace WarNews {

Engine::Event<Change> Changed;

namespace {

// Seconds between two questions
constexpr float Usual = 30, WhileRunning = 15, AroundBattles = 10, UntilAnswered = 4;
constexpr int64_t Around = 120;         // so long after a battle's begin and end the phone looks more often
constexpr float BetweenBatches = 2.5f;  // seconds

struct State {
    std::shared_ptr<NWarView> view;
    float askedAt = -99;
    bool asking = false, again = false;  // again: something happened while the question was under way

    int32_t waiting = 0;  // taps that have not been sent yet,
    NWarTapReq batch;     // and those that have, until the server answers
    std::string operation;
    bool sending = false;
    float sendAt = 0;
    // Points were on their way together with the question: its answer may hold them or not.
    bool doubtful = false;
};
Game::OfPlayer<State> state;

// What pages and map show of a view, apart from scores and log
std::string Signature(const NWarView& view) {
    std::string text = view.nextWhy;
    auto add = [&](auto... values) { ((text += std::to_string(values) + "|"), ...); };
    add(view.next, view.city, view.winner, view.declared, view.canDeclare, view.declaresToday, view.bonus);
    for (auto& c : view.cities) text += c.club + ":", add(c.city, c.since, c.held);
    for (auto& q : view.queue) text += q.club + ":", add(q.city, q.at);
    add(view.history.empty() ? 0 : view.history[0].id, view.history.size(), view.cityTier.size());
    return text;
}

bool SameBattle(const NWarView& a, const NWarView& b) {
    return a.phase == b.phase && a.id == b.id && a.mySide == b.mySide;
}

// Pushed scores may be newer than an answer that was on its way. The last word is the server's.
void KeepScores(const NWarView& before, NWarView& view) {
    if (before.id != view.id || view.phase == NWarView::Over) return;
    view.a.score = std::max(view.a.score, before.a.score);
    view.b.score = std::max(view.b.score, before.b.score);
}

// What the player has done himself is known from the answers to that.
void KeepOwn(const NWarView& before, NWarView& view) {
    if (before.id != view.id) state->waiting = 0;
    if (before.id != view.id || view.phase == NWarView::Over || !state->doubtful) return;
    view.myTaps = before.myTaps;
    view.myPts = before.myPts;
}

void Take(const NWarView& reply) {
    auto view = std::make_shared<NWarView>(reply);  // the link may hand out the same one again
    const auto before = std::exchange(state->view, view);
    if (before) KeepScores(*before, *view), KeepOwn(*before, *view);
    const bool battle = !before || !SameBattle(*before, *view);
    const bool map = battle || Signature(*before) != Signature(*view);
    if (map) Changed({battle, map});
}

void Ask() {
    state->asking = true;
    state->again = false;
    state->askedAt = Real();
    state->doubtful = state->sending || state->batch.n > 0;  // a lost answer's taps may be counted
    Net::Get<NWarView>("/api/war", [same = Game::SameRecord()](auto reply) {
        if (!same) return;
        state->asking = false;
        if (reply->ok) Take(*reply);
        if (state->again) Ask();
    });
}

// Whether a battle begins, ends or is announced about now
bool Turning(const NWarView& view, int64_t now) {
    auto within = [now](int64_t from, int64_t until) { return now >= from && now < until; };
    if (view.phase == NWarView::Announced && within(view.start, view.start + Around)) return true;
    if (view.phase == NWarView::Running && within(view.end + 2, view.end + Around)) return true;
    return (view.phase == NWarView::Quiet || view.phase == NWarView::Over) && view.next > 0 &&
           within(view.next - War::Announced, view.next + Around);
}

// A push of the running battle
void Hear(const NEvt& event) {
    auto& view = state->view;
    if (!view || event.refId != view->id) return;
    const auto live = Engine::Json::Read<NWarLive>(event.text);
    if (!live) return;
    if (view->phase == NWarView::Announced) Load(true);  // it has begun
    view->a.score = std::max(view->a.score, live->a);
    view->b.score = std::max(view->b.score, live->b);
    for (auto& line : live->feed)
        if (!std::ranges::count(view->feed, line)) view->feed.push_back(line);
    if (std::ssize(view->feed) > NWarView::LongestFeed)
        view->feed.erase(view->feed.begin(), view->feed.end() - NWarView::LongestFeed);
}

// The player's own part -------------------------------------------------------------------------------------

int64_t& OwnScore(NWarView& view) { return view.mySide == 1 ? view.a.score : view.b.score; }

void Raise(NWarView& view, const NWarRes& reply) {
    view.a.score = std::max(view.a.score, reply.a);
    view.b.score = std::max(view.b.score, reply.b);
}

int64_t Uncounted() {
    return state->waiting + (state->view && state->batch.war == state->view->id ? state->batch.n : 0);
}

void TapsAnswered(const NWarRes& reply) {
    state->sending = false;
    if (reply.word != NRes::Word::Route) return;  // they are sent again, under the same number
    const auto batch = std::exchange(state->batch, {});
    auto& view = state->view;
    if (!reply.ok && reply.error != NWarRes::NoBattle) Screen::Refuse(reply.error);
    if (!view || view->id != batch.war || view->phase == NWarView::Over) return;
    const int64_t counted = reply.ok ? reply.pts : 0;
    view->myTaps += counted;
    view->myPts += counted;
    OwnScore(*view) -= batch.n - counted;
    Raise(*view, reply);
}

}  // namespace

void Tap() {
    state->waiting++;
    OwnScore(*state->view)++;
}
int64_t MyTaps() { return state->view ? state->view->myTaps + Uncounted() : 0; }
int64_t MyPts() { return state->view ? state->view->myPts + Uncounted() : 0; }

void Scored(const NWarRes& reply) {
    if (!reply.ok || !state->view) return;
    Raise(*state->view, reply);
    state->view->myPts += reply.pts;
    state->doubtful = true;
    Load(true);
}

void SendTaps() {
    auto& s = *state;
    if (s.sending || Real() < s.sendAt) return;
    if (!s.batch.n) {
        if (!s.waiting || !s.view) return;
        s.batch = {std::exchange(s.waiting, 0), s.view->id};
        s.operation = Net::NewOperation();
    }
    s.sending = s.doubtful = true;
    s.sendAt = Real() + BetweenBatches;
    auto request = Net::MakeRequest<NWarRes>("POST", "/api/war/tap",
                                             Net::Callback<NWarRes>([same = Game::SameRecord()](auto reply) {
                                                 if (same) TapsAnswered(*reply);
                                             }));
    request.body = Engine::Json::Write(s.batch);
    request.hasBody = true;
    request.op = s.operation;
    Net::Send(std::move(request));
}

const NWarView* View() { return state->view.get(); }

void Load(bool now) {
    const auto& view = state->view;
    const float pause = !view ? UntilAnswered : view->phase == NWarView::Running ? WhileRunning : Usual;
    if (!now && Real() - state->askedAt < pause) return;
    if (state->asking)
        state->again |= now;
    else
        Ask();
}

void Stale() { state->askedAt = -99; }

void Tick() {
    if (!state->view) return Load();
    const bool soon = Turning(*state->view, static_cast<int64_t>(ServerClock::Now()));
    Load(soon && Real() - state->askedAt > AroundBattles);
}

void Install() {
    Net::On("war", Hear);
    Net::On("warend", [](const NEvt& event) {
        if (state->view && event.refId == state->view->id) Load(true);
    });
}

}  // namespace WarNews
