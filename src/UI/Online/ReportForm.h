// ReportForm: the button and the form with which a player tells support that he cannot play. The connection
// screens show it; what is sent: Net/Link/ProblemReport.h.
#pragma once
#include "UI/Ui.h"

void ReportForm(Ui& ui);
