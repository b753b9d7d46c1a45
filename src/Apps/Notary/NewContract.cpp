// The tab on which a contract is written: the car, the receiver, the terms.
#include "Apps/Notary/NotaryApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "Net/Trade/Notary.h"
#include "UI/Dashboard.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/Toasts.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = NotaryApp;

// Bounds for the price sheet in AskPrice. The ceiling is five times the market value but at least
// AlwaysAllowed: a car valued at 150 000 may be sold for up to 1 000 000 and not 750 000, while
// one valued at 400 000 allows 2 000 000.
constexpr int64_t LeastPrice = 1000, AlwaysAllowed = 1'000'000;

// A gift counts as 0 even while the draft still holds a price from the sale tab. Sums and Certify
// both read the price through here, so the amounts on the page and the price that is sent agree.
// Reading draft->price directly would charge for a gift.
int64_t Price() { return App::draft->gift ? 0 : App::draft->price; }

// The car

void ChooseCar(Ui& ui) {
    // The cars are collected before anything is drawn, because an empty result shows a notice in
    // place of the list.
    List<Car> idle;
    for (auto& car : Game::S->cars)
        if (car->state == CarState::Idle) idle.push_back(car);
    if (idle.empty())
        return ui.Empty(Ic::Car, "Нет свободных машин",
                        "Машина должна стоять в гараже: не в аренде, такси, работе или продаже.");
    auto list = ui.List();
    for (auto& car : idle) {
        const Ic icon = Game::M(*car).kind == CarModel::Ordinary ? Ic::Car : Ic::Truck;
        // A car that NotaryCheck refuses stays in the list, with the reason under its name and an
        // empty action, so the player sees why it cannot be picked.
        const auto refusal = NetGame::NotaryCheck(*car);
        if (!refusal.empty()) {
            list.Item(icon, App::Red, Game::CarName(*car), refusal, "", {});
            continue;
        }
        list.Item(icon, ui.T.accent, Game::CarName(*car),
                  Fmt::Km(car->mileage) + " · рынок " + Fmt::Short(Game::Value(*car)), "",
                  [id = car->id, refresh = ui.Refresh] {
                      // The draft keeps the id and not the car itself. New looks the car up again
                      // on every build, and the refresh that follows makes it go on to the
                      // receiver and the terms.
                      App::draft->carId = id;
                      refresh();
                  });
    }
}

void ChosenCar(Ui& ui, const std::shared_ptr<Car>& car) {
    Ui card = ui.In(ui.Card());
    Ui row = App::CarRow(card, car->model, car->color);
    row.TwoLine(Game::CarName(*car),
                Strings::Format("{0} · {1} · рынок {2}",
                                {Fmt::Km(car->mileage), Fmt::Pct(car->cond), Fmt::Short(Game::Value(*car))}));
    row.SmallButton("Другая",
                    [refresh = ui.Refresh] {
                        // With -1 the next build finds no car, and New goes back to ChooseCar.
                        App::draft->carId = -1;
                        App::draft->price = 0;  // it was meant for this car
                        refresh();
                    },
                    Btn::Glass, {.h = 32, .w = 80});
    // The rest concerns the plates, which matter here for a registered car alone. A fresh plate
    // leaves no choice, so a sentence takes the place of the switch.
    if (!car->registered) return;
    if (Game::PlateFresh(*car)) return void(ui.Sub(Game::PlateGoesAlong(*car), 11));
    auto plate = Plates::Pretty(car->plateNum, car->plateReg);
    if (Game::ReserveFull()) plate += " · резерв полон: освободите место или отдайте с машиной";
    // The choice is written to the car and not to the draft, so it stays with this car when
    // another one is picked. The shared pointer in the action keeps the car alive as long as the
    // switch exists.
    ui.List().Toggle(Ic::Plate, App::Gold, "Оставить номера себе", plate, car->keepPlate,
                     [car](bool on) { car->keepPlate = on; });
}

// The receiver

void Receiver(Ui& ui) {
    Ui card = ui.In(ui.Card());
    Ui row = card.In(card.Row(-1, 12));
    // A reference into the draft, not a copy: what is drawn here is the receiver that Certify will
    // send.
    const NPlayer& p = App::draft->to;
    NetUi::Ava(row, p.avatar, p.nick, 44, p.online, p.id, p.photo);
    row.TwoLine(Literal(p.nick), Literal(p.name) + " · ID " + std::to_string(p.id));
    row.SmallButton("Сменить",
                    [refresh = ui.Refresh] {
                        // An empty NPlayer has id 0, which New reads as "no receiver" and shows
                        // the search again. The typed number is left alone, so the field still
                        // holds it.
                        App::draft->to = {};
                        refresh();
                    },
                    Btn::Glass, {.h = 32, .w = 88});
}

void FindReceiver(Ui& ui) {
    ui.Input(
        "Номер +7 0XX… или ID игрока", App::draft->phone, [](auto& text) { App::draft->phone = text; },
        {.limit = 20, .content = static_cast<int>(Engine::InputField::Content::Whole), .icon = Ic::Phone});
    // FindRecipient takes no argument: it reads draft->phone, which the field above fills as the
    // player types. When a player is found, it sets draft->to and the page is rebuilt with
    // Receiver in place of this search.
    ui.Button("Найти", App::FindRecipient, Btn::Glass, {.icon = Ic::Search, .h = 42, .textSize = 15});
    ui.Sub("Номер можно взять в профиле игрока (DER Ozover) — или ID из его профиля.", 11);
}

