// What lies over the photos of cars on the marketplace.
#include "Apps/Market/MarketOnline.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "UI/Motion/Ease.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace MarketOnline {
namespace {

// Lays the small marks over a car's photo, and the heart that keeps a listing among the
// favourites. A badge starts as a metal or a dark plate made by a helper, and its text and icons
// are then placed on it by hand or stretched across it. The heart has state: a tap flips the flag
// on the shared listing at once and posts it, and the answer then settles the flag or turns it
// back. Heart redraws itself in place, so the page around it stays as it is.
Ref<Image> MetalBadge(ObjectArg holder, const LuxMetal& metal, const char* name, float y, float width) {
    auto badge = Lux::Metal(holder, metal, 9, name);
    U::Place(badge, 0, 1, 8, -y, width, 20);
    return badge;
}

// `side` is the anchor and also picks the sign of the margin: 0 gives the left edge and +8, 1 the
// right edge and -8, so that the plate stays inside the photo either way.
Ref<Image> DarkBadge(ObjectArg holder, const char* name, float side, float width, float shade) {
    auto badge = U::Img(holder, U::A(Black, shade), 11, name);
    U::Place(badge, side, 1, side > 0 ? -8 : 8, -8, width, 22);
    Ui::Border(badge, 11, 0.18f);
    return badge;
}

void Label(ObjectArg badge, const char* text, int size, Color color) {
    U::Stretch(U::TxtW(badge, text, size, color, Align::MiddleCenter, U::Wt::Bold));
}

}  // namespace

// A listing without a bump time is ruled out first, whatever the clock says. The end is exclusive:
// at exactly HitLasts after the bump it is no longer a hit.
bool Hit(const NListing& l) { return l.bumpedAt >= 1 && NetUi::Now() - l.bumpedAt < NListing::HitLasts; }

void HitBadge(ObjectArg holder, float y) {
    const auto& metal = LuxMetal::Ember;
    auto badge = MetalBadge(holder, metal, "HitBadge", y, 54);
    // Icon and text share the 54 of the plate: the icon takes 5 to 17, the text 18 to 50.
    U::Place(U::Sprite(badge, Icons::Get(Ic::Fire), metal.ink, "I"), 0, 0.5f, 5, 0, 12, 12);
    U::Place(U::TxtW(badge, "ХИТ", 11, metal.ink, Align::MiddleLeft, U::Wt::Bold), 0, 0.5f, 18, 0, 32, 18);
}

void VipBadge(ObjectArg holder, float y) {
    Label(MetalBadge(holder, LuxMetal::Gold, "VipBadge", y, 44), "VIP", 11, Lux::DarkText);
}

void NewBadge(ObjectArg holder, float y) {
    Label(MetalBadge(holder, M, "NewBadge", y, 74), "НОВИНКА", 10, M.ink);
}

// The plate's width and the text's width go together: the text starts at 23, so 50 ends at 73 of
// 74, and 106 at 129 of 132. A longer wording needs both numbers changed.
void OnlineBadge(ObjectArg holder, bool compact) {
    auto badge = DarkBadge(holder, "OnlineBadge", 0, compact ? 74 : 132, 0.5f);
    auto glow = U::Sprite(badge, Art::Glow(), U::A(U::Hex("#22C55E"), 0.9f), "Glow");
    // Shares its centre with the dot: 3 + 22 / 2 and 10 + 8 / 2 are both 14.
    U::Place(glow, 0, 0.5f, 3, 0, 22, 22);
    auto pulse = glow->object().Add<Pulse>();
    pulse->speed = 1.6f;
    pulse->amount = 0.35f;
    U::Place(U::Img(badge, Green, 4, "Dot"), 0, 0.5f, 10, 0, 8, 8);
    auto text =
        U::TxtW(badge, compact ? "в сети" : "продавец в сети", 11, White, Align::MiddleLeft, U::Wt::SemiBold);
    text->SetWrap(false);
    U::Place(text, 0, 0.5f, 23, 0, compact ? 50 : 106, 18);
}

