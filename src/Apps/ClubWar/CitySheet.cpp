// One city: who holds it, what it is worth, and what can be done there.
#include <algorithm>

#include "Apps/ClubWar/ClubTerritory.h"
#include "Apps/ClubWar/ClubWarApp.h"
#include "Apps/ClubWar/WarMap/WarMap.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/War/Cities.h"
#include "Net/Trade/WarNews.h"
#include "UI/Online/MoscowTime.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/SheetView.h"

using namespace Engine;

// What the server tells of a city ---------------------------------------------------------------------------

namespace {

using App = ClubWarApp;

// Looks up one city in one of the war view's lists, where the city's number is the index. Without
// a view, for a negative number or beyond the end of the list, other comes back. The result is a
// copy and stays valid when the view changes. Callers name T where the fallback has another type
// than the list, such as "" or a plain 0.
template <class T>
T At(std::vector<T> NWarView::* list, int32_t city, T other) {
    const auto* war = WarNews::View();
    const auto i = static_cast<size_t>(city);
    return war && city >= 0 && i < (war->*list).size() ? (war->*list)[i] : other;
}

std::string Tasks(int64_t n) {
    return std::to_string(n) + " " + Fmt::Plural(n, "задание", "задания", "заданий");
}

}  // namespace

// Empty when the tier is not told; TierColor then falls back to its last colour.
std::string ClubWarApp::TierName(int32_t city) { return At<std::string>(&NWarView::cityTier, city, ""); }
// 3 percent is assumed for a city whose bonus is not told.
int32_t ClubWarApp::BonusOf(int32_t city) { return At(&NWarView::cityBonus, city, 3); }
// What the city adds for the player's club. A city it already holds counts in full; another one
// only fills the room left under MostBonus. Were that limit 20 and the present bonus 18, a city
// worth 5 would give 2. Without a war view the plain bonus is returned.
int32_t ClubWarApp::GainOf(int32_t city) {
    const auto* war = WarNews::View();
    const auto* holder = war ? HolderOf(*war, city) : nullptr;
    if (!war || (holder && holder->club == MyClub())) return BonusOf(city);
    return std::min(BonusOf(city), War::MostBonus - war->bonus);
}
int64_t ClubWarApp::EachOf(int32_t city) { return At<int64_t>(&NWarView::cityEach, city, 0); }
int64_t ClubWarApp::ClubPrizeOf(int32_t city) { return At<int64_t>(&NWarView::cityClubPrize, city, 0); }
int64_t ClubWarApp::ClubXpOf(int32_t city) { return At<int64_t>(&NWarView::cityClubXp, city, 0); }
int64_t ClubWarApp::RewardOf(int32_t city) { return At<int64_t>(&NWarView::cityReward, city, 0); }
// 0 or less means the server has not told it; the game's own table answers then. TasksOf does the
// same.
int64_t ClubWarApp::PopOf(int32_t city) {
    const int64_t told = At<int64_t>(&NWarView::cityPop, city, 0);
    return told > 0 ? told : War::PopOf(city);
}
int32_t ClubWarApp::TasksOf(int32_t city) {
    const int32_t told = At(&NWarView::cityTasks, city, 0);
    return told > 0 ? told : War::TasksOf(city);
}

// Cities numbered from this count upward can't be fought for yet. The smaller number wins so that
// each city below it also exists in Regions: 60 told with 50 known gives 50.
int32_t ClubWarApp::WarCities() {
    constexpr size_t first = 44;  // of a server that does not say
    const auto* war = WarNews::View();
    const size_t told = war && !war->cityTier.empty() ? war->cityTier.size() : first;
    return static_cast<int32_t>(std::min(told, Data::Regions().size()));
}

Color ClubWarApp::TierColor(int32_t city) {
    // The keys are compared letter by letter with the tier's name, so they must match the told
    // words exactly. An unknown or empty name gets red.
    static const std::pair<std::string_view, Color> colors[] = {{"Столица", Gold},
                                                                {"Северная столица", U::Hex("#E5E7EB")},
                                                                {"Город-миллионник", Ember},
                                                                {"Малый город", U::Hex("#9CA3AF")}};
    for (auto& [tier, color] : colors)
        if (tier == TierName(city)) return color;
    return Signal::Red;
}

// Null means a free city. The pointer leads into war.cities, so it must not be kept longer than
// that view; the same goes for DeclaredOn and the queue.
const NWarCity* ClubWarApp::HolderOf(const NWarView& war, int32_t city) {
    const auto found = std::ranges::find(war.cities, city, &NWarCity::city);
    return found == war.cities.end() ? nullptr : &*found;
}
const NWarQueue* ClubWarApp::DeclaredOn(const NWarView& war, int32_t city) {
    const auto found = std::ranges::find(war.queue, city, &NWarQueue::city);
    return found == war.queue.end() ? nullptr : &*found;
}

