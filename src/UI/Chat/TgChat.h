// TgChat: the chat window. There is one at a time; it lies over the open app and shows one channel.
//
//     TgChat::Open(Net::DmChannel(player.id), player.nick, player.photo);
//     TgChat::Open("region:" + std::to_string(region), "Москва");
//
// The road of a message: the player types in the composer, and Send puts the text into the outbox. There it
// stays, on the disk, until the server has stored it; meanwhile the list shows it pale at its end. Whatever
// the server tells lands in Net::Chat (Net/Sync/ChatCache.h). The window sees Net::ChatVersion change, Fill
// looks for what has no row yet, and Bubble draws it.
//
//     Window.cpp       opening, closing, and what goes on while it is open
//     Header.cpp       the bar at the top
//     InputBar.cpp     the bar at the bottom: what it is made of, and how it rises with the keyboard
//     MessageList.cpp  which messages have rows         Scrolling.cpp  where the player looks
//     Bubble.cpp       one message as a row             BubbleHead.cpp, Quote.cpp  parts of it
//     Marks.cpp        what is read and what is hidden on this device; TgMute.h: who is muted, what is pinned
//     Outbox.h, Composer.cpp, Actions.cpp, Selection.h, Reactions.cpp, ChatMenu.cpp  what the player does
//     EventCards.cpp, CaseCard.cpp, AdCards.cpp  what the system says
//
// Who works inside the window reads on below the line. A callback that comes late asks Shows(channel) first.
#pragma once
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "Core/AppId.h"
#include "Engine/ScrollView.h"
#include "Game/OfPlayer.h"
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireMarket.h"
#include "UI/Chat/Palette.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Phone/IosSheet.h"
#include "UI/U.h"

namespace TgChat {

// `photo` is the version of the other player's. In the administration's `room` the player stays until he is
// released. Without a parent the window lies over the apps, and over a page that covers the whole phone.
void Open(const std::string& channel, const std::string& title, int32_t photo = 0, ObjectArg parent = nullptr,
          bool room = false);
void Close(bool force = false);  // a room is closed only with force
bool IsOpen();
std::string Channel();  // "" while it is closed
bool Shows(const std::string& channel);
float HeaderH();  // where the messages begin
// A note about a message leads to the talk it belongs to; one about anything else nowhere.
void OpenNoted(AppId app, const std::string& title, const std::string& text);
void Install();  // connects it to the phone and to everybody who opens chats

bool IsDm(const std::string& channel);  // a talk of two, in private or about a deal
int32_t FaceFor(int64_t player);        // his avatar, as far as the phone has seen it
// The other player of a private talk; 0 for any other channel, and when his account is gone.
int64_t Other(const std::string& channel);

// Read up to now; in server time. Unread counts what came since, `lastTime` is that of the newest message.
void MarkRead(const std::string& channel);
int64_t LastRead(const std::string& channel);
int32_t Unread(const std::string& channel, int64_t lastTime);

// What the messenger knows of people and groups. It sets these.
inline std::function<bool(int64_t player)> OnlineOf = [](auto) { return false; };
inline std::function<int64_t(int64_t player)> SeenOf = [](auto) { return int64_t(0); };  // 0 = never
inline std::function<int32_t(int64_t player)> FaceOf = [](auto) { return -1; };  // his avatar; -1 = not known
inline std::function<bool(const std::string& channel)> Deserted = [](auto&) {
    return false;
};  // no one answers
struct GroupNow {
    int32_t members = 0;  // 0 = not known yet
    int64_t call = 0;     // the call that is going on
    std::function<void(ObjectArg holder, float size)> avatar;
};
inline std::function<GroupNow(const std::string& channel)> GroupOf = [](auto&) { return GroupNow(); };
// Looks how it is now. Whoever is no longer in it is told, and its window closes.
inline std::function<void(const std::string& channel)> LoadGroup = [](auto&) {};

// What the marketplace adds to a talk about a listing. It sets these.
inline Action DealBar = [] {};  // the price of the deal and what to do next, under the header
inline std::function<std::vector<IosSheet::Item>()> DealItems = [] { return std::vector<IosSheet::Item>(); };

// ---------------------------------------------------------------------------------------------------------
// Inside the window

constexpr float PickerH = 300;  // of the panel with emoji and stickers
constexpr float BarH = 44;      // of the bar that shows what is answered or edited
constexpr float DealBarH = 52;  // of the bar under the header
constexpr size_t MaxRows = 100;

// All that begins anew with every opening. Objects read null when the window is gone.
struct Window {
    ObjectRef root;
    std::string channel, title;
    int32_t photo = 0;  // version of the other player's photo
    bool room = false;
    Ref<Engine::Text> subtitle;

