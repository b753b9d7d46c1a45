// FaultProxy: a bad line between a phone and the server. It loses, cuts, delays and garbles what passes, as
// often as it is told to.
#pragma once
#include <poll.h>

#include <atomic>
#include <set>

#include "Engine/Random.h"
#include "engine/tiny_server.h"

class FaultProxy {
  public:
    explicit FaultProxy(int target) : target_(target), tiny_([this](Connection& phone) { Pass(phone); }) {}
    std::string Port() const { return tiny_.Port(); }

    // Another server answers here from now on.
    void LeadTo(int target) {
        target_ = target;
        CutLiveLines();
    }

    std::atomic<int> faults = 0;  // of a hundred pieces that pass
    std::atomic<int> done = 0;

    // No answer to such a request comes back: "/api/reviews". The server has done what it asks.
    void LoseAnswersTo(const std::string& route) {
        std::lock_guard lock(lock_);
        unanswered_ = route;
    }

    // Answers to such a request wait on the line until the next call, with "" for all of them.
    void HoldAnswersTo(const std::string& route) {
        std::lock_guard lock(lock_);
        held_ = route;
    }
    std::atomic<int> waiting = 0;  // how many it holds now

    // Over a thin line: bytes a second, of each connection. 0 = as many as there are
    std::atomic<int> speed = 0;

    // The server does what such a request asks, and the phone gets what the server has said to another one: a mere yes.
    void AnswerOtherwise(const std::string& route) {
        std::lock_guard lock(lock_);
        forged_ = route;
    }
    std::atomic<int> forgeries = 0;

    // All that phones have said here, as others on their network hear it
    std::string Heard() {
        std::lock_guard lock(lock_);
        return said_;
    }

    ~FaultProxy() { stands = false, HoldAnswersTo(""); }

    // All live lines that pass here now break. New ones come up as before.
    void CutLiveLines() {
        std::lock_guard lock(lock_);
        for (const int phone : live_) shutdown(phone, SHUT_RDWR);
    }

    // Nothing that phones say passes for now; it waits on the line.
    std::atomic<bool> stands = false;

    // Nobody gets an answer any more, and nobody is told: as behind a closed lid. Who connects later is heard again.
    void FallSilent() { silences_++, silent_ = true; }
    void Awake() { silent_ = false; }

  private:
    enum Fault { None, Lose, Cut, LoseTheRest, Delay, Garble, Kinds };

    Fault Choose(bool reply) {
        std::lock_guard lock(lock_);
        if (chance_.Next(100) >= faults) return None;
        done++;
        // What the phone says arrives whole or not at all; its signature does not cover everything.
        return reply ? Fault(1 + chance_.Next(Kinds - 1)) : chance_.Next(2) ? Lose : LoseTheRest;
    }
    size_t Place(size_t size) {
        std::lock_guard lock(lock_);
        return size_t(chance_.Next(int(size)));
    }

    bool Asks(const std::string& request, const std::string& route) {
        std::lock_guard lock(lock_);
        return !route.empty() && request.find(route) != std::string::npos;
    }

    void Remember(const std::string& piece) {
        std::lock_guard lock(lock_);
        said_ += piece;
    }

    void IsLive(int phone, bool live) {
        std::lock_guard lock(lock_);
        live ? void(live_.insert(phone)) : void(live_.erase(phone));
    }

    void Forge(const std::string& asked, std::string& answer) {
        std::lock_guard lock(lock_);
        const bool yes = answer.ends_with(R"({"ok":true,"error":"","same":false})");
        if (yes && answer.starts_with("HTTP")) yes_ = answer;
        if (forged_.empty() || yes_.empty() || asked.find(forged_) == std::string::npos) return;
        answer = yes_;
        forgeries++;
    }

    void HoldBack(const std::string& asked) {
        if (!Asks(asked, held_)) return;
        waiting++;
        while (Asks(asked, held_)) usleep(1000);
        waiting--;
    }

    // False when the line is dead. `deaf`: the next reply gets lost. `asked`: what it answers
    bool PassPiece(int from, int to, bool reply, bool& deaf, std::string& asked) {
        while (!reply && stands) usleep(1000);
        char received[64 << 10];
        const auto size = recv(from, received, sizeof received, 0);
        if (size <= 0 || (reply && deaf)) return false;
        std::string piece(received, size_t(size));
        if (!reply && Asks(piece, unanswered_)) deaf = true;
        if (!reply) Remember(asked = piece);
        if (!reply && piece.starts_with("GET /ws")) IsLive(from, true);
        if (reply) HoldBack(asked);
        if (reply) Forge(asked, piece);
        const auto fault = Choose(reply);
        if (fault == Lose) return false;
        if (fault == Delay) usleep(useconds_t(1000 + Place(30000)));
        if (fault == Garble) piece[Place(piece.size())] ^= char(1 + Place(127));
        if (fault == Cut) piece.resize(Place(piece.size()));
        const bool sent = Send(to, piece);
        // After a garbled length the phone would wait for what never comes.
        return sent && fault != Cut && fault != LoseTheRest && fault != Garble;
    }

    bool Send(int to, std::string_view piece) const {
        constexpr int stepsInASecond = 10;
        while (speed && piece.size() > size_t(speed / stepsInASecond)) {
            const size_t step = size_t(speed / stepsInASecond);
            if (send(to, piece.data(), step, MSG_NOSIGNAL) < 0) return false;
            piece.remove_prefix(step);
            usleep(1'000'000 / stepsInASecond);
        }
        return send(to, piece.data(), piece.size(), MSG_NOSIGNAL) >= 0;
    }

    static void Swallow(Connection& phone, int server) {
        phone.WaitForEnd();
        close(server);
    }

    void Pass(Connection& phone) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        const int target = target_;
        address.sin_port = htons(uint16_t(target));
        const int server = socket(AF_INET, SOCK_STREAM, 0);
        if (connect(server, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0) {
            pollfd ends[] = {{phone.Handle(), POLLIN, 0}, {server, POLLIN, 0}};
            const int begun = silences_;
            std::string asked;
            for (bool alive = true, deaf = false; alive && poll(ends, 2, -1) > 0;) {
                if (silent_ || silences_ != begun)
                    return IsLive(phone.Handle(), false), Swallow(phone, server);
                if (ends[0].revents)
                    alive = target == target_ && PassPiece(ends[0].fd, server, false, deaf, asked);
                if (alive && ends[1].revents) alive = PassPiece(server, ends[0].fd, true, deaf, asked);
            }
            IsLive(phone.Handle(), false);
        }
        close(server);
    }

    std::atomic<int> target_;
    std::atomic<int> silences_ = 0;
    std::atomic<bool> silent_ = false;
    std::mutex lock_;
    std::string unanswered_, held_, said_, forged_, yes_;
    std::set<int> live_;  // of phones
    Engine::Random chance_{5};
    TinyServer tiny_;  // last: it uses all the others
};
