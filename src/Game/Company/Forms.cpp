/*
 * Moves the player along the ladder of business forms, from private person through self-employed
 * and sole trader to limited company, with the form, name, number and capital kept in S.
 * RegisterBiz climbs one step after BizCheck and a payment. CloseBiz steps down from the two lower
 * forms, and CloseLlc turns a company back into a sole trader. LiquidateInBankruptcy and
 * AnnulByPolice drop the player to a private person. The forms are compared and counted as
 * numbers, so their order carries meaning throughout.
 */
#include "Game/Company/Forms.h"

#include <algorithm>
#include <cstdlib>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Bankruptcy.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Trips.h"

namespace Game {
namespace {

using namespace Engine;

// The least that goes into a company; a smaller wish is raised to it.
constexpr int64_t LeastCapital = 10'000;

// An empty name gives nothing, so a player without a middle name gets no stray dot.
std::string Initial(const std::string& name) { return name.empty() ? "" : Strings::Cut(name, 1) + "."; }

std::string TraderName() {
    return "ИП " + S->lastName + " " + Initial(S->firstName) + Initial(S->middleName);
}
std::string SelfEmployedName() { return "Самозанятый " + FullName(); }

std::string RandomNumber(int64_t from) { return std::to_string(from + R.Range(0, 100'000'000)); }
std::string TraderNumber() { return "3" + RandomNumber(26'000'000'000'000); }

// The same name always has the same number.
std::string CompanyNumber(const std::string& name) {
    // Unsigned, so that overflow wraps in a defined way and a long name still gives a steady
    // result.
    uint32_t hash = 0;
    for (char16_t unit : Strings::ToUnits(name)) hash = hash * 31 + unit;
    // Widened to 64 bits before abs, because the lowest 32-bit value has no positive counterpart
    // in 32 bits.
    const int64_t digits = std::abs(static_cast<int64_t>(static_cast<int32_t>(hash)));
    return "1" + std::to_string(2'600'000'000'000 + digits);
}

// Nothing is written until the payment has gone through, so a refusal leaves the old form whole.
Refusal FoundCompany(const std::string& typed, int64_t wished) {
    const auto name = Strings::Trim(typed);
    if (Strings::Length(name) < 2) return "Введите название компании";
    if (name.find_first_of("|\n\r\t") != std::string::npos) return "Уберите из названия знак «|»";
    const int64_t capital = std::max(LeastCapital, wished);
    // A wish of 5000 costs 10,000 of capital plus the fee. Only the capital is remembered, as it
    // is what CloseLlc gives back.
    const int64_t price = capital + BizFee()[LimitedCompany];
    if (auto refused = AccountRefuses(price); !refused.empty()) return refused;
    if (!Pay(price, "Госпошлина и уставной капитал ООО")) return "Нужно " + Fmt::Rub(price);
    S->bizName = "ООО «" + name + "»";
    S->bizCapital = capital;
    S->bizOgrn = CompanyNumber(name);
    return {};
}

// Serves the two forms that need no typed name. Only a sole trader gets a registration number.
Refusal RegisterPerson(int32_t form) {
    const int64_t fee = Data::At(BizFee(), form);
    if (!Pay(fee, "Госпошлина: регистрация " + Data::At(BizForms(), form))) return "Недостаточно средств";
    if (form == SelfEmployed) {
        S->bizName = SelfEmployedName();
        return {};
    }
    S->bizName = TraderName();
    S->bizOgrn = TraderNumber();
    return {};
}

// The common step of registering and closing. It leaves name, number and capital alone, so the
// callers set those themselves.
void SetForm(int32_t form) {
    if (form < LimitedCompany) S->bizManager = -1;  // a new firm has hired none; one that grows keeps its own
    S->bizForm = form;
    S->bizSince = Now();
    Hooks::Snapshot();  // the server opens to a firm what it keeps closed to others
}

bool AnyCarIn(CarState state) {
    return std::ranges::any_of(S->cars, [=](auto& car) { return car->state == state; });
}

}  // namespace

float BizTax(int32_t form) { return Vip() ? 0 : Data::At(BizTaxRate(), form); }

// Only words the refusal; the caller has already found that the form is lacking.
Refusal BizNeed(int32_t form) {
    if (form == SelfEmployed)
        return "Сдавать машины в аренду можно только самозанятому — оформите в Госслуге → Бизнес";
    if (form == SoleTrader) return "Таксопарк работает только с ИП — зарегистрируйте ИП в Госслуге";
    return "Нужно ООО — зарегистрируйте компанию в Госслуге";
}

// The ban is told first, as no other condition matters while it runs. Steps cannot be skipped: a
// private person who asks for a company is sent to the sole trader's form first.
Refusal BizCheck(int32_t form) {
    if (S->bizBanUntil > Now())
        return (Bankrupt() ? "Банкротство: самозанятость, ИП и ООО запрещены ещё "
                           : "После судимости запрещены самозанятость, ИП и ООО — ещё ") +
               Fmt::Timer(S->bizBanUntil - Now());
    if (S->bizForm >= form) return "Уже оформлено";
    if (form > S->bizForm + 1) return "Сначала " + Data::At(BizForms(), form - 1);
    const int32_t level = Data::At(BizLevel(), form);
    return S->level < level ? "Нужен уровень " + std::to_string(level) : "";
}

Refusal RegisterBiz(int32_t form, const std::string& name, int64_t capital) {
    if (auto why = BizCheck(form); !why.empty()) return why;
    const auto why = form == LimitedCompany ? FoundCompany(name, capital) : RegisterPerson(form);
    if (!why.empty()) return why;
    // Drawn once and kept: closing or losing a form does not clear it, so a later registration has
    // the same number.
    if (S->bizInn.empty()) S->bizInn = RandomNumber(770'000'000'000);
    SetForm(form);
    AddPassiveXp(20 * form);  // a form can be ended and taken again at no cost
    const auto& status = Data::At(BizFormsFull(), form);
    BizLog("Зарегистрирован статус: " + status);
    Notify(AppId::Gos, "Заявление исполнено",
           status + ": " + S->bizName + ". Новые возможности: " + Data::At(BizUnlocks(), form) + ".");
    MarkChanged();
    return {};
}

Refusal CloseBizCheck() {
    if (S->bizForm < SelfEmployed) return "Статус не оформлен";
    if (S->bizForm > SoleTrader) return "Сначала закройте ООО";
    // A sole trader steps down to self-employed, who may still let cars and hold businesses, so
    // only the taxis stand in the way.
    if (S->bizForm == SoleTrader)
        return AnyCarIn(CarState::Taxi) ? "Сначала заберите машины из таксопарка — он работает только с ИП"
                                        : "";
    if (AnyCarIn(CarState::Rent))
        return "Сначала дождитесь машин из аренды — сдавать может только самозанятый";
    if (Hooks::OwnBusinesses() > 0)
        return "Сначала продайте бизнесы в «Моё дело» — их держат ИП, ООО или самозанятые";
    return {};
}

Refusal CloseBiz() {
    if (auto why = CloseBizCheck(); !why.empty()) return why;
    const bool trader = S->bizForm == SoleTrader;
    // Kept for the log and the note, since the name is overwritten below.
    const auto old = S->bizName;
    SetForm(S->bizForm - 1);
    if (trader) S->bizOgrn.clear();
    S->bizName = trader ? SelfEmployedName() : "";
    // Reads the form after SetForm has lowered it, so this is the new status.
    const auto& status = Data::At(BizFormsFull(), S->bizForm);
    BizLog(old + " закрыто. Статус: " + status);
    Notify(AppId::Gos, trader ? "ИП закрыто" : "Самозанятость прекращена",
           old + " снято с учёта. Статус: " + status + "." +
               (trader ? " Взносы ИП больше не списываются." : ""));
    MarkChanged();
    return {};
}

// The sum sold only appears in the note; it is not paid here. The capital is what this function
// returns to the player.
void CloseLlc(int64_t sold) {
    if (S->bizForm < LimitedCompany) return;
    const auto old = S->bizName;
    // Read before the field is cleared below; otherwise there would be nothing to refund.
    const int64_t refund = std::max<int64_t>(0, S->bizCapital);
    // Offices and lobbying end with the company, while adverts and influence in the regions stay.
    for (auto& market : S->bizRegions) {
        market->office = false;
        market->lobby = 0;
    }
    SetForm(SoleTrader);
    RecallTrips();
    S->bizCapital = 0;
    S->bizName = TraderName();
    S->bizOgrn = TraderNumber();
    const auto how = HowPaid();
    const int64_t received = refund > 0 ? Receive(refund, "Возврат уставного капитала: " + old) : 0;
    BizLog(old + " ликвидировано. Статус: ИП");
    Notify(AppId::Gos, "ООО закрыто",
           old + " ликвидировано." +
               (sold >= 1 ? " Бизнесы проданы: " + Fmt::Rub(sold) + " придут во входящие." : "") +
               (refund >= 1 ? " Уставной капитал " + Fmt::Rub(received) + " возвращён" + how + "." : "") +
               " Вы снова ИП.");
    MarkChanged();
}

void EmptyBooks() { S->bizRevRent = S->bizRevTaxi = S->bizRevLog = S->bizTax = S->bizCosts = 0; }

void LiquidateInBankruptcy() {
    // The books are emptied even for a player who has no company.
    EmptyBooks();
    // Self-employment outlives a bankruptcy; a sole trader or a company does not. The capital is
    // not paid back.
    if (S->bizForm <= SelfEmployed) return;
    BizLog("Компания ликвидирована в процедуре банкротства");
    S->bizForm = PrivatePerson;
    S->bizName.clear();
    S->bizCapital = 0;
    RecallTrips();
}

// Lists what AnnulByPolice would take, and leaves out whatever the player does not have. It reads
// the present state, so it has to run before anything is cleared.
std::string LostIfCaught() {
    if (S->bizForm < SelfEmployed || Vip()) return {};
    const auto anywhere = [](auto has) { return std::ranges::any_of(S->bizRegions, has); };
    std::vector<std::string> lost{S->bizForm == SelfEmployed ? "статус самозанятого" : S->bizName};
    if (S->bizCapital > 0) lost.push_back("уставной капитал " + Fmt::Rub(S->bizCapital));
    if (anywhere([](auto& market) { return market->office; })) lost.push_back("офисы");
    if (anywhere([](auto& market) { return market->ad > 0; })) lost.push_back("рекламные кампании");
    if (anywhere([](auto& market) { return market->lobby > 0; })) lost.push_back("связи в администрации");
    // Matches the factor of 0.3 in AnnulByPolice: the two have to change together. Influence below
    // 1 is not worth naming.
    if (anywhere([](auto& market) { return market->infl >= 1; })) lost.push_back("70% влияния в городах");
    return Strings::Join(lost, ", ");
}

void AnnulByPolice() {
    if (S->bizForm < SelfEmployed) return;
    // Composed first, because the name, the capital and the regions it tells of are wiped below.
    const auto told = "Вас задержали. Потеряно: " + LostIfCaught();
    BizLog(told);
    Notify(AppId::Biz, "Статус аннулирован", told);
    S->bizForm = PrivatePerson;
    S->bizName.clear();
    S->bizOgrn.clear();
    S->bizCapital = 0;
    EmptyBooks();
    for (auto& market : S->bizRegions) {
        market->office = false;
        market->ad = market->lobby = 0;
        // Influence is cut, not cleared: 50 becomes 15.
        market->infl *= 0.3f;
    }
    RecallTrips();
}

}  // namespace Game
