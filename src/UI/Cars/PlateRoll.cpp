/*
 * Rolls a plate's characters like drums and lights the plate up at the end. OnCreate pairs each
 * character of the plate with a twin; Start gives the drums their targets and stop times, so it
 * relies on OnCreate having run. From then on OnUpdate drives the rest: TurnAll turns and lands
 * the drums, and once they are at rest Finish gives the texts back to the PlateView, sets the
 * lights going and calls the caller's action. Finish and Celebrate merely set targets and
 * strengths; MoveFace and Lights carry them out frame by frame.
 */
#include "UI/Cars/PlateRoll.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Engine/Clock.h"
#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/Tables/DataRules.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

// When the drums stop, in seconds: the first one, each one after it, and what the last two letters add.
struct Pacing {
    float first, step, extra;
};
// One row per tier, 0 to 4. The drum of order 8 stops after 0.45 + 8 * 0.09 = 1.17 s in tier 0,
// and after 0.7 + 8 * 0.19 + 2 * 1 = 4.22 s in tier 4.
constexpr Pacing Pacings[] = {
    {0.45f, 0.09f, 0}, {0.5f, 0.1f, 0}, {0.55f, 0.13f, 0.15f}, {0.6f, 0.16f, 0.55f}, {0.7f, 0.19f, 1}};
constexpr Color TierGlow[] = {
    {1, 1, 1, 0}, U::Hex("#34C759"), U::Hex("#0A84FF"), U::Hex("#BF5AF2"), U::Hex("#FF9F0A")};
constexpr float Slowest = 7;  // characters a second, with which a drum reaches its last one

float Chance() { return Random::Shared().Range(0.0f, 1.0f); }

std::string AnyCharacter(bool letter) {
    // Split once, into whole characters: a letter may take several bytes, so picking by byte could
    // cut one in half.
    static const auto letters = Strings::Graphemes(Data::Letters);
    return letter ? Random::Shared().Pick(letters) : std::to_string(Random::Shared().Next(10));
}

// The step is cut to what is missing, so the value lands on the target and doesn't swing around
// it. most must not be negative.
void Approach(float& value, float target, float most) { value += std::clamp(target - value, -most, most); }

Color Hue(float hue) {  // a light colour of the rainbow
    // Hue 0 gives 1, 0.4, 0.4, a light red; hue 1/3 gives 0.4, 1, 0.4, a light green. No channel
    // falls below 0.4.
    auto channel = [hue](float shift) {
        const float k = std::fmod(shift + hue * 6, 6.0f);
        return 1 - 0.6f * Clamp01(std::min(k, 4 - k));
    };
    return {channel(5), channel(3), channel(1), 1};
}

// A star that flies off the plate and falls
class Spark : public Component {
  public:
    Vec2 velocity;
    float life = 1;
    void OnUpdate() override {
        // The cap also keeps the drag below sane: its factor stays at 1 - 2.2 * 0.05 = 0.89 or
        // more, so a long frame can't turn the flight round.
        const float dt = std::min(Clock::Delta(), 0.05f);
        age_ += dt;
        if (age_ >= life) return object().Destroy();
        velocity = velocity * (1 - 2.2f * dt);
        velocity.y -= 104 * dt;
        auto& rect = object().rect;
        rect.SetPosition(rect.Position() + velocity * dt);
        rect.SetRotation(220 * age_);
        rect.SetScale(1 - 0.5f * age_ / life);
        auto image = object().Get<Image>();
        // Fades slowly at first: at half its life the star still has 0.75 of its alpha, and is
        // gone at the end.
        image->SetColor(image->GetColor().WithAlpha(1 - age_ / life * age_ / life));
    }

  private:
    float age_ = 0;
};

}  // namespace

// Preparing ------------------------------------------------------------------------------------------------

