// Promo codes: the staff make them, each player uses one once, and so does each phone.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Player/Frames.h"
#include "Game/Tables/DataRules.h"
#include "Net/Wire/WirePromo.h"
#include "server/Features.h"
#include "server/Players/Players.h"
#include "server/Season/OnePhone.h"
#include "server/Season/Season.h"
#include "server/Shows/GrantVip.h"

using namespace Engine;

namespace Server {
namespace {

// A longer note is cut to this length in Create, not refused.
constexpr int32_t LongestNote = 100;
constexpr int MostAtHome = 5;  // uses of a code from one address by newcomers
constexpr int64_t MostGift = 1'000'000'000, MostVipDays = 365, MostDays = 3650;

// Two columns take zero for "none": maxUses 0 sets no limit and until 0 sets no end. promo_uses
// has no reference to accounts, so a deleted player's use still counts towards maxUses. Its
// primary key holds one row for each code and player.
void Tables(Database& db) {
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS promos(
            code TEXT PRIMARY KEY, frame TEXT NOT NULL, note TEXT NOT NULL, money INTEGER NOT NULL,
            vipDays INTEGER NOT NULL, maxUses INTEGER NOT NULL, until INTEGER NOT NULL, created INTEGER NOT NULL,
            by INTEGER NOT NULL, off INTEGER NOT NULL DEFAULT 0) WITHOUT ROWID;
        -- players who are gone have used them all the same
        CREATE TABLE IF NOT EXISTS promo_uses(
            code TEXT NOT NULL, player INTEGER NOT NULL, PRIMARY KEY(code, player)) WITHOUT ROWID;
    )");
}

// Whoever gets one wears it at once. Those of the staff's ranks are not to be had.
bool CanBeGiven(const std::string& frame) {
    return frame == Frames::Vip.id || std::ranges::count(Frames::All, frame, &Frames::Def::id);
}

// Codes are compared exactly in the queries, so what is typed has to take this form both when a
// code is made and when it is used: " sale5 " becomes "SALE5".
std::string CodeOf(const std::string& typed) { return Strings::Upper(Strings::Trim(typed)); }

// FromRow reads these columns by position, and their order is not that of the table: a column
// added here has to go at the end or shift the numbers there. The space at the end parts the text
// from the clause that follows it.
#define PROMOS "SELECT code, frame, by, note, money, until, created, vipDays, maxUses, off FROM promos "
NPromo FromRow(Call& call, const Row& row) {
    NPromo promo{.code = row.Text(0),
                 .frame = row.Text(1),
                 .byNick = row.Number(2) ? CardOrGone(call, row.Number(2)).nick : "сервер",
                 .note = row.Text(3),
                 .money = row.Number(4),
                 .until = row.Number(5),
                 .created = row.Number(6),
                 .vipDays = static_cast<int32_t>(row.Number(7)),
                 .maxUses = static_cast<int32_t>(row.Number(8)),
                 .off = row.Number(9) != 0};
    // A query for each code. The full list of players is needed twice: Usable looks for the asking
    // player in it and takes its length as the number of uses so far.
    for (auto use = call.db.Find("SELECT player FROM promo_uses WHERE code = ?", promo.code); use; use.Next())
        promo.used.push_back(use.Number(0));
    return promo;
}

// For players ---------------------------------------------------------------------------------------------

NPromo Usable(Call& call, const std::string& code) {
    // Stands before the lookup, so that a try with a wrong code is limited like a try with a right
    // one.
    call.Limit("promo", 10, 60, "Слишком много попыток — подождите минуту");
    const auto row = call.db.Find(PROMOS "WHERE code = ?", code);
    if (!row) throw Refuse("Такого промокода нет");
    const auto promo = FromRow(call, row);
    if (promo.off) throw Refuse("Промокод отключён");
    // At the very second of until the code is already over; until 0 never runs out.
    if (promo.until > 0 && promo.until <= call.now) throw Refuse("Срок промокода истёк");
    if (std::ranges::count(promo.used, call.me)) throw Refuse("Вы уже активировали этот промокод");
    // With maxUses 3 the third player still finds two uses and passes, the fourth finds three and
    // is refused.
    if (promo.maxUses > 0 && std::ssize(promo.used) >= promo.maxUses) throw Refuse("Промокод закончился");
    return promo;
}

// Made-up phones have not. Of players that have, hundreds may share an address: that of a mobile network.
bool HasPlayedLong(Call& call) { return ConfirmedLevel(call, call.me) == Data::MaxLevel; }

// Every refusal written here stands before the first write, so a refused player has neither used
// up the code nor marked the phone. The marks of the phone carry the code as CodeOf wrote it, so
// another way of typing it leads to the same mark.
void Redeem(Call& call, const NPromoReq& request, NPromoRes& reply) {
    const auto promo = Usable(call, CodeOf(request.code));
    const OnePhone phone(call);
    if (phone.Did("promo:" + promo.code)) throw Refuse("На этом телефоне промокод уже активирован");
    // For a player who has played long, OnceMoreHere is not called at all, because the first
    // condition already decides. The refusal spells out the number of MostAtHome in words, so the
    // two have to be changed together.
    if (!HasPlayedLong(call) && !phone.OnceMoreHere("promo:" + promo.code, MostAtHome))
        throw Refuse("С вашего IP-адреса этот промокод уже активировали пять раз");
    phone.Keep("promo:" + promo.code);
    // Written before the gifts: the primary key takes no second row for the same code and player.
    call.db.Run("INSERT INTO promo_uses VALUES(?, ?)", promo.code, call.me);

    std::vector<std::string> got;
    if (promo.money > 0) {
        Deliver(call, call.me, "money", "Промокод " + promo.code, promo.money);
        got.push_back("+" + Fmt::Rub(promo.money));
    }
    if (promo.vipDays > 0) {
        GrantVip(call, call.me, promo.vipDays, "Промокод " + promo.code);
        got.push_back("VIP на " + std::to_string(promo.vipDays) + " " +
                      Fmt::Plural(promo.vipDays, "день", "дня", "дней"));
    }
    // Asked again although Create has asked already: a stored frame that can no longer be given is
    // passed over, and the money and VIP days of the code still arrive. It comes after GrantVip,
    // so the frame of the code is the last one written here.
    if (CanBeGiven(promo.frame)) {
        call.db.Run("UPDATE accounts SET frame = ? WHERE id = ?", promo.frame, call.me);
        got.push_back("рамка «" + Frames::Name(promo.frame) + "»");
    }
    reply.note = "Промокод активирован: " + Strings::Join(got, ", ");
}

// For those who make them ---------------------------------------------------------------------------------

void List(Call& call, NPromoRes& reply) {
    for (auto row = call.db.Find(PROMOS "ORDER BY created DESC, code"); row; row.Next())
        reply.list.push_back(FromRow(call, row));
}

// True when a request holds nothing but a code and the switch. Change and Deed both decide by it,
// so a new field of the request that describes a gift or a limit belongs here too.
bool OnlySwitches(const NPromoReq& r) {
    return r.money == 0 && r.vipDays == 0 && r.maxUses == 0 && r.days == 0 && r.frame.empty() &&
           r.note.empty();
}

void Create(Call& call, const NPromoReq& request, const std::string& code) {
    const auto outside = [](int64_t value, int64_t most) { return value < 0 || value > most; };
    if (outside(request.money, MostGift) || outside(request.vipDays, MostVipDays) ||
        outside(request.maxUses, INT32_MAX) || outside(request.days, MostDays))
        throw Refuse("Проверьте числа: до 1 млрд ₽, до 365 дней VIP, действует до 3650 дней");
    if (!request.frame.empty() && !CanBeGiven(request.frame)) throw Refuse("Такой рамки нет");
    // A frame alone is enough as well. A request to switch an unknown code also ends here, since
    // Change passes it on to Create and it offers nothing.
    if (request.money == 0 && request.vipDays == 0 && request.frame.empty())
        throw Refuse("Укажите деньги или дни VIP");
    NeedCode("Код", code, NPromoReq::ShortestCode, NPromoReq::LongestCode);
    // The column off is left to its default, so a new code starts switched on whatever the request
    // says of off. Seven days give an until of now plus seven times SecondsOfDay; no days give 0,
    // which Usable reads as no end.
    call.db.Run(
        "INSERT INTO promos(code, frame, note, money, vipDays, maxUses, until, created, by) "
        "VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?)",
        code, request.frame, Strings::Cut(OneLine(request.note), LongestNote), request.money, request.vipDays,
        request.maxUses, request.days > 0 ? call.now + request.days * SecondsOfDay : 0, call.now, call.me);
}

// One request makes a code and switches one: what says more than that wants a new one.
void Change(Call& call, const NPromoReq& request) {
    const auto code = CodeOf(request.code);
    const bool known = bool(call.db.Find("SELECT 1 FROM promos WHERE code = ?", code));
    if (!known) return Create(call, request, code);
    // What a code gives is fixed once it is made; here it can only be switched on or off.
    if (!OnlySwitches(request)) throw Refuse("Такой промокод уже есть");
    call.db.Run("UPDATE promos SET off = ? WHERE code = ?", request.off, code);
}

// For the staff's journal
std::string Deed(const NPromoReq& r) {
    // Meant for after Change has succeeded: a request with more than a switch can then only have
    // made a new code.
    return "Промокод " + CodeOf(r.code) +
           (!OnlySwitches(r) ? ": создан"
            : r.off          ? ": отключён"
                             : ": включён");
}

// The second word is either the money or the switch, and for a switch the money must stay 0.
// Numbers after "on" or "off" would still be read: "on 5" sets five VIP days, so Change would no
// longer take it for a switch.
std::string Promo(Call& call, const Words& words) {
    const auto second = Text(words, 2);
    const bool switches = second == "on" || second == "off";
    Change(call, {.code = Text(words, 1),
                  .money = switches ? 0 : Number(words, 2),
                  .vipDays = static_cast<int32_t>(Number(words, 3)),
                  .maxUses = static_cast<int32_t>(Number(words, 4)),
                  .days = static_cast<int32_t>(Number(words, 5)),
                  .off = second == "off"});
    return switches ? "The code is " + second : "Players can use the code";
}

void AddRoutes(Routes& routes) {
    routes.Post<NPromoReq, NPromoRes>("/api/promo/redeem", Redeem, Routes::Access::Session,
                                      Transaction::Safe);
    routes.Get<NPromoRes>("/api/qel/owner/promos", [](Call& call, NPromoRes& reply) {
        NeedOwner(call);
        List(call, reply);
    });
    routes.Post<NPromoReq, NPromoRes>("/api/qel/owner/promo",
                                      [](Call& call, const NPromoReq& request, NPromoRes& reply) {
                                          // Comes first, so that nobody but an owner gets as far
                                          // as Change. The journal is written after the change,
                                          // and the list is read last so that it shows the new
                                          // state.
                                          const auto owner = Staff::Need(call, Staff::Owner);
                                          Change(call, request);
                                          owner.Log(call, {"promo", 0, Deed(request), request.money});
                                          List(call, reply);
                                      });
}

}  // namespace

Feature PromoCodesFeature() {
    return {.tables = Tables,
            .routes = {AddRoutes},
            .orders = {{"promo", "CODE MONEY [VIP_DAYS USES DAYS] | CODE on|off", 2, Promo}}};
}

}  // namespace Server
