// Real estate: offers, purchases, mortgages, rent.
#include <set>

#include "Game/Company/RealEstate.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Time/Tick.h"
#include "world.h"

using namespace Game;

namespace {

// These are positions in Data::Props(), so they must follow the order of that table.
enum { Studio = 0, Cottage = 7, BoxFor4 = 12, Showroom = 13, TaxiSite = 14, Depository = 15 };

class RealEstateTest : public World {
  protected:
    // With this much on the account no purchase fails for lack of money, unless a test empties it.
    RealEstateTest() {
        S->cards.clear();  // no cashback
        S->account = 10'000'000'000;
    }
    // Every offer gets a fresh id, from 501 on. Buying the same id twice would be refused as
    // already sold, so tests that buy several objects depend on this.
    Listing Offer(int32_t type, int64_t price = 20'000'000) {
        return {.id = ++lastOffer, .type = type, .region = 1, .floor = 2, .floors = 5, .price = price};
    }
    // Pays in full, so the object carries no pledge. It relies on BuyProp adding the new object at
    // the end of the list.
    std::shared_ptr<Prop> Own(int32_t type) {
        EXPECT_EQ(BuyProp(Offer(type)), "");
        return S->props.back();
    }
    int32_t lastOffer = 500;
};

TEST_F(RealEstateTest, OffersStayForFourDaysAndVanishWhenBought) {
    const auto same = [](const std::vector<Listing>& a, const std::vector<Listing>& b) {
        return std::ranges::equal(a, b, [](auto& x, auto& y) {
            return x.id == y.id && x.price == y.price && x.address == y.address;
        });
    };
    // A day lasts 300 seconds and a set begins on days divisible by four: on day 6 this goes two
    // days on, to day 8. Each round below takes 3 + 1 days, so the next category starts with a new
    // set as well.
    now += 300 * (4 - Day() % 4);  // a new set begins
    for (int32_t category = 0; category < 4; category++) {
        const auto offers = Listings(5, category);
        ASSERT_EQ(offers.size(), 8u);
        for (size_t i = 0; i < offers.size(); i++) {
            auto& offer = offers[i];
            const auto market = static_cast<double>(PropPrice(offer.type, 5));
            EXPECT_EQ(Data::Props()[static_cast<size_t>(offer.type)].cat, category);
            EXPECT_EQ(offer.price % 10'000, 0);
            EXPECT_TRUE(offer.price > market * 0.87 && offer.price < market * 1.15);
            EXPECT_TRUE(i == 0 || offers[i - 1].price <= offer.price);
            EXPECT_TRUE(offer.floor >= 1 && offer.floor <= offer.floors);
        }
        now += 300 * 3;
        EXPECT_TRUE(same(Listings(5, category), offers));
        now += 300;
        EXPECT_FALSE(same(Listings(5, category), offers));
    }
    const auto offer = Listings(5, 2)[3];
    EXPECT_EQ(BuyProp(offer), "");
    // Taken after the first purchase, so it shows that the refused second one costs nothing.
    const int64_t money = Money();
    EXPECT_EQ(BuyProp(offer), "Объект уже продан");
    EXPECT_EQ(Money(), money);
    for (auto& left : Listings(5, 2)) EXPECT_NE(left.id, offer.id);
}

TEST_F(RealEstateTest, TheTermsOfAMortgage) {
    // 15% and 45 days are replaced by 20% and 60 days. Of 20'000'000, 4'000'000 is paid at once
    // and 16'000'000 is lent; 16'864'000 is owed with interest, and a sixtieth of that,
    // 281'066.67, is rounded up to 281'067.
    EXPECT_EQ(BuyProp(Offer(Studio), true, 15, 45), "");  // no such terms: the usual ones
    const Loan& loan = *S->loans.back();
    EXPECT_EQ(S->account, 10'000'000'000 - 4'000'000);
    EXPECT_EQ(loan.name, "Ипотека: Студия");
    EXPECT_EQ(loan.principal, 16'000'000);
    EXPECT_EQ(loan.remaining, 16'864'000);
    EXPECT_EQ(loan.dailyPay, 281'067);
    EXPECT_EQ(loan.daysLeft, 60);
    EXPECT_EQ(loan.pledgeProp, S->props.back()->id);
    EXPECT_EQ(loan.pledgeCar, -1);
    EXPECT_EQ(MortDaily(20'000'000, 20, 60), 281'067);
    EXPECT_EQ(SellProp(*S->props.back()), "Объект в залоге у банка — продать нельзя до погашения кредита");

    S->score = 500;
    EXPECT_EQ(BuyProp(Offer(Studio), true, 10, 60),
              "Банк отказал в ипотеке со взносом 10%: нужен рейтинг от 600");
    // The rating of 500 bars only the smaller first payment: with 20% the same player gets the
    // loan.
    EXPECT_EQ(BuyProp(Offer(Studio), true, 20, 60), "");
    S->account = S->cash = 0;
    EXPECT_EQ(BuyProp(Offer(Studio), true, 20, 60).find("Нужен первый взнос 4"), 0u);
    // The account is still empty here, yet the arrest is the reason given, so it is checked before
    // the first payment.
    S->arrested = true;
    EXPECT_EQ(BuyProp(Offer(Studio), true, 20, 60), "Счёт арестован — ипотека недоступна");
    // Two of the five attempts went through; the refused ones left neither an object nor a loan
    // behind.
    EXPECT_EQ(S->props.size(), 2u);
    EXPECT_EQ(S->loans.size(), 2u);
}

TEST_F(RealEstateTest, AMortgageIsPaidOffDayByDay) {
    EXPECT_EQ(BuyProp(Offer(Studio), true, 20, 30), "");
    auto prop = S->props.back();
    const int64_t before = S->account, owed = S->loans.back()->remaining;
    // Thirty days of payments and one to spare. The daily rate is rounded, so the last payment has
    // to be fitted for the sum to equal exactly what was owed.
    for (int day = 0; day < 31; day++) {
        now += 300;
        Tick();
    }
    EXPECT_TRUE(S->loans.empty());
    EXPECT_EQ(before - S->account, owed);
    EXPECT_EQ(SellProp(*prop), "");
}

TEST_F(RealEstateTest, WhatIsSoldIsPaidOnce) {
    auto prop = Own(Studio);
    // The price is asked before the sale, as it is compared with what the account then receives.
    const int64_t price = PropSellPrice(*prop), before = S->account;
    EXPECT_EQ(SellProp(*prop), "");
    EXPECT_EQ(SellProp(*prop), "Объект уже продан");
    EXPECT_EQ(S->account, before + price);
    vip = true;
    EXPECT_GT(PropSellPrice(*prop), price);

    auto garage = Own(BoxFor4);
    while (FreeSlots() > 0) AddCar();
    EXPECT_EQ(SellProp(*garage), "Сначала освободите места в гараже");
    // All places are taken by now, so the garage can go only when as many are free as it provides:
    // four.
    for (int i = 0; i < 4; i++) S->cars.pop_back();
    EXPECT_EQ(SellProp(*garage), "");
}

TEST_F(RealEstateTest, RentComesEachDayForWhatIsLet) {
    auto flat = Own(Studio);
    Own(Cottage);
    Own(BoxFor4);
    now += 300;
    Tick();
    // The newest transaction comes first. Owning a flat, a house and a garage brings nothing until
    // one is let.
    EXPECT_FALSE(S->txns[0]->title.starts_with("Аренда"));
    flat->rented = true;
    now += 300;
    Tick();
    EXPECT_EQ(S->txns[0]->title, "Аренда недвижимости");
    EXPECT_EQ(S->txns[0]->amount, PropRent(Studio, 1));
    // The depository earns without being marked as let, so it is the second object in the title.
    Own(Depository);
    now += 300;
    Tick();
    EXPECT_EQ(S->txns[0]->title, "Аренда недвижимости: 2 объекта");
    EXPECT_EQ(S->txns[0]->amount, PropRent(Studio, 1) + PropRent(Depository, 1));

    // 200 days at most, however long the phone was off
    const int64_t before = S->statEarned;
    now += 300 * 1000;
    Tick();
    EXPECT_EQ(S->statEarned - before, 200 * (PropRent(Studio, 1) + PropRent(Depository, 1)));
}

TEST_F(RealEstateTest, ACitysSecondShowroomOrTaxiParkSaysWhatItGives) {
    for (auto [type, gives] :
         {std::pair(TaxiSite, "ничего не даёт"), {Showroom, "даёт только 3 места в гараже"}}) {
        // Without an id the question is about an offer, with one about an object already owned.
        // The first of its kind is the one that works, so only the second gets the remark, and it
        // loses it once the first is sold.
        EXPECT_EQ(SecondOfItsKind(type, 1), "");
        const auto first = Own(type), second = Own(type);
        EXPECT_EQ(SecondOfItsKind(type, 1, first->id), "");
        EXPECT_TRUE(SecondOfItsKind(type, 1, second->id).ends_with(gives));
        EXPECT_TRUE(SecondOfItsKind(type, 1).ends_with(gives)) << "an offer";
        EXPECT_EQ(SecondOfItsKind(type, 2), "") << "another city";
        EXPECT_EQ(SellProp(*first), "");
        EXPECT_EQ(SecondOfItsKind(type, 1, second->id), "") << "it works now";
    }
    for (int i = 0; i < 2; i++) Own(Studio);
    EXPECT_EQ(SecondOfItsKind(Studio, 1), "");
}

TEST_F(RealEstateTest, HowMuchOneMayOwn) {
    for (int i = 0; i < 5; i++) Own(Studio);
    for (int i = 0; i < 3; i++) Own(Cottage);
    // The limits count by category, not by type: type 1 is refused because of five studios, type 5
    // because of three cottages. The garage after them falls under neither limit.
    EXPECT_EQ(BuyProp(Offer(1)), "Можно владеть не больше чем 5 квартирами");
    EXPECT_EQ(BuyProp(Offer(5), true), "Можно владеть не больше чем 3 домами");
    EXPECT_EQ(BuyProp(Offer(BoxFor4)), "");

    // An old record may hold more: the bank takes the cheapest.
    for (int32_t price : {7, 5}) {
        // A copy needs its own id, and it is put in front so that the choice must go by price and
        // not by place in the list.
        auto flat = std::make_shared<Prop>(*S->props[0]);
        flat->id = NextId();
        flat->price = price * 1'000'000;
        S->props.insert(S->props.begin(), flat);
    }
    // With this flag unset, Tick applies the limit to the old record. Seven flats are two too
    // many, so those of 7 and 5 million go at their own price, 12'000'000 together; five flats,
    // three houses and the garage remain.
    S->mig135 = false;
    const int64_t before = S->account;
    Tick();
    EXPECT_EQ(S->account, before + 12'000'000);
    EXPECT_EQ(S->props.size(), 9u);
}

}  // namespace
