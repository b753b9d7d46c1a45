// One message as a row. Everything is measured before it is made, so a row has its place and size at once.
#include <algorithm>
#include <cmath>

#include "Core/Icons.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Net/Link/Session.h"
#include "UI/Chat/BubbleHead.h"
#include "UI/Chat/ChatWall.h"
#include "UI/Chat/TgChat.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/VGradient.h"
#include "UI/Motion/Ease.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/NickLook.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Shows/FrameArt.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace TgChat {
namespace {

using Message = std::shared_ptr<NMsg>;

// Where a message stands, and what the one before it has already told.
struct Side {
    bool own = false;      // at the right
    bool same = false;     // the same author as before
    bool avatar = false;   // his picture stands beside it
    bool nameless = true;  // no name above it
    float edge = 6;        // from the side of the window
    float Gap(float together, float apart) const { return same ? together : apart; }
};

// While Net::Me is empty no message counts as own. Others' bubbles in a shared channel start 48
// from the edge: the picture takes 34, and the tail reaches back 9, to 39.
Side SideOf(const NMsg& m, bool same) {
    const bool personal = IsDm(win.channel), own = Net::Me && Net::Me->id == m.from;
    const bool avatar = !personal && !own;
    return {own, same, avatar, personal || same, avatar ? 48.0f : 6.0f};
}

// The prefix makes the time wider, so Padded and TimeAndTicks test the same field and reserve more
// room for it.
std::string TimeOf(const NMsg& m) {
    return (m.edited >= 1 ? "изм. " : "") + Clock::Format(static_cast<double>(m.time), "HH:mm");
}

// Emoji alone are drawn large and without a bubble. Their number; 0 when there is anything else.
int EmojiAlone(const NMsg& m) {
    // EmojiRow draws neither a quote nor a body, so a message with one of these has to go on to
    // TextRow.
    if (m.replyTo > 0 || m.pi > 0 || m.pg || m.vo > 0 || m.cl > 0) return 0;
    int count = 0;
    for (auto& character : Strings::Graphemes(m.text)) {
        // Blanks between emoji neither count nor disqualify; a text of blanks alone gives 0 and
        // becomes a text row.
        if (Strings::Trim(character).empty()) continue;
        if (!Strings::IsEmoji(character)) return 0;
        count++;
    }
    return count;
}

// Pieces ---------------------------------------------------------------------------------------------------

void TimePill(ObjectArg box, const std::string& time, float x, float y) {
    auto pill = U::Img(box, U::A(Black, 0.42f), 9, "TimePill");
    auto text = U::TxtW(pill, time, 11, White, Align::MiddleCenter, U::Wt::Regular);
    text->SetWrap(false);
    Place(pill, true, x, y, std::max(44.0f, text->PreferredWidth() + 14), 18);
    U::Stretch(text);
}

// The height of the reactions is passed as up, so the picture stands level with the bubble's lower
// edge, not with the row's.
void Avatar(ObjectArg row, const NMsg& m, float up) {
    constexpr float size = 34;
    auto holder = Place(U::New("Ava", row), false, 0, up, size, size);
    Widgets::AvatarInto(holder, m.avatar, m.nick, size);
    if (auto namesakes = holder->Find("Photo")) namesakes->Destroy();  // others may have the player's name
    NetUi::PhotoFor(holder, m.from, size, m.photo);
    if (Frames::Decorate(holder, m.role, NickLook::Pos(m.sr, m.sl), m.fr, size, false))
        Place(holder, false, 2, up, size, size);  // or the widest frames touch the screen's edge
    U::Clickable(holder, [id = m.from] { NetUi::PlayerSheet(id); });
    // Kept so that PlayerRow can remove this picture when the same author writes again.
    win.run.avatar = holder;
}

void FadeIn(ObjectRef row, ObjectRef bubble) {
    if (!win.animateNew) return;
    auto group = row->GetOrAdd<Group>();
    Phone::I->Tween(0.24f, [=](float t) {
        // The row may be removed while the tween still runs, so both are tested at each step.
        if (!group || !bubble) return;
        // The row is opaque halfway through, while the bubble goes on growing from 0.86, a little
        // past full size and back to 1.
        group->SetAlpha(std::min(1.0f, 2 * t));
        bubble->rect.SetScale(0.86f + 0.14f * Ease::OutBack(t, 1.6f));
    });
}

// Stickers and animated pictures ---------------------------------------------------------------------------

void NamePill(ObjectArg box, const NMsg& m, float x, float y, float most) {
    auto pill = U::Img(box, U::A(Black, 0.42f), 9, "NamePill");
    // The 16 are the margins of 8 at both ends; a nick too long for most is shortened by the
    // Ellipsis line.
    const float width = std::min(most, NickLook::TextW(m.nick, 11, U::FontSemi) + 16);
    Place(pill, false, x, y, width, 18);
    const Color color = NickLook::RoleColor(m.role, m.from, NickLook::Pos(m.sr, m.sl));
    U::Stretch(Ellipsis::Line(pill, Strings::Literal(m.nick), 11, color, U::Wt::SemiBold), 8, 0, 8, 0);
}

// The reactions come first, because their height is the offset from the row's bottom for
// everything else. The gap to the message before is added to the row's height only, so it ends up
// on top.
ObjectRef PictureRow(ObjectRef row, const Message& m, const Side& side, const Picture& picture) {
    const float w = picture.size.x, h = picture.size.y, inset = picture.moving ? 4 : 0;
    const float reactions = ReactionRow(row, m, side.own, side.edge);
    auto box =
        Place(U::New(picture.moving ? "GifBox" : "StickerBox", row), side.own, side.edge, reactions, w, h);
    picture.draw(box);
    if (picture.moving) {
        auto tag = U::Img(box, U::A(Black, 0.42f), 7, "GifTag");
        Place(tag, false, 6, h - 22, 30, 16);
        U::Stretch(U::TxtW(tag, "GIF", 10, White, Align::MiddleCenter, U::Wt::Bold));
    }
    TimePill(box, TimeOf(*m), inset, picture.moving ? 4 : 2);
    // In a moving picture the name stands above the GIF tag: the tag begins at h - 22, and the
    // name, 18 high from h - 42, ends at h - 24.
    if (!side.nameless) NamePill(box, *m, inset, picture.moving ? h - 42 : h - 18, w - 2 * inset);
    if (side.avatar) Avatar(row, *m, reactions);
    U::LE(row, {.h = h + reactions + side.Gap(3, 8), .minH = h + reactions + side.Gap(3, 8)});
    return box;
}

// Bubbles --------------------------------------------------------------------------------------------------

struct Look {
    Shade fill;
    MaybeColor border;
};

// Own messages look alike whatever the role. Among the staff, positions 1 and 6 have fills of
// their own and 2 to 4 tint the admin fill with their rank's colour, 22% at the top and 12% at the
// bottom. The rest, 0 and 5 among them, take the plain admin look.
Look LookOf(const NMsg& m, bool own) {
    if (own) return {OutFill};
    if (m.role == 1) return {VipFill, VipGold};
    if (m.role != 2) return {InFill};
    const int32_t position = NickLook::Pos(m.sr, m.sl);
    if (position == 1) return {ModFill, ModBlue};
    if (position == 6) return {ChiefFill, AdminRed};
    if (position < 2 || position > 4) return {AdminFill, AdminRed};
    const Color rank = NickLook::RankColor(position);
    return {{Lerp(AdminFill.bottom, rank, 0.22f), Lerp(AdminFill.bottom, rank, 0.12f)}, rank};
}

// The text with room at its end for the time and the ticks
std::string Padded(const std::string& text, const NMsg& m, bool own, const TextStyle& style) {
    // Non-breaking spaces cling to the last word, so the room for the time is measured and wrapped
    // as part of the text.
    constexpr auto space = "\u00A0";
    // Measured once, as the average of twenty, and kept for later calls, so each caller must pass
    // the same font and size.
    static const float width =
        TextMeasure::Width(Strings::Replace("....................", ".", space), style) / 20;
    // With a space 4 wide this is 1 + 11 = 12 spaces, 16 with the ticks of an own message, and 23
    // if that was edited too.
    const int count = 1 + static_cast<int>(std::ceil(42 / width)) + (own ? 4 : 0) + (m.edited >= 1 ? 7 : 0);
    std::string padded = text;
    for (int i = 0; i < count; i++) padded += space;
    return padded;
}

void TimeAndTicks(ObjectArg bubble, const NMsg& m, bool own) {
    const Color color = own ? OutTime : m.role == 1 ? U::A(VipGold, 0.7f) : InTime;
    auto time = U::TxtW(bubble, TimeOf(m), 11, color, Align::LowerRight, U::Wt::Regular, "Time");
    time->SetWrap(false);
    // The ticks reach from 9 to 14 + 12 = 26 from the right edge, which is where the time of an
    // own message begins.
    Place(time, true, own ? 26 : 9, 5, m.edited >= 1 ? 70 : 44, 14);
    if (!own || !Real(m.id)) return;  // nobody has read what is still on its way
    for (float x : {9.0f, 14.0f})
        Place(U::Sprite(bubble, Icons::Get(Ic::Check), ReadTick, "Tick"), true, x, 6, 12, 12);
}

// Border, tail and fill, each under the next
ObjectRef Shell(ObjectRef row, const Look& look, const Side& side, float up, Vec2 size) {
    // The tail hangs at the bubble's lower corner, so it takes the bottom colour of the gradient.
    // It is remembered for PlayerRow, which removes it when the run goes on.
    auto tail = U::Sprite(row, ChatWall::Tail(side.own), look.fill.bottom, "Tail", false);
    // Its broad end lies under the bubble's round corner and fills it.
    win.run.tail = Place(tail, side.own, side.edge - 9, up, 26, 17);
    // The border is a larger plate behind the bubble: 1.5 out on each side, hence 3 more in width
    // and height, and a radius of 19 around 18.
    if (look.border)
        Place(U::Img(row, U::A(*look.border, 0.75f), 19, "Border"), side.own, side.edge - 1.5f, up - 1.5f,
              size.x + 3, size.y + 3);
    auto bubble = U::Img(row, look.fill.top, 18, "Bubble");
    if (look.fill.top != look.fill.bottom) VGradient::On(bubble, look.fill.top, look.fill.bottom);
    if (!look.border && !side.own) Ui::Border(bubble, 18, 0.05f);
    return Place(bubble, side.own, side.edge, up, size.x, size.y);
}

ObjectRef EmojiRow(ObjectRef row, const Message& m, const Side& side, int count) {
    const float reactions = ReactionRow(row, m, side.own, side.edge);
    auto text = U::TxtW(row, Strings::Trim(m->text), count == 1 ? 50 : 38, Text, Align::UpperLeft,
                        U::Wt::Regular, "Bubble");
    // With a room of 360 this is 288, and 246 beside a picture.
    const float most = std::min(0.8f * RoomW(), 300.0f) - (side.avatar ? 42 : 0);
    // At least 48, so that the time pill, 44 wide and 2 from the side, stays within the box.
    const float w = std::max(48.0f, std::min(text->PreferredWidth() + 1, most));
    // The 18 added are the height of the time pill, which lies below the emoji.
    const float h = TextMeasure::Height(text->GetText(), text->Style(), w) + 18;
    auto box = Place(text, side.own, side.edge + 4, reactions, w, h);
    TimePill(box, TimeOf(*m), 2, 0);
    if (side.avatar) Avatar(row, *m, reactions);
    U::LE(row, {.h = h + reactions + side.Gap(2, 7), .minH = h + reactions + side.Gap(2, 7)});
    return box;
}

// Measures from the top down, then draws. The head comes first because the body needs its width;
// the words are wrapped at the final width, and only then is the bubble's size known for Shell.
// The time is laid over the room that Padded left.
ObjectRef TextRow(ObjectRef row, const Message& m, const Side& side) {
    constexpr float left = 11, quoteH = 40;
    // Inner width, without the margins: a room of 360 gives 288 - 42 - 22 = 224 beside a picture.
    const float most = std::min(0.8f * RoomW(), 300.0f) - (side.avatar ? 42 : 0) - 2 * left;
    const Head head = side.nameless ? Head() : HeadOf(*m, side.own, most);
    const auto body = BodyOf(m, side.own, head.w, most);

    TextStyle style;
    style.font = U::Font;
    style.size = 15;
    style.lineSpacing = 1.02f;
    // The players' words are shown as typed, not read as markup; the measuring uses the same style
    // as the drawing, or the heights would differ.
    style.tags = false;
    std::string words = Strings::Trim(body ? body->caption : m->text);
    if (!words.empty()) words = Padded(words, *m, side.own, style);

    // Sizes: the inner width, and the heights from the top down
    float w =
        body ? body->size.x : std::clamp(TextMeasure::Width(words, style) + 1, std::min(head.w, most), most);
    // A quote needs some width even above a short answer. The clamp before this caps the head's
    // width at most, since its lower bound may not exceed the upper one.
    if (m->replyTo >= 1) w = std::max(w, std::min(most, 170.0f));
    // A head 18 high with a quote gives 18 + 7 + 45 = 70; with neither, the body starts 7 below
    // the top.
    const float bodyTop = head.h + 7 + (m->replyTo >= 1 ? quoteH + 5 : 0);
    const float wordsTop = bodyTop + (body ? body->size.y : 0);
    const float wordsH = words.empty() ? 0 : TextMeasure::Height(words, style, w);
    const Vec2 size{w + 2 * left, wordsTop + wordsH + 7};

    const float reactions = ReactionRow(row, m, side.own, side.edge);
    auto bubble = Shell(row, LookOf(*m, side.own), side, reactions, size);
    if (m->replyTo >= 1) Quote(bubble, *m, side.own, left, head.h + 7, w, quoteH);
    head.draw(bubble);
    if (!words.empty()) {
        auto text = U::TxtW(bubble, "", 15, Text, Align::UpperLeft, U::Wt::Regular);
        // The text is made empty and gets its style before its words, so that tags are already off
        // when these arrive.
        text->SetStyle(style);
        text->SetText(words);
        U::Place(text, 0, 1, left, -wordsTop, w, wordsH);
    }
    if (body) body->draw(bubble, left, bodyTop);
    TimeAndTicks(bubble, *m, side.own);
    if (side.avatar) Avatar(row, *m, reactions);
    U::LE(row, {.h = size.y + reactions + side.Gap(2, 7), .minH = size.y + reactions + side.Gap(2, 7)});
    return bubble;
}

// Which it is ----------------------------------------------------------------------------------------------

void SystemRow(const Message& m) {
    // The order decides: effects win over the rest, and a case is recognised before an empty ck
    // would turn it into a plain pill.
    if (!m->fx.empty())
        FxCard(m);
    else if (m->ck == "war")
        WarCard(m);
    else if (m->cx == "case")
        CaseCard(m);
    else if (m->ck.empty())
        Pill(m->text, 12, U::Wt::Medium, 300);
    else
        AdCard(m);
    // Forgets author, tail and picture but keeps the day, so the next player's message starts a
    // new run with its name shown.
    win.run = {.day = win.run.day};
}

void PlayerRow(const Message& m) {
    // Must be read before win.run is replaced below, as it compares with the author of the
    // previous message.
    const Side side = SideOf(*m, win.run.author == m->from);
    if (side.same)
        for (auto& last : {win.run.tail, win.run.avatar})
            if (last) last->Destroy();  // only the newest of a run has them
    // Tail and picture start out empty here; Shell and Avatar fill them in while the new row is
    // built. Rows of emoji or pictures have no tail, so theirs stays empty.
    win.run = {.author = m->from, .day = win.run.day};

    auto row = U::New("Msg", win.content);
    win.rows[m->id] = row;
    ObjectRef bubble;
    if (auto picture = PictureIn(m->text))
        bubble = PictureRow(row, m, side, *picture);
    else if (int count = EmojiAlone(*m))
        bubble = EmojiRow(row, m, side, count);
    else
        bubble = TextRow(row, m, side);
    // The handler holds the shared message itself, which therefore lives as long as the row can be
    // tapped.
    U::Clickable(bubble, [m, own = side.own] { MessageMenu(m, own); }, false);
    const bool wasThere = side.own && !m->lid.empty();  // pale, as one on its way
    if (!wasThere) FadeIn(row, bubble);
}

}  // namespace

