// Broken requests of every kind: each is answered, none breaks the server.
#include <arpa/inet.h>
#include <sys/socket.h>

#include <limits>

#include "Game/Trade/Showroom.h"
#include "Net/Wire/WireAuction.h"
#include "Net/Wire/WireBrand.h"
#include "Net/Wire/WireCalls.h"
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireGroups.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WireRace.h"
#include "Net/Wire/WireWallet.h"
#include "made_up.h"
#include "server/Staff/Staff.h"
#include "spoil.h"
#include "staff_here.h"

namespace {

// What the requests of a feature can name: first what stands in their path
const std::map<std::string_view, std::vector<std::string>> Named = {
    {"market", {"id FROM deals"}},
    {"offers", {"id FROM offers"}},
    {"reviews", {"id FROM deals WHERE kind = 0 AND buyer > 0"}},
    {"notary", {"id FROM deals"}},
    {"pauction", {"id FROM deals"}},
    {"races", {"id FROM races"}},
    {"stocks", {"id FROM companies", "id FROM share_orders", "id FROM proposals"}},
    {"stocklogo", {"company FROM company_logos"}},
    {"works", {"id FROM works", "id FROM work_orders"}},
    {"worklogo", {"work FROM work_logos"}},
    {"brand", {"id FROM brands", "id FROM brand_models", "id FROM brand_factories"}},
    {"brandlogo", {"brand FROM brand_logos"}},
    {"cases", {"id FROM case_lots"}},
    {"rynok", {"id FROM plate_lots"}},
    {"chat", {"id FROM messages", "id FROM chat_photos"}},
    {"voice", {"id FROM voices"}},
    {"groups", {"id FROM chat_groups"}},
    {"gcall", {"id FROM chat_groups", "id FROM calls"}},
    {"clubs", {"id FROM clubs", "player FROM club_members"}},
    {"club", {"player FROM club_requests", "player FROM club_members"}},
    {"clublogo", {"club FROM club_logos"}},
    {"estate", {"id FROM premises"}},
    {"gs", {"id FROM service_cases"}},
    {"sim", {"id FROM sims"}},
    {"phone", {"number FROM sims"}},
    {"photo", {"account FROM photos"}},
    {"ref", {"code FROM invitation_codes"}},
    {"lots", {"id FROM lots"}},
    {"inbox", {"id FROM inbox"}},
    {"qel",
     {"id FROM clubs", "id FROM accounts", "id FROM eco_flags", "id FROM intel_cases", "id FROM tickets",
      "id FROM companies", "id FROM works"}},
    {"war", {"id FROM wars"}},
};

// What two strangers hardly ever get: each of these needs a story of its own, which another test tells.
const std::set<std::string> Rare = {
    "GET /radio/{}",                              // it never ends
    "POST /api/celebrate",                        // a fine car out of a container
    "POST /api/gcall/invite",                     // a call of his own, and a third player
    "POST /api/gs/promote",                       // days of service
    "POST /api/qel/admin/saves/restore",          // an old copy of another's record
    "POST /api/qel/admin/ticket/{}/implemented",  // an idea that is not honoured yet
    "POST /api/qel/owner/war/test",               // clubs without a battle
    "POST /api/upg/car",                          // the chance that belongs to his cars' worth
    "POST /api/works/{}/tender",                  // a plant of the right trade, with money in its till
};

// Reply of a route that exists for this test alone. It carries the texts of the queries held by
// the database that answers the call.
struct Queries : NRes {
    std::vector<std::string> texts;
    FIELDS_OF(NRes, texts)
};

// Two players who ask for whatever there is, each with all rights, and each with something that the other may
// want.
class Town {
  public:
    // Stands before the server because members are built in this order, and the server's
    // initializer already calls doors.Open.
    Doors doors;
    RunningServer server{0, [this](auto& routes) {
                             doors.Open(routes);
                             routes.template Get<Queries>(
                                 "/api/test/queries",
                                 [](Server::Call& call, Queries& reply) { reply.texts = call.db.Texts(); });
                         }};
    // A fixed seed, so the draws follow the same sequence from run to run.
    Engine::Random chance{11};

