// What the staff does to a player: its orders reach his phone through the server and are carried out there,
// and what cannot be read is neither lost without a word nor half done.
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Player/Life.h"
#include "Game/Time/GameClock.h"
#include "Net/Trade/Deals.h"
#include "Net/Wire/WireMarket.h"
#include "phone_here.h"

namespace {

// Sends a player's phone the staff's orders and deliveries and looks at what becomes of his
// record. SetUp gives him 123'000 in three pockets, two cars alike but for their colour, a loan
// pledged with the second, a property and a fine, and saves that. Most tests hand over one inbox
// item with Deliver and look at Game::S straight after. What also needs the server's consent, such
// as listings or a nickname, is waited for with Soon.
class Staff : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        auto& s = *Game::S;
        s.account = 100'000;
        s.cash = 20'000;
        s.savings = 3'000;
        for (int32_t color : {1, 2}) s.cars.push_back(Game::NewCar(7, 2012, color, 50'000, 60));
        s.props.push_back(std::make_shared<Prop>(Prop{.id = 77, .type = 2}));
        s.loans.push_back(
            std::make_shared<Loan>(Loan{.id = 5, .name = "Кредит", .pledgeCar = s.cars[1]->id}));
        s.fines.push_back(std::make_shared<Fine>());
        Game::SaveNow();
    }
    // All his money in one sum, so that a test can ask for zero without naming each pocket.
    static int64_t Everything() { return Game::Money(*Game::S); }
};

}  // namespace

