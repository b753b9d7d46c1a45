// What phones are shown of the marketplace: the feed, one listing, a player's own trade, and reviews.
#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Records.h"
#include "Game/SearchFor.h"
#include "Net/Sync/SoldCar.h"
#include "server/Chat/Adverts.h"
#include "server/Deals/CarNumbers.h"
#include "server/Deals/Deals.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

using namespace DealState;

// One span serves both the isNew mark in Listed and the feed's "fresh" condition. A listing made
// exactly three days ago fails both, so the mark and the filter agree at the edge.
constexpr int64_t NewFor = 3 * SecondsOfDay;
// Bounds how many listings one feed reply carries, whatever the phone asks for. The reply's total
// is not bound by it.
constexpr int64_t MostShown = 1000;
// Deals bounds the closed deals in Mine, History those in the longer page of the same kind,
// Reviews what ReviewsOf gives.
constexpr int MostDeals = 100, MostHistory = 500, MostReviews = 50;

// The two parties to a deal. Listed and ShownListing ask this before giving out the buyer, the
// true title state and the whole car.
bool Concerns(const Call& call, const Deal& d) { return call.me == d.seller || call.me == d.buyer; }

// The car for everybody: what its odometer and its title hide, its buyer finds out for himself.
std::string ForAll(const Call& call, const std::string& json) {
    if (json.empty()) return "";  // as in lists
    const auto kept = Engine::Json::Read<Car>(json);
    // A record that can't be read is left out rather than passed on as it stands, since its hidden
    // values could not be taken out of it.
    if (!kept) return "";
    auto car = NetGame::AsSold(*kept, static_cast<double>(call.now));
    // Only this copy is wiped. The json kept in the deal stays whole, and Listed gives it as it is
    // to the seller and the buyer.
    car.realMileage = car.odoCut = 0;
    car.opIds.clear(), car.opKm.clear(), car.opAt.clear();  // by them the mileage could be reckoned
    car.pts = TitleAsSeen(car.pts);
    return Engine::Json::Write(car);
}

// What the deal itself tells. Who has bought the car is nobody else's business.
NListing Listed(const Call& call, const Deal& d) {
    // One answer decides three fields below: buyer, pts and car. A new field that strangers must
    // not see has to hang on it too.
    const bool own = Concerns(call, d);
    // Nicknames, online, vip and favourites are not in the deal itself: ShownListing or Feed fills
    // them in afterwards. The closing time goes out as sold only when the status is Sold; in other
    // states the field is 0.
    return {.bumpedAt = d.bumped,
            .id = d.id,
            .seller = d.seller,
            .price = d.price,
            .created = d.created,
            .buyer = own ? d.buyer : 0,
            .sold = d.status == Sold ? d.closed : 0,
            .dealPrice = d.dealPrice,
            .region = d.region,
            .model = d.model,
            .year = d.year,
            .color = d.color,
            .mileage = d.mileage,
            .pts = own ? d.pts : TitleAsSeen(d.pts),
            .status = d.status,
            .views = d.views,
            .cond = d.cond,
            .title = d.title,
            .plate = d.plate,
            .car = own ? d.car : ForAll(call, d.car),
            .desc = d.text,
            .cm = d.cm,
            .isNew = call.now - d.created < NewFor};
}

// ---- The feed

// What passes the conditions that the player has set, the others let everything pass. The index deals_feed
// holds all that is looked at here: listings with their cars are read only when they are shown.
constexpr const char* Fitting =
    "SELECT id, title FROM deals INDEXED BY deals_feed WHERE kind = 0 AND status = 0 AND "
    "(?2 < 0 OR region = ?2) AND "
    "(?3 < 0 OR color = ?3) AND price BETWEEN ?4 AND ?5 AND year BETWEEN ?6 AND ?7 AND mileage <= ?8 AND "
    "cond >= ?9 AND (NOT ?10 OR plate != '') AND (NOT ?11 OR pts IN (0, 3)) AND created > ?12 AND "
    "(?13 = '' OR model IN (SELECT value FROM json_each(?13))) AND "
    "(?14 = '' OR seller IN (SELECT value FROM json_each(?14))) AND "
    "(?15 = 0 OR EXISTS (SELECT 1 FROM favourites WHERE listing = deals.id AND player = ?15)) ORDER BY ";
