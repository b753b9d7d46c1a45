// A race of one's own, and the cars for it.
#include <algorithm>
#include <cmath>

#include "Apps/Race/RaceApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Cars/Performance.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Race/Tracks.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Net/Sync/Snapshot.h"
#include "UI/Cars/PerfUi.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

constexpr auto& M = RaceApp::M;

struct Form {  // what the player has typed
    // The seats must be one of Race::Seats, because Create looks the number up there to mark the
    // chosen segment.
    int32_t track = 0, seats = 4;
    int64_t bet = 100'000;
    std::string title;
};
// Kept outside the page, since choosing a track, a sum or the seats rebuilds it from these values.
Game::OfPlayer<Form> form;

// The list of races is expired on an answer so that the new race appears in it.
ServerAction<NRaceRes> creating{[](auto&) { RaceApp::races.Expire(); }};

// The form and the car are read here, before the request goes out; the callback keeps nothing of
// either.
void Send(const Car& car) {
    NRaceReq request{
        .track = form->track, .max = form->seats, .bet = form->bet, .title = Strings::Trim(form->title)};
    request.car = RaceApp::Entry(car);
    // The sum taken is the same bet that stands in the request, so the organiser pays his own
    // stake like the others.
    creating.Pay({.sum = form->bet,
                  .title = "Заезд: ставка организатора",
                  .refund = "Возврат: ставка на заезд",
                  .poor = "Не хватает денег"},
                 "/api/races", request, [](auto&) {
                     Sfx::Win();
                     Phone::I->Toast("Заезд создан — игроки получили приглашение");
                     Game::Save();
                     // The answer can come after the player has gone to another app, whose tabs
                     // must not be switched.
                     if (Phone::CurrentApp() == AppId::Race) Phone::I->SelectTab(0);
                 });
}

// The checks run from cheap to final: the least bet, then the account, then the choice of a car.
// An empty or unreadable stake is kept as 0 and stops at the first. The sum in that message is
// written by hand and must follow Race::LeastBet.
void Begin() {
    if (form->bet < Race::LeastBet) return Phone::I->Toast("Минимальная ставка — 10 000 ₽", true);
    // An empty string means no objection; otherwise it is the reason to show.
    if (auto refused = Game::AccountRefuses(form->bet); !refused.empty())
        return Phone::I->Toast(refused, true);
    RaceApp::PickCar("Ваша машина", [](auto& car) { Send(*car); });
}

void TrackBlock(Ui& ui, int32_t i) {
    const bool selected = form->track == i;
    const Color color = RaceApp::TrackColor(i);
    const auto frame =
        Lux::FramedBlock(ui.Root, M, 76, 18, Lerp(RaceApp::CardTop, color, selected ? 0.12f : 0),
                         RaceApp::CardBottom, selected ? 1 : 0.55f);
    if (selected) {
        // The glow is 160 high in a block of 76, so the face has to clip it.
        frame.face->Add<Mask>();
        U::Place(U::Sprite(frame.face, Art::Glow(), color.WithAlpha(0.22f), "Glow", false), 0, 0.5f, 10, 0,
                 200, 160);
    }
    auto emblem =
        Lux::Emblem(frame.rim, M, RaceApp::TrackIcon(i), 42, selected ? 1 : 0.7f, Lerp(color, White, 0.5f));
    U::Place(emblem, 0, 0.5f, 10, 0, 42, 42);
    auto column = U::New("Texts", frame.rim);
    // The chosen block keeps 44 free on the right for its badge: 24 wide, 12 from the edge and 8
    // to spare.
    Lux::Abs(column, 0, 0, 1, 1, 64, 0, selected ? -44 : -12, 0);
    U::VL(column, 2, 0, 0, 0, 0, Align::MiddleLeft);
    Lux::T(column, Race::TrackOf(i).name, 15, White, Align::MiddleLeft, U::Wt::SemiBold);
    Lux::T(column, Race::TrackOf(i).about, 11, Lux::Dim);
    if (selected) {
        auto badge = Lux::Metal(frame.rim, M, 12, "Chosen");
        U::Place(badge, 1, 0.5f, -12, 0, 24, 24);
        U::Place(U::Sprite(badge, Icons::Get(Ic::Check), Lux::DarkText), 0.5f, 0.5f, 0, 0, 13, 13);
    }
    U::Clickable(frame.rim, [i, refresh = ui.Refresh] {
        form->track = i;
        refresh();
    });
}

