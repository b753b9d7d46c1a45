// Going about on the phone: opening and leaving apps, the way back, and rebuilding what is open.
#include "Engine/Input.h"
#include "Engine/InputField.h"
#include "Engine/Log.h"
#include "Game/Model.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone/AppView.h"
#include "UI/Phone/BackKey.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/IosSheet.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/SheetView.h"
#include "UI/Phone/State.h"
#include "UI/Stage/Stage.h"

using namespace Engine;

double Phone::HoldUntil = 0;

AppBase* Phone::AppOf(AppId id) const {
    auto found = registry.find(id);
    return found == registry.end() ? nullptr : found->second.get();
}
AppBase* Phone::OpenedApp() const { return view ? &view->app : nullptr; }
std::optional<AppId> Phone::CurrentApp() {
    if (!I || !I->view) return {};
    return I->view->app.Id();
}

// Measured from the middle of the apps layer, where an open window rests. An icon that is not
// there gives {0, 0}, so its window grows out of the middle and shrinks back into it.
Vec2 Phone::IconPlace(AppId id) const {
    auto found = iconRects.find(id);
    if (found == iconRects.end() || !found->second) return {};
    auto& icon = found->second->rect;
    return icon.PointIn(*apps, icon.Local().Center()) - apps->rect.Local().Center();
}

// A window smaller than the phone has the phone's round corners.
static void SetWindowScale(ObjectRef window, float scale) {
    window->rect.SetScale(scale);
    if (!window->Get<Mask>()) {
        window->Add<Image>();
        window->Add<Mask>()->SetShowPicture(false);
    }
    auto shape = window->Get<Image>();
    // The radius is 44 up to a scale of 0.9, 22 at 0.95 and 0 at full size, where the shape and
    // the mask are switched off.
    U::Round(shape, 44 * std::min(1.0f, 10 * (1 - scale)));  // they straighten out at the very end
    shape->SetEnabled(scale < 1);
    window->Get<Mask>()->SetEnabled(scale < 1);
}

// The refusals come before the open window is touched, so a call that is turned down leaves the
// current app in place. For the app that is open already, only what lies over it is closed.
void Phone::OpenApp(AppId id) {
    if (id == AppId::Logistic) id = AppId::VodivOvod;
    if (PhoneHooks::TutorialBlocks(id)) {
        if (PhoneHooks::TutorialRefusal) PhoneHooks::TutorialRefusal();
        return;
    }
    auto* app = AppOf(id);
    if (!app) return;
    if (state->jailScreen) return Toast("Телефон изъят — доступен только тюремный чат", true);
    CloseCenter();
    if (!PhoneHooks::LeaveChat()) return;
    CloseSheets();
    if (auto page = Stage::Top(); page && page->object().IsInside(*overlay)) page->Close();  // it hides apps,
    BackKey::LeaveAll(onboard);  // and so do a container's opening and the rules
    if (OpenedApp() == app) return;

    CloseFolder(true);  // a banner leads here from an open folder too
    // The old window goes at once, without shrinking, and `view` stays null while OnOpen runs.
    if (view) view->root->Destroy();
    view = nullptr;
    HomeVisible(true);
    if (Game::S) app->Seen();
    Log::Guard("app opening", [&] { app->OnOpen(); });
    HoldUntil = 0;
    try {
        view = AppView::Open(*app, apps);
    } catch (const std::exception& e) {
        // Nothing was assigned to `view` and the home screen is already visible, so a failed
        // window leaves the player there with a message, not in a half-built app.
        Log::Exception("[Phone] window of " + AppName(id), e.what());
        apps->ClearChildren();
        return Toast(std::string("Ошибка интерфейса: ") + e.what(), true);
    }

    auto window = view->root;
    auto group = window->GetOrAdd<Group>();
    // Grows from 0.12 of full size at the icon and is opaque after a quarter of the time.
    auto zoom = [=, from = IconPlace(id)](float t) {
        float q = Clamp01(Ease::OutQuint(t));
        window->rect.SetPosition(from * (1 - q));
        SetWindowScale(window, 0.12f + 0.88f * q);
        group->SetAlpha(std::min(1.0f, 4 * t));
    };
    Tween(0.38f, zoom, [=, phone = I, opened = view] {
        if (!window) return;
        window->rect.SetPosition({0, 0});
        SetWindowScale(window, 1);
        group->SetAlpha(1);
        // The player may have gone home or to another app during the 0.38 seconds. BuildDeferred
        // may change the view too, hence the second check: the home screen is hidden only under
        // the window that is still open.
        if (phone->view != opened) return;
        opened->BuildDeferred();
        if (phone->view == opened) phone->HomeVisible(false);
    });
}

