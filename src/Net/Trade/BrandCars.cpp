/*
 * Buys a new car from a brand: the price is taken here, the request goes out as a paid operation,
 * and the car is made on this phone once the server agrees. BuyBrandCar packs the choice into a
 * Purchase, whose text is handed over with the operation. If the answer arrives, the callback
 * makes the car from that Purchase; otherwise Recover reads the text back and does the same. Both
 * ways meet in Give, so a recovered car gets the same entries as one bought normally. Recover
 * takes part only after InstallBrandCars has run.
 */
#include "Net/Trade/BrandCars.h"

#include <array>
#include <optional>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Net/Link/PaidOps.h"
#include "Net/Sync/Activity.h"
#include "Net/Sync/Inbox.h"

using namespace Engine;

namespace NetGame {
namespace {

enum Source : int32_t { FromBrand = 6 };

// What was bought, as it is kept with the paid operation: "dealercar|colour|price|dealer|row of the table",
// or "brandcar|colour|price|brand|key", whose key has separators of its own and comes last.
struct Purchase {
    // Decides how `what` is read: a CustomCars key when true, the number of a table row when
    // false.
    bool design = false;
    int32_t color = 0;
    int64_t price = 0;
    std::string seller, what;

    // Read cuts at the first four separators, so one inside the seller's name would push the rest
    // into the wrong part; hence Clean. Colour 3, price 900000, dealer Volna and row 12 give
    // "dealercar|3|900000|Volna|12".
    std::string Text() const {
        return std::string(design ? "brandcar" : "dealercar") + "|" + std::to_string(color) + "|" +
               std::to_string(price) + "|" + CustomCars::Clean(seller) + "|" + what;
    }
    // Empty when there are fewer than four separators or the first word is neither kind. Whatever
    // follows the fourth goes into `what` uncut, which keeps a key whole. A colour or price that
    // is no number becomes 0.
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
    // A row that is no number gives -1, which the callers put to Data::Has before they use it.
    int32_t Model() const {
        return design ? CustomCars::Index(what) : int32_t(Strings::ToInt(what).value_or(-1));
    }
};

// None when this phone cannot make such a car.
std::shared_ptr<Car> Give(const Purchase& bought) {
    const int32_t model = bought.Model();
    if (!Data::Has(Data::Cars(), model)) return nullptr;
    auto car = Game::NewFactoryCar(model, CustomCars::ModelYear, bought.color);
    car->paid = bought.price;
    car->defects = (bought.design ? "Новая, с завода " : "Новая, от дилера ") + bought.seller;
    car->src = FromBrand;
    car->dealer = !bought.design;
    if (bought.design) car->cm = bought.what;
    Game::S->cars.push_back(car);
    Game::S->statBought++;
    Stat("buy", 1);
    Game::AddXp(25);
    Game::MarkChanged();
    return car;
}

constexpr auto Congratulation = "Поздравляем с покупкой!";
std::string Next(const Car& car) { return Game::CarName(car) + ". Поставьте на учёт в Госслуге."; }

// A car for millions must not arrive in silence.
void Recover(const std::string& text) {
    // Text that does not parse as a Purchase is passed over without a word. One that parses but
    // cannot be made here is reported to the player instead.
    const auto bought = Purchase::Read(text);
    if (!bought) return;
    if (const auto car = Give(*bought))
        NotifyAnyway(AppId::MyBrand, Congratulation, Next(*car));
    else
        CarUnreadable(bought->seller, 0);
}

// Everything that describes the design goes into the key, because the key alone is kept in the
// Purchase and in the car's `cm`.
std::string KeyOf(const NBrand& brand, const NBModel& model) {
    return CustomCars::Make({.brand = brand.id,
                             .model = model.id,
                             .style = model.body,
                             .cls = model.cls,
                             .hp = model.hp,
                             .value = model.value,
                             .year = CustomCars::ModelYear,
                             .accel = model.accel,
                             .top = model.top,
                             .handling = model.handling,
                             .brandName = brand.name,
                             .modelName = model.name});
}

}  // namespace

void BuyBrandCar(const NBrand& brand, const NBModel& model, int32_t color, Bought done) {
    const bool design = model.baseModel < 0;
    const Purchase what{design, color, model.price, brand.name,
                        design ? KeyOf(brand, model) : std::to_string(model.baseModel)};
    // Asked before the payment, so that nobody pays for a car that Give would refuse.
    if (!Data::Has(Data::Cars(), what.Model())) return done("Ошибка модели");
    const auto title = design ? brand.name + " " + model.name + ": покупка у производителя"
                              : model.name + ": покупка у дилера " + brand.name;
    // Names what is lacking, not the price: 900000 asked with 600000 spendable reports 300000.
    if (!Game::Pay(model.price, title))
        return done("Не хватает " + Fmt::Rub(model.price - Game::Spendable()));
    // The callback holds copies of `what` and `done`, since the caller's brand and model may be
    // gone when the answer comes.
    Net::PostPaid<NBrandsRes>("/api/brand/buy", NBBuyReq{brand.id, model.id, model.price}, model.price,
                              "Возврат: покупка не прошла", Net::Callback<NBrandsRes>([=](auto reply) {
                                  if (!reply->ok) {
                                      Game::MarkChanged();
                                      return done(reply->error);
                                  }
                                  if (const auto car = Give(what))
                                      Game::Notify(AppId::MyBrand, Congratulation, Next(*car));
                                  done("");
                              }),
                              what.Text());
}

void InstallBrandCars() { Net::Recover.Add(Recover); }

}  // namespace NetGame
