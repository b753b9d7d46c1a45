/*
 * Plays the player's own sound files from a folder, with an index beside them, and brings new ones
 * in through the system's picker. The functions at the end only set the wish, in Current and
 * Paused, or start an opening; Runner carries it out frame by frame, with fades. Files are opened
 * and copied by workers, while the library is changed here, between their results. The library is
 * loaded at its first use, and changes to the list are followed by Save.
 */
#include "UI/Music/MyMusic.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <optional>

#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Object.h"
#include "Engine/Picker.h"
#include "Engine/Prefs.h"
#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Engine/Task.h"
#include "Engine/Worker.h"
#include "UI/Music/RadioPlayer.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Voice/VoiceAudio.h"

using namespace Engine;

struct MLibrary {
    std::vector<MTrack> tracks;
    FIELDS(tracks)
};

namespace MyMusic {
namespace {

// Empty until the first use, and again after Forget.
std::optional<MLibrary> library;

std::string Folder() { return Files::Home() + "/mymusic"; }
std::string Index() { return Folder() + "/index.json"; }

std::string Ending(const std::string& file) {
    const auto dot = file.rfind('.');
    return dot == std::string::npos ? "" : Strings::Lower(file.substr(dot));
}
bool Supported(const std::string& ending) { return ending == ".mp3" || ending == ".ogg" || ending == ".wav"; }

// An index that cannot be read is set aside: the music is still there, only its names are gone.
MLibrary Found() {
    MLibrary all;
    for (auto& file : Files::List(Folder())) {
        const auto ending = Ending(file);
        // Kept files are named by their id, so that 420.mp3 gives back the id 420; a file with any
        // other kind of name is passed over.
        const auto id = Strings::ToInt(file.substr(0, file.size() - ending.size()));
        if (Supported(ending) && id) all.tracks.push_back({.id = *id, .title = "Трек", .file = file});
    }
    return all;
}

MLibrary& Library() {
    if (library) return *library;
    const auto text = Files::Read(Index());
    library = text ? Json::Read<MLibrary>(*text) : std::nullopt;
    if (!library) {
        // Moved out of the way, or the next Save would write over it. With no index at all there
        // is nothing to move.
        if (text) Files::Rename(Index(), Index() + ".broken");
        library = Found();
    }
    // Tracks whose file is gone leave the list in memory; the index on disk follows with the next
    // Save.
    std::erase_if(library->tracks, [](auto& track) { return !Files::Exists(Folder() + "/" + track.file); });
    return *library;
}

void Save() {
    Files::MakeFolder(Folder());
    if (!Files::WriteSafely(Index(), Json::Write(Library())))
        Log::Warning("[MyMusic] the list of tracks could not be written");
}

// Text that is no number counts as 0.
float Volume() { return Clamp01(std::strtof(Prefs::Text("mymusic_vol", "0.9").c_str(), nullptr)); }

struct Opened {
    ClipPtr clip;
    std::string error;
};

// Owns the sound and follows it each frame.
class Runner : public Component {
  public:
    static inline Ref<Runner> I;
    Ref<AudioSource> source;
    bool begun = false;  // what it plays, or has played to its end

    void OnCreate() override {
        source = object().Add<AudioSource>();
        source->SetVolume(0);
    }
    // The old clip stays until the new one is ready. A second choice replaces the job, so that
    // only the last one chosen is ever taken.
    void Open(const MTrack& track) {
        Loading = true;
        // The worker gets its own copy of the path, since the list may change while it works.
        opening_ = Worker::Start([file = Folder() + "/" + track.file] {
            Opened opened;
            opened.clip = AudioClip::Open(file, &opened.error);
            return opened;
        });
        openingId_ = track.id;
    }
    void Unload() {
        opening_.reset();
        Loading = false;
        source->Stop();
        source->clip = nullptr;
        begun = false;
    }
    void Rewind() {
        source->Stop();
        source->SetPosition(0);
        begun = false;
    }

    void OnUpdate() override {
        if (opening_ && opening_->Done()) Take(opening_->Take());
        if (!source->clip) return;
        // At 3 a second a fade from 0.9 to silence takes 0.3 s.
        const float target = Paused ? 0 : Volume() * VoiceAudio::MusicDuck(), step = 3 * Clock::Delta();
        volume_ += std::clamp(target - volume_, -step, step);
        source->SetVolume(volume_);
        if (Paused) {
            // The source is paused only once it has faded out, so that the sound is not cut off.
            if (source->Playing() && volume_ <= 0.001f) source->Pause();
            return;
        }
        if (RadioPlayer::State == RadioPlayer::St::Playing) {  // it has taken over
            Paused = true;
            return;
        }
        if (opening_) return;  // another track has been chosen
        // This has to come before the questions below: a source that is still paused could pass
        // for one that has ended.
        source->Resume();
        // A silent source means two things, and begun tells them apart: if set, the track has
        // ended; if not, it has yet to be started. The return above matters here too: while the
        // next track is opening, the ended one would call Next again in each frame.
        if (!source->Playing() && begun) return Next(true);  // half a file ends before its length
        if (!source->Playing()) source->Play();              // from its beginning, or where he has put it
        begun = true;
    }

