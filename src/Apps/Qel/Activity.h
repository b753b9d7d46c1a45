// Activity: the log of all that players did with their money and property.
#pragma once
#include <string>

#include "Net/Wire/WireOversight.h"
#include "UI/Ui.h"

namespace QelUi {

void Activity(Ui& ui);  // of all players: a page of the journal
void ForgetActivity();  // it asks again

struct ActivityFilter {  // of what is loaded already
    bool hidePassive = true;
    std::string find = {};

    bool Keeps(const NActivityRow& row) const;
};
std::string ActivityRoute(const std::string& query, const std::string& kind);

}  // namespace QelUi
