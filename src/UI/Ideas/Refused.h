// What the sheets of Ideas.h say when the server refuses them: for AnswerOptions::refusal.
#pragma once
#include "Engine/Strings.h"
#include "UI/Ui.h"

namespace Ideas {

inline void Failed(Ui& ui, const std::string& why) {
    ui.Empty(Ic::Warn, "Ошибка", Engine::Strings::Literal(why));
}
inline void NotAllowed(Ui& ui, const std::string& why) {
    ui.Empty(Ic::Lock, "Нет доступа", Engine::Strings::Literal(why));
}

}  // namespace Ideas
