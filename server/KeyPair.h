// KeyPair: the server's RSA key, made on its first start. By it the phones know the server again, so it lies in the
// database, and each backup has it.
#pragma once
#include <memory>
#include <string>

#include "server/Database.h"

namespace Server {

class KeyPair {
  public:
    KeyPair(Database& db, const std::string& folder);
    ~KeyPair();
    std::string Modulus() const;                           // Base64
    std::string Decrypt(const std::string& base64) const;  // "" when it was not meant for this key

  private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

}  // namespace Server
