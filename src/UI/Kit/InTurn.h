// InTurn: what a page may show a moment later. It comes piece by piece, one with each frame, so that an app opens
// without a jerk. A page that is only built anew has all at once.
//
//     InTurn::Add(ui, {[=] { Card(ui, first); }, [=] { Card(ui, second); }});
#pragma once
#include <vector>

#include "UI/Ui.h"

namespace InTurn {

void Add(const Ui& ui, std::vector<Action> pieces);

}  // namespace InTurn