// Has two speeds: typed runs at every change and redraws the sums alone, while the whole page is
// rebuilt only when editing ends. A rebuild at each key would replace the field under the player's
// fingers.
void Stake(Ui& ui, std::function<void()> typed) {
    Ui box = RaceApp::Card(ui, 14, 20, 10);
    auto field = box.Input("Сумма, ₽", form->bet > 0 ? std::to_string(form->bet) : "",
                           [typed = std::move(typed)](const std::string& text) {
                               // Text that is no number counts as 0, which the field shows as
                               // empty after a rebuild.
                               form->bet = Strings::ToInt(text).value_or(0);
                               typed();
                           },
                           {.limit = 11, .content = int(InputField::Content::Whole), .icon = Ic::Cash});
    field->HoldsSum();
    field->onEndEdit = [refresh = ui.Refresh](auto&) { refresh(); };  // the buttons below follow
    auto row = box.Row(36, 6, Align::MiddleCenter);
    // A press sets the stake and rebuilds the page, which also moves the solid look to the button
    // that equals it.
    for (const int64_t sum : {50'000, 250'000, 1'000'000, 10'000'000})
        Lux::Button(row, Fmt::Short(sum), M,
                    [sum, refresh = ui.Refresh] {
                        form->bet = sum;
                        refresh();
                    },
                    {.solid = sum == form->bet, .h = 34});
}

// Does nothing while box has no root: Create gives this callback to Stake before the place for the
// sums exists. The old lines are cleared first, so repeated calls don't pile up.
void ShowSums(const Ui& box) {
    if (!box.Root) return;
    U::Clear(box.Root);
    // A stake of 100 000 with 4 seats makes a bank of 400 000, of which 340 000 goes to the winner
    // and 60 000 is the fee. Both parts are rounded down separately: from 400 004 they are 340 003
    // and 60 000, one less than the bank.
    const int64_t bank = form->bet * form->seats, winner = bank * 85 / 100;
    Lux::KV(box, "Банк при полном составе", Fmt::Rub(bank));
    Lux::KV(box, "Победитель получит", Fmt::Rub(winner), RaceApp::Gold);
    Lux::KV(box, "Комиссия организации (15%)", Fmt::Rub(bank * 15 / 100), Lux::Dim);
}

// The fastest first
List<Car> RacingOrder() {
    List<Car> cars;
    // Only the kind is filtered here. Busy or worn cars stay in the list, and CarBlock shows why
    // they can't go.
    std::ranges::copy_if(Game::S->cars, std::back_inserter(cars),
                         [](auto& car) { return Game::M(*car).kind == CarModel::Ordinary; });
    // Stable, so cars with equal ratings keep their order from the garage and don't change places
    // between rebuilds.
    std::ranges::stable_sort(cars, std::greater(),
                             [](auto& car) { return Game::Rating(Game::RacePerf(*car)); });
    return cars;
}

