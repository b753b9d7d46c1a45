// InTurn: what a page may show a moment later. It comes piece by piece, one with each frame, so that an app opens
// without a jerk. A page that is only built anew has all at once.
//
//     InTurn::Add(ui, {[=] { Card(ui, first); }, [=] { Card(ui, second); }});
//     InTurn::Rows(ui, cities.size(), [=](size_t i) { CityRow(*list, cities[i]); });
#pragma once
#include <functional>
#include <vector>

#include "UI/Ui.h"

namespace InTurn {

void Add(const Ui& ui, std::vector<Action> pieces);
void Rows(const Ui& ui, size_t count,
          const std::function<void(size_t i)>& row);  // a screenful with each frame

}  // namespace InTurn
