// RynokApp: players sell rare plates to one another. The server keeps the market; whose plate and money it is
// meanwhile: Net/Trade/PlateMarket.h. The pages are built in the files of Apps/Rynok/.
#pragma once
#include <string>
#include <vector>

#include "Game/OfPlayer.h"
#include "Game/Records.h"
#include "Net/Wire/WirePlates.h"
#include "UI/AppBase.h"
#include "UI/Online/Answer.h"

class RynokApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Rynok; }
    std::string Subtitle() const override { return "Редкие номера от игроков"; }
    std::vector<std::string> Tabs() const override { return {"Витрина", "Продать", "Мои лоты"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Tag, Ic::Plus, Ic::History}; }
    const ::Theme& Theme() const override { return th; }
    void Build(Ui& ui) override;

    static const ::Theme th;
    static const Color Teal, Card, Sub, Txt;
    static constexpr int PerPage = 9;

    // The market, as the server last told it
    using LotPtr = std::shared_ptr<const NPlateLot>;  // keeps the reply that it came in
    static Answer<NRynokRes> market;
    static bool Mine(const NPlateLot& lot);
    static int64_t Income(const NPlateLot& lot);  // what its seller gets
    static int32_t FeePct() { return market.Last() ? market.Last()->feePct : NRynokRes::FeePct; }
    static int32_t MaxLots() { return market.Last() ? market.Last()->maxLots : NRynokRes::MaxLots; }

    // The showcase
    struct Choice {
        int32_t sort = 0, tier = 0, page = 0;
        int32_t turn = 0;  // where the page comes from that was just turned to
    };
    static Game::OfPlayer<Choice> choice;
    static std::vector<LotPtr> Shown(const Net::Reply<NRynokRes>& data);  // filtered and in order
    static bool Turn(int32_t d, int32_t pages);
    static void Showcase(Ui& ui);
    static void SellTab(Ui& ui);
    static void MineTab(Ui& ui);

    // One lot
    static void PlateCell(const Ui& grid, const LotPtr& lot, bool mine);
    static void LotCard(Ui& ui, const LotPtr& lot, bool mine, const Action& close = {});
    static std::string Ago(int64_t t);
    static std::string TierName(int32_t tier);

    // What the player does
    static void Buy(const LotPtr& lot);
    static void Cancel(const LotPtr& lot);
    static void SellSheet(const Plate& plate);
    // The server has not said yet whether it is bought, or withdrawn
    static bool Awaited(const NPlateLot& lot);
    // A button in the app's own teal, or a quiet one
    static Ref<Engine::Image> Pill(ObjectArg p, const std::string& text, bool bright, float radius, int size,
                                   Action tap);
};
