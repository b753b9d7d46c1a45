// GosApp: the state's services for car owners. Cars get their plates here; fines, taxes, insurances and the
// player's company have their pages beside that. It keeps no records of its own: every page shows the model
// and calls its operations.
//
// A page is a static build function, pushed onto the app's pages; a file a theme in Apps/Gos/.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "UI/AppBase.h"
#include "UI/Cars/MetalPlate.h"
#include "UI/Lux.h"

class GosApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Gos; }
    std::string Subtitle() const override { return "Государственные услуги для автовладельцев"; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;
    int Badge() const override;
    void Seen() override;

    // Its look
    static void Install();
    static const ::Theme th;
    static constexpr const LuxMetal& M = LuxMetal::Gold;
    static constexpr Color Red = U::Hex("#FF7A7A"), Green = U::Hex("#7FE0A8"), Amber = U::Hex("#F5C46B"),
                           GoldHi = U::Hex("#F4DFA4"), CardTop = U::Hex("#101A2E"),
                           CardBottom = U::Hex("#060A13"), PanelTop = U::Hex("#15264A"),
                           PanelBottom = U::Hex("#050912");

    // Parts of pages
    static Ui Box(const Ui& ui, int pad, float spacing, const LuxMetal& metal = M);  // every card is one
    static void Tile(const Ui& ui, Ic icon, const std::string& title, const std::string& sub, Color subColor,
                     Action action);
    static void MiniDoc(ObjectArg parent, const std::string& title, const std::string& sub,
                        const LuxMetal& metal, Ic icon);
    static Ref<PlateView> BigPlate(const Ui& ui, float rowHeight, const std::string& num,
                                   const std::string& reg,
                                   float width);  // in the middle of its row
    static void CustomBanner(const Ui& ui);
    static void AccountantCard(Ui& ui);
    static void TermPicker(Ui& ui);  // of insurances, for any page
    static void PolicyButton(Ui& ui, const std::shared_ptr<Car>& car, bool kasko);  // buys or prolongs one
    static void Sanctions(Ui& ui);                                                  // of a bankrupt

    // A sheet that lets the named steps pass, then runs the action. A refusal is shown instead of `ok`.
    // Closed before the end, it has done nothing.
    static void Process(const std::string& title, std::vector<std::string> steps,
                        std::function<Game::Refusal()> action, const std::string& ok);

    // Cars and plates
    static void RegPage(Ui& ui);
    static void ReservePage(Ui& ui);
    static void RollPage(Ui& ui);
    static void CustomPage(Ui& ui);
    static void SpecialPage(Ui& ui);
    static void CheckSvc(bool atOnce);  // whether his service still gives him the plate that he has
    static void PickReserve(std::function<void(const std::shared_ptr<Plate>&)> pick);

    // Dues and insurances
    static void FinesPage(Ui& ui);
    static void InsureAllPage(Ui& ui);
    struct NextPolicy {
        int32_t days = 30;  // of the game, 1 to 360
    };
    static Game::OfPlayer<NextPolicy> nextPolicy;
    static constexpr std::array<int32_t, 4> Terms{30, 90, 180, 360};
    static void KaskoForAll(const List<Car>& cars, int64_t price);  // for 30 days, at no more than that
    static Game::Refusal InsureAll(const List<Car>& cars, bool osago, int32_t days);

    // The player's company
    static void BizPage(Ui& ui);
    static void BizTaxPage(Ui& ui);
    static void BuyoutPage(Ui& ui);
    static void BankruptPage(Ui& ui);
};
