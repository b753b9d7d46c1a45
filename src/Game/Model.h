// Game: the model. One player record, its events and its notes; the rules live beside it, a header a theme
// (Payments.h, Plates.h, ...), all in this namespace.
//
// An operation that can be refused returns the refusal as a text for the player; an empty text means done.
// It checks everything that can refuse before it changes anything.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "Core/AppId.h"
#include "Engine/Event.h"
#include "Engine/Random.h"
#include "Game/GameState.h"

struct CarModel;

namespace Game {

using Refusal = std::string;

// A debug build gives the player to his phone's thread only. Tests run a server in the same program: where it asks
// for a player it finds none, as it does at home.
#ifdef DEBUG
#define PHONES_OWN thread_local
#else
#define PHONES_OWN
#endif
extern PHONES_OWN std::unique_ptr<GameState> S;  // none until Load (Save.h) or Register (Registration.h)
extern Engine::Random R;

extern Engine::Event<> Changed;    // outside a tick, at every change
extern Engine::Event<> BgChanged;  // once at the end of a tick that changed something
extern Engine::Event<AppId, std::string, std::string> OnNotify;  // a note was stored: app, title, text
extern Engine::Event<> OnCash;                                   // money moved
extern bool LoadFailed;                                          // saved files existed but none could be used

// What happens is on the disk with the next tick. The server's copy, with which another phone begins, follows now and
// then; what must not wait for that says so: KeepOutcome, or the hooks beside Hooks::UploadSoon.
extern bool saveSoon;
// Luck has just decided what the player did: nobody tries again by killing the game, nor on another phone.
void KeepOutcome();

// Raised whenever another record takes S's place: a new player's, or a copy that came from the server.
extern int32_t recordNumber;
// True as long as S is the record of the time when this was made. What somebody else asked for, and gets
// late, must not change the present player's record.
class SameRecord {
  public:
    explicit operator bool() const { return S && number_ == recordNumber; }

  private:
    int32_t number_ = recordNumber;
};

void MarkChanged();  // every operation that changes the record calls it
bool Ticking();
void BeginTick();  // the tick's own brackets: changes in between are told once, at the end
void EndTick();

void Notify(AppId app, const std::string& title, const std::string& text);
// One that has waited for him lies in the list by its age. `happened` is 0 for what happens now.
void NotifyLate(AppId app, const std::string& title, const std::string& text, double happened);
// Only the line under the bell: the screen shows it already.
void NoteQuietly(AppId app, const std::string& title, const std::string& text);
// Those that begin so: of what changes all the time only the last one says how it is.
void ForgetNotes(AppId app, std::string_view title, std::string_view text = "");
bool NotifyLocked(AppId app);
bool NotifyMuted(AppId app, const std::string& title, const std::string& text);
bool IsFine(const std::string& title, const std::string& text);
bool Noise(AppId app, const std::string& title, const std::string& text);
void MigrateNotify138();

const CarModel& M(const Car& car);  // its catalogue row
void AddXp(int64_t xp);
void AddPassiveXp(int32_t xp);  // for what earns by itself: little counts in an hour
int32_t NextId();
float U(float a, float b);           // by chance, evenly
float RollRating(float a, float b);  // the same with two decimals, as people are rated
template <class T>
const T& Pick(const std::vector<T>& from) {
    return R.Pick(from);
}
std::string FullName();
std::string ShortName();

// A feature's own record, made at its first use: Made(S->race).won++
template <class T>
T& Made(std::shared_ptr<T>& record) {
    if (!record) record = std::make_shared<T>();
    return *record;
}

// The record of that id in a list, or none.
template <class T, class Id>
std::shared_ptr<T> ById(const List<T>& list, Id id) {
    for (auto& record : list)
        if (record->id == id) return record;
    return nullptr;
}
// Whether that very record is still in the list: what is gone must not pay, charge or change again.
template <class T>
bool Has(const List<T>& list, const T& record) {
    for (auto& r : list)
        if (r.get() == &record) return true;
    return false;
}
// The record's own handle, or none when it has left the list. Rules that remove a record hold it this way.
template <class T>
std::shared_ptr<T> Held(const List<T>& list, const T& record) {
    for (auto& r : list)
        if (r.get() == &record) return r;
    return nullptr;
}
template <class T>
bool Remove(List<T>& list, const T& record) {
    return std::erase_if(list, [&](auto& r) { return r.get() == &record; }) > 0;
}

}  // namespace Game
