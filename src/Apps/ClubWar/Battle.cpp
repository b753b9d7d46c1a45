// The tab of the battle.
#include "Apps/ClubWar/Arena.h"

// Controls needs both a running war and a fighter; fighters of an announced war get Spectator too.
// Any phase besides Running and Announced leads to NextCard.
void ClubWarApp::Battle(Ui& ui, const NWarView& war) {
    const bool running = war.phase == NWarView::Running;
    if (running || war.phase == NWarView::Announced) {
        Arena::Add(ui, war);
        HostCard(ui);
        running&& war.mySide > 0 ? Controls(ui, war) : Spectator(ui, war);
        Log(ui, war);
        Tops(ui, war);
    } else {
        if (war.phase == NWarView::Over) Result(ui, war);
        NextCard(ui, war);
    }
    Declare(ui, war);
    if (!running) Rules(ui);
}
