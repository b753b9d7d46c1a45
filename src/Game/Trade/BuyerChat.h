// BuyerChat: the talk with a generated buyer, from ready phrases to the meeting. The buyer types for a
// moment; the tick delivers what he wrote and what it does to his offer.
#pragma once
#include "Game/Model.h"

namespace Game {

enum class Phrase { OnSale, Bargain, Final, MyPrice, Agree, Praise };
void Reply(SaleOffer& offer, const Car& car, Phrase phrase, int64_t amount = 0);  // amount: of MyPrice

enum class OfferAction : int32_t { None, Meet, Leave, SetPrice };  // SaleOffer::pendingAction
void Answer(SaleOffer& offer, const std::string& text, OfferAction action, int64_t price, float delay = 0);
void TickChats(double now);
bool Typing(const SaleOffer& offer);
void Say(SaleOffer& offer, const std::string& text);   // the player
void Hear(SaleOffer& offer, const std::string& text);  // the buyer, at once

// The meeting, once agreed. The text tells the outcome; it is empty while the buyer haggles over flaws: then
// InspectionAnswer gives in or not.
enum OfferStage : int32_t { Talking, Agreed = 2, Inspecting = 3 };  // SaleOffer::stage
std::string Meet(SaleOffer& offer, Car& car);
std::string InspectionAnswer(SaleOffer& offer, Car& car, bool agree);
bool FinishDeal(SaleOffer& offer, Car& car, int64_t price);  // false: it fell through, the car may be gone
void BlockBuyer(const SaleOffer& offer);

}  // namespace Game
