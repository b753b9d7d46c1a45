// The inventory: what lies in it, which key a car has, and how the player goes through it.
#include "Apps/Inventory/Inventory.h"

#include "Apps/Inventory/InventoryApp.h"
#include "Apps/Inventory/Items/KeyModels.h"
#include "Engine/Input.h"
#include "Game/Cars/CarState.h"
#include "Game/Money/Loans.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Net/Sync/Wallet.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

using namespace Engine;
using Inventory::Section, Inventory::Sort;

namespace {

// Takes the first model whose name begins with the text and returns its index, which is what
// Car::model holds. Tests name cars this way so that they survive a reordered table; an unknown
// name fails the test.
int32_t ModelOf(std::string_view name) {
    const auto& cars = Data::Cars();
    const auto found = std::ranges::find_if(cars, [&](auto& m) { return m.name.starts_with(name); });
    EXPECT_NE(found, cars.end()) << name;
    return int32_t(found - cars.begin());
}

std::vector<std::string> NamesOf(const std::vector<InvItem>& items) {
    std::vector<std::string> names;
    for (auto& item : items) names.push_back(item.Label());
    return names;
}

// Puts cars and stacks straight into the game state and looks at them in two ways: Listed asks for
// the arranged items without the screen, while Open and Swipe go through the app as a player does.
class InventoryTest : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        // The list is static and outlives a test, so a key hidden by one test would stay hidden in
        // the next.
        Wallet::NoKey.clear();
        Unlock();
    }
    void Open() {
        Phone::I->OpenApp(AppId::Inventory);
        driver.Wait(1);
    }
    // Goes past Inventory::Give and its limits, which lets a test store counts and rarities that
    // Give might refuse.
    static std::shared_ptr<InvStack> Stack(int32_t count, int32_t rarity = 1) {
        auto stack =
            std::make_shared<InvStack>(InvStack{"coin", "coin", "Жетон", "Медный", rarity, count, 5});
        Game::S->inv.push_back(stack);
        return stack;
    }
    // The defaults filter nothing out: all sections, and -1 for any rarity.
    static std::vector<InvItem> Listed(Sort sort = Sort::Received, Section section = Section::All,
                                       int32_t rarity = -1) {
        return Inventory::Arrange(Inventory::Items(), sort, section, rarity);
    }
    // The start is in canvas units and each move is relative to the last point; ScaleFactor turns
    // them into the pixels that the input expects. The short waits give every move a frame of its
    // own, so the first one can decide between turning and scrolling.
    void Swipe(Vec2 from, std::vector<Vec2> moves) {
        const float k = U::RootCanvas(Phone::I->screen)->ScaleFactor();
        Input::FeedPointer(0, from * k, true);
        driver.Wait(0.02);
        for (Vec2 move : moves) {
            from = from + move;
            Input::FeedPointer(0, from * k, true);
            driver.Wait(0.02);
        }
        Input::FeedPointer(0, from * k, false);
        driver.Wait(1);
    }
};

TEST_F(InventoryTest, ACarHasTheKeyOfItsBrandAndYear) {
    struct Case {
        const char* name;
        int32_t year;
        KeyModels::Design design;
    };
    // Years on both sides of a change are paired: a Patriot has another key in 2012 than in 2014,
    // and a Ferrari F8 has three designs for 2002, 2020 and 2023.
    const Case cases[] = {
        {"Ferrari F8", 2020, KeyModels::Lacquer},          {"Ferrari F8", 2023, KeyModels::Carbon},
        {"Ferrari F8", 2002, KeyModels::ClassicLeather},   {"Lada Niva Legend", 2015, KeyModels::FlipLada},
        {"Lada Niva Legend", 1990, KeyModels::SovietPair}, {"Lada Granta", 2012, KeyModels::FlipLada},
        {"Lada Granta", 2016, KeyModels::FlipChrome},      {"УАЗ Патриот", 2012, KeyModels::PagerSilver},
        {"УАЗ Патриот", 2014, KeyModels::FlipLada},        {"Tesla Model S", 2019, KeyModels::PebblePaint},
        {"Tesla Model S", 2021, KeyModels::CardThin},      {"BMW M5", 2020, KeyModels::Display},
        {"Toyota Camry", 2018, KeyModels::Pebble},
    };
    for (auto& [name, year, design] : cases) {
        Car car;
        car.model = ModelOf(name);
        car.year = year;
        Color accent;
        EXPECT_EQ(Inventory::KeyDesign(car, accent), design) << name << ' ' << year;
        // The accent is checked for the lacquered key only, where it must be this red.
        if (design == KeyModels::Lacquer) EXPECT_EQ(accent, (Color{0.8f, 0.05f, 0.06f, 1}));
    }
}

