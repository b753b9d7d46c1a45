// New cars from other players' brands. The server sells them, the phone makes them: also later, when the
// answer to a paid purchase was lost on the way.
#include "Apps/MyBrand/MyBrandApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Fmt.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Net/Link/PaidOps.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Inbox.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = MyBrandApp;

enum Source : int32_t { FromBrand = 6 };

// What was bought, as it is kept with the paid operation: "dealercar|colour|price|dealer|row of the table",
// or "brandcar|colour|price|brand|key", whose key has separators of its own and comes last.
struct Purchase {
    bool design = false;
    int32_t color = 0;
    int64_t price = 0;
    std::string seller, what;

    std::string Text() const {
        return std::string(design ? "brandcar" : "dealercar") + "|" + std::to_string(color) + "|" +
               std::to_string(price) + "|" + CustomCars::Clean(seller) + "|" + what;
    }
    static std::optional<Purchase> Read(const std::string& text) {
        std::array<std::string, 4> parts;
        std::string rest = text;
        for (auto& part : parts) {
            const auto end = rest.find('|');
            if (end == rest.npos) return {};
            part = rest.substr(0, end);
            rest.erase(0, end + 1);
        }
        if (parts[0] != "dealercar" && parts[0] != "brandcar") return {};
        return Purchase{parts[0] == "brandcar", int32_t(Strings::ToInt(parts[1]).value_or(0)),
                        Strings::ToInt(parts[2]).value_or(0), parts[3], rest};
    }
    int32_t Model() const {
        return design ? CustomCars::Index(what) : int32_t(Strings::ToInt(what).value_or(-1));
    }
};

// None when this phone cannot make such a car.
std::shared_ptr<Car> Give(const Purchase& bought) {
    const int32_t model = bought.Model();
    if (!Data::Has(Data::Cars(), model)) return nullptr;
    auto car = Game::NewFactoryCar(model, App::Year, bought.color);
    car->paid = bought.price;
    car->defects = (bought.design ? "Новая, с завода " : "Новая, от дилера ") + bought.seller;
    car->src = FromBrand;
    car->dealer = !bought.design;
    if (bought.design) car->cm = bought.what;
    Game::S->cars.push_back(car);
    Game::S->statBought++;
    Game::AddXp(25);
    Game::Save();
    Game::MarkChanged();
    return car;
}

constexpr auto Congratulation = "Поздравляем с покупкой!";
std::string Waits(const Car& car) {
    return Game::CarName(car) + " ждёт в гараже. Поставьте на учёт в Госслуге.";
}

// A car for millions must not arrive in silence.
void Recover(const std::string& text) {
    const auto bought = Purchase::Read(text);
    if (!bought) return;
    if (const auto car = Give(*bought))
        NetGame::NotifyAnyway(AppId::MyBrand, Congratulation, Waits(*car));
    else
        NetGame::CarUnreadable(bought->seller, 0);
}

void Send(const NBrand& brand, const NBModel& model, const Purchase& what, const std::string& title) {
    if (App::asking) return;
    if (!Game::Pay(model.price, title))
        return Phone::I->Toast("Не хватает " + Fmt::Rub(model.price - Game::S->account), true);
    Net::PostPaid<NBrandsRes>("/api/brand/buy", NBBuyReq{brand.id, model.id, model.price}, model.price,
                              "Возврат: покупка не прошла",
                              Net::Callback<NBrandsRes>(App::asking.Until([what](auto reply) {
                                  if (reply->ok) {
                                      if (const auto car = Give(what))
                                          Game::Notify(AppId::MyBrand, Congratulation, Waits(*car));
                                      Sfx::Win();
                                  } else {
                                      Game::MarkChanged();
                                      Phone::I->Toast(Strings::Literal(reply->error), true);
                                  }
                                  App::data.Expire();
                              })),
                              what.Text());
}

}  // namespace

void MyBrandApp::DealerBuy(const NBrand& brand, const NBModel& model, int32_t color) {
    if (Net::Me && Net::Me->id == brand.owner)
        return Phone::I->Toast("Свои машины дилер купить не может", true);
    if (!Data::Has(Data::Cars(), model.baseModel)) return Phone::I->Toast("Ошибка модели", true);
    if (const auto why = Game::SlotError(model.baseModel); !why.empty()) return Phone::I->Toast(why, true);
    const Purchase what{false, color, model.price, brand.name, std::to_string(model.baseModel)};
    auto buy = [=, title = model.name + ": покупка у дилера " + brand.name] {
        Send(brand, model, what, title);
    };
    Phone::I->Alert("Купить " + Strings::Literal(model.name) + "?",
                    Format("Новая, {0} года, у дилера {1}. Со счёта спишется {2}.",
                           {std::to_string(Year), Strings::Literal(brand.name), Fmt::Rub(model.price)}),
                    {{"Отмена", {}, Btn::Ghost}, {"Купить", buy, Btn::Primary}});
}

void MyBrandApp::Buy(const NBrand& brand, const NBModel& model, int32_t color) {
    if (Game::FreeSlots() < 1) return Phone::I->Toast("Нет места в гараже", true);
    const Purchase what{true, color, model.price, brand.name,
                        CustomCars::Make({.brand = brand.id,
                                          .model = model.id,
                                          .style = model.body,
                                          .cls = model.cls,
                                          .hp = model.hp,
                                          .value = model.value,
                                          .year = Year,
                                          .accel = model.accel,
                                          .top = model.top,
                                          .handling = model.handling,
                                          .brandName = brand.name,
                                          .modelName = model.name})};
    if (what.Model() < 0) return Phone::I->Toast("Ошибка модели", true);
    Send(brand, model, what, brand.name + " " + model.name + ": покупка у производителя");
}

void MyBrandApp::Install() { Net::Recover.Add(Recover); }
