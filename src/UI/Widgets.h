// Widgets: what several apps show alike: players, cars, documents, long lists and the sheet that asks for an
// amount.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "Game/Records.h"
#include "UI/Cars/MetalPlate.h"
#include "UI/Ui.h"

namespace Widgets {

inline Color H(std::string_view hex) { return U::Hex(hex); }

// Players. Style 0 to 99 is a chosen picture, any other is derived from the name.
std::string Initials(std::string_view name);
std::string PlayerName();
void AvatarInto(ObjectArg holder, int style, std::string_view name, float size, bool ring = false);

// Long lists: show the first PageSize(key) rows, then call MoreButton.
int PageSize(const std::string& key, int step = 25);
void ResetPage(const std::string& key);  // when the list's filter or source changes
void MoreButton(Ui& ui, const std::string& key, int shown, int total, int step = 25);

// One fact in a grid of them, its name above its value.
void Spec(Ui& ui, std::string_view key, std::string_view value);

// Cars
void Condition(Ui& ui, float cond, bool hidden = false);
void ConditionRing(Ui& row, float cond, float size, int text);  // around its percentage
void CarCard(Ui& ui, const Car& car, Action onClick, bool showValue = true);
Color StateColor(const Car& car, const Theme& theme);
void BusyProgress(Ui& ui, double start, double end, std::string label);  // of what takes its time

// Asks for an amount between min and max; roubles unless a unit is named. With a min of 0 nothing is an answer too.
// What an amount leads to, such as a loan's daily payment, `outcome` says below it, always as it is now.
void AmountSheet(const std::string& title, const std::string& hint, int64_t max, int64_t min,
                 std::function<void(int64_t)> onPick, const Theme* theme = nullptr,
                 const std::string& unit = "", std::function<std::string(int64_t)> outcome = {});

// Documents
struct Person {
    std::string last, first, middle;
    int avatar = 0;  // -1 = no portrait until the photo is there
    std::string region, signature, number, birth, issued;
    int64_t photoPlayer = 0;  // -1 = the player's own photo
    int photoVer = 0;
    std::vector<std::string> cats;
};
ObjectRef License(Ui& ui, const Person& person);
ObjectRef PlayerLicense(Ui& ui);
ObjectRef Sts(Ui& ui, const Car& car);
ObjectRef Pts(Ui& ui, const Car& car);
ObjectRef Policy(Ui& ui, const Car& car, bool kasko);
ObjectRef Esig(Ui& ui);

// The security-printed card under every document, and what is printed on it from its upper left corner.
struct Print {
    std::string_view top, bottom, ink;  // colours
    float height = 0;
    int32_t seed = 0;
    std::string_view micro;
};
ObjectRef DocBase(Ui& ui, const Print& print);
Ref<Engine::Text> DocText(ObjectArg p, std::string_view s, int size, Color c, float x, float y, float w,
                          U::Wt wt = U::Wt::SemiBold, Align a = Align::UpperLeft);
// The same for what may be of any length, such as names: it shrinks while it can be read.
void DocValue(ObjectArg p, std::string_view s, int size, Color c, float x, float y, float w);
void Field(ObjectArg p, std::string_view n, std::string_view v, float x, float y, float w, Color k,
           Color ink);
// A signature in a corner (0 = left, 1 = right) of the document's lower edge; nothing when there is none.
void DocSignature(ObjectArg p, std::string_view b64, Color ink, float corner, Engine::Vec2 place,
                  Engine::Vec2 size);

// Numbers made from a car or a text; the same for ever, on every device.
std::string Vin(const Car& car);
int32_t ModelSeed(const Car& car);
std::string StsNumber(const Car& car);
std::string SerialFor(std::string_view seed);
int32_t HashOf(std::string_view text);  // a seed for what else is to stay the same
std::string DayLabel(double until);     // "ещё 3 игровых дня", "истёк"
std::string DateAhead(int years);       // today's date in so many years, "31.12.2036"

// Plates
inline Ref<PlateView> Plate(ObjectArg holder, std::string_view num, std::string_view reg, float w,
                            bool sweep = true, int kind = 0) {
    return MetalPlate::Build(holder, num, reg, w, sweep, kind);
}
inline void PlateInto(ObjectArg holder, std::string_view num, std::string_view reg, float w, int kind = 0) {
    MetalPlate::Build(holder, num, reg, w, true, kind);
}
void CornerPlate(ObjectArg photo, std::string_view num, std::string_view reg, float photoH, int kind = 0);
std::optional<Car> PlateCar(const std::string& plate);  // carries only its plate, "А123ВС 77", for Ui::Photo

}  // namespace Widgets
