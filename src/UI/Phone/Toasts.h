// Toasts: Phone::I->Toast shows them; what else there is to say about them.
#pragma once

namespace Toasts {

// "Отправляем фото…" is over, and the player sees it without another word.
void EndProgress();

}  // namespace Toasts
