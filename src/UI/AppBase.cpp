/*
 * Leads the player from a tapped note to the place it tells of. A table maps the app that sent the
 * note, the start of its title and sometimes a piece of its text to a tab, possibly in another
 * app. OpenNote takes the first row that fits, looks up the tab's position by its name and has the
 * phone open it. When the table or the tab list has no match, the first tab is opened.
 */
#include "UI/AppBase.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "UI/Phone.h"

namespace {

// Where the player finds what a note tells of: the first row that fits. Without one it is the first tab of its
// app. Some things are told under another app, since by default the notes of theirs are off.
struct Lead {
    // The app that sent the note, which need not be the one that opens.
    AppId app;
    std::string_view title;  // how it begins
    std::string_view tab;
    // Left out, it is the sending app of the same row.
    AppId where = app;
    std::string_view says = "";  // somewhere in its text
};
// The order decides, since the first fitting row wins. Narrow rows stand before wide ones:
// "Госзаказ сорван" before "Госзаказ", and a row without a title, which takes all other notes of
// its app, after that app's other rows. Rows with the same title are told apart by the text:
// "Продано игроку" from the market leads to the auction if the text has "Аукцион: ", to the notary
// if it has "Нотариус: ", and else to the market's own "Мои". A title may stop within a word, so
// "Компани" fits several endings.
constexpr Lead leads[] = {
    {AppId::Garage, "Машина ваша", "Отмыв", AppId::Crime, "ПТС поддельный"},
    {AppId::Garage, "", "Боксы"},
    {AppId::Import, "Машина на таможне", "В пути"},
    {AppId::Import, "Машина куплена", "В пути"},
    {AppId::Showroom, "", "Боксы", AppId::Garage},
    {AppId::MyBrand, "Поздравляем с покупкой!", "Боксы", AppId::Garage},
    {AppId::RealEstate, "", "Моё"},
    {AppId::Bet, "Ставка", "Мои ставки"},
    {AppId::Taxi, "", "Карта"},
    {AppId::VodivOvod, "", "Базы"},
    {AppId::Logistic, "Техника вернулась на базу", "Базы", AppId::VodivOvod},
    {AppId::Logistic, "", "Диспетчер", AppId::VodivOvod},
    {AppId::Containers, "Контейнер", "Мои"},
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
    {AppId::Notary, "Машина вернулась", "Боксы", AppId::Garage},
    {AppId::Notary, "", "История"},
    {AppId::LiveAuction, "Новый лот", "Лоты"},
    {AppId::LiveAuction, "Торги начались заново", "Лоты"},
    {AppId::LiveAuction, "", "Мои"},
    {AppId::Mandarin, "Задание", "Задания"},
    {AppId::Mandarin, "", "Пропуск"},
    {AppId::Market, "Предложение цены", "Мои"},
    {AppId::Market, "Цена принята", "Мои"},
    {AppId::Market, "Продано игроку", "Мои", AppId::LiveAuction, "Аукцион: "},
    {AppId::Market, "Продано игроку", "История", AppId::Notary, "Нотариус: "},
    {AppId::Market, "Продано игроку", "Мои"},
    {AppId::Market, "Покупатель не сможет", "Мои"},
    {AppId::Market, "Пробег вскрылся", "Мои"},
    {AppId::Market, "Объявление закрыто", "Мои"},
    {AppId::Market, "Машина продана", "", AppId::Bank},  // to the state: the market knows nothing of it
    {AppId::Market, "", "Сообщения"},
    {AppId::Jobs, "Смена окончена", "Отклики"},
    {AppId::Jobs, "QEL: ", "Бизнесы", AppId::Biz},
    {AppId::Biz, "Тендер", "Тендеры"},
    {AppId::Biz, "Госзаказ сорван", "Бизнесы"},
    {AppId::Biz, "Госзаказ", "Бизнесы", AppId::Biz, "в кассу"},  // of a plant
    {AppId::Biz, "Госзаказ", "Тендеры"},
    {AppId::Biz, "Объект сдан", "Тендеры"},
    {AppId::Biz, "Управляющий", "Регионы"},
    {AppId::Biz, "Бизнес", "Бизнесы"},
    {AppId::Biz, "Голосование", "Биржа"},
    {AppId::Biz, "Допэмиссия", "Биржа"},
    {AppId::Biz, "Биржа", "Биржа"},
    {AppId::Biz, "Вы управляете", "Биржа"},
    {AppId::Biz, "Компани", "Биржа"},
    {AppId::Biz, "Дивиденды", "Биржа"},
    {AppId::Biz, "Основатель", "Биржа"},
    {AppId::Biz, "QEL: ", "Мой салон", AppId::MyBrand, "дилерского центра"},
    {AppId::Biz, "QEL: ", "Биржа"},
    {AppId::Biz, "Стройка", "Мои объекты", AppId::Estate},
    {AppId::Biz, "Объект продан", "Мои объекты", AppId::Estate},
    {AppId::Biz, "Помещение", "Мои объекты", AppId::Estate},
    {AppId::Biz, "Арендатор", "Мои объекты", AppId::Estate},
    {AppId::Biz, "Договор аренды", "Мои объекты", AppId::Estate},
    {AppId::Biz, "Аренда помещения", "Аренда", AppId::Estate},
    {AppId::Clubs, "", "Мой клуб"},
    {AppId::Chat, "Заявка в клуб отклонена", "Клубы", AppId::Clubs},
    {AppId::Chat, "Заявка в клуб", "Мой клуб", AppId::Clubs},
    {AppId::Chat, "Вы приняты в клуб", "Мой клуб", AppId::Clubs},
    {AppId::Chat, "Вы — президент клуба", "Мой клуб", AppId::Clubs},
    {AppId::Chat, "Новая должность в клубе", "Мой клуб", AppId::Clubs},
    {AppId::Chat, "[", "Мой клуб", AppId::Clubs, "Клуб достиг"},
    {AppId::Chat, "QEL: ", "Мой клуб", AppId::Clubs},
    {AppId::Chat, "Вы больше не в клубе", "Клубы", AppId::Clubs},
    {AppId::Chat, "Клуб распущен", "Клубы", AppId::Clubs},
    {AppId::Chat, "Клуб удалён администрацией", "Клубы", AppId::Clubs},
    {AppId::Chat, "Война не состоялась", "Карта", AppId::ClubWar},
    {AppId::Qel, "Ответ поддержки", "Мои"},
    {AppId::Qel, "Новое сообщение", "Мои"},
    {AppId::Qel, "VIP-статус", "", AppId::Vip},
    {AppId::Qel, "Топ меценатов", "Доска почёта", AppId::Charity},
    {AppId::Qel, "Поздравляем с покупкой!", "Боксы", AppId::Garage},
    {AppId::Qel, "QEL: вам выдана машина", "Боксы", AppId::Garage},
    {AppId::Qel, "QEL: машина изъята", "Боксы", AppId::Garage},
    {AppId::Qel, "Машина изъята", "Боксы", AppId::Garage},
    {AppId::Qel, "QEL: недвижимость изъята", "Моё", AppId::RealEstate},
    {AppId::Qel, "Объект изъят", "Моё", AppId::RealEstate},
};

}  // namespace

