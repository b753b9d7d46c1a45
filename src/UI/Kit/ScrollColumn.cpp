/*
 * Builds a viewport stretched over the area, a content column inside it, and a ScrollView on the
 * area itself that ties the two together.
 */
#include "UI/Kit/ScrollColumn.h"

using namespace Engine;

Ref<ScrollView> ScrollColumn(ObjectArg area, float spacing, Edges padding) {
    auto view = U::Img(area, Clear, 0, "Viewport");
    U::Stretch(view);
    view->SetTouchable(true);  // a drag that begins between the widgets scrolls too
    view->object().Add<RectClip>();

    auto content = U::New("Content", view);
    // Pivot and anchors sit at the top edge, so the height that FitV gives it grows downwards.
    content->rect.SetPivot({0.5f, 1});
    content->rect.SetAnchors({0, 1}, {1, 1});
    content->rect.SetOffsets({0, 0}, {0, 0});
    U::VL(content, spacing, padding.left, padding.right, padding.top, padding.bottom);
    U::FitV(content);

    auto scroll = area->Add<ScrollView>();
    scroll->viewport = &view->object();
    scroll->content = content;
    scroll->wheelStep = 40;
    return scroll;
}
