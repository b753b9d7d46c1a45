// The phone's part of every frame.
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Log.h"
#include "Engine/Task.h"
#include "Game/Hooks.h"
#include "Game/Model.h"
#include "Game/Save/Save.h"
#include "Game/Time/Tick.h"
#include "UI/Phone/AppView.h"
#include "UI/Phone/FrameGovernor.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/SheetView.h"
#include "UI/Phone/State.h"

using namespace Engine;

namespace {

constexpr float SaveEvery = 15;
constexpr double TouchWindow = 1.5;  // after a touch the open app may be rebuilt at once,
constexpr double RebuildGap = 0.8;   // else at this distance,
constexpr double BgRebuildGap = 3;   // and this late when the model changed by itself
constexpr double SettleEvery = 1;
constexpr double StaysFor = 3;  // while he cannot play: the line may flicker, or a frame be slow

}  // namespace

// Every step is guarded on its own: a feature that fails must not keep the game from being saved.
void Phone::OnUpdate() {
    using Step = void (Phone::*)();
    // clang-format off
    static constexpr std::pair<const char*, Step> steps[] = {
        {"screen", &Phone::FitToInsets},
        {"model", &Phone::TickModel},
        {"tutorial", &Phone::TickTutorial},
        {"crime", &Phone::TickCrime},
        {"server screens", &Phone::TickServerScreens},
        {"terms", &Phone::TickTerms},
        {"banners", &Phone::TickBanners},
        {"layers", &Phone::YieldLayers},
        {"back key", &Phone::TickBackKey},
        {"saving", &Phone::TickSave},
    };
    // clang-format on
    for (auto& [name, step] : steps) Log::Guard(name, [this, &step = step] { (this->*step)(); });
}

// Whoever could not play for a while may have gone. The game's own time tells of a sleep only when the server has
// answered.
void Phone::TickModel() {
    const double now = Clock::Now();
    const bool slept = std::exchange(state->sleeps, Clock::Sleeps()) != Clock::Sleeps();
    if (slept || now - state->playableAt > StaysFor) state->awayUntil = now;
    if (Hooks::Online()) state->playableAt = now;
    Game::Tick();
}

void Phone::TickTutorial() {
    if (PhoneHooks::TickTutorial) PhoneHooks::TickTutorial(overlay);
}

void Phone::TickTerms() {
    if (!Game::S || !Game::S->registered || PhoneHooks::TermsAccepted() || PhoneHooks::TermsOpen()) return;
    if (PhoneHooks::ShowTerms) PhoneHooks::ShowTerms(onboard, [] { I->Toast("Спасибо! Приятной игры"); });
}

void Phone::TickBanners() {
    if (state->bannerNow && !state->bannerFor) state->bannerNow->Destroy();
    if (Clock::Now() < PhoneHooks::QuietUntil) return;
    if (state->bannerNow || state->bannerQueue->empty()) return;
    auto banner = std::move(state->bannerQueue->front());
    state->bannerQueue->pop_front();
    ShowBanner(banner.app, banner.title, banner.text);
}

// What lies below another thing makes room for it: through a translucent panel two texts cannot be read.
void Phone::YieldLayers() {
    auto glide = [](ObjectRef layer, float alpha) {
        auto group = layer->GetOrAdd<Group>();
        group->SetBlocksTouches(alpha == 1);
        float way = alpha - group->Alpha();
        if (way == 0) return;
        float step = Clock::Delta() / 0.2f;
        group->SetAlpha(group->Alpha() + std::clamp(way, -step, step));
    };
    glide(status, state->bannerNow ? 0 : 1);
    if (state->homeHead) glide(state->homeHead, state->bannerNow ? 0 : 1);
    glide(apps, state->centerOpen ? 0 : 1);
    const bool locked = state->locked && !state->unlocking;
    glide(home, state->centerOpen || state->folder || locked ? 0 : 1);
}

void Phone::TickBackKey() {
    if (Input::KeyPressed(Key::Escape)) Back();
}

void Phone::TickSave() {
    state->saveTimer += Clock::Delta();
    if (state->saveTimer <= SaveEvery) return;
    state->saveTimer = 0;
    if (Game::S && Game::S->registered) Game::Save();
}

// After all per-frame updates: rebuild what changed, and once a second put everything in its place.
void Phone::OnLateUpdate() {
    if (HandsOn()) return;
    for (auto& sheet : std::exchange(state->deferred, {})) sheet->Rebuild();
    RebuildWhatChanged();
    if (state->tweens > 0 || Clock::Now() <= state->settleAt) return;
    state->settleAt = Clock::Now() + SettleEvery;
    Settle();
}

void Phone::RebuildWhatChanged() {
    double now = Clock::Now(), sinceRebuild = now - state->lastRebuildAt;
    if (state->bgDirty && sinceRebuild >= BgRebuildGap) {
        state->dirty = true;
        state->bgDirty = false;
    }
    if (!state->dirty || now <= HoldUntil || state->rebuiltFrame == Clock::Frame() || PhoneHooks::ChatOpen())
        return;
    if (view && view->Gliding()) return;  // a new page would stand still
    if (now - Input::LastInput() < TouchWindow || sinceRebuild >= RebuildGap) RefreshNow();
}

void Phone::Settle() {
    std::erase_if(sheets, [](auto& sheet) { return sheet->Dead(); });
    for (auto& sheet : std::vector(sheets)) sheet->Settle();
    if (auto opened = view; opened && opened->root) {
        opened->root->rect.SetScale(1);
        opened->root->rect.SetPosition({0, 0});
        if (auto group = opened->root->Get<Group>()) {
            group->SetAlpha(1);
            group->SetBlocksTouches(true);
            group->SetInteractive(true);
        }
        opened->Settle();
        opened->BuildDeferred();
    }
    for (size_t i = apps->ChildCount(); i-- > 0;)
        if (auto window = apps->Child(i); !view || window != view->root) window->Destroy();
}

// Tweens

namespace {

// Whatever ends a tween, the counter that keeps Settle waiting goes down again.
struct Running {
    explicit Running(int& count) : count(count) { ++count; }
    ~Running() { --count; }
    Running(const Running&) = delete;
    int& count;
};

}  // namespace

void Phone::Tween(float seconds, std::function<void(float)> f, Action done) {
    FrameGovernor::Poke();
    object().Run([=, s = state]() -> Task {
        {
            Running running(s->tweens);
            s->settleAt = Clock::Now() + 0.25;
            for (float t = 0; t < 1; co_await NextFrame()) {
                t = seconds > 0 ? t + Clock::Delta() / seconds : 1;
                try {
                    f(Clamp01(t));
                } catch (const std::exception&) {
                    break;  // what it moved is gone
                }
            }
        }
        if (done) done();
    });
}