void ClubWarApp::ToBattle() {
    // Goes through a copy of the list, since closing a sheet may change the list of open ones
    // during the loop.
    for (auto& sheet : std::vector(Phone::I->OpenSheets())) sheet->Close();
    WarMap::CloseFullMap();
    const auto* war = WarNews::View();
    // The end is checked as well, for a finished war can still be the one in view. Without a
    // running fight the way leads to the maps, and AwaitBattle takes over.
    const bool fight = war && Fight(*war) && NetUi::Now() < war->end;
    Phone::I->OpenApp(AppId::ClubWar, fight ? BattleTab : MapsTab);
    if (!fight) AwaitBattle();
}

// The sheet -------------------------------------------------------------------------------------------------

namespace {

// Null stands for a free city and returns early; everything after that may use the holder.
void HolderCard(Ui& ui, const NWarCity* holder) {
    auto card = App::Panel(ui.Root, 120, "City", true);
    auto texts = [&](const std::string& title, const std::string& text) {
        U::TopStrip(App::Fit(card, title, 12, 17, White, U::Wt::Bold, Align::LowerLeft), 22, 36, 106, 14);
        U::TopStrip(App::Fit(card, text, 10, 12, App::Dim, U::Wt::Regular, Align::UpperLeft), 62, 40, 106,
                    14);
    };
    if (!holder) {
        U::Place(App::IconCircle(card, Ic::Pin, U::Hex("#4B5563"), 60), 0, 0.5f, 24, 0, 60, 60);
        return texts("Свободный город", "Никто не держит — победитель любой битвы за него заберёт его себе.");
    }
    const Color color = App::Col(holder->color);
    auto frame = App::GradientBox(card, Lerp(color, White, 0.4f), Lerp(color, Black, 0.45f), 22, 0, "Frame");
    U::Place(frame, 0, 0.5f, 16, 0, 76, 76);
    // Logo takes a side of a war, so a makeshift one carries the three fields the holder has to
    // offer; the rest keep their defaults.
    NWarSide side;
    side.club = holder->club;
    side.tag = holder->tag;
    side.logo = holder->logo;
    U::Place(App::Logo(frame, side, 68, color), 0.5f, 0.5f, 0, 0, 68, 68);
    auto since = "держит город с " + QelUi::MskAt(holder->since, "dd.MM HH:mm");
    // Successful defences are named only if there were any: 2 adds "отбился 2 раза".
    if (holder->held > 0)
        since += " · отбился " + std::to_string(holder->held) + " " +
                 Fmt::Plural(holder->held, "раз", "раза", "раз");
    texts(App::Called(holder->tag, holder->name), since);
}

void WorthCard(Ui& ui, int32_t city) {
    // No card without a prize for each fighter, which also covers a city the server tells nothing
    // about.
    if (App::EachOf(city) < 1) return;
    auto card = App::Panel(ui.Root, 112, "Worth");
    const Color tier = App::TierColor(city);
    auto pill = U::Place(U::Img(card, tier.WithAlpha(0.16f), 11, "Tier"), 0, 1, 14, -16, 150, 22);
    Ui::Border(pill, 11, 0.2f);
    U::Stretch(
        App::Fit(pill, Strings::Upper(App::TierName(city)), 7, 10, tier, U::Wt::Bold, Align::MiddleCenter), 8,
        0, 8, 0);
    // GainOf and not BonusOf: the number shown is what the player's club would really gain under
    // the limit.
    auto bonus = U::TxtW(card, "+" + std::to_string(App::GainOf(city)) + "%", 22, App::Gold,
                         Align::MiddleRight, U::Wt::Bold);
    U::TopStrip(bonus, 10, 28, 180, 14);
    U::TopStrip(U::TxtW(card, "к доходу участников", 10, App::Dim, Align::MiddleRight, U::Wt::Regular), 38,
                14, 180, 14);
    const auto prize = "Победителю: общак +" + Fmt::Short(App::ClubPrizeOf(city)) + " и +" +
                       Fmt::Num(App::ClubXpOf(city)) + " опыта, каждому бойцу +" +
                       Fmt::Short(App::EachOf(city)) + " (лучшему ×1,2). Удержание — половина.";
    U::BottomStrip(App::Fit(card, prize, 9, 12, White, U::Wt::Regular), 10, 44, 14, 14);
}

// The free city has to be dealt with first, as the later branches read the holder. Ready tasks are
// asked for only when the city belongs to the player's club.
std::string WhoWorksHere(int32_t city, const NWarCity* holder) {
    if (!holder)
        return "Город свободный: клуб, который его возьмёт, получит здесь задания для своих участников.";
    if (holder->club != App::MyClub())
        return "Здесь работают участники [" + App::Esc(holder->tag) +
               "]. Отбейте город — задания станут вашими.";
    const int32_t ready = ClubTerritory::ReadyIn(city);
    return ready < 1 ? "Задания этого города — для участников вашего клуба."
                     : "Свободно " + Tasks(ready) + " — участники вашего клуба могут работать здесь.";
}

void TerritoryPart(Ui& ui, int32_t city, const NWarCity* holder) {
    auto card = App::Panel(ui.Root, -1, "Territory");
    U::VL(card, 6, 14, 14, 12, 12);
    Ui list = ui.In(card);
    list.KV("Население", War::PopText(App::PopOf(city)), {}, 13);
    list.KV("Задания для клуба", Tasks(App::TasksOf(city)) + " · каждое раз в 24 ч", {}, 13);
    // Population and tasks have a table to fall back on, but the reward has none, so its row is
    // left out when it is not told.
    if (const int64_t reward = App::RewardOf(city); reward > 0)
        list.KV("Награда за задание", "до " + Fmt::Short(reward), App::Gold, 13);
    list.W(WhoWorksHere(city, holder), 11, U::Wt::Regular, App::Dim);
}

void BattleHere(Ui& ui, const NWarView& war) {
    auto card = App::Panel(ui.Root, 56, "Battle");
    const auto text =
        "🔥 Сейчас здесь битва: [" + App::Esc(war.a.tag) + "] против [" + App::Esc(war.b.tag) + "]";
    U::Stretch(App::Fit(card, text, 10, 13, White, U::Wt::Bold, Align::MiddleCenter), 12, 6, 12, 6);
}

// At the tap the war may be another than when the sheet was built.
void Attack(int32_t city) {
    const auto* war = WarNews::View();
    // Asked again because the button's state dates from the building of the sheet. If declaring is
    // no longer possible, the toast gives the present reason.
    if (war && war->canDeclare) return App::DeclareConfirm(city);
    Phone::I->Toast(war ? App::WhyNot(*war) : "", true);
}

// The order decides which message wins: a city not open yet, then a war already declared, then
// silence for one's own city or when no price is told. Only after these comes the button; if
// declaring is barred it stays visible but disabled, with the reason as its label.
void MainAction(Ui& ui, const NWarView& war, int32_t city, bool own) {
    if (city >= App::WarCities())
        return void(ui.Sub("Этот город откроется для битв клубов, когда все игроки обновят игру."));
    if (App::DeclaredOn(war, city)) return void(ui.Sub("За этот город уже объявлена война."));
    if (own || war.declarePrice < 1) return;
    const auto label = war.canDeclare ? "Объявить войну · " + Fmt::Short(war.declarePrice) : App::WhyNot(war);
    ui.Button(label, [city] { Attack(city); }, Btn::Danger,
              {.icon = Ic::Flag, .enabled = war.canDeclare, .textSize = 14});
}

}  // namespace

// Without a war view no sheet opens at all. The builder keeps only the city's number and asks for
// the view again, as it may have changed or gone by the time the content is built.
void ClubWarApp::CitySheet(int32_t city) {
    if (!WarNews::View()) return;
    Phone::I->Sheet(
        CityName(city),
        [city](Ui& ui) {
            const auto* war = WarNews::View();
            if (!war) return;
            const auto* holder = HolderOf(*war, city);
            const bool battle = FoughtNow(*war, city);
            const bool own = holder && holder->club == MyClub();
            HolderCard(ui, holder);
            WorthCard(ui, city);
            TerritoryPart(ui, city, holder);
            if (battle) BattleHere(ui, *war);
            // The holder's own button appears with or without a battle, while the battle's button
            // below takes the place of MainAction: no war can be declared from here during a fight
            // for this city.
            if (own)
                ui.Button("Задания города", [city] { ClubTerritory::Sheet(city); }, Btn::Success,
                          {.icon = Ic::Flag, .h = 48});
            if (battle)
                return void(
                    ui.Button("Смотреть битву", ToBattle, Btn::Danger, {.icon = Ic::Fire, .textSize = 15}));
            MainAction(ui, *war, city, own);
        },
        &th);
}