// The query above has these two numbers written out. A forged title passes the filter together
// with a genuine one, because a listing that dropped out of it would give the forgery away. If the
// enum changes, the build stops here instead of the filter going wrong.
static_assert(Car::Genuine == 0 && Car::Forged == 3);

// This sort value does two things: InOrder puts it with the newest first, and FindFitting passes
// the player as ?15, which keeps only listings he has marked.
constexpr int32_t Favourites = 4;
// Gives the text after ORDER BY. The phone's number only picks one of these fixed texts and never
// enters the query itself, and an unknown number means newest first. The id comes last so that
// equal listings keep a steady order.
std::string InOrder(int64_t order) {
    if (order == 1) return "price, created DESC, id";
    if (order == 2) return "price DESC, created DESC, id";
    if (order != 0) return "created DESC, id";
    // The usual order. A comparison is 1 or 0 in SQLite, so DESC puts those bumped within HitLasts
    // first, then sellers who are VIP now, then the number of favourites, views and age.
    return "?1 - bumped < " + std::to_string(NListing::HitLasts) +
           " DESC, seller IN (SELECT id FROM accounts WHERE vipUntil > 0 AND vipUntil > ?1) DESC, "
           "(SELECT count(*) FROM favourites WHERE listing = deals.id) DESC, views DESC, created DESC, id";
}

// The models that a phone asks for, as deals name them. Of brands' designs each phone has rows of its own: one of
// them stands for all, and the phone picks. -1 is none at all.
std::vector<int32_t> ModelsAsked(Call& call) {
    // No deal that is a known model bears -1, so it can stand for any row that IsModel doesn't
    // know.
    constexpr int32_t design = -1;
    std::vector<int32_t> models;
    for (auto& text : Engine::Strings::Split(call.Query("models"), ",")) {
        const int64_t row = Engine::Strings::ToInt(text).value_or(-1);
        // Cut down before the cast, or a huge number would wrap round in 32 bits and could come
        // out as some real model.
        const auto model = static_cast<int32_t>(std::min<int64_t>(row, NListing::AnyDesign));
        // Negative rows and texts that are no number are passed over. For "3,abc,-1" with 3 a
        // known model, the list is just 3.
        if (row >= 0) models.push_back(IsModel(model) ? model : design);
    }
    // This may be empty although something was asked, as with "-1". FindFitting then hands over an
    // empty array and not an empty string, so no listing passes; an empty string would have let
    // all models pass.
    return models;
}

// Turns the phone's query into the fifteen values of Fitting. What the phone leaves out gets a
// value that lets everything pass: -1 for region and color, 0 for the lower bounds, an empty
// string for the lists.
Row FindFitting(Call& call) {
    auto number = [&](const char* name, int64_t none = 0) {
        return Engine::Strings::ToInt(call.Query(name)).value_or(none);
    };
    // An upper bound below 1 means no bound: pmax=0 or no pmax gives INT64_MAX, pmax=5000 gives
    // 5000.
    auto most = [&](const char* name) { return number(name) < 1 ? INT64_MAX : number(name); };
    const int64_t sort = number("sort");
    // The values are bound by place, so their order must follow ?1 to ?15 in Fitting. The time,
    // ?1, is used by the usual order alone, but its place has to be filled for the others as well.
    return call.db.Find(Fitting + InOrder(sort), call.now, number("region", -1), number("color", -1),
                        number("pmin"), most("pmax"), number("ymin"), most("ymax"), most("mmax"),
                        number("cmin"), number("plate") != 0, number("orig") != 0,
                        number("fresh") ? call.now - NewFor : 0,
                        call.Query("models").empty() ? "" : Engine::Json::Write(ModelsAsked(call)),
                        number("online") ? Engine::Json::Write(call.server.OnlineAccounts()) : "",
                        sort == Favourites ? call.me : 0);
}

