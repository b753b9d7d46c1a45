// Passwords: kept as a slow salted hash, so that a stolen database opens no account.
#pragma once
#include <string>

namespace Server::Passwords {

std::string Hash(const std::string& password);
bool Matches(const std::string& password, const std::string& hash);
std::string Readable(size_t length);  // a new one, of capitals and digits that nobody takes for each other

}  // namespace Server::Passwords
