#include "server/KeyPair.h"

#include <openssl/bn.h>
#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

#include "Engine/Crypto.h"
#include "Engine/Files.h"

namespace Server {
namespace {

using Bio = std::unique_ptr<BIO, decltype(&BIO_free)>;

EVP_PKEY* ReadKey(const std::string& file) {
    auto text = Engine::Files::Read(file);
    if (!text) return nullptr;
    Bio bio(BIO_new_mem_buf(text->data(), static_cast<int>(text->size())), BIO_free);
    return PEM_read_bio_PrivateKey(bio.get(), nullptr, nullptr, nullptr);
}

EVP_PKEY* MakeKey(const std::string& file) {
    EVP_PKEY* key = EVP_RSA_gen(2048);
    Bio bio(BIO_new(BIO_s_mem()), BIO_free);
    char* data = nullptr;
    if (!key || !PEM_write_bio_PrivateKey(bio.get(), key, nullptr, nullptr, 0, nullptr, nullptr))
        throw std::runtime_error("no key pair could be made");
    auto size = BIO_get_mem_data(bio.get(), &data);
    if (!Engine::Files::WriteSafely(file, {data, static_cast<size_t>(size)}))
        throw std::runtime_error("the key pair could not be stored");
    return key;
}

}  // namespace

struct KeyPair::Impl {
    EVP_PKEY* key = nullptr;
    ~Impl() { EVP_PKEY_free(key); }
};

KeyPair::KeyPair(const std::string& folder) : impl_(std::make_unique<Impl>()) {
    std::string file = folder + "/server_key.pem";
    impl_->key = ReadKey(file);
    if (!impl_->key) impl_->key = MakeKey(file);
}
KeyPair::~KeyPair() = default;

std::string KeyPair::Modulus() const {
    BIGNUM* n = nullptr;
    EVP_PKEY_get_bn_param(impl_->key, OSSL_PKEY_PARAM_RSA_N, &n);
    std::string bytes(static_cast<size_t>(BN_num_bytes(n)), '\0');
    BN_bn2bin(n, reinterpret_cast<unsigned char*>(bytes.data()));
    BN_free(n);
    return Engine::Crypto::Base64(bytes);
}

std::string KeyPair::Decrypt(const std::string& base64) const {
    auto coded = Engine::Crypto::FromBase64(base64);
    if (!coded || coded->empty()) return "";
    std::unique_ptr<EVP_PKEY_CTX, decltype(&EVP_PKEY_CTX_free)> work(EVP_PKEY_CTX_new(impl_->key, nullptr),
                                                                     EVP_PKEY_CTX_free);
    auto* in = reinterpret_cast<const unsigned char*>(coded->data());
    size_t size = 0;
    if (EVP_PKEY_decrypt_init(work.get()) <= 0 ||
        EVP_PKEY_CTX_set_rsa_padding(work.get(), RSA_PKCS1_OAEP_PADDING) <= 0 ||
        EVP_PKEY_decrypt(work.get(), nullptr, &size, in, coded->size()) <= 0)
        return "";
    std::string plain(size, '\0');
    auto* out = reinterpret_cast<unsigned char*>(plain.data());
    if (EVP_PKEY_decrypt(work.get(), out, &size, in, coded->size()) <= 0) return "";
    plain.resize(size);
    return plain;
}

}  // namespace Server
