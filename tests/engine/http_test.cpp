/*
 * Sends real HTTP requests to small servers inside the test and checks both what arrives there and
 * what the caller is told. Each server runs a handler per connection, which reads request heads
 * and writes raw bytes, so broken or slow answers can be played exactly. Send returns at once with
 * a call, and Finish or Soon waits for it before its outcome, status, body and headers are
 * checked. The handlers use locals of the test by reference, so those locals are declared before
 * the server. The tests with silence limits take real seconds.
 */
#include "Engine/Http.h"

#include <gtest/gtest.h>

#include <chrono>

#include "soon.h"
#include "tiny_server.h"

namespace Http = Engine::Http;
using Http::Outcome;

namespace {

using namespace std::chrono_literals;

double Seconds(std::chrono::steady_clock::time_point since) {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - since).count();
}

// Polls for at least ten seconds at most and then returns the call whether it is done or not, so a
// call that hangs fails its test and does not stop the whole run.
Http::CallPtr Finish(Http::CallPtr call) {
    for (int i = 0; i < 10000 && !call->Done(); i++) std::this_thread::sleep_for(1ms);
    return call;
}
Http::CallPtr Get(const std::string& url) { return Finish(Http::Send({.url = url, .timeout = 5})); }

// The extra headers must each bring their own line end, because the blank line that closes the
// head follows them directly.
std::string Reply(const std::string& status, const std::string& body, const std::string& headers = "") {
    return "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" + headers +
           "\r\n" + body;
}

// Answers every request with a text; the connection stays open for the next one.
TinyServer::Serve Always(const std::string& reply) {
    // The reply is captured by value, since the handler outlives this function's parameter. An
    // empty head means that no further request comes, and ends the loop.
    return [=](Connection& c) {
        while (!c.ReadHead().empty()) c.Write(reply);
    };
}

}  // namespace

TEST(Http, SendsExactlyWhatItIsGiven) {
    std::string head, body;
    TinyServer server([&](Connection& c) {
        head = c.ReadHead();
        // The body is exactly 4 bytes long, zero byte included. Reading more would wait for bytes
        // that never come.
        body = c.Read(4);
        c.Write(Reply("200 OK", "fine"));
    });
    // The dots, the escaped slash, the bare bar, the plus and the raw letter would each be changed
    // by a client that tidies up addresses. The request line below has to show them untouched.
    auto call = Finish(Http::Send({.method = "POST",
                                   .url = server.At("/a/../b%2F|c?q=%7C+ё&x=a%20b"),
                                   .headers = {{"X-Sig", "abc=="}, {"X-Empty", ""}},
                                   .body = std::string("\0\xFF\r\n", 4),
                                   .contentType = "application/json",
                                   .timeout = 5}));
    EXPECT_EQ(call->Result(), Outcome::Success) << call->Error();
    EXPECT_EQ(call->Body(), "fine");
    EXPECT_TRUE(head.starts_with("POST /a/../b%2F|c?q=%7C+ё&x=a%20b HTTP/1.1\r\n")) << head;
    for (auto line :
         {"X-Sig: abc==\r\n", "X-Empty:\r\n", "Content-Type: application/json\r\n", "Content-Length: 4\r\n"})
        EXPECT_NE(head.find(line), head.npos) << line << "\n" << head;
    EXPECT_EQ(body, std::string("\0\xFF\r\n", 4));

    // A line break in a header or method would add lines of its own to the request, and a file
    // address is not HTTP at all. All of these end as connection errors, like the empty address.
    for (auto& smuggled :
         {Http::Request{.url = server.At("/"), .headers = {{"X", "1\r\nY: 2"}}},
          Http::Request{.method = "GET / HTTP/1.1\r\nX: 1\r\n\r\nGET", .url = server.At("/")},
          Http::Request{.url = "file:///etc/passwd"}, Http::Request{.url = ""}})
        EXPECT_EQ(Finish(Http::Send(smuggled))->Result(), Outcome::ConnectionError) << smuggled.url;
}

