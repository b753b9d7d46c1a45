#include "Apps/Chat/ChatApp.h"

#include <algorithm>

#include "Apps/Chat/TgGroups.h"
#include "Engine/Clock.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

const Theme ChatApp::th = ::Theme::Make("#3390EC", "#2B5278", "#17212B", "#0E1621", "#17212B");

void ChatApp::Install() {
    TgChat::OnlineOf = OnlineOf;
    TgChat::SeenOf = SeenOf;
    Net::On("_up", [](auto&) {  // notes need the names of groups
        MeetPlayer();
        LoadDialogs();
    });
    TgGroups::Install();
}

void ChatApp::OnOpen() {
    Net::UnreadDm = 0;
    dialogsAt = -99;
    StopSelect();
}

void ChatApp::OpenNote(const std::string& title, const std::string& text) {
    // It tells of clubs too, but it is in the club that the player can do something.
    if (title == "Заявка в клуб" || title == "Вы приняты в клуб") return Phone::I->OpenApp(AppId::Clubs, 2);
    AppBase::OpenNote(title, text);
    TgChat::OpenNoted(title, text);
}

void ChatApp::MeetPlayer() {
    static Game::OfPlayer<bool> met;
    if (std::exchange(*met, true)) return;
    dialogs = nullptr;
    found = nullptr;
    dialogsAt = socialAt = -99;
    channelsAt.clear();
    filter.clear();
    query.clear();
    TgGroups::ForgetAll();
    StopSelect();
}

void ChatApp::Build(Ui& ui) {
    if (Tab != 0) StopSelect();
    if (NetUi::Offline(ui)) return DropBar();
    MeetPlayer();
    if (Tab == 2) return MePage(ui);
    if (Tab == 1) return Players(ui);
    Dialogs(ui);
}

void ChatApp::Redraw() {
    if (Phone::CurrentApp() == AppId::Chat && !TgChat::IsOpen()) Phone::I->RefreshNow();
}

void ChatApp::OpenChannel(const std::string& channel, const std::string& title, int32_t photo) {
    TgChat::Open(channel, title, photo);
}

// An open chat asks every few seconds, and wants to see him come and go.
bool ChatApp::OnlineOf(int64_t player) {
    constexpr float old = 12;
    if (player > 0 && Engine::Clock::Real() - dialogsAt > old) LoadDialogs();
    return player > 0 && dialogs && std::ranges::any_of(dialogs->dialogs, [=](auto& dialog) {
               return dialog.with == player && dialog.online;
           });
}

int64_t ChatApp::SeenOf(int64_t player) {
    int64_t seen = 0;
    if (player > 0 && dialogs)
        for (auto& dialog : dialogs->dialogs)
            if (dialog.with == player) seen = std::max(seen, dialog.seen);
    return seen;
}
