/*
 * Builds the bar at the top of an open chat and words its status line. BuildHeader creates the
 * parts once under win.root and leaves win.subtitle behind, which ShowStatus refills later. What
 * kind of chat it is follows from how win.channel begins, so the picture, the status, the call
 * button and StartCall test the same prefixes; a new kind of channel has to be considered in each
 * of them. For a group the ticker on the call button keeps status and colour up to date.
 */
#include <cmath>

#include "Core/Icons.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/Schedule.h"
#include "Net/Sync/ChatCache.h"
#include "UI/Chat/Attachments.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/Ticker.h"
#include "UI/Online/MoscowTime.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Voice/GroupCallUi.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace TgChat {
namespace {

// The picture at the right ---------------------------------------------------------------------------------

struct ChannelLook {
    std::string_view begins;
    Color color;
    Ic icon;
};
// Avatar takes the first entry that fits, so order matters. It uses the result without a check, so
// the last entry has to fit whatever the others leave over.
constexpr ChannelLook looks[] = {
    {"qel:", U::Hex("#E5484D"), Ic::Shield},    {"jail", U::Hex("#B45309"), Ic::Lock},
    {"global", U::Hex("#3390EC"), Ic::Globe},   {"region:", U::Hex("#22C55E"), Ic::Pin},
    {"club:", U::Hex("#F59E0B"), Ic::Users},    {"grp:", U::Hex("#3390EC"), Ic::Users},
    {"news", U::Hex("#F97316"), Ic::Megaphone}, {"dm:", U::Hex("#00AAFF"), Ic::User},
    {"", U::Hex("#00AAFF"), Ic::Tag},
};

// Tries three sources in turn: the face and photo of the other player, the picture that a group
// draws itself, and at last a coloured disc with a sign from looks. The first that exists ends the
// search.
void Avatar(ObjectArg holder) {
    constexpr float size = 38;
    if (const int64_t other = Other(win.channel)) {
        Widgets::AvatarInto(holder, FaceFor(other), win.title, size);
        return NetUi::PhotoFor(holder, other, size, win.photo);
    }
    if (auto group = GroupOf(win.channel); group.avatar) return group.avatar(holder, size);
    auto look = std::ranges::find_if(looks, [](auto& l) { return win.channel.starts_with(l.begins); });
    // A corner radius of half the size, 19 of 38, turns the square into a disc.
    auto disc = U::Stretch(U::Img(holder, look->color, size / 2, "C"));
    U::Stretch(U::Sprite(disc, Icons::Get(look->icon), White), 9, 9, 9, 9);
}

// What can be tapped ---------------------------------------------------------------------------------------

void BackButton(ObjectArg head, float y) {
    // y is the middle of the bar, measured down from the top. Adding half the height, 22 of 44,
    // centres the button there; the call button does the same with 20 of 40.
    auto back = U::Place(U::New("Back", head), 0, 1, 6, -y + 22, 100, 44);
    U::Place(U::Sprite(back, Icons::Get(Ic::ChevronL), Blue), 0, 0.5f, 4, 0, 22, 22);
    U::Place(U::TxtW(back, "Чаты", 17, Blue, Align::MiddleLeft, U::Wt::Regular), 0, 0.5f, 28, 0, 70, 24);
    U::Clickable(back, [] { Close(); });
}

// For a group the number follows the four characters of the prefix: "grp:12" gives 12, and what is
// no number gives 0. Other chats go to CallBack.
void StartCall() {
    if (!win.channel.starts_with("grp:")) return CallBack();
    GroupCallUi::StartOrJoin(Strings::ToInt(win.channel.substr(4)).value_or(0), win.title);
}

// While a group talks, its button glows.
void ShowCall(Ref<Image> icon) {
    // The ticker comes by ten times a second, so a call that begins or ends shows in the status
    // text too.
    ShowStatus();
    // Swings between 0 and 0.5, so the green goes at most halfway to white. One swing takes 2π /
    // 4, about 1.6 seconds.
    const float glow = 0.25f + 0.25f * static_cast<float>(std::sin(4 * Clock::Now()));
    icon->SetColor(GroupOf(win.channel).call > 0 ? Lerp(NetUi::Green, White, glow) : Blue);
}

void CallButton(ObjectArg head, float y) {
    auto button = U::Place(U::New("CallBtn", head), 1, 1, -58, -y + 20, 40, 40);
    auto icon = U::Sprite(button, Icons::Get(Ic::Handset), Blue);
    U::Stretch(icon, 9, 9, 9, 9);
    U::Clickable(button, StartCall);
    if (win.channel.starts_with("grp:")) button->Add<Ticker>()->Set(0.1f, [icon] { ShowCall(icon); });
}

// A running call goes before the number of members. A count below 1 is not shown, only the bare
// word.
std::string GroupStatus() {
    const auto group = GroupOf(win.channel);
    if (group.call > 0) return "идёт групповой звонок · нажмите 📞";
    if (group.members < 1) return "группа";
    return std::to_string(group.members) + " " +
           Fmt::Plural(group.members, "участник", "участника", "участников");
}

// A time below 1 means that there is none to show, hence the vague wording.
std::string PlayerStatus(int64_t player) {
    if (OnlineOf(player)) return "в сети";
    const int64_t seen = SeenOf(player);
    return seen < 1 ? "был(а) недавно" : "был(а) " + QelUi::Seen(seen);
}

}  // namespace

