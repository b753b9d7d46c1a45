// What the server gives and keeps: every kind of inbox item, shared lots, plates with their code challenge,
// photos.
#include <cfloat>

#include "Engine/App.h"
#include "Engine/Files.h"
#include "Engine/Picker.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Bankruptcy.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/SpecialPlates.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Schedule.h"
#include "Net/Sync/Activity.h"
#include "Net/Sync/Inbox.h"
#include "Net/Trade/Deals.h"
#include "Net/Trade/LiveLots.h"
#include "Net/Trade/NetTrade.h"
#include "Net/Trade/Notary.h"
#include "Net/Trade/PlateReg.h"
#include "Net/Trade/Transfers.h"
#include "UI/Online/AntiBot.h"
#include "UI/Online/AvatarPhotos.h"
#include "fault_proxy.h"
#include "phone_here.h"
#include "spoil.h"

namespace {

// Runs a whole phone against a real server to see that goods, money, plates and photos arrive once
// and that both sides agree afterwards. Items go in through Deliver, or through Post and a later
// poll, and the tests compare Game::S with the server's tables, which they also change by hand to
// bring about a moment that would be slow to wait for. Several put a FaultProxy in between to lose
// traffic and then let the line recover.
class Synchronised : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        Game::S->notify138 = true;  // notes of all apps are shown
        Game::S->muted.clear();
    }
};

// The payload of a sound, plain car; a test changes just the fields that it is about. With no
// argument the change does nothing.
std::string CarJson(const std::function<void(Car&)>& change = [](Car&) {}) {
    Car car;
    car.model = 3;
    car.year = 2015;
    car.cond = 70;
    car.mileage = 90'000;
    change(car);
    return Engine::Json::Write(car);
}

}  // namespace