TEST_F(InventoryTest, EveryCarHasSomeKeyInAnyYear) {
    Color accent;
    for (int32_t model = 0; model < int32_t(Data::Cars().size()); model++)
        for (int32_t year : {-5, 0, 1950, 1995, 2010, 2026, 2'000'000'000}) {
            Car car;
            car.model = model;
            car.year = year;
            const int32_t design = Inventory::KeyDesign(car, accent);
            ASSERT_TRUE(design >= 0 && design < KeyModels::Count);
            if (Data::IsGold(model)) EXPECT_EQ(design, KeyModels::Gold);
        }
}

TEST_F(InventoryTest, HoldsWhatThePlayerHas) {
    auto car = AddCar({.model = ModelOf("BMW M5")}), bus = AddCar();
    const auto& models = Data::Cars();
    // Turns the second car into the first bus of the table. A bus has no key, so it adds nothing
    // to the six items.
    bus->model = int32_t(std::ranges::find(models, CarModel::Bus, &CarModel::kind) - models.begin());
    Stack(2500);
    const auto all = Inventory::Items();
    // Licence, statuette, one car key and three cells of coins: 2500 is split into 999, 999 and
    // 502. The parts are numbered from 0, so the last is coin#2.
    ASSERT_EQ(all.size(), 6u);
    EXPECT_EQ(all[2].Label(), Data::Cars()[size_t(car->model)].name);
    EXPECT_EQ(all[3].count + all[4].count, 2 * 999);
    EXPECT_EQ(all[5].id, "coin#2");
    EXPECT_EQ(all[5].count, 502);

    // A car listed here keeps its place in the garage but loses its key, which leaves five items.
    Wallet::NoKey = {car->id};
    EXPECT_EQ(Inventory::Items().size(), 5u);
}

TEST_F(InventoryTest, GivingAddsToTheSameStackUpToItsLimit) {
    // 899'098 and 5 would make 899'103, but the stack stops at 899'100, which is 900 full cells of
    // 999. The first name stays although the second call brings another, and neither the zero
    // count nor the empty id makes a stack.
    Inventory::Give("a", "award", "Кубок", "", 3, 899'098);
    Inventory::Give("a", "award", "Другое", "", 1, 5);
    Inventory::Give("a", "award", "Кубок", "", 3, 0);
    Inventory::Give("", "award", "Кубок", "", 3, 1);
    ASSERT_EQ(Game::S->inv.size(), 1u);
    EXPECT_EQ(Game::S->inv[0]->count, 899'100);
    EXPECT_EQ(Game::S->inv[0]->name, "Кубок");
    // The full stack fills Slots cells by itself, and the licence and the statuette come on top,
    // so the list can be longer than the inventory has cells.
    EXPECT_EQ(Inventory::Items().size(), 2u + Inventory::Slots);
}

TEST_F(InventoryTest, IsSortedAndFilteredWithTheLicenceFirst) {
    auto audi = AddCar({.model = ModelOf("Audi A4")}), bmw = AddCar({.model = ModelOf("BMW X5")});
    // The order of purchase is set by hand; the BMW is the later one and so comes before the Audi
    // when sorted by receipt.
    audi->boughtAt = 100;
    bmw->boughtAt = 200;
    Stack(7, 4);
    const std::string a = Game::M(*audi).name, b = Game::M(*bmw).name, l = "Водительские права",
                      s = "Статуэтка «Вендаро»";
    using Names = std::vector<std::string>;
    EXPECT_EQ(NamesOf(Listed()), (Names{l, s, b, a, "Жетон"}));
    // Жетон stands before the Latin names and the statuette after them, so the order is not a
    // plain comparison of these labels. The licence stays at the head in any case.
    EXPECT_EQ(NamesOf(Listed(Sort::Name)), (Names{l, "Жетон", a, b, s}));
    EXPECT_EQ(NamesOf(Listed(Sort::Count)).at(1), "Жетон");
    EXPECT_EQ(NamesOf(Listed(Sort::Rarity)).at(1), s);
    // Filters apply to the licence too: neither the keys nor rarity 4 include it.
    EXPECT_EQ(NamesOf(Listed(Sort::Newest, Section::Keys)), (Names{b, a}));
    EXPECT_EQ(NamesOf(Listed(Sort::Received, Section::All, 4)), (Names{"Жетон"}));
}

// Two cars may wait for the numbers of their deals at the same time.
TEST_F(InventoryTest, EachKeyOnADealTellsOfItsOwnCar) {
    for (std::string_view name : {"Audi A4", "BMW X5"}) {
        // A car on a deal is no longer among the player's cars; it lives as JSON in its NetHeld
        // record, from which the key is made.
        auto held = std::make_shared<NetHeld>();
        Car car;
        car.model = ModelOf(name);
        car.year = 2015;
        held->car = Json::Write(car);
        Game::S->netHeld.push_back(held);
    }
    const auto keys = Listed(Sort::Name, Section::Keys);
    ASSERT_EQ(keys.size(), 2u);
    // Neither deal has a number yet, so the ids are equal. The sheet must tell the cars apart by
    // something else, or the second key would show the first car.
    EXPECT_EQ(keys[0].id, keys[1].id);
    Open();
    EXPECT_TRUE(driver.Sees("С Д Е Л К А"));
    InventoryApp::Inspect(keys[1]);
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees(keys[1].Label() + ", 2015"));
    EXPECT_TRUE(driver.Sees("На сделке: ждёт покупателя или подписи"));
    EXPECT_FALSE(driver.Sees("Открыть в «Гараже»"));
    Game::S->netHeld.clear();  // sold
    // The sheet was opened while the deal stood; rebuilt after the record is gone, it must say so
    // instead of showing an old state.
    Phone::I->OpenSheets().back()->Rebuild();
    EXPECT_TRUE(driver.Sees("Уже не ваша — ключ ушёл вместе с ней"));
}

TEST_F(InventoryTest, AKeyLeadsToItsCar) {
    auto car = AddCar({.model = ModelOf("BMW X5")});
    // The half is dropped: 72.5 is shown as 72%.
    car->cond = 72.5f;
    Open();
    driver.Tap(Game::M(*car).name);
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees("Не на учёте"));
    EXPECT_TRUE(driver.Sees("Хорошее · 72%"));
    driver.Tap("Открыть в «Гараже»");
    driver.Wait(1);
    EXPECT_EQ(Phone::CurrentApp(), AppId::Garage);
}

TEST_F(InventoryTest, PagesTurnByFingerAndButton) {
    // Twelve keys with the licence and the statuette make 14 occupied cells, the number expected
    // below. With 9 cells to a page, the second page ends with the empty cell 018.
    for (int i = 0; i < 12; i++) AddCar({.model = i});
    Open();
    EXPECT_TRUE(driver.Sees("01 / 100"));
    const Vec2 onPage = Named("Page")->rect.CenterInWorld();
    // 60 units in all leave the page where it is, while the 100 of the next swipe turn it.
    Swipe(onPage, {{-20, 0}, {-40, 0}});  // not far enough
    EXPECT_TRUE(driver.Sees("01 / 100"));
    Swipe(onPage, {{-20, 2}, {-80, 0}});
    EXPECT_TRUE(driver.Sees("02 / 100"));
    EXPECT_TRUE(driver.Sees("018"));     // an empty cell
    // The first move fixes the direction: it goes mostly along y, so even 200 units sideways
    // afterwards turn no page.
    Swipe(onPage, {{3, 20}, {200, 0}});  // begins downwards: it scrolls
    EXPECT_TRUE(driver.Sees("02 / 100"));
    Swipe(onPage, {{120, 0}});
    EXPECT_TRUE(driver.Sees("01 / 100"));

    driver.Tap("01 / 100");
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees("Занято ячеек: 14 из 900"));
    // The last of 100 pages ends with cell 900.
    driver.Tap("100");
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees("900"));
    driver.Tap("Прочее");
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees(Lux::Track("здесь пока пусто")));
    driver.Tap("Все");
    driver.Wait(1);
}

