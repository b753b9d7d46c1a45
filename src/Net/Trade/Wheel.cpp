/*
 * Sends a staked spin to the server, writes its outcome into the record and asks again for
 * outcomes that never came. SendSpin and SettleSpins both build their call with Request; its
 * callback finds the spin by number in Game::S->spins and lets Take settle it. The shared set
 * asking keeps SettleSpins from repeating a question that is still open.
 */
#include "Net/Trade/Wheel.h"

#include <cmath>
#include <set>

#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Net/Link/PaidOps.h"
#include "Net/Sync/Activity.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Sync/Inbox.h"
#include "Net/Sync/Missing.h"

namespace NetGame {
namespace {

using Word = NRes::Word;

std::set<std::string> asking;  // spins whose outcome is asked for

std::string RouteOf(const WheelSpin& spin) { return spin.cars.empty() ? "/api/upg/spin" : "/api/upg/car"; }

std::shared_ptr<WheelSpin> SpinBy(const std::string& op) {
    for (auto& spin : Game::S->spins)
        if (spin->op == op) return spin;
    return nullptr;
}

// Both ends count: 0 and 1 pass, 1.2 and NaN do not. For a spin that was decided, Take then falls
// back on the chance stored with it.
bool Sensible(float chance) { return std::isfinite(chance) && chance >= 0 && chance <= 1; }

// The outcome is in the record, and on the disk, before anybody hears of it.
SpinAnswer Take(const WheelSpin& spin, NUpgRes reply) {
    SpinAnswer answer{.spun = reply.ok};
    if (reply.adAt > 0) Game::S->upgAdAt = reply.adAt;
    if (reply.ok) {
        // answer.end is read right below, so the lambda has to run before this call returns.
        Missing::Take(reply.item, [&] {
            answer.end = Game::EndSpin(spin, reply.win, Sensible(reply.chance) ? reply.chance : spin.seen);
        });
        Event(answer.end.news, answer.end.gain);
    } else {
        Game::TakeBack(spin);
        if (!Sensible(reply.chance)) reply.changed = false;
    }
    answer.reply = std::move(reply);
    Game::Save();
    CloudSave::Soon();
    return answer;
}

// least is the lowest word that settles the spin; below it the record keeps the spin, for
// SettleSpins to ask again. The callback holds the number, not the spin, which may be gone from
// the list by then.
Net::RawRequest Request(const WheelSpin& spin, const std::string& body, Word least, SpinDone done) {
    auto answered = [=, op = spin.op, same = Game::SameRecord()](const Net::Reply<NUpgRes>& reply) {
        asking.erase(op);
        if (!same) return;
        const auto open = SpinBy(op);
        if (open && reply->word >= least) return done(Take(*open, *reply));
        done({.reply = *reply});  // the stake waits for its outcome
    };
    auto r = Net::MakeRequest<NUpgRes>("POST", RouteOf(spin), Net::Callback<NUpgRes>(answered));
    r.body = body;
    r.hasBody = true;
    r.op = spin.op;
    r.goods = !spin.cars.empty();
    return r;
}

NUpgReq Describe(const WheelSpin& spin, bool ad) {
    NUpgReq request{.stake = spin.stake, .mult = spin.mult, .ad = ad, .top = spin.top, .seen = spin.seen};
    for (auto& car : spin.cars) {
        request.cars.push_back(car->id);
        request.designs.push_back(car->cm);
    }
    if (!spin.cars.empty()) {
        request.car = request.cars.front();
        request.target = spin.target;
    }
    return request;
}

void Tell(const SpinAnswer& answer) {
    if (answer.spun) TellEnd(answer.end);
}

// An older copy of the record has come back. It may still wait for the answer to this spin.
void PrizeAgain(const NInbox& item) {
    const auto won = Engine::Json::Read<NWonSpin>(item.payload);
    if (!won || (won->model >= 0 && !Data::Has(Data::Cars(), won->model))) return Unreadable(item);
    const auto open = SpinBy(won->op);
    TellEnd(open ? Game::EndSpin(*open, true, open->seen)
                 : Game::PrizeAgain(won->model, item.amount, won->staked));
}

}  // namespace

void TellEnd(const Game::SpinEnd& end) {
    Game::Notify(AppId::Divazida, end.won ? "АПГРЕЙД!" : "НЕ ПОВЕЗЛО", end.prize + " · " + end.verdict);
}

void SendSpin(const WheelSpin& staked, bool ad, SpinDone done) {
    // The number has to go into the record's own spin: SpinBy and SettleSpins look for it there.
    const auto spin = Game::Held(Game::S->spins, staked);
    spin->op = Net::NewOperation();
    asking.insert(spin->op);
    auto r = Request(*spin, Engine::Json::Write(Describe(*spin, ad)), Word::Door, std::move(done));
    const int64_t paid = spin->stake + spin->top;
    if (paid > 0)
        return Net::SendPaid(
            std::move(r), paid,
            spin->cars.empty() ? "Возврат: Divazida не крутился" : "Возврат: доплата Divazida", "");
    Game::SaveThen([r = std::move(r), same = Game::SameRecord()](bool written) {
        if (same && written) return Net::SendPaid(r, 0, "", "");
        // This made-up reply goes through the same callback as a real one: Door is enough there,
        // so while the record is the same Take hands back the stake.
        auto reply = r.make();
        reply->error = "Не удалось сохранить игру — ставка не сделана. Проверьте место на диске";
        reply->word = Word::Door;
        r.done(reply);
    });
}

// An empty request under the old number: the server repeats what it said, or refuses this one, and with it
// the spin.
void SettleSpins() {
    // Walks a copy, since TakeBack may change the list.
    for (auto& spin : List<WheelSpin>(Game::S->spins)) {
        if (spin->op.empty()) {  // the program ended before it was sent
            Game::TakeBack(*spin);
            continue;
        }
        // The insert tests and marks in one step; it comes second, so that a spin under way leaves
        // no mark here.
        if (Net::UnderWay(spin->op) || !asking.insert(spin->op).second) continue;
        Net::Send(Request(*spin, "{}", Word::Route, Tell));
    }
}

void InstallWheel() {
    OnItem("spin", PrizeAgain);
    // A mark whose answer never came would bar its spin from SettleSpins for good.
    Net::Begun.Add([] { asking.clear(); });
}

}  // namespace NetGame
