// Crypto: digests, signatures, codes and packing. Bytes are std::string. Any thread.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Engine::Crypto {

std::string Sha256(std::string_view bytes);  // 32 bytes
std::string HmacSha256(std::string_view key, std::string_view bytes);
bool SameSecret(std::string_view a, std::string_view b);  // in constant time
std::optional<std::string> RsaOaep(std::string_view plain, std::string_view modulusBase64,
                                   std::string_view exponentBase64);
std::string RandomBytes(size_t count);
// Nobody can read or change what is locked with a key of 32 bytes, and it opens only for the use that was named. Each
// key locks one text only.
std::string Lock(std::string_view text, std::string_view key, std::string_view use);
std::optional<std::string> Unlock(std::string_view locked, std::string_view key, std::string_view use);
std::string Guid();  // 32 hex digits

std::string Hex(std::string_view bytes);  // lower case
std::string Base64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text);

std::string Gzip(std::string_view bytes);
std::optional<std::string> Gunzip(std::string_view packed,
                                  size_t limit = 32u << 20);  // nothing when broken or larger

}  // namespace Engine::Crypto