void CountBadge(ObjectArg holder, int32_t count) {
    auto badge = DarkBadge(holder, "CountBadge", 1, 64, 0.55f);
    auto text = std::to_string(count) + " шт.";
    U::Stretch(U::TxtW(badge, text, 12, White, Align::MiddleCenter, U::Wt::SemiBold));
}

// The heart -----------------------------------------------------------------------------------------------

namespace {

// It draws itself: for an UnderWay the whole list would be built anew, twice.
struct Heart {
    ListingPtr listing;
    ObjectRef disc;
    float size;
    // Taken when the heart is made and tested when the answer comes. If it no longer holds, the
    // answer is dropped and the listing is left alone.
    Game::SameRecord player = {};
    // True from the tap to the answer. Taps in between do nothing, so a refusal has exactly one
    // flip to undo.
    bool asking = false;

    void Draw() const {
        if (!disc) return;
        // The old heart is found by its name, so both kinds below must be called "Heart", or they
        // would pile up on the disc.
        if (auto old = disc->Find("Heart")) old->Destroy();
        const float side = 0.56f * size;
        ObjectRef heart = listing->fav ? &U::TxtW(disc, "❤️", static_cast<int>(side), White,
                                                  Align::MiddleCenter, U::Wt::Regular, "Heart")
                                              ->object()
                                       : &U::Sprite(disc, Icons::Get(Ic::Heart), White, "Heart")->object();
        U::Place(heart, 0.5f, 0.5f, 0, 0, side * 1.4f, side * 1.4f);
    }
    // Holds the disc and not the Heart, and tests it on each step, since the page may go away
    // during the quarter of a second.
    void Jump() const {
        Phone::I->Tween(0.25f, [disc = disc](float t) {
            if (disc) disc->rect.SetScale(Lerp(1.25f, 1.0f, Ease::OutCubic(t)));
        });
    }
};

void Answered(Heart& heart, const NFavRes& reply) {
    auto& listing = *heart.listing;
    // The tap has already flipped the flag, so a refusal flips it back, while a success takes the
    // server's word for it.
    listing.fav = reply.ok ? reply.fav : !listing.fav;
    if (reply.ok) listing.favs = reply.favs;
    heart.Draw();
    if (!reply.ok) return Phone::I->Toast(Strings::Literal(reply.error), true);
    Phone::I->Toast(reply.fav ? "Добавлено в избранное" : "Убрано из избранного");
    if (choice->sort == Favourites) feed.Expire();
}

}  // namespace

void FavButton(ObjectArg holder, ListingPtr listing, float size) {
    auto disc = U::Img(holder, U::A(Black, 0.45f), size / 2, "FavButton");
    U::Place(disc, 1, 1, -8, -8, size, size);
    Ui::Border(disc, size / 2, 0.16f);
    // The tag has to be on the holder before this runs. With a size of 30 the disc covers 8 to 38
    // from the right edge, and the tag moves to 46, which leaves a gap of 8.
    if (auto tag = holder->Find("RarityTag")) tag->rect.SetPosition({-size - 16, 3 - size / 2});
    // Shared by the click and the pending request, so an answer that comes after the button is
    // gone still reaches the listing; Draw then finds no disc and returns.
    auto heart = std::make_shared<Heart>(Heart{std::move(listing), &disc->object(), size});
    heart->Draw();
    auto toggle = [heart] {
        if (heart->asking) return;
        heart->listing->fav = !heart->listing->fav;
        heart->asking = true;
        heart->Draw();
        heart->Jump();
        Net::Post<NFavRes>("/api/market/" + std::to_string(heart->listing->id) + "/fav", NEmpty(),
                           [heart](auto reply) {
                               heart->asking = false;
                               if (heart->player) Answered(*heart, *reply);
                           });
    };
    U::Clickable(disc, toggle, false);
}

}  // namespace MarketOnline
