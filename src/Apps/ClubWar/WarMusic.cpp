/*
 * Keeps one player of music on the phone and decides anew on each update whether it should be
 * heard, fading towards silence when any condition fails.
 */
#include "Apps/ClubWar/WarMusic.h"

#include "Apps/ClubWar/Arena.h"
#include "Engine/Prefs.h"
#include "Game/Model.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"

using namespace Engine;

static Ref<WarMusic> inst;

bool WarMusic::Enabled() { return Prefs::Number("war_music", 1) == 1; }
void WarMusic::SetEnabled(bool enabled) {
    Prefs::Set("war_music", enabled ? 1 : 0);
    Prefs::Save();
}

void WarMusic::Ensure() {
    if (!inst) inst = Phone::I->object().Add<WarMusic>();
}
bool WarMusic::Playing() { return inst && inst->Audible(); }

void WarMusic::OnUpdate() {
    // Without a game state the sound counts as on.
    const bool wanted = Arena::Seen() && Phone::CurrentApp() == AppId::ClubWar &&
                        Phone::I->OpenSheets().empty() && Enabled() && (!Game::S || Game::S->sound) &&
                        !OthersPlay();
    // Loaded once, when first wanted, so nobody who stays away from the arena loads it.
    if (wanted && !std::exchange(loaded_, true)) Load("war_main");
    const float target = wanted ? PhoneHooks::MusicDuck() * 0.8f : 0;
    FadeTo(target, target > volume_ ? 0.6f : 1.2f);
}
