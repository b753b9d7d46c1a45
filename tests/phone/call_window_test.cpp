// What a call shows while its player does something else. With SHOTS=DIR in the environment it leaves
// pictures there.
#include "UI/Voice/CallWindow.h"
#include "phone_in_hand.h"

namespace {

struct AnyCall : CallWindow {
    AnyCall()
        : CallWindow({.header = "Звонок",
                      .pillIcon = Ic::Handset,
                      .pillWidth = 96,
                      .pillText = 14,
                      .buttonText = 12,
                      .buttonTextWidth = 100,
                      .askEvery = 4}) {
        // The call starts at once and already as a pill. This has to happen in the body: by then
        // live is true, and virtual calls reach the overrides below, which the base's own
        // constructor could not do.
        Begin();
        Minimize(true);
    }
    bool Live() const override { return live; }
    bool Ringing() const override { return false; }
    void HangUp() override { Close(false); }
    void Resync() override {}
    std::string Status() const override { return "Разговор"; }
    std::string PillText() const override { return "1:07"; }
    bool OthersSpeak() const override { return true; }
    void Build(ObjectArg) override {}
    void Ended() override { live = false; }
    bool live = true;
};

class CallPill : public PhoneInHand {
  protected:
    void Pass(double seconds) {
        // The call and the phone advance by the same small step, so neither runs ahead of the
        // other: Pass(1) is about twenty steps.
        for (; seconds > 0; seconds -= 0.05) call->Tick(0.05f), driver.Wait(0.05);
    }
    void Shot(const std::string& name) {
        if (auto* folder = std::getenv("SHOTS")) driver.Shot(std::string(folder) + "/" + name + ".png");
    }
    // Each test makes its own before the first Pass, which uses it unchecked.
    std::unique_ptr<AnyCall> call;
};

TEST_F(CallPill, MakesRoomForBannersAndComesBack) {
    call = std::make_unique<AnyCall>();
    Game::S->muted.clear();
    // The locked round comes first because nothing locks the phone again after Unlock.
    for (const bool locked : {true, false}) {
        SCOPED_TRACE(locked);
        if (!locked) Unlock();
        Pass(0.5);
        EXPECT_TRUE(Named("CallPill"));
        Game::Notify(AppId::Garage, "Ремонт окончен", "Машина ждёт в гараже: заберите её, когда захотите");
        Pass(0.15);
        Shot(locked ? "pill_yields_locked" : "pill_yields");
        Pass(1);
        EXPECT_FALSE(Named("CallPill")) << "the banner lies there";
        Shot(locked ? "pill_gone_locked" : "pill_gone");
        // Long enough for the banner to leave. The next round, or the tap after the loop, then
        // finds the pill only if it has come back.
        Pass(4);
    }
    driver.TapName("CallPill");
    EXPECT_TRUE(call->Covers());
    call->HangUp();
}

}  // namespace
