#include "Net/Link/LiveSocket.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "Engine/Http.h"
#include "Engine/Log.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "Net/Link/Versions.h"

using namespace Engine;

namespace Net {
namespace {

constexpr int MostPerFrame = 20;
constexpr double KeepAlive = 20, ConnectWithin = 15;
constexpr std::chrono::seconds RetryAfter{5};

struct Heard {
    NEvt event;
    bool inTheOpen = false;
};
std::deque<Heard> inbound;  // of lines that have ended

// One wish for a connection, from StartWs to StopWs, with a thread of its own that keeps connecting. What it
// has to tell lies in it, not in the open: one that ends late can no longer speak for its successor.
class Line {
  public:
    Line(Place place, bool inTheOpen)
        : place_(std::move(place)), inTheOpen_(inTheOpen), thread_([this] { Run(); }) {}
    ~Line() {
        End();
        thread_.join();
    }

    void End() {
        std::lock_guard lock(lock_);
        ended_ = true;
        up_ = false;
        if (socket_) socket_->Cancel();
        wake_.notify_all();
    }
    bool Up() const { return up_; }
    bool Over() const { return over_; }

    std::deque<Heard> Take() {
        std::lock_guard lock(lock_);
        return std::exchange(events_, {});
    }

  private:
    void Run() {
        while (Open()) {
            Listen();
            Close();
            std::unique_lock lock(lock_);
            if (wake_.wait_for(lock, RetryAfter, [this] { return ended_; })) break;
        }
        over_ = true;
    }

    bool Open() {
        std::lock_guard lock(lock_);
        if (!ended_) socket_ = Http::MakeSocket(KeepAlive);
        return !ended_;
    }

    void Listen() {
        if (!socket_->Connect(place_.url, ConnectWithin, place_.certificate)) return;
        Tell("_up", true);
        while (auto message = socket_->Receive())
            if (auto event = Json::Read<NEvt>(message->data)) Add(std::move(*event));
    }

    void Close() {
        std::unique_ptr<Http::Socket> gone;
        {
            std::lock_guard lock(lock_);
            gone = std::move(socket_);
        }
        if (up_) Tell("_down", false);
    }

    void Add(NEvt event) {
        std::lock_guard lock(lock_);
        if (!ended_) events_.push_back({std::move(event), inTheOpen_});
    }
    void Tell(const char* type, bool up) {
        NEvt event;
        event.type = type;
        std::lock_guard lock(lock_);
        if (ended_) return;
        up_ = up;
        events_.push_back({std::move(event)});
    }

    const Place place_;
    const bool inTheOpen_;
    std::mutex lock_;
    std::condition_variable wake_;
    std::unique_ptr<Http::Socket> socket_;
    std::deque<Heard> events_;
    bool ended_ = false;
    std::atomic<bool> up_ = false, over_ = false;
    std::thread thread_;  // last: it uses all the others
};

std::unique_ptr<Line> line;
std::vector<std::unique_ptr<Line>> ending;  // told to end; their threads take a moment

std::string SocketUrl(const std::string& url) {
    return url.starts_with("https://")  ? "wss" + url.substr(5)
           : url.starts_with("http://") ? "ws" + url.substr(4)
                                        : url;
}

std::optional<Heard> NextEvent() {
    if (inbound.empty() && line) inbound = line->Take();
    if (inbound.empty()) return {};
    auto event = std::move(inbound.front());
    inbound.pop_front();
    return event;
}

}  // namespace

void StartWs() {
    StopWs();
    const auto base = Url();
    auto place = Dial(base, "/ws?token=" + Token() + "&v=" + Http::Escape(Version));
    place.url = SocketUrl(place.url);
    line = std::make_unique<Line>(std::move(place), InTheOpen(base));
}

void StopWs() {
    std::erase_if(ending, [](auto& old) { return old->Over(); });
    if (!line) return;
    line->End();
    for (auto& event : line->Take()) inbound.push_back(std::move(event));
    ending.push_back(std::move(line));
}

void EndWs() {
    StopWs();
    ending.clear();
}

void DropEvents() { inbound.clear(); }

bool WsWanted() { return line != nullptr; }
bool Realtime() { return line && line->Up(); }

void Pump() {
    for (int i = 0; i < MostPerFrame; i++) {
        const auto heard = NextEvent();
        if (!heard) return;
        Log::Guard("live event", [&] { Handle(heard->event, heard->inTheOpen); });
    }
}

}  // namespace Net
