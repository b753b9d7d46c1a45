// Adverts: cards that players place into the chats for what they own. One says what is offered; a tap on it
// opens that.
//
//     NMsg card;
//     card.ck = "work";                 // what a tap opens: Links::OpenVacancy; "stock": OpenCompany
//     card.cr = business.id;            // which one
//     card.ct = "Кофейня на углу";
//     card.cs = "до 5 000 ₽ за смену";  // of "stock" a second line with facts may follow
//     card.ci = "Смена 60 секунд\n«Зовём всех»";  // facts, a line each; in «» what somebody has said
//     card.cp = "#FBBF24";              // colour
//     card.cm = logoVersion;            // 0 = none
//     Chat::Advertise(call, card, region);
//
// They come into the common chat and into that of the region. The player has paid for it by watching an
// advert on his phone (Ads::Show in UI/Online/Ads.h); the same thing may be advertised once in ten minutes,
// and one player's things five times.
// Texts of players go through OneLine and Cut before, and what is in «» through Said: who may not write in chats
// gets the place that he has paid for, without his words.
#pragma once
#include "server/Chat/Chat.h"

namespace Server::Chat {

inline constexpr double AdvertEvery = NMsg::AdvertEvery;  // seconds
// Refuse: too early. False: this player has filled the chats enough, and nothing was written.
bool Advertise(Call& call, NMsg card, int32_t region, double every = AdvertEvery);
std::string Said(Call& call, const std::string& words);  // the line in «»; none without words
void NeedAdvertised(bool written);  // where an advert is nothing but its card; throws Refuse
// When the next one may appear. `what`: the card's kind and id, as "stock 12".
int64_t NextAdvert(Call& call, const std::string& what, double every = AdvertEvery);

}  // namespace Server::Chat
