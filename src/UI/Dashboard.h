// Dashboard: the blocks of a dashboard. Each takes an accent colour; with a metal theme they turn to metal.
//
//     Ui hero = Kit::Hero(ui, "Такси", "Ваш парк", "12 на линии", Ic::Taxi, yellow, {"#FCE000", "#F59E0B"});
//     hero.Button("Вывести деньги", [] { ... });
//     Kit::Kpis(ui, {{"машин", "12", yellow}, {"за день", Fmt::Short(income), green}});
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "UI/Lux.h"
#include "UI/Ui.h"

namespace Kit {

using std::string_view;

// The big card at the head of a page. What is added to the result goes below its texts. Of the palette only
// the second colour is used, for the lower light.
Ui Hero(Ui ui, string_view kicker, string_view title, string_view sub, Ic icon, Color accent,
        const std::vector<string_view>& palette);
std::string Spaced(string_view s);  // hair spaces between the letters
void Head(Ui ui, string_view title, Color accent, string_view action = "", Action onAction = {});
void Kpis(Ui ui, const std::vector<Lux::Stat>& items);  // a row of key figures
Ref<Engine::Image> Pill(ObjectArg p, string_view text, Color c, bool solid = false, int size = 11);
Ui Card(Ui ui, Color accent, int pad = 14, float spacing = 8);
void Bar(const Ui& u, float k, Color c, float h = 6);  // filled to k, without a glide

}  // namespace Kit
