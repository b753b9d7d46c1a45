/*
 * Drives the first run with one step number and one root object, whose content Build makes anew.
 * Go limits the number, lets Keep store or drop the answers, and rebuilds; step 0 is drawn by
 * Hello, the others by BuildStep through a table of builders. On the last step the answers go to
 * the preferences, where a later Show finds them and opens the licence at once. Finish drops them,
 * destroys the root and hands over to the phone.
 */
#include "UI/FirstRun/Onboarding.h"

#include <algorithm>

#include "Core/Art.h"
#include "Engine/Json.h"
#include "Engine/Prefs.h"
#include "Engine/Task.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/Data.h"
#include "Net/Sync/CloudSave.h"
#include "UI/FirstRun/Steps.h"
#include "UI/FirstRun/StudioIntro.h"
#include "UI/FirstRun/Terms.h"
#include "UI/Kit/ScrollColumn.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Phone/BackKey.h"
#include "UI/Phone/Hooks.h"

using namespace Engine;

namespace Onboarding {
namespace {

constexpr int Steps = 5;  // the numbered ones
// The licence, one past the numbered steps, so it gets no progress bar.
constexpr int Last = 6;

ObjectRef root;
int step = 0;
Game::OfPlayer<bool> brokenAsked;  // the copy of this damaged record was offered
Game::OfPlayer<bool> begun;        // by whoever is registering now

// Lies between the phone's status bar and its bottom inset, however they change.
class BetweenBars : public Component {
  public:
    // Placed at creation too, so that it need not wait for its first update.
    void OnCreate() override { OnUpdate(); }
    void OnUpdate() override {
        const float status = Phone::I->StatusH, bottom = Phone::I->BottomSafe;
        if (status == top_ && bottom == bottom_) return;
        U::Stretch(object(), 0, top_ = status, 0, bottom_ = bottom);
    }

