// Where taxis are wanted just now, and what each class of car earns.
#include <algorithm>

#include "Apps/Taxi/TaxiApp.h"
#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/TaxiPark.h"
#include "UI/Dashboard.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = TaxiApp;
using Game::Zone;

std::string TimeLeft(const Zone& zone) { return Game::TimeLeft(zone.until); }
// The moment of the end already counts as over.
bool Over(const Zone& zone) { return Game::Now() >= zone.until; }

// Without a taxi on the line the button is grey and cannot be pressed. With some it opens the
// sheet of the zone, and its text tells how many are there already: two give "там 2 · ещё".
void ZoneButton(ObjectArg card, const Zone& zone, const List<Car>& taxis, const Action& refresh) {
    const auto there = std::ranges::count_if(taxis, [&](auto& car) { return Game::InZone(*car, zone); });
    const bool any = !taxis.empty();
    auto button = U::Img(card, any ? App::Y : White.WithAlpha(0.08f), 10, "Send");
    U::LE(button, 28);
    U::Stretch(U::TxtW(button, there ? "там " + std::to_string(there) + " · ещё" : "Отправить", 12,
                       any ? Black : App::th.sub, Align::MiddleCenter, U::Wt::Bold));
    // The button holds a copy of the zone and tests its time at the tap, not when drawn. If the
    // zone has ended meanwhile, the page is rebuilt with the current ones instead of opening a
    // sheet for it.
    if (any) U::Pressable(button, [=] { Over(zone) ? refresh() : App::ZoneSheet(zone); }, 0.95f);
}

void ZoneCard(Ui& strip, const Zone& zone, const List<Car>& taxis) {
    const Color color = App::ZoneColor(zone.mult);
    auto card = U::Img(strip.Root, Lerp(strip.T.card, color, 0.1f), 18, "Zone");
    U::LE(card, {.h = 118, .w = 170, .flexW = 0});
    card->object().Add<Mask>();
    auto glow = U::Sprite(card, Art::Glow(), color.WithAlpha(0.3f), "Glow", false);
    U::Place(glow, 1, 1, 50, 50, 160, 160);
    // Taken out of the layout, or else the column set up below would give the glow a row of its
    // own among the texts.
    U::NoLayout(glow);
    Ui::Border(card, 18, 0.12f);
    U::VL(card, 2, 12, 12, 10, 10);
    Ui in = strip.In(card);
    in.W(App::Times(zone.mult), 26, U::Wt::Bold, color);
    in.W(zone.name, 14, U::Wt::SemiBold);
    // An empty element that takes up the spare height and so presses the button to the bottom of
    // the card.
    U::LE(U::New("Rest", card), {.flexH = 1});
    ZoneButton(card, zone, taxis, strip.Refresh);
}

// There must be at least one zone, for the countdown is taken from the first and stands for the
// whole strip.
void Zones(Ui& ui, const List<Car>& taxis) {
    const auto zones = Game::Zones(Game::S->region);
    Kit::Head(ui, "Зоны спроса", App::Y);
    auto text = ui.W("", 12, U::Wt::Medium, ui.T.sub);
    // The zone is copied in, because the local list is gone when the live text is next renewed.
    auto show = [text, zone = zones.front()] {
        text->SetText("Новая картина спроса через " + TimeLeft(zone) +
                      ". В зоне — доход × множитель, но машина чаще попадается ДПС.");
    };
    show();
    ui.Live(show, 1);
    Ui strip = ui.In(ui.Carousel(118, 10));
    for (auto& zone : zones) ZoneCard(strip, zone, taxis);
}

// One hint for each class, in the order of Game::TaxiClasses(). at() throws for an index past the
// fifth, so a new class needs its hint here. The first three classes ask for yellow cars, the
// others for black or white.
std::string TariffHint(size_t taxiClass) {
    constexpr std::array hints{"до 1,2 млн ₽", "до 2,5 млн ₽", "до 4,5 млн ₽", "до 9 млн ₽", "от 9 млн ₽"};
    return std::string(hints.at(taxiClass)) + (taxiClass < 3 ? "\nжёлтые" : "\nчёрные, белые");
}

