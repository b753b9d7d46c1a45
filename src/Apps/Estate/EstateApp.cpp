/*
 * Holds the shared state of the real estate app and connects its tabs to the server. Build waits
 * for the state of the chosen region and hands it to the tab that is open. Acts go through Act to
 * the server, and the reply replaces the cached state, so that the page shows the result without
 * another request. Server events and opening the app only mark the cached answers as outdated.
 */
#include "Apps/Estate/EstateApp.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Events.h"
#include "Net/Sync/Inbox.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;

const Theme EstateApp::th = ::Theme::Make("#F5B83D", "#3A2A0A", "#0B0804", "#060403", "#17120A");
const Color EstateApp::Gold = U::Hex("#F7C948"), EstateApp::Green = Signal::Green,
            EstateApp::Red = Signal::Red, EstateApp::Sky = U::Hex("#60A5FA"),
            EstateApp::Dim = U::Hex("#94A3B8"), EstateApp::Pink = U::Hex("#F472B6");
const std::vector<std::string> EstateApp::Sizes = {"Малый", "Средний", "Большой"};
const std::vector<std::string> EstateApp::ClassNames = {"C", "B", "A", "A+"};

Answer<NEstateRes> EstateApp::data{"", {.every = 15, .news = &Net::LiveVersion, .bridge = true}};
Answer<NEstateRes> EstateApp::market{"", {.every = 20}};
Game::OfPlayer<EstateApp::Choice> EstateApp::choice;

namespace {

using App = EstateApp;

std::string RouteOf(int32_t region) { return "/api/estate?region=" + std::to_string(region); }

// The reply to an act may bring the offers of the home region: those that the player looks at stay.
void KeepOffers(NEstateRes& reply) {
    const auto before = App::data.Last();
    if (!before || before->region != App::RegionToBuyIn()) return;
    reply.region = before->region;
    reply.offers = before->offers;
}

void Answered(const App::StatePtr& reply) {
    // After a refusal the cached state may be wrong, so both answers are to be fetched again.
    if (!reply->ok) {
        App::data.Expire();
        App::market.Expire();
        return;
    }
    // Has to come before Forget, as it reads the last state. It also settles the region, from
    // which the route for Take is made: the reply must be filed under the route that Build will
    // ask for.
    KeepOffers(*reply);
    App::data.Forget();
    App::data.Take(RouteOf(reply->region), reply);
    App::market.Expire();
    NetGame::PollInbox();
    if (!reply->note.empty()) Phone::I->Toast(Strings::Literal(reply->note));
}

}  // namespace

ServerAction<NEstateRes> EstateApp::acting{Answered};

// Gives 0 before a game is loaded, and otherwise keeps the region within the table, whatever the
// save holds.
int32_t EstateApp::MyRegion() {
    return Game::S ? std::clamp(Game::S->region, 0, static_cast<int32_t>(Data::Regions().size()) - 1) : 0;
}
// Any negative choice, such as HomeRegion, means the player's own region, so the result follows
// him when he moves.
int32_t EstateApp::RegionToBuyIn() { return choice->region < 0 ? MyRegion() : choice->region; }
std::string EstateApp::Route() { return RouteOf(RegionToBuyIn()); }

int EstateApp::Badge() const {
    const auto state = data.Last();
    // No state yet gives 0; otherwise the truth value becomes 1, however many objects have income
    // waiting.
    return state && std::ranges::any_of(state->mine, [](auto& e) { return e.accrued > 0; });
}

void EstateApp::Install() {
    Net::On("estate", [](auto&) {
        data.Expire();
        market.Expire();
    });
}

void EstateApp::OnOpen() {
    data.Expire();
    market.Expire();
}

void EstateApp::Build(Ui& ui) {
    if (NetUi::Offline(ui))
        return ui.Live([] {
            // Looks for the connection while the offline page is shown and has the page built
            // again once it is there.
            if (Net::Ready()) Phone::I->MarkDirty();
        });
    const auto state = data.Await(ui, Route());
    if (!state) return;
    if (Tab == MineTab) return Mine(ui, *state);
    if (Tab == BuyTab) return Buy(ui, *state);
    if (Tab == LeasesTab) return Leases(ui, *state);
    // The exchange takes its own tab and any number that the tests above do not name.
    Exchange(ui, *state);
}

void EstateApp::Act(const NEstateReq& request, int64_t price, const std::string& title, Action done) {
    acting.Pay({.sum = price, .title = title, .poor = "Недостаточно средств"}, "/api/estate/act", request,
               [done = std::move(done)](auto&) {
                   // The callback is optional: the default argument is empty, and calling an empty
                   // function would throw.
                   if (done) done();
               });
}
