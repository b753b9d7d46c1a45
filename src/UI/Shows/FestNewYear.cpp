// The New Year's scene: a night sky with snow and a garland, the old year that turns into the new one, a
// letter with three wishes, and a gift.
#include <array>
#include <cmath>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "UI/Kit/VGradient.h"
#include "UI/Motion/Ease.h"
#include "UI/Motion/Snow.h"
#include "UI/Shows/Fest.h"
#include "UI/Shows/FestShow.h"
#include "UI/Shows/FireworksFx.h"
#include "UI/Shows/ScrollText.h"
#include "UI/Ui.h"

using namespace Engine;
using Strings::Literal;

namespace {

// Seconds after the opening. StepNumber in FestShow.cpp swaps the digits at its own constant of
// the same name, so the two must stay equal or the glow flares apart from the change.
constexpr float YearChanges = 1.6f;
constexpr Color Gold = U::Hex("#FFD54A"), Ink = U::Hex("#1A1206"), Red = U::Hex("#FF4D5E"),
                Green = U::Hex("#4ADE80");
constexpr std::array Bulbs{Red, Gold, Green, U::Hex("#60A5FA"), U::Hex("#F472B6")};

const std::vector<Color>& Papers() {
    static const std::vector<Color> colors{Gold, White, U::Hex("#DDE6F3"), Red, Green, U::Hex("#7CC8FF")};
    return colors;
}

// Keeps the text on one line of a fixed height: with wrapping off, a long text is fitted by a
// smaller font, down to 8.
Ref<Text> Line(ObjectArg parent, const std::string& text, int size, Color color, float height,
               Align align = Align::MiddleCenter, U::Wt weight = U::Wt::Bold) {
    auto line = U::TxtW(parent, text, size, color, align, weight);
    line->SetWrap(false);
    line->SetBestFit(8, size);
    U::LE(line, height);
    return line;
}

void Kicker(ObjectArg column) {
    auto row = U::New("KickRow", column);
    U::LE(row, 30);
    U::HL(row, 0, 0, 0, 0, 0, Align::MiddleCenter);
    auto chip = U::Img(row, Gold.WithAlpha(0.12f), 15, "Chip");
    U::LE(chip, {.h = 30, .flexW = 0});
    U::HL(chip, 8, 14, 14, 0, 0, Align::MiddleCenter);
    Ui::Border(chip, 15, 0.2f);
    // Called before and after the text is made, because the row lays out its children in the order
    // they are created.
    auto star = [&] { U::LE(U::Sprite(chip, Icons::Get(Ic::Star), Gold), {.h = 12, .w = 12, .flexW = 0}); };
    star();
    auto text = U::TxtW(chip, "С НОВЫМ ГОДОМ", 13, Gold, Align::MiddleCenter, U::Wt::Bold);
    text->SetWrap(false);
    U::LE(text, {.flexW = 0});
    star();
}

void Wish(ObjectArg row, Ic icon, Color color, const char* label) {
    auto card = U::Img(row, color.WithAlpha(0.13f), 16, "Wish");
    // No width of its own and an equal share of the free space give the three cards of the row the
    // same width, whatever their labels.
    U::LE(card, {.h = 62, .w = 0, .flexW = 1});
    Ui::Border(card, 16, 0.12f);
    U::VL(card, 4, 4, 4, 8, 6, Align::UpperCenter);
    auto place = U::New("Ic", card);
    U::LE(place, 28);
    auto disc = U::Place(U::Img(place, color, 14, "Circle"), 0.5f, 0.5f, 0, 0, 28, 28);
    U::Stretch(U::Sprite(disc, Icons::Get(icon), U::Hex("#10131A")), 7, 7, 7, 7);
    Line(card, label, 12, White, 16);
}

// "Новая машина от 10 млн ₽": what follows "от" goes to the note below.
std::pair<std::string, std::string> GiftLines(const NBroadcast& greeting) {
    // Money wins over a named gift: an amount of 1000000 gives "+1 000 000 ₽", and the gift's text
    // is then not used.
    const bool money = greeting.amount >= 1;
    std::string line = money ? "+" + Fest::Group(greeting.amount) + " ₽" : greeting.gift,
                note = money ? "уже на вашем счёте" : "уже в вашем гараже";
    const std::string from = " от ";
    // "Новая машина от 10 млн ₽" is split into "Новая машина" and "от 10 млн ₽ · уже в вашем
    // гараже"; cut + 1 drops the space before "от". The note has to be taken before resize cuts
    // that part off. A text that begins with " от " stays whole, or the main line would be empty.
    if (const auto cut = line.find(from); cut != std::string::npos && cut > 0) {
        note = line.substr(cut + 1) + " · " + note;
        line.resize(cut);
    }
    return {line, note};
}

}  // namespace