    // The composer
    ObjectRef composer, area;     // the bar at the bottom, and the messages above it
    float baseBottom = 0;         // the composer's height
    Ref<PhoneInput> input;        // none where the player may only read
    Ref<Engine::Image> sendIcon;  // an arrow while there is something to send, else a microphone
    float kbLift = 0;             // how high the keyboard has raised the composer
    int64_t replyId = 0;          // the message that the next one answers, 0 = none
    int64_t editingId = 0;        // the own message that is being changed, 0 = none
    ObjectRef editBar;            // shows one of these two above the composer
    Ref<Engine::Text> emoIcon;    // on the button of the panel below
    ObjectRef picker;             // emoji and stickers
    bool pickerOpen = false;
    float sentAt = -1;  // when something was sent last, in seconds of Clock::Real

    // The list: rows in `content`, seen through `viewport`
    ObjectRef viewport, content;
    Ref<Engine::ScrollView> scroll;
    std::map<int64_t, ObjectRef> rows;  // of players' messages, by id
    std::set<int64_t> shown;            // messages that need no row any more: they have one, or were cut off
    bool deep = false;                  // the player looks far back: no row is cut off any more
    bool trimmed = false;               // rows were cut off at the top
    bool loadingOlder = false;
    bool animateNew = false;  // rows made now fade in
    bool outChanged = false;  // own messages on their way did, under a finger
    int32_t newCount = 0;     // messages that came below what the player looks at

    // Messages of one author in a row: the first has his name, the last his picture and the bubble's tail.
    struct Run {
        int64_t author = -1;  // -1 = the next message begins a run
        int32_t day = 0;      // the day of the last message, 20261231
        ObjectRef tail, avatar;
    } run;

    std::shared_ptr<NListingsRes> deal;  // what a talk about a deal is about
    ObjectRef dealBar;                   // shows it

