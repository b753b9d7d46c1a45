// Clubs as the server keeps them: who may join, who may do what, and where the money goes in the end. And
// what a phone takes from its player's club.
#include "Apps/Clubs/ClubsApp.h"
#include "Engine/Texture.h"
#include "Game/Money/Payments.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ClubPerks.h"
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "found_club.h"
#include "phone_here.h"

namespace {

// Runs a real server for each test and speaks to it over the same routes a phone uses, so refusals
// and replies are the server's own. Where a state would take weeks or a fortune to reach, the
// tests write it straight into the database and then ask again by request. The helpers lean on
// `id`, the club Anna founds while the fixture is being built, so a test body starts with her as
// president and with Boris and Vera outside.
class Clubs : public testing::Test {
  protected:
    static NClubsRes Ask(FakePhone& who, const std::string& route, const NClubReq& request = {}) {
        return who.Post<NClubsRes>("/api/" + route, request);
    }
    NClubsRes Join(FakePhone& who, const std::string& text = "") {
        return Ask(who, "clubs/" + id + "/join", {.text = text});
    }
    // Rank runs from 0 for a newcomer to 4 for the president; -1 puts the player out of the club.
    NClubsRes Rank(FakePhone& who, FakePhone& whom, int32_t rank) {
        return Ask(who, "clubs/rank", {.player = whom.id, .rank = rank});
    }
    // "Анна 4, Борис 0"
    static std::string People(const NClubsRes& reply) {
        // A refusal comes back as its error text, so a failed comparison with a roster prints the
        // server's reason.
        if (!reply.ok || !reply.club) return reply.error;
        std::string people;
        // Nicks are cut at the first space; one without a space stays whole, since substr takes
        // everything when find gives npos.
        for (auto& m : reply.club->roster)
            people += (people.empty() ? "" : ", ") + m.nick.substr(0, m.nick.find(' ')) + " " +
                      std::to_string(m.rank);
        return people;
    }
    // Asks by club id and not for "my club", so it also works for someone who has left, as Anna
    // does in the succession tests.
    std::string Seen(FakePhone& by) { return People(by.Get<NClubsRes>("/api/clubs/" + id)); }
    // ASSERT_TRUE needs a void function and returns from this one alone: the calling test goes on
    // after a failure.
    static void Reach(FakePhone& who, int32_t level) {
        ASSERT_TRUE(who.Post("/api/me/snapshot", NSnapReq{.level = level, .docs = "=", .garage = "="}).ok);
    }
    // Runs in a member initialiser, hence EXPECT and an empty id on failure instead of ASSERT,
    // which can't be used in a function returning a string.
    std::string Found(FakePhone& who, const NClubReq& request) {
        Reach(who, 30);
        auto reply = FoundClub(who, request);
        EXPECT_TRUE(reply.ok) << reply.error;
        return reply.club ? reply.club->id : "";
    }
    // Tests membership by really sending a message, so a true answer leaves a "!" in the club's
    // chat.
    bool InChat(FakePhone& who) {
        return who.Post<NChatRes>("/api/chat", NChatReq{.channel = "club:" + id, .text = "!"}).ok;
    }
    // Payouts from a club arrive as inbox items of kind "money"; this adds them up without
    // claiming them.
    static int64_t Money(FakePhone& who) {
        int64_t sum = 0;
        for (auto& item : who.Get<NInboxRes>("/api/inbox").items)
            if (item.kind == "money") sum += item.amount;
        return sum;
    }

    // Members are initialised in the order they are declared: the server must stand before the
    // phones, and Anna before `id`, whose initialiser already sends her requests.
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};
    // The spaces and the small letters are deliberate: the first test expects the name trimmed and
    // the tag in capitals.
    std::string id = Found(anna, {.name = " Питерские ", .tag = "spb", .joinMode = 0});
};

}  // namespace