// Works in two passes. The first walks over ids and titles, counts what fits and keeps the first
// ids; the second reads whole rows for the kept ids only.
void Feed(Call& call, NListingsRes& reply) {
    // A take of 0 or less becomes 1, and one of 5000 becomes 1000.
    const auto most = static_cast<size_t>(std::clamp<int64_t>(call.QueryNumber("take"), 1, MostShown));
    const SearchFor wanted(call.Query("q"));
    // Ids in the order of the feed. The second query gets them as a json array and sorts by the
    // array's key, which brings this order back after the join.
    std::vector<int64_t> shown;
    for (auto row = FindFitting(call); row; row.Next()) {
        // The words are matched here and not in SQL, so the query can have no LIMIT: it would cut
        // the rows before the search and spoil the total.
        if (!wanted.In(row.Text(1))) continue;
        // Counting goes on after the page is full: take=20 with 57 that fit gives 20 listings and
        // a total of 57.
        if (shown.size() < most) shown.push_back(row.Number(0));
        reply.total++;
    }
    // In one query, without the cars: those are for whoever opens a listing.
    for (auto row = call.db.Find("SELECT " DEAL_COLUMNS ", trim(first || ' ' || last), vipUntil, (SELECT "
                                 "count(*) FROM favourites WHERE listing = d.id), "
                                 "EXISTS(SELECT 1 FROM favourites WHERE listing = d.id AND player = ?2) "
                                 "FROM json_each(?1) AS shown JOIN deals d ON d.id = shown.value "
                                 "LEFT JOIN accounts ON accounts.id = seller ORDER BY shown.key",
                                 Engine::Json::Write(shown), call.me);
         row; row.Next()) {
        // ReadDeal takes the columns of DEAL_COLUMNS. The four added ones follow them and are read
        // from DealColumns on, so their order in the query matters.
        auto& listing = reply.listings.emplace_back(Listed(call, ReadDeal(row)));
        listing.sellerNick = row.Text(DealColumns);
        // The LEFT JOIN keeps a listing whose seller has no account row. The joined name is then
        // empty, and the card supplies one.
        if (listing.sellerNick.empty()) listing.sellerNick = CardOrGone(call, listing.seller).nick;
        listing.vip = row.Number(DealColumns + 1) > call.now;
        listing.online = call.server.Online(listing.seller);
        listing.favs = static_cast<int32_t>(row.Number(DealColumns + 2));
        listing.fav = row.Number(DealColumns + 3) > 0;
    }
}

// ---- One listing

std::vector<NOffer> Offers(Call& call, Row row) {  // id, listing, buyer, price, time, status
    // Columns are read by place, so the queries in Listing and Mine must name them in the order
    // given above.
    std::vector<NOffer> offers;
    for (; row; row.Next()) {
        NOffer offer{row.Number(0), row.Number(1), row.Number(2), row.Number(3), row.Number(4)};
        offer.status = static_cast<int32_t>(row.Number(5));
        offer.buyerNick = CardOrGone(call, offer.buyer).nick;
        offers.push_back(std::move(offer));
    }
    return offers;
}

std::vector<NPersonalPrice> PersonalPrices(Row row) {  // listing, buyer, price, time
    // Here too the columns go by place into the fields, and both callers have to select them in
    // this order.
    std::vector<NPersonalPrice> prices;
    for (; row; row.Next()) prices.push_back({row.Number(0), row.Number(1), row.Number(2), row.Number(3)});
    return prices;
}

