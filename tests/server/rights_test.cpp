// Who may do what: every route of the staff and every measure, asked for by hand by each rank that may not.
#include <map>

#include "Engine/Strings.h"
#include "Engine/Texture.h"
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WirePlayerCard.h"
#include "Net/Wire/WireTickets.h"
#include "staff_here.h"

namespace {

// The lowest rank that each is for; 0: all players
const std::map<std::string, int32_t> routes = {
    {"GET /api/qel/me", 0},
    {"POST /api/qel/login", 0},
    {"POST /api/qel/logout", 0},
    {"GET /api/qel/topics", 0},
    {"POST /api/qel/topics", 0},
    {"GET /api/qel/topics/{}", 0},
    {"POST /api/qel/topics/{}/reply", 0},
    {"GET /api/qel/admin/broadcasts", 1},
    {"GET /api/qel/admin/chats", 1},
    {"GET /api/qel/admin/player", 1},
    {"GET /api/qel/admin/players", 1},
    {"GET /api/qel/admin/queue", 1},
    {"GET /api/qel/salary", 1},
    {"POST /api/qel/admin/broadcast", 1},
    {"POST /api/qel/admin/player", 1},
    {"POST /api/qel/admin/topics/{}", 1},
    {"GET /api/qel/admin/activity", 3},
    {"GET /api/qel/admin/audit", 3},
    {"GET /api/qel/admin/eco", 3},
    {"GET /api/qel/admin/economy", 3},
    {"GET /api/qel/admin/money", 3},
    {"POST /api/qel/admin/eco/{}", 3},
    {"POST /api/qel/admin/ticket/{}/implemented", 3},
    {"GET /api/qel/admin/saves", 5},
    {"POST /api/qel/admin/saves/restore", 5},
    {"GET /api/qel/admin/named", 6},
    {"GET /api/qel/intel", 6},
    {"GET /api/qel/intel/case", 6},
    {"GET /api/qel/intel/player", 6},
    {"GET /api/qel/owner/maintenance", 6},
    {"GET /api/qel/staff/member", 6},
    {"GET /api/qel/staff/stats", 6},
    {"POST /api/qel/admin/delphoto", 6},
    {"POST /api/qel/admin/rename", 6},
    {"POST /api/qel/admin/stock/{}/delete", 6},
    {"POST /api/qel/intel/act", 6},
    {"POST /api/qel/owner/admin", 6},
    {"POST /api/qel/owner/maintenance", 6},
    {"POST /api/qel/owner/refcode", 6},
    {"GET /api/qel/owner", 7},
    {"GET /api/qel/owner/account", 7},
    {"GET /api/qel/owner/gift10k", 7},
    {"GET /api/qel/owner/health", 7},
    {"GET /api/qel/owner/promos", 7},
    {"GET /api/qel/owner/stats", 7},
    {"POST /api/qel/owner/account", 7},
    {"POST /api/qel/owner/amnesty", 7},
    {"POST /api/qel/owner/club", 7},
    {"POST /api/qel/owner/corr-refund", 7},
    {"POST /api/qel/owner/gc", 7},
    {"POST /api/qel/owner/gift10k", 7},
    {"POST /api/qel/owner/promo", 7},
    {"POST /api/qel/owner/salary/reset", 7},
    {"POST /api/qel/owner/stocks/restore", 7},
    {"POST /api/qel/owner/version", 7},
    {"POST /api/qel/owner/vip-refund", 7},
    {"POST /api/qel/owner/war/test", 7},
    {"POST /api/qel/owner/wipe", 7},
    {"POST /api/qel/owner/works/restore", 7},
};

// The keys are sent as the action of POST /api/qel/admin/player, and the number is the lowest rank
// that may take it. A new measure has to be added here by hand: the fixture collects the server's
// routes, but not its measures.
const std::map<std::string, int32_t> measures = {
    {"mute", 1},      {"unmute", 1},    {"summon", 1},      {"release", 1},  {"notify", 1},
    {"ban", 2},       {"unban", 2},     {"compensate", 2},  {"unarrest", 2}, {"unjail", 2},
    {"takemoney", 3}, {"cleardebt", 3}, {"jail", 3},        {"recovery", 4}, {"resetpass", 4},
    {"freeze", 5},    {"unfreeze", 5},  {"zeromoney", 5},   {"givecar", 5},  {"delcar", 5},
    {"nick", 5},      {"vip7", 6},      {"charityhide", 6}, {"style", 6},    {"charityshow", 6},
    {"delprop", 6},   {"delwork", 6},   {"delclub", 6},     {"delete", 6},   {"giveplate", 6},
    {"vipoff", 7},    {"delbot", 7},
};

// Holds a server, seven signed-in members of staff, one for each rank, and Boris, who is a plain
// player until a test appoints him. The order of the members matters: they are built from top to
// bottom and destroyed the other way round.
class Rights : public testing::Test {
  protected:
    // The members are ready before this body runs, so Boris has his account before the staff get
    // theirs. The ranks are added in rising order, because Of() finds a phone by its place.
    Rights() {
        for (int32_t rank = 1; rank <= 7; rank++) {
            staff.push_back(std::make_unique<FakePhone>(server, "Вера"));
            SignIn(server, *staff.back(), rank);
        }
    }
    // Rank 1 is at index 0 and rank 7 at index 6. Rank 0 would become a huge index, at which at()
    // throws.
    FakePhone& Of(int32_t rank) { return *staff.at(static_cast<size_t>(rank - 1)); }
    // Turns a key of the table into a request: "POST /api/qel/admin/topics/{}" is posted to
    // /api/qel/admin/topics/1. No fields are filled in and nothing sees to it that a thing
    // numbered 1 exists, so a refusal by rank is heard only if the server checks the rank first.
    NRes Ask(FakePhone& phone, const std::string& route) {
        const auto space = route.find(' ');
        const auto path = Engine::Strings::Replace(route.substr(space + 1), "{}", "1");
        return route.starts_with("GET") ? phone.Get<NRes>(path) : phone.Post(path);
    }
    // Writes the tables that staff can change into one string, so that two calls can be compared
    // to show that nothing was touched in between.
    std::string Data() {
        std::string all;
        auto data = server.Data();
        // The names are pasted into the query below, as SQL cannot bind the name of a table. Only
        // names from this fixed list get there.
        for (std::string table :
             {"accounts", "inbox", "staff_journal", "staff_moves", "settings", "promos"}) {
            // Builds an expression such as quote(id)||quote(name) from the table's own columns, so
            // a column added later is compared too. Without quote() a single NULL would make the
            // whole row NULL, and group_concat would leave the row out.
            const auto columns =
                data.Find("SELECT group_concat('quote(' || name || ')', '||') FROM pragma_table_info(?)",
                          table)
                    .Text(0);
            all += data.Find("SELECT group_concat(" + columns + ") FROM " + table).Text(0);
        }
        return all;
    }

