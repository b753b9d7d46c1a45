// The owner's tools for thousands of players at once. Each sheet first shows what would happen; only its
// button, after a question, does it.
#include "Apps/Qel/Repairs.h"

#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/OpenSheet.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Wire/WireOwner.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

// Every sheet here is built on one shared Repair, which holds the route, the terms, the last reply
// and the open sheet. Look posts the terms as a dry run and rebuilds the sheet with the answer;
// the sheet's show function turns that into figures and, if there is something to do, a button.
// The button asks first and then calls Run, which posts the same terms with `dry` off. Afterwards
// the sheet either looks again or, through Restored, works out the new figures by itself. A null
// reply means that the answer is still awaited, and the show functions rely on that.
template <class Req, class Res>
struct Repair {
    std::string route;
    Req terms = {};  // `dry` is set by Look and Run
    Net::Reply<Res> reply = {};
    OpenSheet sheet = {};
};
template <class Req, class Res>
using RepairPtr = std::shared_ptr<Repair<Req, Res>>;

// Shows the waiting state, then asks what would happen. The first call comes before sheet.view is
// set, since Open and RestoreSheet look first and make the sheet after.
template <class Req, class Res>
void Look(const RepairPtr<Req, Res>& r) {
    r->reply = nullptr;
    r->sheet.Rebuild();
    // The stored terms stay dry for good; Run changes only its own copy. So a later Look cannot
    // carry out the deed by accident, and the comparison below is not upset by a run in between.
    r->terms.dry = true;
    // A snapshot of the question, to tell on arrival whether the answer still fits. If the owner
    // switches from one kind of correction to the other while the first count is under way, `all`
    // differs in the text and the first answer is dropped; otherwise it could stand under the
    // wrong heading.
    const auto asked = Json::Write(r->terms);
    Net::Post<Res>(r->route, r->terms, [r, asked](auto reply) {
        if (asked != Json::Write(r->terms)) return;  // another kind has been chosen since
        // A refused reply is stored as well, as Known needs it to show the error.
        r->reply = reply;
        r->sheet.Rebuild();
    });
}

// type_identity_t keeps `done` out of template deduction: Req and Res come from `r` alone, and a
// plain lambda can then be converted to the std::function. Without it the calls below would not
// compile.
template <class Req, class Res>
void Run(const RepairPtr<Req, Res>& r, std::type_identity_t<std::function<void(const Res&)>> done) {
    auto terms = r->terms;
    terms.dry = false;
    Do<Res>(r->route, terms, [done](auto& reply) { done(*reply); });
}

// Whether there is something to show; else the sheet says why not.
template <class Res>
bool Known(Ui& ui, const Net::Reply<Res>& reply, const char* waiting) {
    // Callers that draw their own waiting line have returned before this on a null reply, so they
    // pass an empty text and use only the error branch.
    if (!reply)
        NetUi::Loading(ui, waiting);
    else if (!reply->ok)
        ui.Empty(Ic::Warn, "Не получилось", Literal(reply->error));
    return reply && reply->ok;
}

Ui Summary(Ui& ui) { return ui.In(ui.Card(14, 6)); }
// Zero gets no colour of its own, so green stands out only where there is something to give.
MaybeColor Good(int64_t count) { return count >= 1 ? MaybeColor(NetUi::Green) : MaybeColor(); }
std::string Players(int32_t count) { return std::to_string(count) + " игр."; }
// The number is joined to a dative noun: 1 gives "1 игроку", 5 gives "5 игрокам".
std::string ToPlayers(int32_t count) {
    return std::to_string(count) + Fmt::Plural(count, " игроку", " игрокам", " игрокам");
}

void Lines(Ui& ui, const std::vector<std::string>& lines) {
    for (auto& line : lines) ui.Sub("• " + Literal(line), 12);
}

