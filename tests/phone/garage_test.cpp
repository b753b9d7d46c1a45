// The garage app: bays, the page of a car, the workshop.
#include "Game/Cars/Garage.h"

#include "Apps/Garage/BayList.h"
#include "Apps/Garage/GarageApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/Tuning.h"
#include "Game/Fmt.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Selling.h"
#include "Game/Transport/Transit.h"
#include "UI/Cars/PerfUi.h"
#include "UI/Widgets.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

class Garage : public PhoneInHand {
  protected:
    // Enough money for whatever a test buys; those about a lack of it take it away themselves.
    void SetUp() override {
        PhoneInHand::SetUp();
        Game::S->account = 10'000'000;
        Unlock();
    }
    // Both mileages are equal, so the car counts as one whose odometer was not touched. This name
    // hides the common AddCar, which is why other calls in this class write ::AddCar.
    static std::shared_ptr<Car> AddCar(int32_t model = 0, float cond = 50) {
        return ::AddCar({.model = model, .mileage = 90'000, .realMileage = 90'000, .cond = cond});
    }
    void Open() {
        Phone::I->OpenApp(AppId::Garage);
        driver.Wait(1);
    }
    // Needed after a test has changed the game directly, so that the open page is built from the
    // new state.
    void Refresh() {
        Phone::I->RefreshNow();
        driver.Wait(0.2);
    }
    int Shown() {  // bays on the page
        int count = 0;
        // Counts by name: "Bay" and then a digit, as in Bay12. The length is checked first, so
        // that the fourth letter exists before it is read, and other objects whose names begin
        // with Bay are left out.
        Phone::I->View()->root->ForEach([&](Engine::Object& o) {
            auto& name = o.Name();
            count += name.size() > 3 && name.starts_with("Bay") && isdigit(name[3]);
        });
        return count;
    }
};

// Up to 30 cars are shown as tiles, from 31 as a list, and a page begins with 20. Then there are
// 31 + 14 = 45 cars: with 40 allowed, 5 remain for the button. Opening the app anew brings the
// page back to 20 but keeps the view.
TEST_F(Garage, ListsManyCarsAPageAtATime) {
    for (int i = 0; i < 30; ++i) AddCar();
    Open();
    EXPECT_TRUE(driver.Sees("Вид: плитка"));
    EXPECT_EQ(Shown(), 20);
    AddCar();
    Refresh();
    EXPECT_TRUE(driver.Sees("Вид: список"));
    for (int i = 0; i < 14; ++i) AddCar();
    GarageApp::choice->most = 40;
    Refresh();
    EXPECT_EQ(Shown(), 40);
    EXPECT_TRUE(driver.Sees("Показать ещё 5 · осталось 5"));
    GarageApp::choice->view = 0;  // what the player chose no longer depends on the number of cars
    Phone::I->GoHome();
    Open();
    EXPECT_TRUE(driver.Sees("Вид: плитка"));
    EXPECT_EQ(Shown(), 20);
}

// Its page says the same.
TEST_F(Garage, PromisesForAStolenCarOnlyWhatItBrings) {
    auto car = AddCar(Game::ModelByName("Nissan Skyline GT-R R34"), 80);
    car->stolen = true;
    // Fmt puts spaces that do not break into its sums, while the texts are compared with plain
    // ones.
    const auto price = Engine::Strings::Replace(Fmt::Short(Game::Brings(*car)), Fmt::NB, " ");
    // If both prices were equal, the page could show the wrong one and the test would not notice.
    ASSERT_LT(Game::Brings(*car), Game::Value(*car));
    for (int view : {0, 1}) {
        GarageApp::choice->view = view;
        Open();
        // A tile puts the condition before the price, a row of the list shows the price apart from
        // it.
        EXPECT_TRUE(driver.Sees(view ? price : "80% · " + price)) << price;
        Phone::I->GoHome();
    }
}

// The groups overlap. A car on sale counts as busy, so 2 are at work; it is also one of the 2 in
// the collection. Free is only the fourth car, since the collection does not count as free. All
// shows the 4 bays, without the lorry.
TEST_F(Garage, FiltersAndCountsAlike) {
    auto work = AddCar(), listed = AddCar(), shown = AddCar();
    AddCar();
    work->state = CarState::Work;
    // So far away that the work does not end during the test.
    work->busyUntil = 1e12;
    listed->state = CarState::Listed;
    listed->coll = shown->coll = true;
    AddCar(Game::ModelByName("ГАЗон Next"));  // a lorry: it has no bay
    Open();
    EXPECT_TRUE(driver.Sees("Свободных 1 · в работе 2 · в коллекции 2"));
    EXPECT_TRUE(driver.Sees("Коммерческая техника на базах · 1"));
    struct {
        const char* filter;
        int cars;
    } const cases[] = {{"Свободные", 1}, {"В работе", 2}, {"Коллекция", 2}, {"Все", 4}};
    for (auto& c : cases) {
        SCOPED_TRACE(c.filter);
        driver.Tap(c.filter);
        driver.Wait(0.5);
        EXPECT_EQ(Shown(), c.cars);
    }
}