void PlateRoll::OnCreate() {
    plate_ = object().Get<PlateView>();
    const float w = plate_->w_, h = plate_->h_;
    // Characters 1 to 3 are digits, the others letters. This decides just what flies past, not
    // what a drum may stop at.
    for (size_t i = 0; i < plate_->number_.size(); i++)
        number_.push_back(MakeDrum(plate_->number_[i], i < 1 || i > 3, 0.86f * h));
    for (auto& text : plate_->region_) region_.push_back(MakeDrum(text, false, 0.6f * h));

    // A text lies in its cell and the cell on the face, hence two parents up. The number must have
    // at least one character.
    face_ = number_[0].cur->object().Parent()->Parent();
    if (!face_->Get<Mask>()) face_->Add<Mask>();
    U::Isolate(object());  // what moves here redraws nothing else
    // A child of the plate and not of the face, so that the mask doesn't cut it off; as the first
    // child it lies behind the rest.
    glow_ = U::Sprite(object(), Art::Glow(), White.WithAlpha(0), "Glow", false);
    U::Place(glow_, 0.5f, 0.5f, 0, 0, 1.5f * w, 2.6f * h)->MoveToFirst();
    // Rainbow and flash come after the characters on the face, so they shine over them, and the
    // mask keeps them within its shape.
    rainbow_ = U::Stretch(U::New("HoloFull", face_))->Add<TextureImage>();
    rainbow_->SetTexture(Art::Rainbow());
    rainbow_->SetColor(White.WithAlpha(0));
    flash_ = U::Img(face_, White.WithAlpha(0), 0, "Flash");
    U::Stretch(flash_);
}

PlateRoll::Drum PlateRoll::MakeDrum(Ref<Text> cur, bool letter, float height) {
    auto cell = cur->object().Parent();
    // The clip hides the neighbour that waits above the cell until it slides in.
    cell->Add<RectClip>();
    auto nxt = plate_->Twin(cur);
    nxt->object().SetActive(false);
    return {.cur = cur, .nxt = nxt, .letter = letter, .height = height};
}

void PlateRoll::Start(std::string_view num, std::string_view reg, int tier, Action done) {
    // A Start in the middle of a roll replaces the waiting action; the earlier one is not called.
    done_ = std::move(done);
    tier_ = std::clamp(tier, 0, 4);
    rolling_ = true;
    // The old glow fades while the drums turn, in its old colour, since glowTier_ is left alone
    // here.
    glowTarget_ = holoTarget_ = 0;
    press_ = 1;
    // A roll that was cut short may show the twins, so the plate gets the right texts before it
    // lays them out. Prepare comes after the layout because it reads the cells' state and the text
    // sizes.
    HandOver();
    plate_->LayoutRegion(Strings::Length(reg));
    // The region stops first. A short one leaves a pause of one step before the number.
    for (size_t i = 0; i < region_.size(); i++) Prepare(region_[i], reg, i, i);
    for (size_t i = 0; i < number_.size(); i++) Prepare(number_[i], num, i, i + region_.size());
}

void PlateRoll::Prepare(Drum& drum, std::string_view text, size_t cell, size_t order) {
    const auto& pacing = Pacings[tier_];
    const float last = order > 6 ? static_cast<float>(order - 6) : 0;  // of the last two letters
    const auto shown = Strings::Part(text, static_cast<int32_t>(cell), 1);
    // A missing character becomes a space, which the drum can land on like on any other.
    drum.target = shown.empty() ? " " : shown;
    // Drums in hidden cells don't turn, and so don't hold up the finish.
    drum.rolling = drum.cur->object().Parent()->ActiveSelf();
    drum.stopping = false;
    drum.settle = -1;
    drum.offset = 0;
    // Between 18 and 24 characters a second, by chance, so neighbours don't turn in step.
    drum.speed = 18 + 6 * Chance();
    drum.stopAt = Clock::Now() + pacing.first + pacing.step * static_cast<float>(order) + pacing.extra * last;
    // The layout may have changed the size of the seen text, and the twin has to match it.
    drum.nxt->SetSize(drum.cur->Style().size);
    drum.nxt->object().SetActive(drum.rolling);
    PlateView::Put(drum.nxt, AnyCharacter(drum.letter));
    for (auto& side : {drum.cur, drum.nxt}) side->SetColor(Lerp(plate_->ink_, White, 0.25f));
}

// Turning --------------------------------------------------------------------------------------------------

