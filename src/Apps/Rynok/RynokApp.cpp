/*
 * Holds the plate market's colours, its polled answer and the showcase choice, and leads each tab
 * to its page. Build stops at the offline notice when there is no connection. The small helpers
 * for ownership, income and tier names read the lot or the last answer, so the pages share one
 * reckoning.
 */
#include "Apps/Rynok/RynokApp.h"

#include "Game/Plates/Plates.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Session.h"
#include "UI/Lux.h"
#include "UI/Online/NetUi.h"

using namespace Engine;

static ::Theme Colors() {
    auto theme = ::Theme::Make("#2DD4BF", "#0F766E", "#042F2E", "#050B0A", "#0F1715");
    theme.accent2 = U::Hex("#5EEAD4");
    return theme;
}
const Theme RynokApp::th = Colors();
const Color RynokApp::Teal = U::Hex("#2DD4BF"), RynokApp::Card = U::Hex("#0F1715"),
            RynokApp::Sub = U::Hex("#7C8B87"), RynokApp::Txt = U::Hex("#EEF5F3");

Answer<NRynokRes> RynokApp::market{"/api/rynok", {.every = 10}};
Game::OfPlayer<RynokApp::Choice> RynokApp::choice;

void RynokApp::Build(Ui& ui) {
    if (NetUi::Offline(ui)) return;
    Tab == 0 ? Showcase(ui) : Tab == 1 ? SellTab(ui) : MineTab(ui);
}

// Without a signed-in player the id compared is 0.
bool RynokApp::Mine(const NPlateLot& lot) { return lot.seller == (Net::Me ? Net::Me->id : 0); }
// Multiplied before dividing, and the fee is rounded down in the seller's favour: 5% of 999 is 49,
// which leaves 950.
int64_t RynokApp::Income(const NPlateLot& lot) { return lot.price - lot.price * FeePct() / 100; }
// A tier outside 0 to 4 takes the nearest name.
std::string RynokApp::TierName(int32_t tier) { return Data::At(Plates::TierNames(), std::clamp(tier, 0, 4)); }

Ref<Image> RynokApp::Pill(ObjectArg p, const std::string& text, bool bright, float radius, int size,
                          Action tap) {
    auto button = bright ? Lux::Grad(p, U::Hex("#5EEAD4"), U::Hex("#14B8A6"), radius, "Buy")
                         : U::Img(p, White.WithAlpha(0.08f), radius, "Buy");
    U::Stretch(
        U::TxtW(button, text, size, bright ? U::Hex("#042F2E") : Txt, Align::MiddleCenter, U::Wt::Bold));
    U::Clickable(button, std::move(tap));
    return button;
}
