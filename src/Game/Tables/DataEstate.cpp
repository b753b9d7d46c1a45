/*
 * Holds the tables of what a player can own besides cars: real estate, its categories and the
 * depots for commercial vehicles. Each function builds its rows on the first call and afterwards
 * hands out the same ones by reference. The tables are tied together by position: a property names
 * its category by its row in PropCats. Prices and yields are base figures from which the rules
 * elsewhere reckon, so a change here moves everything derived from them.
 */
#include "Game/Tables/Data.h"

namespace Data {

// The numbers after a name are category, area, price, places, effect and yield. Places and effect
// are neighbours of the same type, so swapping them compiles without a word: "3, 1" of the
// showroom means three places and effect 1, "0, 3" of the warehouse means no place and effect 3.
// The descriptions repeat places and bonuses as plain text, so a changed number needs its text
// changed too.
const std::vector<PropType>& Props() {
    // The last six rows return to flats and houses after the commercial ones: rows are referred to
    // by index, so additions go to the end and not beside their kind. Whoever wants one category
    // has to filter by cat and cannot take a range. The yield is a share of the price: 0.0072 of
    // the studio's 9 500 000 is 68 400, and 0.0016 of the warehouse's 30 000 000 is 48 000. In the
    // second argument of Photo, '|' separates alternatives; neighbouring literals are joined into
    // one string, so each piece but the last must end with its own '|'.
    static const std::vector<PropType> rows = {
        PropType("Студия", 0, 25, 9'500'000, 0, 0, 0.0072f, "Компактная студия — прописка в регионе")
            .Photo("new apartment building Moscow", "ru:П-44Т|ru:Новостройка|ru:ЖК «Символ»"),
        PropType("1-к. квартира", 0, 38, 13'500'000, 0, 0, 0.0072f, "Однушка у метро — прописка в регионе")
            .Photo("panel apartment building Russia", "ru:Хрущёвка|ru:П-44|ru:И-155"),
        PropType("2-к. квартира", 0, 56, 20'000'000, 0, 0, 0.0072f, "Двушка в новостройке")
            .Photo("residential complex Moscow new",
                   "File:Moscow,_Novoalekseyevskaya_Street_22,_new_apartment_block_(31706392325).jpg|"
                   "File:1R-303-16_apartment_building,_Lenin_Street_23,_Krasnogorsk.jpg|"
                   "File:Moscow_-_2026_-_Residential_building_of_the_Electrode_Plant.jpg"),
        PropType("3-к. квартира", 0, 78, 28'000'000, 0, 0, 0.0072f, "Семейная трёшка с ремонтом")
            .Photo("Moscow residential building",
                   "ru:Сталинская архитектура|ru:Дом на Котельнической набережной|ru:Триумф-Палас"),
        PropType("Пентхаус", 0, 150, 95'000'000, 0, 0, 0.0066f, "Панорамные окна и терраса")
            .Photo("Moscow City skyscraper residential tower",
                   "ru:Город столиц|ru:ОКО (комплекс)|ru:Capital Towers"),
        PropType("Дачный дом", 1, 60, 6'000'000, 1, 0, 0.01f, "Дом с участком 6 соток и навесом для машины")
            .Photo("dacha Russia wooden house", "ru:Дача|ru:Садоводческое некоммерческое товарищество"),
        PropType("Таунхаус", 1, 110, 19'000'000, 1, 0, 0.011f, "Свой вход, парковка у дома")
            .Photo("townhouse Russia", "ru:Таунхаус|Townhouse|Terraced house"),
        PropType("Коттедж", 1, 140, 28'000'000, 2, 0, 0.011f, "Участок 12 соток, гараж на 2 машины")
            .Photo("cottage Moscow Oblast house", "ru:Коттедж|ru:Коттеджный посёлок|Cottage"),
        PropType("Особняк", 1, 400, 120'000'000, 4, 0, 0.01f, "Закрытый посёлок, гараж на 4 машины")
            .Photo("mansion Rublyovka", "Mansion|ru:Особняк|Villa"),
        PropType("Гаражный бокс в ГСК", 2, 18, 1'100'000, 1, 0, 0, "+1 место для машин")
            .Photo("garage cooperative Russia"),
        PropType("Машиноместо в паркинге", 2, 14, 2'600'000, 1, 0, 0, "+1 место, тёплый подземный паркинг")
            .Photo("underground parking garage"),
        PropType("Капитальный гараж с ямой", 2, 36, 3'200'000, 2, 0, 0, "+2 места для машин")
            .Photo("brick garages Russia"),
        PropType("Бокс на 4 машины", 2, 80, 9'000'000, 4, 0, 0, "+4 места для машин")
            .Photo("garage boxes Russia",
                   "File:Moscow,_a_stack_of_old_garage_boxes_near_Andronovka_Station.jpg|"
                   "File:Garage_cooperative_No._12_(Tula)_04.jpg|"
                   "File:Efremov_-_2026_-_Garages_and_the_Central_Fair_building_on_Kolkhoznaya_Street.jpg"),
        PropType("Помещение под автосалон", 3, 600, 65'000'000, 3, 1, 0,
                 "Свой салон: машины в этом регионе продаются дороже, +3 места")
            .Photo("car dealership showroom"),
        PropType("Площадка для таксопарка", 3, 1'500, 38'000'000, 0, 2, 0,
                 "Свой таксопарк: без лимита машин на линии и +25% к доходу в регионе")
            .Photo("taxi depot Moscow", "ru:Такси в Москве|ru:Такси|Taxicab"),
        PropType("Склад класса B", 3, 1'200, 30'000'000, 0, 3, 0.0016f,
                 "Сдаётся логистам — стабильный доход каждый день")
            .Photo("warehouse logistics Russia", "Warehouse|ru:Склад|Distribution center"),
        PropType("Апартаменты в Москва-Сити", 0, 120, 160'000'000, 0, 0, 0.007f,
                 "Башня в Сити, вид на всю Москву")
            .Photo("Moscow City tower apartments", "ru:Федерация (комплекс)|ru:Москва-Сити|ru:Башня Восток"),
        PropType("Квартира на Патриарших", 0, 180, 240'000'000, 0, 0, 0.0068f,
                 "Исторический центр, потолки 4 метра")
            .Photo("Patriarch Ponds Moscow", "ru:Патриаршие пруды|ru:Малая Бронная улица"),
        PropType("Двухуровневый пентхаус", 0, 320, 420'000'000, 0, 0, 0.0066f,
                 "Два этажа, бассейн на крыше, личный лифт")
            .Photo("luxury penthouse terrace pool", "Penthouse apartment|ru:Пентхаус"),
        PropType("Вилла в Барвихе", 1, 600, 260'000'000, 4, 0, 0.0105f,
                 "Охраняемый посёлок, гараж на 4 машины")
            .Photo("Barvikha villa",
                   "File:Palacio_de_Sobrellano,_Comillas.jpg|"
                   "File:Villa_medici_di_belcanto,_veduta_00.JPG|"
                   "File:Usovo-houses.jpg"),
        PropType("Резиденция на Рублёвке", 1, 1'200, 520'000'000, 6, 0, 0.01f,
                 "Парк, бассейн и гараж на 6 машин")
            .Photo("Rublyovka mansion",
                   "File:Belton_House_South_Elevation.jpg|"
                   "File:Alexandrino_Manor.jpg|"
                   "File:Shumkov_manor_(Yekaterinburg).jpg"),
        PropType("Загородное поместье", 1, 3'000, 1'100'000'000, 10, 0, 0.0095f,
                 "Свой лес и озеро, вертолётная площадка, гараж на 10 машин")
            .Photo("country estate manor Russia", "ru:Усадьба|Country house|English country house"),
    };
    return rows;
}

// The order is the meaning of PropType::cat: 0 flats, 1 houses, 2 garages, 3 commerce. Moving a
// name would relabel every property of that category, and a new category belongs at the end.
const Texts& PropCats() {
    static const Texts rows = {"Квартиры", "Дома", "Гаражи", "Коммерция"};
    return rows;
}

// Larger depots cost more for each place, not less: 6 000 000 for 3 places is 2 000 000 each, 25
// 000 000 for 8 is 3 125 000, and 90 000 000 for 20 is 4 500 000.
const std::vector<Depot>& Depots() {
    // Photo returns a reference to the temporary Depot, which lives until the whole list is built;
    // the vector keeps copies, so nothing refers to the temporaries afterwards.
    static const std::vector<Depot> rows = {
        Depot("Площадка для техники", "Огороженная стоянка с охраной", 3, 6'000'000)
            .Photo("truck parking lot", "File:Garage_cooperative_No._12_(Tula)_01.jpg"),
        Depot("Автобаза с боксами", "Тёплые боксы, ремзона, мойка", 8, 25'000'000)
            .Photo("bus depot garage trucks", "ru:Автобусный парк"),
        Depot("Логистический терминал", "Свой терминал у трассы, диспетчерская", 20, 90'000'000)
            .Photo("logistics terminal trucks",
                   "File:Distribution_centre_(J_Sainsbury's).jpg|"
                   "File:Warehouse_in_New_Jersey_where_trucks_deliver_granite_slabs.jpg"),
    };
    return rows;
}

}  // namespace Data
