// What several tabs show: an object's head, what the firm still needs, and the sheets that filter.
#include <algorithm>

#include "Apps/Estate/EstateApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/DataRules.h"
#include "Net/Trade/Works.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace {

struct Look {
    Ic icon;
    const char* color;
};
// The position is the number of the building type, so the order must match the server's types. The
// last entry also serves for unknown types, so a row added at the end changes their look too.
constexpr Look looks[] = {{Ic::Cargo, "#60A5FA"}, {Ic::Building, "#A78BFA"}, {Ic::Tag, "#F472B6"},
                          {Ic::Bolt, "#F59E0B"},  {Ic::Wrench, "#34D399"},   {Ic::Home, "#F87171"}};
const Look& LookOf(int32_t type) {
    constexpr auto last = static_cast<int32_t>(std::size(looks)) - 1;
    // Both ends are checked before indexing: with six entries, type −1 and type 9 both get entry
    // 5.
    return looks[type < 0 || type > last ? last : type];
}

std::vector<int32_t> RegionsByCity() {
    std::vector<int32_t> regions;
    // The list holds region numbers, not names, so that a picked row can hand its number straight
    // to the filter. Regions that aren't to be shown are left out.
    for (int32_t r = 0; r < static_cast<int32_t>(Data::Regions().size()); r++)
        if (Data::RegionShown(r)) regions.push_back(r);
    // The sort is stable, so regions with the same city name keep the order of their numbers.
    std::ranges::stable_sort(regions, [](int32_t a, int32_t b) {
        return Strings::CompareRussian(EstateApp::City(a), EstateApp::City(b)) < 0;
    });
    return regions;
}

}  // namespace

Ic EstateApp::TypeIcon(int32_t type) { return LookOf(type).icon; }
Color EstateApp::TypeColor(int32_t type) { return U::Hex(LookOf(type).color); }

std::string EstateApp::City(int32_t region) {
    // A number outside the table gives a dash, so callers may pass a region without checking it.
    return Data::Has(Data::Regions(), region) ? Data::Regions()[static_cast<size_t>(region)].city : "—";
}
std::string EstateApp::Days(int32_t days) { return Fmt::GameDays(days); }

void EstateApp::Head(Ui& ui, const NEstate& e) {
    Ui row = ui.In(ui.Row(-1, 12));
    row.IconBadge(TypeIcon(e.type), TypeColor(e.type), 44);
    row.TwoLine(Literal(e.name), Literal(e.typeName + " · " + e.city + ", " + e.address), 15);
}

void EstateApp::Chips(Ui& ui, const NEstate& e) {
    Ui chips = ui.In(ui.Flow());
    chips.Chip(Fmt::Num(e.area) + " м²", Dim);
    chips.Chip("Класс " + Literal(e.className), Gold);
    // Wear of 1 to 29% is dim, from 30% it is red, and at zero there is no chip.
    if (e.wear > 0) chips.Chip("Износ " + std::to_string(e.wear) + "%", e.wear < 30 ? Dim : Red);
    // This is the share that counts under the common limit, not the object's own bonus, so it can
    // be smaller or missing.
    if (const int32_t bonus = BonusOf(e); bonus > 0)
        chips.Chip("+" + std::to_string(bonus) + "% к бизнесу", Green);
    if (e.lease == NEstate::ToFirm) chips.Chip("Арендатор: " + Literal(e.tenantNick), Sky);
    if (e.lease == NEstate::ToState) chips.Chip("Сдан государству", Sky);
}

void EstateApp::FirmBanner(Ui& ui) {
    Ui card = ui.In(ui.Card(14, 6, U::Hex("#2A1A08")));
    card.W("Нужна фирма", 14, U::Wt::SemiBold, Gold);
    card.Sub(
        "Покупать, строить и арендовать коммерческую недвижимость может только ИП или ООО. Оформите фирму в "
        "«Госслуге».",
        12);
    // The button leads to the app where a firm is registered; nothing is sent from here.
    card.Button("Открыть «Госслугу»", [] { Phone::I->OpenApp(AppId::Gos); }, Btn::Glass,
                {.icon = Ic::Doc, .h = 40});
}

// Until the list of businesses is known, the answer is false, so a player isn't told that he has
// none merely because the list hasn't loaded.
bool EstateApp::NoBusiness() { return Works::Mine().known && Works::Mine().mine.empty(); }

int32_t EstateApp::MoreBonus(int32_t percent) {
    const auto state = data.Last();
    // This returns the smaller of the offer and the room left. If the limit were 20 and 18 were in
    // use, 5 would become 2. Without data nothing counts as used. The result can be zero, which
    // callers read as no gain.
    return std::min(percent, NEstate::MostBonus - (state ? state->bonus : 0));
}

