// What the phone believes of the player's shifts and businesses, whatever its line does to the answers.
#include "Net/Trade/Works.h"

#include "Game/Hooks.h"
#include "phone_online.h"

namespace {

// The fixture plays the server's side: `shift` is what the server holds to be true, and the routes
// answer from it. The tests then compare it with what Works believes after late, lost or refused
// answers.
class WorksOnline : public PhoneOnline {
  protected:
    void SetUp() override {
        PhoneOnline::SetUp();
        server.routes["/api/works"] = [this](auto&) { return LinkServer::Reply{Own(shift)}; };
        server.routes["/api/works/5/shift"] = [this](auto&) {
            shift = true;
            return LinkServer::Reply{Own(true)};
        };
        // The shift ends on the server even when the answer is lost, since the fate touches only
        // the delivery. The two sides then disagree.
        server.routes["/api/works/shift/cancel"] = [this](auto&) {
            shift = false;
            return LinkServer::Reply{.body = Own(false), .fate = cancelFate};
        };
        LogIn();
        Load();
    }
    // Of a shift that ends in `left` seconds
    std::string Own(bool runs) const {
        // The end is counted from the moment of each answer. Lists without a shift are therefore
        // the same to the letter, which one of the tests needs.
        return R"({"ok":true,"shiftsToday":3,"mine":[{"id":9}],"shift":)" +
               (runs ? R"({"id":1,"work":5,"ends":)" +
                           std::to_string(static_cast<int64_t>(Engine::Clock::Utc()) + left) + "}"
                     : std::string("null")) +
               "}";
    }
    void Load() {
        // The callback writes to this local variable, so the function waits for it before
        // returning.
        bool there = false;
        Works::Ask("/api/works", [&](auto&) { there = true; });
        ASSERT_TRUE(Soon([&] { return there; }));
    }

    int64_t left = 1000;
    bool shift = false;
    decltype(LinkServer::Reply::fate) cancelFate = LinkServer::Reply::Whole;
};

TEST_F(WorksOnline, AShiftHoldsFromTheTapOn) {
    EXPECT_EQ(Hooks::OwnBusinesses(), 1);
    EXPECT_FALSE(Hooks::OnShift());
    bool begun = false;
    Works::StartShift(5, 0, 0, [&](auto& reply) { begun = reply->ok; });
    // The server has not answered yet: the phone takes the shift as begun at the tap, and Shift()
    // is asked for only after the reply.
    EXPECT_TRUE(Hooks::OnShift()) << "no odd job beside it";
    ASSERT_TRUE(Soon([&] { return begun; }));
    EXPECT_TRUE(Works::Shift());
}

TEST_F(WorksOnline, ALateListDoesNotUndoWhatCameAfterIt) {
    // The list is fixed before the shift begins, as if the server had written it earlier and the
    // line had held it.
    const auto before = Own(false);
    server.routes["/api/works"] = [before](auto&) {
        // The delay lets the answer to StartShift overtake the list that was asked for first. An
        // older request must not overwrite what a newer one brought.
        usleep(300'000);
        return LinkServer::Reply{before};
    };
    bool late = false, begun = false;
    Works::Ask("/api/works", [&](auto&) { late = true; });
    Works::StartShift(5, 0, 0, [&](auto&) { begun = true; });
    ASSERT_TRUE(Soon([&] { return late && begun; }));
    EXPECT_TRUE(Works::Shift());
}

// The list said "no shift" at login, then StartShift brought one, and its cancelling was lost on
// the way back. The next list equals the first letter for letter; a phone that skips a list
// because it has seen the same one before would keep the shift.
TEST_F(WorksOnline, AnUnchangedListIsTheServersWordAgain) {
    Works::StartShift(5, 0, 0, {});
    ASSERT_TRUE(Soon([] { return Works::Shift() != nullptr; }));
    cancelFate = LinkServer::Reply::Lost;
    bool answered = false;
    Works::LeaveShift([&](auto&) { answered = true; });
    // The callback comes for a lost answer too, so the wait ends.
    ASSERT_TRUE(Soon([&] { return answered; }));
    Load();
    EXPECT_FALSE(Works::Shift()) << "the answer equals the first one of all";
}

TEST_F(WorksOnline, ARefusedEndIsTriedAgainInPeace) {
    server.routes["/api/works/shift/finish"] = [](auto&) {
        return LinkServer::Reply{R"({"ok":false,"error":"Не так быстро!"})"};
    };
    // The shift is over a second after it begins, and the phone asks for its end without a tap.
    left = 1;
    Works::StartShift(5, 0, 0, {});
    driver.Wait(20);
    const auto tries = server.Seen("/api/works/shift/finish").size();
    // It must neither give up after one refusal nor ask each second, which would make nearly
    // twenty tries.
    EXPECT_TRUE(tries >= 2 && tries <= 5) << tries;

    server.routes["/api/works/shift/finish"] = [this](auto&) {
        shift = false;
        return LinkServer::Reply{R"({"ok":true,"paidOut":3400})"};
    };
    driver.Wait(30);
    EXPECT_TRUE(Soon([] { return !Works::OnShift(); }));
}

}  // namespace