void RunButton(Ui& ui, const std::string& label, Ic icon, const std::string& title, const std::string& text,
               Action run, Btn style = Btn::Primary) {
    // The press only opens the question; `run` is handed to Confirm. Capturing by value is
    // necessary because the strings come in as references and the press happens long after this
    // call has returned.
    ui.Button(label, [=] { Confirm(title, text, run); }, style, {.icon = icon, .h = 46});
}

// What an update took away ---------------------------------------------------------------------------------

struct Restore {
    // `one`, `few` and `many` are the noun forms that follow "Вернуть" and a number, so they are
    // in the accusative; `already` and `skipped` are labels of rows in the card.
    const char *route, *title, *one, *few, *many, *already, *skipped, *about;
};
using RestorePtr = RepairPtr<NRestoreReq, NRestoreRes>;

// Everything is back: that is known without asking again.
void Restored(const RestorePtr& r, const NRestoreRes& done) {
    auto left = std::make_shared<NRestoreRes>();
    // This reply is made by hand and not received, so `ok` has to be set here: Known would
    // otherwise take it for a refusal.
    left->ok = true;
    // What was just returned joins what had been returned before: 5 done now and 2 earlier make 7.
    // `companies` is left at its default, as nothing remains to be returned, and the sums and
    // lines are not carried over either.
    left->already = done.companies + done.already;
    left->skipped = done.skipped;
    r->reply = left;
    r->sheet.Rebuild();
}

// Nothing is offered unless at least one company or business would come back; the summary is shown
// even then, so the owner can see how many were already back or skipped.
void ShowRestore(Ui& ui, const RestorePtr& r, const Restore& what) {
    if (!r->reply) {
        ui.Sub("Смотрим резервную копию до 1.3.5…");
        return;
    }
    if (!Known(ui, r->reply, "")) return;
    const auto& s = *r->reply;
    ui.Sub(what.about, 12);
    Ui card = Summary(ui);
    card.KV("Вернётся", std::to_string(s.companies), Good(s.companies));
    card.KV(what.already, std::to_string(s.already));
    card.KV(what.skipped, std::to_string(s.skipped));
    card.KV("Забрать выплаты", Fmt::Rub(s.takenBack));
    card.KV("Отменить неполученные", Fmt::Rub(s.removed));
    Lines(ui, s.lines);
    if (s.companies < 1) return;
    RunButton(ui,
              "Вернуть " + std::to_string(s.companies) + " " +
                  Fmt::Plural(s.companies, what.one, what.few, what.many),
              Ic::Check, std::string(what.title) + "?",
              "Выплаченные за ликвидацию деньги будут списаны обратно. Отменить это нельзя.", [r] {
                  // The toast and the new figures are taken from the reply to the real run, not
                  // from the dry one the owner was looking at, as the two may differ.
                  Run(r, [r](auto& done) {
                      Phone::I->Toast("Вернули: " + std::to_string(done.companies));
                      Restored(r, done);
                  });
              });
}

void RestoreSheet(const Restore& what) {
    auto r = std::make_shared<RestorePtr::element_type>(RestorePtr::element_type{what.route});
    Look(r);
    // `what` is captured by reference and read at every rebuild, long after this function has
    // returned. That holds because both callers pass a constant of this namespace; a Restore made
    // on the stack would dangle.
    r->sheet.view = Phone::I->Sheet(what.title, [r, &what](Ui& ui) { ShowRestore(ui, r, what); }, &th);
}

// The sheet keeps a reference to this, so it has to stay at namespace level. The noun forms read
// "Вернуть 1 компанию", "2 компании", "5 компаний".
constexpr Restore stocks = {
    "/api/qel/owner/stocks/restore",
    "Вернуть биржи",
    "компанию",
    "компании",
    "компаний",
    "Уже на бирже",
    "Владелец ниже 80 ур.",
    "Обновление 1.3.5 ликвидировало все компании. Здесь возвращаются те, чей владелец уже 80+ уровня: "
    "компания и акции держателей как до обновления, а выплаченные 25% забираются обратно (не полученные ещё "
    "выплаты просто отменяются)."};
