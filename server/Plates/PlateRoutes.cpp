// The registry of plates: every number belongs to one player. Phones are granted new ones here and report
// what they have; a number that its owner does not report any more is free for everybody.
#include <algorithm>
#include <set>

#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Game/Plates/CustomPlates.h"
#include "Game/Plates/Plates.h"
#include "Game/Records.h"
#include "Net/Wire/WirePlates.h"
#include "server/Deals/CarNumbers.h"
#include "server/Plates/PlateClaims.h"
#include "server/Players/Players.h"

namespace Server {
namespace {

constexpr size_t MostItems = 5000, MostCandidates = 40;
// A full reserve and a plate on each of four hundred cars. Who honestly has more keeps them all, only that
// nobody guards the rest for him; a phone that lies could else take every free number.
constexpr int64_t MostHeld = 500;
constexpr int64_t Forgotten = 100;                     // seconds; phones use what they are granted within 90
constexpr int64_t InTransit = 10LL * 365 * 24 * 3600;  // a bought car waits for its owner as long as he likes

struct Owned {
    int64_t owner = 0;    // 0 = nobody
    int64_t until = 0;    // it waits for him; 0 = his phone has it
    int64_t missing = 0;  // since when it does not say so: it was granted the number, or has lost it
};
Owned Look(Call& call, const std::string& key) {
    auto row = call.db.Find("SELECT owner, until, missing FROM plates WHERE key = ?", key);
    return {row.Number(0), row.Number(1), row.Number(2)};
}

void Changed(Call& call) {
    call.server.SetSetting(
        "plates", std::to_string(Engine::Strings::ToInt(call.server.Setting("plates")).value_or(0) + 1));
}
int64_t Version(Call& call) { return Engine::Strings::ToInt(call.server.Setting("plates")).value_or(0); }

// What its owner has bought stays bought while it is his.
void Give(Call& call, const std::string& key, int64_t owner, int64_t until, int64_t missing = 0) {
    call.db.Run(
        "INSERT INTO plates(key, owner, until, missing) VALUES(?1, ?2, ?3, ?4) ON CONFLICT DO UPDATE SET "
        "bought = bought AND owner = ?2, owner = ?2, until = ?3, missing = ?4, claim = 0",
        key, owner, until, missing);
    Changed(call);
}

// Its seller has it no more, and nobody else has it yet.
bool OnMarket(Call& call, const std::string& key) {
    return bool(call.db.Find("SELECT 1 FROM plate_lots WHERE key = ? AND status = 0", key));
}

// Plates that are promised with a car that is on offer: until that has ended they stay with it.
class Promised {
  public:
    explicit Promised(Call& call) {
        for (auto row = call.db.Find(
                 "SELECT plate FROM deals WHERE seller = ? AND plate != '' AND kind IN (0, 1, 2) "
                 "AND status IN (0, 1) AND (status = 0 OR kind = 0)",
                 call.me);
             row; row.Next())
            plates_.insert(row.Text(0));
    }
    bool Has(const std::string& key) const {
        return plates_.contains(Engine::Strings::Replace(key, "|", " "));
    }