  private:
    // No real inset is negative, so the first comparison fails and the area is laid out.
    float top_ = -1, bottom_ = -1;
};

void BackControl(ObjectArg safe) {
    const Color color = Colors().accent2;
    auto back = U::Place(U::New("Back", safe), 0, 1, 8, -2, 110, 36);
    U::HL(back, 4, 8);
    U::LE(U::Sprite(back, Icons::Get(Ic::ChevronL), color), {.h = 18, .w = 18, .flexW = 0});
    U::TxtW(back, "Назад", 16, color, Align::MiddleLeft, U::Wt::Regular)->SetWrap(false);
    // `step` is read at the press. From the licence this leads to 5, which plays the certificate
    // show again, and Keep deletes the stored answers.
    U::Clickable(back, [] { Go(step - 1); });
}

void Progress(ObjectArg safe) {
    auto track = U::Img(safe, White.WithAlpha(0.1f), 2, "Progress");
    U::Place(track, 1, 1, -20, -18, 120, 4);
    auto fill = U::Img(track, Colors().accent, 2, "Fill");
    fill->object().rect.SetAnchors({0, 0}, {0, 1});
    fill->object().rect.SetOffsets({0, 0}, {0, 0});
    auto smooth = fill->object().Add<SmoothFill>();
    // Grows from the share of the step before: on step 3 from 0.4 to 0.6. The cast keeps the
    // division from being a whole-number one.
    smooth->StartFrom(static_cast<float>(step - 1) / Steps);
    smooth->target = static_cast<float>(step) / Steps;
    auto caption = U::TxtW(safe, "Шаг " + std::to_string(step) + " из " + std::to_string(Steps), 12,
                           Colors().sub, Align::MiddleRight, U::Wt::Medium);
    U::Place(caption, 1, 1, -150, -10, 100, 20);
}

void BuildStep(ObjectArg safe, bool animate) {
    auto glow = U::Sprite(root, Art::Glow(), Colors().accent.WithAlpha(0.25f), "Glow", false);
    U::Place(glow, 0.5f, 1, 0, 180, 700, 420);
    // The glow was added after the safe area and would otherwise lie over it.
    safe->MoveToLast();
    BackControl(safe);
    if (step <= Steps) Progress(safe);

    // Leaves 40 above for the back control and the progress, and 100 below for the button.
    auto area = U::Stretch(U::New("Area", safe), 0, 40, 0, 100);
    auto column = ScrollColumn(area, 12, {20, 20, 8, 24})->content;
    const Color bg = Colors().bg;
    U::BottomStrip(U::Sprite(area, Art::Gradient(bg.WithAlpha(0), bg), {}, "Fade", false), 0, 24);
    auto bottom = U::BottomStrip(U::New("Bottom", safe), 18, 56, 20, 20);
    U::VL(bottom, 8);

    using Builder = void (*)(Ui&, Ui&);
    // Entry 0 is step 1, so the order here is the order of the steps. Build comes here only with a
    // step above 0, and Go allows none above Last.
    constexpr Builder builders[] = {Region, Name, Avatar, Sign, Certificate, License};
    Ui page(column, Colors()), strip(bottom, Colors());
    builders[step - 1](page, strip);
    if (animate) Ui::Stagger(column, 0.03f);
}

// Whoever has his licence already finds it there when the program was closed before the last button.
constexpr auto KeptKey = "licence_shown";

// Any step but the last deletes the stored answers; when there are none, nothing is saved.
void Keep() {
    if (step == Last)
        Prefs::Set(KeptKey, Json::Write(answers));
    else if (Prefs::Has(KeptKey))
        Prefs::Delete(KeptKey);
    else
        return;
    Prefs::Save();
}

void TakeUp() {
    const auto kept = Json::Read<Answers>(Prefs::Text(KeptKey));
    // The builders index the regions without a test, so an unreadable copy or a region that is not
    // in the table is ignored and the greeting stays.
    if (!kept || !Data::Has(Data::Regions(), kept->region)) return;
    answers = *kept;
    step = Last;
}

// Somebody has played here since: they are not for the next one.
void ForgetAnswers() {
    answers = {};
    if (!Prefs::Has(KeptKey)) return;
    Prefs::Delete(KeptKey);
    Prefs::Save();
}

// The greeting's entrance is not spent behind the studio's film.
Task GreetAfterFilm() {
    co_await NextFrame();
    // With no film up after one frame, the greeting already built plays on undisturbed.
    if (!StudioIntro::Covers()) co_return;
    auto over = [] { return !StudioIntro::Covers(); };
    co_await Until(over);
    // Built a second time to start the entrance afresh, but only if the player is still at the
    // greeting.
    if (step == 0) Build(true);
}

}  // namespace

const Theme& Colors() {
    static const Theme theme = Theme::Make("#2563EB", "#2563EB", "#1E3A8A", "#0A0B0F", "#15171C");
    return theme;
}

void Head(Ui& page, std::string_view title, std::string_view line) {
    page.Title(title, 30);
    page.Sub(line, 14);
    page.Space(4);
}

int Step() { return step; }

void Show(ObjectArg layer) {
    step = 0;
    // Must come before TakeUp, or the licence of an earlier player would be opened for this one.
    // The flag is set at the first call whether or not anything is forgotten.
    if (!std::exchange(*begun, true) && Game::recordNumber > 0) ForgetAnswers();
    TakeUp();
    U::Clear(layer);
    root = U::Stretch(U::New("Onboarding", layer));
    BackKey::On(root, [] {
        if (step > 0) Go(step - 1);  // as "Назад" does
    });
    Build(true);
    root->Run(GreetAfterFilm);
}

void Go(int s) {
    step = std::clamp(s, 0, Last);
    Keep();
    Build(true);
}

void Build(bool animate) {
    // Only the content goes; the root stays, and with it the back key set in Show.
    U::Clear(root);
    auto ground = U::Img(root, Colors().bg, 0, "Ground");
    U::Stretch(ground);
    ground->SetTouchable(true);  // nothing behind is touched through it
    auto safe = U::New("Safe", root);
    safe->Add<BetweenBars>();
    if (step > 0) return BuildStep(safe, animate);

    Hello(root, safe);
    // The flag is used up only after a failed load, since && tests that first.
    if (Game::LoadFailed && !std::exchange(*brokenAsked, true)) CloudSave::OfferBroken();
}

void Finish() {
    // Zeroed before Keep, which would store the answers again if the step were still the last.
    step = 0;
    Keep();
    if (root) root->Destroy();
    Phone::I->FinishOnboarding();
}

void Install() { PhoneHooks::StartOnboarding = Show; }

}  // namespace Onboarding
