/*
 * Turns the text of a ledger title into the rules that govern it: whether the payment earns
 * cashback, went to another player, counts for the pass, and where the chart shows it. All of it
 * rests on one constant table, scanned from the top by FindTitle through Fits; TitleIs then reads
 * one flag of the row found. Pay, AddTxn and the cashback code ask by title each time, so changing
 * a row's text or place changes how money is treated. The order of the rows is part of the rules,
 * and a check at compile time guards it.
 */
#include "Game/Money/Titles.h"

#include <algorithm>
#include <iterator>

namespace Game {
namespace {

using enum SpentOn;
using enum Title::Flag;
// Counts as a mark only at the very front of a row; further in, it would be compared like other
// text. It may take several bytes, so Fits cuts it off by size() and not by one.
constexpr std::string_view Anywhere = "…";

// The first row that fits decides: the more particular one stands first.
constexpr Title Titles[] = {
    // Players' brands: their cars are sold by players
    {"…: покупка у дилера", Rest, ToPlayer},
    {"…: покупка у производителя", Rest, ToPlayer},
    {"Регистрация автобренда", Rest, Cashback},
    {"Разработка модели", Rest, Cashback},
    {"Строительство:", Rest, Cashback | ForPass},
    {"Производство:", Rest, ForPass},  // comes back in full when the brand is sold

    // Between players
    {"Перевод игроку", Rest, ToPlayer},
    {"Перевод +", Rest, ToPlayer},
    {"Подарок", Rest, ToPlayer},
    {"ReruDuvo:", Rest, ToPlayer},
    {"Рынок:", Rest, ToPlayer},
    {"Нотариус: договор", Rest},  // the notary's own fee
    {"Нотариус:", Rest, ToPlayer},
    {"Аукцион: ставка", Deals, ToPlayer | ForPass},
    {"Заезд: ставка", Rest, ToPlayer},
    {"Аренда помещения", Rest, ToPlayer | Routine},
    {"Покупка недвижимости", Deals, ToPlayer},
    {"Благотворительность", Rest},
    {"Биржа:", Rest, ToPlayer},
    {"Взнос за выход на биржу", Rest, Cashback},
    {"Онлайн-дивиденды", Rest},
    {"Дивиденды", Rest, ToPlayer | Routine},
    {"Регистрация клуба", Rest, Cashback},
    {"Взнос в общак", Rest, ToPlayer},
    {"Война клубов", Rest},

    // Cars
    {"Аукцион: ", Deals, Cashback | ForPass},
    {"Контейнер ", Rest, Cashback | ForPass},
    {"Автосалон: ", Rest, Cashback},
    {"VerozIvov: ", Rest, Cashback},
    {"Пригон: ", Rest, Cashback},
    {"Таможня: ", Rest, Cashback},
    {"Автовоз: ", Rest, Cashback},
    {"Скрутка пробега: ", Rest, Cashback},
    {"Апгрейд: ", Rest, Cashback},
    {"Тюнинг (", Rest, Cashback},
    {"Оборудование: ", Rest, Cashback},
    {"Инструмент: ", Repairs, Cashback},
    {"Запчасти: ", Repairs, Cashback},
    {"СТО: ", Repairs, Cashback},
    {"АЗС", Rest, Cashback},

    // Papers and the state
    {"ОСАГО", Papers, Cashback},
    {"КАСКО", Papers, Cashback},
    {"Госпошлина и уставной капитал", Papers},  // the capital comes back when the company closes
    {"Госпошлина", Papers, Cashback},
    {"Госуслуги: ", Rest, Cashback},
    {"Транспортный налог", Papers, Cashback},
    {"Государственный сбор", Rest, Cashback},
    {"Штраф", Papers, Cashback},  // the impound lot too
    {"ГИБДД: ", Rest, Cashback},
    {"Автошкола: ", Rest, Cashback},
    {"«Номера»: ", Rest, Cashback},

    // Work and company
    {"Таксопарк", Rest, Cashback | Routine},
    {"Такси ", Rest, Cashback},
    {"Покупка бизнеса:", Deals, Cashback | ForPass},
    {"Открытие бизнеса", Rest, Cashback | ForPass},
    {"Прокачка бизнеса", Rest, Cashback},
    {"Автозаказ продуктов", Rest, Cashback},
    {"Запасы: ", Rest, Cashback},
    {"Бухгалтер", Rest, Cashback},
    {"Открытие офиса:", Rest, Cashback | ForPass},
    {"Реклама ", Rest, Cashback},
    {"Управляющий: ", Rest, Cashback},
    {"Консалтинговые услуги", Rest, Cashback},
    {"Страховые взносы ИП", Rest, Cashback},
    {"Обеспечение заявки", Rest},  // comes back
    {"Госконтракт: материалы", Rest, Cashback | ForPass},
    {"Допуск СРО", Rest, Cashback},
    {"Строительная бригада", Rest, Cashback},
    {"Недвижимость: ", Rest, Cashback},
    {"Стройка: ", Rest, Cashback | ForPass},
    {"Первый взнос по ипотеке", Rest, Cashback},

    // Chance and street
    {"Ставка: ", Rest, ForPass},
    {"Divazida", Rest, ForPass},
    {"Чёрный рынок: ", Rest, ForPass},
    {"Наличные: ", Rest, ForPass},
    {"Разборка: ", Rest, ForPass},
    {"Отмывание: ", Rest},
    {"Перевод частному лицу", Deals, Cashback},

    // The bank, the bailiffs and the staff
    {"Снятие", Rest, OwnMoney},
    {"Внесение", Rest, OwnMoney},
    {"Копилка", Rest, OwnMoney},
    {"Перевод с накопительного счёта", Rest, OwnMoney},
    {"Перевод на накопительный счёт", Rest},
    {"Открытие вклада", Rest},
    {"Возврат", Rest, OwnMoney},
    {"Перевод от клуба", Rest, OwnMoney},  // who has paid it in may pay it out to himself
    {"Роспуск клуба", Rest, OwnMoney},
    {"Досрочное закрытие вклада", Rest, OwnMoney},
    {"Обслуживание VevoRadevar", Rest, Cashback},
    {"Погашение", Loans, Cashback},
    {"Платёж", Loans, Cashback},
    {"Минимальный платёж", Loans, Cashback},
    {"Кешбэк отменён", Rest},
    {"Удержание ФССП", Rest},
    {"Списание ФССП", Rest},
    {"Изъятие", Rest},
    {"Банкротство: ", Rest},
    {"Налоговая: ", Rest},
    {"Корректировка баланса", Rest},
    {"Списание администрацией", Rest},
    {"Обнуление", Rest},

    {"DER Ozover: ", Rest, Cashback},
    {"Покупка", Deals, Cashback},

    // Incomes that come by themselves
    {"Выручка: ", Rest, Routine},
    {"Зарплата в клубе", Rest, Routine},
    {"Аренда", Rest, Routine},
    {"Доход линий", Rest, Routine},
    {"Рейс ", Rest, Routine},
    {"Проценты", Rest, Routine},
    {"Капитализация", Rest, Routine},

    {"…: выдача", Rest, OwnMoney},  // of a loan; last, since players may call a thing of theirs so
};

// Compares each row with all those above it, in the compiler alone, so it costs nothing at run
// time. "Нотариус: договор" has to stand above "Нотариус:"; the other way round the longer text
// starts with the shorter one, the result is false and the build stops. Two equal rows fail too,
// since a text starts with itself.
consteval bool EachRowDecides() {
    // The texts are compared as written, with the "…" still in them, so such a row is measured
    // only against others of its kind. Its place among the ordinary rows rests on the order of the
    // table: "Рынок: выдача" is decided by "Рынок:" because "…: выдача" stands last.
    for (auto row = std::begin(Titles); row != std::end(Titles); row++)
        for (auto earlier = std::begin(Titles); earlier != row; earlier++)
            if (row->begins.starts_with(earlier->begins)) return false;
    return true;
}
static_assert(EachRowDecides(), "a row stands below a broader one, which decides in its place");

// The comparison is exact, capitals and spaces included. What follows the beginning doesn't
// matter, so the " (кредитка)" that PayFromCredit appends leaves a title with its row.
bool Fits(std::string_view title, std::string_view begins) {
    if (!begins.starts_with(Anywhere)) return title.starts_with(begins);
    // For "…: выдача" this looks for ": выдача" at any position, the end of the title or its start
    // included.
    return title.find(begins.substr(Anywhere.size())) != title.npos;
}

}  // namespace

// The result points into the constant table, so it stays valid for the whole run and nobody has to
// free it.
const Title* FindTitle(std::string_view title) {
    const auto row = std::ranges::find_if(Titles, [&](auto& row) { return Fits(title, row.begins); });
    // The end of the table means that no row fits. Callers get null for it and must check before
    // they read the row; AddTxn logs an error when that happens to a payment.
    return row == std::end(Titles) ? nullptr : row;
}

// A row may carry several flags, and each is asked for separately: "Аукцион: ставка" answers true
// to ToPlayer and to ForPass, false to Cashback.
bool TitleIs(Title::Flag flag, std::string_view title) {
    const auto row = FindTitle(title);
    // A title without a row has no flag at all, so it earns no cashback and doesn't count as sent
    // to a player.
    return row && row->Is(flag);
}

}  // namespace Game
