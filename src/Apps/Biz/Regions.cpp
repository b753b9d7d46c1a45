// All regions, those where the company works first, and the manager who advertises in them.
#include <algorithm>

#include "Apps/Biz/BizApp.h"
#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "UI/Kit/Charts.h"
#include "UI/Kit/LazyRows.h"
#include "UI/Map/RussiaMap.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Fixed;

namespace {

// Both the card's own layout and the lazy list take this height. They have to agree, as the list
// is told the height of a row before the card in it exists.
constexpr float CardHeight = 118;

// The market is borrowed from the game's record and not owned, so a Place is good only while that
// record is. The influence is stored so that the sorting and the card show the same figure.
struct Place {
    const RegionBiz* market = nullptr;
    float influence = 0;
    bool active = false;
};

// Those where the company works, then all others, each by the company's influence.
std::vector<Place> Places() {
    std::vector<Place> places;
    for (int32_t region = 0; region < std::ssize(Data::Regions()); region++) {
        const auto& market = Game::RB(region);
        // Places are added in order of region number, so until the sorting a region's number is
        // also its index here.
        places.push_back({&market, Game::MyInfluence(market)});
    }
    // This has to come before the sorting, while the index still equals the region number.
    for (int32_t region : BizApp::ActiveRegions()) places[static_cast<size_t>(region)].active = true;
    // Pairs compare their first part first, and true is greater than false: an active region with
    // influence 3 stands before an inactive one with 50. Full ties keep the order of the region
    // table.
    std::ranges::stable_sort(places, std::greater(),
                             [](const Place& place) { return std::pair(place.active, place.influence); });
    return places;
}

void RegionCard(Ui& ui, const Place& place) {
    const auto& market = *place.market;
    const float share = Game::Share(market), mult = Game::RegionMult(market.region);
    const auto& city = Game::RegionOf(market.region).city;

    Ui card = ui.In(ui.Card(14, 6));
    U::LE(card.Root, CardHeight);
    Ui row = card.In(card.Row(54, 12));
    // The office is tested first, so a region with one shows the building whether or not it counts
    // as active. The colour follows activity alone.
    row.IconBadge(market.office  ? Ic::Building
                  : place.active ? Ic::Pin
                                 : Ic::Globe,
                  place.active ? ui.T.accent : U::Hex("#4B5563"), 38);
    row.TwoLine(city,
                "Конкурентов: " + std::to_string(market.rivals.size()) + " · сила " +
                    Fixed(Game::Competition(market), 0) + " · ваше" + Fmt::NB + "влияние" + Fmt::NB +
                    Fixed(place.influence, 0),
                14);
    row.Fixed("×" + Strings::Replace(Fixed(mult, 2), ".", ","), 16, BizApp::MultColor(mult), 64,
              Align::MiddleRight, FontStyle::Bold);
    Charts::HBar(card, "Доля рынка", BizApp::Percent(share), share, ui.T.accent);
    // The tap comes long after this function is done, so the city's name and the region number are
    // copied into the lambda rather than reached through place.
    U::Pressable(
        card.Root,
        [ui, city, region = market.region] {
            ui.Push(city, [region](Ui& page) { BizApp::RegionPage(page, region); });
        },
        0.98f);
}

void Advertise(int32_t tier, int64_t price) {
    // The cost is worked out again for the offices there are at the moment of the tap. If the
    // button said 900 and the sum is now 1300, because an office was added or the discount is
    // gone, nothing is run and the player gets SumChanged.
    const bool asPriced =
        Game::ManagerCost(tier, Game::OfficeRegions()) == price;  // VIP may have ended since
    Phone::I->Res(asPriced ? Game::ManagerRun(tier, false) : Game::SumChanged,
                  "Реклама запущена во всех городах с офисами");
    // The buttons carry the price they were built with, so the page is rebuilt at once; otherwise
    // the next tap would fail on the same old sum.
    if (!asPriced) Phone::I->RefreshNow();
}

void ManagerOffers(Ui& card, const std::vector<int32_t>& offices) {
    const auto& tiers = Game::AdNames();
    for (int32_t tier = 0; tier < std::ssize(tiers); tier++) {
        // This price is shown on the button and also captured by it, which is what lets
        // Advertise() compare what was read with what is due.
        const int64_t price = Game::ManagerCost(tier, offices);
        card.Button(Data::At(tiers, tier) + " во всех офисах · " + Fmt::Short(price),
                    [=] { Advertise(tier, price); }, tier == 0 ? Btn::Primary : Btn::Glass,
                    {.icon = Ic::Megaphone, .h = 40});
    }
    card.Sub(
        "Автопродление: управляющий сам запускает рекламу там, где она закончилась (платит со счёта, затем "
        "наличными; не хватает — останавливается)",
        11);
    // "Выкл" takes the first segment, so segments run one ahead of the tiers. A stored −1 selects
    // segment 0, which is off, and picking segment 2 stores tier 1.
    std::vector<std::string> labels = {"Выкл"};
    // Only the first word fits a segment. For a name without a space find() gives npos, and
    // substr() then takes the whole name.
    for (auto& tier : tiers) labels.push_back(tier.substr(0, tier.find(' ')));
    // Refresh is copied out of the card for use after this function has returned, and may be
    // empty, hence the test before the call.
    card.Segments(labels, Game::S->bizManager + 1, [refresh = card.Refresh](int picked) {
        Game::ManagerAuto(picked - 1);
        if (refresh) refresh();
    });
}

}  // namespace

void BizApp::Manager(Ui& ui) {
    const auto offices = Game::OfficeRegions();
    Ui card = ui.In(ui.Card(16, 8));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Briefcase, ui.T.accent, 42);
    row.TwoLine("Управляющий",
                offices.empty() ? "Поднимает рейтинг во всех городах с офисами — откройте первый офис"
                                : "Городов с офисами: " + std::to_string(offices.size()) +
                                      (Game::Vip() ? " · VIP −30%" : " · у VIP на 30% дешевле"),
                15);
    // The card itself is shown to everyone as a hint. The offers need an office to advertise and
    // at least the form of a sole trader, so ManagerOffers() can count on a list that is not
    // empty.
    if (!offices.empty() && Game::S->bizForm >= Game::SoleTrader) ManagerOffers(card, offices);
}

void BizApp::Regions(Ui& ui) {
    RussiaMap::Create(ui, {.height = 220, .title = "Присутствие компании", .cities = ActiveRegions()});
    Manager(ui);
    ui.Section("Регионы");
    // The rows are built by a callback that can outlive this function, so the sorted list is
    // shared with it instead of living on the stack.
    const auto places = std::make_shared<std::vector<Place>>(Places());
    LazyRows::Create(ui, places->size(), CardHeight, 12,
                     [places, same = Game::SameRecord()](Ui& row, size_t i) {
                         // The places point into the game record they were made from. If the
                         // record is no longer the same one, the row is left blank rather than
                         // read through those pointers.
                         if (same) RegionCard(row, (*places)[i]);
                     });
}
