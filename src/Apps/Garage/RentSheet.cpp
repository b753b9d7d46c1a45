// Renting out: four people want the car; each can be asked about his plans before he gets the keys.
#include <algorithm>

#include "Apps/Garage/GarageApp.h"
#include "Engine/Strings.h"
#include "Game/Company/CarRent.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Reviews.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "UI/Kit/Interview.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Format;

namespace {

using CarPtr = std::shared_ptr<Car>;

// The order is tied to the rows of `answers` in RentA: a question added or moved here needs its
// row there at the same place.
const std::vector<std::string> Questions{"На сколько нужна машина?", "Какой стаж вождения?", "Куда поедете?",
                                         "Залог оставите?", "Были аварии?"};

// The whole rent, not the rate: 1000 a minute for 7 minutes is 7000, less what the bailiffs take.
std::string Pay(const Renter& renter) {
    return Fmt::Short(Game::AfterBailiffs(renter.perMin * renter.minutes));
}

void Risk(Ui& card, const Renter& renter) {
    const float risk = Game::RentRisk(renter.rating);
    const Color color = Ui::RatingColor(renter.rating);
    Ui row = card.In(card.Row(-1, 8));
    row.Fixed("Риск", 12, card.T.sub, 40);
    // The bar is measured against the risk at rating 1, the number beside it is the risk itself.
    // If that worst risk were 40%, a risk of 10% would fill a quarter of the bar.
    U::LE(row.Bar(risk / Game::RentRisk(1), color, 6)->Parent(), {.h = 6, .w = 0, .flexW = 1, .minW = 0});
    row.Fixed(Fmt::Pct(risk * 100), 12, color, 40, Align::MiddleRight, FontStyle::Bold);
}

// It pays only if it still holds when the car comes back.
std::string AboutKasko(const Car& car, const std::vector<Renter>& renters) {
    // Asks about the longest of the offers, so the answer holds for whoever is chosen. `renters`
    // must not be empty, as std::ranges::max needs an element.
    const int32_t longest = std::ranges::max(renters, {}, &Renter::minutes).minutes;
    // Minutes are turned into the seconds of the game clock: for 8 minutes the insurance must last
    // more than 480 seconds from now.
    return car.kaskoUntil > Game::Now() + longest * 60 ? "КАСКО частично спасает."
                                                       : "КАСКО на это время нет.";
}

// Shared by the list and the chat; each passes the close action of its own sheet. StartRent may
// still refuse, and then Res gets the reason with the sheet already closed.
void HandOver(const CarPtr& car, const Renter& renter, const Action& close) {
    close();
    Phone::I->Res(Game::StartRent(*car, renter), "Машина у арендатора");
}

void Offer(Ui& ui, const CarPtr& car, const Renter& renter, int32_t place) {
    Ui card = ui.In(ui.Card(14));
    Ui row = card.In(card.Row(-1, 12));
    Interview::Head(row, renter, 46, 15, 12)
        .Label(
            Format("{0} {1} · «{2}»", {Fmt::Plain(renter.trips),
                                       Fmt::Plural(renter.trips, "аренда", "аренды", "аренд"), renter.note}),
            12, ui.T.sub);
    Ui pay = row.In(row.Group(2));
    // A fixed width for the pay, so that the sums stand in one column on all cards.
    U::LE(pay.Root, {.w = 104, .flexW = 0, .minW = 104});
    pay.W(Pay(renter), 16, U::Wt::Bold, ui.T.accent2, Align::MiddleRight);
    pay.Label("за " + Fmt::Plain(renter.minutes) + " мин", 11, ui.T.sub, FontStyle::Normal,
              Align::MiddleRight);
    Risk(card, renter);

    Ui buttons = card.In(card.Row(40, 8));
    // Captures the renter by value, so the button doesn't depend on the list it came from. The
    // list closes before the chat opens.
    auto chat = [=, close = ui.Close] {
        close();
        GarageApp::RenterChat(car, renter);
    };
    buttons.FlexButton("Чат", chat, Btn::Glass, {.icon = Ic::Comment, .h = 40, .textSize = 15});
    auto let = buttons.FlexButton("Сдать", [=, close = ui.Close] { HandOver(car, renter, close); },
                                  {.icon = Ic::Key, .h = 40, .textSize = 15});
    // The place, counted from 1, gives each button its own object name, such as "LetTo2".
    let->object().SetName("LetTo" + Fmt::Plain(place));
}

void Conversation(Ui& ui, const CarPtr& car, const Renter& renter, const std::shared_ptr<Interview>& talk) {
    Ui row = ui.In(ui.Row(-1, 12));
    Interview::Head(row, renter, 52, 17, 13)
        .Label(Format("{0} {1} · {2} за {3} мин",
                      {Fmt::Plain(renter.trips), Fmt::Plural(renter.trips, "аренда", "аренды", "аренд"),
                       Pay(renter), Fmt::Plain(renter.minutes)}),
               12, ui.T.sub);
    // The reviews are asked for by the renter's seed and rating, so they belong to the person and
    // not to this one talk.
    for (auto& review : Reviews::For(ReviewKind::Renter, renter.seed, renter.rating, 2))
        ui.Label(Format("{0}/5 «{1}» — {2}", {Strings::Fixed(review.stars, 0), review.text, review.author}),
                 12, ui.T.sub);
    talk->Show(ui, U::Hex("#2A2620"));

    Ui buttons = ui.In(ui.Row(48, 8));
    // A refusal changes nothing in the game: it closes the chat and doesn't bring back the list.
    auto refuse = [close = ui.Close] {
        close();
        Phone::I->Toast("Арендатору отказано");
    };
    buttons.FlexButton("Отказать", refuse, Btn::Danger, {.h = 48});
    buttons.FlexButton("Сдаём", [=, close = ui.Close] { HandOver(car, renter, close); },
                       {.icon = Ic::Key, .h = 48});
}

}  // namespace

