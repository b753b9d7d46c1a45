#include "Apps/Rynok/RynokApp.h"

#include "Engine/Clock.h"
#include "Game/Plates/Plates.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Session.h"
#include "UI/Lux.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;

static ::Theme Colors() {
    auto theme = ::Theme::Make("#2DD4BF", "#0F766E", "#042F2E", "#050B0A", "#0F1715");
    theme.accent2 = U::Hex("#5EEAD4");
    return theme;
}
const Theme RynokApp::th = Colors();
const Color RynokApp::Teal = U::Hex("#2DD4BF"), RynokApp::Card = U::Hex("#0F1715"),
            RynokApp::Sub = U::Hex("#7C8B87"), RynokApp::Txt = U::Hex("#EEF5F3");

Net::Reply<NRynokRes> RynokApp::data;
int32_t RynokApp::sort = 0, RynokApp::tierF = 0, RynokApp::page = 0, RynokApp::turnDir = 0;

namespace {

constexpr float Pause = 10;  // seconds between requests

float loadedAt = -99;
bool loading = false;
int32_t newest = 0, asked = 0;  // of the requests: an older answer does not replace a newer one
Game::SameRecord owner;         // the reply says what is whose

}  // namespace

void RynokApp::Build(Ui& ui) {
    if (NetUi::Offline(ui)) return;
    Load(false);
    Tab == 0 ? Showcase(ui) : Tab == 1 ? SellTab(ui) : MineTab(ui);
}

void RynokApp::Load(bool force) {
    if (!owner) {
        owner = {};
        data = nullptr;
        loading = false;
        force = true;
    }
    if (loading || (!force && Clock::Real() - loadedAt < Pause)) return;
    loading = true;
    loadedAt = Clock::Real();
    Net::Get<NRynokRes>("/api/rynok", [same = Game::SameRecord(), number = ++asked](auto reply) {
        if (!same) return;
        loading = false;
        if (!reply->ok || number < newest) return;
        if (Net::Fresh(data, reply) && Phone::CurrentApp() == AppId::Rynok) Phone::I->MarkDirty();
    });
}

void RynokApp::Take(const Net::Reply<NRynokRes>& reply) {
    data = reply;
    newest = ++asked;
}

bool RynokApp::Mine(const NPlateLot& lot) { return lot.seller == (Net::Me ? Net::Me->id : 0); }
int64_t RynokApp::Income(const NPlateLot& lot) { return lot.price - lot.price * FeePct() / 100; }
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
