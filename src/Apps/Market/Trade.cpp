#include "Apps/Market/Trade.h"

#include "Engine/Strings.h"
#include "Net/Link/Session.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"

using namespace Engine;

namespace MarketOnline {

std::string StatusText(int32_t offer) {
    switch (offer) {
        case Waiting:
            return "Ждёт ответа";
        case Accepted:
            return "Принято — ожидается оплата";
        case Declined:
            return "Отклонено";
        default:
            return "Оплачено";
    }
}

int64_t Price(const NListing& deal) { return deal.dealPrice >= 1 ? deal.dealPrice : deal.price; }

int64_t MyId() { return Net::Me ? Net::Me->id : 0; }

Action ShowListing(const Ui& page, int64_t id) {
    return [page, id] { page.Push("Объявление", [id](Ui& ui) { ListingPage(ui, id); }); };
}

void OpenDealChat(int64_t listing, int64_t buyer, const std::string& with) {
    const auto channel = "deal:" + std::to_string(listing) + ":" + (buyer ? std::to_string(buyer) : "");
    TgChat::Open(channel, with, 0);
}

Net::Callback<NListingsRes> Deed(const std::string& okText, Then done) {
    return [=, same = Game::SameRecord()](auto reply) {
        if (!same) return;
        if (!reply->ok) return Phone::I->Toast(Strings::Literal(reply->error), true);
        mine.Expire();
        Phone::I->Res("", okText);
        if (done) done();
    };
}

}  // namespace MarketOnline
