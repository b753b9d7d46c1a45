// Kit: how the administration looks: dark glass, soft auroras, gradients. All its pages and sheets are built
// of this and of the general widgets (UI/Ui.h).
//
//     Ui box = QelUi::GlassBox(ui, 14, 8, 22, Signal::Amber);
//     QelUi::Notice(box, Ic::Comment, Signal::Amber, "3 обращения ждут ответа", "Откройте очередь", openQueue);
//
// What people have written goes in as it is where a parameter is called `nick`; everything else is made
// literal by the caller (Engine::Strings::Literal).
#pragma once
#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "Apps/Qel/Looks.h"
#include "Net/Wire/WireStaff.h"
#include "Net/Wire/WireTickets.h"
#include "UI/Online/MoscowTime.h"  // Msk, MskDate, Seen
#include "UI/Ui.h"

namespace QelUi {

// Tickets, by the numbers that the server knows
struct Category {
    const char* name;
    Ic icon;
};
extern const std::array<Category, Tickets::Categories> Cats;
const Category& CatOf(int32_t category);  // the nearest one there is
Color StatusColor(int32_t status);

// Colours that the staff gives to nicks and prefixes, by their keys (NickPaints)
std::string StyleHex(std::string_view id);   // "" for an unknown one, as the two below
std::string StyleName(std::string_view id);  // in small letters
std::string StyleId(std::string_view hex);

// Panels
Ref<Engine::Image> Glass(ObjectArg p, float radius, MaybeColor tint = {}, float mix = 0.12f,
                         std::string_view name = "Glass");
Ui GlassBox(const Ui& ui, float pad, float spacing, float radius, MaybeColor tint = {},
            std::string_view name = "Glass");
void Aura(const Ui& box, Color a, Color b, float ax, float ay);  // two lights behind a box's content

// Parts of pages
ObjectRef Cap(Ui& ui, std::string_view caption, std::string_view note = "");
void AuroraButton(Ui& ui, std::string_view text, MaybeIcon icon, Action action, float h = 52);
// Glides from what was selected last under its key.
void Seg(Ui& ui, const std::vector<std::string>& labels, int selected, std::function<void(int)> pick, float h,
         const std::string& key);
struct Tool {
    Ic icon;
    Color color;
    std::string label;
    int32_t badge = 0;
    Action action;
};
void ToolGroup(Ui& ui, std::string_view title, const std::vector<Tool>& tools);  // nothing without tools
void Notice(Ui& box, Ic icon, Color color, std::string_view title, std::string_view sub, Action tap = {});
void Cell(Ui& row, std::string_view label, int64_t value, Color color, Action tap);
void VSep(Ui& row);
void StatusChip(Ui& ui, int32_t status);
// One of several: in the accent's colour when it is chosen
void PickChip(Ui& row, std::string_view text, int size, bool on, Action pick);
void CatChips(Ui& ui, int32_t selected, std::function<void(int32_t)> pick);  // -1 = all
void StyleChips(Ui& ui, std::string_view current, bool none, std::function<void(const std::string&)> pick);

void Refused(Ui& ui, const std::string& why);  // of an Answer: its `refusal`
void Confirm(const std::string& title, const std::string& message, Action ok);

// Formats
std::string Dur(int64_t seconds);     // "<1 мин", "23 ч 59 мин", "1 д 1 ч"
std::string Esc(std::string_view s);  // angle brackets that are no tags, for texts that stay texts
std::string RubK(int64_t kopecks);    // "123,45 ₽"
std::string Day(int64_t day);         // days since 1970: "05.12"
std::string Date25(int64_t t);        // a pay date; "25-го" when it is not known
std::string Grouped(int64_t v);       // "12 345" with ordinary spaces, for counters that roll

}  // namespace QelUi