    // Stands before the server, since the server's callback writes into it; declared later, it
    // would not be built yet when the server is.
    std::map<std::string, int32_t> there;  // what the server has
    RunningServer server{
        0, [this](Server::Routes& all) {
            // Puts the parts of a route together in the spelling of the table above:
            // "/api/qel/admin/ticket/", an argument and "/implemented" become
            // "/api/qel/admin/ticket/{}/implemented". Only the keys are used; the zeros mean
            // nothing.
            all.ForEach([this](Server::Routes::Route& route) {
                if (route.before.starts_with("/api/qel/"))
                    there[route.method + " " + route.before + (route.hasArg ? "{}" : "") + route.after] = 0;
            });
        }};
    // Stands after the server, so the phones are gone before the server they talk to is.
    std::vector<std::unique_ptr<FakePhone>> staff;
    FakePhone boris{server, "Борис"};

    // The tests tell the two refusals apart by these exact words, so a new wording on the server
    // has to be repeated here.
    static constexpr auto NotAllowed = "Недостаточно прав для этого действия",
                          NotSignedIn = "Войдите в панель: QEL → «Персонал»";
};

}  // namespace

TEST_F(Rights, EveryRouteIsClosedToAllRanksBelowItsOwn) {
    // A route that is new on the server fails here until somebody has decided on its rank; the
    // check at the head of the next loop finds the opposite, a listed route that the server no
    // longer has.
    for (auto& [route, rank] : there) EXPECT_TRUE(routes.contains(route)) << "who may? " << route;
    Appoint(server, boris.id, 7);  // without the password he is a player
    // Taken after the appointment, so that only refused requests lie between the two dumps.
    const auto before = Data();
    for (auto& [route, least] : routes) {
        EXPECT_TRUE(there.contains(route)) << route;
        if (!least) continue;
        EXPECT_EQ(Ask(boris, route).error, NotSignedIn) << route;
        // For a route of rank 3 these are ranks 1 and 2; for rank 1 there are none, and only Boris
        // is refused.
        for (int32_t rank = 1; rank < least; rank++)
            EXPECT_EQ(Ask(Of(rank), route).error, NotAllowed) << route << " " << rank;
    }
    EXPECT_EQ(Data(), before);
    // The permitted requests come last, after the comparison, because they may really change the
    // data. Sent without fields, they may well fail for other reasons, so only the refusal by rank
    // counts. Rank 0 is left out, as Of(0) would throw.
    for (auto& [route, least] : routes)
        if (least) EXPECT_NE(Ask(Of(least), route).error, NotAllowed) << route;
}

