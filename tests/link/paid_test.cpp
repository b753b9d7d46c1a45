// Money on its way: whatever becomes of a reply, the player has either what he paid for or his money. Every
// payment of 1000 brings 10 cashback, which a refund takes back.
#include "Engine/Files.h"
#include "Game/Money/Payments.h"
#include "Net/Link/PaidOps.h"
#include "Net/Link/ServerClock.h"
#include "phone_online.h"

namespace {

using Reply = LinkServer::Reply;
// Well-formed and signed: a final word, after which the money goes back at once.
const std::string Refused = R"({"ok":false,"error":"Лот уже продан"})";
// Whole as HTTP and signed, but the JSON breaks off. Reply::Cut, by contrast, loses the end of the
// transfer itself.
const std::string Garbled = R"({"ok":true,"err)";

// Plays a purchase from the payment to its end and compares the account with what the server has
// really done. Buy takes the money and posts the operation; ServerSays scripts the replies and
// notes the operation in applied if it is carried out; Applied answers the phone's later question
// from that same set. Settle waits for the callback, which can come while the operation is still
// open. NothingOpen tells whether it has been closed in both places where it is recorded.
class Paid : public PhoneOnline {
  protected:
    void SetUp() override {
        PhoneOnline::SetUp();
        server.routes["/api/ops/check"] = [this](auto& r) { return Applied(r); };
        LogIn();
    }

    // The server knows what it has carried out, as a real one does.
    Reply Applied(const LinkServer::Request& r) {
        std::string ops;
        // Picks out the known operations whose ids occur in the request. What is missing from the
        // list counts as not carried out, and its money returns.
        for (auto& op : applied)
            if (r.body.find(op) != r.body.npos) ops += (ops.empty() ? "\"" : ",\"") + op + "\"";
        return Reply{R"({"ok":true,"applied":[)" + ops + "]}"};
    }

    // The server carries out the first attempt unless it refuses; `replies` are what the phone gets, one an
    // attempt.
    void ServerSays(std::vector<Reply> replies, bool carriedOut = true) {
        // The index lives in the stored lambda and moves on with each attempt, and the last reply
        // repeats. With {lost, ok} the first attempt gets no answer, the second and all later ones
        // get ok.
        server.routes["/api/buy"] = [this, replies, carriedOut, i = size_t(0)](auto& r) mutable {
            auto reply = replies[std::min(i++, replies.size() - 1)];
            // Attempts of one purchase share their id, and applied is a set, so a repeat adds
            // nothing: the server carries it out once.
            if (carriedOut) applied.insert(r.Header("x-op"));
            return reply;
        };
    }
    void Buy(int64_t price = 1000, const std::string& recover = "") {
        // The money leaves before anything is sent. From here on PostPaid has to see to its return
        // if the goods don't come.
        ASSERT_TRUE(Game::Pay(price, "Покупка: лот"));
        // Reset for Settle, which would otherwise take the answer to the purchase before for this
        // one.
        answer = nullptr;
        Net::PostPaid<NRes>("/api/buy", NEmpty(), price, "Возврат: лот", Net::Callback<NRes>([this](auto r) {
                                answers++;
                                answer = r;
                            }),
                            recover);
    }
    void Settle() {
        ASSERT_TRUE(driver.WaitFor([this] { return answer != nullptr; }, 100));
        driver.Wait(0.1);  // the disk
    }
    bool NothingOpen() {
        // The player's save and the settings each keep a trace of an open payment, and both must
        // be clear.
        return Game::S->paidOps.empty() &&
               Engine::Prefs::Text("vendaro_paid_pending").find("\"op\"") == std::string::npos;
    }

    std::set<std::string> applied;
    std::shared_ptr<NRes> answer;
    int answers = 0;
};

}  // namespace

