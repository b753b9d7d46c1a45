// Wallet: the server's ledger of what the phones report of their players' money. It only keeps it: a phone is
// told to correct its money only when the staff has ordered that, or an older copy of the record has come back
// (Missing.h).
#include <algorithm>

#include "Engine/Strings.h"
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

// `seq`: the highest operation received before. Returns what it is now.
int64_t Keep(Call& call, const NWalletReq& request, int64_t seq) {
    size_t bytes = 0;
    for (auto& op : request.ops) {
        const auto title = Engine::Strings::Cut(op.title, 200);
        // Sent again when its confirmation was lost
        const bool isNew = call.db.Run(
            "INSERT OR IGNORE INTO ledger(account, op, title, amount, time) VALUES(?, ?, ?, ?, ?)", call.me,
            op.id, title, std::clamp(op.amount, -MostMoney, MostMoney), call.now);
        if (isNew) bytes += BytesOfLine(title);
        seq = std::max(seq, op.id);
    }
    LimitLines(call, bytes);
    return std::min(seq, Newest);
}

// What a court cannot sell for him, since only the server knows of it: he would keep the dearest.
std::string WhyNoBankruptcy(Call& call) {
    constexpr std::pair<const char*, const char*> owned[] = {
        {"коммерческую недвижимость", "SELECT 1 FROM premises WHERE owner = ? LIMIT 1"},
        {"бизнесы", "SELECT 1 FROM works WHERE owner = ? LIMIT 1"},
        {"дилерский центр", "SELECT 1 FROM brands WHERE owner = ? AND owner > 0"},
    };
    std::vector<std::string> things;
    for (auto& [what, rows] : owned)
        if (call.db.Find(rows, call.me)) things.emplace_back(what);
    if (!things.empty()) return "Сначала продайте " + Engine::Strings::Join(things, ", ");
    if (call.db.Find("SELECT 1 FROM war_declared WHERE player = ? AND state = 0 LIMIT 1", call.me))
        return "Сначала дождитесь войны, которую вы объявили: если она не состоится, деньги вернутся";
    const auto money = call.db.Find(
        "SELECT 1 FROM inbox WHERE owner = ? AND claimed = 0 AND amount > 0 AND "
        "kind IN ('money', 'club', 'sale') LIMIT 1",
        call.me);
    return money ? "Вам пришли деньги — подайте заявление, когда они будут на счёте" : "";
}

// Each is kept with the tag of the answer that told it first: a record with that tag or a later one has it.
// One with an earlier tag is an older copy, and is told again; one without a tag only as long as none has
// taken it.
void Correct(Call& call, int64_t tagOfPhone, NWalletRes& reply) {
    for (auto row = call.db.Find(
             "SELECT amount, note, held FROM corrected WHERE account = ? AND tag <= ? AND NOT taken", call.me,
             tagOfPhone);
         row; row.Next()) {
        NoteActivity(call, call.me, "wallet", -row.Number(0), "Корректировка: " + row.Text(1));
        if (row.Number(2)) Staff::NoteHeldIncome(call, call.me, row.Number(0), row.Text(1));
    }
    call.db.Run("UPDATE corrected SET taken = 1 WHERE account = ? AND tag <= ? AND NOT taken", call.me,
                tagOfPhone);
    call.db.Run(
        "INSERT INTO corrected(account, tag, amount, held, note) SELECT account, ?, amount, held, note FROM "
        "corrections WHERE account = ?",
        reply.wt, call.me);
    call.db.Run("DELETE FROM corrections WHERE account = ?", call.me);
    for (auto row =
             call.db.Find("SELECT amount, held, note FROM corrected WHERE account = ?1 AND tag > ?2 AND "
                          "(?2 > 0 OR NOT taken) ORDER BY tag",
                          call.me, tagOfPhone);
         row; row.Next()) {
        reply.clamp = Sum(reply.clamp, row.Number(0));
        reply.held = std::max(reply.held, row.Number(1));
        if (!reply.note.empty()) reply.note += " · ";
        reply.note += row.Text(2);
    }
}

void Sync(Call& call, const NWalletReq& request, NWalletRes& reply) {
    if (request.ops.size() > MostOperations || request.cars.size() > MostCars)
        throw Refuse("Слишком много операций");
    const auto before = call.db.Find("SELECT seq, walletTag FROM accounts WHERE id = ?", call.me);
    const int64_t known = before.Number(0);
    // What a phone has confirmed and the server never took: it was set back to a backup.
    const bool forgotten = request.srvSeq > known;
    NoticeBackup(call, request.srvSeq);
    reply.back = forgotten;
    reply.seq = Keep(call, request, known);
    if (request.lists == NWalletReq::Begun) reply.seq++;  // all that was before counts as known
    reply.wallet = request.money;
    reply.wt = std::max(before.Number(1), std::min(request.wt, Newest)) + 1;
    reply.lv = ConfirmedLevel(call, call.me);
    call.db.Run("UPDATE accounts SET seq = ?, money = ?, walletTag = ? WHERE id = ?", reply.seq,
                std::clamp(request.money, -MostMoney, MostMoney), reply.wt, call.me);
    LookAtCars(call, request.cars, forgotten, reply);
    LimitLines(call, reply.sns.size() * BytesOfLine(""));
    Correct(call, request.wt, reply);
    LookForMissing(call, request, reply);
    reply.court = WhyNoBankruptcy(call);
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