constexpr Restore works = {
    "/api/qel/owner/works/restore",
    "Вернуть бизнесы",
    "бизнес",
    "бизнеса",
    "бизнесов",
    "Уже работают",
    "Владелец ниже 50 ур.",
    "Обновление 1.3.5 продало все бизнесы «Моё дело». Здесь возвращаются бизнесы владельцев 50+ уровня как "
    "до обновления, а выплаченный за продажу возврат (цена и касса) забирается обратно (не полученный ещё — "
    "просто отменяется)."};

// Corrections ----------------------------------------------------------------------------------------------

using CorrPtr = RepairPtr<NCorrReq, NCorrRes>;

void CorrSummary(Ui& ui, const NCorrRes& s, bool all) {
    Ui card = Summary(ui);
    card.KV("Получат возврат", Players(s.players), Good(s.players));
    card.KV("Корректировок", std::to_string(s.count));
    card.KV("Сумма", Fmt::Rub(s.total), Good(s.total));
    // Shown only when all corrections are counted, where it tells which part of the sum followed
    // dear purchases. In the other mode the sheet is about that part alone, so the row would add
    // nothing.
    if (all && s.bug > 0) card.KV("Из них после дорогих покупок", Fmt::Rub(s.bug));
    card.KV("Журнал хранит события с", MskAt(s.since, "dd.MM HH:mm") + " МСК");
    Lines(ui, s.lines);
}

void ShowCorr(Ui& ui, const CorrPtr& r) {
    const bool all = r->terms.all;
    // Drawn before the reply is checked, so the owner can change the kind while a count is still
    // running or after it has failed. `all` doubles as the index of the chosen segment: false is
    // 0, true is 1.
    ui.Segments({"После дорогих покупок", "Все корректировки"}, all, [r](int picked) {
        // The choice must be stored before Look, which sends the terms and takes its snapshot from
        // them.
        r->terms.all = picked == 1;
        Look(r);
    });
    ui.Sub(
        all ? "Вернуть каждое списание «Корректировка» за период полностью. Сюда попадут и честные ошибки, и "
              "деньги без операций (взлом, старые сохранения) — решение за вами."
            : "Корректировки, которые сервер сделал после покупки дороже 2 млрд (ReruDuvo, нотариус, "
              "переводы, машины марок). До 1.4.7 такая покупка учитывалась в синхронизации как 2 млрд, а "
              "списывалась полностью — разницу забирала «Корректировка». Возвращается не больше потери от "
              "покупки.",
        12);
    if (!Known(ui, r->reply, "Считаем по журналу сервера…")) return;
    const auto& s = *r->reply;
    CorrSummary(ui, s, all);
    // Without anyone to pay there is no button; the text differs because an empty result has
    // different reasons in the two modes.
    if (s.players < 1) {
        ui.Sub(all ? "За период корректировок нет — или все уже возвращены."
                   : "Возвращать нечего: корректировок после дорогих покупок в журнале нет или они уже "
                     "возвращены (обновление 1.4.7 возвращает их само один раз).");
        return;
    }
    const auto sum = Fmt::Rub(s.total);
    RunButton(ui, "Вернуть " + sum, Ic::Check,
              "Вернуть " + sum + " игрокам (" + std::to_string(s.players) + ")?",
              "Деньги придут им во входящие с уведомлением. Каждая корректировка возвращается один раз, "
              "отменить это нельзя.",
              [r] {
                  Run(r, [r](auto& done) {
                      Phone::I->Toast("Вернули " + ToPlayers(done.done) + ": " + Fmt::Rub(done.total));
                      // Asks the server again and does not work out the rest here. The terms still
                      // hold the chosen kind, so the sheet comes back in the same mode with what
                      // is left.
                      Look(r);
                  });
              });
}

// Amnesty --------------------------------------------------------------------------------------------------

using AmnestyPtr = RepairPtr<NAmnestyReq, NAmnestyRes>;

