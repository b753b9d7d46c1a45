/*
 * Holds the pieces that the online screens share: the card shown while there is no connection, the
 * waiting sign, texts about players and firms, avatars, and chat messages. Each drawing function
 * adds to the Ui or object it is given and keeps no state of its own; what it shows is read from
 * Net and from its arguments at that moment, so a change appears when the screen is built again.
 * Mine decides in one place who the player himself is, which settles both whose photo is used and
 * on which side a message stands.
 */
#include "UI/Online/NetUi.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Link.h"
#include "Net/Link/ServerClock.h"
#include "Net/Link/Session.h"
#include "UI/Motion/Motion.h"
#include "UI/Motion/Spinner.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"

using namespace Engine;

namespace NetUi {
namespace {

// False for everybody while nobody is logged in.
bool Mine(int64_t player) { return Net::Me && Net::Me->id == player; }

// Regions come as an index into the table. Null stands for one outside it, such as -1, and the
// callers then fall back to the whole country or to an empty city.
const Region* RegionOf(int32_t region) {
    auto& all = Data::Regions();
    return region >= 0 && static_cast<size_t>(region) < all.size() ? &all[static_cast<size_t>(region)]
                                                                   : nullptr;
}

}  // namespace

// The connection ------------------------------------------------------------------------------------------

bool Offline(Ui& ui) {
    // NeedOnline's text is both the condition and the title. An empty one means that the page can
    // go on; otherwise the card is drawn and true tells the caller so.
    const auto why = Net::NeedOnline();
    if (why.empty()) return false;
    auto card = ui.In(ui.Card(16, 10, U::Hex("#14161C")));
    auto head = card.In(card.Row(-1, 12));
    auto badge = head.IconBadge(Net::Busy ? Ic::Clock : Ic::Globe, Amber, 42);
    // The icon inside the badge pulses, not the badge itself, so there has to be a child to take.
    if (Net::Busy && badge->ChildCount()) badge->Child(0)->Add<Pulse>();
    head.TwoLine(Net::Busy ? "Подключаемся…" : why, "Сервер: " + Net::ServerName(), 15);
    // While a new attempt is running, the error of the last one is left out.
    if (!Net::LastError.empty() && !Net::Busy)
        card.W(Strings::Literal(Net::LastError), 11, U::Wt::Regular, card.T.sub2);

    auto buttons = card.In(card.Row(42, 8));
    buttons.FlexButton("Повторить",
                       [] {
                           Net::Reconnect();
                           Phone::I->Toast("Подключаемся к серверу " + Net::ServerName());
                       },
                       {.icon = Ic::Swap, .h = 42});
    buttons.FlexButton("Сервер", [] { Phone::I->OpenApp(AppId::Settings); }, Btn::Glass,
                       {.icon = Ic::Gear, .h = 42});
    if (Net::DevMode())
        card.W("Режим разработчика: адрес сервера меняется в Настройках → Онлайн.", 11, U::Wt::Regular,
               card.T.sub2);
    return true;
}

void Loading(Ui& ui, const std::string& what) {
    auto box = U::New("Loading", ui.Root);
    U::VL(box, 10, 0, 0, 26, 26, Align::MiddleCenter);
    // Fits its contents: 26 above, 28 for the spinner, a gap of 10, 18 for the text and 26 below
    // make 108.
    U::LE(box, 110);
    Spinner::Create(box, 28, ui.T.sub);
    U::LE(U::TxtW(box, what, 13, ui.T.sub, Align::MiddleCenter, U::Wt::Regular), 18);
}

// Texts ---------------------------------------------------------------------------------------------------

int64_t Now() { return static_cast<int64_t>(ServerClock::Now()); }
// Never negative: a moment ahead of the server's clock counts as just now.
double Ago(int64_t unix) { return static_cast<double>(std::max<int64_t>(0, Now() - unix)); }

std::string RegionName(int32_t region) {
    auto* row = RegionOf(region);
    return row ? row->name : "Россия";
}
std::string City(int32_t region) {
    auto* row = RegionOf(region);
    return row ? row->city : "";
}

// Above 2 everything is a company, and whatever is neither 1 nor 2 below that, zero and negative
// values included, is a private person.
std::string BizName(int32_t form) {
    if (form > 2) return "ООО";
    return form == 2 ? "ИП" : form == 1 ? "Самозанятый" : "Физлицо";
}

// Adds the legal form to a firm's name, but not twice. With form 3 «Ромашка» is put in quotes
// after ООО, and with form 2 it becomes ИП Ромашка. A name that already starts with a form or has
// a quote mark stays as the player wrote it, and forms below 2 show no name at all.
std::string BizTitle(int32_t form, const std::string& name) {
    const auto title = Strings::Trim(name);
    if (form < 2 || title.empty()) return BizName(form);
    if (title.starts_with("ООО") || title.starts_with("ИП") || Strings::Contains(title, "«")) return title;
    return form == 2 ? "ИП " + title : BizName(form) + " «" + title + "»";
}

std::string Seen(const NPlayer& player) {
    if (player.online) return "в сети";
    if (player.lastSeen < 1) return "давно";
    const auto ago = Fmt::Ago(Ago(player.lastSeen));
    // Compares with the very word that Fmt::Ago returns for the present, so the two must change
    // together.
    return "был(а) " + (ago == "сейчас" ? "только что" : ago);
}

// People --------------------------------------------------------------------------------------------------

void PhotoFor(ObjectArg avatar, int64_t id, float size, int32_t version) {
    // The player's own photo is taken from what this phone holds; others are found by id and
    // version.
    if (Mine(id))
        AvatarPhotos::Overlay(avatar, AvatarPhotos::Mine, size);
    else
        AvatarPhotos::Into(avatar, id, version, size);
}

ObjectRef Ava(Ui& ui, int32_t style, const std::string& nick, float size, bool online, int64_t id,
              int32_t photo) {
    auto avatar = ui.Avatar(style, nick, size);
    // A namesake is taken for the player himself where only names are known.
    if (auto mine = id > 0 && !Mine(id) ? avatar->Find("Photo") : nullptr) mine->Destroy();
    AvatarPhotos::Into(avatar, id, photo, size);
    if (!online) return avatar;
    auto ring = U::Img(avatar, ui.T.bg, 0.16f * size, "OnRing");
    // The sizes follow the avatar's. At 50 the ring is 16 across with a radius of 8, and the inset
    // of 2.5 leaves a green dot of 11, so both come out round.
    U::Place(ring, 1, 0, 1, -1, 0.32f * size, 0.32f * size);
    const float inset = 0.05f * size;
    U::Stretch(U::Img(ring, Green, 0.11f * size, "On"), inset, inset, inset, inset);
    return avatar;
}

void RankBadge(Ui& ui, int32_t place) {
    constexpr const char* medals[] = {"#E8C766", "#CBD5E1", "#D19A66"};
    // Also guards the index into medals: place 0 or 4 takes the plain look and never reaches the
    // array.
    const bool medal = place >= 1 && place <= 3;
    const Color color = medal ? U::Hex(medals[place - 1]) : U::A(White, 0.08f);
    auto badge = U::Img(ui.Root, medal ? U::A(color, 0.22f) : color, 10, "Rank");
    U::LE(badge, {.h = 30, .w = 30, .flexW = 0});
    U::Stretch(U::TxtW(badge, std::to_string(place), medal ? 14 : 12, medal ? color : ui.T.sub,
                       Align::MiddleCenter, U::Wt::Bold));
}

// One chat message ----------------------------------------------------------------------------------------

namespace {

Ref<Image> Bubble(ObjectArg row, std::string_view name, Color color, float radius) {
    auto bubble = U::Img(row, color, radius, name);
    U::VL(bubble, 2, 12, 12, 7, 7);
    return bubble;
}

// The width is the text's own plus 26, which covers the bubble's side paddings of 12 each and
// leaves 2 spare. It stops at 320.
void SystemMsg(ObjectArg row, const Theme& theme, const std::string& said) {
    auto bubble = Bubble(row, "Sys", U::A(White, 0.06f), 12);
    auto text = U::TxtW(bubble, said, 12, theme.sub, Align::MiddleCenter, U::Wt::Medium);
    U::LE(bubble, {.w = std::min(text->PreferredWidth() + 26, 320.0f), .flexW = 0});
}

// Msg needs the width because a long name over a short text must widen the bubble. A level below 1
// is left out.
float Author(ObjectArg bubble, const NMsg& m, Color accent) {  // its width
    auto name = m.nick + (m.level >= 1 ? " · ур. " + std::to_string(m.level) : "");
    auto author = U::TxtW(bubble, Strings::Literal(name), 12, Lerp(accent, White, 0.35f), Align::UpperLeft,
                          U::Wt::SemiBold, "Author");
    // The id is copied, since the message may be gone by the time of the tap.
    U::Clickable(author, [id = m.from] { PlayerSheet(id); }, false);
    return author->PreferredWidth();
}

}  // namespace

// Sender 0 is the system, whose text stands in the middle without author or time. For the others
// the order of children makes the side: a flexible space put first pushes the player's own bubble
// to the right, and one put last keeps other people's on the left. Without showAuthor both the
// avatar and the name are left out.
void Msg(Ui& ui, const NMsg& m, Color accent, bool showAuthor) {
    const bool own = Mine(m.from), system = m.from == 0;
    auto row = U::New("Msg", ui.Root);
    U::HL(row, 8, 0, 0, 0, 0, system ? Align::UpperCenter : own ? Align::UpperRight : Align::UpperLeft);
    if (system) return SystemMsg(row, ui.T, Strings::Literal(m.text));

    auto line = ui.In(row);
    if (own)
        line.Flex();
    else if (showAuthor)
        U::Clickable(Ava(line, m.avatar, m.nick, 32, false, m.from, m.photo),
                     [id = m.from] { PlayerSheet(id); });
    auto bubble = Bubble(row, "Bubble", own ? accent : U::Hex("#22252D"), 18);
    const float author = !own && showAuthor ? Author(bubble, m, accent) : 0;
    auto text = U::TxtW(bubble, Strings::Literal(m.text), 14, White, Align::UpperLeft, U::Wt::Regular);
    U::TxtW(bubble, Clock::Format(static_cast<double>(m.time), "HH:mm"), 10,
            own ? U::A(White, 0.6f) : ui.T.sub2, Align::LowerRight, U::Wt::Regular, "Time");
    // The wider of name and text decides. A name of 80 over a text of 200 gives 226; a text of 40
    // alone would give 66 and is raised to 90; one of 400 is held at 280.
    U::LE(bubble,
          {.w = std::clamp(std::max(author, text->PreferredWidth()) + 26, 90.0f, 280.0f), .flexW = 0});
    if (!own) line.Flex();
}

}  // namespace NetUi
