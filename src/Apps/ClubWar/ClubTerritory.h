// ClubTerritory: the tasks that members of a club have in its cities. The server keeps them and pays through
// the inbox; here is the sheet "Территории клуба", and what the map and the clubs' app show of it.
#pragma once
#include <string>

#include "Net/Wire/WireWar.h"
#include "UI/Ui.h"

namespace ClubTerritory {

void Sheet(int32_t city);       // that city comes first; −1 = none does
void Card(Ui& ui);              // the way in, on the page of the own club
std::string Summary();          // in one line
int32_t ReadyIn(int32_t city);  // tasks free to take there; −1 = it is not the club's, or not known
void LoadIfOld();
void Paid();                        // the server has paid a task
std::string Left(int64_t seconds);  // "2 ч 5 мин"

}  // namespace ClubTerritory
