// TinyServer: a server for tests, on a free port of this machine. Each connection is given to a function
// that says byte for byte what the other side gets.
#pragma once
#include <arpa/inet.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

// One accepted connection, plain or TLS. It owns the descriptor and the SSL object but only
// borrows the context. The handshake runs in the constructor, so Ok() has to be asked before
// anything is read or written.
class Connection {
  public:
    Connection(int fd, SSL_CTX* tls) : fd_(fd) {
        if (!tls) return;
        ssl_ = SSL_new(tls);
        SSL_set_fd(ssl_, fd);
        ok_ = SSL_accept(ssl_) == 1;
    }
    ~Connection() {
        // SSL_set_fd leaves the descriptor to its caller, so freeing the SSL object doesn't close
        // it and close is needed in both cases.
        if (ssl_) SSL_free(ssl_);
        close(fd_);
    }
    bool Ok() const { return ok_; }
    int Handle() const { return fd_; }
    bool Write(const std::string& bytes) {  // false when the other side has gone
        if (ssl_) return SSL_write(ssl_, bytes.data(), int(bytes.size())) > 0;
        // Without MSG_NOSIGNAL, writing to a peer that has closed would raise SIGPIPE and end the
        // whole test program.
        return send(fd_, bytes.data(), bytes.size(), MSG_NOSIGNAL) >= 0;
    }
    std::string Read(size_t count) {  // fewer at the end
        std::string bytes(count, '\0');
        size_t got = 0;
        // One call may bring only part of what was asked for, so it repeats until count bytes are
        // there or the other side ends or fails.
        while (got < count) {
            auto n =
                ssl_ ? SSL_read(ssl_, &bytes[got], int(count - got)) : recv(fd_, &bytes[got], count - got, 0);
            if (n <= 0) break;
            got += size_t(n);
        }
        bytes.resize(got);
        return bytes;
    }
    // Reads byte by byte so as not to swallow anything behind the empty line: a body that follows
    // is still there for the next Read.
    std::string ReadHead() {  // up to the empty line
        std::string head;
        while (!head.ends_with("\r\n\r\n")) {
            auto next = Read(1);
            if (next.empty()) break;
            head += next;
        }
        return head;
    }
    void WaitForEnd() {
        while (!Read(1).empty()) {
        }
    }

  private:
    int fd_;
    SSL* ssl_ = nullptr;
    bool ok_ = true;
};

// One thread accepts and each connection gets a thread of its own, so the function given may run
// several times at once and must guard what it shares. lock_ covers open_ and served_.
class TinyServer {
  public:
    using Serve = std::function<void(Connection&)>;

    // With a name it speaks TLS, with a certificate for that name that nobody but Root() vouches for.
    explicit TinyServer(Serve serve, const std::string& tlsName = "") : serve_(std::move(serve)) {
        if (!tlsName.empty()) MakeCertificate(tlsName);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        listening_ = socket(AF_INET, SOCK_STREAM, 0);
        // The port is still zero here, which lets the system choose a free one; getsockname then
        // tells which.
        bind(listening_, reinterpret_cast<sockaddr*>(&address), size);
        getsockname(listening_, reinterpret_cast<sockaddr*>(&address), &size);
        port_ = ntohs(address.sin_port);
        listen(listening_, 1024);
        // Started last, because the thread uses tls_ and listening_ without a lock. The socket
        // already listens, so a client may connect as soon as the constructor returns.
        accepting_ = std::thread([this] { Accept(); });
    }
    ~TinyServer() {
        // Wakes the accept call that is waiting; it then fails and ends the loop. The descriptor
        // is closed only after the join, while nobody uses its number.
        shutdown(listening_, SHUT_RDWR);
        accepting_.join();
        close(listening_);
        {
            // Ends connections whose function still waits for bytes. The lock must be free again
            // before the joins below, since each serving thread takes it to finish.
            std::lock_guard guard(lock_);
            for (int fd : open_) shutdown(fd, SHUT_RDWR);
        }
        for (auto& one : served_) one.thread.join();
        if (tls_) SSL_CTX_free(tls_);
        if (!root_.empty()) unlink(root_.c_str());
    }
    std::string Port() const { return std::to_string(port_); }
    std::string At(const std::string& path) const { return "http://127.0.0.1:" + Port() + path; }
    const std::string& Root() const { return root_; }  // PEM file

  private:
    struct Served {
        std::thread thread;
        std::shared_ptr<std::atomic<bool>> over;
    };

    void Accept() {
        for (int fd; (fd = accept(listening_, nullptr, nullptr)) >= 0;) {
            // Held until the entry is in served_, so even a very short connection can't report its
            // end before it is listed.
            std::lock_guard guard(lock_);
            // Each thread holds its memory until it is joined, and some tests connect many thousand times.
            std::erase_if(served_, [](auto& one) { return *one.over && (one.thread.join(), true); });
            open_.push_back(fd);
            auto over = std::make_shared<std::atomic<bool>>(false);
            auto serve = [this, fd, over] {
                // Made on the connection's own thread, so a slow TLS handshake doesn't keep others
                // from being accepted.
                auto connection = std::make_unique<Connection>(fd, tls_);
                if (connection->Ok()) serve_(*connection);
                // Forgetting the descriptor and closing it happen under one lock. Otherwise the
                // destructor could shut down a number that the system has already given to
                // something else.
                std::lock_guard done(lock_);
                std::erase(open_, fd);
                connection.reset();
                *over = true;
            };
            served_.push_back({std::thread(serve), over});
        }
    }

    void MakeCertificate(const std::string& name) {
        EVP_PKEY* key = EVP_EC_gen("P-256");
        X509* paper = X509_new();
        // Versions count from zero, so 2 means X.509 v3, the version that allows extensions such
        // as the name below.
        X509_set_version(paper, 2);
        X509_gmtime_adj(X509_getm_notBefore(paper), -60);
        X509_gmtime_adj(X509_getm_notAfter(paper), 3600);
        X509_set_pubkey(paper, key);
        auto subject = X509_get_subject_name(paper);
        X509_NAME_add_entry_by_txt(subject, "CN", MBSTRING_ASC,
                                   reinterpret_cast<const unsigned char*>("test"), -1, -1, 0);
        // Issuer and subject are the same and the key signs its own certificate, so a client
        // accepts it only when given this very file as a root.
        X509_set_issuer_name(paper, subject);
        auto names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, ("DNS:" + name).c_str());
        X509_add_ext(paper, names, -1);
        X509_EXTENSION_free(names);
        X509_sign(paper, key, EVP_sha256());
        tls_ = SSL_CTX_new(TLS_server_method());
        SSL_CTX_use_certificate(tls_, paper);
        SSL_CTX_use_PrivateKey(tls_, key);
        char file[] = "/tmp/tiny-server-XXXXXX";
        FILE* out = fdopen(mkstemp(file), "w");
        PEM_write_X509(out, paper);
        fclose(out);
        // mkstemp has replaced the X's in the array by now, so this is the real path; the
        // destructor deletes the file.
        root_ = file;
        X509_free(paper);
        EVP_PKEY_free(key);
    }

    Serve serve_;
    SSL_CTX* tls_ = nullptr;
    std::string root_;
    int listening_ = -1, port_ = 0;
    std::mutex lock_;
    std::vector<int> open_;
    std::vector<Served> served_;
    std::thread accepting_;
};
