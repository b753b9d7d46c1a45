// Promo codes, for those who make them: the administration's app opens this sheet.
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Player/Frames.h"
#include "Net/Wire/WirePromo.h"
#include "UI/Ideas.h"
#include "UI/Ideas/Refused.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/Answer.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace Ideas {
namespace {

Answer<NPromoRes> codes{"/api/qel/owner/promos", {.refusal = NotAllowed}};
// Creating a code and switching one on or off both go through this action. A good reply is handed
// to codes as the new list, with no second request. After a refusal the kept list is expired
// instead, since it may no longer match the server.
ServerAction<NPromoRes> changing{[](auto& reply) { reply->ok ? codes.Take(reply) : codes.Expire(); }};

using Draft = std::shared_ptr<NPromoReq>;
NPromoReq Fresh() { return {.maxUses = 100, .days = 7}; }

constexpr auto Route = "/api/qel/owner/promo";

// The value is a reference into the draft itself, so the listener must also capture the draft:
// that shared pointer keeps the number alive for as long as the field may still write to it.
template <class T>
void NumberField(Ui& ui, const char* what, int limit, Ic icon, bool zero, T& value, const Draft& draft) {
    // A zero is shown as an empty field, so that the name of the field can be read there. Where
    // zero has a meaning of its own, as "no limit" does, the caller passes zero = true and "0" is
    // shown.
    const auto text = value < 1 && !zero ? "" : std::to_string(value);
    ui.Input(what, text,
             [&value, draft](const std::string& typed) {
                 // An emptied field, or one that does not parse, counts as 0. For uses and days
                 // that means "without limit", for money and VIP days "none".
                 value = static_cast<T>(Strings::ToInt(typed).value_or(0));
             },
             {.limit = limit, .content = int(InputField::Content::Whole), .icon = icon})
        ->HoldsSum();
}

void Form(Ui& ui, const Draft& draft) {
    Ui card = ui.In(ui.Card());
    card.W("Новый промокод", 15, U::Wt::SemiBold);
    card.Input("WINTER2027", draft->code, [draft](const std::string& text) { draft->code = text; },
               {.limit = NPromoReq::LongestCode,
                .content = int(InputField::Content::LettersAndDigits),
                .icon = Ic::Tag});
    NumberField(card, "Деньги, ₽", 12, Ic::Cash, false, draft->money, draft);
    NumberField(card, "Дней VIP", 3, Ic::Star, false, draft->vipDays, draft);
    NumberField(card, "Активаций (0 — без лимита)", 6, Ic::Users, true, draft->maxUses, draft);
    NumberField(card, "Действует дней (0 — бессрочно)", 3, Ic::Clock, true, draft->days, draft);
    auto create = [draft] {
        // One of the two rewards is enough: money 0 with 7 VIP days passes, 0 with 0 is stopped
        // here before anything is sent.
        if (draft->money < 1 && draft->vipDays < 1)
            return Phone::I->Toast("Укажите деньги или дни VIP", true);
        // The request takes the draft as it is now. On success the contents are replaced and not
        // the pointer, so the number fields, which hold references into this same object, stay
        // valid. The toast must come first, because Fresh() clears the code it names.
        changing.Ask(Route, *draft, [draft](auto&) {
            Phone::I->Toast("Промокод создан: " + Literal(Strings::Upper(draft->code)));
            *draft = Fresh();
        });
    };
    card.Button(changing ? "Создаём…" : "Создать", create,
                {.icon = Ic::Plus, .enabled = !changing, .h = 44, .textSize = 16});
}

// Puts the rewards into one line and leaves out those the code does not give. Money of 5000 and 3
// VIP days with no known frame give the short sum followed by "VIP 3 дн. ".
std::string Gives(const NPromo& promo) {
    std::string gives;
    if (promo.money >= 1) gives += Fmt::Short(promo.money) + " ";
    if (promo.vipDays >= 1) gives += "VIP " + std::to_string(promo.vipDays) + " дн. ";
    if (Frames::Has(promo.frame)) gives += "рамка «" + Frames::Name(promo.frame) + "»";
    return gives;
}

void Code(Ui& ui, const NPromo& promo) {
    Ui card = ui.In(ui.Card(16, 10, promo.off ? MaybeColor(U::Hex("#1A1414")) : MaybeColor()));
    card.TwoLine(Literal(promo.code) + (promo.off ? " · отключён" : ""), Gives(promo));
    // Zero is spelled out here as the form promises it: without maxUses the " из N" part is
    // dropped, and an until of 0 or less reads "бессрочно" and is not formatted as a date.
    card.W(Strings::Format(
               "активаций {0}{1} · {2} · создал {3}",
               {std::to_string(promo.used.size()),
                promo.maxUses >= 1 ? " из " + std::to_string(promo.maxUses) : "",
                promo.until <= 0 ? "бессрочно"
                                 : "до " + Clock::Format(static_cast<double>(promo.until), "dd.MM HH:mm"),
                Literal(promo.byNick)}),
           12, U::Wt::Regular, ui.T.sub);
    // The request carries just the code and the opposite of its present state; the route is the
    // one that creates codes. It is built while drawing and captured by value, since the reply
    // replaces the list that promo belongs to.
    card.Button(
        promo.off ? "Включить" : "Отключить",
        [request = NPromoReq{.code = promo.code, .off = !promo.off}] { changing.Ask(Route, request); },
        Btn::Glass, {.h = 36, .textSize = 16});
}

}  // namespace

void PromoAdminSheet(const Theme& theme) {
    // A list kept from an earlier visit is dropped, so uses counted since then are seen.
    codes.Expire();
    Phone::I->Sheet(
        "Промокоды",
        [draft = std::make_shared<NPromoReq>(Fresh())](Ui& ui) {
            Form(ui, draft);
            if (const auto reply = codes.Await(ui))
                for (auto& promo : reply->list) Code(ui, promo);
        },
        &theme);
}

}  // namespace Ideas
