// What others hear who are on the same network as the player.
#include "Engine/Strings.h"
#include "Game/Money/Payments.h"
#include "Net/Link/Channels.h"
#include "Net/Link/ProblemReport.h"
#include "Net/Sync/Wallet.h"
#include "UI/Online/LoginForm.h"
#include "fault_proxy.h"
#include "phone_here.h"

namespace {

class Overheard : public PhoneHere {
  protected:
    std::string Url() override {
        setenv("no_proxy", "0.0.0.0", 1);
        return "http://0.0.0.0:" + way.Port();  // not this machine for sure
    }
    FaultProxy way{server.Port()};
};

}  // namespace

// They would play as his phone, use up its promo codes and have it banned.
TEST_F(Overheard, NothingTellsHisPhoneFromOthers) {
    ASSERT_TRUE(Net::InTheOpen(Net::Url()));
    bool reported = false;
    Wallet::Sync([&] { reported = true; });
    ASSERT_TRUE(Soon([&] { return reported; }));
    CloudSave::LoginSheet();
    ProblemReport::Send("Не заходит");
    ASSERT_TRUE(Soon([] { return !ProblemReport::Pending(); }));
    driver.Wait(5);
    const auto heard = way.Heard();
    for (auto* told : {"/api/wallet/sync", "Не заходит"})
        EXPECT_TRUE(Engine::Strings::Contains(heard, told)) << told;
    for (auto& id : {Net::DeviceId(), Net::Hw()})
        EXPECT_FALSE(!id.empty() && Engine::Strings::Contains(heard, id)) << id;
    EXPECT_EQ(server.Data().Find("SELECT hw FROM accounts WHERE id = ?", player).Text(0), Net::Hw())
        << "the server knows it all the same";
}

// The server has given it away, and his phone hears something else.
TEST_F(Overheard, NobodyOnTheWayMakesHisMoneyVanish) {
    const int64_t money = Game::Money();
    way.AnswerOtherwise("/api/inbox/claim");
    Post("money", "Подарок", 5000);
    NetGame::PollInbox();
    ASSERT_TRUE(Soon([&] { return way.forgeries > 0; }));
    way.AnswerOtherwise("");
    EXPECT_TRUE(Soon([&] { return Game::Money() == money + 5000; })) << Game::Money() - money;
}
