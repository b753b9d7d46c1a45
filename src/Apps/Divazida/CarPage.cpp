// Cars for a dearer one.
#include <algorithm>

#include "Apps/Divazida/Pages.h"
#include "Apps/Divazida/Spinning.h"
#include "Apps/Divazida/WheelView.h"
#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/ScrollKeep.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;
using namespace WheelView;

namespace Spinning {
namespace {

// What one tile shows, for the player's cars and for targets alike. A negative chance means no
// chance line and an empty tag means no badge; own cars leave both unset. `photo` has no default,
// so a caller must give its height.
struct Pick {
    int32_t model, color;
    std::string name;
    int64_t value;
    bool selected;
    std::string tag;
    float chance = -1;  // none
    float photo;
};

// The bar is full at 0.8, not at 1: a chance of 0.4 fills half and anything from 0.8 up fills it
// all. The lower clamp keeps a sliver of 3% visible for tiny chances.
void ChanceLine(ObjectArg tile, float chance) {
    constexpr float Most = 0.8f;
    const Color color = ChanceColor(chance);
    U::BottomStrip(U::TxtW(tile, Fmt::Share(chance, 1), 12, color, Align::MiddleLeft, U::Wt::Bold), 14, 16,
                   12, 12);
    auto track = U::Img(tile, White.WithAlpha(0.08f), 1.5f, "Track");
    U::BottomStrip(track, 8, 3, 12, 12);
    auto fill = U::Img(track, color, 1.5f, "Fill");
    // The share is set as the right anchor with zero offsets, so the fill follows the width of the
    // track without its size being known here.
    fill->object().rect.SetAnchors({0, 0}, {std::clamp(chance / Most, 0.03f, 1.0f), 1});
    fill->object().rect.SetOffsets({0, 0}, {0, 0});
}

Ref<Image> PickTile(ObjectArg parent, const Pick& pick, Action tap) {
    const Color accent = TierColor(pick.model), ground = U::Hex("#1A120C");
    auto tile = U::Img(parent, pick.selected ? accent : ground.WithAlpha(0.9f), 18, "Pick");
    // The tile itself is in the accent colour, and this darker panel inset by 2 on each side
    // leaves a thin accent frame. Tiles that are not selected get an ordinary faint border.
    if (pick.selected)
        U::Stretch(U::Img(tile, Lerp(ground, accent, 0.14f), 16, "Bg"), 2, 2, 2, 2);
    else
        Ui::Border(tile, 18, 0.08f);
    auto holder = U::TopStrip(U::New("Photo", tile), 6, pick.photo, 6, 6);
    U::VL(holder, 0);
    Ui(holder, Theme::Default()).Photo(pick.model, pick.color, pick.photo, 13);
    if (!pick.tag.empty()) {
        auto tag = U::Img(tile, accent, 8, "Tag");
        auto text = U::TxtW(tag, pick.tag, 9, pick.tag == "РЕДКАЯ" ? U::Hex("#3B2A00") : White,
                            Align::MiddleCenter, U::Wt::Bold);
        U::Stretch(text);
        // The badge is as wide as its text plus 12, so the text has to exist before the badge can
        // be placed.
        U::Place(tag, 0, 1, 12, -12, text->PreferredWidth() + 12, 18);
    }
    if (pick.selected) {
        auto mark = U::Img(tile, accent, 12, "Mark");
        U::Place(mark, 1, 1, -12, -12, 24, 24);
        U::Stretch(U::Sprite(mark, Icons::Get(Ic::Check), U::Hex("#1A0C02")), 5, 5, 5, 5);
    }
    // Height kept free under the price. The chance text takes 14 to 30 from the bottom, so the
    // price starts at 32, or at 10 without it. The name sits 22 above the price, which is 21 high,
    // so they do not touch.
    const float below = pick.chance >= 0 ? 32.0f : 10.0f;
    auto name =
        Ellipsis::TightLine(tile, Strings::Literal(pick.name), 13, White.WithAlpha(0.9f), U::Wt::SemiBold);
    U::BottomStrip(name, below + 22, 18, 12, 12);
    U::BottomStrip(U::TxtW(tile, Fmt::Short(pick.value), 16, pick.selected ? accent : White,
                           Align::MiddleLeft, U::Wt::Bold),
                   below, 21, 12, 12);
    if (pick.chance >= 0) ChanceLine(tile, pick.chance);
    U::Pressable(tile, std::move(tap), 0.97f);
    return tile;
}

// The first tap replaces what was chosen by itself; then each adds a car or takes it away.
void Toggle(int32_t id) {
    // `picked` tells the page's own choice from the player's. With 7 preselected, a tap on 9 gives
    // {9}, a tap on 4 gives {9, 4}, a tap on 9 leaves {4}, and another on 4 changes nothing, since
    // the last car cannot be removed.
    auto& cars = choice->cars;
    // exchange sets the flag and returns its old value in one step, so this branch is taken once
    // for as long as the flag stays set.
    if (!std::exchange(choice->picked, true))
        cars = {id};
    else if (std::ranges::count(cars, id))
        cars.size() > 1 ? static_cast<void>(std::erase(cars, id)) : void();
    else if (cars.size() < Game::MostSpinCars)
        cars.push_back(id);
    else
        Phone::I->Toast("Не больше " + std::to_string(Game::MostSpinCars) + " машин в одной ставке", true);
    Phone::I->RefreshNow();
}

// The heading counts the cars in the stake, while the marks on the tiles follow choice->cars, the
// list that Toggle edits.
void OwnCars(Ui& ui, const List<Car>& eligible, const CarStake& stake) {
    const auto count = std::to_string(stake.cars.size());
    ui.Section(stake.cars.size() == 1 ? "Ваша машина" : "Ваши машины · " + count);
    ui.Sub("Можно поставить сразу несколько машин (до " + std::to_string(Game::MostSpinCars) +
               ") — их стоимость сложится в одну ставку. Нажмите на машину, чтобы добавить или убрать её.",
           12);
    auto strip = ui.Carousel(166, 10);
    for (auto& car : eligible) {
        const Pick pick{.model = car->model,
                        .color = car->color,
                        .name = Game::CarName(*car),
                        .value = Game::UpgValue(*car),
                        .selected = std::ranges::count(choice->cars, car->id) > 0,
                        .photo = 86};
        // The tap carries the car's id and not the car, as the choice is kept by id.
        U::LE(PickTile(strip, pick, [id = car->id] { Toggle(id); }),
              {.h = 162, .w = 172, .flexW = 0, .minW = 172});
    }
}

void TopUp(Ui& ui, const CarStake& stake) {
    ui.Section("Доплата деньгами");
    // choice->top holds the position of the segment, not a percentage, so reordering or inserting
    // labels changes what a stored choice means.
    ui.Segments({"Без", "+10%", "+25%", "+50%"}, static_cast<int>(choice->top),
                [refresh = ui.Refresh](int picked) {
                    choice->top = static_cast<size_t>(picked);
                    refresh();
                });
    ui.Sub(Strings::Literal("Ставка: " + Game::StakeName(stake.cars) + " (" + Fmt::Short(stake.value) + ")" +
                            (stake.top >= 1 ? " + " + Fmt::Short(stake.top) + " со счёта" : "") + " = " +
                            Fmt::Short(stake.Total())),
           12);
    ui.Sub(
        "Divazida оценивает машину по рынку: модель, год, состояние и ПТС — без тюнинга, доп. оборудования и "
        "надбавки региона. Сервер крутит ровно с тем шансом, что на колесе.",
        11);
}

// Gives each model a fixed colour, so a target looks the same on its tile and beside the wheel and
// does not change on redraw. With 12 colours, model 7 would get 35 % 12 = 11. The model must not
// be negative, or the index would be too.
int32_t ColorOf(int32_t model) { return model * 5 % static_cast<int32_t>(Art::CarColorHex.size()); }

// Needs a chosen target and at least one car in the stake. The first car lends its picture to the
// whole stake, while the name and the total cover all of it.
void Aim(Ui& ui, const CarStake& stake) {
    Card(ui, CarChance(stake),
         CarSide("СТАВКА", stake.cars[0]->model, stake.cars[0]->color, stake.Total(),
                 Game::StakeName(stake.cars) + (stake.top >= 1 ? " + " + Fmt::Short(stake.top) : "")),
         TargetSide(stake.target, ColorOf(stake.target)));
    if (Game::AdvertCounts(stake.Total()))
        AdOffer(ui, Game::CarChance(stake.value, stake.top, Game::TargetValue(stake.target), false));
    GoButton(ui, WhyNoCarSpin(stake), "Апгрейд до " + Data::At(Data::Cars(), stake.target).name,
             [stake] { AskSpinCars(stake); });
}

void Targets(Ui& ui, const CarStake& stake, const std::vector<int32_t>& targets) {
    const auto title = "Цель · " + std::to_string(targets.size());
    // -1 stands for no target, and the wheel is drawn only for targets from 0 up. The reset link
    // is offered only while there is something to reset.
    const Action reset = [refresh = ui.Refresh] {
        choice->target = -1;
        refresh();
    };
    stake.target >= 0 ? ui.Section(title, "Сбросить", reset) : ui.Section(title);
    if (targets.empty()) {
        ui.Sub("Для такой ставки нет машин дороже. Добавьте доплату или выберите другую машину.");
        return;
    }
    auto grid = ui.Grid(2, 204);
    for (const int32_t target : targets) {
        const int64_t value = Game::TargetValue(target);
        PickTile(grid,
                 {.model = target,
                  .color = ColorOf(target),
                  .name = Data::At(Data::Cars(), target).name,
                  .value = value,
                  .selected = stake.target == target,
                  .tag = TagOf(target),
                  .chance = Game::CarChance(stake.value, stake.top, value, false),
                  .photo = 104},
                 [target, refresh = ui.Refresh, page = ui.Root] {
                     choice->target = target;
                     // Refresh comes before the search so that it looks through the page redrawn
                     // for the new target. If "Versus" is not found there, the page stays where it
                     // is.
                     refresh();
                     if (auto wheel = page->FindDeep("Versus")) ScrollKeep::To(page, wheel);
                 });
    }
    // Stores the new list and compares the old one with it. The tiles are animated in only when
    // the offer has changed; choosing a target redraws the same list and does not replay the
    // effect.
    if (std::exchange(choice->offered, targets) != targets) Ui::Stagger(grid, 0.02f);
}

}  // namespace

// The order matters: the stake fixes the total, the total fixes the targets, and only then can the
// remembered target be checked and the wheel drawn.
void CarPage(Ui& ui) {
    Balance(ui);
    const auto eligible = Game::SpinCars();
    if (eligible.empty())
        return ui.Empty(
            Ic::Car, "Нет подходящих машин",
            "Нужна свободная машина: не в работе, не в аренде, не на продаже и не в залоге. Gold-машины "
            "и новые от дилеров не участвуют, машины из «Коллекции» здесь не показываются.");
    auto stake = StakedCars(eligible);
    // There are eligible cars at this point, so an empty stake is shown as a spin in progress and
    // not as a lack of cars. Returning here also protects Aim, which reads the first car.
    if (stake.cars.empty()) return NetUi::Loading(ui, "Колесо крутится…");  // they are on the wheel
    OwnCars(ui, eligible, stake);
    TopUp(ui, stake);
    const auto targets = Game::SpinTargets(stake.Total());
    // A change of cars or top-up changes the list. A target no longer in it is forgotten before it
    // is copied to the stake, or the wheel would aim at a car that is not offered.
    if (!std::ranges::count(targets, choice->target)) choice->target = -1;
    stake.target = choice->target;
    if (stake.target >= 0) Aim(ui, stake);
    Targets(ui, stake, targets);
}

}  // namespace Spinning
