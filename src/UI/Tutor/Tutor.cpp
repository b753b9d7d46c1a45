/*
 * Drives the mentor through the lessons: the saved 1-based step number picks an entry of Steps,
 * and beat picks the line within it. Tick, reached through a hook, calls Lead under a guard. Lead
 * builds the mentor if needed, hides him while something covers the phone, shows the first line of
 * a new step, and every 0.4 s lets MoveOn test the step's conditions. Taps come in through the
 * callbacks given to Mentor::Build. Setting shownStep to SIZE_MAX makes the next Lead start the
 * step's lines again.
 */
#include "UI/Tutor/Tutor.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Engine/Strings.h"
#include "Game/Hooks.h"
#include "Game/Player/Life.h"
#include "Game/Save/Save.h"
#include "Net/Sync/TutorReward.h"
#include "Net/Trade/NetTrade.h"
#include "UI/FirstRun/Terms.h"
#include "UI/Ideas.h"
#include "UI/Online/AccountGate.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Sfx.h"
#include "UI/Tutor/Mentor.h"
#include "UI/Tutor/RuzuVoice.h"
#include "UI/Tutor/State.h"

using namespace Engine;

namespace Tutor {
namespace {

constexpr double PollEvery = 0.4, LotsEvery = 25, PauseAfterError = 5, BackAfter = 1.2;  // seconds
constexpr size_t AuctionStep = 3, LongestMarks = 200;

size_t shownStep = SIZE_MAX;  // whose lines are on the screen
size_t beat = 0;
double checkAt = 0, spawnAt = 0, shownAt = 0, brokenUntil = 0;
bool collapsed = false;
bool interrupted = false;  // something covered him while he spoke
bool stuck = false;        // the player is, in this step

const Step& Current() { return Steps[Index()]; }
// While the player is stuck, the step's help line stands in for its beats. The clamp keeps the
// index in range, but a step needs at least one beat, as size() - 1 would wrap on an empty list.
const Beat& Line() {
    return stuck ? Current().help : Current().beats[std::min(beat, Current().beats.size() - 1)];
}
bool LastBeat() { return beat + 1 >= Current().beats.size(); }
bool Holds(const Condition& condition) { return condition && condition(); }

void ShowBeat(size_t which) {
    beat = std::min(which, Current().beats.size() - 1);
    shownAt = Clock::Now();
    const auto& line = Line();
    // A line gets no button text when only a condition can end it: the last beat of a step with
    // done, or a waiting line with until.
    const bool waits = (LastBeat() && Current().done) || (line.wait && line.until);
    const auto& button = LastBeat() && !Current().button.empty() ? Current().button : "Дальше";
    Mentor::Show(line.say, {Strings::Format("DUVAZ · МЕХАНИК · ШАГ {0} ИЗ {1}",
                                            {std::to_string(Index() + 1), std::to_string(Steps.size())}),
                            waits ? "" : button});
    if (line.enter) Log::Guard("tutorial line", line.enter);
    if (!collapsed) RuzuVoice::Speak(line.say);
}

void Finish() {
    // Done is set before the reward call, since that call saves and the save has to hold the
    // finished state.
    Game::S->tutor = Done;
    Ideas::TellOfStart();
    NetGame::OweTutorReward();  // saves
    Game::MarkChanged();
    Sfx::Win();
    RuzuVoice::Speak(
        "Отлично, коллега! Обучение пройдено — теперь вы среди игроков. Награда уже во входящих. Удачи "
        "на дорогах!");
    Phone::I->Alert(
        "Обучение пройдено!",
        "Теперь вы играете среди игроков: открылись «Телега», клубы, война клубов, «Рынок», «Аукцион "
        "Live» и «Нотариус». Награда 200 000 ₽ — во входящих. В общем чате вас уже "
        "приветствуют!",
        {{"Позже", {}, Btn::Ghost}, {"В общий чат", [] { Phone::I->OpenApp(AppId::Chat); }, Btn::Primary}});
}

// He does not begin to speak of what is over already, as of a repair that was not needed.
size_t NextBeat() {
    // Skips beats whose until already holds, but stops at the last one: from beat 0 of 4, with 1
    // and 2 fulfilled, it gives 3.
    size_t next = beat + 1;
    while (next + 1 < Current().beats.size() && Holds(Current().beats[next].until)) next++;
    return next;
}

// What the player taps on the mentor -----------------------------------------------------------------------

void OnNext() {
    // The first tap only completes the typing; it takes another to move on.
    if (Mentor::Typing()) return Mentor::FinishTyping();
    if (Line().wait && Line().until && !Line().until()) return;
    if (!LastBeat()) return ShowBeat(NextBeat());
    // A step with a done condition is not left by tapping; MoveOn leaves it once the condition
    // holds.
    if (!Current().done) Next(false);
}

void Fold() {
    collapsed = true;
    RuzuVoice::Stop();
}

void Replay() {
    if (!collapsed) RuzuVoice::Speak(Mentor::Line());
}

// He says it again when he can be seen.
void Hush() {
    // Only speech that was really cut off sets the flag, so Lead does not repeat a line he had
    // finished. Later calls while he is hidden return here and leave the flag set.
    if (!RuzuVoice::Talking()) return;
    RuzuVoice::Stop();
    interrupted = true;
}

// Each frame -----------------------------------------------------------------------------------------------

bool Covered(ObjectRef layer) {
    return layer && std::ranges::any_of(layer->Children(), [](auto& child) { return child->ActiveSelf(); });
}

// Whatever covers the phone wants the player for itself.
bool Hidden() {
    const auto& phone = *Phone::I;
    return phone.IsLocked() || !Terms::Accepted() || Terms::Open() || AccountGate::Open() ||
           Covered(phone.netGate) || Covered(phone.jail) || Covered(phone.center) ||
           Covered(phone.fullscreen) || Covered(phone.onboard);
}

// The app of this line was left: back to the one that asks to open it.
void ReturnToApp() {
    // Goes back to the nearest beat that needs no app, or to beat 0. If beats 2 and 3 have inApp
    // and 1 has none, leaving the app at 3 shows 1.
    size_t i = beat;
    while (i > 0 && Current().beats[i].inApp) i--;
    ShowBeat(i);
}

// True: something has changed, and the rest waits for the next look.
bool MoveOn() {
    if (Holds(Current().done)) return Next(true), true;
    // Index() counts from 0, so this is the step shown as number 4. Lots come at the first look
    // and then at most every 25 s, as long as statBought is 0.
    if (Index() == AuctionStep && Game::S->statBought == 0 && Clock::Now() >= spawnAt) {
        spawnAt = Clock::Now() + LotsEvery;
        NetTrade::SpawnTutorLots();
    }
    // Acts only when the answer changes: becoming stuck shows the help line, getting free starts
    // the step again from beat 0.
    if (const bool now = Holds(Current().stuck); std::exchange(stuck, now) != now) return ShowBeat(0), true;
    if (stuck) return false;
    const auto& line = Line();
    // The delay keeps a line on screen for 1.2 s before it may go back; otherwise two lines whose
    // conditions both hold could flip at every look.
    if (beat > 0 && Clock::Now() - shownAt > BackAfter && Holds(line.back)) return ShowBeat(beat - 1), true;
    if (!LastBeat() && Holds(line.until)) return ShowBeat(beat + 1), true;
    if (beat > 0 && line.inApp && Phone::CurrentApp() != line.inApp) return ReturnToApp(), true;
    return false;
}

ObjectRef Target() {
    ObjectRef target;
    // A finder that fails costs only the pointer: the target stays null and the line remains.
    if (!collapsed && Line().point) Log::Guard("tutorial target", [&] { target = Line().point(); });
    return target;
}

void Lead(ObjectRef layer) {
    if (!Mentor::Built()) {
        Mentor::Teardown();
        Mentor::Build(layer, {OnNext, Sheet, Replay, Fold, Expand});
        shownStep = SIZE_MAX;
        collapsed = false;
    }
    const bool hidden = Hidden();
    Mentor::ShowParts(!hidden, collapsed);
    // Returning here also stops the polling, so no step advances while the mentor is hidden.
    if (hidden) return Hush();
    if (std::exchange(interrupted, false)) Replay();
    if (std::exchange(shownStep, Index()) != Index()) {
        // Has to come before ShowBeat, which picks the help line or the beat by this flag.
        stuck = Holds(Current().stuck);
        ShowBeat(0);
    }
    if (Clock::Now() >= checkAt) {
        checkAt = Clock::Now() + PollEvery;
        // After a change the target is looked up on the next frame, when step and line are
        // settled.
        if (MoveOn()) return;
    }
    Mentor::Place(Target());
}

void Tick(ObjectRef layer) {
    if (Clock::Now() < brokenUntil) return;
    if (!Active() || !Phone::I || !layer) {
        if (Mentor::Built()) Mentor::Teardown();
        shownStep = SIZE_MAX;
        return;
    }
    if (Log::Guard("tutorial", [&] { Lead(layer); })) return;
    // After a failure everything is taken down and Tick rests for 5 s, so a lasting error is not
    // repeated each frame.
    Mentor::Teardown();
    shownStep = SIZE_MAX;
    brokenUntil = Clock::Now() + PauseAfterError;
}

}  // namespace

size_t Index() {
    // The clamp keeps Steps[Index()] valid for any saved number: with 10 steps, 0 gives index 0
    // and 12 gives 9.
    return static_cast<size_t>(std::clamp<int32_t>(Game::S->tutor, 1, static_cast<int32_t>(Steps.size()))) -
           1;
}
bool Collapsed() { return collapsed; }

void Next(bool byItself) {
    // Bound before the number goes up, so the toast below still names the step just finished. XP
    // is added before the check for the last step, which therefore pays too.
    const auto& done = Current();
    if (done.xp > 0) Game::AddXp(done.xp);
    if (Game::S->tutor >= static_cast<int32_t>(Steps.size())) return Finish();
    Game::S->tutor++;
    Game::MarkChanged();
    if (byItself) {
        Sfx::Win();
        Phone::I->Toast(Holds(done.needless) ? "С этим подождём — идём дальше"
                                             : "Шаг выполнен: " + done.title);
    }
    collapsed = false;
    shownStep = SIZE_MAX;
}

void Expand() {
    // Cleared first, because ShowBeat speaks only when he is not collapsed.
    collapsed = false;
    ShowBeat(beat);
}

void Begin() {
    Game::S->tutor = 1;
    Game::S->tutorMarks = "|";
}

bool Active() { return Ideas::InLessons(); }

void Mark(const std::string& what) {
    if (!Active() || Marked(what)) return;
    auto& marks = Game::S->tutorMarks;
    // Marks are kept as "|a|b|". The length is tested before adding, so the text may pass 200 by
    // one mark; the next new mark then starts the list afresh and drops the old ones.
    if (marks.empty() || marks.size() > LongestMarks) marks = "|";
    marks += what + "|";
}

bool Marked(const std::string& what) {
    // The bars on both sides make the match exact: "st" is not found in "|sto|".
    return Strings::Contains(Game::S->tutorMarks.substr(0, 2 * LongestMarks), "|" + what + "|");
}

bool QuickRepair() { return Active() && Game::S->tutor == 5 && !Marked("sto"); }

bool Blocks(AppId app) {
    using enum AppId;
    constexpr AppId ofOthers[] = {Chat, Clubs, Notary, LiveAuction, Rynok, ClubWar};
    return Active() && std::ranges::count(ofOthers, app) > 0;
}

void BlockedToast() {
    Phone::I->Toast("Откроется после обучения — сначала освоимся", true);
    Sheet();
}

void Install() {
    Hooks::BeginTutorial = Begin;
    Hooks::TutorialMark = Mark;
    Hooks::QuickRepair = QuickRepair;
    PhoneHooks::TickTutorial = Tick;
    PhoneHooks::TutorialBlocks = Blocks;
    PhoneHooks::TutorialRefusal = BlockedToast;
}

}  // namespace Tutor
