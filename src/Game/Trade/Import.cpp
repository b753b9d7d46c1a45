/*
 * Runs the import of used cars from the hourly offers to a car in the garage. Offers are not
 * stored: they are drawn again from a seed of market, hour and region, and S keeps just the ids of
 * those bought or reported on. Buy copies an offer into an ImportOrder and settles its fate at
 * once. Tick then moves the order to customs when its time comes, and Clear takes the fees or a
 * bribe and makes the car. The stage of the order guards these steps, so they can only go in that
 * order.
 */
#include "Game/Trade/Import.h"

#include <algorithm>
#include <cmath>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"

using Engine::Strings::Format;
using Game::AddTxn;
using Game::Now;
using Game::Pay;
using Game::S;

namespace Import {
namespace {

constexpr int32_t Slots = 6, FromYear = 2008, ToYear = 2025;
constexpr int32_t MostUnderWay = 3;
// Four markets of six slots make 24 ids an hour, so both id lists hold more than an hour can
// bring, and what drops out belongs to past hours.
constexpr size_t BoughtKept = 200, ReportsKept = 60, OrdersKept = 30;
constexpr double OrderKept = 7 * 86400, VisaDelay = 15 * 60;
constexpr int32_t UnderItsOwnPower = 2000;  // km
constexpr int32_t Paints = static_cast<int32_t>(Art::CarColorHex.size());

// The number of the current hour. When it changes, the seed and the ids of all offers change with
// it.
int32_t Epoch() { return static_cast<int32_t>(Now() / 3600); }
int64_t Positive(int64_t money) { return std::max<int64_t>(0, money); }
const CarModel& Model(int32_t model) { return Data::At(Data::Cars(), model); }

// A year outside the model's production is moved to its nearest end, so that a damaged order still
// gives a real car.
int32_t YearOf(const ImportOrder& order) {
    const auto& model = Model(order.model);
    return std::clamp(order.year, model.y0, model.y1);
}

bool In(const std::vector<int32_t>& ids, int32_t id) { return std::ranges::count(ids, id) > 0; }
// The oldest id stands in front and goes first. One erase is enough, since the list grows by one
// at a time.
void Remember(std::vector<int32_t>& ids, int32_t id, size_t most) {
    ids.push_back(id);
    if (ids.size() > most) ids.erase(ids.begin());
}

// The offers -----------------------------------------------------------------------------------------------

std::vector<int32_t> ModelsOf(const std::vector<int32_t>& origins) {
    // The indexes come out in table order, and MakeOffer picks among them by chance. A change to
    // the car table or to this filter therefore changes the offers of the running hour.
    std::vector<int32_t> models;
    for (int32_t i = 0; Data::Has(Data::Cars(), i); i++) {
        const auto& model = Model(i);
        if (model.kind == CarModel::Ordinary && model.excl == 0 && model.y1 >= FromYear &&
            In(origins, model.origin))
            models.push_back(i);
    }
    return models;
}

// In this order, and no draw more or less: all phones of a region must see the same cars.
Offer MakeOffer(Engine::Random& r, int32_t market, const std::vector<int32_t>& models) {
    Offer offer;
    offer.market = market;
    offer.model = r.Pick(models);
    const auto& model = Model(offer.model);
    offer.year = r.Range(std::max(model.y0, FromYear), std::min(model.y1, ToYear) + 1);
    const int32_t kmPerYear = r.Range(9000, 21000);
    // A car of 3 years at 15,000 km a year with 4,000 on top has 49,000 km. The floor of 5,000 is
    // for the newest ones.
    offer.realMileage = std::max(5000, r.Next(9000) + kmPerYear * (Data::ThisYear - offer.year));
    offer.accident = r.Sample() < 0.28;
    const double base = r.Sample();
    double bump = 0;
    if (r.Sample() < 0.6) bump = (offer.accident ? 30 : 10) * r.Sample();
    // After an accident the true condition lies between 40 and 70, otherwise between 62 and 98. In
    // six cases of ten the seller adds up to 30 or 10 points to it, and what he claims stops at
    // 99.
    offer.realCond = static_cast<float>(base * (offer.accident ? 30 : 36) + (offer.accident ? 40 : 62));
    offer.cond = std::min(99.0f, offer.realCond + static_cast<float>(bump));
    offer.mileage = offer.realMileage;
    // About a third of the odometers are wound back, to 45 to 80 percent of the truth: 100,000 km
    // are shown as 45,000 to 80,000.
    if (r.Sample() < 0.35)
        offer.mileage = static_cast<int32_t>((r.Sample() * 0.35 + 0.45) * offer.realMileage);
    offer.trim = r.Sample() < 0.18;
    // Worked out from the claimed condition, not the real one, so the lot price below follows the
    // seller's words too and does not give him away.
    offer.valueRu = ValueOf(offer.model, offer.year, offer.cond, offer.trim);
    offer.color = r.Next(Paints);
    // The lot costs 55 to 70 percent of the value at home: for 2,000,000 that is 1,100,000 to
    // 1,400,000.
    const double share = r.Sample() * 0.15 + 0.55;
    offer.lot = Data::RoundTo(static_cast<int64_t>(share * static_cast<double>(offer.valueRu)), 10'000);
    offer.city = r.Pick(Markets()[static_cast<size_t>(market)].cities);
    return offer;
}

// Cars waiting at customs count too, for they will need a place in the garage just like those on
// the road.
int32_t UnderWay() {
    return static_cast<int32_t>(
        std::ranges::count_if(S->imports, [](auto& order) { return order->stage < Cleared; }));
}

// The same offer sent the same way always meets the same fate.
void MeetFate(ImportOrder& order, const Offer& offer, const Way& way) {
    // A generator of its own, seeded by offer and method, so buying again after loading a save
    // does not roll a new result. Unsigned arithmetic lets the product wrap without harm.
    const uint32_t seed = static_cast<uint32_t>(order.method) + static_cast<uint32_t>(offer.id) * 31;
    if (way.risk <= 0 || Engine::Random(static_cast<int32_t>(seed)).Sample() >= static_cast<double>(way.risk))
        return;
    // The wording of riskText decides the kind of incident: a text that begins so means a delay,
    // any other means damage. Whoever rewords the texts in Markets must keep that beginning.
    if (way.riskText.starts_with("визу")) {
        order.note = "Визу не дали с первого раза — машина задержится на 15 минут";
        order.arriveAt += VisaDelay;
    } else {
        order.note = "Повреждение при перевозке — состояние −8%";
        order.damaged = true;
        // Only the real condition drops, from 60 to 52 for instance; cond remains what the seller
        // claimed.
        order.realCond = std::max(20.0f, order.realCond - 8);
    }
}

// The order takes a full copy, fees included, because the offer is gone when the hour ends. Duty
// and recycling fee are therefore fixed on the day of purchase.
std::shared_ptr<ImportOrder> OrderFor(const Offer& offer, int32_t method, const Way& way) {
    auto order = std::make_shared<ImportOrder>();
    order->id = Game::NextId();
    order->offer = offer.id;
    order->market = offer.market;
    order->model = offer.model;
    order->year = offer.year;
    order->color = offer.color;
    order->mileage = offer.mileage;
    order->realMileage = offer.realMileage;
    order->method = method;
    order->cond = offer.cond;
    order->realCond = offer.realCond;
    order->trim = offer.trim;
    order->accident = offer.accident;
    order->report = HasReport(offer);
    order->lot = offer.lot;
    order->ship = ShipCost(offer.lot, way);
    order->duty = Duty(offer.lot, offer.year);
    order->util = Util(offer.year);
    order->boughtAt = Now();
    order->arriveAt = Now() + way.minutes * 60;
    // Must come after arriveAt and realCond are set, for it adds to the one and lowers the other.
    MeetFate(*order, offer, way);
    // Compared with the name in Markets, so the two must stay the same. Both readings grow by the
    // same distance: otherwise Story would take the difference for a wound-back odometer.
    if (way.name == "Своим ходом") {
        order->mileage += UnderItsOwnPower;
        order->realMileage += UnderItsOwnPower;
    }
    return order;
}

// Customs --------------------------------------------------------------------------------------------------

// One officer of five is honest. Returns what is told of it.
std::string Bribed(const ImportOrder& order) {
    // The bribe is gone in either case. An honest officer adds a fine on top; if it cannot be paid
    // at once, it is put among the player's fines and waits there. The returned text is empty when
    // all went smoothly.
    constexpr double honest = 0.2;
    const auto& name = Model(order.model).name;
    const int64_t bribe = BribeCash(order);
    Game::SpendCash(bribe);
    AddTxn("Таможня: «решили вопрос» " + name, -bribe, true);
    Game::MoneyMoved();
    Game::KeepOutcome();
    if (Engine::Random::Shared().Sample() >= honest) return {};

    const int64_t fine = BribeFine(order);
    const std::string what = "Таможня: штраф за взятку";
    if (!Pay(fine, what + " " + name))
        S->fines.push_back(std::make_shared<Fine>(Fine{Game::NextId(), what, fine, Now(), ""}));
    Game::AddHeat(25);
    return " Таможенник оказался честным: штраф " + Fmt::Rub(fine) + " и розыск +25%.";
}

// Goes into the car's defects, where the owner at last reads what the seller kept back.
std::string Story(const ImportOrder& order) {
    auto story = "Пригнана: " + MarketOf(order).name;
    if (order.trim) story += " · редкая комплектация";
    if (order.accident) story += " · была в ДТП";
    if (order.mileage != order.realMileage) story += " · пробег был скручен";
    if (order.damaged) story += " · повреждение при перевозке";
    return story;
}

// Now the truth replaces what the seller said.
std::shared_ptr<Car> ClearedCar(const ImportOrder& order, int64_t atCustoms) {
    // Model, year, colour, mileage and condition are all forced into their ranges here, since the
    // order may come from a damaged save.
    const int32_t last = static_cast<int32_t>(Data::Cars().size()) - 1;
    auto car = Game::NewFactoryCar(std::clamp(order.model, 0, last), YearOf(order),
                                   std::clamp(order.color, 0, Paints - 1));
    car->mileage = car->realMileage = std::max(0, order.realMileage);
    car->cond = std::clamp(order.realCond, 0.0f, 100.0f);
    car->src = Car::FromGame;
    car->region = S->region;
    // Lot, shipping and what was paid at customs; a fine for the bribe is not part of it.
    car->paid = PaidFor(order) + atCustoms;
    car->importedAt = Now();
    car->defects = Story(order);
    return car;
}

}  // namespace

const std::vector<Market>& Markets() {
    using enum CarModel::Origin;
    // Orders and offer ids hold the position of a market, and orders that of a way, so new entries
    // belong at the end: moving one would send saved orders by another route. The numbers of a way
    // are minutes, share of the price and risk.
    static const std::vector<Market> markets = {
        {"Европа",
         "Аукционы Германии и Литвы",
         {Europe},
         {"Мюнхен", "Берлин", "Гамбург", "Каунас", "Вильнюс"},
         {{{"Автовоз", "через Брест, без пробега", 25, 0.03f, 0, ""},
           {"Своим ходом", "дёшево, +2 000 км пробега", 12, 0.01f, 0.12f,
            "визу могут не дать с первого раза — +15 минут"}}}},
        {"Япония",
         "Аукционы USS и TAA",
         {Japan},
         {"Токио", "Нагоя", "Осака", "Иокогама"},
         {{{"Контейнер во Владивосток", "дёшево, но долго", 40, 0.025f, 0.08f, "в шторм бывают повреждения"},
           {"Ро-ро паром + автовоз", "быстрее и надёжнее", 28, 0.045f, 0, ""}}}},
        {"Корея",
         "Площадки Сеула и Инчхона",
         {Korea, China},
         {"Сеул", "Инчхон", "Пусан"},
         {{{"Паром до Владивостока", "оптимально", 30, 0.03f, 0.04f, "иногда царапают при погрузке"},
           {"Автовоз через Казахстан", "дольше, без риска", 45, 0.035f, 0, ""}}}},
        {"США",
         "Copart и Manheim",
         {Usa},
         {"Майами", "Нью-Джерси", "Лос-Анджелес", "Хьюстон"},
         {{{"Контейнер через океан", "дёшево, долго", 50, 0.03f, 0.1f, "в шторм бывают повреждения"},
           {"Ро-ро через Европу", "быстрее", 35, 0.05f, 0.03f, "иногда царапают при погрузке"}}}},
    };
    return markets;
}

std::vector<Offer> Offers(int32_t market) {
    market = std::clamp(market, 0, static_cast<int32_t>(Markets().size()) - 1);
    // The region is in the seed, so each region gets its own cars. The sum is unsigned, where
    // overflow is well defined.
    const uint32_t seed = static_cast<uint32_t>(market) * 104729 + static_cast<uint32_t>(Epoch()) * 7919 +
                          static_cast<uint32_t>(S->region) * 31 + 7;
    Engine::Random r(static_cast<int32_t>(seed));
    const auto models = ModelsOf(Markets()[static_cast<size_t>(market)].origins);
    std::vector<Offer> offers;
    for (int32_t slot = 0; slot < Slots; slot++) {
        // Drawn even if it has been bought, and left out only afterwards: skipping the draw would
        // turn the slots behind it into other cars.
        auto offer = MakeOffer(r, market, models);
        // Hour 480,000, market 2 and slot 5 give 48,000,025. Market and slot have one digit each,
        // so ids stay unique only while there are at most ten of either.
        offer.id = Epoch() * 100 + market * 10 + slot;
        if (!In(S->importBought, offer.id)) offers.push_back(offer);
    }
    return offers;
}

double NextLotsIn() { return (Epoch() + 1) * 3600.0 - Now(); }

int64_t ValueOf(int32_t model, int32_t year, float cond, bool trim) {
    // A car that exists just for the calculation, placed in the player's region. Mileage is not
    // handed in, so a wound-back odometer does not show in the result; a rare trim adds a fifth.
    Car car;
    car.model = model;
    car.year = year;
    car.cond = cond;
    car.region = S->region;
    return static_cast<int64_t>(static_cast<double>(Game::Value(car)) * (trim ? 1.2 : 1));
}

// The report -----------------------------------------------------------------------------------------------

int64_t ReportPrice(const Offer& offer) {
    // One and a half percent of the lot: 30,000 for 2,000,000. Up to a lot of 1,000,000 the
    // minimum applies.
    const auto price = static_cast<int64_t>(static_cast<double>(offer.lot) * 0.015);
    return std::max<int64_t>(15'000, Data::RoundTo(price, 1000));
}

bool HasReport(const Offer& offer) { return In(S->importReports, offer.id); }

// Asking again for a report already bought succeeds without a second payment. The id is kept only
// once the money has been taken.
Refusal BuyReport(const Offer& offer) {
    if (HasReport(offer)) return {};
    if (!Pay(ReportPrice(offer), "Пригон: отчёт по VIN " + Model(offer.model).name))
        return "Недостаточно средств";
    Remember(S->importReports, offer.id, ReportsKept);
    Game::MarkChanged();
    return {};
}

// Fees -----------------------------------------------------------------------------------------------------

int32_t Age(int32_t year) { return std::max(0, Data::ThisYear - year); }

// The rate does not simply rise with age: 20 percent under 4 years, 15 at 4 and 5, 25 at 6 and 7,
// then 40. A lot of 1,000,000 aged 5 costs 150,000.
int64_t Duty(int64_t lot, int32_t year) {
    const int32_t age = Age(year);
    const float rate = age < 4 ? 0.2f : age < 6 ? 0.15f : age < 8 ? 0.25f : 0.4f;
    return Data::RoundTo(static_cast<int64_t>(rate * static_cast<float>(lot)), 1000);
}

int64_t Util(int32_t year) { return Age(year) < 4 ? 60'000 : 350'000; }

// Three percent of 1,000,000 would be 30,000, so the minimum of 40,000 is charged; for 2,000,000
// it is 60,000.
int64_t ShipCost(int64_t lot, const Way& way) {
    const auto cost = static_cast<int64_t>(way.pct * static_cast<float>(lot));
    return std::max<int64_t>(40'000, Data::RoundTo(cost, 1000));
}

// Orders ---------------------------------------------------------------------------------------------------

const Market& MarketOf(const ImportOrder& order) { return Data::At(Markets(), order.market); }
const Way& WayOf(const ImportOrder& order) { return Data::At(MarketOf(order).ways, order.method); }
std::string NameOf(const ImportOrder& order) {
    return Model(order.model).name + ", " + std::to_string(YearOf(order));
}
// Negative fees from a save count as 0, so the total never falls below PtsFee. A lot of 1,020,000
// aged 5 comes to 153,000 + 350,000 + 15,000 = 518,000; the bribe for it is 259,000 and the fine
// 777,000.
int64_t CustomsTotal(const ImportOrder& order) {
    return Positive(order.duty) + Positive(order.util) + PtsFee;
}
int64_t BribeCash(const ImportOrder& order) { return Data::RoundTo(CustomsTotal(order) / 2, 1000); }
int64_t BribeFine(const ImportOrder& order) { return Data::RoundTo(CustomsTotal(order) * 3 / 2, 1000); }
int64_t PaidFor(const ImportOrder& order) { return Positive(order.lot) + Positive(order.ship); }

// All refusals come before the payment, and nothing is recorded until the payment has succeeded.
Refusal Buy(const Offer& offer, int32_t method) {
    if (In(S->importBought, offer.id)) return "Этот лот уже купили";
    if (UnderWay() >= MostUnderWay) return "Не больше 3 машин в пути одновременно";
    // Each car under way has a claim on one free place: with 3 free and 2 under way, one more may
    // be bought.
    if (Game::FreeSlots() - UnderWay() <= 0)
        return "В гараже нет места — освободите место, прежде чем пригонять";
    const auto& market = Data::At(Markets(), offer.market);
    const Way& way = Data::At(market.ways, method);
    const auto& name = Model(offer.model).name;
    const int64_t price = ShipCost(offer.lot, way) + offer.lot;
    if (!Pay(price, Format("Покупка: {0} (пригон: {1}, доставка «{2}»)", {name, market.name, way.name})))
        return "Недостаточно средств: нужно " + Fmt::Rub(price);

    const auto order = OrderFor(offer, method, way);
    S->imports.push_back(order);
    Remember(S->importBought, offer.id, BoughtKept);
    // The minutes are taken from the order, not from the way, so a visa delay is already in them:
    // 12 become 27.
    Game::Notify(AppId::Import, "Машина куплена",
                 Format("{0}, {1} — {2}, будет через {3} мин",
                        {name, std::to_string(offer.year), way.name,
                         std::to_string(std::lround((order->arriveAt - order->boughtAt) / 60))}));
    Game::MarkChanged();
    return {};
}

void Tick(double now) {
    for (auto& order : List<ImportOrder>(S->imports)) {
        // Stages below OnTheWay, which only a damaged save can hold, fall through and are set
        // right below.
        if (order->stage > OnTheWay) continue;
        // A damaged save, or a clock that was wrong, must not keep one of the three places for ever.
        order->stage = OnTheWay;
        order->arriveAt = std::min(order->arriveAt, now + WayOf(*order).minutes * 60 + VisaDelay);
        if (now < order->arriveAt) continue;
        order->stage = AtCustoms;
        Game::Notify(
            AppId::Import, "Машина на таможне",
            Format("{0} — растаможьте в «Пригоне»: {1}", {NameOf(*order), Fmt::Short(CustomsTotal(*order))}) +
                (order->note.empty() ? "" : ". " + order->note));
        Game::MarkChanged();
    }
    // Only cleared orders go, a week after their arrival, and only once the list has outgrown
    // OrdersKept. Unfinished ones stay, however many there are.
    if (S->imports.size() > OrdersKept)
        std::erase_if(S->imports, [=](auto& order) {
            return order->stage == Cleared && now - order->arriveAt > OrderKept;
        });
}

bool Skip(const ImportOrder& record, double seconds) {
    const auto order = Game::Held(S->imports, record);
    if (!order || order->stage != OnTheWay) return false;
    // At least one second is left, so that the arrival itself, with its stage and message, still
    // happens in Tick.
    order->arriveAt = std::max(Now() + 1, order->arriveAt - seconds);
    Game::MarkChanged();
    return true;
}

Refusal Clear(const ImportOrder& record, bool bribe) {
    const auto order = Game::Held(S->imports, record);
    // Also refuses an order that is cleared already, so one order cannot yield two cars.
    if (!order || order->stage != AtCustoms) return "Машина ещё в пути";
    if (Game::FreeSlots() < 1) return "В гараже нет места";
    const int64_t price = bribe ? BribeCash(*order) : CustomsTotal(*order);
    // Checked here because Bribed spends the cash without asking. The official way goes through
    // Pay instead, which may refuse.
    if (bribe && S->cash < price) return "Нужны наличные: " + Fmt::Rub(price);
    if (!bribe && !Pay(price, "Таможня: пошлина, утильсбор и ПТС " + Model(order->model).name))
        return "Нужно " + Fmt::Rub(price);

    // Has to run before duty and util are overwritten below, for the bribe and the fine are worked
    // out from them.
    const auto outcome = bribe ? Bribed(*order) : "";
    S->cars.push_back(ClearedCar(*order, price));
    if (bribe) {  // what it really cost
        // With a bribe of 259,000 the duty becomes 244,000, and CustomsTotal with its PtsFee gives
        // 259,000 again.
        order->duty = price - PtsFee;
        order->util = 0;
    }
    order->stage = Cleared;
    S->statBought++;
    Hooks::Stat("buy", 1);
    Game::AddXp(25);
    Game::Notify(AppId::Garage, "Машина ваша",
                 NameOf(*order) + " в гараже. Свежепригнанные 3 реальных дня продаются на ReruDuvoе дороже." +
                     outcome);
    Game::MarkChanged();
    return {};
}

// importedAt is 0 for a car that was not imported. Exactly three days after clearing the bonus is
// over.
bool Fresh(const Car& car, double now) {
    constexpr double days = 3 * 86400;
    return car.importedAt > 0 && now - car.importedAt < days;
}

}  // namespace Import
