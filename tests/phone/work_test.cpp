// The first incomes: odd jobs and their history, a car that is let, a flat by mortgage.
#include "Apps/Garage/GarageApp.h"
#include "Apps/Jobs/JobsApp.h"
#include "Apps/RealEstate/RealEstateApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/CarRent.h"
#include "Game/Fmt.h"
#include "Game/Jobs/OddJobs.h"
#include "Game/Money/Loans.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/SpecialPlates.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "game/add_car.h"
#include "phone_in_hand.h"

// Plays the first ways to earn through the phone's own screens: a test sets the game's state by
// hand, taps captions as a player would, and compares what it reads with what the game then holds.
// Open brings the phone to the app in question, and LetHimSteal fixes how a rental ends. Where the
// state changes behind an open page, RefreshNow has to come before the next look. Game calls such
// as StartJob and BuyProp answer with an empty string when they succeed.
class Work : public PhoneInHand {
  protected:
    void SetUp() override {
        PhoneInHand::SetUp();
        Unlock();
    }

    void Open(AppId app, const std::string& tab = "") {
        Phone::I->OpenApp(app);
        driver.Wait(1);
        if (!tab.empty()) driver.Tap(tab);
        driver.Wait(0.5);
    }
    // Chance runs so that this renter does harm, and what he does is to steal.
    static void LetHimSteal(float rating) {
        // Tries seeds from 0 upward and takes the first whose opening two draws fit. That needs a
        // RentRisk above zero, or the search would not end.
        for (int32_t seed = 0;; seed++) {
            Engine::Random chance(seed);
            if (chance.Sample() >= Game::RentRisk(rating)) continue;
            const double kind = chance.Sample();
            // The second draw picks the kind of harm: theft is the quarter from 0.5 up to, but not
            // including, 0.75. The two draws must stay in the order in which the game makes them.
            if (kind < 0.5 || kind >= 0.75) continue;
            // Seeded afresh, because `chance` has already spent the two draws that the game is
            // about to make.
            Game::R = Engine::Random(seed);
            return;
        }
    }
};

TEST_F(Work, WhoLeavesTheCityHearsBeforeThatHisShiftIsLost) {
    const std::string warning = "эту смену не оплатят";
    Open(AppId::Maps);
    driver.Tap("Казань");
    driver.Wait(0.6);
    ASSERT_TRUE(driver.Sees("Москва → Казань"));
    EXPECT_FALSE(driver.Sees(warning));
    ASSERT_EQ(Game::StartJob(0), "");
    Phone::I->RefreshNow();
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees(warning));
}

TEST_F(Work, TheHistoryOfShiftsReadsOldAndBrokenLines) {
    const auto now = std::to_string(static_cast<int64_t>(Game::Now()));
    // Six lines go in and five shifts come out. `2|5` has no time and is dropped, while `x|y|z`
    // has its three fields and is kept, with 0 for its job and its pay. Job 99 is beyond the list
    // and becomes 15.
    Game::S->jobHistory = {"3|8700|" + now,
                           "w|9000|" + now + "|Кофейня «Зерно» — Бариста|Кофейня",
                           "w|1|" + now + "|— Без хозяина",
                           "2|5",
                           "x|y|z",
                           "99|10|" + std::to_string(static_cast<int64_t>(Game::Now()) + 120)};
    const auto shifts = JobsApp::History();
    // In the order of the record. The last column follows from the time: the present moment reads
    // as «сейчас», an unreadable time as nothing, and one that lies ahead as «ранее».
    struct {
        bool biz;
        int32_t job;
        int64_t pay;
        const char *place, *pos, *when;
    } const expected[] = {
        {false, 3, 8700, "Автомойка «Блеск»", "Мойщик авто", "сейчас"},
        {true, 0, 9000, "Кофейня «Зерно»", "Бариста", "сейчас"},
        {true, 0, 1, "— Без хозяина", "", "сейчас"},
        {false, 0, 0, "ООО «ФлаерПро»", "Раздача листовок", ""},
        {false, 15, 10, "ЛесТрансСибирь", "Водитель лесовоза", "ранее"},
    };
    ASSERT_EQ(shifts.size(), std::size(expected));
    for (size_t i = 0; i < shifts.size(); i++) {
        SCOPED_TRACE(i);
        EXPECT_EQ(shifts[i].biz, expected[i].biz);
        EXPECT_EQ(shifts[i].ji, expected[i].job);
        EXPECT_EQ(shifts[i].pay, expected[i].pay);
        EXPECT_EQ(shifts[i].place, expected[i].place);
        EXPECT_EQ(shifts[i].pos, expected[i].pos);
        EXPECT_EQ(JobsApp::When(shifts[i].t), expected[i].when);
    }
    Open(AppId::Jobs, "Резюме");
    EXPECT_TRUE(driver.Sees("Бариста · 1 смена"));
}

