#include "Game/Company/RegionalMarket.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>

#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

using Engine::Strings::Fixed;
using Engine::Strings::Format;

constexpr double CampaignLasts = 1800;
constexpr float OfficeInfluence = 20;
constexpr const char* NoMoney = "Недостаточно средств";

const std::string& City(int32_t region) { return RegionOf(region).city; }

int64_t Price(float amount, int64_t step) { return Data::RoundTo(static_cast<int64_t>(amount), step); }

// Drawn from the region's own chance: the same competitors on every phone.
List<Rival> FirstRivals(int32_t region) {
    Engine::Random chance(static_cast<int32_t>(static_cast<uint32_t>(region) * 7349 + 11));  // wraps
    std::vector<std::pair<int32_t, const std::string*>> names;
    for (auto& name : RivalNames()) names.emplace_back(chance.Next(), &name);
    std::ranges::stable_sort(names, {}, [](auto& name) { return name.first; });

    List<Rival> rivals;
    for (int32_t i = 0; i < RivalCount(region); i++) {
        auto rival = std::make_shared<Rival>();
        rival->name = "ООО «" + *names[static_cast<size_t>(i) % names.size()].second + "»";
        rival->strength = static_cast<float>(chance.Sample()) * 22 + 8;
        rival->kind = chance.Next(3);
        rival->ava = 100 + chance.Next(64);
        rivals.push_back(rival);
    }
    return rivals;
}

RegionBiz NewMarket(int32_t region) {
    RegionBiz market;
    market.region = region;
    market.infl = 2;
    market.rivals = FirstRivals(region);
    return market;
}

RegionBiz* Known(int32_t region) {
    for (auto& market : S->bizRegions)
        if (market->region == region) return market.get();
    return nullptr;
}

int32_t Valid(int32_t region) { return Data::Has(Data::Regions(), region) ? region : S->region; }

void StartCampaign(RegionBiz& market, int32_t tier) {
    market.ad = std::max(market.ad, 0.0f) + Data::At(adPower(), tier);
    market.adUntil = Now() + CampaignLasts;
}

bool CampaignEnded(const RegionBiz& market) { return market.ad <= 0 || market.adUntil <= Now(); }

}  // namespace

RegionBiz& RB(int32_t wanted) {
    const int32_t region = Valid(wanted);
    if (auto market = Known(region)) return *market;
    S->bizRegions.push_back(std::make_shared<RegionBiz>(NewMarket(region)));
    return *S->bizRegions.back();
}

const RegionBiz& MarketOf(int32_t wanted) {
    const int32_t region = Valid(wanted);
    if (auto market = Known(region)) return *market;
    static std::map<int32_t, RegionBiz> untouched;  // the same for every player
    auto found = untouched.find(region);
    if (found == untouched.end()) found = untouched.emplace(region, NewMarket(region)).first;
    return found->second;
}

int32_t RivalCount(int32_t region) {
    constexpr int32_t moscow = 0, petersburg = 2;
    const float capital = region == moscow ? 6 : region == petersburg ? 3 : 0;
    const float count = capital + (RegionOf(region).coef - 0.85f) * 26 + 1;
    return std::clamp(static_cast<int32_t>(std::nearbyint(count)), 1, 16);
}

float Competition(const RegionBiz& market) {
    float strength = 0;
    for (auto& rival : market.rivals) strength += rival->strength;
    return strength;
}

float MyInfluence(const RegionBiz& market) {
    return market.lobby + market.ad + market.infl + (market.office ? OfficeInfluence : 0);
}

float Share(const RegionBiz& market) {
    const float mine = MyInfluence(market);
    return mine / std::max(1.0f, mine + 0.6f * Competition(market));
}

float TenderMult(int32_t region, double when) {
    const auto& market = MarketOf(region);
    if (market.tenderUntil <= when) return 1;
    return market.tenderK > 0 ? 1 + market.tenderK : 1.35f;
}

std::vector<int32_t> ActiveRegions() {
    std::vector<int32_t> regions;
    auto add = [&](int32_t region) {
        if (!std::ranges::count(regions, region)) regions.push_back(region);
    };
    for (auto& car : S->cars)
        if (Earns(*car)) add(CarRegion(*car));
    for (auto& market : S->bizRegions)
        if (market->office || market->ad > 0 || market->lobby > 0) add(market->region);
    return regions;
}

std::vector<int32_t> OfficeRegions() {
    std::vector<int32_t> regions;
    for (auto& market : S->bizRegions)
        if (market->office) regions.push_back(market->region);
    return regions;
}

