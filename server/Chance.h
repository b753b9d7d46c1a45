// Chance: for everything that players win or lose by the server's draw.
#pragma once
#include "Engine/Crypto.h"

namespace Server {

// From 0 up to 1, out of the secure generator: nobody can foresee it.
inline double Draw() {
    double share = 0;
    for (const char byte : Engine::Crypto::RandomBytes(6))
        share = (share + static_cast<unsigned char>(byte)) / 256;
    return share;
}

}  // namespace Server
