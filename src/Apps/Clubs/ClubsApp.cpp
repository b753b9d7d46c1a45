/*
 * Builds the three tabs of the clubs app and keeps the player's own club in step with the server.
 * The shared state is the answer held in `clubs`: Mine and Requested read it, and LoadClubs asks
 * for it anew. Once Install has run, an arriving answer also updates the player's card and
 * NetGame. OpenClub leaves an id in `pendingClub` and opens the app, whose Build then pushes that
 * club's page a moment later.
 */
#include "Apps/Clubs/ClubsApp.h"

#include <algorithm>

#include "Game/OfPlayer.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ClubPerks.h"
#include "Net/Sync/Inbox.h"
#include "UI/Chat/TgChat.h"
#include "UI/Dashboard.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

Game::OfPlayer<std::string> pendingClub;  // whose page is to open with the next build

void OpenPending(const Ui& ui) {
    if (pendingClub->empty()) return;
    // The exchange empties the pending id as it hands it over, so the page is pushed once and
    // later builds do not open it again.
    ui.Push("Клуб", [id = std::exchange(*pendingClub, "")](Ui& page) { ClubsApp::ClubPage(page, id); });
}

// Whose club has ended, or who was thrown out of it, sees that wherever he is: also in its chat.
void KeepOwnCard(const NClub* club) {
    if (!Net::Me) return;
    // The old id is needed twice below: to see whether the club has changed at all, and to find
    // the chat of the club he has left. The tag is stored in either case, so a renamed tag arrives
    // too.
    const std::string before = std::exchange(Net::Me->clubId, club ? club->id : "");
    Net::Me->clubTag = club ? club->tag : "";
    if (before == Net::Me->clubId) return;
    // A newcomer has an empty `before` and no old chat to close.
    if (!before.empty() && TgChat::Shows("club:" + before)) TgChat::Close();
    Phone::I->MarkDirty();
}

}  // namespace

const Theme ClubsApp::th = ::Theme::Make("#F59E0B", "#B45309", "#2A1503", "#0C0A08", "#18140F")
                               .Luxe(&LuxMetal::Copper, "#18120C", "#070504");

const std::array<ClubsApp::Milestone, 10> ClubsApp::LevelPerks{{
    {2, "открывается бонус к опыту: +1% за каждый уровень"},
    {3, "скидка на СТО: −1% за каждый уровень"},
    {4, "+1 место в гараже"},
    {5, "бонус к такси: +1% за каждый уровень"},
    {7, "бонус к подработке: +1% за каждый уровень"},
    {10, "+1 место в гараже"},
    {16, "+1 место в гараже"},
    {22, "+1 место в гараже"},
    {28, "+1 место в гараже"},
    {30, "максимальный уровень"},
}};

Answer<NClubsRes> ClubsApp::clubs{"/api/clubs", {.every = 10}};

void ClubsApp::Install() {
    Net::On("club", [](auto&) { LoadClubs(); });  // a club has taken him in or put him out
    clubs.arrived = [](auto& reply) {
        const auto* own = reply.club && !reply.club->id.empty() ? reply.club.get() : nullptr;
        KeepOwnCard(own);
        NetGame::SetClub(own);
    };
}

void ClubsApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#120D08", "#030202", {1, 0.65f, 0.15f, 0.1f}, {1, 0.4f, 0.1f, 0.05f});
}

void ClubsApp::Build(Ui& ui) {
    // A page cannot open another one while it is being built.
    if (!pendingClub->empty()) ui.Live([ui] { OpenPending(ui); }, 0.05f);
    if (NetUi::Offline(ui)) return;
    if (Tab == 2) return MyClub(ui);
    if (Tab == 1) return Rating(ui);
    Tops(ui);
}

void ClubsApp::LoadClubs() {
    // Expiring comes first, so that Look asks now and does not rest on the answer it holds.
    clubs.Expire();
    clubs.Look();
}

std::shared_ptr<NClub> ClubsApp::Mine() {
    const auto known = clubs.Last();
    return known && known->club && !known->club->id.empty() ? known->club : nullptr;
}

bool ClubsApp::Requested(const std::string& club) {
    const auto known = clubs.Last();
    return known && std::ranges::find(known->myRequests, club) != known->myRequests.end();
}

void ClubsApp::OpenClub(const std::string& club) {
    if (club.empty()) return;
    *pendingClub = club;
    Phone::I->OpenApp(AppId::Clubs, 1);
}

void ClubsApp::Reload() {
    if (Phone::CurrentApp() == AppId::Clubs) Phone::I->MarkDirty();
}

void ClubsApp::Done(const Net::Reply<NClubsRes>& reply, const std::string& ok) {
    // Puts the new club into the answer already held, so Mine() returns it without waiting for the
    // next load. A reply without a club leaves the held one alone.
    if (auto known = clubs.Last(); known && reply->club && !reply->club->id.empty())
        known->club = reply->club;
    NetGame::SetClub(reply->club.get());
    NetGame::PollInbox();
    Phone::I->Res("", ok);
}

void ClubsApp::Sec(Ui& ui, const std::string& title, const std::string& link, Action action) {
    Kit::Head(ui, title, th.accent, link, std::move(action));
}
