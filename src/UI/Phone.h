// Phone: the one simulated phone, and what every screen asks of it.
//
//     Phone::I->Toast("Сохранено");
//     Phone::I->Res(Game::PayFine(*fine), "Штраф оплачен", true);  // a refusal, or success and its sound
//     Phone::I->Alert("Продать?", text, {{"Отмена", {}, Btn::Ghost}, {"Продать", sell, Btn::Danger}});
//
// Its screens are built in the files of UI/Phone/, one a theme.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Core/AppId.h"
#include "Engine/Clock.h"
#include "Engine/Component.h"
#include "Net/Link/Screen.h"  // AlertButton
#include "UI/AppBase.h"
#include "UI/Ui.h"

class AppView;
class PageSnap;
class SheetView;
struct Folder;
struct Note;

class Phone : public Engine::Component {
  public:
    static Ref<Phone> I;
    using Apps = std::map<AppId, std::unique_ptr<AppBase>>;
    // Makes the phone and everything on it; once, after App::Start. StartPhone (Start/Apps.h) knows the apps.
    static Ref<Phone> Start(Apps apps);

    // Telling the player
    void Toast(const std::string& msg, bool error = false);
    void Alert(const std::string& title, const std::string& msg, std::vector<AlertButton> buttons = {});
    std::shared_ptr<SheetView> Sheet(const std::string& title, Ui::Build build, const Theme* theme = nullptr);
    void SheetClosed(SheetView* sheet);
    // The outcome of an action: err is the refusal (empty = done), ok the message of success.
    void Res(const std::string& err, const std::string& ok = "", bool cash = false);
    void ShowBanner(AppId app, const std::string& title, const std::string& text);
    void HideBanner(ObjectRef banner);
    void DismissBanner(ObjectRef banner, Vec2 direction);
    void BotPush(const std::string& title, const std::string& text);  // the help bot; seen above everything

    // Going about
    void OpenApp(AppId id);
    void OpenApp(AppId id, int tab);  // also when it is open already
    void GoHome();
    void Back();  // windows say what it does in Phone/BackKey.h
    void OpenTab(int i);
    void SelectTab(int i) { OpenTab(i); }
    void OpenCenter();  // the notification centre
    void CloseCenter();
    void OpenFolder(const std::string& name, const std::vector<AppId>& apps, ObjectRef from);
    void CloseFolder(bool instant);
    void ShowLock();
    void Unlock();
    bool IsLocked() const;

    // Rebuilding
    void RefreshNow();
    void MarkDirty();
    void RebuildAll();
    // Rebuild it when the player has stopped typing
    void DeferSheet(const std::shared_ptr<SheetView>& sheet);
    void Restart();  // after the player's record was replaced
    void BuildHome(bool animate = true);
    void FinishOnboarding();
    bool Typing() const;
    bool HandsOn() const;     // the player types or touches: nothing is rebuilt under his fingers
    static double HoldUntil;  // no rebuild of the open app by itself before this Clock::Now

    static Ref<Engine::Image> Glass(ObjectArg parent, float radius, std::string_view name);
    // f(t) once a frame with t from 0 to 1, the first call in this one; then done. Check that your objects
    // still exist.
    void Tween(float seconds, std::function<void(float)> f, Action done = {});
    static std::string RusDate(const Engine::Clock::Date& date);  // "Понедельник, 3 марта"

    // The screen and its layers, bottom to top
    ObjectRef screen, wallpaper, wallFx, snowFx, home, apps, onboard, overlay, lock, center, jail, banners,
        status, fullscreen, netGate, netPush, keyboardLayer, brightness;
    ObjectRef TopLayer() const;
    ObjectRef DialogLayer() const;  // of toasts, alerts and sheets: above whatever covers the phone
    float StatusH = 50;             // height of the status bar area, in units
    float BottomSafe = 24;          // the bottom inset
    bool Framed() const;            // drawn as a device with a case, on screens wider than a phone
    static void ApplyFrameRate();   // again after the preference "vendaro_fps60" changed
    static int MaxHz();             // what the display can do
    static int FullRate();          // frames a second while the phone is in use

    // Apps
    AppBase* AppOf(AppId id) const;
    AppBase* OpenedApp() const;
    static std::optional<AppId> CurrentApp();
    const std::shared_ptr<AppView>& View() const { return view; }
    const std::vector<std::shared_ptr<SheetView>>& OpenSheets() const { return sheets; }
    static int BadgeCount(AppId id);
    ObjectRef IconOf(AppId id) const;      // where its icon is on the screen now, if it is
    std::map<AppId, ObjectRef> iconRects;  // where each app's icon, or its folder, is on the home screen

    void OnCreate() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDestroy() override;

  private:
    struct State;  // timers and flags, see Phone/State.h

    void ComeToLife();
    void Listen();
    void MeetPlayer();  // the first run

    // The screen (Phone/Screen.cpp)
    void BuildCanvas();
    void Adapt(bool force);
    void FitToInsets();

    // The frame loop (Phone/FrameLoop.cpp, Phone/Gates.cpp)
    void TickModel();
    void TickTutorial();
    void YieldLayers();
    void TickCrime();
    void TickServerScreens();
    void TickOffline(bool registered);
    void TickTerms();
    void TickBanners();
    void TickBackKey();
    void TickSave();
    void RebuildWhatChanged();
    void Settle();
    void CloseEverything();

    // Windows (Phone/Windows.cpp)
    void CloseSheets();
    Vec2 IconPlace(AppId id) const;  // from the middle of the apps layer

    // The home screen (Phone/HomeScreen.cpp, Phone/AppIcons.cpp)
    void HomeVisible(bool visible);
    void BuildBankWidget(float y);
    void BuildWalletWidget(float y);
    void BuildLevelWidget(float y);
    void BuildAuctionWidget(float y);
    void BuildPages(float y);
    void BuildDots(Ref<PageSnap> snap);
    void BuildBottomRow();
    void MakeIcon(ObjectArg parent, AppId id, float x, float y, bool label, bool dock);
    void MakeFolder(ObjectArg parent, const Folder& folder, float x, float y);
    void FolderApp(ObjectArg panel, AppId id, size_t index);

    void BuildStatusBar();
    void NoteCard(ObjectArg parent, const Note& note, float y, float margin);  // on the lock screen

    std::shared_ptr<AppView> view;
    std::vector<std::shared_ptr<SheetView>> sheets;
    Apps registry;
    std::shared_ptr<State> state;
};
