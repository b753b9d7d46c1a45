// Brands of players: what they design, build and sell. Field names are the wire format; times are Unix
// seconds of the server.
#pragma once
#include "Net/Link/Net.h"

struct NBModel {
    int32_t baseModel = -1;  // row of Data::Cars that the dealer resells; -1 = a design of the brand's own
    int64_t id = 0;
    int64_t cost = 0;   // of one car to the brand
    int64_t price = 0;  // that its owner asks
    int64_t value = 0;  // on the market
    int64_t created = 0;
    std::string name;
    int32_t body = 0, cls = 0, hp = 0, engine = 0, quality = 0;  // see CarDesign.h
    int32_t limit = 0;                                           // cars that will ever be made
    int32_t made = 0, sold = 0, stock = 0;
    int32_t queued = 0;           // on the conveyor
    std::vector<int32_t> colors;  // that it comes in
    float accel = 0, top = 0, handling = 0;
    bool onSale = true;
    FIELDS(baseModel, id, cost, price, value, created, name, body, cls, hp, engine, quality, limit, made,
           sold, stock, queued, colors, accel, top, handling, onSale)
};
struct NBFactory {
    int64_t id = 0, built = 0;
    int32_t kind = 0, region = 0;
    FIELDS(id, built, kind, region)
};
struct NBQueue {  // a batch on the conveyor
    int64_t model = 0, readyAt = 0;
    int32_t qty = 0;
    FIELDS(model, readyAt, qty)
};
struct NBrand {
    int64_t id = 0, owner = 0, created = 0;
    int64_t revenue = 0, soldAll = 0;
    int64_t boostAt = 0, rushAt = 0;  // when an advert last hurried the conveyor, the customers
    int32_t logoVer = 0;              // 0 = none
    std::string ownerNick, company, name;
    std::string color = "#E8C766";
    std::string motto;
    std::vector<NBModel> models;
    std::vector<NBFactory> factories;  // these two: of one's own brand only
    std::vector<NBQueue> queue;
    FIELDS(id, owner, created, revenue, soldAll, boostAt, rushAt, logoVer, ownerNick, company, name, color,
           motto, models, factories, queue)
};
struct NBrandsRes : NRes {
    std::vector<NBrand> brands;    // answers to what one does with his own brand leave it out
    std::shared_ptr<NBrand> mine;  // none: the player has no brand
    int64_t now = 0;
    int32_t sold = 0;  // these two: by hurried customers
    int64_t earned = 0;
    FIELDS_OF(NRes, brands, mine, now, sold, earned)
};

struct NBrandReq {
    std::string name, company, color, motto;
    int32_t bizForm = 0;
    FIELDS(name, company, color, motto, bizForm)
};
struct NBModelReq {  // a new model, or with its id what its owner changes
    static constexpr int32_t MostColors = 8;
    int32_t baseModel = -1;
    int64_t id = 0;
    std::string name;
    int32_t body = 0, cls = 0, hp = 0, engine = 0, quality = 0, limit = 0;
    int64_t cost = 0, price = 0, value = 0;
    std::vector<int32_t> colors;
    float accel = 0, top = 0, handling = 0;
    bool onSale = true;
    FIELDS(baseModel, id, name, body, cls, hp, engine, quality, limit, cost, price, value, colors, accel, top,
           handling, onSale)
};
struct NBProduceReq {
    int64_t model = 0;
    int32_t qty = 0;
    FIELDS(model, qty)
};
struct NBFactoryReq {
    int32_t kind = 0, region = 0;
    int64_t id = 0;
    FIELDS(kind, region, id)
};
struct NBBuyReq {
    int64_t brand = 0, model = 0, price = 0;
    FIELDS(brand, model, price)
};
