/*
 * Builds a sheet in layers: a dimming backdrop, a panel with title and close button, and a
 * scrolling area that the caller's build function fills. Open runs these steps in order and then
 * slides the panel up, Rebuild repeats the filling step without animation, and Close slides the
 * panel out and destroys the holder. The callbacks hold weak pointers, so the sheet's own objects
 * do not keep it alive. The build function may itself close the sheet, which is why closing_ and
 * content_ are tested again after it has run.
 */
#include "UI/Phone/SheetView.h"

#include "Core/Art.h"
#include "Engine/Log.h"
#include "UI/Kit/FillKeep.h"
#include "UI/Kit/ScrollKeep.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"
#include "UI/Phone/BackKey.h"
#include "UI/Phone/Hooks.h"

using namespace Engine;

namespace {

constexpr float Dim = 0.55f;
constexpr float Hidden =
    30;  // of the panel below the screen's edge, so that its lower corners are never seen
constexpr float HeadHeight = 60;
constexpr float MinHeight = 220;
constexpr float MaxShare = 0.9f;  // of the screen's height

}  // namespace

std::shared_ptr<SheetView> SheetView::Open(ObjectArg parent, const std::string& title, Ui::Build build,
                                           const Theme& theme) {
    if (PhoneHooks::KeyboardOpen()) PhoneHooks::CloseKeyboard();  // it would lie over the sheet
    // The constructor is private, which rules out make_shared. The shared pointer must exist
    // before the steps below, since they call weak_from_this.
    auto sheet = std::shared_ptr<SheetView>(new SheetView(theme));
    sheet->build_ = std::move(build);
    sheet->holder_ = U::Stretch(U::New("SheetRoot", parent));
    U::Isolate(sheet->holder_);
    BackKey::On(sheet->holder_, [weak = sheet->weak_from_this()] {
        if (auto sheet = weak.lock()) sheet->Close();
    });
    sheet->BuildPanel(title);
    sheet->BuildArea();
    sheet->BuildInner(true);
    if (!sheet->closing_) sheet->SlideUp();
    return sheet;
}

void SheetView::BuildPanel(const std::string& title) {
    auto close = [weak = weak_from_this()] {
        if (auto sheet = weak.lock()) sheet->Close();
    };
    dim_ = U::Img(holder_, Clear, 0, "SheetDim");
    U::Stretch(dim_);
    U::Clickable(dim_, close, false);

    auto panel = U::Img(holder_, U::Hex("#14161B"), 28, "Sheet");
    panel->SetTouchable(true);
    // The height of 400 is provisional: FitHeight sets the real one after the content is laid out.
    panel_ = U::BottomStrip(panel, -Hidden, 400);
    Ui::Border(panel, 28, 0.08f);
    U::Place(U::Sprite(panel, Art::Glow(), U::A(theme_.accent, 0.12f), "Glow", false), 0.5f, 1, 0, 120, 600,
             300);
    U::Place(U::Img(panel, U::A(White, 0.25f), 3, "Grab"), 0.5f, 1, 0, -8, 38, 5);
    auto name = U::TxtW(panel, title, 19, theme_.text, Align::MiddleLeft, U::Wt::Bold);
    name->SetBestFit(12, 19);
    U::TopStrip(name, 20, 30, 20, 60);

    auto button = U::Img(panel, U::A(White, 0.08f), 15, "Close");
    closeButton_ = U::Place(button, 1, 1, -16, -20, 30, 30);
    U::Stretch(U::Sprite(button, Icons::Get(Ic::Cross), theme_.sub), 9, 9, 9, 9);
    U::Clickable(button, close);
}

void SheetView::BuildArea() {
    auto area = U::Stretch(U::New("Area", panel_), 0, HeadHeight, 0, Phone::I->BottomSafe + Hidden);
    auto viewport = U::Stretch(U::Img(area, Clear, 0, "Viewport"));
    viewport->Get<Image>()->SetTouchable(true);
    viewport->Add<RectClip>();
    content_ = U::New("Content", viewport);
    content_->rect.SetPivot({0.5f, 1});
    // Anchored and pivoted at the top edge, the content grows downwards, and its y position is the
    // scroll offset that Rebuild saves and restores.
    content_->rect.SetAnchors({0, 1}, {1, 1});
    content_->rect.SetOffsets({0, 0}, {0, 0});
    U::VL(content_, 12, 16, 16, 4, 12);
    U::FitV(content_);

    scroll_ = area->Add<ScrollView>();
    scroll_->content = content_;
    scroll_->viewport = viewport;
    scroll_->wheelStep = 40;
}

