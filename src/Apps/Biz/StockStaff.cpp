// What the staff may do to a company on the exchange.
#include "Apps/Biz/StockUi.h"
#include "Engine/Strings.h"
#include "Net/Link/Session.h"
#include "Net/Wire/WirePlayerCard.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Online/ServerAction.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"
#include "UI/Phone/SheetView.h"

namespace StockUi {
namespace {

// Shared by every deletion sheet: while a request runs this is true, and a sheet built meanwhile
// shows its button disabled.
ServerAction<> deleting;

// The input, the button and the server's answer share this through a shared_ptr. The sheet is held
// weakly because its builder already holds this struct, and a strong pointer back could keep both
// alive for good.
struct Deletion {
    int64_t company;
    std::string reason = {};
    std::weak_ptr<SheetView> sheet = {};
};

// The sheet may be gone when the answer comes, hence the lock. The list is expired before going
// back, so that the company does not linger there.
void Delete(const std::shared_ptr<Deletion>& d) {
    IosKeyboard::Close();
    deleting.Ask("/api/qel/admin/stock/" + std::to_string(d->company) + "/delete",
                 NStaffPlayerReq{.reason = d->reason}, [d](auto&) {
                     Phone::I->Toast("Компания удалена с биржи");
                     if (auto sheet = d->sheet.lock()) sheet->Close(true);
                     stocks.Expire();
                     Phone::I->Back();
                 });
}

void DeleteSheet(const NCompany& company) {
    auto d = std::make_shared<Deletion>(Deletion{company.id});
    d->sheet = Phone::I->Sheet("Удалить " + Engine::Strings::Literal(company.name), [d](Ui& ui) {
        ui.Sub("Акционерам (кроме владельца) выплатят ликвидационную цену. Действие попадёт в журнал.", 12);
        ui.Input("Причина", d->reason, [d](auto& text) { d->reason = text; },
                 {.limit = 200, .icon = Ic::Text});
        ui.Button("Удалить", [d] { Delete(d); }, Btn::Danger,
                  {.icon = Ic::Trash, .enabled = !deleting, .h = 46});
    });
}

}  // namespace

void StaffButton(Ui& ui, const CompanyPtr& company) {
    // The role only decides whether rights are loaded; the button itself hangs on the separate
    // right "delstock".
    if (Net::IsStaffRole()) QelUi::LoadMe(false);
    if (QelUi::Can("delstock"))
        ui.Button("QEL: удалить компанию с биржи", [company] { DeleteSheet(*company); }, Btn::Danger,
                  {.icon = Ic::Trash, .h = 42});
}

}  // namespace StockUi
