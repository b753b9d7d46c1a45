// IntelLooks: how intelligence shows its cases, and the ways between its sheets.
#pragma once
#include <string>

#include "Apps/Qel/Looks.h"
#include "Net/Wire/WireIntel.h"
#include "UI/Ui.h"

namespace QelUi::IntelLooks {

Color StatusColor(const std::string& status);
const char* StatusShort(const std::string& status);
const char* StatusLong(const std::string& status);
inline Ic KindIcon(const std::string& kind) { return kind == "farm" ? Ic::Users : Ic::Swap; }
inline Color KindColor(const std::string& kind) { return kind == "farm" ? Pink : Sky; }
std::string Accounts(int64_t n);      // "5 аккаунтов"
std::string Played(int64_t minutes);  // "59 мин", "2 ч"

void CaseSheet(int64_t id);                 // IntelCase.cpp
void LinksSheet(const std::string& query);  // IntelPlayer.cpp
void CasesChanged();                        // Intel.cpp: the list asks again

}  // namespace QelUi::IntelLooks