void FestShow::Stars() {
    auto stars = U::Stretch(U::New("Stars", object()))->Add<Lights>();
    for (int i = 0; i < 46; i++) {
        // Heights count from the lower edge, so the stars keep to the upper part of the sky: on a
        // screen 932 high they lie between about 280 and 882.
        const float size = R(2, 4.5f), x = R(6, size_.x - 6), y = R(0.3f * size_.y, size_.y - 50);
        const float speed = R(0.7f, 2.2f), phase = R(0, 6.28f);
        stars->lights.push_back({{x, y}, {size, size}, White, 0.12f, 0.9f, speed, phase});
    }
}

// It hangs from the upper corners.
void FestShow::Garland() {
    // A parabola: u runs from -1 at the left edge to 1 at the right, so the wire is 6 below the
    // top at the corners and 40 below it in the middle.
    auto curve = [this](float x) {
        const float u = 2 * x / size_.x - 1;
        return size_.y - 6 - 34 * (1 - u * u);
    };
    // The halos are made before the garland so that their light lies under the wire and the bulbs.
    auto halos = U::Stretch(U::New("Halos", object()))->Add<Halos>();
    auto garland = U::Stretch(U::New("Garland", object()))->Add<Lights>();
    for (int i = 0; i <= 72; i++) {
        const float x = size_.x * static_cast<float>(i) / 72;
        garland->lights.push_back({{x, curve(x)}, {4, 2}, U::Hex("#A7B8D8").WithAlpha(0.35f)});
    }
    // Each bulb sits in the middle of its thirteenth of the width, 10 below the wire. The phase
    // falls by 0.9 from one to the next, so at speed 2.6 a neighbour brightens about 0.35 seconds
    // later and the wave runs to the right. A bulb and its halo share speed and phase and must
    // keep doing so to glow together.
    for (int i = 0; i < 13; i++) {
        const float x = (static_cast<float>(i) + 0.5f) * size_.x / 13, y = curve(x) - 10,
                    phase = -0.9f * static_cast<float>(i);
        const Color color = Bulbs[static_cast<size_t>(i) % Bulbs.size()];
        halos->lights.push_back({{x, y}, {46, 46}, color.WithAlpha(0.6f), 0.15f, 0.8f, 2.6f, phase});
        garland->lights.push_back({{x, y}, {10, 13}, color, 0.55f, 1, 2.6f, phase});
        garland->lights.push_back({{x, y + 8}, {6, 4}, U::Hex("#C9D3E3")});
    }
}

void FestShow::YearBlock(ObjectArg column) {
    auto block = U::New("Year", column);
    U::LE(block, 124);
    // StepNewYear uses pulsing_ without a test, so the block has to be built even for a greeting
    // with no year. The glow is made before the number to lie behind it.
    pulsing_ = U::Sprite(block, Art::Glow(), U::Hex("#FFB020").WithAlpha(0.3f), "Glow", false);
    U::Place(pulsing_, 0.5f, 0.5f, 0, 0, 440, 280);
    // Begins with the year that ends, 2026 for a greeting of 2027; StepNumber puts in the new one.
    // With no year the text starts empty and StepNumber fills it from big.
    number_ = U::TxtW(block, greeting_.year >= 1 ? std::to_string(greeting_.year - 1) : "", 112, White,
                      Align::MiddleCenter, U::Wt::Bold, "Big");
    number_->SetWrap(false);
    U::Stretch(number_);
    VGradient::On(number_, U::Hex("#FFF8D6"), U::Hex("#F59E0B"));
    number_->object().Add<Shadow>()->Set(U::Hex("#3A1600").WithAlpha(0.7f), {0, -5});
    constexpr struct {
        float x, y, size;
    } places[] = {{-140, 38, 24}, {136, 46, 18}, {-118, -40, 15}, {128, -36, 21}, {0, 64, 13}};
    for (auto& place : places) {
        auto spark = U::Sprite(block, Icons::Get(Ic::Spark), U::Hex("#FFF3C4"), "Spark");
        // The random phase keeps the sparks from twinkling in step; StepNewYear takes both the
        // size and the tilt from it.
        sparks_.push_back(
            {U::Place(spark, 0.5f, 0.5f, place.x, place.y, place.size, place.size), R(0, 6.28f)});
    }
}

