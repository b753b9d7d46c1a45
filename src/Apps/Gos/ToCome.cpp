// Pages that do not exist yet. Whoever builds one takes its line away here.
#include "UI/ToCome.h"

#include "Apps/GosApp.h"

void GosApp::BizPage(Ui& ui) { ToCome(ui, "Бизнес"); }