void Phone::OpenApp(AppId id, int tab) {
    if (auto* app = AppOf(id)) app->Tab = tab;
    // The tab is switched here because OpenApp returns early for an app that is already open and
    // builds no new window.
    if (CurrentApp() == id) OpenTab(tab);
    OpenApp(id);
}

void Phone::GoHome() {
    if (!view) return;
    CloseSheets();
    auto window = view->root;
    auto place = IconPlace(view->app.Id());
    // From here on no app counts as open, though its window is still shrinking. An opening
    // animation that ends later sees that the view has changed and does not hide the home screen.
    view = nullptr;
    HomeVisible(true);
    if (!window) return;

    auto group = window->GetOrAdd<Group>();
    group->SetBlocksTouches(false);
    // From where it is: it may still be on its way in.
    auto shrink = [=, from = window->rect.Position(), size = window->rect.Scale().x](float t) {
        float e = Clamp01(Ease::InOut(t));
        window->rect.SetPosition(from + (place - from) * e);
        SetWindowScale(window, Lerp(size, 0.12f, e));
        // Opaque for the first 45% of the time, gone at 95%.
        group->SetAlpha(1 - Clamp01((t - 0.45f) * 2));
    };
    Tween(0.3f, shrink, [=] {
        if (window) window->Destroy();
    });
}

// One press undoes one thing, the topmost first: the keyboard, the selected field, whatever
// BackKey holds, a page inside the app, and at last the app itself.
void Phone::Back() {
    if (PhoneHooks::KeyboardOpen()) return PhoneHooks::CloseKeyboard();
    if (Typing()) return Input::Select({});  // into a field that edits itself
    if (BackKey::Press()) return;
    // The copy keeps the view alive until Pop returns, even if Pop replaces `view`.
    if (view && !std::shared_ptr(view)->Pop()) GoHome();
}

void Phone::OpenTab(int i) {
    if (auto opened = view) opened->SelectTab(i);
}

void Phone::CloseSheets() {
    // Goes over a copy, so the loop stays valid if closing a sheet changes `sheets`.
    for (auto& sheet : std::vector(sheets)) sheet->Close(true);
    IosSheet::Close();
}

// Rebuilding

bool Phone::Typing() const {
    if (PhoneHooks::KeyboardOpen()) return true;
    auto selected = Input::Selected();
    auto field = selected ? selected->Get<InputField>() : nullptr;
    // A field that is read-only, disabled or hidden does not count, so it does not hold up a
    // rebuild while it stays selected.
    return field && field->interactable && !field->readOnly && field->object().Active();
}

// What a finger is on must still be there when it lifts.
bool Phone::HandsOn() const { return Typing() || Input::PointerPressed(); }

void Phone::MarkDirty() { state->dirty = true; }

void Phone::DeferSheet(const std::shared_ptr<SheetView>& sheet) {
    auto& waiting = state->deferred;
    // A sheet waits once, however often it is deferred.
    if (std::find(waiting.begin(), waiting.end(), sheet) == waiting.end()) waiting.push_back(sheet);
}

// Rebuilds the open app at most once a frame and not under the player's hands. Otherwise only the
// dirty mark is left. The marks are cleared before Rebuild, so a change made during it marks the
// phone anew.
void Phone::RefreshNow() {
    if (HandsOn() || state->rebuiltFrame == Clock::Frame()) {
        state->dirty = true;
        return;
    }
    state->dirty = state->bgDirty = false;
    state->rebuiltFrame = Clock::Frame();
    state->lastRebuildAt = Clock::Now();
    if (auto opened = view) opened->Rebuild();
}

void Phone::RebuildAll() {
    RefreshNow();
    for (auto& sheet : std::vector(sheets)) sheet->Rebuild();
}

void Phone::Restart() {
    CloseSheets();
    if (view) view->root->Destroy();
    view = nullptr;
    HomeVisible(true);
    // `onboard` is not among these layers: what is on it outlives a restart, and the first run is
    // removed by name below.
    for (auto& layer : {home, lock, overlay, center, jail, fullscreen}) U::Clear(layer);
    state->centerOpen = false;
    state->locked = state->unlocking = false;
    if (!Game::S || !Game::S->registered) return MeetPlayer();
    if (auto firstRun = onboard->Find("Onboarding"))
        firstRun->Destroy();  // an account was restored from there
    BuildHome();
}

void Phone::FinishOnboarding() {
    BuildHome();
    Sfx::Win();
    if (PhoneHooks::NewsSeen) PhoneHooks::NewsSeen();
}
