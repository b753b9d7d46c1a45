// The card of a car that somebody has won in a loot case.
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "UI/Chat/CardStack.h"
#include "UI/Chat/TgChat.h"
#include "UI/Kit/Ticker.h"
#include "UI/Kit/VGradient.h"
#include "UI/Phone.h"
#include "UI/Shows/CaseArt.h"

using namespace Engine;

namespace TgChat {
namespace {

// The case rides gently up and down over a pulsing light, each card in its own time.
void Ride(Ref<Image> picture, ObjectArg light, Color color, int64_t id) {
    // The picture is the caller's, and the ticker lives on the picture's own object, so the motion
    // is tied to that object.
    U::Isolate(picture);
    // The id shifts the phase in steps of 0.3 s: id 9 gives 9 % 7 = 2, so 0.6 s. The start may lie
    // ahead, which makes t negative for a moment; the sines take that without a jump.
    const double began = Clock::Now() + 0.3 * static_cast<double>(id % 7);
    picture->object().Add<Ticker>()->Set(0.05f, [=, glow = light->Get<Image>()] {
        // A culled card skips the work. As t comes from the clock and not from a count of ticks,
        // the motion is at the right place when the card shows again.
        if (picture->Culled()) return;
        const auto t = static_cast<float>(Clock::Now() - began);
        picture->object().rect.SetPosition({0, 3 * std::sin(2.2f * t)});
        picture->object().rect.SetRotation(2.2f * std::sin(1.6f * t));
        // Alpha swings between 0.15 and 0.65, replacing the 0.55 that Head gave the light.
        glow->SetColor(color.WithAlpha(0.4f + 0.25f * std::sin(3 * t)));
    });
}

void Head(CardStack& card, const NMsg& m, int32_t tier, Color color) {
    auto head = card.Block("Head", 52, 6);
    auto box = U::Place(U::New("Box", head), 0, 0.5f, -4, 0, 104, 52);
    auto light = CaseArt::Glow(box, color.WithAlpha(0.55f), 0.5f, 0.5f, {}, {150, 90});
    U::Isolate(light);
    Ride(CaseArt::CaseImage(box, 100), light, color, m.id);
    // The heart stands for every tier other than the two tested before it.
    const std::string mark = tier == LootCase::Mythic ? "👑 " : tier == LootCase::Legendary ? "🔥 " : "💗 ";
    const auto name = Strings::Upper(LootCase::TierAt(tier).name);
    // The last inset, 44, keeps the title clear of the time in the same strip.
    U::TopStrip(Line(head, "КЕЙС ОТ QEL 2026", 11, U::Hex("#9DB9FF"), U::Wt::Bold), 8, 16, 108, 44);
    U::TopStrip(Line(head, mark + name, 15, color, U::Wt::Bold), 25, 20, 108);
    card.Time(head, m.time, U::A(White, 0.5f));
}

void Prize(CardStack& card, int32_t model, Color color) {
    auto panel =
        CaseArt::Rounded(card.Block("Photo", 150, 8), "Panel", U::Hex("#0A1230"), U::Hex("#050A18"), 14);
    U::Stretch(panel);
    CaseArt::CarPic(panel, model, card.Inner(), 150);
    auto shade = U::Img(panel, White, 0, "Shade");
    VGradient::On(shade, color.WithAlpha(0), color.WithAlpha(0.35f));
    // The shade covers the lowest 35% of the panel, 52.5 of its 150, and fades out towards its
    // upper edge.
    shade->object().rect.SetAnchors({0, 0}, {1, 0.35f});
    shade->object().rect.SetOffsets({0, 0}, {0, 0});
    U::BottomStrip(U::Img(panel, color, 0, "Bar"), 0, 4);
}

void Buttons(CardStack& card, const std::shared_ptr<NMsg>& m) {
    auto row = card.Block("Btns", 38);
    auto clap = Congratulate(row, m, 13);
    // Congratulate stretches its button over the whole row, so the anchors are narrowed to the
    // left half here. The offsets -4 and 4 leave a gap of 8 between the buttons.
    clap->rect.SetAnchors({0, 0}, {0.5f, 1});
    clap->rect.SetOffsets({0, 0}, {-4, 0});
    auto open = U::Img(row, White, 12, "Open");
    open->object().rect.SetAnchors({0.5f, 0}, {1, 1});
    open->object().rect.SetOffsets({4, 0}, {0, 0});
    VGradient::On(open, U::Hex("#5B8CFF"), U::Hex("#3730A3"));
    U::Stretch(U::TxtW(open, "Открыть кейсы", 13, White, Align::MiddleCenter, U::Wt::Bold));
    U::Clickable(open, [] {
        Close();
        Phone::I->OpenApp(AppId::Cases);
    });
}

}  // namespace

// The message carries the tier in cid, the car in cm and the closing words in cs. Blocks stack in
// the order of the calls, so moving a call moves its part of the card.
void CaseCard(const std::shared_ptr<NMsg>& m) {
    const int32_t tier = LootCase::TierFrom(m->cid);
    const Color color = CaseArt::TierColor(tier);
    CardStack card("Case", 0.9f, {20, U::Hex("#0F2A6E"), U::Hex("#03060F"), U::A(White, 0.25f)});
    // Clips the glow, which is 1.3 times as wide as the card.
    card.card->Add<Mask>();
    Glow(card.card, color, 0.3f, {1.3f * card.Width(), 220}, 40);
    Head(card, *m, tier, color);
    Winner(card, *m, "выбил " + LootCase::Name(m->cm), color, 40);
    // A model that has only the name given to -1 has no car to show, and the card goes without the
    // photo block.
    if (LootCase::Name(m->cm) != LootCase::Name(-1)) Prize(card, m->cm, color);
    card.Words(m->cs, 13, U::Hex("#FFE7A3"), U::Wt::SemiBold, 1, 10);
    Buttons(card, m);
    card.End();
}

}  // namespace TgChat
