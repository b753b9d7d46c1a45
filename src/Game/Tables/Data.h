// Data: the fixed tables of the game's world: regions, car models, real estate, jobs, the garage, names.
//
// A table is a function that hands out its rows, built when they are first asked for: Data::Cars()[i].name.
// Saves and the server refer to rows by index: never reorder or remove one, add new ones at the end.
// An index from outside may be anything: Data::At clamps it into the table, Data::Has tests it.
// The rules that compute with these values are in DataRules.h.
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <deque>
#include <string>
#include <utility>
#include <vector>

#include "Engine/Types.h"

// A trading location: a city inside a region. Several locations may share one region's name and codes.
struct Region {
    std::string name;                // the region, "Московская область"
    std::string city;                // the location, "Подольск"
    float coef = 1;                  // car prices here against the model's price
    int32_t bias = 0;                // taste in cars: 0 none, 1 domestic, 2 Japanese, 3 European, 4 premium
    float osago = 1;                 // compulsory insurance against its base price
    std::vector<std::string> codes;  // licence-plate codes, the main one first

    Region(std::string n, std::string c, float k, int32_t b, float os, std::vector<std::string> codes);
};

// A car model; also trucks, buses, motorcycles and quads.
struct CarModel {
    enum Class { Economy, Comfort, Business, Premium };
    enum Body { Sedan, Hatchback, Offroader, Classic, Van, BusBody, Tractor, Truck, Motorcycle, Quad };
    enum Origin { Russia, Europe, Japan, Korea, China, Usa };
    enum Kind { Ordinary, Bus, TruckTractor, CityTruck };

    std::string name;
    std::string wiki;  // photo key (Photos are looked up by it); empty when the picture is found otherwise
    int32_t cls = 0;   // a Class
    int32_t body = 0;  // a Body; hatchbacks include coupés and sports cars
    int32_t y0 = 0, y1 = 0;  // first and last production year
    int32_t hp = 0;
    int32_t origin = 0;      // an Origin
    int64_t p0 = 0, p1 = 0;  // price of a car built in the first and in the last year
    float spawn = 0;         // weight when the game picks a model by chance; 0 is never picked
    int32_t kind = 0;        // a Kind: everything but Ordinary is a commercial vehicle
    int32_t cap = 0;         // seats of a bus, tonnes of other commercial vehicles
    int32_t excl = 0;        // rarity: 0 ordinary, 1 exclusive, 2 hypercar, 3 limited collection
    bool custom = false;     // designed by a player and added while the game runs
    int32_t art = -1;        // drawn body of a player's design
    std::string cm;          // key of a player's design
    float bAccel = 0, bTop = 0, bHandling = 0;  // performance of a player's design

    CarModel(std::string n, std::string w, int32_t cls, int32_t body, int32_t y0, int32_t y1, int64_t p0,
             int64_t p1, int32_t hp, int32_t origin, float spawn);
    CarModel& Heavy(int32_t kind, int32_t cap);
    CarModel& Excl(int32_t tier);  // what is rare is never picked by chance

    bool Moto() const { return body > Truck; }
    bool Atv() const { return body == Quad; }
    int64_t PriceFor(int32_t year) const;  // grows geometrically from p0 to p1
};

// A kind of real estate.
struct PropType {
    std::string name;
    int32_t cat = 0;     // row of Data::PropCats
    int32_t area = 0;    // m²
    int32_t slots = 0;   // garage places it adds
    int32_t effect = 0;  // 1 own showroom, 2 own taxi park, 3 earns its yield every day
    int64_t price = 0;   // from which Game::PropPrice reckons
    float yield = 0;     // from which Game::PropRent reckons
    std::string desc;
    std::string photo;  // search phrase
    std::string spec;   // photo key, as CarModel::wiki

    PropType(std::string n, int32_t cat, int32_t area, int64_t price, int32_t slots, int32_t effect,
             float yield, std::string desc);
    PropType& Photo(std::string search, std::string titles = {});
};

// A home for commercial vehicles.
struct Depot {
    std::string name, desc;
    int32_t slots = 0;
    int64_t price = 0;        // from which Game::DepotPrice reckons
    std::string photo, spec;  // as in PropType

    Depot(std::string n, std::string d, int32_t s, int64_t p);
    Depot& Photo(std::string search, std::string titles = {});
};

struct BusRoute {
    std::string name;
    float mult = 1;          // income
    bool intercity = false;  // only for buses of 40 seats and more

    BusRoute(std::string n, float m, bool ic = false);
};

// An odd job.
struct Job {
    std::string name, desc;
    int32_t level = 0;    // player level it asks for
    int32_t seconds = 0;  // length of the shift
    int32_t xp = 0;
    int64_t pay = 0;
    int32_t icon = 0;
    Engine::Color color;
    std::string cat;  // driving licence it asks for: "C", "D", "CE" or none

