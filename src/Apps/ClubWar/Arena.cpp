// How the arena moves.
#include "Apps/ClubWar/Arena.h"

#include <cmath>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/War/Cities.h"
#include "Net/Trade/WarNews.h"
#include "UI/Kit/Ticker.h"
#include "UI/Motion/Ease.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Stage/Stage.h"

using namespace Engine;

using App = ClubWarApp;

namespace {

constexpr int64_t Great = 600;  // points at once that shake the stage
constexpr float ShakeFor = 0.45f;

// What has been shown outlives the page: a new one goes on from there.
struct Shown {
    // -1 means that no score has been seen; Arrivals then reports no gain.
    int64_t war = 0, seenA = -1, seenB = -1;
    double a = 0, b = 0;
    float share = 0.5f;
};
Game::OfPlayer<Shown> shown;
// Starts far enough back that the music's test fails before the first step: at time 0 the gap is
// 9, well over 0.6.
double seenAt = -9;  // when it was last on the screen, whoever plays

float ShareOf(const NWarView& war) {
    // 300 against 100 gives 0.75. With no points at all the bar stands in the middle, and nothing
    // is divided by zero.
    const auto all = static_cast<double>(war.a.score + war.b.score);
    return all > 0 ? static_cast<float>(static_cast<double>(war.a.score) / all) : 0.5f;
}

float Since(double moment) { return static_cast<float>(Clock::Now() - moment); }

// Both figures as they stand, when it is another battle
void Begin(const NWarView& war) {
    // The same battle keeps its running figures. For another one, seen and shown values start at
    // the present score, so points made earlier neither fly up nor count up from zero.
    if (shown->war == war.id) return;
    *shown = {.war = war.id,
              .seenA = war.a.score,
              .seenB = war.b.score,
              .a = static_cast<double>(war.a.score),
              .b = static_cast<double>(war.b.score),
              .share = ShareOf(war)};
}

// Covers a part of the gap each time: from 100 towards 200 with 0.5 it goes to 150, then 175. Such
// steps only creep closer, so the last point is skipped by a jump.
void Count(double& figure, int64_t score, float part) {
    const auto target = static_cast<double>(score);
    figure += (target - figure) * part;
    if (std::abs(target - figure) < 1) figure = target;
}

std::string Rounded(double figure) { return Fmt::Num(static_cast<int64_t>(std::nearbyint(figure))); }

}  // namespace

// Step renews `seenAt` while the stage is active, so the loudness falls to 0 once that has stopped
// for 0.6, with no call needed on leaving. An open sheet silences it too.
AppMusic Arena::music{
    .app = AppId::ClubWar,
    .track = "VendaroAudio/war_main",
    .setting = "war_music",
    .rise = 0.6f,
    .fall = 1.2f,
    .loud = [] { return Clock::Now() - seenAt < 0.6 && Phone::I->OpenSheets().empty() ? 0.8f : 0; },
};

// Moves everything by one frame, and the order matters. Begin goes before Arrivals, or the
// difference between two battles would pass for a gain. Arrivals goes before Fly and Shake, so
// that a new pop, flash or jolt shows in the same frame.
void Arena::Step() {
    const auto* war = WarNews::View();
    if (!war) return;
    const double now = Clock::Now();
    // 0 stands for not begun. Setting both makes the first `dt` 0.
    if (!begun_) begun_ = last_ = now;
    // The cap keeps the figures and the bar from leaping after a pause: a gap of 3 counts as 0.1.
    const float dt = std::min(0.1f, Since(last_));
    last_ = now;
    Begin(*war);
    if (stage_->Active()) {
        seenAt = now;
        // The page is not built anew while it moves, but for the next phase, which may have come under a
        // finger.
        if (war->phase == phase_) Stage::HoldPageBelow();
    }
    Time(*war);
    Arrivals(*war);
    Fly();
    Shake();
    Scores(*war, dt);
    Bar(*war, dt);
    Lines(*war);
    // Turns the share into a lead from -1 to 1: 0.75 becomes 0.5. This is the true share, not the
    // smoothed one of the bar.
    Breathe((ShareOf(*war) - 0.5f) * 2);
}

