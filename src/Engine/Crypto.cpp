/*
 * Wraps OpenSSL and zlib in functions that take and return whole byte strings. OpenSSL handles sit
 * in Held, which frees them on every way out, early returns and exceptions included. Unlock,
 * FromBase64 and Gunzip answer broken input with an empty optional, while Lock, RandomBytes and
 * Gzip throw when they cannot deliver. RsaOaep builds on FromBase64 and PublicKey, Guid on
 * RandomBytes and Hex. The functions share nothing but constants, so calls need no order.
 */
#include "Engine/Crypto.h"

#include <openssl/core_names.h>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/param_build.h>
#include <openssl/rand.h>
#include <openssl/rsa.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <memory>
#include <stdexcept>

namespace Engine::Crypto {
namespace {

const unsigned char* Raw(std::string_view bytes) {
    return reinterpret_cast<const unsigned char*>(bytes.data());
}
unsigned char* Raw(std::string& bytes) { return reinterpret_cast<unsigned char*>(bytes.data()); }

// The freeing function is part of the type, so the deleter itself stores nothing. Its result is
// ignored, which lets inflateEnd, which returns an int, serve as well.
template <auto Free>
struct Freer {
    template <class T>
    void operator()(T* it) const {
        Free(it);
    }
};
template <class T, auto Free>
using Held = std::unique_ptr<T, Freer<Free>>;
using Key = Held<EVP_PKEY, EVP_PKEY_free>;

// Both numbers are read with the highest byte first. The builder only refers to n and e until
// OSSL_PARAM_BLD_to_param, so they must live at least that long. If a step of the making fails,
// key stays null and the caller has to test for it.
Key PublicKey(std::string_view modulus, std::string_view exponent) {
    Held<BIGNUM, BN_free> n(BN_bin2bn(Raw(modulus), static_cast<int>(modulus.size()), nullptr));
    Held<BIGNUM, BN_free> e(BN_bin2bn(Raw(exponent), static_cast<int>(exponent.size()), nullptr));
    Held<OSSL_PARAM_BLD, OSSL_PARAM_BLD_free> build(OSSL_PARAM_BLD_new());
    OSSL_PARAM_BLD_push_BN(build.get(), OSSL_PKEY_PARAM_RSA_N, n.get());
    OSSL_PARAM_BLD_push_BN(build.get(), OSSL_PKEY_PARAM_RSA_E, e.get());
    Held<OSSL_PARAM, OSSL_PARAM_free> params(OSSL_PARAM_BLD_to_param(build.get()));
    Held<EVP_PKEY_CTX, EVP_PKEY_CTX_free> maker(EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr));
    EVP_PKEY* key = nullptr;
    if (EVP_PKEY_fromdata_init(maker.get()) > 0)
        EVP_PKEY_fromdata(maker.get(), &key, EVP_PKEY_PUBLIC_KEY, params.get());
    return Key(key);
}

// AES-256-GCM. With a new key each time the nonce may always be the same.
constexpr size_t KeySize = 32, TagSize = 16;
constexpr unsigned char Nonce[12] = {};

constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// 'A' gives 0 and '/' gives 63; '=' stays -1 and is handled by FromBase64 itself.
constexpr auto values = [] {  // of the letters; -1 = none of them
    std::array<signed char, 256> table{};
    table.fill(-1);
    for (size_t i = 0; i < alphabet.size(); i++)
        table[static_cast<unsigned char>(alphabet[i])] = static_cast<signed char>(i);
    return table;
}();

}  // namespace

std::string Sha256(std::string_view bytes) {
    std::string digest(32, '\0');
    EVP_Digest(bytes.data(), bytes.size(), Raw(digest), nullptr, EVP_sha256(), nullptr);
    return digest;
}

std::string HmacSha256(std::string_view key, std::string_view bytes) {
    std::string digest(32, '\0');
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), Raw(bytes), bytes.size(), Raw(digest),
         nullptr);
    return digest;
}

