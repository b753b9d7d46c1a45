// The card's page of things: property, businesses, plates and cars, which the staff gives and takes.
#include "Apps/Qel/PlayerCard.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Kit/LazyRows.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

// Draws the card's page of property, businesses, club, plates and cars. Most rows and buttons only
// prepare a request and hand it to the card's Ask, which returns the action to run on a tap.
// Blocks appear according to the viewer's rights and to what the player has; property and cars
// also wait for the garage, which may not be there yet. Cars come last and are built lazily, since
// that list can be very long.
Game::OfPlayer<std::string> plate;  // as typed; it stays for the next card

void Properties(Ui& ui, const CardPtr& card) {
    if (!card->garage || card->garage->propList.empty()) return;
    const auto& all = card->garage->propList;
    ui.Section("Недвижимость · " + std::to_string(all.size()));
    auto list = ui.List();
    for (auto& prop : all) {
        const auto name = Literal(prop.name);
        // The property's id travels in the field named car; the action tells which kind of thing
        // is meant. Businesses below do the same.
        const auto ask = card->Ask("Удалить «" + name + "» у " + card->Nick() + "?",
                                   "Объект исчезнет у игрока при следующем подключении. Нужна причина.",
                                   {.car = prop.id, .action = "delprop"});
        // Without the right the row stays readable but gets neither the word nor an action.
        list.Item(Ic::Building, Azure, name,
                  NetUi::RegionName(prop.region) + " · куплено за " + Fmt::Short(prop.price),
                  Can("delprop") ? "удалить" : "", Can("delprop") ? ask : Action());
    }
}

void Firms(Ui& ui, const CardPtr& card) {
    const auto& works = card->Player().works;
    // Unlike property, which anyone on this page can read, businesses are shown only to those who
    // may close them.
    if (!Can("delwork") || works.empty()) return;
    ui.Section("Бизнесы · " + std::to_string(works.size()));
    auto list = ui.List();
    for (auto& work : works)
        list.Item(Ic::Briefcase, Teal, Literal(work.name), "владелец получит 50% вложений и баланс",
                  "закрыть",
                  card->Ask("Закрыть бизнес «" + Literal(work.name) + "»?",
                            "Смены закроются, владельцу выплатят как при продаже. Нужна причина.",
                            {.car = work.id, .action = "delwork"}));
}

void Club(Ui& ui, const CardPtr& card) {
    const auto club = Literal(card->Player().club);
    if (!Can("delclub") || club.empty()) return;
    ui.Button("Удалить клуб «" + club + "»",
              card->Ask("Удалить клуб «" + club + "»?", "Клуб исчезнет для всех участников. Нужна причина.",
                        {.action = "delclub"}),
              Btn::Danger, {.icon = Ic::Trash, .h = 40});
}

void AskPlate(const CardPtr& card) {
    IosKeyboard::Close();
    // Typed " А777 АА|77 " becomes "А777АА|77": the ends are trimmed, letters raised and inner
    // spaces removed.
    const auto wanted = Strings::Replace(Strings::Upper(Strings::Trim(*plate)), " ", "");
    // The bar parts the number from the region. Only its presence is checked here, not the shape
    // of the number.
    if (!Strings::Contains(wanted, "|")) return Phone::I->Toast("Формат: А777АА|77", true);
    // The question shows a space for the bar, while the request keeps the bar. Ask returns an
    // action, and the last pair of brackets runs it at once, as the tap has already happened.
    card->Ask("Выдать номер " + Literal(Strings::Replace(wanted, "|", " ")) + " игроку " + card->Nick() + "?",
              "Номер попадёт в резерв Госслуги игрока.", {.action = "giveplate", .title = wanted})();
}

void PlateBlock(Ui& ui, const CardPtr& card) {
    if (!Can("giveplate")) return;
    ui.Caption("Выдать номер");
    ui.Input("Номер и регион через |, например А777АА|77", *plate, [](auto& text) { *plate = text; },
             {.limit = 20, .icon = Ic::Car});
    ui.Button("Выдать номер в резерв", [card] { AskPlate(card); }, Btn::Glass, {.icon = Ic::Plus, .h = 40});
}

std::string TitleOf(const NCar& car) {
    // A negative index means that no model was found; it must not reach the table, so the title
    // shows "?" instead.
    const int32_t model = CustomCars::ModelFor(car.cm, car.model);
    return (model < 0 ? "?" : Data::At(Data::Cars(), model).name) + ", " + std::to_string(car.year);
}

