/*
 * Holds the fixed table of the case's prizes and answers questions about it: which car a random
 * share draws, how rare a model is and what story its card tells. Models are numbered without gaps
 * from First to Last, so a model's row is found by subtraction, and TierOf is the range check that
 * StoryFor relies on before it does the same. Nothing here changes state or draws chance itself;
 * the caller brings the share.
 */
#include "Game/Cases/LootCase.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"

namespace LootCase {

// Rows must stay in model order, and their chances must add up to 1000 for Drawn. A row left out
// would still compile and leave an empty prize at the end. The table lives as long as the program,
// so references to its rows stay valid.
const std::array<Prize, Last - First + 1>& Table() {
    static constexpr std::array<Prize, Last - First + 1> prizes = {{
        {243, 0, 170, 8,
         "Та самая «бочка» из девяностых: квадратные фары, кольца на решётке и кузов, которому не страшны ни "
         "соль, ни годы. Таких в стране — единицы."},
        {244, 0, 160, 5,
         "«Пятёрка» E34 — машина, на которой в девяностые учились уважать BMW: круглые фары, рядная шестёрка "
         "и прямая посадка. Классика из кейса QEL 2026."},
        {245, 0, 150, 12,
         "Последняя Silvia и любимица дрифт-сцены: турбо-четвёрка, задний привод и характер, который просит "
         "пройти каждый поворот боком."},
        {246, 0, 140, 2,
         "«Волчок» — E500 W124, который собирали вместе с Porsche: V8 в скромном кузове, расширенные арки и "
         "слава самого быстрого «пятисотого» своей эпохи."},
        {247, 1, 70, 1,
         "Чёрный «Бумер» из фильма и из каждого двора начала нулевых: длинная база, мощный мотор и сирена в "
         "памяти целого поколения."},
        {248, 1, 65, 3,
         "«Кабан» — S600 W140, главный седан девяностых: V12, двойные стёкла и доводчики дверей. На таком "
         "ездили те, кому не задают вопросов."},
        {249, 1, 60, 11,
         "Квадратный, огромный и громкий: H2 — символ нулевых, когда больше значило лучше. Лимитированная "
         "серия QEL 2026."},
        {250, 1, 55, 4,
         "Японский среднемоторный суперкар, который доводил до совершенства знаменитый гонщик: алюминиевый "
         "кузов, V6 VTEC за спиной и управляемость, которой завидовали в Маранелло."},
        {251, 2, 28, 6,
         "Универсал, который обгоняет суперкары: 600 сил, полный привод quattro и место для всей семьи. "
         "Мечта каждого вендароа."},
        {252, 2, 25, 7,
         "Четырёхдверное купе AMG: битурбо V8, низкая крыша и звук, от которого оборачиваются. Эпическая "
         "находка кейса."},
        {253, 2, 22, 9,
         "Та самая F90 Competition: 625 сил, полный привод и сотня за 3,3 секунды. Её ждали — и она вышла "
         "лимитированной серией QEL 2026."},
        {254, 2, 20, 5,
         "Американская змея с десятью цилиндрами и без единого компромисса: 600 сил, механика и капот длиной "
         "в полгаража."},
        {255, 3, 17, 0,
         "Клиновидная легенда с постеров в каждой комнате: двери вверх, огромное крыло и V12 за спиной. "
         "Легендарная редкость кейса."},
        {256, 3, 13, 10,
         "Флагман Lamborghini: атмосферный V12 на 770 сил, двери-ножницы и звук, который слышно за квартал. "
         "Легендарная находка кейса."},
        {257, 4, 5, 4,
         "Вершина кейса и мечта коллекционеров: гибридный V12 на 963 силы, всего 499 машин в мире — и "
         "единицы в «Вендарое». Мифическая редкость QEL 2026."},
    }};
    return prizes;
}

const Prize& Drawn(double share) {
    constexpr int32_t all = 1000;
    auto left = static_cast<int32_t>(share * all);
    for (auto& prize : Table())
        if ((left -= prize.chance) < 0) return prize;
    // Reached when the share is 1 or more; smaller shares end in the loop because the chances make
    // up the full thousand.
    return Table().front();
}

int32_t TierOf(int32_t model) {
    return model < First || model > Last ? -1 : Table()[static_cast<size_t>(model - First)].tier;
}

const Tier& TierAt(int32_t tier) {
    // Clamping lets the −1 from TierOf through as the commonest tier instead of reading outside
    // the array.
    return Tiers[static_cast<size_t>(std::clamp(tier, 0, static_cast<int32_t>(Tiers.size()) - 1))];
}

std::string Name(int32_t model) {
    return Data::Has(Data::Cars(), model) ? Data::Cars()[static_cast<size_t>(model)].name : "Машина";
}

std::string Word(int64_t count) { return Fmt::Plural(count, "кейс", "кейса", "кейсов"); }

int32_t TierFrom(const std::string& reference) {
    const size_t colon = reference.rfind(':');
    if (colon == std::string::npos) return 0;
    // A tail that is no number counts as tier 0. The clamp works on 64 bits before the narrowing,
    // so a huge number becomes Mythic and does not wrap round.
    const auto tier = Engine::Strings::ToInt(reference.substr(colon + 1)).value_or(0);
    return static_cast<int32_t>(std::clamp<int64_t>(tier, 0, Mythic));
}

std::optional<CarStory> StoryFor(int32_t model, const std::string& year) {
    const int32_t tier = TierOf(model);
    // Past this point the model is within First and Last, which the table lookup below needs.
    if (tier < 0) return {};
    return CarStory{"«Кейс от QEL 2026» · " + std::string(TierAt(tier).name),
                    year.empty() ? "Декабрь 2026" : "Выбита в " + year + " году",
                    Table()[static_cast<size_t>(model - First)].story};
}

}  // namespace LootCase