TEST_F(Paid, AnOperationEndsWithTheGoodsOrTheMoney) {
    const Reply ok, refused{Refused}, lost{.fate = Reply::Lost}, cut{.fate = Reply::Cut}, garbled{Garbled},
        empty{""};
    const Reply busy{.status = 503}, missing{.status = 404}, forged{.sign = false};
    const Reply closed{R"({"ok":false,"error":"maintenance Ждём"})"};
    const Reply late{R"({"ok":false,"error":")" + std::string(ServerClock::TooLate) + "\"}"};
    // From 10000 a purchase leaves 9010: 1000 paid, 10 cashback received. A refund takes the 10
    // back and ends at 10000. Both rows with a 404 get the same first reply; the server differs
    // only in what /api/ops/check tells, and that decides between another attempt and a refund.
    const struct {
        const char* what;
        std::vector<Reply> replies;
        bool carriedOut;
        int attempts;
        int64_t money;
    } cases[] = {
        {"done", {ok}, true, 1, 9010},
        {"refused", {refused}, false, 1, 10000},
        {"reply lost, then told", {lost, ok}, true, 2, 9010},
        {"request lost, then refused", {lost, refused}, false, 2, 10000},
        {"reply lost, the machine asleep, the next letter too late", {lost, late, ok}, true, 3, 9010},
        {"cut off", {cut, ok}, true, 2, 9010},
        {"garbled", {garbled, ok}, true, 2, 9010},
        {"empty", {empty, ok}, true, 2, 9010},
        {"unsigned", {forged, ok}, true, 2, 9010},
        {"server in trouble", {busy, busy, ok}, true, 3, 9010},
        {"turned away on the way back", {missing, ok}, true, 2, 9010},
        {"turned away on the way there", {missing}, false, 1, 10000},
        {"maintenance at once", {closed}, false, 1, 10000},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        LogIn();
        Game::S->account = 10000;
        // Seen keeps growing over the rows, so this marks where the attempts of the current one
        // begin.
        const auto before = server.Seen("/api/buy").size();
        ServerSays(c.replies, c.carriedOut);
        Buy();
        Settle();
        EXPECT_EQ(Game::S->account, c.money);
        EXPECT_EQ(answer->ok, c.carriedOut);
        auto seen = server.Seen("/api/buy");
        ASSERT_EQ(seen.size() - before, size_t(c.attempts));
        // A retry must carry the first attempt's id, or the server would take it for a second
        // purchase.
        EXPECT_EQ(seen.back().Header("x-op"), seen[before].Header("x-op"));
        EXPECT_EQ(seen.back().path, "/api/buy?x-op=" + seen.back().Header("x-op")) << "there it is signed";
        EXPECT_EQ(seen.back().Header("x-paid"), "1000");
        EXPECT_TRUE(NothingOpen());
    }
    // One callback for each row, however many attempts it took.
    EXPECT_EQ(answers, int(std::size(cases)));
}

// The server signs all that it says in a session alike: whoever stands between could give its "yes" to something else.
TEST_F(Paid, InTheOpenNoOtherAnswerPassesForItsOwn) {
    setenv("no_proxy", "0.0.0.0", 1);
    ReachAt(Engine::Strings::Replace(server.Url(), "127.0.0.1", "0.0.0.0"));
    // The first is a proper "yes", but signed with the session's key where the letter's is due;
    // the second is an unsigned refusal of the session. Neither shows what became of the purchase.
    const std::function<Reply(const LinkServer::Request&)>
        yes = [this](auto&) { return Reply{.key = server.key}; },
        unknown = [](auto&) { return Reply{.body = std::string(Sec::Refusal), .sign = false}; };
    for (const auto& [carriedOut, another] : {std::pair{false, yes}, {true, yes}, {true, unknown}}) {
        SCOPED_TRACE(carriedOut);
        LogIn();
        Game::S->account = 10000;
        server.routes["/api/buy"] = [=, this, carriedOut = carriedOut, another = another](auto& r) {
            if (carriedOut) applied.insert(r.Header("x-op"));
            return another(r);
        };
        Buy();
        Settle();
        EXPECT_FALSE(answer->ok);
        // The later question gets the same unfit answer, so the phone may neither refund nor
        // close: the account stays at 9010 and the record stays open.
        server.routes["/api/ops/check"] = another;
        LogIn();
        driver.Wait(1);
        EXPECT_EQ(Game::S->account, 9010);
        EXPECT_FALSE(NothingOpen());
        // Only now does the server's own word arrive. A login makes the phone ask again, and the
        // record closes either way.
        server.routes["/api/ops/check"] = [this](auto& r) { return Applied(r); };
        LogIn();
        ASSERT_TRUE(driver.WaitFor([this] { return NothingOpen(); }));
        EXPECT_EQ(Game::S->account, carriedOut ? 9010 : 10000);
    }
}

