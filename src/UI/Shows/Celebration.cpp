/*
 * Carries great wins both ways. The Jackpot hook turns the player's own into a request that Report
 * sends to the server after a delay. Messages from the global channel go to Live, which drops
 * those without an effect, too old or too close together, and lights a Salute for the others. The
 * Banner hangs on the fireworks object and reads its time from it, so the two move and end
 * together.
 */
#include "UI/Shows/Celebration.h"

#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Hooks.h"
#include "Game/Player/Life.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Events.h"
#include "Net/Link/Runner.h"
#include "Net/Link/Session.h"
#include "UI/Chat/TgChat.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/VGradient.h"
#include "UI/Motion/Ease.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Shows/FireworksFx.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace Celebration {
namespace {

constexpr Color Ink = U::Hex("#1A1206");
constexpr double Latest = 90;        // seconds: what comes later was no surprise to anybody
constexpr double Between = 1.5;      // from one salute to the next
constexpr double UntilTheCar = 4.5;  // a container's car has come out by then

// Far enough back for the first salute to pass the pause test, even right after the start.
double lastAt = -99;

// Who has won what. It slides in from above and goes with the fireworks.
class Banner : public Component {
  public:
    void Tell(const NMsg& m, Ref<FireworksFx> fireworks);
    void OnUpdate() override { Place(); }

  private:
    void Line(std::string_view text, int size, float alpha, U::Wt weight, float from, float to, float anchor);
    void Place();
    // The banner's clock: Place takes the time and the total length from here, and does nothing
    // once it is gone.
    Ref<FireworksFx> fireworks_;
    Ref<Group> group_;
};

void Banner::Line(std::string_view text, int size, float alpha, U::Wt weight, float from, float to,
                  float anchor) {
    auto line = Ellipsis::Line(object(), text, size, Ink.WithAlpha(alpha), weight);
    line->object().rect.SetAnchors({0, anchor}, {1, anchor});
    // The avatar ends at 14 + 56 = 70, so the text begins 12 units after it.
    line->object().rect.SetOffsets({82, from}, {-12, to});
}

void Banner::Tell(const NMsg& m, Ref<FireworksFx> fireworks) {
    fireworks_ = fireworks;
    group_ = object().Add<Group>();
    auto avatar = U::Place(U::New("Ava", object()), 0, 0.5f, 14, 0, 56, 56);
    // Three units wider than the avatar on each side, 62 in all; the radius of 31 makes that a
    // circle.
    U::Stretch(U::Img(avatar, Ink, 31, "Ring"), -3, -3, -3, -3);
    Widgets::AvatarInto(avatar, m.avatar, m.cp, 56);
    NetUi::PhotoFor(avatar, m.cr, 56, m.photo);
    Line(Kicker(m.fx), 11, 0.75f, U::Wt::Bold, -26, -10, 1);
    Line(Strings::Literal(m.cp) + " " + Action(m), 15, 1, U::Wt::Bold, -8, 12, 0.5f);
    Line(Strings::Literal(m.cs), 12, 0.8f, U::Wt::SemiBold, 10, 28, 0);
    U::Clickable(object(), [fireworks] {
        if (Game::Jailed()) return;
        // The banner is a child of the fireworks and goes with them. This comes before the
        // tutorial check, so the tap clears the screen even if the chat is then refused.
        if (fireworks) fireworks->object().Destroy();
        if (PhoneHooks::TutorialBlocks(AppId::Chat)) return PhoneHooks::TutorialRefusal();
        TgChat::Open("global", "Общий чат");
    });
    // Sets the starting position and alpha at once, without waiting for the first update.
    Place();
}

void Banner::Place() {
    if (!fireworks_) return;
    // The slide ends after half a second. The clamp cuts off the overshoot of OutBack, so the
    // banner stops at its place and doesn't dip below it.
    const float t = fireworks_->Time(), down = Clamp01(Ease::OutBack(Clamp01(2 * t), 1.70158f));
    object().rect.SetPosition({0, 140 * (1 - down) - (Phone::I->StatusH + 6)});
    // The smaller of two ramps: in over the first 0.15 s, out over the last 0.6 s of the
    // fireworks.
    group_->SetAlpha(std::min(Clamp01(t / 0.15f), Clamp01((fireworks_->Total - t) / 0.6f)));
}

void Salute(const NMsg& m) {
    const bool vip = m.fx == "vip";
    auto fireworks = FireworksFx::Over(Phone::I->TopLayer(), "Salute");
    // The remainder fits an int32_t however large the id grows: 1234567 gives 34567.
    fireworks->Salute(static_cast<int32_t>(m.id % 100'000), vip ? 9 : 8, vip);
    auto picture = U::Img(fireworks->object(), White, 24, "Banner");
    VGradient::On(picture, U::Hex(vip ? "#FDE68A" : "#FCD34D"), U::Hex(vip ? "#D4A017" : "#F59E0B"));
    // Leaves 12 units on either side, up to a width of 398: 390 gives 366, while 500 gives 398.
    const float width = std::min(fireworks->object().rect.Width() - 24, 398.0f);
    U::Place(picture, 0.5f, 1, 0, 0, width, 84)->Add<Banner>()->Tell(m, fireworks);
}

}  // namespace

void PrepareSounds();  // CelebrationSounds.cpp

void Live(const NMsg& m) {
    if (m.fx.empty() || !Phone::I || !Game::S || !Game::S->registered) return;
    // The difference counts in both directions, so a message dated well ahead of the game's clock
    // is dropped as well.
    if (std::abs(Game::Now() - static_cast<double>(m.time)) > Latest) return;
    if (Clock::Now() - lastAt < Between) return;
    // Set only for a message that passes, so those turned away don't prolong the pause. They are
    // dropped, not kept for later.
    lastAt = Clock::Now();
    Salute(m);
}

void Report(NCelebrateReq win, double delay) {
    // Tested when the win happens, not when the delay is over; a win without a connection isn't
    // kept for later.
    if (!Net::Ready()) return;
    // The request moves into the callback, since the caller's data may be gone by the time it is
    // sent.
    Net::After(delay, [win = std::move(win)] { Net::Post<NRes>("/api/celebrate", win, [](auto) {}); });
}

void Install() {
    Net::LoggedIn.Add(PrepareSounds);
    Net::NewMessage.Add([](const NMsg& m) {
        if (m.channel == "global") Live(m);
    });
    Hooks::Jackpot = [](const Car& car, const std::string& origin) {
        Report({.kind = "box",
                .origin = origin,
                .model = car.model,
                .year = car.year,
                .color = car.color,
                .value = Game::Value(car),
                .paid = car.paid},
               UntilTheCar);
    };
}

}  // namespace Celebration
