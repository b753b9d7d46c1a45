// Pages of the bank that are not built yet.
#include "Apps/BankApp.h"
#include "UI/Phone.h"
#include "UI/ToCome.h"

void BankApp::SavingsPage(Ui& ui) { ToCome(ui, "Вклады и копилка"); }
void BankApp::LoanOffers(Ui& ui) { ToCome(ui, "Кредиты"); }
void BankApp::ScorePage(Ui& ui) { ToCome(ui, "Кредитная история"); }
void BankApp::LoanSheet(const std::shared_ptr<Loan>& loan) {
    Phone::I->Toast("«" + loan->name + "» недоступно в этой сборке", true);
}
