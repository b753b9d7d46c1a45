// NetHelp: the help bot's word on a connection that does not work, and the small signs of the link's state.
#pragma once
#include <string>

#include "UI/Ui.h"

namespace NetHelp {

inline const std::string Bot = "Бот-помощник QEL";
std::string Title();   // the situation
std::string Advice();  // what is likely wrong, and what to do
void Card(Ui& ui);     // follows the situation by itself

}  // namespace NetHelp

namespace Net {

std::string Diag();  // one technical line on the state of the link
void DevTap();       // the seventh tap in a row on the server's name switches the developer mode

}  // namespace Net