std::string FactsOf(const NCar& car) {
    // A car not yet received gets this line alone, with no plate, price or mileage.
    if (car.pending) return "выдана администрацией · придёт при входе игрока";
    // The parts bring their own separators, so a missing one leaves no stray dot: a plain car
    // without a plate begins with its price.
    return (car.gold ? "★ Gold Edition · " : "") +
           (car.registered && !car.plateNum.empty() ? Plates::Pretty(car.plateNum, car.plateReg) + " · "
                                                    : "") +
           Fmt::Short(car.value) + " · " + Fmt::Km(car.mileage);
}

// The request carries the place in the list together with the id, model, year and colour, so the
// car is described by more than its position. The place must therefore be the index in the
// garage's own list, as CarRow passes it.
Action AskCar(const CardPtr& card, const NCar& car, size_t place) {
    return card->Ask("Изъять " + TitleOf(car) + "?",
                     car.pending
                         ? "Выдача будет отменена — игрок её не получит."
                         : "Машина сразу пропадёт из его гаража, а с телефона игрока — при следующем входе. "
                           "Нужна причина.",
                     {.index = static_cast<int32_t>(place),
                      .car = car.id,
                      .action = "delcar",
                      .title = TitleOf(car),
                      .model = car.model,
                      .year = car.year,
                      .color = car.color});
}

// The longest names get smaller letters: all rows are of one height.
void CarRow(Ui& place, const CardPtr& card, size_t i, float height) {
    const auto& car = card->garage->cars[i];
    const bool special = car.gold || car.pending;
    Ui row = place.In(place.Row(height, 12));
    row.IconBadge(car.gold ? Ic::Star : Ic::Car, special ? Signal::Amber : row.T.accent);
    auto words = U::New("Words", row.Root);
    // No width of its own and a flexible share: the words take what the badge, the label and the
    // arrow leave, and so a long title shrinks and does not push them out.
    U::LE(words, {.w = 0, .flexW = 1});
    U::VL(words, 2, 0, 0, 0, 0, Align::MiddleLeft);
    auto title = U::TxtW(words, TitleOf(car), 16, row.T.text, Align::MiddleLeft, U::Wt::SemiBold);
    title->SetWrap(false);
    title->SetBestFit(11, 16);
    U::LE(title, 20);
    U::TxtW(words, FactsOf(car), 13, row.T.sub, Align::MiddleLeft, U::Wt::Regular);
    U::TxtW(row.Root, "Изъять", 15, row.T.sub, Align::MiddleRight, U::Wt::Medium)->SetWrap(false);
    row.Icon(Icons::Get(Ic::ChevronR), 14, row.T.sub2);
    // The whole row is the button; the word at its right is only a label.
    U::Pressable(row.Root, AskCar(card, car, i), 0.985f);
}

// Some have four hundred: only the rows near the screen exist.
void Cars(Ui& ui, const CardPtr& card) {
    if (!card->garage || card->garage->cars.empty()) return;
    constexpr float height = 66;
    Ui list = ui.In(ui.Card(14, 0));
    // The drawing function runs later, as rows come near the screen, so it holds the card by value
    // and finds the car by its index then.
    LazyRows::Create(list, card->garage->cars.size(), height, 0, [card](Ui& row, size_t i) {
        CarRow(row, card, i, height);
        // Lines stand between rows: each is the top edge of its row, so the first has none.
        if (i == 0) return;
        auto line = U::Img(row.Root, row.T.sep, 0, "Sep");
        // Taken out of the row's layout, or the line would claim a place beside the badge and
        // words.
        U::NoLayout(line);
        U::TopStrip(line, 0, 1);
    });
}

}  // namespace

void GaragePage(Ui& ui, const CardPtr& card) {
    // Comes first because the deeds below ask for a reason, and this is where it is typed.
    ReasonBlock(ui, card);
    Properties(ui, card);
    ui.Section("Гараж" + (card->garage ? " · " + std::to_string(card->garage->cars.size()) : ""));
    Firms(ui, card);
    Club(ui, card);
    if (Can("rename") || Can("delphoto"))
        ui.Button("Названия и фото игрока",
                  [id = card->Player().id] { NamesSheet("#" + std::to_string(id)); }, Btn::Glass,
                  {.icon = Ic::Edit, .h = 42});
    PlateBlock(ui, card);
    if (Can("givecar"))
        ui.Button("Выдать машину", [card] { GiveCarSheet(card); }, {.icon = Ic::Car, .h = 42});
    Cars(ui, card);
}

}  // namespace QelUi
