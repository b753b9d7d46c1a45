#include "Net/Link/PaidOps.h"

#include <algorithm>
#include <set>

#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Engine/Log.h"
#include "Engine/Prefs.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Save/Save.h"
#include "Net/Link/Link.h"
#include "Net/Link/Runner.h"
#include "Net/Link/Screen.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Sync/Missing.h"
#include "Net/Wire/WireSupport.h"

namespace Prefs = Engine::Prefs;
namespace Json = Engine::Json;

namespace Net {

Engine::Event<const std::string&> Recover;

namespace {

using Word = NRes::Word;

constexpr int MostTries = 8;
constexpr size_t OpLength = 20;
constexpr std::string_view PaidKey = "vendaro_paid_pending";

const std::string ToBeChecked =
    "Нет связи с сервером. Операция будет проверена, когда связь появится — если она не прошла, деньги "
    "вернутся автоматически";

struct PaidList {
    std::vector<OpenPayment> items;
    FIELDS(items)
};

std::set<std::string> activeOps;  // on their way in this run

// The records ---------------------------------------------------------------------------------------------

PaidList LoadPaid() {
    const auto text = Prefs::Text(PaidKey);
    if (text.empty()) return {};
    if (auto list = Json::Read<PaidList>(text)) return *list;
    // The only trace of the player's money: support can still read it.
    Engine::Log::Error("[Net] the list of paid operations is unreadable and was set aside");
    Prefs::Set(std::string(PaidKey) + "_broken", text);
    Prefs::Delete(PaidKey);
    Prefs::Save();
    return {};
}

// What is bought there stays with the server, or waits there for another player: nothing of it comes to the
// phone.
bool StaysThere(std::string_view path) {
    constexpr std::string_view routes[] = {
        "/api/works/",    "/api/estate/", "/api/clubs",     "/api/club/deposit", "/api/brand",
        "/api/stocks/",   "/api/sim/",    "/api/pauction/", "/api/cases/",       "/api/transfer",
        "/api/chat/gift", "/api/war/",    "/api/charity/"};
    return !path.starts_with("/api/brand/buy") && !path.ends_with("/payout") &&
           std::ranges::any_of(routes, [=](auto route) { return path.starts_with(route); });
}

bool SavePaid(const PaidList& list) {
    Prefs::Set(PaidKey, Json::Write(list));
    return Prefs::Save();
}

void DropPaid(const std::vector<std::string>& ops) {
    auto list = LoadPaid();
    if (std::erase_if(list.items, [&](auto& item) { return std::ranges::count(ops, item.op) > 0; }))
        SavePaid(list);
}

// All that this phone knows of: the player's record may have come from another one. It goes first, since it also knows
// which of them are nobody's, having begun before the server did so anew.
std::vector<OpenPayment> AllPaid() {
    std::vector<OpenPayment> all;
    for (auto& payment : Game::S ? Game::S->payments : List<OpenPayment>()) all.push_back(*payment);
    for (auto& item : LoadPaid().items)
        if (!std::ranges::count(all, item.op, &OpenPayment::op)) all.push_back(item);
    return all;
}

bool Own(const OpenPayment& item) { return item.player == 0 || (Me && item.player == Me->id); }

// The player's record -------------------------------------------------------------------------------------

// Then it is this player's, whatever number he had: a server that was set back to a backup may have given him another.
bool MoneyLeft(const std::string& op) { return Game::S && std::ranges::count(Game::S->paidOps, op) > 0; }

// The outcome comes into the record now. The id goes first: whoever takes the outcome may save at once.
bool TakeOut(const std::string& op) {
    if (!Game::S) return false;
    std::erase_if(Game::S->payments, [&](auto& payment) { return payment->op == op; });
    return std::erase(Game::S->paidOps, op) > 0;
}

constexpr size_t MostRemembered = 200;

template <class Money>
void ForgetOld(List<Money>& list) {
    constexpr int64_t backups = 14 * 24 * 3600;  // README names it
    std::erase_if(list,
                  [now = Engine::Clock::UtcMs() / 1000](auto& money) { return money->at < now - backups; });
    // Many small sums don't push out a large one.
    if (list.size() > MostRemembered)
        list.erase(std::ranges::min_element(list, {}, [](auto& money) { return money->amount; }));
}

// The same for one that was carried out.
bool TakeOutDone(const std::string& op) {
    if (!Game::S) return false;
    auto& bought = Game::S->boughtThere;
    for (auto& payment : Game::S->payments) {
        if (payment->op != op || !payment->there) continue;
        payment->recover.clear();  // what it brought comes once
        bought.push_back(payment);
    }
    ForgetOld(bought);
    return TakeOut(op);
}

// Their outcome is in the player's record: that reaches the disk first, then what the settings hold of them
// goes.
void Settled(const std::vector<std::string>& ops) {
    if (ops.empty()) return;
    Hooks::UploadSoon();  // on another phone the money would be here again, and what it bought gone
    Game::SaveThen([ops](bool written) {
        if (written) DropPaid(ops);  // else the next check drops them
    });
}

// One operation -------------------------------------------------------------------------------------------

struct Paid {
    RawRequest request;
    OpenPayment payment;  // what a refusal brings back
    int tries = 0;
    bool unanswered = request.again;  // one attempt ended without an answer: it may have been carried out
    int64_t player = Me ? Me->id : 0;
    int64_t moneyLeft = Game::Money();  // when it was paid
    Game::SameRecord record;

