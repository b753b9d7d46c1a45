/*
 * Lays out a strip of 46 cards and slides it left beneath a fixed marker until the winning card
 * stands there. Build makes the empty lane, Plan settles what each card shows and where the strip
 * starts and stops, and Prepare turns that plan into objects, a few per call. Roll then only moves
 * the strip, while Reveal, Beat and GiveWay change how the finished cards look. Cards are found by
 * child index, which equals their number until Reveal moves the winner to the end.
 */
#include "Apps/Cases/CaseReel.h"

#include <algorithm>
#include <cmath>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "UI/Kit/VGradient.h"
#include "UI/Motion/Ease.h"
#include "UI/Shows/CaseArt.h"
#include "UI/Ui.h"

using namespace Engine;

namespace {

constexpr float CW = 150, CH = 172, GAP = 10, PAD = 40, Slot = CW + GAP;
constexpr size_t N = 46;
constexpr float Height = 216, Y = 40;  // of the reel, and its middle over that of the show

// Middle of a card, counted from the left edge of the strip: 40 + 75 = 115 for card 0, 435 for
// card 2.
float Cx(size_t card) { return PAD + static_cast<float>(card) * Slot + CW / 2; }

// The odds, flattened: rare cars pass by more often than they are won.
const NCaseItem& Pick(const std::vector<NCaseItem>& items, Random& chance) {
    // The power of 0.6 turns odds of 100 to 1 into about 16 to 1. The floor of 0.01 gives even an
    // item with a chance of zero some weight.
    const auto weight = [](const NCaseItem& item) { return std::pow(std::max(0.01, item.chance), 0.6); };
    double left = 0;
    for (auto& item : items) left += weight(item);
    left *= chance.Sample();
    for (auto& item : items)
        if ((left -= weight(item)) <= 0) return item;
    // Rounding can leave a tiny remainder after the last item. The list must not be empty.
    return items.back();
}

// `side` is 0 or 1: the offsets run from 0 to 90 at the left and from -90 to 0 at the right, so
// the fade lies inside the reel either way.
void Edge(ObjectArg reel, float side, Color left, Color right) {
    auto fade = U::Sprite(reel, Art::HGradient(left, right), White, "Fade", false);
    fade->object().rect.SetAnchors({side, 0}, {side, 1});
    fade->object().rect.SetOffsets({-90 * side, 0}, {90 * (1 - side), 0});
}

}  // namespace

void CaseReel::Build(ObjectArg show, float width) {
    width_ = width;
    auto reel = U::Place(U::New("Reel", show), 0.5f, 0.5f, 0, Y, width, Height);
    U::Isolate(reel);
    fade_ = reel->Add<Group>();
    fade_->SetAlpha(0);
    fade_->SetBlocksTouches(false);
    U::Stretch(U::Img(reel, Black.WithAlpha(0.55f), 0, "Lane"));
    const Color line{0.45f, 0.65f, 1, 0.4f};
    U::TopStrip(U::Img(reel, line, 0, "LT"), 0, 1.5f);
    U::BottomStrip(U::Img(reel, line, 0, "LB"), 0, 1.5f);
    auto view = U::Stretch(U::New("View", reel));
    view->Add<RectClip>();
    strip_ = U::Place(U::New("Strip", view), 0, 0.5f, 0, 0, N * Slot + 2 * PAD, CH);
    U::Isolate(strip_);
    // Children of the reel, not of the strip, so they stay at the edges while the cards move.
    Edge(reel, 0, Black.WithAlpha(0.92f), Clear);
    Edge(reel, 1, Clear, Black.WithAlpha(0.92f));
    marker_ = U::Place(U::New("Marker", reel), 0.5f, 0.5f, 0, 0, 30, Height);
    BuildMarker();
}

void CaseReel::BuildMarker() {
    const Color gold = U::Hex("#FFD54A");
    U::Isolate(marker_);
    CaseArt::Glow(marker_, {1, 0.8f, 0.3f, 0.55f}, 0.5f, 0.5f, {}, {90, 262});
    U::Place(U::Img(marker_, gold, 0, "Line"), 0.5f, 0.5f, 0, 0, 3, 202);
    // Squares turned by 45 degrees and centred on the upper and lower edge, so half of each stands
    // out. The marker is outside the clipped view, which would cut them.
    for (const float edge : {0.0f, 1.0f}) {
        auto tip = U::Img(marker_, gold, 2, "Tip");
        tip->object().rect.SetAnchors({0.5f, edge}, {0.5f, edge});
        tip->object().rect.SetSizeDelta({15, 15});
        tip->object().rect.SetPosition({});
        tip->object().rect.SetRotation(45);
    }
}

