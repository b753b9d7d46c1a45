// The notary: a car goes to one certain player, for money or as a gift, when he signs within a day.
#include "Engine/Strings.h"
#include "Net/Trade/Notary.h"
#include "server/Chat/Chat.h"
#include "server/Deals/Deals.h"
#include "server/Notes/Notes.h"
#include "server/Players/Visits.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

using namespace DealState;

// Draws up contracts for cars between two players and carries each to its end. Create stores an
// open deal and tells the receiver; Accept and Decline belong to the buyer, Cancel to the seller,
// and each of them first checks that the deal is still open. The state they share is the deals
// table, where contracts have kind = 1, status 0 means waiting for a signature and told marks that
// the receiver has had his note. EndContracts, MendContracts and TellOfContracts go over the
// waiting rows: they end overdue ones, correct times that lie ahead of the clock, and tell
// receivers who were not told before.
constexpr int64_t TimeToSign = NNotary::TimeToSign;
constexpr int MostListed = 100;

NNotary Shown(Call& call, const Deal& d) {
    NNotary c{d.id,    d.seller, d.buyer, d.price,   d.fee, d.created, d.closed, d.status,
              d.model, d.year,   d.color, d.mileage, d.pts, d.cond,    d.title};
    c.sellerNick = CardOrGone(call, d.seller).nick;
    c.buyerNick = CardOrGone(call, d.buyer).nick;
    c.comment = d.text;
    c.cm = d.cm;
    // Tells only whether the car comes with a plate; the plate itself is not copied here.
    c.plated = !d.plate.empty();
    // The car's own data goes to the seller alone, and only while the contract is open. The buyer
    // gets the description fields above.
    if (d.seller == call.me && d.status == Open) c.car = d.car;
    return c;
}

// A contract that nobody sees runs out within a day: a receiver who is away hears of it when he is back, and
// phones never mute these two titles (Game::LoudNotes).
void TellReceiver(Call& call, const Deal& deal) {
    // Leaves before told is set, so the row keeps told = 0 and TellOfContracts finds it again
    // later.
    if (!Plays(call, deal.buyer)) return;
    NoteFor(call, deal.buyer,
            NEvt{.type = "offer",
                 .title = deal.price > 0 ? "Договор купли-продажи" : "Вам дарят машину",
                 .text = CardOrGone(call, deal.seller).nick + " · " + deal.title +
                         ". Подпишите в приложении «Нотариус» до " + When(deal.created + TimeToSign),
                 .app = "Notary"});
    // Without this mark TellOfContracts would send the same note again.
    call.db.Run("UPDATE deals SET told = 1 WHERE id = ?", deal.id);
}

int64_t Receiver(Call& call, const NNotaryReq& r) {
    const int64_t id = PlayerByIdOrPhone(call, r.to, r.phone);
    NeedPlayer(call, id);
    if (id == call.me) throw Refuse("Договор с самим собой не заключить");
    Chat::NeedNotBlocked(call, id);
    return id;
}

void Create(Call& call, const NNotaryReq& r, NNotaryRes& reply) {
    // A price of 0 is allowed and means a gift; MostMoney itself is already too much.
    if (r.price < 0 || r.price >= MostMoney) throw Refuse("Укажите цену");
    const int64_t fee = NetGame::NotaryFee(r.price);
    call.Costs(fee);
    Deal deal{.kind = DealKind::Contract,
              .seller = call.me,
              .buyer = Receiver(call, r),
              .price = r.price,
              .fee = fee};
    // Describe fills the deal in from the car. If the plate is to be kept, it is cleared here,
    // before the deal is stored, so that Shown reports the car as not plated.
    if (Describe(call, deal, r.car).keepPlate) deal.plate.clear();
    // Stands after the checks of price, receiver and car, so a request refused by those never gets
    // as far as this limit.
    call.Limit("contracts", MostNewContracts, FewTime, "Слишком много договоров — подождите несколько минут");
    deal.text = Staff::Spoken(call, Engine::Strings::Cut(r.comment, NNotaryReq::LongestComment));
    // Read back from the table because the reply and the note need the id and the creation time,
    // which are not set above.
    const auto stored = FindDeal(call, DealKind::Contract, AddDeal(call, deal));
    reply.deal = std::make_shared<NNotary>(Shown(call, stored));
    TellReceiver(call, stored);
}

// Loads the contract for Accept and Decline, and refuses one that is closed or overdue.
Deal Waiting(Call& call) {
    auto deal = AskedFor(call, DealKind::Contract);
    if (deal.status != Open) throw Refuse("Договор уже закрыт");
    // An overdue contract stays open in the table until EndContracts reaches it, so the time is
    // checked here too. Both use the same border: at an age of exactly TimeToSign it can no longer
    // be signed.
    if (call.now - deal.created >= TimeToSign) throw Refuse("Срок подписи истёк");
    return deal;
}

