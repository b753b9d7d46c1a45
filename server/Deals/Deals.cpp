/*
 * Stores, reads and ends the deals of all three kinds, and settles what follows when a car is
 * sold, withdrawn or sent back. Describe turns the JSON of a phone into a checked car and fills
 * the Deal from it, AddDeal stores that, and FindDeal and FindDeals read it back together with its
 * car. The endings here go through Close; Conclude and GiveBack call it first and then tell the
 * players through their inboxes. A Deal in memory is a snapshot: Close and Conclude change the
 * row, not the object they were given. Refusals leave as a thrown Refuse.
 */
#include "server/Deals/Deals.h"

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Fmt.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "Net/Sync/Inbox.h"
#include "Net/Sync/SoldCar.h"
#include "Net/Wire/WireInbox.h"
#include "server/Brand/Brands.h"
#include "server/Chat/News.h"
#include "server/Deals/CarNumbers.h"
#include "server/Money/Activity.h"
#include "server/Plates/PlateClaims.h"
#include "server/Season/Count.h"
#include "server/Staff/Intelligence.h"

namespace Server {

// Status, closed, dealPrice and views are not among the columns, so a new deal starts with the
// table's zeros, which means Open. The car's JSON goes in uncut, unlike the other texts: a
// shortened one could not be read again.
int64_t AddDeal(Call& call, const Deal& d) {
    call.db.Run(
        "INSERT INTO deals(kind, seller, buyer, price, fee, created, region, model, year, color, mileage, "
        "pts, cond, title, plate, car, text, cm, sn) VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, "
        "?, ?, ?)",
        static_cast<int32_t>(d.kind), d.seller, d.buyer, d.price, d.fee, call.now, d.region,
        CustomCars::RowTold(d.cm, d.model), d.year, d.color, d.mileage, d.pts, d.cond,
        Engine::Strings::Cut(d.title, 120), Engine::Strings::Cut(d.plate, 20), d.car,
        Engine::Strings::Cut(d.text, 1000), Engine::Strings::Cut(d.cm, 300), d.sn);
    return call.db.LastId();
}

// Columns are taken by position, so the numbers here must follow DEAL_COLUMNS, 0 to 24. The car is
// not among them and stays empty.
Deal ReadDeal(const Row& row) {
    auto small = [&](int column) { return static_cast<int32_t>(row.Number(column)); };
    Deal d{row.Number(0), static_cast<DealKind>(row.Number(1)), small(2)};
    d.seller = row.Number(3);
    d.buyer = row.Number(4);
    d.price = row.Number(5);
    d.dealPrice = row.Number(6);
    d.fee = row.Number(7);
    d.created = row.Number(8);
    d.closed = row.Number(9);
    d.region = small(10);
    d.model = small(11);
    d.year = small(12);
    d.color = small(13);
    d.mileage = small(14);
    d.pts = small(15);
    d.views = small(16);
    d.cond = static_cast<float>(row.Real(17));
    d.bumped = row.Number(18);
    d.title = row.Text(19);
    d.plate = row.Text(20);
    d.text = row.Text(21);
    d.cm = row.Text(22);
    // Needs cm, so it can't be done where the model is read above.
    d.model = CustomCars::RowTold(d.cm, d.model);
    d.sn = row.Number(23);
    d.stranger = row.Text(24);
    return d;
}

// Takes ids from the first column of any query on deals. The whole list is read before it is
// returned, so callers may close the deals while they walk through it.
std::vector<Deal> FindDeals(Call& call, Row ids) {
    std::vector<Deal> deals;
    for (; ids; ids.Next()) {
        auto row = call.db.Find("SELECT " DEAL_COLUMNS ", d.car FROM deals d WHERE id = ?", ids.Number(0));
        deals.push_back(ReadDeal(row));
        // The car is selected right after the shared columns, at index 25, which is DealColumns. A
        // column added to DEAL_COLUMNS has to raise that number too.
        deals.back().car = row.Text(DealColumns);
    }
    return deals;
}

// The kind is part of the search: the id of a contract, asked for as a listing, is refused just
// like an unknown one.
Deal FindDeal(Call& call, DealKind kind, int64_t id) {
    auto found = FindDeals(
        call, call.db.Find("SELECT id FROM deals WHERE id = ? AND kind = ?", id, static_cast<int32_t>(kind)));
    if (found.empty())
        throw Refuse(kind == DealKind::Contract  ? "Договор не найден"
                     : kind == DealKind::LiveLot ? "Лот не найден"
                                                 : "Объявление не найдено");
    return found[0];
}

Deal AskedFor(Call& call, DealKind kind) {
    // A path without a number becomes 0, an id that no deal gets, and so ends in the refusal of
    // FindDeal.
    return FindDeal(call, kind, Engine::Strings::ToInt(call.arg).value_or(0));
}

// Does not look at the present status; callers decide whether the deal may still end.
void Close(Call& call, const Deal& deal, int32_t status) {
    call.db.Run("UPDATE deals SET status = ?, closed = ? WHERE id = ?", status, call.now, deal.id);
    // Offers still waiting (0) or accepted (1) end with the deal, so that none can be taken up
    // afterwards.
    call.db.Run("UPDATE offers SET status = 2 WHERE listing = ? AND status < 2", deal.id);
    if (deal.kind == DealKind::Listing)
        TellTalks(call, deal,
                  (status == DealState::Sold ? "Машина продана · " : "Объявление снято · ") + deal.title);
}

void EndDealsOf(Call& call, int64_t seller) {
    using namespace DealState;
    // Status 1 is still running only for a listing, where it means Reserved; for a contract or a
    // lot it is Signed or Hammered, and those stay as they are.
    for (auto& deal : FindDeals(call, call.db.Find("SELECT id FROM deals WHERE seller = ? AND (status = 0 OR "
                                                   "(kind = 0 AND status = 1))",
                                                   seller))) {
        // The leader paid when he bid, so his money goes back to him. The seller gets no "return"
        // here, unlike in GiveBack.
        if (deal.kind == DealKind::LiveLot) ReturnStake(call, deal);
        Close(call, deal, deal.kind == DealKind::Contract ? Cancelled : Withdrawn);
    }
}

void GiveBack(Call& call, const Deal& deal, int32_t status, const std::string& why) {
    Close(call, deal, status);
    Deliver(call, deal.seller, "return", deal.title, 0, deal.title + " · " + why, deal.id);
}

// Also what a buyer was about to pay for. Lots of the live auction stay: there others bid in the open.
void GiveBackOffered(Call& call, int64_t seller) {
    using namespace DealState;
    for (auto& deal : FindDeals(call, call.db.Find("SELECT id FROM deals WHERE seller = ? AND (kind = 0 AND "
                                                   "status <= 1 OR kind = 1 AND status = 0)",
                                                   seller)))
        GiveBack(call, deal, deal.kind == DealKind::Contract ? Cancelled : Withdrawn,
                 "сделки заморожены администрацией");
}

// The limit itself is not news: 5,000,000 stays quiet, 5,000,001 is told.
void TellOfSale(Call& call, const std::string& title, int64_t price) {
    constexpr int64_t dear = 5'000'000;
    if (price > dear) Chat::TellTown(call, "ReruDuvo: " + title + " продана за " + Fmt::Rub(price));
}

namespace {

void NoteSale(Call& call, const Deal& deal, const NPlayer& buyer, int64_t price) {
    // Indexed by DealKind, so the order must be that of the enum.
    constexpr std::string_view kinds[] = {"market", "notary", "auction"};
    const auto kind = kinds[static_cast<size_t>(deal.kind)];
    NoteActivity(call, deal.seller, kind, price, "Продажа: " + deal.title + " → " + buyer.nick);
    NoteActivity(call, buyer.id, kind, -price,
                 "Покупка: " + deal.title + " у " + CardOrGone(call, deal.seller).nick);
}

// A price far from the car's worth is a gift to one of them. Who buys cheap or sells dear gives nothing away:
// that is the game.
void NoteGift(Call& call, const Deal& deal, int64_t buyer, int64_t price) {
    auto car = Engine::Json::Read<Car>(deal.car);
    if (!car) return;
    // Set before Worth, which would otherwise take the region of whoever makes this call, and he
    // need not be a side of the deal.
    if (car->region < 0) car->region = deal.region;
    const int64_t worth = Worth(call, *car), gift = Intelligence::GiftIn(price, worth);
    // The giver comes first. For a car worth 1,000,000 that goes for 3,000,000 it is the buyer;
    // for one that goes for 100,000 it is the seller.
    price > worth ? Intelligence::NoteGift(call, buyer, deal.seller, gift)
                  : Intelligence::NoteGift(call, deal.seller, buyer, gift);
}

}  // namespace

// The key of the plate that goes with the car; empty when none does
static std::string SoldPlate(const Car& car) {
    return car.registered && !car.keepPlate ? Plates::Key(car.plateNum, car.plateReg) : "";
}

// A phone may hold a copy of another's plate for a while. It is not sold with the car.
static void LeavePlate(Car& car) {
    // All three go together: SoldPlate and Describe ask only for `registered` before they use the
    // plate.
    car.registered = false;
    car.plateNum.clear(), car.plateReg.clear();
}

// An older server kept whatever the seller's phone had told.
static std::string ForBuyer(Call& call, const Deal& deal) {
    const auto kept = Engine::Json::Read<Car>(deal.car);
    if (!kept) return deal.car;
    auto car = NetGame::AsSold(*kept, static_cast<double>(call.now));
    // Asked again at the sale, though Describe has asked already: the plate may have become
    // another's while the car was on offer.
    if (const auto key = SoldPlate(car); !key.empty() && OthersPlate(call, key, deal.seller)) LeavePlate(car);
    return Engine::Json::Write(car);
}

// Takes no money from the buyer: that must have happened before, as in the live auction, where a
// bid is paid at once. The price reaches the seller with his delivery.
void Conclude(Call& call, const Deal& deal, int64_t buyer, int64_t price, int32_t status) {
    Close(call, deal, status);
    call.db.Run("UPDATE deals SET buyer = ?, dealPrice = ? WHERE id = ?", buyer, price, deal.id);
    const auto card = CardOrGone(call, buyer);  // the winner of an auction may have left meanwhile
    const auto car = ForBuyer(call, deal);
    HandOverCar(call, car, deal.seller, card.id);
    const auto title = (deal.kind == DealKind::LiveLot ? "Аукцион: " : "") + deal.title;
    Deliver(call, buyer, "car", title, price, car, deal.id);
    // Only a contract can be a gift: at price 0 the seller gets "gift" with the plain title, at
    // price 1 a "sale" marked as the notary's.
    const bool contract = deal.kind == DealKind::Contract, gift = contract && price < 1;
    Deliver(call, deal.seller, gift ? "gift" : "sale", (contract && !gift ? "Нотариус: " : "") + title, price,
            card.nick, deal.id);
    NoteSale(call, deal, card, price);
    NoteGift(call, deal, card.id, price);
    if (deal.kind == DealKind::Contract) return;  // friends may sign as many as they like
    for (int64_t side : {deal.seller, buyer}) Count(call, side, "deal");
    TellOfSale(call, deal.title, price);
}

// Expects deal.kind to be set, since a forged title is let through for listings only. What it
// changes in the car is in both the returned copy and deal.car.
Car Describe(Call& call, Deal& deal, const std::string& carJson) {
    // An hour: each car is kept for months, with all that is sold of it.
    constexpr int mostOffered = 8'000'000;
    auto car = Engine::Json::Read<Car>(carJson);
    // The design of a brand tells its price itself, and the buyer's phone believes it: only what the brand
    // has on record is one.
    const bool known = car && (car->cm.empty() ? IsModel(car->model) : IsDesign(call, car->cm));
    // The phone's own row for a design is replaced before the table is asked and the name is made
    // from it.
    if (known && !car->cm.empty()) car->model = CustomCars::Index(car->cm);
    if (!known || car->year < 1 || !Data::Has(Data::Cars(), car->model)) throw Refuse("Машина не разобрана");
    if (car->stolen) throw Refuse("Машина в угоне");
    // Must come before the number is copied into the deal and the car is written: a car without
    // one gets it here.
    NeedOwnCar(call, *car);
    *car = NetGame::AsSold(*car, static_cast<double>(call.now));
    if (car->pts == Car::Forged && deal.kind != DealKind::Listing) throw Refuse("Поддельный ПТС");
    // Without a promise for the plate the car is still offered, but unregistered.
    if (const auto key = SoldPlate(*car); !key.empty() && !PromisePlate(call, key)) LeavePlate(*car);
    deal.sn = car->sn;
    deal.car = Engine::Json::Write(*car);
    // Counts the length of the JSON, not cars: at 40,000 bytes each, 200 cars fill the hour.
    call.Limit("cars offered", mostOffered, 3600, "Слишком много машин — попробуйте позже",
               static_cast<double>(deal.car.size()));
    deal.title = Game::CarName(*car);
    deal.model = car->model;
    deal.cm = car->cm;
    deal.year = car->year;
    deal.color = car->color;
    deal.mileage = car->mileage;
    deal.pts = car->pts;
    deal.cond = car->cond;
    // Filled in also when the seller keeps his plate; a caller that must not show it clears it, as
    // PutUp does.
    if (car->registered) deal.plate = car->plateNum + " " + car->plateReg;
    return *car;
}

int32_t TitleAsSeen(int32_t pts) { return pts == Car::Forged ? Car::Genuine : pts; }

// As its buyer's phone will have it: with nothing in it that the game's own cars have not.
int64_t Worth(Call& call, Car car) {
    // The car is a copy, so the region filled in here does not reach the caller's.
    if (car.region < 0) car.region = Card(call, call.me).region;
    const auto sound = NetGame::Load(Engine::Json::Write(car));
    // A car that can't be loaded is worth 0, which also makes the highest price in NeedSanePrice
    // 0.
    return sound ? Game::Value(*sound) : 0;
}

void NeedSanePrice(Call& call, const Car& car, int64_t price) {
    if (price < NListReq::Least) throw Refuse("Цена — от " + Fmt::Rub(NListReq::Least));
    // The refusal below names the factor in words, so it has to change together with
    // MostTimesWorth.
    if (price > std::min(MostMoney, NListReq::MostTimesWorth * Worth(call, car)))
        throw Refuse("Цена — не больше трёх рыночных цен машины");
}

namespace {

// Whether a car that a phone holds for a deal may go back into its garage.
void Held(Call& call, NHeldRes& reply) {
    // Searched with the asker as seller, so another's deal looks like one that does not exist, and
    // the reply stays as it was.
    auto row = call.db.Find("SELECT kind, status FROM deals WHERE id = ? AND seller = ?",
                            Engine::Strings::ToInt(call.arg).value_or(0), call.me);
    if (!row) return;
    const auto kind = static_cast<DealKind>(row.Number(0));
    // Relies on the numbering: below the sold status a deal is still open, above it the deal ended
    // without a sale. For a listing 0 and 1 are open, 2 is sold and 3 leaves the reply untouched;
    // for a contract 1 is sold already.
    const int64_t status = row.Number(1), sold = kind == DealKind::Contract  ? DealState::Signed
                                                 : kind == DealKind::LiveLot ? DealState::Hammered
                                                                             : DealState::Sold;
    if (status == sold) {
        reply.state = "sold";
        reply.text = "Машина уже продана — деньги придут во «Входящие»";
    } else if (status < sold) {
        reply.state = "open";
        reply.text = kind == DealKind::Contract  ? "Договор ещё ждёт подписи"
                     : kind == DealKind::LiveLot ? "Машина ещё на торгах"
                                                 : "Объявление ещё открыто — сначала снимите его";
    }
}

}  // namespace

void AddHeldRoute(Routes& routes) { routes.Get<NHeldRes>("/api/deals/held/{}", Held); }

}  // namespace Server
