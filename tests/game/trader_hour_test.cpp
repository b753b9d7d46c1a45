// A diligent trader's hour: he buys wherever the game sells cars, repairs what is worth it, and always has
// three cars on offer to the market's own buyers. No way of buying may become a money machine.
#include <cstdio>
#include <ranges>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/Workshop.h"
#include "Game/Money/Econ.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Trade/Boxes.h"
#include "Game/Trade/Buyers.h"
#include "Game/Trade/Buyout.h"
#include "Game/Trade/Import.h"
#include "Game/Trade/Lots.h"
#include "Game/Trade/Showroom.h"
#include "world.h"

using namespace Game;

namespace {

// The car as it stands after any work done on it, with `cost` summing up what was paid for both. A
// `fromState` above zero makes Best take that sum and leave the buyers aside.
struct Ware {
    Car car;
    int64_t cost = 0;
    int64_t fromState = 0;  // what it pays at once, if he sells it so
};

class TraderHour : public World {
  protected:
    static constexpr int Listings = 3;
    static constexpr double Hour = 3600;

    // At the service station, as long as it adds more than it costs
    static void Repair(Ware& ware) {
        // The services are tried in the order of the table, each on the car as the ones before
        // left it. One that just earns back its cost is skipped.
        for (auto& service : Data::Sto()) {
            Car better = ware.car;
            better.cond += StoPoints(ware.car, service);
            const int64_t cost = StoCost(ware.car, service);
            if (Value(better) - Value(ware.car) <= cost) continue;
            ware.car = better;
            ware.cost += cost;
        }
    }

