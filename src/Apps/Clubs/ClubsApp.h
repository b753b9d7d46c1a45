// ClubsApp: the players' clubs, and the rankings of all players. What happens in a club is decided by the
// server; the app asks it and shows what it answers.
//
// A page is a static build function, a sheet a static function that opens it; a file a theme in Apps/Clubs/.
#pragma once
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Net/Wire/WireClubs.h"
#include "UI/AppBase.h"
#include "UI/Online/Answer.h"

class ClubsApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Clubs; }
    std::string Subtitle() const override { return "Топы и клубы вендароов"; }
    std::vector<std::string> Tabs() const override { return {"Топ", "Клубы", "Мой клуб"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Trophy, Ic::Users, Ic::Shield}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;
    bool FromServer() const override { return true; }

    static const ::Theme th;
    static constexpr Color Gold = U::Hex("#E8C766");
    static constexpr std::array<std::string_view, 3> JoinNames{"Свободный вход", "По заявке", "Закрыт"};
    static constexpr std::array<std::string_view, 9> ClubColors{
        "#D4A017", "#EF4444", "#F97316", "#22C55E", "#14B8A6", "#3B82F6", "#8B5CF6", "#EC4899", "#94A3B8"};
    struct Milestone {
        int32_t level;
        std::string_view text;
    };
    static const std::array<Milestone, 10> LevelPerks;  // what opens with a club's level
    enum JoinMode : int32_t { Free, ByRequest, Closed };

    static void Install();  // hears when a club has taken the player in

    static Answer<NClubsRes> clubs;                  // all, and what the player has to do with them
    static void LoadClubs();                         // at once: something has changed
    static std::shared_ptr<NClub> Mine();            // the player's own; none: he is in no club
    static bool Requested(const std::string& club);  // he has asked to join it
    static void OpenClub(const std::string& club);   // its page, from anywhere
    static void Reload();                            // builds the app again, when it is the open one
    // The outcome of an action: the refusal, or the club as it is now and `ok`.
    static void Done(const Net::Reply<NClubsRes>& reply, const std::string& ok);

    // Pages of all clubs
    static void Tops(Ui& ui);
    static void Rating(Ui& ui);
    static void ClubPage(Ui& ui, const std::string& club);
    static void JoinBlock(Ui& ui, const NClub& club);
    static void JoinFromAd(const std::string& club, const std::string& name, int32_t mode);
    static void Requests(Ui& ui, const NClub& club);

    // Founding and changing
    static void CreateSheet();
    static void EditSheet(const NClub& club);
    static Color ClubColor(const NClub* club);
    static void Logo(const Ui& ui, const NClub& club, float size);

    // The own club
    static void MyClub(Ui& ui);
    static void Header(Ui& ui, const NClub& club);
    static void PerksCard(Ui& ui, const NClub& club);
    static void Tasks(Ui& ui, const NClub& club);  // the player's own, of the day, of the week
    static void Journal(Ui& ui, const NClub& club);
    static void Treasury(Ui& ui, const NClub& club);
    static void DepositSheet(const NClub& club);
    static void Businesses(Ui& ui, const NClub& club);
    static void Roster(Ui& ui, const NClub& club);

    // Words and icons that several pages use
    static void Sec(Ui& ui, const std::string& title, const std::string& link = "", Action action = {});
    static Ic LogIcon(const std::string& kind);
    static Ic BizIcon(int32_t type);
    static std::string RankRights(int32_t rank);
};
