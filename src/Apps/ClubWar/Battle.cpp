// The tab of the battle.
#include "Apps/ClubWar/ClubWarApp.h"
#include "UI/Kit/ToCome.h"

void ClubWarApp::Battle(Ui& ui, const NWarView& war) {
    if (war.phase == NWarView::Announced || war.phase == NWarView::Running) {
        auto card = Panel(ui.Root, 64, "Now", true);
        auto badge = IconCircle(card, Ic::Fire, Red, 40);
        U::Place(badge, 0, 0.5f, 14, 0, 40, 40);
        const auto text =
            "Битва за " + war.cityName + ": [" + Esc(war.a.tag) + "] против [" + Esc(war.b.tag) + "]";
        U::Stretch(Fit(card, text, 10, 13, Engine::White, U::Wt::Bold), 66, 8, 14, 8);
        ToCome(ui, "Арена битвы");
        return Declare(ui, war);
    }
    if (war.phase == NWarView::Over) Result(ui, war);
    NextCard(ui, war);
    Declare(ui, war);
    Rules(ui);
}
