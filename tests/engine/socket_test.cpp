// Web sockets against a server that speaks the protocol by hand, so that it can also speak it badly.
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <openssl/sha.h>

#include <atomic>
#include <chrono>

#include "Engine/Crypto.h"
#include "Engine/Http.h"
#include "Engine/Random.h"
#include "tiny_server.h"

namespace Http = Engine::Http;

// In a name server's place: "127.0.0.2+127.0.0.1" is a host with these addresses.
extern "C" int getaddrinfo(const char* host, const char* port, const addrinfo* hints, addrinfo** found) {
    // This definition is found before the C library's, so lookups in the whole test program pass
    // through here. RTLD_NEXT finds the real function; calling it by name would recurse.
    static const auto ask = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    const std::string both = host ? host : "";
    const auto plus = both.find('+');
    if (plus == both.npos) return ask(host, port, hints, found);
    const int failure = ask(both.substr(0, plus).c_str(), port, hints, found);
    // The second answer is hung onto the first entry, so the address before the plus comes first
    // in the list the client walks.
    return failure ? failure : ask(both.substr(plus + 1).c_str(), port, hints, &(*found)->ai_next);
}

namespace {

using namespace std::chrono_literals;

// The low four bits tell the kind of frame, and Last is the separate top bit that ends a message.
// A message in parts is Text or Binary without Last, then More, with Last on the final part.
enum Code : uint8_t { More = 0, Text = 1, Binary = 2, Bye = 8, Ping = 9, Pong = 10, Last = 0x80 };

// Builds a frame as a server sends it, without a mask. The length takes one byte below 126, else a
// marker and two or eight bytes, highest first: 300 becomes 7E 01 2C.
std::string Frame(int code, const std::string& data) {
    std::string frame(1, char(code));
    if (data.size() < 126)
        frame += char(data.size());
    else if (data.size() < 65536)
        frame += "\x7E" + std::string{char(data.size() >> 8), char(data.size())};
    else {
        frame += "\x7F";
        // Widened to 64 bits so that shifts up to 56 are defined. 70000 gives 00 00 00 00 00 01 11
        // 70.
        for (int shift = 56; shift >= 0; shift -= 8) frame += char(uint64_t(data.size()) >> shift);
    }
    return frame + data;
}

struct Received {
    // Stays -1 when the connection ends before a frame's head, which is how the servers' loops
    // know to stop.
    int code = -1;
    std::string data;
};
// Reads one frame from the client, whose frames carry a mask. The Last bit is dropped, so parts of
// a message would come back as separate frames.
Received ReadFrame(Connection& c) {
    auto head = c.Read(2);
    if (head.size() < 2) return {};
    // The top bit of this byte says that a mask follows; it is not part of the length.
    size_t size = head[1] & 0x7F;
    if (size >= 126) {
        auto more = c.Read(size == 126 ? 2 : 8);
        size = 0;
        // The byte must be unsigned: a plain char of 0x80 or more could be negative and spoil the
        // upper bits.
        for (unsigned char byte : more) size = size << 8 | byte;
    }
    // The mask lies before the data, and declarators in one statement are read in this order.
    auto mask = c.Read(4), data = c.Read(size);
    for (size_t i = 0; i < data.size(); i++) data[i] ^= mask[i % 4];
    return {head[0] & 0x0F, data};
}

// Greets the client; gives the request's first line.
std::string Greet(Connection& c) {
    auto head = c.ReadHead();
    auto at = head.find("Sec-WebSocket-Key: ") + 19;
    // 19 is the length of the header's name with colon and space. The protocol's fixed suffix is
    // joined to the key before hashing, and the client can compare the answer with its own result.
    auto key = head.substr(at, head.find('\r', at) - at) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    std::string digest(20, '\0');
    SHA1(reinterpret_cast<unsigned char*>(key.data()), key.size(),
         reinterpret_cast<unsigned char*>(digest.data()));
    c.Write(
        "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: "
        "Upgrade\r\nSec-WebSocket-Accept: " +
        Engine::Crypto::Base64(digest) + "\r\n\r\n");
    return head.substr(0, head.find('\r'));
}

// A failed connect is reported but the socket is still returned, since ASSERT cannot be used in a
// function that gives a value.
std::unique_ptr<Http::Socket> Open(const TinyServer& server, double keepAlive = 15) {
    auto socket = Http::MakeSocket(keepAlive);
    EXPECT_TRUE(socket->Connect("ws://127.0.0.1:" + server.Port() + "/live?t=a%20b", 5, {}))
        << socket->Error();
    return socket;
}

// Nobody takes a call at 127.0.0.2, nor refuses it: the queue is full. So it is behind a router that drops all.
class SilentAddress {
  public:
    // Takes the server's port at another loopback address, so one URL can lead to both. The
    // connection made here is not accepted and fills the queue of length 0. The object must live
    // as long as the attempts do: once it is closed, the port would refuse instead of staying
    // silent.
    explicit SilentAddress(const std::string& port) {
        sockaddr_in place{AF_INET, htons(uint16_t(std::stoi(port))), {htonl(0x7F000002)}, {}};
        const auto* at = reinterpret_cast<const sockaddr*>(&place);
        EXPECT_EQ(bind(queue_, at, sizeof place) | listen(queue_, 0) | connect(first_, at, sizeof place), 0);
    }
    ~SilentAddress() { close(first_), close(queue_); }

