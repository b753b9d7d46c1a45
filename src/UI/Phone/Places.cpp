#include "UI/Phone/Places.h"

#include <algorithm>

#include "Game/CarPapers.h"
#include "Game/Model.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"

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

int OpenLots() {
    if (!Game::S) return 0;
    auto& lots = Game::S->lots;
    return static_cast<int>(
        std::count_if(lots.begin(), lots.end(), [](auto& lot) { return !lot->finished; }));
}

int Phone::BadgeCount(AppId id) {
    if (!Game::S) return 0;
    auto& s = *Game::S;
    auto count = [](auto& list, auto test) {
        return static_cast<int>(std::count_if(list.begin(), list.end(), test));
    };
    switch (id) {
        case Bank:
            return s.unseenBank + (s.arrested ? 1 : 0);
        case Auction:
            return OpenLots();
        case Gos:
            return s.unseenGos + static_cast<int>(s.fines.size());
        case Garage:
            return s.unseenGarage;
        case Docs:
            return count(s.cars, [](auto& car) { return !Game::OsagoOk(*car) || car->taxDebt > 0; });
        case Market:
            return count(s.offers, [](auto& offer) { return !offer->read; });
        case Career:
            return PhoneHooks::CareerBadge();
        case Cases:
            return PhoneHooks::CasesBadge();
        case AppId::Estate:
            return PhoneHooks::EstateBadge();
        default:
            return 0;
    }
}
