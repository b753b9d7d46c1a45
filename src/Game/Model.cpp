#include "Game/Model.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "Engine/Strings.h"
#include "Game/Hooks.h"
#include "Game/Money/Titles.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Tick.h"

namespace Game {

PHONES_OWN std::unique_ptr<GameState> S;
Engine::Random R;
Engine::Event<> Changed;
Engine::Event<> BgChanged;
Engine::Event<AppId, std::string, std::string> OnNotify;
Engine::Event<> OnCash;
bool LoadFailed = false;
bool saveSoon = false;
int32_t recordNumber = 0;

namespace {

bool ticking = false;
bool changedInTick = false;

constexpr size_t MaxNotes = 40;

// What happens by itself, again and again: notes of it would only bury the others.
constexpr std::string_view RoutineTitles[] = {
    "Новый заезд",        "Рейс выполнен",         "Штраф оплачен",         "Аренда завершена",
    "Конкурент закрылся", "Конкурент снизил цены", "Новый лот на аукционе", "Техника вышла в работу"};

// The counter behind the badge of the app's group, or none.
int32_t* Badge(AppId app) {
    switch (app) {
        case AppId::Garage:
        case AppId::Taxi:
        case AppId::Sto:
        case AppId::Market:
            return &S->unseenGarage;
        case AppId::Gos:
        case AppId::Docs:
            return &S->unseenGos;
        case AppId::Auction:
            return &S->unseenAuction;
        case AppId::Bank:
            return &S->unseenBank;
        default:
            return nullptr;
    }
}

// A whole fleet may come home in one night, and a buyer writes each minute. Their last notes are enough: first goes the
// oldest of what stands there again and again, then that of an app that has more.
void DropOldest(List<Note>& notes) {
    constexpr int enough = 10;
    const auto oldest = [&](auto alike) {
        return std::find_if(notes.rbegin(), notes.rend(), [&](auto& note) {
            return std::ranges::count_if(notes, [&](auto& other) { return alike(*note, *other); }) > enough;
        });
    };
    auto goes = oldest([](auto& a, auto& b) { return a.app == b.app && a.title == b.title; });
    if (goes == notes.rend()) goes = oldest([](auto& a, auto& b) { return a.app == b.app; });
    notes.erase(std::prev(goes == notes.rend() ? notes.end() : goes.base()));
}

void AddToList(AppId app, const std::string& title, const std::string& text, double happened) {
    auto& notes = S->notes;
    const auto note = std::make_shared<Note>(Note{.app = int32_t(app), .title = title, .text = text});
    // What happens again comes up again: shift after shift would drive out all else.
    std::erase_if(notes, [&](auto& old) {
        const bool same = old->app == note->app && old->title == title && old->text == text;
        if (same) note->messages = old->messages;
        return same;
    });
    while (notes.size() >= MaxNotes) DropOldest(notes);  // one that comes now stays, however old it is
    const double now = Now();
    note->time = happened > 0 ? std::min(happened, now) : now;
    // What happens now lies above all, even where a clock that has gone back calls others newer.
    const auto place = std::ranges::find_if(
        notes, [&](auto& other) { return note->time >= now || other->time <= note->time; });
    notes.insert(place, note);
}

// Whether the player wants to hear of it
bool NoteDown(AppId app, const std::string& title, const std::string& text, double happened = 0) {
    if (!S || Noise(app, title, text)) return false;
    saveSoon = true;  // it may tell what luck decided: nobody tries again by killing the game
    Hooks::UploadNews();
    const bool muted = NotifyMuted(app, title, text);
    if (!muted) AddToList(app, title, text, happened);
    if (auto* badge = Badge(app)) ++*badge;
    return !muted;
}

void NotifyLevel() {
    // The first two jobs are for everybody; of the others only those that ask for a driving licence are
    // given.
    constexpr size_t ForEverybody = 2;
    std::string opened;
    for (size_t i = 0; i < Data::Jobs().size(); ++i) {
        auto& job = Data::Jobs()[i];
        if (job.level == S->level && (i < ForEverybody || !job.cat.empty()))
            opened = " Открыта подработка «" + job.name + "».";
    }
    Notify(AppId::Jobs, "Новый уровень " + std::to_string(S->level) + "!",
           "Вы растёте как вендаро." + opened);
    if (S->level == 30)
        Notify(AppId::Divazida, "Открыт Divazida",
               "Апгрейд денег и машин на колесе шанса — вплоть до Bugatti. Приложение на главном экране.");
}

}  // namespace

void KeepOutcome() {
    saveSoon = true;
    Hooks::UploadOutcome();
}

bool Ticking() { return ticking; }

void BeginTick() { ticking = true; }

void EndTick() {
    ticking = false;
    if (std::exchange(changedInTick, false)) BgChanged();
}

void MarkChanged() {
    if (ticking)
        changedInTick = true;
    else
        Changed();
}

void NoteQuietly(AppId app, const std::string& title, const std::string& text) { NoteDown(app, title, text); }

void Notify(AppId app, const std::string& title, const std::string& text) { NotifyLate(app, title, text, 0); }

void NotifyLate(AppId app, const std::string& title, const std::string& text, double happened) {
    // A long absence may bring hundreds of notes at once: its summary is the one that shows as a banner.
    const bool summedUp = catchUp.on && catchUp.untold > 0;
    if (NoteDown(app, title, text, happened) && !summedUp) OnNotify(app, title, text);
}

void ForgetNotes(AppId app, std::string_view title, std::string_view text) {
    std::erase_if(S->notes, [=](auto& note) {
        return AppId(note->app) == app && note->title.starts_with(title) && note->text.starts_with(text);
    });
}

bool NotifyLocked(AppId app) { return app == AppId::Qel; }

bool NotifyMuted(AppId app, const std::string& title, const std::string& text) {
    if (!S || NotifyLocked(app)) return false;
    const auto loud = std::ranges::find_if(LoudNotes(), [&](auto& note) {
        return title.starts_with(note.begins) && Engine::Strings::Contains(text, note.says);
    });
    if (loud != LoudNotes().end()) return !loud->decide && std::ranges::count(S->silenced, int32_t(app)) > 0;
    if (std::ranges::count(S->muted, int32_t(app))) return true;
    const bool talk = app == AppId::Chat || app == AppId::Market;
    return !S->notifyFines && !talk && IsFine(title, text);
}

// Names and words that players have chosen stand in quotes.
static std::string WithoutQuoted(std::string text) {
    const auto from = text.find("«"), to = text.rfind("»");
    if (from < to && to != text.npos) text.erase(from, to - from);
    return text;
}

bool IsFine(const std::string& title, const std::string& text) {
    const auto words = Engine::Strings::Lower(title + " " + WithoutQuoted(text));
    auto has = [&](const char* word) { return words.find(word) != words.npos; };
    // The impound lot is no fine, nor is the summary of an absence that brought none.
    return has("штраф") && !has("штрафстоянк") && !has("штрафов нет");
}

bool Noise(AppId, const std::string& title, const std::string& text) {
    if (title.starts_with("Zorozozo: +")) return TitleIs(Title::Routine, text);
    return std::ranges::count(RoutineTitles, title) || title.starts_with("Рейсов выполнено");
}

void MigrateNotify138() {
    S->notify138 = true;
    S->notifyFines = false;
    S->muted.clear();
    for (int32_t app = 0; app < AppCount; app++)
        if (AppId(app) != AppId::Settings && !std::ranges::count(NotifyDefault(), AppId(app)))
            S->muted.push_back(app);
    MarkChanged();
}

const CarModel& M(const Car& car) { return Data::At(Data::Cars(), car.model); }

void AddXp(int64_t xp) {
    // Most deeds bring less than a hundred points: what they leave of the club's percents counts with the next ones.
    static OfPlayer<int64_t> hundredths;
    *hundredths += xp * (100 + Hooks::ClubXpBonus());
    const int64_t gained = *hundredths / 100;
    *hundredths %= 100;
    if (gained < 1) return;
    if (S->level >= Data::MaxLevel) {
        S->level = Data::MaxLevel;
        S->xp = std::max(S->xp, Data::XpForLevel(Data::MaxLevel));
        return;
    }
    const int32_t before = S->level;
    S->xp += gained;
    while (S->level < Data::MaxLevel && S->xp >= Data::XpForLevel(S->level + 1)) {
        S->level++;
        Hooks::Activity("Новый уровень " + std::to_string(S->level), 0);
        NotifyLevel();
    }
    if (S->level > before) Hooks::Snapshot();  // the server opens to it what it keeps closed to others
}

void AddPassiveXp(int32_t xp) {
    const auto hour = static_cast<int64_t>(Now() / 3600);
    if (hour != S->passiveXpHour) {
        S->passiveXpHour = hour;
        S->passiveXp = 0;
    }
    const int32_t granted = std::min(PassiveXpPerHour - S->passiveXp, xp);
    if (granted < 1) return;
    S->passiveXp += granted;
    AddXp(granted);
}

int32_t NextId() { return S->nextId++; }

float U(float a, float b) { return static_cast<float>(a + (b - a) * R.Sample()); }
float RollRating(float a, float b) { return std::nearbyint(U(a, b) * 100) / 100; }

std::string FullName() {
    return Engine::Strings::Trim(S->lastName + " " + S->firstName + " " + S->middleName);
}

std::string ShortName() { return Engine::Strings::Trim(S->firstName + " " + S->lastName); }

}  // namespace Game
