#include "UI/Online/Ads.h"

#include "UI/Phone.h"

void Ads::NoNetwork(const std::string&, std::function<void()>) {
    Phone::I->Toast("Реклама недоступна в этой сборке", true);
}
