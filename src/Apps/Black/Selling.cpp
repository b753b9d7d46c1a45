// The player's own plates: to the fence at once for little, or to somebody who pays more and may vanish. The
// fourth tab shows them all as a collection.
#include <algorithm>
#include <numeric>

#include "Apps/Black/BlackApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/Reviews.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = BlackApp;
using PlatePtr = std::shared_ptr<Plate>;

// Tier 0 is what this file treats as a plain plate; Sell picks out the ones for the first bulk
// button by it.
int32_t TierOf(const std::string& num, const std::string& reg) {
    return Plates::Tier(Plates::Score(num, reg));
}

// The start value sets the type of the whole sum: with a bare 0 it would be added up in int and
// could overflow on a rich reserve. An empty list gives 0.
int64_t FencePays(const List<Plate>& plates) {
    return std::accumulate(plates.begin(), plates.end(), int64_t{0},
                           [](int64_t sum, auto& plate) { return sum + Game::PlateInstant(*plate); });
}

// What reaches the player after the bailiffs' share. Buttons and cards show this net sum, while
// the questions name the full price and append the text on the bailiffs.
std::string Arrives(int64_t price) { return Fmt::Short(Game::AfterBailiffs(price)); }

// A plate, its tier and value, and on the right what else there is to say.
Ui PlateLine(const Ui& box, const std::string& num, const std::string& reg, float width) {
    const int32_t tier = TierOf(num, reg);
    // Row is called on a copy because the box comes in as const; the copy still builds into the
    // same box.
    Ui row = box.In(Ui(box).Row());
    row.Plate(num, reg, width);
    Ui column = row.In(row.Group(2));
    // The column starts from zero width and takes what the plate leaves over, so a long text
    // cannot push the plate aside.
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    column.W(Data::At(Plates::TierNames(), tier), 13, U::Wt::SemiBold, Plates::TierColor(tier),
             Align::MiddleRight);
    // Returned so that the caller can add its own lines under the tier, such as the value or the
    // place.
    return column;
}

// To the fence ---------------------------------------------------------------------------------------------

// Two questions may be open at once; the second yes finds the plates gone.
Action SellAll(const List<Plate>& plates) {
    // The record is noted when this function is called, which happens as the question opens, and
    // is compared on the yes. A result below 1 means that nothing was sold, so no success is
    // shown.
    return [plates, same = Game::SameRecord()] {
        if (!same || Game::SellPlatesInstant(plates) < 1) return;
        Phone::I->Res("", "", true);
    };
}

// The closure copies the list, the sum and the count, so the question names the same plates and
// the same money as the button that opened it.
void PlainAtOnce(Ui& ui, const List<Plate>& plain) {
    const int64_t sum = FencePays(plain);
    const auto count = static_cast<int64_t>(plain.size());
    Lux::WideButton(
        ui, Format("Обычные барыге разом · {0} · {1}", {Fmt::Plain(plain.size()), Arrives(sum)}), App::M,
        [=] {
            // The word follows the Russian plural: 1 or 21 "обычный номер", 3 "обычных номера", 5
            // "обычных номеров".
            const auto plates = Fmt::Plural(count, "обычный номер", "обычных номера", "обычных номеров");
            Phone::I->Alert("Сдать обычные номера?",
                            Format("{0} {1} уйдут барыге за {2}. Красивые и редкие останутся.",
                                   {Fmt::Plain(plain.size()), plates, Fmt::Rub(sum)}) +
                                Game::BailiffsLeave(sum),
                            {{"Отмена", {}, Btn::Ghost}, {"Сдать", SellAll(plain), Btn::Primary}});
        },
        {.icon = Ic::Cash, .h = 46, .textSize = 14});
}

// Works like PlainAtOnce, but rare plates go as well. So the question says what is lost against a
// private sale, and its yes is marked as dangerous.
void AllAtOnce(Ui& ui, const List<Plate>& all) {
    const int64_t sum = FencePays(all);
    const auto count = static_cast<int64_t>(all.size());
    // The button carries the net sum and the question the full one, so the two differ when the
    // bailiffs take a share.
    Lux::WideButton(
        ui, Format("Все барыге разом · {0} · {1}", {Fmt::Plain(all.size()), Arrives(sum)}), App::M,
        [=] {
            const auto plates = Fmt::Plural(count, "номер", "номера", "номеров");
            Phone::I->Alert("Сдать ВСЕ номера?",
                            Format("Все {0} {1}, включая красивые и редкие, уйдут барыге за {2} — это 35% их "
                                   "цены. Частный покупатель даст больше.",
                                   {Fmt::Plain(all.size()), plates, Fmt::Rub(sum)}) +
                                Game::BailiffsLeave(sum),
                            {{"Отмена", {}, Btn::Ghost}, {"Сдать все", SellAll(all), Btn::Danger}});
        },
        {.solid = false, .h = 42, .textSize = 13});
}

