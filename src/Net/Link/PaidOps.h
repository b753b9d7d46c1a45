// PaidOps: actions on the server that cost money. The caller has taken the money; from then on it is neither
// lost nor returned twice, whatever ends first: the connection, the server, or this program.
//
// Two things remember an operation. The settings hold what is to be known of it ("vendaro_paid_pending"), and
// so does the player's record (GameState::payments), since it may come into another phone; beside that stands
// its id (paidOps): the money has left, and the outcome is not yet in here. All are on the disk before the
// request goes out. The outcome and the id's removal are saved in one step, and only then the settings forget
// it. So what the settings hold without an id has nothing to settle: the money never left, or all is done.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "Engine/Event.h"
#include "Net/Link/Net.h"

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
// A delivery has brought money from what was bought on the server, or what it is worth: should the server
// forget both, the player has had that part of the price.
void CameBack(int64_t item, int64_t amount);
void CheckBought();  // the server was set back to a backup: also those that it had carried out
std::vector<NWPend> PaidPending();
bool PaidOpen(std::string_view recover);  // one whose key for Recover begins like this

// An operation was carried out though its reply was lost: the app restores the result from the key it gave.
extern Engine::Event<const std::string&> Recover;

// For those who must know later what the server said to an operation: they choose its id themselves
// (RawRequest::op) and keep it. Sending anything under that id again brings the first answer, or ensures that
// there never is one.
std::string NewOperation();
bool UnderWay(const std::string& op);  // it is being sent, or will be again
void NothingUnderWay();                // what carried requests has ended

// Given by the money ledger: tells the server of the money taken, then goes on.
inline std::function<void(std::function<void()> then)> SyncWallet = [](auto then) { then(); };

}  // namespace Net