// Those that he uses share the limit in the order in which he sees them.
int32_t EstateApp::BonusOf(const NEstate& e) {
    // An object counts if it is free or if this player is its tenant. One let to somebody else or
    // to the state gives no bonus.
    const auto inUse = [](const NEstate& one) { return one.lease == NEstate::Free || one.tenantMe; };
    const auto state = data.Last();
    if (!state || !inUse(e)) return 0;
    int32_t left = NEstate::MostBonus;
    // Own objects come before leased ones, and this order decides who gets the last of the limit.
    // If the limit were 10, bonuses of 6, 3 and 4 would count as 6, 3 and 1.
    for (auto* all : {&state->mine, &state->leased})
        for (auto& one : *all) {
            // Buildings under construction and those let to others use up nothing.
            if (one.readyAt || !inUse(one)) continue;
            if (one.id == e.id) return std::min(e.bonus, left);
            // No more than what is left is taken off, so an object with a large bonus can't push
            // the rest below zero.
            left -= std::min(one.bonus, left);
        }
    // Reached by an object that the loop didn't match, such as a listing on the exchange: it gets
    // what would remain after all those in use.
    return std::min(e.bonus, left);
}

void EstateApp::BonusLine(Ui& ui, int32_t bonus) {
    Ui card = ui.In(ui.Card(14, 4, U::Hex("#0E2417")));
    Ui row = card.In(card.Row());
    row.IconBadge(Ic::Chart, Green, 36);
    // The missing business is tested first, because even a bonus above zero is worth nothing
    // without one.
    if (NoBusiness())
        row.TwoLine(bonus < 1 ? "Бонуса бизнесу пока нет"
                              : "Бонус +" + std::to_string(bonus) + "% пока ничего не даёт",
                    "У вас нет бизнеса («Моё дело» → «Бизнесы»)", 13);
    else if (bonus < 1)
        row.TwoLine(
            "Бонуса бизнесу пока нет",
            "Свободный объект фирмы или арендованное помещение прибавляют выручку вашему бизнесу (до +" +
                std::to_string(NEstate::MostBonus) + "%)",
            13);
    else
        row.TwoLine("Ваш бизнес получает +" + std::to_string(bonus) + "% к выручке",
                    "Свободные объекты фирмы и арендованные помещения, максимум +" +
                        std::to_string(NEstate::MostBonus) + "%",
                    13);
}

void EstateApp::PickRegion(bool all, std::function<void(int32_t)> pick) {
    Phone::I->Sheet(
        "Регион",
        [=](Ui& ui) {
            // The sheet is drawn after this call has returned, so its function holds its own
            // copies of the flag and of the callback.
            auto list = ui.List();
            const auto row = [&](Ic icon, Color color, const std::string& title, const std::string& sub,
                                 int32_t region) {
                // The sheet closes before the choice is passed on, so the redraw set off by the
                // callback comes after it. The closing action is copied, as the Ui may be gone
                // when the row is pressed.
                list.Item(icon, color, title, sub, "", [pick, region, close = ui.Close] {
                    close();
                    pick(region);
                });
            };
            // The two special rows suit a filter. A caller that needs one real region passes false
            // and gets only the cities.
            if (all) {
                row(Ic::Globe, Sky, "Все регионы", "", AllRegions);
                row(Ic::Home, Gold, "Мой регион · " + City(MyRegion()), "", HomeRegion);
            }
            // The numbers come from RegionsByCity(), which stays within the table, so the index
            // needs no check here.
            for (int32_t region : RegionsByCity())
                row(Ic::Pin, ui.T.accent, City(region), Data::Regions()[static_cast<size_t>(region)].name,
                    region);
        },
        &th);
}

void EstateApp::PickType(std::function<void(int32_t)> pick) {
    Phone::I->Sheet(
        "Тип здания",
        [=](Ui& ui) {
            auto list = ui.List();
            const auto row = [&](Ic icon, Color color, const std::string& title, const std::string& sub,
                                 int32_t type) {
                list.Item(icon, color, Literal(title), Literal(sub), "", [pick, type, close = ui.Close] {
                    close();
                    pick(type);
                });
            };
            row(Ic::Building, Dim, "Все типы", "", AllTypes);
            // The types come from the last data received, without waiting. If there are none yet,
            // the loop is skipped and the sheet offers only the row for all types.
            const auto state = data.Last();
            for (int32_t type = 0; state && type < std::ssize(state->types); type++) {
                const auto& shown = state->types[static_cast<size_t>(type)];
                // The position in the list is the type's number: it selects the icon and colour
                // and is the value handed to the callback.
                row(TypeIcon(type), TypeColor(type), shown.name, shown.desc, type);
            }
        },
        &th);
}
