// What each position is paid for a shift, and what that leaves to the owner.
#include <algorithm>
#include <map>

#include "Apps/Biz/Owner.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "UI/Dashboard.h"
#include "UI/Online/NetUi.h"

using namespace Engine;
using Strings::Literal;

namespace WorksUi {
namespace {

// What he has chosen and not saved outlives the rebuilds of the page, which come whenever somebody works
// there.
using Position = std::pair<int64_t, int32_t>;  // business, index
// An entry lives from the first move of the slider until the business reports the same salary, or
// until ForgetSalaries empties the map.
Game::OfPlayer<std::map<Position, int64_t>> chosen;

// Turns a place of the slider, 0 to 1, into a salary cut down to a whole hundred. Between 1000 and
// 5000, a place of 0.33 gives about 2320 and so 2300.
int64_t AtPlace(const NWorkPosView& position, float place) {
    const float span = static_cast<float>(position.max - position.min);
    return static_cast<int64_t>(static_cast<float>(position.min) + span * Clamp01(place)) / 100 * 100;
}
// The way back from AtPlace: 2300 between 1000 and 5000 stands at 0.325. Equal or reversed bounds
// give 0 instead of a division by zero.
float PlaceOf(const NWorkPosView& position, int64_t salary) {
    if (position.max <= position.min) return 0;
    return Clamp01(static_cast<float>(salary - position.min) /
                   static_cast<float>(position.max - position.min));
}

// Of a shift on that position, before salary and supplies
int64_t Gross(const NWork& work, const NWorkPosView& position) {
    // The business has one figure for a shift, and this splits it by each position's multiplier
    // against the average one. With revGross at 1000 and multipliers 1 and 3 the average is 2, so
    // the positions bring 500 and 1500. The lower bounds of 1 and 0.1 keep the result usable when
    // revenue or multipliers are zero.
    float sum = 0;
    for (auto& one : work.pos) sum += one.mult;
    const float average = work.pos.empty() ? 1 : sum / static_cast<float>(work.pos.size());
    return static_cast<int64_t>(position.mult * static_cast<float>(std::max<int64_t>(1, work.revGross)) /
                                std::max(average, 0.1f));
}

void PositionCard(Ui& ui, const NWork& work, const NWorkPosView& position) {
    const Position key{work.id, position.index};
    auto edited = chosen->find(key);
    if (edited != chosen->end() && edited->second == position.salary) {  // it has been saved
        // The erased iterator is no longer valid, so it is set to the end before it is looked at
        // again below.
        chosen->erase(edited);
        edited = chosen->end();
    }
    const int64_t now = edited == chosen->end() ? position.salary : edited->second;
    Ui card = ui.In(ui.Card(14, 6));
    // The state's orders come and go above: whoever sets a salary keeps it under his finger.
    card.Root->SetName("Position" + std::to_string(position.index));
    Ui row = card.In(card.Row());
    row.TwoLine(Literal(position.name),
                Fmt::Short(position.min) + " – " + Fmt::Short(position.max) +
                    (position.level >= 2 ? " · с " + std::to_string(position.level) + " ур." : ""),
                15);
    auto salary = row.Fixed("", 16, NetUi::Green, 110, Align::MiddleRight, FontStyle::Bold);
    auto preview = card.W("", 12, U::Wt::Regular, ui.T.sub);
    // Called on each move of the slider, so what does not change meanwhile is worked out once
    // here. The advice depends on whether the supplies last for one more shift: if they don't, a
    // lower salary is not the first remedy.
    auto show = [=, gross = Gross(work, position), supplies = work.supplyPerShift,
                 advice = work.supplies < SupplyUse(work) ? "пополните запасы" : "снизьте зарплату",
                 sub = ui.T.sub](int64_t value) {
        // With 3000 gross and 400 for supplies, a salary of 2300 leaves 300, while 2800 gives -200
        // and the warning in red. Exactly zero is not yet a loss.
        const int64_t left = gross - value - supplies;
        salary->SetText(Fmt::Rub(value));
        salary->SetColor(left < 0 ? NetUi::Red : NetUi::Green);
        preview->SetText("Смена приносит ≈ " + Fmt::Short(gross) +
                         (left < 0 ? " · УБЫТОК ≈ " + Fmt::Short(-left) + " за смену — " + advice
                                   : " · вам останется ≈ " + Fmt::Short(left)));
        preview->SetColor(left < 0 ? NetUi::Red : sub);
    };
    show(now);
    // The choice is stored before it is shown, and the text shows the rounded sum, the same one
    // that will be sent.
    card.Slider(PlaceOf(position, now), [=](float place) {
        (*chosen)[key] = AtPlace(position, place);
        show((*chosen)[key]);
    });
    // Looks the choice up at the press, since the slider may have moved after the drawing. If it
    // was not touched, the salary known at the drawing is sent.
    auto save = [=, name = position.name, before = position.salary] {
        const auto wished = chosen->find(key);
        const int64_t value = wished == chosen->end() ? before : wished->second;
        // The choice is not erased here: if the server refuses, the slider keeps its place.
        // PositionCard drops it once the new salary comes back.
        Manage(key.first, "salary", {.pos = key.second, .salary = value},
               Literal(name) + ": " + Fmt::Rub(value) + " за смену");
    };
    card.Button(acting ? "Подождите…" : "Сохранить зарплату", save, Btn::Glass,
                {.icon = Ic::Check, .enabled = !acting, .h = 38});
}

}  // namespace

// OwnerTab calls this at each drawing, so unsaved salaries do not outlast a return to the list of
// businesses.
void ForgetSalaries() { chosen->clear(); }

void Salaries(Ui& ui, const NWork& work) {
    Kit::Head(ui, "Зарплаты за смену", ui.T.accent);
    ui.Sub(
        "Выше зарплата — охотнее идут работники, но вам остаётся меньше. Ниже — больше прибыль, но меньше "
        "желающих.",
        12);
    for (auto& position : work.pos) PositionCard(ui, work, position);
}

}  // namespace WorksUi
