/*
 * Runs the support desk's screen: opening it refreshes who is looking and expires the forum and
 * his own tickets, and each build draws the page of the current tab. Offline, a build stops before
 * the account or a page is touched. The backdrop is separate from both: a gradient, three glows
 * over it and a faint grid on top.
 */
#include "Apps/Qel/QelApp.h"

#include "Apps/Qel/Desk.h"
#include "Apps/Qel/Hub.h"
#include "Core/Art.h"
#include "UI/Lux/LuxEffects.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/StaffRights.h"

using namespace Engine;

void QelApp::OnOpen() {
    QelUi::LoadMe(true);
    QelUi::forum.Expire();
    QelUi::mine.Expire();
}

void QelApp::Build(Ui& ui) {
    if (NetUi::Offline(ui)) return;
    QelUi::LoadMe(false);
    // Indexed by Tab, so the order must match the Tabs enum and the lists of titles and icons.
    constexpr void (*pages[])(Ui&) = {QelUi::Forum, QelUi::Mine, QelUi::New, QelUi::Staff};
    pages[Tab](ui);
}

namespace {

// A light of the sky that breathes slowly
void Light(ObjectArg background, const char* name, Color color, Vec2 anchor, Vec2 place, Vec2 size,
           float amount, float speed) {
    auto light = U::Sprite(background, Art::Glow(), color, name, false);
    U::Place(light, anchor.x, anchor.y, place.x, place.y, size.x, size.y);
    // Zero speed means a still light, as for Aurora3.
    if (speed <= 0) return;
    auto breath = light->object().Add<LuxBreath>();
    breath->amount = amount;
    breath->speed = speed;
}

}  // namespace

void QelApp::Backdrop(ObjectRef background) {
    U::Stretch(
        U::Sprite(background, Art::Gradient(U::Hex("#0B0C15"), U::Hex("#030307")), White, "Back", false));
    Light(background, "Aurora1", U::A(QelUi::Au1, 0.17f), {0, 1}, {-150, 60}, {680, 540}, 0.05f, 1.3f);
    Light(background, "Aurora2", U::A(QelUi::Au3, 0.09f), {1, 1}, {170, -140}, {580, 500}, 0.06f, 0.8f);
    Light(background, "Aurora3", U::A(QelUi::Au2, 0.07f), {0.5f, 0}, {0, -180}, {780, 540}, 0, 0);
    Lux::Grid(U::Stretch(U::New("GridBg", background)), 36, U::A(White, 0.013f));
}
