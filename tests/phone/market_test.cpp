// The marketplace as far as it needs no server: what is asked for, and how the answer is shown.
#include "Apps/Market/Feed.h"
#include "Apps/Market/Models.h"
#include "Engine/Strings.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "UI/Online/NetUi.h"
#include "UI/Widgets.h"
#include "phone_in_hand.h"

using namespace MarketOnline;

class Marketplace : public PhoneInHand {
  protected:
    static std::string Models() {  // that the server is asked for; "all" without a wish
        const auto route = FeedRoute();
        const auto at = route.find("&models=");
        return at == route.npos ? "all" : route.substr(at + 8, route.find('&', at + 1) - at - 8);
    }
};

TEST_F(Marketplace, AsksForWhatThePlayerHasChosen) {
    EXPECT_EQ(FeedRoute(), "/api/market?sort=0&region=-1&q=&pmin=0&pmax=0&take=1000");
    Game::S->region = 5;
    choice->area = 1;
    choice->sort = Cheap;
    choice->search = " Лада&x ";
    choice->filter = {.color = 0, .ymax = 2010, .cmin = 50, .pmax = 7, .plate = true, .fresh = true};
    EXPECT_EQ(FeedRoute(),
              "/api/market?sort=1&region=5&q=%D0%9B%D0%B0%D0%B4%D0%B0%26x&pmin=0&pmax=7&ymax=2010&cmin=50"
              "&color=0&plate=1&fresh=1&take=1000");
}

TEST_F(Marketplace, TellsTheServerWhichModelsFit) {
    EXPECT_EQ(Models(), "all");
    choice->cat = 1;
    EXPECT_EQ(Models(), CatModels(1));
    choice->filter.brand = "Lada";
    const auto ladas = Models();
    ASSERT_NE(ladas, CatModels(1));
    for (auto& row : Engine::Strings::Split(ladas, ",")) {
        auto& model = Data::Cars().at(static_cast<size_t>(*Engine::Strings::ToInt(row)));
        EXPECT_EQ(Game::Brand(model) + std::to_string(model.cls), "Lada0");
    }
    choice->cat = 6;  // no buses of this brand
    EXPECT_EQ(Models(), "-1");
    choice->sort = Favourites;  // they know no categories
    choice->filter.brand.clear();
    EXPECT_EQ(Models(), "all");
}

// Their rows differ from phone to phone, and some this phone has never met.
TEST_F(Marketplace, AsksForAllDesignsOfBrandsWhereOneMayFit) {
    const auto row = CustomCars::Index("B3M1|0|1|245|3980000|2026|6.50|250|54|Волга|Атлант");
    const auto all = std::to_string(NListing::AnyDesign);
    for (int32_t category = 1; category < std::ssize(Cats); category++) {
        choice->cat = category;
        const auto asked = Engine::Strings::Split(Models(), ",");
        const bool fits = category == 5 || category == 7;  // domestic, rare
        EXPECT_EQ(std::ranges::count(asked, all), fits) << Cats[size_t(category)];
        EXPECT_EQ(std::ranges::count(asked, std::to_string(row)), 0) << Cats[size_t(category)];
    }
}

TEST_F(Marketplace, AFilterLetsPassWhatFitsAllItsConditions) {
    const NListing good{.price = 500,
                        .year = 2010,
                        .color = 3,
                        .mileage = 100,
                        .cond = 50,
                        .plate = "А111АА 77",
                        .online = true,
                        .isNew = true};
    const MFilter exact{.color = 3,
                        .ymin = 2010,
                        .ymax = 2010,
                        .mmax = 100,
                        .cmin = 50,
                        .pmin = 500,
                        .pmax = 500,
                        .plate = true,
                        .online = true,
                        .orig = true,
                        .fresh = true};
    EXPECT_EQ(exact.Count(), 9);
    EXPECT_TRUE(exact.Ok(good));
    const std::vector<std::function<void(NListing&)>> faults{
        [](auto& l) { l.price = 499; },    [](auto& l) { l.price = 501; },
        [](auto& l) { l.year = 2009; },    [](auto& l) { l.year = 2011; },
        [](auto& l) { l.color = 0; },      [](auto& l) { l.mileage = 101; },
        [](auto& l) { l.cond = 49.9f; },   [](auto& l) { l.plate = " "; },
        [](auto& l) { l.online = false; }, [](auto& l) { l.pts = Car::Duplicate; },
        [](auto& l) { l.isNew = false; }};
    for (size_t i = 0; i < faults.size(); i++) {
        auto other = good;
        faults[i](other);
        EXPECT_FALSE(exact.Ok(other)) << i;
        EXPECT_TRUE(MFilter().Ok(other)) << i;
    }
    NListing strange{.model = 1'000'000};  // a newer phone's model
    EXPECT_TRUE((MFilter{.brand = "Lada"}).Ok(strange));
    EXPECT_EQ(ModelName(strange.model), "Автомобиль");
}

