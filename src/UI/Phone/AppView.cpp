/*
 * Runs the window of one open app: a bar, tabs if the app has them, and a stack of scrolling pages
 * whose last one is on top. Open shows the first page with a placeholder, which BuildDeferred
 * later replaces with the real content. Push and Pop change the stack at once and leave the
 * movement to tweens, so the picture lags behind the state for a moment; Settle brings the two
 * together without waiting. Rebuild makes the top page anew and keeps its scroll position.
 * Callbacks hold the view weakly, because it can be gone when they run.
 */
#include "UI/Phone/AppView.h"

#include <algorithm>
#include <cmath>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Engine/Strings.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/FillKeep.h"
#include "UI/Kit/ScrollKeep.h"
#include "UI/Kit/Ticker.h"
#include "UI/Motion/Ease.h"
#include "UI/Motion/Motion.h"
#include "UI/Motion/Spinner.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

constexpr float BarHeight = 44;  // below the status bar
constexpr float BackLabel = 26, IconRoom = 50;
constexpr float TabHeight = 56;
constexpr float Parallax = 0.3f;  // how far the page below moves along

// With a bottom inset of 24 this is 14.4 + 62 = 76.4 units.
float TabBarHeight() { return Phone::I->BottomSafe * 0.6f + 62; }

}  // namespace

std::shared_ptr<AppView> AppView::Open(AppBase& app, ObjectArg parent) {
    // The window is built only after a shared_ptr owns the view: its callbacks take
    // weak_from_this, which would still be empty in the constructor. The app is kept by reference
    // and must outlive the view.
    auto view = std::shared_ptr<AppView>(new AppView(app));
    view->BuildWindow(parent);

    auto first = std::make_shared<Page>();
    first->title = app.PageTitle();
    first->build = [&app](Ui& ui) { app.Build(ui); };
    first->isRoot = true;
    view->Create(*first);
    view->BuildPlaceholder(*first);
    view->Show(first);
    return view;
}

// The window

void AppView::BuildWindow(ObjectArg parent) {
    theme_ = app.Theme();
    root = U::Stretch(U::New("App_" + AppName(app.Id()), parent));

    auto background = U::Img(root, theme_.bg, 0, "Bg");
    U::Stretch(background, -1, -1, -1, -1);  // in a wide window the edge may lie between two pixels
    background->SetTouchable(true);
    U::Isolate(background);
    Log::Guard("app backdrop", [&] { app.Backdrop(&background->object()); });
    U::Place(U::Sprite(root, Art::Glow(), U::A(theme_.accent, 0.22f), "TopGlow", false), 0.5f, 1, 0, 160, 700,
             420);

    pages_ = U::Stretch(U::New("Pages", root));
    BuildBar();

    U::Place(U::Img(root, U::A(White, 0.85f), 3, "HomeBar"), 0.5f, 0, 0, 8, 134, 5);
    // The visible bar is only 5 units high, so an invisible zone of 200 by 22 around it takes the
    // tap.
    auto zone = U::Img(root, Clear, 0, "HomeZone");
    U::Place(zone, 0.5f, 0, 0, 0, 200, 22);
    U::Clickable(zone, [] { Phone::I->GoHome(); }, false);
    if (!app.Tabs().empty()) BuildTabBar();
}

void AppView::BuildBar() {
    barPicture_ = U::Img(root, U::A(theme_.bg, 0), 0, "Nav");
    bar_ = U::TopStrip(barPicture_, 0, Phone::I->StatusH + BarHeight);
    barLine_ = U::Img(bar_, U::A(White, 0), 0, "Sep");
    U::BottomStrip(barLine_, 0, 1);

    auto back = U::Place(U::New("Back", bar_), 0, 0, 4, 0, 170, 44);
    U::Place(U::Sprite(back, Icons::Get(Ic::ChevronL), theme_.accent2), 0, 0.5f, 6, 0, 20, 20);
    back_ = U::TxtW(back, "Домой", 17, theme_.accent2, Align::MiddleLeft, U::Wt::Regular);
    U::Place(back_, 0, 0.5f, BackLabel, 0, 140, 30);
    U::Clickable(back, [weak = weak_from_this()] {
        auto view = weak.lock();
        // Pop refuses when only the first page is left, and then the same button leads to the home
        // screen.
        if (view && !view->Pop()) Phone::I->GoHome();
    });

    title_ = Ellipsis::Line(bar_, app.Title(), 17, theme_.text, U::Wt::SemiBold, Align::MiddleCenter);
    auto icon = U::Sprite(bar_, Art::AppIcon(app.Id()));
    U::Place(icon, 1, 0, -14, 8, 28, 28);
    U::Clickable(icon, [] { Phone::I->GoHome(); });

    // The bar follows the scroll position by looking at it every 0.02 seconds, so whatever moves
    // the content, a finger or a rebuild, needs no call to FadeBar.
    bar_->Add<Ticker>()->Set(0.02f, [weak = weak_from_this()] {
        if (auto view = weak.lock()) view->FadeBar();
    });
}

