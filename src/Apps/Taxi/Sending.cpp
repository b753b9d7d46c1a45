// Cars that could earn too: whether the park takes them, their licence and their colour.
#include <algorithm>
#include <cmath>

#include "Apps/Taxi/TaxiApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Street/DirtyMoney.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/TaxiLicense.h"
#include "Game/Transport/TaxiPark.h"
#include "UI/Dashboard.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = TaxiApp;
using CarPtr = std::shared_ptr<Car>;

// The key of this list's paging. TaxiApp::OnOpen resets the same key by its literal text, so the
// two must be changed together.
constexpr const char* Page = "taxi.idle";

// The condition is rounded, not cut: 87.6 reads as 88%.
std::string YearAndState(const Car& car) {
    return std::to_string(car.year) + " г. · " + std::to_string(std::lrint(car.cond)) + "%";
}

// Keeps the verdict and the value of a car, so that each is asked for once and not at every
// comparison of the sort. An empty why means that the park takes the car. Row unpacks the fields
// by position, so their order counts.
struct Candidate {
    CarPtr car;
    std::string why;  // it is not taken
    int64_t value = 0;

    explicit Candidate(const CarPtr& car) : car(car), why(Game::TaxiCheck(*car)), value(Game::Value(*car)) {}
    // Those that can start at once come first, then those without a licence, the dearest of each before the
    // others.
    std::pair<int, int64_t> Place() const { return {!why.empty() ? 2 : car->taxiLic ? 0 : 1, -value}; }
};

// A refused car keeps its row, in grey and with the reason in red, and can still be tapped:
// SendSheet then shows the same reason.
void Row(ListUi& list, const Candidate& candidate) {
    const auto& [car, why, value] = candidate;
    const bool fit = why.empty();
    Ui row = list.Custom();
    row = row.In(row.Row(-1, 12));
    row.Root->Get<LayoutGroup>()->SetPadding({0, 0, 9, 9});
    row.IconBadge(Ic::Car, fit ? App::Y : App::Gray, 40, {.solid = fit});
    Ui about = row.In(row.Group(3));
    U::LE(about.Root, {.w = 0, .flexW = 1, .minW = 0});
    Ellipsis::TightLine(about.Root, Game::CarName(*car), 14, row.T.text, U::Wt::SemiBold);
    std::string line = why;
    if (fit) {
        // The tariff is asked for only when the car is fit; otherwise the line stays the reason
        // for the refusal.
        const auto tariff = Game::TaxiTariff(*car);
        line = YearAndState(*car) + " · " + tariff.name + " · ≈" + Fmt::Short(tariff.perMin) + "/мин";
    }
    Ellipsis::TightLine(about.Root, line, 12, fit ? row.T.sub : App::Red, U::Wt::Regular);
    if (!fit)
        row.Chip("недоступна", App::Red);
    else if (car->taxiLic)
        row.Chip("готова", App::Y, {.ink = Black, .solid = true});
    else
        row.Chip("лицензия", App::Orange);
    U::Pressable(row.Root, [id = car->id] { App::SendSheet(id); }, 0.985f);
}

// The licence, or first the colour that it asks for

// "она чёрная", "она цвета хаки"
std::string Painted(const Car& car) {
    // Turns the masculine name of a colour into the feminine by its ending: "чёрный" loses "ый"
    // and becomes "чёрная", "синий" becomes "синяя", and anything else, such as "хаки", gets
    // "цвета" before it.
    const auto color = Strings::Lower(Data::At(Art::CarColorName, car.color));
    // Sizes are in bytes, and both endings have the same length in UTF-8, so one stem serves both.
    // For a name shorter than that the subtraction wraps round, and substr then simply returns the
    // whole name.
    const auto stem = color.substr(0, color.size() - std::string_view("ый").size());
    return color.ends_with("ый") ? stem + "ая" : color.ends_with("ий") ? stem + "яя" : "цвета " + color;
}

void Wrap(Ui& ui, const Car& car) {
    const auto price = Fmt::Short(Game::TaxiWrapPrice(car));
    // Makes the action for one colour. It keeps the id and looks the car up when pressed, because
    // the car may be gone by then; in that case NoCar is shown instead of the success text.
    const auto paint = [id = car.id](int32_t color, const char* done) {
        return [=] {
            const auto car = Game::CarById(id);
            Phone::I->Res(car ? Game::TaxiWrap(*car, color) : Game::NoCar, done);
        };
    };
    // The class decides the choice: where yellow fits there is one button, otherwise black and
    // white are offered side by side.
    if (Game::TaxiColorFits(Game::TaxiClassOf(car), Game::Yellow)) {
        ui.Button("Оклейка в жёлтый · " + price, paint(Game::Yellow, "Машина оклеена в жёлтый"), Btn::Glass,
                  {.icon = Ic::Spark, .h = 42});
        return;
    }
    Ui row = ui.In(ui.Row(42, 8));
    row.FlexButton("В чёрный · " + price, paint(Game::TaxiBlack, "Машина оклеена в чёрный"), Btn::Glass,
                   {.h = 42, .textSize = 13});
    row.FlexButton("В белый · " + price, paint(Game::TaxiWhite, "Машина оклеена в белый"), Btn::Glass,
                   {.h = 42, .textSize = 13});
}

