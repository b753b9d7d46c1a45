// Short messages and questions: toasts, alerts and the outcome of an action.
#include "UI/Phone/Toasts.h"

#include "Engine/DoubleTaps.h"
#include "Engine/Log.h"
#include "Engine/Strings.h"
#include "Engine/Task.h"
#include "Game/Model.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Kit/ScrollColumn.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone/BackKey.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/SheetView.h"
#include "UI/Phone/State.h"
#include "UI/Theme.h"

using namespace Engine;

// Toasts

namespace {

constexpr float ToastTextWidth = 320;
constexpr std::string_view Over = "ToastOver";  // the name of one that fades before its time

// Above its edge, since the main button of a sheet lies at the bottom; below the status bar in any case.
float SheetTop() {
    const auto& sheets = Phone::I->OpenSheets();
    if (sheets.empty()) return 0;
    const float highest = Phone::I->overlay->rect.Height() - Phone::I->StatusH - 60;
    return std::min(sheets.back()->Height(), highest);
}

// Where a toast comes up from. While the player types: above the keyboard, and above the field that stands on
// it. Elsewhere it stays clear of an app's tabs, and in the first run of the button that goes on.
float ToastFloor() {
    if (IosKeyboard::IsOpen()) return IosKeyboard::Height() + 26;
    if (Phone::I->onboard->Find("Onboarding")) return Phone::I->BottomSafe + 36;
    const float call = PhoneHooks::CallCovers() ? Phone::I->BottomSafe + 112 : 0;  // above its round buttons
    if (const float top = SheetTop(); top > 0) return std::max(top - 40, call);
    if (call > 0) return call;
    if (PhoneHooks::ToastFloor > 0) return PhoneHooks::ToastFloor - 30;
    auto* app = Phone::I->OpenedApp();
    return Phone::I->BottomSafe + (app && !app->Tabs().empty() ? 10.0f : 0.0f);
}

// It makes way for the next toast only: what else comes up meanwhile, as a sheet, leaves it on top.
bool Replaced(ObjectRef toast) {
    auto& siblings = toast->Parent()->Children();
    return std::any_of(siblings.begin() + static_cast<ptrdiff_t>(toast->Index()) + 1, siblings.end(),
                       [](auto& other) { return other->Name() == "Toast"; });
}

// Half a second to notice it, then some 17 letters a second
float TimeToRead(const std::string& text) {
    return std::max(2.2f, 0.5f + 0.06f * static_cast<float>(Strings::Length(text)));
}

Task ToastLife(ObjectRef toast, float stays) {
    auto group = toast->GetOrAdd<Group>();
    group->SetBlocksTouches(false);
    float y = 0;
    for (float p = 0; p < 1;) {
        p = std::min(1.0f, p + 4 * Clock::Delta());
        group->SetAlpha(p);
        toast->rect.SetPosition({0, y = ToastFloor() + 20 + 30 * Ease::OutBack(p, 1.3f)});
        co_await NextFrame();
    }
    for (float rest = stays; rest > 0 && !Replaced(toast) && toast->Name() != Over; rest -= Clock::Delta()) {
        if (toast->Index() + 1 < toast->Parent()->ChildCount()) toast->MoveToLast();
        y += (ToastFloor() + 50 - y) * std::min(1.0f, 14 * Clock::Delta());
        toast->rect.SetPosition({0, y});
        co_await NextFrame();
    }
    for (float p = 0; p < 1; co_await NextFrame())
        group->SetAlpha(1 - (p = std::min(1.0f, p + 4 * Clock::Delta())));
    toast->Destroy();
}

// "Входим…"
bool TellsProgress(Object& child) {
    return child.Name() == "Toast" && std::ranges::any_of(child.GetInside<Text>(), [](auto& text) {
               return text->GetText().ends_with("…");
           });
}

// Wherever it stands. `end` may take it out of its layer.
template <class End>
void EachProgress(End end) {
    auto& phone = *Phone::I;
    std::vector<ObjectRef> found;
    for (auto& layer : {phone.overlay, phone.netPush, phone.fullscreen})
        for (auto& child : layer->Children())
            if (TellsProgress(*child)) found.push_back(child.get());
    for (auto& toast : found) end(toast);
}

// What comes now is its answer.
void DropProgress() {
    EachProgress([](auto& toast) { toast->Destroy(); });
}

}  // namespace

void Toasts::EndProgress() {
    EachProgress([](auto& toast) { toast->SetName(Over); });
}

void Toasts::Outcome(std::optional<AppId> askedIn, const std::string& title, const std::string& text,
                     std::vector<AlertButton> buttons) {
    Phone::CurrentApp() == askedIn ? Phone::I->Alert(title, text, std::move(buttons))
                                   : Phone::I->Toast(title);
}

void Phone::Toast(const std::string& msg, bool error) {
    if (error) Sfx::Error();
    DropProgress();
    // The last word of a screen that covered the whole phone is not in the way of what follows it.
    for (auto& layer : {netPush, fullscreen})
        if (auto last = layer->Find("Toast")) last->Destroy();
    auto pill = U::Img(DialogLayer(), U::Hex(error ? "#3B1215" : "#1E2027"), 22, "Toast");
    Ui::Border(pill, 22, error ? 0.2f : 0.1f);
    auto toast = U::Place(pill, 0.5f, 0, 0, ToastFloor() + 20, 100, 44);
    U::HL(toast, 8, 16, 18, 12, 12, Align::MiddleCenter);
    toast->Add<SizeFitter>()->SetFit(true, true);

    auto icon =
        U::Sprite(toast, Icons::Get(error ? Ic::Warn : Ic::Check), error ? Signal::Red : Signal::Green);
    U::LE(icon, 18, 18);
    auto text = U::TxtW(toast, msg, 14, White, Align::MiddleLeft, U::Wt::Medium);
    U::LE(text, -1, std::min(ToastTextWidth, text->PreferredWidth() + 2));
    toast->Run([toast, stays = TimeToRead(msg)] { return ToastLife(toast, stays); });
}