void PlateRoll::Turn(Drum& drum, double now, float dt) {
    const auto left = static_cast<float>(drum.stopAt - now);
    drum.stopping = left <= 0;
    // Full speed until half a second before the stop, then evenly down to Slowest. With a speed of
    // 21 and 0.25 s left it is 7 + 14 * 0.5 = 14 characters a second. It doesn't reach 0, so a
    // drum past its time still gets to its target.
    drum.offset += (Slowest + (drum.speed - Slowest) * Clamp01(2 * left)) * drum.height * dt;
    // A loop, since a frame can pass more than one character: 24 a second for 0.05 s is 1.2 of
    // them. What is left over stays in offset, which keeps the motion even.
    while (drum.offset >= drum.height) {
        drum.offset -= drum.height;
        std::swap(drum.cur, drum.nxt);
        // The character on its way in when the time runs out was a random one. The target is put
        // behind it and lands one character later, unless the random one happened to be the same;
        // then the drum stops there at once.
        if (drum.stopping && drum.cur->GetText() == drum.target) return Land(drum);
        PlateView::Put(drum.nxt, drum.stopping ? drum.target : AnyCharacter(drum.letter));
    }
    drum.cur->object().rect.SetPosition({0, -drum.offset});
    drum.nxt->object().rect.SetPosition({0, drum.height - drum.offset});
}

void PlateRoll::Land(Drum& drum) {
    drum.rolling = false;
    drum.nxt->object().SetActive(false);
    // A settle of 0 starts the bounce. TurnAll calls Bounce in the same frame, and that places the
    // character, as Turn returned before doing so.
    drum.settle = drum.offset = 0;
    drum.cur->SetColor(plate_->ink_);
    press_ = 1;
    if (tier_ >= 3 && &drum == &number_.back()) shake_ = 0.25f;
    Sfx::Click();
}

// It drops in a little low and large, and springs into place.
void PlateRoll::Bounce(Drum& drum, float dt) {
    drum.settle += dt / 0.32f;
    const float b = Clamp01(drum.settle);
    auto& rect = drum.cur->object().rect;
    // The plate's own fit goes into the width alone; the growth goes into both and shrinks from
    // 1.18 over 1.045 at half way to 1.
    const float fit = PlateView::Fit(drum.cur), grown = 1 + 0.18f * (1 - b) * (1 - b);
    rect.SetPosition({0, -0.22f * drum.height * (1 - Ease::OutBack(b, 1.4f))});
    rect.SetScale({fit * grown, grown});
    if (b >= 1) drum.settle = -1;
}

void PlateRoll::TurnAll(double now, float dt) {
    bool busy = false;
    for (auto* drums : {&region_, &number_})
        for (auto& drum : *drums) {
            // Asked before the drums move, so the last step of the last bounce still counts as
            // busy and Finish comes a frame later.
            busy = busy || drum.rolling || drum.settle >= 0;
            if (drum.rolling) Turn(drum, now, dt);
            if (drum.settle >= 0) Bounce(drum, dt);
        }
    if (!busy) Finish();
}

// The finish -----------------------------------------------------------------------------------------------

// The plate's own texts are those that are seen, whichever of the two each drum stopped with.
void PlateRoll::HandOver() {
    for (size_t i = 0; i < number_.size(); i++) plate_->number_[i] = number_[i].cur;
    for (size_t i = 0; i < region_.size(); i++) plate_->region_[i] = region_[i].cur;
}

void PlateRoll::Finish() {
    rolling_ = false;
    HandOver();
    glowTier_ = tier_;

    const auto tier = static_cast<float>(tier_);
    if (tier_ >= 1) {
        // Tier 1 glows at 0.5 and flashes at 0.47, tier 4 at 0.95 and 0.83.
        glowTarget_ = 0.35f + 0.15f * tier;
        flashA_ = 0.35f + 0.12f * tier;
        plate_->SweepNow();
    }
    if (tier_ >= 2) {
        // 18, 24 and 30 stars for tiers 2 to 4; the last gets 20 rainbow ones on top.
        Sparks(6 * tier_ + 6, false);
        Sfx::Win();
    }
    if (tier_ >= 3) {
        shake_ = 0.45f;
        holoTarget_ = tier_ > 3 ? 0.38f : 0.2f;
    }
    if (tier_ >= 4) Sparks(20, true);
    // Last, and with done_ emptied first: the action may call Start again and leave a new one
    // there.
    if (auto done = std::exchange(done_, {})) done();
}

