// VoiceLine: the line over which a fake phone speaks and listens.
//
//     VoiceLine anna(server, annasPhone);
//     anna.Say("packet");
//     EXPECT_EQ(boris.Heard(), Frame(annasPhone.id, 1, "packet"));
#pragma once
#include "fake_phone.h"

// As the relay sends it
inline std::string Frame(int64_t speaker, int number, const std::string& packet) {
    std::string frame(1, '\x02');
    for (int i = 0; i < 4; i++) frame += char(speaker >> (8 * i));
    return frame + char(number) + char(number >> 8) + packet;
}

class VoiceLine {
  public:
    VoiceLine(RunningServer& server, const FakePhone& phone) : server_(server) {
        EXPECT_TRUE(socket_->Connect("ws" + server.Url().substr(4) + "/vws?token=" + phone.Token(), 5, {}));
        listening_ = std::thread([this] {
            while (auto message = socket_->Receive()) {
                std::lock_guard lock(guard_);
                heard_.push_back({message->data, std::chrono::steady_clock::now()});
                more_.notify_one();
            }
        });
    }
    ~VoiceLine() {
        socket_->Cancel();
        listening_.join();
    }

    void Say(const std::string& packet) {
        number_++;
        Send(std::string{'\x02', char(number_), char(number_ >> 8)} + packet);
    }
    void Send(const std::string& bytes, bool binary = true) { socket_->Send(bytes, binary); }
    std::string Heard() { return Next(std::chrono::seconds(20)).data; }  // the next frame; "" when none comes
    // How many frames have come. The server has had the time to pass on what was said before; they are forgotten.
    size_t Passed() {
        server_.PassSecond();
        std::unique_lock lock(guard_);
        more_.wait_for(lock, std::chrono::milliseconds(100), [&] { return !heard_.empty(); });
        return std::exchange(heard_, {}).size();
    }
    bool Silent() { return Passed() == 0; }

    struct Message {
        std::string data;
        std::chrono::steady_clock::time_point at;
    };
    Message Next(std::chrono::milliseconds patience) {
        std::unique_lock lock(guard_);
        if (!more_.wait_for(lock, patience, [&] { return !heard_.empty(); })) return {};
        auto first = heard_.front();
        heard_.erase(heard_.begin());
        return first;
    }

  private:
    RunningServer& server_;
    std::unique_ptr<Engine::Http::Socket> socket_ = Engine::Http::MakeSocket(15);
    std::thread listening_;
    std::mutex guard_;
    std::condition_variable more_;
    std::vector<Message> heard_;
    int number_ = 0;
};
