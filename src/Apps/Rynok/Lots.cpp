// One plate on sale: as a cell of the showcase, and as a card with its seller.
#include "Apps/Rynok/RynokApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Lasts.h"
#include "Game/Plates/Plates.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = RynokApp;

// The same tier colour serves twice: faint as the background, and mixed towards white for the
// letters so that they stand out from it. The caller has to place the pill.
Ref<Image> TierPill(ObjectArg p, int32_t tier, float back, float radius, int size, float light) {
    const Color color = Plates::TierColor(tier);
    auto pill = U::Img(p, color.WithAlpha(back), radius, "Tier");
    U::Stretch(U::TxtW(pill, App::TierName(tier), size, Lerp(color, White, light), Align::MiddleCenter,
                       U::Wt::Bold));
    return pill;
}

// A long price shrinks on its single line, from the given size down to the least, instead of
// wrapping into what lies below.
Ref<Text> Price(ObjectArg p, const std::string& text, int least, int size, Align align) {
    auto price = U::TxtW(p, text, size, App::Txt, align, U::Wt::Bold, "Price");
    price->SetWrap(false);
    price->SetBestFit(least, size);
    return price;
}

// `close`: of the sheet that it stands in, which would go on showing the lot
Ref<Image> ActButton(ObjectArg p, const App::LotPtr& lot, bool mine, float radius, int size,
                     const Action& close = {}) {
    // Waiting for the server goes before ownership, so a lot in question reads the same for its
    // seller and its buyer.
    const char* label = App::Awaited(*lot) ? "Ждём…" : mine ? "Снять" : "Купить";
    return App::Pill(p, label, !mine, radius, size, [=] {
        // The sheet goes first, then the request. A cell of the showcase passes no close action,
        // hence the test.
        if (close) close();
        mine ? App::Cancel(lot) : App::Buy(lot);
    });
}

void Seller(ObjectArg card, const NPlateLot& lot, bool mine) {
    auto avatar = U::Place(U::New("Avatar", card), 0, 0, 14, 14, 30, 30);
    Widgets::AvatarInto(avatar, lot.sellerAvatar, lot.sellerNick, 30);
    NetUi::PhotoFor(avatar, lot.seller, 30, lot.sellerPhoto);
    // An invisible image over the whole avatar takes the tap, whatever picture lies beneath.
    auto touch = U::Stretch(U::Img(avatar, Clear, 0, "Touch"));
    // Keeps only the seller's id, because the lot comes as a reference that may not live until the
    // tap.
    U::Clickable(touch, [id = lot.seller] { NetUi::PlayerSheet(id); });
    // Both lines share the left edge at 52, just right of the avatar, which ends at 44. They
    // differ in height, counted from the card's bottom edge.
    auto line = [&](const std::string& text, int size, U::Wt weight, Color color, float y) {
        U::Place(Ellipsis::Line(card, text, size, color, weight), 0, 0, 52, y, 190, 16);
    };
    line(mine ? "Ваш лот" : Literal(lot.sellerNick), 13, U::Wt::SemiBold, App::Txt, 30);
    line(mine ? "выставлен " + App::Ago(lot.time)
              : "ур. " + std::to_string(lot.sellerLevel) + " · " + App::Ago(lot.time),
         11, U::Wt::Medium, App::Sub, 13);
}

}  // namespace

// Lays out one cell with fixed offsets: pill, plate, price and seller hang from the top edge, the
// button stands on the bottom edge. A change to one height means moving those below it.
void RynokApp::PlateCell(const Ui& grid, const LotPtr& lot, bool mine) {
    // Tiers above 3 get the stronger glow, the pulse and the brighter border.
    const bool legend = lot->tier > 3;
    const Color color = Plates::TierColor(lot->tier);
    auto cell = U::Img(grid.Root, Card, 18, "Lot");
    auto glow = U::Sprite(cell, Art::Glow(), color.WithAlpha(legend ? 0.3f : 0.2f), "Glow", false);
    U::Place(glow, 0.5f, 1, 0, -6, 112, 80);
    if (legend) {
        auto pulse = glow->object().Add<Pulse>();
        pulse->speed = 0.7f;
        pulse->amount = 0.08f;
    }
    U::Place(TierPill(cell, lot->tier, 0.2f, 9, 10, 0.3f), 0.5f, 1, 0, -10, 100, 18);
    Widgets::PlateInto(U::Place(U::New("Plate", cell), 0.5f, 1, 0, -35, 104, 26), lot->num, lot->reg, 104);
    U::Place(Price(cell, Fmt::Short(lot->price), 10, 15, Align::MiddleCenter), 0.5f, 1, 0, -66, 108, 22);
    U::Place(Ellipsis::Line(cell, mine ? "Ваш лот" : Literal(lot->sellerNick), 11, Sub, U::Wt::Medium,
                            Align::MiddleCenter),
             0.5f, 1, 0, -88, 106, 16);
    Ui::Border(cell, 18, legend ? 0.3f : 0.08f);
    // A tap on the cell opens the full card, while the button placed on it acts on the lot
    // directly. The lambda holds the shared pointer, so the lot outlasts a newer answer from the
    // market while the sheet is open.
    U::Pressable(
        cell,
        [=] {
            // The sheet's own close action goes to the card, so buying or withdrawing there also
            // shuts the sheet.
            Phone::I->Sheet(
                Plates::Pretty(lot->num, lot->reg), [=](Ui& ui) { LotCard(ui, lot, mine, ui.Close); }, &th);
        },
        0.97f);
    U::Place(ActButton(cell, lot, mine, 14, 13), 0.5f, 0, 0, 8, 98, 28);
}

// The wide form of a lot, for a sheet or a list. Without a close action its button just acts and
// leaves the page open.
void RynokApp::LotCard(Ui& ui, const LotPtr& lot, bool mine, const Action& close) {
    const Color color = Plates::TierColor(lot->tier);
    auto card = U::Img(ui.Root, Card, 20, "Lot");
    U::LE(card, 132);
    // The glow starts 60 left of the card and 40 above it. This layer cuts off what sticks out,
    // and the border and contents are put on the card itself, outside the clipping.
    auto clip = U::Stretch(U::New("Clip", card));
    clip->Add<RectClip>();
    U::Place(U::Sprite(clip, Art::Glow(), color.WithAlpha(0.16f), "Glow", false), 0, 1, -60, 40, 260, 160);
    Ui::Border(card, 20, 0.07f);
    // The height follows from the width by the plate's own ratio, so a new width must be changed
    // in all three places here.
    Widgets::PlateInto(U::Place(U::New("Plate", card), 0, 1, 14, -16, 176, 176 * MetalPlate::Ratio), lot->num,
                       lot->reg, 176);
    U::Place(TierPill(card, lot->tier, 0.18f, 10, 11, 0.25f), 1, 1, -14, -14, 104, 20);
    U::Place(U::TxtW(card, "оценка ≈ " + Fmt::Short(lot->value), 11, Sub, Align::MiddleRight, U::Wt::Medium),
             1, 1, -14, -38, 150, 16);
    U::Place(Price(card, Fmt::Rub(lot->price), 13, 19, Align::MiddleLeft), 0, 1, 14, -57, 200, 26);
    Seller(card, *lot, mine);
    U::Place(ActButton(card, lot, mine, 18, 15, close), 1, 0, -14, 12, 124, 38);
}

// The time must be on the same clock and in the same unit as NetUi::Now, since the two are
// subtracted.
std::string RynokApp::Ago(int64_t t) { return Fmt::Lasts(NetUi::Now() - t, Fmt::Span::Past); }
