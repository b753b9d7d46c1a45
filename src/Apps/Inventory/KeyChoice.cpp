// Which key a car has: by what is special about it, then by its brand and year.
#include <optional>

#include "Apps/Inventory/Inventory.h"
#include "Apps/Inventory/Items/KeyModels.h"
#include "Game/Model.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"

namespace {

using namespace KeyModels;
using Origin = CarModel::Origin;

// Later than any real year, so a step or limit with it is open to the end; negated, it is open to
// the beginning.
constexpr int32_t Always = 99999;

struct Step {  // the key of cars built before that year
    int32_t before = 0;
    int32_t design = 0;
};
// A field left out sets no condition, so a rule names only what it asks for. Rules written with
// field names must keep the order in which the fields are declared here.
struct Rule {
    std::string_view begins;  // the model's name; empty = any
    // Years must rise, because the first step that fits wins. Places left over have before = 0,
    // which no real year is below, so they are passed over.
    std::array<Step, 4> steps;
    std::optional<Color> accent = {};
    int32_t origin = -1;  // of those cars alone
    // Compared with >, so -1 lets class 0 in and 0 asks for class 1 or higher.
    int32_t aboveClass = -1;
    int32_t from = -Always, to = Always;  // years, the last one excluded

    bool Fits(const CarModel& m, int32_t year) const {
        return m.name.starts_with(begins) && (origin < 0 || m.origin == origin) && m.cls > aboveClass &&
               year >= from && year < to;
    }
    // For a BMW of 2006 the steps 1996 and 2006 are both passed, as a step's own year no longer
    // belongs to it, and 2016 gives RectSide.
    int32_t DesignFor(int32_t year) const {
        for (const Step& step : steps)
            if (year < step.before) return step.design;
        // Each rule in the table ends with an Always step; this is for one that does not.
        return Pebble;
    }
};

// The parameter is the last year that still counts, while a step wants the first that does not,
// hence the + 1. SportsUntil(2015) gives Lacquer from 2003 to 2015 and Carbon from 2016.
constexpr std::array<Step, 4> SportsUntil(int32_t lastLacquered) {
    return {{{2003, ClassicLeather}, {lastLacquered + 1, Lacquer}, {Always, Carbon}}};
}

// The first that fits decides.
constexpr Rule Rules[] = {
    {"Aurus", {{{Always, Luxury}}}, Color{0.5f, 0.05f, 0.09f}},
    {"Москвич 3", {{{Always, Pebble}}}},
    {"Lada Niva Legend", {{{1996, SovietPair}, {2014, Pager}, {Always, FlipLada}}}},
    {"Lada Niva Travel", {{{Always, FlipLada}}}},
    {"Lada Largus", {{{Always, FlipVag}}}},
    {"Lada Vesta", {{{Always, FlipChrome}}}},
    {"Lada XRAY", {{{Always, FlipChrome}}}},
    {"Lada Iskra", {{{Always, FlipChrome}}}},
    {"Lada", {{{2008, Pager}, {2015, FlipLada}, {Always, FlipChrome}}}},
    {.begins = "УАЗ Патриот", .steps = {{{Always, FlipLada}}}, .from = 2014},
    {"Chevrolet Niva", {{{2010, Pager}, {Always, FlipLada}}}},
    {.steps = {{{1976, SovietSteel}, {1996, SovietPair}, {2004, Pager}, {Always, PagerSilver}}},
     .origin = Origin::Russia},

    {"Mercedes-Maybach", {{{Always, Luxury}}}, Color{0.62f, 0.48f, 0.26f}},
    {"Mercedes", {{{1997, ClassicOval}, {2014, Spine}, {Always, RectSmart}}}},
    {"BMW", {{{1996, ClassicRect}, {2006, Wedge}, {2016, RectSide}, {Always, Display}}}},
    {"Audi", {{{1998, ClassicOval}, {2011, FlipVag}, {2018, RectSmart}, {Always, Pebble}}}},
    {"Volkswagen", {{{1998, ClassicOval}, {2015, FlipVag}, {Always, FlipChrome}}}},
    {"Skoda", {{{1998, ClassicOval}, {2015, FlipVag}, {Always, FlipChrome}}}},
    {.begins = "Porsche", .steps = {{{2003, ClassicLeather}, {Always, LacquerPaint}}}, .to = 2016},
    {"Porsche", {{{Always, Carbon}}}, Color{0.76f, 0.07f, 0.08f}},
    {"Ferrari", SportsUntil(2021), Color{0.8f, 0.05f, 0.06f}},
    {"Lamborghini", SportsUntil(2020), Color{0.96f, 0.68f, 0.04f}},
    {"McLaren", SportsUntil(2015), Color{0.98f, 0.46f, 0.04f}},
    {"Maserati", SportsUntil(2015), Color{0.1f, 0.2f, 0.56f}},
    {"Bentley", {{{Always, Luxury}}}, Color{0.04f, 0.46f, 0.3f}},
    {"Rolls-Royce", {{{Always, Luxury}}}, Color{0.12f, 0.22f, 0.66f}},
    {"Range Rover", {{{2014, RectSmart}, {Always, Pebble}}}},
    {"Land Rover", {{{Always, Pebble}}}},
    {"Volvo", {{{2008, FlipVag}, {2016, RectSmart}, {Always, Pebble}}}},
    {"Renault Kaptur", {{{Always, Card}}}},
    {"Renault", {{{Always, FlipVag}}}},
    {"Opel", {{{Always, FlipVag}}}},
    {"Peugeot", {{{Always, FlipVag}}}},

    {"Lexus", {{{2006, Remote3}, {2016, RectSmart}, {Always, RectSide}}}},
    {"Nissan GT-R", {{{Always, LacquerPaint}}}},
    {"Mazda", {{{2003, ClassicRect}, {2016, FlipVag}, {Always, Pebble}}}},
    {.steps = {{{2000, ClassicRect}, {2012, Remote3}, {Always, Pebble}}},
     .origin = Origin::Japan,
     .aboveClass = 0},
    {.steps = {{{2000, ClassicRect}, {Always, Remote3}}}, .origin = Origin::Japan},

    {"Genesis", {{{Always, RectSmart}}}},
    {"Daewoo", {{{2011, Pager}, {Always, FlipVag}}}},
    {.begins = "Hyundai", .steps = {{{2006, Remote3}, {2015, FlipVag}, {Always, Pebble4}}}, .aboveClass = 0},
    {"Hyundai", {{{2006, Remote3}, {Always, FlipVag}}}},
    {.begins = "Kia", .steps = {{{2006, Remote3}, {2015, FlipVag}, {Always, Pebble4}}}, .aboveClass = 0},
    {"Kia", {{{2006, Remote3}, {Always, FlipVag}}}},

    {"Chevrolet Lanos", {{{Always, Pager}}}},
    {"Chevrolet Tahoe", {{{2015, Remote2}, {Always, Pebble4}}}},
    {"Chevrolet", {{{Always, FlipVag}}}},
    {"Cadillac", {{{2015, RectSmart}, {Always, Pebble4}}}},
    {"Ford", {{{2000, ClassicBig}, {2015, FlipVag}, {Always, Pebble4}}}},
    {.begins = "Tesla Model S", .steps = {{{Always, PebblePaint}}}, .to = 2020},
    {"Tesla", {{{Always, CardThin}}}},
    {"Jeep", {{{2010, ClassicBig}, {2011, Remote2}, {Always, Pebble4}}}},
    {"Dodge", {{{2010, ClassicBig}, {2011, Remote2}, {Always, Pebble4}}}},
    {"Hummer", {{{2010, ClassicBig}, {2011, Remote2}, {Always, Pebble4}}}},

    {"Hongqi", {{{Always, LuxuryGold}}}, Color{0.7f, 0.04f, 0.06f}},
    {"Yangwang", {{{Always, Display}}}},
    {"Li Auto", {{{Always, CardThin}}}},
    {"Zeekr", {{{Always, CardThin}}}},
    {"Xiaomi", {{{Always, CardThin}}}},
    {"BYD", {{{Always, PebblePaint}}}},

    // Other brands, by where they come from
    {.steps = {{{1998, ClassicLeather}, {2013, FlipVag}, {Always, Pebble}}},
     .origin = Origin::Europe,
     .aboveClass = 2},
    {.steps = {{{1998, ClassicOval}, {2013, FlipVag}, {Always, Pebble}}}, .origin = Origin::Europe},
    {.steps = {{{2006, Remote3}, {2015, FlipVag}, {Always, Pebble4}}}, .origin = Origin::Korea},
    {.steps = {{{2016, FlipVag}, {2022, Pebble}, {Always, PebblePaint}}}, .origin = Origin::China},
    {.steps = {{{2000, ClassicBig}, {2011, Remote2}, {Always, Pebble4}}}, .origin = Origin::Usa},
    {.steps = {{{2000, ClassicRect}, {2012, Remote3}, {Always, Pebble}}}},
};

struct Brand {
    std::string_view begins;
    Color color;
};

// The last one has no name: any other brand.
template <size_t n>
Color ColorFor(const std::string& name, const Brand (&brands)[n]) {
    // The loop has no bound of its own. The nameless entry is what stops it, so each list must
    // have one, and at its end, since entries behind it would never be reached.
    size_t i = 0;
    while (!name.starts_with(brands[i].begins)) i++;
    return brands[i].color;
}

// Cars with these colours are settled before Rules is looked at, so a Porsche from this list does
// not get the accent of the Porsche rules.
constexpr Brand Hypercars[] = {{"Bugatti", {0.08f, 0.26f, 0.78f}},
                               {"Rimac", {0.06f, 0.5f, 0.62f}},
                               {"Pagani", {0.6f, 0.4f, 0.16f}},
                               {"Koenigsegg", {0.92f, 0.5f, 0.06f}},
                               {"Aston", {0.04f, 0.36f, 0.24f}},
                               {"Porsche", {0.42f, 0.74f, 0.08f}},
                               {"Mercedes-Benz Vision", {0.08f, 0.62f, 0.78f}},
                               {"", {0.62f, 0.64f, 0.7f}}};
constexpr Brand Motorcycles[] = {{"BMW", {0.1f, 0.34f, 0.82f}},
                                 {"Kawasaki", {0.3f, 0.72f, 0.08f}},
                                 {"Yamaha", {0.12f, 0.24f, 0.72f}},
                                 {"", {0.78f, 0.1f, 0.08f}}};

}  // namespace