    // Another player's game, or an older copy of this one, may take the record's place at any moment.
    bool AtHome() const { return record && !CloudSave::Switching() && (!Me || !player || Me->id == player); }
};
using PaidPtr = std::shared_ptr<Paid>;

void Answer(const Paid& paid, const std::shared_ptr<NRes>& reply) {
    if (paid.request.done) Engine::Log::Guard("Net", [&] { paid.request.done(reply); });
}

// What the settings hold of it stays, for the next check.
void AnswerUnknown(const Paid& paid) {
    activeOps.erase(paid.request.op);
    if (paid.payment.amount > 0 && paid.AtHome())
        Game::NoteQuietly(
            AppId::Bank, "Операция проверяется",
            Fmt::Rub(paid.payment.amount) +
                ": связь с сервером пропала. Если операция не прошла, деньги вернутся автоматически");
    auto reply = paid.request.make();
    reply->error = paid.payment.amount > 0 || paid.request.goods ? ToBeChecked : NoLink;
    Answer(paid, reply);
}

void Refund(const Paid& paid) {
    if (!TakeOut(paid.request.op)) return;
    Game::GiveBack(paid.payment);
    Settled({paid.request.op});
    Game::MarkChanged();
}

void Attempt(const PaidPtr& paid);

void Retry(const PaidPtr& paid) {
    if (++paid->tries == 1) Screen::Toast("Нет связи — повторяем операцию…");
    After(std::min(2 * paid->tries + 2, 10), [paid] { Attempt(paid); });
}

// Somebody on the way refused it. What the server says of the operation decides at once, and void it is from then on.
void AskAtOnce(const PaidPtr& paid, const std::shared_ptr<NRes>& refusal) {
    const auto& op = paid->request.op;
    Post<NOpsRes>("/api/ops/check", NOpsReq{.ops = {op}}, [=](auto reply) {
        // Carried out: sent again under its id, it brings the first answer.
        if (!reply->ok || std::ranges::count(reply->applied, op) || !paid->AtHome()) return Retry(paid);
        activeOps.erase(op);
        Refund(*paid);
        refusal->word = Word::Door;
        Answer(*paid, refusal);
    });
}

void TakeReply(const PaidPtr& paid, const std::shared_ptr<NRes>& reply) {
    if (!paid->AtHome()) return AnswerUnknown(*paid);
    const bool noAnswer = reply->word == Word::Nobody;
    if (noAnswer && paid->tries < MostTries)
        return reply->TurnedAway() ? AskAtOnce(paid, reply) : Retry(paid);
    const auto& op = paid->request.op;
    activeOps.erase(op);
    if (reply->ok) {
        const bool paidFor = TakeOutDone(op);
        Missing::Bring(op, [&] { Answer(*paid, reply); });  // saved in the same step
        if (paidFor) Settled({op});
        return;
    }
    // Only the route itself can say that an operation of which one attempt went unanswered was not carried
    // out.
    if (paid->unanswered && reply->word != Word::Route) return AnswerUnknown(*paid);
    Refund(*paid);
    Answer(*paid, reply);
}

void RefuseUnsent(const PaidPtr& paid, const std::string& why) {
    activeOps.erase(paid->request.op);
    Refund(*paid);
    auto reply = paid->request.make();
    reply->error = why;
    reply->word = Word::Door;
    Answer(*paid, reply);
}

// Something has to reach the server before the operation itself, and has not.
void NotYet(const PaidPtr& paid, const std::string& why) {
    if (!paid->AtHome()) return AnswerUnknown(*paid);
    if (CloudSave::Conflict && !paid->unanswered) return RefuseUnsent(paid, why);
    paid->tries < MostTries ? Retry(paid) : AnswerUnknown(*paid);
}

void SendNow(const PaidPtr& paid) {
    if (!paid->AtHome()) return AnswerUnknown(*paid);
    if (Busy) return NotYet(paid, NotLoggedIn);  // the session is being renewed
    auto request = paid->request;
    request.done = [paid](auto reply) {
        paid->unanswered |= reply->word == Word::Nobody;
        TakeReply(paid, reply);
    };
    Send(std::move(request));
}

// What a car or a plate has cost is in the copy before somebody else has it: whoever went back to one from
// before would have that money again, beside the price.
void SendOnce(const PaidPtr& paid) {
    if (!paid->request.goods || !paid->AtHome()) return SendNow(paid);
    CloudSave::UploadInTheEnd(
        [paid](const std::string& error) { error.empty() ? SendNow(paid) : NotYet(paid, error); });
}

// The record may be an older copy, in which the player still has what he has spent: until the server has
// said what that is, nothing leaves for other players. Nor does it while he owes for it: he could give away
// all that he has, and begin anew.
void SendIfCovered(const PaidPtr& paid) {
    const bool pays = paid->payment.amount > 0;
    if (!paid->AtHome() || !(pays || paid->request.goods)) return SendOnce(paid);
    if (!Missing::Told()) return NotYet(paid, CloudSave::Conflict ? CloudSave::WhyHeld() : NoLink);
    const int64_t money = Game::Money();
    if (money >= 0) return SendOnce(paid);
    RefuseUnsent(paid, pays && money < paid->moneyLeft
                           ? "Баланс сверен с сервером — на это больше не хватает денег"
                           : "Счёт в минусе — сначала верните долг");
}

void Attempt(const PaidPtr& paid) {
    paid->unanswered ? SendOnce(paid) : SyncWallet([paid] { SendIfCovered(paid); });
}

// The record of it, then the player's record, then the request.
void Begin(const PaidPtr& paid) {
    const auto& r = paid->request;
    const auto& payment = paid->payment;
    auto list = LoadPaid();
    list.items.push_back(payment);
    Game::S->payments.push_back(std::make_shared<OpenPayment>(payment));
    Game::S->paidOps.push_back(r.op);
    Missing::Paid(r.op);
    const bool noted = SavePaid(list);
    Game::SaveThen([=](bool written) {
        if (!noted || !written)
            return RefuseUnsent(
                paid, "Не удалось сохранить игру — операция не отправлена. Проверьте место на диске");
        Attempt(paid);
    });
}

}  // namespace

void SendPaid(RawRequest request, int64_t refund, const std::string& refundTitle,
              const std::string& recover) {
    auto paid = std::make_shared<Paid>(Paid{std::move(request)});
    auto& r = paid->request;
    if (r.op.empty()) r.op = NewOperation();
    activeOps.insert(r.op);
    if (refund < 1 || !Game::S) return Attempt(paid);
    r.paid = refund;
    r.recover = recover;
    r.cashback =
        std::min(Game::TakeCashback(), (refund * 3 + 99) / 100);  // never more than the 3 % of this payment
    paid->payment = {.op = r.op,
                     .title = refundTitle.empty() ? "Возврат" : refundTitle,
                     .recover = recover,
                     .amount = refund,
                     .at = Engine::Clock::UtcMs() / 1000,
                     .cb = r.cashback,
                     .player = Me ? Me->id : 0,
                     .there = StaysThere(r.path)};
    Game::TakePurses(paid->payment);
    Begin(paid);
}

std::vector<NWPend> PaidPending() {
    std::vector<NWPend> open;
    for (auto& item : AllPaid())
        if (MoneyLeft(item.op)) open.push_back({item.op, item.amount});
    return open;
}

bool PaidOpen(std::string_view recover) {
    return std::ranges::any_of(LoadPaid().items, [&](auto& item) {
        return MoneyLeft(item.op) && item.recover.starts_with(recover);
    });
}

std::string NewOperation() { return Engine::Crypto::Guid().substr(0, OpLength); }

bool UnderWay(const std::string& op) { return activeOps.contains(op); }

void NothingUnderWay() {
    activeOps.clear();
    checkingPaid = false;
}

// Settling ------------------------------------------------------------------------------------------------

namespace {

// Less of a payment comes back, and last of all less of the dirty cash.
void Lower(OpenPayment& refund, int64_t by) {
    refund.amount -= by;
    refund.cash = std::min(refund.cash, refund.amount);
    refund.dirty = std::min(refund.dirty, std::max<int64_t>(0, refund.cash));
    refund.card = std::min(refund.card, refund.amount - std::max<int64_t>(0, refund.cash));
}

// Of what a delivery has brought. Money may have been added to it before it was taken.
int64_t Forgotten(int64_t brought, int64_t known) {
    if (known < 0) return brought;
    return known == 0 ? 0 : std::max<int64_t>(0, brought - known);
}

// What a thing has brought after it was paid, and the server has forgotten with it: the player has had that part
// of the price. Never more is kept back, whatever he has earned, nor for what he had earned before.
void SetOff(const NOpsReq& asked, const std::vector<int64_t>& known, std::vector<OpenPayment>& refunds) {
    if (known.size() != asked.items.size()) return;  // a server that doesn't know the question
    for (auto& income : Game::S->incomeThere) {
        const auto at = std::ranges::find(asked.items, income->item) - asked.items.begin();
        if (!income->doubted || at == std::ssize(known)) continue;
        int64_t forgotten = Forgotten(income->amount, known[static_cast<size_t>(at)]);
        income->amount -= forgotten;
        income->doubted = false;
        for (auto& refund : refunds) {
            if (refund.at > income->at) continue;
            const int64_t part = std::min(forgotten, refund.amount - refund.cb);
            Lower(refund, part);
            forgotten -= part;
        }
    }
    std::erase_if(Game::S->incomeThere, [](auto& income) { return income->amount < 1; });
}

void TellOfRefunds(const std::vector<OpenPayment>& refunds) {
    int64_t total = 0;
    bool toAccount = !Game::S->arrested;  // then it may be cash in hand
    for (auto& refund : refunds) {
        total += refund.amount - refund.cb;
        toAccount &= refund.card < 1 && refund.cash < 1;
    }
    if (total < 1) return;
    Game::MarkChanged();
    Game::Notify(AppId::Bank, "Возврат по неподтверждённой операции",
                 std::string("Операция не дошла до сервера — ") + (toAccount ? "на счёт " : "") +
                     "вернулось " + Fmt::Rub(total));
}

// The player has read that they are being checked, or has closed the game before the answer.
void TellOfDone(int64_t total) {
    if (total > 0)
        Game::Notify(AppId::Bank, "Операция прошла", Fmt::Rub(total) + ": сервер подтвердил оплату");
}

void Settle(const std::vector<OpenPayment>& open, const NOpsReq& asked, const NOpsRes& reply) {
    const auto done = [&](auto& item) { return std::ranges::count(reply.applied, item.op) > 0; };
    std::vector<std::string> ops;
    std::vector<OpenPayment> refunds;
    int64_t paid = 0;
    for (auto& item : open)  // taken out: none, when another record was loaded meanwhile
        if (!done(item) && TakeOut(item.op)) refunds.push_back(item);
    SetOff(asked, reply.amounts, refunds);
    for (auto& refund : refunds) {
        Game::GiveBack(refund);
        ops.push_back(refund.op);
    }
    // What the settings don't hold was known to be done before the server was set back.
    const auto unknown = LoadPaid().items;
    // Only now: whoever takes what was bought may save at once.
    for (auto& item : open) {
        if (!done(item) || !TakeOutDone(item.op)) continue;
        ops.push_back(item.op);
        if (std::ranges::count(unknown, item.op, &OpenPayment::op)) paid += item.amount;
        if (!item.recover.empty()) Missing::Bring(item.op, [&] { Recover(item.recover); });
    }
    Settled(ops);  // all of it reaches the disk in one step
    TellOfRefunds(refunds);
    TellOfDone(paid);
}

}  // namespace

void CheckPaid() {
    if (checkingPaid || !CloudSave::MaySync()) return;  // another account knows nothing of them
    std::vector<OpenPayment> open;
    std::vector<std::string> done;
    for (auto& item : AllPaid()) {
        if (activeOps.contains(item.op)) continue;
        if (MoneyLeft(item.op))
            open.push_back(item);
        else if (Own(item))
            done.push_back(item.op);
    }
    Settled(done);
    NOpsReq question;
    for (auto& item : open) {
        question.ops.push_back(item.op);
        question.payers.push_back(item.player);
    }
    for (auto& income : Game::S->incomeThere)
        if (income->doubted) question.items.push_back(income->item);
    if (question.ops.empty() && question.items.empty()) return;
    checkingPaid = true;
    Post<NOpsRes>("/api/ops/check", question, [=, same = Game::SameRecord()](auto reply) {
        checkingPaid = false;
        if (reply->ok && same) Settle(open, question, *reply);
    });
}

void CameBack(int64_t item, int64_t amount) {
    if (amount < 1) return;
    auto& all = Game::S->incomeThere;
    all.push_back(std::make_shared<IncomeThere>(IncomeThere{item, amount, Engine::Clock::UtcMs() / 1000}));
    ForgetOld(all);
}

void CheckBought() {
    for (auto& payment : std::exchange(Game::S->boughtThere, {})) {
        Game::S->payments.push_back(payment);
        Game::S->paidOps.push_back(payment->op);
    }
    for (auto& income : Game::S->incomeThere) income->doubted = true;
    CheckPaid();
}

}  // namespace Net