void SellToFence(const PlatePtr& plate) {
    // The card may still be on the screen after its plate has gone, for instance after a bulk sale
    // or a second tap. Then nothing happens, and no success is shown for a sale that did not take
    // place.
    if (!Game::Has(Game::S->plates, *plate)) return;
    Game::SellPlateInstant(*plate);
    Phone::I->Res("", "", true);
}

// To a stranger --------------------------------------------------------------------------------------------

void SellTo(const PlatePtr& plate, const PlateOffer& buyer) {
    // SellPlate reports in two ways: a text when the sale is refused, and this flag when the buyer
    // took the plate without paying. The flag comes with an empty text, so it has to be looked at
    // separately.
    bool cheated = false;
    if (!Game::SellPlate(*plate, buyer, cheated).empty()) return;
    // The sound of money is for a buyer who paid; for one who vanished the app shows its notice
    // instead. Res follows in both cases.
    cheated ? App::Cheated("Покупатель исчез с номером") : Sfx::Cash();
    Phone::I->Res("");
}

// Buyers are described by the same type as sellers, so the field called seller holds the buyer's
// name here.
void BuyerCard(Ui& ui, const PlatePtr& plate, const std::shared_ptr<PlateOffer>& buyer) {
    Ui box = App::Box(ui, 14, 8);
    Ui row = box.In(box.Row(-1, 12));
    row.Avatar(buyer->id % 64 + 100, buyer->seller, 42);
    Ui column = row.In(row.Group(3));
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    column.W(buyer->seller, 15, U::Wt::SemiBold);
    column.Stars(buyer->rating, 12);
    // The offer is shown as what remains after the bailiffs, like the sum on the fence's button,
    // so the two can be compared directly.
    row.Fixed(Arrives(buyer->price), 17, ui.T.accent2, 110, Align::MiddleRight, FontStyle::Bold);

    // Exactly one review is asked for and taken with front(), so this relies on getting at least
    // one back.
    const auto review = Reviews::For(ReviewKind::Buyer, buyer->id, buyer->rating, 1).front();
    box.Label("«" + review.text + "» — " + review.author, 12, ui.T.sub);
    Lux::WideButton(box, "Продать", App::R,
                    [=, close = ui.Close, same = Game::SameRecord()] {
                        // The sheet closes even if the record has changed; only the sale depends
                        // on that. Plate and buyer are held by shared pointers and outlive the
                        // sheet.
                        close();
                        if (same) SellTo(plate, *buyer);
                    },
                    {.h = 40, .textSize = 14});
}

void BuyersSheet(const PlatePtr& plate) {
    // The buyers are fetched once, when the closure is made, and not inside the build. A sheet
    // that is rebuilt therefore keeps the same people and prices.
    auto build = [plate, buyers = Game::PlateBuyers(*plate)](Ui& ui) {
        ui.In(ui.Row(70, 0, Align::MiddleCenter)).Plate(plate->num, plate->reg, 290);
        ui.Label(
            "Чем выше предложение, тем сомнительнее покупатель: с низким рейтингом можно остаться и без "
            "денег, и без номера. Блатные и легендарные номера притягивают кидал — риск выше у любого "
            "покупателя.",
            13, ui.T.sub);
        for (auto& buyer : buyers) BuyerCard(ui, plate, buyer);
    };
    Phone::I->Sheet("Покупатели", build, &App::th);
}

// The tabs -------------------------------------------------------------------------------------------------

void OwnPlate(Ui& ui, const PlatePtr& plate) {
    // The metal of the frame follows the tier, so rare plates stand out in the list.
    auto box = App::Box(ui, 14, 10, App::MetalOf(TierOf(plate->num, plate->reg)));
    box.rim->object().SetName("Plate" + std::to_string(plate->id));
    // The value goes into the column that PlateLine returns, right under the name of the tier.
    PlateLine(box, plate->num, plate->reg, 200)
        .W("≈ " + Fmt::Short(Plates::Value(plate->num, plate->reg)), 16, U::Wt::Bold, White,
           Align::MiddleRight);
    auto row = box.Row(42, 8, Align::MiddleCenter, true);
    // Zero width with equal flex splits the row into two equal halves, however long the sum on the
    // second button gets.
    auto half = [](ObjectRef button) { U::LE(button, {.h = 42, .w = 0, .flexW = 1, .minW = 0}); };
    half(Lux::Button(row, "Найти покупателя", App::R, [plate] { BuyersSheet(plate); },
                     {.icon = Ic::Users, .h = 42}));
    half(Lux::Button(row, "Барыге · " + Arrives(Game::PlateInstant(*plate)), App::M,
                     [plate] { SellToFence(plate); }, {.solid = false, .h = 42}));
}

