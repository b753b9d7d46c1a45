// KeyPair: the server's RSA key, made on its first start and kept in its folder, readable by its owner only.
#pragma once
#include <memory>
#include <string>

namespace Server {

class KeyPair {
  public:
    explicit KeyPair(const std::string& folder);
    ~KeyPair();
    std::string Modulus() const;                           // Base64
    std::string Decrypt(const std::string& base64) const;  // "" when it was not meant for this key

  private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

}  // namespace Server
