// All clubs, the best first, and the way to found another one.
#include "Apps/Clubs/Joining.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "UI/Dashboard.h"
#include "UI/Online/NetUi.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = ClubsApp;

// Colours a card by its place, counted from 1: places 1 to 3 read medals[0] to medals[2], and from
// 4 on the club's own colour is used. A place of 0 must not be passed, because place - 1 is the
// index.
Color Tint(const NClub& club, size_t place) {
    constexpr Color medals[] = {U::Hex("#FFD60A"), U::Hex("#D1D5DB"), U::Hex("#E3995B")};
    return place <= std::size(medals) ? medals[place - 1] : App::ClubColor(&club);
}

void Marks(Ui& card, const NClub& club) {
    Ui chips = card.In(card.Flow());
    chips.Chip(Joining::Name(club.joinMode), Joining::ColorOf(club.joinMode));
    // A minimum level of 0 means there is no limit to tell, so the chip is left out.
    if (club.minLevel > 0) chips.Chip("с " + std::to_string(club.minLevel) + " ур.", U::Hex("#A78BFA"));
    if (Joining::Full(club)) chips.Chip("мест нет", U::Hex("#94A3B8"));
    if (App::Requested(club.id)) chips.Chip("заявка отправлена", NetUi::Blue, {.ink = White});
}

void ClubCard(Ui& ui, const NClub& club, size_t place) {
    Ui card = Kit::Card(ui, Tint(club, place), 14, 8);
    Ui row = card.In(card.Row());
    NetUi::RankBadge(row, static_cast<int32_t>(place));
    App::Logo(row, club, 44);
    row.TwoLine(Literal(club.name),
                Strings::Format("Ур. {0} · {1}/{2} · общак {3}",
                                {std::to_string(club.level), std::to_string(club.members),
                                 std::to_string(club.maxMembers), Fmt::Short(club.treasury)}),
                15);
    row.Fixed(std::to_string(club.rating), 15, App::Gold, 56, Align::MiddleRight, FontStyle::Bold);
    if (!club.desc.empty()) card.W(Literal(club.desc), 12, U::Wt::Regular, ui.T.sub);
    Marks(card, club);
    // The id and the name are copied into the handler because the tap comes later, when the reply
    // that holds `club` may have been replaced. The page is opened by id alone.
    U::Pressable(
        card.Root,
        [ui, id = club.id, name = Literal(club.name)] {
            ui.Push(name, [id](Ui& page) { App::ClubPage(page, id); });
        },
        0.98f);
}

void Found(Ui& ui) {
    // Below the founding level the button stays in view but disabled, and the line under it tells
    // which level is needed.
    const bool allowed = Game::S->level >= NClub::LevelToFound;
    ui.Button("Создать клуб · " + Fmt::Short(NClub::PriceToFound), App::CreateSheet,
              {.icon = Ic::Plus, .enabled = allowed, .h = 46});
    if (!allowed)
        ui.W("Создать клуб можно с " + std::to_string(NClub::LevelToFound) + " уровня. Вступить — с любого.",
             12, U::Wt::Medium, White.WithAlpha(0.6f));
}

}  // namespace

void ClubsApp::Rating(Ui& ui) {
    Kit::Hero(ui, "Сообщество вендароов", "Deruvuziы",
              "Общак, должности с окладами, клубные бизнесы, задания и бонусы для всех участников.",
              Ic::Users, th.accent, {"#F59E0B", "#EF4444", "#B45309", "#0C0A08"});
    if (!Joining::InAClub()) Found(ui);
    Sec(ui, "Рейтинг клубов");
    const auto all = clubs.Await(ui);
    // Without a reply the page ends here; the hero, the founding button and the heading are drawn
    // by then.
    if (!all) return;
    if (all->clubs.empty())
        return ui.Empty(Ic::Users, "Клубов пока нет", "Станьте первым — создайте свой клуб.");
    // Places come from the order of the reply, as nothing is sorted here. The increment takes
    // effect after the card got its number, so the first club is 1.
    for (size_t place = 1; auto& club : all->clubs) ClubCard(ui, club, place++);
}
