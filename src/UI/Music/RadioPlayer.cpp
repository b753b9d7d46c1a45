#include "UI/Music/RadioPlayer.h"

#include <algorithm>
#include <cmath>

#include "Engine/App.h"
#include "Engine/AudioStream.h"
#include "Engine/Clock.h"
#include "Engine/Json.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "UI/FirstRun/StudioIntro.h"
#include "UI/Music/MyMusic.h"
#include "UI/Phone.h"
#include "UI/Phone/Music.h"
#include "UI/Voice/VoiceAudio.h"

using namespace Engine;

namespace RadioPlayer {
namespace {

constexpr auto ListKey = "vendaro_radio";
constexpr float ListEvery = 600, ResumeAfter = 3;
constexpr int MostRestarts = 5;  // of a stream within a minute: then it counts as failed

// Addresses of the built-in stations' streams are a setting of the build or the machine, "id address" each on a
// line; a station without one is not shown.
constexpr auto AddressesKey = "radio_streams";

std::vector<NRadioStation> BuiltIn() {
    std::vector<NRadioStation> all = {
        {"europa", "Европа Плюс", "Популярная музыка", "#1E6FD9", {}},
        {"retro", "Ретро FM", "Хиты 70-х, 80-х, 90-х", "#E5247B", {}},
        {"rusradio", "Русское Радио", "Всё будет хорошо", "#C8102E", {}},
        {"dorognoe", "Дорожное радио", "Вместе в пути", "#F5B700", {}},
        {"humor", "Юмор FM", "Самое весёлое радио", "#FFD400", {}},
        {"nashe", "Наше Радио", "Русский рок всегда", "#B5302C", {}},
    };
    for (auto& line : Strings::Split(Prefs::Text(AddressesKey, ""), "\n"))
        for (auto& station : all)
            if (line.starts_with(station.id + " "))
                station.urls.push_back(line.substr(station.id.size() + 1));
    return all;
}

void Refresh() {
    if (Phone::I && Phone::CurrentApp() == AppId::Radio) Phone::I->RefreshNow();
}

// Follows the stream each frame, and lives as long as the program.
class Runner : public Component {
  public:
    static inline Ref<Runner> I;
    Ref<AudioStream> stream;
    size_t url = 0;                // of the station's streams
    float heard = 1;               // 0 while a voice is
    double again = 0;              // when an ended stream is opened anew; 0 = it is not
    std::vector<double> restarts;  // of the last minute

    void OnCreate() override {
        stream = object().Add<AudioStream>();
        App::paused.Add([this] { Background(true); });
        App::resumed.Add([this] { Background(false); });
    }
    void OnUpdate() override {
        if (!resumed_ && Clock::Real() > ResumeAfter && Game::S && Game::S->registered && Net::Ready()) {
            resumed_ = true;
            LoadList();
            Resume();
        }
        // The live line may have outlived a break that was too long for the station.
        if (!std::exchange(ready_, Net::Ready()) && ready_) DialAgain();
        Follow();
        Fade();
    }

    void Open() {
        again = 0;
        if (!Current || Current->urls.empty()) return;
        State = St::Connecting;
        stream->Open(Current->urls[std::min(url, Current->urls.size() - 1)]);
    }
    void Failed() {
        stream->Close();
        if (++url < Current->urls.size()) {
            Note = "Поток не отвечает — пробуем другой…";
            Open();
        } else {
            State = St::Failed;
            Note = "Станция сейчас недоступна. Попробуйте позже или выберите другую.";
        }
        Refresh();
    }
    // The line is back: so may the station be.
    void DialAgain() {
        if (State != St::Failed) return;
        url = 0;
        Note.clear();
        Open();
        Refresh();
    }
    // The next player's record says what he hears, and so does the one that he has on another server.
    void Forget() {
        stream->Close();
        again = 0;
        State = St::Off;
        Note.clear();
        Current.reset();
        resumed_ = false;
        Refresh();
    }