TEST_F(Clubs, AClubIsFoundedOnce) {
    auto club = anna.Get<NClubsRes>("/api/clubs").club;
    ASSERT_TRUE(club);
    EXPECT_EQ(club->name + club->tag, "ПитерскиеSPB");
    EXPECT_EQ(club->myRank, 4);
    EXPECT_EQ(club->owner, anna.id);
    auto card = boris.Get<NPlayerRes>("/api/players/" + std::to_string(anna.id)).player;
    EXPECT_EQ(card->clubId + card->clubTag, id + "SPB");

    const NClubReq good{.name = "Москва", .tag = "MSK"};
    EXPECT_FALSE(FoundClub(anna, good).ok) << "she has one";
    // One level short of the 30 that founding takes; the next attempt but one has the level and
    // lacks something else.
    Reach(boris, 29);
    EXPECT_FALSE(FoundClub(boris, good).ok);
    Reach(boris, 30);
    // The same request at a sufficient level, sent without the FoundClub helper: the request alone
    // doesn't make a club.
    EXPECT_FALSE(Ask(boris, "clubs", good).ok) << "not paid";
    // Boris has the level and no club, and each row spoils one thing in an otherwise good request.
    // " Мо " is too short, "Spb" collides with SPB because case doesn't count, and joinMode ends
    // at 2.
    for (auto& bad : std::vector<NClubReq>{{.name = " Мо ", .tag = "MSK"},
                                           {.name = std::string(29, 'M'), .tag = "MSK"},
                                           {.name = "Москва", .tag = "M"},
                                           {.name = "Москва", .tag = "M<S>"},
                                           {.name = "Москва", .tag = "MOSCOW"},
                                           {.name = "Москва", .tag = "Spb"},
                                           {.name = "Москва", .tag = "SРВ"},  // two letters are Russian
                                           {.name = "Москва", .tag = "MSK", .color = "red"},
                                           {.name = "Москва", .tag = "MSK", .joinMode = 3}})
        EXPECT_FALSE(FoundClub(boris, bad).ok) << bad.name << " " << bad.tag;
    EXPECT_EQ(boris.Get<NClubsRes>("/api/clubs").clubs.size(), 1u);
    // The good request still passes after all those refusals, so they were due to the fields and
    // not to Boris.
    EXPECT_TRUE(FoundClub(boris, good).ok);

    // Written past the server's checks, since an edit to such a name is refused. Keeping it
    // unchanged must pass, or the club could no longer edit its description; changing it to
    // another of the kind must not.
    server.Data().Run("UPDATE clubs SET name = 'Админы' WHERE id = ?", id);
    EXPECT_TRUE(Ask(anna, "club/edit", {.name = "Админы", .tag = "SPB", .desc = "Гараж"}).ok)
        << "an old one keeps its name";
    EXPECT_FALSE(Ask(anna, "club/edit", {.name = "Админы Питера", .tag = "SPB"}).ok);
}

TEST_F(Clubs, NobodyIsRungByEndlessAppointments) {
    Join(boris);
    int changes = 0;
    // Ranks 0 and 1 take turns, and three of the twenty requests get through. Vera's appointment
    // afterwards shows that the limit isn't on Anna as a whole.
    for (int i = 0; i < 20; i++) changes += Rank(anna, boris, i % 2).ok;
    EXPECT_EQ(changes, 3);
    Join(vera);
    EXPECT_TRUE(Rank(anna, vera, 1).ok);
}

