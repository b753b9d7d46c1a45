// The city where the player lives. He may choose another once a week.
#include <algorithm>

#include "Apps/Settings/SettingsApp.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Player/Life.h"
#include "Game/SearchFor.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Travel.h"
#include "Net/Sync/Inbox.h"
#include "UI/Kit/InTurn.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

// Lets the player look for a city and move there. HomeCity opens a sheet with a search field; each
// change of the text redraws the results, and a tap on a row leads through a question to the move
// itself. Regions are passed along as their index in the data table, from the search to the final
// call. Game::ChangeCity has the last word: its refusal is shown, and the sheet closes only after
// a success.
constexpr Color Gold = U::Hex("#FFC93C"), Blue = U::Hex("#60A5FA"), Fresh = U::Hex("#22C55E");
constexpr int32_t FirstNew = 50;  // regions from here on came later

std::string Rules() {
    const std::string city = Game::Reg().city;
    // While the next allowed change lies in the future the sheet gives its date; once that moment
    // is reached the general rule is shown instead.
    if (Game::CityNextAt() > Game::Now())
        return "Сейчас: " + city + ". Следующая смена — " + Clock::Format(Game::CityNextAt(), "dd.MM HH:mm") +
               ".";
    return "Сейчас: " + city +
           ". Сменить город можно раз в 7 реальных дней — гараж у дома, подработка и рынок переедут с вами. "
           "Машины и недвижимость в других городах останутся там.";
}

// The shown regions that a search finds, by their cities' names.
std::vector<int32_t> Found(const std::string& query) {
    std::vector<int32_t> regions;
    const SearchFor wanted(query);
    // The walk stops at the first index the table lacks, so the regions must be numbered without
    // gaps. Codes are compared whole: "7" does not match the code "77".
    for (int32_t r = 0; Data::Has(Data::Regions(), r); r++) {
        const auto& region = Game::RegionOf(r);
        if (Data::RegionShown(r) &&
            (wanted.In(region.city) || wanted.In(region.name) || std::ranges::count(region.codes, query)))
            regions.push_back(r);
    }
    // Sorting is stable, so cities with equal names stay in the order of the table.
    std::ranges::stable_sort(regions, [](int32_t a, int32_t b) {
        return Strings::CompareRussian(Game::RegionOf(a).city, Game::RegionOf(b).city) < 0;
    });
    return regions;
}

// ChangeCity both tries the move and reports on it: an empty text means it is done. After a
// refusal the sheet stays open, so another city can be picked.
void Move(int32_t region, const Action& close) {
    const auto refusal = Game::ChangeCity(region);
    if (!refusal.empty()) return Phone::I->Toast(refusal, true);
    Phone::I->Toast("Добро пожаловать " + Game::IntoCity(region) + "!");
    close();
    Phone::I->RefreshNow();
}

// Warns of cars left behind: those in the home region that neither move along nor are in transit,
// plus the held ones that can be loaded and belong there. Two of the first kind and one of the
// second give 3. With none the text is empty, and Ask simply joins it to the rest; the space at
// the end separates the sentences.
std::string Staying() {
    auto count = std::ranges::count_if(Game::S->cars, [](auto& car) {
        return Game::CarRegion(*car) == Game::S->region && !Game::MovesAlong(*car) &&
               car->state != CarState::Transit;
    });
    for (auto& held : Game::S->netHeld)  // unless they are sold, they come back there
        if (const auto car = NetGame::Load(held->car)) count += Game::CarRegion(*car) == Game::S->region;
    return count > 0
               ? "В городе " + Game::Reg().city +
                     " останутся машины, которые сданы, на линии или продаются: " + std::to_string(count) +
                     ". "
               : "";
}

std::string Cheaper(int32_t region) {
    const int64_t less = Game::CheaperIn(region);
    return less < 1 ? ""
                    : "Машины, которые переедут с вами, подешевеют на " + Fmt::Rub(less) +
                          " — в новом городе цены ниже. ";
}

// Nothing has changed until the first button is pressed. Its lambda copies the region and the
// close action, since it runs after this function has returned.
void Ask(int32_t region, const Action& close) {
    Phone::I->Alert(
        "Переехать " + Game::IntoCity(region) + "?",
        Staying() + Cheaper(region) + "Следующий раз сменить город можно будет через 7 реальных дней.",
        {{"Переехать", [=] { Move(region, close); }}, {"Отмена", {}, Btn::Ghost}});
}

// The home city gets an empty action, so it cannot be chosen again. Of the others, region 49 has
// no label and region 50 is the first marked as new. Every region needs at least one code, because
// the first is read unchecked.
void City(ListUi& list, int32_t r, const Action& close) {
    const auto& region = Game::RegionOf(r);
    const auto about = region.name + " · номера " + region.codes.front();
    if (r == Game::S->region)
        list.Item(Ic::Home, Gold, region.city, about, "Ваш", {}, Gold);
    else
        list.Item(
            Ic::Pin, Blue, region.city, about, r < FirstNew ? "" : "Новый", [=] { Ask(r, close); }, Fresh);
}

void Results(Ui ui, const std::string& query) {
    // The same group is filled again after every change of the text, so the old rows must go
    // first.
    U::Clear(ui.Root);
    const auto regions = Found(query);
    if (regions.empty()) {
        ui.Sub("Ничего не нашлось — попробуйте другое название или код региона.");
        return;
    }
    // The row callback owns copies of the list, the regions and the close action, so it does not
    // depend on this call's locals when a row is made later.
    auto list = std::make_shared<ListUi>(ui.List());
    InTurn::Rows(ui, regions.size(), [=, close = ui.Close](size_t i) { City(*list, regions[i], close); });
}

}  // namespace

void SettingsApp::HomeCity() {
    // Lives outside the builder, so the typed text survives when the sheet is built anew.
    auto query = std::make_shared<std::string>();
    Phone::I->Sheet("Мой город", [=](Ui& ui) {
        ui.Sub(Rules());
        // The group has to stand below the field, yet the field's callback needs it. So an empty
        // holder is captured first and filled once the group exists; the callback does nothing
        // while it is still empty.
        auto results = std::make_shared<ObjectRef>();
        ui.Input("Город, область или код", *query,
                 [=](const std::string& text) {
                     *query = Strings::Trim(text);
                     if (*results) Results(ui.In(*results), *query);
                 },
                 {.limit = 30, .icon = Ic::Search});
        *results = ui.Group(0);
        Results(ui.In(*results), *query);
    });
}