void CaseReel::Plan(const std::vector<NCaseItem>& items, int32_t model, int32_t tier) {
    Random chance;
    std::vector<NCaseItem> teasers;
    std::ranges::copy_if(items, std::back_inserter(teasers), [](auto& item) { return item.tier > 2; });
    // 40 or 41, so that at least four of the 46 cards follow the winner; Reveal dims that many.
    winner_ = 40 + static_cast<size_t>(chance.Next(2));
    plan_.clear();
    for (size_t i = 0; i < N; i++) {
        if (i == winner_) {
            plan_.push_back({model, tier});
        } else {  // the one after it may be what the player was hoping for
            const bool teaser = i == winner_ + 1 && !teasers.empty() && chance.Sample() < 0.45;
            const auto& item = teaser ? chance.Pick(teasers) : Pick(items, chance);
            plan_.push_back({item.m, item.tier});
        }
    }
    // The way starts with card 2 under the marker: for a width of 430, 215 - 435 = -220.
    from_ = width_ / 2 - Cx(2);
    // Stops at most 59 from the middle of the winner. A card reaches 75 to either side, so the
    // marker still points at the right one.
    to_ = width_ / 2 - (Cx(winner_) + (2 * static_cast<float>(chance.Sample()) - 1) * 59);
    strip_->rect.SetPosition({from_, 0});
}

// Does nothing before Plan. The cards are made in ascending order because Made takes a child index
// for a card number.
void CaseReel::Prepare(int cards) {
    for (; cards > 0 && made_ < plan_.size(); cards--) MakeCard(made_++);
}

void CaseReel::MakeCard(size_t number) {
    const auto [model, tier] = plan_[number];
    const Color color = CaseArt::TierColor(tier);
    auto card = U::New("Card", strip_);
    card->rect.SetAnchors({0, 0.5f}, {0, 0.5f});
    card->rect.SetSizeDelta({CW, CH});
    card->rect.SetPosition({Cx(number), 0});
    auto back = U::Img(card, White, 16, "Bg");
    U::Stretch(back);
    VGradient::On(back, Lerp(color, U::Hex("#0A1230"), 0.55f), U::Hex("#060A16"));
    CaseArt::Glow(card, color.WithAlpha(0.5f), 0.5f, 0, {0, -34}, {210, 120});
    U::Place(CaseArt::CarPic(card, model, 142, 102), 0.5f, 1, 0, -4, 142, 102);
    auto name = U::TxtW(card, LootCase::Name(model), 12, White, Align::UpperCenter, U::Wt::SemiBold);
    name->SetCutOff(true);
    U::Place(name, 0.5f, 1, 0, -110, 138, 34);
    U::Place(U::TxtW(card, Strings::Upper(LootCase::TierAt(tier).name), 9, Lerp(color, White, 0.25f),
                     Align::MiddleCenter, U::Wt::Bold),
             0.5f, 0, 0, 10, 138, 12);
    U::Place(U::Img(card, color, 2, "Bar"), 0.5f, 0, 0, 0, CW - 26, 4);  // between the round corners
    Ui::Border(card, 16, 0.12f);
}

ObjectRef CaseReel::Made(size_t number) const { return strip_->Child(std::min(number, N - 1)); }

// Fast at first, then slow: halfway through, about 95% of the distance is done. `part` must not
// pass 1, as a negative base has no real power of 4.2. The 35 puts the change of number in the
// middle of a gap: at the start (435 - 35) / 160 = 2.5 gives card 2.
int32_t CaseReel::Roll(float part) {
    const float x = from_ + (1 - std::pow(1 - part, 4.2f)) * (to_ - from_);
    strip_->rect.SetPosition({x, 0});
    return static_cast<int32_t>(std::floor((width_ / 2 - x - 35) / Slot));
}

void CaseReel::Shiver(float amount, float time) {
    marker_->rect.SetScale({1, 1 + 0.035f * amount * std::sin(32 * time)});
}

// Needs all 46 cards made, since the winner is looked up as child N - 1 from here on.
void CaseReel::Reveal() {
    constexpr size_t seen = 4;  // to either side
    marker_->rect.SetScale(1);
    for (size_t i = winner_ - seen; i <= std::min(winner_ + seen, N - 1); i++)
        if (i != winner_) Made(i)->GetOrAdd<Group>()->SetAlpha(0.25f);
    auto card = Made(winner_);
    // Only after the neighbours are dimmed: the move shifts the index of every card behind the
    // winner.
    card->MoveToLast();
    winner_ = N - 1;
    U::Isolate(card);
}

void CaseReel::GiveWay(float part) {
    // The lane and the other cards stay faintly visible at 0.15, while the winner and the marker
    // go out completely.
    fade_->SetAlpha(1 - 0.85f * part);
    for (auto& object : {Made(winner_), marker_}) object->GetOrAdd<Group>()->SetAlpha(1 - part);
}

void CaseReel::Beat(float time, float age) {
    auto card = Made(winner_);
    // Grows to 1.16 within 0.45 s, overshooting on the way, and then keeps swaying by 0.02.
    card->rect.SetScale(1 + 0.16f * Ease::OutBack(Clamp01(age / 0.45f), 1.4f) + 0.02f * std::sin(4 * time));
    auto glow = card->Find("Glow")->Get<Graphic>();
    glow->SetColor(glow->GetColor().WithAlpha(0.5f + 0.3f * std::sin(5 * time)));
}

// The strip counts from the left edge of the reel, so half the width is taken off. A stop 59 to
// the right of the card's middle gives x = -59.
Vec2 CaseReel::Winner() const {
    return {strip_->rect.Position().x + Made(winner_)->rect.Position().x - width_ / 2, Y};
}
