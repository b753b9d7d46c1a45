// OnePhone: what a phone may do once, whoever plays on it: a promo code, an invitation.
//
//     OnePhone phone(call);
//     if (phone.Did("promo:ZIMA")) throw Refuse("…");
//     phone.Keep("promo:ZIMA");
//
// What tells a phone from others it says itself, and may make up. So from one address, behind which a family
// or a hostel may live, a thing is done a few times and no more:
//
//     if (!phone.OnceMoreHere("promo:ZIMA", 5)) throw Refuse("…");  // the sixth one there
//
// Two data folders on one machine are one phone. On the server's own machine they count as several, so that
// friends can try everything; the order `phones strict` makes it one there too.
#pragma once
#include "server/Routes.h"

namespace Server {

class OnePhone {
  public:
    explicit OnePhone(Call& call);  // of the one that asks
    bool Did(const std::string& what) const;
    void Keep(const std::string& what) const;
    bool Is(int64_t player) const;  // that one plays on it too
    bool OnceMoreHere(const std::string& what,
                      int most) const;  // done here once more, if not as often already

  private:
    Call& call_;
    const bool strict_;
    std::vector<std::string> ids_;  // none: it counts as many
};

}  // namespace Server
