// What players do with premises. Each act is one step: what is paid, what changes hands, and what each side
// gets.
#include <algorithm>

#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "server/Estate/Premises.h"

namespace Server {
namespace {

// Carries out what a player asks to do with premises. Act is the one way in: it settles what has
// run out, finds the handler by the name in the request, runs it and answers with the player's
// fresh estate page. A handler loads a copy of the premises, checks the right to act, takes or
// pays money, changes the copy and writes it with Save; a change without Save is lost. Checks come
// before payment, and income is settled before the owner changes. Buying and renting need a firm,
// which is checked first.
void NeedFirm(Call& call) {
    if (!HasFirm(call, call.me)) throw Refuse("Нужна фирма: оформите ИП или ООО в «Госслуге»");
}
// Counts what is owned before the purchase, so a player one short of MostOwned may still buy one.
void NeedRoomToOwn(Call& call) {
    if (std::ssize(OwnedBy(call, call.me)) >= MostOwned)
        throw Refuse("У фирмы уже " + std::to_string(MostOwned) + " объектов — продайте один");
}

// Loads premises that the caller owns. The result is a copy, so the caller has to Save it after
// changing it.
Premises Mine(Call& call, const NEstateReq& request) {
    auto premises = FindPremises(call, request.id);
    if (premises.owner != call.me) throw Refuse("Это не ваш объект");
    return premises;
}
Premises MineAndBuilt(Call& call, const NEstateReq& request) {
    auto premises = Mine(call, request);
    // readyAt is not zero only while the building is under construction.
    if (premises.readyAt) throw Refuse("Объект ещё строится");
    return premises;
}
void NeedFree(const Premises& premises) {
    if (premises.lease.kind != NEstate::Free) throw Refuse("Объект уже сдан");
}

// Gives the place of the term in LeaseTerms, not its days, because StateRent takes the place. If
// the list held 7, 14 and 30, a request for 14 days would give 1.
int32_t TermOf(const NEstateReq& request) {
    const auto& terms = LeaseTerms();
    const auto term = std::ranges::find(terms, request.days);
    if (term == terms.end()) throw Refuse("Такого срока договора нет");
    return static_cast<int32_t>(term - terms.begin());
}

// Takes the price from the player and notes it in estate_payments under the name of the act. Here
// premises is the id, so a new building needs its id before it is paid for.
void Charge(Call& call, const NEstateReq& request, int64_t premises, int64_t price) {
    call.Costs(price);
    call.db.Run("INSERT INTO estate_payments(player, premises, act, amount, time) VALUES(?, ?, ?, ?, ?)",
                call.me, premises, request.act, price, call.now);
}

void NeedRange(const Range& range, int64_t value, const char* what) {
    if (!range.Has(value))
        throw Refuse(std::string(what) + " — от " + Fmt::Rub(range.least) + " до " + Fmt::Rub(range.most));
}

// A price of 0 means not on offer, so this ends both the sale and the rent offer. It changes the
// copy only; the caller saves.
void Withdraw(Premises& premises) { premises.salePrice = premises.rentPrice = premises.rentDays = 0; }

// Buying ---------------------------------------------------------------------------------------------------

std::string NewAddress() {
    auto& random = Engine::Random::Shared();
    return random.Pick(Data::Streets()) + ", " + std::to_string(random.Range(1, 140));
}

void Buy(Call& call, const NEstateReq& request, NEstateRes& reply) {
    NeedFirm(call);
    NeedRoomToOwn(call);
    // The type is used below as a bare index into BuildingTypes, so it has to be checked before
    // that.
    if (!Data::Has(BuildingTypes(), request.type) || !Data::Has(Data::Regions(), request.region) ||
        request.size < 0 || request.size >= SizeCount || request.cls < 0 || request.cls >= ClassCount)
        throw Refuse("Такого здания нет");
    // The id is taken before the building is saved, because both its name and the payment record
    // contain it.
    Premises premises{.id = NextPremises(call), .owner = call.me, .type = request.type};
    premises.region = request.region;
    premises.size = request.size;
    premises.cls = request.cls;
    premises.name =
        BuildingTypes()[static_cast<size_t>(request.type)].name + " №" + std::to_string(premises.id);
    premises.address = NewAddress();
    premises.created = premises.wornSince = call.now;
    // A building under construction does not wear: wornSince is moved to the day it is ready. With
    // 3 days to build, both times are now plus 3 * GameDay.
    if (request.build) premises.readyAt = premises.wornSince = call.now + DaysToBuild(request.size) * GameDay;
    // The price is worked out from the premises, so type, region, size and class must be set by
    // now.
    Charge(call, request, premises.id, request.build ? PriceToBuild(premises) : PriceOfNew(premises));
    Save(call, premises);
    reply.note = request.build ? "Стройка началась" : "Здание ваше";
}

// Sells premises from one player to another. A lease to somebody else is left as it is and passes
// to the new owner along with the premises.
void BuyFromPlayer(Call& call, const NEstateReq& request, NEstateRes& reply) {
    NeedFirm(call);
    auto premises = FindPremises(call, request.id);
    if (premises.owner == call.me) throw Refuse("Это ваш объект");
    if (premises.salePrice < 1) throw Refuse("Объект уже не продаётся");
    NeedRoomToOwn(call);
    Charge(call, request, premises.id, premises.salePrice);
    // Nobody rents from himself: what he has paid ahead is his again.
    if (premises.lease.tenant == call.me) EndLease(call, premises, PaidAhead(premises, call.now));
    // Must come before the owner changes: what was earned so far belongs to the seller.
    PayIncome(call, premises);
    // The buyer pays the whole price and the seller gets SellerGets percent of it, rounded down.
    // If that were 95, a price of 1001 would bring him 950.
    const int64_t share = premises.salePrice * NEstate::SellerGets / 100;
    Deliver(call, premises.owner, "money", "Продажа недвижимости: " + premises.name, share);
    Tell(call, premises.owner, "Объект продан на бирже", premises, " · +" + Fmt::Rub(share));
    premises.owner = call.me;
    Withdraw(premises);
    Save(call, premises);
    reply.note = "Здание ваше";
}

// Renting --------------------------------------------------------------------------------------------------

void Rent(Call& call, const NEstateReq& request, NEstateRes& reply) {
    NeedFirm(call);
    auto premises = FindPremises(call, request.id);
    if (premises.owner == call.me) throw Refuse("Это ваш объект");
    // The lease needs no check of its own: OfferForRent puts up only free premises, and both kinds
    // of lease clear the rent offer.
    if (premises.rentPrice < 1) throw Refuse("Помещение уже не сдаётся");
    if (std::ssize(RentedBy(call, call.me)) >= MostRented)
        throw Refuse("Фирма уже арендует " + std::to_string(MostRented) + " помещения");
    // rentPrice is for one game day, and the whole term is paid at once: 500 a day for 7 days
    // costs 3500.
    const int64_t price = premises.rentPrice * premises.rentDays;
    // The owner may have offered a new term since the phone loaded the page. A request with days =
    // 0 skips this check.
    if (request.days && request.days != premises.rentDays) throw WrongPrice(price);  // for another time
    Charge(call, request, premises.id, price);
    premises.lease = {.kind = NEstate::ToFirm,
                      .tenant = call.me,
                      .from = call.now,
                      .till = call.now + premises.rentDays * GameDay,
                      .rent = premises.rentPrice};
    // Cleared only after the lease has taken its end and rent from the offer. A sale offer stays,
    // so let premises can still be sold.
    premises.rentPrice = premises.rentDays = 0;
    Save(call, premises);
    Tell(call, premises.owner, "Помещение сдано фирме", premises,
         " · " + Fmt::Rub(OwnersShare(premises.lease.rent)) + " в игровой день");
    reply.note = "Помещение ваше до конца договора";
}

void RentToState(Call& call, const NEstateReq& request, NEstateRes& reply) {
    auto premises = MineAndBuilt(call, request);
    NeedFree(premises);
    const int32_t term = TermOf(request);
    // No tenant is set, so it stays 0 and the lease belongs to no player. Nothing is charged
    // either.
    premises.lease = {.kind = NEstate::ToState,
                      .from = call.now,
                      .till = call.now + request.days * GameDay,
                      .rent = StateRent(premises, term, call.now)};
    premises.rentPrice = premises.rentDays = 0;
    Save(call, premises);
    reply.note = "Госконтракт подписан";
}

void EndLeaseEarly(Call& call, const NEstateReq& request, NEstateRes& reply) {
    auto premises = FindPremises(call, request.id);
    // Premises without a firm as tenant have tenant 0, so a caller whose id is 0 must not match
    // them.
    const bool tenant = premises.lease.tenant == call.me && call.me;
    if (!tenant && premises.owner != call.me) throw Refuse("Это не ваш договор");
    if (premises.lease.kind == NEstate::Free) throw Refuse("Договор уже закончился");
    // An owner may break a contract with the state, but not one that a firm has paid for.
    if (!tenant && premises.lease.kind == NEstate::ToFirm)
        throw Refuse("Досрочно договор расторгает только арендатор");
    // Breaking the lease costs half of what is paid ahead: of 600 left, 300 counts. A tenant who
    // buys the premises gets the whole of it in BuyFromPlayer.
    EndLease(call, premises, PaidAhead(premises, call.now) / 2);
    if (tenant)
        Tell(call, premises.owner, "Арендатор расторг договор", premises, " · объект снова свободен");
    else
        PayIncome(call, premises);
    Save(call, premises);
    reply.note = "Договор расторгнут";
}

void Collect(Call& call, const NEstateReq& request, NEstateRes&) {
    auto premises = Mine(call, request);
    if (premises.income < 1) throw Refuse("Дохода пока нет");
    PayIncome(call, premises);
    Save(call, premises);
}

// Managing -------------------------------------------------------------------------------------------------

void Rename(Call& call, const NEstateReq& request, NEstateRes& reply) {
    auto premises = Mine(call, request);
    // Trimmed twice: first so that leading spaces do not use up the length, then because the cut
    // may end on a space. With a limit of 4, "  Мой дом" becomes "Мой " and then "Мой". A name of
    // spaces alone ends up empty and is refused.
    const auto name = Engine::Strings::Trim(
        Engine::Strings::Cut(Engine::Strings::Trim(OneLine(request.name)), NEstate::LongestName));
    if (name.empty()) throw Refuse("Введите название");
    premises.name = name;
    Save(call, premises);
    reply.note = "Название сохранено";
}

void OfferForSale(Call& call, const NEstateReq& request, Premises& premises) {
    if (request.on) NeedRange(SalePrices(premises, call.now), request.price, "Цена");
    premises.salePrice = request.on ? request.price : 0;
}

void OfferForRent(Call& call, const NEstateReq& request, Premises& premises) {
    if (request.on) {
        NeedFree(premises);
        // Called only for its refusal of a term that is not in the list; the place it returns is
        // not needed.
        TermOf(request);
        NeedRange(Rents(premises, call.now), request.rent, "Ставка");
    }
    premises.rentPrice = request.on ? request.rent : 0;
    premises.rentDays = request.on ? request.days : 0;
}

void List(Call& call, const NEstateReq& request, NEstateRes& reply) {
    auto premises = MineAndBuilt(call, request);
    // The two offers are independent: changing one leaves the other standing. Any kind other than
    // Rent is taken as a sale.
    request.kind == NEstateReq::Rent ? OfferForRent(call, request, premises)
                                     : OfferForSale(call, request, premises);
    // The exchange sorts its newest offers by this time. Taking an offer down does not touch it.
    if (request.on) premises.offered = call.now;
    Save(call, premises);
    reply.note = request.on ? "Объект на бирже" : "Объект снят с биржи";
}

void SellToState(Call& call, const NEstateReq& request, NEstateRes& reply) {
    auto premises = MineAndBuilt(call, request);
    if (premises.lease.kind == NEstate::ToFirm)
        throw Refuse("Пока объект сдан фирме, государство его не выкупает");
    // Only a state lease or none can be left here, so nothing is returned to a tenant.
    EndLease(call, premises, 0);
    PayIncome(call, premises);
    Deliver(call, call.me, "money", "Продажа недвижимости: " + premises.name,
            StatePrice(Appraisal(premises, call.now)));
    // Owner 0 stands for the state. It is set after the income has been paid, while the player is
    // still the owner.
    premises.owner = 0;
    Withdraw(premises);
    Save(call, premises);
    reply.note = "Объект продан государству";
}

void Upgrade(Call& call, const NEstateReq& request, NEstateRes&) {
    auto premises = MineAndBuilt(call, request);
    // Worked out before anything changes, as the price depends on the present state. A price below
    // 1 means there is nothing left to improve.
    const int64_t price = UpgradePrice(premises, request.kind, call.now);
    if (price < 1) throw Refuse("Улучшать больше нечего");
    Charge(call, request, premises.id, price);
    // Wear is counted from wornSince, so a repair starts it anew.
    if (request.kind == NEstateReq::Repair) premises.wornSince = call.now;
    if (request.kind == NEstateReq::Class) premises.cls++;
    if (request.kind == NEstateReq::Area) premises.extensions++;
    Save(call, premises);
}

// Links the name in a request to its handler. The names are also what Charge writes to
// estate_payments, so changing one affects both phones and stored records.
constexpr struct {
    std::string_view name;
    void (*run)(Call& call, const NEstateReq& request, NEstateRes& reply);
} acts[] = {
    {"buy", Buy},
    {"buy_player", BuyFromPlayer},
    {"rent", Rent},
    {"collect", Collect},
    {"rename", Rename},
    {"lease_end", EndLeaseEarly},
    {"list", List},
    {"sell_state", SellToState},
    {"lease_state", RentToState},
    {"upgrade", Upgrade},
};

void Act(Call& call, const NEstateReq& request, NEstateRes& reply) {
    EndWhatIsOver(call);  // before anything is changed: nobody misses the end of his lease
    const auto act =
        std::ranges::find(acts, std::string_view(request.act), [](auto& act) { return act.name; });
    if (act == std::end(acts)) throw Refuse("Неизвестное действие");
    act->run(call, request, reply);
    // What one has taken nobody else is offered any longer.
    if (act->run == Buy || act->run == BuyFromPlayer || act->run == Rent)
        call.Push(call.server.OnlineAccounts(), NEvt{.type = "estate"});
    // Runs after the handler, so the reply already shows what the act has changed.
    ShowEstate(call, request.region, reply);
}

}  // namespace

void AddEstateActs(Routes& routes) {
    routes.Post<NEstateReq, NEstateRes>("/api/estate/act", Act, Routes::Access::Session, Transaction::Safe);
}

}  // namespace Server
