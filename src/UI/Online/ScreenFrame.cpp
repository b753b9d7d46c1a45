/*
 * Builds the frame of a full-screen message: a ground, a scrollable page on it, and a centred
 * column for the content. Root comes first, and Column puts its page and the ScrollView on that
 * root. FitScreen then sizes the page and scales the column at each resize. IconRow, RoundIcon and
 * Track add ready parts to such a column.
 */
#include "UI/Online/ScreenFrame.h"

#include <algorithm>

#include "Engine/Canvas.h"
#include "Engine/ScrollView.h"
#include "UI/Phone.h"

using namespace Engine;

namespace ScreenFrame {
namespace {

constexpr float Smallest = 0.85f;  // of a column that is a little too high for the screen

// Above and below; the column never reaches under a camera.
float Margin() { return Phone::I ? Phone::I->StatusH - 10 : 36; }

// The column is in the middle of a page that is as high as the screen, or higher: then it can be scrolled.
class FitScreen : public Component {
  public:
    Vec2 offset;

    // Relies on the nesting that Column makes: column in page, page in the root that has the
    // ScrollView. With a screen of 800 and margins of 36 the room is 728. A column of 400 keeps
    // scale 1 and the page is 800 high; one of 1000 shrinks to 850, and the page of 922 scrolls.
    void OnResize() override {
        auto page = object().Parent(), screen = page->Parent();
        const float room = screen->rect.Height() - 2 * Margin(), height = object().rect.Height();
        const float scale = std::clamp(room / std::max(1.0f, height), Smallest, 1.0f);
        const float left = std::max(0.0f, room - scale * height);
        page->rect.SetHeight(scale * height + left + 2 * Margin());
        object().rect.SetScale(scale);
        // An upward shift stops at half the free height, where the column meets the upper margin:
        // with 328 left, at 164.
        object().rect.SetPosition({offset.x, std::min(offset.y, left / 2)});
        screen->Get<ScrollView>()->elastic = left == 0;
    }
};

}  // namespace

ObjectRef Root(ObjectArg parent, std::string_view name, std::string_view ground) {
    auto root = U::Stretch(U::New(name, parent));
    auto back = U::Img(root, U::Hex(ground), 0, "Bg");
    back->SetTouchable(true);
    U::Stretch(back);
    return root;
}

Ui Column(ObjectArg root, const Theme& theme, Vec2 offset, float width, float spacing) {
    auto page = U::Stretch(U::New("Page", root));
    // Hung by its upper edge, so a page that grows beyond the screen grows downwards.
    page->rect.SetPivot({0.5f, 1});
    auto scroll = root->Add<ScrollView>();
    scroll->content = page;
    scroll->wheelStep = 40;
    auto column = U::New("Col", page);
    // The height of 100 is a start value; FitV lets the content decide it.
    U::Place(column, 0.5f, 0.5f, offset.x, offset.y, width, 100);
    U::VL(column, spacing, 0, 0, 0, 0, Align::MiddleCenter);
    U::FitV(column);
    column->Add<FitScreen>()->offset = offset;
    return Ui(column, theme);
}

ObjectRef IconRow(Ui& ui, float height, std::string_view name) {
    auto row = U::New(name, ui.Root);
    U::LE(row, height);
    return row;
}

// Returns the icon, not the disc. By default a disc of 88 with insets of 24 leaves the icon 40.
Ref<Image> RoundIcon(ObjectArg row, const Theme& theme, const IconArgs& args) {
    auto disc = U::Img(row, U::A(theme.accent, args.alpha), args.size / 2, "Ic");
    U::Place(disc, 0.5f, 0.5f, 0, 0, args.size, args.size);
    auto icon = U::Sprite(disc, Icons::Get(args.icon), args.tint);
    U::Stretch(icon, args.inset, args.inset, args.inset, args.inset);
    return icon;
}

Ref<Image> RoundIcon(Ui& ui, const IconArgs& args) { return RoundIcon(IconRow(ui, args.size), ui.T, args); }

ObjectRef Track(Ui& ui, float width, std::string_view bar) {
    auto track = U::Img(IconRow(ui, 8, "BarRow"), U::Hex("#1C1C1E"), 3, "Track");
    U::Place(track, 0.5f, 0.5f, 0, 0, width, 6);
    // Clips the bar to the track, also when it is moved past an end.
    track->object().Add<RectClip>();
    // The bar starts with width 0; the caller widens it, up to `width` for a full track.
    return U::Place(U::Img(track, ui.T.accent, 3, bar), 0, 0.5f, 0, 0, 0, 6);
}

}  // namespace ScreenFrame
