// Cars on sale, as the feed and the page of a model show them.
#include <algorithm>
#include <cmath>

#include "Apps/Market/Models.h"
#include "Apps/Market/Trade.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/NetUi.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace MarketOnline {
namespace {

// A hit outranks VIP, here and in PriceColor. Returning a reference matters: AddTile recognises
// the plain metal by its address.
const LuxMetal& MetalOf(bool hit, bool vip) { return hit ? LuxMetal::Ember : vip ? LuxMetal::Gold : M; }
Color PriceColor(bool hit, bool vip) { return hit ? HitC : vip ? GoldHi : White; }

void Glow(ObjectArg face, const LuxMetal& metal, bool hit, Vec2 anchor, Vec2 at, Vec2 size) {
    auto glow = U::Sprite(face, Art::Glow(), U::A(metal.mid, hit ? 0.24f : 0.12f), "Glow", false);
    // Takes the glow out of the parent's layout, otherwise it would claim a place of its own among
    // the photo and the texts.
    U::NoLayout(glow);
    U::Place(glow, anchor.x, anchor.y, at.x, at.y, size.x, size.y);
    // Only a hit pulses, and its glow is twice as strong: 0.24 against 0.12.
    if (!hit) return;
    auto pulse = glow->object().Add<Pulse>();
    pulse->speed = 0.9f;
    pulse->amount = 0.08f;
}

// The photo with the listing's plate; badges go onto what it returns.
ObjectRef Photo(Ui& ui, const NListing& l, float height) {
    // The pointer handed to the photo leads into this local value, so it is good only for the
    // length of the call. Without a plate, null is passed.
    const auto plate = Widgets::PlateCar(l.plate);
    return ui.Photo(l.model, l.color, height, 12, plate ? &*plate : nullptr)->object().Parent();
}

// Clamping keeps odd values from reaching the page: 130 reads as "100%" and -5 as "0%".
std::string Percent(float cond) {  // another phone has written it
    return std::to_string(std::lrint(std::clamp(cond, 0.0f, 100.0f))) + "%";
}

std::string Whose(const NListing& l) {
    return NetUi::City(l.region) + " · " + Strings::Literal(l.sellerNick);
}

void Line(Ui& column, const std::string& text, int size, U::Wt weight, Color color) {
    Ellipsis::Line(column.Root, text, size, color, weight);
}

// A tile of the grid: a rim of metal, and in it the photo over the texts.
struct TileParts {
    ObjectRef photo;  // for badges
    Ui texts;
};
// Builds the shared frame and returns the two places that callers fill: the photo for badges and
// the column for lines of text. ModelTile and Tile differ only in what they put there.
TileParts AddTile(const Ui& grid, const LuxMetal& metal, bool hit, const NListing& car, Action open) {
    auto rim = Lux::Metal(grid.Root, metal, 16, "Tile");
    // Compares addresses, not contents: just the plain metal is toned down, while hit and VIP rims
    // keep their full colour.
    if (&metal == &M) rim->SetColor({0.86f, 0.86f, 0.9f, 1});
    auto face = Lux::Grad(rim, hit ? U::Hex("#231206") : CardTop, CardBottom, 15, "Face");
    // The inset of 1.2 on each side is what leaves the rim visible around the face.
    U::Stretch(face, 1.2f, 1.2f, 1.2f, 1.2f);
    U::VL(face, 6, 4, 4, 4, 10);
    face->object().Add<RectClip>();  // of the glow
    Glow(face, metal, hit, {0.5f, 0}, {0, -20}, {260, 120});
    U::Pressable(rim, std::move(open), 0.97f);

    Ui inside = grid.In(face);
    auto photo = Photo(inside, car, 128);
    // The tag may be absent, so the search result is checked before use.
    if (auto tag = photo->Find("RarityTag")) tag->Destroy();  // here is room for the badges alone
    auto column = U::New("Texts", face);
    U::VL(column, 2, 8, 8, 0, 0, Align::MiddleLeft);
    U::LE(column, {.flexH = 1});  // in the middle of what the photo leaves
    return {photo, inside.In(column)};
}

// One offer is described by its car, as in "2015 · " and the mileage. Several give their number
// and the highest price, as in "3 продавца · до …"; the lowest already stands in the line above.
std::string Offers(const MGroup& group) {
    const auto& face = *group.face;
    if (group.items.size() == 1) return std::to_string(face.year) + " · " + Fmt::Km(face.mileage);
    const auto count = static_cast<int64_t>(group.items.size());
    return Strings::Format("{0} {1} · до {2}",
                           {std::to_string(count), Fmt::Plural(count, "продавец", "продавца", "продавцов"),
                            Fmt::Short(group.max)});
}

}  // namespace

