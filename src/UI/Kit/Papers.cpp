/*
 * Draws the papers of a car and the player's signature certificate. Each takes a card from DocBase
 * and puts a title, a table of lines and, for the car's papers, a square code on it. The numbers
 * of the passport and the policy are computed from the car's id, and for the policy from its model
 * seed too, instead of being stored; a changed constant therefore changes the papers of cars that
 * players already own.
 */
#include <cmath>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Upper;

namespace {

struct Line {
    // Views its text without owning it, so the text has to outlive the call to Lines; the literals
    // used here do.
    std::string_view caption;
    std::string value;
    // Without one the line takes the value colour of its Columns.
    MaybeColor color = {};
};

// Where the lines of a document begin, and its two colours of text.
struct Columns {
    float y, valueX, valueW;
    std::string_view label, value;
};

// Each line stands 19 below the one before: seven lines from 58 on end with one at 172. The larger
// value is set one unit higher than its caption, so that the two look level.
void Lines(ObjectArg card, const Columns& at, const std::vector<Line>& lines) {
    float y = at.y;
    for (auto& line : lines) {
        Widgets::DocText(card, line.caption, 9, U::Hex(at.label), 14, y, 120, U::Wt::Medium);
        Widgets::DocValue(card, line.value, 12, line.color.value_or(U::Hex(at.value)), at.valueX, y - 1,
                          at.valueW);
        y += 19;
    }
}

void Heading(ObjectArg card, std::string_view title, Color c, std::string_view number, int numberSize = 13) {
    Widgets::DocText(card, title, 13, c, 14, 14, 320, U::Wt::Bold);
    Widgets::DocText(card, number, numberSize, U::Hex("#B91C1C"), 14, 32, 300, U::Wt::Bold);
}

void Code(ObjectArg card, int32_t seed, float size) {
    U::Place(U::Sprite(card, Art::Qr(seed), {}, "QR"), 1, 0, -14, 14, size, size);
}

std::string Owner() { return Strings::Literal(Upper(Game::S->lastName + " " + Game::S->firstName)); }

std::string ColorOf(const Car& car) {
    // As unsigned, a negative colour still gives an index inside the table; a signed remainder
    // could be below zero.
    auto index = static_cast<uint32_t>(car.color) % Art::CarColorName.size();
    return Upper(Art::CarColorName[index]);
}

// Products of a car's number wrap at 32 bits, as they do on every player's device.
int32_t Wrapped(int32_t id, uint32_t factor, uint32_t plus = 0) {
    // Multiplied as unsigned because overflow of signed numbers is undefined. An id of 300000
    // times 7919 is 2375700000, which comes out as -1919267296.
    return static_cast<int32_t>(static_cast<uint32_t>(id) * factor + plus);
}
// Brings a product of either sign into the range that begins at from and holds modulus numbers, so
// the count of digits stays the same. The passport's range is 100000000 to 999999998: the
// -1919267296 of car 300000 becomes 219267298. The 64 bits also hold the absolute value of the
// lowest 32-bit number.
int64_t Serial(int64_t product, int64_t modulus, int64_t from) { return std::abs(product) % modulus + from; }

}  // namespace

