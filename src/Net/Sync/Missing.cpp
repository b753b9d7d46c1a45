#include "Net/Sync/Missing.h"

#include <algorithm>

#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Net/Link/PaidOps.h"

namespace Missing {
namespace {

constexpr size_t Kept = 500;  // far more than can happen between two reports

Game::OfPlayer<bool> told;  // and answered

template <class Id>
void Keep(std::vector<Id>& list, const Id& id) {
    if (std::ranges::count(list, id)) return;
    list.push_back(id);
    if (list.size() > Kept) list.erase(list.begin());
}

// Cars that come in this step are known by what has brought them.
void Marked(int64_t mark, const std::function<void()>& apply) {
    const int32_t next = Game::S->nextId;
    apply();
    for (auto& car : Game::S->cars)
        if (car->id >= next && !car->item && car->src != Car::BackFromDeal) car->item = mark;
}

}  // namespace

int64_t MarkOf(const std::string& op) {
    uint64_t hash = 14695981039346656037u;  // FNV-1a
    for (const char letter : op) hash = (hash ^ static_cast<unsigned char>(letter)) * 1099511628211u;
    return -static_cast<int64_t>(hash >> 2) - 1;
}

void Paid(const std::string& op) { Keep(Game::S->paidFor, op); }
bool Has(int64_t item) { return std::ranges::count(Game::S->gotItems, item) > 0; }

bool First(const std::string& event) {
    const int64_t mark = MarkOf(event);
    const bool known = Has(mark);
    Keep(Game::S->gotItems, mark);
    return !known;
}

void Take(int64_t item, const std::function<void()>& apply) {
    if (item && Has(item)) return;  // it came by the other way while this one was still asked for
    if (item) Keep(Game::S->gotItems, item);
    Marked(item, apply);
}

void Bring(const std::string& op, const std::function<void()>& goods) { Marked(MarkOf(op), goods); }

bool Told() { return *told; }

void Begin() {
    Game::S->gotItems.clear();
    Game::S->paidFor.clear();
    Game::S->listsKnown = *told = false;
}

// A delivery that is on its way comes by itself, whatever the server hears of it.
void Tell(NWalletReq& report) {
    if (*told) return;
    const auto& s = *Game::S;
    report.lists = s.listsKnown ? NWalletReq::Complete : NWalletReq::Begun;
    report.items = s.gotItems;
    report.items.insert(report.items.end(), s.inboxPending.begin(), s.inboxPending.end());
    report.paid = s.paidFor;
}

void Heard(const NWalletRes& reply) {
    *told = true;
    Game::S->listsKnown = true;
    for (size_t i = 0; i < reply.paid.size(); i++) {
        Paid(reply.paid[i]);
        if (i < reply.recover.size() && !reply.recover[i].empty())
            Bring(reply.paid[i], [&] { Net::Recover(reply.recover[i]); });
    }
}

}  // namespace Missing
