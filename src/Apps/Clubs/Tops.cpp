// The rankings of all players.
#include <array>
#include <memory>

#include "Apps/Clubs/ClubsApp.h"
#include "Apps/Clubs/TopUi.h"
#include "Engine/Clock.h"
#include "Game/Model.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

namespace {

constexpr double LookEach = 15;  // seconds

// One for each thing that players are ranked by
struct Ranking {
    const char* key;  // as the server knows it
    std::shared_ptr<NTopRes> top;
    double askedAt = -99;
};
std::array<Ranking, 5> rankings{{{"networth"}, {"level"}, {"deals"}, {"rating"}, {"bp"}}};
int32_t chosen = 0;

void Ask(Ranking& ranking) {
    if (Engine::Clock::Real() - ranking.askedAt <= LookEach) return;
    ranking.askedAt = Engine::Clock::Real();
    Net::Get<NTopRes>(std::string("/api/top?by=") + ranking.key,
                      [&ranking, same = Game::SameRecord()](auto reply) {
                          if (same && reply->ok && Net::Fresh(ranking.top, reply)) ClubsApp::Reload();
                      });
}

}  // namespace

void ClubsApp::ForgetTops() {
    for (auto& ranking : rankings) ranking = {ranking.key};
}

void ClubsApp::Tops(Ui& ui) {
    TopUi::Chips(ui, chosen, [](int32_t picked) {
        chosen = picked;
        Phone::I->RefreshNow();
    });
    auto& ranking = rankings[static_cast<size_t>(chosen)];
    Ask(ranking);
    if (!ranking.top) return NetUi::Loading(ui, "Загрузка…");
    TopUi::Stage(ui, *ranking.top, chosen);
    TopUi::Mine(ui, *ranking.top, chosen);
    TopUi::Board(ui, *ranking.top, chosen);
}