void AppView::BuildTabBar() {
    auto bar = U::Img(root, U::A(theme_.bg, 0.94f), 0, "TabBar");
    tabBar_ = U::BottomStrip(bar, 0, TabBarHeight());
    bar->SetTouchable(true);
    U::TopStrip(U::Img(bar, U::A(White, 0.08f), 0, "Line"), 0, 1);
    auto row = U::TopStrip(U::New("Items", bar), 4, TabHeight);
    U::HL(row, 0, 6, 6, 0, 0, Align::MiddleCenter, true);

    auto labels = app.Tabs();
    auto icons = app.TabIcons();
    tabs_.clear();
    for (size_t i = 0; i < labels.size(); ++i) {
        auto tab = U::New("Tab", row);
        U::LE(tab, TabHeight, -1, 1);
        TabItem item;
        item.pill = U::Img(tab, U::A(theme_.accent, 0.18f), 14, "Pill");
        U::Place(item.pill, 0.5f, 1, 0, -4, 56, 30);
        // An app may name fewer icons than tabs; the rest get the house.
        item.icon = U::Sprite(tab, Icons::Get(i < icons.size() ? icons[i] : Ic::Home), theme_.sub);
        U::Place(item.icon, 0.5f, 1, 0, -9, 20, 20);
        item.label = U::TxtW(tab, labels[i], 10, theme_.sub, Align::UpperCenter, U::Wt::Medium);
        item.label->SetWrap(false);
        U::Place(item.label, 0.5f, 1, 0, -36, 90, 16);
        tabs_.push_back(item);
        U::Clickable(
            tab,
            [weak = weak_from_this(), i] {
                if (auto view = weak.lock()) view->SelectTab(static_cast<int>(i));
            },
            false);
    }
    // The home bar was made before the tab bar and would otherwise lie beneath it.
    root->Find("HomeBar")->MoveToLast();
    PaintTabs();
}

void AppView::PaintTabs() {
    for (size_t i = 0; i < tabs_.size(); ++i) {
        bool selected = static_cast<int>(i) == app.Tab;
        tabs_[i].icon->SetColor(selected ? theme_.accent2 : theme_.sub2);
        tabs_[i].label->SetColor(selected ? theme_.accent2 : theme_.sub2);
        tabs_[i].pill->object().SetActive(selected);
    }
}

// The large title scrolls away before the small one in the bar fades in.
void AppView::FadeBar() {
    if (stack_.empty()) return;
    auto& page = *stack_.back();
    float y = page.content->rect.Position().y;
    // The bar's background is full once the content has moved up by 30. The small title of a first
    // page starts at 34 and is full at 52, so at 43 it is half visible. Pushed pages show it from
    // the start.
    float shown = Clamp01(y / 30);
    title_->SetColor(U::A(theme_.text, page.isRoot ? Clamp01((y - 34) / 18) : 1));
    barPicture_->SetColor(U::A(theme_.bg, 0.94f * shown));
    barLine_->SetColor(U::A(White, 0.08f * shown));
}

