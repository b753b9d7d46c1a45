// Follow: a sheet is built once, but what it shows goes on living. This builds it anew as soon as `look`
// gives something else.
//
//     Follow(ui, [car] { return car->state; });
#pragma once
#include "UI/Ui.h"

template <class Look>
void Follow(Ui& ui, Look look) {
    ui.Live(
        [look, was = look(), refresh = ui.Refresh] {
            if (look() != was) refresh();
        },
        1);
}
