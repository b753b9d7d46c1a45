// Players who ask to be let in, for those who decide it.
#include "Apps/Clubs/Joining.h"
#include "Apps/Clubs/OwnClub.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Net/Sync/ClubPerks.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = ClubsApp;

// Sends the decision on one request. The toast is put together before the call and captured by
// value, so the answer can be shown after the request itself has left the club's list.
void Decide(const NClubRequest& request, bool accept) {
    const auto told = accept ? Literal(request.nick) + " принят в клуб" : "Заявка отклонена";
    OwnClub::asking.Ask("/api/club/request", NClubReq{.player = request.id, .accept = accept},
                        [told](auto& reply) {
                            App::LoadClubs();
                            if (reply->club) NetGame::SetClub(reply->club.get());
                            // The reply kept in `clubs` gets the new club too, so whoever reads
                            // Last() next finds the list of requests as it is after this decision.
                            if (auto known = App::clubs.Last(); known && reply->club)
                                known->club = reply->club;
                            Sfx::Click();
                            Phone::I->Toast(told);
                        });
}

void RequestCard(Ui& ui, const NClubRequest& request, bool room) {
    Ui card = ui.In(ui.Card(14, 8));
    card.Root->SetName("Request" + std::to_string(request.id));
    Ui row = card.In(card.Row());
    NetUi::Ava(row, request.avatar, request.nick, 44, request.online, request.id, request.photo);
    row.TwoLine(Literal(request.nick),
                Strings::Format("ур. {0} · капитал {1} · {2}",
                                {std::to_string(request.level), Fmt::Short(request.netWorth),
                                 Fmt::Ago(NetUi::Ago(request.time))}),
                15);
    if (!request.text.empty()) card.W("«" + Literal(request.text) + "»", 13, U::Wt::Regular, ui.T.text);
    Ui buttons = card.In(card.Row(40, 8, Align::MiddleCenter, true));
    // One `asking` serves all cards: while a decision is on its way, accepting and declining are
    // disabled on each of them, not just on the card that was tapped.
    const auto& asking = OwnClub::asking;
    // [=] copies the whole request although it came by reference, so the handler does not depend
    // on the club it was drawn from. Accepting needs a free place as well; declining does not, so
    // a full club can still clear its list.
    buttons.FlexButton(asking ? "Ждём…" : "Принять", [=] { Decide(request, true); }, Btn::Success,
                       {.icon = Ic::Check, .enabled = room && !asking, .h = 40, .textSize = 14});
    buttons.FlexButton("Отклонить", [=] { Decide(request, false); }, Btn::Glass,
                       {.icon = Ic::Cross, .enabled = !asking, .h = 40, .textSize = 14});
    buttons.FlexButton("Профиль", [id = request.id] { NetUi::PlayerSheet(id); }, Btn::Ghost,
                       {.icon = Ic::User, .h = 40, .textSize = 14});
}

}  // namespace

void ClubsApp::Requests(Ui& ui, const NClub& club) {
    if (club.myRank < OwnClub::Vice) return;
    if (club.requests.empty()) {
        // An empty list is worth a section only while the club takes players by request. Requests
        // that are there are shown in whatever mode, so those left after a change of mode can
        // still be decided.
        if (club.joinMode != ByRequest) return;
        Sec(ui, "Заявки");
        ui.Sub("Новых заявок нет. Когда кто-то подаст заявку, придёт уведомление.", 12);
        return;
    }
    const bool room = !Joining::Full(club);
    Sec(ui, "Заявки · " + std::to_string(club.requests.size()));
    for (auto& request : club.requests) RequestCard(ui, request, room);
    if (!room) ui.Sub("Мест нет — чтобы принять новых, поднимите уровень клуба.", 11);
}
