// Loans: what the bank lends, on what terms, and what is pledged for it. The day's instalments: Daily.h.
#pragma once
#include "Game/Model.h"

namespace Game {

std::string ScoreName(int32_t score);
void ChangeScore(int32_t by);  // the credit score stays within 1 to 999
int32_t ScoreAdWatched();      // the points it really brought

int64_t MaxLoan();
int64_t MicroMax();
int64_t PledgeMax(int64_t value);
int64_t PledgeMax(const Car& car);
inline constexpr int64_t LeastLoan = 10'000;
inline constexpr int32_t LongestLoan = 60, MicroDays = 5;  // game days
// How much of that limit the player can have for so many days: by his income, and by the loans that he has
int64_t Affordable(int64_t limit, int32_t days, bool micro = false, bool pledged = false);
int64_t LoanPromise();  // what he can have at most without security, for the longest time; 0 = nothing
// The same as an offer, which the bank keeps for a moment while he types. Only what is about to ask him may
// call it.
int64_t LoanMost(int64_t limit, int32_t days, bool micro = false, bool pledged = false);
float LoanRate();   // a game day
bool LoanLocked();  // the player's level is too low

// A pledge makes the loan cheaper and larger.
Refusal TakeLoan(int64_t amount, int32_t days, bool micro, std::shared_ptr<Car> car = {},
                 std::shared_ptr<Prop> prop = {});
int64_t DailyPay(int64_t amount, int32_t days, bool micro = false, bool pledged = false);  // of such a loan
int64_t RepaidAtOnce(int64_t amount, int32_t days, bool micro, bool pledged);  // its WholeDebt when it begins
int64_t WholeDebt(const Loan& loan);  // what repays it at once, with less interest than by the day
Refusal RepayLoan(const Loan& loan, int64_t amount, bool fromCash);

int64_t Instalments(const Loan& loan);  // still to come: an absence puts some off beyond its term
int64_t TotalDebt();                    // of loans and credit card
int64_t TotalOverdue();                 // of loans
int64_t DailyPayments();
int64_t CountedIncome();        // a day, as the bank sees it: something is put down to his level
float Pdn(int64_t newPayment);  // the share of the income that payments would take
int32_t UnsecuredCount();
void NormalizeDebts();  // what is paid is not overdue either

bool Pledged(const Car& car);
bool Pledged(const Prop& prop);
void ReleasePledge(const Car& car);  // what is gone secures nothing
void ReleasePledge(const Prop& prop);

void MigrateMortgage151();  // older mortgages did not know their property

}  // namespace Game
