/*
 * Builds a card of rows with separators between them. Ui::List makes the card, and the ListUi
 * around it adds rows through a Ui rooted there.
 */
#include "UI/Ui.h"

ListUi Ui::List(int) {
    auto card = Card(0, 0);
    card->Get<Engine::LayoutGroup>()->SetPadding({14, 14, 4, 4});
    return ListUi(*this, card);
}

ListUi::ListUi(const Ui& ui, ObjectRef card) : ui_(ui), card_(card) {}

Ui ListUi::U2() const { return ui_.In(card_); }

// The separator goes before a row, not after it, so none is left hanging below the last one.
void ListUi::SepIfNeeded() {
    if (!first_) U2().Sep();
    first_ = false;
}

ObjectRef ListUi::Item(MaybeIcon icon, Color color, Ui::Text title, Ui::Text sub, Ui::Text right,
                       Action onClick, MaybeColor rightColor) {
    SepIfNeeded();
    return U2().Cell(icon, color, title, sub, right, std::move(onClick), rightColor);
}

void ListUi::Toggle(Ic icon, Color color, Ui::Text title, Ui::Text sub, bool on,
                    std::function<void(bool)> changed) {
    SepIfNeeded();
    U2().ToggleRow(icon, color, title, sub, on, std::move(changed));
}

// Counts as a row at once: the separator is already there when the caller begins to build.
Ui ListUi::Custom() {
    SepIfNeeded();
    return U2();
}
