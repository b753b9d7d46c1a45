// Bankruptcy: the court takes what the player owns, and writes off what he owes. Fresh loans, and debts whose
// money went to other players, stay.
#pragma once
#include <functional>

#include "Game/Model.h"

namespace Game {

// What the court sells of one kind of thing: Player/Possessions.cpp has the kinds.
struct CourtSale {
    std::string what;
    int64_t sum = 0;
    std::function<void()> take;
};

struct BankruptPlan {
    int64_t loans = 0, card = 0, fines = 0, taxes = 0, biz = 0;  // debts that can be written off
    int64_t total = 0;                                           // their sum
    int64_t kept = 0;                                            // debts that stay
    int64_t liquid = 0, safe = 0;                                // all money; the safe's part of it
    std::vector<CourtSale> sales;
    List<Car> sellCars;
    List<Prop> sellProps;
    std::shared_ptr<Car> keepCar;
    std::shared_ptr<Prop> keepProp;
    List<Loan> keptLoans;
    bool cardKept = false;

    int64_t Sold() const {
        int64_t sum = 0;
        for (auto& sale : sales) sum += sale.sum;
        return sum;
    }
    int64_t Assets() const { return liquid + Sold(); }
    int64_t WrittenOff() const { return total > Assets() ? total - Assets() : 0; }
    int64_t Back() const { return Assets() > total ? Assets() - total : 0; }  // returned to the player
};

bool SentLately(const Txn& txn);  // to other players: the court asks for it
bool Bankrupt();                  // its restrictions are in force
bool KeptDebt(const Loan& loan);
bool CardKept();
BankruptPlan PlanBankruptcy();
Refusal BankruptCheck(const BankruptPlan& plan);
Refusal BankruptCheck();
Refusal DeclareBankruptcy(BankruptPlan& plan);  // the plan is filled whatever the answer

}  // namespace Game