TEST_F(InventoryTest, AClassOfTheLegendIsAFilter) {
    Stack(3, 1);
    Open();
    // The coins have rarity 1 and drop out. The filter then stands as a button of its own, and
    // tapping that removes it.
    driver.Tap("Легендарный");
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees("Только «Легендарный»"));
    EXPECT_FALSE(driver.Sees("Жетон"));
    driver.Tap("Только «Легендарный»");
    driver.Wait(1);
    EXPECT_TRUE(driver.Sees("Жетон"));
}

TEST_F(InventoryTest, TheLicenceTurnsOver) {
    Open();
    driver.Tap("Водительские права");
    driver.Wait(1);
    EXPECT_FALSE(driver.Sees("Особые отметки"));
    // The sides are told apart by a text that only one of them carries; after the turn the text of
    // the other side must be gone, not merely covered.
    driver.Tap("Перевернуть");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Особые отметки"));
    EXPECT_FALSE(driver.Sees("PERMIS DE CONDUIRE"));
    driver.Tap("Перевернуть");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("PERMIS DE CONDUIRE"));
}

TEST_F(InventoryTest, OpensWithAGarageOfThousandsAndABrokenRecord) {
    // Models run from -20 to 379 and years from 1 to 5000, so negative model numbers are among
    // them.
    for (int i = 0; i < 5000; i++) AddCar({.model = i % 400 - 20, .year = i + 1});
    // A negative count, rarities above and below the range and a count of two billion must neither
    // keep the app from opening nor push the licence off the first page.
    Stack(-5);
    Stack(3, 77);
    Stack(2'000'000'000, -4);
    Open();
    EXPECT_TRUE(driver.Sees("Водительские права"));
    // Filtering goes through the broken records as well, and the app must still be the current one
    // afterwards.
    driver.Tap("Обычный");
    driver.Wait(1);
    EXPECT_EQ(Phone::CurrentApp(), AppId::Inventory);
    driver.Tap("Только «Обычный»");
    driver.Wait(1);
}

}  // namespace