void Accept(Call& call, const NEmpty&, NNotaryRes& reply) {
    const auto deal = Waiting(call);
    if (deal.buyer != call.me) throw Refuse("Договор не с вами");
    call.Costs(deal.price);
    Conclude(call, deal, call.me, deal.price, Signed);
    // The bank lists it among the transfers of both.
    if (deal.price > 0)
        call.db.Run(
            "INSERT INTO transfers(sender, receiver, amount, time, fromName, fromPhone, toName, toPhone, "
            "comment, kind) VALUES(?, ?, ?, ?, ?, '', ?, '', ?, 'notary')",
            call.me, deal.seller, deal.price, call.now, Card(call, call.me).nick,
            CardOrGone(call, deal.seller).nick, deal.title);
    // The local deal still holds the state from before Conclude, so the reply is made from a fresh
    // read.
    reply.deal = std::make_shared<NNotary>(Shown(call, FindDeal(call, DealKind::Contract, deal.id)));
}

void Decline(Call& call, const NEmpty&, NNotaryRes&) {
    const auto deal = Waiting(call);
    if (deal.buyer != call.me) throw Refuse("Договор не с вами");
    GiveBack(call, deal, Declined, "получатель отказался от договора");
}

// The phone takes the car back itself when it hears of this.
void Cancel(Call& call, const NEmpty&, NNotaryRes&) {
    // Does not go through Waiting: the seller may cancel an overdue contract for as long as it is
    // still open.
    const auto deal = AskedFor(call, DealKind::Contract);
    if (deal.seller != call.me) throw Refuse("Это не ваш договор");
    if (deal.status != Open) throw Refuse("Договор уже закрыт");
    Close(call, deal, Cancelled);
}

// Those that wait come first: a phone must know them all.
std::vector<NNotary> Contracts(Call& call, const std::string& side) {
    std::vector<NNotary> shown;
    // The side is joined into the SQL as a column name, so it must come from code and not from a
    // request. "status > 0" is 0 for waiting rows and 1 for closed ones, which puts the waiting
    // first; within each group the newest id leads, and closed ones fill what is left of the 100.
    for (auto& deal : FindDeals(call, call.db.Find("SELECT id FROM deals WHERE kind = 1 AND " + side +
                                                       " = ? ORDER BY status > 0, id DESC LIMIT ?",
                                                   call.me, MostListed)))
        shown.push_back(Shown(call, deal));
    return shown;
}

void List(Call& call, NNotaryRes& reply) {
    reply.incoming = Contracts(call, "buyer");
    reply.outgoing = Contracts(call, "seller");
}

}  // namespace

// A contract dated ahead of the clock would wait too long: one created 3 hours ahead could be
// signed for 27 hours instead of 24. Such rows start their time now.
void MendContracts(Call& call) {
    call.db.Run("UPDATE deals SET created = ?1 WHERE kind = 1 AND status = 0 AND created > ?1", call.now);
}

void EndContracts(Call& call) {
    for (auto& deal :
         FindDeals(call, call.db.Find("SELECT id FROM deals WHERE kind = 1 AND status = 0 AND created <= ?",
                                      call.now - TimeToSign)))
        GiveBack(call, deal, Expired, "договор не подписали за 24 часа");
}

// Collects the ids first and tells afterwards, since TellReceiver updates the same table that the
// query is reading.
void TellOfContracts(Call& call) {
    std::vector<int64_t> ids;
    for (auto row = call.db.Find("SELECT id, buyer FROM deals WHERE kind = 1 AND status = 0 AND told = 0");
         row; row.Next())
        if (Plays(call, row.Number(1))) ids.push_back(row.Number(0));
    for (int64_t id : ids) TellReceiver(call, FindDeal(call, DealKind::Contract, id));
}

void AddNotaryRoutes(Routes& routes) {
    routes.Get<NNotaryRes>("/api/notary", List);
    routes.Post<NNotaryReq, NNotaryRes>("/api/notary", Create);
    routes.Post<NEmpty, NNotaryRes>("/api/notary/{}/accept", Accept);
    routes.Post<NEmpty, NNotaryRes>("/api/notary/{}/decline", Decline, Routes::Access::Session,
                                    Transaction::Safe);
    routes.Post<NEmpty, NNotaryRes>("/api/notary/{}/cancel", Cancel, Routes::Access::Session,
                                    Transaction::Safe);
}

}  // namespace Server
