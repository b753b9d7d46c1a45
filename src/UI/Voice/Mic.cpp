/*
 * Wraps the one microphone of the device: asks for permission, opens and closes it, and turns what
 * it hears into the codec's rate. Start comes first, then Read in each frame once Ready. The
 * resampler and the buffer are shared by all callers, so there can be only one reader.
 */
#include "UI/Voice/Mic.h"

#include "Core/Voice/VoiceCodec.h"
#include "Engine/Microphone.h"
#include "UI/Phone.h"

using namespace Engine;

namespace Mic {
namespace {

constexpr int WantedRate = 48000;
VoiceCodec::Resampler resampler;
std::vector<float> heard;

}  // namespace

void WithPermission(std::function<void()> granted) {
    using Microphone::Permission;
    Microphone::Ask([granted = std::move(granted)](Permission permission) {
        if (permission == Permission::Granted) return granted();
        if (!Phone::I) return;
        Phone::I->Toast(
            permission == Permission::Denied
                ? "Нет доступа к микрофону — разрешите его игре в настройках телефона"
                : "Микрофон запрещён — включите его в настройках телефона: Приложения → Вендаро → "
                  "Разрешения",
            true);
    });
}

void Start() {
    if (On()) return;
    // A fresh resampler, so that nothing left from the last session runs into this one.
    resampler = {};
    Microphone::Open(WantedRate);
}

void Stop() { Microphone::Close(); }

// Missing and Busy count as on too. After such trouble Stop has to come before Start, which
// otherwise returns at once.
bool On() { return Microphone::Now() != Microphone::State::Closed; }
bool Ready() { return Microphone::Now() == Microphone::State::Open; }

const char* Trouble() {
    switch (Microphone::Now()) {
        case Microphone::State::Missing:
            return "Микрофон не найден";
        case Microphone::State::Busy:
            return "Микрофон занят другим приложением";
        default:
            return nullptr;
    }
}

void Read(std::vector<float>& to) {
    heard.clear();
    Microphone::Take(heard);
    // The rate is asked for at each read, as the device need not grant WantedRate.
    resampler.Add(heard, Microphone::Rate(), to);
}

}  // namespace Mic
