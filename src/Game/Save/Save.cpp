#include "Game/Save/Save.h"

#include <chrono>
#include <filesystem>
#include <mutex>

#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Engine/Files.h"
#include "Engine/Json.h"
#include "Engine/Log.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Engine/Worker.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Save/FeatureRecords.h"
#include "Game/Save/Repair.h"

template const Engine::Json::FieldTable& Engine::Json::FieldsOf<GameState>();

namespace Game {
namespace {

namespace Files = Engine::Files;
namespace Log = Engine::Log;
namespace Prefs = Engine::Prefs;

constexpr std::string_view Marker = ",\"_pks\":\"";

std::string TempPath() { return SavePath() + ".tmp"; }
std::string BackupPath() { return SavePath() + ".bak"; }
std::string NameOf(const std::string& path) { return path.substr(path.rfind('/') + 1); }

// The signature -----------------------------------------------------------------------------------------

// It tells apart what the game wrote and what was changed by hand. The setting "save_key" replaces the key;
// saves signed with another one then count as changed.
const std::string& SignKey() {
    constexpr unsigned char usual[] = {0x5d, 0x1e, 0xc3, 0x72, 0xa8, 0x0b, 0x94, 0xf6, 0x3a, 0xe1, 0x47,
                                       0xbc, 0x28, 0xd9, 0x60, 0x8f, 0x13, 0x7e, 0xca, 0x55, 0xb2, 0x09,
                                       0xed, 0x34, 0x9b, 0x66, 0xf0, 0x2d, 0x81, 0xa7, 0x4c, 0xde};
    static const std::string key =
        Prefs::Text("save_key", {reinterpret_cast<const char*>(usual), sizeof usual});
    return key;
}

std::string SignOf(std::string_view text) {
    return "1." + Engine::Crypto::Hex(Engine::Crypto::HmacSha256(SignKey(), text).substr(0, 20));
}

// Remembers that this device has written a signed save: from now on an unsigned one was not written by it.
void MarkSigned(int64_t money) {
    Prefs::Set("pk_m", std::to_string(money));
    if (Prefs::Number("pk_sv") == 1) return;
    Prefs::Set("pk_sv", 1);
    Prefs::Save();
}

// Writing -----------------------------------------------------------------------------------------------

// The newest record that is not on the disk yet. A worker writes it; what is overtaken is never written.
struct Waiting {
    std::string json;
    int64_t money = 0;
};
std::mutex waitingLock;
Waiting waiting;

std::mutex diskLock;      // one at a time changes the files
bool lastWritten = true;  // how that went

// The player hears of the first of several failures in a row, and again after some minutes.
void TellOfFailure() {
    using Time = std::chrono::steady_clock;
    constexpr auto again = std::chrono::minutes(5);
    static Time::time_point told;  // whoever plays; under diskLock
    if (!lastWritten && Time::now() - told < again) return;
    told = Time::now();
    constexpr uintmax_t enough = 10'000'000;  // bytes
    std::error_code unknown;
    const bool full = std::filesystem::space(Files::Data(), unknown).available < enough;
    const std::string why = full ? "нет места на диске" : "в её папку нельзя записать";
    Engine::Worker::Post([why] { Hooks::Warn("Игра не сохраняется: " + why); });
}

bool Failed(const std::string& why) {
    Log::Warning("Save failed: " + why);
    return false;
}

// At every moment either the old save or the new one is whole, under a name that Load looks for.
// Without room for a copy of the old one a newer record still takes its place; another player's record does
// not.
bool WriteSave(const std::string& json, bool needsBackup) {
    const auto save = SavePath();
    if (!Files::Write(TempPath(), Signed(json))) return Failed("short write");
    if (Files::Exists(save) && !Files::Copy(save, BackupPath())) {
        Failed("no copy of the old one");
        if (needsBackup) return false;
    }
    return Files::Rename(TempPath(), save) || Failed("it could not take its place");
}

// True when the newest record is on the disk, whoever wrote it.
bool WriteWaiting() {
    std::lock_guard disk(diskLock);
    Waiting next;
    {
        std::lock_guard lock(waitingLock);
        next = std::exchange(waiting, {});
    }
    if (next.json.empty()) return lastWritten;
    const bool written = WriteSave(next.json, false);
    written ? MarkSigned(next.money) : TellOfFailure();
    lastWritten = written;
    return lastWritten;
}

void TakeSnapshot() {
    if (!S) return;
    if (LoadFailed && !S->registered) return;  // an empty record must not hide the cloud copy
    static size_t usual = 0;
    Engine::Json::Writer json(usual + usual / 8);
    Engine::Json::Put(json, *S);
    Waiting snapshot{json.Take(), Money()};
    usual = snapshot.json.size();
    std::lock_guard lock(waitingLock);
    waiting = std::move(snapshot);
}

// Loading -----------------------------------------------------------------------------------------------

// Where "vendaro_save.json.bak" is set aside: "vendaro_save.broken-20260131-120000.bak".
std::string AsidePath(const std::string& path, const std::string& why) {
    const auto stamp = Engine::Clock::Format(Engine::Clock::Utc(), "yyyyMMdd-HHmmss");
    return Files::Data() + "/vendaro_save." + why + "-" + stamp + path.substr(path.rfind('.'));
}

// A server may give back one copy after the other, and make them huge: they must not fill the disk.
void KeepFewAside(const std::string& why) {
    constexpr size_t most = 20;
    constexpr int64_t largest = 4 << 20;  // bytes of a record that has grown by playing
    Files::KeepFew(Files::Data(), "vendaro_save." + why + "-", most, most * largest);
}

void SetAside(const std::string& path, const std::string& why) {
    if (!Files::Rename(path, AsidePath(path, why)))
        Log::Warning("keep " + why + " save: " + NameOf(path) + " cannot be moved");
    KeepFewAside(why);
}

void Edited(const std::string& path, const GameState& record, Signature signature) {
    const bool unsignedFile = signature == Signature::None;
    if (unsignedFile && path != SavePath())
        return Log::Warning("Save " + NameOf(path) + ": no signature (a copy from before 1.6.5) — skipped");
    const int64_t money = Money(record);
    const int64_t last = Engine::Strings::ToInt(Prefs::Text("pk_m")).value_or(0);
    std::string detail;
    if (last >= 1 && last != money)
        detail = ": деньги в файле " + Fmt::Rub(money) + ", в последнем сохранении игры " + Fmt::Rub(last);
    SetAside(path, "edited");
    Log::Warning("Save " + NameOf(path) + (unsignedFile ? " без подписи" : " изменён") + detail +
                 " — not loaded");
}

std::unique_ptr<GameState> Parse(const std::string& text) {
    if (text.size() < 20) return nullptr;  // "{}" is no player
    auto record = Engine::Json::Read<GameState>(text);
    return record ? std::make_unique<GameState>(std::move(*record)) : nullptr;
}

// The record of a file, or none when the file is broken or was edited; then it has been set aside.
std::unique_ptr<GameState> ReadCandidate(const std::string& path, bool signedBefore) {
    const auto text = Files::Read(path);
    auto record = text ? Parse(*text) : nullptr;
    if (!record) {
        Log::Warning("Save load failed (" + NameOf(path) +
                     "): " + (text ? "not a whole record" : "unreadable"));
        SetAside(path, "broken");
        return nullptr;
    }
    std::string plain;
    const auto signature = SignState(*text, plain);
    if (signature == Signature::Good || (signature == Signature::None && !signedBefore)) return record;
    if (Hooks::DevMode()) {
        Log::Warning("Save " + NameOf(path) + ": the signature " +
                     (signature == Signature::Bad ? "does not match" : "is missing") +
                     " — loaded (dev mode)");
        return record;
    }
    Edited(path, *record, signature);
    return nullptr;
}

// The next save would write over the record that was just loaded from .tmp.
void Promote() {
    if (Files::Exists(SavePath())) SetAside(SavePath(), "broken");
    Files::Rename(TempPath(), SavePath());
}

// Loads the first good candidate into S.
bool LoadCandidates(bool& anyFailed) {
    const bool signedBefore = Prefs::Number("pk_sv") == 1;
    std::unique_ptr<GameState> damaged;  // parsed, but the repair could not cope with it
    for (auto& path : {SavePath(), TempPath(), BackupPath()}) {
        if (!Files::Exists(path)) continue;
        if (auto record = ReadCandidate(path, signedBefore)) {
            S = std::move(record);
            if (Log::Guard("save repair", FixNulls)) {
                if (path != SavePath()) Log::Warning("Save restored from " + NameOf(path));
                if (path == TempPath()) Promote();
                return true;
            }
            if (!damaged) damaged = std::move(S);
        }
        anyFailed = true;
    }
    if (!damaged) return false;
    S = std::move(damaged);
    Log::Warning("Save loaded with errors — kept as is");
    return true;
}

}  // namespace

std::string SavePath() { return Files::Data() + "/vendaro_save.json"; }

std::string Signed(const std::string& json) {
    std::string text;
    text.reserve(json.size() + 64);
    text.append(json, 0, json.size() - 1);
    return text.append(Marker).append(SignOf(json)).append("\"}");
}

Signature SignState(const std::string& text, std::string& unsignedText) {
    unsignedText = text;
    const size_t marker = text.rfind(Marker);
    if (marker == text.npos) return Signature::None;
    const size_t start = marker + Marker.size();
    const size_t end = text.find('"', start);
    if (end == text.npos) return Signature::Bad;
    unsignedText = text.substr(0, marker) + "}";
    const bool last = Engine::Strings::Trim(std::string_view(text).substr(end + 1)) == "}";
    const bool same = Engine::Crypto::SameSecret(text.substr(start, end - start), SignOf(unsignedText));
    return last && same ? Signature::Good : Signature::Bad;
}

void Save() { SaveThen({}); }

void SaveThen(std::function<void(bool)> then) {
    TakeSnapshot();
    Engine::Worker::Start([then = std::move(then)]() mutable {
        const bool written = WriteWaiting();
        if (then) Engine::Worker::Post([then = std::move(then), written] { then(written); });
        return true;
    });
}

bool SaveNow() {
    TakeSnapshot();
    return WriteWaiting();
}

void Load() {
    WriteWaiting();
    LoadFailed = false;
    bool anyFailed = false;
    if (LoadCandidates(anyFailed)) return;
    if (anyFailed) {
        Log::Error("Local save unreadable — the cloud copy will be offered");
        Prefs::Set("save_lost", 1);
        Prefs::Save();
    }
    // The bad files are set aside now. Until there is a player again, every start offers the cloud copy.
    LoadFailed = Prefs::Number("save_lost") == 1;
    S = std::make_unique<GameState>();
}

bool ReplaceSave(const std::string& json) {
    std::string record;
    SignState(Engine::Strings::Trim(json), record);
    if (!Parse(record)) return Failed("not a record");
    WriteWaiting();  // the present record becomes the copy
    if (!WriteSave(record, true)) {
        Files::Remove(TempPath());  // a later Load would take the other record for the player's own
        return false;
    }
    Load();
    recordNumber++;
    MarkChanged();
    return true;
}

bool KeepCopy(const std::string& why) {
    SaveNow();
    if (Files::Exists(SavePath()) && !Files::Copy(SavePath(), AsidePath(SavePath(), why)))
        return Failed("no room to keep a " + why + " one");
    KeepFewAside(why);
    return true;
}

void PutAside(const std::string& why) {
    SaveNow();
    if (S->registered) SetAside(SavePath(), why);
    ResetGame();
}

void ResetGame() {
    WriteWaiting();  // nothing may be written after the files are gone
    for (auto& path : {SavePath(), BackupPath(), TempPath()}) Files::Remove(path);
    Prefs::Delete("save_lost");
    S = std::make_unique<GameState>();
    recordNumber++;
    LoadFailed = false;
    MarkChanged();
}

}  // namespace Game
