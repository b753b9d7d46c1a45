// SIM cards: the phone numbers of players.
#include <algorithm>

#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "server/Players/Players.h"

namespace Server {
namespace {

// Written into each new row, so another value here changes only numbers given from then on.
constexpr auto Operator = "DER Ozover";
// "70" and nine digits: no real number begins so.
std::string NewNumber(Call& call) {
    // The tries are bounded so that a nearly full range ends in a refusal instead of an endless
    // loop.
    for (int tries = 0; tries < 100; tries++) {
        std::string number = "70";
        // The byte is unsigned so that the remainder stays within 0 to 9: 137 gives '7'. With "70"
        // in front that makes 11 digits, the length PhoneDigits brings numbers to.
        for (unsigned char byte : Engine::Crypto::RandomBytes(9)) number += char('0' + byte % 10);
        if (!call.db.Find("SELECT 1 FROM sims WHERE number = ?", number)) return number;
    }
    throw Refuse("Свободных номеров сейчас нет");
}

// Does not clear the mark of other SIMs: `main` may be true only for an account that has none yet.
void Give(Call& call, int64_t account, bool main) {
    call.db.Run("INSERT INTO sims(owner, number, op, created, main) VALUES(?, ?, ?, ?, ?)", account,
                NewNumber(call), Operator, call.now, main);
}

void NeedOwn(Call& call, int64_t sim) {
    if (!call.db.Find("SELECT 1 FROM sims WHERE id = ? AND owner = ?", sim, call.me))
        throw Refuse("Это не ваш номер");
}

void Issue(Call& call, const NSimReq&, NSimRes& reply) {
    call.Costs(NSimReq::Price);
    // The text names the limit in words, so it has to change together with NSimReq::Most.
    if (SimsOf(call, call.me).size() >= NSimReq::Most) throw Refuse("Не больше двух номеров");
    Give(call, call.me, false);
    reply.sims = SimsOf(call, call.me);
    // SimsOf sorts by id and ids only grow, so the last one is the SIM just given.
    reply.sim = std::make_shared<NSim>(reply.sims.back());
}

void MakeMain(Call& call, int64_t sim) {
    // One statement marks the chosen SIM and unmarks the player's others. With an id that is not
    // his, all would end unmarked, so callers check it first.
    call.db.Run("UPDATE sims SET main = (id = ?) WHERE owner = ?", sim, call.me);
}

void Primary(Call& call, const NSimReq& request, NSimRes& reply) {
    NeedOwn(call, request.id);
    MakeMain(call, request.id);
    reply.sims = SimsOf(call, call.me);
}

void CloseSim(Call& call, const NSimReq& request, NSimRes& reply) {
    NeedOwn(call, request.id);
    // Checked before deleting, so at least one SIM is left for sims[0] below.
    if (SimsOf(call, call.me).size() < 2) throw Refuse("Единственный номер отключить нельзя");
    call.db.Run("DELETE FROM sims WHERE id = ?", request.id);
    reply.sims = SimsOf(call, call.me);
    // When the main number was closed, the oldest one left takes over. The list was read before
    // that, hence the mark is also set in the reply by hand.
    if (std::ranges::any_of(reply.sims, &NSim::primary)) return;
    MakeMain(call, reply.sims[0].id);
    reply.sims[0].primary = true;
}

void Phone(Call& call, NPhoneRes& reply) {
    call.Limit("phone", 20, 60);
    std::string number = PhoneDigits(call.arg);
    auto row = call.db.Find("SELECT owner FROM sims WHERE number = ?", number);
    if (!row) throw Refuse("Номер не найден");
    auto holder = Card(call, row.Number(0));
    reply.id = holder.id;
    reply.name = holder.nick;
    reply.avatar = holder.avatar;
    reply.phone = Fmt::PhoneNumber(number);
}

}  // namespace

std::vector<NSim> SimsOf(Call& call, int64_t account) {
    std::vector<NSim> sims;
    for (auto row = call.db.Find("SELECT id, created, number, op, main FROM sims WHERE owner = ? ORDER BY id",
                                 account);
         row; row.Next())
        sims.push_back({.id = row.Number(0),
                        .owner = account,
                        .created = row.Number(1),
                        .number = row.Text(2),
                        .op = row.Text(3),
                        .primary = row.Number(4) != 0});
    return sims;
}

int64_t PlayerByIdOrPhone(Call& call, int64_t id, const std::string& phone) {
    // An id wins over the phone and is returned unchecked, even if no such account exists.
    if (id > 0) return id;
    return call.db.Find("SELECT owner FROM sims WHERE number = ?", PhoneDigits(phone)).Number(0);
}

std::string MainNumber(Call& call, int64_t account) {
    // Should no SIM be marked as main, this still gives one of the others.
    return call.db.Find("SELECT number FROM sims WHERE owner = ? ORDER BY main DESC LIMIT 1", account)
        .Text(0);
}

void GiveFirstSim(Call& call, int64_t account) {
    // Calling it again adds nothing while the account has a number.
    if (SimsOf(call, account).empty()) Give(call, account, true);
}

std::string PhoneDigits(const std::string& typed) {
    auto digits = Engine::Strings::DigitsIn(typed);
    // "0123456789" and "80123456789" both become "70123456789". Other lengths stay as they are and
    // simply match no number issued here.
    if (digits.size() == 10) return "7" + digits;
    if (digits.size() == 11 && digits[0] == '8') digits[0] = '7';
    return digits;
}

void AddSimRoutes(Routes& routes) {
    routes.Post<NSimReq, NSimRes>("/api/sim/issue", Issue);
    routes.Post<NSimReq, NSimRes>("/api/sim/primary", Primary);
    routes.Post<NSimReq, NSimRes>("/api/sim/close", CloseSim);
    routes.Get<NPhoneRes>("/api/phone/{}", Phone);
}

}  // namespace Server