    struct Sale {
        // One second by default, so that an empty sale has a rate of 0 instead of dividing by
        // zero.
        double profit = 0, seconds = 1;
        double Rate() const { return profit / seconds; }
    };
    // At the price that brings the most for the time
    Sale Best(const Ware& ware) const {
        // Stays at a profit of 0 when the car is not wanted or no price brings a gain, since only
        // a rate above 0 replaces it. Earned takes that as no sale to the buyers.
        Sale best;
        if (ware.fromState > 0) return {static_cast<double>(ware.fromState - ware.cost), 60};
        if (!Buyers::Want(ware.car)) return best;
        const int64_t worth = Buyers::Worth(ware.car, false, now), most = Buyers::Most(ware.car, worth);
        // Two minutes for each started million of worth: 2,300,000 gives 3 and so 360 seconds.
        // Dividing by the chance turns this into the expected time, so at a chance of 0.5 the same
        // car takes 720.
        const double look = 120 * static_cast<double>(std::max<int64_t>(1, (worth + 999'999) / 1'000'000));
        for (const int64_t percent : {90, 100, 106}) {
            const int64_t price = std::min(most, worth * percent / 100);
            const Sale sale{static_cast<double>(price - ware.cost), look / Buyers::Chance(price, worth)};
            if (sale.Rate() > best.Rate()) best = sale;
        }
        return best;
    }
    // What is worth the most for its time is sold first. `blind`: he learns only afterwards what he has
    // bought.
    double Earned(std::vector<Ware> wares, bool blind) const {
        std::vector<Sale> sales;
        for (auto& ware : wares) {
            // In blind buying a car without a profitable price still has to go, at 90% of its
            // value, and its loss counts. Bought for 500,000 and worth 400,000, it brings 360,000
            // and loses 140,000.
            sales.push_back(Best(ware));
            if (blind && sales.back().profit <= 0)
                sales.back() = {static_cast<double>(Value(ware.car) * 9 / 10 - ware.cost),
                                130};  // be rid of it
        }
        if (!blind) std::ranges::sort(sales, std::greater(), &Sale::Rate);
        // The three listings are pooled into 10,800 seconds of selling, which the cars use up one
        // after another.
        double left = Listings * Hour, earned = 0;
        for (auto& sale : sales) {
            // After the sort nothing better follows, so the rest counts as never bought and its
            // cost is not charged.
            if (!blind && sale.profit <= 0) break;
            // The sale that outlasts the time counts in part: with 1,000 seconds left, one of
            // 4,000 seconds and 200,000 profit adds a quarter, 50,000.
            const double part = std::min(1.0, left / sale.seconds);
            earned += part * sale.profit;
            left -= part * sale.seconds;
            if (left <= 0) break;
        }
        return earned;
    }

    // The bots go up to a part of what a car is worth, and he one step further.
    static std::vector<Ware> Auction(bool cheap) {
        std::vector<Ware> wares;
        for (int i = 0; i < 30; i++) {  // nobody wins more in an hour
            const auto lot = GenLot(0, 300, cheap, false);
            Ware ware{*NewCar(lot->model, lot->year, 0, lot->mileage, lot->cond), lot->botMax + lot->step};
            ware.car.pts = lot->pts;
            ware.car.region = lot->region;
            Repair(ware);
            wares.push_back(ware);
        }
        return wares;
    }
    std::vector<Ware> Imports() const {
        std::vector<Ware> wares;
        for (int32_t market = 0; market < std::ssize(Import::Markets()); market++)
            for (auto& offer : Import::Offers(market)) {
                const auto& way = Import::Markets()[static_cast<size_t>(market)].ways[0];
                // Built with the real condition; the report is paid for in the cost below, so the
                // test runs imports without `blind`.
                Ware ware{*NewCar(offer.model, offer.year, 0, offer.mileage, offer.realCond)};
                ware.car.importedAt = now;
                ware.cost = offer.lot + Import::ShipCost(offer.lot, way) +
                            Import::Duty(offer.lot, offer.year) + Import::Util(offer.year) + Import::PtsFee +
                            Import::ReportPrice(offer);
                Repair(ware);
                wares.push_back(ware);
            }
        return wares;
    }
    std::vector<Ware> Containers() const {
        std::vector<Ware> wares;
        for (int i = 0; i < 18; i++) {
            const auto box = MakeBox(now);
            // The bids follow what a box of this origin is expected to hold, not the car inside,
            // so a single box may bring a gain or a loss. At 2,000,000 and a factor of 0.8 the
            // bots stop at 1,600,000, and he pays one step more.
            const int64_t worth = BoxExpected(box->origin);
            const auto bots =
                static_cast<int64_t>(static_cast<double>(U(0.55f, 0.97f)) * static_cast<double>(worth));
            wares.push_back({*NewFactoryCar(box->model, box->year, 0), bots + box->step});
        }
        return wares;
    }
    static std::vector<Ware> Dealer() {
        std::vector<Ware> wares;
        for (const int32_t model : ShowroomModels()) {
            Ware ware{*NewFactoryCar(model, NewestYear(model), 0),
                      Data::Cars()[static_cast<size_t>(model)].p1 * Buyers::LeastResold / 100};
            ware.car.dealer = true;
            wares.push_back(ware);
        }
        return wares;
    }
    static std::vector<Ware> Showroom() {
        std::vector<Ware> wares;
        for (const int32_t model : ShowroomModels())
            wares.push_back(
                {*NewFactoryCar(model, NewestYear(model), 0), ShowroomPrice(model, NewestYear(model))});
        return wares;
    }
    // Bought new where cars are cheap, tuned, and sold where they are dear
    std::vector<Ware> NewToTheState() {
        const auto coef = [](int32_t region) { return RegCoef(region); };
        const auto regions = std::views::iota(0, static_cast<int32_t>(Data::Regions().size()));
        const auto& chip = *std::ranges::find(Data::Ops(), true, &WorkOp::chip);
        const int32_t home = S->region;
        // The region and `vip` are changed for the purchases and must be put back at the end,
        // since later rounds and ways run in the same world.
        S->region = std::ranges::min(regions, {}, coef);
        vip = true;
        std::vector<Ware> wares;
        for (const int32_t model : ShowroomModels()) {
            S->account = Econ::MostMoney;
            EXPECT_EQ(BuyShowroom(model, NewestYear(model), 0), "");
            // The copy must be taken before the list is cleared, and `paid` is what the purchase
            // really cost.
            Ware ware{*S->cars.back(), S->cars.back()->paid};
            S->cars.clear();
            for (; ware.car.stage < 3; ware.car.stage++) ware.car.invested += OpCost(ware.car, chip);
            ware.cost += ware.car.invested;
            ware.car.registered = true;
            ware.car.region = std::ranges::max(regions, {}, coef);
            ware.fromState = DumpPrice(ware.car);
            wares.push_back(ware);
        }
        S->region = home;
        vip = false;
        return wares;
    }
    static std::vector<Ware> Heavy() {
        std::vector<Ware> wares;
        // The counter moves on for ordinary cars too, so it stays the index of the row.
        for (int32_t model = 0; auto& row : Data::Cars()) {
            if (row.kind != CarModel::Ordinary)
                wares.push_back({*NewFactoryCar(model, row.y1, 0), row.p1 / 2});
            model++;
        }
        return wares;
    }
};

TEST_F(TraderHour, IsPaidWorkWhereverHeBuys) {
    // `most` is the highest average an hour may bring. Where `blind` is false Earned drops the
    // losses and cannot fall below 0, so a limit of 0 fails as soon as one hour brings a gain.
    const struct {
        const char* way;
        std::function<std::vector<Ware>()> buy;
        bool blind;
        double most;
    } ways[] = {
        {"auction, a beginner", [] { return Auction(true); }, true, 1.5e6},
        {"auction", [] { return Auction(false); }, true, 25e6},
        {"imports, with reports", [this] { return Imports(); }, false, 25e6},
        {"containers", [this] { return Containers(); }, true, 25e6},
        {"players' dealer", Dealer, false, 0},
        {"showroom", Showroom, false, 0},
        {"showroom, chips, the state", [this] { return NewToTheState(); }, false, 0},
        {"commercial vehicles", Heavy, false, 0},
    };
    S->garage = 5;
    S->level = 100;
    constexpr int hours = 200;
    for (auto& [way, buy, blind, most] : ways) {
        double sum = 0;
        for (int i = 0; i < hours; i++, now += Hour) sum += Earned(buy(), blind);
        std::printf("%-24s %12.0f an hour\n", way, sum / hours);
        EXPECT_LE(sum / hours, most) << way;
    }
}

}  // namespace
