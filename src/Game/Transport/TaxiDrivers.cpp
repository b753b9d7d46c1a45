/*
 * Makes up the people who apply to drive a taxi and what they answer when questioned. Nothing is
 * stored for it: TaxiApplicants seeds a generator of its own from the time and the car's id, and
 * DriverAnswer works from the fields of the Renter alone. Asking again therefore gives the same
 * people within a window and the same answers from each.
 */
#include "Game/Transport/TaxiDrivers.h"

#include <algorithm>
#include <cmath>

#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

constexpr int32_t Applicants = 4;
constexpr double StayFor = 120;  // seconds

std::string Pitch(float rating) {
    if (rating > 4.3f) return "Стаж большой, без ДТП, работаю по 12 часов";
    if (rating > 3.4f) return "Ищу машину на смены, готов к графику 2/2";
    return "Машина нужна срочно, всё объясню при встрече";
}

// The strong one rates from 4.6 to about 4.99, the others from 2.2 to about 4.9. Each draw takes
// the next number of the seeded row, so changing their order changes everybody.
Renter Applicant(Engine::Random& chance, bool strong) {
    Renter person;
    const double rating = chance.Sample() * (strong ? 0.39 : 2.7) + (strong ? 4.6 : 2.2);
    person.rating = static_cast<float>(std::nearbyint(rating * 100) / 100);
    person.name = chance.Pick(Data::MaleFirst());
    person.name += " " + chance.Pick(Data::LastNames());
    person.ava = chance.Next(64) + 100;
    person.seed = chance.Next(100'000);
    person.trips = person.rating > 4 ? chance.Range(800, 9000) : chance.Range(20, 900);
    person.minutes = chance.Next(18) + 1;
    person.note = Pitch(person.rating);
    return person;
}

}  // namespace

std::vector<Renter> TaxiApplicants(const Car& car) {
    // Stays the same for 120 s: 1000 and 1070 both give 8, and 1080 gives 9.
    const auto window = static_cast<int64_t>(Now() / StayFor);
    Engine::Random chance(static_cast<int32_t>(window + int64_t{car.id} * 131));  // wraps
    std::vector<Renter> people;
    // The first is the strong one, so each list has someone good; the sort may still put a lucky
    // other ahead.
    for (int32_t i = 0; i < Applicants; i++) people.push_back(Applicant(chance, i == 0));
    std::ranges::stable_sort(people, std::greater(), &Renter::rating);
    return people;
}

std::string DriverAnswer(const Renter& who, int32_t question) {
    const auto years = [](int32_t n) {
        return std::to_string(n) + " " + Fmt::Plural(n, "год", "года", "лет");
    };
    const auto trips = Fmt::Plural(who.trips, "поездка", "поездки", "поездок");
    const auto evasive = [&] {
        // Seeded by person and question, so he doesn't change his story when asked twice.
        const auto seed = static_cast<int32_t>(question + int64_t{who.seed} * 7);
        return Engine::Random(seed).Sample() < 0.5 ? "Пару раз было, но там все сами виноваты были."
                                                   : "А это важно? Машина же застрахована";
    };
    const size_t manner = who.rating >= 4.2f ? 0 : who.rating >= 3.3f ? 1 : 2;
    const std::string answers[][3] = {
        {years(who.minutes + 4) + " за рулём, " + std::to_string(who.trips) + " " + trips + " в такси.",
         "Права " + years(who.minutes + 1) + ", в такси полгода.", "Стаж? Ну езжу нормально, это главное."},
        {"Ни одного, страховая история чистая.", "Было одно мелкое, не по моей вине.", evasive()},
        {"Шесть, могу и в ночь.", "Четыре-пять, по графику.", "Как пойдёт, у меня ещё дела."},
        {"Устроят, работаю честно.", "Давайте 65/35, но я буду стараться.",
         "Давайте 80/20 в мою пользу, я же работаю."},
        {"Парк закрылся, ищу стабильного владельца.", "Не сошлись по графику.",
         "Там начальник был злой, машину забрал из-за мелочи."},
    };
    // A question outside 0 to 3, even a negative one, gets the last row.
    return answers[question >= 0 && question < 4 ? question : 4][manner];
}

}  // namespace Game