// One record goes through all the orders in turn, so the rows depend on their order: the sums, car
// counts and names expected in a row include what the rows above it have done. An empty note means
// that the text of the message is not compared.
TEST_F(Staff, EveryOrderIsCarriedOutAndThePlayerHearsOfIt) {
    auto& s = *Game::S;
    const auto me = "/api/players/" + std::to_string(Net::Me->id);
    // Some numbers, traced. Half of 123'000 is 61'500; taken from the account it leaves 38'500,
    // which moves to frozenCash while cash and savings stay. The 21'000 after that empty the cash
    // of 20'000 first and take the last 1'000 from savings. The car id 4294967297 is 2^32 + 1 and
    // fits no 32-bit number, so the car must be found by model, year and colour, and the loan
    // loses its pledge with it.
    const struct {
        const char *order, *note;
        std::function<bool()> done;
    } orders[] = {
        {R"({"act":"jail","minutes":2,"text":"спам"})", "2 мин. · спам",
         [&] { return Game::Jailed() && s.jailUntil > Game::Now() + 290; }},
        {R"({"act":"unjail"})", "Решение администрации QEL", [] { return !Game::Jailed(); }},
        {R"({"act":"fz115","amount":50})", "",
         [&] { return s.account == 0 && s.frozenCash == 38'500 && s.cash == 20'000 && s.savings == 3'000; }},
        {R"({"act":"takemoney","amount":21000,"text":"возврат"})",
         "Администрация списала 21\u00A0000\u00A0₽ · возврат",
         [&] { return s.cash == 0 && s.savings == 2'000; }},
        {R"({"act":"delcar","car":4294967297,"model":7,"year":2012,"color":2})", "Lada Priora, 2012",
         [&] { return s.cars.size() == 1 && s.cars[0]->color == 1 && s.loans[0]->pledgeCar == -1; }},
        {R"({"act":"givecar","model":7,"year":2020,"color":2})", "Lada Priora, 2020",
         [&] { return s.cars.size() == 2 && s.cars[1]->paid == 0; }},
        {R"({"act":"goldcar","text":"gold_m5"})", "", [&] { return s.cars.size() == 3 && s.cars[2]->gold; }},
        {R"({"act":"setnick","text":"Пётр|Сидоров"})", "",
         [&] { return s.middleName == "Игоревич" && Net::Me->nick == "Пётр Сидоров"; }},
        {R"({"act":"setnick","text":"Иван"})", "",
         [&] { return Soon([&] { return anna.Get<NPlayerRes>(me).player->nick == "Иван"; }); }},
        {R"({"act":"setnick"})", "", [&] { return s.firstName == "Иван"; }},
        {R"({"act":"delprop","car":77})", "", [&] { return s.props.empty(); }},
        {R"({"act":"delphoto"})", "Администрация QEL удалила ваше фото профиля", [] { return true; }},
        {R"({"act":"cleardebt"})", "Кредиты, кредитка и штрафы погашены администрацией",
         [&] { return s.loans.empty() && s.fines.empty(); }},
        {R"({"act":"zeromoney"})", "", [&] { return Everything() == 0; }},
    };
    // The result is checked right after the delivery, without waiting; only the row that asks the
    // server for the new nickname waits by itself.
    for (auto& [order, note, done] : orders) {
        Deliver("admin", "", 0, order);
        EXPECT_TRUE(done()) << order;
        if (*note) {
            EXPECT_EQ(Newest().text, note);
        }
    }
}

// Notes about his plates are muted from the first day on.
TEST_F(Staff, APlateThatItGivesIsToldOf) {
    Game::S->muted = {static_cast<int32_t>(AppId::Gos)};
    // The payload holds the number and its region with a bar between them; both parts are needed.
    Deliver("plate", "QEL: выдан номер", 0, "А777АА|77");
    EXPECT_TRUE(Newest().title.starts_with("Номер выдан")) << Newest().title;
}

TEST_F(Staff, ACarThatItTakesLeavesItsPlate) {
    auto& s = *Game::S;
    auto& car = *s.cars[0];
    car.registered = true;
    car.plateNum = "А777АА";
    car.plateReg = "77";
    // This order carries no car id, so model, year and colour alone choose between the two cars.
    // The text joins three things: the car, the reason and what became of its plate.
    Deliver("admin", "", 0, R"({"act":"delcar","model":7,"year":2012,"color":1,"text":"обман"})");
    EXPECT_EQ(s.cars.size(), 1u);
    EXPECT_TRUE(Game::HasPlate("А777АА", "77")) << "it may have cost more than the car";
    EXPECT_TRUE(Newest().text.starts_with("Lada Priora, 2012 · обман · Номер ")) << Newest().text;
}

// What the server calls a row of the table may be another design here.
TEST_F(Staff, DesignsOfBrandsAreKnownByTheirKeys) {
    auto& s = *Game::S;
    // The two keys differ only in the first field and in the last, the name, so year, price and
    // colour cannot tell the cars apart.
    const std::string other = "B3M2|0|1|245|3980000|2026|6.50|250|54|Волга|Титан",
                      key = "B3M1|0|1|245|3980000|2026|6.50|250|54|Волга|Атлант";
    for (auto& cm : {other, key}) {
        s.cars.push_back(Game::NewCar(CustomCars::Index(cm), 2026, 1, 0, 100));
        s.cars.back()->cm = cm;
    }
    // Names in the order of the garage, so one comparison shows both which car has gone and that
    // the others stayed.
    auto left = [&] {
        std::string names;
        for (auto& car : s.cars) names += Game::CarName(*car) + "; ";
        return names;
    };
    // The server has an open listing that this record doesn't know of.
    Car offered = *s.cars.back();
    // The offered car now carries the table index of one design and the key of the other. The key
    // must win: "Атлант" is held and "Титан" stays.
    offered.model = CustomCars::Index(other);
    static int64_t deal = 900;  // one that has ended is never held again
    NetGame::SeeDeals({{.id = ++deal, .price = 5, .title = "Волга", .car = Engine::Json::Write(offered)}});
    EXPECT_EQ(left(), "Lada Priora, 2012; Lada Priora, 2012; Волга Титан, 2026; ");
    ASSERT_EQ(s.netHeld.size(), 1u);
    // The car has to be back in the garage before the order below, or there would be nothing for
    // it to take and the same list would prove nothing.
    NetGame::ReturnHeld(deal);

    // A model of -1 fits no row of the table, which leaves the key in "cm" as the only way to find
    // the car.
    Deliver("admin", "", 0, R"({"act":"delcar","model":-1,"year":2026,"color":1,"cm":")" + key + "\"}");
    EXPECT_EQ(left(), "Lada Priora, 2012; Lada Priora, 2012; Волга Титан, 2026; ");
}

TEST_F(Staff, AWipedPlayerKeepsHisLevelAndNothingElse) {
    auto& s = *Game::S;
    ASSERT_EQ(NetGame::ListOnline(*s.cars[0], 50'000, ""), "");
    ASSERT_TRUE(Soon([&] { return s.netHeld.size() == 1; }));
    // Kept now because the wipe empties netHeld, and the number is needed at the end to try to buy
    // the listing.
    const int64_t listing = s.netHeld[0]->listing;
    // The page of a car is left open on purpose: the wipe then takes that car away from under a
    // screen that shows it.
    Phone::I->OpenApp(AppId::Garage);
    driver.Wait(1);
    driver.Tap("Lada Priora, 2012");
    Shot("wipe_before");

    Order({"wipe", std::to_string(Net::Me->id), "365 дней"});
    EmptyInbox();
    EXPECT_TRUE(Sees("Вы долго не заходили в игру (365 дней)"));
    Shot("wipe");
    driver.Tap("Понятно");
    Shot("wipe_after");
    EXPECT_EQ(s.level, 20);
    EXPECT_EQ(Everything(), 0);
    EXPECT_TRUE(s.cars.empty() && s.netHeld.empty() && s.props.empty() && s.loans.empty() &&
                s.plates.empty());
    // One entry books the whole loss: 100'000 + 20'000 + 3'000.
    EXPECT_EQ(s.txns.at(0)->amount, -123'000);
    // The car is gone from the phone, so its listing must be closed on the server as well, or
    // another player could still pay for it.
    const auto bought = anna.Pay<NListingsRes>("/api/market/" + std::to_string(listing) + "/buy",
                                               NOfferReq{.price = 50'000}, 50'000);
    EXPECT_EQ(bought.error, "Объявление уже закрыто");
}

TEST_F(Staff, WhatCannotBeReadChangesNothingAndIsReported) {
    auto& s = *Game::S;
    const auto account = s.account;
    const auto cars = s.cars.size();
    const std::string own = "Машина не загрузилась", other = "Доставка не загрузилась";
    const struct {
        const char *kind, *payload;
        std::string title;
    } broken[] = {
        {"car", "{", own},        {"lot", "{}", own},         {"lot", R"({"model":99999})", own},
        {"box", "[]", other},     {"bp", "", other},          {"casecar", R"({"model":-1})", own},
        {"giftcar", "null", own}, {"plate", "А777АА", other}, {"plate", "|77", other},
        {"admin", "jail", other},
    };
    for (auto& [kind, payload, title] : broken) {
        // Emptied before each delivery, so that a count of one proves that there was a single
        // message and not a second one beside it.
        s.notes.clear();
        Deliver(kind, "Посылка", 500, payload);
        ASSERT_EQ(s.notes.size(), 1u) << kind;
        EXPECT_EQ(Newest().title, title) << kind << payload;
        EXPECT_EQ(Newest().text, "Посылка — напишите в поддержку QEL, администрация выдаст её вручную.");
    }
    Deliver("marketsell", "", 500, "?", 12345);  // it means nothing without its deal, whatever it says
    // The items carried 500 each and none of it may have been booked: an item that can't be read
    // gives neither its goods nor its money.
    EXPECT_EQ(s.account, account);
    EXPECT_EQ(s.cars.size(), cars);
}

TEST_F(Staff, ListingsBeyondTheLimitAreSoldForWhatTheyAreWorth) {
    auto& s = *Game::S;
    // The second car is the pledge of this loan; with the loan gone both cars are free to be
    // offered like the ones added below.
    s.loans.clear();
    server.Data().Run("UPDATE accounts SET vipUntil = ? WHERE id = ?", int64_t(Game::Now()) + 3600,
                      Net::Me->id);
    while (s.cars.size() < 5) {
        s.cars.push_back(Game::NewCar(7, 2012, 3, 50'000, 60));
        driver.Wait(0.1);  // nobody gets two alike in the same moment
    }
    // Each pass offers the first car and waits until it has left the garage, because cars[0] must
    // be the next one by then.
    while (!s.cars.empty()) {
        const auto left = s.cars.size();
        ASSERT_EQ(NetGame::ListOnline(*s.cars[0], 50'000, ""), "");
        ASSERT_TRUE(Soon([&] { return s.cars.size() < left; }));
    }
    server.Data().Run("UPDATE accounts SET vipUntil = 0");
    server.Restart();
    const auto account = s.account;
    // Of five listings three may stay once the VIP time is over. The other two are sold, not given
    // back, so the garage stays empty and the account grows by more than 50'000.
    ASSERT_TRUE(Soon([&] {
        NetGame::PollInbox();
        return s.netHeld.size() == 3;
    }));
    EXPECT_GT(s.account, account + 50'000);
    EXPECT_EQ(s.cars.size(), 0u);
}