void FestShow::Letter(ObjectArg column) {
    auto letter = U::Img(column, White.WithAlpha(0.07f), 22, "Letter");
    Ui::Border(letter, 22, 0.14f);
    U::VL(letter, 8, 16, 16, 16, 16, Align::UpperCenter);
    Line(letter, "Дорогие вендарощики!", 17, U::Hex("#FFE7A3"), 22);
    // The first text that is not empty is taken: the wish, then the body, then the plain text.
    const auto& words = !greeting_.wish.empty()   ? greeting_.wish
                        : !greeting_.body.empty() ? greeting_.body
                                                  : greeting_.text;
    ScrollText(letter, Literal(words), {.width = 318, .most = 220, .align = Align::UpperCenter});
    auto wishes = U::New("Wishes", letter);
    U::LE(wishes, 64);
    U::HL(wishes, 9, 0, 0, 2, 0, Align::MiddleCenter, true);
    Wish(wishes, Ic::Heart, Red, "Здоровья");
    Wish(wishes, Ic::Trophy, Gold, "Успехов");
    Wish(wishes, Ic::Home, Green, "Благополучия");
}

void FestShow::GiftCard(ObjectArg column) {
    auto card = U::Img(column, White, 22, "Gift");
    U::LE(card, 88);
    VGradient::On(card, U::Hex("#FFEAA8"), U::Hex("#F3AE36"));
    // Cuts the shine off at the card's edge; without it the strip would be seen where it is
    // parked, to the left of the card.
    card->object().Add<Mask>();
    Ui::Border(card, 22, 0.4f);
    U::HL(card, 12, 14, 14, 0, 0, Align::MiddleLeft);
    // StepNewYear tests gift_ alone before it moves shine_ too, so both have to be set here.
    gift_ = &card->object();

    auto box = U::Img(card, White, 16, "Box");
    U::LE(box, {.h = 60, .w = 60, .flexW = 0, .minW = 60});
    VGradient::On(box, U::Hex("#FF5A6E"), U::Hex("#B4122F"));
    Ui::Border(box, 16, 0.25f);
    U::Stretch(U::Sprite(box, Icons::Get(greeting_.amount < 1 ? Ic::Car : Ic::Cash), White), 13, 13, 13, 13);
    auto bow = U::Place(U::Img(box, Gold, 11, "Bow"), 1, 1, -3, -3, 22, 22);
    U::Stretch(U::Sprite(bow, Icons::Get(Ic::Gift), Ink), 4, 4, 4, 4);

    auto texts = U::New("Txt", card);
    U::LE(texts, {.h = 60, .w = 0, .flexW = 1});
    U::VL(texts, 1, 0, 0, 0, 0, Align::MiddleLeft);
    const auto [line, note] = GiftLines(greeting_);
    Line(texts, "ПОДАРОК КАЖДОМУ ИГРОКУ", 11, Ink.WithAlpha(0.62f), 15, Align::MiddleLeft);
    Line(texts, Literal(line), 21, Ink, 27, Align::MiddleLeft);
    Line(texts, Literal(note), 13, Ink.WithAlpha(0.75f), 17, Align::MiddleLeft, U::Wt::SemiBold);

    shine_ = U::Place(U::Img(card, White.WithAlpha(0.45f), 0, "Shine"), 0, 0.5f, -80, 0, 34, 180);
    // Taken out of the card's row, which would otherwise give the strip a place among the box and
    // the texts and undo its movement.
    U::NoLayout(shine_);
    shine_->rect.SetPivot({0.5f, 0.5f});
    shine_->rect.SetRotation(-20);
}

