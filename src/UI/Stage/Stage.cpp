/*
 * Builds the pages that cover the phone, finds the topmost, closes them at an arrest and tells a
 * game in each frame whether to stand still. For the last, Waits compares the time of the latest
 * input with two marks, touchAfter_ and wokeAt_; the game runs once the input is later than both.
 * AwaitTouch, BackAgain and a cover over the page move the first mark, a sleep of the machine the
 * second.
 */
#include "UI/Stage/Stage.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "Engine/Device.h"
#include "Engine/Input.h"
#include "UI/Phone.h"
#include "UI/Phone/BackKey.h"
#include "UI/Phone/Hooks.h"

using namespace Engine;

constexpr double Present = 3;  // seconds: who has touched the phone so shortly before is still there

ObjectRef Stage::Make(std::string_view name, Color ground, ObjectArg layer) {
    if (!Phone::I) return {};
    if (PhoneHooks::KeyboardOpen()) PhoneHooks::CloseKeyboard();
    auto picture = U::Img(layer ? layer : ObjectArg(Phone::I->fullscreen), ground, 0, name);
    picture->SetTouchable(true);
    auto root = U::Stretch(picture);
    U::Isolate(root);
    // The page is looked up when Back is pressed, since Open adds it to the root after Make has
    // returned.
    BackKey::On(root, [root] {
        if (auto page = root->Get<Stage>()) page->OnBack();
    });
    return root;
}

Ref<Stage> Stage::Top() {
    if (!Phone::I) return {};
    for (auto& layer : {Phone::I->fullscreen, Phone::I->overlay})
        for (auto& child : layer->Children() | std::views::reverse)
            if (auto page = child->Get<Stage>()) return page;
    return {};
}

void Stage::CloseAtArrest() {
    std::vector<Ref<Stage>> pages;  // closing one takes it out of its layer
    for (auto& layer : {Phone::I->fullscreen, Phone::I->overlay})
        for (auto& child : layer->Children())
            if (auto page = child->Get<Stage>(); page && !page->StaysAtArrest()) pages.push_back(page);
    for (auto& page : pages)
        if (page) page->Close();
}

// Reaches 0.1 s ahead, so a game has to call it in each frame.
void Stage::HoldPageBelow() { Phone::HoldUntil = std::max(Phone::HoldUntil, Clock::Now() + 0.1); }

// The middle of the screen is where everything that wants an answer lies.
bool Stage::Covered() const {
    const Ref<Object> target = Input::TargetAt(Device::ScreenPixels() * 0.5f);
    return target && !target->IsInside(object());
}

void Stage::AwaitTouch() { touchAfter_ = Clock::Now(); }

// Can lower the mark but not raise it: left at 100 and back at 101, the mark falls to 98, and a
// touch at 99 is enough.
void Stage::BackAgain() { touchAfter_ = std::min(touchAfter_, Clock::Now() - Present); }

bool Stage::Waits() {
    const bool covered = Covered();
    // While covered, the mark trails three seconds behind. If the cover goes at 50, input at 49
    // lets the game run on; input at 40 brings the invitation.
    if (covered) touchAfter_ = std::max(touchAfter_, Clock::Now() - Present);
    if (std::exchange(sleeps_, Clock::Sleeps()) != Clock::Sleeps()) wokeAt_ = Clock::Now();
    const bool left = !covered && Input::LastInput() <= std::max(touchAfter_, wokeAt_);
    if (left && !invitation_) {
        invitation_ = U::Stretch(U::Img(object(), Black.WithAlpha(0.6f), 0, "Invitation"));
        auto card = U::Img(invitation_, U::Hex("#16171C"), 24, "Card");
        U::Place(card, 0.5f, 0.5f, 0, 0, 300, 84);
        U::Stretch(U::TxtW(card, "Коснитесь экрана, чтобы продолжить", 17, White, Align::MiddleCenter,
                           U::Wt::SemiBold),
                   24, 0, 24, 0);
    }
    if (!left && invitation_) invitation_->Destroy();
    return covered || left;
}
