// One race: who starts in what, and the ways in and out.
#include <algorithm>

#include "Apps/Race/RaceApp.h"
#include "Apps/Race/RacePath.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Money/Payments.h"
#include "Game/Race/Tracks.h"
#include "Game/Save/Save.h"
#include "Net/Sync/Inbox.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

constexpr auto& M = RaceApp::M;

// One at a time: what is asked of races would get into each other's way.
ServerAction<NRaceRes> racing{[](auto&) { RaceApp::races.Expire(); }};

// The id keeps the route bound to one room: room 7 with "join" gives "/api/races/7/join".
std::string RouteOf(const NRaceRoom& room, const char* what) {
    return "/api/races/" + std::to_string(room.id) + "/" + what;
}

// Checks that the reply carries a room before reading its status. Join and Start both use it to
// choose between opening the show and staying on the page.
bool Started(const NRaceRes& reply) { return reply.room && reply.room->status == NRaceRoom::Live; }

void Join(const NRaceRoom& room, const Car& car) {
    // Worked out before the check, so it is a real shortage only when the bet exceeds the account:
    // a bet of 5000 against 3200 gives 1800, while an account of 6000 gives -1000. An empty answer
    // from AccountRefuses lets the payment go on.
    const int64_t missing = room.bet - Game::S->account;
    if (auto refused = Game::AccountRefuses(room.bet, "Не хватает " + Fmt::Rub(missing)); !refused.empty())
        return Phone::I->Toast(refused, true);
    NRaceReq request;
    request.car = RaceApp::Entry(car);
    racing.Pay({.sum = room.bet, .title = "Заезд: ставка", .refund = "Возврат: ставка на заезд"},
               RouteOf(room, "join"), request, [](auto& reply) {
                   Sfx::Cash();
                   // Saved before the branch below, so that both ways out of this callback have it
                   // done. The branch reads the room of the reply, because joining may have filled
                   // the last place and begun the race.
                   Game::Save();
                   if (Started(*reply)) return RaceApp::WatchRoom(*reply->room);
                   Phone::I->Toast("Вы в заезде! Старт — когда соберутся все");
               });
}

// Serves a racer who steps out and a host who cancels alike: both send the same "leave" request.
// The account is not changed here; the inbox is polled at once and the toast speaks of the refund
// as still to come. An empty close leaves the page open.
void Leave(const NRaceRoom& room, const Action& close) {
    racing.Ask(RouteOf(room, "leave"), NEmpty(), [close](auto&) {
        NetGame::PollInbox();
        Phone::I->Toast("Ставка вернётся на счёт");
        if (close) close();
    });
}

// Without a live room in the reply nothing is opened, and the page stays as it is.
void Start(const NRaceRoom& room) {
    racing.Ask(RouteOf(room, "start"), NEmpty(), [](auto& reply) {
        if (Started(*reply)) RaceApp::WatchRoom(*reply->room);
    });
}

// --- The racers ---

void Place(const Ui& row, int32_t place) {
    const LuxMetal* metals[] = {&LuxMetal::Gold, &LuxMetal::Platinum, &LuxMetal::Copper};
    const auto number = std::to_string(place);
    // Guards the index below: only 1 to 3 have a metal, so 0 or 4 gets a plain dim number. Both
    // forms are 28 wide, which keeps the avatars of all rows in one column.
    if (place < 1 || place > 3) {
        U::LE(Lux::T(row.Root, number, 16, Lux::Dim, Align::MiddleCenter, U::Wt::Bold),
              {.w = 28, .flexW = 0});
        return;
    }
    auto badge = Lux::Metal(row.Root, *metals[place - 1], 14, "Place");
    U::LE(badge, {.h = 28, .w = 28, .flexW = 0});
    U::Stretch(Lux::T(badge, number, 14, Lux::DarkText, Align::MiddleCenter, U::Wt::Bold));
}

