// Phone: the one simulated phone, and what every screen asks of it.
//
//     Phone::I->Toast("Сохранено");
//     Phone::I->Res(Game::PayFine(*fine), "Штраф оплачен", true);   // a refusal, or success with the cash sound
//     Phone::I->Alert("Продать?", text, {{"Отмена", {}, Btn::Ghost}, {"Продать", sell, Btn::Danger}});
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Core/AppId.h"
#include "Engine/Component.h"
#include "UI/AppBase.h"
#include "UI/Ui.h"

class AppView;
class SheetView;

struct AlertButton {
    std::string label;
    Action action;
    Btn style = Btn::Primary;
};

class Phone : public Engine::Component {
  public:
    static Ref<Phone> I;

    // Telling the player
    void Toast(const std::string& msg, bool error = false);
    void Alert(const std::string& title, const std::string& msg, std::vector<AlertButton> buttons = {});
    std::shared_ptr<SheetView> Sheet(const std::string& title, Ui::Build build, const Theme* theme = nullptr);
    void SheetClosed(SheetView* sheet);
    // The outcome of an action: err is the refusal (empty = done), ok the message of success.
    void Res(const std::string& err, const std::string& ok = "", bool cash = false);

    // Going about
    void OpenApp(AppId id);
    void GoHome();
    void Back();
    void OpenTab(int i);
    void SelectTab(int i) { OpenTab(i); }

    // Rebuilding
    void RefreshNow();
    void MarkDirty();
    void RebuildAll();
    void Restart();  // after the player's record was replaced
    void FinishOnboarding();
    bool Typing() const;

    static Ref<Engine::Image> Glass(ObjectArg parent, float radius, std::string_view name);
    // f(t) once a frame with t from 0 to 1, the first call in this one; then done. Check that your objects still exist.
    void Tween(float seconds, std::function<void(float)> f, Action done = {});
    static std::function<bool()> BackHook;  // a window that handles Back itself returns true

    // The screen and its layers, bottom to top
    ObjectRef screen, wallpaper, wallFx, snowFx, home, apps, onboard, overlay, lock, center, jail, banners, status,
        fullscreen, netGate, netPush, keyboardLayer, brightness;
    ObjectRef TopLayer() const;
    float StatusH = 0;     // height of the status bar area, in units
    float BottomSafe = 0;  // the bottom inset

    AppBase* App(AppId id) const;
    AppBase* OpenedApp() const;
    const std::shared_ptr<AppView>& View() const { return view; }
    const std::vector<std::shared_ptr<SheetView>>& OpenSheets() const { return sheets; }
    std::map<AppId, ObjectRef> iconRects;  // where each app's icon is on the home screen

    void OnCreate() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDestroy() override;

  private:
    friend struct PhoneParts;  // the files beside this one that build its screens
    std::shared_ptr<AppView> view;
    std::vector<std::shared_ptr<SheetView>> sheets;
    std::map<AppId, std::unique_ptr<AppBase>> registry;
    struct State;  // timers and flags of the frame loop
    std::shared_ptr<State> state;
};
