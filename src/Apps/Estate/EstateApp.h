// EstateApp: commercial real estate of the player's firm. It buys and builds premises, lets them to the state
// and to other firms, and trades them on an exchange. The server keeps them and decides everything:
// Net/Wire/WireEstate.h.
#pragma once
#include "Net/Wire/WireEstate.h"
#include "UI/AppBase.h"
#include "UI/Online/Answer.h"
#include "UI/Online/ServerAction.h"

class EstateApp : public AppBase {
  public:
    enum TabNumber { ExchangeTab, MineTab, BuyTab, LeasesTab };

    AppId Id() const override { return AppId::Estate; }
    std::string Subtitle() const override { return "Коммерческая недвижимость фирм"; }
    std::vector<std::string> Tabs() const override { return {"Биржа", "Мои объекты", "Купить", "Аренда"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Chart, Ic::Building, Ic::Plus, Ic::Key}; }
    const ::Theme& Theme() const override { return th; }
    int Badge() const override;  // 1 while income waits
    static void Install();       // hears when somebody has taken a building
    void OnOpen() override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static const Color Gold, Green, Red, Sky, Dim, Pink;
    static const std::vector<std::string> Sizes, ClassNames;

    using State = NEstateRes;
    using StatePtr = std::shared_ptr<NEstateRes>;

    // Tabs
    static void Exchange(Ui& ui, const State& state);
    static void Mine(Ui& ui, const State& state);
    static void Buy(Ui& ui, const State& state);
    static void Leases(Ui& ui, const State& state);
    static void Manage(int64_t id);  // the sheet of an own object

    // What the player chose last
    static constexpr int32_t AllRegions = -1, HomeRegion = -2, AllTypes = -1;
    struct Choice {
        int32_t exchangeRegion = HomeRegion, exchangeType = AllTypes, mode = NEstateReq::Sale, sort = 0;
        int32_t region = HomeRegion, type = 0, size = 1, cls = 1;  // of a building to buy
        std::string name;                                          // typed for the object `named`
        int64_t named = 0;
    };
    static Game::OfPlayer<Choice> choice;
    static int32_t MyRegion();
    static int32_t RegionToBuyIn();

    // The server
    static Answer<NEstateRes> data;    // the player's objects, and what is offered where he wants to buy
    static Answer<NEstateRes> market;  // pages of the exchange
    static std::string Route();        // of `data`
    static ServerAction<NEstateRes> acting;
    static void Act(const NEstateReq& request, int64_t price, const std::string& title, Action done = {});
    static void Act(const NEstateReq& request, Action done = {}) { Act(request, 0, "", std::move(done)); }

    // Parts of several tabs
    static std::string City(int32_t region);  // "—" where there is none
    static std::string Days(int32_t days);    // "22 игровых дня"
    static Ic TypeIcon(int32_t type);
    static Color TypeColor(int32_t type);
    static void Head(Ui& ui, const NEstate& e);
    static void Chips(Ui& ui, const NEstate& e);
    static void FirmBanner(Ui& ui);
    // The bonus goes to the businesses that he has founded: who has none buys and rents for it in vain.
    static bool NoBusiness();
    // All bonuses together have a limit: what is left of this one, and what these premises add now or would add.
    static int32_t MoreBonus(int32_t percent);
    static int32_t BonusOf(const NEstate& e);
    static void BonusLine(Ui& ui, int32_t bonus);
    static void PickRegion(bool all, std::function<void(int32_t)> pick);
    static void PickType(std::function<void(int32_t)> pick);
};