std::string AppBase::Title() const { return AppTitle(Id()); }

// The title and text are compared with the wording in the table, so a note that is reworded where
// it is sent needs its row changed too, or it falls through to a wider row or to the first tab.
void AppBase::OpenNote(const std::string& title, const std::string& text) {
    // A note "Госзаказ" of Biz with "в кассу" in its text stops at the row for "Бизнесы"; without
    // these words it goes one row further, to "Тендеры".
    const auto lead = std::ranges::find_if(leads, [&](auto& lead) {
        return lead.app == Id() && title.starts_with(lead.title) &&
               Engine::Strings::Contains(text, lead.says);
    });
    // No row fits, so the sending app itself opens. This must come before lead is used below, as
    // it points past the table here.
    if (lead == std::end(leads)) return Phone::I->OpenApp(Id(), 0);
    // The tabs are those of the app that will open, not of this one: a note from Showroom looks
    // for "Боксы" among the tabs of Garage.
    const auto tabs = Phone::I->AppOf(lead->where)->Tabs();
    const auto tab = std::ranges::find(tabs, lead->tab);
    // The phone wants a number, so the name becomes its position: the third tab gives 2. A name
    // that the app doesn't list gives 0, so after renaming a tab its rows in the table must
    // follow, or their notes open the first tab without any message.
    Phone::I->OpenApp(lead->where, tab == tabs.end() ? 0 : static_cast<int>(tab - tabs.begin()));
}
