#include "Net/Sync/Inbox.h"

#include <algorithm>
#include <cmath>

#include "Core/Art.h"
#include "Engine/Log.h"
#include "Engine/Strings.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Cars/Garage.h"
#include "Game/Cars/GoldCars.h"
#include "Game/Hooks.h"
#include "Game/Money/Econ.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/Tick.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/Schedule.h"
#include "Net/Link/ServerClock.h"
#include "Net/Sync/Activity.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Sync/Missing.h"
#include "Net/Trade/Deals.h"
#include "Net/Trade/PlateMarket.h"
#include "Net/Trade/Wheel.h"

namespace NetGame {
namespace {

bool polling = false;
bool askedAgain = false;  // meanwhile: what it was for may have come too late for this look

double emptiedAt = 0;

void Emptied() { emptiedAt = ServerClock::Now(); }

void Ended() {
    polling = false;
    if (std::exchange(askedAgain, false)) PollInbox();
}

std::vector<int64_t>& Pending() { return Game::S->inboxPending; }
bool IsPending(int64_t id) { return std::ranges::count(Pending(), id) > 0; }

bool EndsPlateLot(const NInbox& item) {
    return item.kind == "plate" || (item.kind == "money" && item.title.starts_with("Рынок: продан"));
}

// What only a newer program can apply, and the end of a deal whose car or plate is still being offered: only when
// that has been settled it can be held, and sold.
bool MustWait(const NInbox& item) {
    if (!Knows(item.kind)) return true;
    if (EndsPlateLot(item)) return OfferingPlate();
    // The incomes of a night come after this look, and may pay for what he has won in it.
    if (item.kind == "lot" || item.kind == "box") return Game::WasAway() && Game::Spendable() < item.amount;
    constexpr std::string_view ofDeals[] = {"sale", "gift", "return", "marketsell"};
    return !Game::S->offered.empty() && std::ranges::count(ofDeals, item.kind) > 0 && !HeldFor(item.refId);
}

void TakeItems(const std::vector<NInbox>& items, const std::vector<int64_t>& claimed) {
    std::vector<int64_t> waiting;
    for (auto& item : items) {
        if (!IsPending(item.id)) continue;
        if (MustWait(item)) {
            waiting.push_back(item.id);
            continue;
        }
        std::erase(Pending(), item.id);
        Missing::Take(item.id, [&] {
            if (!Engine::Log::Guard("inbox item " + item.kind, [&] { Apply(item); })) Unreadable(item);
        });
        if (item.kind == "car" || item.kind == "return") LoadDeals();  // it may be offered again by now
    }
    for (int64_t id : claimed)
        if (!std::ranges::count(waiting, id)) std::erase(Pending(), id);
    Emptied();
    if (Game::WasAway() && Hooks::Online()) Schedule::PollInboxWithin(1);  // by then they are there
    Game::Save();
    CloudSave::Soon();
    Game::MarkChanged();
}

void Claim(const NClaimReq& request) {
    Net::Post<NInboxRes>("/api/inbox/claim", request, [request, same = Game::SameRecord()](auto reply) {
        Ended();
        if (!reply->ok || !same) return;
        auto claimed = request.ids;
        claimed.insert(claimed.end(), request.retry.begin(), request.retry.end());
        TakeItems(reply->items, claimed);
    });
}

// What is there now, and what was pending before. It is claimed once the disk knows that it is pending. Kinds
// that this program has not learnt yet stay with the server until its update.
void NoteDown(const NInboxRes& inbox) {
    NClaimReq request;
    if (inbox.ok)
        for (auto& item : inbox.items)
            if (Knows(item.kind)) request.ids.push_back(item.id);
    for (int64_t id : Pending())
        if (!std::ranges::count(request.ids, id)) request.retry.push_back(id);
    if (request.ids.empty() && request.retry.empty()) {
        if (inbox.ok) Emptied();
        return Ended();
    }
    for (int64_t id : request.ids)
        if (!IsPending(id) && !Missing::Has(id)) Pending().push_back(id);
    Game::SaveThen(
        [request, same = Game::SameRecord()](bool written) { (written && same) ? Claim(request) : Ended(); });
}

}  // namespace

void PollInbox() {
    askedAgain = polling;
    // A record that may be given up for the server's copy takes nothing with it.
    if (polling || !CloudSave::MaySync() || CloudSave::Conflict) return;
    polling = true;
    SettleOffers();
    SettleSpins();
    LookAtDeals();
    Net::Get<NInboxRes>(Net::Reliable() ? "/api/inbox" : "/api/inbox?notes=1",
                        [same = Game::SameRecord()](auto reply) { same ? NoteDown(*reply) : Ended(); });
}

void InstallInbox() {
    Schedule::PollInbox = PollInbox;
    Hooks::InboxEmptied = [] { return emptiedAt; };
    Net::Begun.Add([] { polling = askedAgain = false; });
}

// Cars that come from elsewhere ---------------------------------------------------------------------------

namespace {

constexpr size_t LongestCar = 100'000;   // bytes of JSON
constexpr int32_t MostKm = 100'000'000;  // further ones can be added to it for ever
using Econ::MostMoney;

void Bound(int64_t& money) { money = std::clamp<int64_t>(money, 0, MostMoney); }

// Texts of the game's own making have no tags, and a plate stands in lists of plates.
void CleanText(std::string& text, std::string_view without, int32_t longest) {
    std::erase_if(text, [=](char c) { return without.find(c) != without.npos; });
    text = Engine::Strings::Cut(text, longest);
}

}  // namespace

void MakeSound(Car& car) {
    const auto colors = static_cast<int32_t>(Art::CarColorName.size());
    const auto regions = static_cast<int32_t>(Data::Regions().size());
    car.color = std::clamp(car.color, 0, colors - 1);
    car.region = std::clamp(car.region, -1, regions - 1);
    car.pts = std::clamp<int32_t>(car.pts, Car::Genuine, Car::Forged);
    car.cond = std::isfinite(car.cond) ? std::clamp(car.cond, 0.0f, 100.0f) : 0;
    car.stage = std::clamp(car.stage, 0, 3);
    for (auto* level : {&car.tEng, &car.tTurbo, &car.tTrans, &car.tSusp, &car.tTires, &car.tLight})
        *level = std::clamp(*level, 0, Game::TuneMax);
    car.mods &= (1 << Game::Mods().size()) - 1;
    for (auto* km : {&car.mileage, &car.realMileage, &car.odoCut}) *km = std::clamp(*km, 0, MostKm);
    for (auto* money : {&car.paid, &car.invested, &car.modsValue, &car.taxDebt, &car.newCost, &car.fairCost})
        Bound(*money);
    CleanText(car.defects, "<", 1000);
    CleanText(car.plateNum, "<|;", 12);
    CleanText(car.plateReg, "<|;", 4);
}

namespace {

// What the installed parts can have added to a car's value, wherever they were bought
int64_t MostForParts(const Car& car) {
    int64_t gain = 0;
    for (int32_t i = 0; i < static_cast<int32_t>(Game::Mods().size()); i++)
        if (Game::HasMod(car, i)) gain += Game::ModGain(car, i);
    return 2 * gain;
}

}  // namespace

std::shared_ptr<Car> Load(const std::string& json) {
    if (json.empty() || json.size() > LongestCar) return nullptr;
    auto read = Engine::Json::Read<Car>(json);
    if (!read || read->year < 1) return nullptr;
    auto car = std::make_shared<Car>(std::move(*read));
    car->coll = false;
    car->plateKind = 0;
    car->plateKey.clear();
    MakeSound(*car);
    CustomCars::Fix(*car);
    Game::GoldUpgrade(*car);
    if (!Data::Has(Data::Cars(), car->model)) return nullptr;
    car->modsValue = std::min(car->modsValue, MostForParts(*car));
    return car;
}

std::shared_ptr<Car> GiveCar(int32_t model, int32_t year, int32_t color, const std::string& remark) {
    const auto lastColor = static_cast<int32_t>(Art::CarColorName.size()) - 1;
    if (year < 1) year = Data::At(Data::Cars(), model).y1;
    auto car = Game::NewFactoryCar(model, year, std::clamp(color, 0, lastColor));
    car->paid = 0;
    car->defects = remark;
    car->src = Car::FromServer;
    Game::S->cars.push_back(car);
    return car;
}

void NotifyAnyway(AppId app, const std::string& title, const std::string& text) {
    Game::Notify(Game::NotifyMuted(app, title, text) ? AppId::Qel : app, title, text);
}

namespace {

// `thing` is feminine: "Машина".
void TellUnreadable(AppId app, const std::string& thing, const std::string& title, int64_t item) {
    NotifyAnyway(
        app, thing + " не загрузилась",
        (title.empty() ? thing : title) + " — напишите в поддержку QEL, администрация выдаст её вручную.");
    Event("Ошибка: " + Engine::Strings::Lower(thing) + " из «Входящих» не загрузилась — " + title +
              " (запись #" + std::to_string(item) + ")",
          0);
}

}  // namespace

void CarUnreadable(const std::string& title, int64_t item) {
    TellUnreadable(AppId::Garage, "Машина", title, item);
}

void Unreadable(const NInbox& item) { TellUnreadable(AppId::Qel, "Доставка", item.title, item.id); }

}  // namespace NetGame
