// CasesApp: loot cases. The case with its odds, the storage of unopened ones, their market among players, and
// who has won what. The server decides everything; CaseOpening shows it.
#pragma once
#include "Net/Wire/WireCases.h"
#include "UI/AppBase.h"
#include "UI/Online/Answer.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone/Music.h"

class CasesApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Cases; }
    std::string Subtitle() const override { return "Лимитированные машины QEL"; }
    std::vector<std::string> Tabs() const override { return {"Кейс", "Хранилище", "Выигрыши"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Gift, Ic::Lock, Ic::Trophy}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef background) override;
    void OnOpen() override;
    void Build(Ui& ui) override;
    int Badge() const override;  // unopened cases
    static void Install();

    static void Open();  // one case
    static void Load();  // asks the server anew
    static void SellSheet();
    static void MarketSheet();
    static void MarketBanner(Ui& ui);  // on the marketplace's first page

    // For its own pages
    static const ::Theme th;
    static AppMusic music;  // quieter while a case is opened
    static constexpr Color Kicker = U::Hex("#9DB9FF"), Sum = U::Hex("#FFE7A3");
    static Answer<NCasesRes> data;        // of "/api/cases"
    static Answer<NCasesRes> market;      // the same or newer, but only what the market shows
    static ServerAction<NCasesRes> deed;  // opening, selling, buying and withdrawing: one at a time
    static const NCaseView& Cv();         // an empty one while nothing is known
    static int32_t Have();
    static NCasesRes Market();
    static std::vector<NCaseItem> ItemsNow();
    static std::string Ago(int64_t time);
    static std::string Percent(double percent);  // "6,5%"

    static void Showcase(Ui& ui);
    static void Storage(Ui& ui);
    static void Wins(Ui& ui);
    static void Withdraw(const NCaseLot& lot);
};