// Goes through joinMode 0 (in at once), 1 (by request) and 2 (closed), changing the same club by
// edits on the way.
TEST_F(Clubs, EachModeHasItsWayIn) {
    EXPECT_EQ(People(Join(boris)), "Анна 4, Борис 0");
    EXPECT_TRUE(InChat(boris));
    EXPECT_FALSE(Join(boris).ok);

    NClubReq rules{.name = "Питерские", .tag = "SPB", .joinMode = 1, .minLevel = 20};
    ASSERT_TRUE(Ask(anna, "club/edit", rules).ok);
    EXPECT_FALSE(Join(vera).ok) << "the level";
    Reach(vera, 20);
    auto asked = Join(vera, " Возьмите ");
    ASSERT_TRUE(asked.ok) << asked.error;
    // -1 again means no member: a request gives neither a rank nor the chat.
    EXPECT_EQ(asked.club->myRank, -1);
    EXPECT_TRUE(asked.club->myRequest);
    EXPECT_FALSE(InChat(vera));
    EXPECT_EQ(vera.Get<NClubsRes>("/api/clubs").myRequests, std::vector{id});
    auto shown = anna.Get<NClubsRes>("/api/clubs").club;
    ASSERT_EQ(shown->requests.size(), 1u);
    EXPECT_EQ(shown->requests[0].text, "Возьмите");
    EXPECT_TRUE(boris.Get<NClubsRes>("/api/clubs").club->requests.empty()) << "not for newcomers";

    const NClubReq yes{.player = vera.id, .accept = true}, no{.player = vera.id};
    EXPECT_FALSE(Ask(boris, "club/request", yes).ok);
    EXPECT_TRUE(Ask(anna, "club/request", no).club->requests.empty());
    // An answered request can't be answered anew; the president's second thoughts need a new
    // request from the player.
    EXPECT_FALSE(Ask(anna, "club/request", yes).ok) << "it is gone";
    Join(vera);
    EXPECT_TRUE(Ask(vera, "clubs/" + id + "/cancel").ok);
    EXPECT_FALSE(Ask(anna, "club/request", yes).ok);
    Join(vera);
    auto data = server.Data();
    // Vera has asked three times by now, with a refusal and a cancellation between, yet a single
    // note was written.
    EXPECT_EQ(data.Find("SELECT count(*) FROM notes WHERE title = 'Заявка в клуб'").Number(0), 1)
        << "asking again and again disturbs nobody";
    EXPECT_EQ(People(Ask(anna, "club/request", yes)), "Анна 4, Борис 0, Вера 0");

    // Changes the local copy alone. The club stays in mode 1 until the edit below, so Gleb's
    // request is still taken and there is something for the closing to clear.
    rules.joinMode = 2;
    FakePhone gleb(server, "Глеб");
    Reach(gleb, 20);
    Join(gleb);
    ASSERT_TRUE(Ask(anna, "club/edit", rules).ok);
    EXPECT_TRUE(gleb.Get<NClubsRes>("/api/clubs").myRequests.empty()) << "a closed club keeps none";
    EXPECT_FALSE(Join(gleb).ok);
}

TEST_F(Clubs, AFullClubTakesNobody) {
    // Anna and nine guests make ten, the limit at level 1. Each phone is gone at the end of its
    // statement, but its membership stays on the server. The pointer is there because Join wants
    // an lvalue.
    for (int i = 0; i < 9; i++) EXPECT_TRUE(Join(*std::make_unique<FakePhone>(server, "Гость")).ok);
    EXPECT_FALSE(Join(boris).ok);
    server.Data().Run("UPDATE clubs SET level = 2");
    EXPECT_TRUE(Join(boris).ok);
}

TEST_F(Clubs, EachRankHasItsOwn) {
    FakePhone gleb(server, "Глеб");
    for (auto* who : {&boris, &vera, &gleb}) ASSERT_TRUE(Join(*who).ok);
    ASSERT_TRUE(Rank(anna, boris, 3).ok);
    ASSERT_TRUE(Rank(anna, vera, 2).ok);
    ASSERT_EQ(Seen(gleb), "Анна 4, Борис 3, Вера 2, Глеб 0");

    // Vera at 2 can neither appoint nor remove. Boris at 3 can't give his own rank or a higher
    // one, touch the president or promote himself. Anna can't step down by lowering herself, and
    // -2 and 5 are outside the range.
    struct {
        FakePhone &who, &whom;
        int32_t rank;
    } forbidden[]{
        {vera, gleb, 1},   {vera, gleb, -1}, {boris, gleb, 3},  {boris, gleb, 4}, {boris, anna, 0},
        {boris, boris, 4}, {anna, anna, 0},  {anna, boris, -2}, {anna, boris, 5},
    };
    // All rows run against the same roster, 4, 3, 2 and 0, which holds only as long as each is
    // refused.
    for (auto& [who, whom, rank] : forbidden) EXPECT_FALSE(Rank(who, whom, rank).ok) << rank;
    const NClubReq name{.name = "Мои", .tag = "MY", .desc = "Гараж"};
    EXPECT_FALSE(Ask(vera, "club/edit", name).ok);
    // The edit succeeds as a whole: the description changes, while the name and tag sent by a rank
    // 3 are ignored without an error.
    auto edited = Ask(boris, "club/edit", name).club;
    EXPECT_EQ(edited->name + edited->tag + edited->desc, "ПитерскиеSPBГараж")
        << "the name is the president's";
    for (auto* route : {"clubs/dissolve", "club/levelup"}) EXPECT_FALSE(Ask(vera, route).ok) << route;
    EXPECT_FALSE(Ask(boris, "clubs/dissolve").ok);

    EXPECT_EQ(People(Rank(boris, gleb, -1)), "Анна 4, Борис 3, Вера 2");
    EXPECT_FALSE(InChat(gleb));
    // Giving away rank 4 is a handover: Anna drops to 3 in the same step, so the club has one
    // president throughout.
    EXPECT_EQ(People(Rank(anna, vera, 4)), "Вера 4, Анна 3, Борис 3");
}

