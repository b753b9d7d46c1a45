// Vacancies: work in the businesses of other players. The search ends with their list; each has a page with
// its positions and reviews. What all screens of businesses share is in UI/Works/WorksUi.h.
#pragma once
#include <cstdint>

#include "UI/Ui.h"

namespace WorksUi {

void ShiftCard(Ui& ui);  // the shift that runs, if one does
void Vacancies(Ui& ui);
void VacancyPage(Ui& ui, int64_t business);
void Companies(Ui& ui);              // the employers, the best first
void OpenVacancy(int64_t business);  // from anywhere

}  // namespace WorksUi
