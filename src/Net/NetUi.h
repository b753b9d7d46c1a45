// NetUi: how screens write what comes from the server.
#pragma once
#include <cstdint>
#include <string>

namespace NetUi {

int64_t Now();                                    // server time, Unix seconds
std::string PhoneFmt(const std::string& number);  // "+7 921 123-45-67"

}  // namespace NetUi