TEST_F(Clubs, AClubOutlivesItsPresident) {
    Join(boris);
    Join(vera);
    ASSERT_TRUE(Rank(anna, vera, 1).ok);
    EXPECT_TRUE(Ask(anna, "clubs/leave").ok);
    // Rank goes before time in the club: Boris joined first, but Vera's 1 beats his 0.
    EXPECT_EQ(Seen(anna), "Вера 4, Борис 0");
    EXPECT_FALSE(anna.Get<NClubsRes>("/api/clubs").club);
    // Deleting an account has to hand the club on just as leaving does.
    ASSERT_TRUE(vera.Post("/api/me/delete").ok);
    EXPECT_EQ(Seen(anna), "Борис 4");
    server.Data().Run("UPDATE clubs SET treasury = 5000");
    EXPECT_TRUE(Ask(boris, "clubs/leave").ok);
    EXPECT_EQ(Money(boris), 5000) << "the last one takes what is left";
    EXPECT_TRUE(boris.Get<NClubsRes>("/api/clubs").clubs.empty());
}

TEST_F(Clubs, WhoStillPlaysFollowsThePresident) {
    Join(boris);
    Join(vera);
    ASSERT_TRUE(Rank(anna, boris, 3).ok);
    auto data = server.Data();
    // Makes Boris last seen the given number of days ago, lets Anna leave and notes who follows
    // her. Then it brings her back and restores ranks 4, 3 and 0, so each call starts from the
    // same club. She must join before the UPDATE, which needs her row.
    const auto next = [&](int daysAway) {
        data.Run("UPDATE accounts SET seen = ? WHERE id = ?",
                 Engine::Clock::UtcMs() / 1000 - daysAway * 86400, boris.id);
        EXPECT_TRUE(Ask(anna, "clubs/leave").ok);
        const auto people = Seen(anna);
        EXPECT_TRUE(Join(anna).ok);
        data.Run("UPDATE club_members SET rank = iif(player = ?, 4, iif(player = ?, 3, 0))", anna.id,
                 boris.id);
        return people;
    };
    // 29 and 31 days stand on either side of the limit. Past it Boris loses the succession but
    // keeps his rank 3.
    EXPECT_EQ(next(29), "Борис 4, Вера 0") << "a holiday costs nobody his place";
    EXPECT_EQ(next(31), "Вера 4, Борис 3") << "a club doesn't wait for one who has gone";
    // next(0) marks him as just seen, so the ban alone decides.
    const auto banned = [&](int64_t until) {
        data.Run("UPDATE accounts SET bannedUntil = ? WHERE id = ?", until, boris.id);
        return next(0);
    };
    const int64_t now = Engine::Clock::UtcMs() / 1000;
    EXPECT_EQ(banned(now + 86400), "Борис 4, Вера 0") << "he is back tomorrow";
    // Now Vera is long gone too, which makes the choice one between two poor candidates.
    data.Run("UPDATE accounts SET seen = 1 WHERE id = ?", vera.id);
    // Zero passes him over just as a ban of a year does, so here it doesn't mean that he is free.
    for (const int64_t until : {int64_t(0), now + 365 * 86400})
        EXPECT_EQ(banned(until), "Вера 4, Борис 3") << "she at least may come back: " << until;
}

