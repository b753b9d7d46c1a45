// Selling to generated buyers, and the talk with them.
#include "Game/Trade/Selling.h"

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CarState.h"
#include "Game/Cars/Odometer.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Player/Reviews.h"
#include "Game/Street/DirtyMoney.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/Tick.h"
#include "Game/Trade/BuyerChat.h"
#include "Game/Trade/Buyers.h"
#include "Game/Trade/Buyout.h"
#include "world.h"

using namespace Game;

namespace {

// Gives each test one car of a known model and its value, and lets it play buyers whose limits it
// sets itself.
class SellingTest : public World {
  protected:
    SellingTest() {
        S->notify138 = true;
        S->cards.clear();  // no cashback
        car = AddCar(93);
        value = Value(*car);
    }
    // NewBuyer makes a whole buyer; the price, the limit and the troll flag are then overwritten
    // so that answers can be foretold. The returned pointer keeps the offer alive after a deal has
    // taken it out of S->offers.
    std::shared_ptr<SaleOffer> Buyer(int64_t price, int64_t most, bool troll = false) {
        auto offer = NewBuyer(*car, price, value, now);
        offer->price = price;
        offer->maxPrice = most;
        offer->troll = troll;
        S->offers.push_back(offer);
        return offer;
    }
    // What the buyer answers, after his moment of typing.
    std::string Ask(SaleOffer& offer, Phrase phrase, int64_t amount = 0) {
        // The answer doesn't come at once: the clock has to move on and TickChats has to run
        // before the last line of the chat is the buyer's.
        Reply(offer, *car, phrase, amount);
        now += 3;
        TickChats(now);
        return offer.chat.back()->text;
    }
    std::shared_ptr<Car> car;
    int64_t value = 0;
};

TEST_F(SellingTest, TheBooksOfASale) {
    // The first sale loses 50'000 and still earns 12 experience, the second gains 1'200'000.
    // Together that is the 1'150'000 checked at the end.
    struct {
        int64_t price, paid;
        int xp;
        const char* note;
    } const sales[] = {{100'000, 150'000, 12, "Убыток: "}, {1'500'000, 300'000, 312, "Прибыль: "}};
    for (auto& sale : sales) {
        SCOPED_TRACE(sale.price);
        auto sold = AddCar();
        // The cost is split in two, so the profit is right only if the money put into the car
        // counts as well as its price.
        sold->paid = sale.paid - 1000;
        sold->invested = 1000;
        const int64_t account = S->account, xp = S->xp, profit = sale.price - sale.paid;
        SellCar(*sold, sale.price, false, "Госвыкуп");
        // Repeats a sale, as a double tap would. The pointer keeps the car readable, but neither
        // the balance nor the statistics may count it twice.
        SellCar(*sold, sale.price, false, "Госвыкуп");  // it is gone
        EXPECT_EQ(S->account, account + sale.price);
        EXPECT_EQ(S->xp, xp + sale.xp);
        EXPECT_EQ(S->txns[0]->title, "Госвыкуп: " + CarName(*sold));
        EXPECT_TRUE(std::ranges::any_of(S->notes, [&](auto& n) {
            return n->text == CarName(*sold) + " за " + Fmt::Rub(sale.price) + ". " + sale.note +
                                  Fmt::Rub(std::abs(profit));
        }));
    }
    EXPECT_EQ(S->statSold, 2);
    EXPECT_EQ(S->statProfit, 1'150'000);
}

TEST_F(SellingTest, WhatACarBringsIsWhatSomebodyPays) {
    EXPECT_EQ(Brings(*car), value);
    // The value raised to so many percent and rounded to thousands.
    const auto dearer = [&](int64_t percent) { return Data::RoundTo(value * percent / 100, 1000); };
    // A car imported a second ago brings 12 percent more; after four days that is over.
    car->importedAt = now - 1;
    EXPECT_EQ(Brings(*car), dearer(112));
    car->importedAt = now - 4 * 86400;
    EXPECT_EQ(Brings(*car), value);
    // The type of a property is its place in the table, so it is looked up by name and turned into
    // an index.
    const auto showroom = std::ranges::find(Data::Props(), "Помещение под автосалон", &PropType::name);
    const auto type = static_cast<int32_t>(showroom - Data::Props().begin());
    S->props.push_back(std::make_shared<Prop>(Prop{.type = type, .region = S->region}));
    EXPECT_EQ(Brings(*car), dearer(106));
    // The value is taken anew here, after the car has changed its region.
    car->region = S->region + 1;
    EXPECT_EQ(Brings(*car), Value(*car)) << "in another city than his showroom";
    S->props.clear();
    auto dealers = AddCar(93);
    dealers->dealer = true;
    // Extras worth far more than the car itself: the promise must then still be what a buyer of a
    // dealer's car would pay at most.
    dealers->modsValue = 2 * M(*dealers).p1;
    EXPECT_EQ(Brings(*dealers), Buyers::Most(*dealers, Buyers::Worth(*dealers, true, now)));

    S->account = 100'000'000;
    // The wreck at the end is paid for in cash, and from zero that sum can be compared directly.
    S->cash = 0;
    auto truck = AddCar(72);
    truck->paid = 200'000;
    // Read before the sale, since the promise has to be made while he still has the car.
    int64_t brings = Brings(*truck), account = S->account;
    EXPECT_EQ(Dump(*truck, false), "");
    EXPECT_EQ(S->account, account + brings);

    for (const int32_t title : {Car::NoTitle, Car::Forged}) {
        auto stolen = AddCar(93);
        stolen->stolen = true;
        stolen->pts = title;
        brings = Brings(*stolen), account = S->account;
        // What he would earn by going on: the promise less what he has put in.
        const int64_t promised = brings - stolen->invested;
        EXPECT_EQ(Legalize(*stolen), "");
        // The fee is the gap between the value and the promise: for a car worth 1'000'000 that
        // promises 700'000 it has to be 300'000.
        EXPECT_EQ(S->account + Value(*stolen), account + brings) << title;
        // The fee is now part of the money put in, and the promise has risen by as much.
        EXPECT_EQ(Brings(*stolen) - stolen->invested, promised) << "the same profit as before";
    }
    auto wreck = AddCar();
    wreck->cond = 5;
    wreck->stolen = true;
    wreck->pts = Car::NoTitle;
    // Here the papers cost more than the car is worth, so the promise must be what Chop pays.
    ASSERT_LT(Value(*wreck), LegalFee(*wreck)) << "nobody makes it legal";
    brings = Brings(*wreck);
    EXPECT_EQ(Chop(*wreck), "");
    EXPECT_EQ(S->cash, brings);
}

// Prices are named in thousands: the step must not lie just below the named one.
TEST_F(SellingTest, WhoAsksLessSellsSooner) {
    // Round and uneven sums, small and huge. At 11'000 a rise of 6 percent asks 11'660, less than
    // a thousand more, and must already lower the chance.
    for (int64_t worth : {11'000, 301'000, 305'000, 309'000, 323'310, 1'234'567, 500'001'001}) {
        const int64_t market = Data::RoundTo(worth, 1000), less = Data::RoundTo(market * 9 / 10, 1000);
        EXPECT_GT(Buyers::Chance(less, worth), Buyers::Chance(market, worth)) << worth;
        EXPECT_GT(Buyers::Chance(market, worth), Buyers::Chance(worth * 106 / 100, worth)) << worth;
    }
}

TEST_F(SellingTest, OnlyAFreeCarIsListed) {
    EXPECT_EQ(ListCar(*car, 0), "Введите сумму");
    // Theft is refused before the car is listed, so clearing the flag is enough for the next call
    // to pass.
    car->stolen = true;
    EXPECT_EQ(ListCar(*car, value), "Машина в угоне — только разборка на Чёрном рынке");
    car->stolen = false;
    EXPECT_EQ(ListCar(*car, value), "");
    EXPECT_EQ(ListCar(*car, value), "Машина занята");
    // Taking the car off the market has to send its waiting buyers away too.
    Buyer(value, value);
    Unlist(*car);
    EXPECT_EQ(car->state, CarState::Idle);
    EXPECT_TRUE(S->offers.empty());
}

TEST_F(SellingTest, TheCheaperTheMoreBuyersCome) {
    // The chance of a buyer at each due moment: at the full value 0.75, so about 1500 of 2000
    // tries. The margin of 100 is more than four standard deviations even there.
    struct {
        double ask;  // against the value
        double chance;
    } const prices[] = {{0.9, 0.95}, {1.0, 0.75}, {1.1, 0.45}, {1.2, 0.18}, {1.5, 0.03}};
    for (auto& price : prices) {
        SCOPED_TRACE(price.ask);
        int came = 0;
        for (int i = 0; i < 2000; i++) {
            // Buyers who stay would fill the places and stop new ones from coming.
            S->offers.clear();
            car->askPrice = int64_t(price.ask * double(value));
            // Makes the next buyer due at this very moment; otherwise the tick would have nothing
            // to draw.
            car->nextOfferAt = now;
            TickMarket(*car, now);
            if (S->offers.empty()) continue;
            came++;
            const auto& offer = *S->offers[0];
            const double share = double(offer.price) / double(value);
            // The two kinds are told apart by their offers: a troll names a quarter to a half of
            // the value, an honest buyer stays near it and at most 5'000 above the asking price.
            if (offer.troll)
                EXPECT_TRUE(share > 0.24 && share < 0.51) << share;
            else
                EXPECT_TRUE(share > 0.83 && share < 1.07 && offer.price <= car->askPrice + 5000) << share;
            // The first message must not give a troll away.
            EXPECT_EQ(offer.chat[0]->text.find("😏"), std::string::npos);
        }
        EXPECT_NEAR(came, 2000 * price.chance, 100);
    }
    S->offers.clear();
    // With three buyers waiting no fourth comes, however long it takes, while the views go on
    // growing.
    for (int i = 0; i < 3; i++) Buyer(value, value);
    car->nextOfferAt = now;
    const int32_t views = car->views;
    for (int i = 0; i < 500; i++) TickMarket(*car, now += 40);
    EXPECT_EQ(S->offers.size(), 3u);
    EXPECT_GT(car->views, views);
}

TEST_F(SellingTest, BuyersAnswerByWhatTheyCanPay) {
    car->askPrice = 500'000;
    const auto rub = [](int64_t sum) { return Fmt::Rub(sum); };
    // Each buyer opens with 290'000. Final holds him to the asking price, Agree takes his own
    // offer. If he has 450'200 and is asked for 480'000, he names 450'000 and the talk stays open
    // at stage 0.
    struct {
        int64_t most;
        Phrase phrase;
        int64_t amount;
        std::string answer;
        int32_t stage;
        int64_t price;
    } const talks[] = {
        {500'000, Phrase::Final, 0, "Ладно, согласен. Когда можно подъехать посмотреть?", 2, 500'000},
        {450'000, Phrase::MyPrice, 450'000, "По рукам! Давайте договоримся об осмотре.", 2, 450'000},
        {450'200, Phrase::MyPrice, 480'000, "Чуть дорого. Давайте " + rub(450'000) + " — и я ваш.", 0,
         450'000},
        {300'000, Phrase::Bargain, 0, "Могу предложить " + rub(300'000) + ". Деньги сразу.", 0, 300'000},
        {300'000, Phrase::Agree, 0, "Супер! Тогда договоримся об осмотре.", 2, 290'000},
        {300'000, Phrase::Praise, 0, "Понял, спасибо. Предлагаю " + rub(290'000) + ".", 0, 290'000},
    };
    for (auto& talk : talks) {
        SCOPED_TRACE(talk.answer);
        auto offer = Buyer(290'000, talk.most);
        EXPECT_EQ(Ask(*offer, talk.phrase, talk.amount), talk.answer);
        EXPECT_EQ(offer->stage, talk.stage);
        EXPECT_EQ(offer->price, talk.price);
    }
    // Asked for more, a troll goes down instead, from 100'000 to 84'000.
    auto troll = Buyer(100'000, 105'400, true);
    EXPECT_EQ(Ask(*troll, Phrase::Bargain), "Ну тогда " + rub(84'000) + " и по рукам");
    Reply(*troll, *car, Phrase::Agree);
    const size_t lines = troll->chat.size();
    // While an answer is due, another phrase is dropped and adds no line.
    Reply(*troll, *car, Phrase::Final);  // he is still typing
    EXPECT_EQ(troll->chat.size(), lines);
    now += 3;
    TickChats(now);
    // The troll agreed but never comes: the car stays and only his offer goes.
    EXPECT_EQ(Meet(*troll, *car), "Покупатель не приехал и заблокировал вас. Классика троллинга.");
    EXPECT_EQ(S->cars.size(), 1u);
    EXPECT_FALSE(Has(S->offers, *troll));
}

TEST_F(SellingTest, AMeetingEndsInASaleAtTheAgreedPriceOrALittleLess) {
    int haggled = 0;
    // Whether a buyer haggles at the car is chance, so the meeting is played 300 times and both
    // ways are checked.
    for (int i = 0; i < 300; i++) {
        car = AddCar(93);
        auto offer = Buyer(400'000, 400'000);
        // Without an agreement the call changes nothing, and the same offer can still be used
        // below.
        EXPECT_EQ(Meet(*offer, *car), "");  // not agreed yet
        offer->stage = Agreed;
        const int64_t account = S->account;
        auto outcome = Meet(*offer, *car);
        if (offer->stage == Inspecting) {
            haggled++;
            EXPECT_EQ(outcome, "");
            // Accepting the discount sells at pendingPrice, which is never more than 8 percent
            // below the agreed sum: 368'000 of 400'000.
            outcome = InspectionAnswer(*offer, *car, true);
            EXPECT_EQ(S->account, account + offer->pendingPrice);
            EXPECT_GE(offer->pendingPrice, 368'000);
        } else {
            EXPECT_EQ(S->account, account + 400'000);
        }
        EXPECT_FALSE(Has(S->cars, *car));
        EXPECT_FALSE(Has(S->offers, *offer));
        // Offer and car are both gone from the game, and a late call must not sell again.
        EXPECT_EQ(Meet(*offer, *car), "");
    }
    // About 35 percent of 300 meetings.
    EXPECT_NEAR(haggled, 105, 40);
    // The list stops at 30 reviews, however many cars are sold.
    EXPECT_EQ(S->sellerReviews.size(), 30u);
    EXPECT_EQ(S->bestDeal, 400'000);
}

TEST_F(SellingTest, BuyersMayLookIntoTheHistory) {
    int police = 0, found = 0;
    for (int i = 0; i < 1000; i++) {
        car = AddCar();
        // Odd rounds have a stolen car, even ones a false odometer, so each fault gets 500 tries
        // and never meets the other.
        car->stolen = i % 2;
        car->odoCut = car->stolen ? 0 : 50'000;
        auto offer = Buyer(50'000, 50'000);
        // Starts from zero each time, so that the 20 is what this one deal added.
        S->heat = 0;
        const int64_t account = S->account;
        // False means that the buyer called the police: no money and one star, yet the car is gone
        // all the same.
        const bool sold = FinishDeal(*offer, *car, 50'000);
        EXPECT_FALSE(Has(S->cars, *car));
        const int64_t got = S->account - account;
        if (!sold) {
            police++;
            EXPECT_EQ(got, 0);
            EXPECT_EQ(S->heat, 20);
            // Any other sum means he noticed the odometer and paid a tenth less.
            EXPECT_EQ(S->sellerReviews[0]->stars, 1);
        } else if (got != 50'000) {
            found++;
            EXPECT_EQ(got, 45'000);
            EXPECT_EQ(S->sellerReviews[0]->stars, 2);
        }
    }
    // Two in five of the stolen cars and one in five of the false odometers.
    EXPECT_NEAR(police, 200, 45);
    EXPECT_NEAR(found, 100, 35);
}

// Else he takes another phone, whose copy of the game still has the car, and has better luck there.
TEST_F(SellingTest, WhatABuyerFindsOrRefusesFollowsToTheServerSoon) {
    int uploads = 0;
    Hooks::UploadOutcome = [&] { uploads++; };
    // Each case runs just once, with the draw left to chance, and still expects an exact count. So
    // the upload has to follow a lucky draw as well as a bad one.
    const struct {
        const char* what;
        std::function<void(SaleOffer&)> happens;
        int uploads;
    } cases[] = {
        {"an honest sale", [&](auto& offer) { FinishDeal(offer, *car, 50'000); }, 0},
        {"a stolen car", [&](auto& offer) { car->stolen = true, FinishDeal(offer, *car, 50'000); }, 1},
        {"a false odometer", [&](auto& offer) { car->odoCut = 50'000, FinishDeal(offer, *car, 50'000); }, 1},
        {"no discount", [&](auto& offer) { offer.stage = Inspecting, InspectionAnswer(offer, *car, false); },
         1},
    };
    for (auto& [what, happens, expected] : cases) {
        // A new car each time, so that a theft or a false odometer doesn't carry over into the
        // next case.
        car = AddCar();
        uploads = 0;
        happens(*Buyer(50'000, 50'000));
        EXPECT_EQ(uploads, expected) << what;
    }
    // The hook refers to the local counter and has to be replaced before that is gone.
    Hooks::UploadOutcome = [] {};
}

TEST_F(SellingTest, TheOdometerGoesBackForAFee) {
    // The wish is rounded down to thousands, 50'999 to 50'000, but 100'000 goes no lower than
    // 20'000 and 150'000 no lower than 30'000. At least 1'000 stays, so a car with 900 can't be
    // turned back at all.
    struct {
        int32_t km, to, result;  // 0: refused
    } const cases[] = {{4000, 500, 1000},         {150'000, 29'999, 30'000}, {100'000, 12'345, 20'000},
                       {100'000, 50'999, 50'000}, {100'000, 100'000, 0},     {900, 0, 0}};
    for (auto& c : cases) {
        SCOPED_TRACE(c.to);
        car->mileage = c.km;
        car->odoCut = car->realMileage = 0;
        S->account = 10'000'000;
        // The forecast is asked for before the change and compared with the real factor after it.
        const double after = OdoKAfter(*car, c.result);
        const auto why = Rollback(*car, c.to);
        EXPECT_EQ(why, c.result ? "" : "Новый пробег должен быть меньше текущего");
        EXPECT_EQ(car->mileage, c.result ? c.result : c.km);
        // A refusal costs nothing.
        EXPECT_EQ(S->account < 10'000'000, c.result > 0);
        if (!c.result) continue;
        EXPECT_EQ(car->realMileage, c.km);
        // The cut and the shown mileage add up to the real one.
        EXPECT_EQ(car->odoCut, c.km - c.result);
        EXPECT_EQ(OdoK(*car), after);
        EXPECT_LE(after, 1.096);
    }
}

TEST_F(SellingTest, ReviewsStayTheSame) {
    auto same = [](const Review& a, const Review& b) {
        return a.author == b.author && a.text == b.text && a.stars == b.stars && a.ago == b.ago;
    };
    int four = 0;
    // Reviews are made up from the seed each time they are asked for, so equal arguments must give
    // equal lists. The largest seed also tries the arithmetic at its edge.
    for (int kind = 0; kind < 7; kind++)
        for (int32_t seed : {0, 77, INT32_MAX}) {
            const auto list = Reviews::For(ReviewKind(kind), seed, 5, 30);
            const auto two = Reviews::For(ReviewKind(kind), seed, 3, 2);
            // Two neighbours with the same words would look made up.
            EXPECT_NE(two[0].text, two[1].text);
            EXPECT_TRUE(std::ranges::equal(list, Reviews::For(ReviewKind(kind), seed, 5, 30), same));
            EXPECT_TRUE(std::ranges::is_sorted(list, {}, &Review::ago));
            for (auto& review : list) {
                EXPECT_GE(review.stars, 4);
                four += review.stars == 4;
            }
        }
    // Some have four stars, so the list isn't all fives.
    EXPECT_GT(four, 0);
}

}  // namespace
