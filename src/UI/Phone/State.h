// Phone::State: what the files that make up the phone remember between frames. Times are Clock::Now.
#pragma once
#include <deque>

#include "Engine/Clock.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "UI/Phone.h"

// Goes where a note leads that the player taps.
void OpenNote(AppId app, const std::string& title, const std::string& text);

struct Phone::State {
    // The screen
    Ref<Engine::Canvas> canvas;
    ObjectRef frame, bezel;
    bool framed = false;
    Vec2 pixels;  // of the screen at the last adaptation
    Engine::Box safeArea;

    // Rebuilding
    bool dirty = false;    // the open app wants to be built anew
    bool bgDirty = false;  // the same, but it may wait: the model changed by itself
    double lastRebuildAt = -99;
    int32_t rebuiltFrame = -1;
    std::vector<std::shared_ptr<SheetView>> deferred;  // sheets that wait for the end of typing and scrolling
    double settleAt = 0;
    int tweens = 0;  // running now
    float saveTimer = 0;

    // Home screen
    std::map<AppId, ObjectRef> folderIcons;
    ObjectRef folder;    // the open one
    ObjectRef homeHead;  // its uppermost line, of which a banner would leave half

    // Lock screen and notification centre
    bool locked = false, unlocking = false;
    bool centerOpen = false;
    int centerMoves = 0;  // each opening and closing ends the movement before

    // Banners
    struct Banner {
        AppId app;
        std::string title, text;
    };
    Game::OfPlayer<std::deque<Banner>> bannerQueue;
    ObjectRef bannerNow;
    Game::SameRecord bannerFor;  // who may read it

    // What covers the phone
    ObjectRef jailScreen, serverScreen, offlineScreen;
    int serverScreenKind = -1;  // index into PhoneHooks::ServerScreens
    float offlineFor = 0;
    float helpPushIn = 0;
    bool updateOffered = false;

    // Whether the player is there
    bool elsewhere = false;                    // at another window
    double playableAt = Engine::Clock::Now();  // last
    int32_t sleeps = Engine::Clock::Sleeps();  // of the machine
    double awayUntil = -1;                     // he may have been, until his next touch

    // Listeners on events that outlive the phone
    std::vector<Action> unlisten;
};
