// What brings players back: first tasks, promo codes, invitations, the seasonal pass.
#include <algorithm>
#include <set>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Wire/WireFame.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WirePass.h"
#include "Net/Wire/WirePromo.h"
#include "Net/Wire/WireReferral.h"
#include "Net/Wire/WireStart.h"
#include "season_runs.h"
#include "staff_here.h"

// Plays a running server through phones that send it requests as players do, then checks the
// answers together with rows of its database. Rewards come as rows of the inbox, so the helpers
// add up or count those rows instead of asking for an account's balance. The fixtures derived from
// this one add the requests of their subject: promo codes, invitations and the pass. Where time
// matters, a test restarts the server with its clock moved ahead, and accounts that must be older
// are made before that.
class Season : public testing::Test {
  protected:
    // The words go to the server as an order, numbers written as text: "pass", "1", "500" gives
    // 500 points to player 1.
    void Order(std::vector<std::string> words) { Server::GiveOrder(server.Folder(), words); }
    // Rank 7 is above what the staff's requests below ask for: a code for a blogger is refused at
    // rank 5 and passes at 6.
    void MakeOwner(FakePhone& who) { SignIn(server, who, 7); }
    // What waits in a player's inbox
    int64_t Money(const FakePhone& whose, const std::string& title = "%") {
        // The default title "%" fits all titles, and coalesce makes 0 of the NULL that sum gives
        // when no row is found.
        return server.Data()
            .Find("SELECT coalesce(sum(amount), 0) FROM inbox WHERE owner = ? AND title LIKE ?", whose.id,
                  title)
            .Number(0);
    }
    // Counts rows, not what is in them: four rewards handed out together are one item here.
    int64_t Items(const FakePhone& whose, const std::string& kind) {
        return server.Data()
            .Find("SELECT count(*) FROM inbox WHERE owner = ? AND kind = ?", whose.id, kind)
            .Number(0);
    }

    // Stands before the phones, because they are built with it and must be gone before it is.
    RunningServer server;
    // Anna signs up first and Boris second. The codes "001" and "002" expected below rest on this
    // order.
    FakePhone anna{server, "Анна"}, boris{server, "Борис"};
};

