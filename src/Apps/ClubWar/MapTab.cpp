// The map, and the clubs with their cities.
#include <algorithm>

#include "Apps/ClubWar/ClubTerritory.h"
#include "Apps/ClubWar/ClubWarApp.h"
#include "Apps/ClubWar/WarMap/WarMap.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/DataRules.h"
#include "Game/War/Cities.h"
#include "Net/Trade/WarNews.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

using App = ClubWarApp;
constexpr float MapHeight = 600;

// Adds each RegionShown result as 0 or 1. MapData filters its cities by the same test, so the
// total in the counter matches the number of cities on the map.
int32_t MapCities() {
    int32_t shown = 0;
    for (int32_t i = 0; i < static_cast<int32_t>(Data::Regions().size()); i++) shown += Data::RegionShown(i);
    return shown;
}

// Battle, target and holder are looked up separately, so one city may carry all three marks at
// once. Fields that belong to a mark keep their defaults when the mark is absent.
WarMapCity OnMap(const NWarView& war, int32_t city) {
    WarMapCity shown{
        .city = city, .name = App::CityName(city), .pop = App::PopOf(city), .bonus = App::BonusOf(city)};
    shown.battle = App::FoughtNow(war, city);
    if (auto* declared = App::DeclaredOn(war, city)) {
        shown.target = true;
        shown.targetTag = declared->tag;
    }
    if (auto* holder = App::HolderOf(war, city)) {
        shown.owned = true;
        shown.club = holder->club;
        shown.tag = holder->tag;
        shown.col = App::Col(holder->color);
        // A player without a club has an empty MyClub(), which would equal an empty holder club;
        // the first test keeps such a city from counting as the player's own.
        shown.mine = !holder->club.empty() && holder->club == App::MyClub();
        if (shown.mine) shown.tasks = ClubTerritory::ReadyIn(city);
    }
    return shown;
}

NWarSide SideOf(const NWarCity& city) {
    NWarSide side;
    side.club = city.club;
    side.tag = city.tag;
    side.logo = city.logo;
    return side;
}

// Expects one group from ByClub: never empty, all cities of the same club. Tag, name, logo and
// colour are therefore read from the first city alone.
void ClubCard(Ui& ui, const std::vector<const NWarCity*>& cities) {
    const auto& first = *cities[0];
    const Color color = App::Col(first.color);
    auto card = App::Panel(ui.Root, 72, "Club");
    auto glow = U::Sprite(card, Art::Glow(), color.WithAlpha(0.25f), "Glow", false);
    U::Place(glow, 0, 0.5f, -34, 0, 140, 110);
    auto stripe = U::Img(card, color, 1.5f, "Stripe");
    stripe->object().rect.SetAnchors({0, 0}, {0, 1});
    stripe->object().rect.SetOffsets({0, 14}, {3, -14});
    U::Place(App::Logo(card, SideOf(first), 44, color), 0, 0.5f, 14, 0, 44, 44);

    auto name = Ellipsis::Line(card, App::Called(first.tag, first.name), 14, White, U::Wt::Bold);
    U::TopStrip(name, 12, 20, 70, 84);
    std::vector<std::string> names;
    int32_t bonus = 0;
    for (auto* city : cities) {
        names.push_back(App::CityName(city->city));
        // A bonus below 1 counts as 3, so cities with 0 and 5 add up to 8. The cap at
        // War::MostBonus is applied to the sum, not to each city.
        bonus += city->bonus < 1 ? 3 : city->bonus;
    }
    auto list = Ellipsis::Lines(card, Strings::Join(names, ", "), 11, App::Dim, U::Wt::Regular);
    U::TopStrip(list, 34, 28, 70, 84);

    auto pill = U::Place(U::Img(card, App::Gold.WithAlpha(0.14f), 13, "Bonus"), 1, 1, -12, -12, 60, 26);
    Ui::Border(pill, 13, 0.1f);
    const auto percent = "+" + std::to_string(std::min(bonus, War::MostBonus)) + "%";
    U::Stretch(U::TxtW(pill, percent, 13, App::Gold, Align::MiddleCenter, U::Wt::Bold));
    const auto n = static_cast<int64_t>(cities.size());
    auto count = U::TxtW(card, std::to_string(n) + " " + Fmt::Plural(n, "город", "города", "городов"), 10,
                         App::Dim, Align::MiddleCenter, U::Wt::Medium);
    U::Place(count, 1, 0, -12, 12, 60, 14);
    // The city number is copied into the handler, because the pointers in the group lead into the
    // war view and the press may come long after it has been replaced.
    U::Pressable(card, [city = first.city] { App::CitySheet(city); }, 0.98f);
}

void BattleNow(Ui& ui, const NWarView& war) {
    auto card = App::Panel(ui.Root, 64, "Now", true);
    U::Place(App::IconCircle(card, Ic::Fire, App::Red, 40), 0, 0.5f, 14, 0, 40, 40);
    const auto text = "Битва за " + War::Accusative(war.cityName) + ": [" + App::Esc(war.a.tag) +
                      "] против [" + App::Esc(war.b.tag) + "]";
    U::Stretch(App::Fit(card, text, 10, 13, White, U::Wt::Bold), 66, 8, 14, 8);
    U::Pressable(card, [] { Phone::I->SelectTab(App::BattleTab); }, 0.98f);
}

