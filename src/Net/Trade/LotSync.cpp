// How the server's lots come into the player's record.
#include <algorithm>
#include <cfloat>
#include <cmath>
#include <set>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Model.h"
#include "Game/Money/Econ.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Screen.h"
#include "Net/Link/Session.h"
#include "Net/Trade/NetTrade.h"
#include "Net/Wire/LotRecords.h"

using namespace Engine;

namespace NetTrade {
namespace {

// Also serves as a mark: TellOutcome compares a lot's result with it to see whether something
// later has been written there.
constexpr const char* Won = "Вы выиграли! Машина придёт в гараж после оплаты.";

int64_t MeId() { return Net::Me ? Net::Me->id : -1; }

// The length is looked at before parsing, so an overlong record costs no work. Null for that and
// for JSON that does not read.
template <class T>
std::shared_ptr<T> Read(const std::string& json) {
    if (json.size() > NSpawnReq::LongestRecord) return nullptr;
    auto record = Json::Read<T>(json);
    return record ? std::make_shared<T>(std::move(*record)) : nullptr;
}

// Brings an index into a table: with 10 rows, 12 becomes 9 and -3 becomes 0. The table must have
// at least one row, or the upper bound would lie below the lower, which std::clamp does not allow.
int32_t Clamped(int32_t value, size_t rows) { return std::clamp(value, 0, static_cast<int32_t>(rows) - 1); }
// -1 is the home region of whoever looks.
int32_t Region(int32_t value) { return value < 0 ? -1 : Clamped(value, Data::Regions().size()); }

// Changes the sums in place, through the pointers; a negative one becomes 0.
void Bound(std::initializer_list<int64_t*> sums) {
    for (auto* money : sums) *money = std::clamp<int64_t>(*money, 0, Econ::MostMoney);
}

// The game's own texts have no tags.
void Plain(std::string& text) {
    // Without its opening bracket no tag can begin, so the closing ones may stay.
    std::erase(text, '<');
    text = Strings::Cut(text, 300);
}

}  // namespace

// Refuses a record only when it has no usable year or model, as nothing could stand in for those.
// Other values that are out of range are brought into it, so that later lookups by colour or
// region stay inside their tables.
std::shared_ptr<Lot> ReadLot(const std::string& json) {
    auto lot = Read<Lot>(json);
    if (!lot || lot->year < 1 || !Data::Has(Data::Cars(), lot->model)) return nullptr;
    lot->color = Clamped(lot->color, Art::CarColorName.size());
    lot->region = Region(lot->region);
    lot->pts = std::clamp<int32_t>(lot->pts, Car::Genuine, Car::Forged);
    lot->mileage = std::max(0, lot->mileage);
    // NaN compares false with everything and would pass through std::clamp unchanged, so it is
    // caught first. NaN and infinity both become -1, while a finite 140 becomes 100.
    lot->cond = std::isfinite(lot->cond) ? std::clamp(lot->cond, -1.0f, 100.0f) : -1;
    lot->sellerRating = std::isfinite(lot->sellerRating) ? std::clamp(lot->sellerRating, 0.0f, 5.0f) : 0;
    Bound({&lot->good, &lot->startPrice, &lot->current, &lot->step, &lot->buyNow});
    Plain(lot->note);
    lot->result.clear();  // what happened to it, the server tells
    lot->history.clear();
    lot->comments.clear();
    return lot;
}

// Year and model are demanded only of an opened box. SyncBoxes reads those on sale with false, so
// a record that lacks them is still taken.
std::shared_ptr<CargoBox> ReadBox(const std::string& json, bool opened) {
    auto box = Read<CargoBox>(json);
    if (!box || (opened && (box->year < 1 || !Data::Has(Data::Cars(), box->model)))) return nullptr;
    box->color = Clamped(box->color, Art::CarColorName.size());
    Bound({&box->start, &box->current, &box->step, &box->buyNow});
    Plain(box->ship);
    Plain(box->port);
    return box;
}

// Cars ----------------------------------------------------------------------------------------------------

namespace {

// Kept for the running program, apart from the lots themselves, so that a lot is announced once at
// most.
struct Announced {
    bool first = true;       // what is there at the start is no news
    std::set<int64_t> lots;  // by their numbers
};
Game::OfPlayer<Announced> announced;

// How it ended, and what state the car had really been in. When the car has come to this player, or could not
// be paid, the lot tells so already.
void TellOutcome(Lot& lot, const NLot& v) {
    const bool leads = v.leader == MeId();
    if (v.finished && leads && !lot.result.empty() && lot.result != Won) return;
    // A lot that he leads counts as won only when it has finished.
    lot.playerWon = v.finished && leads;
    lot.result = lot.playerWon ? Won : v.result;
    if (!v.finished || lot.playerWon || v.secret.empty()) return;
    // The secret is a whole lot record and goes through the same checks as the public one. If it
    // cannot be read, the result stands without the true condition.
    const auto whole = ReadLot(v.secret);
    if (!whole) return;
    lot.cond = whole->cond;
    // The condition is corrected in any case, but the text mentions it only when somebody had bid.
    if (v.bids > 0)
        lot.result += "\nНастоящее состояние было: " + Data::CondState(lot.cond) + " (" +
                      Strings::Fixed(lot.cond, 0) + "%)";
}

// Bids are rebuilt on every call. His own, and his own comments, bear the name from his record
// instead of the nick that the server sent.
void TakeTalk(Lot& lot, const NLot& v) {
    const int64_t me = MeId();
    lot.history.clear();
    for (auto& bid : v.history)
        lot.history.push_back(
            std::make_shared<BidRec>(BidRec{bid.player == me ? Game::ShortName() : bid.nick, bid.amount,
                                            static_cast<double>(bid.time), bid.player == me}));
    // Equal counts are taken to mean the same comments, and the list stays as it is.
    if (lot.comments.size() == v.comments.size()) return;
    lot.comments.clear();
    for (auto& comment : v.comments)
        lot.comments.push_back(std::make_shared<LotComment>(
            LotComment{comment.player == me ? Game::ShortName() : comment.nick, comment.text, comment.avatar,
                       static_cast<double>(comment.time)}));
}

// Who has gone elsewhere after his bid hears of it; who looks on sees it.
void TellBeaten(AppId app, const std::string& what, const NLot& v) {
    if (Screen::CurrentApp() == app) return;
    if (v.finished)
        Game::Notify(app, "Лот ушёл", what + " · продано за " + Fmt::Rub(v.current));
    else
        Game::Notify(app, "Вашу ставку перебили", what + " · уже " + Fmt::Rub(v.current));
}

// Copies the server's state over the lot, for new and known ones alike. What the lot said before
// is needed twice, so the order matters: `led` is read before playerLeads is overwritten, and
// finishedAt is set before `finished`, which makes it the time at which the end was first seen.
void Apply(Lot& lot, const NLot& v) {
    const bool leads = v.leader == MeId(), led = lot.playerLeads;
    if (v.finished && !lot.finished) lot.finishedAt = Game::Now();
    lot.current = v.current;
    lot.bids = v.bids;
    lot.step = v.step;
    lot.buyNow = v.buyNow;
    lot.region = Region(v.region);
    lot.startPrice = v.start;
    lot.endTime = static_cast<double>(v.ends);
    lot.botMax = 0;
    // A time that never comes keeps the phone from adding bids or comments of its own to a lot
    // that the server runs.
    lot.nextBotBid = lot.nextComment = DBL_MAX;  // the bots are the server's
    lot.tutor = v.mine;
    lot.finished = v.finished;
    lot.playerLeads = leads && !v.finished;
    lot.leader = leads ? "Вы" : v.leaderNick;
    TellOutcome(lot, v);
    TakeTalk(lot, v);
    // Only the step from leading to not leading tells him, so the same lost lead is not reported
    // again by the next sync.
    if (led && !leads) TellBeaten(AppId::Auction, Data::At(Data::Cars(), lot.model).name, v);
}

void Announce(const Lot& lot) {
    Game::Notify(
        AppId::Auction, "Новый лот на аукционе",
        Strings::Format("{0}, {1} — старт {2}", {Data::At(Data::Cars(), lot.model).name,
                                                 std::to_string(lot.year), Fmt::Rub(lot.startPrice)}));
}

// Drops what the server does not list any more.
template <class T, class Goes>
void KeepListed(List<T>& records, const std::vector<NLot>& lots, Goes mayGo) {
    // Records hold their number in 32 bits, so the server's are narrowed the same way before they
    // are compared. `mayGo` can keep a record that is no longer listed.
    std::set<int32_t> ids;
    for (auto& v : lots) ids.insert(static_cast<int32_t>(v.id));
    std::erase_if(records, [&](auto& record) { return mayGo(*record) && !ids.contains(record->id); });
}

}  // namespace

// Holds a won lot that is his own car from the server back from removal until the inbox has been
// emptied late enough. With an end at 1000, an emptying at 1003 keeps it and one at 1005 lets it
// go.
bool CarStillToCome(const Lot& lot) {
    constexpr double untilDelivered = 5;  // seconds after its end
    return lot.tutor && lot.leader == "Вы" && Hooks::InboxEmptied() < lot.endTime + untilDelivered;
}

// Unlisted lots go first, then each listed one is found or read, and updated. One whose record
// cannot be read is skipped and tried again at the next sync.
void SyncCars(const std::vector<NLot>& lots) {
    KeepListed(Game::S->lots, lots, [](auto& lot) { return !CarStillToCome(lot); });
    for (auto& v : lots) {
        auto lot = Game::ById(Game::S->lots, static_cast<int32_t>(v.id));
        const bool isNew = !lot;
        if (isNew) {
            lot = ReadLot(v.pub);
            if (!lot) continue;
            lot->id = static_cast<int32_t>(v.id);
            Game::S->lots.push_back(lot);
        }
        Apply(*lot, v);
        // The insertion comes first in the condition, so the number is remembered even when
        // nothing is announced: a lot seen in the first sync stays silent later, too.
        if (announced->lots.insert(v.id).second && isNew && !lot->finished && !announced->first)
            Announce(*lot);
    }
    announced->first = false;
}

// Sea containers --------------------------------------------------------------------------------------------

namespace {

// The numbers of those that he has won are his phone's own.
std::shared_ptr<CargoBox> BoxOnSale(const NLot& v) {
    auto found = std::ranges::find_if(
        Game::S->boxes, [&](auto& box) { return !box->won && box->id == static_cast<int32_t>(v.id); });
    return found == Game::S->boxes.end() ? nullptr : *found;
}

// Must run before SyncBoxes writes the new leader, because the box's old leader is the only sign
// that he was ahead. `mine` says that he had bid on it.
void TellIfBeaten(const NLot& v) {
    const auto box = BoxOnSale(v);
    const bool led = box && box->mine && box->leader == "Вы";  // another player may be called so
    if (led && v.leader != MeId())
        TellBeaten(AppId::Containers, "Контейнер " + Data::At(Game::BoxOrigins(), box->origin), v);
}

}  // namespace

void SyncBoxes(const std::vector<NLot>& all) {
    // Finished lots are still in `all` here. In the copy below they are struck out, so that their
    // boxes count as unlisted and are dropped, except those he has won.
    std::ranges::for_each(all, TellIfBeaten);  // also of those that have ended, which go now
    auto lots = all;
    std::erase_if(lots, [](auto& v) { return v.finished; });
    KeepListed(Game::S->boxes, lots, [](auto& box) { return !box.won; });
    const int64_t me = MeId();
    for (auto& v : lots) {
        const auto known = BoxOnSale(v);
        // A box already known keeps its origin and other fixed data; only a new one is read from
        // the public record.
        auto box = known ? known : ReadBox(v.pub, false);
        if (!box) continue;
        if (!known) {
            box->won = false;
            box->id = static_cast<int32_t>(v.id);
            Game::S->boxes.push_back(box);
        }
        box->current = v.current;
        box->bids = v.bids;
        box->step = v.step;
        box->buyNow = v.buyNow;
        box->start = v.start;
        box->ends = static_cast<double>(v.ends);
        box->leader = v.leader == me ? "Вы" : v.leaderNick;
        // Counted from the server's history rather than on the phone, so it is right after a
        // restart as well. `mine` means at least one bid, not the lead.
        box->myBid = static_cast<int32_t>(std::ranges::count(v.history, me, &NBid::player));
        box->mine = box->myBid > 0;
    }
}

}  // namespace NetTrade
