/*
 * Moves and draws the passing ornaments of a reveal. The moving parts advance their own clock in
 * OnUpdate by the frame's time. Smoke and paper then move their particles and call MarkMesh, and
 * Fill turns each visible particle into one quad through Specks::Draw. Smoke keeps making new
 * puffs as old ones end, while paper gets all its pieces in Throw and destroys its object when
 * time is up. The band of light has no particles: it shifts and fades an image.
 */
#include "UI/Reveal/Effects.h"

#include <cmath>
#include <numbers>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "UI/Phone.h"
#include "UI/Phone/FrameGovernor.h"

using namespace Engine;

static constexpr float Pi = std::numbers::pi_v<float>;

// RevealAct

void RevealAct::Play(float seconds, std::function<void(float)> step, Action done) {
    // The tween is started on the phone, not on this component, so its callbacks may come after
    // the component is gone. They ask this Ref each time before they call step or done, which may
    // therefore use the component.
    auto alive = [act = Ref<RevealAct>(this)] { return bool(act); };
    Phone::I->Tween(
        seconds,
        [=](float t) {
            if (alive() && step) step(t);
        },
        [=] {
            if (alive() && done) done();
        });
}

// Specks

void Specks::OnCreate() { U::Isolate(object()); }

// The picture's place as fractions of its texture: x = 128 and a width of 64 in a texture 512 wide
// give 0.25 and 0.125.
Box Specks::TextureBox() const {
    const auto w = static_cast<float>(picture_->texture->Width()),
               h = static_cast<float>(picture_->texture->Height());
    const Box& box = picture_->box;
    return {box.x / w, box.y / h, box.w / w, box.h / h};
}

void Specks::Draw(VertexList& list, Vec2 centre, Vec2 size, float degrees, Color color) {
    const float angle = degrees * Pi / 180, c = std::cos(angle), s = std::sin(angle);
    const auto corner = [&](float u, float v) {
        // Scaled before it is turned, so size runs along the picture's own axes, and paper that
        // narrows does so across itself at any angle.
        const Vec2 from = size * Vec2{u - 0.5f, v - 0.5f};
        return Vertex{
            centre + Vec2{from.x * c - from.y * s, from.x * s + from.y * c}, {u, v}, ToColor8(color)};
    };
    list.AddQuad({corner(0, 0), corner(0, 1), corner(1, 1), corner(1, 0)});
}

// Smoke

static constexpr float Burst = 1.2f;                  // seconds of thick smoke
static constexpr float ThickRate = 28, ThinRate = 5;  // puffs a second
// For a share of 1. The burst makes about 34 puffs, and thin smoke 16 more before the last of
// those has ended at 4.4 seconds, so these rates stay below it.
static constexpr float MostPuffs = 60;

Smoke::Smoke() : Specks(Art::Glow()) {}

void Smoke::Add(ObjectArg parent, Color tint, float share, float alpha) {
    auto smoke = U::Stretch(U::New("Smoke", parent))->Add<Smoke>();
    smoke->SetColor(tint);
    smoke->share_ = share;
    smoke->alpha_ = alpha;
}

Smoke::Puff Smoke::NewPuff() {
    // The side is drawn apart from the place, so a puff may cross the middle. In the burst the
    // sideways speed is 110 to 170 instead of 20 to 80.
    const float side = chance_.Next(2) ? 1 : -1, rush = time_ < Burst ? 90 : 0;
    return {.place = {chance_.Range(-140.0f, 140.0f), chance_.Range(22.0f, 42.0f)},
            .velocity = {side * (chance_.Range(20.0f, 80.0f) + rush), chance_.Range(8.0f, 38.0f)},
            .life = chance_.Range(2.2f, 4.4f),
            .from = chance_.Range(40.0f, 70.0f),
            .to = chance_.Range(160.0f, 300.0f)};
}

void Smoke::OnUpdate() {
    // After a long pause the smoke goes on by a tenth of a second at most. A large step would
    // release many puffs at once, and beyond 1.7 seconds the slowing factor below would turn them
    // back.
    const float dt = std::min(Clock::Delta(), 0.1f);
    time_ += dt;
    // Keeps the fraction of a puff for later frames: at 60 frames a second thick smoke is owed
    // 0.47 a frame, about one puff every second frame.
    owed_ += dt * share_ * (time_ < Burst ? ThickRate : ThinRate);
    for (; owed_ >= 1 && static_cast<float>(puffs_.size()) < share_ * MostPuffs; owed_--)
        puffs_.push_back(NewPuff());
    for (auto& puff : puffs_) {
        puff.age += dt;
        puff.velocity = puff.velocity * (1 - 0.6f * dt);
        puff.place = puff.place + puff.velocity * dt;
    }
    // Before Fill, so that there age / life stays below 1 and the sine of the opacity does not
    // turn negative.
    std::erase_if(puffs_, [](const Puff& puff) { return puff.age >= puff.life; });
    MarkMesh();
}

