/*
 * Moves a sticker's picture by a formula chosen by name and lets small particles fly off it. Init
 * must supply the picture and the motion first; until then updates do nothing. Each update
 * advances the clock, asks the motion for a pose, applies it to the picture and then moves the
 * particles, dropping those that are finished. Motions depend on the time, but some also throw
 * particles, which share one timer and one list per sticker.
 */
#include "UI/Emoji/StickerAnim.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "Engine/Clock.h"
#include "UI/Emoji/Emoji.h"
#include "UI/Motion/Ease.h"

using namespace Engine;

namespace {

using Pose = StickerAnim::Pose;
constexpr float Turn = 2 * 3.14159265f,
                Low = 0.04f;  // how high the picture stands, as a part of the view's side

float Part(float v) { return v - std::floor(v); }
float Sin(float v) { return std::sin(v); }
float Hop(float v) { return std::abs(std::sin(v)); }
Vec2 Both(float scale) { return {scale, scale}; }

// One function for each way to move, `t` seconds after the beginning, in a view of the side `s`. ----------------

Pose Jam(StickerAnim&, float t, float s) {
    // Hop folds the sine upwards, so there are two hops per swing, 4.2 a second. At the lowest
    // point the picture is 5% wider and 7% flatter, as if it landed.
    const float up = Hop(Turn * 2.1f * t);
    return {
        {0, s * (Low + 0.07f * up)}, {1 + 0.05f * (1 - up), 1 - 0.07f * (1 - up)}, 13 * Sin(Turn * 2.1f * t)};
}
Pose Dance(StickerAnim&, float t, float s) {
    return {{0.08f * s * Sin(0.7f * Turn * t), s * (Low + 0.06f * Hop(1.4f * Turn * t))},
            Both(1),
            17 * Sin(1.4f * Turn * t)};
}
Pose Lol(StickerAnim&, float t, float s) {
    return {{0, Low * s}, Both(1 + 0.05f * Sin(9 * t)), 7 * Sin(42 * t) * (0.4f * Hop(2.2f * t) + 0.6f)};
}
Pose Beat(StickerAnim& a, float t, float s) {
    // Called at every update; Throw itself keeps to the interval of 0.55 seconds. Without an extra
    // emoji only the beat remains.
    if (a.Def().extra)
        a.Throw(0.55f, a.Def().extra,
                {{s * (0.5f * a.Chance() - 0.25f), 0.55f * s},
                 {28 * a.Chance() - 14, 30 * a.Chance() + 40},
                 1.6f,
                 0.26f});
    return {{0, Low * s}, Both(1 + 0.17f * StickerAnim::Pulse(0.9f * t))};
}
Pose Flame(StickerAnim&, float t, float s) {
    return {{0, Low * s},
            {1 - 0.04f * Sin(13 * t), 1 + 0.07f * Sin(13 * t) + 0.04f * Sin(23 * t)},
            4 * Sin(6.5f * t),
            Lerp(White, {1, 0.85f, 0.7f, 1}, 0.5f + 0.5f * Sin(17 * t))};
}
Pose Bounce(StickerAnim& a, float t, float s) {
    // Squashes the picture around the landing: `flat` falls from 1 to 0 in the first sixth of a
    // bounce and rises again from p = 0.86. It ends at 7 * 0.14 = 0.98, so there is hardly a jump
    // when p starts over.
    const float p = Part(1.5f * t), flat = std::max(0.0f, 1 - 6 * p) + std::max(0.0f, 7 * (p - 0.86f));
    if (a.Def().extra)
        a.Throw(0.35f, a.Def().extra,
                {{s * (0.9f * a.Chance() - 0.45f), s},
                 {20 * a.Chance() - 10, 30 * a.Chance() - 90},
                 1.8f,
                 0.24f,
                 true});
    return {{0, s * (Low + 0.16f * Sin(Turn / 2 * p))}, {1 + 0.1f * flat, 1 - 0.12f * flat}};
}
Pose Nod(StickerAnim&, float t, float s) {
    return {{0, s * (Low + 0.03f * std::max(0.0f, Sin(2.2f * Turn * t)))}, Both(1), 7 * Sin(1.1f * Turn * t)};
}
Pose Wobble(StickerAnim&, float t, float s) {
    const float wide = 1 + 0.04f * Sin(1.8f * Turn * t);
    // Width and height add up to 2, so at 1.04 wide it is 0.96 high and seems to keep its mass.
    return {{0, Low * s}, {wide, 2 - wide}, 11 * Sin(0.9f * Turn * t)};
}
Pose Rage(StickerAnim& a, float t, float s) {
    const float heat = 0.5f + 0.5f * Sin(8 * t), x = 0.05f * s * (a.Chance() - 0.5f),
                y = 0.03f * s * (a.Chance() - 0.5f);
    return {{x, Low * s + y}, Both(1 + 0.06f * heat), 0, Lerp(White, {1, 0.55f, 0.5f, 1}, 0.7f * heat)};
}
Pose Shock(StickerAnim&, float t, float s) {
    const float p = Part(0.8f * t);
    // A cycle lasts 1 / 0.8 = 1.25 seconds. The jolt takes the first 0.15 of it, half a sine that
    // starts and ends at scale 1, while the trembling goes on throughout.
    return {{0.012f * s * Sin(60 * t), Low * s}, Both(p < 0.15f ? 1 + 0.2f * Sin(Turn / 2 * p / 0.15f) : 1)};
}
Pose Party(StickerAnim& a, float t, float s) {
    a.Confetti(0.06f);
    return {{0, s * (Low + 0.07f * Hop(1.2f * Turn * t))}, Both(1), 12 * Sin(1.2f * Turn * t)};
}
Pose Race(StickerAnim& a, float t, float s) {
    // Crosses from -0.95 to 0.95 of the side in 1 / 0.55, about 1.8 seconds, then starts again at
    // the left. The puffs start behind it and drift backwards.
    const float x = -0.95f * s + 1.9f * s * Part(0.55f * t);
    a.Throw(0.05f, "💨", {{x - 0.42f * s, 0.12f * s}, {-30, 10 * a.Chance()}, 0.5f, 0.2f});
    return {{x, s * (Low + 0.012f * Hop(30 * t))}, Both(1), -2};
}
Pose Rocket(StickerAnim& a, float t, float s) {
    const Vec2 at{0.06f * s * Sin(1.7f * t), s * (2 * Low + 0.05f * Sin(2.3f * t))};
    a.Throw(
        0.07f, "🔥",
        {{at.x - 0.26f * s, at.y - 0.02f * s}, {20 * a.Chance() - 50, 20 * a.Chance() - 50}, 0.45f, 0.18f});
    return {at, Both(1), 4 * Sin(3.1f * t)};
}
Pose Spin(StickerAnim&, float t, float s) {
    // Runs from 0 to 2.5 in a cycle of 1.67 seconds. The turn takes the part below 1, the first
    // 0.67 seconds, and then the picture rests; the clamp holds its scale at 1 meanwhile.
    const float p = Part(0.6f * t) / 0.4f, scale = 1 + 0.1f * Sin(Turn / 2 * Clamp01(p));
    // About its middle, though pictures stand on their lower edge
    const float turned = p < 1 ? Ease::InOut(p) : 0;
    const float half = 0.43f * s, up = half * scale, angle = -Turn * turned;
    // Moves the lower edge around a fixed middle at Low * s + half. Without a turn the edge is at
    // Low * s; after half a turn the cosine is -1 and it is above the middle, at Low * s + 2 *
    // half when the scale is 1.
    return {{up * Sin(angle), Low * s + half - up * std::cos(angle)}, Both(scale), -360 * turned};
}
Pose Pump(StickerAnim&, float t, float s) {
    const float pulse = StickerAnim::Pulse(1.1f * t);
    return {{0, s * (Low + 0.04f * pulse)}, Both(1 + 0.16f * pulse), -10 * pulse};
}
Pose Float(StickerAnim& a, float t, float s) {
    if (a.Def().extra)
        a.Throw(0.9f, a.Def().extra,
                {{0.22f * s, 0.7f * s}, {10 * a.Chance() + 8, 15 * a.Chance() + 25}, 2, 0.28f});
    return {{0, s * (Low + 0.03f + 0.06f * Sin(2 * t))}, Both(1), 6 * Sin(1.3f * t)};
}
Pose Think(StickerAnim&, float t, float s) {
    return {{0.02f * s * Sin(0.7f * t), Low * s}, Both(1), 6 * Sin(1.4f * t)};
}
Pose Peek(StickerAnim&, float t, float s) {
    const float p = Part(0.6f * t);
    return {{0, Low * s}, {1, p > 0.7f ? 1 + 0.08f * Sin(Turn / 2 * (p - 0.7f) / 0.3f) : 1}, 3 * Sin(5 * t)};
}
Pose Cheers(StickerAnim& a, float t, float s) {
    const float pulse = StickerAnim::Pulse(0.8f * t);
    // True for only about 0.04 seconds of each beat, around its peak. The interval of 0 then
    // allows a spark at every update, limited by the number of particles alone.
    if (pulse > 0.95f)
        a.Throw(0, "✨",
                {{s * (0.4f * a.Chance() - 0.2f), 0.8f * s},
                 {60 * a.Chance() - 30, 30 * a.Chance() + 20},
                 0.8f,
                 0.22f});
    return {{0, Low * s}, Both(1 + 0.1f * pulse), 3 * Sin(3 * t) - 16 * pulse};
}
Pose Fly(StickerAnim&, float t, float s) {
    return {{0.12f * s * Sin(1.6f * t), s * (Low + 0.05f + 0.06f * Sin(3.2f * t))},
            {1, 1 + 0.08f * Sin(18 * t)},
            10 * std::cos(1.6f * t)};
}
Pose Still(StickerAnim&, float, float s) { return {{0, Low * s}}; }

auto MotionOf(std::string_view name) {
    static const std::map<std::string_view, Pose (*)(StickerAnim&, float, float)> all{
        {"jam", Jam},       {"dance", Dance}, {"lol", Lol},       {"beat", Beat},     {"flame", Flame},
        {"bounce", Bounce}, {"nod", Nod},     {"wobble", Wobble}, {"rage", Rage},     {"shock", Shock},
        {"party", Party},   {"race", Race},   {"rocket", Rocket}, {"spin", Spin},     {"pump", Pump},
        {"float", Float},   {"think", Think}, {"peek", Peek},     {"cheers", Cheers}, {"fly", Fly}};
    const auto found = all.find(name);
    // A name that is not in the table gives a picture that just stands there, so a new motion
    // needs an entry above to have an effect.
    return found == all.end() ? Still : found->second;
}

}  // namespace

