// A company's logo and name.
#include "Apps/Biz/BizApp.h"
#include "Apps/Biz/StockUi.h"
#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Game/Company/Shares.h"
#include "Net/Wire/WireClubs.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace StockUi {
namespace {

// Setting and removing a logo are the same request: an empty picture stands for removal. Just a
// flag is kept for the reply, not the picture, and the toast appears only after an upload.
void SendLogo(int64_t company, const std::string& jpeg) {
    asking.Ask(RouteOf(company) + "/logo", NClubReq{.data = Crypto::Base64(jpeg)},
               [sent = !jpeg.empty()](auto&) {
                   if (sent) Phone::I->Toast("Логотип обновлён");
               });
}

void PickLogo(int64_t company) {
    // The picker answers later, so the lambda keeps its own copy of the company's number.
    AvatarPhotos::PickLogo([=](const std::string& jpeg) { SendLogo(company, jpeg); });
}

void Logo(Ui& ui, const NCompany& company) {
    Ui head = ui.In(ui.Row(-1, 14));
    Badge(head, company, 72);
    head.TwoLine(Literal(company.name), Literal(company.ticker));
    Ui row = ui.In(ui.Row(40, 8));
    // Version 0 means there is no logo. It decides both the wording of the first button and
    // whether there is a button to remove one.
    const bool has = company.logoVer > 0;
    // While a request is under way the buttons are disabled, so a second change cannot be started
    // from here before the first is answered.
    row.FlexButton(has ? "Сменить логотип" : "Загрузить логотип", [id = company.id] { PickLogo(id); },
                   {.icon = Ic::Camera, .enabled = !asking, .h = 40});
    if (has)
        row.FlexButton("Убрать", [id = company.id] { SendLogo(id, ""); }, Btn::Glass,
                       {.icon = Ic::Trash, .enabled = !asking, .h = 40});
}

void Rename(int64_t company, const std::string& name) {
    asking.Ask(RouteOf(company) + "/rename", NIpoReq{.name = Strings::Trim(name)},
               [](auto&) { Phone::I->Toast("Название изменено"); });
}

}  // namespace

void BrandSheet(const CompanyPtr& shown) {
    // The typed name lives outside the builder, which runs again whenever the sheet is refreshed.
    // Were it set inside, each refresh would put the old name back over what the player is typing.
    auto name = std::make_shared<std::string>(shown->name);
    Phone::I->Sheet(
        "Логотип и название",
        [name, id = shown->id](Ui& ui) {
            const auto reply = companies.Await(ui, RouteOf(id));  // what is changed here shows at once
            // Until there is a reply with a company in it the sheet stays empty; the fields below
            // rely on one.
            if (!reply || !reply->company) return;
            Logo(ui, *reply->company);
            ui.Caption("Название на бирже");
            ui.Input("Название компании", *name, [=](auto& text) { *name = text; },
                     {.limit = Game::Shares::LongestName, .icon = Ic::Briefcase});
            // The name is read through the shared pointer when the button is pressed, so it is the
            // latest text and not the one from the time of the build.
            ui.Button(asking ? "Сохраняем…" : "Сохранить название", [=] { Rename(id, *name); }, Btn::Glass,
                      {.icon = Ic::Check, .enabled = !asking, .h = 42});
        },
        &BizApp::th);
}

}  // namespace StockUi
