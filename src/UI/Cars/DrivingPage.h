// DrivingPage: the driving school as a page or a sheet. Its rules: Game/Player/DrivingSchool.h.
#pragma once
#include "UI/Ui.h"

namespace DrivingSchool {

void Page(Ui& ui);  // below what the page shows already
void Open();        // as a sheet

}  // namespace DrivingSchool
