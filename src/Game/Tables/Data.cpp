/*
 * Builds the row types of the tables and holds the little arithmetic that belongs to a row.
 * Constructors take the values that a row must have; Heavy, Excl, Photo, Cat and Rule add the
 * rarer ones and return the row itself, so that a table entry can be written as one chained
 * expression. Two values are computed here: a car's price by year and a job's pay.
 */
#include "Game/Tables/Data.h"

#include <cmath>

#include "Core/Painter.h"
#include "Game/Money/Econ.h"

Region::Region(std::string n, std::string c, float k, int32_t b, float os, std::vector<std::string> codes)
    : name(std::move(n)), city(std::move(c)), coef(k), bias(b), osago(os), codes(std::move(codes)) {}

CarModel::CarModel(std::string n, std::string w, int32_t cls, int32_t body, int32_t y0, int32_t y1,
                   int64_t p0, int64_t p1, int32_t hp, int32_t origin, float spawn)
    : name(std::move(n)),
      wiki(std::move(w)),
      cls(cls),
      body(body),
      y0(y0),
      y1(y1),
      hp(hp),
      origin(origin),
      p0(p0),
      p1(p1),
      spawn(spawn) {}

// The meaning of cap depends on kind, so both are set together: seats for a bus, tonnes for the
// others.
CarModel& CarModel::Heavy(int32_t kind, int32_t cap) {
    this->kind = kind;
    this->cap = cap;
    return *this;
}

// Overrides the weight given to the constructor, whatever it was.
CarModel& CarModel::Excl(int32_t tier) {
    excl = tier;
    spawn = 0;
    return *this;
}

// Interpolates by ratio, not by difference. With 1 000 000 for 2000 and 4 000 000 for 2010, the
// year 2005 gives t = 0.5 and a factor of 4^0.5 = 2, so 2 000 000, where a straight line would
// give 2 500 000.
int64_t CarModel::PriceFor(int32_t year) const {
    // Also keeps the division by p0 below from dividing by zero.
    if (p0 == 0) return 0;  // a player's design may be worth nothing
    float t = 1;
    // Years outside production get the price of the nearest end. A model built in a single year
    // skips this division by zero and keeps t = 1, which gives p1.
    if (y0 != y1) t = static_cast<float>(std::clamp(year, y0, y1) - y0) / static_cast<float>(y1 - y0);
    return static_cast<int64_t>(static_cast<double>(p0) *
                                std::pow(static_cast<double>(p1) / static_cast<double>(p0), t));
}

PropType::PropType(std::string n, int32_t cat, int32_t area, int64_t price, int32_t slots, int32_t effect,
                   float yield, std::string desc)
    : name(std::move(n)),
      cat(cat),
      area(area),
      slots(slots),
      effect(effect),
      price(price),
      yield(yield),
      desc(std::move(desc)) {}

// The search phrase goes to photo and the photo keys to spec; without titles, spec becomes empty.
PropType& PropType::Photo(std::string search, std::string titles) {
    photo = std::move(search);
    spec = std::move(titles);
    return *this;
}

Depot::Depot(std::string n, std::string d, int32_t s, int64_t p)
    : name(std::move(n)), desc(std::move(d)), slots(s), price(p) {}

Depot& Depot::Photo(std::string search, std::string titles) {
    photo = std::move(search);
    spec = std::move(titles);
    return *this;
}

BusRoute::BusRoute(std::string n, float m, bool ic) : name(std::move(n)), mult(m), intercity(ic) {}

// The pay is passed through Econ::Inc, then cut down to whole tens and kept at 10 or more: 1 237
// becomes 1 230, and 7 becomes 10. This happens once, when the row is built, so the stored pay is
// already the final figure and not the one written in the table.
Job::Job(std::string n, std::string d, int32_t lvl, int64_t pay, int32_t sec, int32_t xp,
         std::string_view col)
    : name(std::move(n)),
      desc(std::move(d)),
      level(lvl),
      seconds(sec),
      xp(xp),
      pay(std::max<int64_t>(10, Econ::Inc(pay) / 10 * 10)),
      color(Painter::Hex(col)) {}

Job& Job::Cat(std::string c) {
    cat = std::move(c);
    return *this;
}

GarageLevel::GarageLevel(std::string n, std::string d, int32_t s, int64_t p)
    : name(std::move(n)), desc(std::move(d)), slots(s), price(p) {}

Tool::Tool(std::string n, std::string d, int64_t p, int32_t g)
    : name(std::move(n)), desc(std::move(d)), price(p), garageReq(g) {}

WorkOp::WorkOp(std::string n, std::string d, int32_t tool, float gain, float cap, float costPct, int32_t sec,
               bool chip)
    : name(std::move(n)),
      desc(std::move(d)),
      tool(tool),
      gain(gain),
      cap(cap),
      costPct(costPct),
      seconds(sec),
      chip(chip) {}

// Sets all five conditions at once: an argument left out puts its default back, so a second call
// would not add to the first but replace it.
WorkOp& WorkOp::Rule(int32_t everyKm, float days, int32_t needKm, float belowCond, std::string notNeeded) {
    this->everyKm = everyKm;
    this->days = days;
    this->needKm = needKm;
    this->belowCond = belowCond;
    this->notNeeded = std::move(notNeeded);
    return *this;
}

StoService::StoService(std::string n, std::string d, float g, float cap, float pct, int32_t s)
    : name(std::move(n)), desc(std::move(d)), gain(g), cap(cap), pctPerPoint(pct), seconds(s) {}
