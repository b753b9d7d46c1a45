/*
 * Checks the rules of the player's state that the rest of the game builds on: notifications and
 * their badges, experience, change signals, clock and date, regions, parking places and brand
 * names. The tests work on the shared state S and the test clock now, which the World fixture
 * prepares with a registered player. Notes are kept newest first and at most forty; much of the
 * checking is about which ones give way. Listeners and hooks are global, so tests that set them
 * take them back.
 */
#include <algorithm>

#include "Game/OfPlayer.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "world.h"

using namespace Game;

namespace {

using Model = World;

TEST_F(Model, NotesAreStoredCountedAndFiltered) {
    S->notes.clear();
    S->unseenGarage = S->unseenBank = S->unseenGos = 0;
    // Two ways to be silent at once: a whole app muted, and fines switched off within an app that
    // otherwise speaks.
    S->muted = {int32_t(AppId::Taxi)};
    S->notifyFines = false;
    int banners = 0;
    const int listener = OnNotify.Add([&](auto...) { banners++; });

    // Cases run in order and the badges add up, so each row gives the totals after it. Muting
    // stops the note and its banner but not the badge, while noise from the bank changes neither.
    // The word for a fine inside a friend's comment or a chat must not make the note a fine.
    struct {
        AppId app;
        const char *title, *text;
        bool stored;
        int garage, gos, bank;  // badges after it
    } const notes[] = {
        {AppId::Garage, "Машина готова", "", true, 1, 0, 0},
        {AppId::Taxi, "Водитель уволился", "", false, 2, 0, 0},  // muted, but counted
        {AppId::Gos, "Новый штраф ГИБДД", "", false, 2, 1, 0},
        {AppId::Gos, "Машина на штрафстоянке", "", true, 2, 2, 0},  // the impound lot is no fine
        {AppId::Qel, "Новый штраф", "", true, 2, 2, 0},
        {AppId::Bank, "Zorozozo: +100 ₽", "Таксопарк", false, 2, 2, 0},  // noise
        {AppId::Bank, "Zorozozo: +100 ₽", "Перевод от друга · «за твой «штраф»»", true, 2, 2, 1},
        {AppId::Bank, "Просрочка", "Штраф за «Лёгкий»", false, 2, 2, 2},
        {AppId::Logistic, "Рейсов выполнено: 4", "", false, 2, 2, 2},
        {AppId::Chat, "Анна", "А машина без штрафов?", true, 2, 2, 2},
    };
    size_t stored = 0;
    for (auto& note : notes) {
        SCOPED_TRACE(note.title);
        Notify(note.app, note.title, note.text);
        EXPECT_EQ(S->notes.size(), stored += note.stored);
        EXPECT_EQ(S->unseenGarage, note.garage);
        EXPECT_EQ(S->unseenGos, note.gos);
        EXPECT_EQ(S->unseenBank, note.bank);
    }
    // A banner appears exactly for the notes that are stored.
    EXPECT_EQ(banners, int(stored));
    // The listener refers to the local counter and must go before it does.
    OnNotify.Remove(listener);

    for (int i = 0; i < 60; i++) Notify(AppId::Jobs, std::to_string(i), "");
    EXPECT_EQ(S->notes.size(), 40u);
    EXPECT_EQ(S->notes[0]->title, "59");
    // Sixty equal notes take one place in the list, which is why the older 59 stands directly
    // behind them.
    for (int i = 0; i < 60; i++) Notify(AppId::Jobs, "Смена окончена", "+401 ₽");
    EXPECT_EQ(S->notes[0]->title, "Смена окончена");
    EXPECT_EQ(S->notes[1]->title, "59") << "what happens again drives out nothing";
}

TEST_F(Model, NotesThatHaveWaitedLieByTheirAge) {
    S->notes.clear();
    const auto titles = [] {
        std::string all;
        for (auto& note : S->notes) all += note->title + " ";
        return all;
    };
    Notify(AppId::Chat, "первая", "");
    now += 3600;
    Notify(AppId::Chat, "вторая", "");
    // Late notes are sorted in by their own time. Of two with the same time the one told later
    // stands in front, and a time in the future is cut down to now.
    for (auto [title, ago] :
         {std::pair{"утром", 7200}, {"днём", 1800}, {"тогда_же", 1800}, {"завтра", -86400}})
        NotifyLate(AppId::Chat, title, "", now - ago);
    EXPECT_EQ(titles(), "завтра вторая тогда_же днём первая утром ");
    EXPECT_EQ(S->notes[0]->time, now) << "a moment in the future would turn back the whole record";

    // The clock has gone back, so the new note is older by its time than the one on top. Notify
    // puts it first all the same.
    now -= 300;  // the server's clock instead of the phone's
    Notify(AppId::Chat, "новая", "");
    EXPECT_EQ(S->notes[0]->title, "новая");

    for (int i = 0; i < 60; i++) Notify(AppId::Jobs, std::to_string(i), "");
    // Older than everything in a full list, it still gets the last place instead of being dropped
    // at once.
    NotifyLate(AppId::Chat, "утром", "", now - 7200);
    EXPECT_EQ(S->notes.size(), 40u);
    EXPECT_EQ(S->notes.back()->title, "утром") << "its banner comes now, and leads there";
}

TEST_F(Model, AFleetThatComesHomeLeavesRoomForWhatOthersHaveSent) {
    S->notes.clear();
    Notify(AppId::Bank, "Перевод", "Анна");  // the inbox is emptied first
    Notify(AppId::Taxi, "Машину изъяли", "Она была в розыске");
    // The flood pays for its own room: nine other notes stay, so of the sixty returns only the
    // newest 31 can remain. The seized car has the same app as the flood but another title, and is
    // kept.
    for (int i = 0; i < 60; i++) Notify(AppId::Taxi, "Машина вернулась", std::to_string(i));
    for (int i = 0; i < 7; i++) NotifyLate(AppId::Biz, "Ждала", std::to_string(i), now - 7200 + i);
    auto count = [](auto title) {
        return std::ranges::count(S->notes, title, [](auto& note) { return note->title; });
    };
    EXPECT_EQ(count("Перевод"), 1);
    EXPECT_EQ(count("Машину изъяли"), 1) << "no less important than another app's";
    EXPECT_EQ(count("Ждала"), 7);
    EXPECT_EQ(S->notes.size(), 40u);
    for (int i = 0; i < 10; i++) EXPECT_EQ(S->notes[size_t(i)]->text, std::to_string(59 - i));

    // These titles all differ by their number, so equal titles cannot be the only sign of a flood.
    for (int i = 0; i < 60; i++) Notify(AppId::Market, "Покупатель " + std::to_string(i), "Торг?");
    EXPECT_EQ(count("Перевод"), 1);
    EXPECT_EQ(count("Ждала"), 7);
    EXPECT_EQ(S->notes[0]->title, "Покупатель 59");
}

TEST_F(Model, WhatIsWonOrLostIsToldUnlessThePlayerWantsSilence) {
    S->muted = {int32_t(AppId::Garage),   int32_t(AppId::Taxi),  int32_t(AppId::Crime),
                int32_t(AppId::Logistic), int32_t(AppId::Clubs), int32_t(AppId::Gos)};
    // Turns the answer round: true means the player hears of it even though the app is muted.
    const auto told = [](AppId app, const char* title, const char* text = "") {
        return !NotifyMuted(app, title, text);
    };
    EXPECT_TRUE(told(AppId::Garage, "Угон!"));
    // The text decides here, not only the title: expired insurance and a lack of room break
    // through, a breakdown does not.
    EXPECT_TRUE(told(AppId::Logistic, "Техника вернулась на базу", "КАМАЗ: закончилось ОСАГО"));
    EXPECT_FALSE(told(AppId::Logistic, "Техника вернулась на базу", "КАМАЗ: поломка на линии"));
    EXPECT_TRUE(told(AppId::Logistic, "Техника вернулась на базу", "КАМАЗ: на базах нет свободного места"));
    EXPECT_TRUE(told(AppId::Gos, "Номер вернулся в резерв", "А 001 АА 77 · не продан за 14 дней"));
    EXPECT_FALSE(told(AppId::Gos, "Номер вернулся в резерв", "А 001 АА 77 · снят с Рынка"));
    EXPECT_FALSE(told(AppId::Garage, "Машина доставлена"));
    EXPECT_TRUE(told(AppId::Clubs, "Личное задание выполнено"));
    EXPECT_TRUE(told(AppId::Clubs, "Территория: Казань"));
    EXPECT_TRUE(told(AppId::Gos, "ГИБДД: дубликаты номеров")) << "his number is somebody else's here";
    // Silenced is stronger than muted: news of a loss is held back now as well, and only what
    // waits for a decision gets through.
    S->silenced = S->muted;
    EXPECT_FALSE(told(AppId::Garage, "Угон!"));
    EXPECT_TRUE(told(AppId::Crime, "Вас заметили!")) << "he has to decide";
    EXPECT_TRUE(told(AppId::Taxi, "ДПС остановили водителя", "Решите за 3 минуты"));
    EXPECT_FALSE(told(AppId::Taxi, "ДПС остановили водителя", "Вы VIP")) << "nothing to decide";
}

TEST_F(Model, ExperienceRaisesLevelsUpToTheLast) {
    // One gift crosses two levels at once, and each of them must be announced, not just the last.
    AddXp(Data::XpForLevel(3) + 1);
    EXPECT_EQ(S->level, 3);
    EXPECT_TRUE(std::ranges::any_of(S->notes, [](auto& n) { return n->title == "Новый уровень 2!"; }));
    EXPECT_TRUE(S->notes[0]->title == "Новый уровень 3!");

    AddXp(Data::XpForLevel(300));
    EXPECT_EQ(S->level, 300);
    // At the last level any gain sets the experience to that level's threshold, even from a value
    // below it.
    S->xp = 5;
    AddXp(1000);
    EXPECT_EQ(S->xp, Data::XpForLevel(300));

    S->level = 1;
    S->xp = 0;
    Hooks::ClubXpBonus = [] { return 15; };
    for (int i = 0; i < 10; i++) AddXp(2);
    // 15 % of 2 is 0.3, which rounding would lose each time. The fractions are carried over
    // instead: ten deeds bring 20 and 3.
    EXPECT_EQ(S->xp, 23) << "the club's part of small deeds counts, too";
    // Leaves 0.9 of a point behind. Carried to the next player, it would join his 0.15 and give
    // him 2 instead of 1.
    AddXp(6);
    recordNumber++;  // another player
    S->xp = 0;
    AddXp(1);
    EXPECT_EQ(S->xp, 1);
    Hooks::ClubXpBonus = [] { return 0; };
}

TEST_F(Model, ChangesInATickAreToldOnceAtItsEnd) {
    int changed = 0, background = 0;
    const int a = Changed.Add([&] { changed++; }), b = BgChanged.Add([&] { background++; });
    // Outside a tick the signal goes out at once through Changed. Within a tick two marks become
    // one BgChanged at EndTick, and a tick without marks sends nothing.
    MarkChanged();
    BeginTick();
    MarkChanged();
    MarkChanged();
    EXPECT_EQ(background, 0);
    EndTick();
    BeginTick();
    EndTick();
    EXPECT_EQ(changed, 1);
    EXPECT_EQ(background, 1);
    Changed.Remove(a);
    BgChanged.Remove(b);
}

TEST_F(Model, TheClockFollowsTheServer) {
    const double start = S->startTime;
    // A game day lasts 300 seconds, so 150 is noon, and 88.55 is 7.084 hours, shown as 7:05. Just
    // before midnight the clock must not round up to 24:00. Before the start the time of day wraps
    // round, one second early being 23:55, but the day never falls below 1.
    struct {
        double after;
        int day;
        const char* clock;
        double left;
    } const moments[] = {{0, 1, "0:00", 300},       {150, 1, "12:00", 150}, {299.9999995, 1, "23:59", 0},
                         {300 * 7, 8, "0:00", 300}, {-1, 1, "23:55", 1},    {88.55, 1, "7:05", 211.45},
                         {-300 * 5, 1, "0:00", 300}};
    for (auto& moment : moments) {
        SCOPED_TRACE(moment.after);
        now = start + moment.after;
        EXPECT_EQ(Day(), moment.day);
        EXPECT_EQ(Clock(), moment.clock);
        EXPECT_NEAR(DayEndsIn(), moment.left, 1e-3);
    }
    now = start + 300 * 40;
    const auto first = Engine::Clock::Local(start), today = GameDate();
    const auto days =
        (Engine::Clock::FromLocal(today) - Engine::Clock::FromLocal({first.year, first.month, first.day})) /
        86400;
    // One hour is 0.042 of a day, so the tolerance covers a clock change but no missing day.
    EXPECT_NEAR(days, 40, 0.05);  // summer time may begin in between
}

TEST_F(Model, HomesOpenTheirRegions) {
    EXPECT_EQ(UnlockedRegions(), std::vector<int32_t>{0});
    EXPECT_EQ(LotRegion(), 0);
    auto own = [](int32_t type, int32_t region) {
        auto prop = std::make_shared<Prop>();
        prop->type = type;
        prop->region = region;
        S->props.push_back(prop);
    };
    own(9, 5);  // a garage opens nothing
    own(0, 7);  // a flat
    own(6, 2);  // a house
    own(1, 7);
    S->location = 4;
    // The order matters: region 0, then where he is, then the homes as they were bought. Region 7
    // has two homes but appears once.
    EXPECT_EQ(UnlockedRegions(), (std::vector<int32_t>{0, 4, 7, 2}));
    // Comparing addresses shows that an index out of range yields the first or last entry of the
    // table itself, not a copy.
    EXPECT_EQ(&RegionOf(-5), &Data::Regions().front());
    EXPECT_EQ(&RegionOf(1000), &Data::Regions().back());
}

TEST_F(Model, ANewPlayerHasWhatHeNeeds) {
    EXPECT_EQ(Day(), 1);
    EXPECT_EQ(S->account, 40000);
    EXPECT_EQ(S->cash, 15000);
    ASSERT_EQ(S->txns.size(), 1u);
    ASSERT_EQ(S->cards.size(), 1u);
    EXPECT_EQ(S->cards[0]->number.size(), 19u);
    EXPECT_TRUE(Engine::Files::Exists(folder + "/data/vendaro_save.json"));
    EXPECT_EQ(FullName(), "Иванов Пётр Ильич");
    for (int32_t region : {0, 5, 10}) {
        Register("А", "Б", "", 0, region, "");
        const auto& code = Reg().codes.front();
        // A licence number begins with two digits of the region: a single digit gets a leading
        // zero, and a longer code is cut to its first two.
        EXPECT_EQ(S->licenseNo.substr(0, 2), code.size() == 1 ? "0" + code : code.substr(0, 2));
    }
}

TEST_F(Model, WhatIsRememberedOfAPlayerIsNewForTheNextOne) {
    struct Typed {
        std::string comment;
        int price = 100;
    };
    OfPlayer<Typed> typed;
    typed->comment = "подарок";
    typed->price = 5;
    // Saving alone must not clear the value; only the change of player does.
    SaveNow();
    EXPECT_EQ(typed->comment, "подарок");

    ResetGame();
    Register("Петрова", "Анна", "Ивановна", 1, 0, "");
    EXPECT_EQ(typed->comment, "");
    // The value starts again from the struct's own defaults, so the price is 100 and not zero.
    EXPECT_EQ(typed->price, 100);
    typed->price = 7;
    EXPECT_EQ((*typed).price, 7);
}

TEST_F(Model, EveryVehicleNeedsItsPlace) {
    const int32_t bus = 58;
    EXPECT_EQ(SlotError(0), "");
    // AddCar does not ask SlotError, so the car simply fills the one place a player has without a
    // garage.
    AddCar(0);
    EXPECT_EQ(FreeSlots(), 0);
    EXPECT_EQ(SlotError(0), "Нет свободного места в гараже — продайте машину или купите гараж");
    EXPECT_EQ(SlotError(bus), "Нужна база для техники (Моя Автобаза → «Базы»)");
    S->depots = {0};  // three places
    for (int i = 0; i < 3; i++) {
        EXPECT_EQ(SlotError(bus), "");
        AddCar(bus);
    }
    EXPECT_EQ(SlotError(bus), "Нет свободных мест на базах");
    EXPECT_EQ(FreeSlots(), 0);  // buses take no garage place
}

TEST_F(Model, BrandsAreReadFromNames) {
    // The cases cover a brand of two words, several names that belong to one brand, and quotation
    // marks that must not get into the brand. The first word alone would be wrong for Land Rover.
    for (auto [name, brand] : std::initializer_list<std::pair<const char*, const char*>>{
             {"ВАЗ-2107", "Lada"},
             {"Lada Vesta", "Lada"},
             {"Land Rover Defender", "Land Rover"},
             {"Mercedes-Maybach S-класс", "Mercedes-Benz"},
             {"Mercedes-Benz E-класс", "Mercedes-Benz"},
             {"Rolls-Royce Cullinan", "Rolls-Royce"},
             {"«Волга» 21", "Волга"}})
        EXPECT_EQ(Brand(CarModel(name, "", 0, 0, 2000, 2001, 1, 1, 90, 0, 0)), brand);
}

}  // namespace
