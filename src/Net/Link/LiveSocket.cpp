/*
 * Keeps at most one line to the server and carries its messages to the main thread. The line's
 * hooks read them into events and put them into letters, and Pump takes them out and handles them
 * in order. Each line has its own letters, held by its hooks too, so one that ends late writes
 * where nobody reads. StopWs saves what has already arrived.
 */
#include "Net/Link/LiveSocket.h"

#include <deque>
#include <mutex>

#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Net/Link/Events.h"
#include "Net/Link/Line.h"
#include "Net/Link/Session.h"
#include "Net/Link/Versions.h"

using namespace Engine;

namespace Net {
namespace {

constexpr int MostPerFrame = 20;
constexpr double Lasting = 45;  // seconds; one that brings nothing is given up before (LineHooks::keepAlive)

struct Heard {
    NEvt event;
    bool doubtful = false;
};
std::deque<Heard> inbound;  // of lines that have ended

// What a line has to tell, from its thread to the main one
class Letters {
  public:
    void Add(Heard heard) {
        std::lock_guard lock(lock_);
        waiting_.push_back(std::move(heard));
    }
    std::deque<Heard> Take() {
        std::lock_guard lock(lock_);
        return std::exchange(waiting_, {});
    }

  private:
    std::mutex lock_;
    std::deque<Heard> waiting_;
};

std::unique_ptr<Line> line;
std::shared_ptr<Letters> letters;  // of the line
EndingLines ending;
double upSince = 0;
bool broken = false;  // one was, since the program has started

std::optional<Heard> NextEvent() {
    // Letters are taken only when inbound is empty, so what an ended line left is handled before
    // anything from its successor.
    if (inbound.empty() && letters) inbound = letters->Take();
    if (inbound.empty()) return {};
    auto event = std::move(inbound.front());
    inbound.pop_front();
    return event;
}

}  // namespace

void StartWs() {
    StopWs();
    const auto base = Url();
    letters = std::make_shared<Letters>();
    LineHooks hooks;
    hooks.up = [to = letters] { to->Add({{.type = "_up"}}); };
    hooks.down = [to = letters] { to->Add({{.type = "_down"}}); };
    hooks.heard = [to = letters, doubtful = !Trusted(base)](auto message) {
        if (auto event = Json::Read<NEvt>(message.data)) to->Add({std::move(*event), doubtful});
    };
    line = std::make_unique<Line>(SocketPlace(base, "/ws?token=" + Token() + "&v=" + Http::Escape(Version)),
                                  std::move(hooks));
}

void StopWs() {
    if (!line) return;
    ending.Add(std::move(line));
    // Appended at the back: inbound may still hold earlier events that Pump had no room for in its
    // frame.
    for (auto& event : letters->Take()) inbound.push_back(std::move(event));
    letters = nullptr;  // what comes now is heard by nobody
}

void EndWs() {
    StopWs();
    ending.Await();
}

// Reaches inbound only, not the letters of a running line; after StopWs both are covered.
void DropEvents() { inbound.clear(); }

bool WsWanted() { return line != nullptr; }
bool Realtime() { return line && line->Up(); }
// With upSince at 100 this turns true just after 145.
bool Reliable() { return Realtime() && Clock::Real() - upSince > Lasting; }
// On a first connection broken is still false, so being connected is enough; after a loss the new
// line must also have lasted.
bool MayHaveMissed() { return !Realtime() || (broken && !Reliable()); }

void Pump() {
    for (int i = 0; i < MostPerFrame; i++) {
        const auto heard = NextEvent();
        if (!heard) return;
        if (heard->event.type == "_up") upSince = Clock::Real();
        if (heard->event.type == "_down") broken = true;
        Log::Guard("live event", [&] { Handle(heard->event, heard->doubtful); });
    }
}

}  // namespace Net