// The order of the tests matters. During the race even the player's own row says only that the car
// is on the track, and after the finish everyone's time is shown. What is left is the lobby or a
// cancelled race, where only the owner sees power and acceleration.
std::string AboutCar(const NRaceRoom& room, const NRacer& racer, bool own) {
    if (room.status == NRaceRoom::Live) return "на трассе";
    if (room.status == NRaceRoom::Finished) return Race::Seconds(racer.time, 3);
    if (!own) return "характеристики скрыты";
    return Strings::Fixed(double(racer.hp), 0) + "\u00A0л.с., 0–100 за " + Race::Seconds(racer.accel, 1);
}

// A player's name and his car's, each on one line: a phone can give its car any name.
void About(Ui& row, const NRaceRoom& room, const NRacer& racer, bool own) {
    const std::string dot = "\u00A0· ";
    Ui column = row.In(row.Group(2));
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    // The nick and the car's name come from players and so pass through Literal; the suffixes are
    // put together here and do not.
    Ellipsis::NameAnd(column.Root, Strings::Literal(racer.nick),
                      (racer.id == room.host ? dot + "организатор" : "") + (own ? "\u00A0(вы)" : ""), 15,
                      own ? RaceApp::Cyan : White, U::Wt::SemiBold);
    Ellipsis::NameAnd(column.Root, Strings::Literal(racer.car), dot + AboutCar(room, racer, own), 13,
                      Lux::Dim, U::Wt::Regular);
}

void Racers(Ui& ui, const NRaceRoom& room) {
    const bool finished = room.status == NRaceRoom::Finished;
    if (finished)
        Lux::Header(ui, "Финиш", "Результаты", RaceApp::Cyan);
    else
        Lux::Header(ui, "Стартовая решётка",
                    "Гонщики · " + std::to_string(room.racers.size()) + " из " + std::to_string(room.max),
                    RaceApp::Cyan);
    // A copy, because the sort works in place and the room is const. Before the finish the order
    // of the reply is kept; afterwards places 2, 3, 1 become 1, 2, 3, and equal places keep their
    // order.
    auto racers = room.racers;
    if (finished) std::ranges::stable_sort(racers, {}, &NRacer::place);
    Ui box = RaceApp::Card(ui, 12, 18, 6);
    for (size_t i = 0; i < racers.size(); i++) {
        const NRacer& racer = racers[i];
        const bool own = racer.id == RaceApp::MeId();
        if (i > 0) U::LE(U::Img(box.Root, White.WithAlpha(0.06f), 0, "Line"), 1);
        Ui row = box.In(box.Row(56));
        if (finished) Place(row, racer.place);
        NetUi::Ava(row, racer.avatar, racer.nick, 40, false, racer.id, racer.photo);
        About(row, room, racer, own);
    }
}

// --- What can be done ---

void Note(Ui& ui, const std::string& text, int size) {
    ui.W(text, size, U::Wt::Regular, Lux::Dim, Align::MiddleCenter);
}

void HostActions(Ui& ui, const NRaceRoom& room) {
    Note(ui,
         "Заезд стартует сам, как только соберутся все " + std::to_string(room.max) +
             ". Можно не ждать — дайте старт раньше, если гонщиков уже двое и больше.",
         12);
    const size_t count = room.racers.size();
    // One racer alone cannot be started. While a request is running both buttons are disabled and
    // the label asks to wait, whatever the count.
    const bool ready = count > 1;
    Lux::WideButton(
        ui,
        racing  ? "Подождите…"
        : ready ? "Старт сейчас (" + std::to_string(count) + " из " + std::to_string(room.max) + ")"
                : "Ждём соперников…",
        M, [room] { Start(room); }, {.icon = Ic::Flag, .enabled = ready && !racing, .h = 52, .textSize = 17});
    Lux::WideButton(ui, "Отменить заезд", M,
                    [room, close = ui.Close] {
                        // The room and the close action are copied into the button and again into
                        // the alert's answer, since both are used after this function has
                        // returned.
                        Phone::I->Alert("Отменить заезд?", "Всем участникам вернутся ставки.",
                                        {{"Нет", {}, Btn::Ghost},
                                         {"Отменить", [=] { Leave(room, close); }, Btn::Danger}});
                    },
                    {.icon = Ic::Cross, .enabled = !racing, .solid = false, .h = 44});
    Note(ui, "Лобби без старта закрывается через час — ставки возвращаются.", 11);
}

