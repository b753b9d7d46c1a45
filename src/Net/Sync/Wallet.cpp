#include "Net/Sync/Wallet.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Player/Life.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Channels.h"
#include "Net/Link/PaidOps.h"
#include "Net/Link/Schedule.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Activity.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Sync/Inbox.h"
#include "Net/Sync/Missing.h"
#include "Net/Trade/Deals.h"
#include "Net/Trade/PlateMarket.h"
#include "Net/Wire/WireWallet.h"

using Engine::Clock::Real;

namespace Wallet {
namespace {

constexpr float FirstSync = 8, NextSync = 30, Patience = 25;  // seconds
constexpr float AfterLogin = 1;  // nobody goes on for long with an older copy of his record
constexpr size_t MostWaiting = 8000;

float untilSync = FirstSync;
bool busy = false;
float busyAt = 0;
int32_t newest = 0;  // number of the last sync sent
std::vector<std::function<void()>> waiters;
std::optional<std::string> court;  // its last word, none while it is asked

bool Usable() { return CloudSave::MaySync() && !CloudSave::Conflict; }

void Flush() {
    for (auto& then : std::exchange(waiters, {})) Engine::Log::Guard("after the wallet", then);
}

// Recording -----------------------------------------------------------------------------------------------

int64_t NextOperation() {
    const int64_t after = std::max(Game::S->walletSeq, Game::S->walletSrvSeq) + 1;
    return Game::S->walletSeq = std::max(after, Engine::Clock::UtcMs());
}

// The cars of a taxi park take turns, and what shareholders are due is another sum each time.
constexpr std::string_view TaxiIncome = "Таксопарк: ", Dividends = " (дивиденды";
bool TakesTurns(const WOp& op) { return op.amount > 0 && op.title.starts_with(TaxiIncome); }

bool Merges(const WOp& last, const WOp& next) {
    return last.title == next.title && (last.amount >= 1) == (next.amount >= 1) && !last.car && !last.prop &&
           !next.car && !next.prop && !Single(next.title);
}

// Many small sums of one kind are one operation as long as the server has seen none of them. This is the one
// that takes up the next: the last of all, but of a taxi park any.
List<WOp>::iterator Earlier(List<WOp>& ops, const WOp& next) {
    const bool any = TakesTurns(next);
    if (busy && !any) return ops.end();
    for (auto op = ops.end(); op != ops.begin() && (*--op)->id > Game::S->walletSentId;) {
        if (Merges(**op, next)) return op;
        if (!any) break;
    }
    return ops.end();
}

}  // namespace

bool Single(const std::string& title) {
    if (title.starts_with("Продажа автобазы: ")) return true;
    return std::ranges::any_of(Data::Depots(),
                               [&](auto& depot) { return title.starts_with("Покупка: " + depot.name); });
}

void Record(const std::string& title, int64_t amount) {
    if (amount == 0 || !Game::S) return;
    auto& ops = Game::S->walletOps;
    WOp next{NextOperation(), title, amount, Game::RefCar, Game::RefProp};
    if (TakesTurns(next)) next.title = title.substr(0, title.find(Dividends));
    if (auto earlier = Earlier(ops, next); earlier != ops.end()) {
        next.amount += (*earlier)->amount;
        ops.erase(earlier);
    }
    ops.push_back(std::make_shared<WOp>(next));
    if (ops.size() <= MostWaiting) return;
    const auto lost = ops.size() - MostWaiting;
    ops.erase(ops.begin(), ops.begin() + static_cast<ptrdiff_t>(lost));
    Game::S->walletLostN += static_cast<int32_t>(lost);
}

void SafeMove(const std::string& what, int64_t amount) { Record("Сейф: " + what, amount); }

// Corrections ---------------------------------------------------------------------------------------------

namespace {

bool Names(const std::vector<int64_t>& ids, int32_t id) { return std::ranges::count(ids, id) > 0; }

// The plate of a car that was sold may have stayed with its player. If not, the registry says so.
void DropCar(const std::shared_ptr<Car>& car) {
    Game::HandOverCar(*car);
    if (car->registered && car->keepPlate && !car->plateNum.empty() &&
        !Game::HasPlate(car->plateNum, car->plateReg))
        Game::AddPlate({car->plateNum, car->plateReg});
}

void Drop(const std::vector<int64_t>& cars, const std::vector<int64_t>& props) {
    for (auto& car : List<Car>(Game::S->cars)) {
        if (!Names(cars, car->id) || Game::Offered(*car)) continue;  // that one's deal is being settled
        DropCar(car);
        NetGame::Event("Изъято сервером: " + Game::CarName(*car), 0);  // the support looks for it there
        NetGame::NotifyAnyway(
            AppId::Garage, "Машина изъята",
            Game::CarName(*car) +
                ": сервер не нашёл, откуда она взялась (нет покупки). Если это ошибка — напишите в "
                "поддержку.");
    }
    for (auto& box : List<CargoBox>(Game::S->boxes)) {
        if (!box->won || !Names(cars, box->id)) continue;
        std::erase(Game::S->boxes, box);
        NetGame::NotifyAnyway(AppId::Containers, "Контейнер уже вскрыт",
                              "Машина из него у вас уже была — её не было только в этой копии игры.");
    }
    for (auto& prop : List<Prop>(Game::S->props)) {
        if (!Names(props, prop->id)) continue;
        Game::RemoveProp(*prop);
        NetGame::Event("Изъято сервером: " + Data::At(Data::Props(), prop->type).name, 0);
        NetGame::NotifyAnyway(AppId::RealEstate, "Объект изъят",
                              Data::At(Data::Props(), prop->type).name +
                                  ": сервер не нашёл покупки. Если это ошибка — напишите в поддержку.");
    }
    if (!cars.empty() || !props.empty()) Game::MarkChanged();
}

// Moves what it can of `rest` out of `from`.
int64_t TakeFrom(int64_t& from, int64_t& rest) {
    const int64_t part = std::min(rest, std::max<int64_t>(0, from));
    from -= part;
    rest -= part;
    return part;
}

void TakeDeposits(int64_t& rest) {
    auto bySize = Game::S->deposits;
    std::ranges::stable_sort(bySize, {}, [](auto& deposit) { return deposit->amount; });
    for (auto& deposit : bySize) TakeFrom(deposit->amount, rest);
    std::erase_if(Game::S->deposits, [](auto& deposit) { return deposit->amount < 1; });
}

void Clamp(int64_t amount, int64_t held, const std::string& note) {
    auto& s = *Game::S;
    int64_t rest = amount;
    TakeFrom(s.account, rest);
    TakeFrom(s.cash, rest);
    s.dirtyCash = std::min(s.dirtyCash, s.cash);
    TakeFrom(s.savings, rest);
    TakeDeposits(rest);
    if (const int64_t fromSafe = TakeFrom(s.safe, rest)) SafeMove("корректировка", -fromSafe);
    s.safeDirty = std::min(s.safeDirty, s.safe);
    TakeFrom(s.frozenCash, rest);
    s.frozenDirty = std::min(s.frozenDirty, s.frozenCash);
    s.account -= rest;

    Game::AddTxn(
        held > 0 ? "Корректировка баланса: доход на проверке" : "Корректировка баланса по данным сервера",
        -amount, false);
    Game::Notify(AppId::Bank, held > 0 ? "Доход на проверке" : "Баланс сверен с сервером",
                 note.empty() ? "Сумма на счёте приведена к данным сервера: −" + Fmt::Rub(amount) : note);
    CloudSave::Soon();  // so that no older copy has to hear of it again
    Game::MarkChanged();
}

void NumberCars(const std::vector<int64_t>& ids, const std::vector<int64_t>& numbers) {
    for (size_t i = 0; i < std::min(ids.size(), numbers.size()); i++)
        if (auto car = Game::CarById(static_cast<int32_t>(ids[i]))) car->sn = numbers[i];
}

// The sync ------------------------------------------------------------------------------------------------

NWCar Told(const Car& car) {
    const auto cond = static_cast<int32_t>(std::nearbyint(car.cond));
    return {car.id,       car.sn,     CustomCars::RowTold(car.cm, car.model),
            car.year,     cond,       car.pts,
            car.src,      car.dealer, car.gold,
            car.boughtAt, car.item};
}

NWalletReq Report() {
    auto& s = *Game::S;
    NWalletReq r;
    r.money = Game::Money();
    r.safe = s.safe;
    r.srvSeq = s.walletSrvSeq;
    r.wt = s.walletTag;
    r.lostN = s.walletLostN;
    if (Net::Trusted(Net::Url())) {  // whoever hears them plays as this machine, and can have it banned
        r.hw = Net::Hw();
        r.drm = Net::Drm();
    }
    for (auto& op : s.walletOps) r.ops.push_back(*op);
    if (!r.ops.empty()) s.walletSentId = std::max(s.walletSentId, r.ops.back().id);
    r.pend = Net::PaidPending();
    // Those on sale, too: a server that was set back to a backup may not know whose they are. They come first, since of
    // two with one number the earlier one goes.
    for (auto& held : s.netHeld)
        if (const auto car = Engine::Json::Read<Car>(held->car)) r.cars.push_back(Told(*car));
    for (auto& car : s.cars) r.cars.push_back(Told(*car));
    for (auto& box : s.boxes)  // the car in it, too, has its number
        if (box->won && box->item)
            r.cars.push_back({.id = box->id, .m = box->model, .y = box->year, .item = box->item});
    for (auto& prop : s.props) r.props.push_back({prop->id, prop->type, prop->region});
    Missing::Tell(r);
    return r;
}

// Operations that were never sent stay: another phone of this player, whose clock was ahead, may have used
// higher numbers.
void Confirm(int64_t seq) {
    auto& s = *Game::S;
    std::erase_if(s.walletOps, [taken = std::min(seq, s.walletSentId)](auto& op) { return op->id <= taken; });
    s.walletSrvSeq = std::max(s.walletSrvSeq, seq);
}

// The server was set back to a backup: what it knows nothing of any more comes back, or its price.
void LookForForgotten() {
    Net::CheckBought();
    NetGame::AskForPlateLots();
    NetGame::LoadDeals();
    Schedule::PollInbox();
}

struct Sent {  // what the answer depends on
    int32_t lostN = 0;
    bool lists = false;
};

// All of it reaches the disk in one step, or nothing.
void Apply(const NWalletRes& reply, const Sent& sent) {
    auto& s = *Game::S;
    Confirm(reply.seq);
    s.walletTag = reply.wt;
    s.walletLostN = std::max(0, s.walletLostN - sent.lostN);
    s.wallet = reply.wallet;
    if (reply.lv > 0) Net::LvOk = s.levelOk = reply.lv;
    Drop(reply.drop, reply.dropProps);
    NoKey = reply.noKey;
    court = reply.court;
    NumberCars(reply.snIds, reply.sns);
    if (reply.clamp >= 1) Clamp(reply.clamp, reply.held, reply.note);
    if (sent.lists) Missing::Heard(reply);
    if (reply.back) LookForForgotten();
    Game::Save();
    if (reply.again > 0) Schedule::PollInbox();
}

}  // namespace

void Tick(float dt) {
    if (!Usable()) return;
    if (busy && Real() - busyAt > Patience) {
        busy = false;
        Flush();
    }
    if ((untilSync -= dt) > 0) return;
    untilSync = NextSync;
    Sync({});
}

namespace {

void Ended(int32_t number) {
    if (number != newest) return;
    busy = false;
    Flush();
}

void Send(const NWalletReq& report, int32_t number, const Game::SameRecord& same) {
    const Sent sent{report.lostN, report.lists != NWalletReq::NotSent};
    Net::Post<NWalletRes>("/api/wallet/sync", report, [=](auto reply) {
        // An answer that was overtaken may hold a correction that the newer one makes again.
        if (reply->ok && same)
            Engine::Log::Guard("wallet", [&] {
                if (number == newest)
                    Apply(*reply, sent);
                else if (!sent.lists)
                    Confirm(reply->seq);
            });
        Ended(number);
    });
}

}  // namespace

void Sync(std::function<void()> then) {
    if (!Usable()) {
        if (then) then();
        return;
    }
    if (then) waiters.push_back(std::move(then));
    if (busy) return;
    busy = true;
    busyAt = Real();
    // The server hears only of what is on the disk: what a killed phone forgets has not happened.
    const auto report = Report();
    Game::SaveThen([report, number = ++newest, same = Game::SameRecord()](bool written) {
        (written && same) ? Send(report, number, same) : Ended(number);
    });
}

void AskCourt(std::function<void(const std::string& refusal)> answer) {
    court.reset();
    Sync([answer = std::move(answer)] {
        if (!court) return answer("Суд не ответил — проверьте связь и подайте заявление ещё раз");
        if (!court->empty()) Schedule::PollInbox();  // it may be for the money that waits there
        answer(*court);
    });
}

void Install() {
    Hooks::RecordMoney = Record;
    Net::SyncWallet = Sync;
    Net::Begun.Add([] {
        busy = false;
        untilSync = FirstSync;
        Flush();
    });
    Net::LoggedIn.Add([] {
        if (!Missing::Told()) untilSync = std::min(untilSync, AfterLogin);
    });
}

}  // namespace Wallet
