// The members: who is there, what he gave, and who has not been seen for long.
#include <algorithm>

#include "Apps/Clubs/OwnClub.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Link/Session.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"

using namespace Engine;
using namespace OwnClub;
using Strings::Format;
using Strings::Literal;

namespace {

using App = ClubsApp;

constexpr int64_t Day = 86'400;
constexpr size_t NamesShown = 8;

// -1 stands for nobody signed in, and is meant to match no member's id.
int64_t Own() { return Net::Me ? Net::Me->id : -1; }

// Seconds since he was last in the game; none while he is, and when nobody knows.
std::optional<int64_t> Away(const NClubMember& member) {
    if (member.online || member.seen < 1) return {};
    return NetUi::Now() - member.seen;
}

// Those whom the player may remove because they have not come for so many days.
std::vector<const NClubMember*> Inactive(const NClub& club, int32_t days) {
    std::vector<const NClubMember*> found;
    // An empty optional compares as less than any number, so members who are online or whose last
    // visit is unknown drop out without a check of their own. The limit itself does not count yet:
    // for 2 days it is 172,800 seconds, and a member is found from 172,801 on.
    for (auto& member : club.roster)
        if (member.id != Own() && member.rank < club.myRank && Away(member) > days * Day)
            found.push_back(&member);
    return found;
}

// Asks before removing. The number and the names come from the roster at hand, but only `days`
// goes to the server, so the toast reports the count from the reply, which may differ from the one
// in the question.
void KickInactive(const NClub& club, int32_t days) {
    const auto gone = Inactive(club, days);
    if (gone.empty()) return;
    std::vector<std::string> nicks;
    for (auto* member : gone)
        if (nicks.size() < NamesShown) nicks.push_back(Literal(member->nick));
    auto names = Strings::Join(nicks, ", ");
    // With 11 to remove, 8 are named and " и ещё 3" follows, which keeps the question short for a
    // large club.
    if (gone.size() > NamesShown) names += " и ещё " + std::to_string(gone.size() - NamesShown);
    auto kick = [days] {
        asking.Ask("/api/club/inactive", NClubInactiveReq{days}, [](auto& reply) {
            App::Done(reply, "Исключено неактивных: " + std::to_string(reply->removed));
        });
    };
    Phone::I->Alert(Format("Исключить неактивных ({0})?", {std::to_string(gone.size())}),
                    Format("Не заходили в игру больше {0} дней: {1}. Их взносы останутся в общаке.",
                           {std::to_string(days), names}),
                    {{"Отмена", {}, Btn::Ghost}, {"Исключить", kick, Btn::Danger}});
}

void InactiveCard(Ui& ui, const NClub& club) {
    Ui card = ui.In(ui.Card(14, 8));
    card.W("Неактивные участники", 15, U::Wt::SemiBold, White);
    card.Sub(
        "Исключить сразу всех, кто не заходил в игру дольше выбранного срока. Тех, кто сейчас в сети, и "
        "должности не ниже вашей это не касается.",
        12);
    Ui row = card.In(card.Row(44, 8, Align::MiddleCenter));
    for (int32_t days : {2, 5, 7}) {
        // Counted when the card is drawn, for the label and to disable a choice that would remove
        // nobody.
        const auto count = Inactive(club, days).size();
        // The club is fetched again on the tap instead of being captured, so the question names
        // those who are inactive by then. If nobody is left, KickInactive returns without asking.
        auto kick = [days] {
            if (auto now = App::Mine()) KickInactive(*now, days);
        };
        row.FlexButton(Format("> {0} дн. · {1}", {std::to_string(days), std::to_string(count)}), kick,
                       count > 0 ? Btn::Danger : Btn::Glass, {.enabled = count > 0, .h = 44, .textSize = 13});
    }
}

// Opens the sheet for managing a member only to a vice-president or higher, and only for somebody
// else of a lower rank; in any other case, no club included, the ordinary profile opens. The
// player's own rank is read at the tap, while the member's is the one from when the row was drawn.
void OnTap(const NClubMember& member) {
    const auto club = App::Mine();
    if (club && Net::Me && member.id != Own() && club->myRank >= Vice && member.rank < club->myRank)
        return MemberSheet(*club, member);
    NetUi::PlayerSheet(member.id);
}

// The same two days as the shortest choice in InactiveCard, though here the limit itself counts
// already. About and Line both use it, so the words and the red colour appear together.
constexpr int64_t LongAway = 2 * Day;

std::string About(const NClubMember& member) {
    const auto title = Literal(member.title), given = std::to_string(member.contribution);
    // The comparison is false for an empty optional, so *away is read only when there is a value.
    // The division drops the part of a day: 200,000 seconds give 2 days.
    if (const auto away = Away(member); away >= LongAway)
        return Format("{0} · не заходил {1} дн. · вклад\u00A0{2}",
                      {title, std::to_string(*away / Day), given});
    return Format("{0} · вклад\u00A0{1} · внёс\u00A0{2}", {title, given, Fmt::Short(member.deposited)});
}

void Line(ListUi& list, const NClubMember& member) {
    Ui line = list.Custom();
    Ui row = line.In(line.Row(-1, 12));
    U::LE(row.Root, {.minH = 62});
    row.Root->Get<LayoutGroup>()->SetPadding({0, 0, 7, 7});
    NetUi::Ava(row, member.avatar, member.nick, 40, member.online, member.id, member.photo);
    row.TwoLine(Literal(member.nick), About(member), 16,
                member.rank == President ? MaybeColor(App::Gold) : MaybeColor(),
                Away(member) >= LongAway ? MaybeColor(NetUi::Red) : MaybeColor());
    auto worth = row.Fixed(Fmt::Short(member.netWorth), 13, line.T.sub, 76, Align::MiddleRight);
    // The sum has to stay on one line in a narrow column, so instead of wrapping it may shrink
    // from 13 down to 9.
    worth->SetWrap(false);
    worth->SetBestFit(9, 13);
    // The member is copied, as the row may be tapped after the roster it was drawn from is gone.
    U::Clickable(row.Root, [member] { OnTap(member); });
}

}  // namespace

std::string ClubsApp::RankRights(int32_t rank) {
    switch (rank) {
        case Member:
            return "взносы, задания";
        case Treasurer:
            return "выплаты из общака";
        case Vice:
            return "бизнесы, должности, исключение";
        case President:
            return "всё, оклады, передача клуба";
        // Any rank without a case of its own reads as probation, so a new rank needs a case here.
        default:
            return "испытательный срок";
    }
}

void ClubsApp::Roster(Ui& ui, const NClub& club) {
    // The same rank that OnTap asks for before it opens the managing sheet.
    if (club.myRank >= Vice) InactiveCard(ui, club);
    auto list = ui.List();
    for (auto& member : club.roster) Line(list, member);
    ui.Sub("Нажмите на участника, чтобы назначить должность (вице-президент и выше).", 11);
}
