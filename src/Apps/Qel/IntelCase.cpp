// One case of intelligence: why it was opened, whom it is about, and what the staff decides.
#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/IntelLooks.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/OpenSheet.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Online/Answer.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi::IntelLooks {
namespace {

// Separate from the answer of the same name in Intel.cpp, which holds the list; a decision has to
// refresh both.
Answer<NIntelCaseRes> cases{"", {.every = 3600, .refusal = Refused}};

// Deciding ------------------------------------------------------------------------------------------------

struct Decision {
    // A copy, so the question and the id sent stay those of the case that was tapped, even if the
    // answer it came from is replaced while the staff types a reason.
    NIntelCase about;
    bool lift = false;
    std::string reason = {};
    OpenSheet sheet = {}, ofCase = {};
};
using DecisionPtr = std::shared_ptr<Decision>;

// Lifting has two names: with bannedN above 0 there are blocks to take off, with 0 the case is
// merely closed. The request is "lift" either way.
const char* TitleOf(const NIntelCase& c, bool lift) {
    return !lift ? "Заблокировать всех" : c.bannedN > 0 ? "Снять блокировки" : "Закрыть дело";
}

// Tells the consequences before the button is pressed. For lifting, the first sentence depends on
// bannedN and the last one is common: with 0 it reads "Дело закроется. За переводы до этой
// минуты…".
std::string Outcome(const NIntelCase& c, bool lift) {
    if (!lift)
        return "Все " + Accounts(c.members) +
               " дела будут заблокированы навсегда вместе с телефонами. Если это ошибка — «Снять блокировки» в этом "
               "же деле.";
    return (c.bannedN < 1 ? std::string("Дело закроется. ")
                          : "Разведка заблокировала в этом деле " + Accounts(c.bannedN) +
                                " — блокировки снимутся, телефоны откроются. ") +
           "За переводы до этой минуты эти аккаунты больше не попадут в разведку.";
}

// Sends the decision and, in the reply, brings the sheets up to date from the top down: this one
// closes, then the case is asked again, then the list. The handler holds d by value, which keeps
// the decision alive until the reply. The reason goes as typed and may be empty.
void Decide(const DecisionPtr& d) {
    IosKeyboard::Close();
    Do<NNoteRes>("/api/qel/intel/act",
                 NIntelActReq{.id = d->about.id, .act = d->lift ? "lift" : "ban", .reason = d->reason},
                 [d](auto& reply) {
                     Sfx::Win();
                     Phone::I->Toast(Literal(reply->note));
                     d->sheet.Close();
                     // Must come before the rebuild, or the case would be drawn from the answer
                     // that preceded the decision.
                     cases.Forget();
                     d->ofCase.Rebuild();
                     CasesChanged();
                 });
}

// The decision is shared because the sheet's builder, the input, the button and the reply all use
// it. ofCase is the sheet of the case underneath, kept so that Decide can rebuild it.
void AskToDecide(const NIntelCase& c, bool lift, const OpenSheet& ofCase) {
    auto d = std::make_shared<Decision>(Decision{.about = c, .lift = lift, .ofCase = ofCase});
    d->sheet.view = Phone::I->Sheet(
        TitleOf(c, lift),
        [d](Ui& ui) {
            ui.W(Literal(d->about.title), 15, U::Wt::SemiBold, ui.T.text);
            ui.Sub(Outcome(d->about, d->lift), 12);
            ui.Input("Причина (для журнала)", d->reason, [d](auto& text) { d->reason = text; },
                     {.limit = 200, .icon = Ic::Text});
            ui.Button(d->lift ? "Снять" : "Заблокировать", [d] { Decide(d); },
                      d->lift ? Btn::Primary : Btn::Danger,
                      {.icon = d->lift ? Ic::Check : Ic::Lock, .h = 46});
        },
        &th);
}

// The case ------------------------------------------------------------------------------------------------

void Head(Ui& ui, const NIntelCase& c) {
    ui.W(Literal(c.title), 17, U::Wt::SemiBold, ui.T.text);
    Ui chips = ui.In(ui.Flow());
    chips.Chip(StatusLong(c.status), StatusColor(c.status));
    // Whatever is not "farm" counts as "твинки", the same split as in KindIcon and KindColor.
    chips.Chip(c.kind == "farm" ? "сеть ботов" : "твинки", KindColor(c.kind));
    chips.Chip(Msk(c.at), Muted);
}

void Reasons(Ui& ui, const NIntelCase& c) {
    Ui card = ui.In(ui.Card(14, 6));
    card.W("Почему", 13, U::Wt::SemiBold, ui.T.sub);
    for (auto& reason : c.evidence) card.W("• " + Literal(reason), 13, U::Wt::Regular, ui.T.text);
}

void Facts(Ui& ui, const NIntelCase& c) {
    Ui card = ui.In(ui.Card(14, 4));
    card.KV("Аккаунтов", std::to_string(c.members));
    card.KV("Платежей", std::to_string(c.payments));
    card.KV("Сумма", Fmt::Rub(c.sum));
    card.KV("Заблокировала разведка", std::to_string(c.bannedN),
            c.bannedN > 0 ? MaybeColor(Bad) : MaybeColor());
    // The nick may be empty; then the time stands alone, without the comma.
    if (c.status == "lifted")
        card.KV("Снято", (c.liftedNick.empty() ? "" : Literal(c.liftedNick) + ", ") + Msk(c.liftedAt), Ok);
}

void Buttons(Ui& ui, const NIntelCase& c, const OpenSheet& sheet) {
    // A lifted case offers no decision. One in "review" offers both blocking and lifting or
    // closing; one with another status offers only the second. The taps copy the case and the
    // sheet, as the references end with this drawing.
    if (c.status != "lifted") {
        Ui row = ui.In(ui.Row(44, 8));
        if (c.status == "review")
            row.FlexButton("Заблокировать всех", [=] { AskToDecide(c, false, sheet); }, Btn::Danger,
                           {.icon = Ic::Lock, .h = 44, .textSize = 13});
        row.FlexButton(TitleOf(c, true), [=] { AskToDecide(c, true, sheet); }, Btn::Glass,
                       {.icon = Ic::Check, .h = 44, .textSize = 13});
    }
    ui.Button("Связи основного аккаунта", [id = c.main] { LinksSheet(std::to_string(id)); }, Btn::Glass,
              {.icon = Ic::Search, .h = 40});
}

void Members(Ui& ui, const NIntelCase& c) {
    ui.Sub("Аккаунты — нажмите, чтобы открыть карточку игрока:", 12);
    auto list = ui.List();
    // A block outweighs the main account in the colour, so a blocked main account is red; its star
    // still tells it apart. Money sent or received is mentioned only when above 0.
    for (auto& m : c.list)
        list.Item(
            m.main ? Ic::Star : Ic::User,
            m.banned ? Bad
            : m.main ? Amber
                     : ui.T.accent,
            Literal(m.nick) + " · " + Literal(m.role),
            "ID " + std::to_string(m.id) + " · ур. " + std::to_string(m.level) + " · в игре " +
                std::to_string(m.ageDays) + " дн. · играл " + Played(m.playMin) + " · IP " + Literal(m.ips) +
                " · " + Literal(m.devs) + (m.sent > 0 ? " · отправил " + Fmt::Rub(m.sent) : "") +
                (m.got > 0 ? " · получил " + Fmt::Rub(m.got) : ""),
            m.banned ? "бан" : "", [id = m.id] { PlayerCard(std::to_string(id)); },
            m.banned ? MaybeColor(Bad) : MaybeColor());
    // members counts the whole case, while the list may carry only part of it: 50 rows of 120 give
    // "Показаны первые 50 из 120".
    if (static_cast<int32_t>(c.list.size()) < c.members)
        ui.Sub("Показаны первые " + std::to_string(c.list.size()) + " из " + std::to_string(c.members), 12);
}

}  // namespace

void CaseSheet(int64_t id) {
    cases.Expire();
    // Made before the sheet, because the builder has to capture it, and filled with the view that
    // Sheet returns.
    auto sheet = std::make_shared<OpenSheet>();
    sheet->view = Phone::I->Sheet(
        "Дело №" + std::to_string(id),
        [sheet, id](Ui& ui) {
            // One answer serves the sheets of all cases, so the id is in the address at each
            // drawing.
            const auto reply = cases.Await(ui, "/api/qel/intel/case?id=" + std::to_string(id));
            if (!reply) return;
            const auto& c = reply->c;
            Head(ui, c);
            Reasons(ui, c);
            Facts(ui, c);
            Buttons(ui, c, *sheet);
            Members(ui, c);
        },
        &th);
}

}  // namespace QelUi::IntelLooks