void ShowAmnesty(Ui& ui, const AmnestyPtr& r) {
    ui.Sub(
        "Все, кто сидит в тюрьме, выходят на свободу: телефон получит решение QEL «Вы освобождены · Амнистия "
        "от QEL». Неисполненные решения о заключении отменяются. В общий чат и в СИЗО уйдёт сообщение об "
        "амнистии.");
    if (!Known(ui, r->reply, "Считаем заключённых…")) return;
    const auto& s = *r->reply;
    Ui card = Summary(ui);
    card.KV("Сейчас в тюрьме", Players(s.inmates), Good(s.inmates));
    card.KV("Ждут заключения по решению QEL", std::to_string(s.cancelled));
    // Either number is enough for the button. With 0 inmates and 3 decisions waiting an amnesty
    // still has something to cancel, so the sheet stops here only when both are below 1.
    if (s.inmates < 1 && s.cancelled < 1) {
        ui.Sub("В тюрьме сейчас никого нет.");
        return;
    }
    RunButton(ui, "Объявить амнистию", Ic::Key, "Объявить амнистию?",
              "Из тюрьмы выйдут все (" + std::to_string(s.inmates) +
                  "), неисполненные решения о заключении (" + std::to_string(s.cancelled) +
                  ") отменятся. Отменить амнистию нельзя.",
              [r] {
                  Run(r, [r](auto& done) {
                      Phone::I->Toast("Амнистия: на свободе " + Players(done.inmates));
                      Look(r);
                  });
              });
}

// Wiping ---------------------------------------------------------------------------------------------------

using WipePtr = RepairPtr<NWipeReq, NWipeRes>;

// Puts a count and its worth into one value, for the rows where the server gives both.
std::string With(int32_t count, int64_t money) { return std::to_string(count) + " · " + Fmt::Short(money); }

// Two cards: who would be hit or spared, and what would be lost. All figures are taken from the
// answer as they are and none is added up here. The number of players is red and not passed
// through Good, because here a count above zero means a loss.
void WipeSummary(Ui& ui, const NWipeRes& s) {
    Ui who = Summary(ui);
    who.KV("Игроков к обнулению", std::to_string(s.players),
           s.players >= 1 ? MaybeColor(NetUi::Red) : MaybeColor());
    who.KV("Не заходили 7+ дней", std::to_string(s.inactive));
    who.KV("Забанены навсегда", std::to_string(s.banned));
    who.KV("Не тронем: донатеры", std::to_string(s.donors), NetUi::Green);
    who.KV("Не тронем: персонал", std::to_string(s.staff));
    Ui what = Summary(ui);
    what.KV("Деньги на счетах", Fmt::Rub(s.wallet));
    what.KV("Машины, известные серверу", With(s.cars, s.carsValue));
    what.KV("Недвижимость", With(s.props, s.propsValue));
    what.KV("Бизнесы", std::to_string(s.works));
    what.KV("Дилерские центры", std::to_string(s.brands));
    what.KV("Компании на бирже", std::to_string(s.companies));
    what.KV("Акции в чужих компаниях", std::to_string(s.holdings));
    what.KV("Объявления ReruDuvoа", std::to_string(s.listings));
    what.KV("Номера · лоты «Рынка»", std::to_string(s.plates) + " · " + std::to_string(s.plateLots));
    what.KV("Незабранные входящие", With(s.inbox, s.inboxMoney));
}

void ShowWipe(Ui& ui, const WipePtr& r) {
    ui.Sub(
        "Кто не заходил 7 дней и больше и кто забанен навсегда, теряет деньги, машины, недвижимость, "
        "автобазы, бизнесы, дилерский центр, акции, номера и объявления. Уровень, ник, клуб и VIP остаются. "
        "Донатеров, персонал и ботов не трогаем. Отменить нельзя.",
        12);
    if (!Known(ui, r->reply, "Считаем неактивных…")) return;
    const auto& s = *r->reply;
    WipeSummary(ui, s);
    // The summary has already been drawn, so the owner still sees whom the rules spare even when
    // there is nobody to wipe.
    if (s.players < 1) {
        ui.Sub("Обнулять некого.");
        return;
    }
    RunButton(
        ui, "Обнулить " + Players(s.players), Ic::Trash,
        "Обнулить " + std::to_string(s.players) +
            Fmt::Plural(s.players, " игрока?", " игроков?", " игроков?"),
        "Деньги, машины, недвижимость, бизнесы, акции и номера пропадут. Отменить нельзя.",
        [r] {
            Run(r, [r](auto& done) {
                Phone::I->Toast("Обнулено игроков: " + std::to_string(done.players));
                // Counts anew after the wipe, so the sheet and its button show what the server
                // finds now and not the figures from before.
                Look(r);
            });
        },
        Btn::Danger);
}