TEST_F(Paid, WhatGotNoAnswerIsSettledWithTheServerLater) {
    std::string recovered;
    const int listener = Net::Recover.Add([&](auto& key) { recovered += key; });
    const Reply lost{.fate = Reply::Lost}, notLoggedIn{std::string(Sec::Refusal)};
    // Each row starts with a lost reply, after which the phone can't know the outcome. An ended
    // session on the second attempt doesn't settle it either, since the first may have been
    // carried out.
    const struct {
        const char* what;
        std::vector<Reply> replies;
        bool carriedOut;
        int64_t money;
        const char* recovered;
    } cases[] = {
        {"never answered, not carried out", {lost}, false, 10000, ""},
        {"never answered, carried out", {lost}, true, 9010, "brand:7"},
        {"carried out, then the session ended", {lost, notLoggedIn}, true, 9010, "brand:7"},
        {"lost, then the session ended", {lost, notLoggedIn}, false, 10000, ""},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        LogIn();
        Game::S->account = 10000;
        Game::S->notes.clear();
        recovered.clear();
        ServerSays(c.replies, c.carriedOut);
        // The key "brand:7" is kept with the payment and handed to Net::Recover if the operation
        // turns out to be carried out, so that its goods can be fetched.
        Buy(1000, "brand:7");
        // The record is there as soon as Buy returns, before any reply.
        EXPECT_EQ(Net::PaidPending().size(), 1u);
        // The caller gets an error, but the payment stays open until the login below has it
        // checked.
        Settle();
        EXPECT_TRUE(answer->error.starts_with("Нет связи с сервером. Операция будет проверена"))
            << answer->error;
        EXPECT_TRUE(std::ranges::any_of(Game::S->notes,
                                        [](auto& note) { return note->title == "Операция проверяется"; }));
        LogIn();
        ASSERT_TRUE(driver.WaitFor([this] { return NothingOpen(); }));
        EXPECT_EQ(Game::S->account, c.money);
        EXPECT_EQ(recovered, c.recovered);
        EXPECT_EQ(Game::S->notes[0]->title,
                  c.carriedOut ? "Операция прошла" : "Возврат по неподтверждённой операции");
    }
    // The last row was not carried out. Of the 1000 paid, 990 come back, as the 10 cashback is
    // taken off.
    EXPECT_EQ(Game::S->notes[0]->text,
              "Операция не дошла до сервера — на счёт вернулось "
              "990\u00A0₽");
    Net::Recover.Remove(listener);
}

// Also when the game was closed before the refusal: the record tells where the money came from.
TEST_F(Paid, DirtyCashComesBackDirty) {
    const Reply refused{Refused}, lost{.fate = Reply::Lost};
    // A refusal returns the money within the purchase itself, a lost reply only after the check
    // that follows the login.
    for (auto& first : {refused, lost}) {
        // Of 1000, the account gives 300 and cash 700. Only 100 of the 900 in cash is clean, so
        // 600 dirty go with it and 800 - 600 = 200 remain.
        Game::S->account = 300;
        Game::S->cash = 900;
        Game::S->dirtyCash = 800;
        ServerSays({first}, false);
        Buy();
        EXPECT_EQ(Game::S->dirtyCash, 200);
        Settle();
        LogIn();
        ASSERT_TRUE(driver.WaitFor([this] { return NothingOpen(); }));
        EXPECT_EQ(Game::S->account, 300);
        EXPECT_EQ(Game::S->cash, 900);
        EXPECT_EQ(Game::S->dirtyCash, 800);
    }
}

// Such a record doesn't say where the money came from: of an arrested account it was cash.
TEST_F(Paid, AnEarlierVersionsPaymentUnderArrestComesBackInCash) {
    Game::S->arrested = true;
    Game::S->account = Game::S->cash = 0;
    // The save must list the operation, too: it is the proof that the money was taken from this
    // player.
    Game::S->paidOps = {"left"};
    Engine::Prefs::Set("vendaro_paid_pending",
                       R"({"items":[{"op":"left","title":"Возврат","amount":500,"player":12}]})");
    Net::CheckPaid();
    ASSERT_TRUE(driver.WaitFor([] { return Game::S->paidOps.empty(); }));
    EXPECT_EQ(Game::S->account, 0);
    EXPECT_EQ(Game::S->cash, 500);
    // The text speaks of no account here, unlike the note for a refund that goes there.
    EXPECT_EQ(Game::S->notes[0]->text, "Операция не дошла до сервера — вернулось 500\u00A0₽");
}