TEST_F(Garage, FindsCarsByNamePlateAndVin) {
    auto car = AddCar(7);
    car->registered = true;
    car->plateNum = "А123ВС";
    car->plateReg = "77";
    struct {
        std::string query;
        bool found;
    } const cases[] = {{"а123вс77", true},
                       {"а 123 вс", true},
                       {"124", false},
                       {Engine::Strings::Lower(Game::CarName(*car)), true},
                       {Engine::Strings::Lower(Widgets::Vin(*car)), true}};
    for (auto& c : cases) EXPECT_EQ(Bays::Matches(*car, SearchFor(c.query)), c.found) << c.query;
    // The plate stays in its fields but no longer counts: a car that is not registered is not
    // found by it.
    car->registered = false;
    EXPECT_FALSE(Bays::Matches(*car, SearchFor("а123вс77")));
}

// The field appears from 9 cars on. When one is sold it vanishes, and a search that can no longer
// be seen or cleared must not go on hiding cars. All 8 are back, though the words are still
// stored.
TEST_F(Garage, SearchesOnlyWhereTheFieldIsSeen) {
    for (int i = 0; i < 9; ++i) AddCar();
    GarageApp::choice->search = " нет такой ";
    Open();
    EXPECT_TRUE(driver.Sees("Ничего не нашлось"));
    Game::S->cars.pop_back();
    Refresh();
    EXPECT_EQ(Shown(), 8);
}

TEST_F(Garage, SortsAndKeepsBayNumbers) {
    AddCar(0, 20);
    AddCar(0, 90);
    AddCar(0, 20);
    // Gives the numbers of the bays in sorted order as one string, which can be read as long as
    // they have one digit.
    auto order = [](int32_t sort) {
        auto bays = Bays::Ordinary();
        Bays::SortBy(bays, sort);
        std::string numbers;
        for (auto& bay : bays) numbers += std::to_string(bay.n);
        return numbers;
    };
    // A bay keeps its number wherever it is sorted to. Bay 2 holds the best car and comes first or
    // last; 1 and 3 are equal and stay in the order of their places, also when the cheapest come
    // first.
    EXPECT_EQ(order(Bays::ByPlace), "123");
    EXPECT_EQ(order(Bays::Dearest), "213");
    EXPECT_EQ(order(Bays::Cheapest), "132");
    EXPECT_EQ(order(Bays::ByCondition), "213");
}

TEST_F(Garage, ShowsFreePlacesAndMovesToABiggerOne) {
    Game::S->garage = 2;
    Open();
    EXPECT_TRUE(driver.Sees("Гараж пуст"));
    EXPECT_TRUE(driver.Sees("P02"));
    EXPECT_TRUE(driver.Sees("И ещё свободных мест: 1"));
    driver.Tap("Переехать: Автомастерская");
    driver.Wait(0.5);
    driver.Tap("Купить");
    driver.Wait(0.5);
    EXPECT_EQ(Game::S->garage, 3);
    EXPECT_TRUE(driver.Sees("Новый гараж!"));
    // Both are emptied, since either could pay for the move.
    Game::S->account = Game::S->cash = 0;
    Refresh();
    driver.Tap("Переехать: Тюнинг-ателье");
    driver.Wait(0.5);
    driver.Tap("Купить");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Недостаточно средств"));
    // The biggest garage, put in by hand: there is nothing left to move to.
    Game::S->garage = 5;
    Refresh();
    EXPECT_FALSE(driver.Sees("Переехать"));
}

TEST_F(Garage, PromisesWhatACarrierReallyAdds) {
    Game::S->location = 5;  // where he is, the market is open to him
    for (const int32_t model : {93, 72}) {
        auto car = AddCar(model);
        car->paid = 300'000;
        // A twin of the car is really moved, while the first stays and has its sheet opened. What
        // the sheet promises can so be compared with what came of it.
        auto moved = ::AddCar(*car);
        // Taken before the move. If a car brings 300 000 here and 350 000 there and the carrier
        // costs 20 000, the sheet must promise +30 000.
        const int64_t before = Game::Brings(*car), cost = Game::TransitCost(*car, 5);
        EXPECT_EQ(Game::StartTransit(*moved, 5), "");
        Game::FinishTransit(*moved);
        Open();
        GarageApp::TransitSheet(car);
        driver.Wait(0.6);
        const auto gain = Fmt::RubSigned(Game::Brings(*moved) - before - cost);
        EXPECT_TRUE(driver.Sees(Engine::Strings::Replace(gain, Fmt::NB, " "))) << gain;
        Phone::I->Back();
        driver.Wait(0.6);
    }
}

