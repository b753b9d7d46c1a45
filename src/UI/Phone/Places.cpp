#include "UI/Phone/Places.h"

#include "Game/Records.h"
#include "UI/Phone.h"

using enum AppId;

const std::vector<Folder>& Folders() {
    static const std::vector<Folder> folders{
        {"Бизнес", {Auction, Career, Biz, Estate, MyBrand, Taxi, VodivOvod, Import}},
        {"Азарт", {Cases, Race, Mandarin, Containers, Divazida, Bet, Plates, Rynok}},
        {"Улица", {Black, Crime}},
        {"Сервисы", {Charity, Radio, MyMusic, Maps, Docs, Notary, Sim, Stats, Qel, Safe}},
    };
    return folders;
}

const std::vector<int32_t> HomeGrid = [] {
    std::vector<int32_t> grid;
    for (AppId app :
         {Jobs, Market, Chat, Showroom, Sto, ZiziZo, LiveAuction, ClubWar, RealEstate, Clubs, Vip, Settings})
        grid.push_back(static_cast<int32_t>(app));
    grid.insert(grid.end(), {-1, -2, -3, -4});
    return grid;
}();

std::string Phone::AppName(AppId id) {
    static constexpr std::array<const char*, AppCount> names{
        "Zorozozo",     "Подработка",   "Аукцион",       "Zezodezi",   "Чёрный рынок", "Гараж",
        "Документы",    "Таксопарк",    "СТО",           "ReruDuvo",   "Настройки",    "Недвижимость",
        "Моя Автобаза", "КПП Логистик", "Карты",         "Статика",    "Темки",        "Моё дело",
        "Автосалон",    "Контейнеры",   "ZuzovIZ",       "Ставка",     "Телега",       "Deruvuziы",
        "DER Ozover",   "Нотариус",     "QEL",           "Divazida",   "VIP",          "Аукцион Live",
        "Заезд",        "Я дилер",      "Номера",        "Сейф",       "Рынок",        "Радио",
        "Ruderaziro",   "Фонд",         "Война клубов",  "Моя музыка", "Пригон",       "Служба",
        "Кейсы",        "Коммерция",    "Мой инвентарь",
    };
    auto number = static_cast<int32_t>(id);
    return names[static_cast<size_t>(number >= 0 && number < AppCount ? number
                                                                      : static_cast<int32_t>(Settings))];
}
