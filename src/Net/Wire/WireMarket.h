// What is exchanged with the game server about the car marketplace, the notary and reviews. Field names and
// order are the wire format; times are Unix seconds of server time, money is whole roubles.
#pragma once
#include "Net/Link/Net.h"
#include "Net/Wire/WirePlayers.h"

// One car offered on the marketplace
struct NListing {
    // Among the models that the feed is asked for: all designs of brands, whose rows each program has for itself
    static constexpr int32_t AnyDesign = INT32_MAX;

    static constexpr int64_t HitLasts = 3 * 3600;  // seconds on top after bumpedAt
    int64_t bumpedAt = 0;                          // time the listing was last pushed to the top
    int64_t id = 0;                                // listing id
    int64_t seller = 0;                            // seller's player id
    int64_t price = 0;                             // asking price
    int64_t created = 0;                           // time listed
    int64_t buyer = 0;                             // buyer's player id, 0 before a sale
    int64_t sold = 0;                              // time of the sale, 0 before
    int64_t dealPrice = 0;                         // price of the sale
    std::string buyerNick;                         // buyer's name
    int32_t region = 0;                            // region where the car stands
    int32_t model = 0, year = 0, color = 0, mileage = 0, pts = 0;  // the car
    int32_t status = 0;                                            // 0 on sale, 1 waiting for payment, 2 sold
    int32_t views = 0;                                             // number of views
    float cond = 0;                                                // the car's condition
    std::string title;                                             // the car's name
    std::string plate;       // plate number and region separated by a space, empty for an unregistered car
    std::string car;         // the seller's whole car record (Car) as JSON text
    std::string desc;        // seller's description
    std::string sellerNick;  // seller's name
    std::string cm;          // key of a player-designed model, empty for a catalogue model
    bool online = false;     // the seller is online
    bool vip = false;        // the seller is a VIP
    bool fav = false;        // the player marked the listing as a favourite
    bool isNew = false;      // a new listing
    int32_t favs = 0;        // how many players marked it
    FIELDS(bumpedAt, id, seller, price, created, buyer, sold, dealPrice, buyerNick, region, model, year,
           color, mileage, pts, status, views, cond, title, plate, car, desc, sellerNick, cm, online, vip,
           fav, isNew, favs)
};

struct NFavRes : NRes {
    bool fav = false;  // now marked
    int32_t favs = 0;  // marks in all
    FIELDS_OF(NRes, fav, favs)
};

// A price the seller granted one buyer
struct NPersonalPrice {
    int64_t listing = 0;
    int64_t buyer = 0;
    int64_t price = 0;
    int64_t time = 0;
    FIELDS(listing, buyer, price, time)
};

// A price offer of a buyer
struct NOffer {
    int64_t id = 0;
    int64_t listing = 0;
    int64_t buyer = 0;
    int64_t price = 0;
    int64_t time = 0;
    int32_t status = 0;  // 0 waiting, 1 accepted, 2 declined or out of date, 3 paid
    std::string buyerNick;
    FIELDS(id, listing, buyer, price, time, status, buyerNick)
};

struct NListingsRes : NRes {
    int32_t total = 0;    // number of listings matching the query
    int64_t myPrice = 0;  // the personal price granted to the player on this listing, 0 for none
    std::vector<NPersonalPrice> prices;  // the personal prices of the seller's listings
    std::vector<NListing> listings;      // a page of listings
    std::vector<NOffer> offers;          // offers on the listing or on the player's listings
    std::shared_ptr<NListing> listing;   // the one listing asked for
    std::shared_ptr<NPlayer> seller;     // its seller
    std::vector<NListing> deals;         // the player's closed deals
    std::vector<int64_t> reviewed;       // ids of deals the player already reviewed
    std::vector<int64_t> elsewhere;      // his deals that are open at the notary and in the live auction
    FIELDS_OF(NRes, total, myPrice, prices, listings, offers, listing, seller, deals, reviewed, elsewhere)

