// A model: its years and paints, what its price is made of, and the purchase.
#include <algorithm>

#include "Apps/Showroom/ShowroomApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Showroom.h"
#include "Game/Transport/Transit.h"
#include "Net/Sync/Social.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = ShowroomApp;

constexpr Color Green = Signal::Green, Red = Signal::Red;
// Indexed by a model's cls, so the order must agree with the class segments of the catalogue,
// where "Все" stands in front.
const std::vector<std::string> Classes = {"Эконом", "Комфорт", "Бизнес", "Премиум"};

// Chosen on the last page, and carried over to the next where it fits
struct Choice {
    // Year 0 means none chosen yet; it lies below the years on sale, so ModelPage replaces it with
    // the newest.
    int32_t year = 0;
    // An index into both CarColorHex and CarColorName, which must therefore list the paints in the
    // same order.
    size_t paint = 0;
};
Game::OfPlayer<Choice> choice;

void Years(Ui& ui, int32_t model) {
    const int32_t newest = Game::NewestYear(model);
    std::vector<std::string> years;
    // Newest first, so a segment's position is its distance from the newest year: with 2026 the
    // newest, 2024 is at position 2, and picking 2 gives 2024 back. The chosen year must already
    // be in range, which ModelPage sees to.
    for (int32_t y = newest; y >= Game::OldestShowroomYear(model); y--) years.push_back(Fmt::Plain(y));
    ui.Caption("Год выпуска");
    ui.Segments(years, newest - choice->year, [newest, refresh = ui.Refresh](int picked) {
        choice->year = newest - picked;
        refresh();
    });
}

void Swatch(const Ui& strip, size_t index) {
    // The gold ring of a chosen paint is size + 8 = 38 wide: 4 clear of the paint on each side and
    // still inside the place of 40, which is also the area that takes the tap.
    constexpr float size = 30, place = 40;
    const bool chosen = index == choice->paint;
    auto holder = U::New("Paint" + Fmt::Plain(static_cast<int64_t>(index)), strip.Root);
    U::LE(holder, {.h = place, .w = place, .flexW = 0});
    U::Place(U::Sprite(holder, Art::Circle(), U::Hex(Art::CarColorHex[index]), "Paint"), 0.5f, 0.5f, 0, 0,
             size, size);
    auto border = U::Sprite(holder, Art::CircleBorder(), White.WithAlpha(chosen ? 0.9f : 0.18f), "Border");
    U::Place(border, 0.5f, 0.5f, 0, 0, size, size);
    if (chosen)
        U::Place(U::Sprite(holder, Art::CircleBorder(), App::Gold, "Chosen"), 0.5f, 0.5f, 0, 0, size + 8,
                 size + 8);
    U::Clickable(holder, [index, refresh = strip.Refresh] {
        choice->paint = index;
        refresh();
    });
}

void Paints(Ui& ui) {
    ui.Caption("Цвет кузова");
    Ui strip = ui.In(ui.Carousel(40, 2));
    for (size_t i = 0; i < Art::CarColorHex.size(); i++) Swatch(strip, i);
    ui.W(Art::CarColorName[choice->paint], 14, U::Wt::Medium);
}

void Facts(Ui& ui, int32_t model) {
    Ui card = ui.In(ui.Card());
    // The lines and the total come from separate Game functions and aren't added up here, so a new
    // part of the price has to be put into the total there and given a line here.
    card.KV("Цена автомобиля", Fmt::Rub(Game::ShowroomNet(model, choice->year)));
    if (Game::Vip())
        card.KV("НДС 22% · VIP не платит", Fmt::Rub(0), App::Gold);
    else
        card.KV("НДС 22%", Fmt::Rub(Game::ShowroomVat(model, choice->year)));
    card.KV(Format("Утильсбор · {0} л.с.", {Fmt::Plain(Data::At(Data::Cars(), model).hp)}),
            Fmt::Rub(Game::ShowroomUtil(model)));
    card.KV("Итого к оплате", Fmt::Rub(Game::ShowroomPrice(model, choice->year)), App::Gold);
    card.Sep();
    card.KV("Состояние", "100% · с завода", Green);
    // A car of an earlier year than the current one has stood in stock and gets the larger mileage
    // limit.
    card.KV("Пробег", choice->year < Data::ThisYear ? "до 60 км (складской)" : "до 30 км");
    card.KV("ПТС", "Электронный, оригинал");
    card.KV("Учёт и ОСАГО", "Оформите в Госслуге");
    // A negative number of free slots is shown as 0, in red.
    const int32_t free = std::max(Game::FreeSlots(), 0);
    card.KV("Свободных мест в гараже", Fmt::Plain(free), free > 0 ? Green : Red);
    // A negative count means that no number is known, and the line is left out; 0 is a real answer
    // and is shown.
    if (const int32_t count = Net::CarCount(model); count >= 0)
        card.KV("Таких машин на сервере", Fmt::Num(count) + " шт.");
}