TEST(Http, TellsAnswersFromBrokenConnections) {
    // An answer counts only when it is complete. If the length promises 10 bytes and 4 come, or
    // the closing zero chunk is absent, status and body stay empty, even when a 200 or 404 was
    // already read. A redirect that is not followed is a success, and an error status keeps its
    // body.
    const struct {
        std::string reply;
        Outcome outcome;
        int status;
        std::string body;
    } cases[] = {
        {Reply("200 OK", "yes"), Outcome::Success, 200, "yes"},
        {Reply("204 No Content", ""), Outcome::Success, 204, ""},
        {Reply("302 Found", "", "Location: /elsewhere\r\n"), Outcome::Success, 302, ""},
        {Reply("403 Forbidden", "{\"ok\":false}"), Outcome::ErrorStatus, 403, "{\"ok\":false}"},
        {Reply("500 Oops", "x"), Outcome::ErrorStatus, 500, "x"},
        {"HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhalf", Outcome::ConnectionError, 0, ""},
        {"HTTP/1.1 404 Not Found\r\nContent-Length: 10\r\n\r\nhalf", Outcome::ConnectionError, 0, ""},
        {"HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n4\r\nhalf\r\n", Outcome::ConnectionError, 0,
         ""},
        {"HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n4\r\nhalf\r\n0\r\n\r\n", Outcome::Success, 200,
         "half"},
        {"HTTP/1.1 200 OK\r\n", Outcome::ConnectionError, 0, ""},
        {"", Outcome::ConnectionError, 0, ""},
        {"what?\r\n\r\n", Outcome::ConnectionError, 0, ""},
    };
    for (auto& c : cases) {
        TinyServer server([&](Connection& connection) {
            connection.ReadHead();
            connection.Write(c.reply);
        });
        auto call = Get(server.At("/secret?token=1"));
        EXPECT_EQ(call->Result(), c.outcome) << c.reply << "\n" << call->Error();
        EXPECT_EQ(call->Status(), c.status) << c.reply;
        EXPECT_EQ(call->Body(), c.body) << c.reply;
        // Error texts may end up in logs, so neither path nor query may appear in them.
        EXPECT_EQ(call->Error().find("secret"), std::string::npos) << call->Error();
        // An error status such as 403 is still an answer, so only a broken connection has an error
        // text.
        EXPECT_EQ(call->Error().empty(), c.outcome != Outcome::ConnectionError);
    }
    EXPECT_EQ(Get("http://127.0.0.1:1/")->Result(), Outcome::ConnectionError);
    EXPECT_EQ(Get("http://no.such.name.invalid/")->Result(), Outcome::ConnectionError);
}

// A server that hangs up instead of answering the second request of a connection may have carried it out.
TEST(Http, WhatMustGoOutOnceDoesNotGoOutAgainByItself) {
    for (bool once : {false, true}) {
        // Counts requests over all connections, whose handlers may run beside the test's own
        // thread.
        std::atomic<int> seen = 0;
        TinyServer server([&](Connection& c) {
            for (bool first = true; !c.ReadHead().empty(); first = false) {
                seen++;
                // Only the very first request gets an answer. The POST is number 2 and is met by a
                // hang-up. Unless it is marked as once, it is sent again on a new connection as
                // number 3, where the count alone makes the server hang up.
                if (!first || seen > 1) return;
                c.Write(Reply("200 OK", ""));
            }
        });
        EXPECT_EQ(Get(server.At("/"))->Result(), Outcome::Success);
        auto call = Finish(Http::Send({.method = "POST", .url = server.At("/"), .timeout = 5, .once = once}));
        EXPECT_EQ(call->Result(), Outcome::ConnectionError);
        EXPECT_EQ(seen, once ? 2 : 3);
    }
}

