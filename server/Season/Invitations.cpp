// Invitations: a newcomer types the code of whoever told him of the game. Both are paid, the inviter when the
// newcomer has come far enough to count.
#include <algorithm>

#include "Engine/Strings.h"
#include "Net/Wire/WireReferral.h"
#include "server/Features.h"
#include "server/Season/OnePhone.h"
#include "server/Season/Season.h"
#include "server/Shows/GrantVip.h"

using namespace Engine;

namespace Server {
namespace {

// The refusals below spell out 7 days and five times, so they have to change together with
// DaysToEnter and MostGuestsAtHome.
constexpr int32_t LevelNeed = 10, DaysToEnter = 7, MostListed = 100;
constexpr int MostGuestsAtHome = 5;  // of one player, from one address
constexpr int64_t Welcome = 50'000, BonusAtLevel = 150'000, PerInvite = 200'000;

struct Step {
    int32_t need, vipDays;
    int64_t money;
    const char* title;
};
// need is also the key under which a paid step is remembered. Changing 25 to 20 would make a new
// step, paid once more to those who had the old one. The titles repeat money and vipDays and must
// agree with them.
constexpr Step steps[] = {
    {1, 1, 0, "VIP на 1 день"},
    {3, 3, 500'000, "500 000 ₽ и VIP на 3 дня"},
    {5, 7, 1'000'000, "1 млн ₽ и VIP на неделю"},
    {10, 14, 3'000'000, "3 млн ₽ и VIP на 2 недели"},
    {25, 30, 10'000'000, "10 млн ₽ и VIP на месяц"},
    {50, 60, 25'000'000, "25 млн ₽ и VIP на 2 месяца"},
    {100, 180, 60'000'000, "60 млн ₽ и VIP на полгода"},
};

void Tables(Database& db) {
    db.Script(R"(
        -- who came by whose code; who is gone has been invited all the same
        CREATE TABLE IF NOT EXISTS invited(
            player INTEGER PRIMARY KEY, by INTEGER NOT NULL, joined INTEGER NOT NULL,
            counted INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX IF NOT EXISTS invited_by ON invited(by, joined);
        CREATE TABLE IF NOT EXISTS invitation_steps(
            player INTEGER NOT NULL, need INTEGER NOT NULL, PRIMARY KEY(player, need)) WITHOUT ROWID;
        -- of bloggers; everybody else's code is his id
        CREATE TABLE IF NOT EXISTS invitation_codes(
            player INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, code TEXT NOT NULL UNIQUE);
    )");
}

// At least three digits: phones take nothing shorter than two characters for a code.
std::string CodeOf(Call& call, int64_t player) {
    const auto own = call.db.Find("SELECT code FROM invitation_codes WHERE player = ?", player).Text(0);
    if (!own.empty()) return own;
    const auto id = std::to_string(player);
    // Id 7 gives "007", id 1234 stays as it is.
    return std::string(id.size() < 3 ? 3 - id.size() : 0, '0') + id;
}

// Expects the code trimmed and in capitals, as Enter passes it and SetCode stores it. Own codes
// are tried first, then the text as an id, so a player with an own code can still be found by his
// id. 0 means that nobody has it.
int64_t OwnerOf(Call& call, const std::string& code) {
    if (auto own = call.db.Find("SELECT player FROM invitation_codes WHERE code = ?", code))
        return own.Number(0);
    const int64_t id = Strings::ToInt(code).value_or(0);
    return call.db.Find("SELECT id FROM accounts WHERE id = ?", id).Number(0);
}

int32_t Counted(Call& call, int64_t player) {
    return static_cast<int32_t>(
        call.db.Find("SELECT count(*) FROM invited WHERE by = ? AND counted", player).Number(0));
}

std::string WhyNoCode(Call& call) {
    const auto created = call.db.Find("SELECT created FROM accounts WHERE id = ?", call.me).Number(0);
    // Comes before the check of days, so an invited player gets this reason also after the first
    // week.
    if (call.db.Find("SELECT 1 FROM invited WHERE player = ?", call.me))
        return "Вы уже вводили код приглашения";
    // At exactly 7 days after creation it is already too late.
    if (call.now - created >= DaysToEnter * SecondsOfDay)
        return "Код можно ввести только в первые 7 дней игры";
    return "";
}

void Show(Call& call, int64_t player, NRefRes& reply) {
    reply.code = reply.myCode = CodeOf(call, player);
    reply.levelNeed = LevelNeed;
    reply.perInvite = PerInvite;
    reply.welcome = Welcome;
    reply.bonusAtLevel = BonusAtLevel;
    reply.counted = Counted(call, player);
    reply.invited =
        static_cast<int32_t>(call.db.Find("SELECT count(*) FROM invited WHERE by = ?", player).Number(0));
    if (auto by = call.db.Find("SELECT by FROM invited WHERE player = ?", player))
        reply.invitedBy = CardOrGone(call, by.Number(0)).nick;
    // WhyNoCode looks at call.me, so its answer fits only his own page; SetCode may show the page
    // of somebody else.
    reply.enterNote = player == call.me ? WhyNoCode(call) : "";
    reply.canEnter = player == call.me && reply.enterNote.empty();
    for (auto& step : steps)
        reply.steps.push_back(
            {.need = step.need,
             .vipDays = step.vipDays,
             .money = step.money,
             .title = step.title,
             .got = bool(call.db.Find("SELECT 1 FROM invitation_steps WHERE player = ? AND need = ?", player,
                                      step.need))});
    for (auto row = call.db.Find(
             "SELECT player, joined, counted FROM invited WHERE by = ? ORDER BY joined DESC LIMIT ?", player,
             MostListed);
         row; row.Next()) {
        const auto card = CardOrGone(call, row.Number(0));
        reply.list.push_back({.id = row.Number(0),
                              .joined = row.Number(1),
                              .nick = card.nick,
                              .level = card.level,
                              .counted = row.Number(2) != 0});
    }
}

void Enter(Call& call, const NRefReq& request, NRefRes& reply) {
    call.Limit("invitation", 10, 60, "Слишком много попыток — подождите минуту");
    if (const auto why = WhyNoCode(call); !why.empty()) throw Refuse(why);
    const int64_t by = OwnerOf(call, Strings::Upper(Strings::Trim(request.code)));
    if (!by) throw Refuse("Такого кода нет");
    const OnePhone phone(call);
    if (by == call.me || phone.Is(by)) throw Refuse("Свой код ввести нельзя");
    if (phone.Did("invitation")) throw Refuse("На этом телефоне код приглашения уже вводили");
    // Counted apart for each inviter, whose id is part of the key.
    if (!phone.OnceMoreHere("invited by " + std::to_string(by), MostGuestsAtHome))
        throw Refuse("С вашего IP-адреса код этого игрока уже ввели пять раз");
    phone.Keep("invitation");
    call.db.Run("INSERT INTO invited(player, by, joined) VALUES(?, ?, ?)", call.me, by, call.now);
    Deliver(call, call.me, "money", "Подарок по приглашению", Welcome);
    // The row in invited has to be written before this call, which marks that row: a newcomer who
    // is already at level 10 counts at once. Show comes after it so that the reply holds the new
    // state.
    LevelOfInvited(call, Card(call, call.me).level);
    Show(call, call.me, reply);
}

// Goes through all steps and not only the newest. The insert claims a step: where the row exists
// already it changes nothing and the step is skipped. With 3 counted, the steps for 1 and 3
// qualify, and only those not yet claimed are paid.
void RewardSteps(Call& call, int64_t player) {
    const int32_t counted = Counted(call, player);
    for (auto& step : steps) {
        if (counted < step.need ||
            !call.db.Run("INSERT OR IGNORE INTO invitation_steps VALUES(?, ?)", player, step.need))
            continue;
        const auto title = "Приглашённых игроков: " + std::to_string(step.need);
        // The first step has no money and gives VIP days alone.
        if (step.money > 0) Deliver(call, player, "money", title, step.money);
        GrantVip(call, player, step.vipDays, title);
    }
}

// A blogger's own code has a letter, or it could be another player's id.
void SetCode(Call& call, const NRefReq& request, NRefRes& reply) {
    const auto staff = Staff::Need(call, 6);  // the card of a player offers it to them
    NeedPlayer(call, request.player);
    const auto code = Strings::Upper(Strings::Trim(request.code));
    // The old code goes first. Otherwise the player's own row would make the insert below do
    // nothing, which is taken to mean that somebody else has the code. With an empty request
    // nothing is inserted afterwards, so the code is simply removed.
    call.db.Run("DELETE FROM invitation_codes WHERE player = ?", request.player);
    if (!code.empty()) {
        NeedCode("Код", code, NRefReq::ShortestOwn, NRefReq::LongestCode);
        if (std::ranges::none_of(Strings::CodePoints(code), Strings::IsLetter))
            throw Refuse("В коде нужна хотя бы одна буква");
        if (!call.db.Run("INSERT OR IGNORE INTO invitation_codes VALUES(?, ?)", request.player, code))
            throw Refuse("Этот код уже занят");
    }
    staff.Log(call, {"refcode", request.player, "Код приглашения: " + (code.empty() ? "снят" : code)});
    Show(call, request.player, reply);
}

void AddRoutes(Routes& routes) {
    routes.Get<NRefRes>("/api/ref", [](Call& call, NRefRes& reply) { Show(call, call.me, reply); });
    routes.Post<NRefReq, NRefRes>("/api/ref/enter", Enter, Routes::Access::Session, Transaction::Safe);
    routes.Post<NRefReq, NRefRes>("/api/qel/owner/refcode", SetCode);
}

}  // namespace

// Works for the newcomer, who is call.me. The update is a gate: it changes a row only for someone
// who was invited and has not been counted, so repeated calls from level 10 on pay once. At level
// 9 nothing happens.
void LevelOfInvited(Call& call, int32_t level) {
    if (level < LevelNeed ||
        !call.db.Run("UPDATE invited SET counted = 1 WHERE player = ? AND NOT counted", call.me))
        return;
    const int64_t by = call.db.Find("SELECT by FROM invited WHERE player = ?", call.me).Number(0);
    Deliver(call, call.me, "money", "Бонус по приглашению: " + std::to_string(LevelNeed) + " уровень",
            BonusAtLevel);
    // The newcomer has his bonus by now; an inviter whose account is gone gets none, though
    // invited still names him.
    if (!call.db.Find("SELECT 1 FROM accounts WHERE id = ?", by)) return;
    Deliver(call, by, "money", "Приглашённый игрок: " + Card(call, call.me).nick, PerInvite);
    // counted is set already, so the total checked there includes this newcomer.
    RewardSteps(call, by);
}

Feature InvitationsFeature() { return {.tables = Tables, .routes = {AddRoutes}}; }

}  // namespace Server
