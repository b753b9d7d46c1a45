// Who else sits there now.
#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Session.h"
#include "Net/Voice/VoiceNet.h"
#include "UI/Kit/Ticker.h"
#include "UI/Kit/VGradient.h"
#include "UI/Online/NetUi.h"
#include "UI/Street/JailParts.h"
#include "UI/Voice/VoiceAudio.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace JailScreen {
namespace {

constexpr float AskEvery = 12;  // seconds
constexpr Vec2 CellSize{88, 118};

// What was last drawn, the player first. Fill writes it anew, so a reference to one of its entries
// does not outlive the next Fill.
std::vector<NInmate> shown;

// Is 0 while there is no account. Fill and Cell tell the player from the others by this number.
int64_t OwnId() { return Net::Me ? Net::Me->id : 0; }

// Made from the local record, so the player sees his own cell before the server has answered and
// without a connection.
NInmate Own() {
    return {.id = OwnId(),
            .until = static_cast<int64_t>(Game::S->jailUntil),
            .nick = Widgets::PlayerName(),
            .avatar = Game::S->avatar,
            .online = true};
}

// Cells

void Bars(ObjectArg cell) {
    auto bars = U::Place(U::New("Bars", cell), 0.5f, 1, 0, -5, 66, 66);
    // Without a colour the bar gets the metal gradient; with one it stays flat, as the shadows do
    // that lie 1.5 to the right of each upright.
    const auto bar = [&](float x, float y, float w, float h, MaybeColor color) {
        auto image = U::Img(bars, color.value_or(White), 1, "Bar");
        U::Place(image, 0.5f, 0.5f, x, y, w, h);
        if (!color) VGradient::On(image, U::Hex("#D6D3D1"), U::Hex("#57534E"));
    };
    for (float x : {-26.0f, -13.0f, 0.0f, 13.0f, 26.0f}) {
        bar(x + 1.5f, 0, 3, 66, Black.WithAlpha(0.45f));
        bar(x, 0, 3.5f, 66, {});
    }
    bar(0, 14, 66, 3.5f, {});
}

// Lights up behind who speaks.
void Halo(ObjectArg cell, int64_t inmate, bool own) {
    auto halo = U::Img(cell, {0.13f, 0.77f, 0.37f, 0}, 33, "Halo");
    U::Place(halo, 0.5f, 1, 0, -5, 66, 66);
    // Moves the glow by at most 0.35 every 0.08 s: 0, 0.35, 0.70, 0.95, so it is fully lit after
    // three ticks and short gaps in speech don't make it flicker. For the player himself the level
    // of his own microphone counts, and only while it is switched on for the cell.
    halo->object().Add<Ticker>()->Set(0.08f, [=] {
        constexpr float loud = 0.12f, step = 0.35f, lit = 0.95f;
        const bool speaks =
            own ? VoiceAudio::JailMic && VoiceAudio::MicLevel() > loud : VoiceNet::Voices().Speaking(inmate);
        const float now = halo->GetColor().a, way = (speaks ? lit : 0) - now;
        if (way != 0) halo->SetColor(halo->GetColor().WithAlpha(now + std::clamp(way, -step, step)));
    });
}

void Cell(ObjectArg grid, const NInmate& inmate, bool own) {
    auto rim = Lux::Metal(grid, own ? Warm : M, 16, "Cell");
    if (!own) rim->SetColor({0.8f, 0.8f, 0.83f, 1});
    auto face = Lux::Grad(rim, own ? U::Hex("#2A2016") : InTop, InBottom, 14.8f, "In");
    U::Stretch(face, 1.2f, 1.2f, 1.2f, 1.2f);

    // The order makes the depth: halo, then avatar, then bars, each over the one before.
    Halo(face, inmate.id, own);
    auto avatar = U::Place(U::New("Avatar", face), 0.5f, 1, 0, -10, 56, 56);
    Widgets::AvatarInto(avatar, inmate.avatar, inmate.nick, 56);
    if (!own) NetUi::PhotoFor(avatar, inmate.id, 56, inmate.photo);
    Bars(face);
    if (!own && inmate.online) U::Place(U::Img(face, U::Hex("#22C55E"), 5, "Online"), 1, 1, -7, -7, 10, 10);

    const auto nick = own ? "Вы" : Strings::Literal(inmate.nick);
    auto name = U::TxtW(face, nick, 11, White, Align::MiddleCenter, U::Wt::SemiBold);
    name->SetCutOff(true);
    U::Place(name, 0.5f, 0, 0, 22, 82, 16);
    auto left = U::TxtW(face, "", 10, Amber.WithAlpha(0.85f), Align::MiddleCenter, U::Wt::Medium);
    U::Place(left, 0.5f, 0, 0, 7, 82, 14);
    left->object().Add<Ticker>()->Set(1, [left, own, until = static_cast<double>(inmate.until)] {
        // The player's own end is read again at each tick, because an advert can shorten his term
        // while the cell is shown. For the others the end from the last reply stands until Fill
        // builds new cells.
        const double end = own ? Game::S->jailUntil : until;
        left->SetText(Game::TimeLeft(end));
    });
}

void Alone(ObjectArg grid, bool offline) {
    auto note = U::Img(grid, InTop.WithAlpha(0.8f), 16, "Empty");
    Ui::Border(note, 16, 0.1f);
    auto text =
        U::TxtW(note, offline ? "Нет связи — сокамерников не видно" : "Пока никого. Новенькие появятся здесь",
                10, White.WithAlpha(0.5f), Align::MiddleCenter, U::Wt::Regular);
    U::Stretch(text, 2, 6, 2, 6);  // the longest word just fits
}

// Builds all cells anew. The reply may name the player too; he is left out there, since Own
// already stands first. A reply of three with him among them gives three cells and a count of 2.
void Fill(ObjectRef grid, Ref<Text> heading, const std::vector<NInmate>& others, bool offline) {
    U::Clear(grid);
    shown = {Own()};
    for (auto& inmate : others)
        if (inmate.id != OwnId()) shown.push_back(inmate);
    const size_t count = shown.size() - 1;
    for (auto& inmate : shown) Cell(grid, inmate, inmate.id == OwnId());
    heading->SetText(count > 0 ? "Сокамерники · " + std::to_string(count) : "Сокамерники");
    if (count == 0) Alone(grid, offline);
}

}  // namespace