// After a crash the settings and the player's record may tell different things.
TEST_F(Paid, OnlyMoneyThatLeftThisPlayersRecordComesBack) {
    const auto record = [](const char* op, int player) {
        return std::string(R"({"op":")") + op + R"(","title":"Возврат","amount":500,"player":)" +
               std::to_string(player) + "}";
    };
    // Three records lie in the settings, but the save knows just "left". That one brings 500, so
    // 10000 becomes 10500; "neverLeft" is dropped without money, and the record of player 13 is
    // kept for him.
    Game::S->paidOps = {"left"};
    Engine::Prefs::Set("vendaro_paid_pending", R"({"items":[)" + record("left", 12) + "," +
                                                   record("neverLeft", 12) + "," +
                                                   record("somebodyElses", 13) + "]}");
    Net::CheckPaid();
    ASSERT_TRUE(driver.WaitFor([] { return Game::S->paidOps.empty(); }));
    driver.Wait(0.1);
    EXPECT_EQ(Game::S->account, 10500);
    const auto rest = Engine::Prefs::Text("vendaro_paid_pending");
    // The ending eft" fits both "left" and "neverLeft", so one search covers the two.
    EXPECT_EQ(rest.find("eft\""), rest.npos) << rest;
    EXPECT_NE(rest.find("somebodyElses"), rest.npos);

    // Unreadable records are moved to a key of their own before the next payment writes its
    // record, so nothing is overwritten.
    Engine::Prefs::Set("vendaro_paid_pending", "{\"items\":[{\"op\":");
    ServerSays({Reply{}});
    Buy();
    Settle();
    EXPECT_EQ(Engine::Prefs::Text("vendaro_paid_pending_broken"), "{\"items\":[{\"op\":");
}

TEST_F(Paid, WithoutRoomOnTheDiskNothingIsSent) {
    ServerSays({Reply{}});
    for (std::string file : {"vendaro_save", "prefs"}) {
        // False makes the disk operation fail, here for one of the two stores at a time. Either
        // failure must stop the purchase before it is sent and give the money back.
        Engine::Files::SetFault([=](auto, auto& path) { return path.find(file) == std::string::npos; });
        Buy();
        Settle();
        Engine::Files::SetFault(nullptr);
        EXPECT_TRUE(server.Seen("/api/buy").empty());
        EXPECT_FALSE(answer->ok);
        EXPECT_EQ(Game::S->account, 10000);
    }
}

TEST_F(Paid, WaitsForASessionThatIsBeingRenewed) {
    ServerSays({Reply{}});
    // The renewal has only begun when Buy runs. A single request in the end shows that the payment
    // waited for it instead of failing and being repeated.
    Net::Login();
    Buy();
    Settle();
    EXPECT_TRUE(answer->ok);
    EXPECT_EQ(Game::S->account, 9010);
    EXPECT_EQ(server.Seen("/api/buy").size(), 1u);
}

TEST_F(Paid, AnotherPlayersSessionIsNeverUsed) {
    // The second reply would succeed, so a repeat under the wrong player would show.
    ServerSays({{.fate = Reply::Lost}, Reply{}}, false);
    Buy();
    ASSERT_TRUE(driver.WaitFor([this] { return server.Seen("/api/buy").size() == 1; }));
    const auto player = Net::Me;
    // The session changes hands between the first attempt and the second. The payment belongs to
    // player 12 and must not go on as 13.
    Net::Me = std::make_shared<NPlayer>(NPlayer{.id = 13});
    Settle();
    EXPECT_EQ(server.Seen("/api/buy").size(), 1u);
    EXPECT_EQ(answer->word, NRes::Word::Nobody);
    // Checking as player 13 must not touch the record of 12: the account stays at 9010 until he is
    // back. Then the server knows nothing of the operation, and the money returns.
    Net::CheckPaid();
    driver.Wait(1);
    EXPECT_EQ(Game::S->account, 9010);
    Net::Me = player;
    Net::CheckPaid();
    ASSERT_TRUE(driver.WaitFor([this] { return NothingOpen(); }));
    EXPECT_EQ(Game::S->account, 10000);
}
