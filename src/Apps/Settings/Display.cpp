// The display and the battery.
#include <algorithm>

#include "Apps/Settings/SettingsApp.h"
#include "Core/Art.h"
#include "Engine/Device.h"
#include "Engine/Prefs.h"
#include "Game/Model.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

constexpr float Darkest = 0.25f;  // so that the way back stays readable
constexpr float LowBattery = 0.2f;
constexpr Color Violet = U::Hex("#6366F1"), Green = U::Hex("#22C55E");

// What the battery page blames, in percent; the longest bar is nearly full.
struct Usage {
    AppId app;
    int percent;
};
// Fixed numbers, not measurements; they add up to 100, so a change to one needs a change to
// another.
constexpr Usage usage[] = {{AppId::Auction, 31}, {AppId::Garage, 22}, {AppId::Bank, 14},
                           {AppId::Jobs, 12},    {AppId::Gos, 11},    {AppId::Market, 10}};
constexpr float FullBar = 35;

// The setting is written before ApplyFrameRate is called, so that the new rate can follow from it.
void SaveBattery(bool on) {
    Prefs::Set("vendaro_fps60", on ? 1 : 0);
    Prefs::SaveSoon();
    Phone::ApplyFrameRate();
}

void RefreshRate(Ui& ui) {
    // A screen of 60 Hz or less gets the plain description; anything faster is named with its own
    // rate.
    const int hz = Phone::MaxHz();
    ui.Section("Частота обновления");
    auto list = ui.List();
    list.Item(Ic::Bolt, Green, "ProMotion",
              hz <= 60 ? "Экран этого телефона: 60 Гц"
                       : "До " + std::to_string(hz) + " Гц — плавная прокрутка и анимации",
              std::to_string(Phone::FullRate()) + " FPS", {});
    list.Toggle(Ic::Battery, U::Hex("#F59E0B"), "Экономия заряда", "Ограничить игру 60 FPS",
                Prefs::Number("vendaro_fps60") == 1, [ui](bool on) {
                    // The refresh draws the list anew, with the FPS figure above the switch.
                    SaveBattery(on);
                    ui.Refresh();
                });
}

void UsageRow(Ui list, const Usage& entry) {
    Ui row = list.In(list.Row(48, 12));
    row.Icon(Art::AppIcon(entry.app), 30);
    auto column = U::New("Column", row.Root);
    U::VL(column, 4, 0, 0, 0, 0, Align::MiddleLeft);
    // The column takes the width left between the icon and the fixed 44 of the percentage, so the
    // bars of all rows have the same length.
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    Ui texts = row.In(column);
    texts.W(AppTitle(entry.app), 14, U::Wt::Medium);
    // Measured against 35 and not 100, or the bars would all be short: 31 percent fills about 0.89
    // of the bar, 10 percent about 0.29.
    texts.Bar(static_cast<float>(entry.percent) / FullBar, Art::AppColor(entry.app), 5);
    row.Fixed(std::to_string(entry.percent) + "%", 14, row.T.sub, 44, Align::MiddleRight);
}

}  // namespace

void SettingsApp::Display(Ui& ui) {
    ui.Section("Яркость");
    // The limit applies to the stored value: a slider drawn down to 0.1 leaves the brightness at
    // 0.25.
    ui.In(ui.Card()).Slider(
        Game::S->brightness, [](float value) { Game::S->brightness = std::max(value, Darkest); }, Ic::Moon,
        Ic::Sun);

    ui.Section("Оформление");
    auto list = ui.List();
    list.Item(Ic::Moon, Violet, "Тёмная тема", "Всегда включена", "", {});
    list.Item(Ic::Text, Violet, "Шрифт", "Inter", "", {});
    RefreshRate(ui);
}

void SettingsApp::BatteryPage(Ui& ui) {
    const float level = Battery();
    Ui card = ui.In(ui.Card());
    Ui row = card.In(card.Row(90, 16));
    // Red starts below 0.2; a level of exactly 0.2 is still green.
    auto ring = row.Ring(level, level < LowBattery ? U::Hex("#EF4444") : Green, 84);
    // The text goes into the ring's parent and fills it, which puts the figure in the middle of
    // the ring.
    U::Stretch(
        U::TxtW(ring->object().Parent(), BatteryPercent(), 18, ui.T.text, Align::MiddleCenter, U::Wt::Bold));
    row.TwoLine("Уровень заряда", Device::Charging() ? "Заряжается" : "От аккумулятора", 17);

    ui.Section("Использование приложениями");
    auto list = ui.List();
    for (auto& entry : usage) UsageRow(list.Custom(), entry);
}