// VIP ------------------------------------------------------------------------------------------------------

void ShowVipRefund(Ui& ui, const RestorePtr& r) {
    // Borrows the request and reply of the restore sheets with another meaning: here `companies`
    // is the number of players to be paid, `takenBack` the sum they will get, and `already` the
    // VIPs with no new charges. Keep this in mind when changing NRestoreRes, as both uses read the
    // same fields.
    if (!r->reply) {
        ui.Sub("Считаем по журналу сервера…");
        return;
    }
    if (!Known(ui, r->reply, "")) return;
    const auto& s = *r->reply;
    ui.Sub(
        "Всем, у кого сейчас активен VIP: госсбор, транспортный налог, штрафы ГИБДД, штрафы проверок ФНС и "
        "погашение долгов бизнеса с 17.11 — всё, что ещё не возвращали. Деньги придут во входящие одной "
        "суммой. Нажимать можно сколько угодно раз: одно списание возвращается только один раз.",
        12);
    Ui card = Summary(ui);
    card.KV("Получат возврат", Players(s.companies), Good(s.companies));
    card.KV("Сумма", Fmt::Rub(s.takenBack), Good(s.takenBack));
    card.KV("VIP без новых списаний", std::to_string(s.already));
    Lines(ui, s.lines);
    if (s.companies < 1) {
        ui.Sub("Возвращать нечего — новых списаний у VIP нет.");
        return;
    }
    const auto sum = Fmt::Rub(s.takenBack);
    RunButton(
        ui, "Вернуть " + sum, Ic::Check, "Вернуть VIP-игрокам " + sum + "?",
        "Деньги придут им во входящие. Отменить это нельзя.", [r] {
            Run(r, [r](auto& done) {
                Phone::I->Toast("Вернули " + ToPlayers(done.companies) + ": " + Fmt::Rub(done.takenBack));
                // Restored fits here too: with 40 players paid now and 10 who had nothing new,
                // `already` becomes 50. As it leaves `companies` unset, the sheet falls through to
                // the line saying there is nothing to return.
                Restored(r, done);
            });
        });
}

// Req and Res are deduced from the show function, so a sheet is fully described by its title,
// route and that function. It must be a plain function with exactly this signature, since a lambda
// would not allow the deduction.
template <class Req, class Res>
void Open(const char* title, const char* route, void (*show)(Ui&, const RepairPtr<Req, Res>&)) {
    auto r = std::make_shared<Repair<Req, Res>>(Repair<Req, Res>{route});
    Look(r);
    r->sheet.view = Phone::I->Sheet(title, [r, show](Ui& ui) { show(ui, r); }, &th);
}

}  // namespace

void AmnestySheet() { Open("Амнистия", "/api/qel/owner/amnesty", ShowAmnesty); }
void WipeSheet() { Open("Обнулить неактивных", "/api/qel/owner/wipe", ShowWipe); }
void CorrRefundSheet() { Open("Вернуть корректировки", "/api/qel/owner/corr-refund", ShowCorr); }
// Has the same types as the two restore sheets, so the route alone tells the server which deed is
// meant.
void VipRefundSheet() { Open("Вернуть VIP списания", "/api/qel/owner/vip-refund", ShowVipRefund); }
void StocksRestoreSheet() { RestoreSheet(stocks); }
void WorksRestoreSheet() { RestoreSheet(works); }

}  // namespace QelUi
