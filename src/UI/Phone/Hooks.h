// PhoneHooks: what the phone's frame loop asks of features that live beside it. Each feature sets its hooks
// in InstallFeatures (Start/Apps.cpp); until then the answer is a plain "no" and nothing is shown.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "Core/AppId.h"
#include "UI/U.h"

namespace PhoneHooks {

using Check = std::function<bool()>;
using Show = std::function<ObjectRef(ObjectRef layer)>;  // builds a screen on the layer and returns its root
inline bool No() { return false; }

// First run
inline std::function<void(ObjectRef layer)> StartOnboarding;  // ends with Phone::FinishOnboarding
inline Action PlayIntro;                                      // the studio's film, over everything
inline Check TermsAccepted = [] { return true; };
inline Check TermsOpen = No;
inline std::function<void(ObjectRef layer, Action accepted)> ShowTerms;
inline Action RebuildTerms;
inline std::function<void(ObjectRef layer)> TickTutorial;
inline std::function<bool(AppId)> TutorialBlocks = [](AppId) { return false; };
inline Action TutorialRefusal;  // tells the player why
inline float ToastFloor = 0;    // what stands at the lower edge, and toasts come up above it
inline Action AfterUnlock;      // what is new in this version
inline Action NewsSeen;         // a player who starts today has no old version to compare with

// Windows that are neither apps nor sheets
inline Check KeyboardOpen = No;
inline Action CloseKeyboard;
inline Check ChatOpen = No;
inline std::function<std::string()> ChatChannel = [] { return std::string(); };
inline Action CloseChat;
inline Check LeaveChat = [] { return true; };  // false: the player is held in it
inline Action CloseReveal;
inline Check CallRunning = No;
inline Check CallCovers = No;  // its card lies over the phone

// Until this Clock::Now banners wait: they would give away what a show is about to reveal.
inline double QuietUntil = 0;

// Sound
inline std::function<float()> MusicDuck = [] { return 1.0f; };  // how loud music may be beside a voice
inline std::vector<Check> OtherMusic;  // the intro, the war, the cases, the player's own: whether each plays
inline Action PauseOwnMusic;

// The server link. The first of these screens that is wanted covers the phone: a forced update, maintenance,
// the account moved to another phone, a ban.
struct ServerScreen {
    Check wanted;
    Show show;
    bool help = false;  // the help bot explains
};
inline std::vector<ServerScreen> ServerScreens;
inline Check LinkUsable = [] { return true; };  // Net::Playable, where there is a server
inline Show ShowOffline;
inline std::function<std::string()> HelpTitle, HelpText;  // what the help bot says
inline Check UpdateAvailable = No;
inline Action OfferUpdate;
inline std::function<int64_t()> PlayerId = [] { return int64_t(0); };  // 0 = not known yet

// Crime
inline Check Jailed = No;
inline Show ShowJail;
inline std::function<double()> RecordLeft = [] { return 0.0; };  // seconds of a criminal record
inline Action ShowRecord;                                        // how to clear it
inline Action TickJail;
inline Check ChaseOpen = No;
inline Action OpenChase;

}  // namespace PhoneHooks
