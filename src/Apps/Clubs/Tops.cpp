// The rankings of all players.
#include <array>

#include "Apps/Clubs/ClubsApp.h"
#include "Apps/Clubs/TopUi.h"
#include "Game/OfPlayer.h"
#include "UI/Online/Answer.h"
#include "UI/Phone.h"

namespace {

// What players are ranked by, as the server knows it
constexpr std::array<const char*, 5> Keys{"networth", "level", "deals", "rating", "bp"};
struct Choice {
    // An index into Keys and into the names of the chips; 0, the start, is net worth.
    int32_t ranking = 0;
};
Game::OfPlayer<Choice> choice;

Answer<NTopRes> rankings;

}  // namespace

void ClubsApp::Tops(Ui& ui) {
    TopUi::Chips(ui, choice->ranking, [](int32_t picked) {
        // Stored before the refresh, because the redraw reads it to mark the chip and to build the
        // request.
        choice->ranking = picked;
        Phone::I->RefreshNow();
    });
    // The index is not checked here, so `ranking` must stay within 0 to 4, as the chips give it.
    const auto top =
        rankings.Await(ui, std::string("/api/top?by=") + Keys[static_cast<size_t>(choice->ranking)]);
    if (!top) return;
    TopUi::Stage(ui, *top, choice->ranking);
    TopUi::Mine(ui, *top, choice->ranking);
    TopUi::Board(ui, *top, choice->ranking);
}
