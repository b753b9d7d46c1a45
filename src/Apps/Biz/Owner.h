// Owner: the tab "Бизнесы" of "Моё дело", where a player opens businesses in which others work, and the page
// of each. The server keeps their books; every button here sends it an action and shows the business as it is
// then.
//
// Files: OwnerTab the tab and the catalogue; OwnerPage one business; OwnerSalaries, OwnerSupplies, OwnerPlant
// and OwnerLogo parts of its page.
#pragma once
#include "UI/Works/WorksUi.h"

namespace WorksUi {

// Told before he opens a business, and on its page
inline const std::string SoldBySystem =
    "Бизнес, который 7 реальных дней подряд в убытке или 7 дней без живых работников, система продаёт за 40% "
    "вложений и кассы";

void OwnerTab(Ui& ui);
void OwnerPage(Ui& ui, int64_t business);

// Parts of the page
void Salaries(Ui& ui, const NWork& work);
void ForgetSalaries();  // those that were chosen and not saved
void Supplies(Ui& ui, const NWork& work);
int32_t SupplyUse(const NWork& work);  // of a shift; with less in stock it brings much less
void SupplierBlock(Ui& ui, const WorkPtr& work);
void PlantBlock(Ui& ui, const NWork& work);
void LogoBlock(Ui& ui, const NWork& work);

extern Answer<NWorksRes> types;                // of businesses
std::string CatGoods(const std::string& cat);  // "продукты"

// An owner's action and what is said when it was done. What costs money is paid before.
struct Price {
    int64_t sum = 0;
    std::string title;  // in the ledger
};
void Manage(int64_t business, const std::string& action, const NWorkReq& request, const std::string& done,
            const Price& price = {});
bool MayPay(int64_t sum);  // the account holds it
void AskFirst(const std::string& title, const std::string& text, const std::string& yes, Action act);

}  // namespace WorksUi
