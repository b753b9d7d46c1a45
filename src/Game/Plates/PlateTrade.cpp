/*
 * Trades plates with strangers and runs the plate spin, working on S->plates, S->black and a list
 * of buyers kept in memory beside the record. A deal with a stranger finds the plate or offer in S
 * again, takes it out of its list, draws whether he cheats and calls KeepOutcome once the draw is
 * made. Sold plates leave S->plates before the registry hears of them, as GiveUpPlate holds back
 * what HasPlate still finds. A spin draws the tier first and then searches for a number that
 * scores in it.
 */
#include "Game/Plates/PlateTrade.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/Plates.h"
#include "Game/Save/Save.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

constexpr double RenewEvery = 240, BuyersStay = 600;
constexpr int32_t BlackOffers = 6;
constexpr size_t SpinLogLines = 10;
constexpr float BestRating = 5;

// The least score of an offer on the black market; the classes at the front come oftener.
const std::vector<int32_t> OfferScores = {12, 14, 18, 22, 30, 34, 40, 55, 60, 70, 88};

// The strangers who would buy a plate stay for a while.
struct {
    std::string plate;  // its key: an id would mean another plate once the record is replaced
    double at = 0;
    List<PlateOffer> offers;
} buyers;

// The step goes by the value, not the price: a price of 130 000 for a plate worth 100 000 is still
// rounded in hundreds.
int64_t RoundPrice(float price, int64_t value) {
    return Data::RoundTo(static_cast<int64_t>(price), value <= 100'000 ? 100 : 1000);
}

std::string PrettyPlate(const Plate& plate) { return Plates::Pretty(plate.num, plate.reg); }
int32_t TierOf(const std::string& num, const std::string& reg) {
    return Plates::Tier(Plates::Score(num, reg));
}

std::shared_ptr<PlateOffer> BlackOffer() {
    const auto& region = R.Sample() < 0.7 ? Reg() : Data::Regions()[PickShownRegion()];
    const auto& reg = Pick(region.codes);
    // The power pushes draws towards the front: 0.5 gives 0.33, times 11 is 3.6, so entry 3 with a
    // score of 22. The min below keeps a draw of 1 inside the table.
    const auto chosen = static_cast<size_t>(std::pow(R.Sample(), 1.6) * 11);
    const auto num = Plates::RandomNice(R, reg, OfferScores[std::min<size_t>(10, chosen)]);
    const int64_t value = Plates::Value(num, reg);
    const int64_t price = RoundPrice(U(1.02f, 1.4f) * static_cast<float>(value), value);
    const auto& seller = Pick(Data::Nicks());
    const float rating = RollRating(1.3f, BestRating);
    return std::make_shared<PlateOffer>(PlateOffer{NextId(), num, reg, seller, price, rating});
}

// The less he is to be trusted, the more he offers.
std::shared_ptr<PlateOffer> Buyer(const Plate& plate, float rating) {
    const int64_t value = Plates::Value(plate.num, plate.reg);
    // A buyer rated 5 offers 45 to 60 percent of the value, one rated 2 offers 54 to 69.
    const float share = (BestRating - rating) * 0.03f + U(0.45f, 0.6f);
    const int64_t price = RoundPrice(share * static_cast<float>(value), value);
    return std::make_shared<PlateOffer>(
        PlateOffer{NextId(), plate.num, plate.reg, Pick(Data::Nicks()), price, rating});
}

const std::vector<std::string>& AllCodes() {
    // Built on the first call. A code listed by two regions goes in once, so it is not drawn more
    // often than the others.
    static const auto codes = [] {
        std::set<std::string> seen;
        std::vector<std::string> all;
        for (auto& region : Data::Regions())
            for (auto& code : region.codes)
                if (seen.insert(code).second) all.push_back(code);
        return all;
    }();
    return codes;
}

int32_t RollTier(Engine::Random& r, const std::vector<float>& odds) {
    // With odds of 60, 25, 10, 4 and 1 a draw of 70 passes 60 and stops at 85, which is tier 1.
    // Whatever the first four leave over falls to tier 4; its own entry is not read.
    const double drawn = r.Sample() * 100;
    double sum = 0;
    for (int32_t tier = 0; tier < 4; tier++)
        if ((sum += odds[static_cast<size_t>(tier)]) > drawn) return tier;
    return 4;
}

void LogSpin(const Plate& plate) {
    S->plateSpins++;
    S->spinLog.insert(S->spinLog.begin(), plate.num + " " + plate.reg);
    if (S->spinLog.size() > SpinLogLines) S->spinLog.resize(SpinLogLines);
}

}  // namespace

