// AuctionApp: the state's auction. Its lots are the same for all players; what a car is really like shows
// only after the hammer has fallen. The pages are built in the files of Apps/Auction/.
#pragma once
#include <memory>
#include <string>

#include "Game/OfPlayer.h"
#include "Game/Records.h"
#include "UI/AppBase.h"

class AuctionApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Auction; }
    std::string Subtitle() const override { return "Машины с торгов — кот в мешке"; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;
    int Badge() const override;
    void Seen() override;

    static const ::Theme th;
    static Game::OfPlayer<int32_t> tab;  // 0 running lots, 1 finished ones

    using LotPtr = std::shared_ptr<Lot>;
    static void LotCard(Ui& ui, const LotPtr& lot);
    static void DoneCard(Ui& ui, const Lot& lot);
    static void Overlay(ObjectArg photo, const LotPtr& lot);  // timer, price and leader on its photo
    static void LotPage(Ui& ui, int32_t id);
};
