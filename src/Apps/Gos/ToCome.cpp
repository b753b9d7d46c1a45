// Pages that do not exist yet. Whoever builds one takes its line away here.
#include "UI/ToCome.h"

#include "Apps/GosApp.h"

void GosApp::BuyoutPage(Ui& ui) { ToCome(ui, "Госвыкуп ТС"); }
void GosApp::BizPage(Ui& ui) { ToCome(ui, "Бизнес"); }
void GosApp::BizTaxPage(Ui& ui) { ToCome(ui, "Налоги бизнеса"); }