TEST_F(Synchronised, EveryKindOfDeliveryReachesThePlayerOnce) {
    auto& s = *Game::S;
    const int64_t before = s.account;
    Deliver("money", "Перевод от Анна Орлов", 500, "за колёса");
    EXPECT_EQ(Newest().text, "Перевод от Анна Орлов · «за колёса»");
    s.notes.clear();
    // The bar separates the fields of a line in jobHistory, so the one inside "смена|ночь" is
    // stored as a slash; left as it is, it would split the line in the wrong place.
    Deliver("money", "Зарплата: Автомойка — Мойщик", 20'000, "смена|ночь");
    ASSERT_EQ(s.notes.size(), 1u);
    EXPECT_EQ(Newest().title, "Смена окончена");
    EXPECT_TRUE(Newest().text.starts_with("Автомойка · Мойщик: +20"));
    EXPECT_TRUE(s.jobHistory.at(0).starts_with("w|20000|"));
    EXPECT_TRUE(s.jobHistory.at(0).ends_with("|Автомойка — Мойщик|смена/ночь"));
    // Income of very different origin, all told by the same bank note with the sender's title as
    // its text.
    for (auto* title :
         {"Подарок от игрока Анна", "Приглашённый игрок: Анна", "ReruDuvo: продан «Кейс от QEL 2026»",
          "Рынок: продан номер А 777 АА 77", "Война клубов: награда за Казань", "Удержанный доход выплачен",
          "Бонус по приглашению: 10 уровень"}) {
        Deliver("money", title, 1000);
        EXPECT_TRUE(Newest().title.starts_with("Zorozozo: +1")) << title;
        EXPECT_EQ(Newest().text, title);
    }
    // Income from the club is told in spite of this, as the next two deliveries show.
    s.muted = {int32_t(AppId::Clubs)};  // as for every new player
    Deliver("club", "Территория Казани", 1'000, "Покраска · xp:12");
    EXPECT_TRUE(Newest().text.starts_with("Покраска — выполнено: +1"));
    Deliver("club", "Задание клуба", 1'000, "Продать 2 машины · xp:120");
    EXPECT_EQ(Newest().title, "Личное задание выполнено");
    Deliver("note", "", 0, R"({"type":"notify","title":"Предложение цены","text":"Анна","app":"Market"})");
    EXPECT_EQ(Newest().title, "Предложение цены");
    // 500 + 20'000 + 7 × 1'000 + 2 × 1'000. The note about an offered price brings no money.
    EXPECT_EQ(s.account, before + 29'500);

    Deliver("plate", "Номер куплен", 0, "А777АА|77");
    EXPECT_TRUE(Game::HasPlate("А777АА", "77"));
    Deliver("plate", "Номер не продан за 14 дней", 0, "А778АА|77");
    EXPECT_TRUE(Newest().text.ends_with(" · не продан за 14 дней")) << "nobody has withdrawn it";
    // A year of 0 and a colour of 99 are outside what the model offers; the year is raised to the
    // first in which it was built.
    Deliver("casecar", "", 0, R"({"model":5,"year":0,"color":99})");
    EXPECT_EQ(s.cars.at(0)->year, Game::M(*s.cars[0]).y1);
    Deliver("giftcar", "", 0, R"({"model":6,"year":2026,"color":1})");
    EXPECT_TRUE(Sees("Нас уже 10 000!"));
    // The gift opens a window of its own, which has to be closed before the test goes on.
    driver.Tap("Спасибо!");
    Deliver("bp", "", 0, R"({"money":100,"xp":5,"text":"Неделя 1"})");
    EXPECT_EQ(Newest().title, "Награда пропуска получена");
    EXPECT_EQ(s.cars.size(), 2u);  // no car in that one
    Deliver("admin", "", 0, R"({"act":"givecar","model":7,"year":2020,"color":2,"text":"за терпение"})");
    EXPECT_TRUE(Newest().text.ends_with(" · за терпение"));
    EXPECT_EQ(s.cars.size(), 3u);
}

TEST_F(Synchronised, TheMarketsOwnBuyersBringExperience) {
    // Puts a car into netHeld under listing 5, sells it and returns the experience gained. The
    // listing must match, because the delivery finds the car that was sold through it.
    const auto sell = [&](const std::string& title) {
        const int64_t had = Game::S->xp;
        const auto held = std::make_shared<NetHeld>();
        held->listing = 5;
        held->car = CarJson([](Car& car) { car.paid = 100'000; });
        Game::S->netHeld.push_back(held);
        Deliver("sale", title, 500'000, "Анна О.", held->listing);
        return Game::S->xp - had;
    };
    EXPECT_EQ(sell("Lada, 2019 · ReruDuvo"), 112);
    EXPECT_TRUE(Newest().text.starts_with("Lada, 2019 · +")) << "the mark is for the phone alone";
    // The mark counts only at the end of the title. In the last row it stands in the middle, as
    // part of a name that a player chose himself.
    for (auto* between :
         {"Lada, 2019", "Нотариус: Lada, 2019", "Завод · ReruDuvo X, 2026"})  // a player's brand
        EXPECT_EQ(sell(between), 0) << "friends could sell each other one car for ever";
    // Four sales of 500'000 were delivered, and only the one to the market's own buyer counts as
    // earned.
    EXPECT_EQ(Game::S->statEarned, 500'000);
}

TEST_F(Synchronised, AStakeThatComesBackIsNoMoneySentAway) {
    const auto loan = std::make_shared<Loan>(), later = std::make_shared<Loan>();
    Game::S->loans = {loan};
    Game::S->account = 1'000'000;
    // Three payments, 257'000 in all, are booked on the loan as money sent away.
    for (int64_t bid : {100'000, 150'000}) Game::Pay(bid, "Аукцион: ставка на Lada");
    Game::Pay(7'000, "Заезд: ставка организатора");
    // Taken after the stakes were paid, so neither they nor their return concern it; its 50 must
    // stay as it is.
    later->taken = Game::Now() + 1;
    later->sentAway = 50;
    Game::S->loans.push_back(later);
    // No stake was ever put on this car, so nothing is taken off although the sum fits one of the
    // payments.
    Deliver("money", "Возврат: ставка на ГАЗ", 100'000);
    EXPECT_EQ(loan->sentAway, 257'000);
    // 257'000 - 100'000 - 7'000 leaves 150'000, the higher bid, which is also the one payment
    // still counted as sent lately.
    Deliver("money", "Возврат: ставка на Lada", 100'000);
    Deliver("money", "Возврат: ставка на заезд", 7'000);
    EXPECT_EQ(loan->sentAway, 150'000) << "he leads with it";
    EXPECT_EQ(later->sentAway, 50);
    // The entries in txns must follow the loan, since the same question can be asked of either.
    EXPECT_EQ(std::ranges::count_if(Game::S->txns, [](auto& txn) { return Game::SentLately(*txn); }), 1);
}

TEST_F(Synchronised, ATransferThatIsRefusedIsNoMoneySentAway) {
    const auto loan = std::make_shared<Loan>();
    Game::S->loans = {loan};
    const int64_t before = Game::S->account;
    std::string refused;
    // The transfer goes to the player's own id, which the server is sure to refuse. The sum is
    // taken and booked on the loan at once, before the answer, so the refusal has to undo both.
    NetGame::Transfer("", player, 200'000, "", [&](auto& refusal, auto) { refused = refusal; });
    EXPECT_EQ(loan->sentAway, 200'000);
    ASSERT_TRUE(Soon([&] { return !refused.empty(); }));
    EXPECT_EQ(refused, "Нельзя перевести самому себе");
    EXPECT_EQ(Game::S->account, before);
    EXPECT_EQ(loan->sentAway, 0) << "the court would not write it off";
    EXPECT_TRUE(std::ranges::none_of(Game::S->txns, [](auto& txn) { return Game::SentLately(*txn); }));
}

TEST_F(Synchronised, UnderArrestADeliveryNamesWhatTheBailiffsLeave) {
    const auto loan = std::make_shared<Loan>();
    // An arrest with 1'000'000 overdue takes half of what comes in: of each 1'000 the note must
    // name the 500 that he gets in cash.
    loan->overdue = 1'000'000;
    loan->overdueDays = 9;
    Game::S->loans.push_back(loan);
    Game::S->arrested = true;
    const std::array<std::string, 3> deliveries[] = {
        {"sale", "Lada", "Анна"},
        {"club", "Задание клуба", "Покраска · xp:12"},
        {"money", "Зарплата: Автомойка — Мойщик", "смена"},
        {"bp", "", R"({"money":1000,"text":"Неделя 1"})"},
    };
    for (auto& [kind, title, payload] : deliveries) {
        Game::S->notes.clear();
        Deliver(kind, title, 1000, payload);
        // An income under arrest may leave more than one note, so it is enough that one of them
        // names the sum.
        EXPECT_TRUE(std::ranges::any_of(Game::S->notes, [](auto& note) {
            return Engine::Strings::Contains(note->text, Fmt::Rub(500)) &&
                   Engine::Strings::Contains(note->text, " наличными");
        })) << kind;
    }
}

TEST_F(Synchronised, CarsOfOtherPlayersAreMadeSound) {
    auto& s = *Game::S;
    // Each field holds something that the seller's phone might send and that must not be taken
    // over as it is: values out of range, his debts and pledges, and markup in a text.
    Deliver("car", "Lada", 90'000, CarJson([](Car& car) {
                car.color = 5000;
                car.tEng = 999;
                car.mods = -1;
                car.modsValue = INT64_MAX;
                car.newCost = 9'000'000;
                car.invested = 5'000;
                car.taxDebt = 50'000'000;
                car.stolen = car.coll = true;
                car.taxiZoneMult = 1e9f;
                car.cond = 1e30f;
                car.defects = "<size=99>дефект";
                car.registered = true;
                car.plateNum = "В001ВВ";
                car.plateReg = "16";
                car.keepPlate = false;
            }));
    const auto& car = *s.cars.at(0);
    EXPECT_EQ(car.paid, 90'000);
    // 9'000'000 and the 5'000 invested are joined into one price.
    EXPECT_EQ(car.newCost, 9'005'000) << "whatever he has paid for it";
    EXPECT_TRUE(car.taxDebt == 0 && !car.stolen && !car.coll && car.taxiZoneMult == 0)
        << "its seller's affairs";
    // 1e30 is cut back to the top of the range, 100.
    EXPECT_EQ(car.cond, 100);
    // Without its opening bracket the tag is plain text and can't change how the page is drawn.
    EXPECT_EQ(car.defects, "size=99>дефект");
    // modsValue came in as INT64_MAX; a value that still added to it could overflow, so the upper
    // bound matters here.
    EXPECT_LE(Game::Value(car), 1'100'000'000'000'000);
    EXPECT_FALSE(car.registered);  // its plate went to the reserve
    EXPECT_TRUE(Game::HasPlate("В001ВВ", "16"));

    for (auto* broken : {"", "{", R"({"model":100000})"}) {
        Deliver("car", "Volga", 5, broken);
        EXPECT_EQ(Newest().title, "Машина не загрузилась") << broken;
    }
    // The three unreadable cars have left the garage as it was.
    EXPECT_EQ(s.cars.size(), 1u);
}

TEST_F(Synchronised, LotsAreSharedAndTheWinnerPaysWhenHisCarArrives) {
    NetTrade::SpawnTutorLots();
    ASSERT_TRUE(
        Soon([] { return std::ranges::count(Game::S->lots, true, [](auto& l) { return l->tutor; }) == 3; }));
    EXPECT_TRUE(anna.Get<NLotsRes>("/api/lots?kind=0").lots.empty() ||
                !anna.Get<NLotsRes>("/api/lots?kind=0").lots[0].mine);
    const auto lot = *std::ranges::find(Game::S->lots, true, [](auto& l) { return l->tutor; });
    // The true condition is kept from the phone while the lot is open; -1 stands for unknown, and
    // only the winner's result names it.
    EXPECT_EQ(lot->cond, -1);
    // The bids of a shared lot come from the server. With the next bot bid set to the largest
    // number the phone has none of its own to make.
    EXPECT_EQ(lot->nextBotBid, DBL_MAX);
    EXPECT_EQ(Engine::Json::Read<Lot>(Engine::Json::Write(*lot))->nextBotBid, DBL_MAX)
        << "it survives the save";

    const int64_t account = Game::S->account;
    NetTrade::Comment(lot, "Беру!");
    // Bids the starting price and waits until the server confirms that he leads.
    auto lead = [&](int32_t id) {
        NetTrade::Bid(id, NetTrade::Cars, Game::ById(Game::S->lots, id)->startPrice);
        return Soon([&] { return Game::ById(Game::S->lots, id)->playerLeads; });
    };
    // The hammer falls; what has come of it still stands when the list has been looked at again.
    auto outcome = [&](int32_t id) {
        // An end far in the past closes the lot at the server's next look, without waiting for the
        // real time.
        server.Data().Run("UPDATE lots SET ends = 1 WHERE id = ?", id);
        EXPECT_TRUE(Soon(
            [&] { return server.Data().Find("SELECT finished FROM lots WHERE id = ?", id).Number(0) > 0; }));
        NetGame::PollInbox();
        Soon([&] { return !Game::ById(Game::S->lots, id)->result.empty(); });
        // Fetched again on purpose: a fresh list from the server must not wipe out the result or
        // who won.
        NetTrade::Kick(NetTrade::Cars);
        driver.Wait(3);
        return *Game::ById(Game::S->lots, id);
    };
    // The three lots were made together and have ids in a row.
    const int32_t first = lot->id, second = first + 1;
    ASSERT_TRUE(lead(first));
    // Leading costs nothing yet. The price is taken when the car arrives, as the lower account
    // after the first lot shows.
    EXPECT_EQ(Game::S->account, account);
    const auto won = outcome(first);
    EXPECT_TRUE(won.playerWon);
    EXPECT_TRUE(won.result.starts_with("Вы выиграли! Реальное состояние")) << won.result;
    EXPECT_EQ(Game::S->cars.size(), 1u);
    EXPECT_LT(Game::S->account, account);

    const int32_t third = second + 1;
    ASSERT_TRUE(lead(third));
    // The leader is replaced directly in the table, which saves a real bid from Anna; the phone
    // must notice it from the list alone.
    server.Data().Run("UPDATE lots SET leader = ? WHERE id = ?", anna.id, third);
    NetTrade::Kick(NetTrade::Cars);
    EXPECT_TRUE(Soon([&] { return Newest().title == "Вашу ставку перебили"; }));

    ASSERT_TRUE(lead(second));
    // Emptied after the bid and before the hammer, so the lot is won but can't be paid for: no car
    // comes, and the result says why.
    Game::S->account = Game::S->cash = 0;
    const auto lost = outcome(second);
    EXPECT_FALSE(lost.playerWon);
    EXPECT_TRUE(lost.result.starts_with("Не хватило денег")) << lost.result;
    EXPECT_EQ(Game::S->cars.size(), 1u);
}

TEST_F(Synchronised, TheJournalTellsWhatCountsAndTellsItOnce) {
    // Reports left from before are sent off first, and the journal is emptied only then; otherwise
    // they would turn up among the lines compared below.
    for (int i = 0; i < 8; i++) {  // what the tests before have left to tell
        NetGame::FlushStats();
        driver.Wait(1);
    }
    server.Data().Run("DELETE FROM journal");
    FaultProxy line(server.Port());
    Engine::Prefs::Set("vendaro_server", "http://127.0.0.1:" + line.Port());
    line.faults = 50;
    const std::string longest(140, 'a');
    // The limit is 500 in either direction: both 499s are left out, both 500s are told.
    for (int64_t sum : {499, -499, 500, -500}) NetGame::Event("Покупка", sum);
    // The 300 is below the limit. The other three are joined into one line, 800 + 900 + 1000 =
    // 2700, with the number of rides.
    for (int64_t sum : {300, 800, 900, 1000}) NetGame::Event("Таксопарк: рейс", sum);
    // Cash lines are told below the limit as well, while the 300 of the next one is not; with a
    // sum of 0 that same text is told. Cashback in bonuses is left out whatever its size.
    NetGame::Event("[нал] Наличные: касса", 300);
    NetGame::Event("Темка: угон", 300);
    NetGame::Event("Темка: угон", 0);
    NetGame::Event("Кешбэк бонусами", 5000);
    // 141 letters; the line is cut after 140, so the "b" must be missing on the server.
    NetGame::Event(longest + "b", 0);
    // Each pass reports one ride over the bad line. Lost answers make the phone repeat itself, and
    // the counter must still end at 12, neither less nor more.
    for (int i = 0; i < 12; i++) {
        NetGame::Stat("taxi", 1);
        NetGame::FlushStats();
        driver.Wait(1);
    }
    line.faults = 0;
    // Time for the repeats that are still waiting, now that the line is whole again.
    driver.Wait(60);
    std::vector<std::string> told;
    auto data = server.Data();
    for (auto row = data.Find("SELECT text, amount FROM journal WHERE account = ? AND text NOT LIKE "
                              "'Приветственный%' ORDER BY text, amount",
                              player);
         row; row.Next())
        told.push_back(row.Text(0) + " " + row.Text(1));
    const std::vector<std::string> all{
        "[нал] Наличные: касса 300", longest + " 0", "Покупка -500", "Покупка 500",
        "Таксопарк: 3 поездки 2700", "Темка: угон 0"};
    // The whole list is compared, so a line told twice would fail here just as a missing one
    // would.
    EXPECT_EQ(told, all);
    EXPECT_EQ(data.Find("SELECT amount FROM counters WHERE account = ? AND kind = 'taxi'", player).Number(0),
              12);
}

// What is told later counts for a later day.
TEST_F(Synchronised, WhatIsDoneIsToldBeforeTheGameIsClosed) {
    // Sent off first, so that the question of urgency below is about the new counts alone.
    NetGame::FlushStats();
    NetGame::Stat("earn", 5);
    EXPECT_FALSE(Schedule::StatsUrgent()) << "there is always some";
    NetGame::Stat("job", 1);
    EXPECT_TRUE(Schedule::StatsUrgent());

    // With the timer's own sending switched off, only the pause can bring the counts to the
    // server.
    Schedule::FlushStats = Schedule::Nothing;  // the program ends before its time comes
    NetGame::Event("Ставка: Спартак — Зенит", -500);
    // Paused twice in a row, as may happen on the way out; the second time must not count the job
    // or the bet again.
    for (int again = 0; again < 2; again++) Engine::App::paused();
    // What was sent without an answer is also kept on the phone, so it survives the end of the
    // program.
    const auto kept = Engine::Json::Read<NEvStore>(Engine::Prefs::Text("vendaro_events168"));
    EXPECT_TRUE(kept &&
                std::ranges::any_of(kept->counts,
                                    [](auto& report) { return report.kind == "job" && report.number > 0; }))
        << "if the answer is lost it is told again, and counts once";
    const auto counted = [&](const std::string& kind) {
        return server.Data()
            .Find("SELECT amount FROM deeds WHERE player = ? AND kind = ?", player, kind)
            .Number(0);
    };
    EXPECT_TRUE(Soon([&] { return counted("job") && counted("bet"); }));
    // The hook is shared by the whole program, so it is put back for whatever runs later in the
    // same process.
    Schedule::FlushStats = NetGame::FlushStats;
    NetGame::FlushStats();
    EXPECT_TRUE(Soon(Engine::Http::Idle));
    EXPECT_EQ(counted("job"), 1);
    EXPECT_EQ(counted("bet"), 1) << "its line is told again";
}

TEST_F(Synchronised, PlatesExistOnceAndAMachineDrawsNone) {
    int drawn = 0;
    // Asks for one plate and waits for whichever comes first: the plate, the question whether he
    // is a bot, or the block. True only if a plate was drawn.
    auto draw = [&] {
        const int before = drawn;
        PlateReg::Issue("spin", Game::GenFairPlate, [&] { drawn++; });
        Soon([&] { return drawn > before || driver.Sees("вы не бот?") || driver.Sees("заблокированы"); });
        return drawn > before;
    };
    EXPECT_TRUE(draw());
    // Takes the plate that the draw above has reserved. Anna's claim to the same key is then
    // refused, since a plate has one owner.
    const auto plate = Game::TakePlate("spin", Game::GenFairPlate);
    const auto key = PlateReg::Key(plate.num, plate.reg);
    auto taken = anna.Post<NPlateIssueRes>("/api/plates/issue", NPlateIssueReq{{{key, 0, false}}, "reg"});
    EXPECT_EQ(taken.error, "taken");

    Order({"antibot", "30"});
    EXPECT_TRUE(draw());
    auto drawForHours = [&] {
        // Moves the start of the count back by an hour, which is more than the 30 of the order,
        // instead of drawing for that long.
        server.Data().Run("UPDATE antibot SET since = since - 3600");
        return draw();
    };
    EXPECT_FALSE(drawForHours());
    Shot("antibot");
    // Nothing answers at this address, so the entry ends in an error of the line and must not
    // count as a wrong code.
    Engine::Prefs::Set("vendaro_server", "http://127.0.0.1:1");
    for (int i = 0; i < 4; i++) driver.TapName("Key0");
    EXPECT_TRUE(Sees("Нет связи"));
    Shot("antibot_offline");
    Engine::Prefs::Set("vendaro_server", server.Url());
    // The question has to survive the Escape key, for the digits below are tapped on the same pad.
    // The zero and the backspace check that a slip can be taken back before the right code is
    // entered.
    driver.Key(Engine::Key::Escape);
    driver.TapName("Key0");
    driver.TapName("Key←");
    for (char digit : server.Data().Find("SELECT code FROM antibot").Text(0))
        driver.TapName(std::string("Key") + digit);
    // Two plates were drawn before; the third is the one that the question had held up, and it
    // goes on without being asked for again.
    EXPECT_TRUE(Soon([&] { return drawn == 3; })) << "the draw that waited";
    EXPECT_FALSE(driver.Sees("вы не бот?"));

    EXPECT_FALSE(drawForHours());
    for (int attempt = 0; attempt < 3; attempt++) {
        for (int i = 0; i < 4; i++) driver.TapName("Key0");  // wrong, but for one case in ten thousand
        driver.Wait(1);
        if (attempt == 0) Shot("antibot_wrong");
    }
    EXPECT_TRUE(Sees("«Номера» заблокированы"));
    Shot("antibot_blocked");
    driver.Tap("Понятно");
    // No question is shown any more and no plate is drawn: the block answers at once.
    EXPECT_FALSE(draw());
    EXPECT_TRUE(AntiBot::Blocked());
}

TEST_F(Synchronised, TheGiftComesOnceThoughItsFirstAnswerIsLost) {
    Order({"gift", std::to_string(Net::Me->id), "both"});
    FaultProxy line(server.Port());
    Engine::Prefs::Set("vendaro_server", "http://127.0.0.1:" + line.Port());
    // While the line is this bad the gift must not be marked as received, or it would be lost for
    // good once the line is back.
    line.faults = 100;
    driver.Wait(20);
    EXPECT_FALSE(Game::S->gift135);
    line.faults = 0;
    ASSERT_TRUE(driver.WaitFor([&] { return driver.Sees("Подарок от «Вендаро Diza»"); }, 120));
    EXPECT_TRUE(driver.Sees("«Серебряная» и Lada Niva Legend «Золотая» VIP"));
    driver.Tap("Супер!");
    // Long enough for late repeats to arrive; there must still be two cars and no second window.
    driver.Wait(100);
    EXPECT_EQ(Game::S->cars.size(), 2u);
    EXPECT_FALSE(driver.Sees("Подарок от"));
}

TEST_F(Synchronised, AHeldCarComesBackWithItsPlateUnlessThatIsElsewhere) {
    auto& s = *Game::S;
    // In each row keeps tells whether the seller holds on to the plate, fresh whether it is too
    // new for the reserve, meanwhile what happens while the car is away, and registered whether it
    // comes back with its plate. The plate is lost only if it has left the reserve or sits on
    // another car by then.
    const struct {
        const char* name;
        bool keeps, fresh;
        std::function<void()> meanwhile;
        bool registered;
    } cases[] = {
        {"kept", true, false, [] {}, true},
        {"kept and gone", true, false, [&] { s.plates.clear(); }, false},
        {"left with it", false, false, [] {}, true},
        {"left with it, and now in the reserve", false, false, [] { Game::AddPlate({"А001АА", "77"}); },
         true},
        {"left with it, and now on another car", false, false,
         [&] {
             // The held car has left the garage, so the one pushed here is cars[0] and takes over
             // the same number.
             s.cars.push_back(Game::NewCar(4, 2012, 0, 50'000, 60));
             s.cars[0]->registered = true;
             s.cars[0]->plateNum = "А001АА";
             s.cars[0]->plateReg = "77";
         },
         false},
        {"too new for the reserve", true, true, [] {}, true},
    };
    for (auto& [name, keeps, fresh, meanwhile, registered] : cases) {
        SCOPED_TRACE(name);
        // Garage and reserve start empty in each case; a plate left from the row before would
        // change the outcome.
        s.cars.clear();
        s.plates.clear();
        auto car = Game::NewCar(3, 2012, 0, 50'000, 60);
        car->registered = true;
        car->plateNum = "А001АА";
        car->plateReg = "77";
        car->keepPlate = keeps;
        if (fresh) car->plateFresh = int64_t(Game::Now()) + 3600;
        car->taxDebt = 700;
        car->coll = true;
        Game::SetPlateKind(*car, Game::TaxiPlate);
        s.cars.push_back(car);
        NetGame::HoldCar(car->id, 5, "Lada", 90'000);
        EXPECT_TRUE(s.cars.empty());
        // Only a plate that is kept and old enough moves to the reserve; otherwise it stays with
        // the car that is held.
        EXPECT_EQ(s.plates.size(), keeps && !fresh ? 1u : 0u);
        meanwhile();
        NetGame::ReturnHeld(5);
        EXPECT_TRUE(s.netHeld.empty());
        // The car comes back as a new entry with a new id, so the old id must not be used to look
        // for it.
        EXPECT_NE(s.cars.back()->id, car->id);
        EXPECT_EQ(s.cars.back()->taxDebt, 700) << "it was never another's";
        EXPECT_TRUE(s.cars.back()->coll) << "nor does it become a stake in Divazida";
        EXPECT_EQ(s.cars.back()->registered, registered);
        EXPECT_EQ(s.cars.back()->plateNum, registered ? "А001АА" : "");
        // The kind of plate returns together with the plate; without one the car falls back to the
        // plain kind.
        EXPECT_EQ(Game::PlateKindOf(*s.cars.back()), registered ? Game::TaxiPlate : Game::PlainPlate);
        // In no case may the plate be in the reserve and on a car at once.
        EXPECT_TRUE(s.plates.empty());
    }
    // One that cannot be read stays where it is.
    s.netHeld.push_back(std::make_shared<NetHeld>(NetHeld{.listing = 6, .car = "{"}));
    NetGame::ReturnHeld(6);
    // Dropping the entry would lose the car for good, so it is kept and the player is told.
    EXPECT_EQ(s.netHeld.size(), 1u);
    EXPECT_EQ(Newest().title, "Машина не загрузилась");
}

TEST_F(Synchronised, ACarWhoseOfferGotNoAnswerWaitsForIt) {
    auto& s = *Game::S;
    s.cars.push_back(Game::NewCar(3, 2012, 0, 50'000, 60));
    s.cars.push_back(Game::NewCar(4, 2012, 0, 50'000, 60));
    s.cars.push_back(Game::NewCar(5, 2012, 0, 50'000, 60));
    FaultProxy line(server.Port());
    Engine::Prefs::Set("vendaro_server", "http://127.0.0.1:" + line.Port());
    line.faults = 100;
    // Held by pointer, because the places in s.cars shift once a car leaves.
    const auto listed = s.cars[0], given = s.cars[1], live = s.cars[2];
    ASSERT_EQ(NetGame::ListOnline(*listed, 90'000, ""), "");
    NetGame::NotaryCreate(*given, anna.id, "", 0, "", [](auto&) {});
    NetGame::PutUp(*live, 500'000, 30, [](auto&) {});
    driver.Wait(120);  // all that was tried again has failed by now
    EXPECT_EQ(s.cars.size(), 3u);
    // The phone can't know whether its offers arrived. The cars stay visible, but each is barred
    // from being offered a second time.
    for (auto& car : {listed, given, live}) EXPECT_EQ(NetGame::Selling(car->id), Game::OfferedWhy);

    line.faults = 0;
    // Both lists are empty only when each offer has been settled, one way or the other.
    ASSERT_TRUE(driver.WaitFor([&] { return s.offered.empty() && s.paidOps.empty(); }, 120));
    // How many offers got through depends on the line, so the server is asked. The cars held must
    // equal its open deals and the rest must be in the garage: with two open, two are held and one
    // is left.
    const auto open = server.Data().Find("SELECT count(*) FROM deals WHERE status = 0").Number(0);
    EXPECT_EQ(int64_t(s.netHeld.size()), open);
    EXPECT_EQ(int64_t(s.cars.size()), 3 - open);
    const auto gifts = server.Data().Find("SELECT count(*) FROM deals WHERE kind = 1").Number(0);
    // The fee of 3'000 is paid once for each deal of kind 1 that exists, so one such deal leaves
    // 9'997'000.
    EXPECT_EQ(s.account, 10'000'000 - 3000 * gifts);
}

TEST_F(Synchronised, APlateGoesWithItsCarAndIsFreeWhenItIsGivenBack) {
    auto car = Game::NewCar(3, 2012, 0, 50'000, 60);
    Game::S->cars.push_back(car);
    Game::BuyOsago(*car, 30);
    // The car is registered in the callback, after the server has given out the number, so a plate
    // that belongs to another can't get onto it.
    PlateReg::Issue("reg", Game::GenRegPlate, [car] { Game::RegisterCar(*car); });
    ASSERT_TRUE(Soon([&] { return car->registered; }));
    const std::string num = car->plateNum, reg = car->plateReg, key = PlateReg::Key(num, reg);
    auto owner = [&] { return server.Data().Find("SELECT owner FROM plates WHERE key = ?", key).Number(0); };
    EXPECT_EQ(owner(), Net::Me->id);

    std::string refusal;
    // The price is far too high on purpose: the server refuses, and the failed try must leave the
    // car's choice about its plate alone.
    NetGame::ListOnline(*car, 1'000'000'000, "", [&](auto& why) { refusal = why; });
    ASSERT_TRUE(Soon([&] { return !refusal.empty(); }));
    EXPECT_TRUE(car->keepPlate) << "tomorrow he may keep it";

    // From here on the plate is sold together with the car, so the purchase must also change its
    // owner on the server.
    car->keepPlate = false;
    NetGame::ListOnline(*car, 100'000, "");
    ASSERT_TRUE(Soon([] { return !Game::S->netHeld.empty(); }));
    const auto route = "/api/market/" + std::to_string(Game::S->netHeld[0]->listing) + "/buy";
    EXPECT_TRUE(anna.Pay<NListingsRes>(route, NOfferReq{100'000}, 100'000).ok);
    EXPECT_EQ(owner(), anna.id);
    // A late report that still named the plate would hand it back to the seller; the owner is
    // therefore checked again after the wait.
    driver.Wait(150);  // the seller's phone reports what it has, more than once
    EXPECT_EQ(owner(), anna.id);
    EXPECT_TRUE(Game::S->netHeld.empty() && Game::S->plates.empty());

    auto free = [&] {
        // Optional, so that Soon can tell an answer of no from none at all. Both end as false
        // here.
        std::optional<bool> answer;
        PlateReg::Claim(num, reg, [&](bool yes) { answer = yes; });
        Soon([&] { return answer.has_value(); });
        return answer.value_or(false);
    };
    EXPECT_FALSE(free());
    // Only its present owner gives it up, and after that the seller can claim it like a new one.
    EXPECT_TRUE(anna.Post("/api/plates/release", NPlateReleaseReq{{key}}).ok);
    EXPECT_TRUE(free());
}

TEST_F(Synchronised, APhotoIsCutSentAndHealed) {
    // Twice as wide as high, so that the square of 256 × 256 found on the server proves both the
    // cut and the new size.
    Engine::Pixels wide{400, 200, std::vector<uint8_t>(400 * 200 * 4, 200)};
    // A step of 7 reaches all four channels in turn; a picture of one colour would shrink to
    // almost nothing as a PNG.
    for (size_t i = 0; i < wide.rgba.size(); i += 7)
        wide.rgba[i] = uint8_t(i / 7 * 31);  // a photo of some size
    const auto file = TestFolder() + "/photo.png";
    Engine::Files::Write(file, Engine::Pictures::EncodePng(wide));
    auto choose = [&] {
        Engine::Picker::Offer(file);
        AvatarPhotos::Pick();
        return Soon([] { return AvatarPhotos::Mine != nullptr; });
    };
    auto stored = [&](int count) {
        return Soon([&] { return server.Data().Find("SELECT count(*) FROM photos").Number(0) == count; });
    };
    ASSERT_TRUE(choose() && Soon([] { return Net::Me->photo > 0; }));
    EXPECT_FALSE(Engine::Files::Exists(Engine::Files::Cache() + "/picked_avatar"))
        << "whoever plays next could find it";
    const auto path = "/api/photo/" + std::to_string(Net::Me->id);
    const auto size = Engine::Pictures::SizeOf(anna.Send("GET", path, "")->Body());
    ASSERT_TRUE(size);
    EXPECT_EQ(size->width, 256);
    EXPECT_EQ(size->height, 256);

    // Another player's comes once for all who show it.
    const auto coded = Engine::Crypto::Base64(Engine::Pictures::EncodePng(wide));
    const auto hers = anna.Post<NMeRes>("/api/me/photo", NPhotoReq{coded}).player->photo;
    std::vector<Engine::TexturePtr> shown;
    // Both are asked for before the first has arrived, and both must get the very same texture.
    for (int i = 0; i < 2; i++) AvatarPhotos::Get(anna.id, hers, [&](auto photo) { shown.push_back(photo); });
    ASSERT_TRUE(Soon([&] { return shown.size() == 2; }));
    EXPECT_EQ(shown[0], shown[1]);
    // The picture itself is sound, with four bytes behind its end; the server must look at the
    // whole file and not just at its beginning.
    const auto tail = Engine::Crypto::Base64(Engine::Pictures::EncodePng(wide) + "more");
    EXPECT_EQ(anna.Post<NMeRes>("/api/me/photo", NPhotoReq{tail}).error, "Фото не подходит")
        << "no phone would show it";
    // An empty request takes the photo away, and 0 stands for none.
    EXPECT_EQ(anna.Post<NMeRes>("/api/me/photo", NPhotoReq()).player->photo, 0);

    // Only the pictures are lost, not the phone's own copy. On the next connection the phone sends
    // it again, hence one stored photo.
    server.Data().Run("DELETE FROM photos");
    Net::Reconnect();
    EXPECT_TRUE(stored(1));
    AvatarPhotos::Remove();
    EXPECT_TRUE(Soon([] { return !AvatarPhotos::Mine && Net::Me->photo == 0; }));
    EXPECT_EQ(anna.Send("GET", path, "")->Status(), 404);

    // What the staff has removed while the phone was off goes up once more, and is taken back.
    ASSERT_TRUE(choose());
    server.Data().Run("DELETE FROM photos");
    // Here the account says that there is no photo as well. The phone still sends its copy, and
    // only the order that follows clears both the server and the phone.
    server.Data().Run("UPDATE accounts SET photo = 0");
    Net::Reconnect();
    EXPECT_TRUE(stored(1));
    Deliver("admin", "", 0, R"({"act":"delphoto"})");
    EXPECT_TRUE(stored(0));
    EXPECT_FALSE(AvatarPhotos::Mine);
}

TEST_F(Synchronised, WhatOnlyANewerPhoneKnowsWaitsForItsUpdate) {
    // A handler set by OnItem stays for as long as the program runs, so a repeated run needs a
    // name that hasn't been taught yet.
    static int newest = 0;  // the program never unlearns a kind
    const std::string kind = "sledge " + std::to_string(++newest);
    const int64_t before = Game::S->account;
    // Posted before the money, to show that an unknown item neither blocks those behind it nor is
    // marked as claimed.
    Post(kind, "Сани", 700);
    Post("money", "Перевод", 500);
    NetGame::PollInbox();
    ASSERT_TRUE(Soon([=] { return Game::S->account == before + 500; }));
    EXPECT_TRUE(server.Data().Find("SELECT 1 FROM inbox WHERE kind = ? AND claimed = 0", kind));
    NetGame::OnItem(kind, [](const NInbox& item) { Game::S->account += item.amount; });
    EmptyInbox();
    // 500 from before and now the 700 that had been waiting.
    EXPECT_EQ(Game::S->account, before + 1200);
}

TEST_F(Synchronised, TheIncomesOfANightPayForTheLotsThatHeHasWonInIt) {
    auto& s = *Game::S;
    s.cards.clear();
    s.cash = 0;
    s.account = 500'000;
    // The lots cost 800'000 together and the account holds 500'000. Only with the 400'000 of the
    // deposit is there enough, so it must be paid out before the second lot is settled; otherwise
    // one car would be missing.
    s.deposits = {std::make_shared<TermDeposit>(TermDeposit{.id = 900, .daysLeft = 2, .amount = 400'000})};
    for (int lot : {1, 2}) Post("lot", "Машина", 400'000, R"({"model":6,"year":2012,"color":1})", lot);
    Engine::Clock::Sleep(3600);
    EXPECT_TRUE(Soon([&] { return s.cars.size() == 2; }));
    // 900'000 less 800'000 leaves about 100'000 and the interest, so both lots have been paid for.
    EXPECT_LT(s.account, 200'000);
}

TEST_F(Synchronised, SpoiltDeliveriesLeaveARecordThatCanBePlayed) {
    // Each payload is sound to begin with and covers one way to read an item; Spoil then damages
    // it anew in each round.
    const std::pair<const char*, std::string> items[] = {
        {"car", CarJson([](Car& car) {
             car.registered = true;
             car.plateNum = "В001ВВ";
             car.plateReg = "16";
             car.mods = 5;
             car.opIds = {1, 2};
             car.rides = {"Вокзал"};
         })},
        {"lot", Engine::Json::Write(Lot{.model = 3, .year = 2015, .cond = 50, .good = 90'000})},
        {"box", Engine::Json::Write(CargoBox{.model = 3, .year = 2015})},
        {"bp", R"({"money":100,"xp":5,"model":4,"year":2020,"color":1,"text":"Неделя 1"})"},
        {"casecar", R"({"model":5,"year":0,"color":99})"},
        {"club", "Покраска · xp:12"},
        {"plate", "А777АА|77"},
        {"money", "за колёса"},
        {"admin", R"({"act":"givecar","model":7,"year":2020,"color":2,"text":"за терпение"})"},
        {"admin", R"({"act":"jail","minutes":7})"},
        {"admin", R"({"act":"takemoney","amount":7000})"},
    };
    auto& s = *Game::S;
    // A fixed seed, so a round that fails can be run again with the same damage.
    Engine::Random chance(3);
    for (int round = 0; round < 300; round++) {
        // Handed straight to Apply, without the server, which makes thousands of items quick
        // enough.
        for (auto& [kind, payload] : items)
            NetGame::Apply(
                {.amount = 500, .kind = kind, .title = "Посылка", .payload = Spoil(payload, chance)});
        // Whatever has got into the garage must have a model that exists, a value in a sensible
        // range and a name; the other pages count on that.
        for (auto& car : s.cars) {
            ASSERT_TRUE(Data::Has(Data::Cars(), car->model));
            ASSERT_GE(Game::Value(*car), 0);
            ASSERT_LT(Game::Value(*car), 10'000'000'000);
            ASSERT_FALSE(Game::CarName(*car).empty());
        }
        // The record must also survive being saved and loaded, or the damage would show only at
        // the next start.
        ASSERT_TRUE(Engine::Json::Read<GameState>(Engine::Json::Write(s)));
        // Now and then the game itself runs for a second on the record as it is, with the screens
        // that show it.
        if (round % 50 == 0) driver.Wait(1);
        // Cars and plates are cleared so that they don't pile up over 300 rounds, while money,
        // notes and arrests carry over from one round to the next.
        s.cars.clear();
        s.plates.clear();
    }
}
