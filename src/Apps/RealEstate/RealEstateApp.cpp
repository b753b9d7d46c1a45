/*
 * Sets up what the pages of the property app share and leads each tab to its page. Build runs on
 * every refresh: it fills in a missing region, then hands over to the purchase, the owned objects
 * or the help. The pages are static and keep their state in the shared choice, so a tap writes
 * there and refreshes. Because they use the region as an index, it has to be settled before any of
 * them runs.
 */
#include "Apps/RealEstate/RealEstateApp.h"

#include "Game/Player/FirstSteps.h"
#include "UI/Lux.h"

using namespace Engine;

const Theme RealEstateApp::th = ::Theme::Make("#2D6AE3", "#1E4FBF", "#0B1B44", "#070A12", "#111623")
                                    .Luxe(&LuxMetal::Sapphire, "#0F1728", "#05070D");
const Color RealEstateApp::Green = Signal::Green, RealEstateApp::Teal = U::Hex("#2DD4BF"),
            RealEstateApp::Amber = Signal::Amber;

Game::OfPlayer<EstateChoice> RealEstateApp::choice;

void RealEstateApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#0A1324", "#020408", {0.4f, 0.6f, 1, 0.1f}, {0.6f, 0.5f, 1, 0.04f}, Lux::Pattern::Grid,
              {0.6f, 0.8f, 1, 0.022f});
}

void RealEstateApp::Build(Ui& ui) {
    Ideas::Mark("realty");
    // Happens just while the region is still -1. A region picked later is kept.
    if (choice->reg < 0) choice->reg = Game::S->region;
    // The numbers follow the order of Tabs and TabIcons, and any other value falls through to the
    // purchase page.
    if (Tab == 1) return Mine(ui);
    if (Tab == 2) return Help(ui);
    Buy(ui);
}

void RealEstateApp::Help(Ui& ui) {
    // Bonuses, limits and terms are plain text here, so a change in the rules must be repeated by
    // hand.
    const struct {
        Ic icon;
        Color color;
        const char *title, *text;
    } rows[] = {
        {Ic::Building, ui.T.accent, "Квартира или дом",
         "Прописка открывает регион: машины можно перегонять туда автовозом и продавать по местной цене"},
        {Ic::Garage, ui.T.accent, "Гаражи и машиноместа",
         "Каждое место — ещё одна машина в парке. Дома с участком тоже дают места"},
        {Ic::Tag, Teal, "Помещение под автосалон", "Покупатели в регионе платят больше: +6% к рыночной цене"},
        {Ic::Taxi, Teal, "Площадка для таксопарка", "Без лимита в 2 машины и +25% к тарифу в регионе"},
        {Ic::Cargo, Teal, "Склад", "Сдаётся логистам — доход каждый игровой день"},
        {Ic::Bank, Amber, "Ипотека",
         "Взнос от 10% до 50%, срок 30–120 игровых дней, ежедневный платёж со счёта. Объект в залоге у банка "
         "до погашения: продать нельзя, просрочка 4 игровых дня — банк забирает"},
        {Ic::Truck, Amber, "Перегон машин", "Гараж → машина → «Перегнать». Стоимость зависит от расстояния"},
    };
    ui.Sub(
        "Недвижимость — это основа логистики вендароа. Покупайте машины там, где дёшево, и продавайте там, "
        "где дорого.",
        14);
    auto list = ui.List();
    for (auto& row : rows) list.Item(row.icon, row.color, row.title, row.text, "", {});
}