void Tariffs(Ui& ui, const List<Car>& taxis) {
    const auto& names = Game::TaxiClasses();
    std::vector<int64_t> cars(names.size());
    // Cars are counted by the name of their tariff, which must be one of names: for an unknown
    // name find gives the end, an index one past the counters.
    for (auto& car : taxis)
        cars[static_cast<size_t>(std::ranges::find(names, Game::TaxiTariff(*car).name) - names.begin())]++;

    Kit::Head(ui, "Тарифы парка", App::Y);
    Ui strip = ui.In(ui.Carousel(104, 10));
    for (size_t i = 0; i < names.size(); i++) {
        // Decides the whole look of the card: with cars it is lit and shows their number, without
        // any it is dim and tells what car the class asks for.
        const int64_t n = cars[i];
        auto card = U::Img(strip.Root, n ? U::Hex("#2A2600") : ui.T.card, 18, "Tariff");
        U::LE(card, {.h = 104, .w = 104, .flexW = 0});
        U::VL(card, 2, 12, 6, 10, 10);
        Ui::Border(card, 18, n ? 0.25f : 0.06f);
        Ui in = strip.In(card);
        auto icon = in.In(in.Row(26, 0));
        // The same border between the third and fourth class as in TariffHint.
        icon.Icon(Icons::Get(i < 3 ? Ic::Taxi : Ic::Star), 26, n ? App::Y : ui.T.sub);
        in.W(names[i], 14, U::Wt::SemiBold);
        in.W(n ? std::to_string(n) + " " + Fmt::Plural(n, "машина", "машины", "машин") : TariffHint(i), 11,
             U::Wt::Regular, n ? App::Y : ui.T.sub);
    }
}

// A driver who could go there
void Candidate(Ui& ui, const Car& car, const Zone& zone) {
    const int64_t tariff = Game::TaxiTariff(car).perMin;
    // Only for the text of the row. The fraction is cut off: 1 235 a minute at ×1.5 is 1 852.5 and
    // shows as 1 852.
    const auto lifted = static_cast<int64_t>(static_cast<float>(tariff) * zone.mult);
    // Can be sent only if he is neither there already nor held by the police. When both are true,
    // the row below says that he is in the zone, as that is tested first.
    const bool there = Game::InZone(car, zone), free = !there && !car.taxiStopped;
    Ui row = ui.In(ui.Card(14, 8));
    row.Root->SetName("Taxi" + std::to_string(car.id));
    row = row.In(row.Row(-1, 12));
    row.Avatar(car.driverAva, car.driver, 42);
    row.TwoLine(App::Short(car.driver) + " · " + Game::M(car).name,
                there             ? "уже в этой зоне"
                : car.taxiStopped ? "стоит с ДПС"
                                  : Fmt::Rub(tariff) + "/мин → " + Fmt::Rub(lifted) + "/мин",
                14);
    if (!free) return;
    // Keeps the id, so that Send finds the car again at the tap.
    auto go = [=, id = car.id] {
        App::Send(id, zone, ui);
        // If the time ran out while the sheet was open, Send has moved nobody and the sheet is
        // about a dead zone, so it closes.
        if (Over(zone)) ui.Close();
    };
    row.SmallButton("Туда", go, Btn::Primary, {.h = 32, .w = 70});
}

}  // namespace

void TaxiApp::Demand(Ui& ui) {
    // Read once for both parts, so their counts speak of the same cars.
    const auto taxis = OnLine();
    Zones(ui, taxis);
    Tariffs(ui, taxis);
}

// Of a zone whose time is over nothing is left to drive to: then the page is only built anew.
void TaxiApp::Send(int32_t id, const Zone& zone, const Ui& ui) {
    if (Over(zone)) {
        Phone::I->RefreshNow();
        return ui.Refresh();
    }
    // The car may have left the player since the button was drawn; then the refusal is shown and
    // the success text stays empty. The refresh follows in either case, so the rows show where the
    // cars are now.
    const auto car = Game::CarById(id);
    Phone::I->Res(car ? Game::SendToZone(*car, zone) : "Машина не на линии",
                  car ? Short(car->driver) + " едет в зону " + Quoted(zone.name) : "");
    ui.Refresh();
}

void TaxiApp::ZoneSheet(const Zone& zone) {
    const auto title = "Зона " + Quoted(zone.name) + " " + Times(zone.mult);
    Phone::I->Sheet(
        title,
        [zone](Ui& ui) {
            // One function gives both the first text and the later ones, so they cannot differ in
            // wording.
            const auto about = [zone] {
                return Format("Спрос держится ещё {0}. Доход машины в зоне {1}, ДПС встречаются чаще.",
                              {TimeLeft(zone), Times(zone.mult)});
            };
            ui.Live([about, text = ui.Sub(about())] { text->SetText(about()); }, 1);
            // Asked for again at each build, so after a car is sent its row comes back without the
            // button.
            for (auto& car : OnLine()) Candidate(ui, *car, zone);
        },
        &th);
}
