// ChatApp: the messenger "Телега": the list of chats, the player's contacts, and what others see of him. A
// chat itself is a window over the app (UI/Chat/TgChat.h).
//
//     ChatApp::OpenChannel(Net::DmChannel(player.id), player.nick, player.photo);
//
//     Chat/Dialogs.cpp    the list of chats        Chat/DialogRow.cpp  one line of it, and what it offers
//     Chat/Selection.cpp  acting on several chats  Chat/Contacts.cpp   contacts, and the search for players
//     Chat/OwnPage.cpp    the player himself, and who may write to him
//     Chat/TgGroups.h     group chats
//
// Who is read, pinned or muted is kept on the phone (UI/Chat/TgMute.h); everything else the server tells.
// Names and messages are texts of other people: they go through Strings::Literal where they are shown.
#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "Game/OfPlayer.h"
#include "Net/Wire/WireChat.h"
#include "UI/AppBase.h"
#include "UI/Online/Answer.h"
#include "UI/Online/UnderWay.h"

// The player's contacts and those he blocked: the same that Net::Social keeps for everybody.
class PeopleAnswer : public Answer<NSocialRes> {
  public:
    PeopleAnswer() : Answer("/api/social", {.every = 20}) {}
    Net::Reply<NSocialRes> Await(Ui& ui);

  private:
    void Send(const std::string& path, std::function<void(ReplyPtr)> done) override;
};

class ChatApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Chat; }
    std::string Subtitle() const override { return "Мессенджер вендароов"; }
    std::vector<std::string> Tabs() const override { return {"Чаты", "Контакты", "Я"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Comment, Ic::Users, Ic::User}; }
    const ::Theme& Theme() const override { return th; }
    void OnOpen() override;
    void Build(Ui& ui) override;
    bool FromServer() const override { return true; }
    void OpenNote(const std::string& title, const std::string& text) override;

    static const ::Theme th;
    static void Install();  // connects it to the chat window and to the notes
    static void OpenChannel(const std::string& channel, const std::string& title, int32_t photo = 0);
    static bool OnlineOf(int64_t player);  // as far as the list of chats tells
    static bool Deserted(const std::string& channel);
    static int32_t FaceOf(int64_t player);         // his avatar, -1 = not known
    static int64_t SeenOf(int64_t player);         // when he was last there, 0 = not known
    static void Gone(const std::string& channel);  // it has left the player's list

    static PeopleAnswer people;

    // One line of the list of chats
    struct Row {
        std::string channel, title;
        std::string last;                         // the newest message, or what the channel is for
        int64_t time = 0;                         // of that message, 0 = there is none
        int64_t with = 0;                         // the other player of a private talk
        int64_t call = 0;                         // the group's call that is going on
        int32_t avatar = 0, photo = 0, role = 0;  // of the other player
        int32_t unread = 0;
        int32_t gav = 0, members = 0;  // the group's picture, and how many are in it
        bool online = false, grp = false;
        Ic icon = Ic::User;  // of a channel without a face
        Color color;
    };

  private:
    static void Redraw();  // when the app is what the player looks at

    // The list of chats
    static void Dialogs(Ui& ui);
    static std::vector<Row> Collect();
    static Row Channel(const std::string& ch, const std::string& title, Ic icon, Color c);
    static void Heard(const NDialogsRes& list);  // each list that the server tells
    static void Drop(const std::function<bool(const NDialog&)>& gone);
    static void DealsButton(Ui& ui);
    static void ClearDeals();
    static void RowUi(Ui& ui, const Row& r, bool sep);
    static void RowMenu(const Row& r);
    static void GroupMenu(const Row& r);

    // Selection holds channels, not rows: what the search hides stays selected.
    static void SelHeader(Ui& ui, size_t pinned);
    static void SelBar(Ui& ui, const std::vector<Row>& all);
    static void DropBar();
    static void Toggle(const std::string& ch);
    static void StartSelect(const std::string& ch = "");
    static void StopSelect();  // the caller redraws
    static void EndSelect();
    static void KeepSelected(const std::vector<Row>& all);  // what is still in the list
    static void Pin(const std::vector<Row>& chosen, bool on);
    static void MarkRead(const std::vector<Row>& chosen);
    static void Silence(const std::vector<Row>& players, bool on);
    static void Delete(const std::vector<Row>& chosen);
    static void ClearAll(const std::vector<Row>& chosen, bool personal);
    static void Forget(const std::string& channel);  // after the server has

    // Contacts
    static void Players(Ui& ui);
    static void PersonMenu(const NPlayer& p);

    // The player's own page
    static void MePage(Ui& ui);
    static void Privacy(Ui& ui);

    static Answer<NDialogsRes> dialogs;
    struct Choice {
        std::map<std::string, float> channelsAt;  // when the common chats were last asked for
        std::string filter, query;                // as typed: among the talks, among all players
        bool selecting = false;
        std::set<std::string> selected;
    };
    static Game::OfPlayer<Choice> choice;
    inline static ObjectRef selBar;
    static Answer<NSearchRes> found;
    inline static UnderWay changingPrivacy;
};
