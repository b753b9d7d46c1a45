// The company's heaviest pages: all 128 regions of the country, and the exchange with 200 companies.
#include <benchmark/benchmark.h>

#include <chrono>

#include "Apps/Biz/BizApp.h"
#include "Apps/Biz/StockUi.h"
#include "Engine/Files.h"
#include "Game/Company/Forms.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Player/Registration.h"
#include "Net/Link/Link.h"
#include "Net/Link/Session.h"
#include "bench_page.h"

using namespace Engine;

// What it takes to build the page anew and to show it
static void Build(benchmark::State& state, void (*page)(Ui& ui)) {
    // Both benchmarks share this list, and the first call of Build starts the engine. The callers
    // fill the game state before that, so the first page already finds it.
    static const ObjectRef content = ScrollingList("company_bench");
    MeasurePage(state, content, BizApp::th, page);
}

static void Regions(benchmark::State& state) {
    Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
    Game::S->bizForm = Game::LimitedCompany;
    // Just regions 0 to 19 are given an office here, so the rows need not all look alike.
    for (int32_t region = 0; region < 20; region++) Game::RB(region).office = true;
    Build(state, BizApp::Regions);
}
BENCHMARK(Regions)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);

static void Exchange(benchmark::State& state) {
    Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
    // No connection is made in this benchmark, so the link's state and the player are set by hand.
    Net::Up = true;
    Net::Me = std::make_shared<NPlayer>();
    auto reply = std::make_shared<NStocksRes>();
    reply->ok = true;
    for (int32_t i = 1; i <= 200; i++) {
        // The remainder is taken before the sum, so prices run from 1000 to 1099: company 7 gets
        // 1049, below its opening price of 1050, and company 8 gets 1056, above it.
        NCompany company{
            .id = i, .owner = i, .founder = i, .shares = 1000, .price = 1000 + i * 7 % 100, .open = 1050};
        company.cap = company.shares * company.price;
        // Gives 0, 1 or 2 shares, so every third company is one in which the player holds nothing.
        company.mine = i % 3;
        company.divPct = static_cast<float>(i % 5) / 10;
        company.name = "Компания " + std::to_string(i);
        company.ticker = "К" + std::to_string(i);
        reply->list.push_back(company);
    }
    StockUi::stocks.Take(reply);
    Build(state, StockUi::Tab);
}
BENCHMARK(Exchange)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);
