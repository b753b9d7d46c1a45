// What is seen of a group's call: the invitation, and the tiles of all who take part.
#include <algorithm>
#include <cmath>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Net/Link/Session.h"
#include "Net/Voice/VoiceNet.h"
#include "UI/Chat/TgChat.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/Ticker.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Voice/GroupCall.h"
#include "UI/Voice/GroupCallUi.h"
#include "UI/Voice/VoiceAudio.h"
#include "UI/Widgets.h"

using namespace Engine;

// One layout of the tile grid, meant for at most `most` members; the fuller the call, the smaller
// the tiles.
struct GridLook {
    size_t most;  // members
    int columns;
    float height, avatar;
    int nickSize;
    float nickY, statusY;  // from the tile's lower edge
};

namespace {

constexpr Color Violet = U::Hex("#8B5CF6");
constexpr float Gap = 8, Ring = 10;
// Must stay in rising order of `most`, since BuildGrid takes the first row that is large enough: 2
// members get the first, 3 the second, 7 the third. A larger number than the last row allows still
// gets the last.
constexpr GridLook looks[] = {
    {2, 2, 170, 96, 13, 26, 8}, {6, 3, 128, 70, 13, 20, 4}, {MostInCall, 4, 112, 58, 12, 20, 4}};

// 0 while there is no Net::Me, so that ids can be compared without a check at each place.
int64_t Me() { return Net::Me ? Net::Me->id : 0; }

}  // namespace

// Builds one of two screens on the card: the invitation while it rings, else the running call.
// grid_ is emptied first because the invitation has no grid, and BuildGrid draws nothing while
// grid_ is null.
void GroupCall::Build(ObjectArg card) {
    grid_ = nullptr;
    auto glow =
        U::Place(U::Sprite(card, Art::Glow(), U::A(Violet, 0.35f), "Glow", false), 0.5f, 1, 0, 60, 520, 420);
    glow->MoveTo(1);  // right above the ground
    const auto group = GroupCallUi::GroupOf(group_);
    if (Ringing()) return BuildInvitation(card);

    auto avatar = U::Place(U::New("GAva", card), 0.5f, 1, 0, Top(54), 56, 56);
    if (group.avatar) group.avatar(avatar, 56);
    Line(card, title_, 22, White, U::Wt::Bold, 118, 30);
    StatusLine(card, 14, 0.7f, 144);
    grid_ = U::Stretch(U::New("Grid", card), 14, Phone::I->StatusH + 168, 14, Phone::I->BottomSafe + 170);
    // Only the colours of the rings change here, so the glow can follow the voices without the
    // tiles being built anew.
    grid_->Add<Ticker>()->Set(0.05f, [this] { ShowSpeakers(); });
    BuildGrid();

    constexpr float size = 62;
    // The centres lie 84 apart, which leaves 22 between buttons of 62.
    MicButton(card, -126, size);
    RoundButton(card, -42, size, Glass, Ic::Plus, "Позвать", [this] { Invite(); });
    RoundButton(card, 42, size, Glass, Ic::Comment, "Чат", [this] { OpenChat(); });
    RoundButton(card, 126, size, Red, Ic::Hangup, "Выйти", [this] { HangUp(); });
}

void GroupCall::BuildInvitation(ObjectArg card) {
    auto face = Face(card);
    if (auto group = GroupCallUi::GroupOf(group_); group.avatar) group.avatar(face, 132);
    Line(card, title_, 26, White, U::Wt::Bold, 266, 34);
    // Keeps what stands before the first " · ". Without that separator find gives npos, and substr
    // then takes the whole name.
    const auto nick = caller_.substr(0, caller_.find(" · "));
    auto who = Ellipsis::NameAnd(card, Strings::Literal(nick),
                                 nick.empty() ? "Вас зовут в общий звонок" : "\u00A0зовёт в общий звонок", 15,
                                 U::A(White, 0.75f), U::Wt::Regular, Align::MiddleCenter);
    U::Place(who, 0.5f, 1, 0, Top(298), LineWidth, 22);
    StatusLine(card, 13, 0.5f, 320);
    AnswerButtons(card, "Войти", [this] { Answer(); }, [this] { Decline(); });
}

// The call is made small before the chat is opened. A group 42 has the channel "grp:42"; if that
// one is already open, it is left as it is.
void GroupCall::OpenChat() {
    Minimize(true);
    const auto channel = "grp:" + std::to_string(group_);
    if (TgChat::Channel() != channel) TgChat::Open(channel, title_);
}

