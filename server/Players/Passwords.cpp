/*
 * Turns passwords into text that can be stored and checks typed ones against it. Hash runs scrypt
 * over the password and a random salt and keeps salt and key together in Base64; Matches cuts the
 * salt off the front and derives the key again. Readable makes up new passwords.
 */
#include "server/Players/Passwords.h"

#include <openssl/evp.h>

#include <stdexcept>

#include "Engine/Crypto.h"

namespace Server::Passwords {
namespace {

constexpr size_t SaltSize = 16, KeySize = 32;

std::string Derive(const std::string& password, const std::string& salt) {
    // The hash doesn't record these costs: change one and stored passwords stop matching. scrypt
    // needs 128 * 16384 * 8 bytes here, 16 MiB, within the 64 MiB allowed.
    constexpr uint64_t rounds = 1 << 14, block = 8, lanes = 1, memory = 64u << 20;
    std::string key(KeySize, '\0');
    if (!EVP_PBE_scrypt(password.data(), password.size(), reinterpret_cast<const unsigned char*>(salt.data()),
                        salt.size(), rounds, block, lanes, memory,
                        reinterpret_cast<unsigned char*>(key.data()), key.size()))
        throw std::runtime_error("no password hash could be made");
    return key;
}

}  // namespace

std::string Hash(const std::string& password) {
    std::string salt = Engine::Crypto::RandomBytes(SaltSize);
    return Engine::Crypto::Base64(salt + Derive(password, salt));
}

bool Matches(const std::string& password, const std::string& hash) {
    auto bytes = Engine::Crypto::FromBase64(hash);
    // A hash of another length, such as an empty one, matches nothing and costs no scrypt run.
    if (!bytes || bytes->size() != SaltSize + KeySize) return false;
    return Engine::Crypto::SameSecret(Derive(password, bytes->substr(0, SaltSize)), bytes->substr(SaltSize));
}

std::string Readable(size_t length) {
    std::string password;
    // 256 is eight times 32, so the remainder favours no sign.
    for (unsigned char byte : Engine::Crypto::RandomBytes(length))
        password += "23456789ABCDEFGHJKLMNPQRSTUVWXYZ"[byte % 32];
    return password;
}

}  // namespace Server::Passwords
