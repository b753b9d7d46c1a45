// Cases: the crime group robs, the police and the security service may stop it. A case lives until its loot
// is due. Whoever is first has it: the officer who completes his arrest before, or else the robber. It is
// decided in one transaction, and nobody has to be there for it to end. A robber who runs loses the loot, but
// not the officer behind him; an officer who makes no arrest loses the case to others.
#include <algorithm>

#include "Engine/Random.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "server/Players/Players.h"
#include "server/Service/Careers.h"

namespace Server::Service {
namespace {

constexpr int64_t AfterShift = 300, ArrestTime = NGsCase::ArrestTime;  // seconds
constexpr int MostShown = 30;
constexpr int32_t LeastShare = 20, RacketShare = 40, RaidShare = 60;  // loot, in thousandths of the pay

struct Case {
    NGsCase shown;
    int64_t member = 0, officer = 0;
    bool fled = false;  // the robber has run, and the loot is nobody's
};

Case Read(Call& call, const Row& row) {
    Case found{.shown = {.id = row.Number(0),
                         .at = row.Number(1),
                         .until = row.Number(2),
                         .copAt = row.Number(3),
                         .loot = row.Number(4),
                         .kind = static_cast<int32_t>(row.Number(5)),
                         .status = static_cast<int32_t>(row.Number(6)),
                         .nick = CardOrGone(call, row.Number(7)).nick,
                         .target = row.Text(9),
                         .city = row.Text(10)},
               .member = row.Number(7),
               .officer = row.Number(8),
               .fled = row.Number(11) != 0};
    auto& shown = found.shown;
    shown.taken = found.officer > 0;
    shown.mine = found.member == call.me || found.officer == call.me;
    if (shown.taken) shown.copNick = CardOrGone(call, found.officer).nick;
    if (shown.taken && shown.status == NGsCase::Live)
        shown.copFac = CareerOf(call, found.officer).Place().name;
    if (found.fled && found.member == call.me && shown.status == NGsCase::Live)
        shown.status = NGsCase::Dropped;  // for him it is over
    return found;
}

#define CASES                                                                                    \
    "SELECT id, at, until, copAt, loot, kind, status, member, officer, target, city, fled FROM " \
    "service_cases "

std::string Called(const NGsCase& one) {
    return (one.kind == 0 ? "Рэкет: " : "Рейдерский захват: ") + one.target;
}

void Tell(Call& call, std::vector<int64_t> players, const std::string& title, const std::string& text) {
    call.Push(std::move(players), NEvt{.type = "notify", .title = title, .text = text, .app = "Career"});
}

// Who looks at the cases sees at once how they stand.
void ShowOfficers(Call& call, std::vector<int64_t> officers) {
    call.Push(std::move(officers), NEvt{.type = "career"});
}

std::vector<int64_t> Officers(Call& call) {
    return call.db.Numbers("SELECT player FROM careers WHERE service IN (?, ?)", Police, Security);
}

int64_t DrawLoot(const Career& member, bool raid) {
    auto& random = Engine::Random::Shared();
    const int32_t share =
        raid ? random.Range(RacketShare, RaidShare + 1) : random.Range(LeastShare, RacketShare + 1);
    return PayOf(member.Place(), member.rank) * share / 1000;
}

// Others may have it now. When the robber has run meanwhile, there is nobody left to be caught.
void LetGo(Call& call, int64_t officer) {
    call.db.Run(
        "INSERT INTO service_chases(caseId, officer) SELECT id, officer FROM service_cases "
        "WHERE officer = ? AND status = 0",
        officer);
    call.db.Run(
        "UPDATE service_cases SET status = iif(fled, ?, status), officer = 0, copAt = 0 "
        "WHERE officer = ? AND status = 0",
        NGsCase::Dropped, officer);
}

// The robber runs, from one case or from all, and leaves the loot behind. An officer who is after him may
// still catch him.
constexpr int64_t AllCases = 0;
void Flee(Call& call, int64_t member, int64_t until) {
    call.db.Run(
        "UPDATE service_cases SET fled = 1, status = iif(officer, status, ?1) "
        "WHERE member = ?2 AND status = 0 AND ?3 IN (until, ?4)",
        NGsCase::Dropped, member, until, AllCases);
}

void TellTooLate(Call& call, const Case& lost, const std::string& why) {
    Tell(call, {lost.officer}, lost.fled ? "Бригада свернула дело" : "Не успели: " + why, Called(lost.shown));
}

void Take(Call& call, const NGsCaseReq& request, NGsRes& reply) {
    const auto career = CareerOf(call, call.me);
    if (!SeesCases(career)) throw Refuse("На дела ОПГ выезжают МВД и ФСБ");
    if (CaseInHand(call, call.me) == request.id && request.id) return Show(call, career, reply);
    if (career.OnDuty()) throw Refuse("Сначала закончите смену");
    if (CaseInHand(call, call.me)) throw Refuse("Сначала завершите начатый выезд");
    const auto row = call.db.Find(CASES "WHERE id = ? AND status = 0 AND until > ?", request.id, call.now);
    if (!row) throw Refuse("Дело уже закрыто");
    const auto found = Read(call, row);
    const auto& wanted = found.shown;
    if (wanted.taken) throw Refuse("Это дело уже ведёт другой сотрудник");
    // Else friends of the robber could keep all others from it by turns.
    if (call.db.Find("SELECT 1 FROM service_chases WHERE caseId = ? AND officer = ?", wanted.id, call.me))
        throw Refuse("Вы уже выезжали на это дело — теперь очередь других");
    if (wanted.until - call.now <= ArrestTime) throw Refuse("Не успеть: бригада уже уходит с деньгами");
    call.db.Run("UPDATE service_cases SET officer = ?, copAt = ? WHERE id = ?", call.me, call.now, wanted.id);
    ShowOfficers(call, Officers(call));
    Tell(call, {found.member}, std::string(career.Place().name) + " на хвосте", Called(wanted));
    Show(call, career, reply);
}

void Drop(Call& call, const NGsReq&, NGsRes& reply) {
    LetGo(call, call.me);
    Show(call, CareerOf(call, call.me), reply);
}

void Arrest(Call& call, const NGsReq&, NGsRes& reply) {
    auto career = CareerOf(call, call.me);
    const int64_t id = CaseInHand(call, call.me);
    const auto row = call.db.Find(CASES "WHERE id = ? AND until > ?", id, call.now);
    if (!row) return Show(call, career, reply);  // over: the answer was lost, or the money is gone
    const auto found = Read(call, row);
    const auto& done = found.shown;
    if (const int64_t left = done.copAt + ArrestTime - call.now; left > 0)
        throw Refuse("Задержание ещё идёт: осталось " + Fmt::Timer(static_cast<double>(left)));
    call.db.Run("UPDATE service_cases SET status = ? WHERE id = ?", NGsCase::Busted, id);
    const int64_t prize = std::min(Prize(career), done.loot);  // friends who play robbers earn nothing by it
    career.thanks++;
    const auto tasks = Count(call, career, nullptr, done.kind != 0);
    Pay(call, call.me, prize, "премия за задержание");
    Keep(call, career);
    Tell(call, {found.member}, "Облава!", Called(done) + " — куш ушёл в вещдоки");
    reply.newsTitle = "Задержание проведено";
    reply.news = "Подозреваемый — " + done.nick + ". " + Fmt::Short(done.loot) + " ушли в вещдоки, премия " +
                 Fmt::Short(prize) + " — вам." + (tasks.empty() ? "" : " " + tasks);
    Show(call, career, reply);
}

}  // namespace

bool SeesCases(const Career& career) { return career.service == Police || career.service == Security; }

int64_t CaseInHand(Call& call, int64_t officer) {
    return call.db.Find("SELECT id FROM service_cases WHERE officer = ? AND status = 0", officer).Number(0);
}

void OpenCase(Call& call, const Career& member, const Duty& duty) {
    // Else two friends could rob and arrest without end: who breaks off his shift waits for its end.
    const auto last = call.db.Find("SELECT max(until) FROM service_cases WHERE member = ?", member.player);
    if (const int64_t left = last.Number(0) - AfterShift - call.now; left > 0)
        throw Refuse("После прошлого дела бригада отсиживается: осталось " +
                     Fmt::Timer(static_cast<double>(left)));
    const bool quiet = !call.db.Find("SELECT 1 FROM service_cases WHERE status = 0 AND officer = 0");
    const bool raid = duty.crime == Crime::Raid;
    const auto& target = Engine::Random::Shared().Pick(Targets(duty.crime));
    const auto& city = Data::At(Data::Regions(), Card(call, member.player).region).city;
    call.db.Run(
        "INSERT INTO service_cases(at, until, loot, kind, member, target, city) VALUES(?, ?, ?, ?, ?, ?, ?)",
        call.now, member.dutyTo + AfterShift, DrawLoot(member, raid), raid, member.player, target, city);
    const auto officers = Officers(call);
    ShowOfficers(call, officers);
    if (quiet)  // in a busy town they would hear nothing else
        Tell(call, officers, raid ? "ОПГ: рейдерский захват" : "ОПГ: рэкет",
             city + ", " + target + " — можно выезжать");
}

void DropShiftCase(Call& call, const Career& member) {
    Flee(call, member.player, member.dutyTo + AfterShift);
}

void LeaveCases(Call& call, int64_t player) {
    Flee(call, player, AllCases);
    LetGo(call, player);
}

// Nobody keeps a case to himself without an arrest.
void FreeCases(Call& call) {
    const auto late =
        call.db.Numbers("SELECT id FROM service_cases WHERE status = 0 AND officer > 0 AND copAt <= ?",
                        call.now - ArrestTime - NGsCase::FinishTime);
    for (const int64_t id : late) {
        const auto lost = Read(call, call.db.Find(CASES "WHERE id = ?", id));
        LetGo(call, lost.officer);
        TellTooLate(call, lost, "дело передано другим");
    }
    if (!late.empty()) ShowOfficers(call, Officers(call));
}

void EndCases(Call& call) {
    const auto due =
        call.db.Numbers("SELECT id FROM service_cases WHERE status = 0 AND until <= ?", call.now);
    for (const int64_t id : due) {
        const auto ended = Read(call, call.db.Find(CASES "WHERE id = ?", id));
        const auto& shown = ended.shown;
        call.db.Run("UPDATE service_cases SET status = ? WHERE id = ?",
                    ended.fled ? NGsCase::Dropped : NGsCase::Got, id);
        if (ended.officer) TellTooLate(call, ended, "бригада ушла с деньгами");
        if (ended.fled) continue;
        Pay(call, ended.member, shown.loot, "куш · " + shown.target);
        Tell(call, {ended.member}, "Куш ваш", Called(shown) + " · +" + Fmt::Rub(shown.loot));
    }
}

// Officers see what goes on, a member his own cases.
void ShowCases(Call& call, const Career& career, NGsRes& reply) {
    reply.cop = SeesCases(career);
    reply.crime = career.service == Gang;
    if (!reply.cop && !reply.crime) return;
    auto row =
        reply.cop ? call.db.Find(CASES "WHERE status = 0 ORDER BY id DESC LIMIT ?", MostShown)
                  : call.db.Find(CASES "WHERE member = ? ORDER BY id DESC LIMIT ?", career.player, MostShown);
    for (; row; row.Next()) reply.cases.push_back(Read(call, row).shown);
    reply.caseId = reply.cop ? CaseInHand(call, career.player) : 0;
    if (reply.caseId)
        reply.caseAt =
            call.db.Find("SELECT copAt FROM service_cases WHERE id = ?", reply.caseId).Number(0) + ArrestTime;
}

void AddCaseRoutes(Routes& routes) {
    routes.Post<NGsCaseReq, NGsRes>("/api/gs/case/take", Take);
    routes.Post<NGsReq, NGsRes>("/api/gs/case/drop", Drop);
    routes.Post<NGsReq, NGsRes>("/api/gs/case/finish", Arrest, Routes::Access::Session, Transaction::Safe);
}

}  // namespace Server::Service
