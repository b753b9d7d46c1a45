// Promo codes, for those who have one.
#include "Engine/InputField.h"
#include "Engine/Strings.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Inbox.h"
#include "Net/Wire/WirePromo.h"
#include "UI/Ideas.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;

namespace Ideas {
namespace {

// The sheet and the callbacks it hands out hold this together through a TypedPtr. A reply that
// comes after the sheet has closed still finds a place to write its result.
struct Typed {
    std::string code, result;
};
using TypedPtr = std::shared_ptr<Typed>;

ServerAction<NPromoRes> redeeming{[](auto&) { NetGame::PollInbox(); }};

void Redeem(const TypedPtr& typed) {
    // The trimmed copy is both measured and sent, so spaces around a code neither lengthen it nor
    // reach the server. The field keeps what was typed.
    const auto code = Strings::Trim(typed->code);
    if (Strings::Length(code) < NPromoReq::ShortestCode) return Phone::I->Toast("Введите промокод", true);
    redeeming.Ask("/api/promo/redeem", NPromoReq{.code = code}, [typed](auto& reply) {
        // This result is what makes the green card appear at the foot of the sheet. It stays there
        // until another successful reply replaces it or the sheet is opened anew.
        typed->result = reply->note;
        Sfx::Win();
        Net::RefreshMe();
    });
}

}  // namespace

void PromoSheet() {
    Phone::I->Sheet("Промокод", [typed = std::make_shared<Typed>()](Ui& ui) {
        ui.Sub(
            "Промокоды раздаёт администрация в сообществе игры и на событиях. Каждый код — один раз на "
            "аккаунт и на телефон.");
        ui.Input("Введите промокод", typed->code, [typed](const std::string& text) { typed->code = text; },
                 {.limit = NPromoReq::LongestCode,
                  .content = int(InputField::Content::LettersAndDigits),
                  .icon = Ic::Gift});
        // While a request is under way the button changes its words and is disabled, so a second
        // press does not send the same code again.
        ui.Button(redeeming ? "Проверяем…" : "Активировать", [typed] { Redeem(typed); },
                  {.icon = Ic::Gift, .enabled = !redeeming, .h = 48, .textSize = 16});
        if (!typed->result.empty())
            ui.In(ui.Card(16, 10, U::Hex("#12261A")))
                .W(Literal(typed->result), 14, U::Wt::SemiBold, U::Hex("#86EFAC"));
    });
}

}  // namespace Ideas
