#include "Net/Trade/Stocks.h"

#include <algorithm>
#include <utility>

#include "Engine/Clock.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudSave.h"

namespace NetGame {
namespace {

constexpr double LookEvery = 120, PayEvery = 60;  // seconds

struct Known {
    std::shared_ptr<const NCompany> company;
    bool sure = false;   // the server has said which one it is, or that there is none
    int64_t earned = 0;  // before it has: all that an absence brings
    double rest = 0;  // of the others' dividends, below a rouble: a taxi's fare often holds no more for them
    double lookAt = 0, payAt = 0;
};
Game::OfPlayer<Known> own;

int64_t DividendShare(int64_t net);

// The one that he has founded. Else one whose founder has gone and that he manages: he may have several, but has
// promised dividends to the holders of one.
std::shared_ptr<const NCompany> Mine(const std::vector<NCompany>& all) {
    const int64_t me = Net::Me ? Net::Me->id : -1;
    auto mine = std::ranges::find(all, me, &NCompany::founder);
    if (mine == all.end())
        mine = std::ranges::find_if(all, [=](auto& company) {
            return company.founder < 1 && company.owner == me && company.divPct > 0;
        });
    return mine == all.end() ? nullptr : std::make_shared<NCompany>(*mine);
}

void Look() {
    own->lookAt = Engine::Clock::Now() + LookEvery;
    Net::Get<NStocksRes>("/api/stocks", [same = Game::SameRecord()](auto reply) {
        if (!same || !reply->ok) return;
        own->company = Mine(reply->list);
        own->sure = true;
        Game::S->divPending += DividendShare(std::exchange(own->earned, 0));
    });
}

void Send(int64_t amount) {
    Net::PostPaid<NStocksRes>("/api/stocks/" + std::to_string(own->company->id) + "/payout",
                              NStockReq{.amount = amount}, amount, "Возврат: дивиденды не выплачены",
                              Net::Callback<NStocksRes>([amount, same = Game::SameRecord()](auto reply) {
                                  if (!same) return;
                                  if (reply->ok) Game::S->divPaid += amount;
                                  Game::MarkChanged();
                              }));
}

// While nobody knows whether there is a company, they wait.
void PayDividends() {
    if (!own->sure) return;
    const int64_t amount = Game::DividendsDue();
    Game::S->divPending = 0;
    if (!own->company || amount < 1) return;
    if (Game::Pay(amount, "Онлайн-дивиденды акционерам " + own->company->ticker)) Send(amount);
}

int64_t DividendShare(int64_t net) {
    if (!own->sure) own->earned += net;
    if (!own->company || !Game::S || Game::S->bizForm < Game::LimitedCompany) return 0;
    const auto& company = *own->company;
    if (!(company.divPct > 0) || company.shares < 1 || company.mine >= company.shares) return 0;
    const auto part = static_cast<double>(company.divPct * static_cast<float>(net));
    own->rest +=
        part * static_cast<double>(company.shares - company.mine) / static_cast<double>(company.shares);
    const auto whole = static_cast<int64_t>(own->rest);
    own->rest -= static_cast<double>(whole);
    return whole;
}

}  // namespace

std::shared_ptr<const NCompany> OwnCompany() { return own->company; }

void TickStocks(float) {
    if (!CloudSave::MaySync()) return;
    const double now = Engine::Clock::Now();
    if (now >= own->lookAt) Look();
    if (Game::S->divPending < 1 || now < own->payAt) return;
    own->payAt = now + PayEvery;
    PayDividends();
}

void OwnCompanyChanged() { own->lookAt = 0; }

void InstallStocks() {
    Hooks::DividendShare = DividendShare;
    Hooks::DividendsKnown = [] { return own->sure || Game::S->bizForm < Game::LimitedCompany; };
}

}  // namespace NetGame
