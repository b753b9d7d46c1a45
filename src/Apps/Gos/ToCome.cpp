// Pages that do not exist yet. Whoever builds one takes its line away here.
#include "UI/Kit/ToCome.h"

#include "Apps/Gos/GosApp.h"

void GosApp::BizPage(Ui& ui) { ToCome(ui, "Бизнес"); }