const std::vector<NInmate>& Shown() { return shown; }

void Inmates(Ui& ui) {
    auto head = U::New("Head", ui.Root);
    U::VL(head, 2, 4, 4, 4, 0);
    Heading(head, "Сидят прямо сейчас");
    auto heading = U::TxtW(head, "", 19, White, Align::MiddleLeft, U::Wt::Bold);

    auto grid = U::New("Inmates", ui.Root);
    auto cells = grid->Add<GridGroup>();
    cells->SetColumns(4);
    cells->SetCell(CellSize);
    cells->SetSpacing({8, 10});
    cells->SetAlign(Align::UpperCenter);

    // Drawn at once with the player alone, so the place isn't empty until the first reply comes.
    Fill(grid, heading, {}, !Net::Ready());
    // Looks every second but asks every 12. Starting at -12 makes the first look ask at once.
    // Inside, shown is the last reply and not the list of that name above; it is shared with the
    // reply's handler, which compares against it.
    ui.Live(
        [=, shown = std::make_shared<Net::Reply<NJailRes>>(), asked = -double{AskEvery},
         offline = !Net::Ready()]() mutable {
            // When the connection comes or goes, the last reply is forgotten and the cells fall
            // back to the player's own. Resetting the time lets a regained connection ask in the
            // same tick.
            if (std::exchange(offline, !Net::Ready()) != offline) {
                *shown = nullptr;
                Fill(grid, heading, {}, offline);
                asked = -AskEvery;
            }
            if (offline || Clock::Now() - asked < AskEvery) return;
            asked = Clock::Now();
            Net::Get<NJailRes>("/api/jail", [=](auto reply) {
                // The screen may have closed while the request was under way; then the grid is
                // gone and the reply is dropped.
                if (reply->ok && grid && Net::Fresh(*shown, reply))
                    Fill(grid, heading, reply->inmates, false);
            });
        },
        1);
}

}  // namespace JailScreen
