// WhatsNew: the notes of the latest releases. The phone shows them once after every change of the game's
// version, the settings whenever the player asks.
#pragma once
#include <string>
#include <vector>

#include "UI/Ui.h"

namespace WhatsNew {

struct Release {
    std::string ver, date, title;
    std::vector<std::string> items;
};
const std::vector<Release>& Releases();  // the newest first; their texts are in ReleaseNotes.cpp

void Show();
void Build(Ui& ui);
void AfterUnlock();  // shows them when this version's have not been seen yet
void MarkSeen();
void Install();

}  // namespace WhatsNew
