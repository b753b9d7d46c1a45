// What the bank's cards look like: whole, and small in a row.
#include <algorithm>
#include <array>
#include <cmath>

#include "Apps/Bank/BankApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Kit/VGradient.h"
#include "UI/Lux/LuxEffects.h"

using namespace Engine;

namespace {

// One look per kind of card: the name it goes by on the pages, and the two ends of the gradient on
// its face.
struct Product {
    std::string name;
    Color top, bottom;
};
// By BankCard::type. The rules open no other.
const Product& ProductOf(int32_t type) {
    // Built at the first call and kept for the whole run, so the references handed out, CardName's
    // among them, stay valid. A card's type is its place in this table: moving a row would rename
    // and repaint the cards.
    static const std::array<Product, 3> products{{
        {"VareVizir", U::Hex("#2BC468"), U::Hex("#0A7A3B")},
        {"Кредитная VareVizir", U::Hex("#3A3E44"), U::Hex("#111316")},
        {"VevoRadevar", U::Hex("#2E2A24"), U::Hex("#0A0908")},
    }};
    // The clamp has to come before the cast, since -1 as size_t would be a huge index. Type -1
    // gets the first look and 7 the last.
    return products[static_cast<size_t>(std::clamp(type, 0, 2))];
}

// The common ground of BigCard and MiniCard, so a change of colours in the table reaches both.
Ref<Image> Blank(ObjectArg parent, const BankCard& card, float radius) {
    auto face = U::Img(parent, White, radius, "BankCard");
    VGradient::On(face, ProductOf(card.type).top, ProductOf(card.type).bottom);
    return face;
}

// A whole card. Its measures are those of a card 190 high, times s.
class Face {
  public:
    // Builds the whole card at once. A card 200 high gets s_ = 200 / 190, about 1.053, so a
    // measure of 28 comes out as 29.5.
    Face(ObjectArg parent, const BankCard& card, float w, float h)
        : card_(card),
          premium_(card.type == BankCard::Premium),
          w_(w),
          h_(h),
          s_(h / 190),
          face_(Blank(parent, card, 20)) {
        U::LE(face_, {.h = h, .w = w, .flexW = 0});
        // The ornament's circles reach far past the edges, and the mask cuts them to the rounded
        // face.
        face_->object().Add<Mask>();
        Ornament();
        TopLine();
        Chip();
        BottomLines();
    }
    // Face is just a builder: BigCard takes this from a temporary that is gone a moment later, so
    // nothing on the screen may hold on to the Face itself.
    ObjectRef Object() const { return &face_->object(); }

  private:
    // corner and top pick the corner by 0 or 1: {1, 1} is the top right one. Place and size are
    // final here, not multiplied by s_ as they are in Print.
    void Spot(SpritePtr sprite, Color c, float corner, float top, Vec2 place, Vec2 size) {
        U::Place(U::Sprite(face_, std::move(sprite), c, "Spot", false), corner, top, place.x, place.y, size.x,
                 size.y);
    }
    void Ornament() {
        const Color ring = premium_ ? BankApp::Gold.WithAlpha(0.22f) : White.WithAlpha(0.1f);
        auto light = [&](float onPremium, float usual) {
            return White.WithAlpha(premium_ ? onPremium : usual);
        };
        // On a card 200 high this circle is 340 across and moved 110 right and 120 up from the top
        // right corner, so a part of it shows as an arc.
        Spot(Art::Circle(), light(0.035f, 0.07f), 1, 1, {0.55f * h_, 0.6f * h_}, {1.7f * h_, 1.7f * h_});
        Spot(Art::Circle(), light(0.03f, 0.05f), 1, 1, {0.25f * h_, 0.15f * h_}, {1.15f * h_, 1.15f * h_});
        Spot(Art::CircleBorder(), ring, 0, 0, {-0.45f * h_, -0.55f * h_}, {1.3f * h_, 1.3f * h_});
        Spot(Art::Glow(), light(0.06f, 0.16f), 0, 1, {-0.25f * w_, 0.35f * h_}, {0.9f * w_, 0.9f * h_});
        if (premium_)
            U::Stretch(U::Sprite(face_, Art::Guilloche(7), BankApp::Gold.WithAlpha(0.07f), "Pattern", false));
        Ui::Border(face_, 20, premium_ ? 0.32f : 0.14f);

        auto shine = U::New("Shine", face_);
        U::Stretch(shine);
        auto sweep = shine->Add<LuxShine>();
        // Type 0 has period 6 and no delay, type 2 has period 8 and delay 1.6, so cards shown
        // together do not shine in step.
        sweep->period = static_cast<float>(card_.type) + 6;  // each card in its own time
        sweep->delay = static_cast<float>(card_.type) * 0.8f;
    }

    // A text in a box; x and y lead from the given corner.
    void Print(std::string_view text, float size, Color c, U::Wt weight, bool right, float top, Vec2 place,
               Vec2 box) {
        // Rounded to a whole size after scaling: 15 on a card 200 high is 15.8, so 16.
        const auto px = static_cast<int>(std::nearbyint(size * s_));
        auto print = U::TxtW(face_, text, px, c, right ? Align::MiddleRight : Align::MiddleLeft, weight);
        print->SetWrap(false);
        // box.x is taken as it is, while the place and box.y are scaled here. Callers therefore
        // scale the width themselves, which lets TopLine reckon it from w_.
        U::Place(print, right ? 1 : 0, top, place.x * s_, place.y * s_, box.x, box.y * s_);
    }
    Color Ink() const { return premium_ ? BankApp::Gold : White; }

