/*
 * Takes a company through its whole life: forms are taken and lost, income is taxed, markets are
 * fought for, and costs, state orders and tenders are settled. The tests set the shared state S
 * and the clock now directly, call one rule or tick, and read the outcome from the account, the
 * transactions, the notes and the log. Time passes only when a test adds to now; the tests of the
 * income rate also step the engine's clock, which runs apart from it. A limited company is reached
 * only through the lower forms, which is why most tests begin with Become.
 */
#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Company/GovContracts.h"
#include "Game/Company/Income.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Company/Tenders.h"
#include "Game/Fmt.h"
#include "Game/Money/Dues.h"
#include "Game/Money/KnownIncome.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Player/Possessions.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/Tick.h"
#include "world.h"

using namespace Game;

namespace {

constexpr int32_t Moscow = 0;

// A rich man of level 20, so that neither money nor level refuses anything unless a test takes
// them away. The fixed seed makes random events the same in each run.
class CompanyTest : public World {
  protected:
    CompanyTest() {
        S->region = Moscow;
        S->level = 20;
        S->cards.clear();  // no cashback in the sums
        S->account = 100'000'000;
        S->cash = 0;
        S->txns.clear();
        R = Engine::Random(5);
    }
    // The hooks are global and outlive a test, so they are set back to giving nothing; otherwise
    // the next test would inherit a club war or shareholders.
    ~CompanyTest() override {
        Hooks::ClubWar = Hooks::OwnBusinesses = [] { return 0; };
        Hooks::DividendShare = [](auto) { return 0; };
    }
    // Climbs from the present form, and does nothing if it is already reached. The capital of 0 is
    // raised to the least allowed, 10,000.
    void Become(int32_t form) {
        for (int32_t step = S->bizForm + 1; step <= form; step++) ASSERT_EQ(RegisterBiz(step, "Рога", 0), "");
    }
    // Sets the state directly, with no renter, line or end time behind it.
    std::shared_ptr<Car> Working(CarState state, int32_t region = Moscow) {
        auto car = AddCar();
        car->state = state;
        car->region = region;
        return car;
    }
    // The newest entry stands first and entries are parted by '|'. With a single entry find
    // returns npos and substr gives the whole log.
    std::string LastLog() { return S->bizLog.substr(0, S->bizLog.find('|')); }
};

TEST_F(CompanyTest, AFormTakenAgainAndAgainTeachesLittle) {
    S->level = 2;
    S->xp = 0;
    for (int i = 0; i < 100; i++) {
        ASSERT_EQ(RegisterBiz(SelfEmployed), "");
        ASSERT_EQ(CloseBiz(), "");
    }
    // The clock stands still, so all hundred registrations fall into one hour and share its limit
    // of experience.
    EXPECT_EQ(S->xp, PassiveXpPerHour);
}

TEST_F(CompanyTest, FormsAreTakenStepByStep) {
    EXPECT_EQ(RegisterBiz(SoleTrader), "Сначала Самозанятый");
    S->level = 1;
    EXPECT_EQ(RegisterBiz(SelfEmployed), "Нужен уровень 2");
    S->level = 20;
    S->account = 0;
    EXPECT_EQ(RegisterBiz(SelfEmployed), "");  // free of charge
    EXPECT_EQ(S->bizName, "Самозанятый Иванов Пётр Ильич");
    EXPECT_EQ(RegisterBiz(SelfEmployed), "Уже оформлено");
    EXPECT_EQ(RegisterBiz(SoleTrader), "Недостаточно средств");
    S->account = 800;
    EXPECT_EQ(RegisterBiz(SoleTrader), "");
    EXPECT_EQ(S->bizName, "ИП Иванов П.И.");
    EXPECT_EQ(S->bizOgrn.size(), 15u);
    EXPECT_EQ(S->bizInn.size(), 12u);
    // Kept for the end of the company: going back to a sole trader gives a new OGRN, but the INN
    // belongs to the person and stays.
    const auto inn = S->bizInn, ogrn = S->bizOgrn;

    S->account = 14'000;
    // There is money enough, so only the name can be the reason: empty, blank, one letter, or with
    // a sign that parts lines or entries. A refusal must take nothing.
    for (auto* name : {"", "   ", "Я", "А|Б", "А\nБ"}) {
        EXPECT_NE(RegisterBiz(LimitedCompany, name, 5000), "") << name;
        EXPECT_EQ(S->account, 14'000);
    }
    S->account = 0;  // the capital comes back to the account
    // The sum is there, but only as dirty cash. Capital paid in with it would return as clean
    // money on the account.
    S->cash = S->dirtyCash = 14'000;
    EXPECT_NE(RegisterBiz(LimitedCompany, "Рога", 5000), "");
    EXPECT_EQ(S->cash, 14'000);
    S->cash = S->dirtyCash = 0;
    S->account = 14'000;
    // The 5000 asked for become the least capital of 10,000, and the other 4000 are the fee, so
    // 14,000 is just enough. Blanks around the name are cut off.
    EXPECT_EQ(RegisterBiz(LimitedCompany, "  Рога ", 5000), "");
    EXPECT_EQ(S->bizName, "ООО «Рога»");
    EXPECT_EQ(S->bizCapital, 10'000);
    EXPECT_EQ(S->account, 0);
    EXPECT_EQ(S->bizOgrn.size(), 14u);
    EXPECT_EQ(CloseBiz(), "Сначала закройте ООО");

    RB(Moscow).office = true;
    // Capital that comes back is no income: neither the sum earned nor the daily average may rise.
    // The second CloseLlc finds no company and must change nothing.
    const int64_t earned = S->statEarned, income = AvgDailyIncome();
    CloseLlc(500);
    CloseLlc(500);  // the answer may come twice
    EXPECT_EQ(S->account, 10'000);
    EXPECT_EQ(S->statEarned, earned);
    EXPECT_EQ(AvgDailyIncome(), income);
    EXPECT_EQ(S->bizForm, SoleTrader);
    EXPECT_FALSE(RB(Moscow).office);
    EXPECT_NE(S->bizOgrn, ogrn);
    EXPECT_EQ(S->bizInn, inn);

    // Each CloseBiz goes down one form, and a car blocks only the form that its work depends on. A
    // let car doesn't keep the sole trader from becoming self-employed, but then keeps him from
    // giving that up.
    auto car = Working(CarState::Taxi);
    EXPECT_EQ(CloseBiz(), "Сначала заберите машины из таксопарка — он работает только с ИП");
    car->state = CarState::Rent;
    EXPECT_EQ(CloseBiz(), "");
    EXPECT_EQ(S->bizOgrn, "");
    EXPECT_EQ(CloseBiz(), "Сначала дождитесь машин из аренды — сдавать может только самозанятый");
    car->state = CarState::Idle;
    Hooks::OwnBusinesses = [] { return 1; };
    EXPECT_NE(CloseBiz(), "");
    Hooks::OwnBusinesses = [] { return 0; };
    EXPECT_EQ(CloseBiz(), "");
    EXPECT_EQ(CloseBiz(), "Статус не оформлен");
    EXPECT_EQ(S->bizName, "");
}

TEST_F(CompanyTest, PoliceAndCourtEndACompany) {
    Become(LimitedCompany);
    RB(Moscow).office = true;
    // The 70% that are lost fit the 50 of infl and the 20 of an office; advertising is named
    // apart.
    RB(Moscow).ad = RB(Moscow).infl = 50;
    const auto lost = "ООО «Рога», уставной капитал " + Fmt::Rub(10'000) +
                      ", офисы, рекламные кампании, 70% влияния в городах";
    EXPECT_EQ(LostIfCaught(), lost);
    vip = true;
    EXPECT_EQ(LostIfCaught(), "");
    vip = false;
    Detain("Погоня");
    EXPECT_TRUE(std::ranges::any_of(S->notes, [&](auto& note) {
        return note->title == "Статус аннулирован" && note->text == "Вас задержали. Потеряно: " + lost;
    }));
    EXPECT_EQ(LostIfCaught(), "");
    EXPECT_EQ(S->bizForm, PrivatePerson);
    EXPECT_EQ(S->bizCapital, 0);  // no part of the next company's value
    EXPECT_EQ(RegisterBiz(SelfEmployed).find("После судимости запрещены самозанятость, ИП и ООО — ещё "), 0u);
    // The conviction still holds, so this also shows that bankruptcy is told first.
    S->bankruptUntil = now + 10;
    EXPECT_EQ(RegisterBiz(SelfEmployed).find("Банкротство: самозанятость, ИП и ООО запрещены ещё "), 0u);
}

TEST_F(CompanyTest, AllIncomeGoesThroughOneFunnel) {
    struct Case {
        int32_t form;
        bool vip;
        int32_t war;
        int64_t gross, received, tax;
        const char* title;
    };
    // Single precision is binding: 6000 × 0.04 is a hair below 240.
    const Case cases[] = {{0, false, 0, 1, 1, 0, "Аренда"},
                          {1, false, 0, 5000, 5760, 240, "Аренда (налог 4% удержан)"},
                          {3, false, 50, 1000, 1420, 140, "Аренда (налог 9% удержан)"},
                          {3, true, 0, 1000, 1200, 0, "Аренда"},
                          {3, false, 0, 0, 0, 0, nullptr}};
    // Revenue is the gross sum times 1.2: 5000 becomes 6000, of which 240 are tax and 5760 arrive.
    // A club war of 50 adds another 30%: 1000 becomes 1560, less 140 of tax is 1420. A VIP pays no
    // tax, and a sum of zero leaves no transaction, hence the missing title.
    for (auto& c : cases) {
        S->bizForm = c.form;
        S->bizTax = S->bizRevRent = 0;
        S->txns.clear();
        vip = c.vip;
        Hooks::ClubWar = [&] { return c.war; };
        EXPECT_EQ(BizEarn(c.gross, "Аренда", Revenue::Rent), c.received) << c.gross;
        EXPECT_EQ(S->bizTax, c.tax);
        // Revenue is counted before tax, so what was received and what was withheld must add up to
        // it.
        EXPECT_EQ(S->bizRevRent, c.received + c.tax);
        if (c.title) {
            EXPECT_EQ(S->txns[0]->title, c.title);
        }
    }
    vip = false;
    Hooks::ClubWar = [] { return 0; };
    Hooks::DividendShare = [](int64_t net) { return net / 10; };
    // 1000 × 1.2 = 1200, less 108 of tax is 1092. All of it reaches the account; a tenth, 109, is
    // only noted in divPending as owed.
    EXPECT_EQ(BizEarn(1000, "Рейс", Revenue::Logistics), 1092);  // the shareholders are paid later
    EXPECT_EQ(S->divPending, 109);
    EXPECT_EQ(S->txns[0]->title, "Рейс (налог 9% удержан) (дивиденды акционерам " + Fmt::Short(109) + ")");
}

TEST_F(CompanyTest, EveryRegionHasTheSameRivalsOnEveryPhone) {
    EXPECT_EQ(RB(0).rivals.size(), 14u);
    EXPECT_EQ(RB(2).rivals.size(), 10u);
    const auto first = Engine::Json::Write(RB(0));
    // RB makes the record once and then hands out the same one, so a reference to a market stays
    // good until bizRegions is cleared.
    EXPECT_EQ(&RB(0), &RB(0));
    S->bizRegions.clear();
    // The record is made anew from the number of the region alone. Drawing from R would give other
    // rivals, as R has moved on since.
    EXPECT_EQ(Engine::Json::Write(RB(0)), first);
    std::set<std::string> names;
    for (auto& rival : RB(0).rivals) names.insert(rival->name);
    EXPECT_EQ(names.size(), 14u);

    auto& market = RB(5);
    market.rivals.clear();
    market.infl = 0;
    // With no rivals and no influence the total is zero, and the share must still be a number.
    // Below, an influence of 0.5 gives a share of 0.5 and not 1, as if the total were at least
    // one.
    EXPECT_EQ(Share(market), 0);
    EXPECT_FLOAT_EQ(RegionMult(5), 0.65f);
    market.infl = 0.5f;
    EXPECT_FLOAT_EQ(Share(market), 0.5f);
    market.infl = 50;
    // A full share lifts the factor from 0.65 to 1.55; dumping then takes 15% off the whole.
    EXPECT_FLOAT_EQ(RegionMult(5), 1.55f);
    market.dumpUntil = now + 1;
    EXPECT_FLOAT_EQ(RegionMult(5), 1.55f * 0.85f);
}

TEST_F(CompanyTest, InfluenceIsBought) {
    auto& market = RB(Moscow);
    const auto rival = market.rivals[3];
    const int64_t price = BuyoutPrice(Moscow, *rival);
    EXPECT_EQ(OpenOffice(Moscow), "Офис открывает ИП или ООО");
    EXPECT_EQ(RunAds(Moscow, 0), "Реклама — для самозанятых и компаний");
    EXPECT_EQ(Lobby(Moscow), "Связи в администрации — только для ООО");
    EXPECT_EQ(Buyout(Moscow, *rival, price), "Поглощать компании может только ООО");
    Become(LimitedCompany);

    const int64_t before = S->account;
    EXPECT_EQ(OpenOffice(Moscow), "");
    EXPECT_EQ(S->account, before - OfficePrice(Moscow));
    EXPECT_EQ(OpenOffice(Moscow), "Офис уже есть");
    EXPECT_EQ(RunAds(Moscow, 0), "");
    // The first campaign runs for 1800 seconds, so it is still on. The second adds its 25 to the
    // 10 and gives both a new end, counted from now.
    now += 1000;
    EXPECT_EQ(RunAds(Moscow, 1), "");
    EXPECT_FLOAT_EQ(market.ad, 35);
    EXPECT_EQ(market.adUntil, now + 1800);
    const int64_t first = LobbyPrice(Moscow);
    EXPECT_EQ(Lobby(Moscow), "");
    // Each favour makes the next one dearer: the 12 points just gained raise the price by more
    // than 480,000.
    EXPECT_GT(LobbyPrice(Moscow), first + 12 * 40'000);
    // 2 to begin with, 20 for the office, 35 for the campaigns and 12 for the friends in the
    // administration.
    EXPECT_FLOAT_EQ(MyInfluence(market), 2 + 20 + 35 + 12);

    // Six tenths of a rival's strength pass to the buyer. The purchase takes the rival off the
    // market, but the pointer keeps it, so a second try can be shown to be refused free of charge.
    const float gain = rival->strength * 0.6f;
    EXPECT_EQ(Buyout(Moscow, *rival, price), "");
    EXPECT_FLOAT_EQ(market.infl, 2 + gain);
    const int64_t left = S->account;
    EXPECT_EQ(Buyout(Moscow, *rival, price), "Компании уже нет");
    EXPECT_EQ(S->account, left);
}

TEST_F(CompanyTest, TheManagerAdvertisesWhereACampaignHasEnded) {
    EXPECT_EQ(ManagerRun(0, false), "Управляющий работает с ИП или ООО");
    Become(SoleTrader);
    EXPECT_EQ(ManagerRun(0, false), "Нет городов с офисами — откройте офис в регионе");
    OpenOffice(0), OpenOffice(1);
    EXPECT_EQ(ManagerRun(0, false), "");
    EXPECT_EQ(LastLog(), "Управляющий: реклама «Листовки и таргет» в 2 городах, +10 влияния в каждом");
    const int64_t left = S->account;
    // From here on the manager repeats campaign 0 by himself, but only in cities where none is
    // running: nothing now, both cities 1801 seconds later, just after the 1800 are over.
    ManagerAuto(0);
    TickManager();
    EXPECT_EQ(S->account, left);  // both still run
    now += 1801;
    TickManager();
    EXPECT_EQ(S->account, left - ManagerCost(0, {0, 1}));
    EXPECT_EQ(S->bizManager, 0);
    // A manager who can't pay is switched off and says so, instead of trying again at each tick.
    S->account = 0;
    now += 1801;
    TickManager();
    EXPECT_EQ(S->bizManager, -1);
    EXPECT_EQ(LastNote().find("Управляющий остановлен: Недостаточно средств: нужно "), 0u);
}

TEST_F(CompanyTest, ANewFirmPaysNoManagerOfAnOldOne) {
    const struct {
        const char* what;
        std::function<void()> happens;
    } ends[] = {
        {"closed", [] { EXPECT_EQ(CloseBiz(), ""); }},
        {"bankrupt", LiquidateInBankruptcy},
        {"annulled", AnnulByPolice},
        {"wiped", [] { Wipe(); }},
        {"closed in an older game", [] { S->bizForm = SelfEmployed; }},
    };
    // Each way of losing the firm must also dismiss the manager, or the first tick of the new firm
    // would pay for his campaign. The office is set by hand to give him a city to advertise in,
    // and the balance is read only afterwards.
    for (auto& [end, happens] : ends) {
        Become(SoleTrader);
        ManagerAuto(2);
        happens();
        S->account = 100'000'000;
        Become(SoleTrader);
        RB(Moscow).office = true;
        const int64_t account = S->account;
        TickManager();
        EXPECT_EQ(S->account, account) << end;
    }
    // Rising to a limited company is no new firm, so here the manager has to stay.
    ManagerAuto(2);
    Become(LimitedCompany);
    EXPECT_EQ(S->bizManager, 2) << "the same firm has grown";
}

TEST_F(CompanyTest, TheTaxOfficeFinesNoFirmForOneThatWasTakenFromItsOwner) {
    const struct {
        const char* what;
        std::function<void()> happens;
        int64_t fine;
    } ends[] = {
        {"bankrupt", LiquidateInBankruptcy, 20'000},
        {"bankrupt without a firm", [] { S->bizForm = PrivatePerson, LiquidateInBankruptcy(); }, 20'000},
        {"annulled", AnnulByPolice, 20'000},
        {"wiped", [] { Wipe(); }, 20'000},
        {"closed by himself, to be fined less", [] { CloseLlc(0); }, 3'000'000},
    };
    // A firm that was taken away takes its revenue with it, and the next one pays the least fine,
    // 20,000. An owner who closes it himself keeps the 400 million on record and pays 3 million,
    // so reopening doesn't help.
    for (auto& [end, happens, fine] : ends) {
        Become(LimitedCompany);
        S->bizRevTaxi = S->bizRevLog = 200'000'000;
        happens();
        S->account = 100'000'000;
        Become(LimitedCompany);
        RB(Moscow).office = true;
        // Events are drawn at random until the tax audit comes. The loop stops right at it, so
        // LastLog is the audit and not a later event.
        for (S->bizLog.clear(); !Engine::Strings::Contains(S->bizLog, "Проверка ФНС");) BizEvent();
        EXPECT_TRUE(LastLog().ends_with("штраф " + Fmt::Rub(fine))) << end << ": " << LastLog();
    }
}

TEST_F(CompanyTest, TheTickCountsAnAbsenceOnceAndUpToTenMinutes) {
    // Only two of these three cars count towards the influence: taxi and rent do, work does not.
    Working(CarState::Taxi), Working(CarState::Rent), Working(CarState::Work);
    // Puts the random events far off, as they would change the market in the middle of the sums.
    S->bizNextEvent = now + 1e6;
    auto& market = RB(Moscow);
    market.infl = 0;
    // Reads the growth and sets it back to zero, so each check sees only what the last tick has
    // added.
    auto grown = [&] { return std::exchange(market.infl, 0.0f); };
    TickBiz(now);
    // The first tick counts ten seconds, a sixth of a minute, for two cars at 0.05 a minute. An
    // interval under ten seconds, as the 9.9 below, adds nothing yet.
    EXPECT_NEAR(grown(), 2 * 0.05 / 6, 1e-4);
    now += 9.9;
    TickBiz(now);
    EXPECT_EQ(grown(), 0);
    now += 7200;
    TickBiz(now);
    // Two hours count as ten minutes: 2 × 0.05 × 10 = 1, less 4%.
    EXPECT_NEAR(grown(), 2 * 0.05 * 10 * (1 - 0.04), 1e-3);
    TickBiz(now);
    EXPECT_EQ(grown(), 0);

    market.ad = 10;
    // The campaign ends in the middle of the next ten seconds. The tick that settles them still
    // needs it, so it is wiped only by the tick after.
    market.adUntil = now + 5;
    TickBiz(now += 10);
    EXPECT_GT(market.ad, 4) << "the cars are still to be paid for that time";
    TickBiz(now += 10);
    EXPECT_EQ(market.ad, 0);
}

TEST_F(CompanyTest, FixedCostsAreOwedWhenTheyCannotBePaid) {
    Become(LimitedCompany);
    OpenOffice(Moscow);
    const int64_t daily = 2500 + OfficeDaily(Moscow);
    // One ruble short, and the whole day's sum is owed. It is booked as a cost at once, and the
    // arrears shut the firm out of tenders.
    S->account = daily - 1;
    BizDay();
    EXPECT_EQ(S->bizArrears, daily);
    EXPECT_EQ(S->bizCosts, daily);
    EXPECT_NE(TenderWhyNot(Moscow), "");
    // Enough for the old debt and the new day together, down to zero.
    S->account = 2 * daily;
    BizDay();
    EXPECT_EQ(S->bizArrears, 0);
    EXPECT_EQ(S->account, 0);
    EXPECT_EQ(S->txns[0]->title, "Погашение долга по взносам");

    // 200 days away cost 24
    S->bizForm = SoleTrader;
    S->bizRegions.clear();
    S->account = 1'000'000;
    S->accountant = false;
    S->lastDay = Day();
    const int64_t before = S->bizCosts;
    // A day of the game has 300 seconds. Without offices a sole trader owes 600 a day, and an
    // absence is charged for 24 days at most: 14,400 and not 120,000.
    now += 200 * 300;
    Tick();
    EXPECT_EQ(S->bizCosts - before, 24 * 600);
}

TEST_F(CompanyTest, TheIncomeRateStartsAnewWithTheGame) {
    Engine::Clock::UseSteps(now);
    TickBizRate();
    auto earn = [&](int64_t sum, float seconds) {
        S->bizWin += sum;
        Engine::Clock::Step(seconds);
        TickBizRate();
    };
    // The first minute after the start is left out, since the sums that come then were earned
    // while the phone was off. The window of 600 seconds opens only after it.
    earn(5000, 59);  // for the time with the phone off
    earn(0, 1);
    // 1000 in ten minutes is 6000 an hour. Later windows are blended in at 40%: 12,000 × 0.4 +
    // 6000 × 0.6 = 8400.
    earn(1000, 600);
    EXPECT_EQ(S->bizRate, 6000);
    earn(2000, 600);
    EXPECT_EQ(S->bizRate, static_cast<int64_t>(12000 * 0.4 + 6000 * 0.6));
    const int64_t rate = S->bizRate;
    earn(5000, 300);  // half a window; then the game starts again, with a clock that may show any time
    // Stands for a game that is loaded anew. The half-filled window is thrown away with its 5000,
    // while the known rate is kept.
    recordNumber++;
    earn(0, 300);
    EXPECT_EQ(S->bizWin, 0);
    EXPECT_EQ(S->bizRate, rate);

    // The clock of the device stands still while it sleeps, and goes on while something covers the game.
    for (const auto& [away, onDevice] : {std::pair{300, 0}, {3600, 3600}}) {
        SCOPED_TRACE(away);
        Tick();
        earn(0, 61);  // what comes from here on counts again
        now += away;
        Engine::Clock::Step(static_cast<float>(onDevice));
        // Money that gathered during the absence is paid out by the tick, but must not enter the
        // rate, or one return would look like a splendid hour.
        S->linePend = 1'000'000;
        Tick();
        EXPECT_EQ(S->linePend, 0);
        EXPECT_EQ(S->bizWin, 0);
        EXPECT_EQ(S->bizRate, rate);
        now += 1;
        S->bizWin = 1'000'000;  // of a taxi that the police have let go only now
        Tick();
        EXPECT_EQ(S->bizWin, 0);
    }
}

TEST_F(CompanyTest, TheIncomeRateIsKnownOverAPoorLine) {
    Engine::Clock::UseSteps(now);
    for (int second = 0; second < 1500; second++) {
        now += 1;
        Engine::Clock::Step(1);
        S->bizWin += 10;
        // A gap of 20 seconds is no absence: what is earned in it still counts, so 10 a second
        // comes out as about 36,000 an hour.
        if (second % 60 < 40) Tick();  // the line is gone for 20 seconds of each minute
    }
    EXPECT_NEAR(S->bizRate, 36'000, 1000);
}

TEST_F(CompanyTest, AllSixMarketEventsHappen) {
    Become(LimitedCompany);
    auto taxi = Working(CarState::Taxi);
    taxi->driver = "Олег";
    const std::vector<std::string> events = {" демпингует",  " переманил вашего водителя",
                                             "Проверка ФНС", " ушёл с рынка",
                                             "Новый игрок",  "Сарафанное радио"};
    std::map<std::string, int> seen;
    // Events use up what they need: a driver leaves, influence shrinks, money goes. All of it is
    // put back before each draw, and the log is emptied so that no event is counted twice.
    for (int i = 0; i < 3000; i++) {
        taxi->state = CarState::Taxi;
        RB(Moscow).infl = 200;
        S->account = 10'000'000;
        S->bizLog.clear();
        BizEvent();
        for (auto& event : events) seen[event] += Engine::Strings::Contains(S->bizLog, event);
        EXPECT_LE(RB(Moscow).rivals.size(), 18u);
    }
    for (auto& event : events) EXPECT_GT(seen[event], 50) << event;
}

TEST_F(CompanyTest, TheStateBuildsAndPaysWhatWasAgreed) {
    Become(LimitedCompany);
    auto offers = GovOffers();
    ASSERT_EQ(offers.size(), 4u);
    EXPECT_EQ(offers[3]->kind, GovSupply);
    EXPECT_GE(offers[0]->price, offers[1]->price);
    EXPECT_EQ(GovOffers().size(), 4u);
    auto job = offers[0];
    EXPECT_EQ(TakeGov(*job), "Нужен допуск СРО");
    EXPECT_EQ(HireBrigade(), "Сначала допуск СРО");
    EXPECT_EQ(BuySro(), "");
    EXPECT_EQ(BuySro(), "Допуск уже есть");
    EXPECT_EQ(TakeGov(*job), "Нужно свободных бригад: " + std::to_string(job->brigades) + " (свободно 0)");
    for (int i = 0; i < 4; i++) EXPECT_EQ(HireBrigade(), "");

    const int64_t before = S->account;
    // Before the order is taken, ends holds how long the work lasts; TakeGov turns it into a
    // moment. So it has to be read here.
    const double lasts = job->ends;
    EXPECT_EQ(TakeGov(*job), "");
    EXPECT_EQ(S->account, before - job->cost);
    EXPECT_EQ(TakeGov(*job), "Заказ уже недоступен");
    EXPECT_EQ(BrigadesFree(), 4 - job->brigades);
    now += lasts - 1;
    TickGov(now);
    EXPECT_EQ(S->account, before - job->cost);
    // A failed inspection costs 15% of the price. The second TickGov shows that a finished job is
    // paid once and its brigades are freed once.
    job->checkFail = true;
    now += 2;
    TickGov(now);
    TickGov(now);
    EXPECT_EQ(S->account, before - job->cost + job->price * 85 / 100);
    EXPECT_EQ(BrigadesFree(), 4);

    now = offers[1]->offerUntil + 1;
    EXPECT_EQ(TakeGov(*offers[1]), "Срок заявки истёк");
    // This offer has also expired, so the answer shows that debts are looked at first.
    S->bizArrears = 1;
    EXPECT_EQ(TakeGov(*offers[1]), "Есть долги по взносам — к госзаказу не допускают");
}

TEST_F(CompanyTest, TheStateBuysTheCheapestVehiclesThatFit) {
    Become(LimitedCompany);
    GovOffers();
    auto job = S->govJobs.back();
    job->vehKind = CarModel::Bus;
    job->units = 2;
    const auto& cars = Data::Cars();
    const auto bus = static_cast<int32_t>(
        std::ranges::find_if(cars, [](auto& m) { return m.kind == CarModel::Bus; }) - cars.begin());
    auto add = [&](int64_t paid, float cond) {
        auto car = AddCar(bus);
        car->paid = paid;
        car->cond = cond;
        return car;
    };
    // A condition of 70 is just good enough and 69 is not; a car on a line is busy, however cheap.
    // The two that fit come cheapest first.
    auto dear = add(3000, 90), cheap = add(1000, 70), worn = add(10, 69), away = add(10, 90);
    away->state = CarState::Line;
    EXPECT_EQ(SupplyCars(*job), (List<Car>{cheap, dear}));
    auto third = add(2000, 90);
    const int64_t before = S->account;
    EXPECT_EQ(TakeGov(*job), "");
    // The state pays 115% of what each car cost, here the two cheapest at 1000 and 2000, and the
    // price of the order for each of the two units. The third car pushes the dear one out of the
    // choice.
    EXPECT_EQ(S->account - before, 1150 + 2300 + 2 * job->price);
    EXPECT_EQ(S->cars, (List<Car>{dear, worn, away}));
    EXPECT_EQ(TakeGov(*job), "Заказ уже недоступен");
    dear->src = Car::FromServer;  // two friends have agreed on its price
    // A price agreed between two players could be anything, so for such a car the fair cost
    // counts: 115 and not 3450.
    dear->fairCost = 100;
    EXPECT_EQ(SupplyPay(*dear), 115);
    dear->paid = 0;
    EXPECT_EQ(SupplyPay(*dear), 115) << "a gift";
}

TEST_F(CompanyTest, TheWinnerOfATenderIsAheadAndTheDepositComesBack) {
    TenderResult result;
    EXPECT_EQ(TenderBidRun(Moscow, 0, result), "Тендеры — только для ООО");
    Become(LimitedCompany);
    int won = 0;
    for (int i = 0; i < 400; i++) {
        auto& market = RB(Moscow);
        // Ends the contract and the wait for the next tender, so that the same region can be bid
        // for 400 times without moving the clock.
        market.tenderNext = market.tenderUntil = 0;
        market.infl = 20;
        const int64_t before = S->account;
        ASSERT_EQ(TenderBidRun(Moscow, i % 2 ? 0.3f : 0.05f, result), "");
        EXPECT_EQ(S->account, before);
        ASSERT_EQ(result.bids.size(), 4u);
        // The first bid is his own, and a cut above 20% is brought down to it.
        EXPECT_EQ(result.bids[0].cut, i % 2 ? 0.2f : 0.05f);
        std::vector<TenderBid> winners;
        for (auto& bid : result.bids)
            if (bid.win) winners.push_back(bid);
        ASSERT_EQ(winners.size(), 1u);
        EXPECT_EQ(winners[0].me, result.win);
        // When he wins, he must be ahead of everyone; when he loses, only his own score is held
        // against the winner's. Between rivals nothing is asked.
        for (auto& bid : result.bids)
            if (!bid.win && (bid.me || result.win)) {
                EXPECT_GT(winners[0].score, bid.score);
            }
        EXPECT_EQ(market.tenderUntil > now, result.win);
        won += result.win;
    }
    EXPECT_GT(won, 20);
    EXPECT_LT(won, 380);
    // Only the last twelve tenders are remembered.
    EXPECT_EQ(S->tenderHist.size(), 12u);
    EXPECT_EQ(TenderWhyNot(Moscow), result.win ? "Контракт уже действует" : "Следующие торги через 10:00");

    auto& market = RB(1);
    // With no rivals left a local carrier bids in their place, and must not stay behind as a rival
    // on the market.
    market.rivals.clear();
    EXPECT_EQ(TenderBidRun(1, 0.05f, result), "");
    EXPECT_EQ(result.bids[1].name, "ИП Verazov · местный перевозчик");
    EXPECT_TRUE(market.rivals.empty());
    market.tenderUntil = now + 1;
    market.tenderK = 0.29f;
    EXPECT_FLOAT_EQ(TenderMult(1), 1.29f);
}

}  // namespace
