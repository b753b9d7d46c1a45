// What phones are shown of the marketplace: the feed, one listing, a player's own trade, and reviews.
#include <algorithm>
#include <cmath>
#include <set>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Records.h"
#include "server/Chat/Chat.h"
#include "server/Deals/Deals.h"

namespace Server {
namespace {

using namespace DealState;

constexpr int64_t HitLasts = 3 * 3600;
constexpr size_t MostShown = 1000;
constexpr int MostDeals = 100, MostHistory = 500, MostReviews = 50;

// ---- The feed

// What the player looks for; conditions that he did not set let everything pass.
struct Wish {
    explicit Wish(const Call& call) : text(Engine::Strings::Lower(Engine::Strings::Trim(call.Query("q")))) {
        auto number = [&](const char* name, int64_t none = 0) {
            return Engine::Strings::ToInt(call.Query(name)).value_or(none);
        };
        region = number("region", -1);
        color = number("color", -1);
        pmin = number("pmin");
        pmax = number("pmax");
        ymin = number("ymin");
        ymax = number("ymax");
        mmax = number("mmax");
        cmin = number("cmin");
        plate = number("plate") != 0;
        online = number("online") != 0;
        original = number("orig") != 0;
        fresh = number("fresh") != 0;
        favourites = number("sort") == 4;
        anyModel = call.Query("models").empty();
        for (auto& model : Engine::Strings::Split(call.Query("models"), ","))
            models.insert(Engine::Strings::ToInt(model).value_or(-1));
    }
    bool Fits(const NListing& l) const {
        auto within = [](int64_t value, int64_t least, int64_t most) {
            return value >= least && (most < 1 || value <= most);
        };
        return (region < 0 || l.region == region) && (color < 0 || l.color == color) &&
               within(l.price, pmin, pmax) && within(l.year, ymin, ymax) && within(l.mileage, 0, mmax) &&
               l.cond >= static_cast<float>(cmin) && (!plate || !l.plate.empty()) && (!online || l.online) &&
               (!original || l.pts == Car::Genuine || l.pts == Car::Forged) && (!fresh || l.isNew) &&
               (!favourites || l.fav) && (anyModel || models.contains(l.model)) &&
               Engine::Strings::Contains(Engine::Strings::Lower(l.title), text);
    }

