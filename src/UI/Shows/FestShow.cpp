/*
 * Opens a stage over the phone for one greeting, builds one of two scenes by its theme and moves
 * it frame by frame until the user leaves. Open stores the greeting before Build, which prepares
 * the random numbers, the size and the group that fades, and then calls the scene's builder.
 * Either builder has to set drifting_, pulsing_ and button_, which are used later without a test,
 * while number_, sum_ and gift_ may stay empty. OnUpdate advances time_, on which the movements
 * depend, and Leave reports the greeting, fades the stage out and closes it.
 */
#include "UI/Shows/FestShow.h"

#include <cmath>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "UI/Kit/VGradient.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"
#include "UI/Phone/FrameGovernor.h"
#include "UI/Phone/Sfx.h"
#include "UI/Shows/Fest.h"
#include "UI/Shows/FireworksFx.h"
#include "UI/Shows/ScrollText.h"

using namespace Engine;
using Strings::Literal;

namespace {

// Seconds of time_. A number counts from 0.35 to 2.15, before the button comes at 2.6, while the
// sum of a gift runs on until 3.2.
constexpr float YearChanges = 1.6f, CountFrom = 0.35f, CountFor = 1.8f, GiftAt = 1.9f, ButtonAt = 2.6f;
constexpr Color Ink = U::Hex("#1A1206");

// Multiplies in double: a float has 24 bits of precision, so a sum like 16 777 217 would not come
// out exactly at the end of the count.
int64_t Whole(float share, int64_t of) { return std::llrint(std::nearbyint(double(share) * double(of))); }

// A blow that dies away
float Bounce(float time, float strength, float speed, float fading) {
    // Starts at its largest, 1 + strength, and swings around 1 ever more weakly: a strength of
    // 0.22 gives 1.22 at time 0.
    return 1 + strength * std::cos(speed * time) * std::exp(-fading * time);
}

}  // namespace

void FestShow::Open(const NBroadcast& greeting) {
    auto show = Stage::Open<FestShow>("Fest", Clear);
    if (!show) return;
    show->greeting_ = greeting;
    show->Build();
}

// The remainder is taken before abs, so that even the lowest id can lose its sign without
// overflow. An id of -2027 gives 2027, and the same greeting gets the same fireworks and paper
// each time.
int32_t FestShow::Seed() const { return static_cast<int32_t>(std::abs(greeting_.id % 9973)); }