  private:
    void Follow() {
        if (again > 0 && Clock::Now() >= again) Open();
        if (State != St::Connecting && State != St::Playing) return;
        switch (stream->Now()) {
            case AudioStream::State::Playing:
                if (State == St::Playing) return;
                State = St::Playing;
                Note.clear();
                return Refresh();
            case AudioStream::State::Failed:  // who was heard a moment ago has only been cut off
                return restarts.empty() ? Failed() : Ended();
            case AudioStream::State::Ended:
                return Ended();
            default:
                return;
        }
    }
    // A server that accepts and closes would else be dialled without a pause.
    void Ended() {
        const double now = Clock::Now();
        std::erase_if(restarts, [=](double at) { return now - at > 60; });
        restarts.push_back(now);
        if (restarts.size() >= MostRestarts) {
            restarts.clear();
            return Failed();
        }
        stream->Close();
        State = St::Connecting;
        Note = "Переподключаемся…";
        again = now + std::pow(2, restarts.size() - 1);
        Refresh();
    }
    void Fade() {
        if (Clock::Now() >= lookAt_) {
            lookAt_ = Clock::Now() + 1;
            jail_ = JailMusic::Enabled() && App::FindAnywhere<JailMusic>();
        }
        const bool silent = VoiceAudio::Busy() || jail_ || StudioIntro::Playing() || BanMusic::Playing();
        const float step = (silent ? 6 : 1.2f) * Clock::Delta();
        heard += std::clamp((silent ? 0 : 1) - heard, -step, step);
        stream->SetVolume((Game::S ? Clamp01(Game::S->radioVol) : 0.6f) * heard);
    }
    void Resume() {
        if (!Game::S->radioOn || State != St::Off || MyMusic::Playing()) return;
        if (const auto station = Find(Game::S->radioStation)) Play(*station);
    }
    void Background(bool paused) {
        if (paused && State != St::Off) {
            stream->Close();
            State = St::Connecting;
            Note.clear();
            again = 0;
        } else if (!paused && Game::S && Game::S->radioOn && Current) {
            url = 0;
            Open();
        }
    }
    bool resumed_ = false, ready_ = false, jail_ = false;
    double lookAt_ = 0;
};

struct List {
    std::vector<NRadioStation> stations;
    bool loading = false;
    double askedAt = -1;
};
Game::OfPlayer<List> list;  // each server has stations of its own

// Of a reply; without streams a station cannot be heard.
std::vector<NRadioStation> Heard(std::vector<NRadioStation> stations) {
    std::erase_if(stations, [](auto& station) { return station.urls.empty(); });
    return stations;
}

void ReadKept() {
    if (auto kept = Json::Read<NRadioRes>(Prefs::Text(ListKey, "")))
        if (auto stations = Heard(kept->stations); !stations.empty()) list->stations = std::move(stations);
}

}  // namespace

const std::vector<NRadioStation>& Stations() { return list->stations; }

const NRadioStation* Find(const std::string& id) {
    const auto found = std::ranges::find(Stations(), id, &NRadioStation::id);
    return found == Stations().end() ? nullptr : &*found;
}

void LoadList(bool force) {
    if (list->stations.empty()) {
        list->stations = BuiltIn();
        ReadKept();
    }
    if (list->loading || !Net::Ready()) return;
    if (!force && list->askedAt > 0 && Clock::Now() - list->askedAt < ListEvery) return;
    list->loading = true;
    list->askedAt = Clock::Now();
    Net::Get<NRadioRes>("/api/radio", [](auto reply) {
        list->loading = false;
        if (!reply->ok || Heard(reply->stations).empty()) return;
        list->stations = Heard(reply->stations);
        Prefs::Set(ListKey, Json::Write(*reply));
        Prefs::SaveSoon();
        if (const auto now = Current ? Find(Current->id) : nullptr) Current = *now;
        Refresh();
    });
}

void Play(const NRadioStation& station) {
    if (station.urls.empty() || !Runner::I) return;
    Current = NRadioStation(station);
    Note.clear();
    Runner::I->url = 0;
    Runner::I->restarts.clear();
    Game::S->radioOn = true;
    Game::S->radioStation = Current->id;
    Runner::I->Open();
    Refresh();
}

void Toggle(const NRadioStation& station) {
    Current && Current->id == station.id&& State != St::Off ? Stop() : Play(station);
}

void Stop() {
    if (Runner::I) {
        Runner::I->stream->Close();
        Runner::I->again = 0;
    }
    State = St::Off;
    Note.clear();
    if (Game::S) Game::S->radioOn = false;
    Refresh();
}

bool Muted() { return State == St::Playing && Runner::I && Runner::I->heard < 0.05f; }

void Install() {
    if (Runner::I) return;
    Runner::I = Object::Create("Radio")->Add<Runner>();
    Net::On("_up", [](auto&) {
        if (Runner::I) Runner::I->DialAgain();
    });
    for (auto* gone : {&Net::PlayerLeft, &Net::Begun})
        gone->Add([] {
            if (Runner::I) Runner::I->Forget();
        });
}

}  // namespace RadioPlayer
