/*
 * Builds the greeting: wallpaper, logo, a changing word of welcome, the title, and the controls
 * that lead on. Scenery and texts go on the root, the controls on the safe area, which is brought
 * to the front. Enter gives the parts growing delays, so they come in one after another. The start
 * button and the account link both pass through AfterTerms, which puts the terms before their
 * action until they are accepted.
 */
#include "Core/Walls.h"
#include "UI/FirstRun/Steps.h"
#include "UI/FirstRun/Terms.h"
#include "UI/Kit/Ticker.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/Community.h"
#include "UI/Online/LoginForm.h"

using namespace Engine;

namespace Onboarding {
namespace {

ObjectRef Centred(ObjectArg object, float y, float w, float h) {
    return U::Place(object, 0.5f, 0.5f, 0, y, w, h);
}

// The fields are filled after Add, so whatever Appear does at its creation still sees its
// defaults.
void Enter(ObjectArg object, float delay, float fromScale = 0.965f, float seconds = 0.42f) {
    auto appear = object->Add<Appear>();
    appear->delay = delay;
    appear->duration = seconds;
    appear->fromScale = fromScale;
}

void Scenery(ObjectArg root) {
    auto wall = U::Sprite(root, Art::Wallpaper(0), {}, "Wall", false);
    U::Stretch(wall);
    Art::FitWall(wall, 0);
    U::Stretch(U::Img(root, Black.WithAlpha(0.25f), 0, "Shade"));
}

// The phone greets in several languages of the country.
void Greeting(ObjectArg root) {
    auto word = U::TxtW(root, "Привет", 66, White, Align::MiddleCenter, U::Wt::SemiBold, "Greeting");
    Enter(Centred(word, 110, 420, 90), 0.35f, 0.85f, 0.9f);
    word->object().Add<Ticker>()->Set(2.4f, [word, next = 0]() mutable {
        constexpr const char* words[] = {"Привет", "Салам", "Сәлем", "Здравствуй"};
        // Index 0 is on the screen already, so the first tick shows index 1, and after 3 it comes
        // round to 0. The 4 must equal the number of words.
        next = (next + 1) % 4;
        word->SetText(words[next]);
    });
}

void Title(ObjectArg root) {
    // All three lines have the same delay, so the title comes in as one block.
    auto line = [&](std::string_view text, int size, float alpha, U::Wt weight, float y, float h) {
        auto shown = U::TxtW(root, text, size, White.WithAlpha(alpha), Align::MiddleCenter, weight);
        Enter(Centred(shown, y, 380, h), 0.7f);
    };
    line("ВЕНДАРО АВТО", 26, 1, U::Wt::Bold, 30, 34);
    line("В РОССИИ", 14, 0.6f, U::Wt::SemiBold, 4, 20);
    line("Аукционы, гаражи, кредиты, блатные номера.\nКупи дешевле — продай дороже.", 15, 0.72f,
         U::Wt::Regular, -60, 50);
}

// Goes on at once, or after the terms have been accepted.
Action AfterTerms(ObjectRef root, Action next) {
    // Acceptance is asked at the press, not when the button is built: a press after the terms were
    // accepted goes straight on. `next` stays in the action and is copied to the terms, so a
    // second press still has it.
    return [root, next = std::move(next)] {
        if (Terms::Accepted()) return next();
        Terms::Show(root, next);
    };
}

void StartButton(ObjectRef root, ObjectArg safe) {
    // A copy, so that the white accent stays with this button and the shared colours are
    // untouched.
    Theme white = Colors();
    white.accent = White;
    white.onAccent = U::Hex("#0B0C10");
    auto strip = U::BottomStrip(U::New("Start", safe), 28, 56, 24, 24);
    U::VL(strip, 8);
    auto button = Ui(strip, white).Button("Начать", AfterTerms(root, [] { Go(1); }), {.h = 56});
    // The plate is found by its name inside the button, so this depends on how Ui::Button names
    // its children.
    button->object().Find("Face")->Get<Image>()->SetSprite(Art::RoundGradient(White, White));
    Enter(strip, 1);
}

ObjectRef Link(ObjectArg safe, std::string_view text, int size, Color color, U::Wt weight, float y, float h,
               Action action) {
    auto link = U::TxtW(safe, text, size, color, Align::MiddleCenter, weight);
    U::Clickable(link, std::move(action));
    return U::Place(link, 0.5f, 0, 0, y, 380, h);
}

}  // namespace

void Hello(ObjectArg whole, ObjectArg safe) {
    ObjectRef root = whole.Get();
    Scenery(root);
    Enter(Centred(U::Sprite(root, Art::GameLogo(), {}, "Logo"), 250, 150, 150), 0.1f, 0.6f);
    Greeting(root);
    Title(root);

    // The scenery was added to the root after the safe area and would otherwise cover the
    // controls.
    safe->MoveToLast();
    StartButton(root, safe);
    Enter(Link(safe, "У меня уже есть аккаунт", 15, White, U::Wt::SemiBold, 106, 26,
               AfterTerms(root, [] { CloudSave::LoginSheet(); })),
          1.1f);
    Enter(U::Place(Community::Row(safe, 40), 0.5f, 0, 0, 150, 330, 40), 1.2f);
    // It has no Enter, so it is there from the start. The empty action means that opening the
    // terms from here does not lead to the next step.
    Link(safe, "Нажимая «Начать», вы переходите к Условиям и положениям", 12, White.WithAlpha(0.5f),
         U::Wt::Medium, 4, 20, [root] { Terms::Show(root, {}); });
}

}  // namespace Onboarding
