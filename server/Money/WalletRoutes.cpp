// Wallet: the server's ledger of what the phones report of their players' money. It only keeps it: a phone is
// told to correct its money only when the staff has ordered that.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Tables/DataRules.h"
#include "Net/Wire/WireWallet.h"
#include "server/Deals/CarNumbers.h"
#include "server/LinesKept.h"
#include "server/Money/Activity.h"
#include "server/Money/Missing.h"
#include "server/Players/Players.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

constexpr size_t MostOperations = 10'000, MostCars = 5'000;
constexpr int64_t Newest = int64_t(1) << 60;  // number of an operation; the next one is one higher

// Returns the highest operation received.
int64_t Keep(Call& call, const NWalletReq& request) {
    int64_t seq = call.db.Find("SELECT seq FROM accounts WHERE id = ?", call.me).Number(0);
    size_t lines = 0;
    for (auto& op : request.ops) {
        // Sent again when its confirmation was lost
        const bool isNew = call.db.Run(
            "INSERT OR IGNORE INTO ledger(account, op, title, amount, time) VALUES(?, ?, ?, ?, ?)", call.me,
            op.id, Engine::Strings::Cut(op.title, 200), op.amount, call.now);
        lines += isNew;
        seq = std::max(seq, op.id);
    }
    LimitLines(call, lines);
    return std::min(seq, Newest);
}

// Stays until the phone shows, by the tag of that answer, that it has taken the correction.
void Correct(Call& call, int64_t tagOfPhone, NWalletRes& reply) {
    if (const auto taken = call.db.Find(
            "SELECT amount, note, held FROM corrections WHERE account = ? AND tag = ? AND tag > 0", call.me,
            tagOfPhone)) {
        NoteActivity(call, call.me, "wallet", -taken.Number(0), "Корректировка: " + taken.Text(1));
        if (taken.Number(2)) Staff::NoteHeldIncome(call, call.me, taken.Number(0), taken.Text(1));
    }
    if (tagOfPhone > 0)
        call.db.Run("DELETE FROM corrections WHERE account = ? AND tag = ?", call.me, tagOfPhone);
    if (!call.db.Run("UPDATE corrections SET tag = ? WHERE account = ?", reply.wt, call.me)) return;
    auto row = call.db.Find("SELECT amount, held, note FROM corrections WHERE account = ?", call.me);
    reply.clamp = row.Number(0);
    reply.held = row.Number(1);
    reply.note = row.Text(2);
}

void Sync(Call& call, const NWalletReq& request, NWalletRes& reply) {
    if (request.ops.size() > MostOperations || request.cars.size() > MostCars)
        throw Refuse("Слишком много операций");
    reply.seq = Keep(call, request);
    if (request.lists == NWalletReq::Begun) reply.seq++;  // all that was before counts as known
    reply.wallet = request.money;
    reply.wt = call.db.Find("SELECT walletTag FROM accounts WHERE id = ?", call.me).Number(0) + 1;
    reply.lv = Data::MaxLevel;  // as in FillOwn
    call.db.Run("UPDATE accounts SET seq = ?, money = ?, walletTag = ? WHERE id = ?", reply.seq,
                request.money, reply.wt, call.me);
    LookAtCars(call, request.cars, reply);
    LimitLines(call, reply.sns.size());
    Correct(call, request.wt, reply);
    LookForMissing(call, request, reply);
}

// The cars given away with an update: who gets one is the staff's to say.
void Gift(Call& call, const NEmpty&, NGiftRes& reply) {
    auto row = call.db.Find("SELECT silver, gold FROM gifts WHERE account = ?", call.me);
    reply.silver = row.Number(0) != 0;
    reply.gold = row.Number(1) != 0;
}

}  // namespace

void AddWalletRoutes(Routes& routes) {
    routes.Post<NWalletReq, NWalletRes>("/api/wallet/sync", Sync, Routes::Access::Session, Transaction::Fast,
                                        4 << 20);
    routes.Post<NEmpty, NGiftRes>("/api/gifts/niva", Gift);
}

}  // namespace Server
