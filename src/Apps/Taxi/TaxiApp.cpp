/*
 * Draws the income tab and holds what the tabs of the taxi app share: the theme, the lists of cars
 * by state and the short texts and rates. Build chooses the tab, and Income then stacks the
 * present income, the payouts, the state of the park and the rules. OnLine and Rented both scan
 * Game::S->cars afresh at every call, so a caller that needs steady numbers should keep the list
 * it got. OnOpen puts the paging of the lists back to the start.
 */
#include "Apps/Taxi/TaxiApp.h"

#include <numeric>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Ledger.h"
#include "Game/Transport/TaxiPark.h"
#include "UI/Lux.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

// The accent is a bright yellow, so text on it has to be black. Both changes are made before Luxe,
// which works on the theme as it stands and whose result is the one returned.
Theme MakeTheme() {
    auto theme = Theme::Make("#FCE000", "#2B2B2B", "#141414", "#0F0F0F", "#1D1D1F");
    theme.onAccent = Black;
    theme.accent2 = U::Hex("#FFE94D");
    return theme.Luxe(&LuxMetal::Taxi, "#17160E", "#070706");
}

// Goes over the whole garage without regard to region and keeps its order.
List<Car> CarsIn(CarState state) {
    List<Car> cars;
    for (auto& car : Game::S->cars)
        if (car->state == state) cars.push_back(car);
    return cars;
}

// Scans the cars anew each time, which lets the live figure for the shift follow the earnings.
int64_t Earned() {
    int64_t sum = 0;
    for (auto& car : TaxiApp::OnLine()) sum += car->taxiEarned;
    return sum;
}

void Now(Ui& ui, const List<Car>& cars) {
    int64_t rate = 0;
    float rating = 0;
    for (auto& car : cars) {
        rate += Game::TaxiTariff(*car).perMin;
        // The average is built up in shares: 4.2 and 4.8 add 2.1 and 2.4, which makes 4.5. With no
        // cars the loop does not run, so there is no division by zero, and a dash is shown below.
        rating += car->driverRating / static_cast<float>(cars.size());
    }
    Ui hero = ui.In(ui.Hero(U::Hex("#2B2700"), U::Hex("#121100"), 18));
    hero.W("Доход парка сейчас", 13, U::Wt::Medium, White.WithAlpha(0.75f));
    auto count = hero.Big("", 34, TaxiApp::Y)->object().Add<CountUp>();
    // The format is set before the value, so that the counter has it from the first number on.
    count->format = [](int64_t v) { return Fmt::Rub(v) + "/мин"; };
    count->Set(rate, true);
    // A game day is reckoned as five minutes: 1000 a minute makes 60000 an hour and 5000 a game
    // day.
    hero.W("≈ " + Fmt::Rub(rate * 60) + " в час · " + Fmt::Rub(rate * 5) + " за игровой день", 13,
           U::Wt::Regular, White.WithAlpha(0.7f));

    Ui stats = ui.In(ui.Grid(3, 66, 8));
    stats.Stat(Ic::Taxi, "На линии", std::to_string(cars.size()), TaxiApp::Y);
    stats.Stat(Ic::Cash, "За смену", Fmt::Short(Earned()), TaxiApp::Green,
               [] { return Fmt::Short(Earned()); });
    stats.Stat(Ic::Star, "Ср. рейтинг", cars.empty() ? "—" : Fmt::Rating(rating), U::Hex("#FBBF24"));
}

void Payouts(Ui& ui) {
    const auto minutes = Game::IncomeHistory("Таксопарк", 8);
    // Without any income in the history the whole section is left out, heading included.
    if (std::accumulate(minutes.begin(), minutes.end(), 0.0f) <= 0) return;
    ui.Section("Выплаты по часам");
    ui.MiniBars(minutes, TaxiApp::Y, 70);
}

void OwnPark(Ui& ui) {
    ui.Section("Свой таксопарк");
    const auto estate = [] { Phone::I->OpenApp(AppId::RealEstate); };
    if (Game::HasTaxiPark(Game::S->region))
        ui.List().Item(Ic::Check, TaxiApp::Green, "Площадка в собственности",
                       "Без лимита машин, +25% к тарифу", "", estate);
    else
        ui.List().Item(Ic::Building, TaxiApp::Y, "Партнёрский парк",
                       "Максимум 2 машины в регионе. Площадку можно купить в «Недвижимости» → Коммерция", "",
                       estate);
}