TEST_F(Rights, EveryMeasureIsClosedToAllRanksBelowItsOwn) {
    // Boris has no rank in this test, so a refusal comes from the measure's own limit and not from
    // the rule that protects superiors.
    auto take = [&](int32_t rank, const std::string& action) {
        return Of(rank)
            .Post<NStaffPlayerRes>(
                "/api/qel/admin/player",
                NStaffPlayerReq{.player = boris.id, .action = action, .reason = "Проверка"})
            .error;
    };
    const auto before = Data();
    // The answer for "delbot" shows that its target is looked at before the rank: Boris is no bot,
    // and the lower ranks are told that instead.
    for (auto& [action, least] : measures)
        for (int32_t rank = 1; rank < least; rank++)
            EXPECT_EQ(take(rank, action), action == "delbot" ? "Это не бот" : NotAllowed)
                << action << " " << rank;
    EXPECT_EQ(Data(), before);
    // The measures now take effect one after another on the same player. What an earlier one did
    // to him may make a later one fail, which is why any answer but the refusal by rank will do.
    for (auto& [action, least] : measures) EXPECT_NE(take(least, action), NotAllowed) << action;
}

// What stands outside the administration's own routes: photos, voices, news, and the words of others
TEST_F(Rights, ChatsAreClosedToAllWhoHaveNotSignedInOrLooked) {
    auto& moderator = Of(1);
    FakePhone gleb(server, "Глеб");
    Appoint(server, gleb.id, 5);  // he has not signed in
    // A private channel is named after both players with the smaller id first: 3 and 12 talk in
    // "dm:3:12". The assertion below makes sure that the ids really stand in that order.
    const auto talk = "dm:" + std::to_string(boris.id) + ":" + std::to_string(gleb.id);
    ASSERT_TRUE(boris.id < gleb.id);
    const auto say = [](FakePhone& who, const std::string& channel) {
        return who.Post<NChatRes>("/api/chat", NChatReq{.channel = channel, .text = "Эй"});
    };
    const auto remove = [](FakePhone& who, const NChatRes& said) {
        return who.Post("/api/chat/delete", NMsgEditReq{.id = said.messages.at(0).id}).error;
    };
    // Three cases: no rank at all, a rank without signing in, and the lowest rank signed in.
    EXPECT_EQ(say(boris, "news").error, "Сюда пишет только администрация");
    EXPECT_EQ(say(gleb, "news").error, NotSignedIn);
    EXPECT_EQ(say(moderator, "news").error, "");

    const auto his = say(boris, "global"), superior = say(Of(3), "global");
    EXPECT_EQ(remove(boris, superior), "Это не ваше сообщение");
    // The refused attempts come first, since the moderator's last one does remove the message.
    EXPECT_EQ(remove(gleb, his), NotSignedIn);
    EXPECT_EQ(remove(moderator, superior), "Это можно только с игроком ниже вас по должности");
    EXPECT_EQ(remove(moderator, his), "");

    const Engine::Pixels grey{8, 8, std::vector<uint8_t>(8 * 8 * 4, 200)};
    boris.Send("POST", "/api/chat/photo?channel=" + Engine::Http::Escape(talk),
               Engine::Pictures::EncodeJpeg(grey, 90));
    // The voice is tied to the newest message, which is the photo just sent. Both paths below
    // therefore depend on one message and are opened and closed together.
    server.Data().Run("INSERT INTO voices(data, message) SELECT 'voice', max(id) FROM messages");
    const std::string seen[] = {"/api/chat/photo/1", "/api/voice/1"};
    for (auto& path : seen) {
        EXPECT_EQ(boris.Send("GET", path, "")->Status(), 200) << path;
        for (int32_t rank = 1; rank <= 7; rank++)
            EXPECT_EQ(Of(rank).Send("GET", path, "")->Status(), 403) << path << " " << rank;
    }
    const auto look = "/api/qel/admin/chats?player=" + std::to_string(boris.id) + "&channel=";
    const auto review = look + Engine::Http::Escape(talk);
    // Gleb's rank counts here although he has not signed in: rank 5 may not read an equal, even
    // from the card of Boris, who is below him.
    EXPECT_EQ(Of(5).Get<NStaffChatsRes>(review).error, "Это можно только с игроком ниже вас по должности")
        << "the other one is his equal";
    // This look is what opens the photo and the voice to rank 6, who got 403 for both in the loop
    // above. It opens them to nobody else, not even to rank 7.
    EXPECT_EQ(Of(6).Get<NStaffChatsRes>(review).error, "");
    for (auto& path : seen) {
        EXPECT_EQ(Of(6).Send("GET", path, "")->Status(), 200) << path;
        EXPECT_EQ(Of(7).Send("GET", path, "")->Status(), 403) << "he has not looked";
    }
    // The complaint has to come before the message is deleted: because of it the photo and the
    // voice stay readable for rank 6, while Boris himself gets 404.
    gleb.Post("/api/chat/report", NReportReq{.channel = talk, .reason = "Другое", .player = boris.id});
    const int64_t photo = server.Data().Find("SELECT max(id) FROM messages").Number(0);
    EXPECT_TRUE(boris.Post("/api/chat/delete", NMsgEditReq{.id = photo}).ok);
    for (auto& path : seen) {
        EXPECT_EQ(boris.Send("GET", path, "")->Status(), 404) << path;
        EXPECT_EQ(Of(6).Send("GET", path, "")->Status(), 200) << "it was complained about";
    }
    // Asking for the kept messages of the same talk must not get rank 5 past the refusal above.
    EXPECT_FALSE(Of(5).Get<NStaffChatsRes>(look + Engine::Http::Escape("kept:" + talk)).ok);
}

