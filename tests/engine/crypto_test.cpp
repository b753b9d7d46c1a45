/*
 * Checks hashing, Base64, random names, RSA, sealed text and gzip, each in a test that stands
 * alone and makes the keys or data it needs. Known answers cover the digests and Base64, OpenSSL
 * itself opens what RsaOaep closed, and Lock with Unlock and Gzip with Gunzip are run there and
 * back. The damaged input after them must come back as an empty optional: a wrong key, a flipped
 * bit or a cut end may give neither an exception nor half a result.
 */
#include "Engine/Crypto.h"

#include <gtest/gtest.h>
#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/rsa.h>

#include <set>

#include "Engine/Random.h"

namespace Crypto = Engine::Crypto;

TEST(Crypto, DigestsMatchThePublishedExamples) {
    EXPECT_EQ(Crypto::Hex(Crypto::Sha256("abc")),
              "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(Crypto::Hex(Crypto::HmacSha256("Jefe", "what do ya want for nothing?")),
              "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
    EXPECT_TRUE(Crypto::SameSecret("ab", "ab") && !Crypto::SameSecret("ab", "aB") &&
                !Crypto::SameSecret("ab", "abc"));
}

TEST(Crypto, Base64) {
    // The last case reaches both signs beyond letters and digits: FB FF BF splits into the six-bit
    // values 62, 63, 62, 63.
    const char* cases[][2] = {
        {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xFB\xFF\xBF", "+/+/"}};
    for (auto& [bytes, text] : cases) {
        EXPECT_EQ(Crypto::Base64(bytes), text);
        EXPECT_EQ(Crypto::FromBase64(text), bytes);
    }
    // White space is skipped even inside a group of four.
    EXPECT_EQ(Crypto::FromBase64(" Zm 9v\n"), "foo");
    // Padding must be complete, stand at the end and come once; the URL alphabet with - and _ is
    // refused too.
    for (auto broken : {"Zg", "Zg=", "Z===", "====", "Zg==Zg==", "Zm9v!", "Zm-_"})
        EXPECT_EQ(Crypto::FromBase64(broken), std::nullopt) << broken;
}

TEST(Crypto, GuidsAreAllDifferent) {
    std::set<std::string> seen;
    for (int i = 0; i < 1000; i++) {
        auto guid = Crypto::Guid();
        EXPECT_EQ(guid.size(), 32u);
        EXPECT_EQ(guid.find_first_not_of("0123456789abcdef"), guid.npos);
        // insert gives false in second for a name that was there before.
        EXPECT_TRUE(seen.insert(guid).second);
    }
}

// What the server's private key opens again.
TEST(Crypto, LocksForTheServer) {
    EVP_PKEY* key = EVP_RSA_gen(2048);
    auto number = [&](const char* name) {
        // Left null, so OpenSSL allocates the number and the lambda has to free it.
        BIGNUM* n = nullptr;
        EVP_PKEY_get_bn_param(key, name, &n);
        std::string bytes(size_t(BN_num_bytes(n)), '\0');
        BN_bn2bin(n, reinterpret_cast<unsigned char*>(bytes.data()));
        BN_free(n);
        return Crypto::Base64(bytes);
    };
    auto modulus = number(OSSL_PKEY_PARAM_RSA_N), exponent = number(OSSL_PKEY_PARAM_RSA_E);
    auto secret = Crypto::RsaOaep("password ё", modulus, exponent);
    ASSERT_TRUE(secret);
    // The result is as long as the modulus, 2048 / 8 = 256 bytes, however short the text.
    EXPECT_EQ(secret->size(), 256u);
    EVP_PKEY_CTX* open = EVP_PKEY_CTX_new(key, nullptr);
    EVP_PKEY_decrypt_init(open);
    EVP_PKEY_CTX_set_rsa_padding(open, RSA_PKCS1_OAEP_PADDING);
    // Both digests must be those RsaOaep locks with, or the right key would not open it either.
    EVP_PKEY_CTX_set_rsa_oaep_md(open, EVP_sha1());
    EVP_PKEY_CTX_set_rsa_mgf1_md(open, EVP_sha1());
    std::string plain(256, '\0');
    // Goes in as the room in plain and comes out as the length of the text.
    size_t size = plain.size();
    EXPECT_EQ(EVP_PKEY_decrypt(open, reinterpret_cast<unsigned char*>(plain.data()), &size,
                               reinterpret_cast<const unsigned char*>(secret->data()), secret->size()),
              1);
    EXPECT_EQ(plain.substr(0, size), "password ё");
    EVP_PKEY_CTX_free(open);
    EVP_PKEY_free(key);

    // OAEP with SHA-1 leaves 256 - 2 * 20 - 2 = 214 bytes for the text.
    EXPECT_FALSE(Crypto::RsaOaep(std::string(300, 'x'), modulus, exponent)) << "too long for the key";
    EXPECT_FALSE(Crypto::RsaOaep("x", "", ""));
    EXPECT_FALSE(Crypto::RsaOaep("x", "not base64!", exponent));
    EXPECT_FALSE(Crypto::RsaOaep("x", "AAAA", "AAAA"));
}

TEST(Crypto, WhatIsLockedIsOpenedWholeOrNotAtAll) {
    const auto key = Crypto::RandomBytes(32), locked = Crypto::Lock("password ё", key, "a");
    EXPECT_EQ(Crypto::Unlock(locked, key, "a"), "password ё");
    // The third argument is bound to the text: the right key with another label opens nothing.
    EXPECT_FALSE(Crypto::Unlock(locked, key, "b"));
    EXPECT_EQ(Crypto::Unlock(Crypto::Lock("", key, ""), key, ""), "");
    EXPECT_FALSE(Crypto::Unlock(locked, Crypto::RandomBytes(32), "a"));
    for (size_t i = 0; i < locked.size(); i++) {
        auto other = locked;
        other[i] ^= 1;
        EXPECT_FALSE(Crypto::Unlock(other, key, "a")) << i;
        // The cuts run from nothing at all to one byte short.
        EXPECT_FALSE(Crypto::Unlock(locked.substr(0, i), key, "a")) << i;
    }
}

TEST(Crypto, PacksAndUnpacks) {
    const std::string text = std::string(100000, 'a') + "ё\0";
    const auto packed = Crypto::Gzip(text);
    EXPECT_TRUE(packed.starts_with("\x1F\x8B"));
    EXPECT_LT(packed.size(), 1000u);
    EXPECT_EQ(Crypto::Gunzip(packed), text);
    EXPECT_EQ(Crypto::Gunzip(Crypto::Gzip("")), "");
    // A gzip file may hold several members in a row, which unpack to one text; zeros after the
    // last are padding.
    EXPECT_EQ(Crypto::Gunzip(packed + packed), text + text);
    EXPECT_EQ(Crypto::Gunzip(packed + std::string(5, '\0')), text);
    EXPECT_EQ(Crypto::Gunzip(packed, text.size()), text);
    // The limit counts unpacked bytes and is inclusive: exactly the size passes, one less gives
    // nothing.
    EXPECT_EQ(Crypto::Gunzip(packed, text.size() - 1), std::nullopt);
    EXPECT_EQ(Crypto::Gunzip(""), std::nullopt);
    for (size_t cut = 0; cut < packed.size(); cut++)
        EXPECT_EQ(Crypto::Gunzip(packed.substr(0, cut)), std::nullopt);

    Engine::Random random(9);
    for (int i = 0; i < 3000; i++) {  // damaged: broken or unpacked, never a crash
        auto odd = packed;
        // Counts down to 0 inclusive, so one to four bytes are overwritten.
        for (int n = random.Next(4); n >= 0; n--)
            odd[size_t(random.Next(int32_t(odd.size())))] = char(random.Next(256));
        if (auto bytes = Crypto::Gunzip(odd, 200000)) {
            EXPECT_LE(bytes->size(), 200000u);
        }
    }
}
