/*
 * Answers a comment on a lot with a toast: what keeps the player offline, or else that discussion
 * is unavailable.
 */
#include "Net/NetTrade.h"

#include "Net/Net.h"
#include "UI/Phone.h"

void NetTrade::Comment(const std::shared_ptr<Lot>&, const std::string&) {
    auto why = Net::NeedOnline();
    Phone::I->Toast(why.empty() ? "Обсуждение недоступно в этой сборке" : why, true);
}