TEST_F(Season, FirstTasksArePaidOnceAHundredThousandInAll) {
    auto claim = [&](const std::string& task) {
        return anna.Post<NStartRes>("/api/start/claim", NStartReq{task});
    };
    // Nothing has been done yet, so the five tasks are refused, and so is an empty name that
    // belongs to no task.
    for (auto* task : {"job", "buy", "register", "list", "chat", ""}) EXPECT_FALSE(claim(task).ok) << task;
    EXPECT_EQ(Money(anna), 0);

    // The tasks are fulfilled in three ways: by events, by a message in the chat, and by a garage
    // that holds a registered car.
    for (auto* kind : {"job", "buy", "sale"}) anna.Post("/api/event", NEventReq{kind, 1});
    anna.Post<NChatRes>("/api/chat", NChatReq{.channel = "global", .text = "Привет"});
    anna.Post("/api/me/snapshot",
              NSnapReq{.docs = "=", .garage = R"({"cars":[{"model":7,"registered":true}]})"});
    for (auto& task : anna.Get<NStartRes>("/api/start").tasks) {
        // The second claim follows at once. If it paid too, the sum after the loop would be more
        // than 100 000.
        EXPECT_TRUE(claim(task.id).ok) << task.id;
        EXPECT_FALSE(claim(task.id).ok) << "once more: " << task.id;
    }
    EXPECT_EQ(Money(anna), 100'000);
    EXPECT_TRUE(anna.Get<NStartRes>("/api/start").tasks.back().done);
}

// No garage is sent here at all: the event alone must fulfil the task, since a car that was sold
// is in no later snapshot.
TEST_F(Season, WhoHasRegisteredACarIsPaidThoughHeSoldIt) {
    const auto claim = [&] { return anna.Post<NStartRes>("/api/start/claim", NStartReq{"register"}).ok; };
    EXPECT_FALSE(claim());
    anna.Post("/api/event", NEventReq{"register", 1});
    EXPECT_TRUE(claim());
}

// Promo codes ---------------------------------------------------------------------------------------------

struct PromoCodes : Season {
    // It is Anna who asks, so the result depends on the rank she has at that moment.
    bool Make(const NPromoReq& request) { return anna.Post<NPromoRes>("/api/qel/owner/promo", request).ok; }
    // Gives an empty string on success and the server's words on refusal, so one comparison checks
    // both the result and its reason.
    std::string Use(FakePhone& who, const std::string& code) {
        const auto reply = who.Post<NPromoRes>("/api/promo/redeem", NPromoReq{.code = code});
        return reply.ok ? "" : reply.error;
    }
};

TEST_F(PromoCodes, AreMadeByTheStaffAndSwitchedWithoutChange) {
    const NPromoReq snow{.code = "snow", .money = 500, .vipDays = 3, .maxUses = 5, .days = 7};
    EXPECT_FALSE(Make(snow)) << "not by anybody";
    EXPECT_FALSE(anna.Get<NPromoRes>("/api/qel/owner/promos").ok);
    MakeOwner(anna);
    // Each of these has one flaw: a code of two letters, no reward, a limit of uses but still no
    // reward, negative money, VIP days or lifetime, and a space in the code.
    const NPromoReq bad[] = {{.code = "ab", .money = 5},        {.code = "gift"},
                             {.code = "gift", .maxUses = 5},    {.code = "gift", .money = -5},
                             {.code = "gift", .vipDays = -1},   {.code = "gift", .money = 5, .days = -1},
                             {.code = "with space", .money = 5}};
    for (auto& request : bad) EXPECT_FALSE(Make(request)) << Engine::Json::Write(request);
    EXPECT_TRUE(Make(snow));
    // Codes are the same in capitals and small letters. The refusal must also leave the old reward
    // alone: the list below still says 500, not 900.
    EXPECT_FALSE(Make({.code = "SNOW", .money = 900}));
    // A request without a reward passes here because the code exists already: it only switches it
    // off, and the one below, with off left false, switches it on again.
    EXPECT_TRUE(Make({.code = "Snow", .off = true}));
    EXPECT_EQ(Use(boris, "snow"), "Промокод отключён");
    EXPECT_TRUE(Make({.code = "snow"}));
    const auto list = anna.Get<NPromoRes>("/api/qel/owner/promos").list;
    ASSERT_EQ(list.size(), 1u);
    // One code is left after two switches and a refused double, kept in capitals and with its
    // first reward.
    EXPECT_EQ(list[0].code + " " + std::to_string(list[0].money), "SNOW 500");

    EXPECT_FALSE(Make({.code = "RAMKA", .frame = "r6"})) << "the staff wears it";
    // A frame is reward enough, without money or VIP days, and whoever redeems the code wears it
    // at once.
    ASSERT_TRUE(Make({.code = "RAMKA", .frame = "f16"}));
    EXPECT_EQ(Use(boris, "ramka"), "");
    EXPECT_EQ(boris.Get<NMeRes>("/api/me").player->fr, "f16");
}

TEST_F(PromoCodes, CountOnceForAPlayerAndForAPhone) {
    MakeOwner(anna);
    ASSERT_TRUE(Make({.code = "ZIMA", .money = 700, .vipDays = 2, .maxUses = 2, .days = 1}));
    // Spaces around the code and small letters do not matter. This is the first of its two uses.
    EXPECT_EQ(Use(boris, " zima "), "");
    EXPECT_EQ(Money(boris), 700);
    // Two days of VIP must reach beyond one day from the server's own time. The loose bound leaves
    // room for the seconds that the test takes.
    EXPECT_GT(boris.Get<NMeRes>("/api/me").player->vipUntil, boris.Get<NMeRes>("/api/me").now + 86'400);
    EXPECT_EQ(Use(boris, "zima"), "Вы уже активировали этот промокод");
    EXPECT_EQ(Use(boris, "лето"), "Такого промокода нет");

    Order({"phones", "strict"});  // else two players on this machine have two phones
    FakePhone vera(server, "Вера"), gleb(server, "Глеб");
    for (auto* phone : {&vera, &gleb}) {
        // Both get the same hardware name after they were made, so they sign in again to tell it
        // to the server.
        phone->hw = std::string(32, 'a');
        phone->Login();
    }
    EXPECT_EQ(Use(vera, "zima"), "");
    // Boris and Vera have used up both activations. Gleb shares Vera's phone as well, but the
    // spent limit is what he is told.
    EXPECT_EQ(Use(gleb, "zima"), "Промокод закончился");
    // This code has no limit given, so that the refusal for a phone used before can show itself.
    ASSERT_TRUE(Make({.code = "LED", .money = 700}));
    EXPECT_EQ(Use(vera, "led"), "");
    EXPECT_EQ(Use(gleb, "led"), "На этом телефоне промокод уже активирован");
    // Two days pass, and the code lived for one. Its uses are spent too, yet Anna is told that it
    // has expired.
    server.Restart(2 * 86'400);
    EXPECT_EQ(Use(anna, "zima"), "Срок промокода истёк");
}

// Invitations ---------------------------------------------------------------------------------------------

struct Invitations : Season {
    NRefRes Enter(FakePhone& who, const std::string& code) {
        return who.Post<NRefRes>("/api/ref/enter", NRefReq{.code = code});
    }
    // The level is what the phone reports in its snapshot, so a newcomer gets any level without
    // playing.
    void Reach(FakePhone& who, int32_t level) {
        who.Post("/api/me/snapshot", NSnapReq{.level = level, .docs = "=", .garage = "="});
    }
};

TEST_F(Invitations, PayBothWhenTheNewcomerComesFarEnough) {
    const auto code = anna.Get<NRefRes>("/api/ref").code;
    EXPECT_EQ(code, "001") << "long enough to be typed";
    EXPECT_FALSE(Enter(anna, code).ok) << "her own";
    EXPECT_FALSE(Enter(boris, "999").ok);
    // The sums and the level to reach are taken from this answer, so the checks below hold
    // whatever the server's table of rewards says.
    const auto entered = Enter(boris, code);
    ASSERT_TRUE(entered.ok) << entered.error;
    EXPECT_EQ(entered.invitedBy, "Анна Орлов");
    EXPECT_FALSE(entered.canEnter);
    EXPECT_FALSE(Enter(boris, code).ok);
    EXPECT_EQ(Money(boris), entered.welcome);

    // One level short: Boris has his welcome already, but the inviter gets nothing yet.
    Reach(boris, entered.levelNeed - 1);
    EXPECT_EQ(Money(anna), 0);
    // Reports the needed level and then the next one. The bonuses below must have been paid once,
    // not for both reports.
    for (int again = 0; again < 2; again++) Reach(boris, entered.levelNeed + again);
    EXPECT_EQ(Money(boris), entered.welcome + entered.bonusAtLevel);
    EXPECT_EQ(Money(anna), entered.perInvite);
    const auto hers = anna.Get<NRefRes>("/api/ref");
    EXPECT_EQ(hers.counted, 1);
    EXPECT_TRUE(hers.steps.at(0).got);
    EXPECT_TRUE(hers.list.at(0).counted);

    // He signs up before the clock moves, so his account is eight days old when he tries. Made
    // after the restart, he would be a newcomer.
    FakePhone late(server, "Поздний");
    server.Restart(8 * 86'400);
    EXPECT_FALSE(late.Get<NRefRes>("/api/ref").canEnter);
    EXPECT_FALSE(Enter(late, code).ok);
}

TEST_F(Invitations, TheInvitersVipBeginsWhenSheIsThere) {
    // Seconds of VIP that are left. A negative number means that it is over or was never given.
    const auto left = [&](double now) {
        const auto until =
            server.Data().Find("SELECT vipUntil FROM accounts WHERE id = ?", anna.id).Number(0);
        return double(until) - now;
    };
    // A restart moves the server's clock and not this machine's, so the difference is added before
    // the two are compared.
    const auto now = [&] { return Engine::Clock::Utc() + server.ClockAhead(); };
    ASSERT_TRUE(Enter(boris, anna.Get<NRefRes>("/api/ref").code).ok);
    constexpr double day = 86'400;
    // Anna does not sign in after this day, and so she is away when Boris reaches his level.
    server.Restart(day);
    boris.Login();
    Reach(boris, 10);
    EXPECT_LT(left(now()), 0) << "she is away";
    // The money does not wait for her: it lies in the inbox, while the VIP has not begun.
    EXPECT_EQ(Items(anna, "money"), 1);

    server.Restart(3 * day);  // her whole day as a VIP would be over
    anna.Login();
    // Four days have passed since the invitation, yet she gets a whole day counted from now. The
    // second report must not add another: two days would miss the bound of 600 seconds.
    for (int again = 0; again < 2; again++) Reach(anna, 20);
    EXPECT_NEAR(left(now()), day, 600);
}

// What tells phones apart they say themselves.
TEST_F(Invitations, MadeUpGuestsPayFiveTimesFromOneAddress) {
    MakeOwner(anna);
    ASSERT_TRUE(anna.Post<NPromoRes>("/api/qel/owner/promo", NPromoReq{.code = "ZIMA", .money = 700}).ok);
    Order({"phones", "strict"});
    const auto code = boris.Get<NRefRes>("/api/ref").code;
    int invited = 0, used = 0;
    for (int i = 0; i < 8; i++) {
        FakePhone guest(server, "Гость");
        // Odd guests name a phone of their own, made of the letters b, d, f and h, and even ones
        // name none. No name comes twice, so a check of phones alone would let all eight in.
        guest.hw = i % 2 ? std::string(32, char('a' + i)) : "";
        guest.Login();
        // A success adds one and a refusal nothing, for invitations and promo codes apart: each of
        // them has its own limit of five.
        invited += Enter(guest, code).ok;
        used += guest.Post<NPromoRes>("/api/promo/redeem", NPromoReq{.code = "zima"}).ok;
        Reach(guest, 12);
    }
    EXPECT_EQ(invited, 5);
    EXPECT_EQ(used, 5);
    FakePhone regular(server, "Давний");
    // He has a hardware name that no guest used, and is still refused at first, because the
    // address has spent its five.
    regular.hw = std::string(32, 'z');
    regular.Login();
    const auto redeem = [&] {
        return regular.Post<NPromoRes>("/api/promo/redeem", NPromoReq{.code = "zima"}).ok;
    };
    EXPECT_FALSE(redeem());
    // Three hours of play lift the limit for him, though address, phone and code stay the same.
    server.Data().Run("UPDATE accounts SET played = 3 * 3600 WHERE id = ?", regular.id);
    EXPECT_TRUE(redeem()) << "no made-up phone";
    EXPECT_EQ(boris.Get<NRefRes>("/api/ref").counted, 5);
    FakePhone guest(server, "Гость");
    // The five are counted for each inviter: those of Boris are spent, while the first guest of
    // Anna passes from the same address.
    EXPECT_TRUE(Enter(guest, anna.Get<NRefRes>("/api/ref").code).ok) << "a neighbour's friend";
}

TEST_F(Invitations, ABloggerHasACodeOfHisOwn) {
    auto set = [&](const std::string& code) {
        return anna.Post<NRefRes>("/api/qel/owner/refcode", NRefReq{.code = code, .player = boris.id}).ok;
    };
    EXPECT_FALSE(set("BLOG")) << "not by anybody";
    SignIn(server, anna, 5);
    EXPECT_FALSE(set("BLOG")) << "too low a rank";
    SignIn(server, anna, 6);
    // Too short, digits alone, with spaces, and too long with 18 letters. Digits alone would look
    // like the codes that players have without asking, such as 002.
    for (auto* code : {"ab", "123", "a b c", "waytoolongforacode"}) EXPECT_FALSE(set(code)) << code;
    EXPECT_TRUE(set("blog"));
    FakePhone vera(server, "Вера");
    EXPECT_EQ(Enter(vera, "Blog").invitedBy, "Борис Орлов");
    // An empty code takes the special one away, and Boris has his ordinary one again.
    EXPECT_TRUE(set(""));
    EXPECT_EQ(boris.Get<NRefRes>("/api/ref").code, "002");
}

TEST_F(Season, TheHallOfFameNamesWhoseIdeasCount) {
    // One idea for Anna and two for Boris, who was named later and must still stand first: the
    // rows go by count, one for a player, while the ideas are listed singly.
    for (auto& [who, title] :
         {std::pair(&anna, "Снег"), std::pair(&boris, "Лёд"), std::pair(&boris, "Каток")})
        Order({"idea", std::to_string(who->id), title});
    const auto fame = anna.Get<NFameRes>("/api/halloffame");
    ASSERT_EQ(fame.rows.size(), 2u);
    EXPECT_EQ(fame.rows[0].nick + " " + std::to_string(fame.rows[0].count), "Борис Орлов 2");
    EXPECT_EQ(fame.ideas.size(), 3u);
}

// The pass ------------------------------------------------------------------------------------------------

struct SeasonalPass : Season {
    // The server and the players exist by now, as the base is built first. NeedSeason may restart
    // the server with another date, so both sign in after it.
    SeasonalPass() {
        NeedSeason(server);
        anna.Login();
        boris.Login();
    }
    NBpRes Seen(FakePhone& who) { return who.Get<NBpRes>("/api/bp"); }
    // Level 0 asks for all rewards that wait. Otherwise one level of one line is claimed, the free
    // one unless vip is set.
    NBpRes Claim(FakePhone& who, int32_t level, bool vip = false) {
        return who.Post<NBpRes>("/api/bp/claim", NBpReq{.level = level, .vip = vip});
    }
    NBpRes Give(FakePhone& who, const std::string& nick) {
        return who.Post<NBpRes>("/api/bp/gift", NBpReq{.nick = nick});
    }
    // Gives points by an order, past the tasks, so that a test can reach an exact level.
    void Points(const FakePhone& who, int64_t points) {
        Order({"pass", std::to_string(who.id), std::to_string(points)});
    }
    // The clock goes on to that time after midnight in Moscow; the year is the first one that has it still to
    // come.
    void GoTo(int month, int day, int64_t seconds) {
        // Walks from midnight to midnight, with Moscow's offset added because the calendar reads
        // universal time. A matching day whose moment is already past does not end the loop, which
        // then goes on to the next year. From ten seconds before midnight on 30 January, GoTo(1,
        // 31, 60) moves the clock by some 70 seconds.
        int64_t time = Seen(anna).now, wanted = 0;
        for (int64_t midnight = Server::MidnightInMoscow(time); wanted <= time; midnight += 86'400) {
            const auto date = Engine::Clock::Universal(double(midnight + Server::MoscowAhead));
            if (date.month == month && date.day == day) wanted = midnight + seconds;
        }
        server.Restart(double(wanted - time));
        anna.Login();
        boris.Login();
    }
};

TEST_F(SeasonalPass, LevelsGrowByFifteenPercentAndSeasonsFollowEachOther) {
    EXPECT_EQ(Server::PassTotal(), 20'300);
    // The first ten levels cost 100 points each: 999 points make nine of them and lack one point
    // for the tenth. From 1000 on a level costs 115, which is 15 percent more.
    EXPECT_EQ(Server::PassProgressOf(999).level, 9);
    EXPECT_EQ(Server::PassProgressOf(1000).need, 115);
    // The last point of the total makes level 100, and what is above it makes no further level.
    EXPECT_EQ(Server::PassProgressOf(20'299).level, 99);
    EXPECT_EQ(Server::PassProgressOf(90'000).level, 100);
    constexpr int64_t end = 1'801'342'800;  // 31 January 2027, 00:00 in Moscow
    // The end itself is outside the season: one second earlier it still runs, and at that moment
    // it is over.
    const auto season = Server::PassSeasonAt(end - 1);
    EXPECT_EQ(season.ends, end);
    EXPECT_TRUE(season.Over(end));
    // After the end a season stays the current one for three days, up to their last second. The
    // next begins exactly when it closes, so no moment is without a season.
    EXPECT_EQ(Server::PassSeasonAt(end + 3 * 86'400 - 1).year, season.year);
    const auto next = Server::PassSeasonAt(end + 3 * 86'400);
    EXPECT_EQ(next.year, season.year + 1);
    EXPECT_EQ(next.begins, season.closes);
}

TEST_F(SeasonalPass, EachRewardIsHandedOutOnce) {
    Points(anna, 500);  // five levels
    EXPECT_FALSE(Claim(anna, 6).ok);
    EXPECT_FALSE(Claim(anna, 2, true).ok) << "only with VIP";
    // A negative level is refused and must not be taken for 0, which means all.
    EXPECT_FALSE(Claim(anna, -1).ok);
    EXPECT_TRUE(Claim(anna, 2).ok);
    EXPECT_FALSE(Claim(anna, 2).ok);
    EXPECT_EQ(Items(anna, "bp"), 1);
    // Five levels are reached and the second is claimed, so four rewards are left. They arrive as
    // one item, and a further claim finds nothing.
    const auto rest = Claim(anna, 0);
    EXPECT_EQ(rest.msg, "Получено 4 награды");
    EXPECT_EQ(Items(anna, "bp"), 2) << "all of them in one";
    EXPECT_FALSE(Claim(anna, 0).ok);
    anna.Listen();
    Order({"vip", std::to_string(anna.id), "1"});
    // VIP opens its line for the levels reached before it was bought: five rewards at once, though
    // the free line has nothing left.
    EXPECT_EQ(Claim(anna, 0).vipc.size(), 5u);
    EXPECT_EQ(anna.Get<NPlayerRes>("/api/players/" + std::to_string(anna.id)).player->bp, 5);

    Points(anna, 20'300);
    const auto all = Claim(anna, 0);
    // A hundred levels with two lines make 200. The answer tells all that has been claimed so far,
    // the earlier ones included.
    EXPECT_EQ(all.free.size() + all.vipc.size(), 200u);
    // The first 3 are the earlier claims: level two, the four after it, and the five of VIP.
    EXPECT_EQ(Items(anna, "bp"), 3 + 1 + 2 * 8) << "money in one, each car in its own";
    std::set<std::string> titles;
    for (auto* line : {&all.rf, &all.rv})
        for (auto& reward : *line) {
            EXPECT_FALSE(reward.title.empty() || reward.sub.empty());
            if (reward.t == "car") titles.insert(reward.title);
        }
    EXPECT_EQ(titles.size(), 8u);
}

TEST_F(SeasonalPass, ATaskSaysHowMuchOfItCountsADay) {
    const auto tasks = Seen(anna).tasks;
    const std::pair<const char*, std::string> titles[] = {
        {"crime2", "Проверните 60 темок (до 30 в день)"},
        {"earn2",
         "Заработайте 100 млн ₽ — клубу они тоже в зачёт (до " + Fmt::Short(50'000'000) + " в день)"},
        {"deal2", "Проведите 20 сделок на «ReruDuvo»"},
        {"gift2", "Сделайте 15 подарков"}};
    for (auto& [id, title] : titles) {
        // Looks a task up by its id, not its place. The check that follows keeps a missing one
        // from being read past the end of the list.
        const auto task = std::ranges::find(tasks, id, &NBpTask::id);
        ASSERT_NE(task, tasks.end()) << id;
        EXPECT_EQ(task->title, title);
    }
}

TEST_F(SeasonalPass, TasksCountWhatIsDone) {
    auto points = [&](FakePhone& who) { return Seen(who).xp; };
    // Sends events that differ in time, and then the whole request again. The counts below are
    // right only if the repeat adds nothing.
    auto lines = [&](const std::string& text, int count) {
        NEventsReq request;
        for (int i = 0; i < count; i++)
            request.events.push_back({.time = Seen(anna).now + i, .amount = -10, .text = text});
        anna.Post("/api/me/events", request);
        anna.Post("/api/me/events", request);  // its answer was lost
    };
    // Whatever the day asks for, a hundred of everything does it.
    std::set<std::string> categories;
    for (auto& task : Seen(anna).tasks) categories.insert(task.cat);
    EXPECT_EQ(categories.size(), 10u);
    for (auto* text : {"Ставка: Спартак — Зенит", "Темка: угон", "Аукцион: Lada"}) lines(text, 2);
    for (auto* text : {"Производство: 5 × Волга", "Стройка: Склад"}) lines(text, 1);
    // Gives -1 for a task that is not in the list, so that it cannot pass for one with no
    // progress.
    const auto progress = [&](const std::string& id) {
        const auto tasks = Seen(anna).tasks;
        const auto task = std::ranges::find(tasks, id, &NBpTask::id);
        return task == tasks.end() ? -1 : task->prog;
    };
    // The beginning of the text decides which task a line counts for. Business gets its 2 from one
    // line about production and one about building.
    for (auto* id : {"bet2", "crime2", "lot2", "business2"}) EXPECT_EQ(progress(id), 2) << id;
    EXPECT_EQ(points(boris), 0);
    for (const int64_t amount : {700, -700})  // what he is paid there is no purchase
        for (auto* text : {"Разборка: Lada", "Аукцион: Lada"})
            anna.Post("/api/me/events",
                      NEventsReq{{{.time = Seen(anna).now, .amount = amount, .text = text}}});
    // Reads the server's own count of a kind of deed, whether or not a task of today asks for it.
    const auto counted = [&](const char* kind) {
        return server.Data()
            .Find("SELECT amount FROM deeds WHERE player = ? AND kind = ?", anna.id, kind)
            .Number(0);
    };
    EXPECT_EQ(counted("street"), 1);
    // Two from the lines above and one from the purchase for 700. The same text with money coming
    // in adds nothing.
    EXPECT_EQ(counted("lot"), 2 + 1);

    // A car changes hands: both see it.
    const int64_t price = 90'000;
    const auto listed = anna.Post<NListingsRes>("/api/market", NListReq{.price = price, .car = NewCarJson()});
    ASSERT_TRUE(listed.ok) << listed.error;
    const auto id = server.Data().Find("SELECT max(id) FROM deals").Number(0);
    const auto bought = boris.Pay<NListingsRes>("/api/market/" + std::to_string(id) + "/buy",
                                                NOfferReq{.price = price}, price);
    ASSERT_TRUE(bought.ok) << bought.error;
    for (auto* side : {&anna, &boris}) {
        const auto tasks = Seen(*side).tasks;
        EXPECT_EQ(std::ranges::find(tasks, "deal2", &NBpTask::id)->prog, 1);
    }

    const int64_t before = points(anna);
    // Two were counted before, so 92 are reported in all, and 30 is what one day takes of the 60.
    lines("Темка: кража", 90);
    EXPECT_EQ(progress("crime2"), 30) << "no more on one day";
    // Points come by themselves when a task is done, without a claim, so the total must equal the
    // sum over the finished tasks.
    int64_t expected = 0;
    for (auto& task : Seen(anna).tasks)
        if (task.done) expected += task.xp;
    EXPECT_EQ(points(anna), expected);
    EXPECT_GE(points(anna), before);
}

// Phones number their reports by the server's clock.
TEST_F(SeasonalPass, ReportsCountOnceAlsoAfterTheClockWasAhead) {
    // Reports are numbered in milliseconds, while the server tells its time in seconds. The wrong
    // clock is three hours ahead.
    const int64_t now = Seen(anna).now * 1000, ahead = now + 3 * 3'600'000;
    // Each row is a report and the total expected after it. The hard case is the first "now": it
    // is smaller than the number before it and must count, while "now - 1", just below its
    // predecessor, must not.
    const struct {
        int64_t number, counted;
        const char* why;
    } reports[] = {
        {now - 1000, 1, "the first"},
        {ahead, 2, "the clock is wrong"},
        {ahead, 2, "its answer was lost; meanwhile the clock is set right"},
        {now, 3, "the next"},
        {now, 3, "its answer was lost"},
        {now - 1, 3, "an older one"},
        {now + 1, 4, "and so on"},
    };
    for (auto& [number, counted, why] : reports) {
        // A repeated report gets a good answer too, although it adds nothing, so the phone can
        // stop sending it.
        ASSERT_TRUE(anna.Post("/api/event", NEventReq{"taxi", 1, number}).ok);
        // The text holds the table along with its column for the player, so one query checks that
        // both tables agree.
        for (auto* table : {"counters WHERE account", "deeds WHERE player"})
            EXPECT_EQ(
                server.Data()
                    .Find(std::string("SELECT sum(amount) FROM ") + table + " = ? AND kind = 'taxi'", anna.id)
                    .Number(0),
                counted)
                << why;
    }
}

TEST_F(SeasonalPass, EachDayHoldsSomethingForABeginner) {
    const std::set<std::string> easy{"bet0", "lot0", "job0"};
    // Two days in a row are looked at, because the tasks may change at midnight. On each, at least
    // one of the easy three must be there.
    for (int day = 0; day < 2; day++) {
        int found = 0;
        for (auto& task : Seen(anna).tasks) {
            found += static_cast<int>(easy.count(task.id));
            EXPECT_FALSE(task.span < 2 && task.id.starts_with("spin")) << "opens with level 30";
        }
        EXPECT_GE(found, 1);
        server.Restart(86'400);
        anna.Login();
    }
}

TEST_F(SeasonalPass, AGiftIsToldWhenNoOtherWaitsAndTheLastLevelIsTheEnd) {
    // 99 points are no level yet, the next one makes the first, and 200 more make the second and
    // third. Three gifts wait, and one message tells of them.
    Points(anna, 99);
    Points(anna, 1);
    Points(anna, 200);
    anna.Listen();
    EXPECT_EQ(anna.Hear().title, "Подарок ждёт в пропуске");
    EXPECT_TRUE(anna.Silent());
    Points(anna, 100);
    EXPECT_EQ(anna.Hear().type, "pass") << "the badge counts it, without a word";
    EXPECT_TRUE(anna.Silent());
    // Nothing waits after this claim, so the next level is worth a message again.
    ASSERT_TRUE(Claim(anna, 0).ok);
    Points(anna, 100);
    // Other messages may come before this one and are passed over.
    while (anna.Hear().title != "Подарок ждёт в пропуске") {
    }
    // Twice the whole price of the pass on top of what she has: the points stop at the total.
    for (int i = 0; i < 2; i++) Points(anna, Server::PassTotal());
    EXPECT_EQ(Seen(anna).xp, Server::PassTotal());
}

TEST_F(SeasonalPass, AGiftADayFindsItsPlayer) {
    // The twin has the same name as Boris, so the name alone finds two players, and the server
    // asks for an ID.
    FakePhone twin(server, "Борис"), vera(server, "Вера"), gleb(server, "Глеб");
    EXPECT_FALSE(Give(anna, "Анна Орлов").ok) << "to herself";
    EXPECT_FALSE(Give(anna, "Никто Такой").ok);
    EXPECT_EQ(Give(anna, "борис орлов").error, "Таких игроков 2 — введите ID вместо имени");
    // An ID may be typed with zeros in front. The attempts refused above have not used up Anna's
    // gift of the day.
    ASSERT_TRUE(Give(anna, "00" + std::to_string(boris.id)).ok);
    const int64_t amount = Money(boris);
    EXPECT_TRUE(amount >= 100'000 && amount <= 450'000) << amount;
    EXPECT_EQ(Seen(boris).gifts.at(0).nick, "Анна Орлов");
    EXPECT_FALSE(Give(anna, "Вера Орлов").ok) << "one a day";
    EXPECT_TRUE(Give(vera, std::to_string(boris.id)).ok);
    EXPECT_TRUE(Give(gleb, std::to_string(boris.id)).ok);
    FakePhone semyon(server, "Семён");
    // Small letters and "е" for "ё" still find "Семён". Boris has received three gifts and may
    // give his own all the same.
    EXPECT_TRUE(Give(boris, "семен орлов").ok);
    // The twin has given nothing today: it is Boris who can take no more than three.
    EXPECT_FALSE(Give(twin, std::to_string(boris.id)).ok) << "the fourth";
    EXPECT_EQ(Items(boris, "money"), 3);
}

TEST_F(SeasonalPass, TheNextSeasonBeginsAtItsTime) {
    // With 300 points there are three levels. The first is claimed before the end, the second
    // after it, and the third is left to see what becomes of it.
    GoTo(1, 30, 86'390);  // ten seconds before the end
    Points(anna, 300);
    EXPECT_TRUE(Claim(anna, 1).ok);
    GoTo(1, 31, 60);
    EXPECT_TRUE(Seen(anna).over);
    // In the three days after the end nobody can give, but rewards that were earned can still be
    // claimed.
    EXPECT_FALSE(Give(anna, std::to_string(boris.id)).ok);
    EXPECT_FALSE(Claim(anna, 1).ok) << "it was claimed before midnight";
    EXPECT_TRUE(Claim(anna, 2).ok);
    // Forty reports of 50 million make two billion, far beyond the task of 100 million, so an
    // unchanged count cannot come from too little done.
    for (int i = 0; i < 40; i++) anna.Post("/api/event", NEventReq{"earn", 50'000'000});
    EXPECT_EQ(Seen(anna).xp, 300) << "nothing counts any more";
    for (auto& task : Seen(anna).tasks) EXPECT_FALSE(task.done) << task.title;
    // One minute after the three days are over: the new season starts from level 0, with no claims
    // carried over.
    GoTo(2, 3, 60);
    const auto next = Seen(anna);
    EXPECT_FALSE(next.over);
    EXPECT_EQ(next.level, 0);
    EXPECT_TRUE(next.free.empty());
    // The third level was reached last season and never claimed, and it cannot be had any more.
    EXPECT_FALSE(Claim(anna, 3).ok);
}