TEST(Http, HeadersLimitsAndRedirects) {
    TinyServer server([](Connection& c) {
        for (std::string head; !(head = c.ReadHead()).empty();)
            c.Write(head.starts_with("GET /far")
                        ? Reply("302 Found", "no", "Location: /near\r\nX-Tag: old\r\n")
                        : Reply("200 OK", std::string(1000, 'x'), "X-TAG:  new \r\n"));
    });
    auto call = Get(server.At("/"));
    // Names are compared without regard to case, and the spaces around the value are gone.
    EXPECT_EQ(call->Header("x-tag"), "new");
    EXPECT_EQ(call->Header("X-None"), "");
    // The limit itself is still allowed: a body of 1000 bytes passes at 1000 and fails at 999.
    EXPECT_EQ(Finish(Http::Send({.url = server.At("/"), .limit = 1000}))->Result(), Outcome::Success);
    EXPECT_EQ(Finish(Http::Send({.url = server.At("/"), .limit = 999}))->Result(), Outcome::ConnectionError);
    EXPECT_EQ(Get(server.At("/far"))->Status(), 302);
    auto followed = Finish(Http::Send({.url = server.At("/far"), .redirects = true}));
    EXPECT_EQ(followed->Status(), 200);
    // After a redirect the headers are those of the last answer; the "old" of the first one is
    // gone.
    EXPECT_EQ(followed->Header("X-Tag"), "new");
}

TEST(Http, EndsOnTimeAndOnRequest) {
    TinyServer server([](Connection& c) {  // a server that answers drop by drop
        c.ReadHead();
        c.Write("HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\n");
        while (c.Write("x")) std::this_thread::sleep_for(20ms);
    });
    auto begin = std::chrono::steady_clock::now();
    // Bytes keep coming every 20 ms, so only a limit on the whole call can end this one.
    auto call = Finish(Http::Send({.url = server.At("/"), .timeout = 0.3}));
    EXPECT_EQ(call->Result(), Outcome::ConnectionError);
    EXPECT_GT(Seconds(begin), 0.25);
    EXPECT_LT(Seconds(begin), 10) << "the whole answer takes twenty seconds";

    auto aborted = Http::Send({.url = server.At("/")});
    EXPECT_FALSE(aborted->Done());
    // The outcome is there as soon as Abort returns, with no waiting.
    aborted->Abort();
    EXPECT_EQ(aborted->Result(), Outcome::ConnectionError);
    Http::Send({.url = server.At("/")});  // dropped at once
}

// Real time passes here: whoever sends something each second is never silent.
TEST(Http, WaitsForWhatComesButNotInSilence) {
    TinyServer server([](Connection& c) {
        // Ten drops, one each half second, take about five seconds. That is longer than the
        // silence limit of 3, but no single gap comes near it. The silent path gets one byte of
        // ten and then nothing.
        const int drops = c.ReadHead().starts_with("GET /slow") ? 10 : 1;
        c.Write("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n");
        for (int i = 0; i < drops; i++, std::this_thread::sleep_for(500ms)) c.Write("x");
        // Keeps the connection open, so that the client's own limit ends the silent call and not a
        // hang-up.
        c.WaitForEnd();
    });
    const auto ask = [&](const char* path) {
        return Http::Send({.url = server.At(path), .timeout = 120, .silence = 3});
    };
    const auto begin = std::chrono::steady_clock::now();
    const auto slow = ask("/slow"), silent = ask("/silent");
    EXPECT_TRUE(Soon([&] { return slow->Done() && silent->Done(); }));
    EXPECT_EQ(slow->Result(), Outcome::Success);
    EXPECT_EQ(silent->Result(), Outcome::ConnectionError);
    // Well below the timeout of 120, so it was the silence that ended the call.
    EXPECT_LT(Seconds(begin), 100);
}

