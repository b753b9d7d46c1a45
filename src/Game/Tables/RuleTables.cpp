/*
 * Holds the game's fixed content and balance numbers as tables, each built on the first call of
 * its function and then shared by constant reference until the program ends. Rows are joined by
 * position and not by name: a crime lists its tools as indices into the tool table, and the tuning
 * tables describe one branch at one index. Loot and fuel colours are computed while their rows are
 * built, so they keep the value they got on that first call.
 */
#include "Game/Tables/RuleTables.h"

#include "Core/Painter.h"
#include "Game/Money/Econ.h"

// Strings and vectors are taken by value and moved into the members. The parameters have the
// members' names, so code added to the body would see the moved-from parameters unless it used
// this->. Both loot bounds pass through Econ::Inc here, once for each crime, so later code reads
// the adjusted amounts and must not apply it again.
Crime::Crime(std::string name, std::string desc, Ic icon, int32_t level, int32_t seconds, int64_t min,
             int64_t max, float chance, float heat, int32_t kind, std::vector<int32_t> need,
             std::vector<int32_t> bonus)
    : name(std::move(name)),
      desc(std::move(desc)),
      icon(icon),
      need(std::move(need)),
      bonus(std::move(bonus)),
      chance(chance),
      heat(heat),
      min(Econ::Inc(min)),
      max(Econ::Inc(max)),
      level(level),
      seconds(seconds),
      kind(kind) {}

