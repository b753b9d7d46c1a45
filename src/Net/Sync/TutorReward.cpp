/*
 * Claims the tutorial reward from the server, keeping a mark in the saved record until a good
 * reply clears it, so the schedule can ask again after a failure.
 */
#include "Net/Sync/TutorReward.h"

#include "Game/Player/FirstSteps.h"
#include "Game/Save/Save.h"
#include "Net/Link/Net.h"
#include "Net/Link/Schedule.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Sync/Inbox.h"

namespace NetGame {
namespace {

constexpr auto Owed = "|reward|";  // in GameState::tutorMarks, which is free after the tutorial

bool asking = false;

void Ask() {
    if (asking || !CloudSave::MaySync() || Game::S->tutor != Ideas::LessonsOver ||
        Game::S->tutorMarks != Owed)
        return;
    asking = true;
    Net::Post<NRes>("/api/tutor/done", NEmpty(), [same = Game::SameRecord()](auto reply) {
        asking = false;
        if (!reply->ok || !same) return;
        Game::S->tutorMarks.clear();
        Game::Save();
        PollInbox();
    });
}

}  // namespace

void OweTutorReward() {
    Game::S->tutorMarks = Owed;
    Game::SaveNow();
    Ask();
}

void InstallTutorReward() {
    Schedule::TutorReward = Ask;
    // A request still open at a new beginning must not block the next one.
    Net::Begun.Add([] { asking = false; });
}

}  // namespace NetGame