void CarBlock(Ui& ui, const std::shared_ptr<Car>& car, const RaceApp::CarPicked& pick) {
    // Empty means the car may race. Otherwise the block is dimmed, the reason takes the place of
    // the rating, and no click is attached.
    const auto refused = RaceApp::CarCheck(*car);
    const auto frame = Lux::FramedBlock(ui.Root, M, 88, 18, RaceApp::CardTop, RaceApp::CardBottom,
                                        refused.empty() ? 1 : 0.55f);
    auto rim = Lux::Metal(frame.rim, M, 11, "PhotoRim");
    U::Place(rim, 0, 0.5f, 8, 0, 104, 64);
    // The rim is 64 high with 1 left on each side, hence the 62. The picture inside is then
    // stretched to fill the whole opening.
    Ui(U::Stretch(U::New("Photo", rim), 1, 1, 1, 1), ui.T).Photo(car->model, car->color, 62, 10, car.get());
    U::Stretch(rim->object().FindDeep("Photo")->Child(0));
    auto column = U::New("Texts", frame.rim);
    Lux::Abs(column, 0, 0, 1, 1, 122, 0, -10, 0);
    U::VL(column, 2, 0, 0, 0, 0, Align::MiddleLeft);
    const Perf perf = Game::RacePerf(*car);
    const std::string figures = Strings::Fixed(double(perf.hp), 0) + " л.с. · 0–100 " +
                                Race::Seconds(perf.accel, 1) + " · " + Strings::Fixed(double(perf.top), 0) +
                                " км/ч";
    Lux::T(column, Game::CarName(*car), 15, White, Align::MiddleLeft, U::Wt::SemiBold);
    Lux::T(column, figures, 12, Lux::Dim);
    if (refused.empty())
        Lux::T(column, "Рейтинг " + std::to_string(Game::Rating(perf)), 12, RaceApp::Cyan, Align::MiddleLeft,
               U::Wt::SemiBold);
    else
        Lux::T(column, refused, 12, RaceApp::Red, Align::MiddleLeft, U::Wt::SemiBold);
    if (refused.empty())
        U::Clickable(frame.rim, [car, pick, close = ui.Close] {
            close();
            pick(car);
        });
}

// n is the place in the rating, counted from 0. The first car gets a gold box, the first three
// have badges of their own metal, and the test n < 3 also guards the array.
void OwnCar(Ui& ui, const std::shared_ptr<Car>& car, size_t n) {
    const LuxMetal* metals[] = {&LuxMetal::Gold, &LuxMetal::Platinum, &LuxMetal::Copper};
    Ui box = Lux::Box(ui, n == 0 ? LuxMetal::Gold : M, 20, RaceApp::CardTop, RaceApp::CardBottom, 14, 10);
    Ui row = box.In(box.Row(28, 8));
    auto badge = Lux::Metal(row.Root, n < 3 ? *metals[n] : M, 14, "Place");
    U::LE(badge, {.h = 28, .w = 28, .flexW = 0});
    U::Stretch(Lux::T(badge, std::to_string(n + 1), 13, Lux::DarkText, Align::MiddleCenter, U::Wt::Bold));
    row.FlexText(Game::CarName(*car), 16, White, FontStyle::Bold);
    PerfUi::Card(box, *car);
    // The page gets the id and not the car, so nothing in it hangs on the object listed here.
    Lux::WideButton(
        box, "Тюнинг", M,
        [ui, id = car->id] { ui.Push("Тюнинг", [id](Ui& page) { PerfUi::TuningPage(page, id); }); },
        {.icon = Ic::Wrench, .solid = false, .h = 40, .textSize = 14});
}

}  // namespace

