// Stolen cars for cash, forged titles, and the chop shop.
#include <algorithm>
#include <cmath>

#include "Apps/Black/BlackApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Arrest.h"
#include "Game/Street/DirtyMoney.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/BlackCars.h"
#include "Game/Trade/Buyout.h"
#include "Game/Trade/Selling.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

using App = BlackApp;
using CarPtr = std::shared_ptr<Car>;

// The text is made once and then repeated, so the counter shows the number from the time the page
// was built and changes only with a rebuild.
std::function<std::string()> Count(size_t count) {
    return [text = std::to_string(count) + " шт."] { return text; };
}

// Gives the tail of a warning, with its own leading space, or an empty string when there is
// nothing to lose. Callers can append it without a test.
std::string IfCaught() {
    auto lost = Game::AllLostIfCaught();
    // Dirty cash is put in front of the other losses. Alone it becomes "чёрные наличные." with a
    // full stop; otherwise a comma joins it to a list that has to bring its own full stop.
    if (Game::DirtyInHand() > 0 && !Game::Vip())
        lost = "чёрные наличные" + (lost.empty() ? "." : ", " + lost);
    return lost.empty() ? "" : " Поймают — потеряете: " + Strings::Literal(lost);
}

// Stolen cars ----------------------------------------------------------------------------------------------

std::string NameOf(const Game::BlackCar& offer) { return Data::At(Data::Cars(), offer.model).name; }

// The offer is copied into the closure, because the list it comes from is a local of
// BlackApp::Cars and is gone when the player answers.
void Buy(const Game::BlackCar& offer) {
    auto buy = [offer, same = Game::SameRecord()] {
        // BuyBlackCar's answer goes to Res as the reason of a failure, and the text after it is
        // the message for a success. Nothing is bought if the record changed while the question
        // was open.
        if (same) Phone::I->Res(Game::BuyBlackCar(offer), NameOf(offer) + " в вашем гараже", true);
    };
    Phone::I->Alert(
        "Купить " + NameOf(offer) + "?",
        Fmt::Rub(offer.price) +
            " наличными. Документы поддельные: при регистрации машину могут изъять, а вас — задержать." +
            IfCaught(),
        {{"Отмена", {}, Btn::Ghost}, {"Купить", buy, Btn::Danger}});
}

// One card per car. The button only opens the question in Buy; the purchase itself waits for the
// answer there.
void Offer(Ui& ui, const Game::BlackCar& offer) {
    auto box = App::Box(ui, 10, 8);
    // The id makes the object's name distinct: offer 7 becomes "Stolen7".
    box.rim->object().SetName("Stolen" + std::to_string(offer.id));
    box.Photo(offer.model, offer.color, 150, 12);
    Ui row = box.In(box.Row());
    row.TwoLine(NameOf(offer) + ", " + std::to_string(offer.year),
                Fmt::Km(offer.mileage) + " (по документам) · продавец " + offer.seller, 15, White, Lux::Dim);
    row.Fixed(Fmt::Rub(offer.price), 16, App::Pink, 120, Align::MiddleRight, FontStyle::Bold);
    // The value of a clean car and the cost of making this one legal stand side by side, so that
    // the low price can be weighed against both.
    box.Label("Рыночная стоимость чистой машины ≈ " + Fmt::Short(offer.value) + ", легализация ≈ " +
                  Fmt::Short(offer.legal) +
                  " · состояние «на глаз»: " + Strings::Lower(Data::CondState(offer.cond)),
              12, ui.T.sub);
    // Only cash in hand counts here, not the account, and a sum equal to the price is enough. This
    // is the state at drawing time; the cash may differ when the question is answered.
    const bool enough = Game::S->cash >= offer.price;
    Lux::WideButton(box, enough ? "Купить за наличные" : "Не хватает наличных", App::R,
                    [offer] { Buy(offer); }, {.icon = Ic::Key, .enabled = enough, .h = 44});
}

// Titles ---------------------------------------------------------------------------------------------------

void Forge(const CarPtr& car) {
    // The closure keeps the car alive by its shared pointer while the question is open, and the
    // record is compared before anything is ordered.
    auto order = [car, same = Game::SameRecord()] {
        if (!same) return;
        // The hint to go on and register is given only for a car that is not stolen; for a stolen
        // one the message ends with the title.
        Phone::I->Res(Game::ForgePts(*car), car->stolen ? "ПТС готов" : "ПТС готов. Теперь — в Госслугу");
    };
    // The text differs for a stolen car, which stays wanted even with the new title. The no-break
    // spaces keep the amount of the fine on one line.
    Phone::I->Alert("Заказать поддельный ПТС?",
                    Game::CarName(*car) +
                        (car->stolen ? " останется в розыске, а легализация подорожает" : "") +
                        ". При постановке на учёт подделку могут выявить (≈50%): машину изымут, штраф до "
                        "150\u00A0000\u00A0₽, а вас могут задержать." +
                        IfCaught() + Game::BesidesAccount(Game::ForgePtsPrice(*car)),
                    {{"Отмена", {}, Btn::Secondary}, {"Заказать", order, Btn::Primary}});
}

