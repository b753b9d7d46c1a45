// ClubWarApp: "Война клубов". Clubs fight for the cities of the country; the server decides all of it, the
// app shows what it tells (Net/Trade/WarNews.h) and sends what the player does.
//
//     ClubWar/Battle.cpp       the tab of the battle:
//     ClubWar/Arena.h          the stage on which both clubs stand
//     ClubWar/BattleCards.cpp  the host, the log, the best fighters
//     ClubWar/Controls.cpp     what a fighter can do
//     ClubWar/WarVictory.h     what all see when it has ended
//     ClubWar/Between.cpp      what it shows between battles: the last result, the next one, the rules
//     ClubWar/MapTab.cpp       who holds which city
//     ClubWar/CitySheet.cpp    one city: who holds it, what it is worth
//     ClubWar/Declare.cpp      declaring a war
//     ClubWar/History.cpp      past battles
//     ClubWar/ClubTerritory.h  tasks in the cities of the player's club
//
// What people have written goes through Esc where it is shown.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Apps/ClubWar/WarMap/WarMapData.h"
#include "Net/Wire/WireWar.h"
#include "UI/AppBase.h"

class ClubWarApp : public AppBase {
  public:
    AppId Id() const override { return AppId::ClubWar; }
    std::string Subtitle() const override { return "Битвы за города · 14:00 · 18:00 · 20:00 МСК"; }
    std::vector<std::string> Tabs() const override { return {"Битва", "Карта", "История"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Fire, Ic::Pin, Ic::History}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;
    enum : int32_t { BattleTab, MapsTab, PastTab };

    static void Install();

    static const ::Theme th;
    static constexpr Color Red = U::Hex("#FF2D3D"), Ember = U::Hex("#FF6A2B"), Gold = U::Hex("#FFC93C"),
                           Blue = U::Hex("#3B82F6"), Panel1 = U::Hex("#18181D"), Panel2 = U::Hex("#0C0C0F"),
                           Dim = U::Hex("#8E8E96");

    // Tabs
    static void Battle(Ui& ui, const NWarView& war);
    static void MapTab(Ui& ui, const NWarView& war);
    static void HistoryTab(Ui& ui, const NWarView& war);

    // While one is announced or runs
    static void HostCard(Ui& ui);
    static void Spectator(Ui& ui, const NWarView& war);
    static void Controls(Ui& ui, const NWarView& war);
    static void Log(Ui& ui, const NWarView& war);
    static void Tops(Ui& ui, const NWarView& war);

    // Between battles
    static void Result(Ui& ui, const NWarView& war);
    static void NextCard(Ui& ui, const NWarView& war);
    static void Rules(Ui& ui);

    // Cities and declared wars
    static WarMapData MapData();  // of what is known now
    static void FollowMap();      // every map that is open, and what stands below it
    static void CitySheet(int32_t city);
    static void Declare(Ui& ui, const NWarView& war);  // the section; nothing when the server names no price
    static void DeclareConfirm(int32_t city);
    static std::string WhyNot(const NWarView& war);  // he cannot declare one now
    static void ToBattle();                          // from wherever he is; the map when there is none
    static void AwaitBattle();                       // shows it if the server knows of one

    // What the server tells of a city, or what is usual
    static std::string TierName(int32_t city);
    static Color TierColor(int32_t city);
    static int32_t BonusOf(int32_t city), TasksOf(int32_t city);
    static int32_t GainOf(int32_t city);  // what of its bonus the player's club can still have
    static int64_t EachOf(int32_t city), ClubPrizeOf(int32_t city), ClubXpOf(int32_t city),
        PopOf(int32_t city), RewardOf(int32_t city);
    static int32_t WarCities();  // so many of the first are open for war
    static const NWarCity* HolderOf(const NWarView& war, int32_t city);
    static const NWarQueue* DeclaredOn(const NWarView& war, int32_t city);
    static bool Fight(const NWarView& war) {  // one is announced or runs
        return war.phase == NWarView::Announced || war.phase == NWarView::Running;
    }
    static bool FoughtNow(const NWarView& war, int32_t city) { return Fight(war) && war.city == city; }
    static std::vector<std::vector<const NWarCity*>> ByClub(
        const NWarView& war);  // who holds most comes first

    // Words
    static std::string CityName(int32_t city);
    static std::string MyClub();  // its id, "" = none
    static std::string Esc(const std::string& typed);
    static std::string Called(const std::string& tag, const std::string& name) {
        return "[" + Esc(tag) + "] " + Esc(name);
    }
    static std::string NameOnly(const std::string& name);  // without a leading "[TAG] "
    static std::string Pts(int64_t points);
    static Color Col(const std::string& hex, Color other = Gold);
    static Color ColA(const NWarView& war) { return Col(war.a.color); }
    static Color ColB(const NWarView& war) { return ColB(war.a, war.b); }
    static Color ColB(const NWarSide& a, const NWarSide& b);  // another one when both have the same

    // Pieces
    static ObjectRef Panel(ObjectArg parent, float height, std::string_view name, bool accent = false);
    static void Head(Ui& ui, const std::string& title, const std::string& right = "", bool live = false);
    static ObjectRef Logo(ObjectArg parent, const NWarSide& side, float size, Color color);
    static ObjectRef IconCircle(ObjectArg parent, Ic icon, Color color, float size,
                                std::string_view name = "Ic");
    // A line that shrinks to its room
    static Ref<Engine::Text> Fit(ObjectArg parent, std::string_view text, int least, int most, Color color,
                                 U::Wt weight, Align align = Align::MiddleLeft);
    // A high dark card that cuts off what moves in it
    static ObjectRef StageCard(Ui& ui, float height, const char* top, const char* bottom, float border);
    static ObjectRef GradientBox(ObjectArg parent, Color top, Color bottom, float radius, float border,
                                 std::string_view name);
};
