// One member, for those above him: his rank, the presidency, and the door.
#include <algorithm>

#include "Apps/Clubs/OwnClub.h"
#include "Engine/Strings.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"

using namespace Engine;
using namespace OwnClub;
using Strings::Literal;

namespace {

// Gives the member another rank: President hands the club over, Out removes him.
Action Rank(const NClubMember& member, int32_t rank, const std::string& done, const Action& close) {
    // Sends nothing yet: it returns the action for a button. The id and rank are packed into the
    // request now, as the press comes later. The sheet closes once the server has agreed.
    return [request = NClubReq{.player = member.id, .rank = rank}, done, close] {
        asking.Ask("/api/clubs/rank", request, [=](auto& reply) {
            close();
            ClubsApp::Done(reply, done);
        });
    };
}

void RankButtons(Ui& ui, const NClub& club, const NClubMember& member) {
    ui.Caption(asking ? "Подождите…" : "Должность");
    // Goes from the highest rank down. Nobody can give a rank equal to his own: with rank 2 he
    // offers 1 at most. The president stops at Vice, because the presidency has its own button
    // with a warning.
    for (int32_t rank = std::min<int32_t>(Vice, club.myRank - 1); rank >= Newcomer; rank--) {
        if (rank == member.rank) continue;
        const auto name = RankName(club, rank);
        ui.Button(name + " · " + ClubsApp::RankRights(rank),
                  Rank(member, rank, Literal(member.nick) + ": " + name, ui.Close), Btn::Glass,
                  {.icon = rank > member.rank ? Ic::Up : Ic::Down, .enabled = !asking, .h = 40});
    }
}

void Build(Ui& ui, const NClub& club, const NClubMember& member) {
    const auto nick = Literal(member.nick);
    Ui row = ui.In(ui.Row(-1, 12));
    NetUi::Ava(row, member.avatar, member.nick, 48, member.online, member.id, member.photo);
    row.TwoLine(nick, Literal(member.title) + " · вклад " + std::to_string(member.contribution));
    ui.Button("Профиль игрока",
              [id = member.id, close = ui.Close] {
                  // This sheet closes first, so the profile does not open on top of it.
                  close();
                  NetUi::PlayerSheet(id);
              },
              Btn::Glass, {.icon = Ic::User, .h = 42});
    RankButtons(ui, club, member);
    if (club.myRank == President) {
        // The same request as for another rank, but it is sent from the alert. RankButtons sends
        // at once, since such a change can be undone with another press; the president loses his
        // post with this one.
        auto hand = Rank(member, President, nick + " — новый президент", ui.Close);
        ui.Button("Передать пост президента",
                  [=] {
                      Phone::I->Alert("Передать клуб " + nick + "?", "Вы станете вице-президентом.",
                                      {{"Отмена", {}, Btn::Ghost}, {"Передать", hand, Btn::Danger}});
                  },
                  Btn::Outline, {.icon = Ic::Star, .enabled = !asking, .h = 40});
    }
    // Removal travels as a rank too, so it shares the route and the handling of the reply. It also
    // waits for a confirmation.
    auto remove = Rank(member, Out, nick + " исключён", ui.Close);
    ui.Button(asking ? "Подождите…" : "Исключить из клуба",
              [=] {
                  Phone::I->Alert("Исключить " + nick + "?", "Его взносы останутся в общаке.",
                                  {{"Отмена", {}, Btn::Ghost}, {"Исключить", remove, Btn::Danger}});
              },
              Btn::Danger, {.icon = Ic::Cross, .enabled = !asking, .h = 42});
}

}  // namespace

// The sheet keeps copies of the club and the member, as it may be built again long after the
// caller's references are gone. It therefore shows the ranks as they were on opening, and a
// successful change closes it.
void OwnClub::MemberSheet(const NClub& club, const NClubMember& member) {
    Phone::I->Sheet(Literal(member.nick), [club, member](Ui& ui) { Build(ui, club, member); }, &ClubsApp::th);
}