void Untitled(Ui& ui, const CarPtr& car) {
    auto box = App::Box(ui, 14, 8);
    box.rim->object().SetName("Untitled" + std::to_string(car->id));
    Ui row = box.In(box.Row(-1, 12));
    // An empty MaybeColor leaves the emblem without a colour of its own. It is written out because
    // both branches of the choice need the same type.
    Lux::EmblemLE(row.Root, car->stolen ? App::R : App::M, car->stolen ? Ic::Key : Ic::Doc, 42, 1,
                  car->stolen ? MaybeColor(App::Pink) : MaybeColor());
    row.TwoLine(Game::CarName(*car), car->stolen ? "В угоне · и с ПТС не продать" : "Документы утеряны", 15,
                White, Lux::Dim);
    if (!car->stolen) {  // which nobody buys, with whatever title
        // The second price is found by trying it out: a copy of the car gets the forged title and
        // is valued like the real one. The player's car must stay untouched here, hence the copy.
        Car titled = *car;
        titled.pts = Car::Forged;
        Lux::KV(box, "Цена сейчас", Fmt::Rub(Game::Brings(*car)), {}, 15);
        Lux::KV(box, "С ПТС будет", Fmt::Rub(Game::Brings(titled)), App::Green, 15);
        // The official duplicate's fee is shown next to the gain, so it can be compared with the
        // price on the button below.
        Lux::KV(box, "Дубликат в «Моих документах»", Fmt::Rub(Game::PtsDupFee), {}, 15);
    }
    // The price comes from the same function that Forge uses for its question, so both show the
    // same sum while the car stays as it is.
    Lux::WideButton(box, "Сделать ПТС · " + Fmt::Rub(Game::ForgePtsPrice(*car)), App::R,
                    [car] { Forge(car); }, {.icon = Ic::Doc, .h = 42});
}

// The chop shop --------------------------------------------------------------------------------------------

void ToParts(Ui& ui, const CarPtr& car) {
    auto box = App::Box(ui, 14, 8);
    box.rim->object().SetName("Parts" + std::to_string(car->id));
    Ui row = box.In(box.Row(-1, 12));
    Lux::EmblemLE(row.Root, App::R, Ic::Wrench, 42, 1, App::Pink);
    // The condition is rounded to a whole percent and not cut off: 72.6 is shown as 73%.
    row.TwoLine(Game::CarName(*car),
                std::to_string(std::lrint(car->cond)) + "% · " + Game::RegionOf(Game::CarRegion(*car)).city,
                15, White, Lux::Dim);
    row.Fixed(Fmt::Short(Game::ChopPrice(*car)), 16, App::Green, 90, Align::MiddleRight, FontStyle::Bold);
    // An empty answer from Chop brings the success message about cash; otherwise its text is shown
    // as the reason.
    auto chop = [car] { Phone::I->Res(Game::Chop(*car), "Деньги наличными", true); };
    Lux::WideButton(box, "Сдать на разборку", App::M, chop,
                    {.icon = Ic::Wrench, .solid = false, .h = 40, .textSize = 14});
}

// Takes a plain function pointer, so the conditions passed in must be lambdas without captures.
// The result is a new list that shares the cars with the player's own, so the cards' closures can
// hold on to them.
List<Car> CarsThat(bool (*are)(const Car&)) {
    List<Car> cars;
    std::ranges::copy_if(Game::S->cars, std::back_inserter(cars), [=](auto& car) { return are(*car); });
    return cars;
}

}  // namespace

void BlackApp::Cars(Ui& ui) {
    Banner(ui, "Тачки «с историей»",
           "Угнанные машины с поддельными документами. Только наличные, без гарантий: при постановке на учёт "
           "ГИБДД может изъять машину.",
           Ic::Car, "Diza");
    Ui purse = Box(ui, 14, 8);
    Lux::Figure(purse, "Наличные в кармане", Fmt::Rub(Game::S->cash), Green, 26);
    // The cars are paid for in cash only, so the way to the bank stands right under the sum in
    // hand.
    Lux::WideButton(purse, "Снять наличные в «Zorozozo»", M, [] { Phone::I->OpenApp(AppId::Bank); },
                    {.icon = Ic::Cash, .solid = false, .h = 42, .textSize = 13});

    // A local list is enough, as each card copies its offer into its button.
    const auto offers = Game::BlackCars();
    // An empty function means no counter at all in the header. It is spelled out as std::function
    // because the two branches would otherwise have different types.
    Lux::Header(ui, "Привоз раз в три игровых дня", "Тачки в наличии", Pink,
                offers.empty() ? std::function<std::string()>() : Count(offers.size()));
    if (offers.empty())
        return Empty(ui, Ic::Car, "Пока пусто", "Новые машины привозят раз в три игровых дня.");
    for (auto& offer : offers) Offer(ui, offer);
}

void BlackApp::Docs(Ui& ui) {
    Banner(ui, "ПТС «как настоящий»",
           "Бланк, голограмма, VIN в базе. Гарантий никаких: в ГИБДД подделку выявляют в половине случаев",
           Ic::Doc, "Документы");
    // Stolen cars are in this list too; Untitled shows them with another emblem and without the
    // comparison of prices.
    const auto untitled = CarsThat([](const Car& car) { return car.pts == Car::NoTitle; });
    // Unlike the header of the cars on sale, this one also counts an empty list, as "0 шт.".
    Lux::Header(ui, "Бланки с голограммой", "Машины без ПТС", Pink, Count(untitled.size()));
    if (untitled.empty()) Note(ui, "У всех ваших машин есть ПТС.");
    for (auto& car : untitled) Untitled(ui, car);

    // Three conditions must hold together: stolen, not registered and idle. A stolen car without a
    // title that is idle appears in both lists of this page, once for a forged title and once for
    // parts.
    const auto parts =
        CarsThat([](const Car& car) { return car.stolen && !car.registered && car.state == CarState::Idle; });
    Lux::Header(ui, "Без вопросов · 35% наличными", "Разборка", Pink, Count(parts.size()));
    ui.Label(
        std::string("Угнанные машины разбирают на запчасти. Быстро и без вопросов — 35% стоимости машины "
                    "наличными.") +
            Game::ChopDrawbacks,
        13, ui.T.sub);
    for (auto& car : parts) ToParts(ui, car);
}
