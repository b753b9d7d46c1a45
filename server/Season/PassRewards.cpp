// The rewards of the pass. Limited cars stand where the game's own stories of them say; what lies between is
// money, experience, days of VIP status and ordinary cars.
#include <algorithm>
#include <array>
#include <cmath>

#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "server/Season/Pass.h"

namespace Server {
namespace {

// A recipe that Made turns into rewards. Entries belong together by index: carLevels with
// carPrices, vipLevels with vipDays. A level listed here must not be one of a limited car, which
// is tried first and would hide it.
struct Line {
    std::array<const char*, 4> limited;           // models, at levels 25, 50, 75 and 100
    std::array<int32_t, 4> carLevels, vipLevels;  // of ordinary cars, and of VIP days
    std::array<int64_t, 4> carPrices;
    std::array<int32_t, 4> vipDays;
    // Amounts grow evenly from level 0, so level 1 already has one step: 15'000 + 3'500 = 18'500
    // on the free line.
    int64_t firstMoney, moreMoney;  // with each level
    int64_t firstXp, moreXp;
    // A shorter list would still compile and be filled up with null pointers, so the size has to
    // match the names given.
    std::array<const char*, 40> gifts;    // how money is called, in turn
    std::array<const char*, 12> lessons;  // and experience
};

// The values go by position, in the order of Line's fields, so moving a field there means moving
// its value in both lines.
const Line Free = {
    {"ВАЗ-2110 Winter Edition", "Вездеход «Хищник»", "BMW M8 Winter Edition", "Jaguar E-Type"},
    {15, 35, 65, 85},
    {10, 40, 60, 90},
    {350'000, 800'000, 1'800'000, 3'500'000},
    {1, 1, 1, 2},
    15'000,
    3'500,
    40,
    4,
    {"Мандарины в дорогу",
     "Премия под ёлку",
     "Мешок подарков",
     "Конверт от Деда Мороза",
     "Ёлочный базар",
     "Первый снег",
     "Шапка серебра",
     "Новогодний аванс",
     "Выручка с катка",
     "Тринадцатая зарплата",
     "Гирлянда монет",
     "Подарок под капотом",
     "Салют над гаражом",
     "Ледяная касса",
     "Снежный клад",
     "Валенки с секретом",
     "Сани с товаром",
     "Каникулярные",
     "Хрустальная копилка",
     "Рукавица с мелочью",
     "Премия за гололёд",
     "Хлопушка с купюрами",
     "Зимний фонд",
     "Ёлка в салоне",
     "Кошелёк Снегурочки",
     "Тёплый гараж",
     "Морозный процент",
     "Выигрыш в лотерею",
     "Снеговик-банкир",
     "Полный багажник",
     "Ночная смена 31-го",
     "Бенгальские огни",
     "Пирог с сюрпризом",
     "Сугроб наличных",
     "Коляда",
     "Рождественский бонус",
     "Старый Новый год",
     "Печать на сургуче",
     "Северный перевод",
     "Звезда с ёлки"},
    {"Зимняя подготовка", "Урок заноса", "Школа гололёда", "Ночной маршрут", "Советы механика", "Колея опыта",
     "Мастер шиповки", "Дорога в метель", "Книга мастера", "Тайна торгов", "Чутьё на сделки",
     "Зимний экзамен"},
};

// The levels are those of Free, so both lines have the same kind of reward at each level and
// differ in cars, amounts and names.
const Line Vip = {
    {"Jeep Wrangler IV", "Вездеход «Шаман»", "Maserati MC20", "Ferrari 250 GT"},
    {15, 35, 65, 85},
    {10, 40, 60, 90},
    {900'000, 2'200'000, 4'500'000, 9'000'000},
    {2, 3, 3, 5},
    50'000,
    10'000,
    80,
    8,
    {"Золотой мандарин",
     "Бархатный мешок",
     "Ларец под ёлкой",
     "Золотая рукавица",
     "Янтарный конверт",
     "Чек от Деда Мороза",
     "Премия совета директоров",
     "Парчовый кошелёк",
     "Золото каминной полки",
     "Шампанское и бонус",
     "Сейф со снежинкой",
     "Ключ от хранилища",
     "Ложа на балу",
     "Императорская ёлка",
     "Золотая гирлянда",
     "Тройка с приданым",
     "Фамильное серебро",
     "Вексель с вензелем",
     "Соболья премия",
     "Зимний дворец",
     "Северное сияние",
     "Золотая хлопушка",
     "Полночный приём",
     "Корона из инея",
     "Икра и дивиденды",
     "Малахитовая шкатулка",
     "Царский аванс",
     "Бриллиантовый лёд",
     "Маскарад миллионов",
     "Резная карета",
     "Люкс на каникулы",
     "Рубиновый шар",
     "Золотые сани",
     "Балет на льду",
     "Приз хозяина зимы",
     "Сапфировый снег",
     "Тайник под паркетом",
     "Лондонский перевод",
     "Алмазная метель",
     "Золотая звезда"},
    {"Мастер-класс чемпиона", "Закрытый трек", "Урок легенды", "Ночь на автодроме", "Секрет аукциониста",
     "Золотой наставник", "Ледовая гонка", "Клуб инженеров", "Архив мастера", "Практика в боксах",
     "Школа переговоров", "Диплом с отличием"},
};

constexpr std::array<const char*, 4> Classes{"Эконом", "Комфорт", "Бизнес", "Премиум"};

// The result is the car's index in Data::Cars. A name that is not there would give the index just
// past the end, so the limited models must be spelled exactly as in the table.
int32_t ModelNamed(std::string_view name) {
    const auto car = std::ranges::find(Data::Cars(), name, &CarModel::name);
    return static_cast<int32_t>(car - Data::Cars().begin());
}

// Nobody sees it in a showroom for another price: it is the model's own, as new as there is.
int32_t ModelFor(int64_t price) {
    // The distance of a car's p1 from the wanted price. Cars that do not qualify get the largest
    // number there is, so they lose to any that does. For 350'000, cars at 340'000 and 365'000 are
    // 10'000 and 15'000 away, and the first is taken.
    const auto far = [&](const CarModel& car) {
        const bool ordinary = car.kind == CarModel::Ordinary && car.excl == 0 && !car.custom && !car.Moto();
        return ordinary && car.spawn > 0 ? std::abs(car.p1 - price) : INT64_MAX;
    };
    // Of cars equally near, the first in the table wins, so the table's order can change a reward.
    const auto car = std::ranges::min_element(Data::Cars(), {}, far);
    return static_cast<int32_t>(car - Data::Cars().begin());
}

// Setting m is what makes Delivery hand over a car; a holds its price and is not paid as money.
// The colour of an ordinary car follows from its level: 15 gives 3, 85 gives 1.
NBpRew Car(int32_t model, bool limited, int32_t level) {
    const auto& car = Data::Cars()[static_cast<size_t>(model)];
    const std::string what = Classes[static_cast<size_t>(std::clamp(car.cls, 0, 3))];
    return {.t = limited ? "car" : "rcar",
            .title = car.name,
            .sub = limited ? "Лимитированная серия" : what + " · " + std::to_string(car.y1) + " год",
            .a = car.PriceFor(car.y1),
            .m = model,
            .c = limited ? 0 : level % 6,
            .y = car.y1};
}

// Which of the four places of a list a level has; 4 = none
template <class List>
size_t PlaceOf(const List& levels, int32_t level) {
    return static_cast<size_t>(std::ranges::find(levels, level) - levels.begin());
}

// The first rule that fits decides: limited car, ordinary car, VIP days, experience, and money for
// what is left. The two counters belong to the caller and move only when a name is used, so names
// follow one another across the levels between.
NBpRew Made(const Line& line, int32_t level, size_t& gifts, size_t& lessons) {
    constexpr int32_t quarter = NBpRes::EachCar, lessonEvery = 5;
    // Level 50 gives 50 / 25 - 1 = 1, the second model.
    if (level % quarter == 0)
        return Car(ModelNamed(line.limited[static_cast<size_t>(level / quarter - 1)]), true, level);
    if (const auto i = PlaceOf(line.carLevels, level); i < line.carLevels.size())
        return Car(ModelFor(line.carPrices[i]), false, level);
    if (const auto i = PlaceOf(line.vipLevels, level); i < line.vipLevels.size()) {
        const auto days =
            std::to_string(line.vipDays[i]) + " " + Fmt::Plural(line.vipDays[i], "день", "дня", "дней");
        return {.t = "vip", .title = "VIP-статус", .sub = "+" + days, .a = line.vipDays[i]};
    }
    // These are levels 3, 8, 13 and so on. Cars and VIP days stand on multiples of 5, so they
    // never displace a lesson. The 12 names run out at level 58, and level 63 begins them again.
    if (level % lessonEvery == 3) {
        const int64_t xp = line.firstXp + line.moreXp * level;
        return {.t = "xp",
                .title = line.lessons[lessons++ % line.lessons.size()],
                .sub = "+" + Fmt::Num(xp) + " опыта",
                .a = xp};
    }
    // The 40 names last for 40 money levels, not 40 levels of the pass: the first one returns at
    // level 59.
    const int64_t money = line.firstMoney + line.moreMoney * level;
    return {.t = "money",
            .title = line.gifts[gifts++ % line.gifts.size()],
            .sub = "+" + Fmt::Rub(money),
            .a = money};
}

// Levels must be made in rising order, both for the counters and because Claim finds level n at
// index n - 1.
std::vector<NBpRew> MadeLine(const Line& line) {
    std::vector<NBpRew> rewards;
    size_t gifts = 0, lessons = 0;
    for (int32_t level = 1; level <= PassLevels; level++)
        rewards.push_back(Made(line, level, gifts, lessons));
    return rewards;
}

}  // namespace

const std::vector<NBpRew>& PassRewards(bool vip) {
    // Both lines are built from Data::Cars at the first call and never again. Callers may keep
    // references and pointers into them, as Delivery does.
    static const auto free = MadeLine(Free), gold = MadeLine(Vip);
    return vip ? gold : free;
}

}  // namespace Server
