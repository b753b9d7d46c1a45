/*
 * Opens a chat as a layer over the phone, keeps it up to date and takes it down again. Its state
 * sits in the shared win, which Open replaces and Close resets, so one chat is open at a time.
 * Open builds the parts, fills the list from what is cached, asks for the first page and then
 * starts a ticker. On each tick Watch compares the counters in Net with those it drew last, and
 * redraws or adds messages. Late callbacks keep the root they began with, to notice that their
 * window has gone. Install ties all this to the hooks that other parts of the phone call.
 */
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Net/Link/Events.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/Schedule.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "UI/Chat/ChatWall.h"
#include "UI/Chat/Gifts.h"
#include "UI/Chat/Outbox.h"
#include "UI/Chat/TgChat.h"
#include "UI/Chat/TgMute.h"
#include "UI/Emoji/Gifs.h"
#include "UI/Emoji/Stickers.h"
#include "UI/Kit/Ticker.h"
#include "UI/Phone.h"
#include "UI/Phone/BackKey.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/IosSheet.h"
#include "UI/Phone/SheetView.h"
#include "UI/Stage/Stage.h"
#include "UI/Voice/VoiceAudio.h"

using namespace Engine;

namespace TgChat {
namespace {

// Ticks come every 0.25 s; the other periods are counted in ticks by Watch::Every.
constexpr float TickEvery = 0.25f, RedrawAtMostEvery = 0.75f, StatusEvery = 5;
constexpr float PollEvery = 3, PollEveryLive = 12;  // seconds; live events bring what is new by themselves

void BuildArea() {
    auto area = U::Img(win.root, Clear, 0, "Area");
    area->SetTouchable(true);  // the list is pulled between the messages too
    win.area = &area->object();
    FitArea();
    win.viewport = U::Stretch(U::New("VP", win.area));
    win.viewport->Add<RectClip>();

    win.content = U::New("Content", win.viewport);
    // Pivot and anchors lie on the lower edge, so the list grows upwards from the newest message.
    win.content->rect.SetPivot({0.5f, 0});
    win.content->rect.SetAnchors({0, 0}, {1, 0});
    win.content->rect.SetOffsets({0, 0}, {0, 0});
    U::VL(win.content, 2, 8, 8, 10, 10, Align::LowerCenter);
    U::FitV(win.content);
    // With at least the viewport's height, a short chat fills the view, and the lower alignment
    // keeps its few messages at the bottom.
    U::LE(win.content, {.minH = win.viewport->rect.Height()});
    U::Isolate(win.content);  // scrolling redraws nothing

    win.scroll = win.area->Add<ScrollView>();
    win.scroll->viewport = win.viewport;
    win.scroll->content = win.content;
    win.scroll->wheelStep = 40;
}

// What is new since the last look -------------------------------------------------------------------------

class Watch {
  public:
    // Takes the present counters as already drawn. It must therefore be built after the first
    // Fill, as Open does.
    Watch() { Look(); }

    void Tick() {
        // The viewport's height can change while the chat is open, so the least height is set anew
        // on each tick.
        U::LE(win.content, {.minH = win.viewport->rect.Height()});
        // Nothing is redrawn under the player's finger. The counters and outChanged stay untouched
        // meanwhile, so the news is picked up on the first tick after the touch.
        if (!Touched()) DrawNews();
        Poll();
        if (Every(status_, StatusEvery)) ShowStatus();
        ShowSendIcon();
        TickNewPill();
        Net::ViewingChannel = win.channel;
    }