void Arena::Time(const NWarView& war) {
    const bool running = war.phase == NWarView::Running;
    // Counts down to the end while the battle runs, and to the start in any other phase.
    const int64_t left = (running ? war.end : war.start) - NetUi::Now();
    const auto time = Fmt::Timer(static_cast<double>(std::max<int64_t>(0, left)));
    clock_->SetText(!running ? "СТАРТ " + time : left < 1 ? "ИТОГИ…" : time);
    const bool last = running && left > 0 && left <= 60;
    // Swings between -1 and 1 in the last 60 only. At 1 the clock is fully red and the plate 4%
    // larger; outside that time 0 leaves the plate at its normal size.
    const float beat = last ? std::sin(10 * Since(begun_)) : 0;
    clock_->SetColor(last ? Lerp(White, App::Red, 0.5f + 0.5f * beat) : White);
    plate_->rect.SetScale(1 + 0.04f * beat);
}

void Arena::Arrivals(const NWarView& war) {
    auto arrive = [&](int64_t& seen, int64_t score, float x, Color color) {
        // From 1000 to 1700 the gain is 700: a pop, a punch, and, being at least 600, a shake and
        // a flash as well.
        const int64_t gain = seen < 0 ? 0 : score - seen;
        // Set before the returns, so a gain is shown once, and a score that has dropped becomes
        // the new base.
        seen = score;
        if (gain < 1) return;
        Launch(x, gain, Lerp(color, White, 0.3f));
        punchAt_ = Clock::Now();
        if (gain < Great) return;
        shakeUntil_ = Clock::Now() + ShakeFor;
        flashAt_ = Clock::Now();
    };
    arrive(shown->seenA, war.a.score, -112, colorA_);
    arrive(shown->seenB, war.b.score, 112, colorB_);
}

