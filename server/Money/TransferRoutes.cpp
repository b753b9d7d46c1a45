// Transfers: money from one player to another. The sender's phone has taken it already; the receiver finds it
// in his inbox.
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Wire/WireInbox.h"
#include "server/Chat/Chat.h"
#include "server/Money/Activity.h"
#include "server/Players/Players.h"
#include "server/Staff/Intelligence.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

using Game::SendLevel;
// History shows the newest ones up to this number, sent and received together.
constexpr int MostListed = 200;

// Serves the phone's question and also Transfer, so that both go by the same rules. An empty `why`
// means that transfers are open to him; CheckAmount relies on that.
void Limits(Call& call, NTransferLimits& reply) {
    auto row = call.db.Find("SELECT level, frozen FROM accounts WHERE id = ?", call.me);
    const auto level = static_cast<int32_t>(row.Number(0));
    reply.lvl = ConfirmedLevel(call, call.me);
    // Grows evenly with the level in accounts: at level 10 one transfer may be ten times
    // ForEachLevel.
    reply.one = level * NTransferReq::ForEachLevel;
    reply.need = SendLevel;
    reply.perDay = NTransferReq::ADay;
    // None of a clock that was ahead
    auto made = call.db.Find(
        "SELECT count(*) FROM transfers WHERE sender = ? AND time >= ? AND time <= ? AND kind = ''", call.me,
        MidnightInMoscow(call.now), call.now);
    // Only rows with an empty kind count, which is what Transfer writes. If more were made today
    // than ADay allows, say 6 of 5, the rest is shown as 0 and not as -1.
    reply.left = std::max(0, NTransferReq::ADay - static_cast<int32_t>(made.Number(0)));
    // A frozen account comes first: its owner reads of that even when his level is too low as
    // well.
    if (row.Number(1))
        reply.why = "Счёт заморожен администрацией — переводы закрыты";
    else if (level < SendLevel)
        reply.why = "Переводы — с " + std::to_string(SendLevel) + " уровня. У вас " + std::to_string(level);
}

// Expects limits that Limits has filled for the same call. The general reason goes first, so a
// player who may not send at all isn't told to change the amount.
void CheckAmount(Call& call, int64_t amount, const NTransferLimits& limits) {
    if (!limits.why.empty()) throw Refuse(limits.why);
    if (amount < NTransferReq::Least) throw Refuse("Минимальный перевод — " + Fmt::Rub(NTransferReq::Least));
    call.Costs(amount);
    if (amount > limits.one)
        throw Refuse("За один перевод — до " + Fmt::Short(NTransferReq::ForEachLevel) + " за каждый уровень");
    if (limits.left < 1) throw Refuse("Сегодня переводов больше нет — следующий после 00:00 МСК");
}

// The id is looked up among the accounts once more, so that no transfer is written to somebody who
// doesn't exist. The comparison with the sender is made on the id found, and so holds for his own
// phone number too.
int64_t Receiver(Call& call, const NTransferReq& request) {
    const int64_t id = PlayerByIdOrPhone(call, request.to, request.phone);
    if (!call.db.Find("SELECT 1 FROM accounts WHERE id = ?", id)) throw Refuse("Получатель не найден");
    if (id == call.me) throw Refuse("Нельзя перевести самому себе");
    return id;
}

// All that can refuse for the amount, the number or the receiver comes before the first write. The
// money column of accounts isn't touched here: the receiver gets the sum as an item of his inbox.
void Transfer(Call& call, const NTransferReq& request, NTransferRes& reply) {
    NTransferLimits limits;
    Limits(call, limits);
    CheckAmount(call, request.amount, limits);
    std::string number = MainNumber(call, call.me);
    // Only the sender must have a number; the receiver is not refused for want of one.
    if (number.empty()) throw Refuse("Для переводов нужен номер DER Ozover");

    NTransfer t;
    t.from = call.me;
    t.to = Receiver(call, request);
    t.amount = request.amount;
    t.time = call.now;
    t.fromName = Card(call, t.from).nick;
    t.fromPhone = Fmt::PhoneNumber(number);
    t.toName = Card(call, t.to).nick;
    t.toPhone = Fmt::PhoneNumber(MainNumber(call, t.to));
    // If this is blocked, the comment stays empty. Trim comes before Cut, so that spaces at the
    // ends don't use up the length.
    if (!Chat::Blocked(call, t.to))  // the money comes all the same
        t.comment = Staff::Spoken(
            call, Engine::Strings::Cut(Engine::Strings::Trim(request.comment), NTransferReq::LongestComment));
    // The empty kind is what Limits counts for the day: with another one here the daily limit
    // would not be used up.
    call.db.Run(
        "INSERT INTO transfers(sender, receiver, amount, time, fromName, fromPhone, toName, toPhone, "
        "comment, kind) VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, '')",
        t.from, t.to, t.amount, t.time, t.fromName, t.fromPhone, t.toName, t.toPhone, t.comment);
    // Has to be read before anything else is inserted, since it is the id of the last row. The
    // inbox item refers to the transfer by it.
    t.id = call.db.LastId();
    Deliver(call, t.to, "money", "Перевод от " + t.fromName, t.amount, t.comment, t.id);
    // The same sum is noted twice with opposite signs: for 1 000 ₽ the sender has -1 000 and the
    // receiver +1 000.
    NoteActivity(call, t.from, "money", -t.amount, "Перевод игроку " + t.toName);
    NoteActivity(call, t.to, "money", t.amount, "Перевод от " + t.fromName);
    Intelligence::NoteGift(call, t.from, t.to, t.amount);
    // The name is copied first, because the next line moves the whole transfer out of `t`.
    reply.toName = t.toName;
    reply.transfer = std::make_shared<NTransfer>(std::move(t));
}

// Sent and received ones are looked up apart, so that each half can use its own index; an OR would
// be harder on the database. Ids grow with each transfer, so ordering by them puts the newest
// first.
void History(Call& call, NTransfersRes& reply) {
    reply.me = call.me;
    for (auto row = call.db.Find("SELECT id, sender, receiver, amount, time, fromName, fromPhone, toName, "
                                 "toPhone, comment, kind FROM transfers WHERE id IN "
                                 "(SELECT id FROM transfers WHERE sender = ? UNION "
                                 "SELECT id FROM transfers WHERE receiver = ?) ORDER BY id DESC LIMIT ?",
                                 call.me, call.me, MostListed);
         row; row.Next())
        reply.transfers.push_back({.id = row.Number(0),
                                   .from = row.Number(1),
                                   .to = row.Number(2),
                                   .amount = row.Number(3),
                                   .time = row.Number(4),
                                   .fromName = row.Text(5),
                                   .fromPhone = row.Text(6),
                                   .toPhone = row.Text(8),
                                   .toName = row.Text(7),
                                   .comment = row.Text(9),
                                   .kind = row.Text(10)});
}

}  // namespace

void AddTransferRoutes(Routes& routes) {
    routes.Get<NTransferLimits>("/api/transfer/limits", Limits);
    routes.Post<NTransferReq, NTransferRes>("/api/transfer", Transfer);
    routes.Get<NTransfersRes>("/api/transfers", History);
}

}  // namespace Server
