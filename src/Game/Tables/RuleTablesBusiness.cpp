/*
 * Supplies the fixed texts and numbers for companies, sea containers, sports bets and taxis. Each
 * table is built on first use and then shared read-only, so callers may keep the reference. Tables
 * of one subject are read with one index, such as the company form, the sport or the tariff, and
 * nothing checks that their lengths agree. A row added to one therefore has to be added to its
 * companions at the same position.
 */
#include "Game/Tables/RuleTables.h"

namespace Game {

const Texts& BizForms() {
    static const Texts rows = {"Физлицо", "Самозанятый", "ИП", "ООО"};
    return rows;
}

const Texts& BizFormsFull() {
    static const Texts rows = {"Физическое лицо", "Самозанятый (НПД)", "Индивидуальный предприниматель",
                               "Общество с ограниченной ответственностью"};
    return rows;
}

// The texts build on each other: form 2 includes what form 1 may do, and form 3 what form 2 may
// do. A right moved to another form has to be reworded here as well.
const Texts& BizUnlocks() {
    static const Texts rows = {"Покупка и продажа машин, подработка", "Сдача машин в аренду",
                               "Машины в таксопарк + всё, что у самозанятого",
                               "Автобусы, грузоперевозки, тендеры, поглощения + всё, что у ИП"};
    return rows;
}

// Shares and not percents: an income of 100,000 is taxed 0, 4,000, 6,000 or 9,000 by form.
const Numbers& BizTaxRate() {
    static const Numbers rows = {0, 0.04f, 0.06f, 0.09f};
    return rows;
}

const std::vector<int32_t>& BizLevel() {
    static const std::vector<int32_t> rows = {1, 2, 3, 5};
    return rows;
}

const std::vector<int64_t>& BizFee() {
    static const std::vector<int64_t> rows = {0, 0, 800, 4'000};
    return rows;
}

// The first two forms pay nothing here or at registration. The last one owes 2,500 each time, or
// 75,000 over 30 days, even without income.
const std::vector<int64_t>& BizDaily() {
    static const std::vector<int64_t> rows = {0, 0, 600, 2'500};
    return rows;
}

const Texts& AdNames() {
    static const Texts rows = {"Листовки и таргет", "Радио и билборды", "Федеральная кампания"};
    return rows;
}

// Power grows more slowly than adCost: a point costs 4,000 in the first tier, 6,400 in the second
// and about 10,900 in the third.
const Numbers& adPower() {
    static const Numbers rows = {10, 25, 55};
    return rows;
}

const std::vector<int64_t>& adCost() {
    static const std::vector<int64_t> rows = {40'000, 160'000, 600'000};
    return rows;
}

const Texts& RivalNames() {
    static const Texts rows = {
        "Престиж-Diza",  "Магистраль",  "ТрансЛидер",  "Колесо",     "Восход-Логистик", "Регион-Экспресс",
        "Альфа-Такси",   "Эталон",      "Полюс-Транс", "ГрандКар",   "Волга-Карго",     "Сибирь-Тракс",
        "Меридиан",      "Скорость",    "Дилижанс",    "Рубеж",      "Стрела",          "Автомир",
        "Северный путь", "Город-Такси", "Вектор",      "Сфера-Транс"};
    return rows;
}

// Shares of the price, starting with no cut at all: 0.15 on a tender of 1,000,000 is a bid of
// 850,000.
const Numbers& TenderCuts() {
    static const Numbers rows = {0, 0.05f, 0.10f, 0.15f, 0.20f};
    return rows;
}

const Texts& BuildNames() {
    static const Texts rows = {"Ремонт дороги",       "Школа на 600 мест",          "Поликлиника",
                               "Мост через реку",     "Жилой дом для переселенцев", "Детский сад",
                               "Спортивный комплекс", "Благоустройство набережной", "Котельная",
                               "Развязка на трассе"};
    return rows;
}

// The first row holds the place of kind 0, so that kinds 1 to 3 can be used as the index directly.
const Texts& SupplyNames() {
    static const Texts rows = {"", "Автобусы для района", "Тягачи для Росрезерва", "Грузовики для ЖКХ"};
    return rows;
}

const Texts& BoxOrigins() {
    static const Texts rows = {"ОАЭ", "Европа", "Китай", "Россия"};
    return rows;
}

// Rows follow BoxOrigins. The last one is a delivery from a warehouse inside the country, so it
// names no seaport.
const Texts& BoxPorts() {
    static const Texts rows = {"Джебель-Али → Новороссийск", "Роттердам → Санкт-Петербург",
                               "Шанхай → Владивосток", "Склад «Почта» → ваш город"};
    return rows;
}

const Texts& Ships() {
    static const Texts rows = {"MSC Aurora",      "Maersk Kowloon", "COSCO Taurus", "CMA CGM Neva",
                               "Evergreen Alpha", "ZIM Volga",      "ONE Hydra",    "HMM Baltic",
                               "Fesco Magadan",   "Sovcomflot Ural"};
    return rows;
}

const Texts& Sports() {
    static const Texts rows = {"Футбол", "Хоккей", "Баскетбол"};
    return rows;
}

const Texts& Leagues() {
    static const Texts rows = {"Премьер-лига", "Суперлига", "Единая лига"};
    return rows;
}

const Texts& Markets() {
    static const Texts rows = {"Исход", "Двойной шанс", "Тотал", "Обе забьют"};
    return rows;
}

// The lists differ in length, with 12, 10 and 8 teams, so a random pick must use the size of the
// chosen sport's own list.
const std::vector<Texts>& Teams() {
    static const std::vector<Texts> rows = {
        {"Буревестник", "Динамо Северск", "Торпедо Волжск", "Металлург Урал", "Сокол", "Звезда Приморья",
         "Нефтяник", "Балтика-Норд", "Кубань Юг", "Енисей Сити", "Арсенал Тверь", "Волга Самара"},
        {"Северные Волки", "Ледокол", "Авангард-Сибирь", "Химик Речной", "Метеор", "Барс Казань",
         "Трактор Урал", "Амур-Восток", "Нева Лайонс", "Сталь Магнит"},
        {"Красные Крылья", "Зенит-Арена", "Локомотив-Юг", "Уралмаш Баскет", "Парма", "Енисей Баскет",
         "Нижний Квинтет", "Самара Баскет"},
    };
    return rows;
}

const Texts& TaxiTariffs() {
    static const Texts rows = {"Эконом", "Комфорт", "Бизнес"};
    return rows;
}

// Roubles for a kilometre, in the order of TaxiTariffs: 20 km at the second tariff cost 500.
const Numbers& taxiPerKm() {
    static const Numbers rows = {16, 25, 44};
    return rows;
}

const Texts& TaxoClasses() {
    static const Texts rows = {"Эконом", "Комфорт", "Бизнес", "Премьер"};
    return rows;
}

// Not interchangeable with TaxoClasses: the extra "Комфорт+" shifts the rest, so index 2 is
// "Бизнес" there but index 3 here.
const Texts& TaxiClasses() {
    static const Texts rows = {"Эконом", "Комфорт", "Комфорт+", "Бизнес", "Премьер"};
    return rows;
}

const Texts& StopKinds() {
    static const Texts rows = {"Проверка документов", "Превышение скорости", "Нет ОСАГО / долги по штрафам",
                               "Машина в розыске"};
    return rows;
}

const Texts& ZoneNames() {
    static const Texts rows = {"Аэропорт",  "Вокзал",       "Центр",       "Деловой квартал", "Стадион",
                               "ТЦ «Мега»", "Ночные клубы", "Университет", "Концерт",         "Больница"};
    return rows;
}

const Texts& DriverQuestions() {
    static const Texts rows = {"Какой стаж?", "Были ДТП?", "Сколько смен в неделю?", "Условия 60/40 устроят?",
                               "Почему ушли с прошлого места?"};
    return rows;
}

}  // namespace Game