  private:
    int queue_ = socket(AF_INET, SOCK_STREAM, 0), first_ = socket(AF_INET, SOCK_STREAM, 0);
};

double Seconds(std::chrono::steady_clock::time_point since) {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - since).count();
}

}  // namespace

TEST(Socket, CarriesMessagesBothWays) {
    std::string line;
    TinyServer server([&](Connection& c) {
        line = Greet(c);
        // The ping lies between the two parts, as control frames may. The client must join the
        // parts around it and not hand it out as a message.
        c.Write(Frame(Text, "при") + Frame(Last | Ping, "?") + Frame(Last | More, "вет"));  // in two parts
        // Echoes until the connection ends; the client's pong comes through here too and is passed
        // over.
        for (Received got; (got = ReadFrame(c)).code >= 0;)
            if (got.code == Text || got.code == Binary) c.Write(Frame(Last | got.code, got.data));
    });
    auto socket = Open(server);
    auto first = socket->Receive();
    ASSERT_TRUE(first);
    EXPECT_EQ(first->data, "привет");
    EXPECT_EQ(line, "GET /live?t=a%20b HTTP/1.1");
    // These lengths lie at the borders of the three length forms: 125 is the last in one byte, 126
    // the first in two, and 70000 needs eight. 1 << 20 is the largest message the client takes, as
    // a later test shows.
    for (size_t size : {size_t(0), size_t(125), size_t(126), size_t(70000), size_t(1) << 20}) {
        // Only 125 is odd, so it goes as text and the others as binary.
        const bool binary = size % 2 == 0;
        ASSERT_TRUE(socket->Send(std::string(size, 'x'), binary));
        auto back = socket->Receive();
        ASSERT_TRUE(back) << size << " " << socket->Error();
        EXPECT_EQ(back->data.size(), size);
        EXPECT_EQ(back->binary, binary);
    }
}

TEST(Socket, SendsBesideARunningReceive) {
    std::atomic<int> arrived = 0;
    TinyServer server([&](Connection& c) {
        Greet(c);
        // Four threads send 100 frames each, and the reply comes only at the 400th, so Receive is
        // waiting while they send. If the bytes of two frames were mixed, codes and lengths would
        // be misread and the count would go astray.
        while (ReadFrame(c).code == Binary)
            if (++arrived == 400) c.Write(Frame(Last | Text, "all"));
        c.WaitForEnd();
    });
    auto socket = Open(server);
    std::vector<std::thread> senders;
    for (int i = 0; i < 4; i++)
        senders.emplace_back([&] {
            for (int n = 0; n < 100; n++) EXPECT_TRUE(socket->Send("frame", true));
        });
    EXPECT_EQ(socket->Receive().value().data, "all");
    for (auto& sender : senders) sender.join();
}

TEST(Socket, EndsAllWaitsWhenCancelled) {
    TinyServer server([](Connection& c) {
        Greet(c);
        c.WaitForEnd();
    });
    // Takes the connection but does not answer the greeting, so Connect is held in the handshake.
    TinyServer silent([](Connection& c) { c.WaitForEnd(); });
    // The thread keeps a reference to the socket, so it must be joined before the socket goes.
    auto later = [](Http::Socket& socket) {
        return std::thread([&] {
            // Gives the call on the main thread time to begin waiting.
            std::this_thread::sleep_for(100ms);
            socket.Cancel();
        });
    };
    auto begin = std::chrono::steady_clock::now();
    auto socket = Open(server);
    auto cancel = later(*socket);
    EXPECT_FALSE(socket->Receive());
    EXPECT_FALSE(socket->Open());
    EXPECT_FALSE(socket->Send("x", false));
    cancel.join();

    auto waiting = Http::MakeSocket(15);
    cancel = later(*waiting);
    EXPECT_FALSE(waiting->Connect("ws://127.0.0.1:" + silent.Port() + "/", 30, {}));
    cancel.join();

    auto late = Http::MakeSocket(15);
    EXPECT_FALSE(late->Connect("ws://127.0.0.1:" + silent.Port() + "/", 0.2, {}));
    EXPECT_EQ(late->Error(), "timed out");
    EXPECT_FALSE(Http::MakeSocket(15)->Connect("http://127.0.0.1/", 1, {}));
    // 15 is below the 30 allowed to the cancelled Connect, so sitting out that limit would fail
    // here.
    EXPECT_LT(Seconds(begin), 15) << "nothing waited for its own end";
}