float StickerAnim::Pulse(float beats) {
    // Two bell curves make a heartbeat: the strong one peaks with 1 at p = 0.12, the weak one with
    // 0.6 at p = 0.34. The argument counts beats, so 0.9f * t means 0.9 beats a second.
    const float p = Part(beats), strong = 14 * (p - 0.12f), weak = 14 * (p - 0.34f);
    return std::exp(-strong * strong) + 0.6f * std::exp(-weak * weak);
}

void StickerAnim::Init(const Stickers::Def& def, Ref<Image> picture, float size) {
    // Only the address is kept, so the definition has to outlive this component.
    def_ = &def;
    motion_ = MotionOf(def.anim);
    picture_ = picture;
    size_ = size;
    time_ = 2 * Chance();  // those side by side move out of step
}

void StickerAnim::OnStart() { U::Isolate(&object()); }

void StickerAnim::OnUpdate() {
    constexpr float longest = 0.05f;  // after a long frame it goes on from where it was
    if (!picture_) return;
    const float seconds = std::min(Clock::Delta(), longest);
    time_ += seconds;
    // The motion may add particles during this call. The list is walked only afterwards, so
    // nothing is appended while it is being cleared.
    const Pose pose = motion_(*this, time_, size_);
    auto& rect = picture_->object().rect;
    rect.SetPosition(pose.at);
    rect.SetRotation(pose.turned);
    rect.SetScale(pose.scale);
    picture_->SetColor(pose.color);
    // The member Fly is meant here, not the motion of the same name. It moves a particle and
    // returns false once that can go.
    std::erase_if(particles_, [&](auto& particle) { return !Fly(particle, seconds); });
}

