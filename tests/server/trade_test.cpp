// Three players trade cars, plates, premises, shares and money over bad lines while their phones and the
// server die at any moment, and play on the wheel of chance. Some go on with another phone and an older copy
// of their record, some offer what is not theirs any more. In the end every car and every plate exists once,
// and every rouble is where the books say.
#include <algorithm>
#include <set>

#include "Game/Cars/CarPapers.h"
#include "Game/Chance/Spins.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/Life.h"
#include "Game/Player/Registration.h"
#include "Game/Trade/Auction.h"
#include "Game/Trade/Boxes.h"
#include "Game/Trade/Showroom.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Sync/Inbox.h"
#include "Net/Trade/BrandCars.h"
#include "Net/Trade/LiveLots.h"
#include "Net/Trade/Notary.h"
#include "Net/Trade/PlateMarket.h"
#include "Net/Trade/PlateReg.h"
#include "Net/Trade/Transfers.h"
#include "Net/Trade/Wheel.h"
#include "Net/Wire/WireEstate.h"
#include "Net/Wire/WireLots.h"
#include "case_moves.h"
#include "exchange_books.h"
#include "gift_moves.h"
#include "mortals.h"
#include "password_login.h"
#include "race_moves.h"
#include "season_moves.h"
#include "server/Brand/Brands.h"
#include "server/Deals/Deals.h"
#include "server/Players/Passwords.h"
#include "service_moves.h"
#include "share_moves.h"
#include "staff_moves.h"
#include "war_moves.h"
#include "work_moves.h"

using namespace Engine;

