/*
 * Runs a button's action on a click, unless an awake group on its own object or above it is not
 * interactive.
 */
#include "Engine/Button.h"

#include "Engine/Canvas.h"
#include "Engine/Object.h"

namespace Engine {

bool Button::Listens() const {
    for (Ref<Object> o = &object(); o; o = o->Parent())
        if (auto group = o->Get<Group>(); group && group->Awake() && !group->Interactive()) return false;
    return true;
}

void Button::OnClick(PointerEvent&) {
    if (!onClick || !Listens()) return;
    auto click = onClick;  // it may replace itself
    click();
}

}  // namespace Engine