// The seller gets all offers and personal prices of his listing. Another player gets just his own
// offers and, if he has one, his own lower price.
void Listing(Call& call, NListingsRes& reply) {
    const auto deal = AskedFor(call, DealKind::Listing);
    // Withdrawn listings are refused even to their seller. Reserved and sold ones can still be
    // opened.
    if (deal.status == Withdrawn) throw Refuse("Объявление снято с продажи");
    const bool mine = deal.seller == call.me;
    // A second visit inserts nothing, Run gives 0 and the count stays. The seller's own visits are
    // not counted. The deal was read before this, so the reply carries the views without this
    // visit.
    if (!mine && call.db.Run("INSERT OR IGNORE INTO views(player, listing) VALUES(?, ?)", call.me, deal.id))
        call.db.Run("UPDATE deals SET views = views + 1 WHERE id = ?", deal.id);  // each player counts once
    reply.listing = std::make_shared<NListing>(ShownListing(call, deal));
    reply.seller = std::make_shared<NPlayer>(CardOrGone(call, deal.seller));
    // The second condition is the gate: with mine true every offer passes, otherwise those of the
    // asking player alone.
    reply.offers = Offers(call, call.db.Find("SELECT id, listing, buyer, price, time, status FROM offers "
                                             "WHERE listing = ? AND (? OR buyer = ?) ORDER BY id DESC",
                                             deal.id, mine, call.me));
    if (mine)
        reply.prices = PersonalPrices(call.db.Find(
            "SELECT listing, buyer, price, time FROM personal_prices WHERE listing = ?", deal.id));
    // PriceFor falls back to the listing's price, so myPrice is set only for a real advantage,
    // such as 900 against 1000.
    if (const int64_t price = PriceFor(call, deal, call.me); price < deal.price) reply.myPrice = price;
}

// The gate for SetPrice, Edit and Bump. A reserved listing is refused as well, so its price can't
// move while a buyer with an accepted offer has yet to pay.
Deal OwnOpen(Call& call) {
    auto deal = AskedFor(call, DealKind::Listing);
    if (deal.seller != call.me) throw Refuse("Это не ваше объявление");
    if (deal.status != Open) throw Refuse("Объявление уже закрыто");
    return deal;
}

// Whoever talks about the listing hears of each new price.
void LimitPrices(Call& call, const Deal& deal) {
    // The listing's id is part of the name, so SetPrice and Edit draw on one count for the same
    // listing, while another listing has its own.
    call.Limit("prices of " + std::to_string(deal.id), 10, 60,
               "Цена меняется слишком часто — подождите минуту");
}

// A price for one buyer; the listing's own takes it back.
void SetPrice(Call& call, const NOfferReq& r, NListingsRes&) {
    const auto deal = OwnOpen(call);
    NeedPlayer(call, r.buyer);
    if (r.price < NListReq::Least || r.price > deal.price)
        throw Refuse("Личная цена — от " + Fmt::Rub(NListReq::Least) + " до цены объявления");
    // Comes after the checks, so a price that is refused anyway uses up none of the allowed
    // changes.
    LimitPrices(call, deal);
    // The old price goes first, which leaves at most one row for a buyer and a listing; PriceFor
    // reads just one.
    call.db.Run("DELETE FROM personal_prices WHERE listing = ? AND buyer = ?", deal.id, r.buyer);
    // With a listing at 500000, a price of 450000 is stored, while 500000 stores nothing and so
    // merely ends the earlier personal price.
    if (r.price < deal.price)
        call.db.Run("INSERT INTO personal_prices(listing, buyer, price, time) VALUES(?, ?, ?, ?)", deal.id,
                    r.buyer, r.price, call.now);
    TellTalks(call, deal, "Цена для покупателя: " + Fmt::Rub(r.price), r.buyer);
}

void Edit(Call& call, const NListEditReq& r, NListingsRes& reply) {
    const auto deal = OwnOpen(call);
    // If the kept car can't be read, the price is still checked, against a default Car.
    NeedSanePrice(call, Engine::Json::Read<Car>(deal.car).value_or(Car()), r.price);
    // Cut before it is compared and stored, so that an overlong text equal to the stored one after
    // the cut doesn't count as a change.
    const auto text = Engine::Strings::Cut(r.desc, NListReq::LongestDesc);
    // Asked only for new words. A seller who may not speak can still change the price, keep his
    // text or empty it.
    if (text != deal.text && !text.empty()) Staff::NeedVoice(call);
    if (r.price != deal.price) LimitPrices(call, deal);
    call.db.Run("UPDATE deals SET price = ?, text = ? WHERE id = ?", r.price, text, deal.id);
    // Personal prices that are no longer below the listing's are dropped. When it falls to 800,
    // those of 900 and 800 go and one of 700 stays.
    call.db.Run("DELETE FROM personal_prices WHERE listing = ? AND price >= ?", deal.id, r.price);
    if (r.price != deal.price) {
        NoticeNewPrice(call, deal.id);
        TellTalks(call, deal, "Новая цена: " + Fmt::Rub(r.price));
    }
    // The deal in hand still has the old price and text, so it is read anew for the reply.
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
    card.cid = deal.cm;
    card.cc = deal.color;
    card.cp = deal.plate;
    // The condition is rounded to a whole percent: 87.6 is shown as 88.
    card.ci = Fmt::Km(deal.mileage) + " · состояние " + std::to_string(std::lrint(deal.cond)) + "%";
    card.ci += Chat::Said(call, deal.text);
    Chat::Say(call, card);
}

