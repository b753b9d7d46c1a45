// Logos: the pictures that clubs, companies, firms and brands show beside their names. Phones keep a logo by
// its version: none comes twice, also when the server was set back to a backup, since it is at least the time.
#pragma once
#include <string>

#include "server/Routes.h"

namespace Server {

// The owner's row holds the version in use (`logo`, 0 = none) and the newest one (`logoCount`).
struct Logos {
    std::string owners, pictures;  // tables

    void Set(Call& call, int64_t owner, const std::string& base64) const;  // an empty one takes it away
    void Drop(Call& call, int64_t owner) const;
};

std::string LogoAskedFor(Call& call, const std::string& pictures);  // by the owner's number in the path

}  // namespace Server
