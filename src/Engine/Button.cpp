#include "Engine/Button.h"

#include "Engine/Canvas.h"
#include "Engine/Object.h"

namespace Engine {

void Button::OnClick(PointerEvent&) {
    if (!interactable_ || !onClick) return;
    for (Ref<Object> o = &object(); o; o = o->Parent())
        if (auto group = o->Get<Group>(); group && group->Awake() && !group->Interactive()) return;
    auto click = onClick;  // it may replace itself
    click();
}

}  // namespace Engine