TEST_F(Work, UnderArrestAnOddJobTellsWhatTheBailiffsLeave) {
    Game::S->loans = {std::make_shared<Loan>(Loan{.remaining = 90'000, .overdue = 90'000, .overdueDays = 9})};
    Game::S->arrested = true;
    Open(AppId::Jobs);
    EXPECT_TRUE(driver.Sees("118 ₽ за смену наличными"));
    // Both figures tell of the same shift: 708 a minute at 118 a shift makes six shifts of ten
    // seconds. The wait of 12 below therefore covers one and not two.
    EXPECT_TRUE(driver.Sees("≈ 708 ₽ в минуту"));
    const int64_t before = Game::S->cash;
    driver.Tap("Откликнуться");
    driver.Wait(12);
    EXPECT_EQ(Game::S->cash - before, 118);
}

TEST_F(Work, AManOfRating12MayNotBringTheCarBack) {
    Game::S->bizForm = 1;
    auto car = ::AddCar({.model = 93, .cond = 80});
    car->registered = true;
    car->plateNum = "А001АА";
    car->plateReg = "77";
    car->osagoUntil = Game::Now() + 1e6;
    car->kaskoUntil = Game::Now() + 60;  // before any of them is back
    Open(AppId::Garage);
    // The page takes the car's id and not the car, so it can still be drawn after the theft and
    // say that the car is gone.
    Phone::I->View()->Push("Машина", [id = car->id](Ui& ui) { GarageApp::CarPage(ui, id); });
    driver.Wait(0.6);
    driver.Tap("Сдать в аренду");
    driver.Wait(0.6);
    EXPECT_TRUE(driver.Sees("Кому сдать?"));
    EXPECT_TRUE(driver.Sees("КАСКО на это время нет"));
    driver.Tap("Чат");
    driver.Wait(1);
    driver.Tap("Были аварии?");
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Ну было пару раз, но не я виноват."));  // the last is always a bad one
    driver.Tap("Сдаём");
    driver.Wait(0.6);
    EXPECT_EQ(car->state, CarState::Rent);
    EXPECT_NE(Game::StartRent(*car, {}), "");

    // The rating is stored in the car and handed on in one step, so the seed is sought for the
    // same rating that the car carries into FinishRent. Another draw from Game::R between these
    // two lines would spoil the outcome.
    LetHimSteal(car->renterRating = 1.2f);
    Game::FinishRent(*car);
    EXPECT_FALSE(Game::Has(Game::S->cars, *car));
    Phone::I->RefreshNow();
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Машины больше нет"));
}

TEST_F(Work, ARenterAnswersByHisRating) {
    // The bounds at 4 and 2.8 belong to the better answer: 4 promises the whole deposit and 3.99
    // half of it, 2.8 still half and 2.79 none.
    const struct {
        float rating;
        const char* deposit;
    } manners[] = {{4, "Конечно, скину залог сразу."},
                   {3.99f, "Половину могу оставить."},
                   {2.8f, "Половину могу оставить."},
                   {2.79f, "Залог? Братан, мы же свои люди."}};
    for (auto& [rating, deposit] : manners)
        EXPECT_EQ(GarageApp::RentA({.rating = rating}, 3), deposit) << rating;
}

TEST_F(Work, ASecondTaxiParkInACityPromisesNothing) {
    constexpr int32_t site = 14;
    const std::string useless = "второй ничего не даёт", promise = "+25% к доходу";
    Game::S->account = 10'000'000'000;
    Game::S->score = 999;
    Game::Listing offer{.id = 7, .type = site, .region = 0, .price = 300'000'000};
    // The page holds `offer` by reference, so the change of its id below reaches the card at the
    // next refresh.
    OpenPage([&](Ui& ui) { RealEstateApp::ListingCard(ui, offer); }, AppId::RealEstate);
    EXPECT_TRUE(driver.Sees(promise));
    EXPECT_TRUE(driver.Sees("можно продать за 75% рыночной цены"));
    EXPECT_FALSE(driver.Sees(useless));
    EXPECT_EQ(Game::BuyProp(offer), "");
    // Same kind and same city under a new id: another park on sale, not the one just bought.
    offer.id++;
    Phone::I->RefreshNow();
    driver.Wait(0.5);
    EXPECT_FALSE(driver.Sees(promise));
    EXPECT_TRUE(driver.Sees(useless));
    RealEstateApp::Confirm(offer);
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees(useless + ".\nК оплате"));
    driver.Tap("Отмена");
    RealEstateApp::MortgageSheet(offer);
    driver.Wait(0.5);
    driver.Tap("Оформить · взнос");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees(useless + ".\nПервый взнос"));
}