void ModelTile(const Ui& grid, const Ui& page, const MGroup& group) {
    // Keeps copies of the page and the model, not the group, which is only borrowed for the time
    // of building.
    auto open = [page, model = group.model] {
        page.Push(ModelName(model), [model](Ui& ui) { ModelPage(ui, model); });
    };
    auto [photo, texts] = AddTile(grid, MetalOf(group.hit, group.vip), group.hit, *group.face, open);
    // One badge at most, with a hit before VIP, in the same order as the metal and the price
    // colour.
    if (group.hit)
        HitBadge(photo);
    else if (group.vip)
        VipBadge(photo);
    const auto count = static_cast<int32_t>(group.items.size());
    if (count >= 2) CountBadge(photo, count);

    Line(texts, ModelName(group.model), 14, U::Wt::SemiBold, White);
    // A single offer shows its exact price; several show the lowest in short form after "от".
    Line(texts, count == 1 ? Fmt::Rub(group.min) : "от " + Fmt::Short(group.min), 16, U::Wt::Bold,
         PriceColor(group.hit, group.vip));
    // Coloured as online as soon as one seller of the group is.
    auto offers = texts.W(Offers(group), 12, U::Wt::Regular, group.online >= 1 ? Online : Lux::Dim);
    offers->SetWrap(false);
    offers->SetBestFit(9, 12);  // a price is never cut
}

void Tile(const Ui& grid, const Ui& page, const ListingPtr& listing) {
    const auto& l = *listing;
    // A hit is deliberately passed as false here, so a tile of this kind shows only VIP or plain
    // metal; SellerRow does mark hits.
    const auto& metal = MetalOf(false, l.vip);
    auto [photo, texts] = AddTile(grid, metal, false, l, ShowListing(page, l.id));
    if (l.online) OnlineBadge(photo, true);
    FavButton(photo, listing, 32);
    // The online badge takes the top place, so the next one moves down from 8 to 34 to clear it.
    const float below = l.online ? 34 : 8;
    // VIP hides the "new" badge, since both would stand in the same place.
    if (l.vip)
        VipBadge(photo, below);
    else if (l.isNew)
        NewBadge(photo, below);

    Line(texts, Fmt::Rub(l.price), 16, U::Wt::Bold, PriceColor(false, l.vip));
    Line(texts, Strings::Literal(l.title), 13, U::Wt::Medium, U::A(White, 0.88f));
    Line(texts, Fmt::Km(l.mileage) + " · " + Percent(l.cond), 12, U::Wt::Regular, Lux::Dim);
    Line(texts, Whose(l), 11, U::Wt::Regular, l.online ? Online : U::A(metal.hi, 0.55f));
}

// A row of fixed picture, flexible text column and chevron. The whole box is pressable and opens
// the listing.
void SellerRow(Ui& page, const ListingPtr& listing) {
    const auto& l = *listing;
    const bool hit = Hit(l);
    const auto& metal = MetalOf(hit, l.vip);
    auto box = Lux::Box(page, metal, 18, hit ? U::Hex("#2A1408") : CardTop, CardBottom, 10, 6,
                        hit || l.vip ? 1 : 0.85f);
    if (hit) {
        // Clips the glow, whose centre lies 40 to the left of its anchor and which would otherwise
        // spill over the edge.
        box.Root->Add<RectClip>();
        Glow(box.Root, metal, true, {0, 0.5f}, {-40, 0}, {220, 160});
    }

    Ui row = box.In(box.Row(92, 12));
    auto holder = U::New("Picture", row.Root);
    // A fixed holder keeps the photo at 128 by 88 whatever the texts beside it need.
    U::LE(holder, {.h = 88, .w = 128, .flexW = 0});
    Ui picture = row.In(holder);
    auto photo = Photo(picture, l, 88);
    if (hit)
        HitBadge(photo, 6);
    else if (l.vip)
        VipBadge(photo, 6);

    auto column = U::New("Column", row.Root);
    U::VL(column, 2, 0, 0, 0, 0, Align::MiddleLeft);
    // Zero basic and minimum width with a flexible share gives the column just what the picture
    // and chevron leave, so a long name is shortened instead of pushing the chevron out.
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    Ui texts = row.In(column);
    Line(texts, Fmt::Rub(l.price), 17, U::Wt::Bold, PriceColor(hit, l.vip));
    Line(texts, std::to_string(l.year) + " · " + Fmt::Km(l.mileage) + " · " + Percent(l.cond), 12,
         U::Wt::Medium, U::A(White, 0.85f));
    // The name is passed apart from the online mark, so that shortening falls on the name and the
    // mark stays readable.
    if (l.online)
        Ellipsis::NameAnd(column, Whose(l), " · в сети", 11, Online, U::Wt::Regular);
    else
        Line(texts, Whose(l), 11, U::Wt::Regular, U::A(metal.hi, 0.6f));
    U::LE(U::Sprite(row.Root, Icons::Get(Ic::ChevronR), Lux::Dim, "Chevron"), {.h = 14, .w = 14, .flexW = 0});
    U::Pressable(box.rim, ShowListing(page, l.id), 0.98f);
}

}  // namespace MarketOnline