// The one of the list of chats, else that of his messages anywhere, else the one that he had where the player
// chose to write to him; or one by his number.
int32_t FaceFor(int64_t player) {
    // A negative face means none; 0 is a face like the others and must not be skipped.
    if (const int32_t face = FaceOf(player); face >= 0) return face;
    // Goes through each cached chat from its newest message back. The first hit counts, so it is
    // the newest of its chat, not of all chats.
    for (auto& [channel, known] : Net::Chat)
        for (auto m = known->rbegin(); m != known->rend(); ++m)
            if ((*m)->from == player) return (*m)->avatar;
    const int32_t seen = NetUi::FaceSeen(player);
    // The remainder gives a player the same face each time: number 25 gets face 1.
    return seen >= 0 ? seen : static_cast<int32_t>(player % 12);
}

// The tests run from the top and the first that fits decides. Deserted has to come before "dm:",
// or a deleted account would get a line about when it was last seen.
std::string Status() {
    auto is = [](std::string_view kind) { return win.channel.starts_with(kind); };
    // Never shows fewer than one: a count of 0 becomes 1.
    if (is("global")) return "общий чат · " + std::to_string(std::max(1, Net::OnlineCount)) + " в сети";
    if (is("jail")) return "СИЗО № 1 · только для сидящих";
    if (is("news")) return "события сервера · только чтение";
    if (is("qel:"))
        return win.room ? "администрация QEL · выйти нельзя" : "приватная беседа с администрацией";
    if (is("region:")) return "чат региона";
    if (is("club:")) return "чат клуба";
    if (is("deal:")) return "сделка на ReruDuvoе";
    if (is("grp:")) return GroupStatus();
    if (Deserted(win.channel)) return "аккаунт удалён";
    if (is("dm:")) return PlayerStatus(Other(win.channel));
    return Net::Realtime() ? "личная переписка" : "обновление каждые 3 с";
}

Color StatusColor() { return win.channel.starts_with("dm:") && OnlineOf(Other(win.channel)) ? Blue : Sub; }

// Does nothing while there is no subtitle, so it may be called before the header is built.
void ShowStatus() {
    if (!win.subtitle) return;
    win.subtitle->SetText(Status());
    win.subtitle->SetColor(StatusColor());
}

// statusH is the height kept free at the top. Title, status and buttons are placed below it; with
// 44 the middle lies at 72.
void BuildHeader(float statusH) {
    auto head = U::Img(win.root, U::A(Bar, 0.94f), 0, "Head");
    head->SetTouchable(true);
    U::TopStrip(head, 0, HeaderH());
    const float middle = statusH + 28;

    auto title = Ellipsis::Line(head, Strings::Literal(win.title), 16, Text, U::Wt::SemiBold,
                                Align::MiddleCenter, "Title");
    U::Place(title, 0.5f, 1, 0, -statusH - 12, 230, 22);
    win.subtitle = U::TxtW(head, "", 12, Sub, Align::MiddleCenter, U::Wt::Regular, "Status");
    U::Place(win.subtitle, 0.5f, 1, 0, -statusH - 32, 230, 18);
    // Needs win.subtitle, which is made just above; the empty text is replaced here at once.
    ShowStatus();
    auto avatar = U::Place(U::New("Ava", head), 1, 1, -14, -middle + 19, 38, 38);
    Avatar(avatar);

    // In a room there is no menu, no way back and no call, in keeping with the status that says
    // one cannot leave.
    if (!win.room) {
        auto hit = U::Place(U::New("Hit", head), 0.5f, 1, 60, -statusH - 4, 270, 50);
        U::Clickable(hit, ChatMenu, false);
        BackButton(head, middle);
        if (win.channel.starts_with("grp:") || Other(win.channel) > 0) CallButton(head, middle);
    }
    U::BottomStrip(U::Img(head, U::A(Black, 0.35f), 0, "Line"), 0, 1);
}

}  // namespace TgChat