// Those who talk first, and of them the player; rows are centred.
void GroupCall::BuildGrid() {
    // Dropped together with the tiles they belong to, and before the early return, so no ring of
    // an older grid stays in the map.
    rings_.clear();
    if (!grid_) return;
    U::Clear(grid_);
    // A copy, so that the order on the screen does not change that of members_.
    auto members = members_;
    // false sorts before true: the player, once joined, has (false, false), others who joined
    // (false, true), those still called (true, …). The sort is stable, so equals keep their order
    // and tiles don't swap places at each rebuild.
    std::ranges::stable_sort(members, {}, [](auto& m) { return std::pair(!m.joined, m.id != Me()); });
    const auto* look = looks;
    while (look->most < members.size() && look + 1 != std::end(looks)) look++;
    // The floor of 200 keeps the tiles from a zero or negative width when the grid's rectangle is
    // still very narrow.
    const float width = std::max(200.0f, grid_->rect.Width());
    // There is one gap less than there are columns: a width of 316 with 3 columns gives (316 - 16)
    // / 3 = 100.
    const float tile =
        (width - Gap * static_cast<float>(look->columns - 1)) / static_cast<float>(look->columns);
    const auto columns = static_cast<size_t>(look->columns);
    for (size_t k = 0; k < members.size(); k++) {
        // The last row may be shorter: of 5 members in 3 columns, row 1 holds min(3, 5 - 3) = 2.
        const size_t row = k / columns, inRow = std::min(columns, members.size() - row * columns);
        const auto step = [](float size, size_t count) { return (size + Gap) * static_cast<float>(count); };
        // step counts a gap after the last tile too, so one Gap is given back. Two tiles of 100 in
        // a width of 316: (316 - 216 + 8) / 2 = 54 remain on either side.
        const float left = (width - step(tile, inRow) + Gap) / 2;
        // y is negative because the tiles are placed from the grid's upper edge downwards.
        Tile(grid_, members[k], *look,
             {left + step(tile, k % columns), -step(look->height, row), tile, look->height});
    }
}

// Draws one member. Whoever has not joined is paler and dimmed and gets no ring, so ShowSpeakers
// passes him by. The muted badge can appear on the player's own tile only, as muted_ tells of
// nobody else.
void GroupCall::Tile(ObjectArg grid, const NGCallMember& member, const GridLook& look, Box place) {
    const bool own = member.id == Me(), silent = own && muted_;
    auto tile = U::Img(grid, U::A(White, member.joined ? 0.07f : 0.035f), 18, "Tile");
    U::Place(tile, 0, 1, place.x, place.y, place.w, place.h);
    if (member.joined) {
        // Starts fully transparent; ShowSpeakers alone makes it visible. It is added before the
        // avatar, which covers its middle and leaves a rim of Ring / 2 = 5.
        auto ring = U::Img(tile, U::A(Green, 0), (look.avatar + Ring) / 2, "Talk");
        U::Place(ring, 0.5f, 1, 0, -9, look.avatar + Ring, look.avatar + Ring);
        rings_[member.id] = ring;
    }
    auto avatar = U::Place(U::New("Ava", tile), 0.5f, 1, 0, -14, look.avatar, look.avatar);
    Widgets::AvatarInto(avatar, member.avatar, member.nick, look.avatar);
    NetUi::PhotoFor(avatar, member.id, look.avatar, member.photo);
    if (!member.joined) U::Stretch(U::Img(avatar, U::A(Black, 0.45f), look.avatar / 2, "Dim"));
    if (silent) {
        auto badge = U::Place(U::Img(avatar, Red, 11, "Muted"), 1, 0, 2, -2, 22, 22);
        U::Stretch(U::Sprite(badge, Icons::Get(Ic::MicOff), White), 5, 5, 5, 5);
    }
    auto nick = Ellipsis::Line(tile, own ? "Вы" : Strings::Literal(member.nick), look.nickSize,
                               U::A(White, member.joined ? 1 : 0.55f), U::Wt::SemiBold, Align::MiddleCenter);
    U::BottomStrip(nick, look.nickY, 18, 4, 4);
    const char* status = !member.joined ? "вызов…" : silent ? "микрофон выкл." : "в звонке";
    auto line = U::TxtW(tile, status, 11, member.joined ? U::A(Green, 0.85f) : U::A(White, 0.4f),
                        Align::MiddleCenter, U::Wt::Regular);
    U::BottomStrip(line, look.statusY, 15);
}

// Moves the opacity of each ring a step towards its goal: a pulsing glow for who speaks, 0 for who
// is silent.
void GroupCall::ShowSpeakers() {
    constexpr float loud = 0.08f, most = 0.25f, visible = 0.01f;
    // Swings between 0.55 and 0.95, nearly twice a second.
    const float glow = 0.75f + 0.2f * std::sin(12 * Clock::Real());
    for (auto& [player, ring] : rings_) {
        if (!ring) continue;
        // The player's own voice is judged by his microphone, and only while it is open to the
        // others; the rest by the voices that arrive.
        const bool speaks = player == Me() ? GroupCallUi::MicOpen() && VoiceAudio::MicLevel() > loud
                                           : VoiceNet::Voices().Speaking(player);
        // The present opacity is read back from the ring itself, so no other state is needed. At
        // most 0.25 is added or taken per call: from 0 to a glow of 0.75 takes three calls.
        // Differences up to 0.01 are left alone, which spares silent rings a new colour each time.
        const float now = ring->GetColor().a, way = (speaks ? glow : 0) - now;
        if (std::abs(way) > visible) ring->SetColor(U::A(Green, now + std::clamp(way, -most, most)));
    }
}