void AppView::UpdateBar() {
    std::string way = "Домой";
    if (stack_.size() > 1) way = stack_[stack_.size() - 2]->title;
    // Up to 12 characters the button names the page it leads to; a longer title would take the
    // room of the one in the middle.
    back_->SetText(Strings::Length(way) < 13 ? way : "Назад");

    // In the middle, unless the way back needs the room.
    const auto& title = stack_.back()->title;
    // Say the window is 430 wide and the back label 48: free is 86 and most is 294. A title of 200
    // stays centred at left = 115. One of 280 would start at 75 and is moved to 86. One of 400 is
    // cut to 294. Because width never exceeds most, the upper bound of the clamp below is not less
    // than the lower one.
    const float free = BackLabel + back_->PreferredWidth() + 12, most = Width() - free - IconRoom;
    const float width = std::min(most, std::max(10.0f, TextMeasure::Width(title, title_->Style()) + 1));
    const float left = std::clamp((Width() - width) / 2, free, free + most - width);
    // The place is given from the middle of the bar, so a centred title gets 0: 115 + 100 - 215.
    U::Place(title_, 0.5f, 0, left + width / 2 - Width() / 2, 0, width, BarHeight);
    title_->object().Get<Ellipsis>()->Set(title);
}

// The heights come from the phone's insets, so all pages are padded again, also those hidden below
// the top one, which would otherwise come back with the old padding.
void AppView::FitToInsets() {
    if (!root) return;
    U::TopStrip(bar_, 0, Phone::I->StatusH + BarHeight);
    if (tabBar_) U::BottomStrip(tabBar_, 0, TabBarHeight());
    for (auto& page : stack_) PadContent(*page);
}

// Pages

void AppView::Create(Page& page) {
    page.rect = U::Stretch(U::New("Page", pages_));
    U::Isolate(page.rect);
    // The first page lets the window's backdrop through. A pushed page is opaque, since it slides
    // over the one below.
    auto background = U::Img(page.rect, page.isRoot ? Clear : theme_.bg, 0, "PageBg");
    U::Stretch(background);
    background->SetTouchable(true);

    auto viewport = U::Stretch(U::Img(page.rect, Clear, 0, "Viewport"));
    viewport->Add<RectClip>();
    page.content = U::New("Content", viewport);
    page.content->rect.SetPivot({0.5f, 1});
    // The content hangs from the top edge and takes the viewport's width. Its height comes from
    // its parts, and a growing y means that it has been scrolled up.
    page.content->rect.SetAnchors({0, 1}, {1, 1});
    page.content->rect.SetOffsets({0, 0}, {0, 0});
    U::VL(page.content, 12);
    U::FitV(page.content);

    // What has slid behind the bar is not pressed. The page still moves when a finger drags it from there.
    auto shield = U::Img(page.rect, Clear, 0, "BehindBar");
    shield->SetTouchable(true);
    page.shield = &shield->object();
    PadContent(page);

    page.scroll = page.rect->Add<ScrollView>();
    page.scroll->content = page.content;
    page.scroll->viewport = viewport;
    page.scroll->elasticity = 0.12f;
    page.scroll->deceleration = 0.135f;
    page.scroll->wheelStep = 40;
}

void AppView::PadContent(Page& page) {
    // With an inset of 24 this leaves 68 units at the bottom, or 132 with tabs. At the top a
    // status bar of 50 gives 100, which is 6 below the lower edge of the bar.
    float bottom = Phone::I->BottomSafe + 44 + (app.Tabs().empty() ? 0 : 64);
    page.content->Get<LineGroup>()->SetPadding(
        {16, 16, std::trunc(Phone::I->StatusH + 50), std::trunc(bottom)});
    U::TopStrip(page.shield, 0, Phone::I->StatusH + BarHeight);
}

Ui AppView::MakeUi(Page& page) {
    Ui ui(page.content, theme_);
    auto weak = weak_from_this();
    ui.Refresh = [weak] {
        if (auto view = weak.lock()) view->Rebuild();
    };
    ui.PushPage = [weak](const std::string& title, Ui::Build build) {
        if (auto view = weak.lock()) view->Push(title, std::move(build));
    };
    // Close means the page this Ui was made for, not the one on top when the call comes, so an
    // answer that arrives late cannot close another page.
    ui.Close = [weak, own = page.weak_from_this()] {
        auto view = weak.lock();
        if (auto page = own.lock(); view && page) view->Close(page);
    };
    return ui;
}