TEST(Socket, IsHeldUpByNoAddressThatLeadsNowhere) {
    TinyServer server([](Connection& c) { Greet(c), c.WaitForEnd(); });
    SilentAddress silent(server.Port());
    auto socket = Http::MakeSocket(15);
    // The silent address comes first. Trying the second only after the first had failed would use
    // up the limit of 30.
    EXPECT_TRUE(socket->Connect("ws://127.0.0.2+127.0.0.1:" + server.Port() + "/", 30, {}))
        << socket->Error();

    auto slow = Http::MakeSocket(15);  // it may still answer, though the other one refuses
    EXPECT_FALSE(slow->Connect("ws://127.0.0.2+127.0.0.3:" + server.Port() + "/", 3, {}));
    // The refusal of one address must not end the attempt while the other is still open, so the
    // error is the time limit and not the refusal.
    EXPECT_EQ(slow->Error(), "timed out");
}

TEST(Socket, NoticesWhenTheOtherSideIsGone) {
    TinyServer leaving([](Connection& c) {
        Greet(c);
        c.Write(Frame(Last | Bye, ""));
        c.WaitForEnd();
    });
    EXPECT_FALSE(Open(leaving)->Receive());
    TinyServer dead([](Connection& c) {  // still connected, but no longer answering
        Greet(c);
        c.WaitForEnd();
    });
    // The server reads no pings and sends no pongs, so only the short keep-alive can end this
    // Receive.
    EXPECT_FALSE(Open(dead, 0.2)->Receive());
    TinyServer large([](Connection& c) {
        Greet(c);
        // One byte more than the largest size that is echoed in the first test.
        c.Write(Frame(Last | Text, std::string((1 << 20) + 1, 'x')));
        c.WaitForEnd();
    });
    EXPECT_FALSE(Open(large)->Receive()) << "more than 1 MB";
}

TEST(Socket, KeepsAQuietConnectionAlive) {
    std::atomic<int> pings = 0;
    TinyServer server([&](Connection& c) {
        Greet(c);
        while (pings < 3) {
            auto got = ReadFrame(c);
            // Without this a lost connection would keep the loop turning, as the count could no
            // longer grow.
            if (got.code < 0) return;
            if (got.code == Ping) pings++, c.Write(Frame(Last | Pong, got.data));
        }
        c.Write(Frame(Last | Text, "still here"));
        c.WaitForEnd();
    });
    auto socket = Open(server, 0.1);
    EXPECT_EQ(socket->Receive().value_or(Http::Socket::Message{}).data, "still here");
}

TEST(Socket, ChecksTheCertificateOfTheNamedHost) {
    TinyServer server([](Connection& c) { Greet(c), c.WaitForEnd(); }, "game.example");
    auto connects = [&](const std::string& host, bool trusted) {
        auto socket = Http::MakeSocket(15);
        return socket->Connect("wss://" + host + ":" + server.Port() + "/", 5,
                               {"127.0.0.1", trusted ? server.Root() : ""});
    };
    EXPECT_TRUE(connects("game.example", true));
    EXPECT_FALSE(connects("game.example", false));
    // The root is trusted here, as in the first case, so the name alone makes it fail.
    EXPECT_FALSE(connects("other.example", true));
}

TEST(Socket, SurvivesDamagedFrames) {
    // A fixed seed damages the same bytes in every run, so a failure can be repeated.
    Engine::Random random(3);
    // Undamaged, this is a text in two parts around a ping, a binary message with a two-byte
    // length, and a close with status 0x03E8 = 1000 and a reason.
    const std::string good = Frame(Text, "при") + Frame(Last | Ping, "?") + Frame(Last | More, "вет") +
                             Frame(Last | Binary, std::string(300, 'x')) + Frame(Last | Bye, "\x03\xE8ok");
    for (int i = 0; i < 150; i++) {
        auto bytes = good;
        // The loop counts down to 0 inclusive, so at least one byte is overwritten, perhaps with
        // its old value.
        for (int n = random.Next(4); n >= 0; n--)
            bytes[size_t(random.Next(int32_t(bytes.size())))] = char(random.Next(256));
        TinyServer server([bytes](Connection& c) {
            Greet(c);
            c.Write(bytes);
        });
        auto socket = Open(server);
        int messages = 0;
        while (socket->Receive()) messages++;
        // Intact bytes hold two messages. Damage can shift where frames begin, so some more are
        // allowed, but not a flood.
        EXPECT_LE(messages, 10);
        EXPECT_FALSE(socket->Open());
    }
}