bool StickerAnim::Due(float every, size_t most) {
    // Every call adds the whole frame, so a motion may ask only once per update, or time would run
    // double. The time goes on while there are too many particles, and the next one follows as
    // soon as there is room.
    pause_ += Clock::Delta();
    if (pause_ < every || particles_.size() > most) return false;
    pause_ = 0;
    return true;
}

void StickerAnim::Throw(float every, const char* emoji, const Thrown& thrown) {
    constexpr size_t most = 14;
    if (!Due(every, most)) return;
    const float side = thrown.size * size_, turns = thrown.turns ? 240 * Chance() - 120 : 0;
    Add(U::Sprite(&object(), Emoji::Get(emoji), {}, "P"), thrown.from, {side, side},
        {{}, thrown.speed, thrown.life, turns});
}

void StickerAnim::Confetti(float every) {
    constexpr size_t most = 16;
    constexpr const char* colors[] = {"#FACC15", "#F87171", "#4ADE80", "#60A5FA", "#F472B6", "#FB923C"};
    // Pieces live 1.6 seconds, so one every 0.06 would make about 26 at a time. The limit
    // therefore sets the density, not the interval.
    if (!Due(every, most)) return;
    // The bound of 6 must match the number of colours above.
    auto piece = U::Img(&object(), U::Hex(colors[random_.Next(6)]), 1, "C");
    const Vec2 from{size_ * (0.9f * Chance() - 0.45f), 0.95f * size_};
    Add(piece, from, {0.05f * size_, 0.03f * size_},
        {{}, {30 * Chance() - 15, 30 * Chance() - 70}, 1.6f, 600 * Chance() - 300});
}

void StickerAnim::Add(Ref<Image> image, Vec2 from, Vec2 size, Particle particle) {
    U::Place(image, 0.5f, 0, from.x, from.y, size.x, size.y);
    // Particles turn about their own middle, unlike the sticker, which stands on its lower edge.
    image->object().rect.SetPivot({0.5f, 0.5f});
    particle.image = image;
    particles_.push_back(particle);
}

bool StickerAnim::Fly(Particle& particle, float seconds) const {
    particle.age += seconds;
    // The image may already be gone, for instance with its parent; then only the entry is dropped.
    if (!particle.image) return false;
    if (particle.age >= particle.life) return particle.image->object().Destroy(), false;
    auto& rect = particle.image->object().rect;
    rect.SetPosition(rect.Position() + particle.speed * seconds);
    if (particle.turns != 0) rect.SetRotation(rect.Rotation() + particle.turns * seconds);
    // Fades in over 0.2 seconds and out over the last 0.4. A short life never gets to full
    // strength: with 0.5 seconds the two lines cross at an age of 0.17, at about 0.83.
    const float shown = Clamp01(std::min(5 * particle.age, 2.5f * (particle.life - particle.age)));
    particle.image->SetColor(particle.image->GetColor().WithAlpha(shown));
    return true;
}