static void Headline(Ui& ui, const AppBase& app, const std::string& title, bool root) {
    if (!root) {
        ui.Title(title, 26);
        return;
    }
    auto head = ui.In(ui.Group(2));
    head.Root->SetName("Headline");
    head.Title(title, 32);
    if (auto subtitle = app.Subtitle(); !subtitle.empty()) head.Sub(subtitle, 14);
}

// Seen while the window zooms in, so that a heavy page cannot hold the animation up.
void AppView::BuildPlaceholder(Page& page) {
    Ui ui = MakeUi(page);
    Headline(ui, app, page.title, page.isRoot);
    float height = pages_->rect.Height();
    // Before the first layout the height is 0, and 700 is assumed: the spinner then stands 154
    // units under the headline.
    ui.Space(std::max(120.0f, 0.22f * (height > 0 ? height : 700)));
    Spinner::Create(ui.Row(40, 10, Align::MiddleCenter), 30, theme_.sub);
}

// Replaces all content of the page. The caller must hold a shared pointer to the page, because its
// build may take it off the stack. With animate the parts come in from now on; without it cameAt
// stays, so an entrance under way is continued and a finished one is not repeated.
void AppView::BuildContent(Page& page, bool animate) {
    page.built = true;
    // Taken before Clear, which removes the objects it looks at.
    FillKeep fills(page.content);
    U::Clear(page.content);
    Ui ui = MakeUi(page);
    Headline(ui, app, page.title, page.isRoot);
    try {
        auto build = page.build;  // it may close this very page
        build(ui);
    } catch (const std::exception& e) {
        Log::Exception("[AppView] " + page.title, e.what());
        // What was built before the exception stays, and the message follows it.
        if (page.content) ui.Label(std::string("Ошибка интерфейса: ") + e.what(), 13, Signal::Red);
    }
    if (!page.content) return;
    if (animate)
        page.cameAt = Clock::Now();
    else
        fills.GoOnIn(page.content);
    ComeIn(page);
}

// Part after part. What is built anew meanwhile, as when the server has answered, goes on from there.
void AppView::ComeIn(Page& page) {
    constexpr double longest = 0.82;
    const double since = Clock::Now() - page.cameAt;
    // Older content is simply there, without any entrance.
    if (since >= longest) return;
    Ui::Stagger(page.content, 0.035f);
    if (since <= 0) return;
    for (auto& part : page.content->Children())
        if (auto appear = part->Get<Appear>()) {
            // A part with a delay of 0.35 that is rebuilt 0.3 seconds after the start has 0.05
            // left. A delay below zero puts it in the middle of its movement, and the update right
            // here keeps it from being drawn at the beginning for one frame.
            appear->delay -= static_cast<float>(since);
            appear->OnUpdate();
        }
}

void AppView::BuildKeepingScroll(Page& page) {
    float y = page.content->rect.Position().y;
    // The rows must be remembered before the rebuild destroys them; Shift compares them with the
    // new ones afterwards.
    page.rows.Remember(page.content);
    BuildContent(page, false);
    if (!page.content) return;
    // The new heights are needed at once, for the shift as well as for the end of the scroll
    // range.
    page.content->LayOutNow();
    // The line that should stay still is the one just under the bar: scrolled by 200 with a status
    // bar of 50, it is 294 down the content. A page at its top stays at the top, so that new rows
    // there are seen.
    if (y > 0.5f) y += page.rows.Shift(page.content, y + Phone::I->StatusH + BarHeight);
    const float room = page.content->rect.Height() - page.scroll->viewport->rect.Height();
    // Content of 1500 in a viewport of 900 can move by 600, so 700 becomes 600. When it is shorter
    // than the viewport, room is negative and the page goes to 0.
    page.content->rect.SetPosition({0, std::clamp(y, 0.0f, std::max(0.0f, room))});
    page.scroll->velocity = {};
    ScrollKeep::On(page.scroll, page.content, y);
    page.rows.HushMoved(page.content);
}

