// AppId: the apps of the phone. Notes, badges and mutes are keyed by it. Saves hold the numbers: new ones
// come last.
#pragma once
#include <cstdint>
#include <string>

// clang-format off
#define EVERY_APP(APP) /* its member, and what stands under its icon */ \
    APP(Bank, "Zorozozo") \
    APP(Jobs, "Подработка") \
    APP(Auction, "Аукцион") \
    APP(Gos, "Zezodezi") \
    APP(Black, "Чёрный рынок") \
    APP(Garage, "Гараж") \
    APP(Docs, "Документы") \
    APP(Taxi, "Таксопарк") \
    APP(Sto, "СТО") \
    APP(Market, "ReruDuvo") \
    APP(Settings, "Настройки") \
    APP(RealEstate, "Недвижимость") \
    APP(VodivOvod, "Моя Автобаза") \
    APP(Logistic, "КПП Логистик") \
    APP(Maps, "Карты") \
    APP(Stats, "Статика") \
    APP(Crime, "Темки") \
    APP(Biz, "Моё дело") \
    APP(Showroom, "Автосалон") \
    APP(Containers, "Контейнеры") \
    APP(ZiziZo, "ZuzovIZ") \
    APP(Bet, "Ставка") \
    APP(Chat, "Телега") \
    APP(Clubs, "Deruvuziы") \
    APP(Sim, "DER Ozover") \
    APP(Notary, "Нотариус") \
    APP(Qel, "QEL") \
    APP(Divazida, "Divazida") \
    APP(Vip, "VIP") \
    APP(LiveAuction, "Аукцион Live") \
    APP(Race, "Заезд") \
    APP(MyBrand, "Я дилер") \
    APP(Plates, "Номера") \
    APP(Safe, "Сейф") \
    APP(Rynok, "Рынок") \
    APP(Radio, "Радио") \
    APP(Mandarin, "Ruderaziro") \
    APP(Charity, "Фонд") \
    APP(ClubWar, "Война клубов") \
    APP(MyMusic, "Моя музыка") \
    APP(Import, "Пригон") \
    APP(Career, "Служба") \
    APP(Cases, "Кейсы") \
    APP(Estate, "Коммерция") \
    APP(Inventory, "Мой инвентарь") \
    /* the next one above this line */
// clang-format on

enum class AppId : int32_t {
#define APP(id, title) id,
    EVERY_APP(APP)
#undef APP
};
#define APP(id, title) +1
inline constexpr int32_t AppCount = 0 EVERY_APP(APP);
#undef APP

std::string AppName(AppId id);   // the member's name as text; a number without a member gives its digits
std::string AppTitle(AppId id);  // "Настройки" without one
