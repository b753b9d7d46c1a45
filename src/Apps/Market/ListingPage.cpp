// The page of one listing: the car, its price and its seller.
#include "Apps/Market/Trade.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Sync/Inbox.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace MarketOnline {
namespace {

void SoldPlate(ObjectArg photo) {
    auto plate = U::Img(photo, U::A(Black, 0.6f), 14, "Sold");
    U::Place(plate, 0.5f, 0.5f, 0, 0, 190, 50);
    U::Stretch(U::TxtW(plate, "ПРОДАНО", 24, White, Align::MiddleCenter, U::Wt::Bold));
}

void PhotoBlock(Ui& ui, const ListingPtr& listing, const Car* car) {
    const auto& l = *listing;
    auto frame = Lux::FramedBlock(ui.Root, l.vip ? LuxMetal::Gold : M, 228, 22, CardTop, CardBottom);
    // The car's own record comes first, provided it is registered and has a number. Failing that,
    // the plate named in the listing is used, and without either the photo gets no car.
    const bool withPlate = car && car->registered && !car->plateNum.empty();
    // Kept in a local because Photo is given a pointer into it.
    const auto plate = Widgets::PlateCar(l.plate);
    auto picture = ui.In(frame.face)
                       .Photo(l.model, l.color, 213, 16,
                              withPlate ? car
                              : plate   ? &*plate
                                        : nullptr);
    ObjectRef photo = picture->object().Parent();
    // The badge says that the seller can be reached now, so it is left out for a sold car and for
    // the player's own listing.
    const bool sold = l.status == Sold, online = l.online && !sold && l.seller != MyId();
    if (online) OnlineBadge(photo, false);
    // Moves from 8 to 36 when the online badge already takes the first place.
    if (l.vip) VipBadge(photo, online ? 36 : 8);
    if (sold)
        SoldPlate(photo);
    else
        FavButton(photo, listing, 40);
}

// How the price stands to the car's value.
void MarketChip(const Ui& flow, int64_t price, int64_t value) {
    const auto p = static_cast<double>(price), v = static_cast<double>(value);
    Ui chips = flow;
    // For a value of 1 000 000, prices below about 952 400 count as low and those above about 1
    // 111 100 as high. What lies between is the market price.
    if (p * 1.05 < v)
        chips.Chip("Ниже рынка", Green);
    else if (v < p * 0.9)
        chips.Chip("Выше рынка", Red);
    else
        chips.Chip("Рыночная цена", flow.T.accent);
}

void PriceBox(Ui& ui, const NListing& l, int64_t value) {
    const Color gray = U::Hex("#64748B");
    Ui box = Box(ui, 16, 6);
    Lux::T(box.Root, Lux::Track(l.dealPrice < 1 ? "Цена" : "Продано за"), 9, l.vip ? GoldHi : Ice,
           Align::MiddleLeft, U::Wt::SemiBold);
    box.W(Fmt::Rub(Price(l)), 30, U::Wt::Bold, l.vip ? GoldHi : White, Align::MiddleLeft);
    box.W(Literal(l.title), 17, U::Wt::Medium, White, Align::MiddleLeft);
    Ui flow = box.In(box.Flow());
    // Judges the asking price, even where the heading above shows what the car was sold for.
    MarketChip(flow, l.price, value);
    if (auto city = NetUi::City(l.region); !city.empty()) flow.Chip(city, gray);
    if (l.views > 0) flow.Chip(std::to_string(l.views) + " просм.", gray);
    if (l.favs > 0) flow.Chip(std::to_string(l.favs) + " в избранном", U::Hex("#F43F5E"));
    flow.Chip("от " + Clock::Format(static_cast<double>(l.created), "dd.MM HH:mm"), gray);
}

void Description(Ui& ui, const std::string& text) {
    Lux::Header(ui, "От продавца", "Описание", Ice);
    Ui box = Box(ui);
    // A text of nothing but blanks counts as no description.
    const bool none = Strings::Trim(text).empty();
    box.W(none ? "Продавец не добавил описание." : Literal(text), 15, U::Wt::Regular,
          none ? ui.T.sub : ui.T.text);
}

std::string Reputation(const NPlayer& p) {
    // Without reviews there is no average to show, so words take the place of the rating. The
    // number of deals follows in both cases.
    const auto rating = p.ratingCount < 1 ? "Без отзывов · "
                                          : "Рейтинг " + Strings::Fixed(p.sellerRating, 1) + " · " +
                                                std::to_string(p.ratingCount) + " отз. · ";
    return rating + std::to_string(p.deals) + " " + Fmt::Plural(p.deals, "сделка", "сделки", "сделок") +
           " · " + NetUi::Seen(p);
}

void Seller(Ui& ui, const NPlayer& p) {
    Lux::Header(ui, "Проверка", "Продавец", Ice);
    auto box = Box(ui);
    Ui row = box.In(box.Row(-1, 12));
    NetUi::Ava(row, p.avatar, p.nick, 48, p.online, p.id, p.photo);
    row.TwoLine(Literal(p.nick) + (p.clubTag.empty() ? "" : " [" + Literal(p.clubTag) + "]"), Reputation(p));
    box.W("Нажмите, чтобы проверить документы, гараж и отзывы", 11, U::Wt::Regular, U::A(Ice, 0.6f));
    // Captures the id alone, as the player belongs to the reply and the tap comes later.
    U::Pressable(box.rim, [id = p.id] { NetUi::PlayerSheet(id); }, 0.98f);
}

// What the listing itself tells of a car whose own record cannot be read.
Car AsSeen(const NListing& l) {
    // Fields not named here keep their defaults, so the estimate rests on what the listing states.
    return {.model = l.model,
            .year = l.year,
            .color = l.color,
            .mileage = l.mileage,
            .cond = l.cond,
            .region = l.region,
            .pts = l.pts};
}

// To a buyer it is worth what it will be at his home, where it is delivered.
int64_t EstimateFor(Car car, bool seller) {
    // The car is taken by value, so moving it to the buyer's region and clearing the import time
    // does not touch the record. The seller gets the estimate for the car as it stands.
    if (!seller) {
        car.region = Game::S->region;
        car.importedAt = 0;  // he may keep it until buyers pay no more for that
    }
    return Estimate(car);
}

}  // namespace

void ListingPage(Ui& ui, int64_t id) {
    const Listed reply = listings.Await(ui, "/api/market/" + std::to_string(id));
    if (!reply) return;
    // A reply can arrive without a listing, and everything below needs one.
    if (!reply->listing) return Empty(ui, Ic::Tag, "Объявление недоступно", "");
    // Handed to the owner's and the buyer's blocks, so that they can have the listing asked for
    // again after they change something.
    const Then reload = [] { listings.Expire(); };
    const auto& l = *reply->listing;
    // May be empty when the record cannot be read. The estimate then uses AsSeen, and the photo
    // and the passport are given a null pointer.
    const auto car = NetGame::Load(l.car);
    const int64_t value = EstimateFor(car ? *car : AsSeen(l), l.seller == MyId());
    PhotoBlock(ui, reply->listing, car.get());
    PriceBox(ui, l, value);
    Passport(ui, l, car.get(), value);
    Description(ui, l.desc);
    // A missing seller or one without an id has no profile to open, so the block is left out.
    if (reply->seller && reply->seller->id > 0) Seller(ui, *reply->seller);
    if (l.seller == MyId())
        OwnerBlock(ui, reply, reload);
    else
        BuyerBlock(ui, reply, reload);
}

}  // namespace MarketOnline
