// The strip at the top of the screen: clock, signal and battery. The same step dims the screen.
#include "Core/Art.h"
#include "Engine/Device.h"
#include "Game/Time/GameClock.h"
#include "UI/Kit/Ticker.h"
#include "UI/Phone/State.h"

using namespace Engine;

namespace {

constexpr float IconArea = 160;                       // at the right end, where a tap does nothing
constexpr float FillLeft = 0.08f, FillWidth = 0.72f;  // of the battery's outline
constexpr float UnknownBattery = 0.86f, LowBattery = 0.2f;
constexpr float DarkestVeil = 0.75f;

void ShowBattery(Ref<Image> fill) {
    float level = Device::Battery() < 0 ? UnknownBattery : Device::Battery();
    // The right anchor follows the level: at 0.5 it is 0.08 + 0.72 × 0.5 = 0.44, and a full
    // battery ends at 0.8.
    fill->object().rect.SetAnchors({FillLeft, 0.2f}, {FillLeft + FillWidth * level, 0.8f});
    fill->SetColor(level < LowBattery ? U::Hex("#EF4444") : White);
}

}  // namespace

void Phone::BuildStatusBar() {
    // Clearing first lets the strip be built again without doubling it.
    U::Clear(status);
    auto bar = U::TopStrip(U::New("StatusBar", status), 0, StatusH);
    // This text only stands until the ticker writes the game's time.
    auto clock = U::TxtW(bar, "9:41", 16, White, Align::MiddleCenter, U::Wt::SemiBold);
    U::Place(clock, 0, 0, 30, 7, 76, 32);
    auto signal = U::Sprite(bar, Art::Signal());
    U::Place(signal, 1, 0, -84, 16, 18, 12);
    auto plane = U::Sprite(bar, Icons::Get(Ic::Plane));
    U::Place(plane, 1, 0, -82, 14, 16, 16);
    auto wifi = U::Sprite(bar, Art::Wifi());
    U::Place(wifi, 1, 0, -61, 16, 17, 12);
    auto battery = U::Sprite(bar, Art::Battery());
    U::Place(battery, 1, 0, -26, 15, 27, 13);
    auto fill = U::Sprite(battery, Art::BatteryFill(), {}, "Fill", false);
    fill->SetMode(Image::Mode::Sliced);
    fill->SetMultiplier(3);
    U::Stretch(fill);

    auto touch = U::Img(bar, Clear, 0, "Tap");
    U::Stretch(touch, 0, 0, IconArea, 0);
    U::Clickable(
        touch,
        [] {
            // The centre opens only for a registered player whose phone is unlocked.
            if (Game::S && Game::S->registered && !I->IsLocked()) I->OpenCenter();
        },
        false);

    // Settings are polled here, so a change to airplane mode, Wi-Fi or brightness shows at the
    // next tick without anyone notifying the strip.
    bar->Add<Ticker>()->Set(1, [=, veil = brightness->Get<Image>()] {
        clock->SetText(Game::Clock());
        bool airplane = Game::S && Game::S->airplane;
        plane->object().SetActive(airplane);
        signal->object().SetActive(!airplane);
        // Without a loaded game the waves are shown, as airplane is false then too.
        const bool wireless = !Game::S || (!airplane && Game::S->wifi);
        wifi->object().SetActive(wireless);
        const float closer = wireless ? 0 : 22;  // no gap where the waves were
        U::Place(signal, 1, 0, -84 + closer, 16, 18, 12);
        U::Place(plane, 1, 0, -82 + closer, 14, 16, 16);
        ShowBattery(fill);
        // Brightness 0.4 gives a veil of 0.6 × 0.75 = 0.45. Even at zero it stops at 0.75, so the
        // screen remains readable enough to turn it up again.
        veil->SetColor(U::A(Black, Game::S ? (1 - Clamp01(Game::S->brightness)) * DarkestVeil : 0));
    });
}
