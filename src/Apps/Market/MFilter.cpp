/*
 * Tests listings against the player's wishes, and turns the same wishes into a key and a piece of
 * the feed's address. Ok checks the facts of one listing, then hands those of its model to
 * ModelOk. An index is set from 0 up, an amount from 1 up; Count, Query and the tests all keep to
 * this.
 */
#include "Apps/Market/MFilter.h"

#include "Engine/Strings.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"

using Engine::Strings::Trim;

std::string MFilter::Key() const {
    auto flag = [](bool on) { return on ? "1" : "0"; };
    std::string key = brand;
    // Unset values are written too, so that each value keeps its place: a filter with nothing set
    // gives four -1 and ten 0 after the brand.
    for (int64_t value : {int64_t{body}, int64_t{origin}, int64_t{kind}, int64_t{color}, int64_t{ymin},
                          int64_t{ymax}, int64_t{mmax}, int64_t{cmin}, pmin, pmax})
        key += "|" + std::to_string(value);
    for (bool on : {plate, online, orig, fresh}) key += std::string("|") + flag(on);
    return key;
}

int32_t MFilter::Count() const {
    // Years 2010 to 2015 add 1, not 2. Shown relies on 0 to mean that there is nothing to test.
    int32_t count = 0;
    for (bool set : {!brand.empty(), body >= 0, origin >= 0, kind >= 0, color >= 0, ymin >= 1 || ymax >= 1,
                     mmax >= 1, cmin >= 1, pmin >= 1 || pmax >= 1, plate, online, orig, fresh})
        count += set;
    return count;
}

bool MFilter::ModelOk(size_t model) const {
    const auto& m = Data::Cars()[model];
    auto is = [](int32_t wanted, int32_t value) { return wanted < 0 || wanted == value; };
    return is(body, m.body) && is(origin, m.origin) && is(kind, m.kind) &&
           (brand.empty() || Game::Brand(m) == brand);
}

bool MFilter::Ok(const NListing& l) const {
    if ((ymin >= 1 && l.year < ymin) || (ymax >= 1 && l.year > ymax)) return false;
    if ((mmax >= 1 && l.mileage > mmax) || (cmin >= 1 && l.cond < static_cast<float>(cmin))) return false;
    if (color >= 0 && l.color != color) return false;
    if ((pmin >= 1 && l.price < pmin) || (pmax >= 1 && l.price > pmax)) return false;
    if ((plate && Trim(l.plate).empty()) || (online && !l.online) || (fresh && !l.isNew)) return false;
    if (orig && l.pts != Car::Genuine && l.pts != Car::Forged) return false;
    // A model outside the table cannot be judged and passes, even with a brand set; the check also
    // keeps ModelOk from indexing past the end.
    const bool known = l.model >= 0 && static_cast<size_t>(l.model) < Data::Cars().size();
    return !known || ModelOk(static_cast<size_t>(l.model));
}

std::string MFilter::Query() const {
    std::string query;
    // least is the lowest value that counts as set: colour 0 is a real one and is sent, year 0 is
    // not. A bool arrives as 1 or 0, so a false one is left out.
    auto add = [&](const char* name, int32_t value, int32_t least = 1) {
        if (value >= least) query += std::string("&") + name + "=" + std::to_string(value);
    };
    add("ymin", ymin);
    add("ymax", ymax);
    add("mmax", mmax);
    add("cmin", cmin);
    add("color", color, 0);
    add("plate", plate);
    add("online", online);
    add("orig", orig);
    add("fresh", fresh);
    return query;
}
