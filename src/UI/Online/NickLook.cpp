/*
 * Turns a player's role, rank, prefix and chosen colours into the colours, rings, pills and rows
 * that are drawn for his name. Colours come from constant tables, picked by rank or by the
 * remainder of the id. Sizes are worked out by measuring the text first, since the parts are
 * placed by hand. Row joins them: rank pill, prefix and nick follow one another along a running x,
 * and the total is then given to the layout.
 */
#include "UI/Online/NickLook.h"

#include <algorithm>
#include <cstdlib>

#include "Core/Art.h"
#include "UI/Ui.h"

using namespace Engine;

namespace NickLook {

namespace {

constexpr auto VipGold = "#FFC93C", StaffRed = "#FF4D4F", ChatGround = "#0E1621";
constexpr const char* nameColors[] = {"#FF8A80", "#FFB74D", "#B388FF", "#69F0AE",
                                      "#80D8FF", "#FF80AB", "#EEFF41"};

struct Rank {
    const char *title, *badge, *fill, *outline;
};
// Indexed by the rank itself, so the order matters. Entry 0 serves every rank outside 1 to 7, and
// its empty title is what makes RankPill draw nothing.
constexpr Rank ranks[] = {
    {"", StaffRed, "#C81E2A", "#FF6B6E"},
    {"Модератор", "#7DD3FC", "#0284C7", "#7DD3FC"},
    {"Мл. Администратор", "#3B82F6", "#1D4ED8", "#60A5FA"},
    {"Администратор", "#A855F7", "#7E22CE", "#C084FC"},
    {"Сл. Администратор", "#E040A0", "#A21CAF", "#F0459B"},
    {"Ст. Администратор", StaffRed, "#C81E2A", "#FF6B6E"},
    {"Гл. Администратор", StaffRed, "#0B0B0F", StaffRed},
    {"Администрация", StaffRed, "#C81E2A", "#FF6B6E"},
};
const Rank& RankOf(int32_t rank) { return ranks[rank >= 1 && rank <= 7 ? rank : 0]; }

ObjectRef PlaceCorner(ObjectArg object, Vec2 place, Vec2 size) {
    return U::Place(object, 0, 1, place.x, place.y, size.x, size.y);
}

// Weighted brightness: white gives 1 and is light, pure green gives 0.587 and still counts as
// dark, so it gets white text.
bool Light(Color c) { return 0.299f * c.r + 0.587f * c.g + 0.114f * c.b > 0.62f; }

void PillText(ObjectArg pill, std::string_view text, Color color, int size) {
    auto label = U::TxtW(pill, text, size, color, Align::MiddleCenter, U::Wt::Bold);
    label->SetWrap(false);
    // TextW measures with tags off as well; if only one of them changed, the pill would no longer
    // fit its text.
    label->SetTags(false);
    U::Stretch(label);
}

}  // namespace

// The remainder is taken before abs, so even the lowest id can't overflow: -9 gives -2, then index
// 2. The 7 must stay equal to the number of colours.
Color NameColor(int64_t player) { return U::Hex(nameColors[std::abs(player % 7)]); }

Color RoleColor(int32_t role, int64_t player, int32_t rank) {
    if (role == 1) return U::Hex(VipGold);
    if (role != 2) return NameColor(player);
    return rank >= 1 && rank <= 4 ? RankColor(rank) : U::Hex(StaffRed);
}

void RoleRing(ObjectArg avatar, int32_t role, float size, int32_t rank) {
    if (role < 1 || !avatar) return;
    // Roles above 2 get the gold ring too, but the glow below is for role 1 alone.
    const Color color = role == 2 ? RoleColor(2, 0, rank) : U::Hex(VipGold);
    auto ring = U::Img(avatar, color, size / 2 + 3, "RoleRing");
    U::Place(ring, 0.5f, 0.5f, 0, 0, size + 6, size + 6);
    ring->object().MoveToFirst();
    // With an avatar of 64 the ring is 70 wide and this disc 66, which leaves a rim of 2 and a gap
    // of 1 around the picture.
    U::Stretch(U::Img(ring, U::Hex(ChatGround), size / 2 + 1.5f, "Gap"), 2, 2, 2, 2);
    if (role != 1) return;
    auto glow = U::Sprite(avatar, Art::Glow(), U::A(color, 0.35f), "VipGlow");
    U::Place(glow, 0.5f, 0.5f, 0, 0, 1.9f * size, 1.9f * size);
    // Moved to the front of the children after the ring was, so the glow comes before the ring.
    glow->object().MoveToFirst();
}

// A set `sl` wins; otherwise `sr` picks the usual rank, so sr 2 gives 5. `sl` has no upper limit
// here: 9 comes back as 9, and RankOf then falls back to entry 0.
int32_t Pos(int32_t sr, int32_t sl) {
    if (sl > 0) return sl;
    constexpr int32_t usual[] = {0, 1, 5, 6, 7};
    return sr >= 0 && sr <= 4 ? usual[sr] : 0;
}

std::string RankName(int32_t rank, bool deputy) {
    return rank == 6 && deputy ? "Зам. Гл. Администратора" : RankOf(rank).title;
}
Color RankColor(int32_t rank) { return U::Hex(RankOf(rank).badge); }
Color RankFill(int32_t rank) { return U::Hex(RankOf(rank).fill); }

float TextW(std::string_view text, int size, FontPtr font) {
    TextStyle style;
    style.font = font ? std::move(font) : U::FontBold;
    style.size = size;
    style.tags = false;
    return TextMeasure::Width(text, style);
}
float PillW(std::string_view text, int size) { return TextW(text, size) + 12; }

ObjectRef RankPill(ObjectArg parent, int32_t rank, Vec2 place, int size, bool deputy) {
    const auto title = RankName(rank, deputy);
    if (title.empty()) return nullptr;
    const float height = static_cast<float>(size + 6);
    auto pill = U::Img(parent, U::Hex(RankOf(rank).outline), height / 2, "Rank");
    PlaceCorner(pill, place, {PillW(title, size), height});
    U::Stretch(U::Img(pill, U::Hex(RankOf(rank).fill), height / 2 - 1.5f, "Fill"), 1.5f, 1.5f, 1.5f, 1.5f);
    PillText(pill, title, White, size);
    return &pill->object();
}

ObjectRef Pill(ObjectArg parent, std::string_view text, Color color, Vec2 place, int size) {
    const float height = static_cast<float>(size + 6);
    auto pill = U::Img(parent, color, height / 2, "Prefix");
    PlaceCorner(pill, place, {PillW(text, size), height});
    const bool light = Light(color);
    if (!light) Ui::Border(pill, height / 2, 0.35f);
    PillText(pill, text, light ? Color{0.07f, 0.07f, 0.09f, 1} : White, size);
    return &pill->object();
}

ObjectRef Frame(ObjectArg parent, Color color, Vec2 place, Vec2 size) {
    auto frame = U::Img(parent, U::A(color, 0.9f), 6, "NickFrame");
    PlaceCorner(frame, place, size);
    auto fill = U::Img(frame, {0.06f, 0.07f, 0.09f, 0.92f}, 5, "Fill");
    U::Stretch(fill, 1.4f, 1.4f, 1.4f, 1.4f);
    U::Stretch(U::Img(fill, U::A(color, 0.2f), 5, "Glow"));
    return &frame->object();
}

ObjectRef Row(ObjectArg parent, std::string_view nick, int size, Color color, int32_t rank,
              std::string_view prefix, std::string_view prefixHex, std::string_view nickHex, bool deputy) {
    auto row = U::New("NickLook", parent);
    const float height = static_cast<float>(size + 8);
    // Never below 9: a nick of 14 gets pills of 10, one of 11 gets 9.
    const int pillSize = std::max(9, size - 4);
    float x = 0;
    if (auto pill = RankPill(row, rank, {0, -3}, pillSize, deputy)) x = pill->rect.Width() + 6;
    if (!prefix.empty())
        x += Pill(row, prefix, prefixHex.empty() ? White : U::Hex(prefixHex), {x, -3}, pillSize)
                 ->rect.Width() +
             6;

    const float width = TextW(nick, size, U::FontSemi);
    const bool framed = !nickHex.empty();
    if (framed) {
        color = U::Hex(nickHex);
        // Drawn before the text, so that the nick lies over the frame.
        Frame(row, color, {x, 0}, {width + 12, height});
        x += 6;
    }
    auto text = U::TxtW(row, nick, size, color, Align::MiddleLeft, U::Wt::SemiBold, "Nick");
    text->SetWrap(false);
    text->SetTags(false);
    PlaceCorner(text, {x, 0}, {width + 2, height});

    // A framed nick 80 wide without pills starts at x = 6 and makes the row 94 wide, 2 more than
    // its frame.
    const float whole = x + width + (framed ? 8.0f : 2.0f);
    U::LE(row, {.h = height, .w = whole, .minH = height});
    row->rect.SetSizeDelta({whole, height});
    return row;
}

}  // namespace NickLook
