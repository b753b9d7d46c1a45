// Who holds which city.
#include <algorithm>

#include "Game/Tables/Data.h"
#include "server/War/War.h"

namespace Server {

std::string CityName(int32_t city) { return Data::At(Data::Regions(), city).city; }

void NeedCity(int32_t city) {
    if (city < 0 || city >= War::Cities) throw Refuse("Такого города нет");
}

// A free city has no row, and callers take the 0 that comes back then for nobody.
int64_t HolderOf(Call& call, int32_t city) {
    return call.db.Find("SELECT club FROM war_cities WHERE city = ?", city).Number(0);
}

// Replaces the whole row instead of updating it. The count in held is not carried over from the
// former holder, and since starts at this moment. For a holder that has won again, HoldCity is the
// one to call: it leaves since alone.
void TakeCity(Call& call, int32_t city, int64_t club) {
    call.db.Run("INSERT OR REPLACE INTO war_cities(city, club, since) VALUES(?, ?, ?)", city, club, call.now);
}

void HoldCity(Call& call, int32_t city) {
    call.db.Run("UPDATE war_cities SET held = held + 1 WHERE city = ?", city);
}

std::vector<int32_t> CitiesOf(Call& call, int64_t club) {
    std::vector<int32_t> cities;
    for (auto row = call.db.Find("SELECT city FROM war_cities WHERE club = ? ORDER BY city", club); row;
         row.Next())
        cities.push_back(static_cast<int32_t>(row.Number(0)));
    return cities;
}

// The cap applies to the sum, so a club may go on taking cities after its bonus has stopped
// growing.
int32_t WarBonus(Call& call, int64_t club) {
    int32_t bonus = 0;
    for (const int32_t city : CitiesOf(call, club)) bonus += War::TierOf(city).bonus;
    return std::min(bonus, War::MostBonus);
}

// The city held longest comes first. Cities taken in the same second are ordered by number, so the
// list keeps one order between calls.
void FillCities(Call& call, NWarView& view) {
    for (auto row = call.db.Find("SELECT city, club, since, held FROM war_cities ORDER BY since, city"); row;
         row.Next()) {
        const auto city = static_cast<int32_t>(row.Number(0));
        const Club club = FindClub(call, row.Number(1));
        view.cities.push_back({.city = city,
                               .club = std::to_string(club.id),
                               .name = club.name,
                               .tag = club.tag,
                               .color = club.color,
                               .logo = club.logo,
                               .since = row.Number(2),
                               .held = static_cast<int32_t>(row.Number(3)),
                               .bonus = War::TierOf(city).bonus});
    }
}

}  // namespace Server
