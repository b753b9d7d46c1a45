// SteadyRows: the lists of a page or sheet that is built anew, because others came or went, stay in the player's
// hand. Each row bears a name of its own that ends in its number:
//
//     Ui card = ui.In(ui.Card());
//     card.Root->SetName("Offer" + std::to_string(offer.id));
//
// The row that one reads far down stays where it is. And where rows have moved, come or gone, buttons are deaf for
// about half a second: whoever was about to tap meant what lay there before. Rows that have stayed listen.
#pragma once
#include <map>
#include <set>
#include <string>

#include "UI/U.h"

class SteadyRows {
  public:
    void Remember(ObjectArg content);  // before it is built anew
    // By how much the row that he reads has moved in it: the first that ends deeper than that.
    float Shift(ObjectArg content, float deeper) const;
    void HushMoved(ObjectArg content);  // once everything is in its place

  private:
    struct Place {
        float top = 0, bottom = 0;  // on the screen, upwards
        float depth = 0;            // of its end in the content
    };
    using Places = std::map<std::string, Place>;
    static Places PlacesIn(ObjectArg content);

    Places before_;
    // What is deaf: all that lies below that height on the screen, but for the rows that have stayed
    float hushedBelow_ = 0;
    std::set<std::string> stayed_;
    double until_ = 0;
};

void ListenAtOnce();  // the player himself has asked for it: rows that come or move now are no surprise
