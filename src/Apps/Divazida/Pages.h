// The two pages on which the player stakes something, and what they share.
#pragma once
#include "UI/Ui.h"

namespace Spinning {

void MoneyPage(Ui& ui);
void CarPage(Ui& ui);

void Balance(Ui& ui);
void AdOffer(Ui& ui, float chance);  // without the boost
void GoButton(Ui& ui, const std::string& why, const std::string& label,
              Action go);  // `why`: it does not work now

}  // namespace Spinning
