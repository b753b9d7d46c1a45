#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>

#include "Core/Voice/VoiceReceiver.h"
#include "Engine/Clock.h"
#include "Net/Link/Line.h"
#include "Net/Link/Session.h"
#include "Net/Voice/VoiceNet.h"
#include "Net/Wire/WireCalls.h"

using namespace Engine;

namespace VoiceNet {
namespace {

constexpr float KeepFor = 6;  // seconds that the line stays open when nobody needs it
constexpr float PingEvery = 2;
constexpr float JailWishLasts = 0.5f;
constexpr size_t MostWaiting = 30;  // frames: later ones are worth more
// Bytes, a second of speech. The machine itself would keep half a minute of it for a line that is too thin, and the
// others would hear the player later and later.
constexpr size_t MostOnTheWay = 4096;
constexpr auto LookAgain = std::chrono::milliseconds(20);

struct Message {
    std::string data;
    bool voice = false;
};

// What waits to be said on the present connection
class Outbox {
  public:
    void Open() {
        std::lock_guard guard(lock_);
        open_ = !ended_;
        connections++;
    }
    void Close() {  // old speech is of no use to the next connection, and it knows nothing of the jail yet
        std::lock_guard guard(lock_);
        open_ = false;
        waiting_.clear();
        wake_.notify_all();
    }
    void End() {  // the line may connect in this very moment: nobody would close the outbox after that
        {
            std::lock_guard guard(lock_);
            ended_ = true;
        }
        Close();
    }
    int32_t Add(Message message) {  // the number of the connection that takes it; 0 = there is none
        std::lock_guard guard(lock_);
        if (!open_) return 0;
        if (message.voice && waiting_.size() > MostWaiting) {
            auto oldest = std::ranges::find(waiting_, true, &Message::voice);
            if (oldest != waiting_.end()) waiting_.erase(oldest);
        }
        waiting_.push_back(std::move(message));
        wake_.notify_all();
        return connections;
    }
    // On a thread of its own, until the connection ends
    void SendThrough(Http::Socket& socket) {
        std::unique_lock lock(lock_);
        while (true) {
            wake_.wait(lock, [this] { return !open_ || !waiting_.empty(); });
            if (!open_) return;
            lock.unlock();
            const bool full = socket.OnTheWay() > MostOnTheWay;
            lock.lock();
            if (full) wake_.wait_for(lock, LookAgain, [this] { return !open_; });
            if (full || !open_) continue;
            const auto message = std::move(waiting_.front());
            waiting_.pop_front();
            lock.unlock();
            socket.Send(message.data, message.voice);
            lock.lock();
        }
    }
    std::atomic<int32_t> connections = 0;  // so far

  private:
    std::mutex lock_;
    std::condition_variable wake_;
    std::deque<Message> waiting_;
    bool open_ = false, ended_ = false;
};

std::unique_ptr<Net::Line> line;
std::shared_ptr<Outbox> outbox;  // of the line
Net::EndingLines ending;
std::string dialled;  // address and token of the line

float idleFor = 0, pingIn = 0;
uint16_t number = 0;  // of the last frame sent; never begins anew
float jailAt = -99;
int32_t jailToldOn = 0;  // the connection that knows that the cell is listened to; 0 = none

std::string Wanted() { return Net::Url() + " " + Net::Token(); }

void Stop() {
    if (!line) return;
    ending.Add(std::move(line));
    outbox->End();
    outbox = nullptr;
    jailToldOn = 0;
}

void Start() {
    Stop();
    dialled = Wanted();
    outbox = std::make_shared<Outbox>();
    auto receiver = std::make_shared<std::unique_ptr<VoiceReceiver>>();  // a new one for each connection
    Net::LineHooks hooks{.keepAlive = 15, .retryFrom = 1.5, .retryTo = 1.5};
    hooks.up = [=, box = outbox] {
        *receiver = std::make_unique<VoiceReceiver>(Voices());
        box->Open();
    };
    hooks.down = [box = outbox] { box->Close(); };
    hooks.heard = [=](auto message) {
        if (message.binary) (*receiver)->Hear(message.data);
    };
    hooks.speak = [box = outbox](auto& socket) { box->SendThrough(socket); };
    line = std::make_unique<Net::Line>(Net::SocketPlace(Net::Url(), "/vws?token=" + Net::Token()),
                                       std::move(hooks));
}

// After a new login or on another channel it would dial in vain for ever; a line that works is left alone.
void Keep(float dt, bool needed) {
    idleFor = needed ? 0 : idleFor + dt;
    if (needed && (!line || (!line->Up() && dialled != Wanted()))) Start();
    if (idleFor > KeepFor) Stop();
    ending.Over();
}

int32_t Say(const std::string& text) { return outbox->Add({text}); }

void TellJail() {
    if (WantJail() == JailOn()) return;
    const int32_t told = Say(WantJail() ? "jail:1" : "jail:0");
    jailToldOn = WantJail() ? told : 0;
}

}  // namespace

VoiceMixer& Voices() {
    static VoiceMixer mixer;
    return mixer;
}

void Tick(float dt, bool inCall) {
    Keep(dt, Net::Ready() && (WantJail() || inCall));
    pingIn -= dt;
    if (!Up()) return;
    TellJail();
    if (pingIn > 0) return;
    pingIn = PingEvery;
    Say("ping");
}

bool Up() { return line && line->Up(); }

void SendPacket(std::string_view packet) {
    if (packet.empty() || !Up()) return;
    number++;
    std::string frame{VoiceFrameMark, static_cast<char>(number), static_cast<char>(number >> 8)};
    frame += packet;
    outbox->Add({std::move(frame), true});
}

void End() {
    Stop();
    ending.Await();
}
bool Quiet() { return !line && ending.Over(); }

void ListenJail() { jailAt = Clock::Real(); }
bool WantJail() { return Clock::Real() - jailAt < JailWishLasts; }
bool JailOn() { return Up() && jailToldOn > 0 && jailToldOn == outbox->connections; }

}  // namespace VoiceNet