void AppView::Rebuild() {
    if (stack_.empty() || !root) return;
    // While the player types or touches, the wish is only noted, and the phone rebuilds later.
    if (Phone::I->HandsOn()) return Phone::I->MarkDirty();
    // The temporary PagePtr keeps the page alive until the call returns, even if its build closes
    // it.
    BuildKeepingScroll(*PagePtr(stack_.back()));
}

bool AppView::Gliding() const { return !stack_.empty() && ScrollKeep::Gliding(stack_.back()->scroll); }

void AppView::BuildDeferred() {
    // Does its work once: choosing a tab may have built the first page already, and that must not
    // be thrown away.
    if (!root || stack_.empty() || stack_.front()->built) return;
    BuildContent(*PagePtr(stack_.front()), true);
}

// The stack

void AppView::Show(const PagePtr& page) {
    stack_.push_back(page);
    UpdateBar();
}

void AppView::Push(const std::string& title, Ui::Build build) {
    if (!root || stack_.empty()) return;
    auto below = stack_.back();
    auto page = std::make_shared<Page>();
    page->title = title;
    page->build = std::move(build);
    Create(*page);
    Show(page);
    SlideIn(page, below);
    // Built last, when the page is on the stack and its slide has begun: a build that closes its
    // own page then takes the usual way through Close, Pop and SlideOut.
    BuildContent(*page, true);
}

bool AppView::Pop() {
    if (stack_.size() < 2 || !root) return false;
    auto page = stack_.back();
    stack_.pop_back();
    auto below = stack_.back();
    // SlideIn switched the lower page off when it had covered it. It is built anew before it
    // shows, since what it displays may have changed meanwhile.
    below->rect->SetActive(true);
    BuildKeepingScroll(*below);
    UpdateBar();
    SlideOut(page, below);
    return true;
}

// A page that lies below others goes without the player seeing it: the way back leads past it.
void AppView::Close(const PagePtr& page) {
    const auto place = std::ranges::find(stack_, page);
    // Closing twice does no harm, as a page that has left the stack is not found, and the first
    // page cannot be closed at all.
    if (place == stack_.end() || page->isRoot || !root) return;
    if (page == stack_.back()) return void(Pop());
    stack_.erase(place);
    page->rect->Destroy();
    // The back button may have borne the title of the page just removed.
    UpdateBar();
}

float AppView::Width() const {
    float width = pages_->rect.Width();
    // The width is not known before the first layout; 430 stands in so that slides have a
    // distance.
    return width > 0 ? width : 430;
}

void AppView::SlideIn(const PagePtr& page, const PagePtr& below) {
    auto shade = page->shade = U::Img(below->rect, Clear, 0, "Shade");
    U::Stretch(shade);
    shade->SetTouchable(true);  // a second tap must not open the page twice
    auto slide = [=, width = Width(), under = below->rect, over = page->rect](float t) {
        // Once the player has gone back, SlideOut moves the same objects, and two tweens must not
        // pull at them.
        if (page->leaving) return;
        float e = Clamp01(Ease::OutQuint(t));
        over->rect.SetPosition({width * (1 - e), 0});
        // In a width of 430 the lower page ends 129 to the left, while the new one travels the
        // whole way.
        under->rect.SetPosition({-Parallax * width * e, 0});
        shade->SetColor(U::A(Black, 0.4f * e));
    };
    Phone::I->Tween(0.34f, slide, [=, under = below->rect] {
        if (page->leaving) return;
        if (shade) shade->object().Destroy();
        // A covered page is switched off. On a page that is leaving this must not happen, hence
        // the check above: the lower page is in use again.
        if (under && page->rect) under->SetActive(false);
    });
}

// From where the pages are: the player may go back while the page still slides in.
void AppView::SlideOut(const PagePtr& page, const PagePtr& below) {
    // Set before anything is measured or moved, as it stops the tween of SlideIn.
    page->leaving = true;
    page->rect->GetOrAdd<Group>()->SetInteractive(false);
    auto shade = page->shade;
    float dark = shade ? shade->GetColor().a : 0;
    // The lower page can be used at once, while the shade still fades.
    if (shade) shade->SetTouchable(false);
    float overFrom = page->rect->rect.Position().x, underFrom = below->rect->rect.Position().x;
    auto slide = [=, width = Width(), under = below->rect, over = page->rect](float t) {
        float e = Clamp01(Ease::OutCubic(t));
        over->rect.SetPosition({Lerp(overFrom, width, e), 0});
        // After a finished slide-in the lower page still lies at its parallax offset, so it
        // returns from there. After an interrupted one it starts from wherever it had got to.
        under->rect.SetPosition({underFrom * (1 - e), 0});
        if (shade) shade->SetColor(U::A(Black, dark * (1 - e)));
    };
    Phone::I->Tween(0.3f, slide, [=, over = page->rect] {
        if (over) over->Destroy();
        if (shade) shade->object().Destroy();
    });
}

