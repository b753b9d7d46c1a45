// The rankings of all players.
#include <array>

#include "Apps/Clubs/ClubsApp.h"
#include "Apps/Clubs/TopUi.h"
#include "UI/Online/Answer.h"
#include "UI/Phone.h"

namespace {

// What players are ranked by, as the server knows it
constexpr std::array<const char*, 5> Keys{"networth", "level", "deals", "rating", "bp"};
int32_t chosen = 0;

Answer<NTopRes> rankings;

}  // namespace

void ClubsApp::Tops(Ui& ui) {
    TopUi::Chips(ui, chosen, [](int32_t picked) {
        chosen = picked;
        Phone::I->RefreshNow();
    });
    const auto top = rankings.Await(ui, std::string("/api/top?by=") + Keys[static_cast<size_t>(chosen)]);
    if (!top) return;
    TopUi::Stage(ui, *top, chosen);
    TopUi::Mine(ui, *top, chosen);
    TopUi::Board(ui, *top, chosen);
}