// Returns the design and sets accent on every way out. The checks run from the rarest trait to the
// most general, and the first that applies decides; moving one changes the key of cars that meet
// several.
int32_t Inventory::KeyDesign(const Car& car, Color& accent) {
    const CarModel& m = Game::M(car);
    const int32_t year = car.year;
    // The default, written first so that the early returns below leave a colour behind too. Only
    // the two brand lists and rules with an accent replace it.
    accent = GemColor(KeyRarity(car.model));
    if (Data::IsGold(car.model)) return Gold;
    // An excl 3 car that is custom or from 2009 or earlier is not finished here: it goes on to the
    // checks below like an ordinary one.
    if (m.excl == 3 && !m.custom && year > 2009) return Limited;
    if (m.excl == 2) {
        accent = ColorFor(m.name, Hypercars);
        return Hyper;
    }
    if (m.Atv()) return Atv;
    if (m.Moto()) {
        if (m.origin == Origin::Russia) return MotoSoviet;
        // Class 0 gets the classic key whatever its year. Both cases keep the rarity colour, as
        // the brand is asked only after this.
        if (year < 2011 || m.cls == 0) return MotoClassic;
        accent = ColorFor(m.name, Motorcycles);
        return MotoModern;
    }
    // Stands before the table, so for a custom car neither brand nor year matters, only whether
    // its class is above 1.
    if (m.custom) return m.cls > 1 ? PebblePaint : Pebble;
    // Names are compared by their beginning, so a longer name must stand before a shorter one that
    // it starts with. A Chevrolet Niva of 2009 gets Pager from its own rule; behind plain
    // Chevrolet it would get FlipVag. Limits work by the same order: a Porsche of 2015 stops at
    // the rule that ends before 2016, and one of 2016 falls through to the next, with Carbon and a
    // red accent.
    for (const Rule& rule : Rules) {
        if (!rule.Fits(m, year)) continue;
        accent = rule.accent.value_or(accent);
        return rule.DesignFor(year);
    }
    // The last rule asks for no name, origin or special class, so only a negative class or a year
    // outside the range of Always gets this far.
    return Pebble;
}