namespace Widgets {

ObjectRef Sts(Ui& ui, const Car& car) {
    const CarModel& m = Game::M(car);
    auto card = DocBase(
        ui, {"#E3F1E2", "#F4E6EE", "#2F6B45", 240, car.id % 5 + 21, "СВИДЕТЕЛЬСТВО О РЕГИСТРАЦИИ ТС"});
    Heading(card, "СВИДЕТЕЛЬСТВО О РЕГИСТРАЦИИ ТС", H("#14532D"), StsNumber(car));
    // Horsepower to kilowatts, rounded to the nearest: 150 gives 110.3 and shows 110.
    auto kilowatts = static_cast<int>(std::nearbyint(static_cast<float>(m.hp) * 0.7355f));
    Lines(card, {58, 120, 200, "#4D7A5C", "#1F3A2A"},
          {{"Рег. знак", car.registered ? Plates::Pretty(car.plateNum, car.plateReg) : "—"},
           {"VIN", Vin(car)},
           {"Марка, модель", Upper(m.name)},
           {"Год выпуска", std::to_string(car.year)},
           {"Цвет", ColorOf(car)},
           {"Мощность", std::to_string(m.hp) + " л.с. / " + std::to_string(kilowatts) + " кВт"},
           {"Собственник", Owner()}});
    Code(card, Wrapped(car.id, 31, 7), 70);
    return card;
}

// Bus and the two trucks are told by kind; the rest are asked in turn, ATV before motorcycle, and
// whatever is neither counts as a passenger car.
static std::string KindOf(const CarModel& m) {
    switch (m.kind) {
        case CarModel::Bus:
            return "АВТОБУС";
        case CarModel::TruckTractor:
            return "СЕДЕЛЬНЫЙ ТЯГАЧ";
        case CarModel::CityTruck:
            return "ГРУЗОВОЙ";
        default:
            return m.Atv() ? "КВАДРОЦИКЛ" : m.Moto() ? "МОТОЦИКЛ" : "ЛЕГКОВОЙ";
    }
}

ObjectRef Pts(Ui& ui, const Car& car) {
    const CarModel& m = Game::M(car);
    // Changes both the prefix of the number and the status line; the number itself stays that of
    // the original.
    bool duplicate = car.pts == 1;
    auto card = DocBase(
        ui, {"#F3E7CF", "#E6EEF6", "#8A5A12", 250, car.id % 7 + 40, "ПАСПОРТ ТРАНСПОРТНОГО СРЕДСТВА"});
    int64_t number = Serial(Wrapped(car.id, 7919), 899999999, 100000000);
    Heading(card, "ПАСПОРТ ТРАНСПОРТНОГО СРЕДСТВА", H("#6B3F06"),
            (duplicate ? "ДУБЛИКАТ · 1640" : "ЭПТС № 1640") + std::to_string(number), 12);
    Lines(card, {58, 128, 186, "#8A6A3A", "#3B2A12"},
          {{"VIN", Vin(car)},
           {"Марка, модель", Upper(m.name)},
           {"Тип ТС", KindOf(m)},
           {"Год изготовления", std::to_string(car.year)},
           {"Мощность двигателя", std::to_string(m.hp) + " л.с."},
           {"Цвет кузова", ColorOf(car)},
           {"Собственник", Owner()},
           {"Статус", duplicate ? "ДУБЛИКАТ" : "ДЕЙСТВУЮЩИЙ"}});
    Code(card, Wrapped(car.id, 17, 3), 66);
    return card;
}

// Across a policy that has run out.
static void Stamp(ObjectArg card) {
    // The text and the border are put into this object, so turning it turns them together.
    auto stamp = U::Place(U::New("Stamp", card), 0.5f, 0.5f, 0, -10, 300, 40);
    stamp->rect.SetRotation(12);
    auto text = U::TxtW(stamp, "НЕ ДЕЙСТВУЕТ", 24, U::Hex("#DC2626").WithAlpha(0.55f), Align::MiddleCenter,
                        U::Wt::Bold);
    U::Stretch(text);
    Ui::Border(stamp, 6, 0.4f);
}

ObjectRef Policy(Ui& ui, const Car& car, bool kasko) {
    auto card = DocBase(
        ui, kasko ? Print{"#EDE7FB", "#F7F9FC", "#5B21B6", 226, 41, "КАСКО · ДОБРОВОЛЬНОЕ СТРАХОВАНИЕ"}
                  : Print{"#E4EEFB", "#F7F9FC", "#1D4ED8", 226, 31, "ОСАГО · ЭЛЕКТРОННЫЙ ПОЛИС"});
    // Here the id's product keeps its 64 bits and only the part from the model seed wraps, unlike
    // in Pts. The result has ten digits, 1000000000 to 9999999998.
    int64_t number = Serial(int64_t{car.id} * 7919 + Wrapped(ModelSeed(car), 131), 8999999999, 1000000000);
    Heading(card, kasko ? "ПОЛИС КАСКО" : "ЭЛЕКТРОННЫЙ ПОЛИС ОСАГО", H(kasko ? "#4C1D95" : "#1E3A8A"),
            (kasko ? "КСК " : "ХХХ ") + std::to_string(number));
    double until = kasko ? car.kaskoUntil : car.osagoUntil;
    // A policy that ends at this very moment no longer holds. The same answer picks the text of
    // the term, its colour and the stamp, so they cannot disagree.
    bool valid = until > Game::Now();
    Lines(card, {60, 120, 200, "#5470A0", "#0F1E3A"},
          {{"Страховщик", kasko ? "СК «Надёжный щит»" : "Страховой дом «Надёжный»"},
           {"Страхователь", Owner()},
           {"Транспортное ср.", Game::M(car).name},
           {"Рег. знак", car.registered ? Plates::Pretty(car.plateNum, car.plateReg) : "без номера"},
           {"Срок действия", valid ? DayLabel(until) : "не действует", H(valid ? "#15803D" : "#B91C1C")},
           {"Допущены к упр.", "Без ограничений"}});
    // The addend differs between the two kinds, so that both policies of one car get different
    // seeds for their codes.
    Code(card, Wrapped(car.id, 17, kasko ? 5 : 3), 70);
    if (!valid) Stamp(card);
    return card;
}

// Has no data of its own: the serial number is derived from the licence number, and the validity
// begins on the licence's date of issue. Needs a game in Game::S.
ObjectRef Esig(Ui& ui) {
    const GameState& s = *Game::S;
    auto card = DocBase(ui, {"#1E293B", "#0B1220", "#60A5FA", 210, 51, "ГОСКЛЮЧ · КВАЛИФИЦИРОВАННАЯ ЭП"});
    DocText(card, "СЕРТИФИКАТ ЭЛЕКТРОННОЙ ПОДПИСИ", 13, H("#93C5FD"), 14, 14, 300, U::Wt::Bold);
    DocText(card, "Квалифицированная · ГОСТ Р 34.10-2012", 10, H("#93A3B8"), 14, 32, 300, U::Wt::Medium);
    Lines(card, {58, 120, 220, "#93A3B8", "#E5E7EB"},
          {{"Владелец", Strings::Literal(Game::FullName())},
           {"Серийный номер", SerialFor(s.licenseNo)},
           {"Издатель", "УЦ «Zezodezi»"},
           {"Действителен", Clock::Format(s.licenseIssued, "dd.MM.yyyy") + " — " + DateAhead(1)}});
    DocSignature(card, s.signature, H("#93C5FD"), 1, {-16, 12}, {120, 46});
    return card;
}

}  // namespace Widgets
