// The ledger of every player's money, as his phone reports it, and the serial numbers of cars.
#include "Net/WireWallet.h"
#include "server/Players.h"

namespace Server {
namespace {

constexpr int64_t DaysKept = 30;

// The figure is the phone's own: this server corrects nothing, it only keeps what was reported.
void Sync(Call& call, const NWalletReq& request, NWalletRes& reply) {
    if (request.ops.size() > 8000 || request.cars.size() > 5000) throw Refuse("Слишком много операций");
    auto known = call.db.Find("SELECT seq, level FROM accounts WHERE id = ?", call.me);
    reply.seq = known.Number(0);
    reply.lv = static_cast<int32_t>(known.Number(1));
    for (auto& op : request.ops) {
        if (op.id <= reply.seq) continue;  // sent again: its confirmation was lost
        call.db.Run("INSERT INTO ledger(account, op, title, amount, time) VALUES(?, ?, ?, ?, ?)", call.me,
                    op.id, op.title, op.amount, call.now);
        reply.seq = op.id;
    }
    call.db.Run("UPDATE accounts SET seq = ?, money = ? WHERE id = ?", reply.seq, request.money, call.me);
    call.db.Run("DELETE FROM ledger WHERE account = ? AND time < ?", call.me,
                call.now - DaysKept * 24 * 3600);
    for (auto& car : request.cars) {
        if (car.sn) continue;
        call.db.Run("INSERT OR IGNORE INTO serials(account, car) VALUES(?, ?)", call.me, car.id);
        reply.snIds.push_back(car.id);
        reply.sns.push_back(
            call.db.Find("SELECT sn FROM serials WHERE account = ? AND car = ?", call.me, car.id).Number(0));
    }
    reply.wallet = request.money;
}

}  // namespace

void AddWalletRoutes(Routes& routes) { routes.Post<NWalletReq, NWalletRes>("/api/wallet/sync", Sync); }

}  // namespace Server
