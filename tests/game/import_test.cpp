// Cars from abroad: the same offers for everybody, a journey, and customs.
#include "Game/Trade/Import.h"

#include "Engine/Json.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Player/Life.h"
#include "Game/Time/Tick.h"
#include "world.h"

using namespace Game;

namespace {

class ImportTest : public World {
  protected:
    // Money and garage places are plentiful, so a refusal in a test comes from the rule it sets
    // up.
    ImportTest() {
        S->cards.clear();
        S->notify138 = true;
        S->account = 1'000'000'000;
        S->garage = 5;
    }
    // Buys the first car of a market and waits until it stands at customs.
    std::shared_ptr<ImportOrder> Bring(int32_t market = 1, int32_t method = 1) {
        // EXPECT and not ASSERT, because a fatal assertion can only return from a function without
        // a result.
        EXPECT_EQ(Import::Buy(Import::Offers(market).at(0), method), "");
        auto order = S->imports.back();
        now = order->arriveAt;
        Import::Tick(now);
        return order;
    }
};

// Joins the facts of every offer into one string, so that two lists compare in one step. The real
// mileage and condition are included; conditions are cut to hundredths, so a smaller difference
// does not show.
std::string Seen(const std::vector<Import::Offer>& offers) {
    std::string seen;
    for (auto& o : offers)
        for (int64_t fact :
             {int64_t(o.id), int64_t(o.model), int64_t(o.year), int64_t(o.color), int64_t(o.mileage),
              int64_t(o.realMileage), int64_t(o.cond * 100), int64_t(o.realCond * 100), o.lot})
            seen += std::to_string(fact) + " ";
    return seen;
}

TEST_F(ImportTest, AllPlayersOfARegionSeeTheSameOffersForAnHour) {
    // A whole multiple of 3600 starts exactly on the hour: 3599 seconds later the list still
    // holds, and one second more replaces it.
    now = 3600 * 500'000.0;
    const auto seen = Seen(Import::Offers(2));
    // Reseeding the game's generator must leave the offers alone, otherwise players would see
    // different lists.
    R = Engine::Random(5);
    now += 3599;
    EXPECT_EQ(Seen(Import::Offers(2)), seen);
    EXPECT_NEAR(Import::NextLotsIn(), 1, 0.01);
    S->region = 7;
    EXPECT_NE(Seen(Import::Offers(2)), seen);
    // Back in the first region, so the next difference can come only from the new hour.
    S->region = 0;
    now += 1;
    EXPECT_NE(Seen(Import::Offers(2)), seen);

    for (int hour = 0; hour < 300; hour++, now += 3600)
        for (int32_t market = 0; market < 4; market++) {
            const auto offers = Import::Offers(market);
            ASSERT_EQ(offers.size(), 6u);
            for (auto& offer : offers) {
                const auto& model = Data::Cars()[size_t(offer.model)];
                EXPECT_TRUE(std::ranges::count(Import::Markets()[size_t(market)].origins, model.origin))
                    << model.name;
                EXPECT_TRUE(offer.year >= model.y0 && offer.year <= model.y1) << model.name;
                // A listing may flatter the car but never run it down: condition is shown no worse
                // and mileage no higher than the truth.
                EXPECT_GE(offer.cond, offer.realCond);
                EXPECT_LE(offer.mileage, offer.realMileage);
                EXPECT_GT(offer.lot, 0);
                // For a car worth 1'000'000 the lot must stay under 720'000 + 10'000 = 730'000.
                EXPECT_LT(offer.lot, offer.valueRu * 72 / 100 + 10'000);
            }
        }
}

TEST_F(ImportTest, ACarIsBoughtOnceTravelsAndIsClearedOnce) {
    const auto offer = Import::Offers(1)[0];
    const int64_t before = S->account;
    EXPECT_EQ(Import::BuyReport(offer), "");
    // A second request for the same report succeeds without another charge, as the account below
    // shows.
    EXPECT_EQ(Import::BuyReport(offer), "");
    EXPECT_EQ(S->account, before - Import::ReportPrice(offer));
    ASSERT_EQ(Import::Buy(offer, 1), "");
    EXPECT_EQ(Import::Buy(offer, 0), "Этот лот уже купили");
    EXPECT_EQ(Import::Offers(1).size(), 5u);

    // This copy of the shared pointer keeps the order alive for the checks after clearing,
    // whatever happens to the list.
    const auto order = S->imports.at(0);
    EXPECT_TRUE(order->report);
    EXPECT_EQ(S->account, before - Import::ReportPrice(offer) - offer.lot - order->ship);
    EXPECT_EQ(Import::Clear(*order, false), "Машина ещё в пути");
    EXPECT_TRUE(Import::Skip(*order, 600));
    EXPECT_NEAR(order->arriveAt - now, 18 * 60, 1);

    now += 5 * 86400;  // the phone was off
    S->notes.clear();
    // Two ticks after a long absence must still leave a single arrival note.
    Tick();
    Tick();
    EXPECT_EQ(order->stage, Import::AtCustoms);
    EXPECT_FALSE(Import::Skip(*order, 600)) << "an advert that came too late";
    EXPECT_EQ(std::ranges::count(S->notes, "Машина на таможне", &Note::title), 1);

    const int64_t atCustoms = S->account;
    EXPECT_EQ(Import::Clear(*order, false), "");
    // A cleared order is no longer at customs, so it gets the same refusal as one still on the
    // road, and the account is charged once.
    EXPECT_EQ(Import::Clear(*order, false), "Машина ещё в пути");
    EXPECT_EQ(S->account, atCustoms - Import::CustomsTotal(*order));
    EXPECT_EQ(S->statBought, 1);
    ASSERT_EQ(S->cars.size(), 1u);
    const auto& car = *S->cars[0];
    EXPECT_EQ(car.mileage, offer.realMileage);
    EXPECT_FLOAT_EQ(car.cond, order->realCond);
    // The price of the report is not part of what the car cost.
    EXPECT_EQ(car.paid, offer.lot + order->ship + Import::CustomsTotal(*order));
    EXPECT_TRUE(Import::Fresh(car, now));
    now += 3 * 86400;
    EXPECT_FALSE(Import::Fresh(car, now));
}

TEST_F(ImportTest, WhoBuysReadsWhenTheCarReallyComes) {
    bool visaRefused = false;
    for (int i = 0; i < 60; i++, now += 3600) {
        // Emptying the list keeps the limit on simultaneous journeys out of the way over 60
        // purchases.
        S->imports.clear();
        ASSERT_EQ(Import::Buy(Import::Offers(0)[0], 1), "");
        // A note on the order marks the delayed journey, 27 minutes instead of 12. The check after
        // the loop makes sure that this case really came up.
        const bool late = !S->imports[0]->note.empty();
        visaRefused |= late;
        EXPECT_TRUE(LastNote().ends_with(late ? "будет через 27 мин" : "будет через 12 мин")) << LastNote();
    }
    EXPECT_TRUE(visaRefused);
}

TEST_F(ImportTest, ThreeTravelAtOnceAndEachNeedsAPlace) {
    while (FreeSlots() > 2) AddCar();
    // Cars on their way take garage places too: two orders use up the two free ones and the third
    // is refused. With the garage emptied the third passes, and the fourth meets the limit of
    // three.
    EXPECT_EQ(Import::Buy(Import::Offers(0)[0], 0), "");
    EXPECT_EQ(Import::Buy(Import::Offers(0)[0], 0), "");
    EXPECT_TRUE(Import::Buy(Import::Offers(0)[0], 0).starts_with("В гараже нет места"));
    S->cars.clear();
    EXPECT_EQ(Import::Buy(Import::Offers(0)[0], 0), "");
    EXPECT_EQ(Import::Buy(Import::Offers(0)[0], 0), "Не больше 3 машин в пути одновременно");
}

TEST_F(ImportTest, ABribeIsPaidInCashAndOneOfficerInFiveIsHonest) {
    int honest = 0;
    for (int i = 0; i < 200; i++) {
        // Heat starts each round at zero, so exactly 25 afterwards tells that the officer was
        // honest.
        S->heat = 0;
        S->cars.clear();
        const auto order = Bring(i % 4);
        const int64_t bribe = Import::BribeCash(*order), fine = Import::BribeFine(*order);
        // One rouble short is refused, and the order must stay open for the second attempt.
        S->cash = bribe - 1;
        ASSERT_TRUE(Import::Clear(*order, true).starts_with("Нужны наличные"));
        S->cash = bribe + 500;
        // All but 500 of the cash is dirty. Once the bribe is paid only 500 remains, so the dirty
        // share has to shrink with it.
        S->dirtyCash = bribe;
        const bool poor = i % 2;
        S->account = poor ? 0 : 1'000'000'000;
        // Fines pile up over the rounds, so only the growth in this one is compared.
        const auto fines = S->fines.size();
        ASSERT_EQ(Import::Clear(*order, true), "");
        EXPECT_LE(S->dirtyCash, S->cash) << "clean money paid in later would count as dirty";
        const bool caught = S->heat == 25;
        if (!poor) EXPECT_EQ(S->account, 1'000'000'000 - (caught ? fine : 0));
        honest += caught;
        EXPECT_EQ(S->fines.size() - fines, size_t(caught && poor)) << "what he cannot pay he owes";
        EXPECT_EQ(S->cars.size(), 1u);
        // The next round buys its car from this account, which a poor round left at zero.
        S->account = 1'000'000'000;
        now += 3600;
    }
    // One in five of 200 is 40; the wide bounds leave room for chance.
    EXPECT_GT(honest, 15);
    EXPECT_LT(honest, 75);
}

TEST_F(ImportTest, WhatADamagedSaveHoldsDoesNoHarm) {
    for (
        auto* text :
        {R"({"id":1,"market":9,"method":-1,"model":-7,"year":0,"color":99,"arriveAt":32500000000,"lot":-5,"duty":-9})",
         R"({"id":2,"market":-9,"method":77,"model":99999,"year":9999,"color":-1,"arriveAt":-1,"realCond":-50,"util":-1})"}) {
        S->imports.push_back(std::make_shared<ImportOrder>(*Engine::Json::Read<ImportOrder>(text)));
        const auto order = S->imports.back();
        // The first tick pulls the far arrival in to a usual one, and the second, two hours later,
        // brings the car to customs.
        Import::Tick(now);
        now += 2 * 3600;
        Import::Tick(now);
        EXPECT_EQ(order->stage, Import::AtCustoms)
            << "an arrival in the year 3000 comes within the usual time";
        // Negative duty and util count as nothing, so only the fixed fee is left.
        EXPECT_EQ(Import::CustomsTotal(*order), Import::PtsFee);
        EXPECT_EQ(Import::Clear(*order, false), "");
        const auto& car = *S->cars.back();
        const auto& model = M(car);
        EXPECT_TRUE(car.year >= model.y0 && car.year <= model.y1 && car.cond >= 0 && car.paid >= 0);
    }
}

}  // namespace