// The lights without a roll, for a plate that already shows its number. The glow begins at half
// its strength and Lights brings it up; there are no stars, flash or sound.
void PlateRoll::Celebrate(int tier) {
    tier_ = glowTier_ = std::clamp(tier, 0, 4);
    glowTarget_ = tier < 1 ? 0 : 0.3f + 0.12f * static_cast<float>(tier_);
    glowA_ = glowTarget_ / 2;
    holoTarget_ = tier >= 4 ? 0.3f : tier == 3 ? 0.14f : 0;
}

void PlateRoll::Sparks(int count, bool rainbow) {
    const float w = plate_->w_, h = plate_->h_;
    for (int i = 0; i < count; i++) {
        auto star = U::Sprite(object(), Art::Star(),
                              rainbow ? Hue(Chance()) : Lerp(TierGlow[tier_], White, 0.4f), "Spark");
        const float size = h * (0.16f + 0.22f * Chance());
        U::Place(star, 0.5f, 0.5f, (Chance() - 0.5f) * 0.8f * w, (Chance() - 0.5f) * 0.6f * h, size, size);
        const float angle = 2 * std::numbers::pi_v<float> * Chance(), speed = h * (1.6f + 2.4f * Chance());
        auto spark = star->object().Add<Spark>();
        // Directions lie on an ellipse 1.6 times as wide as high, with a push upwards, so the
        // stars rise before they fall.
        spark->velocity = {1.6f * speed * std::cos(angle), speed * std::sin(angle) + 0.8f * h};
        spark->life = 0.7f + 0.6f * Chance();
    }
}

// Every frame ----------------------------------------------------------------------------------------------

void PlateRoll::MoveFace(float dt) {
    // The frame in which both run out still gets this far and sets scale 1 and position 0, so the
    // face is exactly in place before the work stops.
    if (press_ <= 0 && shake_ <= 0) return;
    press_ = std::max(0.0f, press_ - 5 * dt);
    shake_ = std::max(0.0f, shake_ - dt);
    face_->rect.SetScale(1 - 0.035f * std::sin(std::numbers::pi_v<float> * press_));
    const float far = shake_ * 0.12f * plate_->h_;
    face_->rect.SetPosition({(Chance() - 0.5f) * far, (Chance() - 0.5f) * far});
}

void PlateRoll::Lights(double now, float dt) {
    // Swings between 0.6 and 1, so the lights breathe.
    const auto wave = [now](double speed) { return 0.8f + 0.2f * static_cast<float>(std::sin(speed * now)); };
    if (flashA_ > 0) {
        flashA_ = std::max(0.0f, flashA_ - 2.2f * dt);
        flash_->SetColor(White.WithAlpha(flashA_));
    }
    // Runs on until the glow has reached 0, so that the last colour written is fully clear.
    if (glowA_ > 0 || glowTarget_ > 0) {
        Approach(glowA_, glowTarget_, 1.6f * dt);
        glow_->SetColor(TierGlow[glowTier_].WithAlpha(glowA_ * wave(3)));
    }
    if (holoA_ > 0 || holoTarget_ > 0) {
        Approach(holoA_, holoTarget_, 0.8f * dt);
        // The window drifts over the texture and starts anew after 1 / 0.12, about 8.3 seconds.
        // The remainder is taken in double, before the clock's value loses its fraction in a
        // float.
        rainbow_->SetWindow({static_cast<float>(std::fmod(0.12 * now, 1)), 0, 0.7f, 1});
        rainbow_->SetColor(White.WithAlpha(holoA_ * wave(2.1)));
    }
}

void PlateRoll::OnUpdate() {
    const double now = Clock::Now();
    const float dt = std::min(Clock::Delta(), 0.05f);  // slow frames slow it down, they skip nothing
    if (rolling_) TurnAll(now, dt);
    // After the drums, so that a landing's bump and the finish's flash show in the same frame.
    MoveFace(dt);
    Lights(now, dt);
}
