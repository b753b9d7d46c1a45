// LiveAuctionApp: players sell their cars to one another in short auctions. The server runs them; the app
// shows its list of lots, asks for it again when something has changed, and counts down in between. The pages
// are built in the files of Apps/LiveAuction/. Whose car and money it is meanwhile: Net/Trade/LiveLots.h.
#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "Game/OfPlayer.h"
#include "Net/Trade/LiveLots.h"
#include "UI/AppBase.h"
#include "UI/Online/Answer.h"

class LiveAuctionApp : public AppBase {
  public:
    AppId Id() const override { return AppId::LiveAuction; }
    std::string Subtitle() const override { return "Торги между игроками"; }
    std::vector<std::string> Tabs() const override { return {"Лоты", "Мои", "Выставить"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Gavel, Ic::User, Ic::Plus}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;
    bool Moves() const override { return true; }

    static const ::Theme th;
    static const Color Gold, Green, Red;

    enum : int { SellTab = 2 };
    static void Install();

    // The lots, as the server last told them. Who keeps one keeps the list that it came in.
    using LotPtr = std::shared_ptr<const NPLot>;
    using LotList = std::vector<LotPtr>;
    static Answer<NPLotsRes> data;
    static void FollowHot(Ui& ui);                   // a page of lots asks more often while it is exciting
    static std::string Sig(const NPLotsRes& reply);  // changes with all that is worth a new screen

    static int64_t Now();
    static int64_t MeId();
    static LotList All();
    static LotPtr Find(int64_t id);
    static LotPtr MyLive();  // the player's own running lot
    static bool IBid(const NPLot& l);
    static bool Hot();  // one on which the player bids is about to end
    static int64_t PriceOf(const NPLot& l) { return l.current >= 1 ? l.current : l.start; }

    struct Choice {
        int32_t sort = 0;      // row of SortNames
        int32_t minutes = 30;  // how long the next own lot runs
    };
    static Game::OfPlayer<Choice> choice;
    static Game::OfPlayer<int64_t> pageOf;  // the lot whose page is open; 0 = a tab
    static const std::vector<std::string> SortNames;
    static LotList Sorted(LotList lots);

    // What the player does
    static constexpr auto Check = NetGame::LotCheck;
    static Game::Refusal OneLot();
    static void Bid(const LotPtr& l, int64_t amount);
    static std::array<int64_t, 3> QuickBids(const NPLot& l);  // the first is the least that counts
    static void SellSheet(const std::shared_ptr<Car>& car);

    // Pages and their parts
    static void Lots(Ui& ui);
    static void Mine(Ui& ui);
    static void Sell(Ui& ui);
    static void LotCard(Ui& ui, const LotPtr& l);
    static void LotPage(Ui& ui, int64_t id);
    static void OpenLot(const Ui& ui, int64_t id);
    static void Stat(Ui& ui, const std::string& label, const std::string& value, Color color);
    static std::unique_ptr<Car> LotPlate(const NPLot& l);  // a car that only has the plate, for photos
};