TEST_F(Garage, RearrangesItsBays) {
    auto a = AddCar(), b = AddCar(), c = AddCar();
    Open();
    GarageApp::BaySheet(c->id);
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("стоит на P03"));
    driver.Tap("P01");
    driver.Wait(0.6);
    // The car is moved in and the others make room, keeping their order. An exchange of P03 with
    // P01 would have given c, b, a.
    EXPECT_EQ(Game::S->cars, (List<Car>{c, a, b}));
    EXPECT_TRUE(Phone::I->OpenSheets().empty());
}

TEST_F(Garage, TellsWhatACarIsDoingOrCanDo) {
    auto car = AddCar();
    // One defect to a line, each judged by itself: one serious, one minor, and one line that says
    // all is well. The empty line between them is there to be coped with.
    car->defects = Data::DefectsBad()[0] + "\n\n" + Data::DefectsMid()[0] + "\nИдеал";
    // Paid so much that the loss begins with 999 millions whatever the car is worth, as long as
    // that is under a million.
    car->paid = 1'000'000'000;
    Open();
    driver.TapName("Bay" + std::to_string(car->id));
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Среднее состояние"));
    EXPECT_TRUE(driver.Sees("Серьёзная проблема"));
    EXPECT_TRUE(driver.Sees("Мелкий недочёт"));
    EXPECT_TRUE(driver.Sees("В порядке"));
    EXPECT_TRUE(driver.Sees("−999"));  // the loss
    EXPECT_TRUE(driver.Sees("Госвыкуп"));
    EXPECT_TRUE(driver.Sees("Нужна квартира или дом в другом регионе"));
    EXPECT_TRUE(driver.Sees("Рыночная цена"));
    car->stolen = true;
    Refresh();
    EXPECT_FALSE(driver.Sees("Рыночная цена")) << "which nobody pays for it";
    EXPECT_FALSE(driver.Sees("Госвыкуп"));
    EXPECT_TRUE(driver.Sees("На разборку"));
    // On sale, the car has no actions, and the price asked for it is shown.
    car->state = CarState::Listed;
    car->askPrice = 123'000;
    Refresh();
    EXPECT_FALSE(driver.Sees("Действия"));
    EXPECT_TRUE(driver.Sees("123 000 ₽"));
    // Sells it from under the open page, which must say so when it is built again.
    Game::S->cars.clear();
    Refresh();
    EXPECT_TRUE(driver.Sees("Машины больше нет"));
}

TEST_F(Garage, OffersToWindBackOnlyWhatIsWorthIt) {
    auto car = AddCar();
    Open();
    driver.TapName("Bay" + std::to_string(car->id));
    driver.Wait(0.6);
    // The limit from both sides: 1999 km is too little to be worth it, 2000 is enough.
    for (auto [km, offered] : {std::pair{1999, false}, {2000, true}}) {
        car->mileage = km;
        Refresh();
        EXPECT_EQ(driver.Sees("Скрутить пробег"), offered) << km;
    }
}

TEST_F(Garage, RepairsACarWithItsOwnTools) {
    auto car = AddCar(0, 40);
    Open();
    driver.Tap("Мастерская");
    driver.Wait(0.6);
    EXPECT_FALSE(driver.Sees("Сейчас на подъёмнике"));
    EXPECT_TRUE(driver.Sees("Нужен гараж: Гараж в ГСК"));
    driver.Tap("8 000 ₽");  // the set of keys
    driver.Wait(0.5);
    EXPECT_TRUE(Game::HasTool(0));

    // Only the id goes into the page, which is built more than once and looks the car up anew each
    // time.
    Phone::I->View()->Push("Прокачка", [id = car->id](Ui& ui) { GarageApp::WorkPage(ui, id); });
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Нужно: Домкрат и подставки"));
    driver.TapName("Do1");
    driver.Wait(1);
    EXPECT_EQ(car->state, CarState::Work);
    EXPECT_TRUE(driver.Sees("В работе · осталось"));
    EXPECT_TRUE(driver.Sees("Последний раз: на"));
    // Together with the second above, this outlasts the work. Its 7 points come at the end, 40 to
    // 47, and the same work then has to wait before it can be done again.
    driver.Wait(14);
    EXPECT_EQ(car->cond, 47);
    EXPECT_TRUE(driver.Sees("47%"));
    EXPECT_TRUE(driver.Sees("Уже сделано — снова через"));
}

