// A club as everybody sees it, and how one joins it.
#include "Apps/Clubs/Joining.h"
#include "Apps/Clubs/OwnClub.h"
#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ClubPerks.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/Answer.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = ClubsApp;

// The route is empty here because one page serves many clubs: ClubPage names the route when it
// awaits the answer, and TakeMembership when it puts in a newer one.
Answer<NClubsRes> seen{"", {.every = 10, .refused = "Клуб не найден"}};

// Builds the address of one club, or of an action on it: Route("7", "/join") gives
// "/api/clubs/7/join". The id is escaped, but the action is appended as it stands, so it has to
// bring its own slash.
std::string Route(const std::string& club, const char* action = "") {
    return "/api/clubs/" + Http::Escape(club) + action;
}

void Firms(Ui& ui, const NClub& club) {
    App::Sec(ui, "Бизнесы клуба");
    // The list also carries businesses that the club does not own, so an empty list is not the
    // test. If none is owned the hint replaces the list; otherwise the loop below skips the
    // unowned ones.
    if (std::ranges::none_of(club.biz, &NClubBiz::owned)) {
        ui.Sub("Пока нет бизнесов.", 12);
        return;
    }
    auto list = ui.List();
    for (auto& firm : club.biz)
        if (firm.owned)
            list.Item(App::BizIcon(firm.type), ui.T.accent,
                      firm.name + " · ур. " + std::to_string(firm.level),
                      "+" + Fmt::Short(firm.income) + " в день", "", {});
}

void People(Ui& ui, const NClub& club) {
    App::Sec(ui, Strings::Format("Состав · {0}/{1}",
                                 {std::to_string(club.members), std::to_string(club.maxMembers)}));
    auto list = ui.List();
    for (auto& member : club.roster) {
        Ui line = list.Custom();
        Ui row = line.In(line.Row(-1, 12));
        U::LE(row.Root, {.minH = 56});
        NetUi::Ava(row, member.avatar, member.nick, 36, member.online, member.id, member.photo);
        row.TwoLine(Literal(member.nick), Literal(member.title) + " · ур. " + std::to_string(member.level),
                    15, member.rank == OwnClub::President ? MaybeColor(App::Gold) : MaybeColor());
        // The click comes long after this build, so it keeps a copy of the id and not a reference
        // into the roster.
        U::Clickable(row.Root, [id = member.id] { NetUi::PlayerSheet(id); });
    }
}

// Joining -------------------------------------------------------------------------------------------------

bool Joined(const NClubsRes& reply) { return reply.club && reply.club->myRank >= 0; }

// Brings everything that shows membership up to date after a join or a cancelled request: the
// club's page, the list of clubs and the player's own card. Ask runs it before the caller's own
// step, so whatever that step opens already sees the new state.
void TakeMembership(const NClubsRes& reply) {
    // Stored under the very route that ClubPage awaits, so the page can show the new state from
    // this reply. It is a copy, since the reply belongs to the request.
    if (reply.club) seen.Take(Route(reply.club->id), std::make_shared<NClubsRes>(reply));
    App::clubs.Forget();
    App::LoadClubs();
    Net::RefreshMe();
    // A reply to a mere request also carries the club, but with myRank below 0. Without this check
    // a club that has yet to decide would be set as the player's own.
    if (Joined(reply)) NetGame::SetClub(reply.club.get());
}

// `agreed` runs when the server has agreed.
template <class Body>
void Ask(const std::string& route, const Body& body, std::function<void(const NClubsRes&)> agreed) {
    // The callback outlives this call, so it holds its own copy of `agreed`.
    OwnClub::asking.Ask(route, body, [agreed](auto& reply) {
        TakeMembership(*reply);
        agreed(*reply);
    });
}

void Tell(const std::string& text) {
    Sfx::Click();
    Phone::I->Toast(text);
}

// The club may have changed its way in since the player saw it: what the server has done counts.
std::string Outcome(const NClubsRes& reply, const std::string& name) {
    return Joined(reply) ? "Добро пожаловать в " + Literal(name) : "Заявка отправлена — ждите решения";
}

void LetterSheet(const std::string& id, const std::string& name) {
    // The letter lives in a shared string held by the builder, the input and the button. A local
    // of the builder would lose the typed text whenever the sheet is built again.
    auto letter = std::make_shared<std::string>();
    Phone::I->Sheet(
        "Заявка в " + Literal(name),
        [=](Ui& ui) {
            ui.Sub(
                "Коротко о себе: чем занимаетесь, чем полезны клубу. Заявку увидят президент и "
                "вице-президенты.",
                12);
            ui.Input("Например: вендаро с 20 уровня, помогу с ТО", *letter,
                     [letter](auto& text) { *letter = text; },
                     {.limit = NClubReq::LongestText, .icon = Ic::Text});
            ui.Button(OwnClub::asking ? "Отправляем…" : "Отправить заявку",
                      [=, close = ui.Close] {
                          // Trimmed only for sending, so the field keeps what was typed. An empty
                          // letter goes out as well. The sheet closes in the callback, so after a
                          // refusal the text is still there.
                          Ask(Route(id, "/join"), NClubReq{.text = Strings::Trim(*letter)}, [=](auto& reply) {
                              close();
                              Tell(Outcome(reply, name));
                          });
                      },
                      {.icon = Ic::Plane, .enabled = !OwnClub::asking});
        },
        &App::th);
}