    Job(std::string n, std::string d, int32_t lvl, int64_t pay, int32_t sec, int32_t xp,
        std::string_view col);
    Job& Cat(std::string c);
};

struct GarageLevel {
    std::string name, desc;
    int32_t slots = 0;
    int64_t price = 0;  // for moving up to this level

    GarageLevel(std::string n, std::string d, int32_t s, int64_t p);
};

// A tool of the player's workshop.
struct Tool {
    std::string name, desc;
    int64_t price = 0;
    int32_t garageReq = 0;  // garage level it asks for

    Tool(std::string n, std::string d, int64_t p, int32_t g);
};

// A piece of work on a car in the player's own workshop.
struct WorkOp {
    std::string name, desc;
    int32_t tool = -1;  // row of Data::Tools, -1 for none
    float gain = 0;     // condition it adds
    float cap = 0;      // condition it can reach
    float costPct = 0;  // of the car's fair price
    int32_t seconds = 0;
    bool chip = false;      // chip tuning instead of a repair
    int32_t everyKm = 0;    // may be repeated after so many kilometres (0: no such rule)
    int32_t needKm = 0;     // needed from this mileage on (0: no such rule) ...
    float days = 0;         // may also be repeated after so many game days (0: no such rule)
    float belowCond = 101;  // ... or below this condition
    std::string notNeeded;  // the refusal when it is not needed

    WorkOp(std::string n, std::string d, int32_t tool, float gain, float cap, float costPct, int32_t sec,
           bool chip = false);
    WorkOp& Rule(int32_t everyKm, float days = 0, int32_t needKm = 0, float belowCond = 101,
                 std::string notNeeded = {});
};

// A service of the public service station.
struct StoService {
    std::string name, desc;
    float gain = 0, cap = 0;  // condition it adds and can reach
    float pctPerPoint = 0;    // price of a point of condition, as a share of the car's fair price
    int32_t seconds = 0;      // relative duration

    StoService(std::string n, std::string d, float g, float cap, float pct, int32_t s);
};

namespace Data {

inline constexpr int32_t ThisYear = 2026;  // in the game

using Texts = std::vector<std::string>;
template <class Value>
using Named = std::vector<std::pair<std::string, Value>>;

// Locations
const std::vector<Region>& Regions();
const std::vector<float>& PropCoef();               // property prices of each location against Moscow's
const std::vector<std::array<float, 2>>& RegGeo();  // longitude and latitude of each location

// Cars. Players' own designs follow the built-in rows and are added while the game runs, on the main thread;
// rows never move in memory.
const std::deque<CarModel>& Cars();
int32_t AddCar(CarModel design);  // its index

inline constexpr int32_t GoldFrom = 218, GoldTo = 225;  // gold editions
inline constexpr int32_t MotoFrom = 226, MotoTo = 240;  // motorcycles and quads
inline constexpr const char* NivaSilverName = "Lada Niva Legend «Серебряная»";
inline constexpr const char* NivaGoldName = "Lada Niva Legend «Золотая» VIP";
inline constexpr const char* Bmw3SilverName = "BMW 3 серии «Серебряная»";
inline constexpr const char* Bmw3GoldName = "BMW 3 серии «Золотая» VIP";

// Real estate and transport
const std::vector<PropType>& Props();
const Texts& PropCats();
const std::vector<Depot>& Depots();
const std::vector<BusRoute>& BusRoutes();
const Named<float>& CargoShifts();  // shifts of city trucks, with their income factor
const Named<float>& CargoTypes();   // cargoes, with their price factor

// Work and the road
const std::vector<Job>& Jobs();
const Texts& Employers();           // by job
const Named<int64_t>& FineTypes();  // offences, with the fine

// Garage and repairs
const std::vector<GarageLevel>& Garages();
const std::vector<Tool>& Tools();
const std::vector<WorkOp>& Ops();
const std::vector<StoService>& Sto();

// Names and texts of generated people and lots
const Texts& MaleFirst();
const Texts& FemaleFirst();
const Texts& LastNames();  // masculine
const Texts& Nicks();      // sellers of the black market, buyers of plates
const Texts& BotBidders();
const Texts& SellerNotes();
const Texts& DefectsBad();
const Texts& DefectsMid();
const Texts& Streets();

template <class Table>
bool Has(const Table& table, int64_t index) {
    return index >= 0 && index < static_cast<int64_t>(table.size());
}
template <class Table>
const auto& At(const Table& table, int64_t index) {
    return table[static_cast<size_t>(std::clamp<int64_t>(index, 0, static_cast<int64_t>(table.size()) - 1))];
}

}  // namespace Data
