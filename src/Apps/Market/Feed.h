// Feed: how the feed is asked for, and the filter's own controls.
#pragma once
#include "Apps/Market/MarketOnline.h"

namespace MarketOnline {

std::string FeedRoute();                  // the address that answers all that the player has chosen
std::string CatModels(int32_t category);  // as the server is asked for them, "-1" when there are none
void AskAnew(const Action& refresh);      // after a choice: asks at once and rebuilds the screen

void FilterBar(Ui& ui);  // opens the sheet, and shows every condition that is set
void FilterSheet();
const Names& Brands();  // of all models that are sold freely, sorted

std::string PriceText(int64_t least, int64_t most);  // "от 1 млн ₽"; below 1 = no limit
std::string YearText(int32_t least, int32_t most);
int64_t ParseL(const std::string& text);  // its digits as a number, 0 without any

}  // namespace MarketOnline
