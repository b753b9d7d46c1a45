// Pages that do not exist yet. Whoever builds one takes its line away here.
#include "UI/ToCome.h"

#include "Apps/GosApp.h"

void GosApp::RegPage(Ui& ui) { ToCome(ui, "Регистрация ТС"); }
void GosApp::ReservePage(Ui& ui) { ToCome(ui, "Мои номера"); }
void GosApp::RollPage(Ui& ui) { ToCome(ui, "Номерные знаки"); }
void GosApp::SpecialPage(Ui& ui) { ToCome(ui, "Особые номера"); }
void GosApp::CustomPage(Ui& ui) { ToCome(ui, "Свой номер"); }
void GosApp::BuyoutPage(Ui& ui) { ToCome(ui, "Госвыкуп ТС"); }
void GosApp::BizPage(Ui& ui) { ToCome(ui, "Бизнес"); }
void GosApp::BizTaxPage(Ui& ui) { ToCome(ui, "Налоги бизнеса"); }
