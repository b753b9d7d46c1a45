// Declared wars. Each waits for the next window that no earlier one has taken. One that has not been fought
// within a day comes to nothing, and its price goes back to whoever paid it.
#include <algorithm>

#include "Game/Fmt.h"
#include "server/Money/Activity.h"
#include "server/Notes/Notes.h"
#include "server/War/War.h"

namespace Server {
namespace {

// Stored as numbers in war_declared, so the order must not change. Declare inserts its row without
// a state, and WaitingWars finds that row only if it begins as 0.
enum State : int32_t { Waits, WasFought, CameToNothing };

// Of a war that is declared now; 0 = it would not be fought within a day.
int64_t WindowOfNext(Call& call) {
    int64_t window = War::NextWindow(call.now + War::Announced);  // the one before has its battle already
    // Each waiting war that has an opponent uses up one window: with two of them ahead, a new war
    // gets the third. A war without an opponent takes none, because FirstDeclared passes over it
    // as well.
    for (auto& war : WaitingWars(call))
        if (!OpponentsIn(call, war).empty()) window = War::NextWindow(window);
    // After a day WaitingWars no longer returns the war, so a later window could not be promised
    // to it.
    return window < call.now + SecondsOfDay ? window : 0;
}

// Counts every state, so a war that was refunded still uses up one of the day's declarations. The
// day begins at midnight in Moscow, not 24 hours ago.
int32_t DeclaredToday(Call& call, int64_t club) {
    return static_cast<int32_t>(call.db
                                    .Find("SELECT count(*) FROM war_declared WHERE club = ? AND at >= ?",
                                          club, MidnightInMoscow(call.now))
                                    .Number(0));
}

// Why the one that asks cannot declare a war now; "" = he can.
std::string WhyNot(Call& call) {
    if (RankOf(call, call.me) < ClubRank::Vice) return "Объявляют президент и вице-президент клуба";
    if (DeclaredToday(call, ClubOf(call, call.me)) >= NWarDeclareReq::MostADay)
        return "Все войны на сегодня объявлены";
    if (!WindowOfNext(call)) return "Все окна на сутки вперёд заняты";
    return "";
}

void NeedOpponent(Call& call, const Club& club, int32_t city, int64_t holder) {
    if (holder == club.id) throw Refuse("Этот город уже держит ваш клуб");
    if (std::ranges::count(WaitingWars(call), city, &DeclaredWar::city))
        throw Refuse("За этот город уже объявлена война");
    // A war leaves the queue as soon as its battle is announced, so the check above no longer sees
    // it. Battles drawn by lot were never in the queue at all.
    const auto battle = LastBattle(call);
    if (battle && !battle->over && battle->city == city) throw Refuse("Битва за этот город уже назначена");
    // Wars for free cities are stored with against = 0. Without the test of holder, one of them
    // would block every other free city for the rest of the day.
    if (holder && call.db.Find("SELECT 1 FROM war_declared WHERE club = ? AND against = ? AND at >= ?",
                               club.id, holder, MidnightInMoscow(call.now)))
        throw Refuse("Этому клубу вы сегодня уже объявляли войну");
}

void Declare(Call& call, const NWarDeclareReq& request, NWarRes& reply) {
    NeedCity(request.city);
    const Club club = OwnClub(call);
    if (const auto why = WhyNot(call); !why.empty()) throw Refuse(why);
    const int64_t holder = HolderOf(call, request.city);
    NeedOpponent(call, club, request.city, holder);
    call.Costs(NWarDeclareReq::Price);

    // Must be found before the insert: afterwards the new war would be among the waiting ones, and
    // the window told to the players would be one too late.
    const int64_t window = WindowOfNext(call);
    call.db.Run("INSERT INTO war_declared(city, club, against, player, price, at) VALUES(?, ?, ?, ?, ?, ?)",
                request.city, club.id, holder, call.me, NWarDeclareReq::Price, call.now);
    // The queue is ordered by id, so its last entry is the row just inserted. Only a free city can
    // leave the club alone, when no other club has enough members; a held one has its holder as
    // opponent.
    const bool alone = OpponentsIn(call, WaitingWars(call).back()).empty();
    const auto city = CityName(request.city),
               begins = alone ? "Соперника пока нет" : "Битва — " + When(window);
    NoteActivity(call, call.me, "war", -NWarDeclareReq::Price, "Объявлена война за город " + city);
    const auto opponent = holder ? SideOf(FindClub(call, holder)) : NWarSide();
    TellOfWar(call, 4, SideOf(club), opponent, "Война за город " + city,
              begins + (holder ? "" : ". Город свободный — соперника выберет жребий"));
    LogOfClub(call, club.id, "event", "Объявлена война за город " + city + " · " + Card(call, call.me).nick);
    reply.note = "Война объявлена: " + city + ". " + begins;
}

// Reads by position: both queries that use it must select id, club, player, price, at, city in
// this order.
std::vector<DeclaredWar> Read(Row row) {
    std::vector<DeclaredWar> wars;
    for (; row; row.Next())
        wars.push_back({row.Number(0), row.Number(1), row.Number(2), row.Number(3), row.Number(4),
                        static_cast<int32_t>(row.Number(5))});
    return wars;
}

}  // namespace

// Oldest first, which is the order in which FirstDeclared gives out windows. The join leaves out
// wars of dissolved clubs. The age limit is the exact opposite of the one in RefundWars, so a
// waiting war is either still in the queue or due for its refund, never both.
std::vector<DeclaredWar> WaitingWars(Call& call) {
    return Read(
        call.db.Find("SELECT war_declared.id, club, player, price, at, city FROM war_declared JOIN clubs "
                     "ON clubs.id = club WHERE state = ? AND at > ? ORDER BY war_declared.id",
                     Waits, call.now - SecondsOfDay));
}

// Called when the battle is chosen, before it begins. From then on the war is neither in the queue
// nor refunded.
void Fought(Call& call, const DeclaredWar& war) {
    call.db.Run("UPDATE war_declared SET state = ? WHERE id = ?", WasFought, war.id);
}

// Also when the club has been dissolved meanwhile
void RefundWars(Call& call) {
    const auto late =
        Read(call.db.Find("SELECT id, club, player, price, at, city FROM war_declared WHERE state = ? AND "
                          "(at <= ? OR club NOT IN (SELECT id FROM clubs))",
                          Waits, call.now - SecondsOfDay));
    for (auto& war : late) {
        // Closes the war before the money goes out, so that the next run does not find it and pay
        // again.
        call.db.Run("UPDATE war_declared SET state = ? WHERE id = ?", CameToNothing, war.id);
        const auto city = CityName(war.city);
        // The sum comes from the row, so a later change of the price does not alter what is
        // returned. The note is written only if Deliver reports success.
        if (Deliver(call, war.player, "money", "Возврат: война за город " + city + " не состоялась",
                    war.price))
            NoteOfClub(call, war.player, "Война не состоялась",
                       city + " · " + Fmt::Rub(war.price) + " вернулись на счёт");
    }
}

void FillDeclared(Call& call, NWarView& view) {
    for (auto& war : WaitingWars(call)) {
        const Club club = FindClub(call, war.club);
        NWarQueue shown{.city = war.city,
                        .club = std::to_string(club.id),
                        .tag = club.tag,
                        .name = club.name,
                        .color = club.color,
                        .byNick = CardOrGone(call, war.player).nick,
                        .logo = club.logo,
                        .at = war.at};
        // Whoever holds the city now, as in OpponentsIn, not whoever held it when the war was
        // declared.
        if (const int64_t holder = HolderOf(call, war.city)) {
            const Club defender = FindClub(call, holder);
            shown.defTag = defender.tag;
            shown.defName = defender.name;
        }
        view.queue.push_back(std::move(shown));
    }
    // The same test that Declare makes, so what the phone is shown agrees with what a request
    // would be told at that moment.
    view.declareWhy = WhyNot(call);
    view.canDeclare = view.declareWhy.empty();
    view.declarePrice = NWarDeclareReq::Price;
    view.maxDeclares = NWarDeclareReq::MostADay;
    view.declaresToday = DeclaredToday(call, ClubOf(call, call.me));
}

void AddDeclareRoutes(Routes& routes) { routes.Post<NWarDeclareReq, NWarRes>("/api/war/declare", Declare); }

}  // namespace Server