void RacerActions(Ui& ui, const NRaceRoom& room) {
    Note(ui,
         "Старт — автоматически, когда соберутся все " + std::to_string(room.max) + " " +
             Fmt::Plural(room.max, "гонщик", "гонщика", "гонщиков") +
             " (или раньше по команде организатора).",
         12);
    Lux::WideButton(ui, racing ? "Подождите…" : "Выйти из заезда", M,
                    [room, close = ui.Close] { Leave(room, close); },
                    {.icon = Ic::Cross, .enabled = !racing, .solid = false, .h = 46});
}

// The host is tested first, because he can also be among the racers and would otherwise get only
// the button to leave. Membership comes before the full check, so a racer in a full lobby can
// still step out; only outsiders are told that all places are taken.
void LobbyActions(Ui& ui, const NRaceRoom& room) {
    if (room.host == RaceApp::MeId()) return HostActions(ui, room);
    if (std::ranges::count(room.racers, RaceApp::MeId(), &NRacer::id)) return RacerActions(ui, room);
    if (std::ssize(room.racers) >= room.max) return Note(ui, "Все места заняты.", 13);
    Lux::WideButton(
        ui, racing ? "Вступаем в заезд…" : "Участвовать за " + Fmt::Rub(room.bet), M,
        [room] { RaceApp::PickCar("Машина для заезда", [room](auto& car) { Join(room, *car); }); },
        {.icon = Ic::Flag, .enabled = !racing, .h = 52});
}

}  // namespace

// Draws nothing until the list of races is there, then looks the room up by id. The iterator
// points into the reply, so callbacks that run later must take a copy of the room, as the buttons
// do.
void RaceApp::RoomPage(Ui& ui, int64_t id) {
    const auto reply = races.Await(ui);
    if (!reply) return;
    const auto room = std::ranges::find(reply->rooms, id, &NRaceRoom::id);
    if (room == reply->rooms.end())
        return ui.Empty(Ic::Flag, "Заезд не найден", "Он закончился или был отменён.");
    RacePath::Map(room->track);  // painted by the time that the show needs it
    Ui track = Card(ui, 10);
    TrackPlate(track.Root, room->track, 96);
    track.W(Race::TrackOf(room->track).about, 13, U::Wt::Regular, Lux::Dim);
    auto row = ui.Row(66, 8, Align::MiddleCenter, true);
    const auto racers = room->racers.size();
    Lux::StatTile(row, M, "Ставка", Fmt::Short(room->bet), Cyan);
    // The count is made signed before it is multiplied: a bet of 1000 with 3 racers gives 3000.
    Lux::StatTile(row, M, "Банк", Fmt::Short(room->bet * int64_t(racers)), Gold);
    const auto least = racers < 2 ? "от " : "";  // nobody races alone
    // With one racer the prize is reckoned for two and marked as a minimum; from two on the real
    // count is used and the mark is dropped.
    Lux::StatTile(row, M, "Победителю",
                  least + Fmt::Short(Race::Prize(room->bet, std::max<size_t>(racers, 2))), Green);
    Racers(ui, *room);
    // The lobby has its own buttons and a cancelled race has none. Only live and finished races
    // reach the button below, and both open the same show.
    if (room->status == NRaceRoom::Lobby) return LobbyActions(ui, *room);
    if (room->status == NRaceRoom::Cancelled) return;
    const bool live = room->status == NRaceRoom::Live;
    Lux::WideButton(ui, live ? "Смотреть в прямом эфире" : "Смотреть повтор", M,
                    [room = *room] { WatchRoom(room); }, {.icon = Ic::Flag, .h = live ? 52.0f : 50.0f});
}
