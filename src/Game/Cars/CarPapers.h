// CarPapers: the vehicle title (ПТС), the insurances, and whether a car may be driven at all.
// ОСАГО is compulsory, КАСКО pays for the car itself; both are bought in game days.
#pragma once
#include "Game/Model.h"

namespace Game {

inline constexpr int64_t PtsDupFee = 6000;
Refusal PtsDuplicate(Car& car);
int64_t ForgePtsPrice(const Car& car);
Refusal ForgePts(Car& car);
inline constexpr auto StolenRemark = "\nУгнана, документы поддельные";  // the last of its defects
void DropStolenRemark(Car& car);                                        // of one that is stolen no more
int64_t LegalFee(const Car& car);  // for new papers of a stolen car, or of one with a forged title

bool OsagoOk(const Car& car);
bool KaskoOk(const Car& car);
int64_t OsagoCost(const Car& car);  // for 30 days
int64_t KaskoCost(const Car& car);
inline constexpr auto KaskoPaysFor =
    "КАСКО платит, только если машину разобьёт или угонит арендатор. Автобусы, грузовики и мотоциклы в аренду не "
    "сдаются: по ним выплат не бывает.";
int64_t PolicyCost(int64_t per30, int32_t days);
int32_t PolicyRoom(double until);               // days that may still be added
int32_t PolicyAdd(double until, int32_t days);  // of those days, how many will be
int64_t PolicyAddCost(int64_t per30, double until, int32_t days);
Refusal BuyOsago(Car& car, int32_t days);
Refusal BuyKasko(Car& car, int32_t days);

int64_t CarFines(const Car& car);  // that wait for its plate
Refusal UseCheck(const Car& car);  // why it may not be driven

}  // namespace Game
