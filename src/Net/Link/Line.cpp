/*
 * Keeps one web socket going on a thread that starts in the constructor: open, connect, talk,
 * close, pause, and again. End, called from outside, shares ended_ and socket_ with that thread
 * under lock_ and cuts a pause short. EndingLines holds ended lines until their threads are over,
 * so nobody has to wait in the destructor's join.
 */
#include "Net/Link/Line.h"

#include "Engine/Random.h"

using namespace Engine;

namespace Net {

Line::Line(Place place, LineHooks hooks)
    : place_(std::move(place)), hooks_(std::move(hooks)), thread_([this] { Run(); }) {}

Line::~Line() {
    End();
    thread_.join();
}

void Line::End() {
    std::lock_guard lock(lock_);
    ended_ = true;
    up_ = false;
    // Under the lock, as Close takes the socket away under the same one: it can't be destroyed in
    // the middle of Cancel.
    if (socket_) socket_->Cancel();
    wake_.notify_all();
}

void Line::Run() {
    constexpr double connectWithin = 15;
    while (Open()) {
        if (socket_->Connect(place_.url, connectWithin, place_.certificate)) Talk();
        Close();
        const std::chrono::duration<float> pause(Random().Range(hooks_.retryFrom, hooks_.retryTo));
        std::unique_lock lock(lock_);
        if (wake_.wait_for(lock, pause, [this] { return ended_; })) break;
    }
    over_ = true;
}

bool Line::Open() {
    std::lock_guard lock(lock_);
    if (!ended_) socket_ = Http::MakeSocket(hooks_.keepAlive);
    return !ended_;
}

void Line::Close() {
    std::unique_ptr<Http::Socket> gone;  // its end takes a moment, without the lock
    std::lock_guard lock(lock_);
    gone = std::move(socket_);
}

void Line::Talk() {
    {
        std::lock_guard lock(lock_);
        // End may have come during Connect; going on would set up_ after End had cleared it.
        if (ended_) return;
        up_ = true;
    }
    if (hooks_.up) hooks_.up();
    std::thread speaker;
    if (hooks_.speak) speaker = std::thread([this] { hooks_.speak(*socket_); });
    while (auto message = socket_->Receive()) hooks_.heard(std::move(*message));
    bool lost;
    {
        std::lock_guard lock(lock_);
        lost = !ended_;
        up_ = false;
    }
    // Before the join, since speak may need this call to learn that it must end.
    if (lost && hooks_.down) hooks_.down();
    if (speaker.joinable()) speaker.join();
}

void EndingLines::Add(std::unique_ptr<Line> line) {
    Over();
    line->End();
    lines_.push_back(std::move(line));
}

bool EndingLines::Over() {
    // Destroying a line joins its thread, so only those whose Run has finished go.
    std::erase_if(lines_, [](auto& old) { return old->Over(); });
    return lines_.empty();
}

Place SocketPlace(const std::string& base, const std::string& path) {
    auto place = Dial(base, path);
    if (place.url.starts_with("http")) place.url.replace(0, 4, "ws");  // and "https" becomes "wss"
    return place;
}

}  // namespace Net
