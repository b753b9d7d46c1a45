/*
 * Builds the result card unseen and brings it in when Present is called. Build judges the find
 * first, because the colour, rarity and sums of the verdict shape the parts that follow. It keeps
 * references to the car, the two smoke layers around it and the price, which Present then
 * animates. Until that call the card is transparent and lets touches through, so what lies beneath
 * it can still be used.
 */
#include "UI/Reveal/Card.h"

#include <array>
#include <cmath>
#include <numbers>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "UI/Motion/Ease.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Reveal/CarPicture.h"
#include "UI/Reveal/RevealStage.h"

using namespace Engine;

namespace {

// Height is the card's 430, a gap of 14 and the buttons, which reach 110 up from the bottom.
constexpr float Width = 344, Height = 554, Inset = 20, Inside = Width - 2 * Inset;
constexpr Color Paper = U::Hex("#1C1C1E"), Faint = U::Hex("#8E8E93");
constexpr std::array<std::string_view, 4> Classes{"Эконом", "Комфорт", "Бизнес", "Премиум"};

// Places are told from the card's upper corners, y downwards.
Ref<Text> Line(ObjectArg card, std::string_view text, int size, Color color, U::Wt weight, float y,
               float height, bool right = false) {
    auto line = U::TxtW(card, text, size, color, right ? Align::MiddleRight : Align::MiddleLeft, weight);
    // Without wrapping, the preferred width is that of the whole text on one line, which the
    // fitting below relies on.
    line->SetWrap(false);
    const float side = right ? 1 : 0;
    U::Place(line, side, 1, right ? -Inset : Inset, -y, Inside, height);
    return line;
}

// Only ever makes a text smaller: size 32 at a width of 320 becomes 20 in a room of 200. The cast
// rounds down, so the size is not rounded up past the room.
void ShrinkToFit(Ref<Text> line, float room) {
    const float width = line->PreferredWidth();
    if (width > room) line->SetSize(static_cast<int>(static_cast<float>(line->Style().size) * room / width));
}

// A small round-ended label as wide as its text.
struct Tag {
    std::string text;
    int size;
    U::Wt weight;
    Color color, back;
    float height;
    MaybeIcon icon = {};
    Color iconColor = White;
};

ObjectRef Add(ObjectArg parent, const Tag& tag) {
    constexpr float icon = 14;
    auto label = U::Img(parent, tag.back, tag.height / 2, "Tag");
    auto text = U::TxtW(label, tag.text, tag.size, tag.color, Align::MiddleLeft, tag.weight);
    text->SetWrap(false);
    // With an icon in a tag 28 high, the edge is 10 and the text starts at 29; without one it
    // starts at 11. A text 60 wide thus makes a tag of 100 or 82. Rounding up leaves room for a
    // fraction of a unit.
    const float width = std::ceil(text->PreferredWidth()), edge = tag.icon ? (tag.height - 8) / 2 : 11;
    const float left = tag.icon ? edge + icon + 5 : edge;
    U::Place(text, 0, 0.5f, left, 0, width, tag.height);
    if (tag.icon)
        U::Place(U::Sprite(label, Icons::Get(*tag.icon), tag.iconColor), 0, 0.5f, edge, 0, icon, icon);
    label->object().rect.SetSizeDelta({left + width + 11, tag.height});
    return &label->object();
}

// `side` is 0 for the left corner and 1 for the right, and `x` counts inwards from either. The
// object must have its size already, since it is passed on unchanged.
void PutInCorner(ObjectRef object, float side, float x, float y) {
    const Vec2 size = object->rect.SizeDelta();
    U::Place(object, side, 1, side > 0 ? -x : x, -y, size.x, size.y);
}

ObjectRef Glow(ObjectArg parent, std::string_view name, Color color, float anchorY, Vec2 place, Vec2 size) {
    return U::Place(U::Sprite(parent, Art::Glow(), color, name, false), 0.5f, anchorY, place.x, place.y,
                    size.x, size.y);
}

void Breathe(ObjectRef object, float speed, float amount) {
    auto pulse = object->Add<Pulse>();
    pulse->speed = speed;
    pulse->amount = amount;
}

}  // namespace

// Building -------------------------------------------------------------------------------------------------