void FestShow::Build() {
    chance_ = Random(static_cast<int32_t>(std::abs(greeting_.id % 100'000)));
    newYear_ = greeting_.theme == "ny";
    size_ = object().rect.Size();
    // Without a laid out size the scene is built for 430 by 932, since the builders place things
    // by size_.
    if (size_.x < 10) size_ = {430, 932};
    group_ = object().GetOrAdd<Group>();
    // Hidden until OnUpdate fades the stage in over the first 0.4 seconds.
    group_->SetAlpha(0);
    newYear_ ? BuildNewYear() : BuildFestive();
}

// Parts of both scenes --------------------------------------------------------------------------------------

void FestShow::Ground(Color top, Color bottom) {
    auto ground = U::Img(object(), White, 0, "Bg");
    // Takes the touches that miss the button, so that they don't reach what lies under the show.
    ground->SetTouchable(true);
    U::Stretch(ground);
    VGradient::On(ground, top, bottom);
}

Ref<Image> FestShow::Glow(std::string_view name, Color color, Vec2 place, Vec2 size) {
    auto glow = U::Sprite(object(), Art::Glow(), color, name, false);
    U::Place(glow, 0.5f, 0.5f, place.x, place.y, size.x, size.y);
    return glow;
}

ObjectRef FestShow::Column(float y) {
    // The column keeps its layout height of 820 and is scaled as a whole: a screen 700 high gives
    // 676 / 820, about 0.82, and from 844 up it has its full size.
    constexpr float height = 820, margin = 24;
    auto column = U::Place(U::New("Col", object()), 0.5f, 0.5f, 0, y, 350, height);
    U::VL(column, 10, 0, 0, 0, 0, Align::MiddleCenter);
    column->rect.SetScale(std::min(1.0f, (size_.y - margin) / height));
    return column;
}

void FestShow::ThanksButton(ObjectArg column, const std::string& label, Color top, Color bottom,
                            float height) {
    auto picture = U::Img(column, White, 18, "Ok");
    U::LE(picture, height);
    VGradient::On(picture, top, bottom);
    U::Stretch(U::TxtW(picture, label, 17, White, Align::MiddleCenter, U::Wt::Bold));
    U::Clickable(picture, [this] { Leave(); });
    button_ = picture->object().GetOrAdd<Group>();
    // Neither seen nor pressed until OnUpdate passes ButtonAt.
    button_->SetAlpha(0);
    button_->SetInteractive(false);
}

void FestShow::Sign(ObjectArg column, Color color) const {
    if (greeting_.sign.empty()) return;
    U::TxtW(column, Literal(greeting_.sign), 18, color, Align::MiddleCenter, U::Wt::Bold, "Sign");
}

// The festive scene -----------------------------------------------------------------------------------------

namespace {

const std::vector<Color>& Papers() {
    static const std::vector<Color> colors{U::Hex("#FFD54A"),
                                           U::Hex("#FF4FA3"),
                                           U::Hex("#4FE3FF"),
                                           U::Hex("#5CFF8A"),
                                           U::Hex("#B47CFF"),
                                           U::Hex("#FF8A3D"),
                                           White};
    return colors;
}

Ref<Text> Line(ObjectArg column, const std::string& text, int size, Color color, float height,
               U::Wt weight = U::Wt::Bold) {
    auto line = U::TxtW(column, text, size, color, Align::MiddleCenter, weight);
    line->SetWrap(false);
    line->SetBestFit(8, size);
    U::LE(line, height);
    return line;
}

void Message(ObjectArg column, const NBroadcast& greeting) {
    auto card = U::Img(column, White.WithAlpha(0.08f), 20, "Card");
    Ui::Border(card, 20, 0.14f);
    U::VL(card, 6, 18, 18, 14, 14);
    ScrollText(card, Literal(greeting.body.empty() ? greeting.text : greeting.body),
               {.width = 314,
                .most = 250,
                .color = White.WithAlpha(0.9f),
                .align = Align::UpperCenter,
                .lineSpacing = 1.12f});
}

}  // namespace

void FestShow::BuildFestive() {
    Ground(U::Hex("#3A0B6E"), U::Hex("#07030F"));
    // The places are the middles of the paths in OnUpdate, which sets the positions anew in each
    // frame; a change here alone would have no lasting effect.
    drifting_[0] = Glow("GlowPink", U::Hex("#FF4FA3").WithAlpha(0.32f), {-150, 300}, {520, 460});
    drifting_[1] = Glow("GlowBlue", U::Hex("#4FE3FF").WithAlpha(0.2f), {170, -260}, {560, 480});
    pulsing_ = Glow("GlowGold", U::Hex("#FFC93C").WithAlpha(0.34f), {0, 215}, {600, 440});
    FireworksFx::Over(object(), "Salute")->Show(Seed(), 16, 11);
    FestPaper::Rain(object(), Seed(), Papers(), 18);

    auto column = Column(0);
    Line(column, "🎉  ПРАЗДНИК В «ВЕНДАРО АВТО»  🎉", 13, U::Hex("#FFD54A"), 22);
    // A year goes before big, here and in StepNumber. With neither there is no number_, and
    // StepNumber does nothing.
    if (greeting_.year >= 1 || greeting_.big >= 1) {
        number_ =
            Line(column, greeting_.year >= 1 ? std::to_string(greeting_.year - 1) : "0", 104, White, 116);
        VGradient::On(number_, U::Hex("#FFF6C2"), U::Hex("#F59E0B"));
        number_->object().Add<Shadow>()->Set(U::Hex("#4A1D00").WithAlpha(0.65f), {0, -5});
        if (!greeting_.bigLabel.empty())
            U::TxtW(column, Literal(Strings::Upper(greeting_.bigLabel)), 16, White.WithAlpha(0.86f),
                    Align::MiddleCenter, U::Wt::Bold);
    }
    U::LE(U::New("Sp", column), 4);
    U::TxtW(column, Literal(greeting_.lead.empty() ? greeting_.title : greeting_.lead), 26, White,
            Align::MiddleCenter, U::Wt::Bold, "Lead");
    Message(column, greeting_);
    if (greeting_.amount > 0 || !greeting_.gift.empty()) {
        auto card = U::Img(column, White, 22, "Gift");
        VGradient::On(card, U::Hex("#FDE68A"), U::Hex("#F59E0B"));
        Ui::Border(card, 22, 0.35f);
        U::VL(card, 2, 16, 16, 14, 14, Align::MiddleCenter);
        gift_ = &card->object();
        Line(card, "🎁  ПОДАРОК КАЖДОМУ ИГРОКУ", 12, Ink.WithAlpha(0.8f), 18);
        // sum_ is set for money alone; for a thing it stays empty and StepFestive leaves the text
        // as it is.
        if (greeting_.amount >= 1)
            sum_ = Line(card, "+0 ₽", 36, Ink, 44);
        else
            Line(card, "🚗  " + Literal(greeting_.gift), 24, Ink, 34);
        Line(card, greeting_.amount >= 1 ? "уже на вашем счёте" : "уже в вашем гараже", 13,
             Ink.WithAlpha(0.75f), 18, U::Wt::SemiBold);
    }
    Sign(column, U::Hex("#FF9AD2"));
    ThanksButton(column, "Спасибо, QEL! ❤️", U::Hex("#FF5FB0"), U::Hex("#9B3CFF"), 56);
}

void FestShow::StepFestive() {
    pulsing_->SetColor(pulsing_->GetColor().WithAlpha(0.28f + 0.08f * std::sin(2.2f * time_)));
    if (!gift_) return;
    // Clamped, so the sum stands at +0 until 1.9 seconds and holds the exact amount from 3.2 on.
    const float share = Ease::OutCubic(Clamp01((time_ - GiftAt) / 1.3f));
    if (sum_) sum_->SetText("+" + Fest::Group(Whole(share, greeting_.amount)) + " ₽");
    gift_->rect.SetScale(time_ < GiftAt ? 0.96f : 1 + 0.018f * std::sin(3 * (time_ - GiftAt)));
}

// Every frame -----------------------------------------------------------------------------------------------

// The year changes with a blow after a growing tremble; any other number counts up.
void FestShow::StepNumber() {
    if (!number_) return;
    float scale = 1;
    if (greeting_.year >= 1) {
        // The exchange is reached only once the time has come, and then sets the text a single
        // time. It also raises flipped_ before the scale is chosen below, so the blow begins in
        // the same frame as the new year.
        if (time_ >= YearChanges && !std::exchange(flipped_, true))
            number_->SetText(std::to_string(greeting_.year));
        // The tremble grows from nothing at 0.6 seconds to its full 0.02 at 1.6, just when the
        // year changes.
        scale = flipped_ ? Bounce(time_ - YearChanges, 0.22f, 13, 5)
                         : 0.9f + 0.02f * std::sin(30 * time_) * Clamp01(time_ - 0.6f);
    } else {
        // counted is negative while the number still runs; from 0 on it is the time since the
        // count ended, which drives the blow.
        const float share = Clamp01((time_ - CountFrom) / CountFor), counted = time_ - CountFrom - CountFor;
        number_->SetText(Fest::Group(Whole(Ease::OutCubic(share), greeting_.big)));
        scale = counted < 0 ? 0.85f + 0.15f * share : Bounce(counted, 0.12f, 14, 6);
    }
    number_->object().rect.SetScale(scale);
}

void FestShow::OnUpdate() {
    FrameGovernor::Poke();
    // A long frame adds 0.05 seconds at most, so a stall while the scene loads does not skip the
    // change of the year.
    time_ += std::min(Clock::Delta(), 0.05f);
    drifting_[0]->object().rect.SetPosition(
        {40 * std::sin(0.5f * time_) - 150, 30 * std::cos(0.4f * time_) + 300});
    drifting_[1]->object().rect.SetPosition(
        {40 * std::cos(0.45f * time_) + 170, 30 * std::sin(0.35f * time_) - 260});
    StepNumber();
    newYear_ ? StepNewYear() : StepFestive();
    // From here on the fade of Leave owns the alpha; setting it here would bring the stage back to
    // full. The scene itself goes on moving.
    if (closing_) return;
    group_->SetAlpha(Clamp01(time_ / 0.4f));
    if (time_ <= ButtonAt) return;
    button_->SetAlpha(Clamp01((time_ - ButtonAt) / 0.4f));
    button_->SetInteractive(true);
}

void FestShow::Leave() {
    // The Back key comes here too, so the time is tested as for the button: the show can't be left
    // before 2.6 seconds. closing_ lets a second press pass without another report.
    if (closing_ || time_ <= ButtonAt) return;
    closing_ = true;
    button_->SetInteractive(false);
    Fest::Seen(greeting_.id);
    Sfx::Notify();
    Phone::I->Tween(
        0.3f,
        [group = group_](float t) {
            if (group) group->SetAlpha(1 - t);
        },
        [self = Ref<FestShow>(this)] {
            if (self) self->Close();
        });
}
