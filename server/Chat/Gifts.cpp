// Gifts: money that a player gives another one in a talk they share. Its phone has taken it already; the
// receiver finds it in his inbox, and everybody in the talk sees the card.
#include "Game/Fmt.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Wire/WireGroups.h"
#include "server/Chat/Chat.h"
#include "server/Money/Activity.h"
#include "server/Players/Players.h"
#include "server/Staff/Intelligence.h"

namespace Server {
namespace {

// Takes a gift from the checks to the card in the talk. Give runs NeedGiver, the limits on the
// amount and NeedCompany before its own first write. Then it records the transfer, delivers it to
// the receiver, notes it for both players and lets Say post the card. The recorded transfer is
// also what NeedGiver looks for at the next gift.
void NeedGiver(Call& call) {
    // The columns are level, frozen and jailed; now is bound first, as its placeholder stands
    // first.
    auto row =
        call.db.Find("SELECT level, frozen, jailUntil > ? FROM accounts WHERE id = ?", call.now, call.me);
    if (row.Number(1)) throw Refuse("Счёт заморожен администрацией — подарки закрыты");
    if (row.Number(2)) throw Refuse("В СИЗО телефон изъят");
    if (row.Number(0) < Game::SendLevel)
        throw Refuse("Подарки деньгами — с " + std::to_string(Game::SendLevel) + " уровня. У вас " +
                     std::to_string(row.Number(0)));
    // None of a clock that was ahead
    if (call.db.Find("SELECT 1 FROM transfers WHERE sender = ? AND time > ? AND time <= ? AND kind = 'gift'",
                     call.me, call.now - NGroupReq::GiftEvery, call.now))
        throw Refuse("Подарок можно отправлять раз в сутки");
}

void NeedCompany(Call& call, const std::string& channel, int64_t who) {
    Chat::NeedWrite(call, channel);
    // In a group anyone who is a member will do, in a dm just the partner. In other channels
    // nobody passes.
    const bool there = channel.starts_with("grp:")
                           ? Chat::Member(call, channel, who)
                           : channel.starts_with("dm:") && Chat::Partner(call, channel) == who;
    if (!there || who == call.me) throw Refuse("Этого игрока нет в чате");
    // In a dm NeedWrite has asked this already; in a group it has not.
    Chat::NeedNotBlocked(call, who);
}

void Give(Call& call, const NGroupReq& request, NRes&) {
    NeedGiver(call);
    if (request.amount < NGroupReq::LeastGift || request.amount > NGroupReq::MostGift)
        throw Refuse("Подарок — от " + Fmt::Num(NGroupReq::LeastGift) + " до " +
                     Fmt::Rub(NGroupReq::MostGift));
    call.Costs(request.amount);
    NeedCompany(call, request.channel, request.who);

    const auto from = Card(call, call.me).nick, to = Card(call, request.who).nick;
    call.db.Run(
        "INSERT INTO transfers(sender, receiver, amount, time, fromName, fromPhone, toName, toPhone, "
        "comment, kind) VALUES(?, ?, ?, ?, ?, '', ?, '', 'Подарок в Телеге', 'gift')",
        call.me, request.who, request.amount, call.now, from, to);
    // LastId is still the transfer's id here; an insert in between would change it.
    Deliver(call, request.who, "money", "Подарок от " + from, request.amount, "", call.db.LastId());
    NoteActivity(call, call.me, "money", -request.amount, "Подарок игроку " + to);
    NoteActivity(call, request.who, "money", request.amount, "Подарок от " + from);
    Intelligence::NoteGift(call, call.me, request.who, request.amount);

    NMsg card;
    card.from = call.me;
    card.channel = request.channel;
    // Marks the card as a gift: Edit refuses to change such a message.
    card.gf = 1;
    card.cr = request.who;
    card.text = "🎁 Подарок для " + to + ": " + Fmt::Num(request.amount) + " ₽";
    // Say checks no rights; NeedCompany has done so above.
    Chat::Say(call, card);
}

}  // namespace

void AddGiftRoutes(Routes& routes) {
    routes.Post<NGroupReq, NRes>("/api/chat/gift", Give, Routes::Access::Session, Transaction::Safe);
}

}  // namespace Server