    void TopLine() {
        U::Place(U::Sprite(face_, Art::AppIcon(AppId::Bank), {}, "Logo"), 0, 1, 18 * s_, -16 * s_, 28 * s_,
                 28 * s_);
        Print(BankApp::CardName(card_.type), 15, Ink(), U::Wt::SemiBold, false, 1, {54, -16},
              {w_ - 110 * s_, 28});
        // A rich player's credit card carries both marks, one above the other.
        const bool credit = card_.type == BankCard::Credit, rich = BankApp::Premium() && !premium_;
        // With both marks the upper one stands at -9 and the lower at -23. A single mark keeps
        // -16, level with the name.
        const float apart = credit && rich ? 7 : 0;
        if (credit)
            Print("кредитная", 11, BankApp::Plus, U::Wt::Medium, true, 1, {-18, -16 + apart}, {100 * s_, 28});
        if (rich && !credit) {  // gold on green would be hard to read
            auto plate = U::Img(face_, Black.WithAlpha(0.5f), 9 * s_, "Plate");
            // The plate runs from 21 to 39 below the top edge and the text's box from 16 to 44, so
            // both have their middle at 30. Move one and the other must follow.
            U::Place(plate, 1, 1, -11 * s_, -21 * s_, 61 * s_, 18 * s_);
        }
        if (rich)
            Print("PREMIUM", 10, BankApp::Gold, U::Wt::Bold, true, 1, {-18, -16 - apart}, {100 * s_, 28});
    }

    void Chip() {
        auto chip = U::Img(face_, White, 6 * s_, "Chip");
        VGradient::On(chip, U::Hex("#F3DC9A"), U::Hex("#C9A24E"));
        Beside(chip, 20, {42, 32});
        // Three lines around the chip's middle. They are 34 long on a chip 42 wide, which leaves 4
        // at both ends. Their thickness of 1.2 does not scale.
        for (float y : {-8.0f, 0.0f, 8.0f}) {
            auto line = U::Img(chip, U::Hex("#8A6B22").WithAlpha(0.55f), 0, "Line");
            U::Place(line, 0, 0.5f, 4 * s_, y * s_, 34 * s_, 1.2f);
        }
        auto waves = U::Sprite(face_, Icons::Get(Ic::Wifi), White.WithAlpha(0.75f), "Contactless");
        Beside(waves, 70, {22, 18});
        // Turned about its own middle
        waves->object().rect.SetPivot({0.5f, 0.5f});
        // The sign began at 70 and is 22 wide, so its middle is at 81. With the pivot moved there,
        // the old position would shift it by half its width.
        waves->object().rect.SetPosition({81 * s_, 10 * s_});
        waves->object().rect.SetRotation(-90);
    }
    void Beside(ObjectArg part, float x, Vec2 size) {  // on the chip's line, a little above the middle
        U::Place(part, 0, 0.5f, x * s_, 10 * s_, size.x * s_, size.y * s_);
    }

    std::string Caption() const {
        if (card_.type == BankCard::Credit)
            return "Доступно " +
                   Fmt::Short(Game::S->arrested ? 0 : std::max<int64_t>(0, card_.limit - card_.debt));
        return premium_ ? "Кешбэк 3%" : "Кешбэк 1%";
    }
    void BottomLines() {
        // These three lines are placed from the bottom edge, so a larger y is higher: the number
        // at 42 stands over the caption at 18.
        Print("••  " + BankApp::Last4(card_), 20, White, U::Wt::SemiBold, false, 0, {20, 42}, {200 * s_, 28});
        Print(Caption(), 12, White.WithAlpha(0.75f), U::Wt::Medium, false, 0, {20, 18}, {200 * s_, 20});
        Print("МИР", 22, Ink(), U::Wt::Bold, true, 0, {-18, 16}, {90 * s_, 30});
    }

    // A reference, not a copy: the card has to live as long as the constructor runs, and nothing
    // reads it afterwards.
    const BankCard& card_;
    bool premium_;
    float w_, h_, s_;
    Ref<Image> face_;
};

}  // namespace

const std::string& BankApp::CardName(int32_t type) { return ProductOf(type).name; }

// Types are not clamped here: whatever is neither credit nor premium is described as a debit card.
std::string BankApp::CardSub(const BankCard& card) {
    if (card.type == BankCard::Credit) return "Кредитная · лимит " + Fmt::Short(card.limit);
    return card.type == BankCard::Premium ? "Премиальная · кешбэк 3%" : "Дебетовая · кешбэк 1%";
}

std::string BankApp::Last4(const BankCard& card) {
    // A number of fewer than four characters gives "0000", so the start handed to Part cannot be
    // negative.
    const int length = Strings::Length(card.number);
    return length > 3 ? Strings::Part(card.number, length - 4) : "0000";
}

void BankApp::MiniCard(ObjectArg parent, const BankCard& card) {
    const bool premium = card.type == BankCard::Premium;
    auto face = Blank(parent, card, 6);
    // The small card has fixed measures, 44 by 29, to fit the lead of a row. It does without the
    // scale, mask and shine of Face.
    U::Place(face, 0.5f, 0.5f, 0, 0, 44, 29);
    Ui::Border(face, 6, premium ? 0.35f : 0.12f);
    if (premium) {
        auto line = U::Img(face, Gold.WithAlpha(0.9f), 0, "Line");
        U::BottomStrip(line, 4, 1.2f, 4, 18);
    }
    auto number = U::TxtW(face, Last4(card), 9, White.WithAlpha(0.95f), Align::LowerRight, U::Wt::SemiBold);
    U::Stretch(number, 2, 2, 4, 2);
    U::Place(U::Sprite(face, Art::AppIcon(AppId::Bank), {}, "Logo"), 0, 1, 4, -4, 9, 9);
}

ObjectRef BankApp::BigCard(ObjectArg parent, const BankCard& card, float w, float h) {
    return Face(parent, card, w, h).Object();
}
