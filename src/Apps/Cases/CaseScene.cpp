// What the opening of a case looks like: its lights and texts, and the card of the car at the end.
#include "Apps/Cases/CaseOpening.h"
#include "Apps/Cases/CaseSfx.h"
#include "Apps/Cases/CasesApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Time/GameClock.h"
#include "UI/Kit/VGradient.h"
#include "UI/Shows/CaseArt.h"
#include "UI/Ui.h"

using namespace Engine;

// Children made later lie over earlier ones, so the build order is the layering: lights, reel,
// texts, flash, paper, sparks. The size has to be settled before the reel is built from it.
void CaseOpening::Init(std::vector<NCaseItem> items) {
    items_ = std::move(items);
    began_ = Game::Now();
    // The reel picks its passing cars from this list and needs at least one.
    if (items_.empty()) items_ = {{.m = LootCase::First, .tier = 0, .chance = 100}};
    size_ = object().rect.Size();
    // A width under 10 means there is no usable layout yet, so a phone-sized area is assumed.
    if (size_.x < 10) size_ = {430, 932};
    fade_ = object().Add<Group>();
    fade_->SetAlpha(0);
    sound_ = object().Add<AudioSource>();
    BuildLights();
    reel_.Build(object(), size_.x);
    BuildTexts();
    flash_ = U::Img(object(), White.WithAlpha(0), 0, "Flash");
    U::Stretch(flash_);
    U::Isolate(flash_);
    paper_ = U::Stretch(U::New("Paper", object()))->Add<CasePaper>();
    bits_ = U::Stretch(U::New("Sparks", object()))->Add<CaseEmbers>();
    Play(CaseSfx::Whoosh(), 0.55f);
}

void CaseOpening::BuildLights() {
    auto ground = U::Img(object(), White, 0, "Bg");
    U::Stretch(ground);
    VGradient::On(ground, U::Hex("#0B1E55"), Black);
    // The ground fills the show, so a tap on any spot that nothing above it claims ends up in Tap.
    U::Clickable(ground, [this] { Tap(); }, false);
    U::Stretch(
        U::Sprite(object(), Art::Gradient(Black.WithAlpha(0), Black.WithAlpha(0.6f)), White, "Vig", false));

    stage_ = U::Stretch(U::New("Stage", object()));
    auto glow = [&](Color color, float size) {
        auto light = CaseArt::Glow(stage_, color, 0.5f, 0.5f, {0, 60}, {size, size});
        U::Isolate(light);
        return light->Get<Image>();
    };
    glowA_ = glow({0.2f, 0.45f, 1, 0.5f}, 780);
    glowB_ = glow({0.6f, 0.35f, 1, 0.24f}, 460);
    rays_ = U::Place(U::New("Rays", stage_), 0.5f, 0.5f, 0, 60, 10, 10);
    U::Isolate(rays_);
    // Sixteen rays at 22.5 degrees close the circle, wide and narrow by turns. In a show of 430 by
    // 932 the farthest corner is about 570 from the hub, so a length of 760 reaches past it.
    for (int i = 0; i < 16; i++) {
        auto ray =
            U::Place(U::Img(rays_, {0.5f, 0.7f, 1, 0.06f}, 0, "Ray"), 0.5f, 0.5f, 0, 0, i % 2 ? 26 : 58, 760);
        // With the pivot at its foot a ray turns about the hub; the position is set again
        // afterwards to put that foot on the hub.
        ray->rect.SetPivot({0.5f, 0});
        ray->rect.SetPosition({});
        ray->rect.SetRotation(22.5f * static_cast<float>(i));
    }
    case_ = U::Place(U::New("CaseHold", stage_), 0.5f, 0.5f, 0, 60, 330, 163);
    U::Isolate(case_);
    picture_ = CaseArt::CaseImage(case_, 330);
}

void CaseOpening::BuildTexts() {
    // `edge` is the height the line hangs from: 1 the top, 0.5 the middle, 0 the bottom. So `y` is
    // negative below the top and positive above the bottom.
    const auto text = [&](std::string_view s, int size, Color color, U::Wt weight, float edge, float y,
                          float w, float h) {
        auto line = U::TxtW(object(), s, size, color, Align::MiddleCenter, weight);
        U::Place(line, 0.5f, edge, 0, y, w, h);
        return line;
    };
    text("ЛИМИТИРОВАННЫЙ ВЫПУСК", 12, U::Hex("#9DB9FF"), U::Wt::Bold, 1, -96, 400, 18);
    auto title = text("КЕЙС ОТ QEL 2026", 28, White, U::Wt::Bold, 1, -116, 420, 38);
    title->SetWrap(false);
    VGradient::On(title, White, U::Hex("#8FB4FF"));
    status_ = text("Открываем кейс…", 15, White.WithAlpha(0.85f), U::Wt::SemiBold, 0.5f, -150, 380, 24);
    // This line and the next start empty and are kept as members, to be filled while the show
    // runs.
    hint_ = text("", 12, White.WithAlpha(0.5f), U::Wt::Medium, 0, 70, 380, 18);
    punch_ = text("", 46, White, U::Wt::Bold, 0.5f, 300, 440, 60);
    punch_->SetWrap(false);
    U::Isolate(punch_);
}

