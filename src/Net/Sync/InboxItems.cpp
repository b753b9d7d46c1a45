// What each kind of inbox item does to the player's record. A kind reads and checks all that it needs before
// its first change: what cannot be read is reported, so that the staff can give it again.
#include <algorithm>
#include <map>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/Plates.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Buyout.h"
#include "Game/Trade/Selling.h"
#include "Net/Link/Events.h"
#include "Net/Link/PaidOps.h"
#include "Net/Link/Screen.h"
#include "Net/Sync/Activity.h"
#include "Net/Sync/Inbox.h"
#include "Net/Sync/Missing.h"
#include "Net/Sync/SoldCar.h"
#include "Net/Sync/StaffOrders.h"
#include "Net/Trade/Deals.h"
#include "Net/Trade/NetTrade.h"
#include "Net/Trade/PlateMarket.h"
#include "Net/Trade/Transfers.h"

using namespace Engine;

namespace NetGame {
namespace {

void NoCar(const NInbox& item) { CarUnreadable(item.title, item.id); }

// Cars that the server gives away -------------------------------------------------------------------------

void PassReward(const NInbox& item) {
    const auto pay = Json::Read<NBpPay>(item.payload);
    if (!pay || (pay->model >= 0 && !Data::Has(Data::Cars(), pay->model))) return Unreadable(item);
    const auto title = pay->text.empty() ? "Новогодний пропуск" : pay->text;
    const auto how = Game::HowPaid();
    const int64_t received = pay->money > 0 ? Game::Receive(pay->money, title) : 0;
    if (pay->xp > 0) Game::AddXp(pay->xp);
    if (Data::Has(Data::Cars(), pay->model)) {
        const auto car = GiveCar(pay->model, pay->year, pay->color, "Награда новогоднего пропуска");
        return Game::Notify(AppId::Garage, "Новогодний пропуск: машина в гараже",
                            Game::CarName(*car) + " · " + title);
    }
    Game::Notify(AppId::Mandarin, "Награда пропуска получена",
                 title + (received >= 1 ? " · +" + Fmt::Rub(received) + how : "") +
                     (pay->xp >= 1 ? " · +" + std::to_string(pay->xp) + " опыта" : ""));
}

void CaseCar(const NInbox& item) {
    const auto gift = Json::Read<NBpPay>(item.payload);
    if (!gift || !Data::Has(Data::Cars(), gift->model)) return NoCar(item);
    const auto car =
        GiveCar(gift->model, gift->year, gift->color, "Лимитированная серия · «Кейс от QEL 2026»");
    Net::CameBack(item.id, Game::Value(*car));  // the case may have been bought
    Event("Кейс от QEL 2026: " + Game::M(*car).name, Game::Value(*car));
    const auto tell = CaseOpens() ? Game::NoteQuietly : Game::Notify;  // the show reveals it
    tell(AppId::Garage, CaseCarTitle, Game::CarName(*car) + " — лимитированная серия QEL 2026");
}

void GiftCar(const NInbox& item) {
    const auto gift = Json::Read<NBpPay>(item.payload);
    if (!gift || !Data::Has(Data::Cars(), gift->model)) return NoCar(item);
    const auto& name = Data::Cars()[static_cast<size_t>(gift->model)].name;
    const auto car = GiveCar(gift->model, gift->year < 1 ? 2026 : gift->year, gift->color,
                             "Лимитированная серия · подарок «Нас 10 000!»");
    Event("Получил подарок: " + name, Game::Value(*car));
    Game::Notify(AppId::Garage, "Подарок: машина в гараже",
                 Game::CarName(*car) + " — спасибо, что играете с нами!");
    Screen::Alert(
        "Нас уже 10 000!",
        "Спасибо, что играете в «Вендаро Diza»! В ваш гараж добавлена " + name +
            " — лимитированная серия, такой больше ни у кого не будет, кроме игроков этого подарка.",
        {{"Спасибо!"}});
    Screen::Win();
}

void FestCar(const NInbox& item) {
    const auto gift = Json::Read<NBpPay>(item.payload);
    if (!gift || !Data::Has(Data::Cars(), gift->model)) return NoCar(item);
    const auto car = GiveCar(gift->model, gift->year, gift->color, "Праздничный подарок от команды QEL");
    Game::Notify(AppId::Garage, "Подарок: машина в гараже", Game::CarName(*car) + " · " + gift->text);
}

// Deals between players -----------------------------------------------------------------------------------

// A plate that was sold with the car goes to the buyer's reserve, or stays where it is when it cannot.
void PlateOfBought(Car& car) {
    const bool sold = car.registered && !car.plateNum.empty() && !car.keepPlate &&
                      !Game::HasPlate(car.plateNum, car.plateReg);
    if (sold && (Game::PlateFresh(car) || Game::ReserveFull())) return;
    if (sold) Game::ToReserve(car.plateNum, car.plateReg);
    Game::TakeOffPlate(car);
}

// An older copy of the record knows that the player sells the car now, not that he had bought it.
bool SoldSince(const NInbox& bought, int64_t number) {
    return number > 0 && std::ranges::any_of(Game::S->netHeld, [&](auto& held) {
               const auto car = Json::Read<Car>(held->car);
               return held->listing > bought.refId && car && car->sn == number;
           });
}

// The price is two friends' word: it counts up to what the car is worth, and up to what it had cost the
// seller. Else his depot's free repairs would be paid by the state.
int64_t FairCost(const Car& car, int64_t price) {
    const int64_t most = std::min(Game::Value(car), Game::HeavyCost(car));
    return price > 0 ? std::min(price, most) : most;
}

// A forged title looked genuine until now.
std::string NextStep(const Car& car, int64_t price) {
    if (car.pts == Car::Forged)
        return "ПТС поддельный: машину могут изъять, а вас задержать. Чистый сделают в «Темках».";
    return std::string(price > 0 ? "Куплена у игрока. " : "Подарена. ") +
           (car.registered ? "Оформите" : "Поставьте на учёт и оформите") + " ОСАГО в Госслуге.";
}

void BoughtCar(const NInbox& item) {
    const auto told = Load(item.payload);
    if (!told) return NoCar(item);
    if (item.title.starts_with("Аукцион: ")) Net::CameBack(item.id, item.amount);
    if (SoldSince(item, told->sn)) return;
    const auto car = std::make_shared<Car>(AsSold(*told, Game::Now()));
    car->id = Game::NextId();
    car->fairCost = FairCost(*car, item.amount);
    car->paid = item.amount;
    if (car->newCost > 0) car->newCost += car->invested;
    car->invested = 0;
    car->boughtAt = Game::Now();
    car->region = Game::S->region;
    PlateOfBought(*car);
    car->keepPlate = true;
    car->src = Car::FromServer;
    Game::S->cars.push_back(car);
    Game::S->statBought++;
    Game::Notify(AppId::Garage, "Машина ваша: " + Game::CarName(*car), NextStep(*car, item.amount));
    Stat("buy", 1);
}

void CountProfit(const NetHeld& held, int64_t amount, bool earned) {
    const auto car = Load(held.car);
    if (!car) return;
    const int64_t profit = amount - car->paid - car->invested;
    Game::S->statSold++;
    Game::S->statProfit += profit;
    if (earned) Game::AddXp(Game::XpOfSale(profit));
    if (profit <= Game::S->bestDeal) return;
    Game::S->bestDeal = profit;
    Game::S->bestDealName = Game::CarName(*car);
}

void SoldCar(const NInbox& item) {
    const auto held = EndHeld(item.refId);
    // What one of the market's own buyers pays is earned, as in a sale to the state. What players pay each other is
    // not: two friends could sell each other one car for ever.
    auto title = item.title;
    const bool earned = title.ends_with(NInbox::OfMarket);
    if (earned) title.erase(title.rfind(NInbox::OfMarket));
    // A server that was set back to a backup may sell it again, from the listing that is open there once more. He is only
    // paid again if he has the car again, too, and offers it there. Another car's listing may have the same number then.
    if (!Missing::First("sold " + std::to_string(item.refId) + " " + title) && !held) return;
    const bool auction = title.starts_with("Аукцион");
    const auto how = Game::HowPaid(" на счёт");
    const int64_t received = (earned ? Game::Earn : Game::Receive)(
        item.amount, auction ? title + " · покупатель " + item.payload : "ReruDuvo: безопасная сделка");
    if (held) CountProfit(*held, item.amount, earned);
    Stat("sale", 1);
    Game::Notify(AppId::Market, "Продано игроку " + item.payload, title + " · +" + Fmt::Rub(received) + how);
}

void GivenCar(const NInbox& item) {
    EndHeld(item.refId);
    Game::Notify(AppId::Notary, "Подарок вручён",
                 item.title + " · " + item.payload + " подписал договор дарения");
}

void CarBack(const NInbox& item) {
    ReturnHeld(item.refId);
    if (!HeldFor(item.refId)) Game::Notify(AppId::Notary, "Машина вернулась", item.payload);
}

// The player had more listings than he may have: the server has sold this one for what it was worth.
void SoldByServer(const NInbox& item) {
    const auto held = HeldFor(item.refId);
    if (!held) return;
    const auto car = Load(held->car);
    if (!car) return NoCar(item);
    const int64_t value = Game::Value(*car);
    const auto how = Game::HowPaid();
    int64_t received = 0;
    {
        Game::MoneyFor ledger(*car);
        received =
            Game::Earn(value, "Продажа по рынку: " + Game::CarName(*car) + " (лимит объявлений ReruDuvoа)");
    }
    EndHeld(item.refId);
    Game::S->statSold++;
    Game::Notify(
        AppId::Market, "Объявление закрыто",
        Strings::Format("{0} продана по рынку за {1} — теперь можно держать не больше {2} объявлений",
                        {Game::CarName(*car),
                         Fmt::Rub(value) + (how.empty() ? "" : ", получено " + Fmt::Rub(received) + how),
                         std::to_string(Game::ListingLimit())}));
}

// Money ---------------------------------------------------------------------------------------------------

// "Покраска двери · xp:12": what was done, and the experience that it brings
struct Task {
    std::string text;
    int64_t xp = 0;
};
Task ReadTask(const std::string& payload) {
    constexpr std::string_view mark = " · xp:";
    const auto at = payload.rfind(mark);
    const auto xp = at == payload.npos ? std::nullopt : Strings::ToInt(payload.substr(at + mark.size()));
    return xp ? Task{payload.substr(0, at), *xp} : Task{payload};
}

void ClubPay(const NInbox& item) {
    const auto task = ReadTask(item.payload);
    const auto how = Game::HowPaid();
    const int64_t received =
        Game::Receive(item.amount, item.title + (task.text.empty() ? "" : " · " + task.text));
    const bool territory = item.title.starts_with("Территория");
    if (task.xp >= 1) {
        Game::AddXp(task.xp);
        const auto reward = Fmt::Rub(received) + how + " и +" + std::to_string(task.xp) + " XP";
        if (territory)
            Game::Notify(AppId::Clubs, item.title, task.text + " — выполнено: +" + reward);
        else
            Game::Notify(AppId::Clubs, "Личное задание выполнено", task.text + " · +" + reward);
    }
    if (territory) TerritoryPaid();
}

void Salary(const NInbox& item, int64_t received, const std::string& how) {
    constexpr int32_t prefix = 10;  // "Зарплата: "
    constexpr size_t longest = 60;
    auto field = [](const std::string& text) { return Strings::Replace(text, "|", "/"); };
    Game::S->statJobs++;
    Stat("job", 1);
    auto& history = Game::S->jobHistory;
    history.insert(history.begin(), "w|" + std::to_string(received) + "|" +
                                        std::to_string(static_cast<int64_t>(Game::Now())) + "|" +
                                        field(Strings::Part(item.title, prefix)) + "|" + field(item.payload));
    if (history.size() > longest) history.pop_back();
    Game::AddXp(std::clamp<int64_t>(10 + item.amount / 400, 10, 60));
    Game::Notify(AppId::Jobs, "Смена окончена",
                 Strings::Replace(Strings::Part(item.title, prefix), " — ", " · ") + ": +" +
                     Fmt::Rub(received) + " — зарплата" + how);
}

// Money that the player is not waiting for, by its titles: he is told.
constexpr std::string_view Unexpected[] = {"Перевод от",       "Подарок от",          "Приглашённ",
                                           "ReruDuvo: продан", "Рынок: продан",       "Война клубов: награда",
                                           "Удержанный доход", "Бонус по приглашению"};

// What stakes, premises, businesses, shares, cases, brands, clubs and wars bring. Not what players send: it is
// his, whether or not its sender has it again.
bool FromThingsThere(const std::string& title) {
    constexpr std::string_view titles[] = {"Продажа",
                                           "Выручка",
                                           "Аренда",
                                           "Биржа: ",
                                           "ReruDuvo: продан «Кейс",
                                           "Роспуск клуба",
                                           "Перевод от клуба",
                                           "Возврат за аренду",
                                           "Возврат: Запасы",
                                           "Возврат: ставка на ",
                                           "Возврат: остаток выкупа",
                                           "Возврат: война за город"};
    return title != "Возврат: ставка на заезд" &&
           std::ranges::any_of(titles, [&](auto begins) { return title.starts_with(begins); });
}

// Of an auction or a race
void StakeBack(const NInbox& item) {
    constexpr std::string_view back = "Возврат: ставка на ";
    if (!item.title.starts_with(back)) return;
    const auto lot = item.title.substr(back.size());
    Game::StakeCameBack(lot == "заезд" ? "Заезд: ставка" : "Аукцион: ставка на " + lot, item.amount);
}

void Money(const NInbox& item) {
    StakeBack(item);
    if (item.title.starts_with("Рынок: продан")) EndPlateLot(item.refId);
    if (FromThingsThere(item.title)) Net::CameBack(item.id, item.amount);
    TransfersVersion++;
    const auto how = Game::HowPaid(" на счёт");
    const int64_t received = Game::Receive(item.amount, item.title);
    if (item.title.starts_with("Зарплата: ")) Salary(item, received, how);
    if (std::ranges::any_of(Unexpected, [&](auto begins) { return item.title.starts_with(begins); }))
        Game::Notify(AppId::Bank, "Zorozozo: +" + Fmt::Rub(received),
                     item.title + (item.payload.empty() ? "" : " · «" + item.payload + "»"));
}

// Plates --------------------------------------------------------------------------------------------------

void TellOfPlate(const NInbox& item, const Game::PlateNumber& plate, bool onCar) {
    const auto shown = Plates::Pretty(plate.num, plate.reg);
    auto tell = [](const std::string& title, const std::string& text) {
        Game::Notify(AppId::Gos, title, text);
    };
    if (item.title.starts_with("Свой номер"))
        return tell("Свой номер: " + shown, "Оплачен и закреплён за вами навсегда — он в резерве Госслуги");
    if (item.title.starts_with("QEL"))
        return NotifyAnyway(AppId::Gos, "Номер выдан: " + shown, "Администрация QEL — он в резерве Госслуги");
    if (item.title.starts_with("С машиной")) {
        if (!onCar) tell("Номер ваш: " + shown, "Куплен вместе с машиной — он в резерве Госслуги");
        return;
    }
    if (Strings::Contains(item.title, "куплен"))
        return tell("Номер ваш: " + shown, "Куплен на Рынке — он в резерве Госслуги");
    tell("Номер вернулся в резерв", shown + " · " + Strings::Replace(item.title, "Номер ", ""));
}

void GivenPlate(const NInbox& item) {
    const auto parts = Strings::Split(item.payload, "|");
    if (parts.size() != 2 || parts[0].empty()) return Unreadable(item);
    const Game::PlateNumber plate{parts[0], parts[1]};
    EndPlateLot(item.refId);
    const bool onCar = std::ranges::any_of(Game::S->cars, [&](auto& car) {
        return car->registered && car->plateNum == plate.num && car->plateReg == plate.reg;
    });
    if (!Game::HasPlate(plate.num, plate.reg)) Game::AddPlate(plate);
    TellOfPlate(item, plate, onCar);
}

// The others ----------------------------------------------------------------------------------------------

void WonLot(const NInbox& item) {
    if (!NetTrade::ApplyWinCar(item)) NoCar(item);
}
void WonBox(const NInbox& item) {
    if (!NetTrade::ApplyWinBox(item)) Unreadable(item);
}
void StaffOrder(const NInbox& item) {
    const auto order = Json::Read<NAdminCmd>(item.payload);
    order ? AdminCmd(*order) : Unreadable(item);
}
void WipeAccount(const NInbox& item) { Wipe(item.payload); }
// Where the network lets no live line through
void Told(const NInbox& item) {
    if (const auto note = Json::Read<NEvt>(item.payload)) Net::Handle(*note);
}

using ApplyItem = void (*)(const NInbox&);
std::map<std::string, ApplyItem, std::less<>>& Kinds() {
    static std::map<std::string, ApplyItem, std::less<>> kinds{
        {"bp", PassReward},   {"box", WonBox},       {"car", BoughtCar},
        {"lot", WonLot},      {"club", ClubPay},     {"gift", GivenCar},
        {"sale", SoldCar},    {"wipe", WipeAccount}, {"admin", StaffOrder},
        {"money", Money},     {"plate", GivenPlate}, {"return", CarBack},
        {"casecar", CaseCar}, {"giftcar", GiftCar},  {"marketsell", SoldByServer},
        {"festcar", FestCar}, {"note", Told},
    };
    return kinds;
}

}  // namespace

void OnItem(std::string_view kind, ApplyItem apply) { Kinds().insert_or_assign(std::string(kind), apply); }

bool Knows(std::string_view kind) { return Kinds().contains(kind); }
void Apply(const NInbox& item) { Kinds().find(item.kind)->second(item); }

}  // namespace NetGame