  private:
    void DrawNews() {
        if (std::exchange(win.outChanged, false)) OutChanged(win.channel);
        // A redraw takes over the version as well, so new messages that came along with an edit
        // aren't added a second time.
        if (Changed())
            Redraw();
        else if (version_ != Net::ChatVersion)
            AddNew();
    }
    void Look() {
        edits_ = Net::EditsIn(win.channel);
        redraws_ = Net::RedrawAll;
        version_ = Net::ChatVersion;
    }
    // An edit that comes within 0.75 s of the last redraw has to wait. Look isn't called for it,
    // so the difference remains and a later tick finds it; new messages can still be added in
    // between.
    bool Changed() const {
        const bool old = edits_ != Net::EditsIn(win.channel) || redraws_ != Net::RedrawAll;
        return old && Clock::Real() - redrawnAt_ > RedrawAtMostEvery;
    }
    void Redraw() {
        Look();
        redrawnAt_ = Clock::Real();
        Show(Reflow);
    }
    void AddNew() {
        version_ = Net::ChatVersion;
        Show(Fill);
    }
    static void Show(void (*draw)(bool toEnd)) {
        // Must be read before drawing, which puts the new ids into win.shown. If 5 and 7 were
        // shown and 9 and 10 come in, upper_bound(7) finds two for the pill.
        const int64_t newest = win.shown.empty() ? 0 : *win.shown.rbegin();
        // At the bottom the list follows the new messages. Higher up the player's place is kept
        // and the pill tells how many came below.
        if (AtBottom()) {
            draw(true);
        } else {
            KeepPlace([=] { draw(false); });
            NewBelow(static_cast<int32_t>(std::distance(win.shown.upper_bound(newest), win.shown.end())));
        }
        MarkRead(win.channel);
    }
    // Without live events this is how messages arrive; with them it is a slower safety net. If
    // they drop out after 8 s of waiting, the shorter period has already passed and the next tick
    // polls.
    void Poll() {
        if (!Every(poll_, Net::Realtime() ? PollEveryLive : PollEvery)) return;
        Net::LoadChat(win.channel);
        if (win.channel.starts_with("grp:")) LoadGroup(win.channel);
    }
    // Counts a tick per call, so it must be called just once a tick for each counter. The wait has
    // to exceed the period: 3 s comes true on the 13th call, after 3.25 s.
    static bool Every(float& waited, float seconds) {
        waited += TickEvery;
        if (waited <= seconds) return false;
        waited = 0;
        return true;
    }