void JoinButton(Ui& card, const NClub& club, bool tooLow) {
    // `<=` counts a negative mode as free, just as Joining::Known clamps -1 to 0, so the button
    // agrees with the name and icon above it.
    const bool free = club.joinMode <= App::Free, full = Joining::Full(club);
    // The first reason that holds is shown. A full club that also wants level 20 tells a player of
    // level 5 that there is no room, since a higher level would not help him yet.
    const std::string text = OwnClub::asking ? "Отправляем…"
                             : full          ? "Мест нет"
                             : tooLow        ? "Нужен " + std::to_string(club.minLevel) + " уровень"
                             : free          ? "Вступить в клуб"
                                             : "Подать заявку";
    // Id and name are copied, because the press comes after the build that `club` was passed to.
    // With free entry an empty request is enough; otherwise the letter is written first and sent
    // from its own sheet.
    auto join = [free, id = club.id, name = club.name] {
        if (!free) return LetterSheet(id, name);
        Ask(Route(id, "/join"), NClubReq(), [name](auto& reply) { Tell(Outcome(reply, name)); });
    };
    card.Button(text, join,
                {.icon = free ? Ic::Plus : Ic::Plane, .enabled = !full && !tooLow && !OwnClub::asking});
}

}  // namespace

void ClubsApp::ClubPage(Ui& ui, const std::string& id) {
    const auto reply = seen.Await(ui, Route(id));
    if (!reply) return;
    // A reply may come without a club, or with one whose id is empty. Both mean that there is
    // none, as in Mine().
    if (!reply->club || reply->club->id.empty()) return ui.Empty(Ic::Users, "Клуб не найден", "");
    const auto& club = *reply->club;
    Header(ui, club);
    // Two sources have to agree that he is free to join: myRank from this page's answer, and
    // InAClub from the list of clubs or his own card. Either one is enough to hide the block.
    if (club.myRank < 0 && !Joining::InAClub()) JoinBlock(ui, club);
    PerksCard(ui, club);
    Firms(ui, club);
    People(ui, club);
}

void ClubsApp::JoinBlock(Ui& ui, const NClub& club) {
    // In the order of JoinMode, as the mode is the index. Known() clamps it first, so a mode of 7
    // reads the last line and not past the end.
    constexpr const char* lines[] = {"Вступить можно сразу", "Руководство клуба рассматривает заявки",
                                     "Клуб сейчас никого не принимает"};
    const auto mode = Joining::Known(club.joinMode);
    const int32_t level = Game::S->level;
    // A level equal to the minimum is enough. The request may be known from this page's answer or
    // from the list of clubs, and one of them suffices.
    const bool tooLow = club.minLevel > level, asked = club.myRequest || Requested(club.id);
    // ColorOf does not clamp: given a raw -1 it would answer red, while the name and icon say free
    // entry. Hence the clamped mode.
    const Color color = Joining::ColorOf(static_cast<int32_t>(mode));

    Ui card = ui.In(ui.Card(14, 8, color.WithAlpha(0.1f)));
    Ui row = card.In(card.Row());
    row.IconBadge(Joining::Icon(club.joinMode), color, 38);
    row.TwoLine(Joining::Name(club.joinMode), lines[mode], 14);
    if (club.minLevel > 0)
        card.W("Принимают с " + std::to_string(club.minLevel) + " уровня" +
                   (tooLow ? " — у вас " + std::to_string(level) : ""),
               12, U::Wt::Medium, tooLow ? NetUi::Red : ui.T.sub);
    if (mode == Closed && !asked) return;
    // A request to a club that has become free since is not offered for cancelling: he gets the
    // join button and can walk straight in.
    if (mode != Free && asked)  // also when it has closed since: only so many requests may wait
        card.Button(
            OwnClub::asking ? "Отменяем…" : "Отменить заявку",
            [id = club.id] { Ask(Route(id, "/cancel"), NEmpty(), [](auto&) { Tell("Заявка отменена"); }); },
            Btn::Glass, {.icon = Ic::Cross, .enabled = !OwnClub::asking, .h = 46});
    else
        JoinButton(card, club, tooLow);
}

// Joins from an advertisement without a visit to the club's page, if entry is free. `mode` is what
// the ad says and may be out of date, so the toast goes by the server's reply.
void ClubsApp::JoinFromAd(const std::string& club, const std::string& name, int32_t mode) {
    if (club.empty()) return;
    if (PhoneHooks::TutorialBlocks(AppId::Clubs)) return PhoneHooks::TutorialRefusal();
    auto open = [club] {
        TgChat::Close();
        OpenClub(club);
    };
    const bool own = Net::Me && Net::Me->clubId == club;
    // With entry not free, no player card loaded, or his own club in the ad, there is nothing to
    // confirm here, and the page opens instead.
    if (mode != Free || !Net::Me || own) return open();
    auto join = [club, name, open] {
        // `from` is taken when the player confirms. If he has gone to another app by the time the
        // reply comes, he gets the toast but is not pulled over to the club's page.
        Ask(Route(club, "/join"), NClubReq(), [name, open, from = Phone::CurrentApp()](auto& reply) {
            if (Joined(reply)) Sfx::Win();
            Phone::I->Toast(Outcome(reply, name));
            if (Phone::CurrentApp() == from) open();
        });
    };
    Phone::I->Alert("Вступить в клуб?",
                    Literal(name) + "\nВступление свободное — вы сразу станете участником.",
                    {{"Отмена", {}, Btn::Ghost}, {"Вступить", join, Btn::Primary}});
}
