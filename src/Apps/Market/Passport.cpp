// What a listing tells of its car.
#include <algorithm>
#include <cmath>

#include "Apps/Market/Trade.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "UI/Cars/PerfUi.h"

using namespace Engine;

namespace MarketOnline {
namespace {

// Caps the rows of one passport; remarks past the eighth are dropped without notice.
constexpr size_t MostDefects = 8;

// Ordinary cars are named by body, the rest by kind plus capacity. A bus counts `cap` in seats and
// other kinds in tonnes, so a cap of 20 ends in "20 мест" or "20 т"; a cap below 1 leaves the bare
// kind.
std::string TypeName(const CarModel& model) {
    if (model.kind == CarModel::Ordinary) return NameAt(Bodies, model.body);
    auto name = NameAt(Kinds, model.kind);
    if (model.cap < 1) return name;
    return name + " · " + std::to_string(model.cap) + (model.kind == CarModel::Bus ? " мест" : " т");
}

std::string RegisteredText(const Car& car) {
    if (!car.registered) return "Снята с учёта";
    return car.keepPlate ? "На учёте, номера продавец оставит себе" : "На учёте, с номерами";
}

std::string TuningText(const Car& car) {
    if (car.stage < 1) return car.kit ? "Обвес" : "Сток";
    return "Stage " + std::to_string(car.stage) + (car.kit ? " + обвес" : "");
}

// A car's remarks also tell where it comes from, which is no fault of it.
bool IsFault(const std::string& remark) {
    // Compared with the start of a remark, case included, so each entry must match the exact
    // wording with which the remark is written. Entries ending in a space or colon have a varying
    // part after them.
    constexpr const char* others[] = {
        "Без существенных замечаний",
        "Выдана администрацией",
        "Выигрыш в ",
        "Идеал, муха не сидела",
        "Из контейнера",
        "Лимитированная серия",
        "Награда ",
        "Новая, ",
        "Новый автомобиль",
        "Праздничный подарок",
        "Пригнана: ",
        "редкая комплектация",
        "Gold Edition",
    };
    // An empty remark is no fault, which also drops the empty pieces that splitting leaves behind.
    return !remark.empty() &&
           std::ranges::none_of(others, [&](auto* other) { return remark.starts_with(other); });
}

// Lines are judged first, then their parts. "Пригнана: X; скол · редкая комплектация" is split in
// three and yields only "скол", since the other two parts match harmless prefixes. A line such as
// "Награда A; B" is skipped whole, so "B" never passes for a defect.
std::vector<std::string> Defects(const std::string& remarks) {
    std::vector<std::string> defects;
    for (auto& line : Strings::Split(Strings::Replace(remarks, "\r", "\n"), "\n")) {
        // Only what an import went through is a list; else a name follows, which may hold any sign.
        if (!line.starts_with("Пригнана: ") && !IsFault(line)) continue;
        // Both separators are brought down to ";" first. Trimming has to come before IsFault,
        // whose prefixes match only at the very start.
        for (auto& part : Strings::Split(Strings::Replace(line, "·", ";"), ";"))
            if (auto defect = Strings::Trim(part); IsFault(defect) && defects.size() < MostDefects)
                defects.push_back(defect);
    }
    return defects;
}

// The model must exist in the table; Passport checks that with Data::Has before calling.
void ModelLines(Ui& box, const NListing& l) {
    const auto& model = Data::At(Data::Cars(), l.model);
    box.KV("Марка, модель", model.name);
    box.KV("Год выпуска", std::to_string(l.year));
    box.KV("Пробег", Fmt::Km(l.mileage));
    box.KV("Тип", TypeName(model));
    box.KV("Мощность", std::to_string(model.hp) + " л.с.");
    box.KV("Производство", NameAt(Origins, model.origin));
    box.KV("Цвет", NameAt(ColorNames, l.color));
}

}  // namespace

std::string ConditionText(float condition) {
    return Data::CondState(condition) + " · " + std::to_string(std::lrint(condition)) + "%";
}

// Any value other than the two named ones reads as an original title.
std::string TitleText(int32_t pts) {
    return pts == Car::Duplicate ? "Дубликат" : pts == Car::NoTitle ? "Нет" : "Оригинал";
}

// `car` may be null: then only what the listing itself carries is shown, and `value` is not used.
void Passport(Ui& ui, const NListing& l, const Car* car, int64_t value) {
    Lux::Header(ui, "Паспорт", "Характеристики", Ice);
    Ui box = Box(ui);
    const bool known = Data::Has(Data::Cars(), l.model);
    if (known) ModelLines(box, l);
    // The colour goes by the unrounded condition while the text is rounded, so 70.4 and 69.6 both
    // read 70%, the first green and the second amber.
    box.KV("Состояние", ConditionText(l.cond), l.cond > 70 ? Green : l.cond > 40 ? Amber : Red);
    box.KV("ПТС", TitleText(l.pts), l.pts == Car::Duplicate ? Amber : l.pts == Car::NoTitle ? Red : Green);
    if (!car) return;

    box.KV("Учёт", RegisteredText(*car));
    box.KV("Тюнинг", TuningText(*car));
    // Green marks an asking price strictly below the estimate; an equal price keeps the default
    // colour.
    box.KV("Оценка рынка", Fmt::Rub(value), l.price < value ? MaybeColor(Green) : MaybeColor());
    if (known && Data::At(Data::Cars(), l.model).kind == CarModel::Ordinary) {
        Lux::Header(ui, "Тест-драйв", "Под капотом", Ice);
        PerfUi::Card(ui, *car);
    }
    const auto defects = Defects(car->defects);
    if (defects.empty()) return;
    Lux::Header(ui, "Честно", "Известные недостатки", Amber);
    Ui flaws = Box(ui, 14, 6, LuxMetal::Copper);
    for (auto& defect : defects) flaws.W("• " + Strings::Literal(defect), 14, U::Wt::Regular, ui.T.text);
}

}  // namespace MarketOnline