void GarageApp::RentSheet(const CarPtr& car) {
    // Checked before any renters are made: a car that can't be let shows the reason and no sheet.
    if (const auto why = Game::RentCheck(*car); !why.empty()) return Phone::I->Toast(why, true);
    Phone::I->Sheet(
        "Кому сдать?",
        [car, renters = Game::GenRenters(*car)](Ui& ui) {
            ui.Sub(
                "Рейтинг арендатора от 1.00 до 5.00. С низким рейтингом платят больше, но могут разбить "
                "машину, угнать или скрыться — в итоге выгоднее надёжные. " +
                AboutKasko(*car, renters));
            int32_t place = 0;
            for (auto& renter : renters) Offer(ui, car, renter, ++place);
        },
        &th);
}

void GarageApp::RenterChat(const CarPtr& car, const Renter& renter) {
    const auto greeting = "Здравствуйте! " + renter.note + ". Сдадите " + Game::M(*car).name + "?";
    // The talk lives outside the builder, so a rebuild shows the same conversation instead of a
    // new one.
    auto talk = std::make_shared<Interview>(greeting, Questions,
                                            [=](int32_t question) { return RentA(renter, question); });
    Phone::I->Sheet(renter.name, [=](Ui& ui) { Conversation(ui, car, renter, talk); }, &th);
}

std::string GarageApp::RentA(const Renter& renter, int32_t question) {
    // Picks the column of the table: 4 and above is the reliable manner, 2.8 up to 4 the middling
    // one, anything lower the careless one. A rating of 3.5 takes column 1.
    const size_t manner = renter.rating >= 4 ? 0 : renter.rating >= 2.8f ? 1 : 2;
    const std::string answers[][3] = {
        {"На " + Fmt::Plain(renter.minutes) + " мин, верну минута в минуту.",
         "Минут на " + Fmt::Plain(renter.minutes) + ", может чуть дольше.",
         "Как получится, там видно будет."},
        {Fmt::Plain(renter.seed % 15 + 6) + " лет, без происшествий.",
         Fmt::Plain(renter.seed % 4 + 1) + (renter.seed % 4 ? " года." : " год."),
         "Права недавно получил, но езжу давно, ха."},
        {"По городу, по делам. Трасса не нужна.", "За город к друзьям.",
         "Покатаемся с пацанами, может на трек."},
        {"Конечно, скину залог сразу.", "Половину могу оставить.", "Залог? Братан, мы же свои люди."},
        {"Ни одной за всё время.", "Одна мелкая парковочная.", "Ну было пару раз, но не я виноват."},
    };
    // A number outside 0 to 4 gets the nearest row instead of reading past the table.
    return answers[std::clamp(question, 0, 4)][manner];
}