void Rules(Ui& ui) {
    constexpr struct {
        Ic icon;
        const char *title, *text;
    } rows[] = {
        {Ic::Tag, "Тариф по стоимости машины",
         "Эконом 1\u00A0000\u00A0₽ → Премьер ≈\u00A06\u00A0700\u00A0₽ в минуту, "
         "×\u00A0коэффициент региона и\u00A0вашей доли рынка в\u00A0нём (от\u00A00,65 до\u00A01,55)"},
        {Ic::Star, "Рейтинг водителя",
         "4,0 = 90% тарифа, каждые 0,1 звезды ±1,5%. Ниже 4,6 переманивают, ниже 3,5 — частые ДТП"},
        {Ic::Wrench, "Чип-тюнинг", "+5% за каждую стадию"},
        {Ic::Gauge, "Ремонт",
         "Бесплатно и автоматически: парк сам чинит износ и ДТП, машина возвращается в том же состоянии"},
        {Ic::Doc, "Требования", "От 2010 года, состояние от 60%, учёт, ОСАГО и лицензия такси"},
        {Ic::Spark, "Цвета по классам",
         "Эконом, Комфорт, Комфорт+ — жёлтые; Бизнес и Премьер — чёрные или белые. Другой цвет — оклейка "
         "здесь же (1,5% цены машины, от 40\u00A0000 до 300\u00A0000\u00A0₽)"},
        {Ic::Doc, "Лицензия такси",
         "Оформляется на машину: 2% её цены — "
         "от 30\u00A0000 до 300\u00A0000\u00A0₽, у VIP бесплатно. Остаётся с "
         "машиной"},
        {Ic::Clock, "Пока игра закрыта", "Машины зарабатывают только первые 2 часа"},
    };
    ui.Section("Как считается доход");
    auto list = ui.List();
    for (auto& row : rows) list.Item(row.icon, TaxiApp::Y, row.title, row.text, "", {});
}

}  // namespace

Game::OfPlayer<TaxiApp::DriverList> TaxiApp::driverList;
// Built once and kept for good: sheets such as SendSheet are handed its address.
const Theme TaxiApp::th = MakeTheme();

void TaxiApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#100F0A", "#030303", {1, 0.85f, 0.1f, 0.08f}, {1, 1, 1, 0.03f}, Lux::Pattern::Checker,
              {1, 0.9f, 0.2f, 0.05f});
}

void TaxiApp::OnOpen() {
    // Each opening starts from short lists again. The two keys must match those that the lists
    // themselves use.
    driverList->shown = DriverPage;
    Widgets::ResetPage("taxi.trips");
    Widgets::ResetPage("taxi.idle");
}

// The numbers follow the order of Tabs() and TabIcons(); anything but 1 and 2 falls to the map.
void TaxiApp::Build(Ui& ui) { Tab == 2 ? Income(ui) : Tab == 1 ? Drivers(ui) : MapTab(ui); }

void TaxiApp::Income(Ui& ui) {
    Now(ui, OnLine());
    Payouts(ui);
    OwnPark(ui);
    Rules(ui);
}

// What the parts share

List<Car> TaxiApp::OnLine() { return CarsIn(CarState::Taxi); }
List<Car> TaxiApp::Rented() { return CarsIn(CarState::Rent); }

std::string TaxiApp::Short(const std::string& name) {
    const auto parts = Strings::Split(name, " ");
    // A single word, or a name whose second part is empty, comes back unchanged. Parts after the
    // second are dropped.
    if (parts.size() < 2 || parts[1].empty()) return name;
    return parts[0] + " " + Strings::Cut(parts[1], 1) + ".";
}

int64_t TaxiApp::Rate(const Car& car) {
    const int64_t tariff = Game::TaxiTariff(car).perMin;
    // Outside a zone the multiplier is ignored, whatever the car still holds. Inside, the fraction
    // is cut off: 1001 at 1.5 gives 1501.
    return Game::InZone(car) ? static_cast<int64_t>(static_cast<float>(tariff) * car.taxiZoneMult) : tariff;
}

// The bounds belong to the higher step: 2 is already red and 1.6 already orange.
Color TaxiApp::ZoneColor(float mult) { return mult >= 2 ? Red : mult >= 1.6f ? Orange : Y; }
std::string TaxiApp::Quoted(const std::string& zone) {
    // The inner quotes are replaced before the outer ones are added, or those would be changed as
    // well.
    return "«" + Strings::Replace(Strings::Replace(zone, "«", "„"), "»", "“") + "»";
}
std::string TaxiApp::Times(float mult) { return "×" + Fmt::Dec(static_cast<double>(mult)); }
