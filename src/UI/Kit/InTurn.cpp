/*
 * Spreads the building of a page over several frames with a Ticker, or runs it in one go. The page
 * last seen and the time it came are shared by all calls, so several calls during its first build
 * are each spread out.
 */
#include "UI/Kit/InTurn.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/ScrollView.h"
#include "UI/Kit/Ticker.h"

using namespace Engine;

void InTurn::Add(const Ui& ui, std::vector<Action> pieces) {
    static Ref<ScrollView> last;
    static double since = 0;  // it is first built at that time
    const auto page = ui.Root->GetInParents<ScrollView>(true);
    if (last != page) last = page, since = Clock::Now();
    // Once the clock has moved on, the page is being built anew and gets everything now. Empty
    // lists end here too, since the ticker reads pieces[0] without asking.
    if (since != Clock::Now() || pieces.empty()) {
        for (auto& piece : pieces) piece();
        return;
    }
    auto live = U::New("Live", ui.Root);
    U::NoLayout(live);
    live->Add<Ticker>()->Set(0, [=, pieces = std::move(pieces), next = size_t(0)]() mutable {
        pieces[next++]();
        if (next == pieces.size()) live->Destroy();
    });
}

void InTurn::Rows(const Ui& ui, size_t count, const std::function<void(size_t i)>& row) {
    constexpr size_t screenful = 12;
    std::vector<Action> pieces;
    // 30 rows make pieces of 12, 12 and 6. Each piece copies row, as it may run after this call
    // has returned.
    for (size_t from = 0; from < count; from += screenful)
        pieces.push_back([=] {
            for (size_t i = from; i < std::min(from + screenful, count); i++) row(i);
        });
    Add(ui, std::move(pieces));
}