TEST_F(Clubs, NothingOfADissolvedTreasuryIsLost) {
    Join(boris);
    Join(vera);
    constexpr int64_t treasury = 900'000'000'000'001;  // more than a plain product could hold
    auto data = server.Data();
    data.Run("UPDATE clubs SET treasury = ?", treasury);
    // Anna has paid in most, and taken all of it out again.
    data.Run(
        "UPDATE club_members SET deposited = CASE player WHEN ? THEN 200 WHEN ? THEN 1100 ELSE 5000 END, "
        "earned = CASE player WHEN ?1 THEN 0 WHEN ?2 THEN 1000 ELSE 5001 END",
        boris.id, vera.id);
    EXPECT_TRUE(Ask(anna, "clubs/dissolve").ok);
    // Shares follow what was paid in less what was taken out: Boris 200 - 0 = 200, Vera 1100 -
    // 1000 = 100, Anna 5000 - 5001, which counts as nothing. Of 300 parts Boris gets two thirds
    // and Vera one, both rounded down, and the 1 left over goes to Anna as president.
    EXPECT_EQ(Money(boris), 600'000'000'000'000);
    EXPECT_EQ(Money(vera), 300'000'000'000'000);
    EXPECT_EQ(Money(anna), 1);
    // Her club is gone, so a repeated request can't pay the treasury out twice.
    EXPECT_FALSE(Ask(anna, "clubs/dissolve").ok);
    EXPECT_FALSE(InChat(boris));
}

TEST_F(Clubs, WhoIsAwayTooLongIsTakenOut) {
    Join(boris);
    Join(vera);
    // Anna is set back three days as well, yet the two-day limit takes out Boris alone.
    server.Data().Run("UPDATE accounts SET seen = seen - 3 * 86400 WHERE id != ?", vera.id);
    auto reply = anna.Post<NClubsRes>("/api/club/inactive", NClubInactiveReq{2});
    EXPECT_EQ(reply.removed, 1);
    EXPECT_EQ(People(reply), "Анна 4, Вера 0");
    boris.Listen();
    EXPECT_EQ(boris.Hear().title, "Вы больше не в клубе") << "he hears of it when he is back";
    EXPECT_TRUE(boris.Silent());
}

// What the phone promises for each level
TEST_F(Clubs, LevelsGiveWhatIsPromised) {
    // The first four perks grow by one a level from different starts: level - 1, - 2, - 4 and - 6,
    // not below 0. Slots come at 4 and then every six levels. Level 10 thus gives 9, 8, 6, 4 and
    // 2.
    struct {
        int32_t level, xp, sto, taxi, job, slots;
    } promised[]{{1, 0, 0, 0, 0, 0},      {2, 1, 0, 0, 0, 0},      {3, 2, 1, 0, 0, 0},
                 {4, 3, 2, 0, 0, 1},      {5, 4, 3, 1, 0, 1},      {7, 6, 5, 3, 1, 1},
                 {9, 8, 7, 5, 3, 1},      {10, 9, 8, 6, 4, 2},     {16, 15, 14, 12, 10, 3},
                 {22, 21, 20, 18, 16, 4}, {28, 27, 26, 24, 22, 5}, {30, 29, 28, 26, 24, 5}};
    for (auto& p : promised) {
        server.Data().Run("UPDATE clubs SET level = ?", p.level);
        const auto given = boris.Get<NClubsRes>("/api/clubs/" + id).club->perks;
        EXPECT_EQ((std::array{given.xp, given.sto, given.taxi, given.job, given.slots}),
                  (std::array{p.xp, p.sto, p.taxi, p.job, p.slots}))
            << p.level;
    }
    EXPECT_FALSE(Ask(anna, "club/levelup").ok) << "there is none above";
}

