// CloudSwitch: how this phone changes from one account's record to another's. What is under way is kept in
// the settings, so that a switch that was interrupted goes on at the next login. Whether one is needed, the second
// table in ServerFolders.h tells.
#pragma once
#include "Net/Sync/CloudSave.h"

namespace CloudSwitch {

// A login by password is on its way, and has failed. In between nobody knows whose phone this is to the
// server: nothing else is sent. Unless the server has said no, a login by device finds out.
void Trying();
void Failed(bool saidNo);
bool Unclear();  // whether the record here is the account's
bool Awaited();  // it is not: the account's own is on its way, and nobody should play on this one

// The server has let the player in. The record of that account comes into this phone; `entered` runs as soon
// as it is there, `done` in the end.
void Enter(const NMeRes& reply, std::function<void()> entered, CloudSave::Done done);

int64_t Owner();   // the account that the record on this phone belongs to; 0 = none yet
void Forget();     // the record on this phone belongs to nobody
void MovedAway();  // its account is played on another phone: when it comes back, so does its record
inline constexpr int64_t Outdated = -1;  // the owner until then

// While a copy is on its way here the switch lasts, however long that takes.
void Hold();
void LetGo();
void Install();

}  // namespace CloudSwitch
