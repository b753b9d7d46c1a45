// AppView: the window of the open app. A stack of pages, each made by running a build function over a Ui; to
// rebuild a page the function runs again. Apps reach it through their Ui (Refresh, Push, Close) and through
// Phone.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "Engine/ScrollView.h"
#include "UI/AppBase.h"
#include "UI/Kit/SteadyRows.h"
#include "UI/Ui.h"

class AppView : public std::enable_shared_from_this<AppView> {
  public:
    // The window with a placeholder in place of the first page; BuildDeferred fills it.
    static std::shared_ptr<AppView> Open(AppBase& app, ObjectArg parent);

    AppBase& app;
    ObjectRef root;

    void Push(const std::string& title, Ui::Build build);
    bool Pop();  // false when only the first page is left
    void SelectTab(int tab);
    void Rebuild();        // the visible page, keeping its scroll position
    void BuildDeferred();  // the first page, if that has not happened yet
    void Settle();         // mends what interrupted animations left behind
    bool Gliding() const;  // the player has set the visible page going
    void FitToInsets();    // after Phone::StatusH or BottomSafe changed

  private:
    struct Page : std::enable_shared_from_this<Page> {
        std::string title;
        Ui::Build build;
        bool isRoot = false;
        bool built = false;
        bool leaving = false;  // it slides out and is gone in a moment
        double cameAt = -10;   // Clock::Now when it began to come in
        ObjectRef rect, content, shield;
        Ref<Engine::Image> shade;  // over the page below, while this one slides
        Ref<Engine::ScrollView> scroll;
        SteadyRows rows;
    };
    using PagePtr = std::shared_ptr<Page>;
    struct TabItem {
        Ref<Engine::Image> icon, pill;
        Ref<Engine::Text> label;
    };

    explicit AppView(AppBase& app) : app(app) {}
    void BuildWindow(ObjectArg parent);
    void BuildBar();
    void BuildTabBar();
    void PaintTabs();
    void FadeBar();
    void UpdateBar();

    void Show(const PagePtr& page);
    void Create(Page& page);
    void PadContent(Page& page);
    void BuildPlaceholder(Page& page);
    void BuildContent(Page& page, bool animate);
    void ComeIn(Page& page);
    void BuildKeepingScroll(Page& page);
    Ui MakeUi(Page& page);
    void Close(const PagePtr& page);
    void SlideIn(const PagePtr& page, const PagePtr& below);
    void SlideOut(const PagePtr& page, const PagePtr& below);
    void SlideTab(int from, int to);
    float Width() const;

    Theme theme_;
    std::vector<PagePtr> stack_;
    std::vector<TabItem> tabs_;
    ObjectRef pages_, bar_, tabBar_;
    Ref<Engine::Text> title_, back_;
    Ref<Engine::Image> barPicture_, barLine_;
};