// Builds the steps from top to bottom out of the stored form. A choice changes the form and calls
// refresh, so no block has to update another; the sums are the one exception.
void RaceApp::Create(Ui& ui) {
    Lux::Header(ui, "Шаг 1", "Трасса", Cyan);
    for (int32_t i = 0; i < int32_t(Race::Tracks.size()); i++) TrackBlock(ui, i);
    Lux::Header(ui, "Шаг 2", "Ставка с каждого гонщика", Cyan);
    // Starts without a root and is shared with the callback in Stake. It gets its real place near
    // the end of the page, after which typing reaches it.
    auto sums = std::make_shared<Ui>(nullptr, ui.T);  // further down; they follow the stake while it is typed
    Stake(ui, [sums] { ShowSums(*sums); });
    Lux::Header(ui, "Шаг 3", "Мест в заезде: " + std::to_string(form->seats), Cyan);
    std::vector<std::string> seats;
    for (int32_t count : Race::Seats) seats.push_back(std::to_string(count));
    const auto chosen = std::ranges::find(Race::Seats, form->seats) - Race::Seats.begin();
    Lux::Segments(ui, seats, int(chosen), M, [refresh = ui.Refresh](int i) {
        form->seats = Race::Seats[size_t(i)];
        refresh();
    });
    Lux::Header(ui, "Шаг 4", "Название", Cyan, [] { return std::string("необязательно"); });
    // Nothing else on the page depends on the title, so typing it calls no refresh. Send trims it.
    ui.Input("Например: Ночная четверть", form->title, [](const std::string& text) { form->title = text; },
             {.limit = NRaceReq::LongestTitle, .icon = Ic::Text});
    Ui box = Lux::Box(ui, LuxMetal::Gold, 18, U::Hex("#17130B"), CardBottom, 14, 4);
    *sums = box.In(box.Group(4));
    ShowSums(*sums);
    // Disabled while a race is being created, so a second press can't stake twice.
    Lux::WideButton(ui, creating ? "Создаём заезд…" : "Выбрать машину и создать", M, Begin,
                    {.icon = Ic::Flag, .enabled = !creating, .h = 52});
}

void RaceApp::PickCar(const std::string& title, CarPicked pick) {
    NetGame::Snapshot();  // the server lets no car start that it has not heard of
    Phone::I->Sheet(
        title,
        [pick](Ui& ui) {
            // Collected inside the builder, so a rebuilt sheet shows the cars as they are then.
            const auto cars = RacingOrder();
            if (cars.empty())
                return ui.Empty(Ic::Car, "Нет машин", "Купите машину в автосалоне или на ReruDuvoе.");
            ui.Sub("Тюнинг — до входа: машина поедет такой, какой вошла.", 12);
            for (auto& car : cars) CarBlock(ui, car, pick);
        },
        &th);
}

void RaceApp::MyCars(Ui& ui) {
    Lux::T(ui.Root, Lux::Track("Гараж лиги"), 9, Cyan, Align::MiddleLeft,
           U::Wt::SemiBold);  // below the tab's name
    ui.Sub(
        "Ваши машины по гоночному рейтингу. Прокачка — в Гараже: «Тюнинг и характеристики» (нужны станки в "
        "мастерской).");
    const auto cars = RacingOrder();
    if (cars.empty()) return ui.Empty(Ic::Car, "Нет машин", "Купите машину, чтобы гонять.");
    // The index in the sorted list becomes the place on the badge, so the order from RacingOrder
    // must be kept.
    for (size_t i = 0; i < cars.size(); i++) OwnCar(ui, cars[i], i);
    Lux::WideButton(ui, "Мастерская: станки", M,
                    [ui] { ui.Push("Мастерская", [](Ui& page) { PerfUi::Workshop(page); }); },
                    {.icon = Ic::Toolbox, .solid = false, .h = 46});
}

// --- Rules ---

std::string RaceApp::CarCheck(const Car& car) {
    // Gives the first reason that applies, so the order sets what the player reads. Lists from
    // RacingOrder already meet this first condition; it matters for a car that comes from
    // elsewhere.
    if (Game::M(car).kind != CarModel::Ordinary) return "Только легковые";
    if (car.state != CarState::Idle) return "Занята: " + Game::StateName(car);
    // A car exactly at LeastCond still passes.
    return car.cond < Race::LeastCond ? "Слишком убита — почините" : "";
}

// Copies the name, colour and figures as they are now, so later tuning doesn't reach a racer
// already entered. It doesn't ask CarCheck; the caller must have done so.
std::shared_ptr<NRacer> RaceApp::Entry(const Car& car) {
    const Perf perf = Game::RacePerf(car);
    auto racer = std::make_shared<NRacer>();
    racer->car = Game::CarName(car);
    racer->cm = car.cm;
    racer->model = CustomCars::RowTold(car.cm, car.model);
    racer->color = car.color;
    racer->hp = perf.hp, racer->accel = perf.accel, racer->top = perf.top, racer->handling = perf.handling;
    return racer;
}
