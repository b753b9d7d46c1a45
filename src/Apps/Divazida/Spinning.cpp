/*
 * Turns the player's choice into a spin: it works out the chance to show, says why a spin can't
 * start, sends the stake and hands the answer to WheelShow. Both kinds of spin end in Send. Money
 * goes there directly, while cars pass through AskSpinCars, SpinCars, a wallet sync and Stake.
 * `choice` holds what the pages edit, and `asking` covers the wait for the server, so that
 * together with the turning needle it blocks a second spin. If the server answers with another
 * chance, that is kept under a key of the exact stake and shown until the stake changes.
 */
#include "Apps/Divazida/Spinning.h"

#include <algorithm>

#include "Apps/Divazida/WheelShow.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Tables/DataRules.h"
#include "Game/Trade/Selling.h"
#include "Net/Link/PaidOps.h"
#include "Net/Trade/Wheel.h"
#include "UI/Online/UnderWay.h"
#include "UI/Phone.h"
#include "UI/Phone/Toasts.h"

using namespace Engine;
using namespace WheelView;

namespace Spinning {

Game::OfPlayer<Choice> choice;

namespace {

constexpr auto Turns = "Колесо крутится…";  // from the stake on, over a slow line before it is seen
UnderWay asking;
// Two phases follow each other, the wait for the answer and the needle's run, and both must refuse
// a new stake.
bool Turning() { return asking || WheelShow::Spinning(); }

// The key holds whatever the player can change about the chance, so any change drops the server's
// quote. The initial choice gives "m100000|1|0". The leading letter keeps money keys and car keys
// apart.
std::string MoneyKey() {
    return Strings::Format("m{0}|{1}|{2}", {std::to_string(choice->stake), std::to_string(choice->mult),
                                            std::to_string(choice->ad)});
}
// Cars 7 and 12 for target 3, without money on top or boost, give "c7,12,|3|0|0". The ids stand in
// the order of choosing, so the same cars in another order count as another stake.
std::string CarKey(const CarStake& stake) {
    std::string key = "c";
    for (auto& car : stake.cars) key += std::to_string(car->id) + ",";
    return key + Strings::Format("|{0}|{1}|{2}", {std::to_string(stake.target), std::to_string(stake.top),
                                                  std::to_string(choice->ad)});
}
// A negative `quoted` means that there is no quote; then, or when the key differs, our own
// calculation stands.
float Quoted(const std::string& key, float own) {
    return choice->quoted >= 0 && choice->quotedKey == key ? choice->quoted : own;
}

// Key and quote are set together, because Quoted trusts the number only for its key. A target
// value below 1 in the reply means there are no sums to name, so the text stays general.
void TellNewChance(const std::string& key, float seen, const NUpgRes& reply) {
    choice->quotedKey = key;
    choice->quoted = reply.chance;
    const auto why = reply.tv < 1 ? "Сервер посчитал шанс по-другому"
                                  : "Сервер оценил ставку в " + Fmt::Rub(reply.have) + " при цене цели " +
                                        Fmt::Rub(reply.tv);
    Toasts::Outcome(AppId::Divazida, "Шанс пересчитан",
                    why + ": шанс " + Fmt::Share(reply.chance, 2) + " вместо " + Fmt::Share(seen, 2) +
                        ". Ничего не списано — колесо уже показывает новый шанс, крутите снова.",
                    {{"Понятно"}});
}

// Of both kinds of spin. `show` draws the outcome.
void Send(const std::shared_ptr<WheelSpin>& spin, int64_t staked, const std::string& key, float seen,
          std::function<void(const Game::SpinEnd&)> show) {
    // No spin means that the stake was not made, so there is nothing to send and the boost stays
    // unused.
    if (!spin) return;
    spin->seen = seen;
    // The staked cars stay on the page until there is an answer, and then until the show that covers it ends.
    constexpr double LongestAnswer = 20;
    // The limit is 20 seconds from now. An answer without a spin lifts it at once; after a spin,
    // the show lifts it when it closes.
    Phone::HoldUntil = Clock::Now() + LongestAnswer;
    // One that can't raise the chance waits for the next spin.
    const bool raises = Game::AdvertCounts(staked) && seen <= Game::AdCap;
    // The boost leaves the choice as it is sent, so it can't go into two spins. `raises` comes
    // first: when it is false, the exchange does not run and the boost is kept.
    const bool ad = raises && std::exchange(choice->ad, false);
    // The lambda copies key, chance and `show`, since the answer comes after Send has returned.
    NetGame::SendSpin(*spin, ad, asking.Until([=](const NetGame::SpinAnswer& answer) {
        if (!answer.spun) Phone::HoldUntil = 0;
        if (answer.spun) {
            choice->quoted = -1;
            show(answer.end);
        } else if (answer.reply.changed) {
            // The key was made while the boost was on. The new quote therefore matches the choice
            // only if the boost is set again.
            if (ad) choice->ad = Game::AdvertDue();
            TellNewChance(key, seen, answer.reply);
        } else {
            Phone::I->Toast(Strings::Literal(answer.reply.error), true);
        }
    }));
}

bool Offline() {
    if (Net::Ready()) return false;
    Phone::I->Toast("Divazida работает только онлайн — нет связи с сервером", true);
    return true;
}

// Runs after the wallet sync, so the check is made once more: the wait may have changed what is
// possible. Key, chance and card are taken before StakeCars, from the stake as the player saw it.
void Stake(const CarStake& stake) {
    if (!WhyNoCarSpin(stake).empty()) return Game::MarkChanged();
    const auto key = CarKey(stake);
    const float seen = CarChance(stake);
    const auto name = Game::StakeName(stake.cars);
    const auto side = CarSide("СТАВКА", stake.cars[0]->model, stake.cars[0]->color, stake.Total(), name);
    const auto spin = Game::StakeCars(stake.cars, stake.target, stake.top);
    // The chosen cars and the target are forgotten only once the spin has happened. After a
    // refusal or a new chance the player finds them as they were.
    Send(spin, stake.Total(), key, seen, [=](const Game::SpinEnd& end) {
        choice->cars.clear();
        choice->target = -1;
        WheelShow::Play(end, side, TargetSide(stake.target, end.color));
    });
}

// The server hears first of cars that were just bought or repaired: it values them itself.
void SpinCars(const CarStake& stake) {
    // Offline comes second because it shows a toast; a stake that is refused anyway stays silent.
    if (!WhyNoCarSpin(stake).empty() || Offline()) return;
    auto told = asking.Until([stake] { Stake(stake); });
    Phone::I->RefreshNow();  // while the staked cars are still in the garage
    Net::SyncWallet(std::move(told));
}

// The rarest car decides the one sentence: cars with `excl` 1 and 3 together give the text for
// limited ones. An empty result tells AskSpinCars that rarity is no reason to ask.
std::string RareCars(const CarStake& stake) {
    int32_t rarest = 0;
    for (auto& car : stake.cars) rarest = std::max(rarest, Game::M(*car).excl);
    const bool one = stake.cars.size() == 1;
    if (rarest > 2)
        return std::string(one ? "Это лимитированная" : "Среди них лимитированная") +
               " машина — её больше не купить в салоне и не выиграть в Divazida. ";
    return rarest > 0 ? std::string(one ? "Это эксклюзивная" : "Среди них эксклюзивная") + " машина. " : "";
}

}  // namespace

CarStake StakedCars(const List<Car>& eligible) {
    auto find = [&](int32_t id) {
        return std::ranges::find(eligible, id, [](auto& car) { return car->id; });
    };
    // During a request, staked cars may already be missing from `eligible`. Their ids stay in the
    // choice, so that a refusal doesn't lose the selection.
    if (!asking) std::erase_if(choice->cars, [&](int32_t id) { return find(id) == eligible.end(); });
    // A car chosen here is not the player's pick, so AskSpinCars will ask before staking it.
    if (choice->cars.empty() && !eligible.empty()) {
        choice->cars = {eligible[0]->id};
        choice->picked = false;
    }
    CarStake stake;
    for (const int32_t id : choice->cars) {
        if (find(id) == eligible.end()) continue;  // staked just now
        stake.cars.push_back(*find(id));
        stake.value += Game::UpgValue(*stake.cars.back());
    }
    // For cars worth 1,234,000 with a top of 0.1, the share is 123,400 and becomes 123,000.
    stake.top =
        Data::RoundTo(static_cast<int64_t>(Tops[choice->top] * static_cast<float>(stake.value)), 1000);
    return stake;
}

float MoneyChance() { return Quoted(MoneyKey(), Game::MoneyChance(Game::Mults[choice->mult], choice->ad)); }

// The boost enters our own calculation only if the whole stake, money on top included, qualifies
// for it.
float CarChance(const CarStake& stake) {
    const bool ad = choice->ad && Game::AdvertCounts(stake.Total());
    return Quoted(CarKey(stake),
                  Game::CarChance(stake.value, stake.top, Game::TargetValue(stake.target), ad));
}

Game::Refusal WhyNoMoneySpin() { return Turning() ? Turns : Game::MoneyCheck(choice->stake); }
Game::Refusal WhyNoCarSpin(const CarStake& stake) {
    return Turning() ? Turns : Game::CarCheck(stake.cars, stake.top);
}

// Stake and multiplier are copied first, because the callback runs later and the choice may have
// changed by then. Unlike a car spin, this one leaves the choice alone, so the same stake can be
// spun again.
void SpinMoney() {
    if (!WhyNoMoneySpin().empty() || Offline()) return;
    const int64_t stake = choice->stake;
    const float mult = Game::Mults[choice->mult], seen = MoneyChance();
    const auto key = MoneyKey();
    Send(Game::StakeMoney(stake, mult), stake, key, seen, [=](const Game::SpinEnd& end) {
        WheelShow::Play(end, MoneySide("СТАВКА", stake, false),
                        MoneySide("ВЫИГРЫШ " + Game::Times(mult), Game::SpinPrize(stake, mult), true));
    });
    Phone::I->RefreshNow();
}

// The question is skipped just for a single car that the player picked himself and that isn't
// rare.
void AskSpinCars(const CarStake& stake) {
    const auto rare = RareCars(stake);
    const bool one = stake.cars.size() == 1;
    if (one && choice->picked && rare.empty()) return SpinCars(stake);
    std::string names;
    int64_t worth = 0;
    for (auto& car : stake.cars) {
        names += (names.empty() ? "" : ", ") + Game::CarName(*car);
        // This sums Game::Brings, another valuation than the UpgValue behind `stake.value`, so the
        // question may name another sum than the card.
        worth += Game::Brings(*car);
    }
    const auto count = static_cast<int64_t>(stake.cars.size());
    Phone::I->Alert(Strings::Literal(one ? "Поставить " + names + "?"
                                         : "Поставить " + std::to_string(count) + " " +
                                               Fmt::Plural(count, "машину", "машины", "машин") + "?"),
                    Strings::Literal((one ? "" : names + ". ") + rare + "При проигрыше " +
                                     (one ? "машина сгорит" : "сгорят все") + " (цена в гараже ≈" + Fmt::NB +
                                     Fmt::Short(worth) + ")."),
                    {{"Отмена", {}, Btn::Ghost},
                     {"Поставить",
                      [stake] {
                          // Once confirmed, the same single ordinary car goes without a question
                          // if the server makes the player spin again.
                          choice->picked = true;
                          SpinCars(stake);
                      },
                      Btn::Danger}});
}

}  // namespace Spinning
