// Line: one wish for a web socket. From its making until End a thread keeps connecting; what is heard is told
// on that thread. A line that ends late can no longer speak for its successor: what its hooks write to
// belongs to it.
#pragma once
#include <atomic>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

#include "Engine/Http.h"
#include "Net/Link/Channels.h"

namespace Net {

struct LineHooks {
    double keepAlive = 20;  // seconds
    // Seconds until a broken line tries again, by chance between the two: a server that is back would else meet
    // all its phones in the same moment.
    float retryFrom = 1, retryTo = 5;
    std::function<void()> up, down;  // connected; the connection was lost, before End
    std::function<void(Engine::Http::Socket::Message)> heard;
    // Runs on a thread of its own while it is connected, for lines that also speak. It must end soon after
    // `down`, or after whoever called End told it so.
    std::function<void(Engine::Http::Socket&)> speak;
};

class Line {
  public:
    Line(Place place, LineHooks hooks);
    ~Line();  // waits for its threads

    void End();  // returns at once
    bool Up() const { return up_; }
    bool Over() const { return over_; }  // its threads have ended

  private:
    void Run();
    bool Open();
    void Talk();
    void Close();

    const Place place_;
    const LineHooks hooks_;
    std::mutex lock_;
    std::condition_variable wake_;
    std::unique_ptr<Engine::Http::Socket> socket_;
    bool ended_ = false;
    std::atomic<bool> up_ = false, over_ = false;
    std::thread thread_;  // last: it uses all the others
};

// Lines that were told to end; their threads take a moment.
class EndingLines {
  public:
    void Add(std::unique_ptr<Line> line);
    void Await() { lines_.clear(); }
    bool Over();  // none of their threads runs any more

  private:
    std::vector<std::unique_ptr<Line>> lines_;
};

Place SocketPlace(const std::string& base, const std::string& path);  // of a web socket of our server

}  // namespace Net