// Takes number and region instead of a plate, since a plate on a car exists only as two fields of
// that car. Both lists of the collection can use it this way.
void Collected(Ui& ui, const std::string& num, const std::string& reg, std::string_view where) {
    Ui box = App::Box(ui, 12, 6, App::MetalOf(TierOf(num, reg)));
    Ui column = PlateLine(box, num, reg, 170);
    column.W(Fmt::Short(Plates::Value(num, reg)), 15, U::Wt::Bold, White, Align::MiddleRight);
    column.W(where, 11, U::Wt::Regular, ui.T.sub, Align::MiddleRight);
}

}  // namespace

void BlackApp::Sell(Ui& ui) {
    Banner(ui, "Продать номер", "Барыга платит сразу, частный покупатель — больше, но не всегда", Ic::Cash,
           "Скупка");
    if (Game::S->plates.empty())
        return Empty(
            ui, Ic::Plate, "Номеров в резерве нет",
            "Номера попадают в резерв, когда вы получаете их в Госслуге, снимаете машину с учёта или "
            "покупаете здесь.");
    // A copy of the list, because sorting the original would reorder the player's reserve itself.
    // The plates are shared and not copied.
    auto all = Game::S->plates;
    // Best score first. The sort is stable, so plates of equal score keep the order they have in
    // the reserve.
    std::ranges::stable_sort(all, std::greater(),
                             [](auto& plate) { return Plates::Score(plate->num, plate->reg); });
    List<Plate> plain;
    std::ranges::copy_if(all, std::back_inserter(plain),
                         [](auto& plate) { return TierOf(plate->num, plate->reg) == 0; });
    // A single plain plate has its own button on its card, so the bulk sale starts at two.
    if (plain.size() > 1) PlainAtOnce(ui, plain);
    // Left out when all plates are plain, since it would sell the same ones as the button above.
    // With 3 plain of 5 both buttons appear, with 0 of 2 only this one, and with 5 of 5 only the
    // first.
    if (all.size() > 1 && plain.size() < all.size()) AllAtOnce(ui, all);

    // Only the cards are paged. The bulk buttons above work on the whole list, including plates
    // not shown yet: of 45 plates with a page of 20, they would still sell up to 45.
    const int total = static_cast<int>(all.size()), shown = std::min(total, Widgets::PageSize("black.sell"));
    for (int i = 0; i < shown; i++) OwnPlate(ui, all[static_cast<size_t>(i)]);
    Widgets::MoreButton(ui, "black.sell", shown, total);
}

void BlackApp::Mine(Ui& ui) {
    const auto& plates = Game::S->plates;
    // A copy on purpose: the next line erases from it, and on the player's own list that would
    // delete his unregistered cars. The reserve above is only read, so a reference does.
    auto cars = Game::S->cars;
    std::erase_if(cars, [](auto& car) { return !car->registered; });
    // The worth of the collection is the reserve plus the plates on registered cars: 300 000 in
    // reserve and two cars with 50 000 each make 400 000.
    int64_t worth = Game::PlatesValue();
    for (auto& car : cars) worth += Plates::Value(car->plateNum, car->plateReg);

    Ui banner = Banner(ui, "Моя коллекция", "Номера в резерве и на машинах — по оценке рынка", Ic::Plate,
                       "Коллекция");
    Lux::Stats(banner, M,
               {{"В резерве", Fmt::Plain(plates.size()), Pink},
                {"На машинах", Fmt::Plain(cars.size()), White},
                {"Стоимость", Fmt::Short(worth), Green}});

    const auto most = std::to_string(Game::PlateReserveMax);
    // The count is taken now, while the closure may be called later. With 12 plates and a limit of
    // 50 it would read "12/50".
    Lux::Header(ui, "Zezodezi · до " + most + " шт.", "Резерв", Pink,
                [=, count = Fmt::Plain(plates.size())] { return count + "/" + most; });
    if (plates.empty()) Note(ui, "Пусто.");
    // This list has a page key of its own, so opening more here does not lengthen the list on the
    // selling tab.
    const int total = static_cast<int>(plates.size()),
              shown = std::min(total, Widgets::PageSize("black.coll"));
    for (int i = 0; i < shown; i++) {
        auto& plate = plates[static_cast<size_t>(i)];
        Collected(ui, plate->num, plate->reg, "В резерве Госслуги");
    }
    Widgets::MoreButton(ui, "black.coll", shown, total);

    Lux::Header(ui, "На учёте", "На машинах", Pink,
                [count = Fmt::Plain(cars.size())] { return count + " шт."; });
    if (cars.empty()) Note(ui, "Ни одна машина не стоит на учёте.");
    // The cars are listed in full without pages, and the last line names the car that carries the
    // plate.
    for (auto& car : cars) Collected(ui, car->plateNum, car->plateReg, Game::CarName(*car));
}
