// Toasts: Phone::I->Toast shows them; what else there is to say about them.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "Net/Link/Screen.h"  // AlertButton

namespace Toasts {

// The answer to something that was asked in that app: an alert, or for whoever has left it meanwhile a toast with
// the title.
void Outcome(std::optional<AppId> askedIn, const std::string& title, const std::string& text,
             std::vector<AlertButton> buttons = {});

// "Отправляем фото…" is over, and the player sees it without another word.
void EndProgress();

}  // namespace Toasts