void SheetView::BuildInner(bool animate) {
    FillKeep fills(content_);
    U::Clear(content_);
    Ui ui(content_, theme_);
    ui.Refresh = [weak = weak_from_this()] {
        if (auto sheet = weak.lock()) sheet->Rebuild();
    };
    ui.Close = [weak = weak_from_this()] {
        if (auto sheet = weak.lock()) sheet->Close();
    };
    // A build function that throws leaves the rows it has made so far, followed by the error in
    // red; the sheet stays usable and can be closed.
    try {
        build_(ui);
    } catch (const std::exception& e) {
        Log::Exception("[SheetView]", e.what());
        if (content_) ui.Label(std::string("Ошибка: ") + e.what(), 13, Signal::Red);
    }
    // An instant Close from within the build function destroys the holder and the content with it.
    if (!content_) return;

    // FitHeight reads the content's height, so the layout cannot wait for the next frame.
    content_->LayOutNow();
    FitHeight();
    if (animate)
        Ui::Stagger(content_, 0.03f);
    else
        fills.GoOnIn(content_);
}

// As high as the content, as far as the screen allows.
void SheetView::FitHeight() {
    // With content 300 high and BottomSafe 34 this gives 300 + 60 + 30 + 34 + 30 = 454. On a
    // holder 800 high the limit is 720; content beyond that scrolls.
    float wanted = content_->rect.Height() + HeadHeight + 30 + Phone::I->BottomSafe + Hidden;
    float most = MaxShare * holder_->rect.Height();
    panel_->rect.SetHeight(wanted < MinHeight ? MinHeight : std::min(wanted, most));
}

float SheetView::Height() const { return panel_ ? panel_->rect.Height() - Hidden : 0; }

void SheetView::SlideUp() {
    float height = panel_->rect.Height();
    Phone::I->Tween(0.42f, [=, panel = panel_, dim = dim_](float t) {
        // At height 454 the panel moves from -454, wholly below the edge, to -30. OutBack
        // overshoots on the way, and the Hidden strip then keeps a gap from opening under the
        // panel.
        panel->rect.SetPosition({0, Ease::OutBack(t, 0.8f) * (height - Hidden) - height});
        dim->SetColor(U::A(Black, Dim * Clamp01(1.5f * t)));
    });
}

void SheetView::Rebuild() {
    if (closing_ || !content_) return;
    // Replacing the rows now would disturb typing or scrolling, so the phone keeps the sheet in a
    // list and rebuilds it later.
    if (Phone::I->HandsOn() || ScrollKeep::Gliding(scroll_)) return Phone::I->DeferSheet(shared_from_this());
    // The offset and the rows must be read before BuildInner clears the content; they are applied
    // to the new rows afterwards.
    float y = content_->rect.Position().y;
    rows_.Remember(content_);
    BuildInner(false);
    if (closing_ || !content_) return;
    content_->rect.SetPosition({0, y});
    ScrollKeep::On(scroll_, content_, y);
    rows_.HushMoved(content_);
}

void SheetView::Close(bool instant) {
    // A lock also stops an instant close. The backdrop, the back key, the button and ui.Close all
    // end up here.
    if (closing_ || locked_) return;
    // Set before the calls below, so that a Close they might lead back to returns at once.
    // Closed() is true from here on, Dead() only when the holder is gone.
    closing_ = true;
    auto self = shared_from_this();                               // the phone's list may hold the last one
    if (PhoneHooks::KeyboardOpen()) PhoneHooks::CloseKeyboard();  // it goes down together with its sheet
    Phone::I->SheetClosed(this);
    if (!holder_) return;
    if (instant) return holder_->Destroy();

    BackKey::Off(holder_);
    dim_->SetTouchable(false);
    panel_->GetOrAdd<Group>()->SetInteractive(false);  // what was tapped once must not run twice
    // Starts from the present position and darkness, as the opening may not have finished.
    // Squaring t makes the panel gather speed: at half time it has gone a quarter of the way.
    float from = panel_->rect.Position().y, to = -panel_->rect.Height() - 10, dark = dim_->GetColor().a;
    Phone::I->Tween(
        0.26f,
        [=, panel = panel_, dim = dim_](float t) {
            panel->rect.SetPosition({0, Lerp(from, to, t * t)});
            dim->SetColor(U::A(Black, dark * (1 - t)));
        },
        [holder = holder_] {
            if (holder) holder->Destroy();
        });
}

std::shared_ptr<SheetView> SheetView::Lock() {
    locked_ = true;
    closeButton_->SetActive(false);
    return shared_from_this();
}

void SheetView::Unlock() {
    locked_ = false;
    if (closeButton_) closeButton_->SetActive(true);
}

// Jumps to the same position and darkness that SlideUp reaches at t = 1, after measuring the
// height again. A closing sheet is left to its own movement.
void SheetView::Settle() {
    if (closing_ || !panel_) return;
    FitHeight();
    panel_->rect.SetPosition({0, -Hidden});
    dim_->SetColor(U::A(Black, Dim));
}