// The caller has to place the button. Its face is plain white, so white ink needs a gradient laid
// over the face, as the callers with white ink do.
ObjectRef CaseOpening::Button(ObjectArg parent, std::string_view name, std::string_view label, Color ink,
                              Action tap) {
    auto button = U::Img(parent, White, 16, name);
    Ui::Border(button, 16, 0.3f);
    U::Stretch(U::TxtW(button, label, 17, ink, Align::MiddleCenter, U::Wt::Bold));
    U::Clickable(button, std::move(tap));
    return &button->object();
}

void CaseOpening::BuildFailure() {
    // The case may have been tilted when the failure came; it has to stand straight for the
    // message.
    case_->rect.SetRotation(0);
    // 44 high instead of 24, which leaves room for a second line above the button.
    U::Place(status_, 0.5f, 0.5f, 0, -150, 360, 44);
    auto button = Button(object(), "Close", "Закрыть", White, [this] { Close(); });
    VGradient::On(button->Get<Image>(), U::Hex("#5B8CFF"), U::Hex("#3730A3"));
    U::Place(button, 0.5f, 0.5f, 0, -210, 240, 50);
}

void CaseOpening::BuildCar(ObjectArg place, Color color) {
    auto card = U::Img(place, White, 24, "Card");
    U::Place(card, 0.5f, 1, 0, -42, 372, 252);
    VGradient::On(card, Lerp(color, U::Hex("#0A1230"), 0.5f), U::Hex("#050A18"));
    // Cuts what is inside to the round corners. The shine depends on it: it travels from -50 to
    // 490 across a card only 372 wide.
    card->object().Add<Mask>();
    CaseArt::CarPic(card, model_, 364, 244);
    auto shade = U::Img(card, White, 0, "EG");
    VGradient::On(shade, color.WithAlpha(0), color.WithAlpha(0.45f));
    // With zero offsets the shade covers exactly the lower 35% of the card, about 88 of 252.
    shade->object().rect.SetAnchors({0, 0}, {1, 0.35f});
    shade->object().rect.SetOffsets({}, {});
    U::BottomStrip(U::Img(card, color, 0, "Edge"), 0, 5);
    CaseArt::Shine(card, {.width = 60,
                          .height = 420,
                          .alpha = 0.22f,
                          .tilt = -20,
                          .every = 3.2f,
                          .takes = 1,
                          .from = -50,
                          .to = 490});
    Ui::Border(card, 24, 0.35f);
}

// Reads tier_, model_, value_ and left_, so the answer must have been stored before. Offsets count
// down from the upper edge: the badge ends at -30, the car runs from -42 to -294, the name from
// -302 to -364, and the buttons end at -490, within the height of 560.
void CaseOpening::BuildResult() {
    const Color color = Tint();
    result_ = U::Place(U::New("Result", object()), 0.5f, 0.5f, 0, -30, 384, 560);
    U::Isolate(result_);
    resultFade_ = result_->Add<Group>();
    resultFade_->SetAlpha(0);
    CaseArt::Glow(result_, color.WithAlpha(0.5f), 0.5f, 1, {0, 40}, {560, 420});

    auto tier = U::Place(U::Img(result_, color.WithAlpha(0.22f), 14, "Tier"), 0.5f, 1, 0, 0, 220, 30);
    Ui::Border(tier, 14, 0.5f);
    U::Stretch(U::TxtW(tier, Strings::Upper(LootCase::TierAt(tier_).name), 13, Lerp(color, White, 0.35f),
                       Align::MiddleCenter, U::Wt::Bold));
    BuildCar(result_, color);

    const auto text = [&](const std::string& s, int size, Color ink, U::Wt weight, float y, float h) {
        auto line = U::TxtW(result_, s, size, ink, Align::MiddleCenter, weight);
        U::Place(line, 0.5f, 1, 0, y, 380, h);
        return line;
    };
    // A long name shrinks from 24 down to 16 to fit its box.
    text(LootCase::Name(model_), 24, White, U::Wt::Bold, -302, 62)->SetBestFit(16, 24);
    // Without a value of at least 1 the line stays blank, and the rows below keep their places.
    text(value_ >= 1 ? "≈ " + Fmt::Short(value_) : "", 20, U::Hex("#FFE7A3"), U::Wt::Bold, -366, 28);
    text("Лимитированная серия QEL 2026 · машина уже едет в гараж", 12, White.WithAlpha(0.65f), U::Wt::Medium,
         -398, 18);
    BuildButtons();
    // The result was added after these two layers and would cover them; moved to the end, paper
    // and sparks fall in front of the card.
    paper_->object().MoveToLast();
    bits_->object().MoveToLast();
}

void CaseOpening::BuildButtons() {
    auto take = Button(result_, "Take", "Забрать", U::Hex("#0B1530"), [this] { Close(); });
    // With no case left there is nothing to go on to, so a single wide button takes the middle.
    if (left_ < 1) {
        U::Place(take, 0.5f, 1, 0, -436, 300, 54);
        return;
    }
    // Two buttons of 180 with their middles 96 off the centre leave a gap of 12 and together span
    // 372, the width of the car's card.
    U::Place(take, 0.5f, 1, -96, -436, 180, 54);
    // Open goes to Close as the follow-up instead of being called here, because it returns at once
    // while a show is active.
    auto more =
        Button(result_, "More", "Ещё · ×" + std::to_string(left_), White, [this] { Close(CasesApp::Open); });
    VGradient::On(more->Get<Image>(), U::Hex("#5B8CFF"), U::Hex("#5B21B6"));
    U::Place(more, 0.5f, 1, 96, -436, 180, 54);
}
