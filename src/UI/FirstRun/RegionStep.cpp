/*
 * Lets the player search for a region and choose it. The search text and the choice live in the
 * shared answers, and a change of either calls Rebuild, which clears and redraws the list and the
 * button below. The search field lies outside these two, so it is not rebuilt while somebody types
 * in it.
 */
#include "Engine/Strings.h"
#include "Game/SearchFor.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "UI/FirstRun/Steps.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Kit/OneSize.h"

using namespace Engine;

namespace Onboarding {
namespace {

const char* RangeOf(const ::Region& region) {
    switch (region.bias) {
        case 1:
            return "АвтоВАЗ";
        case 2:
            return "японские авто";
        case 3:
            return "европейские авто";
        case 4:
            return "премиум";
        default:
            return "все марки";
    }
}

// By a part of the region's or the city's name, or by a whole plate code.
bool Matches(const ::Region& region, const std::string& search) {
    // The code is compared with the text exactly as typed: by code, neither "7" nor "77 " with a
    // space finds "77".
    const SearchFor wanted(search);
    return wanted.In(region.name) || wanted.In(region.city) ||
           std::ranges::find(region.codes, search) != region.codes.end();
}

// The list of regions, and the button below, which names the chosen one
struct Parts {
    ObjectRef list, strip;
};
// Declared ahead because the two call each other: Rebuild makes the rows, and a tap on a row
// rebuilds.
void Rebuild(const Parts& parts);

void Row(Ui&& list, int32_t index, const Parts& parts) {
    const auto& region = Data::Regions()[static_cast<size_t>(index)];
    const bool chosen = index == answers.region;
    Ui row = list.In(list.Row(-1, 12));
    row.Root->Get<LayoutGroup>()->SetPadding({0, 0, 6, 6});
    U::LE(row.Root, {.minH = 58});
    auto badge = U::Img(row.Root, chosen ? row.T.accent : White.WithAlpha(0.07f), 10, "Code");
    U::LE(badge, {.h = 34, .w = 46, .flexW = 0});
    U::Stretch(U::TxtW(badge, region.codes.front(), 14, White, Align::MiddleCenter, U::Wt::SemiBold));
    // The price factor gets two digits and a decimal comma: 1.1 is shown as "×1,10".
    auto lines =
        row.TwoLine(region.name,
                    region.city + " · " + RangeOf(region) + " · цены ×" +
                        Strings::Replace(Strings::Fixed(static_cast<double>(region.coef), 2), ".", ","),
                    15);
    OneSize::Share(list.Root, lines->Child(1)->Get<Text>(), 10, 13);
    // An unchosen row has the tick too, but clear, so the texts are equally wide in all rows.
    row.Icon(Icons::Get(Ic::Check), 18, chosen ? row.T.accent2 : Clear);
    // The capture copies the whole Parts, though `parts` is a reference, so the action does not
    // depend on the caller's object.
    U::Clickable(
        row.Root,
        [=] {
            answers.region = index;
            IosKeyboard::Close();  // it hides the button that goes on
            Rebuild(parts);
        },
        false);
}

void Rebuild(const Parts& parts) {
    // The list may be gone by the time a change arrives.
    if (!parts.list) return;
    U::Clear(parts.list);
    // Holds indexes into the full table, not places in the filtered list, because answers.region
    // is such an index.
    std::vector<int32_t> found;
    for (int32_t i = 0; i < static_cast<int32_t>(Data::Regions().size()); i++)
        if (Data::RegionShown(i) && Matches(Data::Regions()[static_cast<size_t>(i)], answers.search))
            found.push_back(i);
    // Comes before the button is drawn, so that it names the new choice. With no match or several,
    // the earlier choice stays, even if it is not in the list.
    if (found.size() == 1) answers.region = found[0];  // whoever searches for it wants it

    U::Clear(parts.strip);
    Ui strip(parts.strip, Colors());
    strip.Button("Продолжить · " + Data::Regions()[static_cast<size_t>(answers.region)].city, [] { Go(2); });

    Ui ui(parts.list, Colors());
    if (found.empty()) return ui.Empty(Ic::Search, "Ничего не найдено", "Проверьте название или код региона");
    auto list = ui.List();
    for (int32_t index : found) Row(list.Custom(), index, parts);
}

}  // namespace

void Region(Ui& page, Ui& strip) {
    Head(page, "Ваш регион",
         "От региона зависят цены на машины, коды на номерах, стоимость ОСАГО и что чаще попадается на "
         "аукционе.");
    // Shared because the search action is made before the list exists; the parts are filled in
    // afterwards. Until then the list is null and Rebuild returns at once.
    auto parts = std::make_shared<Parts>();
    auto search = [parts](const std::string& text) {
        answers.search = text;
        Rebuild(*parts);
    };
    page.Input("Поиск: город, регион или код", answers.search, search, {.limit = 30, .icon = Ic::Search});
    *parts = {page.Group(), strip.Root};
    // The first drawing, which also applies a search text kept from an earlier visit.
    Rebuild(*parts);
}

}  // namespace Onboarding
