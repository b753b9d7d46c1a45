// What the arena looks like.
#include "Apps/ClubWar/Arena.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/Ticker.h"
#include "UI/Kit/VGradient.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"

using namespace Engine;

using App = ClubWarApp;

namespace {

// Halos, frames, the versus disc and the sparks share this height. Tags, names, scores and pills
// have offsets of their own, chosen to fit it: a frame of 104 centred at 34 spans -18 to 86, so
// the ВЫ pill (87 to 105) stands just above it and ЗАЩИТА (-31 to -13) lies across its lower edge.
// A change here means moving those as well.
constexpr float Level = 34;  // of the two clubs, above the middle

ObjectRef Middle(ObjectArg object, float x, float y, float w, float h) {
    return U::Place(object, 0.5f, 0.5f, x, y, w, h);
}

Ref<Image> Glow(ObjectArg parent, Color color, float x, float y, float w, float h) {
    auto glow = U::Sprite(parent, Art::Glow(), color, "Glow", false);
    Middle(glow, x, y, w, h);
    return glow;
}

// Wrapping is off, so a long text stays on one line; callers that expect long ones add a best fit.
Ref<Text> Words(ObjectArg parent, const std::string& text, int size, Color color, float x, float y, float w,
                float h, U::Wt weight = U::Wt::Bold) {
    auto words = U::TxtW(parent, text, size, color, Align::MiddleCenter, weight);
    words->SetWrap(false);
    Middle(words, x, y, w, h);
    return words;
}

// down is given as a positive distance and turned into a negative y here.
void Shade(Ref<Text> text, Color color, float down) { text->object().Add<Shadow>()->Set(color, {0, -down}); }

// The corner of 9 is half the fixed height of 18, which makes the ends round; change both
// together.
void Pill(ObjectArg parent, const char* text, Color ground, Color ink, int size, float x, float y, float w) {
    auto pill = U::Img(parent, ground, 9, "Pill");
    Middle(pill, x, y, w, 18);
    U::Stretch(U::TxtW(pill, text, size, ink, Align::MiddleCenter, U::Wt::Bold));
}

}  // namespace

// The component must sit on the card before Build runs, because Build hangs the stage under its
// own object().
void Arena::Add(Ui& ui, const NWarView& war) {
    auto card = App::StageCard(ui, 396, "#1E060A", "#040405", 0.1f);
    card->SetName("Arena");
    card->Add<Arena>()->Build(war);
}

// The colours and the stage come first, as every later builder draws on stage_ and several read
// colorA_ or colorB_. Build runs once for one phase; the parts that change afterwards are kept in
// members.
void Arena::Build(const NWarView& war) {
    phase_ = war.phase;
    colorA_ = App::ColA(war);
    colorB_ = App::ColB(war);
    stage_ = U::Stretch(U::New("Stage", object()));
    a_.glow = Glow(stage_, colorA_.WithAlpha(0.3f), -150, 30, 400, 400);
    b_.glow = Glow(stage_, colorB_.WithAlpha(0.3f), 150, 30, 400, 400);
    BuildGround();
    U::Stretch(U::New("Embers", stage_))->Add<Embers>()->Begin(war.id);
    BuildHead(war);
    BuildMusicButton();
    // BuildFighter returns a fresh Fighter with an empty glow, so assigning it to a_ or b_ would
    // lose the glows made above. They are set aside here and put back afterwards.
    const auto glowA = a_.glow, glowB = b_.glow;
    // mySide 1 marks the left club as one's own and 2 the right one; 0 or a negative value marks
    // neither.
    a_ = BuildFighter(war.a, colorA_, -112, war.mySide == 1);
    b_ = BuildFighter(war.b, colorB_, 112, war.mySide == 2);
    a_.glow = glowA, b_.glow = glowB;
    BuildVersus();
    BuildBar();
    BuildLines();
    // Each of these changes in every step: what stands still around them is not drawn anew for that.
    for (ObjectArg moving :
         {ObjectArg(a_.halo), ObjectArg(b_.halo), ObjectArg(a_.frame), ObjectArg(b_.frame),
          ObjectArg(versusGlow_), ObjectArg(versus_), ObjectArg(sparks_[0]), ObjectArg(sparks_[1]),
          ObjectArg(sparks_[2]), ObjectArg(plate_), ObjectArg(barA_->Parent())})
        U::Isolate(moving);
    // Has to follow the building, since Step moves the parts made above. The callback holds a bare
    // this, so the ticker belongs on the arena's own object.
    object().Add<Ticker>()->Set(0.033f, [this] { Step(); });
}

