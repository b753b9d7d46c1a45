// Forms of the owner's tool for accounts, and what they share.
#pragma once
#include "Net/Wire/WireStaffAccounts.h"
#include "UI/Online/Answer.h"

namespace QelUi::AccountForms {

extern Answer<NAccRes> made;  // accounts that the owner has made

void Edit(const std::string& query);  // an id, a login or a nick
void Create();

void PasswordField(Ui& ui, const char* hint, const std::shared_ptr<std::string>& password);

std::string Date(int64_t t);  // "05.12.2026 21:05"
Color LookOf(const NAccView& account);

}  // namespace QelUi::AccountForms