TEST_F(Garage, FitsExtrasAndWindsTheOdometerBack) {
    auto car = AddCar();
    // Half of the way from 101 000 to 20 000 is 60 500, and the sheet takes the whole thousand
    // below. The real mileage is set too, so that nothing counts as wound back before.
    car->mileage = car->realMileage = 101'000;
    Open();
    Phone::I->View()->Push("Апгрейды", [id = car->id](Ui& ui) { GarageApp::ModsPage(ui, id); });
    driver.Wait(0.6);
    driver.Tap("Установить");  // the last one
    driver.Wait(0.5);
    EXPECT_EQ(Game::ModCount(*car), 1);
    EXPECT_TRUE(driver.Sees("Установлено"));

    GarageApp::MileageSheet(car->id);
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("60 000 км"));  // half of the way to 20 000, to the even thousand
    driver.Tap("Скрутить");
    driver.Wait(0.6);
    EXPECT_EQ(car->mileage, 60'000);
    EXPECT_TRUE(Phone::I->OpenSheets().empty());
    Game::S->account = Game::S->cash = 0;
    GarageApp::MileageSheet(car->id);
    driver.Wait(0.6);
    driver.Tap("Скрутить");
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Недостаточно средств — нужно"));
    // A refusal leaves the sheet open; the success above has closed it.
    EXPECT_FALSE(Phone::I->OpenSheets().empty());
}

TEST_F(Garage, PromisesOfTheOdometerOnlyWhatBuyersDoNotPayYet) {
    auto car = AddCar();
    // The same reading both times. With nothing cut, the price can still gain up to 4,8%; with 80
    // 000 km cut already, that gain is used up and the sheet must promise none.
    for (auto [cut, more] : {std::pair{0, "до +4,8%"}, {80'000, "до +0%"}}) {
        car->mileage = 20'000;
        car->odoCut = cut;
        GarageApp::MileageSheet(car->id);
        driver.Wait(0.6);
        EXPECT_TRUE(driver.Sees(more)) << more;
        Phone::I->Back();
        driver.Wait(0.6);
    }
}

TEST_F(Garage, TellsUnderArrestWhatARentLeavesHim) {
    Game::S->arrested = true;
    // The debt is large enough for the bailiffs to take their full half: 6 minutes at 100 make
    // 600, and 300 remain.
    Game::S->loans.push_back(std::make_shared<Loan>(Loan{.overdue = 1'000'000}));
    GarageApp::RenterChat(AddCar(), {.name = "Пётр", .rating = 5, .perMin = 100, .minutes = 6});
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("300 ₽ за 6 мин"));
}

TEST_F(Garage, SellsToTheStateOnce) {
    auto car = AddCar(), other = AddCar();
    Open();
    GarageApp::DumpSheet(car);
    driver.Wait(0.6);
    // AddCar gave it no plates, so there are none to keep.
    EXPECT_FALSE(driver.Sees("Оставить номера себе"));
    driver.Tap("Продать за");
    driver.Wait(0.5);
    EXPECT_EQ(Game::S->cars, List<Car>{other});
    EXPECT_EQ(Game::S->statSold, 1);
    // The second car is on sale and so cannot go to the state. The refusal must keep the sheet
    // open and the car in the garage.
    other->state = CarState::Listed;
    GarageApp::DumpSheet(other);
    driver.Wait(0.6);
    driver.Tap("Продать за");
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Машина занята"));
    EXPECT_FALSE(Phone::I->OpenSheets().empty());
}

TEST_F(Garage, ADoubleTapTunesOnce) {
    auto car = AddCar();
    Game::S->tuneTools = {0};
    OpenPage([id = car->id](Ui& ui) { PerfUi::TuningPage(ui, id); });
    // After the first tap the button offers level 2, and the second tap must not buy it. Only a
    // tap of its own, below, does.
    TapTwice("Уровень 1 · ");
    EXPECT_EQ(Game::TuneLevel(*car, 0), 1);
    driver.Tap("Уровень 2 · ");
    driver.Wait(0.5);
    EXPECT_EQ(Game::TuneLevel(*car, 0), 2);
}

TEST_F(Garage, TuningTellsBeforeItIsPaidWhatItDoesNotDo) {
    const std::string limit = "гоночный рейтинг уже не вырастет";
    auto car = AddCar(109, 95);  // BMW M5
    OpenPage([id = car->id](Ui& ui) { PerfUi::TuningPage(ui, id); });
    EXPECT_FALSE(driver.Sees(limit));
    // The other parts alone bring the rating to its top, so a further level would add nothing to
    // it.
    car->tSusp = 4;
    car->tTires = car->tLight = 3;
    Refresh();
    EXPECT_TRUE(driver.Sees(limit)) << "also before he buys the equipment";
    // The same page goes on with another car. A small gain must not be taken for the top having
    // been reached.
    car->model = 12;  // Lada Niva Legend: a level brings it less than a point
    car->cond = 69;
    car->tSusp = car->tTires = car->tLight = 0;
    Refresh();
    EXPECT_FALSE(driver.Sees(limit));
}