Ref<RevealCard> RevealCard::Build(ObjectArg parent, const BoxReveal::Found& found, float height,
                                  float bottom) {
    auto result = U::Stretch(U::New("Result", parent))->Add<RevealCard>();
    result->verdict_ = BoxReveal::Judge(found);
    result->shown_ = result->object().Add<Group>();
    result->shown_->SetAlpha(0);
    result->shown_->SetBlocksTouches(false);
    // A height of 554 or more gives full size, 443 gives about 0.8. Below about 399 it stays at
    // 0.72, so that the texts remain readable.
    result->scale_ = std::clamp(height / Height, 0.72f, 1.0f);
    result->bottom_ = bottom;
    result->group_ = U::Place(U::New("Group", result), 0.5f, 0, 0, bottom, Width, Height);
    result->group_->rect.SetScale(result->scale_);

    const Color color = result->verdict_.Its().color;
    // Made before the card, so that it shines out from behind it.
    Breathe(Glow(result->group_, "Halo", color.WithAlpha(0.45f), 1, {0, 60}, {504, 550}), 0.7f, 0.05f);
    auto card = U::Img(result->group_, Paper, 30, "Card");
    U::Place(card, 0.5f, 1, 0, 0, Width, 430);
    // Cuts the hero's square corners to the round shape of the card. The border comes after the
    // contents, to lie over them.
    card->object().Add<Mask>();
    result->BuildHero(card, found);
    result->BuildFacts(card, found);
    result->BuildPrice(card, found);
    Ui::Border(card, 30, 0.12f);
    result->BuildButtons();
    return result;
}

// What is made later lies further in front: rays, spot, smoke, car, more smoke, the sweep of light
// and the labels. Each fade covers only what was made before it, so the tall one does not dim the
// car.
void RevealCard::BuildHero(ObjectArg card, const BoxReveal::Found& found) {
    const auto& [name, color] = verdict_.Its();
    auto hero = U::TopStrip(U::New("Hero", card), 0, 232);
    hero->Add<RectClip>();
    U::Stretch(U::Sprite(hero, Art::Gradient(Lerp(color, Black, 0.45f), Paper), {}, "Back", false));
    RevealRays(hero, 8, {34, 620}, Lerp(color, White, 0.4f).WithAlpha(0.22f), 9);
    const auto fade = [&](float height) {  // of the lights, so that they do not end at an edge
        U::BottomStrip(U::Sprite(hero, Art::Gradient(Paper.WithAlpha(0), Paper), {}, "Fade", false), 0,
                       height);
    };
    fade(70);
    Breathe(Glow(hero, "Spot", color.WithAlpha(0.85f), 0, {0, 6}, {330, 110}), 1.1f, 0.07f);
    behindCar_ = U::Stretch(U::New("BehindCar", hero));
    car_ = CarPicture(hero, *found.car, {300, 172});
    // CarPicture has set the size but no place, so the size is read back and passed on.
    const Vec2 size = car_->object().rect.SizeDelta();
    U::Place(car_, 0.5f, 0, 0, 24, size.x, size.y);
    beforeCar_ = U::Stretch(U::New("BeforeCar", hero));
    LightSweep::Add(hero);
    fade(24);  // up to the car

    auto badge =
        Add(hero, {std::string(name), 12, U::Wt::Bold, White, Black.WithAlpha(0.35f), 28, Ic::Star, color});
    Ui::Border(badge, 14, 0.25f);
    PutInCorner(badge, 0, 14, 14);
    const auto& origin = Data::At(Game::BoxOrigins(), found.origin);
    PutInCorner(Add(hero, {origin + " · " + found.boxNo, 11, U::Wt::SemiBold, White.WithAlpha(0.85f),
                           Black.WithAlpha(0.35f), 28}),
                1, 14, 14);
}

void RevealCard::BuildFacts(ObjectArg card, const BoxReveal::Found& found) {
    const Car& car = *found.car;
    const CarModel& model = Data::At(Data::Cars(), car.model);
    auto name = Line(card, model.name, 24, White, U::Wt::Bold, 246, 30);
    // A long name first drops to 19, and is shrunk further only if that is still too wide.
    if (name->PreferredWidth() > Inside) name->SetSize(19);
    ShrinkToFit(name, Inside);
    const auto cls = Classes[static_cast<size_t>(std::clamp(model.cls, 0, 3))];
    Line(card, std::to_string(car.year) + " год · " + std::string(cls) + " · " + Fmt::Km(car.mileage), 13,
         Faint, U::Wt::Regular, 276, 18);

    float x = Inset;
    const auto& title = Data::At(Game::PtsNames(), std::clamp(car.pts, 0, 3));
    for (const auto& [icon, text] : {std::pair{Ic::Gauge, std::to_string(model.hp) + " л.с."},
                                     {Ic::Wrench, Fmt::Pct(car.cond)},
                                     {Ic::Doc, "ПТС: " + Strings::Lower(title)}}) {
        auto fact =
            Add(card, {text, 12, U::Wt::Medium, White, U::Hex("#2C2C2E"), 26, icon, verdict_.Its().color});
        PutInCorner(fact, 0, x, 304);
        // The next label starts 5 units after this one, whose width is known only once its text
        // has been measured.
        x += fact->rect.SizeDelta().x + 5;
    }
}

