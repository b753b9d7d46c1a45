/*
 * Passes on the minimum and preferred size of the object's own LayoutGroup, under priority 1.
 */
#include "UI/Kit/RoundLayoutFix.h"

#include "Engine/Object.h"

Engine::SizeRequest RoundLayoutFix::RequestSize(int axis) {
    auto group = object().Get<Engine::LayoutGroup>();
    if (!group) return {};
    auto wish = group->RequestSize(axis);
    return {.min = wish.min, .preferred = wish.preferred, .priority = 1};
}
