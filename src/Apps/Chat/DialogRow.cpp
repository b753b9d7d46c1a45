// One line of the list of chats, and what one can do with it.
#include <algorithm>

#include "Apps/Chat/ChatApp.h"
#include "Apps/Chat/Faces.h"
#include "Apps/Chat/TgGroups.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Sync/Social.h"
#include "UI/Chat/TgChat.h"
#include "UI/Chat/TgMute.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone/IosSheet.h"
#include "UI/Voice/GroupCallUi.h"

using namespace Engine;
using Strings::Literal;

namespace {

// Shared by faces, group pictures and discs. Texts start at 76, to the right of it.
constexpr float AvatarSize = 52;
constexpr Color Accent = U::Hex("#3390EC");

// The player of a private talk, as far as the list knows him
NPlayer Partner(const ChatApp::Row& r) {
    // The face helpers want an NPlayer. Only what a row holds is filled in; the level, the club
    // tag and the rest keep their defaults, so this is for drawing only. Texts uses it for groups
    // and public channels too: their title passes as the nick and the id is 0.
    NPlayer player;
    player.id = r.with;
    player.nick = r.title;
    player.avatar = r.avatar;
    player.photo = r.photo;
    player.role = r.role;
    player.online = r.online;
    return player;
}

// A radius of 26 on a side of 52 makes the square a circle. The icon is inset by 13 on each side,
// which leaves it 26 wide.
void Disc(ObjectArg holder, const ChatApp::Row& r) {
    auto disc = U::Stretch(U::Img(holder, r.color, AvatarSize / 2, "Disc"));
    U::Stretch(U::Sprite(disc, Icons::Get(r.icon), White), 13, 13, 13, 13);
}

// The outer square has the card's colour and cuts the badge out of the picture. Of its 22 the
// inset of 3 leaves 16 for the green, and the next one 10 for the handset.
void CallBadge(ObjectArg holder, Color card) {
    auto rim = U::Place(U::Img(holder, card, 10, "Call"), 1, 0, 3, -3, 22, 22);
    auto badge = U::Stretch(U::Img(rim, U::Hex("#22C55E"), 8), 3, 3, 3, 3);
    U::Stretch(U::Sprite(badge, Icons::Get(Ic::Handset), White), 3, 3, 3, 3);
}

// Three cases: a talk with a known player shows his face, any other row that is no group a
// coloured disc with its icon, and a group its own picture, with a badge while a call is going on.
// A deserted talk has 0 in with and so gets the disc. The returned object is what Tick is put on.
ObjectRef Picture(ObjectArg row, const ChatApp::Row& r, Color card) {
    if (!r.grp && r.with > 0) return Faces::Avatar(row, Partner(r), AvatarSize, card);
    auto holder = Faces::Holder(row, AvatarSize);
    if (!r.grp) {
        Disc(holder, r);
        return holder;
    }
    TgGroups::AvatarInto(holder, r.gav, r.title, AvatarSize);
    if (r.call > 0) CallBadge(holder, card);
    return holder;
}

// In selection, over the picture's corner
void Tick(ObjectArg picture, bool on) {
    auto tick = U::Img(picture, on ? Accent : Color{0.05f, 0.08f, 0.11f, 0.85f}, 12, "Tick");
    U::Place(tick, 1, 0, 4, -4, 24, 24);
    if (on) U::Stretch(U::Sprite(tick, Icons::Get(Ic::Check), White), 5, 5, 5, 5);
    Ui::Border(tick, 12, 0.95f);
}

// Today's messages show the hour, others the date. Days are compared as text from the same
// Clock::Format, so the change comes with the calendar day and not after 24 hours: a message of
// 23:50 shows its date ten minutes later.
std::string Moment(int64_t time) {
    const auto day = [](double utc) { return Clock::Format(utc, "yyyyMMdd"); };
    const auto utc = static_cast<double>(time);
    return Clock::Format(utc, day(utc) == day(Clock::Utc()) ? "HH:mm" : "dd.MM");
}

void Mark(ObjectArg row, Ic icon, float alpha, float right, float y, float size) {
    U::Place(U::Sprite(row, Icons::Get(icon), U::A(TgChat::Sub, alpha)), 1, 0.5f, -right, y, size, size);
}

// The width grows with the text but not below the height of 22: "7" would give 18 and gets 22,
// "42" gives 26, and "99+", the longest, 34.
void Unread(ObjectArg row, int32_t unread, bool silent) {
    const std::string count = unread <= 99 ? std::to_string(unread) : "99+";
    const float width = std::max(22.0f, 8 * static_cast<float>(count.size()) + 10);
    auto badge = U::Img(row, silent ? U::Hex("#3E546A") : Accent, 11, "Unread");
    U::Place(badge, 1, 0.5f, -14, -12, width, 22);
    U::Stretch(U::TxtW(badge, count, 12, White, Align::MiddleCenter, U::Wt::SemiBold));
}

void Texts(ObjectArg row, const ChatApp::Row& r) {
    const auto player = Partner(r);
    Faces::Line(row, Faces::Name(player), 16, Faces::NameColor(player), U::Wt::SemiBold,
                {.left = 76, .right = 64, .bottom = 2, .top = 24});
    // A message may have several lines and the row has room for one, so line breaks become spaces.
    Faces::Line(row, Strings::Replace(r.last, "\n", " "), 14, TgChat::Sub, U::Wt::Regular,
                {.left = 76, .right = 44, .bottom = -22, .top = 0});
    // A time of 0 means that there is no message, and formatting it would show a date from 1970.
    if (r.time <= 0) return;
    auto time = U::TxtW(row, Moment(r.time), 12, r.unread > 0 ? TgChat::Blue : TgChat::Sub, Align::UpperRight,
                        U::Wt::Regular, "Time");
    U::Place(time, 1, 0.5f, -14, 14, 60, 18);
}

}  // namespace