void RevealCard::BuildPrice(ObjectArg card, const BoxReveal::Found& found) {
    U::Place(U::Img(card, White.WithAlpha(0.08f), 0, "Line"), 0.5f, 1, 0, -344, Inside, 1);
    Line(card, "Рыночная стоимость", 12, Faint, U::Wt::Regular, 356, 16);
    Line(card, "Оплачено " + Fmt::Rub(found.paid), 12, Faint, U::Wt::Regular, 356, 16, true);

    // A profit of zero counts as a gain and is shown with a plus. The sign is written separately,
    // hence the absolute value.
    const bool loss = verdict_.profit < 0;
    const Color color = U::Hex(loss ? "#FF453A" : "#30D158");
    // Built before the price, because its width decides how much room the price has: a label 80
    // wide leaves 304 - 80 - 8 = 216.
    auto profit = Add(card, {(loss ? "−" : "+") + Fmt::Short(std::abs(verdict_.profit)), 14, U::Wt::Bold,
                             color, color.WithAlpha(0.16f), 26});
    PutInCorner(profit, 1, Inset, 381);

    // As large as the whole sum leaves room for, from the first figure on.
    price_ = Line(card, Fmt::Rub(verdict_.value), 32, White, U::Wt::Bold, 374, 40);
    ShrinkToFit(price_, Inside - profit->rect.SizeDelta().x - 8);
    // The size was fitted to the final sum and stays, so the figures do not change size while they
    // count up.
    price_->SetText(Fmt::Rub(0));
}

void RevealCard::BuildButtons() {
    const auto button = [&](std::string_view name, Color back, float y, float height, std::string_view label,
                            int size, U::Wt weight, Color color, Action then) {
        auto image = U::Img(group_, back, 16, name);
        U::Place(image, 0.5f, 0, 0, y, Width, height);
        U::Stretch(U::TxtW(image, label, size, color, Align::MiddleCenter, weight));
        U::Clickable(image, [then] {
            // The show goes first, so that the app is not opened beneath it.
            BoxReveal::Close();
            if (then) then();
        });
    };
    const int32_t rarity = verdict_.rarity;
    // Rarity 0 and 1 get a blue button, 2 and 3 one in the colour of the verdict. For 3 the text
    // on it is dark.
    button("Garage", rarity > 1 ? verdict_.Its().color : U::Hex("#0A84FF"), 58, 52, "Забрать в гараж", 17,
           U::Wt::SemiBold, rarity == 3 ? Paper : White, [] { Phone::I->OpenApp(AppId::Garage); });
    // It has no action of its own: closing the show uncovers what was open before.
    button("More", White.WithAlpha(0.12f), 0, 48, "Ещё контейнеры", 16, U::Wt::Medium, White, {});
}

// Showing --------------------------------------------------------------------------------------------------

void RevealCard::Present() {
    // The buttons react from the first moment, while the card is still fading in.
    shown_->SetBlocksTouches(true);
    Play(0.55f, [this](float t) {
        shown_->SetAlpha(Clamp01(1.6f * t));
        // OutBack goes a little past 1 before it settles, so the card briefly grows beyond its
        // final scale while it rises the last 60 units.
        group_->rect.SetScale(scale_ * (0.86f + 0.14f * Ease::OutBack(t, 1.1f)));
        group_->rect.SetPosition({0, bottom_ - 60 * (1 - Ease::OutCubic(t))});
    });
    Play(0.9f, [this](float t) {
        // Comes in from 260 to the left with a hop of 4 units halfway. The 24 must match the
        // height given in BuildHero, or the car would jump when this starts.
        car_->object().rect.SetPosition(
            {-260 * (1 - Ease::OutCubic(t)), 24 + 4 * std::sin(std::numbers::pi_v<float> * t)});
        // Opaque after a third of the time. As soon as the alpha leaves 0, CarPicture no longer
        // swaps the drawing for a late photo.
        car_->SetColor(White.WithAlpha(Clamp01(3 * t)));
    });
    const Color color = verdict_.Its().color, smoke = Lerp(White, color, 0.25f);
    Smoke::Add(behindCar_, smoke, 0.65f, 0.3f);
    Smoke::Add(beforeCar_, smoke, 0.35f, 0.16f);
    const auto count = [this](float t) {
        price_->SetText(
            Fmt::Rub(static_cast<int64_t>(Ease::OutCubic(t) * static_cast<double>(verdict_.value))));
    };
    Play(1.3f, count, [this, color] {
        // Writes the exact sum, whatever the last step of the count has shown.
        price_->SetText(Fmt::Rub(verdict_.value));
        price_->object().GetOrAdd<Flash>()->Go(color);
    });
}
