/*
 * Says in Russian that a named feature is still in development, as a toast or as a page's empty
 * state.
 */
#include "UI/Kit/ToCome.h"

#include "UI/Phone.h"

void ToCome(const std::string& what) {
    Phone::I->Toast("«" + what + "» ещё в разработке — появится в одной из следующих версий");
}

void ToCome(Ui& ui, const std::string& what) {
    ui.Space(60);
    ui.Empty(Ic::Toolbox, "Недоступно в этой сборке",
             "«" + what + "» ещё в разработке. Появится в одной из следующих версий игры.");
}
