// TgGroups: group chats. A group is the channel "grp:" and its id; the server keeps who is in it. What the
// phone knows of each is remembered here, from the list of chats and from every answer about a group. That is
// no Answer (UI/Online/Answer.h), which serves pages: notes and the chat window need it too, and whom the
// server puts out of a group must leave its chat, while any other refusal changes nothing.
//
//     TgGroups::Info("grp:41");                     // the sheet with its members
//     TgGroups::Of("grp:41").title;
//
//     TgGroups.cpp     what is known, and what the server is asked for     GroupAvatar.cpp  its picture
//     GroupInfo.cpp    the sheet of a group, and what one does with members
//     GroupPeople.cpp  new groups, and new members
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "Net/Wire/WireCalls.h"
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireGroups.h"
#include "UI/Ui.h"

namespace TgGroups {

using View = std::shared_ptr<NGroupView>;

inline constexpr Color Gold = U::Hex("#E8B85A");

void Install();  // tells the chat window and the notes about groups

bool Is(const std::string& channel);
int64_t Id(const std::string& channel);  // 0 = it is no group's
std::string ChannelOf(int64_t id);

// What is known
struct Brief {
    std::string title = "Группа";
    int32_t av = 101;
    int32_t n = 0;     // members
    int64_t call = 0;  // the one that is going on
};
Brief Of(const std::string& channel);
void Remember(const NDialog& dialog);
View Opened(int64_t id);  // with its members; none until it has been loaded
void Store(const View& group);
void SetCall(int64_t id, int64_t call);  // began, or ended with 0
void Changed(const View& group);         // the same, and an open chat sees it
void Forget(int64_t id);                 // the player has left it
bool Manager(const NGroupView& group);   // the player may change its name and picture

// Whoever is no longer in the group is put out of it in place of `done`.
void Load(int64_t id, Action done = {});
// Asks the server for a change; says how it went, and runs `done` after success.
void Act(const std::string& path, const NGroupReq& request, const std::string& okText, Action done);

// The player is no longer in the group: its chat, its sheet and its row in the list go.
void Left(int64_t id);
void PutOut(int64_t id);  // the same, not by his own will: he is told if he looks at it

// Sheets
void Info(const std::string& channel);
void Create();
void AddPeople(const View& group, Action done);

// The picture is a number: 100 × colour + glyph. Any number is one.
std::string Letters(const std::string& title);  // stand in it in place of a glyph
void AvatarInto(ObjectArg holder, int32_t av, const std::string& title, float size);
void AvatarPicker(Ui& ui, int32_t av, const std::string& title, const std::function<void(int32_t)>& set);

}  // namespace TgGroups