  private:
    void Take(Opened opened) {
        opening_.reset();
        Loading = false;
        auto& tracks = Library().tracks;
        const auto track = std::ranges::find(tracks, openingId_, &MTrack::id);
        if (track == tracks.end()) return;
        if (!opened.clip || opened.clip->Length() <= 0) {
            Unload();  // the old track must not go on under the new one's name
            Paused = true;
            if (!opened.error.empty()) Log::Warning("[MyMusic] " + track->file + ": " + opened.error);
            return Phone::I->Toast("Не удалось открыть трек: файл повреждён", true);
        }
        source->Stop();
        source->clip = std::move(opened.clip);
        const auto length = static_cast<float>(source->clip->Length());
        // Described does not fill in the length, so it is learnt here. Differences up to half a
        // second are not worth writing the index again.
        if (std::abs(track->len - length) > 0.5f) {
            track->len = length;
            Save();
        }
        Rewind();
    }

    std::optional<Job<Opened>> opening_;
    int64_t openingId_ = 0;
    float volume_ = 0;
};

Runner& Player() {
    if (!Runner::I) Runner::I = Object::Create("MyMusic")->Add<Runner>();
    return *Runner::I;
}

// New tracks -----------------------------------------------------------------------------------------------

// What a file will be in the library; nothing is copied yet.
MTrack Described(const std::string& source, const std::string& name) {
    MTrack track;
    // The last digit comes from the number of tracks, so that two files kept within the same
    // millisecond still differ: with 12 tracks, 1000 ms gives 10002.
    track.id = Clock::UtcMs() * 10 + static_cast<int64_t>(Library().tracks.size() % 10);
    track.file = std::to_string(track.id) + Ending(source);
    // Without a name the last part of the path serves: /a/Night_road.mp3 becomes "Night road".
    auto title = name.empty() ? source.substr(source.rfind('/') + 1) : name;
    if (!Ending(title).empty()) title.resize(title.rfind('.'));
    track.title = Strings::Trim(Strings::Replace(title, "_", " "));
    if (track.title.empty()) track.title = "Трек";
    track.added = Clock::Utc();
    return track;
}

bool Keep(const MTrack& track, bool copied) {
    if (copied) {
        Library().tracks.push_back(track);
        Save();
    } else {
        Log::Warning("[MyMusic] import: " + track.title + " could not be copied");
    }
    return copied;
}

// Choosing files --------------------------------------------------------------------------------------------

struct Copied {
    int done = 0, unsupported = 0;
};
void Tell(const Copied& copied) {
    if (copied.done == 0) return Phone::I->Toast("Не удалось добавить — нужен MP3, OGG или WAV", true);
    Phone::I->Toast("Добавлено треков: " + std::to_string(copied.done) +
                    (copied.unsupported == 0 ? ""
                                             : " · " + std::to_string(copied.unsupported) +
                                                   " не поддерживаются (нужен MP3, OGG или WAV)"));
}

// Waits up to 15 minutes for a file named done or cancel in the folder. After done, list.txt holds
// a line for each chosen file: its path and, after a tab, its name if there is one. The arguments
// are copies, because the task lives on after Pick has returned.
Task WaitPick(std::string folder, std::function<void()> done) {
    constexpr double patience = 900;
    const double until = Clock::Now() + patience;
    while (!Files::Exists(folder + "/done") && !Files::Exists(folder + "/cancel") && Clock::Now() < until)
        co_await Seconds(0.1);
    const bool chosen = Files::Exists(folder + "/done");
    Files::MakeFolder(Folder());
    Copied copied;
    if (chosen)
        for (auto& line : Strings::Split(Files::Read(folder + "/list.txt").value_or(""), "\n")) {
            const auto parts = Strings::Split(line, "\t");
            if (parts[0].empty()) continue;
            const auto track = Described(parts[0], parts.size() > 1 ? parts[1] : "");
            auto job = Worker::Start([from = parts[0], to = Folder() + "/" + track.file] {
                return Supported(Ending(from)) && Files::Copy(from, to);
            });
            // One file after another, so that Described counts the track kept before it when it
            // makes the next id.
            co_await Until(job);
            (Keep(track, !job.Failed() && job.Take()) ? copied.done : copied.unsupported)++;
        }
    Files::RemoveFolder(folder);
    // Not earlier: a new Pick empties this same folder, from which files may still be copied.
    Busy = false;
    if (!Phone::I) co_return;
    if (!chosen) {  // the app's button is there again
        if (Phone::CurrentApp() == AppId::MyMusic) Phone::I->RefreshNow();
        co_return;
    }
    Tell(copied);
    if (done) done();
}

}  // namespace

const std::vector<MTrack>& Tracks() { return Library().tracks; }
// Points into the list, so it must not be held while tracks are added or removed. Null when
// nothing is chosen.
const MTrack* Now() {
    return Current >= 0 && Current < std::ssize(Tracks()) ? &Tracks()[static_cast<size_t>(Current)] : nullptr;
}
// Whether he wants to hear it and a clip is there; Sounds asks whether the source is really
// running.
bool Playing() { return Runner::I && Runner::I->source->clip && !Paused && Current >= 0; }
bool Sounds() { return Playing() && Runner::I->source->Playing(); }
double Position() { return Runner::I && Runner::I->source->clip ? Runner::I->source->Position() : 0; }
double Length() {
    if (Runner::I && Runner::I->source->clip) return Runner::I->source->clip->Length();
    return Now() ? static_cast<double>(Now()->len) : 0;
}

void Play(int32_t index) {
    if (index < 0 || index >= std::ssize(Tracks())) return;
    // The radio has to go first, or Runner would see it playing and pause the track at once.
    if (RadioPlayer::State != RadioPlayer::St::Off) RadioPlayer::Stop();
    Current = index;
    Paused = false;
    Player().Open(*Now());
}

void Toggle() {
    if (!Now()) {
        if (Tracks().empty()) return;
        return Play(Shuffle ? Random::Shared().Next(static_cast<int32_t>(Tracks().size())) : 0);
    }
    if (Paused && RadioPlayer::State != RadioPlayer::St::Off) RadioPlayer::Stop();
    if (Paused && !Player().source->clip && !Loading) return Play(Current);  // it could not be opened before
    // While a track is still opening this only changes the wish, which Runner follows once the
    // clip is there.
    Paused = !Paused;
}

// byItself means that a track has ended. Then Repeat 2 plays it again, and 0 stops after the last
// one, rewound and paused; otherwise the list goes round, as it does when he presses the button.
void Next(bool byItself) {
    const auto count = static_cast<int32_t>(Tracks().size());
    if (count == 0) return;
    if (byItself && Repeat == 2 && Now()) return Play(Current);
    int32_t next = Current + 1;
    // With a single track the loop below could not find another and would not end.
    if (Shuffle && count > 1) {
        do next = Random::Shared().Next(count);
        while (next == Current);
    } else if (next >= count) {
        if (byItself && Repeat == 0) {
            Paused = true;
            return Player().Rewind();
        }
        next = 0;
    }
    Play(next);
}

void Prev() {
    // After the first three seconds it goes back to the beginning of this track, before that to
    // the track in front; from the first it goes to the last.
    if (Position() > 3) return Seek(0);
    if (!Tracks().empty()) Play(Current < 1 ? static_cast<int32_t>(Tracks().size()) - 1 : Current - 1);
}

void Seek(float share) {
    if (!Runner::I || !Runner::I->source->clip) return;
    // Kept just short of the end, so that dragging to the edge does not ask for a place past the
    // sound.
    const double to = static_cast<double>(std::clamp(share, 0.0f, 0.999f)) * Length();
    Runner::I->source->SetPosition(to);
    // If the source is silent now, it must be started from the new place and not be taken for
    // ended.
    Runner::I->begun = Runner::I->source->Playing();
}

void Stop() {
    Current = -1;
    Paused = false;
    if (Runner::I) Runner::I->Unload();
}

void Remove(int64_t id) {
    auto& tracks = Library().tracks;
    const auto track = std::ranges::find(tracks, id, &MTrack::id);
    if (track == tracks.end()) return;
    const auto index = static_cast<int32_t>(track - tracks.begin());
    // Done before the track is erased, so that Current still names the same track afterwards: with
    // 4 playing, removing 1 makes it 3. Stop also lets go of the clip before its file is removed.
    if (index == Current)
        Stop();
    else if (index < Current)
        Current--;
    Files::Remove(Folder() + "/" + track->file);
    tracks.erase(track);
    Save();
}

void Pick(std::function<void()> done) {
    if (Busy) return;
    const auto folder = Files::Cache() + "/picked_music";
    // A done left from the last time would end the new wait at once.
    Files::RemoveFolder(folder);
    Files::MakeFolder(folder);
    if (!Picker::Music(folder)) return Phone::I->Toast("Файлы недоступны: нет программы для выбора", true);
    // Set only when the picker has opened, as WaitPick is what sets it back.
    Busy = true;
    // The task runs on the player's object, not on the page that asked.
    Player().object().Run([folder, done] { return WaitPick(folder, done); });
}

void Install() {
    PhoneHooks::PauseOwnMusic = [] {
        if (Now()) Paused = true;
    };
}

void Forget() {
    // Stopped first, because Current is a place in the list that is about to go.
    Stop();
    library.reset();
}

}  // namespace MyMusic
