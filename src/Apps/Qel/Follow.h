// Follow: what the server last said, without a word on the page while nothing is there. The page of the
// administration, or the sheet, is built anew when there is news.
#pragma once
#include "UI/Online/Answer.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"

namespace QelUi {

template <class T>
Net::Reply<T> Follow(Ui& ui, Answer<T>& answer) {
    const auto shown = answer.Last();
    ui.Live(
        [&answer, shown, sheet = ui.PushPage ? Action() : ui.Refresh] {
            answer.Look();
            if (answer.Last() == shown) return;
            if (!sheet) return Reload();
            if (!Phone::I->HandsOn()) sheet();
        },
        1);
    return shown;
}

}  // namespace QelUi
