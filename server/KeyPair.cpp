/*
 * Finds or makes the server's RSA key, keeps it as PEM in a table of one row, and uses it to
 * decrypt what was encrypted for it. All loading and storing happens in the constructor, which
 * throws unless the key is readable and flushed to disk. Modulus and Decrypt rely on that and only
 * read the key.
 */
#include "server/KeyPair.h"

#include <openssl/bn.h>
#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>
#include <sys/stat.h>

#include "Engine/Crypto.h"
#include "Engine/Files.h"

namespace Server {
namespace {

using Bio = std::unique_ptr<BIO, decltype(&BIO_free)>;

// Gives null when the text holds no readable key; FirstKey and PemOf turn that into an exception.
// The caller owns the result.
EVP_PKEY* KeyIn(const std::string& pem) {
    Bio bio(BIO_new_mem_buf(pem.data(), static_cast<int>(pem.size())), BIO_free);
    return PEM_read_bio_PrivateKey(bio.get(), nullptr, nullptr, nullptr);
}

std::string PemOf(EVP_PKEY* key) {
    Bio bio(BIO_new(BIO_s_mem()), BIO_free);
    if (!key || !PEM_write_bio_PrivateKey(bio.get(), key, nullptr, nullptr, 0, nullptr, nullptr))
        throw std::runtime_error("it has no key pair");
    // Points into the memory of the bio, so the string has to be copied out before the bio is
    // freed on return.
    char* data = nullptr;
    const auto size = BIO_get_mem_data(bio.get(), &data);
    return {data, static_cast<size_t>(size)};
}

// Older servers have theirs in a file. It stays there: a backup of that time needs it.
EVP_PKEY* FirstKey(const std::string& folder) {
    const auto file = folder + "/server_key.pem";
    if (!Engine::Files::Exists(file)) return EVP_RSA_gen(2048);
    // An unreadable file counts as empty text and leads to the exception below, never to a new
    // key.
    if (auto* key = KeyIn(Engine::Files::Read(file).value_or(""))) return key;
    throw std::runtime_error(
        "no key can be read in " + file +
        ". The players' phones know the server by it: delete that file only if it is lost");
}

// Whoever has the key can pass for this server. A backup that was put back may have come with other rights.
void ShowToOwnerOnly(const std::string& database) {
    // The write-ahead log and its index may be absent; chmod then fails and nothing more happens.
    for (auto* part : {"", "-wal", "-shm"}) chmod((database + part).c_str(), 0600);
}

}  // namespace

struct KeyPair::Impl {
    EVP_PKEY* key = nullptr;
    // Also runs when the constructor throws halfway, as impl_ is complete by then; freeing null
    // does nothing.
    ~Impl() { EVP_PKEY_free(key); }
};

KeyPair::KeyPair(Database& db, const std::string& folder) : impl_(std::make_unique<Impl>()) {
    ShowToOwnerOnly(folder + "/server.db");
    db.Script(
        "CREATE TABLE IF NOT EXISTS server_key(id INTEGER PRIMARY KEY CHECK(id = 1), pem TEXT NOT NULL)");
    const auto pem = db.Find("SELECT pem FROM server_key").Text(0);
    // A stored row wins over the file. If its PEM is broken, the key is null and PemOf throws
    // below before anything is written.
    impl_->key = pem.empty() ? FirstKey(folder) : KeyIn(pem);
    // Runs at each start: a row already there stays as it is.
    db.Run("INSERT OR IGNORE INTO server_key VALUES(1, ?)", PemOf(impl_->key));
    // Before anybody is told of it: after a power cut it must be the same.
    if (!db.Flush()) throw std::runtime_error("its key pair could not be stored");
}
KeyPair::~KeyPair() = default;

std::string KeyPair::Modulus() const {
    BIGNUM* n = nullptr;
    EVP_PKEY_get_bn_param(impl_->key, OSSL_PKEY_PARAM_RSA_N, &n);
    // A 2048-bit modulus takes 256 bytes, highest first.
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
    // The first decrypt call, without an output buffer, only tells the largest size possible. The
    // second sets the true one, to which the text is then cut.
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
