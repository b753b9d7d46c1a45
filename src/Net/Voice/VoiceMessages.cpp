// Voice messages, as they are fetched from the server and made ready to be heard.
#include <deque>
#include <map>

#include "Core/Voice/VoiceCodec.h"
#include "Core/Voice/VoiceDsp.h"
#include "Engine/Log.h"
#include "Engine/Worker.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Link.h"
#include "Net/Link/Runner.h"
#include "Net/Voice/VoiceNet.h"

using namespace Engine;

namespace VoiceNet {
namespace {

// Counted by arrival, not by use: when a 31st comes in, the one fetched first goes, even if it was
// just asked for.
constexpr size_t MostKept = 30;

using Done = std::function<void(Samples)>;

struct Messages {
    std::map<int64_t, Samples> ready;
    std::deque<int64_t> order;                     // of them, the oldest first
    std::map<int64_t, std::vector<Done>> loading;  // who waits for each
};
Game::OfPlayer<Messages> messages;

// The waiters are taken out before they are called, so one that calls Load again does not alter
// the list being walked. Failure reaches them as null and is not kept: the next Load tries anew.
void Finish(int64_t id, const Samples& samples) {
    auto node = messages->loading.extract(id);
    if (node.empty()) return;
    if (samples) {
        messages->ready[id] = samples;
        messages->order.push_back(id);
    }
    if (messages->order.size() > MostKept) {
        messages->ready.erase(messages->order.front());
        messages->order.pop_front();
    }
    for (auto& done : node.mapped()) Log::Guard("voice message", [&] { done(samples); });
}

Samples Decode(const std::string& bytes) {
    auto samples = VoiceCodec::DecodeMessage(bytes);
    if (!samples) return nullptr;
    VoiceDsp::Loud(*samples);
    return std::make_shared<const std::vector<float>>(std::move(*samples));
}

// A failed request or decoding leaves samples null and still goes to Finish; otherwise the entry
// in loading would stay and later callers would wait for ever.
Task Fetch(int64_t id) {
    const auto same = Game::SameRecord();
    auto call = Http::Send(Net::Dress("GET", "/api/voice/" + std::to_string(id)));
    co_await Until(call);
    Samples samples;
    if (call->Result() == Http::Outcome::Success) {
        auto job = Worker::Start([call] { return Decode(call->Body()); });
        co_await Until(job);
        if (!job.Failed()) samples = job.Take();
    }
    if (same) Finish(id, samples);  // else another player has the phone now
}

}  // namespace

void Load(int64_t id, Done done) {
    if (auto known = messages->ready.find(id); known != messages->ready.end()) return done(known->second);
    // Only the first caller starts a fetch; later ones join the queue. done is queued before the
    // check below, so Finish tells it too when nothing can be sent.
    auto [place, isNew] = messages->loading.try_emplace(id);
    place->second.push_back(std::move(done));
    if (!isNew) return;
    if (!Net::Started()) return Finish(id, nullptr);
    Net::RunTask([id] { return Fetch(id); });
}

}  // namespace VoiceNet
