// Who wants to drive the car: four people, each of whom answers questions before he is hired.
#include <algorithm>

#include "Apps/Taxi/TaxiApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Player/Reviews.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Transport/TaxiDrivers.h"
#include "Game/Transport/TaxiPark.h"
#include "UI/Kit/Interview.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Format;

namespace {

// Lasts as long as its sheet.
struct Hiring {
    // An id and not the car itself: the car may be gone by the time somebody is hired, so Hire
    // looks it up again.
    int32_t car = 0;
    std::string carName, model;
    std::vector<Renter> people;
    // An index into people, or −1 while the list of offers is shown. The sheet chooses between
    // Offers and Talk by its sign alone, so it must be a valid index whenever it is not negative.
    int32_t chosen = -1;  // whom the player talks with
    // Kept here and not in the page, so the conversation outlives a rebuild of the sheet.
    std::shared_ptr<Interview> talk;
};
using HiringPtr = std::shared_ptr<Hiring>;

// Both pages end here. An empty reason means that the driver is hired; otherwise the reason is
// shown and the sheet stays open, so another can be tried.
void Hire(const Ui& ui, const HiringPtr& hiring, const Renter& driver) {
    const auto car = Game::CarById(hiring->car);
    const auto why = car ? Game::StartTaxi(*car, &driver) : Game::NoCar;
    if (!why.empty()) return Phone::I->Toast(why, true);
    ui.Close();
    Sfx::Win();
    Phone::I->Res("", driver.name + " вышел на линию");
}

std::string Trips(const Renter& person) {
    return Fmt::Num(person.trips) + " " + Fmt::Plural(person.trips, "поездка", "поездки", "поездок");
}

void Offer(Ui& ui, const HiringPtr& hiring, size_t i) {
    // A copy, because the buttons outlive this call and a refusal in Talk removes elements from
    // the list.
    const Renter person = hiring->people[i];
    // The lower bounds belong to the better grade: 4.2 is already the best one, 3.9 the middle
    // one, 3.2 the risky one.
    const char* grade = person.rating >= 4.2f   ? "проверенный"
                        : person.rating >= 3.3f ? "средний"
                                                : "рискованный";
    Ui card = ui.In(ui.Card(14, 8));
    Ui row = card.In(card.Row(-1, 12));
    Interview::Head(row, person, 50, 15, 12)
        .W(Trips(person) + " · " + grade, 12, U::Wt::Medium, Ui::RatingColor(person.rating));
    card.W("«" + person.note + "»", 13, U::Wt::Regular, ui.T.sub);
    Ui buttons = card.In(card.Row(42, 8));
    // The index and the talk are set before the refresh, since the rebuilt sheet goes to Talk,
    // which uses both without a check. Each tap makes a new Interview, so returning to a person
    // starts his conversation over.
    auto write = [=, refresh = ui.Refresh] {
        hiring->chosen = static_cast<int32_t>(i);
        hiring->talk = std::make_shared<Interview>(
            "Здравствуйте! Видел вашу " + hiring->model + ". " + person.note + ".", Game::DriverQuestions(),
            [person](int32_t question) { return Game::DriverAnswer(person, question); });
        refresh();
    };
    buttons.FlexButton("Написать", write, Btn::Glass, {.icon = Ic::Comment, .h = 42});
    buttons.FlexButton("Берём", [=] { Hire(ui, hiring, person); }, {.icon = Ic::Check, .h = 42});
}

void Offers(Ui& ui, const HiringPtr& hiring) {
    const auto count = static_cast<int64_t>(hiring->people.size());
    ui.Sub(
        Format("На {0} {1} {2} {3}. Напишите кандидату и решите — берём или нет. Водителя с рейтингом "
               "ниже {4} могут переманить конкуренты.",
               {hiring->carName, Fmt::Plural(count, "откликнулся", "откликнулись", "откликнулись"),
                std::to_string(count), Fmt::Plural(count, "водитель", "водителя", "водителей"),
                Fmt::Dec(static_cast<double>(Game::LoyalDriver))}));
    for (size_t i = 0; i < hiring->people.size(); i++) Offer(ui, hiring, i);
}

// Needs a valid chosen and a talk already made; both come from the button in Offer.
void Talk(Ui& ui, const HiringPtr& hiring) {
    const Renter person = hiring->people[static_cast<size_t>(hiring->chosen)];
    Ui row = ui.In(ui.Row(-1, 12));
    Interview::Head(row, person, 52, 16, 13).W(Trips(person), 12, U::Wt::Regular, ui.T.sub);
    // Seeded by the person and not by his place in the list, which shifts when somebody before him
    // is refused.
    for (auto& review : Reviews::For(ReviewKind::Driver, person.seed, person.rating, 2))
        ui.W(Format("{0}/5 «{1}» — {2}",
                    {Strings::Fixed(static_cast<double>(review.stars), 0), review.text, review.author}),
             12, U::Wt::Regular, ui.T.sub);
    hiring->talk->Show(ui, U::Hex("#2A2A2D"));

    // Only the index is reset; the old talk stays until the next one replaces it.
    const auto back = [=, refresh = ui.Refresh] {
        hiring->chosen = -1;
        refresh();
    };
    const auto refuse = [=] {
        // After the first tap the index is −1, and erasing with it would reach before the
        // beginning of the list.
        if (hiring->chosen < 0) return;  // a second tap
        // Must come before back, which clears the index. With four people and index 1, the second
        // one goes, the later two move up, and the list shows three.
        hiring->people.erase(hiring->people.begin() + hiring->chosen);
        Phone::I->Toast("Кандидату отказано");
        back();
    };
    Ui buttons = ui.In(ui.Row(48, 8));
    buttons.FlexButton("Отказать", refuse, Btn::Danger, {.h = 48});
    buttons.FlexButton("Берём", [=] { Hire(ui, hiring, person); }, {.icon = Ic::Check, .h = 48});
    ui.Button("← Все отклики", back, Btn::Ghost, {.h = 36, .textSize = 13});
}

}  // namespace

// Everything is gathered once, outside the builder of the sheet. So a refresh neither draws new
// applicants nor brings back those refused, and the shared Hiring lives on in the builder.
void TaxiApp::Applicants(const Car& car) {
    auto hiring = std::make_shared<Hiring>();
    hiring->car = car.id;
    hiring->carName = Game::CarName(car);
    hiring->model = Game::M(car).name;
    hiring->people = Game::TaxiApplicants(car);
    Phone::I->Sheet(
        "Отклики водителей", [hiring](Ui& ui) { hiring->chosen < 0 ? Offers(ui, hiring) : Talk(ui, hiring); },
        &th);
}
