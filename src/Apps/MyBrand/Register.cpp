// How a brand begins: a company, the fee, and a name that stays.
#include "Apps/MyBrand/MyBrandApp.h"
#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Sync/Snapshot.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Phone.h"
#include "UI/Phone/AppView.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/Toasts.h"

using namespace Engine;
using CustomCars::BrandFee;

namespace {

using App = MyBrandApp;

// Holds the fields as typed and trims on reading, so spaces aren't taken away under the player's
// cursor. Color() doesn't check its index, which must stay within BrandColors.
struct Typed {
    std::string name, motto;
    int32_t color = 0;  // of BrandColors
    std::string Name() const { return Strings::Trim(name); }
    std::string Motto() const { return Strings::Trim(motto); }
    std::string Color() const { return App::BrandColors[size_t(color)]; }
};
Game::OfPlayer<Typed> typed;

// Relies on the order of the company forms: the limited company and every form numbered after it
// will do.
bool HasCompany() { return Game::S->bizForm >= Game::LimitedCompany; }
bool HasMoney() { return Game::Spendable() >= BrandFee; }

void Welcome(Ui& ui) {
    const auto color = U::Hex(typed->Color());
    const auto name = typed->Name().empty() ? "Ваша марка" : typed->Name(), motto = typed->Motto();
    Ui hero = ui.In(ui.Hero(App::Darker(color, 0.5f), U::Hex("#0B0A08"), 18, 10));
    hero.W("СВОЙ АВТОБРЕНД", 11, U::Wt::Bold, App::Lighter(color, 0.4f));
    Ui row = hero.In(hero.Row(96, 16));
    App::Crest(row.Root, typed->Color(), name, 92);
    Ui texts = row.In(row.Group(3));
    U::LE(texts.Root, {.w = 0, .flexW = 1, .minW = 0});
    Ellipsis::Line(texts.Root, Strings::Literal(name), 26, White, U::Wt::Bold);
    Ellipsis::Line(texts.Root,
                   HasCompany() ? Strings::Literal(Game::S->bizName) : "ООО ещё не зарегистрировано", 13,
                   White.WithAlpha(0.7f), U::Wt::Medium);
    Ellipsis::Line(texts.Root, motto.empty() ? "девиз марки" : "«" + Strings::Literal(motto) + "»", 13,
                   motto.empty() ? White.WithAlpha(0.35f) : App::Lighter(color, 0.45f), U::Wt::Medium);
    hero.Label(
        "Придумайте марку, разработайте модели, постройте заводы и продавайте машины клиентам автосалона по "
        "своей цене.",
        12, White.WithAlpha(0.75f));
}

void Needed(Ui& ui) {
    ui.Section("Что нужно");
    auto list = ui.List();
    // With a company the step is ticked and has no action; without one, a tap leads to the app
    // where it is registered.
    if (HasCompany())
        list.Item(Ic::Check, App::Green, "1. Компания ООО", Strings::Literal(Game::S->bizName), "готово", {});
    else
        list.Item(
            Ic::Lock, App::Red, "1. Компания ООО",
            "Сейчас: " + Data::At(Game::BizForms(), Game::S->bizForm) + ". Зарегистрируйте ООО в Госслуге",
            "", [] { Phone::I->OpenApp(AppId::Gos); });
    list.Item(HasMoney() ? Ic::Check : Ic::Wallet, HasMoney() ? App::Green : App::Gold,
              "2. Госпошлина, патент и сертификация ОТТС", "На счёте " + Fmt::Short(Game::S->account),
              Fmt::Short(BrandFee), {});
}

// Registering ----------------------------------------------------------------------------------------------

void Registered(const std::string& name) {
    // Empties the texts, so that the finished registration doesn't come back in the form. The name
    // for the message is therefore passed in and not read from typed.
    typed->name.clear();
    typed->motto.clear();
    Sfx::Win();
    Game::AddXp(300);
    Toasts::Outcome(AppId::MyBrand, "Марка «" + Strings::Literal(name) + "» зарегистрирована!",
                    "Теперь разработайте первую модель и постройте завод.",
                    {{"Разработать модель",
                      [] {  // the question stays when a banner leads him into another app
                          Phone::I->OpenApp(AppId::MyBrand);
                          // Opening an app can be held up by a question in the current one.
                          // Without this test the designer would be pushed onto that other app's
                          // view.
                          if (Phone::CurrentApp() == AppId::MyBrand)
                              Phone::I->View()->Push("Новая модель", App::Designer);
                      },
                      Btn::Primary}});
}

void Pay(const Typed& wish) {
    // Checked again, since money may have been spent while the question was open.
    if (!HasMoney()) return Phone::I->Toast("Не хватает денег", true);
    // Has to come before the request: the company sent below is compared with what the server
    // knows, and a company just founded may not have reached it.
    NetGame::Snapshot();  // the server looks at the company
    App::asking.Pay({BrandFee, "Регистрация автобренда «" + wish.Name() + "»", "Возврат: регистрация бренда"},
                    "/api/brand",
                    NBrandReq{.name = wish.Name(),
                              .company = Game::S->bizName,
                              .color = wish.Color(),
                              .motto = wish.Motto(),
                              .bizForm = Game::S->bizForm},
                    [name = wish.Name()](auto&) { Registered(name); });
}

void Confirm() {
    // From here on the copy is used, so the name in the question is the one that gets registered,
    // whatever happens to the form meanwhile.
    const Typed wish = *typed;
    // Measures the trimmed name, so spaces alone count as 0 and can't make up the length.
    if (Strings::Length(wish.Name()) < CustomCars::ShortestName)
        return Phone::I->Toast("Название — от " + std::to_string(CustomCars::ShortestName) + " символов",
                               true);
    // The sum named for a factory is the first entry's price, so the text "от" holds as long as
    // the cheapest kind stands first in Factories.
    Phone::I->Alert("Зарегистрировать «" + Strings::Literal(wish.Name()) + "»?",
                    "Со счёта спишется " + Fmt::Rub(BrandFee) +
                        " — госпошлина, патент на товарный знак и сертификация." +
                        Game::BesidesAccount(BrandFee) + " Чтобы продавать машины, нужен ещё завод — от " +
                        Fmt::Short(CustomCars::Factories.front().price) + ".",
                    {{"Отмена", {}, Btn::Ghost}, {"Зарегистрировать", [=] { Pay(wish); }, Btn::Primary}});
}

void Form(Ui& ui) {
    // Each change is stored at once, but the page is redrawn when editing ends and not at every
    // letter. That redraw brings the new text into the preview above.
    auto again = [refresh = ui.Refresh](auto&) { refresh(); };
    ui.Section("3. Марка");
    ui.Caption("Название");
    ui.Input("Например: Volgar", typed->name, [](auto& text) { typed->name = text; },
             {.limit = CustomCars::LongestName, .icon = Ic::Star})
        ->onEndEdit = again;
    ui.Caption("Девиз (необязательно)");
    ui.Input("Например: Сделано с душой", typed->motto, [](auto& text) { typed->motto = text; },
             {.limit = CustomCars::LongestMotto, .icon = Ic::Text})
        ->onEndEdit = again;
    App::Colors(ui, typed->color, [](int32_t color) { typed->color = color; });
    // The button looks at money and at a running request, not at the name; a name that is too
    // short is turned away in Confirm.
    ui.Button(App::asking  ? "Регистрируем…"
              : HasMoney() ? "Зарегистрировать за " + Fmt::Short(BrandFee)
                           : "Нужно " + Fmt::Short(BrandFee) + " на счёте",
              Confirm, {.icon = Ic::Star, .enabled = HasMoney() && !App::asking, .h = 54, .textSize = 16});
}

}  // namespace

// Three gates in order: the level, which hides everything else, then the company, then the form. A
// player without a company still sees the preview and the list of what is needed, but gets a
// button to found one instead of the form.
void MyBrandApp::Register(Ui& ui) {
    if (Game::S->level < CustomCars::DealerLevel) {
        ui.Empty(Ic::Lock, "«Я дилер» — с " + std::to_string(CustomCars::DealerLevel) + " уровня",
                 "Откройте свой дилерский центр: закупайте машины из автосалона дешевле и продавайте "
                 "игрокам. У вас " +
                     std::to_string(Game::S->level) + " уровень.");
        return;
    }
    Welcome(ui);
    Needed(ui);
    if (HasCompany()) return Form(ui);
    ui.Button("Зарегистрировать ООО в Госслуге",
              [] {
                  Phone::I->OpenApp(AppId::Gos);
                  Phone::I->Toast("Zezodezi → Бизнес и налоги → Статус");
              },
              {.icon = Ic::Briefcase, .textSize = 15});
}