void RefreshBlack(double now) {
    S->black.clear();
    for (int32_t i = 0; i < BlackOffers; i++) S->black.push_back(BlackOffer());
    S->blackRefresh = now + RenewEvery;
}

int32_t PickShownRegion() {
    // After twenty misses region 0 is taken, shown or not.
    for (int i = 0; i < 20; i++) {
        const int32_t region = R.Next(static_cast<int32_t>(Data::Regions().size()));
        if (Data::RegionShown(region)) return region;
    }
    return 0;
}

static float RareRisk(const std::string& num, const std::string& reg) {
    const int32_t tier = TierOf(num, reg);
    return tier == 4 ? 0.1f : tier == 3 ? 0.05f : 0;
}

float BuyingRisk(const PlateOffer& offer) {
    // A seller rated 3 with a plate of tier 4 gives 2 * 0.035 + 0.1 * 0.5 = 0.12.
    return (BestRating - offer.rating) * 0.035f + RareRisk(offer.num, offer.reg) * 0.5f;
}

Refusal BuyPlate(const PlateOffer& record, bool& cheated) {
    cheated = false;
    const auto offer = Held(S->black, record);
    if (!offer) return "Номер уже продан";
    if (HasPlate(offer->num, offer->reg)) return "Такой номер у вас уже есть";
    if (ReserveFull()) return "В резерве максимум " + std::to_string(PlateReserveMax) + " номеров";
    if (!Pay(offer->price, "Перевод частному лицу")) return "Недостаточно средств";

    // The offer goes either way, so a cheated player cannot try it again.
    Remove(S->black, *offer);
    cheated = R.Sample() < BuyingRisk(*offer);
    KeepOutcome();
    if (cheated) {
        Notify(AppId::Black, "Кинули!", offer->seller + " взял деньги и пропал. Номера не будет.");
    } else {
        AddPlate({offer->num, offer->reg});
        AddXp(8);
        Hooks::Stat("street", 1);
    }
    MarkChanged();
    return {};
}

List<PlateOffer> PlateBuyers(const Plate& plate) {
    const auto key = Plates::Key(plate.num, plate.reg);
    const double age = Now() - buyers.at;
    // Only one plate's buyers are remembered. A negative age means the clock was set back, and
    // then new ones come too.
    if (buyers.plate == key && age >= 0 && age < BuyersStay) return buyers.offers;
    buyers = {key, Now(), {}};
    buyers.offers.push_back(Buyer(plate, RollRating(4.2f, BestRating)));
    for (int i = 0; i < 2; i++) buyers.offers.push_back(Buyer(plate, RollRating(1.2f, 4.2f)));
    return buyers.offers;
}

Refusal SellPlate(const Plate& record, const PlateOffer& buyer, bool& cheated) {
    cheated = false;
    const auto plate = Held(S->plates, record);
    if (!plate) return "Этого номера больше нет в резерве";
    // The buyer may belong to the list emptied below, so name, price and risk are taken from him
    // first.
    const auto seller = buyer.seller;
    const int64_t price = buyer.price;
    const float risk = (BestRating - buyer.rating) * 0.06f + RareRisk(plate->num, plate->reg);
    // The plate goes whether or not the buyer pays.
    Remove(S->plates, *plate);
    GiveUpPlate(plate->num, plate->reg);
    buyers = {};
    cheated = R.Sample() < risk;
    KeepOutcome();
    if (cheated) {
        Notify(AppId::Black, "Покупатель исчез",
               seller + " забрал номер " + PrettyPlate(*plate) + " и не заплатил.");
        Save();
    } else {
        const int64_t got = Earn(price, "Перевод от частного лица");
        AddXp(10);
        Notify(AppId::Black, "Номер продан", PrettyPlate(*plate) + " → " + seller + ": +" + Fmt::Rub(got));
    }
    MarkChanged();
    return {};
}