// Tabs

void AppView::SelectTab(int tab) {
    if (!root) return;
    const int old = app.Tab, count = static_cast<int>(app.Tabs().size());
    // Too high a number gives the last tab, and an app without tabs gets 0.
    app.Tab = std::clamp(tab, 0, std::max(0, count - 1));

    // Pushed pages belong to the tab that is left, or to the first page the player returns to, and
    // go without a slide.
    while (stack_.size() > 1) {
        stack_.back()->rect->Destroy();
        stack_.pop_back();
    }
    PagePtr page = stack_.front();
    page->title = app.PageTitle();
    page->rect->SetActive(true);
    // The first page may have been hidden and shifted left under a pushed one.
    page->rect->rect.SetPosition({0, 0});
    page->content->rect.SetPosition({0, 0});
    page->scroll->velocity = {};
    if (auto keep = page->content->Get<ScrollKeep>()) keep->SetEnabled(false);  // that was the other tab
    BuildContent(*page, true);
    UpdateBar();
    PaintTabs();
    // Choosing the current tab again rebuilds it and returns to its top, but nothing slides.
    if (app.Tab != old) SlideTab(old, app.Tab);
}

void AppView::SlideTab(int from, int to) {
    auto content = stack_.front()->content;
    auto group = content->GetOrAdd<Group>();
    group->SetAlpha(0);
    // A tab further right comes in from the right, one further left from the left.
    float direction = to > from ? 1 : -1;
    auto rest = [content, group] {
        if (!content) return;
        // Only x is put back: y belongs to the scrolling, which may go on during the slide.
        content->rect.SetPosition({0, content->rect.Position().y});
        group->SetAlpha(1);
    };
    Phone::I->Tween(
        0.3f,
        [=, weak = weak_from_this()](float t) {
            auto view = weak.lock();
            // Another tab has been chosen since, and its own tween moves the content now.
            if (!view || view->app.Tab != to) return;
            float left = 1 - t;
            // The distance shrinks with the cube: 44 at the start, 5.5 halfway. Full opacity is
            // reached earlier, at t = 0.625.
            content->rect.SetPosition({direction * 44 * left * left * left, content->rect.Position().y});
            group->SetAlpha(Ease::OutCubic(Clamp01(1.6f * t)));
        },
        rest);
    Phone::I->Tween(0.32f, [pill = tabs_[static_cast<size_t>(to)].pill](float t) {
        pill->object().rect.SetScale(0.7f + 0.3f * Ease::OutBack(t, 2));
    });
}

// Puts everything where the tweens would have brought it: only the top page is active, unshifted,
// without shades and opaque. The scroll position is left alone.
void AppView::Settle() {
    for (auto& page : stack_) {
        if (!page->rect) continue;
        bool top = page == stack_.back();
        page->rect->SetActive(top);
        while (auto shade = page->rect->Find("Shade")) shade->Destroy();
        if (!top) continue;
        page->rect->rect.SetPosition({0, 0});
        auto position = page->content->rect.Position();
        if (std::abs(position.x) > 0.5f) page->content->rect.SetPosition({0, position.y});
        if (auto group = page->content->Get<Group>()) group->SetAlpha(1);
    }
    // Pages that had left the stack but were still sliding out are removed here. Counting down
    // keeps the remaining indices right if a child goes at once.
    for (size_t i = pages_->ChildCount(); i-- > 0;) {
        auto child = pages_->Child(i);
        bool known = std::any_of(stack_.begin(), stack_.end(), [&](auto& p) { return p->rect == child; });
        if (!known) child->Destroy();
    }
}
