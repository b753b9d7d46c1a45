// The lobby: one's own races, and those that wait for racers.
#include <algorithm>

#include "Apps/Race/RaceApp.h"
#include "Apps/Race/RacePath.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Race/Tracks.h"
#include "UI/Lux/LuxEffects.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

constexpr auto& M = RaceApp::M;

// Receives both counts ready-made from Rooms and only draws. The live tile turns red only when at
// least one race is running.
void Intro(Ui& ui, int64_t waiting, int64_t live) {
    auto hero = Lux::Panel(ui, M, U::Hex("#121A21"), U::Hex("#05080A"), RaceApp::Cyan.WithAlpha(0.13f));
    Lux::Checker(hero.deco, -14, 22, 7, White.WithAlpha(0.07f));
    hero.Space(10);
    Lux::T(hero.Root, Lux::Track("Ночная лига · 2–8 гонщиков"), 9, RaceApp::Cyan, Align::MiddleCenter,
           U::Wt::SemiBold);
    hero.W("Заезд", 30, U::Wt::Bold, White, Align::MiddleCenter);
    Lux::Ornament(hero.Root, M, 180);
    hero.W(
        "Ставку назначает организатор, победитель забирает банк минус 15%. Что под капотом у соперников — "
        "секрет.",
        13, U::Wt::Regular, Lux::Dim, Align::MiddleCenter);
    hero.Space(2);
    auto row = hero.Row(64, 8, Align::MiddleCenter, true);
    Lux::StatTile(row, M, "В лобби", std::to_string(waiting), White, 64);
    Lux::StatTile(row, M, "В эфире", std::to_string(live), live > 0 ? RaceApp::Live : White, 64);
    Lux::StatTile(row, M, "Комиссия", "15%", RaceApp::Gold, 64);
    hero.Space(2);
    // Tab 1 is the one that RaceApp::Build hands to Create, so this index has to follow the order
    // of the tabs.
    Lux::WideButton(hero, "Создать заезд", M, [] { Phone::I->SelectTab(1); }, {.icon = Ic::Plus});
}

// One row of faces, at most eight, then an empty disc for each seat still free. With 3 racers and
// a max of 5 the second loop runs for i = 3 and 4 and draws two seats; a full room draws none.
void Faces(const Ui& card, const NRaceRoom& room) {
    // The spacing is negative so that the faces overlap: 32 wide, they begin 24 apart.
    Ui row = card.In(Ui(card).Row(34, -8));
    for (size_t i = 0; i < std::min<size_t>(room.racers.size(), 8); i++) {
        const NRacer& racer = room.racers[i];
        NetUi::Ava(row, racer.avatar, racer.nick, 32, false, racer.id, racer.photo);
    }
    for (int32_t i = int32_t(room.racers.size()); i < room.max; i++) {
        auto seat = U::Img(row.Root, White.WithAlpha(0.05f), 16, "Seat");
        U::LE(seat, {.h = 32, .w = 32, .flexW = 0});
        Ui::Border(seat, 16, 0.1f);
    }
}

// The bank is the stake times those who have joined so far, so it grows with each racer: a stake
// of 500 shows 1000 with two and 1500 with three.
std::string StatusOf(const NRaceRoom& room) {
    switch (room.status) {
        case NRaceRoom::Lobby:
            return "Лобби · " + std::to_string(room.racers.size()) + "/" + std::to_string(room.max) +
                   " · банк " + Fmt::Short(room.bet * int64_t(room.racers.size())) +
                   " · старт, когда соберутся все";
        case NRaceRoom::Finished: {
            // The winner is looked up by place, not by position in the list. If no racer has place
            // 1, the line shows a dash.
            const auto winner = std::ranges::find(room.racers, 1, &NRacer::place);
            return "Финиш · победил " + (winner == room.racers.end() ? "—" : Strings::Literal(winner->nick));
        }
        case NRaceRoom::Cancelled:
            return "Отменён";
        default:
            return "В эфире — смотреть заезд";
    }
}