TEST_F(Clubs, ALevelIsPaidFromTheTreasury) {
    const auto before = anna.Get<NClubsRes>("/api/clubs").club;
    // One short of the price; the 2 added below make it price + 1, so exactly 1 must be left after
    // paying.
    server.Data().Run("UPDATE clubs SET xp = 150, treasury = ?", before->levelUpCost - 1);
    EXPECT_FALSE(Ask(anna, "club/levelup").ok);
    server.Data().Run("UPDATE clubs SET treasury = treasury + 2");
    const auto after = Ask(anna, "club/levelup").club;
    ASSERT_TRUE(after);
    EXPECT_EQ(after->level, 2);
    EXPECT_EQ(after->treasury, 1);
    // Progress is counted from curXp, the new level's own start, and must come through the
    // purchase unchanged.
    EXPECT_EQ(after->xp - after->curXp, 150) << "what was gathered counts towards the next one";
    EXPECT_GT(after->maxMembers, before->maxMembers);
    // The request carries the price its sender saw. With just 1 in the treasury the answer is
    // still SumChanged, so the price is compared before the funds.
    EXPECT_EQ(anna.Post<NClubsRes>("/api/club/levelup", NClubLevelReq{before->levelUpCost}).error,
              Game::SumChanged)
        << "another leader was quicker: the next one is dearer";
}

TEST_F(Clubs, LogosArePicturesOfTheirOwnVersion) {
    const auto jpeg = Engine::Pictures::EncodeJpeg({8, 8, std::vector<uint8_t>(8 * 8 * 4)}, 86);
    const NClubReq picture{.data = Engine::Crypto::Base64(jpeg)};
    const int32_t first = Ask(anna, "club/logo", picture).club->logo;
    EXPECT_GT(first, 0);
    EXPECT_EQ(boris.Send("GET", "/api/clublogo/" + id + "?v=1", "")->Body(), jpeg);
    EXPECT_FALSE(Ask(anna, "club/logo", {.data = Engine::Crypto::Base64("no picture")}).ok);
    // A request without data removes the logo, and 0 stands for none.
    EXPECT_EQ(Ask(anna, "club/logo").club->logo, 0);
    EXPECT_EQ(boris.Send("GET", "/api/clublogo/" + id, "")->Status(), 404);
    // The number goes on growing across a removal, so a picture kept under the old version can't
    // pass for the new one.
    EXPECT_GT(Ask(anna, "club/logo", picture).club->logo, first);
}

class ClubOnThePhone : public PhoneHere {
  protected:
    int32_t XpPerk() {
        // -1 is a mark no server answer gives, which tells "not answered yet" from a real 0. The
        // refresh finishes later, hence the wait.
        NetGame::Perks.xp = -1;
        NetGame::RefreshPerks();
        EXPECT_TRUE(Soon([] { return NetGame::Perks.xp >= 0; }));
        return NetGame::Perks.xp;
    }
};

