// What every page begins with: how much the police want the player, and what he is at.
#include <cmath>

#include "Apps/Crime/CrimeApp.h"
#include "Core/Art.h"
#include "Game/Fmt.h"
#include "Game/Street/Crimes.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "UI/Kit/LiveText.h"
#include "UI/Lux/LuxEffects.h"
#include "UI/Phone.h"
#include "UI/Street/ChaseGame.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = CrimeApp;

// One step of police attention with the words and the colour that go with it.
struct Mood {
    float above;  // this much attention
    Color color;
    const char *caption, *title, *text;
};
const Mood& MoodNow() {
    // Sorted from high to low, as the first step that lies strictly below the heat wins. A heat of
    // 60.5 takes the first, exactly 60 the second and exactly 30 the last. With -1 as its limit
    // the last also takes a heat of 0.
    static constexpr Mood moods[] = {
        {60, App::Red, "Розыск · вас ищут", "Вас ищут", "Лучше залечь на дно."},
        {30, App::Amber, "Розыск · под наблюдением", "Участковый интересуется",
         "Осторожнее со сбытом и взносами."},
        {-1, App::Green, "Розыск · чисто", "Чисто", "Можно работать."},
    };
    for (auto& mood : moods)
        if (Game::S->heat > mood.above) return mood;
    // Reached only if no limit lies below the heat, so the function always has a mood to return.
    return moods[2];
}

// The same limit as that of the highest mood. If one is moved, the other has to follow, or the
// crimson metal and the red text will part.
bool Hot() { return Game::S->heat > 60; }
const LuxMetal& HeatMetal() { return Hot() ? LuxMetal::Crimson : App::M; }

// Puts one light at each upper corner: side 0 is shifted by -110 and side 1 by +110. Both are
// created with an alpha of 0 and handed to the siren along with the highest brightness, which is
// greater when Hot.
void PoliceLights(ObjectRef deco) {
    auto light = [&](float side, Color color) {
        auto glow = U::Sprite(deco, Art::Glow(), color, "Light", false);
        U::Place(glow, side, 1, side > 0 ? 110.0f : -110.0f, 90, 300, 200);  // its middle near the corner
        return glow;
    };
    auto siren = deco->Add<LuxSiren>();
    siren->red = light(0, {1, 0.15f, 0.2f, 0});
    siren->blue = light(1, {0.2f, 0.45f, 1, 0});
    siren->max = Hot() ? 0.55f : 0.32f;
}

void Gauge(Ui& row, Color color) {
    auto rim = Lux::Metal(row.Root, HeatMetal(), 37, "Gauge");
    U::LE(rim, {.h = 74, .w = 74, .flexW = 0});
    U::Stretch(Lux::Grad(rim, U::Hex("#141A10"), U::Hex("#050604"), 35.5f, "Core"), 1.5f, 1.5f, 1.5f, 1.5f);
    row.Ring(Game::S->heat / 100, color, 60, rim);
    // The ring takes the heat as a fraction, while the number is rounded to whole percent. In the
    // default rounding mode halves go to the even neighbour: 36.5 shows 36 and 37.5 shows 38.
    const auto percent = static_cast<int>(std::nearbyint(Game::S->heat));
    U::Stretch(U::TxtW(rim, std::to_string(percent) + "%", 15, White, Align::MiddleCenter, U::Wt::Bold));
}

void Resting(Ui& ui) {
    Ui card = App::Box(ui, 0.85f, LuxMetal::Copper, 14, 6);
    Ui row = card.In(card.Row(-1, 12));
    Lux::EmblemLE(row.Root, LuxMetal::Copper, Ic::Timer, 42, 1, App::Amber);
    auto lines = row.TwoLine("Залегли на дно", " ", 15, White, Lux::Dim);
    card.W("После каждой ходки нужно 5 минут переждать — так меньше внимания полиции.", 12, U::Wt::Regular,
           Lux::Dim);
    // The second of the two lines, created above with a mere space. It is found as the last child,
    // so nothing may be added to these lines before this point.
    auto text = lines->Child(lines->ChildCount() - 1)->Get<Text>();
    card.Root->Add<LiveText>()->fn = [text] {
        const double left = Game::S->crimeCdUntil - Game::Now();
        text->SetText(left > 0 ? "Следующее дело через " + Fmt::Timer(left) : "Можно на дело");
        // When the time is up the page is built again, and Heat then no longer chooses this card.
        if (left <= 0) Phone::I->RefreshNow();
    };
}

// Needs a crime under way, as its index is used to look up the table; Heat calls it only for an
// index of 0 or more.
void AtWork(Ui& ui) {
    const int32_t index = Game::S->crime;
    const auto& crime = Data::At(Game::Crimes(), index);
    Ui card = App::Box(ui, 0.9f, LuxMetal::Crimson);
    const bool noticed = Game::Fleeing();
    Ui row = App::Head(card, {"crime_" + std::to_string(index), crime.icon, App::Red, 46},
                       "На деле: " + crime.name, noticed ? "Вас заметили — погоня!" : "Не отвлекайтесь…");
    row.Root->Child(0)->Add<LuxBreath>();
    if (noticed)
        Lux::WideButton(card, "К погоне", LuxMetal::Crimson, [] { ChaseGame::Open(); },
                        {.icon = Ic::Route, .h = 46});
    else
        Widgets::BusyProgress(card, Game::S->crimeUntil - crime.seconds, Game::S->crimeUntil, "Дело");
}

}  // namespace

void CrimeApp::Heat(Ui& ui) {
    const auto& mood = MoodNow();
    auto panel =
        Lux::Panel(ui, HeatMetal(), U::Hex("#121A0C"), U::Hex("#040503"), mood.color.WithAlpha(0.13f), 16, 8);
    Lux::Lines(panel.deco, 3, {0.7f, 1, 0.5f, 0.03f});
    // The lights come on well before the metal turns crimson: at a heat of 40 the siren already
    // runs, with the weaker 0.32, on a panel that still has its usual metal.
    if (Game::S->heat >= 35) PoliceLights(panel.deco);
    Lux::T(panel.Root, Lux::Track(mood.caption), 9, mood.color, Align::MiddleCenter, U::Wt::SemiBold);
    Ui row = panel.In(panel.Row(-1, 14));
    Gauge(row, mood.color);
    row.TwoLine(mood.title, mood.text, 18, White, Lux::Dim);
    panel.W(
        "Розыск растёт с каждым делом, сбытом и подозрительным взносом в банк и спадает медленно (≈0,5% в "
        "минуту). От 35% приходят с обысками, от 85% на дело не выйти.",
        12, U::Wt::Regular, White.WithAlpha(0.5f), Align::MiddleCenter);

    // A crime under way comes before the rest after it, so at most one of the two cards is drawn.
    // A negative index means that none is under way.
    if (Game::S->crime >= 0)
        AtWork(ui);
    else if (Game::S->crimeCdUntil > Game::Now())
        Resting(ui);
}