// Leads to one of three ends: the wrong colour offers the wrap, a failed licence check shows its
// reason, and only a car that passes both gets the button to buy.
void License(Ui& ui, const Car& car) {
    const int32_t cls = Game::TaxiClassOf(car);
    const bool fits = Game::TaxiColorOk(car);
    const int64_t price = Game::TaxiLicensePrice(car);
    // The price goes either into the text below, when the colour must be changed first, or onto
    // the button, so it is not shown twice.
    const auto costs = price < 1 ? "для VIP бесплатно" : Fmt::Short(price);
    // Who first has to pay for the colour reads what comes after that.
    ui.W("Нужна лицензия такси" + (fits ? "" : " · " + costs) + ". Класс «" +
             Data::At(Game::TaxiClasses(), cls) + "»: машина должна быть " + Game::TaxiColorNeed(cls) +
             (fits ? " — подходит." : ", а она " + Painted(car) + "."),
         12, U::Wt::Regular, fits ? ui.T.sub : App::Red);
    if (!fits) return Wrap(ui, car);
    if (const auto why = Game::TaxiLicenseCheck(car); !why.empty()) {
        ui.W(why, 12, U::Wt::Medium, App::Red);
        return;
    }
    // Buys only at the price that the button showed. If it showed 0 and the price is now 45000,
    // nothing is bought: the player reads that the sum has changed, and the refresh puts the new
    // price on the button. The refresh action is copied, so the closure does not lean on ui.
    const auto buy = [id = car.id, price, refresh = ui.Refresh] {
        const auto car = Game::CarById(id);
        const bool asPriced = car && Game::TaxiLicensePrice(*car) == price;  // VIP may have ended since
        Phone::I->Res(!car       ? Game::NoCar
                      : asPriced ? Game::BuyTaxiLicense(*car)
                                 : Game::SumChanged,
                      "Лицензия такси выдана");
        if (car && !asPriced) refresh();
    };
    ui.Button("Оформить лицензию · " + costs, buy, {.icon = Ic::Doc, .h = 46});
}

// Its owner learns it before he pays for a licence, and not when it is taken from him.
void WarnOfPolice(Ui& ui, const Car& car) {
    if (!Game::NeedsLegal(car)) return;
    // One reason is given even if both hold, and theft goes first. The std::string is needed
    // because two literals cannot be joined with a plus.
    ui.W(std::string(car.stolen ? "Машина в угоне" : "ПТС поддельный") +
             ": ДПС останавливает такие чаще и изымает прямо с линии. Чистый ПТС сделают в «Темках».",
         12, U::Wt::Medium, App::Red);
}

}  // namespace

void TaxiApp::Idle(Ui& ui) {
    std::vector<Candidate> cars;
    int64_t collected = 0;
    for (auto& car : Game::S->cars) {
        if (!Game::Passenger(*car) || car->state != CarState::Idle) continue;
        // Cars of the collection are only counted, so that the note below can explain why they are
        // missing from the list.
        if (car->coll)
            collected++;
        else
            cars.emplace_back(car);
    }
    Kit::Head(ui, "Выпустить на линию · " + std::to_string(cars.size()), Y);
    if (cars.empty())
        ui.Sub("Свободных легковых машин нет. Купите машину на аукционе или дождитесь её из аренды.");
    if (collected > 0)
        ui.Sub("Машины из коллекции (" + std::to_string(collected) +
                   ") здесь не показываются — их можно выпустить из карточки в «Гараже».",
               12);
    // The second test for an empty list comes after the note on the collection, which must also
    // appear when no other car is free.
    if (cars.empty()) return;
    // Pairs compare by group, then by the negated value: a licensed car worth 900000 gives {0,
    // -900000} and precedes {0, -500000}, and both precede any {1, ...}. Equal places keep the
    // order of the garage.
    std::ranges::stable_sort(cars, {}, &Candidate::Place);
    // The minimum keeps the loop below inside the vector: with 10 cars and a page of 25, 10 rows
    // are built.
    const int total = static_cast<int>(cars.size()),
              shown = std::min(total, Widgets::PageSize(Page, RowPage));
    auto list = ui.List();
    for (int i = 0; i < shown; i++) Row(list, cars[static_cast<size_t>(i)]);
    Widgets::MoreButton(ui, Page, shown, total, RowPage);
}

void TaxiApp::SendSheet(int32_t id) {
    // Every build looks the car up by id and picks the step from its state at that moment: busy,
    // refused, without a licence, or ready for a driver. The order counts, as each step assumes
    // that those before it are passed.
    auto build = [id](Ui& ui) {
        const auto car = Game::CarById(id);
        if (!car || car->state != CarState::Idle)
            return ui.Empty(Ic::Taxi, "Машина занята", "Она уже на линии или в работе.");
        ui.Photo(car->model, car->color, 150, 16);
        Ui card = ui.In(ui.Card(14, 8));
        card.TwoLine(Game::CarName(*car),
                     YearAndState(*car) + " · " + Game::RegionOf(Game::CarRegion(*car)).city, 15);
        if (const auto why = Game::TaxiCheck(*car); !why.empty()) {
            card.W(why, 13, U::Wt::Medium, Red);
            return;
        }
        WarnOfPolice(card, *car);
        if (!car->taxiLic) return License(card, *car);
        const auto tariff = Game::TaxiTariff(*car);
        // A driver rated 4.0 brings 90% of the tariff. Multiplying before dividing keeps the
        // precision: 1005 gives 904, while dividing first would give 900.
        card.W(Format("Тариф «{0}» · ≈{1}/мин при водителе 4.0 · лицензия есть · ремонт за счёт парка",
                      {tariff.name, Fmt::Rub(tariff.perMin * 9 / 10)}),
               12, U::Wt::Regular, ui.T.sub);
        card.Button("Найти водителя",
                    [car, close = ui.Close] {
                        // This sheet is closed before the list of applicants is opened, so that
                        // the close does not fall on the new one.
                        close();
                        Applicants(*car);
                    },
                    {.icon = Ic::Users, .h = 46});
    };
    Phone::I->Sheet("Выпустить на линию", build, &th);
}
