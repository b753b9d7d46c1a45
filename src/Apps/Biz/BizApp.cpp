/*
 * Routes the company app to the page of the chosen tab and holds the small helpers those pages
 * share: a colour for a multiplier, wording for rivals and percentages, and the list of regions to
 * show. Build draws one page per call, picked by Tab. What the helpers say about the company is
 * read from Game::S at each call, so no copy of it is kept here.
 */
#include "Apps/Biz/BizApp.h"

#include <algorithm>

#include "Apps/Biz/Owner.h"
#include "Apps/Biz/StockUi.h"
#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Player/FirstSteps.h"

using namespace Engine;

const Theme BizApp::th = ::Theme::Make("#2DD4BF", "#115E59", "#042F2E", "#060B0B", "#101818")
                             .Luxe(&LuxMetal::Teal, "#0C1A19", "#040808");

void BizApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#071412", "#020404", {0.2f, 0.9f, 0.8f, 0.09f}, {0.4f, 0.6f, 1, 0.04f}, Lux::Pattern::Grid,
              {0.6f, 1, 0.95f, 0.02f});
}

void BizApp::Build(Ui& ui) {
    Ideas::Mark("biz");
    switch (Tab) {
        case 1:
            return WorksUi::OwnerTab(ui);
        case 2:
            return Regions(ui);
        case 3:
            return Gov(ui);
        case 4:
            return Market(ui);
        case 5:
            return StockUi::Tab(ui);
        default:
            return Company(ui);
    }
}

// Both bounds belong to the better colour: 1.1 is already green, 0.9 is still amber, 0.85 is red.
Color BizApp::MultColor(float mult) { return mult >= 1.1f ? Green : mult >= 0.9f ? Amber : Red; }

std::vector<int32_t> BizApp::ActiveRegions() {
    auto regions = Game::ActiveRegions();
    // The home region goes in front when the model leaves it out, so callers get at least one
    // region.
    if (!std::ranges::count(regions, Game::S->region)) regions.insert(regions.begin(), Game::S->region);
    return regions;
}

std::string BizApp::KindOf(const Rival& rival) {
    return rival.kind == 0 ? "такси и аренда" : rival.kind == 1 ? "грузоперевозки" : "такси и логистика";
}

std::string BizApp::ShortName(const Rival& rival) {
    return Strings::Replace(Strings::Replace(rival.name, "ООО «", ""), "»", "");
}

std::string BizApp::CompanyName() {
    const auto& state = *Game::S;
    const bool named = state.bizForm != Game::PrivatePerson && !state.bizName.empty();
    return named ? Strings::Literal(state.bizName) : "Ваша компания";
}

std::string BizApp::Percent(float part) { return Strings::Fixed(static_cast<double>(part * 100), 0) + "%"; }