// The terms

void AskPrice(const Car& car, const Action& refresh) {
    // The value is taken when the sheet opens, and both the hint and the ceiling come from it, so
    // they cannot disagree.
    const int64_t value = Game::Value(car);
    Widgets::AmountSheet(
        "Цена по договору", "Оценка рынка " + Fmt::Rub(value), std::max(5 * value, AlwaysAllowed), LeastPrice,
        [refresh](int64_t amount) {
            App::draft->price = amount;
            refresh();
        },
        &App::th);
}

void Terms(Ui& ui, const std::shared_ptr<Car>& car) {
    ui.Segments({"Продажа", "Дарение"}, App::draft->gift ? 1 : 0, [refresh = ui.Refresh](int picked) {
        // Only the flag changes. The price stays in the draft and is there again when the player
        // switches back to a sale; Price() hides it meanwhile.
        App::draft->gift = picked == 1;
        refresh();
    });
    if (App::draft->gift) {
        ui.Sub("Машина переходит получателю бесплатно. Подарок не отменить после подписания.", 12);
    } else {
        Ui card = ui.In(ui.Card());
        // A price below 1 means that none has been entered yet. The button at the bottom of the
        // tab stays disabled for a sale in that state.
        card.KV("Цена по договору", App::draft->price < 1 ? "не указана" : Fmt::Rub(App::draft->price),
                App::Gold);
        card.Button("Указать цену", [car, refresh = ui.Refresh] { AskPrice(*car, refresh); }, Btn::Glass,
                    {.icon = Ic::Tag, .h = 40, .textSize = 15});
    }
    ui.Input("Комментарий для получателя", App::draft->comment,
             [](auto& text) { App::draft->comment = text; },
             {.limit = NNotaryReq::LongestComment, .icon = Ic::Comment});
}

void Sums(Ui& ui) {
    // All three sums start from the same Price(), so for a gift the fee is worked out from 0 and
    // the line about the bailiffs has nothing to deduct from.
    const int64_t price = Price(), fee = NetGame::NotaryFee(price), left = Game::AfterBailiffs(price);
    Ui card = ui.In(ui.Card());
    card.KV("Услуги нотариуса", Fmt::Rub(fee) + (price > 0 ? " (1%, мин. 1 500 ₽)" : " (госпошлина)"));
    card.KV("Вы получите", price < 1 ? "—" : Fmt::Rub(price), App::Green);
    // Shown when the bailiffs would take a part of the price; otherwise the line would merely
    // repeat the one above.
    if (left < price) card.KV("Останется после приставов", Fmt::Rub(left), Signal::Amber);
    card.KV("Срок подписи", "24 часа, иначе машина вернётся");
    card.Sub("Плата за услуги не возвращается." + Game::BesidesAccount(fee), 11);
}

void Certified() {
    // The nick has to be copied first: the receiver is wiped from the draft a few lines below, and
    // the message at the end still names him.
    const auto nick = Literal(App::draft->to.nick);
    Sfx::Win();
    App::draft->comment = "";
    App::draft->carId = -1;
    App::draft->price = 0;
    App::draft->to = {};
    // The contracts loaded so far do not include the new one, so they are marked as out of date.
    App::contracts.Expire();
    Toasts::Outcome(AppId::Notary, "Договор заверен",
                    nick +
                        " получит уведомление и подпишет договор в приложении «Нотариус». Пока договор не "
                        "подписан, машины нет в гараже.",
                    {{"Хорошо", {}}});
    Phone::I->Res("");
}

void Certify(const std::shared_ptr<Car>& car) {
    // A second tap while the first request is under way stops here, so one contract is not sent
    // twice. New reads the same flag to disable the button and change its text.
    if (App::certifying.MustWait()) return;
    // The answer is a refusal text, and an empty one means success. On a refusal the draft is left
    // as it is, so the player can change the terms and try again; Certified clears it after a
    // success.
    NetGame::NotaryCreate(*car, App::draft->to.id, "", Price(), App::draft->comment,
                          App::certifying.Until([](const std::string& refusal) {
                              refusal.empty() ? Certified() : Phone::I->Toast(Literal(refusal), true);
                          }));
}

}  // namespace

void NotaryApp::New(Ui& ui) {
    Kit::Hero(
        ui, "Нотариальная контора", "Передать машину",
        "Продайте по договорённости или подарите — нотариус заверит сделку: деньги вам, машина — получателю.",
        Ic::Signature, ui.T.accent, {"#C9A227", "#1E4D3A", "#0F766E", "#07100C"});
    Sec(ui, "1. Машина");
    // The lookup is repeated on every build. If the car has gone since it was chosen, or the id is
    // still -1, there is no car and the tab starts over with the choice.
    const auto car = Game::CarById(draft->carId);
    if (!car) return ChooseCar(ui);
    ChosenCar(ui, car);

    Sec(ui, "2. Получатель");
    draft->to.id == 0 ? FindReceiver(ui) : Receiver(ui);

    Sec(ui, "3. Условия");
    Terms(ui, car);
    Sums(ui);
    // Three conditions: a receiver, a price of at least 1 unless it is a gift, and no request
    // under way. The car needs no test, since the code above has returned without one.
    const bool ready = draft->to.id != 0 && (draft->gift || draft->price >= 1) && !certifying;
    ui.Button(certifying ? "Оформляем…" : "Заверить договор", [car] { Certify(car); },
              {.icon = Ic::Signature, .enabled = ready});
}