int64_t OfficePrice(int32_t region) {
    return Price(Data::At(Data::PropCoef(), region) * 450'000 + 150'000, 10'000);
}

int64_t OfficeDaily(int32_t region) { return Price(RegCoef(region) * 1500, 100); }

Refusal OpenOffice(int32_t region) {
    if (S->bizForm < SoleTrader) return "Офис открывает ИП или ООО";
    auto& market = RB(region);
    if (market.office) return "Офис уже есть";
    if (!Pay(OfficePrice(region), "Открытие офиса: " + City(region))) return NoMoney;
    market.office = true;
    BizLog("Открыт офис в городе " + City(region));
    MarkChanged();
    return {};
}

int64_t AdPrice(int32_t region, int32_t tier) {
    return Price(RegCoef(region) * static_cast<float>(Data::At(adCost(), tier)), 1000);
}

Refusal RunAds(int32_t region, int32_t tier) {
    if (S->bizForm < SelfEmployed) return "Реклама — для самозанятых и компаний";
    const auto& name = Data::At(AdNames(), tier);
    if (!Pay(AdPrice(region, tier), "Реклама «" + name + "»: " + City(region))) return NoMoney;
    StartCampaign(RB(region), tier);
    BizLog(Format("Реклама «{0}» в городе {1}: +{2} влияния",
                  {name, City(region), Fixed(Data::At(adPower(), tier), 0)}));
    MarkChanged();
    return {};
}

int64_t LobbyPrice(int32_t region) {
    return Price(RegCoef(region) * (RB(region).lobby * 40'000 + 300'000), 10'000);
}

Refusal Lobby(int32_t region) {
    if (S->bizForm < LimitedCompany) return "Связи в администрации — только для ООО";
    if (!Pay(LobbyPrice(region), "Консалтинговые услуги")) return NoMoney;
    RB(region).lobby += 12;
    BizLog("Связи в администрации г. " + City(region) + ": +12 влияния, но растёт интерес проверок");
    MarkChanged();
    return {};
}

int64_t BuyoutPrice(int32_t region, const Rival& rival) {
    return Price(rival.strength * 160'000 * RegCoef(region), 10'000);
}

Refusal Buyout(int32_t region, const Rival& record, int64_t price) {
    if (S->bizForm < LimitedCompany) return "Поглощать компании может только ООО";
    auto& market = RB(region);
    const auto rival = Held(market.rivals, record);
    if (!rival) return "Компании уже нет";
    if (!Pay(price, "Покупка бизнеса: " + rival->name)) return NoMoney;
    Remove(market.rivals, *rival);
    const float gain = rival->strength * 0.6f;
    market.infl += gain;
    BizLog("Поглощение: " + rival->name + " (г. " + City(region) + ") — клиенты и водители перешли к вам");
    Notify(AppId::Biz, "Сделка закрыта",
           Format("{0} теперь часть {1}. Влияние +{2}", {rival->name, S->bizName, Fixed(gain, 0)}));
    MarkChanged();
    return {};
}

int64_t ManagerCost(int32_t tier, const std::vector<int32_t>& regions) {
    const auto sum =
        std::accumulate(regions.begin(), regions.end(), int64_t{0},
                        [=](int64_t sum, int32_t region) { return sum + AdPrice(region, tier); });
    return Data::RoundTo(static_cast<int64_t>(static_cast<double>(sum) * (Vip() ? 0.7 : 1)), 1000);
}

Refusal ManagerRun(int32_t wished, bool onlyEnded) {
    if (S->bizForm < SoleTrader) return "Управляющий работает с ИП или ООО";
    auto cities = OfficeRegions();
    if (onlyEnded) std::erase_if(cities, [](int32_t region) { return !CampaignEnded(RB(region)); });
    if (cities.empty()) return onlyEnded ? "" : "Нет городов с офисами — откройте офис в регионе";

    const int32_t tier = std::clamp(wished, 0, 2);
    const auto& name = Data::At(AdNames(), tier);
    const auto count = std::to_string(cities.size());
    const int64_t cost = ManagerCost(tier, cities);
    const auto where = Fmt::Plural(std::ssize(cities), "городе", "городах", "городах");
    const auto pay = onlyEnded ? AutoDebit : Pay;  // renewals run by themselves
    if (!pay(cost, Format("Управляющий: реклама «{0}» в {1} {2}", {name, count, where})))
        return "Недостаточно средств: нужно " + Fmt::Rub(cost);
    for (int32_t region : cities) StartCampaign(RB(region), tier);
    BizLog(Format("Управляющий: реклама «{0}» в {1} {2}, +{3} влияния в каждом",
                  {name, count, where, Fixed(Data::At(adPower(), tier), 0)}) +
           (Vip() ? " (VIP −30%)" : ""));
    MarkChanged();
    return {};
}

void ManagerAuto(int32_t tier) {
    S->bizManager = std::clamp(tier, -1, 2);
    MarkChanged();
}

void TickManager() {
    if (S->bizManager < 0 || S->bizForm < SoleTrader) return;
    const auto why = ManagerRun(S->bizManager, true);
    if (why.empty()) return;
    S->bizManager = -1;
    Notify(AppId::Biz, "Управляющий остановлен", why + ". Автопродление рекламы выключено.");
    MarkChanged();
}

}  // namespace Game
