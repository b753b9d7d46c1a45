// What can be done with an idle car.
#include <algorithm>

#include "Apps/Garage/CarPanels.h"
#include "Apps/Garage/GarageApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Company/CarRent.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Street/DirtyMoney.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Buyout.h"
#include "Game/Transport/TaxiPark.h"
#include "UI/Links.h"
#include "UI/Phone.h"

using namespace Engine;

// An empty blocked text means the action is allowed. Otherwise the same text does two jobs: it
// replaces the description in red, and a press shows it as a toast instead of running the action.
// The tile stays pressable in both cases.
void GarageApp::Act(Ui& u, Ic ic, const std::string& title, const std::string& sub, Color c,
                    const std::string& blocked, Action a) {
    const bool open = blocked.empty();
    auto tile = U::Img(u.Root, u.T.card, 18, "Act");
    U::VL(tile, 5, 12, 10, 12, 6);
    Ui::Border(tile, 18, 0.06f);
    Ui head = u.In(u.In(tile).Row(30));
    head.IconBadge(ic, open ? c : U::Hex("#4B5563"), 30, {.radius = 9});
    U::LE(head.W(title, 15, U::Wt::SemiBold, open ? u.T.text : u.T.sub, Align::MiddleLeft),
          {.w = 0, .flexW = 1, .minW = 0});
    auto line =
        U::TxtW(tile, open ? sub : blocked, 11, open ? u.T.sub : Red, Align::UpperLeft, U::Wt::Regular);
    line->SetCutOff(true);
    line->SetBestFit(9, 11);
    U::LE(line, 35);  // a refusal may take more than one line
    // The refusal is copied into the handler, since the caller's string is gone by the time of the
    // press.
    U::Pressable(tile, open ? std::move(a) : [blocked] { Phone::I->Toast(blocked, true); }, 0.97f);
}

namespace {

void AskToChop(const std::shared_ptr<Car>& car) {
    // The shared pointer keeps the car's record alive while the question is open.
    auto chop = [car] { Phone::I->Res(Game::Chop(*car), "Деньги наличными", true); };
    Phone::I->Alert(
        "Сдать на разборку?",
        Game::CarName(*car) + " — " + Fmt::Rub(Game::ChopPrice(*car)) + " наличными." + Game::ChopDrawbacks,
        {{"Отмена", {}, Btn::Ghost}, {"Сдать", chop, Btn::Danger}});
}

// Gives the reason against it, or an empty text when the car may go. The pledge comes first, so a
// car both pledged and registered is told of the pledge.
std::string ChopWhy(const Car& car) {
    if (Game::Pledged(car)) return "Машина в залоге";
    return car.registered ? "Сначала снимите с учёта" : "";
}

std::string TaxiIncome(const Car& car) {
    const auto [name, perMin] = Game::TaxiTariff(car);
    // Without a licence the rate is left out, though the tariff's name is still shown.
    return name + " · " + (car.taxiLic ? Fmt::Short(perMin) + "/мин" : "нужна лицензия");
}

// A car without a licence gets it on the taxi park's own sheet, which also warns of what the police may take.
void SendToPark(const std::shared_ptr<Car>& car) {
    // Only a car with a licence and no need of NeedsLegal goes on the line at once, and then the
    // answer of StartTaxi() is shown.
    if (!car->taxiLic || Game::NeedsLegal(*car)) return Links::SendToTaxi(car->id);
    Phone::I->Res(Game::StartTaxi(*car), "Машина вышла на линию");
}

std::string Papers(const Car& car) {
    return std::string(car.registered ? "На учёте" : "Без учёта") + " · " +
           (Game::OsagoOk(car) ? "ОСАГО" : "нет ОСАГО");
}

}  // namespace

// CarPage calls this for idle cars only. Each check returns the reason for a refusal, or an empty
// text, and Act() turns that into an open or a blocked tile, so a forbidden action stays visible
// with its reason.
void CarPanels::Actions(Ui& ui, const std::shared_ptr<Car>& car) {
    ui.Section("Действия");
    Ui grid = ui.In(ui.Grid(2, 88));
    // This helper refers to the local grid and is used only while the page is built. The actions
    // passed to it run later and therefore capture by value.
    auto act = [&](Ic icon, const char* color, const std::string& title, const std::string& sub,
                   const std::string& blocked, Action action) {
        GarageApp::Act(grid, icon, title, sub, U::Hex(color), blocked, std::move(action));
    };

    // Pushed pages get the id, as they may be built again after the car has changed or gone; the
    // sheets below get the shared car.
    act(Ic::Wrench, "#F59E0B", "Прокачать", "Ремонт своими руками", "",
        [ui, id = car->id] { ui.Push("Прокачка", [id](Ui& page) { GarageApp::WorkPage(page, id); }); });
    act(Ic::Key, "#3B82F6", "Сдать в аренду", "Выбрать арендатора", Game::RentCheck(*car),
        [car] { GarageApp::RentSheet(car); });
    act(Ic::Taxi, "#FACC15", "В таксопарк", TaxiIncome(*car), Game::TaxiCheck(*car),
        [car] { SendToPark(car); });
    act(Ic::Toolbox, "#EF4444", "На СТО", "Ремонт под ключ", "",
        [ui, id = car->id] { ui.Push("СТО", [id](Ui& page) { Links::RepairPage(page, id); }); });
    // A stolen car gets the chop tile in place of both ways of selling, so it has 7 tiles and
    // other cars have 8.
    if (car->stolen) {
        act(Ic::Wrench, "#E11D48", "На разборку", "35% · " + Fmt::Short(Game::ChopPrice(*car)) + " наличными",
            ChopWhy(*car), [car] { AskToChop(car); });
    } else {
        act(Ic::Tag, "#22C55E", "Продать", "Объявление для игроков", "", [car] { Links::SellCar(car); });
        // Only the label is chosen here, and the cost cap goes before the dealer rule when both
        // hold. The sum itself comes from DumpPrice(), so a change of the rules there needs a
        // matching change of these words.
        auto share = Game::CostCapped(*car)   ? "90% затрат"
                     : Game::FromDealer(*car) ? "50% (от дилера) рынка"
                                              : Game::BuyoutPct() + " рынка";
        act(Ic::Bank, "#0D4CD3", "Госвыкуп", share + " · " + Fmt::Short(Game::DumpPrice(*car)),
            Game::DumpCheck(*car), [car, leave = ui.Close] { GarageApp::DumpSheet(car, leave); });
    }
    // The car's own region does not count: in region 2 with only region 2 unlocked the tile is
    // blocked, and with 2 and 5 it is open.
    const bool elsewhere = std::ranges::any_of(
        Game::UnlockedRegions(), [here = Game::CarRegion(*car)](int32_t region) { return region != here; });
    act(Ic::Truck, "#A78BFA", "Перегнать", "В другой регион автовозом",
        elsewhere ? "" : "Нужна квартира или дом в другом регионе", [car] { GarageApp::TransitSheet(car); });
    act(Ic::Doc, "#60A5FA", "Документы", Papers(*car), "", [car] { Links::CarDocs(car); });
}