TEST_F(Work, WhoBuysAHomeReadsHowLongRentComesWhileHeIsAway) {
    constexpr int32_t garage = 9;
    const std::string limit = "Пока игра закрыта, аренда приходит только первые 16 часов.";
    Game::S->account = 10'000'000'000;
    for (const int32_t type : {0, garage}) {
        RealEstateApp::Confirm({.id = 7, .type = type, .region = 0, .price = 10'000'000});
        driver.Wait(0.5);
        EXPECT_EQ(driver.Sees(limit), type != garage);
        EXPECT_EQ(driver.Sees("Аренда пойдёт, когда включите «Сдавать жильцам» в «Моё»."), type != garage);
        driver.Tap("Отмена");
        driver.Wait(0.5);
    }
    RealEstateApp::MortgageSheet({.id = 7, .region = 0, .price = 10'000'000});
    driver.Wait(0.5);
    // The sheet is read before the tap, because its figures are compared with a debt that does not
    // exist until the contract is signed.
    const auto terms = ScreenReader::Look();
    driver.Tap("Оформить · взнос");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Оформить ипотеку?"));
    EXPECT_FALSE(driver.Sees(limit)) << "of a pledged home it mostly ends much sooner";
    driver.Tap("Подписать ЭЦП");
    ASSERT_EQ(Game::S->loans.size(), 1u);
    const auto atOnce = std::to_string(Game::WholeDebt(*Game::S->loans[0]));
    // Captions are compared by their digits, so «1 234 ₽» would match a debt of 1234. Some line of
    // the sheet must have named exactly what clears the new loan at once.
    EXPECT_TRUE(std::ranges::any_of(
        terms, [&](auto& item) { return Engine::Strings::DigitsIn(item.text) == atOnce; }));
}

TEST_F(Work, UnderArrestAHomeIsSoldForWhatTheQuestionSays) {
    Game::S->loans = {std::make_shared<Loan>(Loan{.overdue = 10'000'000'000, .overdueDays = 9})};
    Game::S->arrested = true;
    Game::S->cash = 0;
    const auto home = std::make_shared<Prop>(Prop{.id = Game::NextId(), .type = 0});
    Game::S->props = {home};
    const int64_t half = Game::PropSellPrice(*home) / 2;
    Open(AppId::RealEstate, "Моё");
    driver.Tap("Продать · ");
    driver.Wait(0.5);
    // Rub groups digits with non-breaking spaces and the screen is read with plain ones, hence the
    // replacement.
    EXPECT_TRUE(
        driver.Sees("После приставов останется " + Engine::Strings::Replace(Fmt::Rub(half), Fmt::NB, " ")));
    driver.Tap("Продать");
    EXPECT_EQ(Game::S->cash, half);
}

TEST_F(Work, WhoSellsHisLastTaxiParkHearsThatTheYellowPlatesGo) {
    constexpr int32_t taxiPark = 2;
    // The row is sought by its effect, so the test still holds when the table is reordered.
    const auto& types = Data::Props();
    const auto type =
        static_cast<int32_t>(std::ranges::find(types, taxiPark, &PropType::effect) - types.begin());
    // Leaves the player with exactly `parks` parks, asks to sell one and cancels. Nothing is sold,
    // so it can be called again with another number. Tells whether the question spoke of the
    // plates.
    auto warned = [&](int parks) {
        Game::S->props.clear();
        for (int i = 0; i < parks; i++)
            Game::S->props.push_back(std::make_shared<Prop>(Prop{.id = Game::NextId(), .type = type}));
        Open(AppId::RealEstate, "Моё");
        driver.Tap("Продать · ");
        driver.Wait(0.5);
        EXPECT_TRUE(driver.Sees("Продать объект?"));
        const bool sees = driver.Sees("жёлтые номера станут обычными");
        driver.Tap("Отмена");
        driver.Wait(0.5);
        return sees;
    };
    EXPECT_FALSE(warned(1));
    auto car = ::AddCar({.year = 2015, .osagoUntil = 4e9});
    Game::RegisterCar(*car);
    Game::SetPlateKind(*car, Game::TaxiPlate);
    EXPECT_FALSE(warned(2));
    EXPECT_TRUE(warned(1));
}

// An alert that stays open while the offer is bought, or the flat sold, does nothing twice.
TEST_F(Work, WhatIsSignedTwiceIsBoughtOnce) {
    Game::S->account = 10'000'000'000;
    const auto offer = Game::Listings(0, 0).front();
    for (int i = 0; i < 2; i++) {
        RealEstateApp::Confirm(offer);
        driver.Wait(0.5);
        driver.Tap("Подписать ЭЦП");
        driver.Wait(0.5);
    }
    EXPECT_EQ(Game::S->props.size(), 1u);
    Open(AppId::RealEstate, "Моё");
    driver.Tap("Продать · ");
    driver.Wait(0.5);
    // Sold behind the back of the open alert, whose button then has to find the flat gone.
    EXPECT_EQ(Game::SellProp(*Game::S->props[0]), "");
    const int64_t money = Game::S->account;
    driver.Tap("Продать");
    driver.Wait(0.5);
    EXPECT_EQ(Game::S->account, money);
    EXPECT_TRUE(driver.Sees("Объект уже продан"));
}