int64_t PlateInstant(const Plate& plate) {
    const double share = 0.35 * static_cast<double>(Plates::Value(plate.num, plate.reg));
    return std::max<int64_t>(500, Data::RoundTo(static_cast<int64_t>(share), 100));
}

void SellPlateInstant(const Plate& record) {
    const auto plate = Held(S->plates, record);
    if (!plate) return;
    Remove(S->plates, *plate);
    GiveUpPlate(plate->num, plate->reg);
    const int64_t got = Earn(PlateInstant(*plate), "Скупка номеров");
    Notify(AppId::Black, "Номер сдан барыге", PrettyPlate(*plate) + ": +" + Fmt::Rub(got));
    MarkChanged();
}

int64_t SellPlatesInstant(const List<Plate>& plates) {
    int64_t sum = 0, count = 0;
    std::vector<PlateNumber> sold;
    // A copy, since the caller may pass S->plates itself and the loop removes from it. A plate
    // that is not there any more brings nothing.
    for (auto& plate : List<Plate>(plates)) {
        if (!Remove(S->plates, *plate)) continue;
        sum += PlateInstant(*plate);
        sold.push_back({plate->num, plate->reg});
        count++;
    }
    if (sold.empty()) return 0;
    Hooks::ReleasePlates(sold);
    const int64_t got = Earn(sum, "Скупка номеров");
    Notify(AppId::Black, "Номера сданы барыге",
           std::to_string(count) + " " + Fmt::Plural(count, "номер", "номера", "номеров") + ": +" +
               Fmt::Rub(got));
    MarkChanged();
    return got;
}

const std::vector<float>& SpinOddsFor(bool vip) { return vip ? OddsVip() : OddsBase(); }
const std::vector<float>& SpinOdds() { return SpinOddsFor(Vip()); }

PlateNumber RollSpin(Engine::Random& r, int32_t& tier) { return RollSpin(r, tier, Vip()); }

PlateNumber RollSpin(Engine::Random& r, int32_t& tier, bool vip) {
    const int32_t wanted = RollTier(r, SpinOddsFor(vip));
    const int32_t least = TierMin()[static_cast<size_t>(wanted)];
    // An ordinary number costs one call of Random an attempt; for the other tiers an attempt can
    // be a long search inside RandomNice, so there are fewer.
    const int32_t attempts = wanted == 0 ? 400 : 40;
    auto reg = r.Pick(AllCodes());
    // Holds reg by reference, so that a new region, picked after every ten attempts without
    // success, counts at once. For tier 4 the odd attempts use the fixed pattern.
    auto candidate = [&](int32_t attempt) {
        if (wanted == 0) return Plates::Random(r);
        return wanted == 4 && attempt % 2 ? Plates::GoldPattern(r) : Plates::RandomNice(r, reg, least);
    };
    std::string num;
    for (int32_t i = 0; i < attempts && num.empty(); i++) {
        auto drawn = candidate(i);
        // RandomNice aims at a least score and may land in a higher tier or miss, so the tier is
        // checked again.
        if (TierOf(drawn, reg) == wanted && !HasPlate(drawn, reg))
            num = drawn;
        else if (i % 10 == 9)
            reg = r.Pick(AllCodes());
    }
    // This last resort is not checked, so its tier may differ from the one wanted; the caller gets
    // the tier measured.
    if (num.empty()) num = Plates::RandomNice(r, reg, least);
    tier = TierOf(num, reg);
    return {num, reg};
}

std::shared_ptr<Plate> SpinPlate(Refusal& why) {
    why.clear();
    if (ReserveFull())
        why = "Резерв полон (" + std::to_string(PlateReserveMax) + ") — продайте или повесьте номер";
    else if (!Pay(PlateSpinCost, "«Номера»: выбив номера"))
        why = "Недостаточно средств";
    if (!why.empty()) return nullptr;

    auto plate = AddPlate(TakePlate("spin", GenSpinPlate));
    LogSpin(*plate);
    // Measured here because a granted plate did not go through RollSpin.
    const int32_t tier = TierOf(plate->num, plate->reg);
    if (tier > 1) AddXp(tier * 10);
    if (tier > 2)
        Hooks::Activity(
            "Выбил номер " + PrettyPlate(*plate) + " — " + Plates::TierNames()[static_cast<size_t>(tier)], 0);
    KeepOutcome();
    MarkChanged();
    return plate;
}

}  // namespace Game