    int32_t edits_ = 0, redraws_ = 0, version_ = 0;
    // The negative start lets the very first redraw through, even just after the clock began.
    float redrawnAt_ = -RedrawAtMostEvery, poll_ = 0, status_ = 0;
};

// The first page. On a slow line it is asked for again, each time after a longer wait.
void Explain(const std::string& text) {
    if (win.shown.empty()) Loading(text);  // what the phone knows already is there to be read
}

// Asks for the first page and calls itself again until the chat is loaded. Attempts run from 0 to
// 4, so there are five requests at most, with pauses of 1.5, 2.5, 3.5 and 4.5 s between them.
void FirstLoad(const std::string& channel, int attempt) {
    constexpr int LastAttempt = 4;
    Net::LoadChat(channel, [=, root = win.root] {
        // The root catches a window that was closed, even if the same channel has been opened
        // again since; that one has its own first load.
        if (!root || !Shows(channel)) return;
        // A list with messages isn't filled while it is being touched; Watch looks after it later.
        if (win.shown.empty() || !Touched()) Fill(true);
        if (Net::ChatLoaded(channel)) {
            if (auto card = win.content->Find("Loading")) card->Destroy();
            if (win.shown.empty() && !win.content->Find("Empty")) Empty();
        } else if (attempt >= LastAttempt) {
            Explain("Не удалось загрузить сообщения — проверьте связь и откройте чат ещё раз");
        } else {
            Explain("Связь медленная — загружаем ещё раз…");
            // The tween moves nothing and serves only as a timer.
            Phone::I->Tween(
                static_cast<float>(attempt) + 1.5f, [](float) {},
                [=] {
                    if (root && Shows(channel)) FirstLoad(channel, attempt + 1);
                });
        }
    });
}

void FadeIn() {
    auto group = win.root->Add<Group>();
    // Slides in from 60 to the side and slows towards the end: halfway through the time only 15
    // remain. The group is checked because the chat can be closed before the tween is over.
    Phone::I->Tween(0.22f, [group](float t) {
        if (!group) return;
        group->SetAlpha(t);
        group->object().rect.SetPosition({(1 - t) * (1 - t) * 60, 0});
    });
}

}  // namespace

// The order matters: the old chat goes first, then win is set anew, and only then are the parts
// built, since they read win and store themselves in it. A jailed player gets only the jail chat
// or a room.
void Open(const std::string& channel, const std::string& title, int32_t photo, ObjectArg parent, bool room) {
    if (PhoneHooks::Jailed() && channel != "jail" && !room)
        return Phone::I->Toast("Телефон изъят — доступен только тюремный чат", true);
    // Forced, so that even a room gives way to the new chat.
    Close(true);
    // All that would hide it
    Phone::I->CloseCenter();
    Phone::I->CloseFolder(false);
    for (auto& sheet : std::vector(Phone::I->OpenSheets())) sheet->Close();
    IosSheet::Close();
    if (PhoneHooks::KeyboardOpen()) PhoneHooks::CloseKeyboard();  // it typed into something beneath
    win = Window{.channel = channel, .title = title, .photo = photo, .room = room};
    // Set after Close, which clears it.
    Net::ViewingChannel = channel;
    MarkRead(channel);

    // A page over the whole phone would else hide it.
    const auto layer = Stage::Top() ? Phone::I->fullscreen : Phone::I->onboard;
    win.root = U::Stretch(U::New("Tg", parent ? parent : ObjectArg(layer)));
    U::Isolate(win.root);
    ChatWall::Create(win.root, Bg);
    BackKey::On(win.root, [] { Close(); });
    BuildComposer();
    BuildArea();
    BuildHeader(Phone::I->StatusH);
    BuildNewPill();
    if (channel.starts_with("deal:")) DealBar();
    if (channel.starts_with("grp:")) LoadGroup(channel);

    // With nothing cached a card fills the list: "empty" if the server has answered before,
    // otherwise "loading", which FirstLoad removes.
    if (auto known = Net::CachedChat(channel); !known || known->empty())
        Net::ChatLoaded(channel) ? Empty() : Loading("Загружаем сообщения…");
    Fill(true);
    OutRedraw();
    ScrollEnd();
    FirstLoad(channel, 0);
    win.root->Add<Ticker>()->Set(TickEvery, [watch = Watch()]() mutable { watch.Tick(); });
    FadeIn();
}

// A room can't be left by the player; only a forced call closes it. Does nothing when no chat is
// open.
void Close(bool force) {
    if (!win.root) return;
    if (win.room && !force)
        return Phone::I->Toast("Выйти можно только после того, как администратор завершит беседу", true);
    // A recording must not outlive its chat; what was recorded is dropped.
    VoiceAudio::StopRecording(false);
    win.root->Destroy();
    win = {};
    Net::ViewingChannel.clear();
    // The chat app is redrawn at once if it is in front; otherwise the phone is only marked for a
    // later redraw.
    if (Phone::CurrentApp() == AppId::Chat)
        Phone::I->RefreshNow();
    else
        Phone::I->MarkDirty();
}

bool IsOpen() { return bool(win.root); }
std::string Channel() { return win.root ? win.channel : ""; }
bool Shows(const std::string& channel) { return win.root && win.channel == channel; }
float HeaderH() { return (Phone::I ? Phone::I->StatusH : 44) + 56; }

bool IsDm(const std::string& channel) { return channel.starts_with("dm:") || channel.starts_with("deal:"); }

// Finds the other player in a private chat: for player 12, "dm:12:34" gives 34. The result is 0
// for other kinds of channel, deals included, and also before sign-in or in a deserted chat.
int64_t Other(const std::string& channel) {
    if (!channel.starts_with("dm:") || !Net::Me || Deserted(channel)) return 0;
    for (auto& part : Strings::Split(channel.substr(3), ":"))
        if (auto id = Strings::ToInt(part); id && *id != Net::Me->id) return *id;
    return 0;
}

void OpenNoted(AppId app, const std::string& title, const std::string& text) {
    auto m = Net::MessageOfNote(app, title, text);
    if (!m || IsOpen()) return;  // the app is enough; or the player is held in a room
    const bool group = m->channel.starts_with("grp:");
    // A message from sender 0 has no player to answer, so only a group is opened for it.
    if (m->from == 0 && !group) return;
    Open(m->channel, group ? Net::GroupTitle(m->channel) : m->nick, group ? 0 : m->photo);
}

// Tells whether a text stands for a sticker or a looped picture, and how to draw it. An empty
// result means neither. The lambdas copy what was parsed, since they run after this returns.
static std::optional<Picture> PictureOf(const std::string& text) {
    if (auto sticker = Stickers::Parse(text))
        return Picture{{136, 136}, false, [=](ObjectArg box) {
                           U::Place(Stickers::Make(box, *sticker, 136), 0.5f, 0.5f, 0, 0, 136, 136);
                       }};
    const auto loop = Gifs::Parse(text);
    if (!loop) return {};
    const Vec2 size = Gifs::Fit(*loop, 230, 220);
    return Picture{size, true, [=](ObjectArg box) { Gifs::Make(box, *loop, size.x, size.y, 16); }};
}

void Install() {
    PictureIn = PictureOf;
    Net::MessagePreview = Stickers::Preview;
    TgGroups::KeepGifts();
    PhoneHooks::ChatOpen = IsOpen;
    PhoneHooks::ChatChannel = Channel;
    PhoneHooks::CloseChat = [] { Close(true); };
    // Asks politely, unlike CloseChat: in a room Close refuses and the result is false, so the
    // caller knows that the chat is still there.
    PhoneHooks::LeaveChat = [] {
        Close();
        return !IsOpen();
    };
    Net::MutedChat = [](auto& m) { return TgMute::Silent(m.from) || TgMute::HiddenIn(m.channel, m.from); };
    Schedule::ChatOutbox = [](float) { PumpOutbox(); };
    Net::On("_up", [](auto&) { OnReconnect(); });
}

}  // namespace TgChat
