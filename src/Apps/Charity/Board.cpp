// The second tab: who has given most, the first three on a podium.
#include "Apps/Charity/Fund.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Session.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Lux/LuxEffects.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace Fund {
namespace {

struct Choice {
    int board = 0;  // 0 = of all time, 1 = of seven days
};
// Kept outside the page, which is built anew on every refresh and would otherwise fall back to the
// first board.
Game::OfPlayer<Choice> choice;

// The look follows the rank in the data and not the place in the row: rank 1 gets the taller tile,
// the larger face and the shine. A width of 0 with flexW 1 shares the row equally, whatever the
// length of a nick.
void Donor(ObjectArg podium, const NCharityDonor& donor, const LuxMetal& metal) {
    const bool first = donor.rank == 1;
    const float height = first ? 186 : 160, face = first ? 60 : 50;
    auto frame = Lux::Framed(podium, metal, 18, Lerp(metal.inTop, metal.lo, 0.3f), U::Hex("#08060A"));
    U::LE(frame.rim, {.h = height, .w = 0, .flexW = 1, .minW = 0});
    frame.face->Add<Mask>();
    auto glow = U::Sprite(frame.face, Art::Glow(), metal.mid.WithAlpha(0.28f), "Glow", false);
    U::Place(glow, 0.5f, 1, 0, 30, 200, 160);

    // y is the top of the next element; each call of below moves it down by the height and a gap,
    // so the order of calls is the layout. For the first donor the tops are -12, -48, -114 and
    // -137, and the amount ends at 157 of 186; for the others it ends at 137 of 160.
    float y = first ? -12 : -8;
    auto below = [&](ObjectArg what, float w, float h) {
        auto placed = U::Place(what, 0.5f, 1, 0, y, w, h);
        y -= h + (first ? 6 : 4);
        return placed;
    };
    auto medal = below(Lux::Metal(frame.face, metal, 15, "Medal"), 30, 30);
    U::Stretch(U::TxtW(medal, std::to_string(donor.rank), 15, metal.ink, Align::MiddleCenter, U::Wt::Bold));
    auto avatar = below(U::New("Avatar", frame.face), face, face);
    Widgets::AvatarInto(avatar, donor.avatar, donor.nick, face);
    // The drawn avatar comes first and the photo is asked for on top of it, so the tile has a face
    // in the meantime.
    if (donor.photo > 0) NetUi::PhotoFor(avatar, donor.id, face, donor.photo);
    below(Ellipsis::Line(frame.face, Strings::Literal(donor.nick), 12, White, U::Wt::SemiBold,
                         Align::MiddleCenter),
          108, 17);
    below(U::TxtW(frame.face, Fmt::Short(donor.amount), 15, metal.hi, Align::MiddleCenter, U::Wt::Bold), 108,
          20);

    if (first) frame.face->Add<LuxShine>()->period = 5;
    // Only the id is captured, as donor refers into an answer that may be replaced before the tap.
    U::Pressable(frame.rim, [id = donor.id] { NetUi::PlayerSheet(id); }, 0.96f);
}

// The caller makes sure that there is at least one donor.
void Podium(Ui& ui, const std::vector<NCharityDonor>& donors) {
    struct Place {
        size_t index;
        const LuxMetal& metal;
    };
    // From left to right: second, first, third, as on a real podium. index counts from 0 in the
    // ranked list.
    const Place places[] = {{1, LuxMetal::Platinum}, {0, LuxMetal::Gold}, {2, LuxMetal::Copper}};
    auto row = ui.Row(186, 8, Align::LowerCenter);
    for (auto& [index, metal] : places) {
        // A missing donor leaves an invisible tile of equal width, so a lone winner still stands
        // in the middle.
        if (index < donors.size())
            Donor(row, donors[index], metal);
        else
            U::LE(U::New("Free", row), {.h = 150, .w = 0, .flexW = 1, .minW = 0});
    }
}

// Starts at index 3, since the podium already shows the first three.
void TheOthers(Ui& ui, const std::vector<NCharityDonor>& donors) {
    const bool ever = choice->board == 0;
    Lux::Header(ui, ever ? "Значок «Меценат» — у десяти первых" : "Самые щедрые за 7 дней", "Доска почёта",
                Rose);
    auto list = Lux::List(ui, M, CardTop, CardBottom);
    for (size_t i = 3; i < donors.size(); i++) {
        const auto& donor = donors[i];
        // The badge belongs to the board of all time; a high rank of the week alone does not give
        // it.
        const bool patron = ever && Patron(donor.rank);
        // Net::Me is tested before its id is read. The trailing label prefers the badge to being
        // online, so a patron who is online shows only "Меценат".
        list.Item(Ic::Trophy, patron ? GoldHi : ui.T.sub,
                  std::to_string(donor.rank) + ". " + Strings::Literal(donor.nick) +
                      (Net::Me && donor.id == Net::Me->id ? " (вы)" : ""),
                  patron         ? "Меценат"
                  : donor.online ? "в сети"
                                 : "",
                  Fmt::Short(donor.amount), [id = donor.id] { NetUi::PlayerSheet(id); });
    }
}

std::string PlaceText(const NCharityRes& state) {
    // The rank is asked first because a contribution without a rank is a case of its own, told
    // apart from having given nothing.
    if (state.myRank > 0)
        return "Ваше место: " + std::to_string(state.myRank) + " · вклад " + Fmt::Rub(state.mine);
    if (state.mine > 0)  // the staff has taken him out
        return "Вас нет на доске почёта · вклад " + Fmt::Rub(state.mine);
    return "Вы ещё ничего не пожертвовали.";
}

void OwnPlace(Ui& ui, const NCharityRes& state) {
    Ui box = Lux::Box(ui, M, 18, CardTop, CardBottom);
    // Without a place the rank is not positive, so Patron is false and the line stays in the plain
    // colour.
    box.W(PlaceText(state), 13, U::Wt::Medium, Patron(state.myRank) ? GoldHi : ui.T.sub);
}

}  // namespace

// Both boards come in the same answer, so switching only stores the choice and redraws, without a
// new request. The player's own place is shown only under the board of all time, and not at all
// while that one is empty.
void Board(Ui& ui, const NCharityRes& state) {
    Lux::SegmentsAnim(ui, {"За всё время", "За неделю"}, choice->board, M, [](int picked) {
        choice->board = picked;
        Phone::I->RefreshNow();
    });
    // A reference into state, so neither list is copied; state has to live until the page is
    // built.
    const auto& donors = choice->board == 0 ? state.top : state.weekTop;
    if (donors.empty()) {
        Ui box = Lux::Box(ui, M, 18, CardTop, CardBottom);
        box.Label("Пока пусто — станьте первым на доске почёта.", 14, ui.T.sub);
        return;
    }
    Podium(ui, donors);
    if (donors.size() > 3) TheOthers(ui, donors);
    if (choice->board == 0) OwnPlace(ui, state);
}

}  // namespace Fund