// The whole card is one button. A live race leads straight to the show, any other status to the
// page of the room.
void RoomCard(Ui& ui, const NRaceRoom& room) {
    const bool live = room.status == NRaceRoom::Live;
    if (live) RacePath::Map(room.track);  // painted by the time that he wants to watch
    // The comparison leans on the order of the enum's values: Finished and whatever is numbered
    // after it are drawn at 0.6.
    auto box = Lux::Box(ui, M, 20, live ? U::Hex("#1A1216") : RaceApp::CardTop, RaceApp::CardBottom, 10, 8,
                        room.status >= NRaceRoom::Finished ? 0.6f : 1);
    RaceApp::TrackPlate(box.Root, room.track, 60, "Ставка", Fmt::Short(room.bet));
    Ui column = box.In(box.Group());
    column.Root->Get<LayoutGroup>()->SetPadding({6, 6, 2, 4});
    // A room without a title is named after its host.
    column.W(Strings::Literal(room.title.empty() ? "Заезд " + room.hostNick : room.title), 16,
             U::Wt::SemiBold, White);
    Faces(column, room);
    Ui status = column.In(column.Row(18, 6));
    if (live) {
        auto dot = U::Img(status.Root, RaceApp::Live, 4, "Dot");
        U::LE(dot, {.h = 8, .w = 8, .flexW = 0});
        dot->object().Add<LuxBlink>();
    }
    auto text = Lux::T(status.Root, StatusOf(room), 12, live ? U::Hex("#FFB3BA") : Lux::Dim,
                       Align::MiddleLeft, live ? U::Wt::SemiBold : U::Wt::Regular);
    // No width of its own but all that the row has left; only within such a bound can the best fit
    // below shrink a long status from 12 to 9.
    U::LE(text, {.w = 0, .flexW = 1});
    text->SetBestFit(9, 12);
    // The room is captured by value, because the tap comes long after this call and the reference
    // may be gone by then. Whether it was live is also fixed here, until the card is built anew.
    U::Clickable(box.rim, [ui, room, live] {
        if (live) return RaceApp::WatchRoom(room);
        ui.Push("Заезд", [id = room.id](Ui& page) { RaceApp::RoomPage(page, id); });
    });
}

}  // namespace

// Splits the reply in one pass. A race in which the player takes part goes to his own, whatever
// its status, and is not repeated among the open ones. Races of others that are no longer in the
// lobby get no card. The pointers lead into the reply and are used only within this call.
void RaceApp::Rooms(Ui& ui, const NRaceRes& reply) {
    std::vector<const NRaceRoom*> mine, open;
    for (auto& room : reply.rooms) {
        if (std::ranges::count(room.racers, MeId(), &NRacer::id))
            mine.push_back(&room);
        else if (room.status == NRaceRoom::Lobby)
            open.push_back(&room);
    }
    // The two numbers are counted differently: the first covers only open lobbies without the
    // player, the second all live races, his own included.
    Intro(ui, std::ssize(open),
          std::ranges::count(reply.rooms, int32_t(NRaceRoom::Live), &NRaceRoom::status));
    if (!mine.empty()) {
        Lux::Header(ui, "Ваши гонки", "Мои заезды", Cyan);
        for (auto* room : mine) RoomCard(ui, *room);
    }
    const auto count = std::ssize(open);
    Lux::Header(ui, "Лобби", "Открытые заезды", Cyan, [count] {
        return count ? std::to_string(count) + " " + Fmt::Plural(count, "заезд", "заезда", "заездов") : "";
    });
    // Judged by the open races alone, so this card can also stand below a filled list of one's
    // own.
    if (open.empty()) {
        Ui box = Card(ui, 22);
        auto row = box.Row(48, 0, Align::MiddleCenter);
        Lux::EmblemLE(row, M, Ic::Flag, 48);
        box.W("Сейчас никто не гоняет", 16, U::Wt::Bold, White, Align::MiddleCenter);
        box.W("Создайте свой заезд — все игроки онлайн получат приглашение.", 13, U::Wt::Regular, Lux::Dim,
              Align::MiddleCenter);
    }
    for (auto* room : open) RoomCard(ui, *room);
}
