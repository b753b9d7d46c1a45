/*
 * Shows the chosen avatar large with the player's name, above a grid of twelve styles. A tap
 * writes the style to the shared answers and rebuilds the step, so the large picture and the mark
 * follow it.
 */
#include "Engine/Strings.h"
#include "UI/FirstRun/Steps.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace Onboarding {

static void Choice(ObjectArg grid, int32_t style, const std::string& name) {
    auto cell = U::New("Style", grid);
    const bool chosen = style == answers.avatar;
    auto back = U::Img(cell, chosen ? Colors().accent : Clear, 40, "Chosen");
    // 78 behind a face of 70 leaves a rim of 4 on each side.
    U::Place(back, 0.5f, 0.5f, 0, 0, 78, 78);
    auto face = U::Place(U::New("Face", cell), 0.5f, 0.5f, 0, 0, 70, 70);
    Widgets::AvatarInto(face, style, name, 70);
    U::Clickable(cell, [style] {
        answers.avatar = style;
        // Without the staggered entrance, as the player stays on the same step.
        Build(false);
    });
}

void Avatar(Ui& page, Ui& strip) {
    Head(page, "Фото профиля", "Выберите стиль аватара для профиля и документов.");
    const auto name = answers.first + " " + answers.last;
    page.In(page.Row(120, 0, Align::MiddleCenter)).Avatar(answers.avatar, name, 110, true);
    page.W(Strings::Literal(name), 18, U::Wt::SemiBold, {}, Align::MiddleCenter);
    auto grid = page.Grid(4, 80, 12);
    for (int32_t style = 0; style < 12; style++) Choice(grid, style, name);
    strip.Button("Продолжить", [] { Go(4); });
}

}  // namespace Onboarding