    std::string text;
    int64_t region, color, pmin, pmax, ymin, ymax, mmax, cmin;
    bool plate, online, original, fresh, favourites, anyModel;
    std::set<int64_t> models;
};

void Sort(std::vector<NListing>& listings, int64_t order, int64_t now) {
    auto by = [&](auto key) { std::ranges::stable_sort(listings, std::greater(), key); };
    by(&NListing::created);
    if (order == 0)
        by([now](auto& l) { return std::tuple(now - l.bumpedAt < HitLasts, l.vip, l.favs, l.views); });
    if (order == 1) by([](auto& l) { return -l.price; });
    if (order == 2) by(&NListing::price);
}

void Feed(Call& call, NListingsRes& reply) {
    const Wish wish(call);
    for (auto& deal : FindDeals(call, call.db.Find("SELECT id FROM deals WHERE kind = 0 AND status = 0"))) {
        auto listing = ShownListing(call, deal);
        listing.car.clear();  // for whoever opens the listing itself
        if (wish.Fits(listing)) reply.listings.push_back(std::move(listing));
    }
    reply.total = static_cast<int32_t>(reply.listings.size());
    Sort(reply.listings, call.QueryNumber("sort"), call.now);
    const auto most = std::clamp<size_t>(static_cast<size_t>(call.QueryNumber("take")), 1, MostShown);
    if (reply.listings.size() > most) reply.listings.resize(most);
}

// ---- One listing

std::vector<NOffer> Offers(Call& call, Row row) {  // id, listing, buyer, price, time, status
    std::vector<NOffer> offers;
    for (; row; row.Next()) {
        NOffer offer{row.Number(0), row.Number(1), row.Number(2), row.Number(3), row.Number(4)};
        offer.status = static_cast<int32_t>(row.Number(5));
        offer.buyerNick = CardOrGone(call, offer.buyer).nick;
        offers.push_back(std::move(offer));
    }
    return offers;
}

void Listing(Call& call, NListingsRes& reply) {
    const auto deal = AskedFor(call, DealKind::Listing);
    if (deal.status == Withdrawn) throw Refuse("Объявление снято с продажи");
    const bool mine = deal.seller == call.me;
    if (!mine && call.db.Run("INSERT OR IGNORE INTO views(player, listing) VALUES(?, ?)", call.me, deal.id))
        call.db.Run("UPDATE deals SET views = views + 1 WHERE id = ?", deal.id);  // each player counts once
    reply.listing = std::make_shared<NListing>(ShownListing(call, deal));
    reply.seller = std::make_shared<NPlayer>(CardOrGone(call, deal.seller));
    reply.offers = Offers(call, call.db.Find("SELECT id, listing, buyer, price, time, status FROM offers "
                                             "WHERE listing = ? AND (? OR buyer = ?) ORDER BY id DESC",
                                             deal.id, mine, call.me));
    for (auto row = call.db.Find("SELECT buyer, price, time FROM personal_prices WHERE listing = ?", deal.id);
         mine && row; row.Next())
        reply.prices.push_back({deal.id, row.Number(0), row.Number(1), row.Number(2)});
    if (const int64_t price = PriceFor(call, deal, call.me); price < deal.price) reply.myPrice = price;
}

Deal OwnOpen(Call& call) {
    auto deal = AskedFor(call, DealKind::Listing);
    if (deal.seller != call.me) throw Refuse("Это не ваше объявление");
    if (deal.status != Open) throw Refuse("Объявление уже закрыто");
    return deal;
}

// A price for one buyer; the listing's own takes it back.
void SetPrice(Call& call, const NOfferReq& r, NListingsRes&) {
    const auto deal = OwnOpen(call);
    NeedPlayer(call, r.buyer);
    if (r.price < LeastPrice || r.price > deal.price)
        throw Refuse("Личная цена — от 1 000 ₽ до цены объявления");
    call.db.Run("DELETE FROM personal_prices WHERE listing = ? AND buyer = ?", deal.id, r.buyer);
    if (r.price < deal.price)
        call.db.Run("INSERT INTO personal_prices(listing, buyer, price, time) VALUES(?, ?, ?, ?)", deal.id,
                    r.buyer, r.price, call.now);
}

int64_t DearestPrice(const Deal& deal, int32_t home) {
    auto car = Engine::Json::Read<Car>(deal.car).value_or(Car());
    if (car.region < 0) car.region = home;
    return 3 * Game::Value(car);
}

void Edit(Call& call, const NListEditReq& r, NListingsRes& reply) {
    const auto deal = OwnOpen(call);
    if (r.price < LeastPrice) throw Refuse("Цена — от 1 000 ₽");
    if (r.price > std::min(MostMoney, DearestPrice(deal, Card(call, call.me).region)))
        throw Refuse("Цена — не больше трёх рыночных цен машины");
    call.db.Run("UPDATE deals SET price = ?, text = ? WHERE id = ?", r.price,
                Engine::Strings::Cut(r.desc, 500), deal.id);
    call.db.Run("DELETE FROM personal_prices WHERE listing = ? AND price >= ?", deal.id, r.price);
    reply.listing = std::make_shared<NListing>(ShownListing(call, OwnOpen(call)));
}

// A listing on top is also shown to all who read the common chat.
void Advertise(Call& call, const Deal& deal) {
    NMsg card;
    card.channel = "global";
    card.ck = "car";
    card.ct = deal.title;
    card.cs = Fmt::Rub(deal.price);
    card.cv = deal.price;
    card.cr = deal.id;
    card.cm = deal.model;
    card.cc = deal.color;
    card.cp = deal.plate;
    card.ci = Fmt::Km(deal.mileage) + " · состояние " + std::to_string(std::lrint(deal.cond)) + "%";
    if (!deal.text.empty()) card.ci += "\n«" + Engine::Strings::Replace(deal.text, "\n", " ") + "»";
    Chat::Say(call, card);
}

void Bump(Call& call, const NEmpty&, NListingsRes&) {
    const auto deal = OwnOpen(call);
    call.db.Run("UPDATE deals SET bumped = ? WHERE id = ?", call.now, deal.id);
    if (call.now - deal.bumped >= HitLasts) Advertise(call, deal);  // once is enough
}

void Favourite(Call& call, const NEmpty&, NFavRes& reply) {
    const int64_t id = AskedFor(call, DealKind::Listing).id;
    reply.fav = call.db.Run("DELETE FROM favourites WHERE player = ? AND listing = ?", call.me, id) == 0;
    if (reply.fav) call.db.Run("INSERT INTO favourites(player, listing) VALUES(?, ?)", call.me, id);
    reply.favs = ShownListing(call, AskedFor(call, DealKind::Listing)).favs;
}

// ---- The player's own trade

std::vector<int64_t> Reviewed(Call& call) {
    std::vector<int64_t> listings;
    for (auto row = call.db.Find("SELECT listing FROM reviews WHERE author = ?", call.me); row; row.Next())
        listings.push_back(row.Number(0));
    return listings;
}

std::vector<NListing> Closed(Call& call, int most) {
    std::vector<NListing> deals;
    for (auto& deal :
         FindDeals(call, call.db.Find("SELECT id FROM deals WHERE kind = 0 AND status = 2 AND buyer > 0 AND "
                                      "(seller = ?1 OR buyer = ?1) ORDER BY closed DESC, id DESC LIMIT ?2",
                                      call.me, most))) {
        deals.push_back(ShownListing(call, deal));
        deals.back().car.clear();
    }
    return deals;
}

void Mine(Call& call, NListingsRes& reply) {
    for (auto& deal :
         FindDeals(call, call.db.Find("SELECT id FROM deals WHERE kind = 0 AND seller = ? AND status <= 1 "
                                      "ORDER BY id DESC",
                                      call.me)))
        reply.listings.push_back(ShownListing(call, deal));
    reply.offers = Offers(
        call, call.db.Find("SELECT o.id, o.listing, o.buyer, o.price, o.time, o.status FROM offers o JOIN "
                           "deals d ON d.id = o.listing WHERE o.status < 2 AND (d.seller = ?1 OR o.buyer = "
                           "?1) ORDER BY o.id DESC",
                           call.me));
    reply.deals = Closed(call, MostDeals);
    reply.reviewed = Reviewed(call);
}

void History(Call& call, NHistoryRes& reply) {
    reply.deals = Closed(call, MostHistory);
    reply.reviewed = Reviewed(call);
}

void Review(Call& call, const NReviewReq& r, NRes&) {
    const auto deal = FindDeal(call, DealKind::Listing, r.listing);
    const bool parties =
        (deal.seller == call.me && deal.buyer == r.to) || (deal.buyer == call.me && deal.seller == r.to);
    if (deal.status != Sold || !parties) throw Refuse("Отзыв можно оставить только о своей сделке");
    if (r.stars < 1 || r.stars > 5) throw Refuse("Поставьте от 1 до 5 звёзд");
    if (call.db.Run("INSERT OR IGNORE INTO reviews(author, player, listing, stars, text, time) "
                    "VALUES(?, ?, ?, ?, ?, ?)",
                    call.me, r.to, r.listing, r.stars,
                    Engine::Strings::Cut(Engine::Strings::Trim(r.text), 300), call.now) == 0)
        throw Refuse("Вы уже оставили отзыв об этой сделке");
    call.db.Run("UPDATE accounts SET ratingSum = ratingSum + ?, ratingCount = ratingCount + 1 WHERE id = ?",
                r.stars, r.to);
}

}  // namespace

NListing ShownListing(Call& call, const Deal& d) {
    NListing l{.bumpedAt = d.bumped,
               .id = d.id,
               .seller = d.seller,
               .price = d.price,
               .created = d.created,
               .buyer = d.buyer,
               .sold = d.status == Sold ? d.closed : 0,
               .dealPrice = d.dealPrice,
               .region = d.region,
               .model = d.model,
               .year = d.year,
               .color = d.color,
               .mileage = d.mileage,
               .pts = d.pts,
               .status = d.status,
               .views = d.views,
               .cond = d.cond,
               .title = d.title,
               .plate = d.plate,
               .car = d.car,
               .desc = d.text,
               .cm = d.cm};
    const auto seller = CardOrGone(call, d.seller);
    l.sellerNick = seller.nick;
    l.online = seller.online;
    l.vip = seller.vipUntil > call.now;
    l.isNew = call.now - d.created < 3 * 24 * 3600;
    auto marks =
        call.db.Find("SELECT count(*), total(player = ?) FROM favourites WHERE listing = ?", call.me, d.id);
    l.favs = static_cast<int32_t>(marks.Number(0));
    l.fav = marks.Number(1) > 0;
    if (d.buyer) l.buyerNick = CardOrGone(call, d.buyer).nick;
    return l;
}

int64_t PriceFor(Call& call, const Deal& deal, int64_t buyer) {
    auto own =
        call.db.Find("SELECT price FROM personal_prices WHERE listing = ? AND buyer = ?", deal.id, buyer);
    return own ? own.Number(0) : deal.price;
}

std::vector<NListing> OpenListings(Call& call, int64_t seller) {
    std::vector<NListing> listings;
    for (auto& deal : FindDeals(call, call.db.Find("SELECT id FROM deals WHERE kind = 0 AND seller = ? AND "
                                                   "status = 0 ORDER BY id DESC",
                                                   seller))) {
        listings.push_back(ShownListing(call, deal));
        listings.back().car.clear();  // for whoever opens the listing itself
    }
    return listings;
}

std::vector<NReview> ReviewsOf(Call& call, int64_t player) {
    std::vector<NReview> reviews;
    for (auto row = call.db.Find("SELECT id, author, player, time, listing, stars, text FROM reviews WHERE "
                                 "player = ? ORDER BY id DESC LIMIT ?",
                                 player, MostReviews);
         row; row.Next())
        reviews.push_back({row.Number(0), row.Number(1), row.Number(2), row.Number(3), row.Number(4),
                           static_cast<int32_t>(row.Number(5)), row.Text(6),
                           CardOrGone(call, row.Number(1)).nick});
    return reviews;
}

void AddMarketPages(Routes& routes) {
    routes.Get<NListingsRes>("/api/market", Feed);
    routes.Get<NListingsRes>("/api/market/mine", Mine);
    routes.Get<NHistoryRes>("/api/market/history", History);
    routes.Get<NListingsRes>("/api/market/{}", Listing);
    routes.Post<NOfferReq, NListingsRes>("/api/market/{}/price", SetPrice);
    routes.Post<NListEditReq, NListingsRes>("/api/market/{}/edit", Edit);
    routes.Post<NEmpty, NListingsRes>("/api/market/{}/bump", Bump);
    routes.Post<NEmpty, NFavRes>("/api/market/{}/fav", Favourite);
    routes.Post<NReviewReq, NRes>("/api/reviews", Review);
}

}  // namespace Server