TEST_F(Marketplace, FoldsListingsIntoModels) {
    const int64_t now = NetUi::Now();
    Listings all;
    auto add = [&](int32_t model, int64_t price, int64_t bumped = 0, bool vip = false) {
        all.push_back(std::make_shared<NListing>(NListing{.bumpedAt = bumped, .price = price}));
        all.back()->model = model;
        all.back()->vip = vip;
        all.back()->created = static_cast<int64_t>(all.size());
    };
    add(1, 300, now - 3 * 3600);  // a hit no longer
    add(2, 900, 0, true);
    add(2, 700, now - 7200);
    add(3, 100);
    add(4, 500, 0, true);
    add(1, 800);
    const auto order = [&](int32_t by) {
        std::string models;
        for (auto& group : Group(all, by)) models += std::to_string(group.model);
        return models;
    };
    EXPECT_EQ(order(Top), "2413");
    EXPECT_EQ(order(Cheap), "3142");
    EXPECT_EQ(order(Dear), "2143");
    EXPECT_EQ(order(New), "1432");
    const auto first = Group(all, Top)[0];
    EXPECT_EQ(first.face->price, 700);  // hits before VIP
    EXPECT_EQ(std::pair(first.min, first.max), std::pair(int64_t{700}, int64_t{900}));
}

TEST_F(Marketplace, ReadsPlatesAndNumbers) {
    const auto plate = Widgets::PlateCar(" А111АА 777 ");
    ASSERT_TRUE(plate && plate->registered);
    EXPECT_EQ(plate->plateNum + "/" + plate->plateReg, "А111АА/777");
    for (auto* none : {"", "А111АА", "А111А 77"}) EXPECT_FALSE(Widgets::PlateCar(none)) << none;

    EXPECT_EQ(ParseL("-12 а3"), 123);
    EXPECT_EQ(ParseL("9999999999999"), 1'000'000'000'000);
    EXPECT_EQ(ParseL("99999999999999999999"), 0);
    EXPECT_EQ(ParseL(""), 0);
    EXPECT_EQ(YearText(0, 1999) + YearText(2010, 0) + YearText(5, 5) + YearText(2000, 2009),
              "до 1999 г.с 2010 г.5 г.2000–2009 г.");
}

TEST_F(Marketplace, OnlyTheButtonAppliesTheFilter) {
    Unlock();
    FilterSheet();
    driver.Wait(1);
    driver.Tap("2018 и новее");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Показать · условий 1"));
    Phone::I->OpenSheets().back()->Close(true);
    driver.Wait(0.5);
    EXPECT_EQ(choice->filter.Count(), 0);

    FilterSheet();
    driver.Wait(1);
    for (auto [field, year] : {std::pair("с года", "2020"), std::pair("по год", "2010")}) {
        driver.Tap(field);
        driver.Wait(0.5);
        driver.Type(year);
        driver.Tap("Готово");
        driver.Wait(0.5);
    }
    driver.Tap("Показать · условий 1");
    driver.Wait(0.5);
    EXPECT_EQ(std::pair(choice->filter.ymin, choice->filter.ymax), std::pair(2010, 2020));
}

TEST_F(Marketplace, ALongNameLeavesRoomForWhoIsThere) {
    Unlock();
    const auto car = std::make_shared<NListing>(
        NListing{.price = 500, .sellerNick = "Александр Константинопольский", .online = true});
    OpenPage([&](Ui& ui) { SellerRow(ui, car); });
    EXPECT_TRUE(driver.Sees(" · в сети"));
    EXPECT_FALSE(driver.Sees("Константинопольский"));
}