void TerritoryTasks(Ui& ui) {
    auto card = App::Panel(ui.Root, 70, "Territory", true);
    U::Place(App::IconCircle(card, Ic::Flag, U::Hex("#16A34A"), 42), 0, 0.5f, 14, 0, 42, 42);
    U::TopStrip(U::TxtW(card, "Задания территорий", 14, White, Align::MiddleLeft, U::Wt::Bold), 14, 20, 68,
                40);
    auto summary = App::Fit(card, ClubTerritory::Summary(), 8, 11, App::Dim, U::Wt::Regular);
    U::TopStrip(summary, 36, 20, 68, 40);
    U::Place(U::Sprite(card, Icons::Get(Ic::ChevronR), App::Dim), 1, 0.5f, -14, 0, 14, 14);
    U::Pressable(card, [] { ClubTerritory::Sheet(-1); }, 0.98f);
}

}  // namespace

// Groups the cities by comparing each with the first city of every group so far. The result holds
// pointers into war.cities, so it must not outlive the view or any change to that list.
std::vector<std::vector<const NWarCity*>> ClubWarApp::ByClub(const NWarView& war) {
    std::vector<std::vector<const NWarCity*>> clubs;
    for (auto& city : war.cities) {
        auto known = std::ranges::find(clubs, city.club, [](auto& cities) { return cities[0]->club; });
        // The new group gets its city on the next line, so no group is ever empty and cities[0] in
        // the search above always exists.
        if (known == clubs.end()) known = clubs.emplace(clubs.end());
        known->push_back(&city);
    }
    // The club with the most cities comes first. The sort is stable, so clubs with equally many
    // stay in the order of their first city: holders A, B, B, C give B, A, C.
    std::ranges::stable_sort(clubs, std::greater(), [](auto& cities) { return cities.size(); });
    return clubs;
}

// Gathers everything a map shows into one value that can be compared and copied. Without a war
// view it is empty, so callers get a map without cities.
WarMapData ClubWarApp::MapData() {
    const auto* war = WarNews::View();
    if (!war) return {};
    WarMapData data;
    data.live = App::Fight(*war);
    data.title = data.live ? "Битва: " + war->cityName : "Владения клубов";
    data.counter = Strings::Format("{0} из {1} захвачено",
                                   {std::to_string(war->cities.size()), std::to_string(MapCities())});
    for (int32_t i = 0; i < static_cast<int32_t>(Data::Regions().size()); i++)
        if (Data::RegionShown(i)) data.cities.push_back(OnMap(*war, i));
    for (auto& cities : ByClub(*war)) {
        // ByClub has already put the largest clubs first, so the first three groups are the
        // leaders.
        if (data.top.size() == 3) break;
        data.top.push_back(
            {cities[0]->tag, cities[0]->name, Col(cities[0]->color), static_cast<int32_t>(cities.size())});
    }
    return data;
}

// The page below the map is filled anew by itself, though never under a finger: the map, its view and its
// names stay as they are.
static bool belowIsOld = false;  // whoever plays

// Rebuilds the whole list from the given view. The mark is cleared first, so one FollowMap call
// leads to one rebuild.
static void FillBelow(Ui& ui, const NWarView& war) {
    belowIsOld = false;
    U::Clear(ui.Root);
    const auto club = ClubWarApp::MyClub();
    // Counts the cities held by the player's club; the tasks card appears only when there is at
    // least one. LoadIfOld comes before the card, which reads its summary while it is built.
    if (!club.empty() && std::ranges::count(war.cities, club, &NWarCity::club)) {
        ClubTerritory::LoadIfOld();
        TerritoryTasks(ui);
    }
    if (App::Fight(war)) BattleNow(ui, war);
    App::Head(ui, "Города клубов", std::to_string(war.cities.size()) + " из " + std::to_string(MapCities()));
    for (auto& cities : App::ByClub(war)) ClubCard(ui, cities);
    if (war.cities.empty()) ui.Sub("Все города пока свободны — первая битва решит, кто здесь главный.");
    App::Declare(ui, war);
}

// Passes fresh data to the open maps at once, but only marks the list below as old; the Live
// callback of MapTab rebuilds it later. With no map open nothing needs marking, since MapTab fills
// the page from the view it is given.
void ClubWarApp::FollowMap() {
    if (!WarNews::View() || !WarMap::AnyOpen()) return;
    WarMap::SetData(MapData());
    belowIsOld = true;
}

// Builds the page in two parts with different lifetimes: the map is created once and later only
// receives data, while the group below it is cleared and refilled. Keeping them in separate groups
// is what lets FillBelow clear its root without destroying the map.
void ClubWarApp::MapTab(Ui& ui, const NWarView& war) {
    auto host = U::New("WarMapHost", ui.Root);
    U::LE(host, MapHeight);
    WarMap::Create(host, MapData(), CitySheet);
    ui.Sub(
        "Красная точка — город: чем больше точка, тем больше в нём жителей. Кольцо — цвет клуба, который "
        "держит город, «+N%» — к доходу от машин и подработки. Нажмите на город — кто его держит, награды и "
        "задания; кнопка в углу карты — на весь экран.",
        12);
    Ui below = ui.In(ui.Group(12));
    FillBelow(below, war);
    // The callback keeps its own copy of below, as the local one ends with this method; it is
    // mutable because FillBelow takes a non-const Ui.
    ui.Live([below]() mutable {
        const auto* now = WarNews::View();
        // While a hand is on the phone the mark stays set, so the refill is put off rather than
        // lost. The view is fetched again here, so several updates in between end in one refill
        // with the newest data.
        if (belowIsOld && now && !Phone::I->HandsOn()) FillBelow(below, *now);
    });
}
