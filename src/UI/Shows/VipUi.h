// VipUi: what VIP status gives, what it would have saved the player, and until when he has it. The same page
// is an app (Apps/Vip) and a sheet that other screens open.
#pragma once
#include "UI/Ui.h"

namespace VipUi {

inline constexpr Color Gold = U::Hex("#FFC93C");

void Sheet();
int64_t Until();  // when the player's status ends; known without a connection too
void Content(Ui& ui);

struct Row {
    std::string what, usual, vip;
};
std::vector<Row> Compare();

// What the player has paid, by the operations that his bank still remembers, and what he owes. With VIP both
// would be nothing.
struct Saved {
    int64_t debt = 0, spent = 0;
};
Saved WouldSave();

}  // namespace VipUi