// Alerts

namespace {

void Separator(ObjectArg parent, bool upright) {
    auto line = U::Img(parent, U::A(White, 0.08f), 0, "Sep");
    if (upright)
        U::LE(line, 46, 1);
    else
        U::LE(line, 1);
}

constexpr float AlertWidth = 300, AlertTextHeight = 480;  // a longer text is scrolled

void AlertTexts(ObjectArg box, const std::string& title, const std::string& msg) {
    auto body = U::New("Body", box);
    U::VL(body, 6, 20, 20, 22, 18);
    U::TxtW(body, title, 17, White, Align::MiddleCenter, U::Wt::SemiBold);
    if (msg.empty()) return;
    auto text = U::TxtW(body, msg, 13, U::Hex("#A1A7B3"), Align::MiddleCenter, U::Wt::Regular);
    if (TextMeasure::Height(msg, text->Style(), AlertWidth - 40) <= AlertTextHeight) return;
    auto area = U::New("Scroll", body);
    U::LE(area, AlertTextHeight);
    text->object().SetParent(ScrollColumn(area, 0, {})->content);
}

void AlertChoice(ObjectArg row, ObjectRef alert, const AlertButton& choice) {
    auto button = U::New("Btn", row);
    U::LE(button, 48, -1, 1);
    bool strong = choice.style == Btn::Primary || choice.style == Btn::Danger;
    auto color = choice.style == Btn::Danger ? Signal::Red : Signal::Blue;
    auto label = U::TxtW(button, choice.label, 17, color, Align::MiddleCenter,
                         strong ? U::Wt::SemiBold : U::Wt::Regular);
    label->SetWrap(false);
    label->SetBestFit(11, 17);
    U::Stretch(label, 8, 0, 8, 0);
    U::Clickable(
        button,
        [alert, action = choice.action] {
            if (!alert) return;
            alert->Destroy();
            if (action) action();
        },
        false);
}

}  // namespace

// What covers the phone asks and answers too: one logs in on the server's screens, and writes to others in
// jail.
ObjectRef Phone::DialogLayer() const {
    if (netGate->ChildCount() || PhoneHooks::CallCovers()) return netPush;
    return fullscreen->ChildCount() || jail->ChildCount() ? fullscreen : overlay;
}

void Phone::Alert(const std::string& title, const std::string& msg, std::vector<AlertButton> buttons) {
    if (buttons.empty()) buttons = {{"OK", {}, Btn::Primary}};
    if (PhoneHooks::KeyboardOpen()) PhoneHooks::CloseKeyboard();  // it would lie over the answers
    DropProgress();
    auto alert = U::Stretch(U::New("AlertRoot", DialogLayer()));
    BackKey::On(alert);  // the question wants an answer
    auto dim = U::Img(alert, Clear, 0, "AlertDim");
    U::Stretch(dim);
    dim->SetTouchable(true);

    auto picture = U::Img(alert, U::Hex("#1E2027"), 18, "Alert");
    picture->SetTouchable(true);
    auto box = U::Place(picture, 0.5f, 0.5f, 0, 0, AlertWidth, 100);
    Ui::Border(box, 18, 0.08f);
    U::VL(box, 0);
    U::FitV(box);
    AlertTexts(box, title, msg);
    Separator(box, false);

    bool sideBySide = buttons.size() == 2;
    if (sideBySide && buttons[1].style == Btn::Ghost)
        std::swap(buttons[0], buttons[1]);  // the way out is left
    auto row = U::New("Buttons", box);
    if (sideBySide)
        U::HL(row, 0, 0, 0, 0, 0, Align::MiddleCenter);
    else
        U::VL(row, 0);
    for (size_t i = 0; i < buttons.size(); ++i) {
        if (i > 0) Separator(row, sideBySide);
        AlertChoice(row, alert, buttons[i]);
    }

    auto group = box->GetOrAdd<Group>();
    Tween(0.28f, [=](float t) {
        dim->SetColor(U::A(Black, 0.5f * t));
        box->rect.SetScale(1.12f - 0.12f * Ease::OutBack(t, 1.1f));
        group->SetAlpha(std::min(1.0f, 2 * t));
    });
}

// Sheets and outcomes

std::shared_ptr<SheetView> Phone::Sheet(const std::string& title, Ui::Build build, const Theme* theme) {
    auto* app = OpenedApp();
    const Theme& colors = theme ? *theme : app ? app->Theme() : Theme::Default();
    auto sheet = SheetView::Open(DialogLayer(), title, std::move(build), colors);
    if (!sheet->Closed()) sheets.push_back(sheet);
    return sheet;
}

void Phone::SheetClosed(SheetView* sheet) {
    std::erase_if(sheets, [=](auto& s) { return s.get() == sheet; });
}

void Phone::Res(const std::string& err, const std::string& ok, bool cash) {
    if (!err.empty()) return Toast(err, true);
    if (cash) Sfx::Cash();
    if (!ok.empty()) Toast(ok);
    Game::saveSoon = true;  // what the player did outlives a sudden end of the program
    Game::MarkChanged();
    RebuildAll();
    Input::TapHasActed();
}
