/*
 * Adjusts the app's music each frame: it fades in while wanted and out when the player leaves,
 * switches it off or other sound takes over.
 */
#include "Apps/Cases/CaseMusic.h"

#include "Apps/Cases/CaseOpening.h"
#include "Engine/Prefs.h"
#include "Game/Model.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"

using namespace Engine;

static Ref<CaseMusic> inst;

bool CaseMusic::Enabled() { return Prefs::Number("cases_music", 1) == 1; }
void CaseMusic::SetEnabled(bool enabled) {
    Prefs::Set("cases_music", enabled ? 1 : 0);
    Prefs::Save();
}

void CaseMusic::Ensure() {
    if (!inst) inst = Phone::I->object().Add<CaseMusic>();
}
bool CaseMusic::Playing() { return inst && inst->Audible(); }

void CaseMusic::OnUpdate() {
    const bool wanted =
        Enabled() && Phone::CurrentApp() == AppId::Cases && (!Game::S || Game::S->sound) && !OthersPlay();
    // The track is loaded when first wanted, and once only.
    if (wanted && !std::exchange(loaded_, true)) Load("cases_1");
    const float target = wanted ? (CaseOpening::Active() ? 0.45f : 0.8f) : 0;
    // Getting louder uses 0.7, getting quieter 1.4.
    FadeTo(target * PhoneHooks::MusicDuck(), target > volume_ ? 0.7f : 1.4f);
}
