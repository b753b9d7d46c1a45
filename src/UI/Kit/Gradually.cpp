#include "UI/Kit/Gradually.h"

#include <algorithm>
#include <utility>

#include "Engine/ScrollView.h"
#include "UI/Kit/Ticker.h"

using namespace Engine;

void Gradually(Ui& list, int count, std::function<void(Ui&, int)> row) {
    constexpr int atOnce = 5;
    // A page that is only built anew may be scrolled far down: it needs its whole height.
    static Ref<ScrollView> last;
    auto page = list.Root->GetInParents<ScrollView>(true);
    const bool again = std::exchange(last, page) == page;

    int built = 0;
    while (built < (again ? count : std::min(count, atOnce))) row(list, built++);
    if (built == count) return;
    auto rest = U::New("Live", list.Root);
    U::NoLayout(rest);
    rest->Add<Ticker>()->Set(0, [=]() mutable {
        row(list, built++);
        if (built == count) rest->Destroy();
    });
}