    // Selection, where the player ticks messages
    bool picking = false;
    std::set<int64_t> picked;
};
inline Window win;
inline Game::OfPlayer<std::map<std::string, std::string>> drafts;  // what was typed and not sent, by channel

// Ids from here on belong to rows that no server knows: messages on their way.
constexpr int64_t FirstLocalId = INT64_MAX - 1'000'000;
constexpr bool Real(int64_t id) { return id > 0 && id < FirstLocalId; }

// Header.cpp
void BuildHeader(float statusH);
std::string Status();  // the line under the title
Color StatusColor();
void ShowStatus();

// InputBar.cpp
void BuildComposer();
void SetLift(float lift);  // raises the composer by the keyboard's height, and all above it
void FitArea();            // the messages end where composer, bar and picker begin
void ShowSendIcon();

// MessageList.cpp
void Fill(bool toEnd);                      // rows for all messages that have none yet
void Reflow(bool toEnd = true);             // all rows anew
void Rebuild(int64_t anchor);               // the same, and that message stays in view near the top
void LoadOlder();                           // from what was cut off, then from the server
void Trim();                                // cuts off rows above the newest MaxRows
void OlderBar();                            // the button for that, at the top, while there is more
void DateChip(int64_t time);                // "Сегодня"
std::shared_ptr<NMsg> FindMsg(int64_t id);  // in the open channel
void Empty();                               // the card of an empty channel
void Loading(const std::string& text);      // the card while it loads, or another text on it
void MarkRow(int64_t id, bool on);          // ticked in selection

// Scrolling.cpp
bool Touched();  // a finger is on the list: nothing moves beneath it
bool AtBottom();
void ScrollEnd();                      // to the newest message
void KeepPlace(const Action& change);  // what the player reads stays where it is on the screen
void NewBelow(int32_t count);          // counts on the button that leads to them
void BuildNewPill();
void TickNewPill();
void ToEnd();
void JumpTo(int64_t id);  // to a message, with a flash

// Marks.cpp
bool Hidden(int64_t id);  // deleted for the player alone
void Hide(int64_t id);    // of the open chat
bool HidesIn(const std::string& channel);

// Bubble.cpp. A row's place is counted from its lower left corner, or from the lower right one.
void Bubble(const std::shared_ptr<NMsg>& message);                           // adds its row at the end
int32_t DayOf(int64_t time);                                                 // 20261231, as in Run::day
void Pill(const std::string& text, int size, U::Wt weight, float maxWidth);  // a line of the system
ObjectRef Place(ObjectArg object, bool right, float x, float y, float w, float h);
float RoomW();  // how wide a row is

// Quote.cpp
void Quote(ObjectArg bubble, const NMsg& message, bool own, float x, float top, float w, float h);

// Messages that are one picture. Stickers and animated pictures have their catalogues; these tell how to draw
// what is in them, and nothing for any other text.
struct Picture {
    Vec2 size;
    bool moving = false;  // marked "GIF"
    std::function<void(ObjectArg box)> draw;
};
inline std::function<std::optional<Picture>(const std::string& text)> PictureIn = [](auto&) {
    return std::optional<Picture>();
};

// What stands inside a bubble in place of text -------------------------------------------------------------

struct Body {
    Vec2 size;
    std::string caption;                                             // text below it
    std::function<void(ObjectArg bubble, float x, float top)> draw;  // from the bubble's upper left corner
};
// Attachments.cpp: voice messages, calls, gifts and photos; none for plain text. `head` is the width that the
// author's name takes, `most` what there is.
std::optional<Body> BodyOf(const std::shared_ptr<NMsg>& message, bool own, float head, float most);

// Reactions.cpp
float ReactionRow(ObjectArg row, const std::shared_ptr<NMsg>& message, bool own, float edge);  // its height
void React(const std::shared_ptr<NMsg>& message, const std::string& emoji);

// EventCards.cpp: cards of the system, each a row of its own
void FxCard(const std::shared_ptr<NMsg>& message);    // somebody's luck
void WarCard(const std::shared_ptr<NMsg>& message);   // of clubs
void CaseCard(const std::shared_ptr<NMsg>& message);  // CaseCard.cpp: a car out of a loot case
void AdCard(const std::shared_ptr<NMsg>& message);    // AdCards.cpp: a car, a club, a job, shares

// What the player does ------------------------------------------------------------------------------------

// Outbox.h
void Send();                            // what stands in the composer: a new message, or an edit
void SendRaw(const std::string& text);  // a sticker; what is being typed stays
void PumpOutbox();                      // posts the next message that is due; every tick of the server link
void OnReconnect();
void OutRedraw();                        // the rows of messages on their way, at the end of the list
void Delivered(const std::string& lid);  // the server's copy is there: the outbox lets go of its own

// Composer.cpp
void StartReply(const std::shared_ptr<NMsg>& message);
void CancelReply();
void StartEdit(const std::shared_ptr<NMsg>& message);
void CancelEdit();
void KbLift(float height);  // the keyboard takes so much of the screen; 0 = it is gone
void SendOrVoice();         // the round button

// PhotoSheet.cpp
void AttachPhoto();

// Picker.cpp: emoji, stickers and animated pictures
void TogglePicker();

// Actions.cpp: what a tap on a message offers; Selection.h: where it ticks them instead
void MessageMenu(const std::shared_ptr<NMsg>& message, bool mine);

// ChatMenu.cpp
void ChatMenu();  // a tap on the header
void DeleteChat(const std::string& channel, const std::string& name, bool personal);

}  // namespace TgChat