void Arena::Launch(float x, int64_t points, Color color) {
    // The pops are used in a ring: when all are in flight, the oldest is taken over.
    auto& pop = pops_[next_++ % pops_.size()];
    pop.born = Clock::Now();
    pop.x = x + Random::Shared().Range(-26.0f, 26.0f);
    pop.text->SetText("+" + Fmt::Num(points));
    pop.text->SetColor(color);
    // 599 points give size 17, 600 give 22, 10 000 give 26.
    pop.text->SetSize(points < Great ? 17 : points < 10'000 ? 22 : 26);
    pop.text->object().SetActive(true);
}

void Arena::Fly() {
    for (auto& pop : pops_) {
        auto& object = pop.text->object();
        if (!object.ActiveSelf()) continue;
        // `part` runs from 0 to 1 over a life of 1.1, after which the pop is switched off and its
        // place in the ring waits for Launch.
        const float part = Since(pop.born) / 1.1f;
        if (part >= 1) {
            object.SetActive(false);
            continue;
        }
        // Rises from -40 to 30, fast at first.
        object.rect.SetPosition({pop.x, Ease::OutCubic(part) * 70 - 40});
        // Swells from 0.6 to about 1.15 in the first 15% of its life, then settles towards 1.
        object.rect.SetScale(part < 0.15f ? 0.6f + 0.55f * part / 0.15f : 1.15f - 0.15f * part);
        pop.text->SetColor(pop.text->GetColor().WithAlpha(1 - part * part));
    }
}

void Arena::Shake() {
    const float part = Since(flashAt_) / 0.35f;
    flash_->SetColor({1, 0.85f, 0.85f, part < 1 ? (1 - part) * 0.22f : 0});
    // Falls from 1 to 0 as the shake runs out and is negative afterwards. `push` then gives 0,
    // which puts the stage back in its place.
    const float left = -Since(shakeUntil_) / ShakeFor;
    auto push = [&] { return left > 0 ? Random::Shared().Range(-7.0f, 7.0f) * left : 0; };
    const float x = push(), y = push();
    // The same shift for both corners moves the stage without changing its size.
    stage_->rect.SetOffsets({x, y}, {x, y});
}

void Arena::Scores(const NWarView& war, float dt) {
    // A frame of 0.05 covers 0.4 of the gap. The limit of 1 keeps a figure from overshooting its
    // score.
    const float part = std::min(1.0f, 8 * dt);
    Count(shown->a, war.a.score, part);
    Count(shown->b, war.b.score, part);
    a_.score->SetText(Rounded(shown->a));
    b_.score->SetText(Rounded(shown->b));
}

void Arena::Bar(const NWarView& war, float dt) {
    const float share = ShareOf(war), time = Since(begun_);
    // The exponential makes the glide independent of the frame rate: two steps of 0.05 cover as
    // much as one of 0.1, about 39%.
    shown->share += (share - shown->share) * (1 - std::exp(-5 * dt));
    // Keeps the edge with its spark on the bar even at 100 to 0. Only the drawing is limited; the
    // percentages below use the true share.
    const float at = std::clamp(shown->share, 0.04f, 0.96f);
    auto fill = [](ObjectRef half, float from, float to) {
        half->rect.SetAnchors({from, 0}, {to, 1});
        half->rect.SetOffsets({0, 0}, {0, 0});
    };
    fill(barA_, 0, at);
    fill(barB_, at, 1);
    for (auto& object : {ObjectRef(&edge_->object()), edgeSpark_}) {
        object->rect.SetAnchors({at, 0.5f}, {at, 0.5f});
        object->rect.SetPosition({0, 0});
    }
    edge_->SetColor(White.WithAlpha(0.55f + 0.35f * std::sin(11 * time)));
    edgeSpark_->rect.SetRotation(std::fmod(220 * time, 360.0f));
    edgeSpark_->rect.SetScale(0.8f + 0.3f * std::abs(std::sin(6 * time)));
    // Stripes stand 42 apart and wrap after 378, which is nine such steps, so the spacing survives
    // the wrap.
    for (size_t i = 0; i < stripes_.size(); i++)
        stripes_[i]->rect.SetPosition({std::fmod(60 * time + 42 * static_cast<float>(i), 378.0f) - 20, 0});
    // The second figure is what is left of 100, so the two can't add up to 99 or 101: two thirds
    // show as 67% and 33%.
    const auto percent = static_cast<int32_t>(std::nearbyint(100 * share));
    shareA_->SetText(std::to_string(percent) + "%");
    shareB_->SetText(std::to_string(100 - percent) + "%");
    constexpr float narrow = 0.17f;  // no room for a figure beside the spark
    shareA_->object().SetActive(at > narrow);
    shareB_->object().SetActive(at < 1 - narrow);
}

void Arena::Lines(const NWarView& war) {
    const bool running = war.phase == NWarView::Running;
    const int64_t ahead = war.a.score - war.b.score;
    // Comes before the check for a tie, since 0 to 0 is one too and would be called equal.
    if (war.a.score + war.b.score == 0)
        leader_->SetText(running ? "Первые очки решат многое!" : "Счёт откроется со стартом битвы");
    else if (ahead == 0)
        leader_->SetText("Счёт равный!");
    else
        leader_->SetText("[" + App::Esc((ahead > 0 ? war.a : war.b).tag) + "] впереди на " +
                         Fmt::Num(std::abs(ahead)));
    leader_->SetColor(ahead ? Lerp(ahead > 0 ? colorA_ : colorB_, White, 0.35f) : White);

    const bool defends = war.mySide == 2 && war.b.defender;  // only b can hold the city
    // The prize depends on the side: `defends` is passed on, so a defender and an attacker may
    // read different sums.
    const int64_t each = War::PrizeFor(App::EachOf(war.city), defends);
    burnt_->SetText(running ? "сожжено " + Fmt::Short(war.moneyBurnt) + " · машин " +
                                  std::to_string(war.carsBurnt)
                    : each < 1 ? "победитель забирает город · +3% к доходу участникам"
                               : App::TierName(war.city) + ": +" + std::to_string(App::GainOf(war.city)) +
                                     "% к доходу · каждому бойцу " + Fmt::Short(each));
}

// `lead`: 1 = all points are a's, -1 = all are b's
void Arena::Breathe(float lead) {
    // `punch` is 1 when points arrive, about 0.5 after 0.1 and 0.03 after 0.5, so the sign between
    // the fighters jumps and quickly calms down.
    const float time = Since(begun_), punch = std::exp(-7 * Since(punchAt_));
    auto breathe = [=](Fighter& fighter, Color color, float lead, float beat, float light) {
        // Only the side in front grows: with a lead of 0.5 one fighter gets 0.5, and the other,
        // called with -0.5, gets 0. `beat` and `light` shift the waves so the two don't pulse
        // together.
        const float more = std::max(0.0f, lead);
        fighter.frame->rect.SetScale(1 + 0.03f * std::sin(3 * time + beat) + 0.07f * more);
        fighter.halo->SetColor(color.WithAlpha(0.35f + 0.25f * more + 0.1f * std::sin(2 * time + light)));
        fighter.glow->SetColor(color.WithAlpha(0.24f + 0.12f * more));
    };
    breathe(a_, colorA_, lead, 0, 0);
    breathe(b_, colorB_, -lead, 1.5f, 1);
    versus_->rect.SetScale(1 + 0.05f * std::sin(4 * time) + 0.18f * punch);
    versusGlow_->SetColor(App::Red.WithAlpha(Clamp01(0.5f + 0.25f * std::sin(4 * time) + 0.3f * punch)));
    for (size_t i = 0; i < sparks_.size(); i++) {
        const auto n = static_cast<float>(i);
        // Each spark has its own start and speed, so they don't circle as one rigid ring. The
        // height is 0.55 of the width, which flattens the path to an ellipse.
        const float angle = 2.1f * n + time * (0.7f * n + 2.2f), radius = 44 + 6 * std::sin(3 * time + n);
        sparks_[i]->rect.SetPosition({radius * std::cos(angle), 0.55f * radius * std::sin(angle) + 34});
        sparks_[i]->rect.SetScale(0.5f + 0.5f * std::abs(std::sin(4 * time + n)));
        sparks_[i]->rect.SetRotation(std::fmod(90 * time + 40 * n, 360.0f));
    }
}

// Embers ----------------------------------------------------------------------------------------------------

Embers::Embers() : Specks(Art::Circle()) {}

void Embers::Begin(int64_t war) {
    constexpr Color colors[] = {App::Gold, App::Ember, App::Red};
    // Seeded by the battle, so the same one begins with the same embers. The remainder keeps the
    // id within 32 bits.
    chance_ = Random(static_cast<int32_t>(war % 100'000));
    auto r = [this] { return static_cast<float>(chance_.Sample()); };
    for (size_t i = 0; i < coals_.size(); i++) {
        auto& coal = coals_[i];
        coal.color = colors[i % 3];
        coal.size = 2 + 3.5f * r();
        // Places are drawn in a square of 400 without knowing the real size; Fill folds the
        // sideways part into the room.
        coal.place.x = 400 * r();
        coal.place.y = 400 * r();
        coal.speed = 16 + 40 * r();
        coal.phase = 6.28f * r();
        coal.alpha = 0.35f + 0.55f * r();
        coal.sway = 6 + 14 * r();
    }
}

void Embers::OnUpdate() {
    constexpr float pace = 0.033f;
    waited_ += Clock::Delta();
    // The mesh is rebuilt about every 0.033 and not on each frame. Time that has gathered is taken
    // whole and reset, so the speed of the coals doesn't depend on the frame rate.
    if (waited_ < pace) return;
    const float dt = std::min(0.1f, std::exchange(waited_, 0.0f));
    time_ += dt;
    // The floor of 200 gives the coals a usable space even while the object has no size.
    const Vec2 room{std::max(200.0f, object().rect.Width()), std::max(200.0f, object().rect.Height())};
    for (auto& coal : coals_) {
        coal.place.y += dt * coal.speed;
        // A coal that has left at the top comes in again just below the bottom, at a new place
        // across.
        if (coal.place.y > room.y + 10) coal.place = {room.x * static_cast<float>(chance_.Sample()), -10};
    }
    MarkMesh();
}

void Embers::Fill(VertexList& list) {
    const Box room = object().rect.Local();
    for (auto& coal : coals_) {
        // In a room 300 wide a coal at 350 is drawn around 50. The sway is added only here, so it
        // doesn't pile up in `place`.
        const float x = std::fmod(coal.place.x, std::max(200.0f, room.w)) +
                        coal.sway * std::sin(1.3f * time_ + coal.phase);
        const float light = 0.55f + 0.45f * std::sin(5 * time_ + coal.phase),
                    fading = Clamp01(1.2f - coal.place.y / std::max(200.0f, room.h));
        Draw(list, {room.x + x, room.y + coal.place.y}, {coal.size, coal.size}, 0,
             coal.color.WithAlpha(coal.alpha * light * fading));
    }
}
