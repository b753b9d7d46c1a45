// Pages of the marketplace that this build does not have yet. They say so and do nothing else.
#include "Apps/Market/MarketOnline.h"
#include "UI/Phone.h"
#include "UI/ToCome.h"

namespace MarketOnline {

static void Say(const std::string& what) { Phone::I->Toast("«" + what + "» недоступно в этой сборке", true); }

void ListingPage(Ui& ui, int64_t) { ToCome(ui, "Объявление"); }
void PriceSheet(const NListing&, int64_t, const std::string&, Then) { Say("Личная цена"); }
void ConfirmBuy(const NListing&, int64_t, bool, Then) { Say("Покупка"); }
void ReviewSheet(const NListing&, int64_t, const std::string&) { Say("Отзыв"); }

void Mine(Ui& ui) { ToCome(ui, "Мои объявления"); }
void Deals(Ui& ui) { ToCome(ui, "Сообщения"); }
void HistoryPage(Ui& ui) { ToCome(ui, "История сделок"); }
int64_t Price(const NListing& deal) { return deal.dealPrice >= 1 ? deal.dealPrice : deal.price; }

void PickCar() { Say("Продажа"); }
void SellSheet(const std::shared_ptr<Car>&) { Say("Продажа"); }
void EditSheet(const ListingPtr&) { Say("Редактирование"); }

}  // namespace MarketOnline
