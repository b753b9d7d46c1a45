// The screens of tenders: all lots of the company's cities, the sheet where it bids for one, and the envelopes that
// are opened one by one. The outcome is the model's (Game/Company/Tenders.h) and stands before the first is open.
#pragma once
#include "Game/Company/Tenders.h"
#include "UI/Ui.h"

namespace TenderUi {

void Section(Ui& ui);
void Open(int32_t region);
void Reveal(const TenderResult& result);

std::string Bonus(const RegionBiz& market);  // of its running contract: "35%"
int32_t LotNo(int32_t region);               // of the tender that it holds now
Engine::Color ChanceColor(float chance);
// Rewrites a button's label every second; at the end the page is rebuilt.
void CountDown(Ui& ui, Ref<Engine::Button> button, const std::string& text, double until);

}  // namespace TenderUi
