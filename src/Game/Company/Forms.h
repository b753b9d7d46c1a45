// Forms: the legal forms of the player's company, a ladder of four steps: private person, self-employed, sole
// trader, limited company. Each step opens businesses, and sets their tax and daily costs. The tables
// (BizForms, BizTaxRate, ...) are in RuleTables.h, what the company owes is in Dues.h, its log in Life.h.
#pragma once
#include "Game/Model.h"

namespace Game {

enum BizForm : int32_t { PrivatePerson, SelfEmployed, SoleTrader, LimitedCompany };  // GameState::bizForm

float BizTax(int32_t form);  // of what a company of this form earns, as a share: a VIP pays none

// What a business says that asks for a higher form. Whoever calls it has compared S->bizForm.
Refusal BizNeed(int32_t form);

Refusal BizCheck(int32_t form);  // whether it can be registered now: one step at a time
// Name and capital are a limited company's.
Refusal RegisterBiz(int32_t form, const std::string& name = {}, int64_t capital = 0);

Refusal CloseBizCheck();
Refusal CloseBiz();  // a step down for a sole trader and for the self-employed
// A limited company ends once the server has sold the player's businesses for `sold`; the capital comes back.
void CloseLlc(int64_t sold);

// Without asking the player
void LiquidateInBankruptcy();
void AnnulByPolice();
void EmptyBooks();  // of a firm that was taken from him: the tax office fines the next one by what is in them
std::string LostIfCaught();  // what AnnulByPolice takes, by name; "" for who has no status, or is VIP

}  // namespace Game
