// The showroom's customers. They know what a car is worth: the dearer it is sold, the fewer come, and of two
// dealers with the same car the cheaper one sees more of them. Of a brand's own designs they want one above all.
#include <algorithm>
#include <cmath>
#include <map>

#include "Game/Trade/Buyers.h"
#include "server/Brand/Brands.h"

namespace Server {
namespace {

// What customers spend on one model in an hour when it costs what it is worth: cheap cars sell by the dozen.
constexpr double HourlySpending = 40'000'000;
constexpr double FurtherDesign = 0.1;  // of that goes to each design of a brand beside its main one
constexpr double Dearest = 1.3;        // times its worth: nobody pays more
constexpr int64_t LongestAbsence = 6 * 3600, ServedEvery = 60;  // seconds
constexpr int64_t FewestServed = 5;  // brands in a step; with many so that each comes in time

double Ratio(const NBModel& model) {
    return model.value > 0 ? static_cast<double>(model.price) / static_cast<double>(model.value) : Dearest;
}
// 1 at its worth, 0 at the dearest
double Wish(const NBModel& model) { return std::max(0.0, (Dearest - Ratio(model)) / (Dearest - 1)); }

// A resold model at its lowest price: all of it goes.
bool Bargain(const NBModel& model) {
    return model.baseModel >= 0 && model.price <= model.value * Game::Buyers::LeastResold / 100;
}

// How strongly all dealers of a model of the showroom draw customers, worked out once for each model: there
// may be hundreds of them.
using Pulls = std::map<int32_t, double>;
double PullOfAll(Call& call, int32_t baseModel, Pulls& known) {
    const auto [place, isNew] = known.try_emplace(baseModel);
    if (isNew)
        place->second =
            call.db
                .Find(
                    "SELECT total(max(0.01, 1.01 - price * 1.0 / max(1, value))) FROM brand_models "
                    "WHERE baseModel = ? AND stock > 0 AND onSale = 1",
                    baseModel)
                .Real(0);
    return place->second;
}

// The share that this dealer gets of those who want a model that others offer too
double Share(Call& call, const NBModel& model, Pulls& known) {
    if (model.baseModel < 0) return 1;
    const double own = std::max(0.01, 1.01 - static_cast<double>(model.price) /
                                                 static_cast<double>(std::max<int64_t>(1, model.value)));
    return own / std::max(own, PullOfAll(call, model.baseModel, known));
}

double Customers(Call& call, const NBModel& model, double spending, Pulls& known) {
    return spending / static_cast<double>(std::max<int64_t>(1, model.value)) * Wish(model) *
           Share(call, model, known);
}

// Those who wait for a car that was sold out leave as well when it has become too dear.
bool ForSale(const NBModel& model) {
    return model.onSale && model.stock > 0 && model.price > 0 && Wish(model) > 0;
}

// Of the brand's own designs that customers can have now, the one that earns its owner most while they spend so
// much on it: in any other order a small change of one price could cost him the customers of his other designs.
// 0: it has none.
int64_t MainDesign(Call& call, const std::vector<NBModel>& models, double spending, Pulls& known) {
    const auto profit = [&](const NBModel& model) {
        return std::min<double>(model.stock, Customers(call, model, spending, known)) *
               static_cast<double>(model.price - model.cost);
    };
    const NBModel* main = nullptr;
    for (auto& model : models)
        if (model.baseModel < 0 && ForSale(model) && (!main || profit(model) > profit(*main))) main = &model;
    return main ? main->id : 0;
}

// Sells to those who come to spend so much; who comes only in part comes next time.
int32_t ServeModel(Call& call, const Brand& brand, const NBModel& model, double spending, Pulls& known,
                   int64_t& earned) {
    int32_t sold = model.stock;
    if (!Bargain(model)) {
        const double before = call.db.Find("SELECT waiting FROM brand_models WHERE id = ?", model.id).Real(0);
        const double here = before + Customers(call, model, spending, known);
        sold = static_cast<int32_t>(std::min<double>(model.stock, std::floor(here)));
        call.db.Run("UPDATE brand_models SET waiting = ? WHERE id = ?", std::min(here - sold, 1.0), model.id);
    }
    if (sold > 0) earned += Sell(call, brand, model, sold);
    return sold;
}

Rush Serve(Call& call, const Brand& brand, int64_t seconds, Pulls& known) {
    Rush rush;
    const auto models = ModelsOf(call, brand.id);
    const double most = HourlySpending * static_cast<double>(seconds) / 3600;
    const int64_t mainDesign = MainDesign(call, models, most, known);
    for (auto& model : models) {
        if (!ForSale(model)) continue;
        const bool further = model.baseModel < 0 && model.id != mainDesign;
        rush.sold +=
            ServeModel(call, brand, model, further ? most * FurtherDesign : most, known, rush.earned);
    }
    return rush;
}

}  // namespace

int64_t Sell(Call& call, const Brand& brand, const NBModel& model, int32_t count) {
    const int64_t revenue = model.price * count, profit = revenue - model.cost * count;
    const bool taxed = profit > 0 && Card(call, brand.owner).vipUntil <= call.now;
    const int64_t paid = revenue - (taxed ? profit * CustomCars::ProfitTax / 100 : 0);
    call.db.Run("UPDATE brand_models SET stock = stock - ?1, sold = sold + ?1 WHERE id = ?2", count,
                model.id);
    call.db.Run("UPDATE brands SET revenue = min(revenue + ?1, ?4), soldAll = soldAll + ?2 WHERE id = ?3",
                revenue, count, brand.id, MostMoney);
    DeliverMore(call, brand.owner, "Продажа: машины «" + brand.name + "»", paid, brand.id);
    return paid;
}

Rush Hurry(Call& call, const Brand& brand) {
    if (brand.rushAt + HurryPause > call.now) throw Refuse("Покупатели уже были — попробуйте позже");
    call.db.Run("UPDATE brands SET rushAt = ? WHERE id = ?", call.now, brand.id);
    Pulls pulls;
    return Serve(call, brand, HurriedBy, pulls);
}

// Some brands in each step: all others on the server wait while it lasts.
void ServeCustomers(Call& call) {
    const int64_t all = call.db.Find("SELECT count(*) FROM brands WHERE owner > 0").Number(0);
    std::vector<std::pair<Brand, int64_t>> due;  // and since when customers have been on their way
    for (auto row = call.db.Find("SELECT id, owner, name, served FROM brands WHERE owner > 0 AND served <= ? "
                                 "ORDER BY served LIMIT ?",
                                 call.now - ServedEvery, std::max(FewestServed, 2 * all / ServedEvery));
         row; row.Next())
        due.push_back({{.id = row.Number(0), .owner = row.Number(1), .name = row.Text(2)}, row.Number(3)});
    Pulls pulls;
    for (auto& [brand, served] : due) {
        const int64_t since = served ? served : call.now;  // a new one
        call.db.Run("UPDATE brands SET served = ? WHERE id = ?", call.now, brand.id);
        Serve(call, brand, std::clamp<int64_t>(call.now - since, 0, LongestAbsence), pulls);
    }
}

}  // namespace Server