void ChatApp::RowUi(Ui& ui, const Row& r, bool sep) {
    const bool picked = choice->selecting && choice->selected.contains(r.channel),
               silent = TgMute::Silent(r.with);
    auto row = Faces::Row(ui, 72, picked ? Color{0.2f, 0.56f, 0.93f, 0.16f} : Clear);
    auto picture = Picture(row, r, ui.T.card);
    if (choice->selecting) Tick(picture, picked);
    Texts(row, r);
    if (silent) Mark(row, Ic::Bell, 0.7f, 74, 14, 13);
    // The number and the pin share the same place at the right edge, and the number wins. A pinned
    // chat with unread messages therefore shows no pin, though it keeps its place at the top.
    if (r.unread > 0)
        Unread(row, r.unread, silent);
    else if (TgPins::Has(r.channel))
        Mark(row, Ic::Pin, 0.85f, 16, -12, 15);
    if (sep) Faces::Separator(row, 76);

    // The row is copied, as the press comes after this build. Whether chats are being selected is
    // read at the press. Normally a tap opens the chat and holding starts a selection with it;
    // while selecting, a tap adds or removes the chat and holding opens its menu.
    auto tap = [r] { choice->selecting ? Toggle(r.channel) : OpenChannel(r.channel, r.title, r.photo); };
    auto hold = [r] { choice->selecting ? RowMenu(r) : StartSelect(r.channel); };
    U::Pressable(row, LongPress::Guard(row, tap, hold), 0.985f);
}

// A member count below 1 is taken as not known and leaves the subtitle empty. The call entry
// changes its wording with r.call, but both wordings lead to the same StartOrJoin.
void ChatApp::GroupMenu(const Row& r) {
    const auto members = r.members < 1 ? ""
                                       : std::to_string(r.members) + " " +
                                             Fmt::Plural(r.members, "участник", "участника", "участников");
    IosSheet::Actions(Literal(r.title), members,
                      {{"Открыть", [=] { OpenChannel(r.channel, r.title); }},
                       {"Информация о группе", [=] { TgGroups::Info(r.channel); }},
                       {r.call > 0 ? "Войти в звонок" : "Групповой звонок",
                        [=] { GroupCallUi::StartOrJoin(TgGroups::Id(r.channel), r.title); }},
                       {"Очистить историю", [=] { TgChat::DeleteChat(r.channel, r.title, false); }, true}});
}

// Builds the menu from what the row has. Profile and blocking need a player, so a deserted talk
// offers neither. Adding to contacts is left out for deals and for those who are contacts already.
// A deal with player 7, for example, offers opening, profile, blocking and deleting.
void ChatApp::RowMenu(const Row& r) {
    if (r.grp) return GroupMenu(r);
    // Private talks and deals can be deleted as a whole; elsewhere the last entry only offers to
    // clear the history. The same flag goes to TgChat::DeleteChat.
    const bool deal = r.channel.starts_with("deal:"), personal = deal || r.channel.starts_with("dm:");
    std::vector<IosSheet::Item> items{{"Открыть", [=] { OpenChannel(r.channel, r.title, r.photo); }}};
    if (r.with > 0) items.push_back({"Профиль", [=] { NetUi::PlayerSheet(r.with); }});
    if (r.with > 0 && !deal && !Net::IsContact(r.with))
        items.push_back(
            {"Добавить в контакты", [=] { Net::SocialAction("add", r.with, r.title + " в контактах"); }});
    if (r.with > 0) items.push_back({"Заблокировать", [=] { IosSheet::Block(r.with, r.title, {}); }, true});
    items.push_back({personal ? "Удалить чат" : "Очистить историю",
                     [=] { TgChat::DeleteChat(r.channel, r.title, personal); }, true});
    IosSheet::Actions(Literal(r.title), "", items);
}