// Who has sent something hears as soon as who has only asked that nobody is there.
TEST(Http, WhatWasSentIsNoAnswer) {
    TinyServer silent([](Connection& c) { c.WaitForEnd(); });
    const auto ask = [&](const char* method, const std::string& body, int silence) {
        return Http::Send(
            {.method = method, .url = silent.At("/"), .body = body, .timeout = 120, .silence = silence});
    };
    // The POST has the shorter limit, 6 against 9. It must run out first, although its 1000 bytes
    // went out in the meantime.
    const auto sent = ask("POST", std::string(1000, 'x'), 6), asked = ask("GET", "", 9);
    EXPECT_TRUE(Soon([&] { return sent->Done() || asked->Done(); }));
    EXPECT_TRUE(sent->Done());
    EXPECT_FALSE(asked->Done());
}

TEST(Http, ManyAtOnce) {
    TinyServer server(Always(Reply("200 OK", "yes")));
    std::vector<Http::CallPtr> calls;
    // All calls are started before the first is waited for, so they really overlap.
    for (int i = 0; i < 200; i++) calls.push_back(Http::Send({.url = server.At("/" + std::to_string(i))}));
    for (auto& call : calls) EXPECT_EQ(Finish(call)->Result(), Outcome::Success) << call->Error();
}

// One address is dialled, another name is sent and checked.
TEST(Http, ChecksTheCertificateOfTheNamedHost) {
    // The server shows a certificate for game.example. The URL carries the name to check, while
    // the dialled address is given apart, so the name need not resolve. Each failing case differs
    // from the good one in a single point.
    auto ask = [&](const std::string& host, bool trusted) {
        TinyServer server(Always(Reply("200 OK", "yes")), "game.example");
        return Finish(Http::Send({.url = "https://" + host + ":" + server.Port() + "/",
                                  .certificate = {"127.0.0.1", trusted ? server.Root() : ""}}))
            ->Result();
    };
    EXPECT_EQ(ask("game.example", true), Outcome::Success);
    EXPECT_EQ(ask("game.example", false), Outcome::ConnectionError) << "nobody vouches for it";
    EXPECT_EQ(ask("other.example", true), Outcome::ConnectionError) << "a certificate for another name";
}

TEST(Http, EscapesQueries) {
    EXPECT_EQ(Http::Escape("a b&ё|~-_."), "a%20b%26%D1%91%7C~-_.");
    // A plus becomes a space, small hex digits count too, and a percent sign without two hex
    // digits after it stays as it is.
    EXPECT_EQ(Http::Unescape("a%20b+%D1%91%7c%"), "a b+ё|%");
    EXPECT_EQ(Http::Unescape("%zz%4"), "%zz%4");
}

TEST(Http, Diagnostics) {
    TinyServer server([](Connection&) {});
    // The handler never says a word: an open connection is enough here.
    EXPECT_TRUE(Http::TimeToConnect("127.0.0.1", std::stoi(server.Port()), 2));
    EXPECT_FALSE(Http::TimeToConnect("127.0.0.1", 1, 2));
    EXPECT_EQ(Http::LookUp("127.0.0.1"), std::vector<std::string>{"127.0.0.1"});
    EXPECT_TRUE(Http::LookUp("no.such.name.invalid").empty());
}

TEST(Http, AProxyIsForTheInternetAlone) {
    // This machine and the private ranges, among them 172.16 to 172.31, link-local fe80 and local
    // fd00.
    for (auto url : {"http://127.0.0.1:5080/api/version", "http://localhost:5080", "http://0.0.0.0:5080",
                     "http://[::1]:5080", "http://192.168.0.10:5080/radio/trassa", "http://10.0.0.7",
                     "https://172.31.4.2:5080", "http://[fe80::1]:5080", "http://[fd00::2]:5080"})
        EXPECT_TRUE(Http::NeedsNoProxy(url)) << url;
    // Near misses: a private address only in the path, a host name that merely begins with 10, and
    // 172.32, just past the end of its range.
    for (auto url : {"http://203.0.113.5:5080", "https://example.org/192.168.0.10", "http://10.example.org",
                     "http://172.32.0.1", "http://[2001:db8::1]:5080"})
        EXPECT_FALSE(Http::NeedsNoProxy(url)) << url;
}