void Bump(Call& call, const NEmpty&, NListingsRes&) {
    const auto deal = OwnOpen(call);
    call.db.Run("UPDATE deals SET bumped = ? WHERE id = ?", call.now, deal.id);
    // The deal was read before the update, so this looks at the bump before this one. Bumping
    // again while that one lasts renews the time but brings no second advert.
    const bool told = call.now - deal.bumped < NListing::HitLasts;  // once is enough
    // Within is asked second, so a bump that needs no advert never gets to it. Past that limit the
    // listing is still on top, just not in the chat.
    if (!told && call.Within("listings advertised", MostAdverts, FewTime)) Advertise(call, deal);
}

void Favourite(Call& call, const NEmpty&, NFavRes& reply) {
    const int64_t id = AskedFor(call, DealKind::Listing).id;
    // A switch: if nothing was deleted, the mark was not there and is set now; otherwise it has
    // just been taken off.
    reply.fav = call.db.Run("DELETE FROM favourites WHERE player = ? AND listing = ?", call.me, id) == 0;
    if (reply.fav) call.db.Run("INSERT INTO favourites(player, listing) VALUES(?, ?)", call.me, id);
    // Counted after the change, so the number includes or lacks this player's mark as fav says.
    reply.favs = ShownListing(call, AskedFor(call, DealKind::Listing)).favs;
}

// ---- The player's own trade

std::vector<int64_t> Reviewed(Call& call) {
    // Sent next to the closed deals in Mine and History, as ids of listings.
    return call.db.Numbers("SELECT listing FROM reviews WHERE author = ?", call.me);
}

// Deals sold to an account or to a named stranger, with the player on either side, latest closed
// first. The plus before kind keeps SQLite from choosing an index by that condition.
std::vector<NListing> Closed(Call& call, int most) {
    std::vector<NListing> deals;
    for (auto& deal : FindDeals(
             call,
             call.db.Find(
                 "SELECT id FROM deals WHERE +kind = 0 AND status = 2 AND (buyer > 0 OR stranger != '') AND "
                 "(seller = ?1 OR buyer = ?1) ORDER BY closed DESC, id DESC LIMIT ?2",
                 call.me, most))) {
        deals.push_back(ShownListing(call, deal));
        // The player is a party to these deals, so Listed has put in the whole car; it is taken
        // out again to keep a long list small.
        deals.back().car.clear();
    }
    return deals;
}

// Status 0 and 1 are open and reserved listings. They go out with their whole cars, since the
// asking player is the seller.
void Mine(Call& call, NListingsRes& reply) {
    for (auto& deal :
         FindDeals(call, call.db.Find("SELECT id FROM deals WHERE kind = 0 AND seller = ? AND status <= 1 "
                                      "ORDER BY id DESC",
                                      call.me)))
        reply.listings.push_back(ShownListing(call, deal));
    // After a login a phone only compares these with its cars.
    if (call.http.target.ends_with("?held")) return;
    // Offers that wait or are accepted, both those he made and those on his own listings that are
    // not closed.
    reply.offers = Offers(
        call, call.db.Find("SELECT id, listing, buyer, price, time, status FROM offers WHERE status < 2 AND "
                           "(buyer = ?1 OR listing IN (SELECT id FROM deals WHERE seller = ?1 AND kind = 0 "
                           "AND status <= 1)) ORDER BY id DESC",
                           call.me));
    // Limited to open listings, the same state in which OwnOpen lets the seller change prices.
    reply.prices = PersonalPrices(call.db.Find(
        "SELECT listing, p.buyer, p.price, time FROM personal_prices p JOIN deals ON id = listing "
        "WHERE seller = ? AND kind = 0 AND status = 0",
        call.me));
    reply.deals = Closed(call, MostDeals);
    reply.reviewed = Reviewed(call);
    // Open deals of the two other kinds are told by id alone.
    reply.elsewhere =
        call.db.Numbers("SELECT id FROM deals WHERE seller = ? AND kind IN (1, 2) AND status = 0", call.me);
}