void FestShow::BuildNewYear() {
    // What is made later lies over what was made before, so the order goes from the sky through
    // lights, fireworks, paper and snow to the garland and the column with the text. Moving a line
    // changes what covers what.
    Ground(U::Hex("#0D2559"), U::Hex("#020612"));
    drifting_[0] = Glow("GlowRed", Red.WithAlpha(0.15f), {-150, 300}, {520, 460});
    drifting_[1] = Glow("GlowGreen", U::Hex("#22C55E").WithAlpha(0.13f), {170, -260}, {560, 480});
    // Not kept in drifting_, so this glow stands still while the other two wander.
    Glow("GlowBlue", U::Hex("#3B82F6").WithAlpha(0.16f), {0, -60}, {720, 720});
    Stars();
    FireworksFx::Over(object(), "Salute")->Show(Seed(), 44, 30);
    FestPaper::Rain(object(), Seed(), Papers(), 7);
    Snow::Look look{.flakes = 40,
                    .size = {10, 22},
                    .alpha = {0.45f, 0.8f},
                    .speed = {16, 38},
                    .sway = {8, 26},
                    .swing = {0.9f, 0.9f},
                    .beyond = 24,
                    .glimmer = 0,
                    .soft = true};
    U::Stretch(U::New("Snow", object()))->Add<Snow>()->look = look;
    // The second layer reuses the look after the first has taken its copy: 20 small, sharp and
    // quick flakes over 40 large, soft and slow ones, which gives the snowfall depth.
    look.soft = false;
    look.flakes = 20;
    look.size = {3, 6};
    look.alpha = {0.55f, 0.9f};
    look.speed = {34, 66};
    U::Stretch(U::New("Snow", object()))->Add<Snow>()->look = look;
    Garland();

    auto column = Column(-8);
    Kicker(column);
    YearBlock(column);
    U::TxtW(column, Literal(greeting_.lead.empty() ? greeting_.title : greeting_.lead), 24, White,
            Align::MiddleCenter, U::Wt::Bold, "Lead");
    Letter(column);
    if (greeting_.amount > 0 || !greeting_.gift.empty()) GiftCard(column);
    Sign(column, U::Hex("#FFC9D6"));
    ThanksButton(column, "С Новым годом! 🎄", U::Hex("#FF5A6E"), U::Hex("#C8102E"), 54);
    // ThanksButton sets button_, so the border can be added only after that call.
    Ui::Border(button_, 18, 0.25f);
}

void FestShow::StepNewYear() {
    for (auto& [spark, phase] : sparks_) {
        // The sine without its sign keeps the size between 0.3 and 1, so a spark shrinks but does
        // not vanish.
        spark->rect.SetScale(0.3f + 0.7f * std::abs(std::sin(1.7f * time_ + phase)));
        spark->rect.SetRotation(30 * phase + 40 * time_);
    }
    const float since = time_ - YearChanges;
    // Dim at 0.2 until the year changes, then a flare to about 0.94 that sinks to 0.34 with a
    // slight waver; one second later it is near 0.4. The scale goes along, jumping from 0.9 to
    // 1.35 and settling at 1.
    pulsing_->SetColor(pulsing_->GetColor().WithAlpha(
        since < 0 ? 0.2f
                  : std::min(1.0f, 0.34f + 0.6f * std::exp(-2.2f * since) + 0.05f * std::sin(2 * time_))));
    pulsing_->object().rect.SetScale(since < 0 ? 0.9f : 1 + 0.35f * std::exp(-2.5f * since));
    if (!gift_) return;
    // The sine starts from 0 at two seconds, so the card begins to breathe without a jump.
    gift_->rect.SetScale(time_ < 2 ? 1 : 1 + 0.012f * std::sin(2.6f * (time_ - 2)));
    constexpr float first = 2.2f, cycle = 3.4f, sweep = 1.1f;
    // Before 2.2 seconds step equals the whole cycle, which is past the sweep and leaves the strip
    // parked at -80. Later it crosses the card in the first 1.1 of every 3.4 seconds: at 6 seconds
    // step is 0.4 and it moves, at 4 seconds it is 1.8 and it waits.
    const float step = time_ < first ? cycle : std::fmod(time_ - first, cycle);
    shine_->rect.SetPosition({step < sweep ? -60 + 470 * Clamp01(Ease::OutCubic(step / sweep)) : -80, 0});
}