// Nobody gets at his superiors by a way round: the card of another one, a complaint of his own.
TEST_F(Rights, NobodyGetsAtHisSuperiorsByAWayRound) {
    auto &chief = Of(6), &moderator = Of(1), &owner = Of(7);
    const auto id = std::to_string(owner.id);
    // Unlike in the test above, the order of the ids is not asserted but worked out, whichever
    // account is the older.
    const auto channel = "dm:" + std::to_string(std::min(owner.id, boris.id)) + ":" +
                         std::to_string(std::max(owner.id, boris.id));
    owner.Post<NChatRes>("/api/chat", NChatReq{.channel = channel, .text = "Между нами"});
    // The moderator complains about both sides, as the talk can be asked for from either one's
    // card. Neither complaint may open it.
    moderator.Post("/api/chat/report", NReportReq{.reason = "Хочу почитать", .player = owner.id});
    moderator.Post("/api/chat/report", NReportReq{.reason = "Хочу почитать", .player = boris.id});
    // Four requests: for each of the two cards, once with an empty channel and once with the talk
    // itself.
    for (int64_t player : {owner.id, boris.id})
        for (const auto& which : {std::string(), Engine::Http::Escape(channel)})
            EXPECT_FALSE(moderator
                             .Get<NStaffChatsRes>("/api/qel/admin/chats?player=" + std::to_string(player) +
                                                  "&channel=" + which)
                             .ok);
    EXPECT_FALSE(chief.Get<NStaffChatsRes>("/api/qel/admin/chats?player=" + id + "&channel=").ok);

    // A complaint about oneself is for others.
    boris.Post("/api/chat/report", NReportReq{.reason = "Мутит всех подряд", .player = moderator.id});
    const auto ticket = server.Data().Find("SELECT max(id) FROM tickets").Text(0);
    // Topics are open from rank 1, so this refusal is not about rank but about whom the ticket
    // concerns. Rank 2 can then take the same ticket, which shows that the ticket itself was in
    // order.
    EXPECT_FALSE(moderator.Post("/api/qel/admin/topics/" + ticket, NStaffTopicReq{.assignMe = true}).ok);
    EXPECT_TRUE(Of(2).Post("/api/qel/admin/topics/" + ticket, NStaffTopicReq{.assignMe = true}).ok);
}
