// How the staff itself is shown: colours of posts and deeds, and forms of times that its sheets share.
#pragma once
#include "Apps/Qel/Looks.h"
#include "Net/Wire/WireRoster.h"
#include "UI/Ui.h"

namespace QelUi::StaffLooks {

Color OfRole(int32_t rank, bool deputy);
Color OfKind(const std::string& kind);  // of the journal
Color OfMove(int32_t dir);
Ic IconOfMove(int32_t dir);
std::string PathOf(const NStMove& move);  // "Модератор → Администратор"

std::string Dur(int64_t seconds);        // "0 мин", "1 ч 02 мин"
std::string Hrs(int64_t seconds);        // "2,5 ч"
std::string Ago(int64_t t);              // by the phone's own clock
std::string Date(int64_t t);             // "05.12.2026"
std::string Pair(int64_t a, int64_t b);  // "3 · 4"

}  // namespace QelUi::StaffLooks