namespace Game {

// A row's index is its bit in Car::mods, so an inserted row would turn fitted extras into others.
// The price is fix plus pct of the model's price: tinting a car of 2,000,000 costs 15,000 + 8,000
// = 23,000, and its k of 1.25 adds 28,750 to the value. Every k here is above 1, so each extra
// adds more than it costs.
const std::vector<CarMod>& Mods() {
    static const std::vector<CarMod> rows = {
        {"Тонировка", "Плёнка на задние стёкла и заднее, по ГОСТу спереди", Ic::Eye, 15'000, 0.004f, 1.25f},
        {"Сабвуфер и автозвук", "Сабвуфер в багажнике, усилитель, динамики", Ic::Sound, 40'000, 0.006f, 1.1f},
        {"Литые диски", "Новые диски на размер больше заводских", Ic::Gauge, 60'000, 0.01f, 1.2f},
        {"LED-оптика", "Светодиодные фары и задние фонари", Ic::Sun, 35'000, 0.006f, 1.15f},
        {"Мультимедиа", "Большой экран, CarPlay и Android Auto", Ic::Phone, 45'000, 0.006f, 1.1f},
        {"Шумоизоляция", "Двери, пол, арки и багажник", Ic::Moon, 50'000, 0.005f, 1.05f},
        {"Кожаный салон", "Перетяжка сидений и руля натуральной кожей", Ic::Heart, 120'000, 0.015f, 1.2f},
        {"Сигнализация с автозапуском", "GSM-модуль, управление с телефона", Ic::Lock, 25'000, 0.003f, 1.3f},
        {"Обвес и спойлер", "Бампера, пороги и спойлер в цвет кузова", Ic::Car, 90'000, 0.012f, 1.1f},
        {"Оклейка плёнкой", "Полная оклейка: матовая или глянцевая", Ic::Spark, 70'000, 0.01f, 1.15f},
        {"Керамика и полировка", "Восстановительная полировка и керамика", Ic::Brightness, 40'000, 0.005f,
         1.2f},
        {"Камеры и парктроники", "Камера заднего вида и датчики парковки", Ic::Camera, 30'000, 0.004f, 1.25f},
    };
    return rows;
}

// The model text is half of a key: "BMW M5" has to match the row "BMW M5 Gold Edition" of
// Data::Cars letter for letter. A new spelling here needs the same change there.
const std::vector<GoldCar>& GoldCars() {
    static const std::vector<GoldCar> rows = {
        {"gold_camry", "Toyota Camry", "Старт", 2026},
        {"gold_m5", "BMW M5", "Спорт", 2025},
        {"gold_lc300", "Toyota Land Cruiser 300", "Внедорожник", 2026},
        {"gold_911", "Porsche 911", "Спорткар", 2025},
        {"gold_maybach", "Mercedes-Maybach S-класс", "Люкс", 2025},
        {"gold_urus", "Lamborghini Urus", "Суперкросс", 2025},
        {"gold_f8", "Ferrari F8 Tributo", "Суперкар", 2025},
        {"gold_cullinan", "Rolls-Royce Cullinan", "Легенда", 2025},
    };
    return rows;
}

// Rows 0 and 3 show the same text, so compare the Car::pts index and never the name: the text
// cannot tell these two states apart.
const Texts& PtsNames() {
    static const Texts rows = {"Оригинал", "Дубликат", "Нет ПТС", "Оригинал"};
    return rows;
}

// The notes repeat the numbers by hand, so change both together: 1.06 is the "+6%" and 0.96 the
// "−4%". The "−45%" of gas is measured against the second grade, 34.5 to 63.4, and not against the
// cheapest petrol.
const std::vector<Grade>& Grades() {
    static const std::vector<Grade> rows = {
        {"АИ-92", "Самый дешёвый", 57.9f, 1.0f, Painter::Hex("#22C55E")},
        {"АИ-95", "Рекомендуемый", 63.4f, 1.0f, Painter::Hex("#FACC15")},
        {"АИ-100", "+6% к оплате поездок", 82.9f, 1.06f, Painter::Hex("#EF4444")},
        {"Газ (пропан)", "−45% к цене, −4% к оплате", 34.5f, 0.96f, Painter::Hex("#38BDF8")},
    };
    return rows;
}

// This order sets the branch index for the tables below, so a new branch needs a row in each of
// them at the same place.
const Texts& TuneNames() {
    static const Texts rows = {"Двигатель", "Наддув",         "Трансмиссия",
                               "Подвеска",  "Шины и тормоза", "Облегчение"};
    return rows;
}

const Texts& TuneDesc() {
    static const Texts rows = {"Впуск, выпуск, распредвалы, прошивка ЭБУ на диностенде",
                               "Турбина побольше, интеркулер, усиленные форсунки",
                               "Короткие передачи, усиленное сцепление, блокировка",
                               "Койловеры, стабилизаторы, развал-схождение",
                               "Полуслики, шины шире, тормоза с большими дисками",
                               "Карбоновые капот и крыша, облегчённые диски, ковши"};
    return rows;
}

// The same icons in the same order stand in TuneTools, so a branch and the equipment that opens it
// look alike. Change them in both places.
const std::vector<Ic>& TuneIcons() {
    static const std::vector<Ic> rows = {Ic::Gauge, Ic::Bolt, Ic::Gear, Ic::Wrench, Ic::Route, Ic::Spark};
    return rows;
}

// The factors differ threefold, from 0.5 for tyres and brakes to 1.5 for boost, so a row out of
// place would misprice two branches without an error.
const Numbers& TuneK() {
    static const Numbers rows = {1.2f, 1.5f, 0.9f, 0.7f, 0.5f, 1.3f};
    return rows;
}

// Row i opens branch i; the description names the branch only for the player. Dearer equipment
// never asks for a lower garage level: 350,000 needs level 1 and 4,500,000 needs level 4. The
// whole set costs 11,250,000.
const std::vector<TuneTool>& TuneTools() {
    static const std::vector<TuneTool> rows = {
        {"Диностенд", "Замер мощности и прошивка — тюнинг двигателя", 2'500'000, 3, Ic::Gauge},
        {"Турбо-станция и трубогиб", "Сборка турбокитов и выпуска — наддув", 1'800'000, 3, Ic::Bolt},
        {"Стенд КПП и сцеплений", "Переборка коробок — трансмиссия", 1'200'000, 2, Ic::Gear},
        {"3D-стенд развал-схождения", "Настройка подвески под трек", 900'000, 2, Ic::Wrench},
        {"Шиномонтаж и балансировка", "Полуслики и тормоза", 350'000, 1, Ic::Route},
        {"Станок ЧПУ и карбоновый цех", "Облегчённые детали кузова", 4'500'000, 4, Ic::Spark},
    };
    return rows;
}

// There are exactly five rows and operator[] does not check its index, so a caller has to handle
// larger body values before reading.
const Numbers& BodyWeight() {
    static const Numbers rows = {1500, 1220, 2050, 1100, 2200};
    return rows;
}

// Rates are written as a yearly share over a year of 360 game days. In the first row 0.20 / 360 is
// about 0.00056 a day, so 100,000 earns about 55.6 a day and 167 in its three days. The upper
// limit of 10,000,000 equals DepositCap but is typed separately, so changing that constant does
// not move it.
const std::vector<DepositProduct>& DepositProducts() {
    static const std::vector<DepositProduct> rows = {
        {"Старт", "Проценты каждый день на счёт", 3, 1, 0.20f / 360, 10'000, 2'000'000, true},
        {"Доход", "Ежедневные выплаты процентов", 10, 2, 0.30f / 360, 50'000, 10'000'000, true},
        {"Максимум", "Капитализация: проценты на проценты", 20, 3, 0.40f / 360, 100'000, 10'000'000, false},
        {"Премьер", "Капитализация, лучшая ставка", 30, 8, 0.50f / 360, 1'000'000, 10'000'000, false},
    };
    return rows;
}

// Whole percents, to be divided by 100 before use: 20 on a home of 5,000,000 means 1,000,000 paid
// at once.
const std::vector<int32_t>& MortDowns() {
    static const std::vector<int32_t> rows = {10, 20, 30, 50};
    return rows;
}

const std::vector<int32_t>& MortTerms() {
    static const std::vector<int32_t> rows = {30, 60, 90, 120};
    return rows;
}

// The row numbers are what Crimes lists in need and bonus: 0 is the canister, 4 the lock picks, 8
// the getaway car and 9 the scanner. Moving a row would silently change what crimes ask for. Rows
// 6 and 9 are never required and serve only as bonuses.
const std::vector<CrimeTool>& CrimeTools() {
    static const std::vector<CrimeTool> rows = {
        {"Канистра и шланг", "Для слива бензина", 3'500, Ic::Fire},
        {"Бейсбольная бита", "Аргумент в споре", 2'900, Ic::Hand},
        {"Балаклава и перчатки", "Камеры не узнают", 1'800, Ic::User},
        {"Монтировка", "Двери и витрины", 4'500, Ic::Wrench},
        {"Набор отмычек", "Старые замки — за минуту", 14'000, Ic::Key},
        {"Ретранслятор «удочка»", "Открывает машины с бесключевым доступом", 190'000, Ic::Wifi},
        {"Глушилка GPS", "Трекер не выдаст, меньше полиции в погоне", 48'000, Ic::Bluetooth},
        {"Принтер и голограммы", "Бланки документов как настоящие", 65'000, Ic::Doc},
        {"Тонированная «десятка»", "Неприметная машина для отхода: полиция медленнее", 260'000, Ic::Car},
        {"Сканер полицейской волны", "Слышите патрули заранее: шанс попасться ниже", 35'000, Ic::Sound},
    };
    return rows;
}

// The two car thefts, kinds 1 and 2, have no money loot because the car itself is the gain. No
// crime lists one tool in both need and bonus, so a required tool does not also lower its risk.
// The last crime needs tools 2, 3 and 8, which cost 1,800 + 4,500 + 260,000 = 266,300 together.
const std::vector<Crime>& Crimes() {
    // Name, description, icon, level, seconds, loot from and to, chance to be caught, heat, kind, tools.
    // clang-format off
    static const std::vector<Crime> rows = {
        {"Слить бензин",
         "Ночью на стоянке у ТЦ. Пара канистр — и в скупку.",
         Ic::Fire, 1, 20, 7'500, 22'500, 0.12f, 4, 0, {0}, {9}},
        {"Разбить авто по заказу",
         "Кто-то не поделил парковку. Заказчик платит наличными.",
         Ic::Hand, 2, 25, 40'000, 125'000, 0.2f, 8, 0, {1, 2}, {9, 8}},
        {"Обнести ларёк",
         "Круглосуточный ларёк на окраине. Касса и сигареты.",
         Ic::Cash, 3, 35, 75'000, 350'000, 0.3f, 14, 0, {2, 3}, {9, 8}},
        {"Подделать документы на заказ",
         "Справки, СТС, доверенности — для «клиентов».",
         Ic::Doc, 4, 40, 150'000, 550'000, 0.15f, 8, 0, {7}, {9}},
        {"Угнать машину со двора",
         "Старая машина без сигнализации. Без документов — на разборку или на легализацию.",
         Ic::Key, 5, 45, 0, 0, 0.38f, 20, 1, {4}, {5, 6, 8}},
        {"Угнать премиум с парковки",
         "Дорогой кроссовер с бесключевым доступом у бизнес-центра.",
         Ic::Car, 8, 60, 0, 0, 0.45f, 30, 2, {4, 5}, {6, 8, 9}},
        {"Ограбить инкассаторов",
         "Большое дело: машина инкассации у банка. Нужна команда и отход.",
         Ic::Bank, 12, 75, 2'000'000, 8'000'000, 0.6f, 45, 0, {2, 3, 8}, {9, 6}},
    };
    // clang-format on
    return rows;
}

// Some lines have no "{0}", so filling in the price must accept a text without a place for it.
const Texts& TrollHello() {
    static const Texts rows = {"Отдашь за {0}? Всё равно она гнилая, я по фото вижу 😏",
                               "Меняю на айфон 11 + доплата 5к, интересно?",
                               "А вы вендаро? Вендароам не верю, но спросить надо: за {0} отдадите?",
                               "Пришлите фото днища в 4К и видео холодного запуска в -30",
                               "Здравствуйте, а машина ещё продаётся? (просто спросить)",
                               "Почему так дорого?? Красная цена {0}, не больше",
                               "Сдам вам свою 2107 на запчасти + {0} сверху. По рукам?"};
    return rows;
}

const Texts& TrollTalk() {
    static const Texts rows = {
        "Не, ну это грабёж средь бела дня", "Я тут посоветовался с мамой, она говорит дорого",
        "Скидка за самовывоз будет?",       "Шучу, просто посмотреть хотел",
        "А если в кредит, но без кредита?", "Я подумаю и через месяц напишу",
        "Сколько стоит доставка в Магадан?"};
    return rows;
}

const Texts& Questions() {
    static const Texts rows = {"Сколько владельцев по ПТС?",
                               "Кузов крашеный? Толщиномером проверю.",
                               "ДТП были?",
                               "Масло не ест?",
                               "Зимой как заводится?",
                               "Торг у капота возможен?"};
    return rows;
}

// The five chances add up to 100, so raising one means lowering another. Tiers above the lowest
// come to 2.2% together.
const Numbers& OddsBase() {
    static const Numbers rows = {97.8f, 1.4f, 0.4f, 0.3f, 0.1f};
    return rows;
}

// Also adds up to 100. The four upper tiers come to 5% instead of 2.2%, and the best one is three
// times as likely, 0.3 against 0.1.
const Numbers& OddsVip() {
    static const Numbers rows = {95, 3, 1, 0.7f, 0.3f};
    return rows;
}

// Lower bounds in rising order, with the same tier index as the odds. A score of 40 belongs to
// tier 2, since it reaches 30 but not 55. The first bound of 0 gives every score from zero up a
// tier.
const std::vector<int32_t>& TierMin() {
    static const std::vector<int32_t> rows = {0, 12, 30, 55, 85};
    return rows;
}

const std::vector<AppId>& NotifyDefault() {
    static const std::vector<AppId> rows = {AppId::Bank, AppId::Jobs, AppId::Market, AppId::Biz,
                                            AppId::Chat, AppId::Race, AppId::Qel,    AppId::Career};
    return rows;
}

// One title may stand in several rows with different texts in `says`, so a search must go on when
// the title fits but the text does not. Titles are matched as written: a reworded note stops
// matching without any error. The fields are string views on literals, which live as long as the
// program; a row made from a temporary string would dangle.
const std::vector<LoudNote>& LoudNotes() {
    static const std::vector<LoudNote> rows = {
        {"ДПС остановили водителя", true, "Решите"},  // a VIP player's driver goes on by himself
        {"Вас заметили!", true},
        {"Машина на таможне", true},
        {"Нет места в гараже", true},
        {"Договор купли-продажи", true},
        {"Вам дарят машину", true},
        // Cars
        {"Угон!"},
        {"Арендатор скрылся"},
        {"ДТП с арендованной машиной"},
        {"Машина на штрафстоянке"},
        {"Машину изъяли"},
        {"Машина изъята"},
        {"Машина ваша"},
        {"Машина вернулась"},
        {"Техника вернулась на базу", false, "ОСАГО"},  // from a breakdown it recovers by itself
        {"Техника вернулась на базу", false, "Автовыход выключен"},
        {"Техника вернулась на базу", false, "нет свободного места"},
        {"Подделка выявлена"},
        {"Кейс: машина"},
        {"Подарок"},
        {"Новогодний пропуск: машина"},
        {"Задание пропуска"},
        {"Номер сдан в ГИБДД"},
        {"ГИБДД: дубликаты номеров"},
        {"Служебный номер сдан"},
        {"Жёлтые номера сданы"},
        {"Резерв номеров полон"},
        {"Номер вернулся в резерв", false, "не продан"},
        // Lots and deals
        {"Победа на аукционе!"},
        {"Лот потерян"},
        {"Лот ушёл"},
        {"Вашу ставку перебили"},
        {"Торги начались заново"},
        {"Контейнер ваш!"},
        {"Сделка сорвалась"},
        {"Кинули!"},
        {"Покупатель исчез"},
        // Stakes
        {"Ставка"},
        {"АПГРЕЙД!"},
        {"НЕ ПОВЕЗЛО"},
        {"Задержан"},
        {"Дело сделано"},
        {"VIP-статус"},
        {"Личное задание выполнено"},
        {"Территория"},
        // The tax office
        {"Выездная проверка"},
        {"ФНС: задолженность"},
        {"ФНС: не хватило"},
    };
    return rows;
}

// Fields are looked up by exact name, so "bought" and "boughtAt" are separate entries and their
// order means nothing. A save field that is renamed has to be renamed here too.
const std::unordered_set<std::string>& PastTimes() {
    static const std::unordered_set<std::string> rows = {
        "time",      "at",        "issued",      "opened",        "taken",      "bought",
        "boughtAt",  "since",     "startTime",   "licenseIssued", "lastTick",   "linePendAt",
        "rateAt",    "jailFrom",  "travelStart", "bizSince",      "bankruptAt", "jobStart",
        "rentStart", "taxiSince", "taxiLastPay", "finishedAt",    "chaseAt",    "opAt"};
    return rows;
}

}  // namespace Game