  private:
    std::set<std::string> plates_;
};

int64_t Held(Call& call) {
    return call.db.Find("SELECT count(*) FROM plates WHERE owner = ?", call.me).Number(0);
}

struct Kept {
    std::string key;
    int64_t missing = 0;
    bool bought = false;
};
// What his phone has: it is on no offer, and not on its way to him.
std::vector<Kept> KeptByPhone(Call& call) {
    std::vector<Kept> all;
    const Promised promised(call);
    for (auto row =
             call.db.Find("SELECT key, missing, bought FROM plates WHERE owner = ? AND until = 0 AND key NOT "
                          "IN (SELECT key FROM plate_lots WHERE status = 0)",
                          call.me);
         row; row.Next())
        if (!promised.Has(row.Text(0))) all.push_back({row.Text(0), row.Number(1), row.Number(2) != 0});
    return all;
}

// A rare one that he draws is guarded, however many he has.
void FreePlainest(Call& call) {
    auto plates = KeptByPhone(call);
    std::erase_if(plates, [](auto& plate) { return plate.bought; });
    const auto plainest = std::ranges::min_element(plates, {}, [](auto& plate) {
        const auto parts = Engine::Strings::Split(plate.key, "|");
        return Plates::Score(parts[0], parts[1]);
    });
    if (plainest != plates.end()) call.db.Run("DELETE FROM plates WHERE key = ?", plainest->key);
}

bool IsKey(const std::string& key) {
    const auto parts = Engine::Strings::Split(key, "|");
    return parts.size() == 2 && !parts[0].empty() && key.size() <= 40 && key.find(';') == key.npos;
}

// ---- Drawing by machine. It is only looked for when a test or the staff has switched that on.

int64_t Minutes(Call& call) { return Engine::Strings::ToInt(call.server.Setting("antibot")).value_or(0); }

void NeedPerson(Call& call) {
    const int64_t minutes = Minutes(call);
    if (minutes < 1) return;
    auto row = call.db.Find("SELECT since, last, blockUntil FROM antibot WHERE account = ?", call.me);
    if (row.Number(2) > call.now) throw Refuse(NPlateIssueRes::Blocked + std::to_string(row.Number(2)));
    const bool goesOn = row && call.now - row.Number(1) < 300;
    if (goesOn && call.now - row.Number(0) >= minutes * 60) throw Refuse(NPlateIssueRes::Captcha);
    call.db.Run(
        "INSERT INTO antibot(account, since, last) VALUES(?1, ?2, ?2) "
        "ON CONFLICT DO UPDATE SET last = ?2, since = iif(?3, since, ?2)",
        call.me, call.now, goesOn);
}

// What he is granted is his until his phone reports without it, and be it next month: he pays for it there, and may
// close the game at once.
void Issue(Call& call, const NPlateIssueReq& request, NPlateIssueRes& reply) {
    if (request.cands.size() > MostCandidates) throw Refuse("Слишком много номеров");
    if (request.kind == "spin" || request.kind == "roll") NeedPerson(call);
    for (auto& wanted : request.cands) {
        if (!IsKey(wanted.k)) throw Refuse("Неверный номер");
        const auto now = Look(call, wanted.k);
        const bool mineToUse = now.owner == call.me && now.missing;
        if (now.owner && !mineToUse) continue;
        Give(call, wanted.k, call.me, 0, call.now);
        if (Held(call) > MostHeld) FreePlainest(call);
        reply.k = wanted.k;
        return;
    }
    throw Refuse(NPlateIssueRes::Taken);
}

// ---- Numbers that players make up

NPlateCustomRes Wish(Call& call, const std::string& key) {
    const auto parts = Engine::Strings::Split(key, "|");
    if (parts.size() != 2) throw Refuse("Неверный номер");
    if (auto why = Plates::CustomError(parts[0], parts[1]); !why.empty()) throw Refuse(why);
    const int64_t owner = Look(call, key).owner;
    if (owner) throw Refuse(owner == call.me ? "Этот номер уже ваш" : "Этот номер уже занят");
    NPlateCustomRes wish;
    wish.k = key;
    wish.tier = Plates::Tier(Plates::Score(parts[0], parts[1]));
    return wish;
}

void CheckCustom(Call& call, NPlateCustomRes& reply) {
    call.Limit("customplate", 30, 60);
    reply = Wish(call, call.Query("k"));
    reply.ok = true;
}

// It is his at once: should the answer be lost, the next report brings the plate to his phone.
void BuyCustom(Call& call, const NPlateCustomReq& request, NPlateCustomRes& reply) {
    reply = Wish(call, request.k);
    reply.ok = true;
    const auto parts = Engine::Strings::Split(request.k, "|");
    call.Costs(Plates::CustomPrice(parts[0], parts[1]));
    Give(call, request.k, call.me, 0);
    call.db.Run("UPDATE plates SET bought = 1 WHERE key = ?", request.k);
}

// ---- What a phone has

void Report(Call& call, const NPlateItem& item, int64_t& held, NPlateSyncRes& reply) {
    const auto now = Look(call, item.k);
    if ((now.owner && now.owner != call.me) || OnMarket(call, item.k)) {
        if (!call.db.Find("SELECT 1 FROM plates WHERE key = ? AND claim = ?", item.k, call.me))
            (item.car ? reply.replace : reply.drop).push_back(item.k);
    } else if (now.owner ? now.until || now.missing : held < MostHeld) {
        held += !now.owner;
        Give(call, item.k, call.me, 0);
    }
}

// Bought numbers come back. Others are free, but not on the word of one report: it may have been on its way
// for long. `ahead`: the phone knows more than this server, and what he had bought he has sold.
void Miss(Call& call, const std::set<std::string>& reported, bool ahead, NPlateSyncRes& reply) {
    for (auto& plate : KeptByPhone(call)) {
        if (reported.contains(plate.key)) continue;
        if (plate.bought && ahead)
            call.db.Run("UPDATE plates SET bought = 0 WHERE key = ?", plate.key);
        else if (plate.bought)
            reply.restore.push_back(plate.key);
        else if (!plate.missing)
            call.db.Run("UPDATE plates SET missing = ? WHERE key = ?", call.now, plate.key);
        else if (call.now - plate.missing >= Forgotten &&
                 call.db.Run("DELETE FROM plates WHERE key = ?", plate.key))
            Changed(call);
    }
}

void Sync(Call& call, const NPlateSyncReq& request, NPlateSyncRes& reply) {
    if (request.items.size() > MostItems) throw Refuse("Слишком много номеров");
    std::set<std::string> reported;
    const bool ahead = FirstAfterBackup(call, request.srvSeq);
    if (ahead) ClaimPlates(call, request.items);
    int64_t held = Held(call);
    for (auto& item : request.items) {
        if (!IsKey(item.k)) continue;  // one bad plate costs no others
        Report(call, item, held, reply);
        reported.insert(item.k);
    }
    AnswerClaims(call, reported, request.lots);
    Miss(call, reported, ahead, reply);
    reply.ver = Version(call);
}

void Taken(Call& call, NPlateTakenRes& reply) {
    for (auto row = call.db.Find("SELECT key FROM plates WHERE owner != ?", call.me); row; row.Next())
        reply.keys.push_back(row.Text(0));
    reply.ver = Version(call);
}

void Release(Call& call, const NPlateReleaseReq& request, NRes&) {
    if (request.keys.size() > MostItems) throw Refuse("Слишком много номеров");
    const Promised promised(call);
    for (auto& key : request.keys)
        if (!promised.Has(key) && !OnMarket(call, key) &&
            call.db.Run("DELETE FROM plates WHERE key = ? AND owner = ?", key, call.me))
            Changed(call);
}

// ---- The code that a person types

void Challenge(Call& call, NAntiBotRes& reply) {
    auto row = call.db.Find("SELECT code, left, blockUntil FROM antibot WHERE account = ?", call.me);
    reply.blockUntil = row.Number(2) > call.now ? row.Number(2) : 0;
    if (!row || reply.blockUntil || Minutes(call) < 1) return;
    reply.left = static_cast<int32_t>(row.Number(1));
    reply.code = row.Text(0);
}

std::string NewCode() {
    std::string code;
    for (unsigned char byte : Engine::Crypto::RandomBytes(4)) code += char('0' + byte % 10);
    return code;
}

void AskCode(Call& call, NAntiBotRes& reply) {
    if (call.db.Find("SELECT 1 FROM antibot WHERE account = ? AND code = ''", call.me))
        call.db.Run("UPDATE antibot SET code = ?, left = 3 WHERE account = ?", NewCode(), call.me);
    Challenge(call, reply);
}

void Answer(Call& call, const NAntiBotReq& request, NAntiBotRes& reply) {
    constexpr int64_t block = 3600;
    auto row = call.db.Find("SELECT code, left FROM antibot WHERE account = ?", call.me);
    const int64_t left = row.Number(1) - 1;
    if (!row || row.Text(0).empty() || row.Text(0) == request.answer) {
        call.db.Run("UPDATE antibot SET code = '', since = ?1, last = ?1 WHERE account = ?2", call.now,
                    call.me);
        reply.note = "ok";
    } else if (left < 1) {
        reply.blockUntil = call.now + block;
        reply.note = "blocked";
        call.db.Run("UPDATE antibot SET code = '', blockUntil = ? WHERE account = ?", reply.blockUntil,
                    call.me);
    } else {
        call.db.Run("UPDATE antibot SET code = ?, left = ? WHERE account = ?", NewCode(), left, call.me);
        Challenge(call, reply);
        reply.note = "wrong";
    }
}

}  // namespace

// A plate that goes with its car is the buyer's at once, though his phone will report it only later. When
// nobody has the car any more it is free, also a bought one.
void HandOverCar(Call& call, const std::string& carJson, int64_t from, int64_t to) {
    const auto car = Engine::Json::Read<Car>(carJson);
    if (!car) return;
    if (car->registered && !car->plateNum.empty() && !car->keepPlate) {
        const auto key = Plates::Key(car->plateNum, car->plateReg);
        const int64_t owner = Look(call, key).owner;
        const bool his = (!owner || owner == from) && !OthersPlate(call, key, from);
        if (his && to) Give(call, key, to, call.now + InTransit);
        if (his && !to && call.db.Run("DELETE FROM plates WHERE key = ?", key)) Changed(call);
        call.db.Run("UPDATE plates SET claim = ? WHERE key = ? AND claim = ?", to, key, from);
    }
    HandOverNumber(call, car->sn, from, to);
}

bool PromisePlate(Call& call, const std::string& key) {
    if (OthersPlate(call, key, call.me)) {
        // He may have it rightly, and would lose it together with the car.
        if (call.db.Find("SELECT 1 FROM plates WHERE key = ? AND claim = ?", key, call.me))
            throw Refuse("Номер ещё не закреплён за вами: оставьте его себе или продайте машину позже");
        return false;
    }
    if (!Look(call, key).owner && Held(call) < MostHeld) Give(call, key, call.me, 0);
    return true;
}

void PlateToMarket(Call& call, const std::string& key) {
    const int64_t owner = Look(call, key).owner;
    if (!owner) throw Refuse("Этот номер ещё не закреплён за вами");  // phones report theirs before
    if (owner != call.me) throw Refuse("Этот номер закреплён за другим игроком");
    if (OnMarket(call, key)) throw Refuse("Этот номер уже на Рынке");
    if (Promised(call).Has(key)) throw Refuse("Этот номер продаётся вместе с машиной");
    Give(call, key, call.me, 0);
}

// By the same rules as one that a player makes up
std::string GrantPlate(Call& call, const std::string& typed, int64_t to) {
    const auto parts = Engine::Strings::Split(typed, "|");
    if (parts.size() != 2) throw Refuse("Неверный номер");
    const auto number = Plates::NormNum(parts[0]), region = Engine::Strings::Trim(parts[1]);
    if (auto why = Plates::CustomError(number, region); !why.empty()) throw Refuse(why);
    const auto key = Plates::Key(number, region);
    if (Look(call, key).owner || OnMarket(call, key)) throw Refuse("Этот номер уже занят");
    Give(call, key, to, call.now + InTransit);
    return key;
}

void PlateFromMarket(Call& call, const std::string& key, int64_t to) {
    Give(call, key, to, call.now + InTransit);
}

void AddPlateRoutes(Routes& routes) {
    routes.Post<NPlateIssueReq, NPlateIssueRes>("/api/plates/issue", Issue);
    routes.Post<NPlateSyncReq, NPlateSyncRes>("/api/plates/sync", Sync);
    routes.Get<NPlateTakenRes>("/api/plates/taken", Taken);
    routes.Post<NPlateReleaseReq, NRes>("/api/plates/release", Release);
    routes.Get<NPlateCustomRes>("/api/plates/custom", CheckCustom);
    routes.Post<NPlateCustomReq, NPlateCustomRes>("/api/plates/custom", BuyCustom);
    routes.Get<NAntiBotRes>("/api/antibot", AskCode);
    routes.Post<NAntiBotReq, NAntiBotRes>("/api/antibot", Answer);
}

}  // namespace Server
