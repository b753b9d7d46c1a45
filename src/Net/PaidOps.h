// PaidOps: actions on the server that cost money. The caller has taken the money; from then on it is neither
// lost nor returned twice, whatever ends first: the connection, the server, or this program. What costs
// nothing but must happen exactly once goes the same way, with a key to recover it by.
//
// Two things remember an operation. The settings hold a record of it ("vendaro_paid_pending"), the player's
// record its id (GameState::paidOps): the money has left, and the outcome is not yet in here. Both are on the
// disk before the request goes out. The outcome and the id's removal are saved in one step, and only then the
// record is dropped. So a record whose id is missing has nothing to settle: the money never left, or all is
// done.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "Engine/Event.h"
#include "Net/Net.h"

// An operation whose outcome is open, as the money ledger of the server wants to know it
struct NWPend {
    std::string op;
    int64_t amount = 0;
    FIELDS(op, amount)
};

namespace Net {

// Asks the server what became of the operations left open: after every login, and while the connection lasts.
void CheckPaid();
inline bool checkingPaid = false;
std::vector<NWPend> PaidPending();

// What became of an operation whose reply was lost, by the key that the app gave it. Both come in the step
// that settles the operation, before it is saved.
extern Engine::Event<const std::string&> Recover;  // it was carried out: the app restores the result
extern Engine::Event<const std::string&> Undone;   // it was not, and never will be; the money is back
bool OutcomeOpen(const std::string& recover);

// Given by the money ledger: tells the server of the money taken, then goes on.
inline std::function<void(std::function<void()> then)> SyncWallet = [](auto then) { then(); };

}  // namespace Net