void Smoke::Fill(VertexList& list) {
    const Box room = object().rect.Local();
    const Vec2 ground{room.Center().x, room.y};
    for (const auto& puff : puffs_) {
        // The root makes a puff swell early: from 50 to 200, it is already 125 wide after a
        // quarter of its life.
        const float part = puff.age / puff.life, width = std::lerp(puff.from, puff.to, std::sqrt(part));
        const Vec2 size{width, 0.75f * width};
        Draw(list, ground + puff.place + Vec2{0, size.y / 2}, size, 0,
             GetColor().WithAlpha(alpha_ * std::sin(Pi * part)));
    }
}

// LightSweep

void LightSweep::Add(ObjectArg parent) {
    auto band = U::Place(U::Sprite(parent, Art::Glow(), White.WithAlpha(0), "Sweep", false), 0.5f, 0.5f, -400,
                         0, 70, 520);
    band->rect.SetRotation(-22);
    U::Isolate(band);
    band->Add<LightSweep>();
}

void LightSweep::OnUpdate() {
    constexpr float every = 3.4f, takes = 1.1f;
    time_ += Clock::Delta();
    // While time_ is negative, part is 1 and the sine about 0: the band waits unseen. It then
    // crosses in 1.1 seconds and rests at 1 until 3.4 have passed. Half way, at 0.55, it is in the
    // middle and brightest.
    const float part = time_ < 0 ? 1 : std::min(std::fmod(time_, every) / takes, 1.0f);
    object().rect.SetPosition({520 * part - 260, 0});
    object().Get<Image>()->SetColor(White.WithAlpha(0.22f * std::sin(Pi * part)));
}

// Confetti

static SpritePtr Paper() {
    return Art::Painted("confetti", 32, 48, [](Painter& p) { p.Box(16, 24, 14, 22, 8, White); });
}

static constexpr float LastsFor = 4;  // seconds after which nothing of it is left

Confetti::Confetti() : Specks(Paper()) {}

void Confetti::Throw(ObjectArg parent, int32_t pieces) {
    static const Color colors[] = {U::Hex("#FACC15"),
                                   U::Hex("#F87171"),
                                   U::Hex("#4ADE80"),
                                   U::Hex("#60A5FA"),
                                   U::Hex("#F472B6"),
                                   U::Hex("#FB923C"),
                                   White};
    auto confetti = U::Stretch(U::New("Confetti", parent))->Add<Confetti>();
    U::NoLayout(confetti);
    Random chance;
    for (int32_t i = 0; i < pieces; i++) {
        // The angle goes all the way round, but the absolute sine below folds the lower half
        // upwards, and the added 200 lifts even a piece thrown sideways.
        const float angle = chance.Range(0.0f, 2 * Pi), speed = chance.Range(380.0f, 900.0f);
        confetti->pieces_.push_back(
            {.place = {0, 70},
             .velocity = {0.8f * speed * std::cos(angle), speed * std::abs(std::sin(angle)) + 200},
             .size = {static_cast<float>(6 + chance.Next(6)), static_cast<float>(10 + chance.Next(8))},
             .spin = chance.Range(-450.0f, 450.0f),
             .life = chance.Range(2.2f, 3.2f),
             .color = colors[static_cast<size_t>(i) % std::size(colors)]});
    }
}

void Confetti::OnUpdate() {
    const float dt = std::min(Clock::Delta(), 0.1f), drag = 1 - 0.9f * dt;
    time_ += dt;
    if (time_ > LastsFor) return object().Destroy();
    FrameGovernor::Poke();
    for (auto& piece : pieces_) {
        // Drag balances the pull of 900 at about 1000 units a second, so no piece falls faster
        // than that.
        piece.velocity = {piece.velocity.x * drag, (piece.velocity.y - 900 * dt) * drag};
        piece.place = piece.place + piece.velocity * dt;
    }
    MarkMesh();
}

void Confetti::Fill(VertexList& list) {
    const Vec2 middle = object().rect.Local().Center();
    for (const auto& piece : pieces_) {
        // All pieces share one clock, so life counts from the throw. A piece of 3 seconds is whole
        // until 2.4 and half faded at 2.7.
        const float alpha = Clamp01((piece.life - time_) / 0.6f);
        if (alpha <= 0) continue;
        // It flutters, but never so thin that it falls into dots.
        const float width = std::max(std::abs(std::cos(9 * time_ + piece.spin)), 0.15f);
        Draw(list, middle + piece.place, piece.size * Vec2{width, 1}, piece.spin * time_,
             piece.color.WithAlpha(alpha));
    }
}
