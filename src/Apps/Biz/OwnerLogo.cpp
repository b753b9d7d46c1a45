// The picture that a business shows in place of its icon.
#include "Apps/Biz/Owner.h"
#include "Engine/Crypto.h"
#include "Net/Wire/WirePlayers.h"
#include "UI/Dashboard.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Phone.h"

using namespace Engine;

namespace WorksUi {
namespace {

// Setting and removing go through the same request. Whether it was a removal is noted before
// sending, so the reply handler needs one flag and not the whole picture.
void Send(int64_t id, const std::string& jpeg) {  // none: takes it away
    acting.Ask(
        Works::Path(id, "/logo"), NPhotoReq{.data = Crypto::Base64(jpeg)},
        [removed = jpeg.empty()](auto&) { Phone::I->Toast(removed ? "Логотип убран" : "Логотип обновлён"); });
}

void Pick(int64_t id) {
    // The picture arrives later, so only the id is kept, not a reference to the business.
    AvatarPhotos::PickLogo([id](const std::string& jpeg) { Send(id, jpeg); });
}

}  // namespace

void LogoBlock(Ui& ui, const NWork& work) {
    const bool own = work.logoVer > 0;
    Kit::Head(ui, "Логотип", ui.T.accent);
    Ui card = ui.In(ui.Card(14, 8));
    Ui row = card.In(card.Row(-1, 12));
    Badge(row, work, 64);
    row.TwoLine(own ? "Свой логотип" : "Стандартная иконка",
                "Квадратная картинка — её увидят в «Подработке», на странице бизнеса и у поставщиков", 14);
    Ui buttons = card.In(card.Row(40, 8));
    // While a request is running, acting is true: the label asks to wait and both buttons are
    // disabled, so a second change isn't started on top of the first.
    buttons.FlexButton(acting ? "Подождите…"
                       : own  ? "Сменить логотип"
                              : "Загрузить логотип",
                       [id = work.id] { Pick(id); }, {.enabled = !acting, .h = 40, .textSize = 14});
    if (own)
        buttons.FlexButton("Убрать", [id = work.id] { Send(id, ""); }, Btn::Glass,
                           {.enabled = !acting, .h = 40, .textSize = 14});
}

}  // namespace WorksUi