    // Makes up one request for this door, sends it as one of the two players, checks the answer,
    // and notes what later rounds need: the last refusal, and whether the door costs players their
    // session. Only the body gets spoiled; the path stays whole.
    void Ask(Door& door, bool broken) {
        // So it is before the first meeting, and again after a request that lost its session has
        // cleared them.
        if (players_.empty()) Meet();
        auto& player = *players_[static_cast<size_t>(chance.Next(2))];
        const auto [path, whole] = door.MakeUp(chance, KnownTo(door));
        const auto body = broken ? Spoil(whole, chance) : whole;
        auto call = player.Send(door.method, path, body);
        // Where a door has a price, the same request goes out a second time with the sum and a new
        // operation number. The checks below then look at the paid answer and no longer at the
        // first one.
        if (const int64_t price = door.price)
            call = player.Send(door.method, path, body,
                               {{"X-Op", FakePhone::NewOp()}, {"X-Paid", std::to_string(price)}});

        const auto sent = door.method + " " + path + " " + body;
        // A refusal in the 400s is a proper answer to nonsense; a 500 means that something broke
        // inside.
        ASSERT_TRUE(call->Status() >= 200 && call->Status() < 500) << call->Status() << " " << sent;
        const auto reply = Engine::Json::Read<NRes>(call->Body());
        // A GET may return something other than JSON. Any other method has to answer in the common
        // form, however broken the request was.
        ASSERT_TRUE(reply || door.method == "GET") << sent;
        if (!reply) return;
        // A whole request that the server cannot read means that what the door makes up does not
        // fit the route, and then its rounds would test nothing. A spoiled one may well be
        // unreadable.
        if (!broken) {
            EXPECT_NE(reply->error, "Запрос не разобран") << sent;
            door.refusal = reply->error;
        }
        // The loss shows one request late. If a door deletes the account, its own answer is still
        // a yes, and the next request gets "auth"; so the door before this one is marked. After
        // the clear, `player` refers to nothing and must not be used.
        if (reply->error == "auth") {
            if (last_) last_->leadsOut = true;  // it has deleted the account, or begun another session
            players_.clear();
        } else if (reply->error == Server::Staff::NotSignedIn) {
            // Spoiled sign-ins may have left entries here. They go first, so that they do not
            // stand in the way of the new one.
            server.Data().Run("DELETE FROM staff_errors");
            SignIn(server, player, Server::Staff::Owner);
        }
        // Set last, because the code above still needs the door of the request before. The pointer
        // holds since doors.all keeps the doors.
        last_ = &door;
    }
    // The same number wherever a look may tell one
    void Look(const Door& door, int32_t number) {
        // The argument stays 1 while every query parameter gets the number, such as
        // "/api/x/1?a=1000&b=1000&". The answer is not looked at; what counts is which query texts
        // it leaves behind. There must be players already.
        auto path = door.before + (door.hasArg ? "1" : "") + door.after + "?";
        for (auto* name : Door::Asked) path += std::string(name) + "=" + std::to_string(number) + "&";
        players_[0]->Send("GET", path, "");
    }
    // None that the server keeps for ever may hold numbers of requests.
    void ExpectFewQueries() {
        // Texts that differ in digits alone fall together: "id = 1000" and "id = 1001" both become
        // "id = ". A query with its number written into it piles up under one key, while one with
        // a placeholder stays a single text.
        std::map<std::string, int> alike;  // but for their numbers
        for (auto text : players_[0]->Get<Queries>("/api/test/queries").texts) {
            std::erase_if(text, [](char c) { return c >= '0' && c <= '9'; });
            alike[text]++;
        }
        // An empty or very short list would pass the check below without proving anything.
        EXPECT_GT(alike.size(), 50u);
        for (auto& [text, count] : alike) EXPECT_LT(count, 10) << text;
    }
    // A copy of the list without the doors that have said yes and those in Rare. The doors
    // themselves are shared, so a later yes shows in them too.
    std::vector<std::shared_ptr<Door>> NotTried() const {
        auto left = doors.all;
        std::erase_if(left, [](auto& door) { return door->agreed || Rare.contains(door->Name()); });
        return left;
    }
    // Two others, who have all they need
    void Meet() {
        // Starts the town anew: clears what the last pair left, settles two players, lets each
        // offer something to the other, restarts the server, and then begins what has to be live,
        // the call and the races.
        auto data = server.Data();
        data.Run(
            "DELETE FROM settings WHERE key IN ('maintenance', 'min_version')");  // they may have closed it
        data.Run("DELETE FROM banned_devices");
        // What earlier pairs founded goes, because the steps below pick "the newest" or "the one
        // that is not mine" and must hit upon this pair.
        for (auto* rivals : {"clubs", "companies", "works"}) data.Run(std::string("DELETE FROM ") + rivals);
        players_.clear();
        for (auto name : {"Анна", "Борис"})
            Settle(*players_.emplace_back(std::make_unique<FakePhone>(server, name)), data);
        // Apart from the loop above, since each offer reaches into the other's firm and works, and
        // both must have them by then. The index 1 - i turns 0 into 1 and 1 into 0.
        for (int i = 0; i < 2; i++) Offer(*players_[size_t(i)], *players_[size_t(1 - i)], data);
        // The login is taken from whoever had it in an earlier meeting before this Anna gets it,
        // together with the stored staff password.
        data.Run("UPDATE accounts SET login = '' WHERE login = 'anna_77'");
        data.Run(
            "UPDATE accounts SET login = 'anna_77', password = (SELECT value FROM settings WHERE key = "
            "'staff_password') WHERE id = ?",
            players_[0]->id);
        // By chance one of two towns: a war is on, or Anna has neither club nor company. Some
        // doors agree only to a member, others only to somebody who is free, and one town could
        // not serve both.
        if (chance.Next(2))
            Server::GiveOrder(server.Folder(), {"war", "10"});
        else
            Run(data, players_[0]->id,
                {"DELETE FROM club_members WHERE player = ?1", "DELETE FROM companies WHERE owner = ?1"});
        // Counted while the server that took the requests still runs.
        ExpectFewQueries();
        server.Restart(70);  // it has begun
        // Given to Boris, who keeps his club whichever way the draw above went. The end at 1 << 40
        // lies beyond anything the test reaches; the shift ends 71 after the youngest account, one
        // more than the 70 of the restart.
        Run(data, players_[1]->id,
            {"INSERT INTO terr_runs(player, club, city, task, start, ends, reward) SELECT ?1, club, 1, 0, 1, 1 << 40, 5 "
             "FROM club_members WHERE player = ?1",
             "INSERT INTO work_shifts(player, work, pos, start, ends, pay) SELECT ?1, max(works.id), 0, 1, "
             "max(accounts.created) + 71, 1000 FROM works, accounts WHERE owner != ?1"});
        // After the restart, which would have broken lines opened earlier.
        for (auto& player : players_) player->Listen();
        // The newest group is the one Boris made with Anna in it, because his offers came second.
        players_[0]->Post("/api/gcall/start",
                          NGCallReq{.chat = data.Find("SELECT max(id) FROM chat_groups").Number(0)});
        // The first try must fail for its unknown model. The same race with model 5 then opens
        // two: Anna's for two players, and Boris's for four.
        NRaceReq race{.max = 2, .bet = 10'000, .car = std::make_shared<NRacer>()};
        race.car->hp = race.car->accel = race.car->top = race.car->handling = 5;
        race.car->model = 100'000;
        EXPECT_FALSE(players_[0]->Pay<NRes>("/api/races", race, 10'000).ok) << "there is no such model";
        race.car->model = 5;
        for (auto& player : players_) {
            player->Pay<NRes>("/api/races", race, 10'000);
            race.max = 4;
        }
        // Anna joins the newest race, Boris's. It then has two drivers and two free places, while
        // her own still waits for a second one, so there is something to start as well as
        // something to join.
        players_[0]->Pay<NRes>("/api/races/" + data.Find("SELECT max(id) FROM races").Text(0) + "/join", race,
                               10'000);
    }

  private:
    // Collects numbers that exist at this moment, so that a made-up request has a chance of
    // meaning something. A feature without an entry in Named gets the players alone.
    Known KnownTo(const Door& door) {
        Known known{.feature = door.Feature()};
        for (auto& player : players_) known.players.push_back(std::to_string(player->id));
        const auto named = Named.find(known.feature);
        if (named == Named.end()) return known;
        for (auto& newest : named->second) {
            // The four highest, which for ids are the newest: those of the present pair rather
            // than of pairs long gone.
            for (auto row = data_.Find("SELECT " + newest + " ORDER BY 1 DESC LIMIT 4"); row; row.Next())
                known.things.push_back(row.Text(0));
            // `first` is meant for the path. It is normally filled by the first query that finds
            // something; after that each further query has one chance in six to replace it with
            // all found so far. For "stocks" that is companies, and now and then the numbers of
            // orders as well.
            if (known.first.empty() || chance.Next(6) == 0) known.first = known.things;
        }
        return known;
    }

    // All at once: the server looks for orders only now and then.
    void Order(const std::vector<std::vector<std::string>>& orders) {
        // The others are written to the table first, and the one at index 0 is given last, so that
        // a single look finds the whole list. It must not be empty.
        for (size_t i = 1; i < orders.size(); i++)
            data_.Run("INSERT INTO orders(words) VALUES(?)", Engine::Json::Write(orders[i]));
        Server::GiveOrder(server.Folder(), orders[0]);
    }
    static void Run(Server::Database& data, int64_t player, std::initializer_list<const char*> steps) {
        for (auto* step : steps) data.Run(step, player);
    }
    // What a player needs by himself, without the other one: rows in the tables, staff rights,
    // businesses, and cars that his phone has told of.
    void Settle(FakePhone& player, Server::Database& data) {
        // The order counts: max(id) means the row that the step before has just added, so a member
        // joins the new club, and a friend the same one. Of the 1000 shares he gets 900; Offer
        // gives the remaining 100 to the other player.
        Run(data, player.id,
            {"UPDATE accounts SET role = 2, level = 300, bizForm = 3, region = 0 WHERE id = ?1",
             "INSERT INTO companies(founder, owner, name, ticker, color, shares, price, open, created, moved) "
             "VALUES(?1, ?1, 'Вектор ' || ?1, 'ВЕК' || ?1, '', 1000, 200, 200, 1, 1)",
             "INSERT INTO holdings SELECT id, owner, 900, 0 FROM companies WHERE owner = ?1",
             "INSERT INTO clubs(name, tag, about, color, joinMode, minLevel, region, created, dayEnds, treasury) "
             "VALUES('Клуб', 'К' || ?1, '', '', 0, 0, 0, 1, 1 << 40, 1000000000)",
             "INSERT INTO club_members(player, club, rank, joined) SELECT ?1, max(id), 4, 1 FROM clubs",
             "INSERT INTO accounts(created) VALUES(?1)",  // a friend, who only sits in the club
             "INSERT INTO club_members(player, club, rank, joined) SELECT max(accounts.id), club, 1, 1 FROM "
             "accounts, club_members WHERE player = ?1",
             "INSERT INTO accounts(created) VALUES(?1)",  // and one who asks to be let in
             "INSERT INTO club_requests SELECT max(accounts.id), club, 1, '' FROM accounts, club_members WHERE "
             "player = ?1",
             "INSERT INTO eco_flags(player, time, amount, kind, what) VALUES(?1, 1, 5, 'money', '')",
             "INSERT INTO intel_cases(at, main, kind, status, title, evidence) VALUES(1, ?1, 'farm', 'review', '', "
             "'[]')",
             "INSERT INTO war_cities(city, club, since) SELECT count(*), max(id), 1 FROM clubs",
             "INSERT INTO service_cases(at, until, loot, kind, member, target, city) SELECT 1, 1 << 40, 5, 0, max(id), "
             "'', '' FROM accounts",
             "INSERT INTO staff_pay(player, day, time, amount) VALUES(?1, 1, 1, 100000)"});
        // The rank comes first, then the password is entered for it.
        Appoint(server, player.id, Server::Staff::Owner);
        EnterPassword(player);
        const auto id = std::to_string(player.id);
        Order({{"business", id, "2", "Кофейня"},
               {"business", id, "15", "Завод"},
               {"dealer", id, "Дилер " + id},
               {"cases", id, "5"},
               {"pass", id, "100000"},
               {"career", id, "mvd", "5"},
               {"idea", id, "Больше машин"}});
        NWalletReq report;
        report.cars = {{.id = 1, .m = 5, .y = 2005, .c = 100}, {.id = 2, .m = 136, .y = 2006, .c = 100}};
        player.Post<NWalletRes>("/api/wallet/sync", report);
        // Older servers kept whatever a phone told: a car and a lesson's lot of a model that there is not
        Run(data, player.id,
            {"INSERT INTO cars(owner, account, car, model, year) VALUES(?1, ?1, 9, 100000, 2005)",
             "INSERT INTO cars_told(player, car, sn, model, year, cond, pts) SELECT ?1, 9, max(sn), 100000, 2005, 100, 0 "
             "FROM cars",
             "INSERT INTO models_owned(account, model) VALUES(?1, 100000)",
             "INSERT INTO lots(kind, created, ends, leader, current, start, step, buyNow, botMax, region, pub, secret, "
             "owner, maker) SELECT 0, created, created + 60, ?1, 1000, 1000, 1000, 0, 5000, 0, '{\"model\":100000}', "
             "'{\"model\":100000,\"year\":2012}', ?1, ?1 FROM accounts WHERE id = ?1"});
        // After the orders, because a model needs the brand that the dealer order brings.
        player.Post("/api/brand/model", NBModelReq{.baseModel = Game::ShowroomModels()[0]});
    }
    // Puts something of the seller's on every road where the buyer may want it. Both must have
    // been settled before, as several steps look for a company or works of another owner.
    void Offer(FakePhone& seller, FakePhone& buyer, Server::Database& data) {
        // Shares on offer are counted twice, in the order and in the holding, and the two must
        // agree: 100 of his own, then 50 of the other's firm. The update to 100 stands before that
        // second holding is added; after it, it would overwrite the 50.
        Run(data, seller.id,
            {"INSERT INTO share_orders(company, seller, qty, price, time) SELECT id, ?1, 100, 200, 1 FROM "
             "companies WHERE owner = ?1",
             "UPDATE holdings SET offered = 100 WHERE player = ?1",
             "UPDATE brand_models SET stock = 5, onSale = 1, run = 1000",
             "INSERT INTO brand_factories(brand, built, kind, region) SELECT id, 1, 0, 0 FROM brands WHERE owner = ?1",
             "INSERT INTO holdings SELECT id, ?1, 100, 50 FROM companies WHERE owner != ?1",
             "INSERT INTO share_orders(company, seller, qty, price, time) SELECT id, ?1, 50, 200, 1 FROM companies "
             "WHERE owner != ?1",
             "INSERT INTO proposals(company, manager, kind, text, qty, pct, created, ends) SELECT id, ?1, 'emit', '', "
             "10, 0, 1, 1 << 40 FROM companies WHERE owner = ?1",
             "UPDATE clubs SET logo = 1",
             "INSERT INTO work_staff SELECT id, ?1, 0, 1, 1, 1 FROM works WHERE owner != ?1",
             "INSERT OR REPLACE INTO plates(key, owner, until, missing, bought) VALUES('А777АА|77', ?1, 0, 0, 1)",
             // Never the plate above: nobody could offer it any more
             "INSERT OR IGNORE INTO plate_lots(seller, key, num, reg, price, time) SELECT ?1, 'В77' || ?1 || 'АА|77', 'В77' || "
             "?1 || 'АА', '77', 50000, max(created) FROM accounts",
             "INSERT INTO company_logos(company, data) SELECT id, 'x' FROM companies WHERE owner = ?1",
             "INSERT INTO club_logos(club, data) SELECT club, 'x' FROM club_members WHERE player = ?1",
             "INSERT INTO work_logos(work, data) SELECT id, 'x' FROM works WHERE owner = ?1",
             "INSERT INTO brand_logos(brand, data) SELECT id, 'x' FROM brands WHERE owner = ?1",
             "INSERT INTO case_lots(seller, price, created) VALUES(?1, 50000, 1)"});
        // Three cars for three states of a deal: the first is sold, the second has an accepted
        // offer that waits for money, the third has an offer still open.
        for (int i = 0; i < 3; i++) {
            const auto listed =
                seller.Post<NListingsRes>("/api/market", NListReq{.price = 50'000, .car = NewCarJson()});
            // A refused listing is passed over, so there may be fewer than three.
            if (!listed.listing) continue;
            const auto path = "/api/market/" + std::to_string(listed.listing->id);
            if (i == 0) buyer.Pay<NRes>(path + "/buy", NOfferReq{50'000}, 50'000);
            buyer.Post(path + "/offer", NOfferReq{45'000});
            // The newest offer, normally the one just made for this car.
            const auto offer = data.Find("SELECT max(id) FROM offers").Text(0);
            if (i == 1) seller.Post("/api/offers/" + offer + "/accept");
        }
        seller.Pay<NRes>("/api/notary", NNotaryReq{.to = buyer.id, .car = NewCarJson()}, 3000);
        seller.Post("/api/pauction", NPLotReq{.car = NewCarJson()});
        seller.Post("/api/chat", NChatReq{.channel = "global", .text = "Привет"});
        // Photos and voices hang on a message, so they come after the greeting and take the newest
        // one in that channel. Their content is a mere 'x'.
        for (auto* kept : {"chat_photos", "voices"})
            data.Run(std::string("INSERT INTO ") + kept +
                     "(data, message) SELECT 'x', max(id) FROM messages WHERE channel = 'global'");
        // The buyer is in it from the start, and Meet relies on that when it begins a call in the
        // newest group.
        seller.Post("/api/groups/create", NGroupReq{.title = "Друзья", .ids = {buyer.id}});
        seller.Pay<NRes>("/api/sim/issue", NSimReq(), NSimReq::Price);
    }

    // Held by pointer, so a phone stays where it is when the vector grows.
    std::vector<std::unique_ptr<FakePhone>> players_;
    // A connection of its own to the same database file, kept through the restarts. It stands
    // after the server because it asks for the server's folder.
    Server::Database data_{server.Folder() + "/server.db"};
    Door* last_ = nullptr;
};

}  // namespace

// First come harmless looks with changing numbers, then rounds for all doors in shuffled order, at
// last new towns for those that have never said yes. A route that nobody can get a yes from is a
// failure too: behind its refusal nothing would have been tried.
TEST(Fuzz, EveryRouteSurvivesBrokenRequests) {
    Town town;
    // With no doors the loops below would pass without asking anything.
    ASSERT_FALSE(town.doors.all.empty());
    town.Meet();
    // Fifteen numbers, 1000 to 1014, for each GET. That is more than the limit of fewer than 10
    // alike, so a query that holds the number in its text shows up in the check that follows.
    for (auto& door : town.doors.all)
        for (int32_t i = 0; i < 15 && door->method == "GET" && !Rare.contains(door->Name()); i++)
            town.Look(*door, 1000 + i);
    town.ExpectFewQueries();
    // Even rounds send whole requests, odd ones broken. Doors that lead out wait for rounds 8, 9,
    // 18 and 19, one of each kind every time, so that the others do not keep losing their players.
    // An ASSERT in Ask leaves Ask alone, hence the look at HasFatalFailure.
    for (int round = 0; round < 20 && !HasFatalFailure(); round++)
        for (auto& door : town.chance.Shuffled(town.doors.all))
            if (!door->leadsOut || round % 10 > 7) town.Ask(*door, round % 2);
    // Whoever has left his club, or sold his company, cannot ask for much. Others try what never was agreed to.
    for (int attempt = 0; attempt < 60 && !HasFatalFailure() && !town.NotTried().empty(); attempt++) {
        // Each attempt gets new players and a new draw of war or no club. Up to 100 rounds of
        // whole requests follow, and a door drops out as soon as it has agreed.
        town.Meet();
        for (int round = 0; round < 100; round++)
            for (auto& door : town.chance.Shuffled(town.doors.all))
                if (!door->agreed) town.Ask(*door, false);
    }
    // The last refusal goes with the name, as it tells what the town still lacks for this route.
    for (auto& door : town.NotTried()) ADD_FAILURE() << door->Name() << " never agreed: " << door->refusal;
}

// A phone chooses these numbers itself, so it may send the highest there is. Adding one to
// 9'223'372'036'854'775'807 no longer fits into 64 bits, and the server has to answer all the
// same.
TEST(Fuzz, NothingComesAfterTheHighestNumber) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    constexpr int64_t highest = std::numeric_limits<int64_t>::max();
    NWalletReq report{.lists = NWalletReq::Begun};
    report.ops = {{highest, "Скупка номеров", 100}};
    // The second report brings an operation the server has already seen, with a number above which
    // there is none.
    for (int i = 0; i < 2; i++) EXPECT_TRUE(anna.Post<NWalletRes>("/api/wallet/sync", report).ok);
    // No message has this number; the complaint is to be taken nevertheless.
    const NReportReq complaint{.channel = "global", .reason = "Спам", .msg = highest};
    EXPECT_TRUE(anna.Post<NRes>("/api/chat/report", complaint).ok);
}

// Below the level of requests: bytes go straight into a socket, so the reading of the HTTP head
// and of the upgrade gets the damage, not the handlers alone.
TEST(Fuzz, GarbageOnTheLineHurtsNobody) {
    RunningServer server;
    FakePhone anna(server, "Анна");
    // Whole before it is spoiled, even to the length of 5 for "abcde". Damage to something valid
    // gets further into the reading than pure noise would.
    const std::string request =
        "GET /ws?token=1 HTTP/1.1\r\nHost: a\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
        "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n"
        "Content-Length: 5\r\n\r\nabcde";
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<uint16_t>(server.Port()));
    Engine::Random chance(12);
    for (int i = 0; i < 500; i++) {
        const int line = socket(AF_INET, SOCK_STREAM, 0);
        // Also a check: a server that had fallen over would not take the next line.
        ASSERT_EQ(connect(line, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        const auto bytes = Spoil(request, chance);
        // The server may have hung up already. Without MSG_NOSIGNAL a write to such a line would
        // raise SIGPIPE and end the whole test program.
        send(line, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        // Closed without waiting for an answer, so the server also meets lines that end in the
        // middle of its work.
        close(line);
    }
    // She signed in before the garbage came, and her session must still be served after 500 such
    // lines.
    EXPECT_TRUE(anna.Get<NMeRes>("/api/me").ok);
}
