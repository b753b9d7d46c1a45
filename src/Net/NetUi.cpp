/*
 * Gives screens the server's time in whole seconds and phone numbers in readable groups.
 */
#include "Net/NetUi.h"

#include "Engine/Strings.h"
#include "Net/ServerClock.h"

namespace NetUi {

int64_t Now() { return static_cast<int64_t>(ServerClock::Now()); }

std::string PhoneFmt(const std::string& number) {
    // "79211234567" becomes "+7 921 123-45-67": the first character is replaced by "+7" whatever
    // it is. Other lengths come back unchanged.
    if (Engine::Strings::Length(number) != 11) return number;
    auto part = [&](int32_t start, int32_t length) { return Engine::Strings::Part(number, start, length); };
    return "+7 " + part(1, 3) + " " + part(4, 3) + "-" + part(7, 2) + "-" + part(9, 2);
}

}  // namespace NetUi
