/*
 * Checks the life of a number plate: how its beauty is scored and priced, how it is issued, bound
 * to a car, swapped, kept in the reserve, traded, or handed back. Most tests go through the shared
 * state S, and a plate that leaves the player's hands shows up in the string released, which the
 * fixture fills from a hook. Time matters, as a newly issued plate is bound to its car for 86400
 * seconds, so tests move now before they expect a swap. What depends on luck is repeated many
 * times and compared with the expected share within a margin.
 */
#include "Game/Plates/Plates.h"

#include <map>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/CarRent.h"
#include "Game/Fmt.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Player/Arrest.h"
#include "Game/Time/Daily.h"
#include "Game/Trade/BuyerChat.h"
#include "world.h"

using namespace Game;

namespace {

TEST(Plates, BeautyDecidesTheValue) {
    // The region counts as well as the digits and letters. A text that is no full plate scores 0
    // and still has the lowest value, 2500, instead of failing.
    struct {
        const char *num, *reg;
        int32_t score, tier;
        int64_t value;
    } const cases[] = {
        {"А001АА", "77", 129, 4, 75'830'000}, {"А777АА", "777", 133, 4, 104'430'000},
        {"В123ОР", "50", 42, 2, 72'000},      {"К456ТС", "116", 16, 1, 9000},
        {"Е035КХ", "05", 60, 3, 304'000},     {"М482ВД", "116", 0, 0, 2500},
        {"Е100ТТ", "95", 34, 2, 38'000},      {"Е070ВС", "197", 28, 1, 23'500},
        {"Е474ВС", "116", 9, 0, 5100},        {"Е477ВС", "12", 6, 0, 4000},
        {"Е222ВС", "12", 44, 2, 84'500},      {"АВ", "77", 0, 0, 2500},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.num);
        EXPECT_EQ(Plates::Score(c.num, c.reg), c.score);
        EXPECT_EQ(Plates::Tier(c.score), c.tier);
        EXPECT_EQ(Plates::Value(c.num, c.reg), c.value);
    }
    EXPECT_EQ(Plates::Pretty("А001АА", "77"), "А 001 АА  77");
    // A number that isn't complete can't be split into its groups, so it is shown as it stands.
    EXPECT_EQ(Plates::Pretty("А001", "77"), "А001 77");
}

class PlatesTest : public World {
  protected:
    PlatesTest() {
        S->account = 100'000'000;
        S->cards.clear();  // no cashback
        // A fixed seed makes the counts in the tests of chance the same in every run.
        R = Engine::Random(7);
        // Writes down each plate as "number|region;" in the order they are given up. The hook
        // captures this fixture, so the destructor has to replace it.
        Hooks::ReleasePlates = [this](auto& plates) {
            for (auto& plate : plates) released += plate.num + "|" + plate.reg + ";";
        };
    }
    ~PlatesTest() override {
        Hooks::ReleasePlates = [](auto&) {};
        Hooks::PlateTaken = [](auto&, auto&) { return false; };
        Hooks::GrantedPlate = [](auto&) { return PlateNumber{}; };
    }
    // The policy lasts 1000 seconds; a test that moves the clock further must renew it before
    // registering.
    std::shared_ptr<Car> AddInsured() {
        auto car = AddCar();
        car->osagoUntil = now + 1000;
        return car;
    }
    // Counts by the size of the reserve, so plates that are already there are included.
    static void FillReserve(size_t upTo) {
        while (S->plates.size() < upTo) AddPlate({Plates::Random(R), "50"});
    }
    std::string released;
};

TEST_F(PlatesTest, GeneratorsKeepTheirPromise) {
    for (int i = 0; i < 200; i++) {
        const auto num = Plates::Random(R);
        // The letters are Cyrillic and take two bytes each in UTF-8, so the length is counted in
        // characters: six, though there are nine bytes.
        EXPECT_EQ(Engine::Strings::Length(num), 6) << num;
        EXPECT_NE(Plates::Digits(num), "000");
        EXPECT_GE(Plates::Score(Plates::RandomNice(R, "77", 55), "77"), 55);
        const int64_t value = Plates::Value(Plates::Vip(R, "77", 15000, 120000), "77");
        EXPECT_TRUE(value >= 15000 && value <= 120000) << value;
        EXPECT_GE(Plates::Score(Plates::Gold(R, "116"), "116"), 46 + 24);
    }
    int tries = 0;
    // A growing number is true from the first call on, so each candidate seems taken. After 40
    // tries Fair returns a number all the same, which keeps it from looping for good.
    Hooks::PlateTaken = [&](auto&, auto&) { return ++tries; };
    EXPECT_FALSE(Plates::Fair(R, "77").empty());  // everything is taken: it gives up
    EXPECT_EQ(tries, 40);
}

TEST_F(PlatesTest, ANewPlateIsBoundToItsCarForADay) {
    auto car = AddInsured();
    // One rouble less than the fee of 2850.
    S->account = 2849;
    S->cash = 0;
    EXPECT_EQ(RegisterCar(*car), "Недостаточно средств");
    S->account = 100'000;
    car->osagoUntil = 0;
    EXPECT_EQ(RegisterCar(*car), "Для постановки на учёт нужен полис ОСАГО");
    // Long enough to outlast the day that passes below.
    car->osagoUntil = now + 100'000;
    // A number is granted for the kind "reg" alone, so the expected А123ВС proves that
    // registration asked for that kind.
    Hooks::GrantedPlate = [](auto& kind) { return PlateNumber{kind == "reg" ? "А123ВС" : "", "77"}; };
    EXPECT_EQ(RegisterCar(*car), "");
    EXPECT_EQ(RegisterCar(*car), "Уже на учёте");
    EXPECT_EQ(car->plateNum, "А123ВС");
    EXPECT_EQ(S->account, 100'000 - 2850);

    auto spare = AddPlate({"О777ОО", "77"});
    EXPECT_EQ(SwapPlate(*car, *spare), "Номер выдан меньше 24 ч назад — заменить его можно позже");
    // The last second of the binding; at 86400 exactly the plate is free.
    now += 86399;
    EXPECT_TRUE(PlateFresh(*car));
    now += 1;
    // The mark was meant for the old plate. After the swap it must be true again, or the new plate
    // would go away with the car.
    car->keepPlate = false;
    EXPECT_EQ(SwapPlate(*car, *spare), "");
    EXPECT_EQ(car->plateNum, "О777ОО");
    EXPECT_TRUE(car->keepPlate) << "only the other one was to go with the car";
    EXPECT_EQ(S->plates.at(0)->num, "А123ВС");
    // The spare has left the reserve, but the local pointer keeps it alive, so asking again is a
    // plain refusal.
    EXPECT_EQ(SwapPlate(*car, *spare), "Этого номера больше нет в резерве");

    SetOffered(car->id, true);
    EXPECT_EQ(Deregister(*car), "Машина уже выставляется — подождите ответа");
    SetOffered(car->id, false);
    EXPECT_EQ(Deregister(*car), "");
    EXPECT_EQ(S->plates.size(), 2u);
    // This plate comes from the reserve and was not issued now, so no new day of binding begins.
    EXPECT_EQ(RegisterCar(*car, S->plates[1].get()), "");
    EXPECT_FALSE(PlateFresh(*car));
    EXPECT_EQ(released, "");
}

TEST_F(PlatesTest, AFullReserveTakesNothingMore) {
    auto car = AddInsured(), fresh = AddInsured();
    RegisterCar(*car);
    // After this day the first car's plate is free, while the one issued next is still bound. The
    // two then part ways when the reserve is full.
    now += 86400;
    fresh->osagoUntil = now + 1000;
    RegisterCar(*fresh);
    FillReserve(99);
    Refusal why;
    // With 99 in the reserve one more fits; the hundredth is the last.
    EXPECT_TRUE(RollPlate(why));
    EXPECT_FALSE(RollPlate(why));
    EXPECT_EQ(why, "В резерве максимум 100 номеров");
    EXPECT_FALSE(SpinPlate(why));
    EXPECT_EQ(why, "Резерв полон (100) — продайте или повесьте номер");
    EXPECT_EQ(Deregister(*car),
              "Резерв номеров полон (100/100) — продайте номер на Чёрном рынке или повесьте его на машину");

    // Read before deregistering, which takes the plate off the car.
    const auto plate = Plates::Key(fresh->plateNum, fresh->plateReg) + ";";
    EXPECT_EQ(Deregister(*fresh), "");  // its plate is still bound: the police keep it
    EXPECT_TRUE(LastNote().starts_with("Номер сдан в ГИБДД: "));
    EXPECT_EQ(released, plate);
    released.clear();
    // A full reserve turns the plate away, and it is released instead of being lost without a
    // trace.
    EXPECT_FALSE(ToReserve("А001АА", "77"));
    EXPECT_EQ(released, "А001АА|77;");
    released.clear();
    // The car is gone from the garage, but the local pointer still holds it, so its plate can be
    // read for the comparison.
    RemoveCar(*car);
    EXPECT_EQ(released, Plates::Key(car->plateNum, car->plateReg) + ";");
}

// It may have cost more than the car, and a full reserve is no reason to lose it.
TEST_F(PlatesTest, ThePlateOfACarThatIsTakenAwayStaysItsOwners) {
    S->notify138 = true;  // notes of all apps are shown
    // Four ways to lose a car, each with the least state that makes it possible. Some depend on
    // luck, so the loop below sets everything up anew for each try.
    const struct {
        const char* who;
        std::function<void(const std::shared_ptr<Car>&)> takes;
    } cases[] = {
        {"a tenant",
         [&](auto& car) {
             car->renterRating = 1;
             car->busyUntil = now;
             FinishRent(*car);
         }},
        {"the police who search for him",
         [](auto& car) {
             car->stolen = true;
             Detain("Погоня");
         }},
        {"the police whom a buyer has called",
         [](auto& car) {
             car->stolen = true;
             S->offers = {std::make_shared<SaleOffer>()};
             S->offers[0]->carId = car->id;
             FinishDeal(*S->offers[0], *car, 1);
         }},
        {"the bank",
         [&](auto& car) {
             // With all purses empty the overdue rouble can't be collected, so the bank turns to
             // the pledged car.
             S->account = S->cash = S->savings = 0;
             S->loans = {std::make_shared<Loan>()};
             S->loans[0]->overdue = 1;
             S->loans[0]->overdueDays = 4;
             S->loans[0]->pledgeCar = car->id;
             S->loans[0]->pledgeProp = -1;
             LoansDay(now);
         }},
    };
    for (auto& [who, takes] : cases)
        for (const bool fresh : {false, true}) {
            SCOPED_TRACE(std::string(who) + (fresh ? ", a fresh plate" : ""));
            std::shared_ptr<Car> car;
            // Starts over from a clean garage and reserve until the car is really taken. An
            // ordinary sale removes it as well, but there the plate has another fate, so such a
            // round doesn't count.
            do {  // until luck takes it
                S->cars.clear();
                S->plates.clear();
                S->notes.clear();
                // Full on purpose: the returned plate must be let in beyond the limit and make
                // 101.
                FillReserve(100);
                released.clear();
                car = AddCar();
                car->registered = true;
                car->plateNum = "А001АА";
                car->plateReg = "77";
                // Holds the moment when the binding ends; zero, or a time gone by, means that the
                // plate is free.
                car->plateFresh = fresh ? static_cast<int64_t>(now) + 1 : 0;
                takes(car);
            } while (Has(S->cars, *car) || LastNote().starts_with("Машина продана"));
            EXPECT_EQ(HasPlate("А001АА", "77"), !fresh);
            EXPECT_EQ(S->plates.size(), fresh ? 100u : 101u);
            EXPECT_EQ(released, fresh ? "А001АА|77;" : "");
            const auto told = fresh ? " Номер А 001 АА  77 выдан меньше 24 ч назад и ушёл вместе с машиной."
                                    : " Номер А 001 АА  77 остался у вас — он в резерве Госслуги.";
            EXPECT_TRUE(Engine::Strings::Contains(LastNote(), told)) << LastNote();
        }
}

TEST_F(PlatesTest, ThePlateThatASeizedCarIsOfferedWithIsNotDoubled) {
    // With keepPlate the plate stays with its owner; without it, it is part of the offer and must
    // not appear in the reserve too. The numbers differ because the first pass leaves its plate
    // there, where the second would find it.
    for (const bool keeps : {true, false}) {
        auto car = AddCar();
        car->pts = Car::Forged;
        car->registered = true;
        car->plateNum = keeps ? "А001АА" : "А002АА";
        car->plateReg = "77";
        car->keepPlate = keeps;
        SetOffered(car->id, true);  // and the server's answer is on its way
        Detain("Погоня");
        EXPECT_EQ(HasPlate(car->plateNum, "77"), keeps);
    }
}

TEST_F(PlatesTest, AForgedTitleIsFoundOutHalfOfTheTime) {
    int seized = 0, arrested = 0;
    for (int i = 0; i < 400; i++) {
        // Heat and money are reset each time, so no round depends on the arrests and fines before
        // it. From 1000000 a seizure takes 150000.
        S->heat = 0;
        S->account = 1'000'000;
        auto car = AddInsured();
        car->pts = 3;
        car->stolen = i % 2;
        const auto outcome = RegisterCar(*car);
        if (outcome.empty()) continue;
        seized++;
        arrested += outcome == "Задержаны за подделку документов";
        EXPECT_EQ(S->account, 850'000);
        EXPECT_FALSE(Has(S->cars, *car));
        // Looked up by its app, as an arrest may add notes of its own in front.
        const auto told =
            std::ranges::find_if(S->notes, [](auto& note) { return note->app == int32_t(AppId::Gos); });
        ASSERT_NE(told, S->notes.end());
        const auto& text = (*told)->text;
        EXPECT_NE(text.find(CarName(*car) + " изъята, штраф " + Fmt::Rub(150'000)), text.npos) << text;
        EXPECT_EQ(text.find("угон") != text.npos, car->stolen) << text;
    }
    // Half of 400 cars are seized, and half of those bring an arrest. The margins are more than
    // four standard deviations wide, about 10 and 9, so luck alone hardly breaks them.
    EXPECT_NEAR(seized, 200, 50);
    EXPECT_NEAR(arrested, 100, 40);
}

TEST_F(PlatesTest, TaxDebtsBarRegistration) {
    auto car = AddInsured();
    // The limit is 50000 inclusive: one rouble more bars the car, the exact sum does not.
    car->taxDebt = 50001;
    EXPECT_EQ(RegisterCar(*car), "Регистрация ограничена: долг по налогам " + Fmt::Rub(50001));
    car->taxDebt = 50000;
    EXPECT_EQ(RegisterCar(*car), "");
}

TEST_F(PlatesTest, StrangersOfferAndCheat) {
    EXPECT_EQ(S->black.size(), 6u);  // from the first minute on
    int64_t cheats = 0, counted = 0;
    // The old hook is kept and put back below, since this one refers to a local counter.
    const auto stat = std::exchange(Hooks::Stat, [&](auto& kind, int64_t amount) {
        if (kind == "street") counted += amount;  // for the pass's task
    });
    for (int i = 0; i < 3000; i++) {
        auto offer = std::make_shared<PlateOffer>(PlateOffer{NextId(), "М482ВД", "116", "Профессор", 100, 1});
        S->black = {offer};
        bool cheated = false;
        // A cheat answers with an empty text too; it shows in the reserve, which stays empty.
        // Either way the offer is used up.
        EXPECT_EQ(BuyPlate(*offer, cheated), "");
        EXPECT_EQ(BuyPlate(*offer, cheated), "Номер уже продан");
        cheats += S->plates.empty();
        S->plates.clear();
    }
    Hooks::Stat = stat;
    // Each point of rating short of 5 adds 3.5 %, so a seller rated 1 cheats in 14 % of the deals,
    // about 420 of 3000. Those don't count for the task.
    EXPECT_NEAR(cheats, 3000 * 4 * 0.035, 70);
    EXPECT_EQ(counted, 3000 - cheats);
}

TEST_F(PlatesTest, ASoldPlateIsPaidOnce) {
    auto plate = AddPlate({"В123ОР", "50"});
    const auto buyers = PlateBuyers(*plate);
    ASSERT_EQ(buyers.size(), 3u);
    EXPECT_GE(buyers[0]->rating, 4.2f);
    now += 599;
    // The lists hold shared pointers, so being equal means the very same offers and not just
    // similar ones: within ten minutes the buyers don't change.
    EXPECT_EQ(PlateBuyers(*plate), buyers);
    // The same id with another number must get its own buyers, so the id alone is not enough to
    // remember them by.
    EXPECT_NE(PlateBuyers({plate->id, "М482ВД", "116"}), buyers);  // in a new life ids begin anew
    // 35 % of the value: 72000 × 0.35 = 25200.
    EXPECT_EQ(PlateInstant(*plate), 25200);
    bool cheated = false;
    // A full rating, so that this sale is paid and not a cheat.
    buyers[0]->rating = 5;
    const int64_t before = S->account;
    EXPECT_EQ(SellPlate(*plate, *buyers[0], cheated), "");
    EXPECT_EQ(S->account, before + buyers[0]->price);
    EXPECT_EQ(SellPlate(*plate, *buyers[0], cheated), "Этого номера больше нет в резерве");
    SellPlateInstant(*plate);
    auto cheap = AddPlate({"М482ВД", "116"});
    // The first plate is sold already and the cheap one is named twice, so one sale is paid: 35 %
    // of 2500 is 875, which comes out as 900.
    EXPECT_EQ(SellPlatesInstant({plate, cheap, cheap}), 900);
    EXPECT_EQ(S->account, before + buyers[0]->price + 900);
    EXPECT_EQ(released, "В123ОР|50;М482ВД|116;");
}

TEST_F(PlatesTest, TheSpinKeepsItsOdds) {
    std::map<int32_t, int> tiers;
    for (int i = 0; i < 5000; i++) {
        int32_t tier = 0;
        const auto plate = RollSpin(R, tier, true);
        // The tier is reported separately from the plate, and the two must agree, or the player
        // would be shown a rarity that he doesn't get.
        EXPECT_EQ(tier, Plates::Tier(Plates::Score(plate.num, plate.reg)));
        tiers[tier]++;
    }
    // The expected shares are 95, 3, 1, 0.7 and 0.3 %, which make up the whole. The margin for the
    // rarest is almost its full count, so the test only notices when it is absent or about twice
    // too frequent.
    EXPECT_NEAR(tiers[0], 4750, 60);
    EXPECT_NEAR(tiers[1], 150, 45);
    EXPECT_NEAR(tiers[2], 50, 30);
    EXPECT_NEAR(tiers[3], 35, 25);
    EXPECT_NEAR(tiers[4], 15, 14);

    Refusal why;
    // Two spins more than the log holds: the counter goes on to 12, while the log keeps the latest
    // ten with the newest first.
    for (int i = 0; i < 12; i++) EXPECT_TRUE(SpinPlate(why));
    EXPECT_EQ(S->plateSpins, 12);
    EXPECT_EQ(S->spinLog.size(), 10u);
    EXPECT_EQ(S->spinLog[0], S->plates.back()->num + " " + S->plates.back()->reg);
}

}  // namespace