// A number that differs for each local calendar day: day 7 of month 3 is the year times 10000,
// plus 307.
int32_t DayOf(int64_t time) {
    const auto date = Clock::Local(static_cast<double>(time));
    return (date.year * 100 + date.month) * 100 + date.day;
}

void Bubble(const Message& m) {
    const int32_t day = DayOf(m->time);
    if (day != win.run.day) {
        DateChip(m->time);
        // A new day also ends the run, so the first message below the date shows its author again,
        // and the tail above it stays.
        win.run = {.day = day};
    }
    m->from == 0 ? SystemRow(m) : PlayerRow(m);
}

void Pill(const std::string& text, int size, U::Wt weight, float maxWidth) {
    auto row = U::New("Pill", win.content);
    auto pill = U::Img(row, U::A(Black, 0.4f), 11, "Pill");
    auto words = U::TxtW(pill, "", size, Text, Align::MiddleCenter, weight);
    words->SetTags(false);
    words->SetText(text);
    // Words 100 wide and 16 high give a pill of 120 by 24, with margins of 10 and 4, centred in a
    // row 36 high.
    const float w = std::min(maxWidth, words->PreferredWidth() + 1);
    const float h = TextMeasure::Height(text, words->Style(), w) + 8;
    U::Place(pill, 0.5f, 0.5f, 0, 0, w + 20, h);
    U::Stretch(words, 10, 4, 10, 4);
    U::LE(row, {.h = h + 12, .minH = h + 12});
}

// Measures x inwards from the chosen side and y up from the bottom, so callers use the same
// positive numbers for both sides.
ObjectRef Place(ObjectArg object, bool right, float x, float y, float w, float h) {
    const float side = right ? 1 : 0;
    return U::Place(object, side, 0, right ? -x : x, y, w, h);
}

float RoomW() {
    // Before the layout has run the window has no usable width; 360 stands in for it, the room of
    // a window 376 wide.
    const float width = win.viewport ? win.viewport->rect.Width() : 0;
    return width > 10 ? width - 16 : 360;
}

}  // namespace TgChat
