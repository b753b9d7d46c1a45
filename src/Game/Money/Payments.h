// Payments: how the player's money moves. Every move leaves a line in the ledger (GameState::txns); its title
// decides about cashback, the pass and more, and begins as a row of the table in Titles.cpp says.
#pragma once
#include <string_view>

#include "Game/Model.h"

namespace Game {

// What the player chooses to pay: from the account, then the credit card's free limit, then cash.
// False: Spendable is less; nothing was taken.
bool Pay(int64_t amount, const std::string& title);

// A scheduled charge: from the account or, failing that, from cash. False: neither holds it all.
bool AutoDebit(int64_t amount, const std::string& title);

// Income of any kind. Returns what reached the player: of an arrested account the bailiffs take half.
int64_t Earn(int64_t amount, const std::string& title);

// What reaches the player without being earned: like Earn, but it counts for nothing.
int64_t Receive(int64_t amount, const std::string& title);

// How an income reaches the player, for what he is told of it: " наличными" while the account is arrested, else as
// usual. It is asked before the income comes, which may end the arrest.
std::string HowPaid(const std::string& usual = {});
int64_t AfterBailiffs(int64_t income);  // what will reach him of one that is still on its way
// For each question before a sale: " После приставов останется 5 000 ₽.", or nothing
std::string BailiffsLeave(int64_t price);

// For each question before Pay: what of this sum it will take from elsewhere than the account, or nothing
std::string BesidesAccount(int64_t amount);

// Only the sum that a player has read in a question is taken or paid; else this is what he is told.
inline constexpr const char* SumChanged = "Сумма изменилась — проверьте ещё раз";

// What can be had back is paid from the account alone, since it returns there: why this sum can't be, or nothing.
// Unless a screen has other words for it, a poor player reads how much is missing.
Refusal AccountRefuses(int64_t amount, const std::string& tooPoor = {});

// A ledger line with its copies for the server. It moves no money itself.
void AddTxn(const std::string& title, int64_t amount, bool cash);

// The same line for something that only tells an outcome: the server's ledger of the money hears nothing.
void AddNote(const std::string& title, int64_t amount);

// Cash in hand is spent; the dirty part of it goes last.
void SpendCash(int64_t amount);

// After money moved at the player's own request by other means than Pay and Earn.
void MoneyMoved();

int64_t Spendable();
std::shared_ptr<BankCard> CreditCard();
int64_t CreditAvail();                     // the credit card's free limit
inline constexpr double CardRate = 0.004;  // of its debt, each game day
float Cashback();                          // its share of a payment from the account
int64_t TakeCashback();                    // what this frame's payments brought; a refund takes it back

// Notes where the money that Pay has just taken came from, and whether it went to another player.
void TakePurses(OpenPayment& payment);
// There it returns: dirty cash stays dirty, borrowed money borrowed.
void GiveBack(const OpenPayment& payment);
// A stake that the server returns has reached no other player. `paid` begins the title that it was paid under.
void StakeCameBack(std::string_view paid, int64_t amount);

int64_t Money(const GameState& record);
int64_t Money();  // all that is the player's: account, cash, savings, frozen cash, deposits and safe

// While one lives, the server's ledger ties every move to that car or property.
extern int64_t RefCar, RefProp;  // ids, 0 for none
struct MoneyFor {
    explicit MoneyFor(const Car& car) { RefCar = car.id; }
    explicit MoneyFor(const Prop& prop) { RefProp = prop.id; }
    ~MoneyFor() { RefCar = RefProp = 0; }
    MoneyFor(const MoneyFor&) = delete;
};

void TickBankNotify(double now);  // one note for all that the bailiffs withheld of late, one for a new debt

}  // namespace Game
