// Missing: what an older copy of the player's record lacks. A phone breaks, another one goes on with the
// copy: what the server has delivered since then would be lost, and what was paid for since then would be
// free.
//
// So the record keeps the ids of its last deliveries and of its last paid operations. With the first report
// of the wallet after a start, or after another record has come into the phone, the server hears them all.
// What is missing there it delivers once more, and its answer says what is still to be paid. Nothing of that
// is kept on the server: a record that lacks it again hears it again.
#pragma once
#include <functional>
#include <string>

#include "Net/Wire/WireWallet.h"

namespace Missing {

void Paid(const std::string& op);                                       // its money has left the record
void Bring(const std::string& op, const std::function<void()>& goods);  // marks the car among them,
int64_t MarkOf(const std::string& op);  // Car::item; below 0, where no delivery has its number
bool Has(int64_t item);                 // the delivery is in the record
bool First(const std::string& event);   // notes it like a delivery; false: the record knew of it
// Brings it there once, and marks the car that comes of it. Item 0: something else, which is lost with the
// record.
void Take(int64_t item, const std::function<void()>& apply);

void Begin();                   // with a server that knows nothing of the lists
void Tell(NWalletReq& report);  // with each report until one has been answered
bool Told();
void Heard(const NWalletRes& reply);  // the answer to such a report

}  // namespace Missing
