#include "UI/AppBase.h"

#include <algorithm>

#include "UI/Phone.h"

namespace {

// On which tab the player finds what a note tells of, by how its title begins
struct Lead {
    AppId app;
    std::string_view title, tab;
};
constexpr Lead leads[] = {
    {AppId::Garage, "", "Боксы"},
    {AppId::Import, "Машина на таможне", "В пути"},
    {AppId::Import, "Машина куплена", "В пути"},
    {AppId::Bet, "Ставка", "Мои ставки"},
    {AppId::Taxi, "", "Карта"},
    {AppId::Containers, "Контейнер ваш!", "Мои"},
    {AppId::Containers, "Нет места", "Мои"},
    {AppId::Crime, "Деньги отмыты", "Отмыв"},
    {AppId::Crime, "", "Журнал"},
    {AppId::Divazida, "Открыт", "Деньги"},
    {AppId::Divazida, "", "История"},
    {AppId::Black, "Кинули!", "Мои"},
    {AppId::Black, "Покупатель исчез", "Мои"},
    {AppId::Black, "Номер", "Продать"},
    {AppId::Notary, "Договор", "Входящие"},
    {AppId::Notary, "Вам дарят", "Входящие"},
    {AppId::Notary, "", "История"},
    {AppId::LiveAuction, "Новый лот", "Лоты"},
    {AppId::LiveAuction, "Торги начались заново", "Лоты"},
    {AppId::LiveAuction, "", "Мои"},
    {AppId::Mandarin, "Задание", "Задания"},
    {AppId::Mandarin, "", "Пропуск"},
    {AppId::Market, "Предложение цены", "Мои"},
    {AppId::Market, "Цена принята", "Мои"},
    {AppId::Market, "Продано игроку", "Мои"},
    {AppId::Jobs, "Смена окончена", "Отклики"},
    {AppId::Biz, "Тендер", "Тендеры"},
    {AppId::Biz, "Госзаказ", "Тендеры"},
    {AppId::Biz, "Объект сдан", "Тендеры"},
    {AppId::Biz, "Управляющий", "Регионы"},
};

}  // namespace

std::string AppBase::Title() const { return AppTitle(Id()); }

void AppBase::OpenNote(const std::string& title, const std::string&) {
    const auto lead = std::ranges::find_if(
        leads, [&](auto& lead) { return lead.app == Id() && title.starts_with(lead.title); });
    const auto tabs = Tabs();
    const auto tab = lead == std::end(leads) ? tabs.end() : std::ranges::find(tabs, lead->tab);
    if (tab == tabs.end()) return Phone::I->OpenApp(Id());
    Phone::I->OpenApp(Id(), static_cast<int>(tab - tabs.begin()));
}
