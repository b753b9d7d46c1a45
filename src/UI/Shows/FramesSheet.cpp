// The sheet in which the player chooses a frame.
#include "Net/Link/Session.h"
#include "Net/Sync/Social.h"
#include "Net/Wire/WireShows.h"
#include "UI/Lux.h"
#include "UI/Online/Answer.h"
#include "UI/Online/NickLook.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Shows/FrameArt.h"
#include "UI/Shows/VipUi.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace Frames {
namespace {

// The list of frames, kept outside the sheet: Build waits for it, Wear replaces it with the reply
// to a selection, and Sheet expires it at each opening.
Answer<NFramesRes> frames{"/api/frames", {.refused = "Ошибка"}};
ServerAction<NFramesRes> wearing;

constexpr Color Accent = U::Hex("#F4C542"), Pale = U::Hex("#F4DFA4");
const LuxMetal& M = LuxMetal::Gold;

// Asks the server to put a frame on, or to take it off when id is None. The answer has the same
// type as the list, so it goes straight into `frames`. The id is captured by value because the
// reply comes after this call has returned.
void Wear(const std::string& id) {
    wearing.Ask("/api/frames/select", NFrameReq{id}, [id](auto& reply) {
        frames.Take(reply);
        Sfx::Click();
        Net::RefreshMe();
        Phone::I->Toast(id == None ? "Рамка снята" : "Рамка «" + Name(id) + "» надета");
    });
}

ObjectRef OwnAvatar(ObjectArg parent, float size) {
    auto holder = U::Place(U::New("Ava", parent), 0.5f, 0.5f, 0, 0, size, size);
    Widgets::AvatarInto(holder, Game::S->avatar, Net::Me ? Net::Me->nick : Widgets::PlayerName(), size);
    return holder;
}

// The id of the frame to show, empty for none. A choice counts only while it is among the frames
// he has; otherwise a VIP falls back to the VIP frame and anybody else to none. None is tested
// first, so a VIP who took his frame off stays without one.
std::string Worn(const NFramesRes& reply) {
    if (reply.frame == None) return "";
    if (std::ranges::count(reply.have, reply.frame)) return reply.frame;
    return Net::IsVip() ? std::string(Vip.id) : "";
}

void Stage(Ui& ui, const std::string& worn) {
    // Staff with a rank above 0 see the frame of that rank here whatever they have chosen, as
    // Decorate does for others. Rank 0 shows the worn one.
    const int32_t rank = Net::Me && Net::Me->role == 2 ? NickLook::Pos(Net::Me->sr, Net::Me->sl) : 0;
    const auto shown = rank > 0 ? RankId(rank) : worn;
    auto panel = Lux::Panel(ui, M, U::Hex("#2A1F08"), U::Hex("#07060A"), Color{1, 0.8f, 0.35f, 0.16f}, 18, 8);
    auto stage = U::New("Stage", panel.Root);
    U::LE(stage, 196);
    // An empty id is fine here: Get gives no picture for it, Apply adds nothing, and the bare
    // avatar remains.
    Apply(OwnAvatar(stage, 104), shown, 104, true);
    const auto name = Name(shown);
    panel.W(name.empty() ? "Без рамки" : name, 20, U::Wt::Bold, White, Align::MiddleCenter);
    panel.W(rank > 0 ? "Вы в администрации: в чате и профиле видна рамка вашей должности."
                     : "Рамку видят все — у аватарки в «Телеге» и в профиле.",
            12, U::Wt::Regular, Lux::Dim, Align::MiddleCenter);
}

void ForVip(Ui& ui, const std::string& worn) {
    Lux::Header(ui, "Только для VIP", "Рамка VIP", Accent);
    auto box = Lux::Box(ui, M, 18, U::Hex("#1C150A"), U::Hex("#08060A"), 14, 8);
    Ui row = box.In(box.Row(92, 14));
    auto place = U::New("Place", row.Root);
    U::LE(place, {.h = 92, .w = 96, .flexW = 0, .minW = 96});
    Apply(OwnAvatar(place, 52), Vip.id, 52, false);
    Ui texts = row.In(row.Group(3));
    U::LE(texts.Root, {.w = 0, .flexW = 1, .minW = 0});
    texts.W("Золотой венец с короной", 15, U::Wt::SemiBold, White);
    const bool vip = Net::IsVip(), on = worn == Vip.id;
    texts.W(!vip ? "Только с активным VIP — нажмите, чтобы узнать о нём"
            : on ? "Надета · VIP носит её сам, пока не выберет другую"
                 : "Нажмите, чтобы надеть",
            12, U::Wt::Regular, vip ? Lux::Dim : Pale);
    // What a tap does is settled when the card is built. A VIP puts the frame on, or takes it off
    // with None if it is on already; anybody else leaves this sheet first and then gets the one
    // about VIP. Close is copied, as the tap comes long after `ui` has gone out of scope.
    U::Pressable(
        box.rim,
        [vip, on, close = ui.Close] {
            if (vip) return Wear(std::string(on ? None : Vip.id));
            close();
            VipUi::Sheet();
        },
        0.98f);
}

// One card of the grid. An empty id stands for "no frame": the avatar stays bare, and a tap sends
// None, since an empty id would mean "nothing chosen" and bring a VIP his frame back.
void Cell(Ui& grid, std::string_view id, std::string_view name, bool worn) {
    auto card = U::Img(grid.Root, U::Hex(worn ? "#2A2110" : "#15131A"), 18, "F");
    Ui::Border(card, 18, worn ? 0.45f : 0.08f);
    U::VL(card, 4, 6, 6, 8, 6, Align::UpperCenter);
    auto area = U::New("Area", card);
    U::LE(area, 84);
    auto avatar = OwnAvatar(area, 46);
    if (!id.empty()) Apply(avatar, id, 46, false);
    U::TxtW(card, name, 12, White, Align::MiddleCenter, U::Wt::SemiBold)->SetWrap(false);
    U::TxtW(card, worn ? "надета" : "надеть", 11, worn ? Signal::Green : grid.T.sub, Align::MiddleCenter,
            U::Wt::Regular);
    U::Pressable(
        card,
        [id = std::string(id.empty() ? None : id), worn] {
            // A tap on the card that is worn already sends nothing.
            if (!worn) Wear(id);
        },
        0.96f);
}

// Draws nothing until Await has a reply. The worn frame is worked out once and passed to every
// part, so that the stage, the VIP box and the grid agree.
void Build(Ui& ui) {
    const auto reply = frames.Await(ui);
    if (!reply) return;
    const auto worn = Worn(*reply);
    Stage(ui, worn);
    ForVip(ui, worn);
    Lux::Header(ui, "Для всех · бесплатно", "Рамки", Accent,
                [] { return std::to_string(All.size()) + " шт."; });
    Ui grid = ui.In(ui.Grid(3, 132));
    Cell(grid, "", "Без рамки", worn.empty());
    for (auto& def : All) Cell(grid, def.id, def.name, def.id == worn);
    ui.Sub("Рамку можно менять сколько угодно раз. В чате рамки неподвижны, чтобы лента не тормозила.", 12);
}

}  // namespace

void Sheet() {
    // Static because the sheet is given its address, which must stay valid after this function
    // returns.
    static const auto theme = Theme::Make("#F4C542", "#3A2A08", "#0E0A04", "#08070A", "#16131C");
    // Before the sheet opens, because Build reads the list through Await.
    frames.Expire();
    Phone::I->Sheet("Рамка профиля", Build, &theme);
}

}  // namespace Frames
