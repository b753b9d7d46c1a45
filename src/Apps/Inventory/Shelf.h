// The parts of the inventory's screen, and what the player has chosen to see on it.
#pragma once
#include "Apps/Inventory/Inventory.h"
#include "Apps/Inventory/InventoryApp.h"
#include "Game/OfPlayer.h"

struct Shelf {
    int32_t page = 0;  // 0 to 99
    Inventory::Sort sort = Inventory::Sort::Received;
    Inventory::Section filter = Inventory::Section::All;
    int32_t rarity = -1;  // -1 = all
    bool cascade = true;  // the next cells appear one after another

    void Go(int32_t to);  // shows that page
    template <class T>
    void Choose(T Shelf::* what, T value) {  // shows the first page of what was chosen
        this->*what = value;
        Go(0);
    }
};

namespace Case {

using Items = std::vector<InvItem>;
extern Game::OfPlayer<Shelf> shelf;

void Header(Ui& ui, const Items& all);
void Tabs(Ui& ui);
void Toolbar(Ui& ui, const Items& list);
void Page(Ui& ui, const Items& list);
void Track(Ui& ui, const Items& list);
void Legend(Ui& ui, const Items& all);

// Pieces
void Gem(ObjectArg row, int32_t rarity, float size);
Ui Rows(const Ui& ui, float dim, Engine::Edges margins);  // a metal box
void Line(const Ui& rows);                                // between two of its rows

void LicenseSheet(Ui& ui, const InvItem& item);  // the licence looked at from near
void Kicker(Ui& ui, int32_t rarity);             // the class of what is looked at
Ui Details(Ui& ui);

}  // namespace Case