// The haze hangs from the lower edge by its centre: at -150 with a height of 340, only its top 20
// units reach above that edge.
void Arena::BuildGround() {
    auto haze = U::Sprite(stage_, Art::Glow(), App::Red.WithAlpha(0.22f), "Haze", false);
    haze->object().rect.SetAnchors({0.5f, 0}, {0.5f, 0});
    haze->object().rect.SetPivot({0.5f, 0.5f});
    haze->object().rect.SetSizeDelta({620, 340});
    haze->object().rect.SetPosition({0, -150});
    // The sign mirrors both the place and the tilt, giving slashes at -26 and 26 turned by -24 and
    // 24 degrees.
    for (const float side : {-1.0f, 1.0f}) {
        auto slash = Middle(U::Img(stage_, App::Red.WithAlpha(0.08f), 0, "Slash"), 26 * side, 24, 5, 640);
        slash->rect.SetRotation(24 * side);
    }
}

void Arena::BuildHead(const NWarView& war) {
    auto kicker = U::TxtW(stage_, war.b.defender ? "ШТУРМ ГОРОДА" : "БИТВА ЗА ГОРОД", 10,
                          App::Red.WithAlpha(0.95f), Align::MiddleCenter, U::Wt::Bold);
    U::TopStrip(kicker, 18, 14);
    auto city =
        App::Fit(stage_, Strings::Upper(war.cityName), 14, 24, White, U::Wt::Bold, Align::MiddleCenter);
    U::TopStrip(city, 32, 32, 50, 50);
    Shade(city, App::Red.WithAlpha(0.5f), 2);

    auto plate = U::Img(stage_, Black.WithAlpha(0.6f), 16, "Timer");
    plate_ = U::Place(plate, 0.5f, 1, 0, -68, 176, 32);
    Ui::Border(plate, 16, 0.12f);
    // No member keeps the pill, so its word, colour and pulse stay as chosen here for the phase
    // given.
    const bool live = war.phase == NWarView::Running;
    auto pill = U::Img(plate, live ? App::Red : White.WithAlpha(0.14f), 10, "State");
    U::Place(pill, 0, 0.5f, 6, 0, 56, 20);
    U::Stretch(U::TxtW(pill, live ? "LIVE" : "СКОРО", 10, White, Align::MiddleCenter, U::Wt::Bold));
    if (live) pill->object().Add<Pulse>()->amount = 0.3f;
    // The text starts empty. Its left inset of 64 clears the pill, which ends at 6 + 56 = 62, and
    // best fit shrinks longer times down to size 11.
    clock_ = U::TxtW(plate, "", 17, White, Align::MiddleCenter, U::Wt::Bold, "Clock");
    clock_->SetWrap(false);
    clock_->SetBestFit(11, 17);
    U::Stretch(clock_, 64, 0, 6, 0);
}

void Arena::BuildMusicButton() {
    auto button = U::Img(stage_, Black.WithAlpha(0.45f), 15, "Music");
    U::Place(button, 1, 1, -12, -12, 30, 30);
    Ui::Border(button, 15, 0.12f);
    // Asks music each time it is called, so the same lambda serves the first drawing and each tap.
    auto tint = [] { return White.WithAlpha(music.Enabled() ? 1 : 0.3f); };
    auto icon = U::Sprite(button, Icons::Get(Ic::Sound), tint());
    U::Stretch(icon, 7, 7, 7, 7);
    // The switch is flipped first; the tint and the toast then both read the new state. music is
    // static, so the choice holds for the next arena too.
    U::Clickable(button, [=] {
        music.SetEnabled(!music.Enabled());
        icon->SetColor(tint());
        Phone::I->Toast(music.Enabled() ? "Музыка битвы включена" : "Музыка битвы выключена");
    });
}

// Texts and pills hang on the stage rather than on the frame, so the frame can move or swell
// without dragging them along. The caller has to fill in glow.
Arena::Fighter Arena::BuildFighter(const NWarSide& side, Color color, float x, bool own) {
    Fighter fighter;
    fighter.halo = Glow(stage_, color.WithAlpha(0.4f), x, Level, 190, 190);
    fighter.frame =
        App::GradientBox(stage_, Lerp(color, White, 0.4f), Lerp(color, Black, 0.45f), 30, 0, "Fighter");
    Middle(fighter.frame, x, Level, 104, 104);
    // 94 inside 104 leaves a rim of 5 on each side, where the gradient shows.
    Middle(App::Logo(fighter.frame, side, 94, color), 0, 0, 94, 94);
    if (own) Pill(stage_, "ВЫ", App::Gold, U::Hex("#1A1206"), 11, x, 96, 46);
    if (side.defender) Pill(stage_, "ЗАЩИТА", Black.WithAlpha(0.7f), App::Gold, 10, x, -22, 92);
    // Tag and name are escaped, so that characters in them are not read as text markup.
    Words(stage_, "[" + App::Esc(side.tag) + "]", 12, Lerp(color, White, 0.25f), x, -40, 160, 16);
    auto name = Ellipsis::Line(stage_, App::Esc(side.name), 15, White, U::Wt::Bold, Align::MiddleCenter);
    name->SetBestFit(10, 15);
    Middle(name, x, -58, 158, 20);
    fighter.score = Words(stage_, "0", 30, White, x, -86, 160, 36);
    fighter.score->SetBestFit(16, 30);
    VGradient::On(fighter.score, White, Lerp(color, White, 0.2f));
    Shade(fighter.score, Black.WithAlpha(0.6f), 2);
    return fighter;
}