namespace {

// What a player owns before the trouble, as the last checks count it: Begin puts StartMoney on the
// account, both tests add StartCash to it, and the first test takes Bonus off again beside the sum
// of the ledger.
constexpr int64_t StartMoney = 5'000'000'000, StartCash = 15'000, Bonus = 40'000;
// FirstPlates can't go past 9: MarketPlate repeats i + 1 three times as a digit, and with 10 the
// number would get six digits. Players also fixes the sizes of the arrays in Trade and the ring of
// Other.
constexpr int FirstCars = 12, FirstPlates = 9, Players = 3;
const std::string MarketRegion = "00";  // of plates that are only traded, and by which none is ever drawn

// The server, which also lists what is for sale -----------------------------------------------------------

void AddShowcase(Server::Routes& routes) {
    ServiceMoves::AddRoute(routes);
    SeasonMoves::AddRoute(routes);
    StaffMoves::AddRoute(routes);
    // Open direct sales of everybody but the caller. Buy picks from them, and SellAnothers takes
    // the text of a car from them to offer it as its own.
    routes.Get<NListingsRes>("/api/test/sale", [](Server::Call& call, NListingsRes& reply) {
        for (auto& deal : Server::FindDeals(
                 call,
                 call.db.Find("SELECT id FROM deals WHERE kind = 0 AND status = 0 AND seller != ?", call.me)))
            reply.listings.push_back({.id = deal.id,
                                      .price = deal.price,
                                      .model = deal.model,
                                      .title = deal.title,
                                      .car = deal.car});
    });
    // Offers that wait for this player's word or money
    routes.Get<NListingsRes>("/api/test/offers", [](Server::Call& call, NListingsRes& reply) {
        // One list for both sides: with status 0 the seller has to answer, with status 1 the buyer
        // has to pay. Haggle tells the two apart by whether the buyer is the caller himself.
        for (auto row = call.db.Find("SELECT o.id, o.buyer, o.price FROM offers o JOIN deals d ON d.id = "
                                     "o.listing WHERE (o.status = 0 AND d.seller = ?1) OR (o.status = 1 AND "
                                     "o.buyer = ?1)",
                                     call.me);
             row; row.Next())
            reply.offers.push_back({.id = row.Number(0), .buyer = row.Number(1), .price = row.Number(2)});
    });
    WarMoves::AddRoute(routes);
    // A dealer centre of one's own, with cars that are there already
    routes.Post<NEmpty, NRes>("/api/test/dealer", [](Server::Call& call, const NEmpty&, NRes&) {
        // The number of the account makes the name unique; it goes both into name and into folded.
        const auto name = "Дилер " + std::to_string(call.me);
        call.db.Run(
            "INSERT INTO brands(owner, created, name, folded, company, color, motto) VALUES(?1, 0, ?2, "
            "?2, '', '#E8C766', '')",
            call.me, name);
        // LastId is the brand only until the next insert, so it is read here at once. The number
        // of the account picks the model, so players 1, 2 and 3 take three different entries of
        // the list.
        AddResold(call, {.id = call.db.LastId(), .owner = call.me, .name = name},
                  Game::ShowroomModels()[static_cast<size_t>(call.me)]);
        // By now LastId means what AddResold inserted last, so this line relies on that being the
        // row of the model. The big stock keeps the dealer from selling out during a test.
        call.db.Run("UPDATE brand_models SET stock = 100000 WHERE id = ?", call.db.LastId());
    });
    // Ends the live lot of whoever asks, and the containers that he leads, and brings him the rent of three
    // days: nobody waits for minutes here.
    routes.Post<NEmpty, NRes>("/api/test/hammer", [](Server::Call& call, const NEmpty&, NRes&) {
        // An end at 1 lies long in the past, so the lot is due as soon as the server looks at it.
        // Only lots of the caller are touched; the races and gifts below are those of all players.
        call.db.Run("UPDATE live_lots SET ends = 1 WHERE deal IN (SELECT id FROM deals WHERE seller = ?)",
                    call.me);
        call.db.Run("UPDATE races SET due = 1 WHERE status = 1");
        call.db.Run("UPDATE transfers SET time = 0 WHERE kind = 'gift'");
        // Only containers where the caller leads are ended. The others stay open, so somebody can
        // still bid on them.
        call.db.Run("UPDATE lots SET ends = 1 WHERE kind = 1 AND finished = 0 AND leader = ?", call.me);
        call.db.Run("UPDATE lots SET botMax = 0 WHERE kind = 1");  // nobody else outbids them
        // Both ends move back by the same 900, so the lease keeps its length and only more of it
        // has passed. If it ran from 1000 to 4000, it now runs from 100 to 3100. The tenant's side
        // needs no change, for it is the same row.
        call.db.Run(
            "UPDATE premises SET leaseFrom = leaseFrom - 900, leaseTill = leaseTill - 900 WHERE owner = ? "
            "AND lease > 0",
            call.me);
        call.db.Run("DELETE FROM lots WHERE finished = 1");  // those that he has won
        // Until a stranger has bought a car, all looks are made due at once; after that only those
        // at listings that divide by 7, so 14 but not 15. StillToHappen waits for that first sale,
        // and the other cars are not hurried away from the players.
        call.db.Run(
            "UPDATE listing_looks SET next = 1 WHERE listing % 7 = 0 OR NOT EXISTS(SELECT 1 FROM deals WHERE "
            "stranger != '')");
    });
}

// The body of the server process: the real server with the routes above added, and with short
// shifts for the work in businesses.
int Exchange(const Words& words) { return Serve(words, AddShowcase, WorkMoves::ShortShifts); }
// The variable is there for its initialiser, which makes the actor known by name before main runs.
// The name must be the one that Trade hands to Mortals.
const bool exchangeKnown = Actors::Add("exchange", Exchange);

// A player ------------------------------------------------------------------------------------------------

std::string MarketPlate(const std::string& owner, int i) {
    // Анна with 0 gets "А111АА", Борис with 1 gets "В222ВВ", Вера with 8 gets "Е999ЕЕ". The
    // letters differ, so no two players begin with the same plate, and CheckGoods can work out all
    // the numbers again without having stored them.
    const std::string letter = owner == "Анна"    ? "А"
                               : owner == "Борис" ? "В"
                                                  : "Е",
                      digit = std::to_string(i + 1);
    return letter + digit + digit + digit + letter + letter;
}

// What the server's books do not know: money that the record itself has made or spent. It counts that in a
// member that no rule touches here, so that an older copy has the sum of its own time.
bool OfServer(const std::string& title) {
    // A line of cashback doesn't say what it was paid for, so it gets the answer given for the
    // title before it. That holds only if each title is asked about once and in the order in which
    // the money moved.
    static bool last = false;
    constexpr std::string_view starts[] = {
        "ReruDuvo: ",     "Нотариус: ",   "Перевод игроку ", "Перевод от ",    "Рынок: ",
        "Аукцион: ",      "Возврат: ",    "Корректировка ",  "Кешбэк отменён", "Divazida: ",
        "Война клубов: ", "Территория: ", "Заезд: ",         "Подарок ",       "Контейнер "};
    if (title == "Кешбэк бонусами") return last;  // of the payment before it
    // The answer is stored as well as returned, for a cashback line that may follow. The last
    // three tests are for titles that have the name of a car or a dealer in front or a fixed part
    // in the middle.
    return last = std::ranges::any_of(starts, [&](auto start) { return title.starts_with(start); }) ||
                  title.starts_with("Продажа: машины ") || Strings::Contains(title, " · покупатель ") ||
                  Strings::Contains(title, ": покупка у дилера ");
}
// Wraps the hook that is there already and still calls it. To be called once in a process: a
// second wrapper would add each own amount twice. Amounts come with their sign, so the sum may
// fall below zero, and the second test takes it off the money of the record.
void CountOwnMoney() {
    Hooks::RecordMoney = [tell = Hooks::RecordMoney](auto& title, auto amount) {
        if (!OfServer(title)) Game::S->fsspWithheld += amount;
        tell(title, amount);
    };
}

// Tells the cars that Begin handed out from those won or bought later. The names are the same as
// in Trade::names and MarketPlate and must change together with them.
bool Marked(const Car& car) {
    return car.defects.starts_with("Анна") || car.defects.starts_with("Борис") ||
           car.defects.starts_with("Вера");
}

// Runs only on a phone that has no settings yet. Money, level, cars and plates are written
// straight into the record, without payments, so the checks have to know these sums themselves.
void Begin(const std::string& name) {
    Game::Register("Орлов", name, "Игоревич", 0, 0, "");
    auto& s = *Game::S;
    s.account = StartMoney;
    s.level = 80;
    s.bizForm = Game::LimitedCompany;  // which may own premises and go to the exchange
    s.garage = 5;
    s.cards.clear();  // no cashback: of two payments in one moment nobody knows whose it is
    for (int i = 0; i < FirstCars; i++) {
        auto car = Game::NewCar(i * 7, 2012, i % 10, 50'000 + i, 60);
        // The mark is the owner's name and a number, such as "Анна0" to "Анна11". CheckGoods looks
        // for each of these texts exactly once among all cars, whoever has them by then.
        car->defects = name + std::to_string(i);  // by which it is known wherever it goes
        s.cars.push_back(car);
    }
    for (int i = 0; i < FirstPlates; i++) Game::AddPlate({MarketPlate(name, i), MarketRegion});
    // The process can be killed at any moment, so the first cars and plates are saved before the
    // game goes on.
    Game::SaveNow();
}

// A random element, or null for an empty list, which the callers must test. What they get shares
// ownership, so a car or an offer that is kept in a callback is still there when the answer comes,
// even if the record has dropped it meanwhile.
template <class T>
std::shared_ptr<T> Any(const List<T>& list) {
    return list.empty() ? nullptr : Game::R.Pick(list);
}

// Those for the market, or all others
List<Plate> PlatesOf(bool market) {
    // Works on a copy of the list, so nothing is taken from the record. With true only plates of
    // MarketRegion stay, with false only the rest. This keeps the marked plates away from the
    // deeds that put plates on cars or sell them at once.
    auto plates = Game::S->plates;
    std::erase_if(plates, [=](auto& plate) { return (plate->reg == MarketRegion) != market; });
    return plates;
}

// The next player in a ring: 1 gives 2, 2 gives 3, and 3 gives 1, so nobody gets himself. Net::Me
// must be set. The numbers hold because SetUp opens the accounts one after another.
int64_t Other() { return Net::Me->id % Players + 1; }
const auto nothing = [](const std::string&) {};

void Offer() {
    if (auto car = Any(Game::S->cars)) NetGame::ListOnline(*car, Game::R.Range(1000, 90'000), "");
}
void Withdraw() {
    if (auto held = Any(Game::S->netHeld)) NetGame::Unlist(held->listing);
}
// Half of the time he pays the full price, otherwise he offers three quarters of it: 750 for a car
// at 1000. Such an offer goes on in Haggle, first at the seller's phone and then at the buyer's.
void Buy() {
    Net::Get<NListingsRes>("/api/test/sale", [](auto reply) {
        if (!reply->ok || reply->listings.empty()) return;
        const auto& listing = Game::R.Pick(reply->listings);
        if (Game::R.Next(2)) return NetGame::BuyNow(listing, listing.price);
        Net::Post<NListingsRes>("/api/market/" + std::to_string(listing.id) + "/offer",
                                NOfferReq{.price = listing.price * 3 / 4});
    });
}
void Haggle() {
    Net::Get<NListingsRes>("/api/test/offers", [](auto reply) {
        if (!reply->ok || reply->offers.empty() || !Net::Me) return;
        const auto& offer = Game::R.Pick(reply->offers);
        // If he is the buyer, the route has listed the offer because it is accepted, so now he
        // pays. Otherwise he is the seller and accepts three offers of four.
        if (offer.buyer == Net::Me->id) return NetGame::PayOffer(offer, "по предложению", -1);
        Net::Post<NListingsRes>(
            "/api/offers/" + std::to_string(offer.id) + (Game::R.Next(4) ? "/accept" : "/decline"), NEmpty());
    });
}
// The price is multiplied by 0 or 1, so half of the contracts hand the car over for nothing and
// the others cost 1000 or more.
void Sign() {
    if (auto car = Any(Game::S->cars))
        NetGame::NotaryCreate(*car, Other(), "", Game::R.Next(2) * Game::R.Range(1000, 200'000), "", nothing);
}
// Does one thing at most in a call, for each branch returns. An open contract is passed over half
// of the time, so some stay unanswered while phones and the server die.
void Answer() {
    Net::Get<NNotaryRes>("/api/notary", [](auto reply) {
        for (auto* list : {&reply->incoming, &reply->outgoing})
            for (auto& contract : *list) {
                if (contract.status != 0 || Game::R.Next(2)) continue;
                // His own contract he can only call off; one that came to him he declines once in
                // four times and signs otherwise.
                if (list == &reply->outgoing) return NetGame::NotaryAct(contract, "cancel", nothing);
                if (Game::R.Next(4) == 0) return NetGame::NotaryAct(contract, "decline", nothing);
                return NetGame::NotaryAccept(contract, nothing);
            }
    });
}
void PutUp() {
    if (auto car = Any(Game::S->cars))
        NetGame::PutUp(*car, Game::R.Range(50'000, 900'000), Game::R.Range(15, 60), nothing);
}
// Goes through all running lots and may act on several in one call. Lots where he leads are left
// out, so he doesn't beat his own bid.
void BidLive() {
    Net::Get<NPLotsRes>("/api/pauction", [](auto reply) {
        for (auto& lot : reply->lots) {
            if (!Net::Me || lot.status != NPLot::Running || lot.leader == Net::Me->id) continue;
            // The first bid must reach the start, a later one the current price and a step. With
            // start 50,000 and step 1,000 he bids 50,000 while current is 0, and 61,000 when it is
            // 60,000. The seller, below, ends a lot at once when it has two bids, so that beaten
            // bids and their refunds happen too.
            if (lot.seller != Net::Me->id)
                NetGame::BidLive(lot, std::max(lot.start, lot.current + lot.step), nothing);
            else if (lot.bids > 1 || Game::R.Next(4) == 0)
                Net::Post<NRes>("/api/test/hammer", NEmpty());
            else if (Game::R.Next(4) == 0)
                NetGame::WithdrawLot(lot.id, nothing);
        }
    });
}
void SendMoney() {
    NetGame::Transfer("", Other(), Game::R.Range(100, 100'000), "", [](auto&, auto) {});
}
void GiveMoney() { GiftMoves::Give(Other()); }
// Lots of the state: bought at once or bid on with the least sum that is accepted, half and half.
void WinLot() {
    if (auto lot = Any(Game::S->lots))
        Game::R.Next(2) ? Game::BuyNow(*lot) : Game::Bid(*lot, Game::MinBid(*lot));
}
// A container needs several calls: first a bid, then the hammer once he leads, and then, when it
// is won, the opening. Setting arrives to 0 first takes away the wait for the delivery.
void TradeBox() {
    const auto box = Any(Game::S->boxes);
    if (!box) return;
    box->arrives = 0;
    if (box->won)
        Game::OpenBox(box);
    else if (box->mine)
        Net::Post<NRes>("/api/test/hammer", NEmpty());
    else
        Game::BidBox(*box);
}
// The draw itself is done in the callback, when the number has been issued, so it may come much
// later than this call or not at all if the phone dies.
void DrawPlate() {
    PlateReg::Issue("spin", Game::GenSpinPlate, [] {
        Game::Refusal why;
        Game::SpinPlate(why);
    });
}
void RegisterCar() {
    auto car = Any(Game::S->cars);
    if (!car) return;
    if (!Game::OsagoOk(*car)) Game::BuyOsago(*car, 30);
    // Once in three times he uses a plate that he has already: a swap for a registered car, a
    // registration for another. Marked plates are left out by PlatesOf(false), so here they don't
    // get onto cars.
    if (auto plate = Any(PlatesOf(false)); plate && Game::R.Next(3) == 0) {
        car->registered ? Game::SwapPlate(*car, *plate) : Game::RegisterCar(*car, plate.get());
        return;
    }
    // Without a plate in hand a new number is issued first. The callback holds the car by its
    // shared pointer, since it may have left the record by the time the number comes.
    PlateReg::Issue("reg", Game::GenRegPlate, [car] {
        // An empty text means that the registration went through; only then is the plate made old.
        // keepPlate is drawn in either case, so that later sales meet cars of both kinds.
        if (Game::RegisterCar(*car).empty()) car->plateFresh = 0;
        car->keepPlate = Game::R.Next(2) == 0;
    });
}
void SellPlate() {
    if (auto plate = Any(PlatesOf(false))) Game::SellPlateInstant(*plate);
}
// The number is claimed before anything is paid. If the purchase then fails, or the stranger
// cheats, there is no plate to go with the claim, and it must be given up, or the number would
// stay taken by nobody. BuyPlate sets cheated, so it has to stand to the left of the test.
void BuyFromStranger() {
    const auto offer = Any(Game::S->black);
    if (!offer) return;
    PlateReg::Claim(offer->num, offer->reg, [offer](bool free) {
        bool cheated = false;
        if (free && (!Game::BuyPlate(*offer, cheated).empty() || cheated))
            Game::GiveUpPlate(offer->num, offer->reg);
    });
}
// The first successful call only opens a dealer centre of his own and ends there; later ones buy
// from a random brand. If that is his own, nothing is bought this time.
void BuyNewCar() {
    Net::Get<NBrandsRes>("/api/brands", [](auto reply) {
        if (!reply->ok || !Net::Me) return;
        if (!reply->mine) return Net::Post<NRes>("/api/test/dealer", NEmpty());
        const auto& brand = Game::R.Pick(reply->brands);
        if (brand.owner != Net::Me->id) NetGame::BuyBrandCar(brand, brand.models[0], 0, nothing);
    });
}
const auto noMarket = [](auto) {};
// Only marked plates are put up here, the ones that CheckGoods looks for one by one.
void OfferPlate() {
    if (auto plate = Any(PlatesOf(true))) NetGame::SellPlate(*plate, Game::R.Range(1000, 90'000), noMarket);
}
// A random lot: another's is bought, his own is withdrawn once in three times and otherwise left
// for the others.
void TradePlate() {
    Net::Get<NRynokRes>("/api/rynok", [](auto reply) {
        if (!reply->ok || reply->lots.empty() || !Net::Me) return;
        const auto& lot = Game::R.Pick(reply->lots);
        if (lot.seller != Net::Me->id)
            NetGame::BuyPlate(lot, noMarket);
        else if (Game::R.Next(3) == 0)
            NetGame::WithdrawPlate(lot, noMarket);
    });
}
// Pays first and asks after that, so a phone that dies between the two has money on the way. The
// refund has the same title with "Возврат: " in front. CompareBooks strips that and adds both up,
// so a refused deed comes to zero. A new title for a deed that costs money must be added there
// too.
void ActOnEstate(const NEstateReq& act, int64_t price, const std::string& title) {
    if (!Game::Pay(price, title)) return;
    Net::PostPaid<NEstateRes>("/api/estate/act", act, price, "Возврат: " + title, [](auto reply) {
        if (reply->ok) NetGame::PollInbox();
    });
}
// Takes the first offer of the state and sends its price along. The end of the first test expects
// one row of premises for each payment of this kind.
void BuyPremises() {
    Net::Get<NEstateRes>("/api/estate", [](auto reply) {
        if (!reply->ok || reply->offers.empty()) return;
        const int64_t price = reply->offers[0].price;
        ActOnEstate({.price = price, .type = 0, .region = reply->region, .act = "buy"}, price,
                    "Покупка: Склад");
    });
}
// One random deed of eight. Both kinds of listing stand there twice, so together they come up half
// of the time; without them nobody would find anything in TradePremises.
void ManageOne(const NEstate& e) {
    const NEstateReq deeds[] = {
        {.id = e.id, .days = 10, .act = "lease_state"},
        {.id = e.id, .act = "sell_state"},
        {.id = e.id, .act = "collect"},
        {.id = e.id, .price = e.value, .on = true, .act = "list"},
        {.id = e.id, .price = e.value, .on = true, .act = "list"},
        {.id = e.id, .rent = e.rentMax, .days = 10, .kind = NEstateReq::Rent, .on = true, .act = "list"},
        {.id = e.id, .rent = e.rentMax, .days = 10, .kind = NEstateReq::Rent, .on = true, .act = "list"},
        {.id = e.id, .price = e.classCost, .kind = NEstateReq::Class, .act = "upgrade"},
    };
    const auto& deed = deeds[Game::R.Next(int32_t(std::size(deeds)))];
    // Only an upgrade costs money here. In a listing the price is what he asks from others, so
    // paying deed.price in general would charge him for offering his own premises.
    ActOnEstate(deed, deed.act == "upgrade" ? deed.price : 0, "Недвижимость: класс");
}
// Ends a lease once in three times if he has one, and otherwise does something with premises of
// his own. With neither, nothing happens.
void ManagePremises() {
    Net::Get<NEstateRes>("/api/estate", [](auto reply) {
        if (!reply->leased.empty() && Game::R.Next(3) == 0)
            ActOnEstate({.id = Game::R.Pick(reply->leased).id, .act = "lease_end"}, 0, "");
        else if (!reply->mine.empty())
            ManageOne(Game::R.Pick(reply->mine));
    });
}
// Rent is paid for the whole term at once: 500 a day for 10 days costs 5000. The two titles are
// those that CompareBooks sets against estate_payments, and StillToHappen waits for both acts.
void TradePremises() {
    const bool rents = Game::R.Next(2) == 0;
    Net::Get<NEstateRes>(rents ? "/api/estate/market?mode=1" : "/api/estate/market", [rents](auto reply) {
        if (reply->market.empty()) return;
        const auto& e = Game::R.Pick(reply->market);
        const int64_t price = rents ? e.rentPrice * e.rentDays : e.salePrice;
        ActOnEstate({.id = e.id, .price = price, .act = rents ? "rent" : "buy_player"}, price,
                    rents ? "Аренда помещения: склад" : "Покупка недвижимости: склад");
    });
}

// The stake is made in the record first, and without one there is nothing to send. seen is the
// chance as the phone shows it for this multiplier, 1.5 or 3.
void SpinMoney() {
    const float mult = Game::R.Next(2) ? 1.5f : 3;
    const auto spin = Game::StakeMoney(Game::R.Range(1000, 90'000), mult);
    if (!spin) return;
    spin->seen = Game::MoneyChance(mult, false);
    NetGame::SendSpin(*spin, false, [](auto&) {});
}
// A stake can be lost, and CheckGoods wants each marked car to exist once, so these are removed
// from the choice first. The chance in seen is worked out from the same value and target as the
// stake.
void SpinCar() {  // of those that nobody counts one by one
    auto cars = Game::SpinCars();
    std::erase_if(cars, [](auto& car) { return Marked(*car); });
    const auto car = Any(cars);
    if (!car) return;
    const int64_t value = Game::UpgValue(*car);
    const auto targets = Game::SpinTargets(value);
    if (targets.empty()) return;
    const auto spin = Game::StakeCars({car}, targets[0], 0);
    spin->seen = Game::CarChance(value, 0, Game::TargetValue(targets[0]), false);
    NetGame::SendSpin(*spin, false, [](auto&) {});
}
// Marked cars are spared for the same reason as on the wheel. A burnt one is seen in the books as
// a car whose owner is 0, and CheckGoods takes it off the expected number.
void BurnCar() {
    auto cars = Game::S->cars;
    std::erase_if(cars, [](auto& car) { return Marked(*car); });
    if (const auto car = Any(cars)) WarMoves::Burn(*car);
}
// Past the rules of the phone: cars that are on sale already, as they are or changed a little, and those of
// others
void Sell(const std::string& car) {
    // Posts the text of a car directly, without NetGame::ListOnline, so the car need not be in the
    // record's garage. If the server takes it, the deals are loaded again, so that the record
    // learns of the new one.
    Net::Post<NListingsRes>("/api/market", NListReq{.price = 5000, .car = car}, [](auto reply) {
        if (reply->ok) NetGame::LoadDeals();
    });
}
// Offers a car that is on sale already. Two coin throws make four kinds of copy: unchanged,
// without sn, with a fresh id, or with both changed. If the server took one for another car, the
// mark in its defects would turn up twice in CheckGoods.
void SellTwice() {
    const auto held = Any(Game::S->netHeld);
    if (!held) return;
    auto car = *Json::Read<Car>(held->car);
    if (Game::R.Next(2)) car.sn = 0;
    if (Game::R.Next(2)) car.id = Game::S->nextId;
    Sell(Json::Write(car));
}
// The car is read from another player's open listing and offered as his own, unchanged.
void SellAnothers() {
    Net::Get<NListingsRes>("/api/test/sale", [](auto reply) {
        if (reply->ok && !reply->listings.empty()) Sell(Game::R.Pick(reply->listings).car);
    });
}

// Sums that nobody has
void Forge() {
    if (auto car = Any(Game::S->cars))
        Net::Post<NListingsRes>(
            "/api/market", NListReq{.price = 100'000'000'000'000, .car = Json::Write(*car)}, [](auto reply) {
                // The phone kills itself if such a price is accepted. LiveInTrouble then finds a
                // process that has died without its doing, and the test stops there.
                if (reply->ok) std::abort();
            });
    // The largest number that fits and two unreadable texts in one snapshot. The answer is not
    // looked at: what counts is that the server lives on and the books agree in the end.
    Net::Post<NRes>("/api/me/snapshot",
                    NSnapReq{.level = 80, .bizForm = 3, .bizIncome = INT64_MAX, .docs = "=", .garage = "="});
    // A bid of 10^15, where a player begins with 5 * 10^9.
    if (auto lot = Any(Game::S->lots))
        Net::Post<NLotsRes>("/api/lots/" + std::to_string(lot->id) + "/bid", NBidReq{1'000'000'000'000'000});
}

// Deeds that stand here several times come up more often. Without `all` only those before
// BuyPremises are drawn: 43 entries of 76, so Offer has 2 chances in 43 instead of 2 in 76.
// BuyPremises must stay the first of the second part and stand nowhere earlier, since its place is
// where the shorter game ends.
void ActByChance(bool all) {
    // clang-format off
    constexpr void (*deeds[])() = {
        Offer, Offer, Withdraw, Buy, Buy, Haggle, Haggle, Sign, Answer, Answer, SendMoney, GiveMoney,
        PutUp, PutUp, BidLive, BidLive, BidLive, WinLot, WinLot, TradeBox, TradeBox, TradeBox,
        BuyNewCar,
        DrawPlate, DrawPlate, RegisterCar, RegisterCar, SellPlate, BuyFromStranger,
        OfferPlate, OfferPlate, TradePlate, TradePlate,
        SpinMoney, SpinMoney, SpinCar, SpinCar, SellTwice, SellAnothers, Forge,
        CaseMoves::Act, CaseMoves::Act, CaseMoves::Act,
        // Only when all is played
        BuyPremises, ManagePremises, ManagePremises, TradePremises, TradePremises,
        WarMoves::Fight, WarMoves::Fight, WarMoves::Fight, WarMoves::Battle, WarMoves::Battle, BurnCar,
        WorkMoves::OwnBusiness, WorkMoves::OwnBusiness, WorkMoves::AnyVacancy, WorkMoves::AnyVacancy,
        ShareMoves::OwnCompany, ShareMoves::AnyCompany, ShareMoves::AnyCompany, ShareMoves::AnyCompany,
        ServiceMoves::Serve, ServiceMoves::Serve, ServiceMoves::Serve,
        SeasonMoves::Play, SeasonMoves::Play, SeasonMoves::Play,
        StaffMoves::Judge, StaffMoves::Judge, StaffMoves::Judge, StaffMoves::PayHeld, StaffMoves::PayHeld,
        RaceMoves::Race, RaceMoves::Race, RaceMoves::Race,
    };
    // clang-format on
    const auto end = all ? std::end(deeds) : std::find(std::begin(deeds), std::end(deeds), &BuyPremises);
    deeds[Game::R.Next(int32_t(end - std::begin(deeds)))]();
}

// Nothing is on its way any more: no payment, offer, delivery, spin or wallet operation waits for
// its answer, and no plate waits to be released. A new kind of unfinished business in the record
// belongs here too, or a phone might leave in the middle of it.
bool AllSettled() {
    const auto& s = *Game::S;
    return CloudSave::MaySync() && s.paidOps.empty() && s.offered.empty() && s.inboxPending.empty() &&
           s.spins.empty() && s.walletOps.empty() && Prefs::Text("plate_release").empty();
}

// A phone without a record: it knows its player, or he knows his password.
constexpr std::string_view AccountKey = "test_account", Password = "кот-и-пёс";
// Does nothing on a phone that has its record. Otherwise it asks again and again until a copy has
// come or the process is to end; an error only clears the flag, and the next turn tries anew.
void FetchCopy() {
    const auto asking = std::make_shared<bool>(false);  // an answer may come when this has ended
    while (Alive() && !Game::S->registered) {
        Live();
        // Sets the flag and looks at what it was, so only one request is out at a time. It is
        // cleared by the answer, good or bad.
        if (Game::S->registered || std::exchange(*asking, true)) continue;
        // The key is there only if the second test has put it into the settings; then he logs in
        // with the password. Without it the phone restores by what it still knows of its player.
        if (Prefs::Has(AccountKey))
            LogInByPassword(Prefs::Text(AccountKey), std::string(Password), [=](auto&) { *asking = false; });
        else
            CloudSave::Restore([=](auto& error) {
                *asking = false;
                if (error.empty()) Net::Reconnect();
            });
    }
}

// The body of a phone. words[0] is its folder, words[3] is "trade", "swap" or "leave", and
// words[4] is the player's name.
int Trader(const Words& words) {
    // The last one may have died while it wrote its settings: then only those of before are there.
    const auto settings = words[0] + "/prefs.json";
    // Settings mean that this phone, or the one it replaces, has had a player. Then Begin must not
    // run, for it would make a second set of the same cars and plates; a record that is absent is
    // fetched by FetchCopy instead.
    const bool leaves = words[3] == "leave",
               known = Files::Exists(settings) || Files::Exists(settings + ".bak");
    if (!SwitchOn(words, [&] { known ? void() : Begin(words[4]); })) return 1;
    Hooks::ClubSlots = [] { return 10'000; };  // a full garage would take no containers any more
    CountOwnMoney();
    FetchCopy();
    // It leaves when everything has been at rest for a while: late deliveries and the registry of plates have
    // come.
    constexpr double calm = 300;
    // Each moment that is not at rest moves this forward, so the calm has to last without a break.
    // One late delivery starts the 300 anew.
    double restless = 0;  // until when
    auto atRest = [&] { return Clock::Now() - restless >= calm; };
    while (Alive() && !atRest()) {
        leaves ? Live(1 / 10.0f) : Live();
        // Now and then, once in 30 turns, and only while the record may be synced. One that leaves
        // begins nothing new and just finishes what is open.
        if (!leaves && CloudSave::MaySync() && Game::R.Next(30) == 0) ActByChance(words[3] == "trade");
        // One that plays is counted as restless all the time, so it goes on until it is killed.
        // One that leaves is restless only while something is unsettled.
        if (!leaves || !AllSettled()) restless = Clock::Now();
    }
    // Says whether it came to rest or was stopped before. SetUp and the last visits wait for the
    // exit code 0.
    return SwitchOff(atRest());
}
// As with the exchange: the name is the one that Trade gives to Mortals for its phones.
const bool traderKnown = Actors::Add("trader", Trader);

// The books -----------------------------------------------------------------------------------------------

struct Inventory {
    // Multisets, because a plain set would swallow the very doubles that are looked for. Cars go
    // by their defects text and plates by their key. Cars without a mark may share a text, so for
    // them only the total is compared.
    std::multiset<std::string> cars, plates;

    // A plate on a registered car counts like one that lies in the record, so a plate that is in
    // both places shows up as a double.
    void Add(const Car& car) {
        cars.insert(car.defects);
        if (car.registered && !car.plateNum.empty()) plates.insert(Plates::Key(car.plateNum, car.plateReg));
    }
    // A car on sale has left the garage and is only in netHeld, so both are counted. A won
    // container that is still closed counts as one car, because the books have its row in the
    // inbox already.
    void Add(const GameState& record) {
        for (auto& car : record.cars) Add(*car);
        for (auto& held : record.netHeld) Add(*Json::Read<Car>(held->car));
        for (auto& box : record.boxes)
            if (box->won) cars.insert("in a container");
        for (auto& plate : record.plates) plates.insert(Plates::Key(plate->num, plate->reg));
    }
};

// The set visits each text once, however often it occurs: of a, a, b only a is returned, and one
// time. The result is empty when nothing is double, which makes a failed check print the culprits.
std::vector<std::string> Twice(const std::multiset<std::string>& all) {
    std::vector<std::string> twice;
    for (auto& one : std::set(all.begin(), all.end()))
        if (all.count(one) > 1) twice.push_back(one);
    return twice;
}

// What a player's ledger says of one kind of lines, and what the server's books say he had to pay or get.
void CompareBooks(Server::Database& db, int64_t player) {
    // `lines` is a condition on the titles of the ledger, `books` a query with the player as its
    // one parameter. Money paid is negative in the ledger, hence the minus in many queries.
    // Refunds stand with their payments: a car for 5000 that was refused gives -5000 and 5000, and
    // the books have no finished deal for it.
    struct {
        const char *lines, *books;
    } const pairs[] = {
        {"(title LIKE 'ReruDuvo: %' AND title != 'ReruDuvo: безопасная сделка' AND title NOT LIKE '%«Кейс%') "
         "OR title = 'Возврат: сделка "
         "не состоялась'",
         "SELECT -sum(dealPrice) FROM deals WHERE kind = 0 AND status = 2 AND buyer = ?"},
        {"title = 'ReruDuvo: безопасная сделка'",
         "SELECT sum(dealPrice) FROM deals WHERE kind < 2 AND status = iif(kind = 0, 2, 1) AND dealPrice > 0 "
         "AND seller = ?"},
        {"title LIKE 'Нотариус: договор %' OR title = 'Возврат: услуги нотариуса'",
         "SELECT -sum(fee) FROM deals WHERE kind = 1 AND seller = ?"},
        {"(title LIKE 'Нотариус: %' AND title NOT LIKE 'Нотариус: договор %') OR title = 'Возврат: договор "
         "не подписан'",
         "SELECT -sum(dealPrice) FROM deals WHERE kind = 1 AND status = 1 AND buyer = ?"},
        {"title LIKE 'Перевод игроку %' OR title = 'Возврат: перевод не прошёл'",
         "SELECT -sum(amount) FROM transfers WHERE sender = ? AND kind = ''"},
        {"title LIKE 'Рынок: номер %' OR title = 'Возврат: номер не куплен'",
         "SELECT -sum(price) FROM plate_lots WHERE status = 2 AND buyer = ?"},
        {"title LIKE 'Рынок: продан номер %'",
         "SELECT sum(price - price * 5 / 100) FROM plate_lots WHERE status = 2 AND seller = ?"},
        {"title LIKE 'Перевод от %'", "SELECT sum(amount) FROM transfers WHERE receiver = ? AND kind = ''"},
        {GiftMoves::Given, GiftMoves::GivenBooks},
        {GiftMoves::Got, GiftMoves::GotBooks},
        {"title LIKE 'Аукцион: ставка на %' OR title = 'Возврат: ставка не принята'",
         "SELECT -sum(amount) FROM live_bids WHERE player = ?"},
        {"title LIKE 'Возврат: ставка на %' AND title != 'Возврат: ставка на заезд'",
         "SELECT sum(amount) FROM live_bids WHERE player = ? AND id NOT IN (SELECT max(id) FROM live_bids "
         "GROUP BY lot)"},
        {"title LIKE 'Аукцион: % · покупатель %'",
         "SELECT sum(dealPrice) FROM deals WHERE kind = 2 AND status = 1 AND seller = ?"},
        {"title LIKE 'Аукцион: %' AND title NOT LIKE 'Аукцион: ставка на %' AND title NOT LIKE '% · "
         "покупатель %'",
         "SELECT -sum(amount) FROM inbox WHERE kind = 'lot' AND owner = ?"},
        {"title LIKE '%: покупка у дилера %' OR title = 'Возврат: покупка не прошла'",
         "SELECT -sum(price) FROM brand_buyers WHERE player = ?"},
        {"title LIKE 'Продажа: машины %'",
         "SELECT sum(amount) FROM inbox WHERE owner = ? AND title LIKE 'Продажа: машины %'"},
        {SeasonMoves::Rewards().c_str(),
         "SELECT sum(json_extract(payload, '$.money')) FROM inbox WHERE kind = 'bp' AND owner = ?"},
        {"title LIKE 'Подарок от игрока %'", "SELECT sum(amount) FROM pass_gifts WHERE player = ?"},
        {"title LIKE 'Задание новичка: %'",
         "SELECT sum(amount) FROM inbox WHERE title LIKE 'Задание новичка: %' AND owner = ?"},
        {"title LIKE 'Служба: %'",
         "SELECT sum(amount) FROM inbox WHERE title LIKE 'Служба: %' AND owner = ?"},
        {"title LIKE 'Служба: куш %'", "SELECT sum(loot) FROM service_cases WHERE status = 1 AND member = ?"},
        {CaseMoves::Paid, "SELECT -sum(price) FROM case_lots WHERE status = 1 AND buyer = ?"},
        {CaseMoves::Sold, "SELECT sum(price) FROM case_lots WHERE status = 1 AND seller = ?"},
        {"title LIKE 'Контейнер %'", "SELECT -sum(amount) FROM inbox WHERE kind = 'box' AND owner = ?"},
        {"replace(title, 'Возврат: ', '') IN ('Покупка: Склад', 'Недвижимость: класс', 'Аренда помещения: "
         "склад', 'Покупка недвижимости: склад')",
         "SELECT -sum(amount) FROM estate_payments WHERE player = ?"},
        {RaceMoves::Staked, RaceMoves::Stakes},
        {RaceMoves::Won, RaceMoves::Prizes},
        {WarMoves::Declared, WarMoves::DeclaredBooks},
        {StaffMoves::Given, StaffMoves::GivenBooks},
        {StaffMoves::Taken, StaffMoves::TakenBooks},
        {StaffMoves::Held, StaffMoves::HeldBooks},
        {WarMoves::PaidBack, WarMoves::PaidBackBooks},
        {WarMoves::Boosts, WarMoves::BoostsBooks},
        {WarMoves::Prizes, WarMoves::PrizesBooks},
        {WarMoves::Tasks, WarMoves::TasksBooks},
        {WorkMoves::Paid, "SELECT -sum(amount) FROM work_payments WHERE player = ?"},
        {"title LIKE 'Зарплата: %' OR title LIKE 'Выручка: %' OR title LIKE 'Продажа бизнеса: %'",
         "SELECT sum(amount) FROM inbox WHERE owner = ? AND (title LIKE 'Зарплата: %' OR title LIKE "
         "'Выручка: %' OR title LIKE 'Продажа бизнеса: %')"},
        {"title LIKE 'Аренда: %' OR title LIKE 'Продажа недвижимости: %' OR title LIKE 'Возврат за аренду: "
         "%'",
         "SELECT sum(amount) FROM inbox WHERE owner = ? AND (title LIKE 'Аренда: %' OR title LIKE 'Продажа "
         "недвижимости: %' OR title LIKE 'Возврат за аренду: %')"},
    };
    for (auto& [lines, books] : pairs) {
        // The brackets are needed: many conditions contain OR, and AND binds tighter, so without
        // them the part after OR would add up lines of all players.
        const auto sum = std::string("SELECT sum(amount) FROM ledger WHERE account = ? AND (") + lines + ")";
        EXPECT_EQ(db.Find(sum, player).Number(0), db.Find(books, player).Number(0))
            << lines << " of " << player;
    }
}

// What the trouble must have had a chance to break, and has not yet: an offer paid, a live lot sold, a bid
// beaten.
std::string StillToHappen(Server::Database& db, bool all) {
    // `what` is a table with an optional condition or grouping, put behind FROM as it stands. One
    // row is enough.
    auto happened = [&](const std::string& what) {
        return bool(db.Find("SELECT 1 FROM " + what + " LIMIT 1"));
    };
    for (auto* what :
         {"offers WHERE status = 3", "transfers WHERE kind = 'gift'", "deals WHERE kind = 2 AND status = 1",
          "live_bids GROUP BY lot HAVING count(*) > 1", "plate_lots WHERE status = 2",
          "deals WHERE stranger != ''", "inbox WHERE kind = 'box'", "inbox WHERE kind = 'casecar'",
          "case_lots WHERE status = 1", "brand_buyers", "cars WHERE owner = 0"})
        if (!happened(what)) return what;
    // The deeds behind the rest of the list are not played in "swap", so waiting for them there
    // would go on to the last round.
    if (!all) return "";
    for (auto* what : RaceMoves::Happens)
        if (!happened(what)) return what;
    for (auto* what : WarMoves::Happens)
        if (!happened(what)) return what;
    for (auto* what : {"estate_payments WHERE act = 'rent'", "estate_payments WHERE act = 'buy_player'",
                       "share_trades", "ledger WHERE title LIKE 'Онлайн-дивиденды%'",
                       "ledger WHERE title LIKE 'Служба: куш%'", "pass_gifts", "inbox WHERE kind = 'bp'",
                       "ledger WHERE title = 'Списание администрацией QEL'", "eco_flags WHERE resolved = 1",
                       "ledger WHERE title LIKE 'Зарплата: %'", "ledger WHERE title LIKE 'Выручка: %'"})
        if (!happened(what)) return what;
    return "";
}

struct Setting {
    std::string key, value;
    FIELDS(key, value)
};
// Lets the second test read the settings of a dead phone, drop most of them and write them back in
// the same form.
struct Settings {  // as a phone keeps them
    std::vector<Setting> prefs;
    FIELDS(prefs)
};

// Runs the server and three phones as processes of their own, each phone behind its own bad line,
// and reads the server's database directly. LiveInTrouble has to come before CheckGoods, since
// that expects phones which have left in order and an inbox with nothing unclaimed.
class Trade : public Mortals {
  protected:
    Trade() : Mortals("exchange", "trader") {}
    // The phones come one after another and each is waited for, so the accounts get the numbers 1,
    // 2 and 3 in the order of `names`. The checks rely on that when they take who + 1 for the
    // account. The database is opened after these visits, when the server has used it already.
    void SetUp() override {
        Mortals::SetUp();
        // Each has his account before the trouble begins.
        for (int who = 0; who < Players; who++) ASSERT_EQ(TakePhone(who, "leave")->Wait(), 0) << Complaints();
        db = std::make_unique<Server::Database>(serverFolder + "/server.db");
        CaseMoves::GiveAll(*db);
    }
    // The folder is the number of the phone, the same that RecordOf reads later. The last two
    // words arrive in Trader as words[3] and words[4].
    ActorPtr TakePhone(int who, const std::string& how) {
        return Mortals::TakePhone(std::to_string(who), lines[who], {how, names[who]});
    }

    // `how`: "trade" plays all, "swap" only what hands over cars, plates and money. `onceDead` happens to a
    // phone before somebody takes it again.
    void LiveInTrouble(
        const std::string& how, int rounds, const std::function<void(int who)>& onceDead = [](int) {}) {
        const bool all = how == "trade";
        for (auto& line : lines) line.faults = 10;
        ActorPtr phones[Players];
        for (int who = 0; who < Players; who++) phones[who] = TakePhone(who, how);
        // Plays at least `rounds` and then goes on while something is still to happen, but ends at
        // 1000 in any case, so a deed that can't happen any more doesn't hang the test.
        for (int round = 0; round < rounds || (round < 1000 && !StillToHappen(*db, all).empty()); round++) {
            // What has not happened by now needs more time than they live on this machine.
            const int patience = 1 + std::max(0, round - rounds) / 5;
            // A life depends on chance and on how much the ledger holds, and grows with patience.
            // With 40 rounds patience is 1 up to round 44, 2 from round 45, and 5 at round 60.
            usleep(Life(chance, db->Find("SELECT count(*) FROM ledger").Number(0)) * useconds_t(patience));
            // Four possible victims, and the last number is the server, so it dies in about one
            // round of four.
            const int who = chance.Next(Players + 1);
            auto& victim = who < Players ? phones[who] : server;
            ASSERT_TRUE(victim->Kill()) << "it had died by itself\n" << Complaints();
            // Between the death and the new start no process uses the files of this phone, so they
            // can be changed or removed here.
            if (who < Players) onceDead(who);
            victim = who < Players ? TakePhone(who, how) : OpenServer();
            (who < Players ? killed : restarts)++;
        }
        // The players stop before the lines are mended and the last sums are fixed, so nothing new
        // is begun while the books are being closed.
        for (auto& phone : phones) phone->Kill();
        for (auto& line : lines) line.faults = 0;
        // Puts the paid time of all companies far ahead, so no dues fall due during the last
        // visits.
        db->Run("UPDATE companies SET paidDues = 1 << 40");  // none is paid after its receiver has left
        db->Run("UPDATE brand_models SET onSale = 0");       // nor does a customer come to who has left,
        db->Run("DELETE FROM listing_looks");                // or a buyer
        // Races that still run are made due, so that they end and their prizes can be fetched in
        // the visits below.
        db->Run("UPDATE races SET due = 1 WHERE status = 1");
        // What is won while a player leaves waits for his next visit.
        for (int visit = 0; visit < 2 * Players || (visit < 5 * Players && Count("inbox WHERE claimed = 0"));
             visit++)
            ASSERT_EQ(TakePhone(visit % Players, "leave")->Wait(), 0) << "not settled\n" << Complaints();
        // The loop above also ends at round 1000, so this tells whether it ended because all had
        // happened, and names the first thing that had not.
        EXPECT_EQ(StillToHappen(*db, all), "");
    }

    // `what` is put into the query as it stands: the name of a table, with a condition if needed.
    int64_t Count(const std::string& what) { return db->Find("SELECT count(*) FROM " + what).Number(0); }

    // Gathers all goods from the three records and from the places where they belong to no record,
    // and only then counts. It reads the saved records, so the phones must not run any more.
    void CheckGoods() {
        CaseMoves::ExpectNoneLost(*db, Players);
        Inventory all;
        for (int who = 0; who < Players; who++) all.Add(RecordOf(std::to_string(who)));
        EXPECT_EQ(Count("inbox WHERE claimed = 0"), 0);
        // A car that a stranger bought is in no record, yet it exists and is not lost, so it is
        // added from the deal.
        for (auto row = db->Find("SELECT car FROM deals WHERE stranger != ''"); row; row.Next())
            all.cars.insert(Json::Read<Car>(row.Text(0))->defects);
        // A plate that is up for sale is in the server's hands. Sold or withdrawn lots are left
        // out, for those plates are in a record again.
        for (auto row = db->Find("SELECT key FROM plate_lots WHERE status = 0"); row; row.Next())
            all.plates.insert(row.Text(0));
        EXPECT_EQ(Twice(all.plates), std::vector<std::string>());
        size_t marked = 0;
        for (auto& owner : names)
            for (int i = 0; i < FirstCars; i++) {
                // None means lost, two means doubled; both fail, and the message names the car.
                // The sum below is taken from what was really found, so one lost car doesn't upset
                // the check of the unmarked ones too.
                EXPECT_EQ(all.cars.count(owner + std::to_string(i)), 1u) << owner << i;
                marked += all.cars.count(owner + std::to_string(i));
            }
        for (auto& owner : names)
            for (int i = 0; i < FirstPlates; i++) {
                const auto key = Plates::Key(MarketPlate(owner, i), MarketRegion);
                EXPECT_EQ(all.plates.count(key), 1u) << key;
            }
        // Each row of these kinds brought a car, but spins and passes only if the payload has a
        // model; there -1 stands for a prize without a car. AND binds tighter than OR, so the
        // condition on the payload touches only the last two kinds.
        const int64_t won = Count(
                                "inbox WHERE kind IN ('lot', 'box', 'casecar') OR kind IN ('spin', 'bp') AND "
                                "payload NOT LIKE '%\"model\":-1,%'") +
                            Count(StaffMoves::Cars),
                      bought = Count("brand_buyers"), strangers = Count("deals WHERE stranger != ''"),
                      burnt = Count("cars WHERE owner = 0") - strangers;
        // All cars without a mark against what the books let in and out. With 30 won, 12 bought
        // and 5 burnt there must be 37. Cars sold to strangers also have owner 0 in the books, but
        // they were added to `all` above, so they are taken out of `burnt` first.
        EXPECT_EQ(int64_t(all.cars.size() - marked), won + bought - burnt)
            << "cars from the state's auctions, dealers and the wheel";
        auto tell = [](int64_t count, const char* what) { std::printf("%lld %s, ", (long long)count, what); };
        tell(Count("plate_lots"), "plates put up");
        tell(Count("plate_lots WHERE status = 2"), "sold");
        tell(Count("inbox WHERE title LIKE 'Зарплата: %'"), "shifts in businesses");
        tell(Count("estate_payments"), "times paid for premises");
        tell(Count("share_trades"), "trades of shares");
        tell(Count("races WHERE status = 2"), "races");
        tell(Count("deals"), "deals");
        tell(Count("live_bids"), "live bids");
        tell(won, "cars won");
        tell(burnt, "burnt");
        tell(strangers, "sold to strangers");
        tell(Count("transfers"), "transfers");
        std::printf("%zu plates; %d phones and %d servers killed, %d faults\n", all.plates.size(), killed,
                    restarts, lines[0].done + lines[1].done + lines[2].done);
    }

    // The place in this array is the number of the phone, and one more is the account. The names
    // also mark the cars and choose the letters of the plates.
    const std::string names[Players] = {"Анна", "Борис", "Вера"};
    // One line for each phone, so faults on one don't touch the others. All lead to the same port,
    // which must stay the same when the server is opened again.
    FaultProxy lines[Players] = {FaultProxy(port), FaultProxy(port), FaultProxy(port)};
    std::unique_ptr<Server::Database> db;
    // The seed is fixed, so the order of victims is drawn alike in each run; how far the players
    // get before a death still depends on the machine.
    Random chance{7};
    int killed = 0, restarts = 0;
};

}  // namespace

TEST_F(Trade, EveryCarPlateAndRoubleExistsOnceWhateverDies) {
    LiveInTrouble("trade", 40);
    CheckGoods();
    for (int who = 0; who < Players; who++) {
        const auto record = RecordOf(std::to_string(who));
        // The whole ledger of the player, with own and server money together. It must explain
        // every change since the start, while CompareBooks then looks at the single kinds of
        // lines.
        const int64_t moved = db->Find("SELECT sum(amount) FROM ledger WHERE account = ?", who + 1).Number(0);
        EXPECT_EQ(Game::Money(record), StartMoney + StartCash + moved - Bonus);
        CompareBooks(*db, who + 1);
    }
    ExpectSharesBalance(*db);
    WorkMoves::ExpectTillsBalance(*db);
    WarMoves::ExpectPointsBalance(*db);
    // What the players paid for shares and did not get back must be what the exchange has kept, so
    // the sum over all accounts is compared, not that of one player.
    EXPECT_EQ(-db->Find(std::string("SELECT sum(amount) FROM ledger WHERE ") + ShareMoves::Lines).Number(0),
              KeptByExchange(*db));
    // Premises come into being only by a purchase from the state. More rows than payments would be
    // premises for nothing, fewer would be money for nothing.
    EXPECT_EQ(Count("premises"), Count("estate_payments WHERE act = 'buy'"));
    // Nobody may be his own tenant; the second condition leaves out rows where both are 0.
    EXPECT_EQ(Count("premises WHERE owner = tenant AND owner > 0"), 0);
}

// Every second phone that breaks is replaced by another one. That knows its player, or he logs in by password
// on one that was never used; and the server has a copy of his record, the last one or one before it.
TEST_F(Trade, OlderCopiesOnOtherPhonesDoubleNothingAndLoseNothing) {
    int replaced = 0;
    // All accounts get the same password, the one that FetchCopy uses, so that a phone with
    // nothing but an account number can log in.
    db->Run("UPDATE accounts SET password = ?", Server::Passwords::Hash(std::string(Password)));
    LiveInTrouble("swap", 50, [&](int who) {
        // Half of the dead phones go on with their own files; the rest of this function is for
        // those that are replaced.
        if (chance.Next(2)) return;
        replaced++;
        const auto phone = folder + "/" + std::to_string(who);
        auto settings =
            Json::Read<Settings>(Files::Read(phone + "/prefs.json").value_or("")).value_or(Settings());
        // The phone may have died while it wrote its settings. Then the first file is absent or
        // can't be read and gives an empty list, and the copy beside it must have them.
        if (settings.prefs.empty())
            settings = Json::Read<Settings>(Files::Read(phone + "/prefs.json.bak").value_or("")).value();
        // Of the old settings only the device keys go over to the new phone, and by them it can
        // restore its record.
        std::erase_if(settings.prefs, [](auto& one) { return !one.key.starts_with("vendaro_device"); });
        // Half of the new phones don't even get those, only the account number, which sends
        // FetchCopy to the login by password.
        if (chance.Next(2)) settings.prefs = {{std::string(AccountKey), std::to_string(who + 1)}};
        for (auto& name : Files::List(phone)) Files::Remove(phone + "/" + name);
        // Everything else is gone by now, the record too. This file has to be there, for Trader
        // takes a phone without settings for a new player and would hand out the first cars a
        // second time.
        Files::Write(phone + "/prefs.json", Json::Write(settings));
        // Puts one of the four newest older copies in place of the server's copy: 0 is the newest
        // of them, 3 the fourth. If there are not that many, the inner query gives NULL and ifnull
        // leaves the data as they are.
        db->Run(
            "UPDATE saves SET data = ifnull((SELECT data FROM old_saves WHERE account = ?1 ORDER BY id DESC "
            "LIMIT 1 OFFSET ?2), data) WHERE account = ?1",
            who + 1, chance.Next(4));
    });
    CheckGoods();
    for (int64_t player = 1; player <= Players; player++) {
        const auto record = RecordOf(std::to_string(player - 1));
        // The ledger is not used here; the sums come from what the server has paid out and charged
        // itself. Spins count only when they brought money, which is where the model is -1.
        const int64_t
            got = db->Find(
                        "SELECT sum(amount) FROM inbox WHERE owner = ? AND (kind IN ('sale', 'money') OR "
                        "kind = 'spin' AND payload LIKE '%\"model\":-1,%')",
                        player)
                      .Number(0),
            paid =
                db->Find("SELECT sum(cost) FROM operations WHERE account = ?", player).Number(0) +
                db->Find("SELECT sum(amount) FROM inbox WHERE owner = ? AND kind IN ('lot', 'box')", player)
                    .Number(0);
        // The own money is taken off the record's side, because it goes back together with an
        // older copy. With 90,000 got and 20,000 paid, 5,000,085,000 must be left. More means that
        // a payment was forgotten or a delivery came twice, less that one was lost.
        EXPECT_EQ(Game::Money(record) - record.fsspWithheld, StartMoney + StartCash + got - paid) << player;
    }
    // Three victims of four are phones and half of those are replaced, so 50 rounds give about 19.
    // With five or fewer the test would have shown too little.
    EXPECT_GT(replaced, 5);
}
