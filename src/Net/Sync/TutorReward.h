// TutorReward: what the server gives a player who has finished the tutorial. The record remembers that it is
// owed until the server has said yes: it comes also when there was no connection at that moment.
#pragma once
namespace NetGame {

void OweTutorReward();  // saves the record
void InstallTutorReward();

}  // namespace NetGame
