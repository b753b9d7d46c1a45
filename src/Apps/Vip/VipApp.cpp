/*
 * Dresses the VIP page in gold, with a theme and a glow of its own, and leaves the content to
 * VipUi; the subtitle follows Net::IsVip.
 */
#include "Apps/Vip/VipApp.h"

#include "Core/Art.h"
#include "Net/Sync/Social.h"
#include "UI/Shows/VipUi.h"

std::string VipApp::Subtitle() const { return Net::IsVip() ? "Статус активен" : "Привилегии и бонусы"; }

const Theme& VipApp::Theme() const {
    // Static, because a reference is returned: the theme is made on the first call and then stays.
    static const auto theme = ::Theme::Make("#FFC93C", "#2A2108", "#0B0802", "#0A0805", "#1A160C");
    return theme;
}

void VipApp::Backdrop(ObjectRef bg) {
    auto glow = U::Sprite(bg, Art::Glow(), VipUi::Gold.WithAlpha(0.18f), "Top", false);
    U::Place(glow, 0.5f, 1, 0, 200, 700, 600);
}

void VipApp::Build(Ui& ui) { VipUi::Content(ui); }
