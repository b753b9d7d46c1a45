// Dirty money and stolen cars made clean.
#include <algorithm>

#include "Apps/Crime/CrimeApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Street/DirtyMoney.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Selling.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = CrimeApp;

// Money

std::string Percent() { return Fmt::Pct(Game::LaunderRate() * 100); }

// `vip`: that he was one when he read the commission
void Launder(int64_t amount, bool vip) {
    // The commission he was shown depended on his VIP status. If that differs now, nothing is
    // laundered: SumChanged goes to Res as the refusal, and the page is redrawn with the current
    // rate.
    const bool asTold = Game::Vip() == vip;  // it may have ended since
    Phone::I->Res(asTold ? Game::Launder(amount) : Game::SumChanged, "Деньги отмыты", true);
    if (!asTold) Phone::I->RefreshNow();
}

void ChooseAmount() {
    const int64_t dirty = Game::DirtyInHand();
    const auto hint = "Чёрных при себе " + Fmt::Rub(dirty) + " · комиссия " + Percent();
    // The status is taken as the sheet opens, together with the commission in the hint, and not
    // when the amount is confirmed. Launder can then tell whether the rate he read still holds.
    auto launder = [vip = Game::Vip()](int64_t amount) { Launder(amount, vip); };
    Widgets::AmountSheet("Сколько отмыть", hint, dirty, Game::LeastToLaunder, launder, &App::th);
}

void Money(Ui& ui) {
    const int64_t dirty = Game::DirtyInHand(), inSafe = Game::S->safeDirty;
    Ui card = App::Box(ui);
    auto where = "При себе " + Fmt::Rub(dirty);
    // Cash in the safe is only mentioned. The minimum, the fee and both buttons go by what is in
    // hand, so it has to be taken out first.
    if (inSafe >= 1) where += " · в сейфе " + Fmt::Rub(inSafe) + " (заберите — отмоем)";
    App::Head(card, {"wash_cash", Ic::Cash}, "Чёрные наличные", where);
    card.W("Обнальщик берёт " + Percent() + (Game::Vip() ? " (VIP)" : " (у VIP — 25%)") +
               ". Остальное становится чистым: на счёт без риска изъятия по 115-ФЗ, рейды ничего не найдут.",
           12, U::Wt::Regular, Lux::Dim);
    // Below the minimum the card ends with a reason and no buttons. Under 1 he is told that there
    // is no such cash, otherwise what the least amount is.
    if (dirty < Game::LeastToLaunder) {
        card.W(dirty < 1 ? "Чёрных наличных нет — они появляются после дел."
                         : "Отмыть можно от " + Fmt::Rub(Game::LeastToLaunder) + ".",
               12, U::Wt::Medium, App::th.sub);
        return;
    }
    // What is left after the fee, for the label only. If the fee on 100 000 were 25 000, the
    // button would promise 75 000.
    const int64_t clean = dirty - Game::LaunderFee(dirty);
    auto all = Lux::WideButton(
        card, "Отмыть всё · " + Fmt::Short(dirty) + " → " + Fmt::Short(clean) + " чистыми", App::M,
        [dirty, vip = Game::Vip()] { Launder(dirty, vip); }, {.icon = Ic::Cash, .h = 44});
    all->GetInside<Text>().front()->SetWrap(false);  // large sums shrink
    Lux::WideButton(card, "Выбрать сумму", App::M, ChooseAmount, {.solid = false, .h = 40});
}

// Cars

void AskToLegalize(const std::shared_ptr<Car>& car) {
    // This figure serves the question alone; Legalize is given just the car and no price.
    const int64_t fee = Game::LegalFee(*car);
    // The shared pointer is captured by value, so the car object outlives the page and the list it
    // came from while the question is open.
    auto legalize = [car] { Phone::I->Res(Game::Legalize(*car), "Машина легализована", true); };
    Phone::I->Alert("Легализовать?",
                    Game::CarName(*car) + ": " + Fmt::Rub(fee) +
                        " — наличными, если хватает. Розыск +10%. С дубликатом ПТС машина будет стоить " +
                        Fmt::Rub(Game::Brings(Game::OnceLegal(*car))) + "." +
                        (Game::S->cash >= fee ? "" : Game::BesidesAccount(fee)),
                    {{"Отмена", {}, Btn::Ghost}, {"Легализовать", legalize, Btn::Primary}});
}

// Expects a car that needs legalizing: whatever is not stolen is labelled as having forged papers,
// so a car outside that filter would be misdescribed.
void CarCard(Ui& ui, const std::shared_ptr<Car>& car) {
    const auto& metal = car->stolen ? LuxMetal::Crimson : App::M;
    Ui card = App::Box(ui, 0.72f, metal);
    App::Head(card, {"legal_" + std::to_string(car->id), Ic::Car, car->stolen ? App::Red : App::Amber},
              Game::CarName(*car),
              std::string(car->stolen ? "В угоне" : "Поддельный ПТС") + " · стоит " +
                  Fmt::Short(Game::Value(*car)));
    // A busy car keeps its card, but the button is disabled and says so instead of naming a fee.
    const bool free = !Game::Busy(*car);
    Lux::WideButton(card, free ? "Легализовать · " + Fmt::Short(Game::LegalFee(*car)) : "Машина занята",
                    metal, [car] { AskToLegalize(car); }, {.icon = Ic::Doc, .enabled = free, .h = 42});
}

}  // namespace

void CrimeApp::Wash(Ui& ui) {
    Lux::Header(ui, "Обнальщик и «свой человек» в МРЭО", "Отмыв", Acid);
    Money(ui);

    List<Car> cars;
    // What is gathered are shared pointers, so the cards and their actions work on the player's
    // own cars and not on copies.
    std::ranges::copy_if(Game::S->cars, std::back_inserter(cars),
                         [](auto& car) { return Game::NeedsLegal(*car); });
    Lux::Header(ui, "Угнанные и с поддельным ПТС", "Легализация", Acid,
                [count = cars.size()] { return std::to_string(count); });
    ui.W(
        "«Свой человек» снимет машину с розыска и выпишет чистый дубликат ПТС: угнанная — 50% её цены, "
        "поддельный ПТС — 20%, не меньше 50 000 ₽. После этого её можно ставить на учёт и продавать как "
        "обычную. Розыск +10%.",
        12, U::Wt::Regular, th.sub);
    if (cars.empty()) ui.W("Таких машин нет.", 12, U::Wt::Medium, th.sub);
    for (auto& car : cars) CarCard(ui, car);
}
