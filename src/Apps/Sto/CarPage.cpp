// The repairs that one car can get.
#include "Apps/Sto/StoApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/Workshop.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Trade/Selling.h"
#include "Game/Transport/Depots.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

// Paired with the services by position and taken modulo three in CarPage, so a fourth service
// would show the bolt again.
constexpr std::array ServiceIcons{Ic::Bolt, Ic::Wrench, Ic::Spark};
constexpr double Long = 1800;  // seconds of a repair that need a word of explanation

// Raises the condition and the money invested on a copy, then compares what the car brings with
// and without the repair. The price is not taken off the result, so a caller must set it against
// the gain himself: a gain of 45 000 for a cost of 30 000 leaves 15 000.
int64_t Gain(const Car& car, const StoService& service) {
    Car after = car;
    after.cond += Game::StoPoints(car, service);
    after.invested += Game::StoCost(car, service);
    return Game::Brings(after) - Game::Brings(car);
}

// Where the mentor points to: the first repair that pays and can be paid, or else the first of all.
const StoService* Advised(const Car& car) {
    // Stays null when no service would add a whole point; then no button gets the mentor's name.
    const StoService* first = nullptr;
    for (auto& service : Data::Sto()) {
        // The same limit of one point as in CarPage, so an advised repair is one that has a
        // button.
        if (Game::StoPoints(car, service) < 1) continue;
        const int64_t cost = Game::StoCost(car, service);
        if (cost < Gain(car, service) && cost <= Game::Spendable()) return &service;
        if (!first) first = &service;
    }
    return first;
}

// Fills the card of one service that has something to mend. The service must be an element of
// Data::Sto() and not a copy: the button keeps a reference to it, and its address is compared
// below.
void Offer(Ui& card, const std::shared_ptr<Car>& car, const StoService& service, float points) {
    const float after = car->cond + points;
    const int64_t cost = Game::StoCost(*car, service), gain = Gain(*car, service);
    const double seconds = Game::StoSeconds(*car, service);
    card.KV("Результат", Fmt::Pct(car->cond) + " → " + Fmt::Pct(after) + " · " + Data::CondName(after));
    card.KV("Время", Fmt::Timer(seconds) + (seconds >= Long ? " · дорогая машина — дольше" : ""));
    card.KV("Рост стоимости", Fmt::RubSigned(gain), cost < gain ? Signal::Green : Signal::Amber);
    auto start = [car, &service, cost, close = card.Close, refresh = card.Refresh] {
        // The price was reckoned when the card was built and is reckoned again at the tap. If they
        // differ, nothing is started: the player reads that the sum has changed, and the page is
        // rebuilt with the new price.
        const bool asPriced =
            Game::StoCost(*car, service) == cost;  // the club's discount may have ended since
        const auto refusal = asPriced ? Game::StartSto(*car, service) : Game::SumChanged;
        // An empty refusal means that the work has begun; with any other text the page stays open.
        if (refusal.empty()) close();  // the first page shows how the work goes on
        Phone::I->Res(refusal, "Машина принята в ремонт");
        if (!asPriced) refresh();
    };
    auto button = card.Button("Ремонт · " + Fmt::Rub(cost), start,
                              {.enabled = car->state == CarState::Idle, .h = 46, .textSize = 16});
    if (&service == Advised(*car)) button->object().SetName("TutorRepair");
}

}  // namespace

void StoApp::CarPage(Ui& ui, int32_t carId) {
    auto car = Game::CarById(carId);
    if (!car) return ui.Empty(Ic::Car, "Машины нет", "");
    Ui row = ui.In(ui.Row(-1, 12));
    Widgets::ConditionRing(row, car->cond, 64, 15);
    row.TwoLine(Game::CarName(*car), Strings::Literal(Strings::Replace(car->defects, "\n", " · ")));

    // Shown only for a car of a special kind whose owner has at least one depot, as the free
    // repair takes place there.
    if (Game::M(*car).kind != CarModel::Ordinary && !Game::S->depots.empty())
        ui.Sub("На базе технику чинят бесплатно, как только её состояние ниже " +
               Fmt::Pct(Game::RepairedBelow) + ".");
    for (size_t i = 0; i < Data::Sto().size(); ++i) {
        const StoService& service = Data::Sto()[i];
        const float points = Game::StoPoints(*car, service);
        Ui card = ui.In(ui.Card(16, 8));
        Ui head = card.In(card.Row(-1, 12));
        head.IconBadge(ServiceIcons[i % ServiceIcons.size()], points >= 1 ? ui.T.accent : U::Hex("#4B5563"),
                       40);
        head.TwoLine(service.name, service.desc, 15);
        if (points >= 1)
            Offer(card, car, service, points);
        else
            card.W("Не требуется — состояние уже выше", 13, U::Wt::Medium, ui.T.sub);
    }
}