    void Arrived();  // cars that players designed get their rows in this device's table
};

// A review of a seller
struct NReview {
    int64_t id = 0;
    int64_t from = 0;
    int64_t to = 0;
    int64_t time = 0;
    int64_t listing = 0;
    int32_t stars = 0;
    std::string text;
    std::string fromNick;
    FIELDS(id, from, to, time, listing, stars, text, fromNick)
};

struct NPlayerRes : NRes {
    std::shared_ptr<NPlayer> player;
    std::vector<NReview> reviews;
    std::vector<NListing> listings;
    FIELDS_OF(NRes, player, reviews, listings)

    void Arrived();  // as in NListingsRes
};

// A new listing
struct NListReq {
    static constexpr int64_t Least = 1000, MostTimesWorth = 3;  // asked for a car
    static constexpr int32_t LongestDesc = 500;
    int32_t model = 0, year = 0, color = 0, mileage = 0, pts = 0, region = 0;
    float cond = 0;
    int64_t price = 0;
    std::string title, plate, car, desc, cm;
    FIELDS(model, year, color, mileage, pts, region, cond, price, title, plate, car, desc, cm)
};

struct NListEditReq {
    int64_t price = 0;
    std::string desc;
    FIELDS(price, desc)
};

struct NOfferReq {
    int64_t price = 0;
    int64_t buyer = 0;  // the buyer a personal price is meant for
    FIELDS(price, buyer)
};

struct NReviewReq {
    static constexpr int32_t MostStars = 5, LongestText = 300;
    int64_t to = 0;  // the seller
    int64_t listing = 0;
    int32_t stars = 0;
    std::string text;
    FIELDS(to, listing, stars, text)
};

struct NHistoryRes : NRes {
    std::vector<NListing> deals;
    std::vector<int64_t> reviewed;
    FIELDS_OF(NRes, deals, reviewed)

    void Arrived();  // as in NListingsRes
};

// One notarised sale contract
struct NNotary {
    static constexpr int64_t TimeToSign = 24 * 3600;  // seconds
    int64_t id = 0;                                   // contract id
    int64_t seller = 0, buyer = 0;                    // the two players
    int64_t price = 0;                                // sale price
    int64_t fee = 0;                                  // the notary's fee
    int64_t created = 0, closed = 0;                  // time made, time closed (0 while open)
    int32_t status = 0;                               // state of the contract (drawn by the notary app)
    int32_t model = 0, year = 0, color = 0, mileage = 0, pts = 0;  // the car
    float cond = 0;                                                // the car's condition
    std::string title;                                             // the car's name
    std::string cm;                                                // as in NListing
    std::string sellerNick, buyerNick;                             // the two names
    std::string comment;                                           // seller's note
    bool plated = false;                                           // its plate comes along
    std::string car;                                               // as JSON, for its seller while it is open
    FIELDS(id, seller, buyer, price, fee, created, closed, status, model, year, color, mileage, pts, cond,
           title, sellerNick, buyerNick, comment, plated, cm, car)
};

struct NNotaryRes : NRes {
    std::vector<NNotary> incoming;  // contracts offered to the player
    std::vector<NNotary> outgoing;  // contracts the player offered
    std::shared_ptr<NNotary> deal;  // the contract acted on
    FIELDS_OF(NRes, incoming, outgoing, deal)

    void Arrived();  // as in NListingsRes
};

// A new contract
struct NNotaryReq {
    static constexpr int32_t LongestComment = 200;
    int64_t to = 0;  // the buyer's id
    int64_t price = 0;
    std::string phone;  // the buyer's phone number
    std::string title, car, comment;
    int32_t model = 0, year = 0, color = 0, mileage = 0, pts = 0;
    float cond = 0;
    FIELDS(to, price, phone, title, car, comment, model, year, color, mileage, pts, cond)
};
