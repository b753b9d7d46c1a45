// The businesses that clubs buy from their treasury: what there is, what it costs, earns and gives to
// members.
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "server/Clubs/Clubs.h"

namespace Server {
namespace {

// What a business gives to every member, so much with each of its levels. "{0}" in the text is how much.
struct Perk {
    // Where PerksOfBusinesses adds the perk; null for a business that brings nothing but income.
    int32_t NClubPerks::* field;
    int32_t each;
    const char* text;
};
constexpr Perk only = {nullptr, 0, "Доход в общак"};  // the phones know these words
constexpr Perk garage = {&NClubPerks::slots, 1, "Гараж: +{0}"};
constexpr Perk repairs = {&NClubPerks::sto, 2, "СТО: −{0}%"};
constexpr Perk taxi = {&NClubPerks::taxi, 2, "Такси: +{0}%"};
constexpr Perk jobs = {&NClubPerks::job, 2, "Подработка: +{0}%"};
constexpr Perk experience = {&NClubPerks::xp, 2, "Опыт: +{0}%"};

// Levels don't change these numbers: income and perk are multiplied by the level, and upgrades are
// priced by UpgradeCost.
struct Business {
    const char *name, *about;
    int32_t needLevel;     // of the club
    int64_t cost, income;  // a game day's at level 1: it pays back within 7 to 11 days of real time
    Perk perk;
};
// A business's place is its type, by which the phones choose its icon.
constexpr Business businesses[] = {
    {"Автомойка", "Три поста у оживлённой трассы", 1, 12'000'000, 6'000, only},
    {"Охраняемая стоянка", "Место для машин участников", 2, 20'000'000, 8'000, garage},
    {"СТО", "Подъёмники и мастера клуба: своим дешевле", 3, 30'000'000, 12'000, repairs},
    {"Служба эвакуации", "Эвакуаторы дежурят круглые сутки", 4, 40'000'000, 20'000, only},
    {"Детейлинг-студия", "Полировка, керамика и химчистка", 5, 55'000'000, 27'000, only},
    {"Магазин автозапчастей", "Склад запчастей и доставка по городу", 6, 75'000'000, 37'000, only},
    {"Таксопарк", "Свой диспетчер: участникам — лучшие заказы", 8, 100'000'000, 38'000, taxi},
    {"Автосалон", "Витрина и крытый зал, где стоят и машины участников", 10, 150'000'000, 55'000, garage},
    {"Контейнерный терминал", "Площадка в порту и таможенный склад", 12, 200'000'000, 95'000, only},
    {"Кадровое агентство", "Находит участникам смены подороже", 14, 240'000'000, 80'000, jobs},
    {"Автоломбард", "Деньги под залог машины за час", 16, 320'000'000, 150'000, only},
    {"Учебный центр", "Курсы для вендароов: опыт копится быстрее", 18, 380'000'000, 125'000, experience},
    {"Гоночная трасса", "Трек-дни, заезды и билеты на трибуны", 21, 500'000'000, 165'000, experience},
    {"Автозавод", "Сборочный цех под маркой клуба", 25, 1'000'000'000, 450'000, only},
};
constexpr int32_t MaxLevel = 5;

// The price of the step up from "level": the purchase price and a fifth of it more for each level
// already there. The first business costs 12,000,000, so going from 1 to 2 costs 14,400,000 and
// from 4 to 5 costs 21,600,000. Dividing first loses nothing while all costs are multiples of ten.
int64_t UpgradeCost(const Business& business, int32_t level) { return business.cost / 10 * (10 + 2 * level); }

// Shows the total, not the step: taxi at level 3 gives 2 * 3, "Такси: +6%".
std::string PerkText(const Perk& perk, int32_t level) {
    return Engine::Strings::Format(perk.text, {std::to_string(perk.each * level)});
}

struct Owned {
    int32_t level = 0;  // 0: the club has none
    // Both are written at the end of game days (ClubDays.cpp): earned is a running total, and
    // until idleUntil the business brings no income.
    int64_t earned = 0, idleUntil = 0;
};
// Without a row the numbers read as 0, and so level 0 stands for a business the club doesn't have.
Owned Find(Call& call, int64_t club, int32_t type) {
    auto row =
        call.db.Find("SELECT level, earned, idleUntil FROM club_biz WHERE club = ? AND type = ?", club, type);
    return {static_cast<int32_t>(row.Number(0)), row.Number(1), row.Number(2)};
}

// The type is used as an index unchecked here and in Upgrade; Trade has checked its range before.
void Buy(Call& call, const Club& club, int32_t type) {
    const auto& business = businesses[type];
    if (Find(call, club.id, type).level) throw Refuse("У клуба уже есть этот бизнес");
    if (club.level < business.needLevel)
        throw Refuse("Нужен " + std::to_string(business.needLevel) + " уровень клуба");
    // Throws when the treasury is too small, so it comes before the business is written down.
    ChangeTreasury(call, club.id, -business.cost);
    call.db.Run("INSERT INTO club_biz(club, type, level) VALUES(?, ?, 1)", club.id, type);
    LogOfClub(call, club.id, "biz",
              "Куплен бизнес «" + std::string(business.name) + "»: " + Fmt::Rub(business.cost));
}

void Upgrade(Call& call, const Club& club, int32_t type, int64_t costRead) {
    const auto& business = businesses[type];
    const int32_t level = Find(call, club.id, type).level;
    if (!level) throw Refuse("У клуба нет этого бизнеса");
    if (level >= MaxLevel) throw Refuse("Это уже высший уровень");
    const int64_t cost = UpgradeCost(business, level);
    // The price rises with each level. If two members see 14,400,000 and both press, the first
    // brings the business to level 2, where the next step costs 16,800,000; the second must not
    // pay that unasked.
    NeedSameCost(cost, costRead);
    ChangeTreasury(call, club.id, -cost);
    call.db.Run("UPDATE club_biz SET level = level + 1 WHERE club = ? AND type = ?", club.id, type);
    // "level" was read before the UPDATE, hence the + 1 for the new one.
    LogOfClub(call, club.id, "biz",
              "«" + std::string(business.name) + "» — " + std::to_string(level + 1) +
                  " уровень: " + Fmt::Rub(cost));
}

void Trade(Call& call, const NBizReq& request, NClubsRes& reply) {
    const auto club = OwnClub(call, ClubRank::Vice);
    // The number comes from the phone and becomes an index into businesses, so both ends are
    // checked before anything else uses it.
    if (request.type < 0 || request.type >= std::ssize(businesses)) throw Refuse("Такого бизнеса нет");
    if (request.action == "buy")
        Buy(call, club, request.type);
    else if (request.action == "upgrade")
        Upgrade(call, club, request.type, request.cost);
    else
        throw Refuse("Неизвестное действие");
    // Read anew, because "club" still holds the treasury from before the payment.
    ShowClub(call, FindClub(call, club.id), reply);
}

}  // namespace

std::string BusinessName(int32_t type) { return businesses[type].name; }
// Grows evenly: 6,000 at level 1 is 30,000 at level 5. The type must be a valid index, as those in
// club_biz are, having passed through Trade.
int64_t BusinessIncome(int32_t type, int32_t level) { return businesses[type].income * level; }

// Lists every business, owned or not, in the order of their types.
void FillBusinesses(Call& call, const Club& club, NClub& shown) {
    for (int32_t type = 0; type < std::ssize(businesses); type++) {
        const auto& business = businesses[type];
        const auto owned = Find(call, club.id, type);
        const int32_t level = std::max(1, owned.level);  // what one gets is shown before one has it
        // For a business not yet owned, income and perk are those of level 1, and upgradeCost is
        // that of the step from 1 to 2, while "level" itself stays 0. At the highest level
        // upgradeCost is 0.
        shown.biz.push_back({.type = type,
                             .level = owned.level,
                             .maxLevel = MaxLevel,
                             .needLevel = business.needLevel,
                             .name = business.name,
                             .desc = business.about,
                             .perk = PerkText(business.perk, level),
                             .income = BusinessIncome(type, level),
                             .upgradeCost = owned.level < MaxLevel ? UpgradeCost(business, level) : 0,
                             .earned = owned.earned,
                             .idleUntil = owned.idleUntil,
                             .cost = business.cost,
                             .owned = owned.level > 0});
    }
}

NClubPerks PerksOfBusinesses(Call& call, int64_t club) {
    NClubPerks perks;
    // Added up, not set, since two businesses can give the same perk: the guarded parking at level
    // 3 and the car showroom at level 2 make 5 slots together. idleUntil is not asked for, so a
    // breakdown stops the income but not the perk.
    for (auto row = call.db.Find("SELECT type, level FROM club_biz WHERE club = ?", club); row; row.Next())
        if (const auto& perk = businesses[row.Number(0)].perk; perk.field)
            perks.*perk.field += perk.each * static_cast<int32_t>(row.Number(1));
    return perks;
}

// Buying and upgrading share one route; Trade tells them apart by "action".
void AddClubBusinessRoutes(Routes& routes) { routes.Post<NBizReq, NClubsRes>("/api/club/biz", Trade); }

}  // namespace Server
