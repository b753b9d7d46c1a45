// Buying from other players' brands: what is asked before, and what is said after.
#include "Apps/MyBrand/MyBrandApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Buyers.h"
#include "Game/Transport/Transit.h"
#include "Net/Link/Session.h"
#include "Net/Trade/BrandCars.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Format;

static void Send(const NBrand& brand, const NBModel& model, int32_t color) {
    if (MyBrandApp::asking.MustWait()) return;
    NetGame::BuyBrandCar(brand, model, color, MyBrandApp::asking.Until([](const std::string& why) {
        if (why.empty()) Sfx::Win();
        Phone::I->Toast(why.empty() ? "Поздравляем с покупкой!" : Strings::Literal(why), !why.empty());
        MyBrandApp::data.Expire();
    }));
}

// He may mean to sell it again, like any other car.
static std::string Resale(int32_t model) {
    const int64_t most = Game::Buyers::Limit(Car{.model = model, .dealer = true});
    return " Потом рынок возьмёт её не дороже " + Fmt::Rub(most) +
           ", а государство — не дороже половины вашей цены.";
}

void MyBrandApp::DealerBuy(const NBrand& brand, const NBModel& model, int32_t color) {
    if (Net::Me && Net::Me->id == brand.owner)
        return Phone::I->Toast("Свои машины дилер купить не может", true);
    if (!Data::Has(Data::Cars(), model.baseModel)) return Phone::I->Toast("Ошибка модели", true);
    if (const auto why = Game::SlotError(model.baseModel); !why.empty()) return Phone::I->Toast(why, true);
    Phone::I->Alert(
        "Купить " + Strings::Literal(model.name) + "?",
        Format("Новая, {0} года, у дилера {1}. Со счёта спишется {2}.",
               {std::to_string(CustomCars::ModelYear), Strings::Literal(brand.name), Fmt::Rub(model.price)}) +
            Game::BesidesAccount(model.price) + Resale(model.baseModel) + Game::StaysAway(model.baseModel),
        {{"Отмена", {}, Btn::Ghost}, {"Купить", [=] { Send(brand, model, color); }, Btn::Primary}});
}
