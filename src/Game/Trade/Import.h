// Import: used cars from abroad. Each hour every market has six new offers, the same for all players of a
// region. A bought car travels for some minutes, then waits at customs; only when it is cleared does its
// owner see what he has bought, unless he had paid for the report.
#pragma once
#include <array>

#include "Game/Model.h"

namespace Import {

using Game::Refusal;

struct Way {
    std::string name, hint;
    int32_t minutes = 0;
    float pct = 0;         // of the price abroad
    float risk = 0;        // of an incident
    std::string riskText;  // empty without one
};
struct Market {
    std::string name, sites;
    std::vector<int32_t> origins;  // CarModel::Origin
    std::vector<std::string> cities;
    std::array<Way, 2> ways;
};
const std::vector<Market>& Markets();

struct Offer {
    int32_t id = 0;  // unique for the hour, the market and its place there
    int32_t market = 0, model = 0, year = 0, color = 0;
    int32_t mileage = 0, realMileage = 0;  // as the seller says, and the truth
    float cond = 0, realCond = 0;
    bool trim = false;  // a rare one
    bool accident = false;
    int64_t lot = 0;      // the price abroad
    int64_t valueRu = 0;  // at home, if it is as the seller says
    std::string city;
};
std::vector<Offer> Offers(int32_t market);  // without those already bought
double NextLotsIn();                        // seconds
int64_t ValueOf(int32_t model, int32_t year, float cond, bool trim);

int64_t ReportPrice(const Offer& offer);
bool HasReport(const Offer& offer);
Refusal BuyReport(const Offer& offer);

inline constexpr int64_t PtsFee = 15'000;  // for the vehicle title
int32_t Age(int32_t year);
int64_t Duty(int64_t lot, int32_t year);
int64_t Util(int32_t year);  // the recycling fee
int64_t ShipCost(int64_t lot, const Way& way);

// Orders. What a save holds may be anything: these look at them safely.
enum Stage : int32_t { OnTheWay, AtCustoms, Cleared };
const Market& MarketOf(const ImportOrder& order);
const Way& WayOf(const ImportOrder& order);
std::string NameOf(const ImportOrder& order);  // "Toyota Camry, 2019"
int64_t CustomsTotal(const ImportOrder& order);
int64_t BribeCash(const ImportOrder& order);
int64_t BribeFine(const ImportOrder& order);  // of an officer who is honest
int64_t PaidFor(const ImportOrder& order);    // abroad, with the shipping

Refusal Buy(const Offer& offer, int32_t method);
void Tick(double now);
bool Skip(const ImportOrder& order, double seconds);  // of its journey; false: that is over
Refusal Clear(const ImportOrder& order, bool bribe);

// For three days after its arrival buyers pay more for it.
bool Fresh(const Car& car, double now);

}  // namespace Import
