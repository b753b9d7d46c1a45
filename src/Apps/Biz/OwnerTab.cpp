// The player's businesses, and the catalogue from which he opens another one.
#include <algorithm>

#include "Apps/Biz/BizApp.h"
#include "Apps/Biz/Owner.h"
#include "Engine/Strings.h"
#include "Game/Company/Firms.h"
#include "Game/Company/Forms.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Net/Sync/Inbox.h"
#include "UI/Dashboard.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/Toasts.h"

using namespace Engine;
using Strings::Format;
using Strings::Literal;

namespace WorksUi {

namespace Firms = Game::Firms;

// Besides the catalogue page, SupplyUse reads the last answer from here to learn what a shift of
// each type uses.
Answer<NWorksRes> types{
    "/api/works/types",
    {.every = 600, .refused = "Каталог не загрузился", .waiting = "Загружаем каталог…", .retry = true}};

// Whatever is neither "med" nor "build" is called food, an empty category included, so a new
// category needs its own case here.
std::string CatGoods(const std::string& cat) {
    return cat == "med" ? "медикаменты" : cat == "build" ? "стройматериалы" : "продукты";
}

// Used to enable buttons; having exactly the sum is enough. The payment itself goes through
// acting.Pay with its own message for a lack of money.
bool MayPay(int64_t sum) { return Game::Spendable() >= sum; }

void AskFirst(const std::string& title, const std::string& text, const std::string& yes, Action act) {
    Phone::I->Alert(title, text, {{"Отмена", {}, Btn::Ghost}, {yes, std::move(act)}});
}

namespace {

// Opening a business ----------------------------------------------------------------------------------------

struct Wish {
    // Kept as typed; Create trims both before sending.
    std::string name, about;
};

ServerPayment Of(const Price& price) {
    // The message is prepared for every payment, even when the money suffices. With 450 to spend
    // and a price of 500 it names 50; with 600 the difference is negative and is raised to 1, so
    // no zero or negative lack is ever printed.
    const int64_t missing = price.sum - Game::Spendable();
    return {.sum = price.sum,
            .title = price.title,
            .poor = "Не хватает " + Fmt::Rub(std::max<int64_t>(1, missing))};
}

void Create(const NWorkType& type, const Wish& wish, const Action& close) {
    // Trimmed before it is measured, so a name made of spaces does not pass as long enough.
    const auto name = Strings::Trim(wish.name);
    if (Strings::Length(name) < Firms::ShortestName) return Phone::I->Toast("Придумайте название", true);
    const NWorkReq request{.type = type.id, .name = name, .desc = Strings::Trim(wish.about)};
    Hooks::Snapshot();  // the server judges by what it knows of the player
    // The sheet is closed in the handler of the answer and not at the press, so until that handler
    // runs the typed name and description stay in view.
    acting.Pay(Of({type.price, "Открытие бизнеса «" + name + "»"}), "/api/works/create", request,
               [close](auto&) {
                   Sfx::Win();
                   close();
                   Phone::I->Toast("Бизнес открыт — поставьте зарплаты и пополните запасы");
               });
}

void CreateSheet(const NWorkType& type) {
    // One Wish is shared by the builder, both inputs and the button. It lives outside the builder,
    // so a rebuild of the sheet fills the inputs with what was already typed.
    auto wish = std::make_shared<Wish>();
    Phone::I->Sheet(
        Literal(type.name),
        [=](Ui& ui) {
            ui.Sub("Открытие " + Fmt::Rub(type.price) +
                       ". Название придумываете вы — его увидят все игроки в «Подработке»." +
                       Game::BesidesAccount(type.price),
                   12);
            ui.Sub(SoldBySystem + ".", 12);
            ui.Caption("Название");
            ui.Input(type.hint.empty() ? "Придумайте название" : type.hint, wish->name,
                     [=](auto& text) { wish->name = text; }, {.limit = Firms::LongestName, .icon = Ic::Edit});
            ui.Caption("Описание (необязательно)");
            ui.Input(type.desc, wish->about, [=](auto& text) { wish->about = text; },
                     {.limit = Firms::LongestAbout, .icon = Ic::Text});
            // The Wish is read at the press, so the button sends the latest text and not that of
            // the moment it was drawn. While a request runs it is disabled, which keeps a second
            // press from opening a second business.
            ui.Button(acting ? "Открываем…" : "Открыть за " + Fmt::Rub(type.price),
                      [=, close = ui.Close] { Create(type, *wish, close); },
                      {.icon = Ic::Check, .enabled = !acting, .h = 52, .textSize = 15});
        },
        &BizApp::th);
}

std::string SalaryRange(const NWorkType& type) {
    // The smallest and largest element of an empty range are undefined, so a type without
    // positions has to leave here.
    if (type.pos.empty()) return "—";
    // The two ends may belong to different positions: 1000 to 3000 and 2000 to 5000 together read
    // as 1000 to 5000.
    return Fmt::Short(std::ranges::min(type.pos, {}, &NWorkPos::min).min) + " – " +
           Fmt::Short(std::ranges::max(type.pos, {}, &NWorkPos::max).max) + " за смену";
}

void TypeCard(Ui& ui, const NWorkType& type) {
    Ui card = ui.In(ui.Card(16, 8));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(IconOf(type.icon), ColorOf(type.color), 46, {.solid = true});
    row.TwoLine(Literal(type.name), Literal(type.desc), 15);
    card.KV("Открытие", Fmt::Rub(type.price));
    card.KV("Выручка за смену", "обычная зарплата + 25%");
    std::string positions;
    for (auto& position : type.pos) positions += (positions.empty() ? "" : " · ") + position.name;
    card.KV("Должности", Literal(positions), {}, 13);
    card.KV("Зарплаты", SalaryRange(type), {}, 13);
    // A producer tells what it makes, another type with a category tells what it can buy from a
    // plant, and a type with neither gets no line.
    if (type.prod)
        card.W("Производство: выпускает " + CatGoods(type.cat) +
                   " для магазинов игроков, государства и госзаказов (+" +
                   std::to_string(Firms::OrderPays - 100) + "%)",
               12, U::Wt::SemiBold, NetUi::Green);
    else if (!type.cat.empty())
        card.W("Запасы (" + CatGoods(type.cat) + ") можно брать у завода игрока со скидкой", 12,
               U::Wt::Medium, NetUi::Blue);
    // Needs both the money and the level. The card is shown all the same, so a player can see what
    // he is saving for. The type is copied, as the catalogue may be replaced before the press.
    card.Button(
        "Открыть за " + Fmt::Short(type.price), [type] { CreateSheet(type); },
        {.icon = Ic::Plus, .enabled = MayPay(type.price) && Game::S->level >= Firms::OwnersLevel, .h = 44});
}

void Catalog(Ui& ui) {
    const auto reply = types.Await(ui);
    if (!reply) return;
    // The level does not end the page: the cards still follow, with their buttons disabled.
    if (Game::S->level < Firms::OwnersLevel)
        ui.Sub("Свой бизнес можно открыть с " + std::to_string(Firms::OwnersLevel) + " уровня.");
    ui.Sub(
        "Выручку приносит каждая смена работника. Из неё вы платите зарплату и тратите запасы — остальное "
        "ваше.",
        12);
    for (auto& type : reply->types) TypeCard(ui, type);
}

// The tab ---------------------------------------------------------------------------------------------------

void OwnerCard(Ui& ui, const NWork& work) {
    Ui card = ui.In(ui.Card(16, 8));
    // The whole card opens the business. It passes on the id and not the work, so OwnerPage looks
    // the business up itself and is not tied to the data of this drawing.
    U::Pressable(
        card.Root,
        [ui, id = work.id, name = work.name] {
            ui.Push(Literal(name), [id](Ui& page) { OwnerPage(page, id); });
        },
        0.98f);
    Ui row = card.In(card.Row(-1, 12));
    Badge(row, work, 44);
    row.TwoLine(Literal(work.name),
                Literal(work.typeName) + (work.open ? " · набор открыт" : " · набор закрыт"));
    // The till can fall below zero, and then it is shown in red.
    row.Fixed(Fmt::Short(work.till), 16, work.till < 0 ? NetUi::Red : NetUi::Green, 90, Align::MiddleRight,
              FontStyle::Bold);
    card.W(Format("Касса · смен сегодня {0} · работников за неделю {1}",
                  {std::to_string(work.shiftsToday), std::to_string(work.workersWeek)}),
           12, U::Wt::Regular, ui.T.sub);
    const Color color = work.supplies < 150 ? NetUi::Red : work.supplies < 400 ? NetUi::Amber : NetUi::Green;
    // The scale of 1000 points matches the percent below, which divides by 10: 450 points fill
    // 0.45 of the bar and read 45%.
    card.Bar(Clamp01(static_cast<float>(work.supplies) / 1000), color, 6);
    card.W(Format("Запасы {0}%", {std::to_string(work.supplies / 10)}), 11, U::Wt::Medium,
           work.supplies < 150 ? NetUi::Red : ui.T.sub);
}

void Welcome(Ui& ui) {
    Ui hero = ui.In(ui.Hero(ui.T.heroTop, ui.T.heroBottom, 18));
    hero.W("ВАШИ БИЗНЕСЫ", 11, U::Wt::SemiBold, White.WithAlpha(0.7f));
    hero.Big("Работодатель", 22, White);
    hero.W(
        "Откройте бизнес, поставьте зарплаты и нанимайте игроков через «Подработку». Чем больше людей "
        "работает — тем больше выручка. Не забывайте пополнять запасы.",
        13, U::Wt::Regular, White.WithAlpha(0.8f));
    // Below the level the list tells it, before he takes up a status for nothing.
    if (Game::S->bizForm == Game::PrivatePerson && Game::S->level >= Firms::OwnersLevel)
        ui.Button("Нужен статус: самозанятый, ИП или ООО", [] { Phone::I->OpenApp(AppId::Gos); }, Btn::Glass,
                  {.icon = Ic::Doc, .h = 44});
    else
        ui.Button("Открыть бизнес", [ui] { ui.Push("Новый бизнес", Catalog); }, {.icon = Ic::Plus, .h = 46});
}

}  // namespace

void OwnerTab(Ui& ui) {
    // Comes before anything is drawn, so a business opened from here starts with the salaries that
    // are really in force.
    ForgetSalaries();
    // Asked for ahead of need: SupplyUse takes only the last catalogue, and would fall back to the
    // general figure on a business page opened before the catalogue had come.
    types.Look();
    // Drawn before the wait, so a new business can be opened while the list of one's own is still
    // loading.
    Welcome(ui);
    if (!vacancies.Await(ui, "/api/works", "Загружаем бизнесы…")) return;
    const auto& mine = Works::Mine().mine;
    if (mine.empty())
        return ui.Empty(
            Ic::Building, "Бизнесов пока нет",
            "Шаурмичная, кофейня, парикмахерская, АЗС, интернет-провайдер или целый маркетплейс.");
    Kit::Head(ui, "Мои бизнесы", ui.T.accent);
    for (auto& work : mine) OwnerCard(ui, work);
}

// The common way for the owner's actions: selling stock, discount, salary, supplies and supplier
// all pass through here. Those without a price of their own leave it out.
void Manage(int64_t id, const std::string& action, const NWorkReq& request, const std::string& done,
            const Price& price) {
    // The answer comes after this call has returned, so the price and the text are captured as
    // copies.
    acting.Pay(Of(price), Works::Managing(id, action), request, [=](auto& reply) {
        // Only a server that has not asked for its price beforehand charges for something afterwards.
        if (price.sum < 1 && reply->charged > 0) Game::Pay(reply->charged, price.title);
        // Polled as soon as the action has succeeded, without waiting for the inbox's next turn.
        NetGame::PollInbox();
        // A note from the server takes the place of the usual toast, so a warning about a loss is
        // not followed by a cheerful message. With no note and an empty text nothing is shown.
        if (!reply->note.empty())
            Toasts::Outcome(AppId::Biz, "Смена в убытке", Literal(reply->note), {{"Понятно"}});
        else if (!done.empty())
            Phone::I->Toast(done);
    });
}

}  // namespace WorksUi