// The first thing that happens after a login is that the cars pay for the absence.
TEST_F(ClubOnThePhone, PerksAreThereAtOnceAfterALogin) {
    ASSERT_TRUE(anna.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="}).ok);
    const auto id = FoundClub(anna, NClubReq{.name = "Питерские", .tag = "SPB"}).club->id;
    server.Data().Run("UPDATE clubs SET level = 10");
    server.Data().Run("INSERT INTO club_members(player, club, rank, joined) VALUES(?, ?, 0, 1)", player, id);
    // Perks are emptied first and read the moment Me is there, with no further wait: a 9 must have
    // come with the login itself.
    auto loggedIn = [&] {
        NetGame::Perks = {};  // a new start of the game
        Net::Reconnect();
        EXPECT_TRUE(Soon([] { return Net::Me != nullptr; }));
        return NetGame::Perks.xp;
    };
    // The result isn't compared here; the 9 is demanded of the login that follows a refresh.
    loggedIn();
    EXPECT_EQ(XpPerk(), 9);
    EXPECT_EQ(loggedIn(), 9);
    anna.Post<NClubsRes>("/api/clubs/rank", NClubReq{.player = player, .rank = -1});
    EXPECT_EQ(loggedIn(), 0) << "he was sent away meanwhile";
}

TEST_F(ClubOnThePhone, PerksEndWithTheMembership) {
    ASSERT_TRUE(anna.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="}).ok);
    const auto id = FoundClub(anna, NClubReq{.name = "Питерские", .tag = "SPB"}).club->id;
    server.Data().Run("UPDATE clubs SET level = 10");
    // The row goes in behind the server's back, so nothing tells the phone of it and RefreshMe has
    // to fetch the membership.
    auto join = [&] {
        server.Data().Run("INSERT INTO club_members(player, club, rank, joined) VALUES(?, ?, 0, 1)", player,
                          id);
        Net::RefreshMe();
        ASSERT_TRUE(Soon([&] { return Net::Me && Net::Me->clubId == id; }));
    };
    join();
    EXPECT_EQ(XpPerk(), 9);
    anna.Post<NClubsRes>("/api/clubs/rank", NClubReq{.player = player, .rank = -1});
    EXPECT_EQ(XpPerk(), 0);
    EXPECT_TRUE(Soon([] {
        return std::ranges::any_of(Game::S->notes,
                                   [](auto& note) { return note->title == "Вы больше не в клубе"; });
    }));
    join();
    EXPECT_EQ(XpPerk(), 9);
    anna.Post("/api/clubs/dissolve");
    EXPECT_EQ(XpPerk(), 0);
}

TEST_F(ClubOnThePhone, FoundingCostsMoneyOnlyWhenThereIsAClub) {
    ASSERT_TRUE(anna.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="}).ok);
    ASSERT_TRUE(FoundClub(anna, NClubReq{.name = "Питерские", .tag = "SPB"}).ok);
    // Level 30 is set both on the server and in the running game, as each keeps its own.
    server.Data().Run("UPDATE accounts SET level = 30 WHERE id = ?", player);
    Game::S->level = 30;
    Game::S->account = 250'000'000;
    // Fields are found by the text they show: the hint while empty, later their content. Typing
    // adds to what is there.
    auto write = [&](const std::string& field, const std::string& text) {
        driver.Tap(field);
        driver.Type(text);
        driver.Tap("Готово");
        driver.Wait(0.6);
    };
    auto found = [&] {
        driver.Tap("Создать за");
        driver.Wait(0.6);
        driver.Tap("Создать");
    };
    ClubsApp::CreateSheet();
    driver.Wait(0.6);
    write("Например: Питерские", "Москва");
    write("SPB", "SPB");
    found();
    EXPECT_TRUE(Sees("Тег SPB уже занят"));
    // Waits for the sum instead of comparing at once: the money must be whole again in the end,
    // even if it was away during the request.
    EXPECT_TRUE(Soon([] { return Game::S->account == 250'000'000; }));
    ASSERT_TRUE(Soon([&] { return !driver.Sees("уже занят"); }));
    // The field now shows SPB, so the 2 makes it SPB2, a tag nobody has.
    write("SPB", "2");
    found();
    EXPECT_TRUE(Sees("Клуб создан"));
    EXPECT_EQ(Game::S->account, 151'000'000) << "its price, less the cashback";
    EXPECT_TRUE(Soon([] { return ClubsApp::Mine() != nullptr; }));
}

TEST_F(ClubOnThePhone, AnOldAdvertOfAnOpenClubPromisesNothing) {
    ASSERT_TRUE(anna.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="}).ok);
    const auto club = FoundClub(anna, NClubReq{.name = "Питерские", .tag = "SPB", .joinMode = 1}).club;
    // The advert says Free while the club has joinMode 1. The phone must go by the server's reply,
    // a request, and not greet a member who isn't one.
    ClubsApp::JoinFromAd(club->id, "Питерские", ClubsApp::Free);
    driver.Wait(0.6);
    driver.Tap("Вступить");
    EXPECT_TRUE(Sees("Заявка отправлена — ждите решения"));
    EXPECT_FALSE(driver.Sees("Добро пожаловать"));
    EXPECT_TRUE(Sees("Отменить заявку")) << "its page opens";

    // Drops the clubs the phone has kept, so the new membership can't be read from old data; no
    // RefreshMe is called either.
    ClubsApp::clubs.Forget();
    anna.Post<NClubsRes>("/api/club/request", NClubReq{.player = player, .accept = true});
    EXPECT_TRUE(Soon([&] { return Net::Me->clubId == club->id; })) << "the phone hears of it by itself";
}
