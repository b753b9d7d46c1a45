#include "Net/Trade/WarNews.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Game/War/Battles.h"
#include "Net/Link/Events.h"
#include "Net/Link/ServerClock.h"

using Engine::Clock::Real;

namespace WarNews {

Engine::Event<Change> Changed;

namespace {

constexpr float Usual = 30, WhileRunning = 15, AroundBattles = 10;  // seconds between two questions
constexpr int64_t Around = 120;  // so long after a battle's begin and end the phone looks more often
constexpr size_t LongestFeed = 60;

struct State {
    std::shared_ptr<NWarView> view;
    float askedAt = -99;
    bool asking = false, again = false;  // again: something happened while the question was under way
};
Game::OfPlayer<State> state;

// What pages and map show of a view, apart from scores and log
std::string Signature(const NWarView& view) {
    std::string text;
    auto add = [&](auto... values) { ((text += std::to_string(values) + "|"), ...); };
    add(view.city, view.winner, view.declared, view.canDeclare, view.declaresToday);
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

void Take(const NWarView& reply) {
    auto view = std::make_shared<NWarView>(reply);  // the link may hand out the same one again
    const auto before = std::exchange(state->view, view);
    if (before) KeepScores(*before, *view);
    const bool battle = !before || !SameBattle(*before, *view);
    const bool map = battle || Signature(*before) != Signature(*view);
    if (map) Changed({battle, map});
}

void Ask() {
    state->asking = true;
    state->again = false;
    state->askedAt = Real();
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
    view->a.score = std::max(view->a.score, live->a);
    view->b.score = std::max(view->b.score, live->b);
    for (auto& line : live->feed)
        if (!std::ranges::count(view->feed, line)) view->feed.push_back(line);
    if (view->feed.size() > LongestFeed)
        view->feed.erase(view->feed.begin(), view->feed.end() - static_cast<std::ptrdiff_t>(LongestFeed));
}

}  // namespace

const NWarView* View() { return state->view.get(); }

void Load(bool now) {
    const bool running = state->view && state->view->phase == NWarView::Running;
    if (!now && Real() - state->askedAt < (running ? WhileRunning : Usual)) return;
    if (state->asking)
        state->again |= now;
    else
        Ask();
}

void Stale() { state->askedAt = -99; }

void Tick() {
    if (!state->view) return;
    const bool soon = Turning(*state->view, static_cast<int64_t>(ServerClock::Now()));
    Load(soon && Real() - state->askedAt > AroundBattles);
}

void Install() {
    Net::On("war", Hear);
    Net::On("warend", [](const NEvt& event) {
        if (state->view && event.refId == state->view->id) Load(true);
    });
    Net::Begun.Add([] { state->asking = false; });
}

}  // namespace WarNews
