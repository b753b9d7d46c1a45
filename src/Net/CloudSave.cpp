#include "Net/CloudSave.h"

#include "Net/Session.h"
#include "UI/Phone.h"
#include "UI/ToCome.h"

void CloudSave::LoginSheet(std::function<void()>) {
    Phone::I->Sheet("Вход в аккаунт", PageToCome("Вход в аккаунт"));
}

void CloudSave::OfferBroken() {
    if (Net::Token().empty()) return;
    Phone::I->Alert("Сохранение на телефоне повреждено",
                    "Похоже, игра закрылась во время записи. Загрузка прогресса с сервера недоступна в этой "
                    "сборке. Повреждённый файл остался на телефоне.",
                    {{"Закрыть", {}, Btn::Ghost}});
}
