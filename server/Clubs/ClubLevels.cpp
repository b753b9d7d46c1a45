// Levels of clubs: what a club needs for each, and what each gives to its members.
#include <algorithm>

#include "server/Clubs/Clubs.h"

namespace Server {
namespace {

constexpr int64_t XpStep = 200;            // each level takes so much more experience than the one before it
constexpr int64_t PriceStep = 25'000'000;  // and so much more money
constexpr int32_t FirstPlaces = 10, MorePlaces = 2;  // for members

// A perk opens at its level with 1% and grows by 1% with each level after it.
struct Perk {
    int32_t NClubPerks::* field;
    int32_t opensAt;
};
constexpr Perk perks[] = {
    {&NClubPerks::xp, 2}, {&NClubPerks::sto, 3}, {&NClubPerks::taxi, 5}, {&NClubPerks::job, 7}};
constexpr int32_t garagePlaceAt[] = {4, 10, 16, 22, 28};

int32_t LevelOf(int64_t xp) {
    int32_t level = 1;
    while (level < NClub::MaxLevel && xp >= ClubXpOf(level + 1)) level++;
    return level;
}

}  // namespace

int64_t ClubXpOf(int32_t level) {  // 0, 200, 600, 1200 …
    return XpStep * level * (level - 1) / 2;
}

int32_t ClubPlaces(int32_t level) { return FirstPlaces + MorePlaces * (level - 1); }

int64_t ClubLevelPrice(int32_t level) { return level < NClub::MaxLevel ? PriceStep * level : 0; }

NClubPerks PerksOfLevel(int32_t level) {
    NClubPerks given;
    for (auto& perk : perks) given.*perk.field = std::max(0, level - perk.opensAt + 1);
    given.slots =
        static_cast<int32_t>(std::ranges::count_if(garagePlaceAt, [=](int32_t at) { return at <= level; }));
    return given;
}

void AddClubXp(Call& call, int64_t id, int64_t xp) {
    call.db.Run("UPDATE clubs SET xp = xp + ? WHERE id = ?", xp, id);
    const Club club = FindClub(call, id);
    const int32_t level = LevelOf(club.xp);
    if (level <= club.level) return;
    call.db.Run("UPDATE clubs SET level = ? WHERE id = ?", level, id);
    const auto text = "Клуб достиг " + std::to_string(level) + " уровня";
    LogOfClub(call, id, "event", text);
    NoteToRanks(call, id, ClubRank::Newcomer, "[" + club.tag + "] " + club.name, text);
}

}  // namespace Server