void Buy(int32_t model) {
    const int64_t price = Game::ShowroomPrice(model, choice->year);
    // Year, paint and price are fixed as the question is put, so the purchase is the one the
    // player read about even if choice changes while the alert is open.
    auto buy = [model, price, of = choice->year, color = static_cast<int32_t>(choice->paint),
                same = Game::SameRecord()] {
        // Another game record may have been loaded while the alert stood open; it must not pay for
        // this car.
        if (!same) return;
        const bool asPriced = Game::ShowroomPrice(model, of) == price;  // VIP may have ended since
        // At a changed price BuyShowroom isn't called at all and the reason is SumChanged. An
        // empty reason means the car was bought.
        const auto why = asPriced ? Game::BuyShowroom(model, of, color) : Game::SumChanged;
        if (why.empty()) Sfx::Win();
        Phone::I->Res(why, "Ключи ваши!", true);
        // The page still shows the former price, so it is rebuilt before the player tries again.
        if (!asPriced) Phone::I->RefreshNow();
    };
    const std::string terms =
        Game::Vip() ? " — утильсбор включён, НДС для VIP не берётся." : " — НДС 22% и утильсбор включены.";
    Phone::I->Alert("Оформить покупку?",
                    Format("{0} {1} г., {2}.\nК оплате {3}",
                           {Data::At(Data::Cars(), model).name, Fmt::Plain(choice->year),
                            Strings::Lower(Art::CarColorName[choice->paint]), Fmt::Rub(price)}) +
                        terms + Game::BesidesAccount(price) + Game::StaysAway(model),
                    {{"Отмена", {}, Btn::Secondary}, {"Купить", buy, Btn::Primary}});
}

}  // namespace

void ShowroomApp::ModelPage(Ui& ui, int32_t index) {
    const auto& model = Data::At(Data::Cars(), index);
    // The choice is shared by all models. A year this one isn't sold in gives way to its newest:
    // 2021 carried over to a model sold from 2023 to 2026 becomes 2026. This must precede
    // everything below, as the prices and the year segments use it.
    if (choice->year < Game::OldestShowroomYear(index) || choice->year > Game::NewestYear(index))
        choice->year = Game::NewestYear(index);

    ui.Photo(index, static_cast<int32_t>(choice->paint), 220);
    Ui names = ui.In(ui.Group(2));
    names.W(Strings::Upper(Game::Brand(model)), 12, U::Wt::SemiBold, Gold);
    names.W(model.name, 24, U::Wt::Bold);
    const auto price = Fmt::Rub(Game::ShowroomPrice(index, choice->year));
    names.W(price, 28, U::Wt::Bold, Gold);

    Ui stats = ui.In(ui.Grid(3, 68, 8));
    stats.Stat(Ic::Gauge, "Мощность", Fmt::Plain(model.hp) + " л.с.", Gold);
    stats.Stat(Ic::Star, "Класс", Data::At(Classes, model.cls), Gold);
    stats.Stat(Ic::Shield, "Гарантия", "3 года", Gold);

    Years(ui, index);
    Paints(ui);
    Facts(ui, index);
    // The label holds the price of this build, while Buy works the price out again from the
    // current choice when tapped.
    ui.Button("Купить за " + price, [index] { Buy(index); }, {.icon = Ic::Key, .h = 54});
}
