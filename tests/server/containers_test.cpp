// A container that the player has won, from the payment to the car in the garage.
#include "Game/Fmt.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Boxes.h"
#include "Net/Trade/NetTrade.h"
#include "phone_here.h"

using namespace Game;

// Each test hands the phone a won container through Deliver, then reads the outcome from the game
// state S and from the screen. Bidding itself plays no part.
class Containers : public PhoneHere {
  protected:
    // The payload is the box as JSON, filled beforehand by FillBox, and the last argument repeats
    // the box's id. Payment has to happen on arrival of this item, since nothing else here takes
    // the money.
    void Win(int64_t price) {
        CargoBox box{.id = 5, .origin = 1, .size = 20, .ship = "ZIM Volga", .port = "Роттердам"};
        FillBox(box, R);
        Deliver("box", "Контейнер с торгов", price, Engine::Json::Write(box), 5);
    }
    // Erases from a copy of the list, so the game keeps its boxes. The elements are pointers, so
    // writing through the result still changes the game's own box.
    static List<CargoBox> Won() {
        auto boxes = S->boxes;
        std::erase_if(boxes, [](auto& box) { return !box->won; });
        return boxes;
    }
};

TEST_F(Containers, AWonOneIsPaidForAndCanBeOpenedAsSoonAsItArrives) {
    Win(2'000'000);
    const auto paid = std::ranges::find_if(
        S->txns, [](auto& t) { return t->title == "Контейнер Европа: победа в торгах"; });
    // Has to stop the test when it fails: the iterator is dereferenced next.
    ASSERT_NE(paid, S->txns.end());
    EXPECT_EQ((*paid)->amount, -2'000'000);
    ASSERT_EQ(Won().size(), 1u);
    Phone::I->OpenApp(AppId::Containers);
    driver.Wait(0.7);
    driver.Tap("Мои");
    EXPECT_TRUE(Sees("ZIM Volga в пути"));
    EXPECT_FALSE(driver.Sees("Вскрыть контейнер"));

    // Ends the voyage by hand. Nothing is delivered afterwards, so the button can appear only if
    // the open page looks at the time itself.
    Won()[0]->arrives = Now();
    driver.Wait(1);
    ASSERT_TRUE(driver.Sees("Вскрыть контейнер")) << "the page tells at once, not with the next news";
    driver.Tap("Вскрыть контейнер");
    EXPECT_TRUE(Sees("Нажмите, чтобы сорвать пломбу"));
    EXPECT_TRUE(Won().empty());
    ASSERT_EQ(S->cars.size(), 1u);
    // The car takes over the price of its container, here the whole 2'000'000.
    EXPECT_EQ(S->cars[0]->paid, 2'000'000);
    Phone::I->Back();
}

TEST_F(Containers, WhoIsOutbidWhileHeIsElsewhereHearsOfItOnce) {
    const int64_t me = player, other = anna.id;
    // His own bid in the history marks him as a bidder even while the leader is somebody else.
    NLot lot{.id = 900'001, .kind = NetTrade::Boxes, .history = {{.player = me}}};
    // What he is told when the server lists it with that leader
    const auto told = [&](int64_t leader, int64_t price, bool finished = false) {
        // Notes are cleared before each sync, so the answer holds only what this one call added.
        // An empty answer means that he was told nothing.
        lot.leader = leader;
        lot.leaderNick = leader == me ? "Максим Орлов" : "Анна";
        lot.current = price;
        lot.finished = finished;
        S->notes.clear();
        NetTrade::SyncBoxes({lot});
        return S->notes.empty() ? "" : Newest().title + ": " + Newest().text;
    };
    for (auto [origin, name] : {std::pair{1, "Европа"}, {77, "Россия"}}) {  // 77: of a newer server
        // A fresh id for each round, 900'002 and then 900'003, so that what the phone remembers of
        // the first lot cannot silence the second.
        lot.id++;
        lot.pub = Engine::Json::Write(CargoBox{.origin = origin});
        const std::string box = std::string("Контейнер ") + name;
        EXPECT_EQ(told(me, 1'000'000), "");
        EXPECT_EQ(told(other, 1'100'000), "Вашу ставку перебили: " + box + " · уже " + Fmt::Rub(1'100'000));
        EXPECT_EQ(told(other, 1'200'000), "");
        EXPECT_EQ(told(other, 1'200'000, true), "") << "he has heard of it";
        // Taking the lead again ends the silence: the next loss of it is news once more. It comes
        // together with the end of the lot, and then one note about the sale replaces the one
        // about being outbid.
        EXPECT_EQ(told(me, 1'300'000), "");
        EXPECT_EQ(told(other, 1'400'000, true), "Лот ушёл: " + box + " · продано за " + Fmt::Rub(1'400'000));
        EXPECT_EQ(told(me, 1'500'000), "");
        EXPECT_EQ(told(me, 1'500'000, true), "") << "he has won it";
    }
    told(me, 1'000'000);
    Phone::I->OpenApp(AppId::Containers);
    EXPECT_EQ(told(other, 1'100'000), "") << "he sees it";
}

TEST_F(Containers, OneThatCannotBePaidForIsLost) {
    const int64_t before = S->account;
    S->score = 15;
    S->muted.clear();
    // One rouble more than the account and the cash hold together, so even both of them cannot
    // cover it.
    Win(before + S->cash + 1);
    EXPECT_TRUE(Won().empty());
    EXPECT_EQ(S->account, before);
    EXPECT_EQ(S->score, 1);
    EXPECT_TRUE(std::ranges::any_of(S->notes, [](auto& n) { return n->title == "Сделка сорвалась"; }));
}
