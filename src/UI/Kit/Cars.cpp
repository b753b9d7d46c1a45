/*
 * Builds the pieces that show a car on a page: the photo card, the condition as a line or a ring,
 * spec tiles, the progress of a timed job and the number plate laid over a photo. CarCard joins
 * several of them: it makes the photo, pins StatePill on it, adds the title row and leaves the
 * lower part to Condition. Colours of states come from StateColor, those of condition from
 * Data::CondColor. BusyProgress alone goes on working after it returns, through the function it
 * hands to ui.Live.
 */
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "UI/Kit/OneSize.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace Widgets {

void Spec(Ui& ui, std::string_view key, std::string_view value) {
    auto tile = U::Img(ui.Root, ui.T.card, 14, "Spec");
    U::VL(tile, 2, 10, 8, 10, 10, Align::MiddleLeft);
    Ui::Border(tile, 14, 0.06f);
    U::TxtW(tile, key, 11, ui.T.sub, Align::MiddleLeft, U::Wt::Medium)->SetWrap(false);
    auto text = U::TxtW(tile, value, 14, ui.T.text, Align::MiddleLeft, U::Wt::SemiBold);
    OneSize::Share(ui.Root, text, 10, 14);
    U::LE(text, 18);
}

void Condition(Ui& ui, float cond, bool hidden) {
    Ui row = ui.In(ui.Row(-1, 8));
    row.FlexText("Состояние", 14, ui.T.sub);
    // Leaves before the percentage, the colour and the bar are worked out: any of them would give
    // the hidden condition away.
    if (hidden) {
        row.Chip("Скрыто до покупки", U::Hex("#A78BFA"));
        return;
    }
    Color color = Data::CondColor(cond);
    // Rounded to the nearest whole, by default with halves to the even one: 72.5 is written as 72.
    // The bar below takes the unrounded value, here 0.725.
    auto percent = std::to_string(static_cast<int>(std::nearbyint(cond)));
    row.Chip(Data::CondState(cond) + " · " + percent + "%", color);
    ui.Bar(cond / 100, color, 6);
}

void ConditionRing(Ui& row, float cond, float size, int text) {
    auto ring = row.Ring(cond / 100, Data::CondColor(cond), size);
    U::Stretch(
        U::TxtW(ring->object().Parent(), Fmt::Pct(cond), text, row.T.text, Align::MiddleCenter, U::Wt::Bold));
}

// What the car is doing, in the corner of its photo.
static void StatePill(ObjectArg photo, const Car& car, const Theme& theme) {
    auto pill = U::Img(photo, Black.WithAlpha(0.55f), 11, "State");
    U::Place(pill, 0, 1, 10, -10, 0, 24);
    U::HL(pill, 6, 9, 10);
    pill->object().Add<SizeFitter>()->SetFit(true, false);
    U::LE(U::Img(pill, StateColor(car, theme), 4, "Dot"), 8, 8, 0);
    U::TxtW(pill, Game::StateShort(car), 12, White, Align::MiddleLeft, U::Wt::Medium);
}

void CarCard(Ui& ui, const Car& car, Action onClick, bool showValue) {
    const CarModel& model = Game::M(car);
    Ui card = ui.In(ui.Card(10));
    auto photo = card.Photo(car.model, car.color, 168, 14, &car);
    // The pill goes on the parent of the photo's object, beside the picture and not inside it.
    StatePill(photo->object().Parent(), car, ui.T);

    Ui row = card.In(card.Row());
    row.TwoLine(
        model.name,
        std::to_string(car.year) + " · " + Fmt::Km(car.mileage) + " · " + std::to_string(model.hp) + " л.с.",
        17);
    if (showValue) {
        auto value = U::New("V", row.Root);
        U::VL(value, 0);
        // No share of the spare width for the price, so the names on the left get it.
        U::LE(value, {.flexW = 0});
        U::TxtW(value, Fmt::Short(Game::Value(car)), 17, ui.T.text, Align::MiddleRight, U::Wt::Bold);
        U::TxtW(value, "рынок", 11, ui.T.sub2, Align::MiddleRight, U::Wt::Medium);
    }
    Condition(card, car.cond);
    if (onClick) U::Pressable(card.Root, std::move(onClick), 0.98f);
}

Color StateColor(const Car& car, const Theme&) {
    // Work and Sto share one colour. A state without a case of its own falls to the grey at the
    // end, so a new one needs a case here to stand out.
    switch (car.state) {
        case CarState::Work:
        case CarState::Sto:
            return U::Hex("#F59E0B");
        case CarState::Rent:
            return U::Hex("#3B82F6");
        case CarState::Taxi:
            return U::Hex("#FACC15");
        case CarState::Listed:
            return U::Hex("#22C55E");
        case CarState::Transit:
            return U::Hex("#A78BFA");
        case CarState::Line:
            return U::Hex("#38BDF8");
        default:
            return U::Hex("#9CA3AF");
    }
}

void BusyProgress(Ui& ui, double start, double end, std::string label) {
    auto text = ui.Label("", 13, ui.T.sub);
    auto bar = ui.Bar(0, ui.T.accent, 6);
    // Captured by value, because the function runs long after the arguments are gone. With start
    // 100, end 160 and now 115 the bar stands at 15 / 60 = 0.25 and 45 are left. The divisor is at
    // least 1, so equal start and end don't divide by zero.
    auto show = [=] {
        double now = Game::Now();
        Ui::SetBar(bar, static_cast<float>((now - start) / std::max(1.0, end - start)));
        text->SetText(label + " · осталось " + Fmt::Timer(end - now));
    };
    show();  // a page that is rebuilt must not blink
    ui.Live(show);
}

void CornerPlate(ObjectArg photo, std::string_view num, std::string_view reg, float photoH, int kind) {
    if (num.empty() || photoH < 90) return;
    // Sizes follow the photo within limits: a height of 168 gives a plate 87.4 wide with a margin
    // of 8.4, while a height of 100 would give 52 and 5 and is raised to 62 and 7.
    float w = std::clamp(photoH * 0.52f, 62.0f, 128.0f), margin = std::clamp(photoH * 0.05f, 7.0f, 12.0f);
    auto corner = U::Place(U::New("CornerPlate", photo), 0, 0, margin, margin, w, w * MetalPlate::Ratio);
    MetalPlate::Build(corner, num, reg, w, photoH >= 150, kind);
}

std::optional<Car> PlateCar(const std::string& plate) {
    const auto parts = Strings::Split(Strings::Trim(plate), " ");
    // Needs a number of at least 6 and a region after a space, otherwise there is no car. Parts
    // after the second are ignored, and fields not set below keep their defaults.
    if (parts.size() < 2 || Strings::Length(parts[0]) < 6) return {};
    Car car;
    car.registered = true;
    car.plateNum = parts[0];
    car.plateReg = parts[1];
    return car;
}

}  // namespace Widgets
