// The first tab: what the company is, what it has earned and owes.
#include "Apps/Biz/BizApp.h"
#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Fmt.h"
#include "Game/Money/Dues.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

// A toast follows the opened app because the button can only bring the player to it; he has to
// find the section himself.
void ToRegistration() {
    Phone::I->OpenApp(AppId::Gos);
    Phone::I->Toast("Zezodezi → Бизнес и налоги");
}

void Head(Ui& ui) {
    const auto& state = *Game::S;
    const int32_t form = state.bizForm;
    Ui hero = ui.In(ui.Hero(ui.T.heroTop, ui.T.heroBottom, 18));
    hero.W(Strings::Upper(Data::At(Game::BizFormsFull(), form)), 11, U::Wt::SemiBold, White.WithAlpha(0.7f));
    // A private person has no company name, so his own full name takes its place.
    hero.Big(Strings::Literal(form > Game::PrivatePerson ? state.bizName : Game::FullName()), 22, White);
    if (form > Game::PrivatePerson)
        hero.W("ИНН " + state.bizInn + (form >= Game::SoleTrader ? " · ОГРН " + state.bizOgrn : ""), 12,
               U::Wt::Medium, White.WithAlpha(0.7f));
    Ui chips = hero.In(hero.Row(24, 8));
    chips.Chip("Налог " + BizApp::Percent(Game::BizTax(form)), White, {.ink = White});
    if (form >= Game::SoleTrader) chips.Chip("Оценка " + Fmt::Short(Game::BizValue()), White, {.ink = White});
    // LimitedCompany is the last form. The check keeps form + 1 from asking for a step beyond it.
    if (form < Game::LimitedCompany)
        hero.Button("Следующий шаг: " + Data::At(Game::BizForms(), form + 1), ToRegistration, Btn::Glass,
                    {.icon = Ic::Up, .h = 44});
}

void Takings(Ui& ui) {
    const auto& state = *Game::S;
    Ui grid = ui.In(ui.Grid(2, 70));
    auto tile = [&](Ic icon, const char* title, int64_t sum, Color color) {
        grid.Stat(icon, title, Fmt::Short(sum), color);
    };
    tile(Ic::Key, "Аренда", state.bizRevRent, BizApp::Blue);
    tile(Ic::Taxi, "Такси", state.bizRevTaxi, U::Hex("#FCE000"));
    tile(Ic::Truck, "Логистика", state.bizRevLog, BizApp::Green);
    tile(Ic::Percent, "Налоги", state.bizTax, BizApp::Amber);
    tile(Ic::Building, "Взносы и офисы", state.bizCosts, U::Hex("#A78BFA"));
    // Here less is better: a debt below 1 is green and anything from 1 up is red.
    tile(Ic::Warn, "Долг по взносам", state.bizArrears, state.bizArrears < 1 ? BizApp::Green : BizApp::Red);
}

// They may have grown since: only the sum that was read is paid.
void PayArrears(int64_t sum) {
    // The sum comes from the button as it was drawn. If it said 50 000 and the arrears are 60 000
    // by the time of the press, nothing is paid and SumChanged is the answer.
    const auto why = Game::S->bizArrears == sum ? Game::PayBizArrears() : Game::SumChanged;
    // An empty string stands for success and any other text is the reason for a refusal, so the
    // sound plays only when the debt was really paid.
    if (why.empty()) Sfx::Win();
    Phone::I->Res(why, "Задолженность погашена");
    Phone::I->RefreshNow();  // a refusal may mean that the page is out of date
}

void Ladder(Ui& ui) {
    ui.Section("Что даёт статус");
    auto list = ui.List();
    for (int32_t form = Game::SelfEmployed; form <= Game::LimitedCompany; form++) {
        // Each form includes those before it: at LimitedCompany every row is ticked, at
        // SelfEmployed only the first one.
        const bool reached = Game::S->bizForm >= form;
        list.Item(reached ? Ic::Check : Ic::Lock, reached ? BizApp::Green : U::Hex("#4B5563"),
                  Data::At(Game::BizFormsFull(), form), Data::At(Game::BizUnlocks(), form),
                  BizApp::Percent(Data::At(Game::BizTaxRate(), form)), {});
    }
}

}  // namespace

void BizApp::Company(Ui& ui) {
    Head(ui);
    Takings(ui);
    // The debt is copied into the handler, so a press passes on the very sum written on the button
    // and PayArrears can compare it with the current one.
    if (const int64_t owed = Game::S->bizArrears; owed > 0)
        ui.Button("Погасить долг " + Fmt::Rub(owed), [owed] { PayArrears(owed); }, Btn::Danger,
                  {.icon = Ic::Card, .h = 44});
    Ladder(ui);
    ui.Section("Как устроена конкуренция");
    ui.Sub(
        "В каждом регионе работают местные компании. Ваше влияние против их силы даёт долю рынка, а доля меняет "
        "доход аренды, такси и логистики в регионе: от ×0,65 до ×1,55. В Москве и Питере конкурентов больше всего "
        "— там влияние нужно строить офисами, рекламой, связями и поглощениями.",
        12);
}
