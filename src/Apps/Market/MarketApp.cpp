/*
 * Gives the marketplace its frame: it sends each tab to the code that draws it, paints the
 * backdrop and draws the player's own profile. Build hands over to MarketOnline for the other
 * tabs, while the profile waits here for the server's answer. Install stands apart from drawing
 * and hooks the inbox event.
 */
#include "Apps/Market/MarketApp.h"

#include "Apps/Market/MarketOnline.h"
#include "Core/Art.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"

using namespace Engine;

MarketApp* MarketApp::I = nullptr;
// Th lives in another source file and may be constructed later than this line is reached; binding
// a reference takes just its address, so the order does not matter.
const Theme& MarketApp::th = MarketOnline::Th;

// Whoever is given something may have sold his car: it leaves the page at once.
void MarketApp::Install() {
    Net::On("inbox", [](const NEvt&) { MarketOnline::mine.Expire(); });
}

void MarketApp::OpenNote(const std::string& title, const std::string& text) {
    AppBase::OpenNote(title, text);
    if (Phone::CurrentApp() == Id()) TgChat::OpenNoted(Id(), title, text);  // in the lessons it stays closed
}

int MarketApp::Badge() const {
    return static_cast<int>(std::ranges::count_if(Game::S->offers, [](auto& offer) { return !offer->read; }));
}

void MarketApp::Build(Ui& ui) {
    // The numbers follow the order of Tabs and TabIcons; 0 and whatever is not named here fall
    // through to the feed.
    if (Tab == 1) return MarketOnline::Mine(ui);
    if (Tab == 2) return MarketOnline::Deals(ui);
    if (Tab == 3) return Profile(ui);
    MarketOnline::Feed(ui);
}

void MarketApp::Backdrop(ObjectRef bg) {
    auto glow = [&](Color color, float ax, float ay, Vec2 at, Vec2 size) {
        U::Place(U::Sprite(bg, Art::Glow(), color, "Glow", false), ax, ay, at.x, at.y, size.x, size.y);
    };
    U::Stretch(Lux::Grad(bg, U::Hex("#0B1426"), U::Hex("#020408"), 0, "Back"));
    glow({0.55f, 0.75f, 1, 0.1f}, 0.5f, 1, {80, -30}, {760, 560});
    glow({0.35f, 0.45f, 1, 0.05f}, 0, 0.2f, {40, 0}, {600, 520});
    Lux::Grid(bg, 40, {0.6f, 0.8f, 1, 0.018f});
    U::Stretch(Lux::Grad(bg, U::A(Black, 0), U::A(Black, 0.6f), 0, "Vignette"));
}

void MarketApp::Profile(Ui& ui) {
    if (NetUi::Offline(ui)) return;
    // Static, so that the answer outlives this call and the next build of the tab finds it again.
    static Answer<NPlayerRes> himself;
    const auto me = himself.Await(ui, "/api/players/" + std::to_string(Net::Me->id));
    if (!me || !me->player) return;
    Lux::WideButton(ui, "История сделок", MarketOnline::M,
                    [ui] { ui.Push("История сделок", MarketOnline::HistoryPage); },
                    {.icon = Ic::History, .solid = false, .h = 46, .textSize = 14});
    NetUi::ProfileView(ui, me);
}
