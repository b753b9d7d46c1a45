// The cars that a profile shows.
#include <algorithm>
#include <cmath>

#include "Game/Cars/CustomCars.h"
#include "Game/Fmt.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Widgets.h"

namespace NetUi {
namespace {

// Shared by PageSize and MoreButton, so that the button and the list speak of the same page.
constexpr auto PageKey = "pub.garage";
// Keeps the sum in FullGarage far from overflow: int64_t holds about 9.2e18, room for more than
// nine million cars at this cap.
constexpr int64_t MostMoney = 1'000'000'000'000;  // of one car

// Null for an index outside the table, so callers check it before use. The pointer leads into
// Data::Cars(), not to a copy.
const CarModel* ModelOf(const NCar& car) {
    auto& all = Data::Cars();
    return car.model >= 0 && static_cast<size_t>(car.model) < all.size()
               ? &all[static_cast<size_t>(car.model)]
               : nullptr;
}

// Reads the model unchecked, so it may be called just for cars whose model is known. Gold adds 10:
// a gold car with excl 1 gets 11 and goes before a plain one with excl 10.
int32_t Rarity(const NCar& car) { return ModelOf(car)->excl + (car.gold ? 10 : 0); }

// A car that is off the register or has no number is drawn without a plate; otherwise a temporary
// Car carries the plate's fields and nothing else.
void Photo(Ui& ui, const NCar& c) {
    if (!c.registered || c.plateNum.empty()) {
        ui.Photo(c.model, c.color, 130, 14);
        return;
    }
    Car car;  // for its plate
    car.registered = true;
    car.plateNum = c.plateNum;
    car.plateReg = c.plateReg;
    car.plateKind = c.pk;
    car.plateKey = Plates::Key(c.plateNum, c.plateReg);
    ui.Photo(c.model, c.color, 130, 14, &car);
}

void Papers(Ui& ui, const NCar& c) {
    auto flow = ui.In(ui.Flow());
    flow.Chip(c.registered ? "На учёте" : "Не на учёте", c.registered ? Green : Red);
    flow.Chip(c.insured ? "ОСАГО" : "Без ОСАГО", c.insured ? Green : Amber);
    if (c.kasko) flow.Chip("КАСКО", Blue);
    if (c.pts == 1)
        flow.Chip("ПТС дубликат", Amber);
    else
        flow.Chip(c.pts == 2 ? "Без ПТС" : "ПТС оригинал", c.pts == 2 ? Red : Green);
}

}  // namespace

// Works on a copy in a fixed order: models are resolved, cars without a known ordinary model go
// out, values are clamped, and sorting comes last, since Rarity needs a valid model and the
// comparison the clamped values.
std::vector<NCar> PubCars(const NGarage& garage) {
    auto cars = garage.cars;
    for (auto& car : cars) car.model = CustomCars::ModelFor(car.cm, car.model);
    std::erase_if(cars, [](auto& car) {
        auto* model = ModelOf(car);
        return !model || model->kind != CarModel::Ordinary;
    });
    for (auto& car : cars) {  // another phone has written them
        car.cond = std::clamp(car.cond, 0.0f, 100.0f);
        car.value = std::clamp<int64_t>(car.value, 0, MostMoney);
    }
    // Stable, so cars equal in rarity and value keep their order in the garage.
    std::ranges::stable_sort(cars, [](auto& a, auto& b) {
        return Rarity(a) != Rarity(b) ? Rarity(a) > Rarity(b) : a.value > b.value;
    });
    return cars;
}

void GarageCar(Ui& ui, const NCar& c) {
    auto* model = ModelOf(c);
    if (!model) return;
    auto card = ui.In(ui.Card(10, 8));
    Photo(card, c);
    auto row = card.In(card.Row());
    const auto cond = std::to_string(static_cast<int>(std::nearbyint(c.cond)));
    row.TwoLine(model->name, std::to_string(c.year) + " · " + Fmt::Km(c.mileage) + " · " + cond + "%", 15);
    auto value = row.W(Fmt::Short(c.value), 15, U::Wt::Bold, ui.T.text, Align::MiddleRight);
    // The price gets at least 90 and otherwise its full text width, without flexing, so a long
    // model name cannot squeeze it.
    const float whole = std::max(90.0f, value->PreferredWidth());
    U::LE(value, {.w = whole, .flexW = 0, .minW = whole});
    Papers(card, c);
}

void FullGarage(Ui& ui, const std::vector<NCar>& cars) {
    int64_t worth = 0;
    // Sums the whole garage, also the cars that the page does not show yet.
    for (auto& car : cars) worth += car.value;
    const int count = static_cast<int>(cars.size());
    auto grid = ui.In(ui.Grid(2, 70));
    grid.Stat(Ic::Car, "Машин", std::to_string(count), Blue);
    grid.Stat(Ic::Chart, "Стоимость", Fmt::Short(worth), Green);
    const int shown = std::min(count, Widgets::PageSize(PageKey));
    for (int i = 0; i < shown; i++) GarageCar(ui, cars[static_cast<size_t>(i)]);
    Widgets::MoreButton(ui, PageKey, shown, count);
}

}  // namespace NetUi