void History(Call& call, NHistoryRes& reply) {
    reply.deals = Closed(call, MostHistory);
    reply.reviewed = Reviewed(call);
}

void Review(Call& call, const NReviewReq& r, NRes&) {
    const auto deal = FindDeal(call, DealKind::Listing, r.listing);
    // The author must be one side and the person reviewed the other. With seller 7 and buyer 9, 7
    // may write about 9 and 9 about 7, but nobody about himself or a third player.
    const bool parties =
        (deal.seller == call.me && deal.buyer == r.to) || (deal.buyer == call.me && deal.seller == r.to);
    if (deal.status != Sold || !parties) throw Refuse("Отзыв можно оставить только о своей сделке");
    if (r.stars < 1 || r.stars > NReviewReq::MostStars) throw Refuse("Поставьте от 1 до 5 звёзд");
    // Stars alone need no right to speak.
    if (!r.text.empty()) Staff::NeedVoice(call);
    // A repeated review is ignored by the insert, Run gives 0 and the refusal comes before the
    // rating is touched, so one deal counts once for each author.
    if (call.db.Run("INSERT OR IGNORE INTO reviews(author, player, listing, stars, text, time) "
                    "VALUES(?, ?, ?, ?, ?, ?)",
                    call.me, r.to, r.listing, r.stars,
                    Engine::Strings::Cut(Engine::Strings::Trim(r.text), NReviewReq::LongestText),
                    call.now) == 0)
        throw Refuse("Вы уже оставили отзыв об этой сделке");
    // Sum and count are kept instead of an average, so a review is two additions: 9 from 2 reviews
    // and 5 new stars make 14 from 3.
    call.db.Run("UPDATE accounts SET ratingSum = ratingSum + ?, ratingCount = ratingCount + 1 WHERE id = ?",
                r.stars, r.to);
}

}  // namespace

// Completes what Listed gives with seller, favourites and buyer's name, at the cost of several
// lookups for each listing. Feed gets most of the same from one query.
NListing ShownListing(Call& call, const Deal& d) {
    auto l = Listed(call, d);
    const auto seller = CardOrGone(call, d.seller);
    l.sellerNick = seller.nick;
    l.online = seller.online;
    l.vip = seller.vipUntil > call.now;
    // An aggregate without GROUP BY gives one row even when nobody has marked the listing, so it
    // is read without a check. total gives 0 there, where sum would give NULL.
    auto marks =
        call.db.Find("SELECT count(*), total(player = ?) FROM favourites WHERE listing = ?", call.me, d.id);
    l.favs = static_cast<int32_t>(marks.Number(0));
    l.fav = marks.Number(1) > 0;
    // Strangers to the deal get no name, just as Listed gives them no id. A buyer of 0 has no
    // account, and his name is the one kept in the deal.
    if (Concerns(call, d)) l.buyerNick = d.buyer ? CardOrGone(call, d.buyer).nick : d.stranger;
    return l;
}

// Listing shows this price and Buy charges it, so what a buyer sees and what he pays come from the
// same place.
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
        // Emptied before ShownListing, so ForAll returns at once and no car is read.
        deal.car.clear();  // for whoever opens the listing itself
        listings.push_back(ShownListing(call, deal));
    }
    return listings;
}

// The newest 50. The columns go by place into NReview, with the author's name looked up and put
// last.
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

// Called from AddMarketRoutes. The fixed paths stand before /api/market/{}, whose pattern would
// fit them too.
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
