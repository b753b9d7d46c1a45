// What the tabs of the career share: the career itself, the look of each service and what the player can do.
#pragma once
#include "Apps/Career/CareerApp.h"
#include "Net/Wire/WireService.h"
#include "UI/Lux.h"
#include "UI/Online/Answer.h"
#include "UI/Online/ServerAction.h"

namespace Career {

extern Answer<NGsRes> career;
extern ServerAction<NGsRes> acting;

// The look
inline constexpr const LuxMetal& M = LuxMetal::Gold;
inline constexpr Color GoldHi = U::Hex("#F4DFA4"), Blue = U::Hex("#8FB0FF"), CardTop = U::Hex("#111A30"),
                       CardBottom = U::Hex("#05080F"), Green = Signal::Green, Red = Signal::Red;
std::string KeyOf(int32_t service);  // "mvd"; "" for a number that is none
const LuxMetal& MetalOf(const std::string& key);
Ic IconOf(const std::string& key);
std::string CaseKind(int32_t kind);
ListUi List(const Ui& ui, const LuxMetal& metal);
Ui Box(const Ui& ui, const LuxMetal& metal, float spacing, int pad = 16, float dim = 1);

// Shoulder board or medal, `height` high
ObjectRef Insignia(ObjectArg parent, const std::string& code, const std::string& key, float height);

// Pages and their parts
void Mine(Ui& ui, const NGsRes& state);
void Intro(Ui& ui, const NGsRes& state);
void Cases(Ui& ui, const NGsRes& state);
void Exchange(Ui& ui, const NGsRes& state);
void PaintBoards();  // those of the exchange, on workers, before he looks there
void BookTab(Ui& ui, const NGsRes& state);
void BookList(Ui& ui, const std::vector<NGsBook>& entries, const LuxMetal& metal, size_t most);

// Something that ends at a time, shown second by second; at its end the page is built anew.
struct Countdown {
    int64_t from = 0, to = 0;
    const char* over;  // in place of the time
};
void Watch(Ui& box, const Countdown& countdown, Color color);

// What the player does. Each asks first where it costs him something.
void Join(const NGsFac& service);
void Leave();
void Start(int32_t kind);
void Finish();
void Cancel();
void Promote();
void TakeCase(int64_t id);
void DropCase();
void FinishCase();

}  // namespace Career
