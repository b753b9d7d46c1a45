// Inbox: whatever the server gives the player arrives here, and is applied to his record exactly once. An
// item is noted down as pending before it is claimed, and ceases to be in the step that applies it.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "Game/Model.h"
#include "Net/Wire/WireInbox.h"

namespace NetGame {

void PollInbox();
bool Knows(std::string_view kind);
void Apply(const NInbox& item);  // one that is pending no more; see InboxItems.cpp
// What an item of this kind does to the record. A feature says so once, in its Install; the kinds that belong
// to none stand in InboxItems.cpp. `apply` reads and checks all that it needs before its first change.
void OnItem(std::string_view kind, void (*apply)(const NInbox&));

// A car as another player's phone or this one has written it down, with nothing in it that the game could not
// bear. None when it is no car.
std::shared_ptr<Car> Load(const std::string& json);
void MakeSound(Car& car);  // its numbers and texts; its model is its reader's business
// A new car that the server gives away, in the garage. Year 0: the model's newest.
std::shared_ptr<Car> GiveCar(int32_t model, int32_t year, int32_t color, const std::string& remark);
void CarUnreadable(const std::string& title, int64_t item);  // tells the player, and the staff in the journal
void Unreadable(const NInbox& item);                         // the same of anything else

// What the player must not miss. Where he has switched an app's notes off, the administration's app tells
// him.
void NotifyAnyway(AppId app, const std::string& title, const std::string& text);

// Of the note that tells which car was in a case
inline const std::string CaseCarTitle = "Кейс: машина в гараже";

// What the features behind some items want to know. They set these themselves.
inline std::function<bool()> CaseOpens = [] { return false; };  // a loot case is being opened on the screen
inline std::function<void()> TerritoryPaid = [] {};             // a club's task on the map has paid

void InstallInbox();

}  // namespace NetGame