bool SameSecret(std::string_view a, std::string_view b) {
    // The sizes come first because CRYPTO_memcmp reads a.size() bytes from both sides.
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

// The result is as long as the modulus: 256 bytes for a key of 2048 bits. OAEP with SHA-1 takes 42
// of them, so a plain text of more than 214 bytes yields nothing with such a key.
std::optional<std::string> RsaOaep(std::string_view plain, std::string_view modulusBase64,
                                   std::string_view exponentBase64) {
    auto modulus = FromBase64(modulusBase64), exponent = FromBase64(exponentBase64);
    if (!modulus || !exponent || modulus->empty() || exponent->empty()) return {};
    Key key = PublicKey(*modulus, *exponent);
    if (!key) return {};
    Held<EVP_PKEY_CTX, EVP_PKEY_CTX_free> lock(EVP_PKEY_CTX_new(key.get(), nullptr));
    // The padding's own digests are SHA-1 unless told otherwise, as the server expects.
    if (EVP_PKEY_encrypt_init(lock.get()) <= 0) return {};
    if (EVP_PKEY_CTX_set_rsa_padding(lock.get(), RSA_PKCS1_OAEP_PADDING) <= 0) return {};
    size_t size = 0;
    // Without an output buffer this only asks how much room is needed; the second call encrypts
    // and sets the true size.
    if (EVP_PKEY_encrypt(lock.get(), nullptr, &size, Raw(plain), plain.size()) <= 0) return {};
    std::string secret(size, '\0');
    if (EVP_PKEY_encrypt(lock.get(), Raw(secret), &size, Raw(plain), plain.size()) <= 0) return {};
    secret.resize(size);
    return secret;
}

// The result is the locked text followed by the tag of 16 bytes, so 5 bytes become 21. The nonce
// is not stored, as Unlock uses the same constant. The use is fed in with no output buffer: it
// goes into the tag but not into the result, so Unlock must be given the same one.
std::string Lock(std::string_view text, std::string_view key, std::string_view use) {
    const Held<EVP_CIPHER_CTX, EVP_CIPHER_CTX_free> work(EVP_CIPHER_CTX_new());
    std::string locked(text.size(), '\0'), tag(TagSize, '\0');
    int size = 0;
    if (key.size() != KeySize ||
        EVP_EncryptInit_ex(work.get(), EVP_aes_256_gcm(), nullptr, Raw(key), Nonce) != 1 ||
        EVP_EncryptUpdate(work.get(), nullptr, &size, Raw(use), static_cast<int>(use.size())) != 1 ||
        EVP_EncryptUpdate(work.get(), Raw(locked), &size, Raw(text), static_cast<int>(text.size())) != 1 ||
        EVP_EncryptFinal_ex(work.get(), Raw(locked) + size, &size) != 1 ||
        EVP_CIPHER_CTX_ctrl(work.get(), EVP_CTRL_AEAD_GET_TAG, TagSize, tag.data()) != 1)
        throw std::runtime_error("a text could not be locked");
    return locked + tag;
}

std::optional<std::string> Unlock(std::string_view locked, std::string_view key, std::string_view use) {
    if (key.size() != KeySize || locked.size() < TagSize) return {};
    const Held<EVP_CIPHER_CTX, EVP_CIPHER_CTX_free> work(EVP_CIPHER_CTX_new());
    // text must be made before tag, which begins where text ends: of 21 locked bytes, 5 are text
    // and the last 16 the tag.
    std::string text(locked.size() - TagSize, '\0'), tag(locked.substr(text.size()));
    int size = 0;
    // The tag is compared only in EVP_DecryptFinal_ex, so what was decrypted before it must not
    // leave the function until that call agrees. Another key, another use or one changed byte ends
    // in an empty optional.
    if (EVP_DecryptInit_ex(work.get(), EVP_aes_256_gcm(), nullptr, Raw(key), Nonce) != 1 ||
        EVP_DecryptUpdate(work.get(), nullptr, &size, Raw(use), static_cast<int>(use.size())) != 1 ||
        EVP_DecryptUpdate(work.get(), Raw(text), &size, Raw(locked), static_cast<int>(text.size())) != 1 ||
        EVP_CIPHER_CTX_ctrl(work.get(), EVP_CTRL_AEAD_SET_TAG, TagSize, tag.data()) != 1 ||
        EVP_DecryptFinal_ex(work.get(), Raw(text) + size, &size) != 1)
        return {};
    return text;
}

std::string RandomBytes(size_t count) {
    std::string bytes(count, '\0');
    if (RAND_bytes(Raw(bytes), static_cast<int>(count)) != 1) throw std::runtime_error("no random numbers");
    return bytes;
}

std::string Guid() {
    auto bytes = RandomBytes(16);
    // The upper half of byte 6 becomes 4 (0xAB turns into 0x4B) and the top two bits of byte 8
    // become 10 (0xFF turns into 0xBF), the marks of a random UUID. So the 13th digit is 4 and the
    // 17th is 8, 9, a or b.
    bytes[6] = static_cast<char>((bytes[6] & 0x0F) | 0x40);  // made by chance
    bytes[8] = static_cast<char>((bytes[8] & 0x3F) | 0x80);
    return Hex(bytes);
}

std::string Hex(std::string_view bytes) {
    std::string text;
    // The loop variable is unsigned, as a negative char would index in front of the digits.
    for (unsigned char byte : bytes) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

std::string Base64(std::string_view bytes) {
    // Each group of up to three bytes takes four letters: 5 bytes need 8, and 9 are reserved.
    // EVP_EncodeBlock returns 8, without the zero.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // one more for the closing zero
    text.resize(static_cast<size_t>(EVP_EncodeBlock(Raw(text), Raw(bytes), static_cast<int>(bytes.size()))));
    return text;
}

// Collects six bits per letter and puts out three bytes after each fourth. Blanks and line breaks
// are skipped, but a letter after '=' or a missing '=' makes the text invalid. "TWE=" gives 4D 61
// 00, and its one '=' cuts the last byte off again. An empty text gives empty bytes.
std::optional<std::string> FromBase64(std::string_view text) {
    std::string bytes;
    uint32_t bits = 0;
    size_t letters = 0, padding = 0;
    for (char c : text) {
        if (c == ' ' || c == '\n' || c == '\r' || c == '\t') continue;
        int value = values[static_cast<unsigned char>(c)];
        if (c == '=')
            padding++;
        else if (value < 0 || padding)
            return {};
        else
            letters++;
        // Bits of earlier groups need no clearing: they lie above the 24 that are read, and the
        // cast keeps eight at a time.
        bits = bits << 6 | static_cast<uint32_t>(std::max(value, 0));
        if ((letters + padding) % 4) continue;
        for (int shift = 16; shift >= 0; shift -= 8) bytes += static_cast<char>(bits >> shift);
    }
    // With at most two '=' in full groups of four there are always enough bytes to cut off below.
    if ((letters + padding) % 4 || padding > 2) return {};
    bytes.resize(bytes.size() - padding);
    return bytes;
}

std::string Gzip(std::string_view bytes) {
    z_stream stream{};
    // Adding 16 to the window size makes zlib write a gzip header and trailer.
    constexpr int gzipWindow = 15 + 16, memory = 8;
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzipWindow, memory, Z_DEFAULT_STRATEGY) !=
        Z_OK)
        throw std::bad_alloc();
    // deflateBound gives the largest possible result, so a single deflate with Z_FINISH is enough.
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = const_cast<Bytef*>(Raw(bytes));
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = Raw(packed);
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

// Unpacks in pieces of 64 KB and checks the limit after each, so the output passes it by less than
// one piece before the function gives up. Input that is cut short makes inflate report that it
// cannot go on, which also yields nothing.
std::optional<std::string> Gunzip(std::string_view packed, size_t limit) {
    z_stream stream{};
    constexpr int gzipWindow = 15 + 16;
    if (packed.size() > UINT32_MAX || inflateInit2(&stream, gzipWindow) != Z_OK) return {};
    Held<z_stream, inflateEnd> end(&stream);
    stream.next_in = const_cast<Bytef*>(Raw(packed));
    stream.avail_in = static_cast<uInt>(packed.size());
    std::string bytes, piece(64 << 10, '\0');
    uint32_t size = 0;  // the last four bytes tell it, if they are true
    if (packed.size() > sizeof size) std::memcpy(&size, packed.end() - sizeof size, sizeof size);
    // The stated size is only a hint; the limit caps it, so a false number cannot reserve more
    // than that.
    bytes.reserve(std::min<size_t>(size, limit));
    while (true) {
        stream.next_out = Raw(piece);
        stream.avail_out = static_cast<uInt>(piece.size());
        int state = inflate(&stream, Z_NO_FLUSH);
        bytes.append(piece, 0, piece.size() - stream.avail_out);
        if ((state != Z_OK && state != Z_STREAM_END) || bytes.size() > limit) return {};
        if (state != Z_STREAM_END) continue;
        // Several packed parts may follow each other; anything else behind the end is filling.
        bool more = stream.avail_in > 1 && stream.next_in[0] == 0x1F && stream.next_in[1] == 0x8B;
        // The reset leaves next_in where it is, so the next part is appended to bytes, and the
        // limit counts for all parts together.
        if (!more || inflateReset(&stream) != Z_OK) return bytes;
    }
}

}  // namespace Engine::Crypto