void Arena::BuildVersus() {
    versusGlow_ = Glow(stage_, App::Red.WithAlpha(0.65f), 0, Level, 160, 160);
    versus_ = App::GradientBox(stage_, U::Hex("#FF4D5E"), U::Hex("#6A000F"), 33, 0.5f, "VS");
    Middle(versus_, 0, Level, 66, 66);
    auto vs = U::TxtW(versus_, "VS", 23, White, Align::MiddleCenter, U::Wt::Bold);
    U::Stretch(vs);
    Shade(vs, Black.WithAlpha(0.6f), 2);
    // All three sparks begin on the centre of the disc and part only once they are moved.
    for (auto& spark : sparks_)
        spark = Middle(U::Sprite(stage_, Icons::Get(Ic::Spark), App::Gold.WithAlpha(0.95f), "Spark"), 0,
                       Level, 15, 15);
}

// The halves hang directly on the bar because Build reaches the bar through barA_->Parent() to
// isolate it with all that moves inside. The halves, the stripes and the edge get no final place
// here.
void Arena::BuildBar() {
    auto bar = U::Img(stage_, Black.WithAlpha(0.65f), 16, "Share");
    U::Place(bar, 0.5f, 0, 0, 64, 344, 32);
    // Cuts off what sticks out: a stripe of 70 turned by 28 degrees is still about 62 high, in a
    // bar of 32.
    bar->object().Add<Mask>();
    auto half = [&](Color color) {
        return App::GradientBox(bar, Lerp(color, White, 0.3f), Lerp(color, Black, 0.2f), 0, 0, "Half");
    };
    barA_ = half(colorA_);
    barB_ = half(colorB_);
    for (auto& stripe : stripes_) {
        stripe = U::Place(U::Img(bar, White.WithAlpha(0.09f), 0, "Stripe"), 0, 0.5f, 0, 0, 9, 70);
        stripe->rect.SetRotation(-28);
    }
    edge_ = U::Sprite(bar, Art::Glow(), White.WithAlpha(0.55f), "Edge", false);
    edgeSpark_ = &U::Sprite(bar, Icons::Get(Ic::Spark), White, "EdgeSpark")->object();
    edge_->object().rect.SetSizeDelta({46, 72});
    edgeSpark_->rect.SetSizeDelta({18, 18});
    // Both texts span the whole bar with the same insets; only the alignment sets them apart. 50%
    // is the even start, before any score is shown.
    auto share = [&](Align align) {
        auto text = U::TxtW(bar, "50%", 13, White, align, U::Wt::Bold);
        U::Stretch(text, 14, 0, 14, 0);
        Shade(text, Black.WithAlpha(0.6f), 1);
        return text;
    };
    shareA_ = share(Align::MiddleLeft);
    shareB_ = share(Align::MiddleRight);
    // A sibling of the bar, so that the mask does not touch the border. Its place and size must
    // stay equal to the bar's.
    auto rim = U::Place(U::New("Rim", stage_), 0.5f, 0, 0, 64, 344, 32);
    Ui::Border(rim, 16, 0.16f);
}

// burnt_ takes the strip from 16 to 32 above the lower edge and leader_ the one from 36 to 54, so
// they do not overlap.
void Arena::BuildLines() {
    leader_ = U::TxtW(stage_, "", 12, White, Align::MiddleCenter, U::Wt::SemiBold);
    U::BottomStrip(leader_, 36, 18, 12, 12);
    burnt_ = App::Fit(stage_, "", 8, 10, White.WithAlpha(0.45f), U::Wt::Medium, Align::MiddleCenter);
    U::BottomStrip(burnt_, 16, 16, 12, 12);
    // Covers the whole stage but is invisible until it is given a colour.
    flash_ = U::Img(stage_, Clear, 0, "Flash");
    U::Stretch(flash_);
    // The texts are made once and wait inactive, so flying points need no new objects in the
    // middle of a battle.
    for (auto& pop : pops_) {
        pop.text = Words(stage_, "", 18, White, 0, 0, 160, 26);
        Shade(pop.text, Black.WithAlpha(0.7f), 2);
        pop.text->object().SetActive(false);
    }
}
