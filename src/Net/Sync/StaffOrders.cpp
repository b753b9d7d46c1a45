/*
 * Carries out the orders of the administration on the player's record: jail, money, cars,
 * property, name and photo. AdminCmd finds the order's name in a table and calls the function
 * beside it, which changes the record and in most cases notifies the player. Its result decides
 * whether a new snapshot goes to the server. Wipe stands apart from the table and reports the
 * emptying of an idle account. The functions work on Game::S directly, so a record must be loaded.
 */
#include "Net/Sync/StaffOrders.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Cars/GoldCars.h"
#include "Game/Fmt.h"
#include "Game/Money/Deposits.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Player/Possessions.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Screen.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Inbox.h"
#include "Net/Sync/Snapshot.h"

using namespace Engine;

namespace NetGame {
namespace {

GameState& S() { return *Game::S; }

std::string Suffix(const std::string& text) { return text.empty() ? "" : " · " + text; }

// Money ---------------------------------------------------------------------------------------------------

int64_t Positive(int64_t money) { return std::max<int64_t>(0, money); }

// Moves what it can of `rest` out of `from`.
void TakeFrom(int64_t& from, int64_t& rest) {
    // A source at or below zero gives nothing, so a debt on the account is not deepened here.
    // `rest` has to be zero or more.
    const int64_t part = std::min(rest, Positive(from));
    from -= part;
    rest -= part;
}

// From the account, the cash and the savings, in this order. Returns what could not be had.
int64_t Take(int64_t amount) {
    // `amount` shrinks with each step. For 100 with 60 on the account, 30 in cash and 5 in
    // savings, the rest goes 40, 10, 5, and 5 is returned.
    TakeFrom(S().account, amount);
    TakeFrom(S().cash, amount);
    // Dirty cash is a part of the cash, so it may not exceed what is left of it.
    S().dirtyCash = std::min(S().dirtyCash, S().cash);
    TakeFrom(S().savings, amount);
    return amount;
}

// Orders. False: nothing has changed, others need not hear of it. -----------------------------------------

bool Jail(const NAdminCmd& order) {
    const double now = Game::Now();
    // Someone already in jail keeps the start and the reason of his first term; only the end
    // moves.
    if (!Game::Jailed()) {
        S().jailFrom = now;
        S().jailWhy = "Решение администрации";
    }
    Game::DropDeeds();
    // The new term is added to what is left of the old one: with 600 seconds to go, 10 more
    // minutes make 1200 from now. An ended term counts from now, and no order adds less than 5
    // minutes.
    S().jailUntil =
        std::max(S().jailUntil, now) + static_cast<double>(std::max<int64_t>(5, order.minutes)) * 60;
    NotifyAnyway(AppId::Crime, "Заключение по решению администрации",
                 std::to_string(order.minutes) + " мин." + Suffix(order.text));
    return true;
}

bool Unjail(const NAdminCmd& order) {
    S().jailUntil = 0;
    NotifyAnyway(AppId::Crime, "Вы освобождены", "Решение администрации QEL" + Suffix(order.text));
    return true;
}

bool Withhold115(const NAdminCmd& order) {
    const int64_t share = std::clamp<int64_t>(order.amount, 0, 100);
    const int64_t all = Positive(S().account) + Positive(S().cash) + Positive(S().savings);
    // Takes the percentage in two parts so that a huge sum is not multiplied as a whole and cannot
    // overflow. For 1234 at 22 percent: 12 * 22 = 264, and 34 * 22 / 100 = 7, together 271.
    const int64_t wanted = all / 100 * share + all % 100 * share / 100;
    // Take returns what it could not get, so the difference is what was really withheld. Only that
    // enters the transactions.
    const int64_t taken = wanted - Take(wanted);
    if (taken > 0) Game::AddTxn("Налоговая: удержание 22% по 115-ФЗ", -taken, false);
    // What is left on the account joins any money already frozen, and the term starts anew. An
    // empty or overdrawn account leaves the freeze as it was.
    if (S().account > 0) {
        S().frozenCash += std::exchange(S().account, 0);
        S().frozenDirty = 0;
        S().frozenUntil = Game::Now() + Game::DaysToSec(5);
    }
    NotifyAnyway(
        AppId::Bank, "Арест по 115-ФЗ",
        "Подозрительные переводы одному получателю. Налоговая удержала " + Fmt::Rub(taken) +
            ", остаток на счёте заморожен на 5 игровых дней, переводы другим ограничены на 30 игровых "
            "дней.");
    return true;
}

bool SameModel(const Car& car, const NAdminCmd& order) {
    // The model is compared in the same form in which the snapshot tells it to the server.
    return car.cm == order.cm && CustomCars::RowTold(car.cm, car.model) == order.model;
}

// Looks for the id first. If it is missing or finds nothing, a car of the same model, year and
// colour will do, and failing that, one of another colour. Among equals the first in the garage is
// taken.
std::shared_ptr<Car> Meant(const NAdminCmd& order) {
    if (order.car >= 1)
        if (auto car = Game::ById(S().cars, order.car)) return car;
    for (bool sameColor : {true, false})
        for (auto& car : S().cars)
            if (SameModel(*car, order) && car->year == order.year &&
                (!sameColor || car->color == order.color))
                return car;
    return nullptr;
}

bool DeleteCar(const NAdminCmd& order) {
    const auto car = Meant(order);
    if (!car) return false;
    // The plate has to be put aside while the car is still in the record. The shared pointer keeps
    // the car itself alive for the message after its removal.
    const auto plate = Game::KeepPlate(*car);  // only the car is taken
    Game::RemoveCar(*car);
    NotifyAnyway(AppId::Garage, "QEL: машина изъята",
                 Game::CarName(*car) + Suffix(order.text) + (plate.empty() ? "" : " ·" + plate));
    return true;
}

bool GoldCar(const NAdminCmd& order) {
    // For this order the text carries the sku of the offer. The leading :: is needed because the
    // function's own name hides the type of the same name.
    const auto offer = std::ranges::find(Game::GoldCars(), order.text, &::GoldCar::sku);
    if (offer == Game::GoldCars().end()) return true;
    Game::GrantGold(*offer);
    Screen::Win();
    return true;
}

bool GrantCar(const NAdminCmd& order) {
    // A model the table does not have is refused before anything is created, and no snapshot
    // follows.
    if (!Data::Has(Data::Cars(), order.model)) return false;
    const auto car = GiveCar(order.model, order.year, order.color, "Выдана администрацией QEL");
    NotifyAnyway(AppId::Garage, "QEL: вам выдана машина", Game::CarName(*car) + Suffix(order.text));
    return true;
}

bool SetNick(const NAdminCmd& order) {
    // The parts are first name, last name and middle name. "A|B" leaves the middle name as it was,
    // while "A" alone also empties the last name.
    const auto names = Strings::Split(order.text, "|");
    if (Strings::Trim(names[0]).empty()) return false;  // nobody is left without a name
    S().firstName = names[0];
    S().lastName = names.size() > 1 ? names[1] : "";
    if (names.size() > 2) S().middleName = names[2];
    // The trim removes the space that remains when there is no last name.
    const auto nick = Strings::Trim(S().firstName + " " + S().lastName);
    if (Net::Me) Net::Me->nick = nick;
    return true;  // the staff tells him itself, with its reason
}

bool DeleteProp(const NAdminCmd& order) {
    // For this order the `car` field holds the id of a property.
    const auto prop = Game::ById(S().props, order.car);
    if (!prop) return true;
    Game::RemoveProp(*prop);
    NotifyAnyway(AppId::RealEstate, "QEL: недвижимость изъята",
                 Data::At(Data::Props(), prop->type).name + Suffix(order.text));
    return true;
}

bool DeletePhoto(const NAdminCmd& order) {
    Net::PhotoRemoved();
    NotifyAnyway(AppId::Settings, "Фото профиля удалено",
                 "Администрация QEL удалила ваше фото профиля" + Suffix(order.text));
    return true;
}

bool LiftArrest(const NAdminCmd& order) {
    S().arrested = false;
    // Only the arrears are cleared; the loans themselves stay in the record.
    for (auto& loan : S().loans) loan->overdue = loan->overdueDays = 0;
    if (auto card = Game::CreditCard()) card->overdueDays = 0;
    NotifyAnyway(AppId::Bank, "Арест снят", "Решение администрации QEL" + Suffix(order.text));
    return true;
}

bool TakeMoney(const NAdminCmd& order) {
    const int64_t wanted = Positive(order.amount);
    // Deposits are touched only for what Take could not get. If 1000 is ordered, Take leaves 300
    // and the deposits hold 200, the last 100 is dropped and 900 is recorded. The safe and the
    // frozen money are not used.
    int64_t rest = Take(wanted);
    for (auto& deposit : S().deposits) TakeFrom(deposit->amount, rest);
    // Done after the loop, since erasing within it would upset the iteration.
    std::erase_if(S().deposits, [](auto& deposit) { return deposit->amount < 1; });
    const int64_t taken = wanted - rest;
    if (taken > 0) Game::AddTxn("Списание администрацией QEL", -taken, false);
    NotifyAnyway(AppId::Bank, "Списание средств",
                 "Администрация списала " + Fmt::Rub(taken) + Suffix(order.text));
    return true;
}

bool ZeroMoney(const NAdminCmd& order) {
    // The sum must be taken before the money is emptied, as the transaction below records it.
    const int64_t all =
        S().account + S().cash + S().savings + S().frozenCash + Game::DepositsTotal() + Positive(S().safe);
    Game::EmptyMoney();
    Game::AddTxn("Обнуление средств администрацией QEL", -all, false);
    NotifyAnyway(
        AppId::Bank, "Средства обнулены",
        "Счёт, наличные, копилка, вклады и сейф обнулены решением администрации" + Suffix(order.text));
    return true;
}

bool ForgiveDebts(const NAdminCmd& order) {
    Game::ClearDebts();
    NotifyAnyway(AppId::Bank, "Долги списаны",
                 "Кредиты, кредитка и штрафы погашены администрацией" + Suffix(order.text));
    return true;
}

struct Order {
    std::string_view act;
    bool (*carryOut)(const NAdminCmd&);
};
// A new kind of order needs its line here; the name has to equal the one in the message exactly.
constexpr Order orders[] = {
    {"jail", Jail},
    {"unjail", Unjail},
    {"fz115", Withhold115},
    {"delcar", DeleteCar},
    {"goldcar", GoldCar},
    {"givecar", GrantCar},
    {"setnick", SetNick},
    {"delprop", DeleteProp},
    {"delphoto", DeletePhoto},
    {"unarrest", LiftArrest},
    {"takemoney", TakeMoney},
    {"zeromoney", ZeroMoney},
    {"cleardebt", ForgiveDebts},
};

}  // namespace

void AdminCmd(const NAdminCmd& order) {
    const auto found = std::ranges::find(orders, order.act, &Order::act);
    // An order with an unknown name changes nothing but still sends a snapshot. The end of the
    // table is tested first, so that no function is called through it.
    if (found == std::end(orders) || found->carryOut(order)) Snapshot();
}

void Wipe(const std::string& reason) {
    // Wipes the record first and gets back the sum that is then entered as a transaction, unless
    // there was nothing to take.
    const int64_t all = Game::Wipe();
    if (all > 0) Game::AddTxn("Обнуление аккаунта за неактивность", -all, false);

    // The reason, if there is one, is put in brackets once and used in both the notification and
    // the alert.
    const auto why = reason.empty() ? "" : " (" + reason + ")";
    Game::Notify(AppId::Qel, "Аккаунт обнулён за неактивность",
                 "Деньги, машины, недвижимость и бизнесы обнулены решением администрации" + why);
    Screen::Alert("Аккаунт обнулён",
                  "Вы долго не заходили в игру" + Strings::Literal(why) +
                      ", поэтому деньги, машины, недвижимость, автобазы, бизнесы и номера обнулены. Уровень, "
                      "клуб и VIP остались — можно начать заново с подработки.",
                  {{"Понятно"}});
}

}  // namespace NetGame
