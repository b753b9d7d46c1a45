/*
 * Decides which of the three tabs is built and answers questions about other players: whether one
 * is online, when he was last seen, which avatar he has, whether his talk is deserted. These
 * answers come from the last list of chats received, which is null until one has arrived, so each
 * method has a result for that case. Install hands them to the chat window as callbacks and
 * registers Heard for new lists. Contacts take another way: PeopleAnswer follows the copy in
 * Net::Social.
 */
#include "Apps/Chat/ChatApp.h"

#include <algorithm>

#include "Apps/Chat/TgGroups.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Events.h"
#include "Net/Sync/Social.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

const Theme ChatApp::th = ::Theme::Make("#3390EC", "#2B5278", "#17212B", "#0E1621", "#17212B");

Game::OfPlayer<ChatApp::Choice> ChatApp::choice;
Answer<NDialogsRes> ChatApp::dialogs{
    "/api/dialogs", {.every = 10, .news = &Net::DialogVersion, .waiting = "Загружаем переписки…"}};
Answer<NSearchRes> ChatApp::found{"", {.every = 60}};
PeopleAnswer ChatApp::people;

Net::Reply<NSocialRes> PeopleAnswer::Await(Ui& ui) {
    // Pointers are compared, not contents: another object in Net::Social replaces the last answer
    // before the base class looks at it. While Net::Social is null, the last answer stays.
    if (Net::Social && Net::Social != Last()) Take(Net::Social);  // the player has changed it
    return Answer::Await(ui);
}
// The path is not used here; Net::LoadSocial makes the request and gets done to report back.
void PeopleAnswer::Send(const std::string&, std::function<void(ReplyPtr)> done) {
    Net::LoadSocial(std::move(done));
}

void ChatApp::Install() {
    dialogs.arrived = Heard;
    TgChat::OnlineOf = OnlineOf;
    TgChat::SeenOf = SeenOf;
    TgChat::FaceOf = FaceOf;
    TgChat::Deserted = Deserted;
    for (auto type : {"_up", "_unheard"})
        Net::On(type, [](auto&) {  // notes need the names of groups
            dialogs.Expire();
            dialogs.Look();
        });
    TgGroups::Install();
}

void ChatApp::OnOpen() {
    Net::UnreadDm = 0;
    dialogs.Expire();
    StopSelect();
}

void ChatApp::OpenNote(const std::string& title, const std::string& text) {
    AppBase::OpenNote(title, text);
    if (Phone::CurrentApp() == Id()) TgChat::OpenNoted(Id(), title, text);  // in the lessons it stays closed
}

void ChatApp::Build(Ui& ui) {
    // Selecting belongs to the list of chats. This stands before the offline check, so that
    // changing tabs ends it without a connection too.
    if (Tab != 0) StopSelect();
    if (NetUi::Offline(ui)) return DropBar();
    if (Tab == 2) return MePage(ui);
    if (Tab == 1) return Players(ui);
    Dialogs(ui);
}

void ChatApp::Redraw() {
    // While a chat window covers the list, nothing is marked for redrawing.
    if (Phone::CurrentApp() == AppId::Chat && !TgChat::IsOpen()) Phone::I->MarkDirty();
}

void ChatApp::OpenChannel(const std::string& channel, const std::string& title, int32_t photo) {
    TgChat::Open(channel, title, photo);
}

// An open chat asks every few seconds, and wants to see him come and go.
bool ChatApp::OnlineOf(int64_t player) {
    // Talks without a player have 0 in with, so an id of 0 would match them.
    if (player < 1) return false;
    dialogs.Look();
    const auto list = dialogs.Last();
    return list && std::ranges::any_of(list->dialogs,
                                       [=](auto& dialog) { return dialog.with == player && dialog.online; });
}

// The server lists such a talk without a player.
bool ChatApp::Deserted(const std::string& channel) {
    // The prefix keeps out other kinds of channels. One that is not in the list does not count as
    // deserted.
    const auto list = dialogs.Last();
    return list && channel.starts_with("dm:") && std::ranges::any_of(list->dialogs, [&](auto& dialog) {
               return dialog.channel == channel && dialog.with == 0;
           });
}

// The list of chats is asked first, then the contacts. Avatar 0 is a valid answer, hence -1 for a
// player found in neither.
int32_t ChatApp::FaceOf(int64_t player) {
    if (const auto list = dialogs.Last())
        for (auto& dialog : list->dialogs)
            if (dialog.with == player) return dialog.avatar;
    if (Net::Social)
        for (auto& contact : Net::Social->contacts)
            if (contact.id == player) return contact.avatar;
    return -1;
}

// One player can stand in several talks, a private one and a deal for instance. With 100 in one
// and 250 in the other the result is 250.
int64_t ChatApp::SeenOf(int64_t player) {
    int64_t seen = 0;
    if (const auto list = dialogs.Last(); list && player > 0)
        for (auto& dialog : list->dialogs)
            if (dialog.with == player) seen = std::max(seen, dialog.seen);
    return seen;
}
